/*
 * Gathers the settings of one field and writes them into a new Field. A field declared by a native
 * key gets its type as a getter that is called later, so declaring it does not create the type's
 * class. For a few basic classes the initial value is filled in from a table, both for native keys
 * and for types given explicitly. build() is called by the class builder once the chained calls
 * are over.
 */
#include "quor/core/class/builders/field_builder.h"

#include "quor/builtins/logging/logging.h"
#include "quor/builtins/scalars/Integer.h"
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/class/Field.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/class/tables/field_info.h"
#include "quor/core/inspection/compare_objects.h"

namespace quor::internal {
namespace {

/// Gives a Type that is not made until somebody calls it.
class object_value_type_getter final : public object_value_callable {
public:
    explicit object_value_type_getter(type_getter getter) noexcept : getter_(getter) {}

    // The list holds the result type alone, in keeping with a parameter count of 0.
    std::vector<Type> generate_signature(std::vector<String>*) const override { return {result_type()}; }
    int32_t parameter_count() const override { return 0; }
    bool has_variadic_parameters() const override { return false; }
    Type result_type() const override { return Type::getType(); }
    void const* as_pointer() const noexcept override { return reinterpret_cast<void const*>(getter_); }

    // Equality rests on the wrapped function, so two objects made separately for the same getter
    // count as the same callable.
    bool is_same(object_value_callable const& other) const override {
        auto const* getter = dynamic_cast<object_value_type_getter const*>(&other);
        return getter && getter->getter_ == getter_;
    }

    instance_ptr<object_value_callable> clone() const override {
        auto copy = make_object<object_value_type_getter>(getter_);
        copy->copy_from_unsafe(*this);
        return {unchecked, std::move(copy)};
    }

private:
    Result<Any> invoke(argument_span arguments) override {
        // The wrapped getter runs only here, which is what delays the making of the Type. Any
        // argument at all gives a count error.
        return arguments.empty() ? Any(getter_()) : error_arguments_count(arguments.size());
    }

    type_getter const getter_;
};

/// A class whose fields start with its empty value.
struct emptiable_class {
    native_class const& definition;
    // Serves to recognise native keys by function address, without calling the getter;
    // `definition` serves for Types that exist already.
    type_getter type;
    // A function instead of a value lets the table be constexpr, as the objects are made only on
    // demand.
    Any (*empty_value)();
};

constexpr emptiable_class kEmptiableClasses[] = {
    {Boolean::definition, &Boolean::getType, []() -> Any { return false; }},
    {Integer::definition, &Integer::getType, []() -> Any { return 0; }},
    {Float::definition, &Float::getType, []() -> Any { return 0.0; }},
    {String::definition, &String::getType, []() -> Any { return String(); }},
    {ByteArray::definition, &ByteArray::getType, []() -> Any { return ByteArray(); }},
};

}  // namespace

field_builder::field_builder(String name) : name_(std::move(name)) {}

field_builder::field_builder(field_reference const& field) : name_(field.name.name()), fixed_index_(field.index) {
    // A key of type Any leaves the type unset, so the field counts as untyped and a later type()
    // gives no warning.
    if (field.type != &Any::getType) type_ = make_object<object_value_type_getter>(field.type);
    // Compares addresses only. A key typed as Integer thus starts with 0, and one typed as String
    // with an empty String.
    for (emptiable_class const& cls : kEmptiableClasses)
        if (cls.type == field.type) initial_value_ = cls.empty_value();
}

void field_builder::warn_if_typed(Any const& type) const {
    if (!type_) return;
    // A recorded getter is resolved to its Type first, since comparing the callable itself with a
    // Type would tell nothing. The result only changes the wording, and the caller replaces the
    // type in either case.
    Any const recorded = type_.is(object_kind::callable) ? Any(resolve_declared_type(type_)) : type_;
    char const* const article = compare_objects_value(recorded, type) == 0 ? "A" : "An another";
    log_warning("[field_builder::type] [{}] {} type was already specified."_string.arg(name_, article));
}

field_builder& field_builder::type(Type type) {
    // Only a type that is a single class can cause the warning or supply an empty value; other
    // types are just stored.
    if (auto const* single = type.toClass().object_if<object_value_class>()) {
        warn_if_typed(type);
        for (emptiable_class const& cls : kEmptiableClasses)
            if (!initial_value_ && single->origin() == &cls.definition) initial_value_ = cls.empty_value();
    }
    type_ = std::move(type);
    return *this;
}

field_builder& field_builder::type(I_Callable<Boolean> const& predicate) { return type(Type(predicate)); }

field_builder& field_builder::type_text(String type) {
    // An empty text replaces the recorded type without a warning.
    if (!type.isEmpty()) warn_if_typed(type);
    type_ = std::move(type);
    return *this;
}

field_builder& field_builder::initial_value(Any value) {
    // Warns when the value is already in place, as with initial_value(0) on a field whose key is
    // typed as Integer.
    if (!initial_value_.is(object_kind::none) && compare_objects_value(initial_value_, value) == 0)
        log_warning("[field_builder::default_value] [{}] No need to specify a default value."_string.arg(name_));
    initial_value_ = std::move(value);
    initializer_ = {};
    return *this;
}

// Drops the initial value, including one taken from the table, just as initial_value() drops the
// initializer. Of these two calls the later one wins.
field_builder& field_builder::initializer(I_Callable_Generic initializer) {
    initial_value_ = {};
    initializer_ = std::move(initializer);
    return *this;
}

field_builder& field_builder::indexed() {
    indexed_ = true;
    return *this;
}

field_builder& field_builder::persistent() {
    // Stays in the builder; the class builder reads it to choose the kind of entry.
    persistent_ = true;
    return *this;
}

field_builder& field_builder::holds_items() {
    holds_items_ = true;
    return *this;
}

// Leaves the builder unchanged and makes a new Field on each call. The type slot may receive a
// Type, a type getter, a text or nothing.
Field field_builder::build() const {
    Field const field;
    Field::$_annotations.store(field, annotation_map());
    Field::$_initial_value.store(field, initial_value_);
    Field::$_initializer.store(field, initializer_);
    Field::$_type.store(field, type_);
    if (doc_) Field::$_doc.store(field, trimmed_doc());
    // Tests whether an index was given, not its value, so index 0 is stored too.
    if (fixed_index_) Field::$_fixed_index.store(field, *fixed_index_);
    if (indexed_) Field::$_indexed.store(field, true);
    return field;
}

}  // namespace quor::internal
