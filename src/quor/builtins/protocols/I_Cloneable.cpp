#include "quor/builtins/protocols/I_Cloneable.h"

#include "quor/builtins/scalars/None.h"
#include "quor/core/boxed/object_value_boxed_base.h"
#include "quor/core/callable/object_value_callable.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/container/object_value_hash_set.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/container/object_value_tuple.h"
#include "quor/core/error/Error.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/object/object_value_instance.h"
#include "quor/core/support/recursion_guard.h"

namespace quor {

using namespace internal;

namespace {

using copy_result = Result<I_Cloneable>;

enum class depth : bool { shallow, deep };
enum class fields : bool { all, persistent };

Error error_invalid_object() { return Error("The object is invalid."_string); }

template <class Container>
Any copy_container(Any const& value, depth how) {
    Container const& container = value.object<Container>();
    return how == depth::deep ? container.deepcopy() : Any(container.copy());
}

Any copy_callable(object_value_callable const& callable) {
    auto const copy = callable.clone();
    if (copy) copy->set_signature_stored_unsafe(callable.signature_stored());
    return copy;
}

/// The copy or an Error; an empty handle for a native value that cannot be copied.
Any copy_by_kind(Any const& value, depth how) {
    switch (value.kind()) {
        case object_kind::boolean:
        case object_kind::byte_array:
        case object_kind::float_:
        case object_kind::integer:
        case object_kind::string: return value;
        case object_kind::class_: return how == depth::deep ? error_invalid_object() : value;
        case object_kind::callable: return copy_callable(value.object<object_value_callable>());
        case object_kind::hash_map: return copy_container<object_value_hash_map>(value, how);
        case object_kind::hash_set: return copy_container<object_value_hash_set>(value, how);
        case object_kind::list: return copy_container<object_value_list>(value, how);
        case object_kind::tuple: return copy_container<object_value_tuple>(value, how);
        case object_kind::instance:
            return (how == depth::deep ? I_Cloneable::$deepClone : I_Cloneable::$clone).dispatch(value);
        case object_kind::boxed: return value.object<object_value_boxed_base>().clone();
        case object_kind::computed:
        case object_kind::external:
        case object_kind::weak_ref:
        case object_kind::none:
        case object_kind::undefined: break;
    }
    return error_invalid_object();
}

copy_result copy_of(Any const& value, depth how) noexcept {
    return catching([&]() -> copy_result {
        if (Any copy = copy_by_kind(value, how)) return as_handle<copy_result>(std::move(copy));
        return Error("Unable to {} the object: {}."_string.arg(how == depth::deep ? "copy" : "clone", quoted(value)));
    });
}

/// A new instance of the class. For each of the chosen fields, `fill(field, slot, value)` sets the value or returns
/// an Error. The instance is made last, so that no finalizer sees one that is half filled.
template <class Fill>
copy_result instance_from_fields(object_value_class& cls, fields chosen, Fill const& fill) {
    std::vector<field_info> const& declared = cls.members().fields;
    value_vector values;
    values.resize(declared.size());
    for (uint32_t slot = 0; slot < declared.size(); ++slot) {
        if (chosen == fields::persistent && !declared[slot].is_persistent) continue;
        if (Any error = fill(declared[slot], slot, values[slot])) return as_handle<Error>(std::move(error));
    }

    auto const copy = object_value_instance::create(cls);
    for (uint32_t slot = 0; slot < values.size(); ++slot) copy->exchange_field(slot, std::move(values[slot]));
    return as_handle<I_Cloneable>(copy);
}

copy_result share_fields(Any const& object, fields chosen) noexcept {
    return catching([&]() -> copy_result {
        auto const* source = object.object_if<object_value_instance>();
        if (!source) return error_invalid_object();
        return instance_from_fields(source->class_value(), chosen, [&](field_info const&, uint32_t slot, Any& value) {
            value = source->stored_field(slot);
            return Any();
        });
    });
}

/// `refusal` completes the message for a field whose value cannot be copied.
copy_result clone_fields(Any const& object, fields chosen, depth how, char const* refusal) noexcept {
    auto const clone_field = [&](field_info const& field, uint32_t, Any& value) -> Any {
        Any const original = object.fieldValue(field.name);
        if (is_error_result(original)) return original;
        if (is_none(original)) return {};

        I_Cloneable const cloneable = I_Cloneable::cast(original);
        if (!cloneable)
            return Error("Field '{}' of '{}' is not {}: {}."_string.arg(field.name.name(), quoted(object), refusal,
                                                                        quoted(original)));
        value = copy_of(cloneable, how);
        return is_error_result(value) ? value : Any();
    };
    return catching([&]() -> copy_result {
        if (!object.is(object_kind::instance)) return error_invalid_object();
        recursion_guard const guard(recursive_operation::deep_copy, object.get());
        if (guard.refused()) return error_recursion();
        return instance_from_fields(class_object(class_of(object)), chosen, clone_field);
    });
}

}  // namespace

copy_result I_Cloneable::clone() const noexcept { return copy_of(*this, depth::shallow); }

copy_result I_Cloneable::deepClone() const noexcept { return copy_of(*this, depth::deep); }

copy_result I_Cloneable::copyFields(I_Cloneable const& object) noexcept { return share_fields(object, fields::all); }

copy_result I_Cloneable::copyPersistentFields(I_Cloneable const& object) noexcept {
    return share_fields(object, fields::persistent);
}

copy_result I_Cloneable::cloneFields(I_Cloneable const& object) noexcept {
    return clone_fields(object, fields::all, depth::shallow, "cloneable");
}

copy_result I_Cloneable::clonePersistentFields(I_Cloneable const& object) noexcept {
    return clone_fields(object, fields::persistent, depth::shallow, "copyable");
}

copy_result I_Cloneable::deepCloneFields(I_Cloneable const& object) noexcept {
    return clone_fields(object, fields::all, depth::deep, "copyable");
}

copy_result I_Cloneable::deepClonePersistentFields(I_Cloneable const& object) noexcept {
    return clone_fields(object, fields::persistent, depth::deep, "copyable");
}

bool I_Cloneable::is_copyable_box(Any const& value) noexcept {
    auto const* box = value.object_if<object_value_boxed_base>();
    return box && box->is_copyable();
}

}  // namespace quor
