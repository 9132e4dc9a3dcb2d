#include "quor/core/handle/native_class.h"

#include "quor/core/class/builders/class_builder.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/object/object_value_instance.h"
#include "quor/core/type/type_makers.h"

namespace quor::internal {

object_value_class& native_class::shell() {
    if (!shell_) {
        std::string_view const name = recipe_.name;
        auto const cls = make_object<object_value_class>(String(name.substr(0, name.find('<'))));
        cls->prepare_shell(*this, mask_of(rule_.bit) | mask_of(recipe_.early_bit), recipe_.early_slots);
        cls->make_static();
        shell_ = &*cls;
    }
    return *shell_;
}

Class_Generic const& native_class::get() {
    return class_.get(recipe_.name, [this] {
        if (recipe_.make) return recipe_.make();
        class_builder builder(recipe_.name);
        recipe_.define(builder);
        return builder.fill(shell());
    });
}

object_value_class& native_class::object() {
    if (!class_.ready()) {
        definition_guard const guard;
        if (recipe_.define && (recipe_.early_slots > 0 || class_.in_progress())) return shell();
    }
    return get().object<object_value_class>();
}

Type const& native_class::type() {
    if (!type_.ready()) object();  // First, because defining the class may ask for its Type.
    return type_.get(recipe_.name, [this] {
        auto const cls = as_handle<Class_Generic>(Any::adopt(&object()));
        if (!has_own_type()) return Type(cls);
        return recipe_.make_type ? recipe_.make_type(cls) : make_class_type(cls, rule_);
    });
}

Any native_class::allocate() { return object_value_instance::create(object()); }

Any native_class::cast(Any const& value) {
    if (!rule_.is_by_class()) return cast_by_rule(value, rule_);
    if (class_.ready()) [[likely]]
        return cast_object(value, get());

    // A class that has not been asked for has no instances, and a cast is no reason to define it.
    if (recipe_.define) {
        definition_guard const guard;
        if (!shell_) return {};
    }
    return cast_object(value, object());
}

bool native_class::has_instance(Any const& value) {
    auto const* instance = value.object_if<object_value_instance>();
    if (!instance) return false;
    object_value_class const& cls = instance->class_value();
    if (rule_.is_by_class()) return class_.ready() && cls.is_or_derives_from(object());
    return cls.has(rule_.bit) && !cls.property_slot(Any::$$__class__);
}

Class_Generic const& native_instantiation::get() {
    if (!class_.ready()) {
        // First, because defining any of these may ask for this very instantiation.
        generic_.get();
        for (type_getter argument : arguments_) argument();
    }
    return class_.get(generic_.name(), [this] {
        type_vector types;
        for (type_getter argument : arguments_) types.push_back(argument());
        return generic_.get().object<object_value_class>().instantiate(std::move(types)).unwrap();
    });
}

Type const& native_instantiation::type() {
    Class_Generic const& cls = get();
    return type_.get(generic_.name(), [&] { return Type(cls); });
}

}  // namespace quor::internal
