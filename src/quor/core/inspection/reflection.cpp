#include "quor/core/inspection/reflection.h"

#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/collections/HashSet.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/collections/Tuple.h"
#include "quor/builtins/lazy/Computed.h"
#include "quor/builtins/multimethods/Multimethod.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/builtins/scalars/WeakRef.h"
#include "quor/core/boxed/object_value_boxed_base.h"
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/callable/ConstantCallable.h"
#include "quor/core/callable/CppCallable.h"
#include "quor/core/class/Generic.h"
#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/container/object_value_hash_set.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/container/object_value_tuple.h"
#include "quor/core/module/module_builder.h"
#include "quor/core/object/object_value_enum_value.h"
#include "quor/core/object/object_value_instance.h"
#include "quor/core/object/object_value_weak_ref.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/core/type/type_part.h"

namespace quor {

using namespace internal;

namespace {

/// Scripts are told of a value that has no sound class; native callers, many of which cannot fail, get the nearest.
enum class on_fault : bool { fall_back, fail };

/// The class of every value of that kind, or the generic from which their classes are instantiated.
/// Null for the kinds whose objects name a class of their own.
native_class* builtin_class_of(Any const& value) {
    switch (value.kind()) {
            // clang-format off
        case object_kind::boolean:    return &Boolean::definition;
        case object_kind::byte_array: return &ByteArray::definition;
        case object_kind::class_:     return Generic_Generic::is_generic(value) ? &Generic_Generic::definition : &Class_Generic::definition;
        case object_kind::computed:   return &Computed_Generic::definition;
        case object_kind::float_:     return &Float::definition;
        case object_kind::hash_map:   return &HashMap_Generic::definition;
        case object_kind::hash_set:   return &HashSet_Generic::definition;
        case object_kind::integer:    return object_value_enum_value::of(value) ? nullptr : &Integer::definition;
        case object_kind::list:       return &List_Generic::definition;
        case object_kind::string:     return &String::definition;
        case object_kind::tuple:      return &Tuple_Generic::definition;
        case object_kind::undefined:  return &Undefined::definition;
        case object_kind::weak_ref:   return &WeakRef_Generic::definition;
        case object_kind::boxed:
        case object_kind::instance:   return nullptr;
        case object_kind::callable:   break;
        case object_kind::external:
        case object_kind::none:       return &None::definition;
            // clang-format on
    }
    auto const& callable = value.object<object_value_callable>();
    if (callable.is_multimethod()) return &Multimethod_Generic::definition;
    return callable.is_value() ? &ConstantCallable_Generic::definition : &CppCallable_Generic::definition;
}

/// The classification of one value, with the tuples nested in it.
class classifier {
public:
    explicit classifier(on_fault policy) noexcept : policy_(policy) {}

    Class_Generic presented_class(Any const& value) {
        if (is_wrapped(value)) return presented_class(unwrap(value));
        auto const* instance = value.object_if<object_value_instance>();
        if (!instance) return exact_class(value);

        I_Callable_Generic const* getter = instance->class_value().property_slot(Any::$$__class__);
        if (!getter) return instance->class_value().handle();
        if (policy_ == on_fault::fall_back) return instance->effective_class_value()->handle();
        recursion_guard const guard(recursive_operation::presentation, instance, getter);
        return guard.refused() ? instance->class_value().handle() : getter->callOn(value).as<Class_Generic>().unwrap();
    }

    Class_Generic exact_class(Any const& value) {
        if (auto const* instance = value.object_if<object_value_instance>()) return instance->class_value().handle();
        if (auto const* box = value.object_if<object_value_boxed_base>()) return box->class_of_instance();
        if (auto const* constant = object_value_enum_value::of(value)) return constant->class_value().handle();
        if (auto const* list = value.object_if<object_value_list>(); list && !list->stored_elements_type())
            return List<Any>::coercion_class();

        native_class& builtin = *builtin_class_of(value);
        type_vector arguments;
        if (!gather_type_arguments(value, arguments)) return builtin.object().handle();
        return class_object(builtin.get()).instantiate_unsafe(std::move(arguments));
    }

private:
    /// A few tuples that hold each other many times over would otherwise take for ever.
    static constexpr int kMaxNestedValues = 1 << 16;

    /// False when the value's class is no instantiation.
    bool gather_type_arguments(Any const& value, type_vector& arguments) {
        switch (value.kind()) {
            case object_kind::list: arguments.push_back(value.object<object_value_list>().elements_type()); return true;
            case object_kind::hash_map:
                arguments.push_back(value.object<object_value_hash_map>().keys_type());
                arguments.push_back(value.object<object_value_hash_map>().values_type());
                return true;
            case object_kind::hash_set:
                arguments.push_back(value.object<object_value_hash_set>().elements_type());
                return true;
            case object_kind::class_: arguments.emplace_back(as_handle<Class_Generic>(value)); return true;
            case object_kind::computed:
                arguments.push_back(value.object<object_value_computed>().source_result_type());
                return true;
            case object_kind::weak_ref: arguments.emplace_back(presented_class(value)); return true;
            case object_kind::callable:
            case object_kind::tuple: return gather_nested(value, arguments);
            default: return false;
        }
    }

    /// A tuple is typed by its items and a constant callable by its value, to any depth.
    bool gather_nested(Any const& value, type_vector& arguments) {
        recursion_guard const guard(recursive_operation::classification, value.get());
        is_too_deep_ |= guard.refused() || ++nested_values_ > kMaxNestedValues;
        if (is_too_deep_ && policy_ == on_fault::fail) throw error_recursion();
        if (is_too_deep_) return false;

        if (auto const* tuple = value.object_if<object_value_tuple>()) {
            for (Any const& item : tuple->copy_and_load_items()) arguments.emplace_back(presented_class(item));
        } else {
            arguments.push_back(value.object<object_value_callable>().result_type());
        }
        return !is_too_deep_;
    }

    on_fault const policy_;
    int nested_values_ = 0;
    bool is_too_deep_ = false;
};

template <on_fault Policy>
Class_Generic presented_class(Any const& value) {
    return classifier(Policy).presented_class(value);
}

template <on_fault Policy>
Class_Generic exact_class(Any const& value) {
    return classifier(Policy).exact_class(value);
}

template <on_fault Policy>
Type type_with_prototypes(Any const& value) {
    std::vector<Any> classes{presented_class<Policy>(value)};
    if (value && value.get()->has_prototype()) {
        for (prototype_walk walk(value.get()->prototype(), prototype_walk::unwrapping::none); walk; walk.next())
            classes.push_back(presented_class<Policy>(*walk));
    }
    return type_intersection_unsafe(classes);
}

// Whether a value of one kind is of the class. After FALSE, `next` is the value to ask in its place, if there is one.

bool is_lazy_value_of(Any const& value, object_value_class const& cls, Any& next) {
    if (is_made_from(cls, Computed_Generic::definition))
        return !cls.generic_class() || Computed_Generic::castInstance(value, cls.type_arguments().front());
    next = result_unwrap_lazy(value);
    return !next && cls.origin() == &None::definition;
}

bool is_reference_of(Any const& value, object_value_class const& cls, Any& next) {
    if (is_made_from(cls, WeakRef_Generic::definition)) {
        Any const target = cls.generic_class() ? unwrap(value) : Any();
        return !target || cls.type_arguments().front().matches(target);
    }
    next = value.object<object_value_weak_ref>().resolve();
    return !next && cls.origin() == &None::definition;
}

bool is_builtin_value_of(Any const& value, object_value_class const& cls, Any& next) {
    native_class* const builtin = builtin_class_of(value);
    if (value.is(object_kind::class_)) return builtin->object().is_or_derives_from(cls);
    next = value.get()->prototype();

    // What every instantiation inherits from its generic settles the common case without making one.
    return (builtin && builtin->object().hands_down(cls)) || class_object(class_of(value)).is_or_derives_from(cls);
}

template <on_fault Policy>
bool is_instance_of(Any const& value, object_value_class const& cls) {
    return value.object<object_value_instance>().class_value().is_or_derives_from(cls) ||
           class_object(presented_class<Policy>(value)).is_or_derives_from(cls);
}

template <on_fault Policy>
bool is_kind_of(Any const& value, Class_Generic const& wanted) {
    object_value_class const& cls = class_object(wanted);
    for (prototype_walk walk(value, prototype_walk::unwrapping::none); walk;) {
        if (walk->is(object_kind::instance)) return is_instance_of<Policy>(*walk, cls);
        auto const is_value_of = walk->is(object_kind::computed)   ? is_lazy_value_of
                                 : walk->is(object_kind::weak_ref) ? is_reference_of
                                                                   : is_builtin_value_of;
        Any next;
        if (is_value_of(*walk, cls, next)) return true;
        if (!next) return false;
        walk.go_to(std::move(next));
    }
    return !value && cls.origin() == &None::definition;
}

void define_reflection(module_builder& m) {
    m.function<&presented_class<on_fault::fail>>("class_of", "obj").doc("Returns class of an object.");
    m.function<&exact_class<on_fault::fail>>("raw_class_of", "obj")
        .doc("Returns class of an object, doesn't use magic methods.");
    m.function<&type_with_prototypes<on_fault::fail>>("type_of", "obj").doc("Returns type of an object.");
    m.function<&object_id>("object_id", "obj").doc("Returns internal unique object's identifier (in-memory address).");
    m.function<&is_kind_of<on_fault::fail>>("kind_of", "obj, mclass")
        .doc("Returns TRUE if object is instance of class from argument.");
}

module_registration const registration("quor", define_reflection);

}  // namespace

Class_Generic class_of(Any const& value) { return presented_class<on_fault::fall_back>(value); }

Class_Generic raw_class_of(Any const& value) { return exact_class<on_fault::fall_back>(value); }

Type type_of(Any const& value) { return type_with_prototypes<on_fault::fall_back>(value); }

bool kind_of(Any const& value, Class_Generic const& cls) { return cls && is_kind_of<on_fault::fall_back>(value, cls); }

int64_t object_id(Any const& value) { return reinterpret_cast<intptr_t>(unwrap(value).get()); }

}  // namespace quor
