#include "quor/builtins/enums/builders/generation.h"

#include "quor/core/container/object_value_tuple.h"
#include "quor/core/text/algorithm/characters.h"
#include "quor/core/type/type_makers.h"

namespace quor::internal {

std::string_view trimmed(std::string_view text) noexcept {
    auto const [start, length] = trimmed_stretch(text, trim_ends::both);
    return text.substr(start, length);
}

std::vector<std::string_view> trimmed_pieces(std::string_view text, char separator) {
    std::vector<std::string_view> pieces;
    for (size_t end = 0; end != text.npos; text.remove_prefix(end + 1)) {
        end = text.find(separator);
        pieces.push_back(trimmed(text.substr(0, end)));
    }
    return pieces;
}

void check_constant_name(String const& name) {
    if (name.isEmpty()) throw Error("The name of a constant is empty."_string);
}

enum_generation::enum_generation(enum_description const& description, Class_Generic const& interface)
    : description_(description),
      interface_(interface),
      class_(make_object<object_value_class>(description.name())),
      builder_(description.name()) {
    builder_.extends(interface);
    if (!description.documentation().isEmpty()) builder_.doc(description.documentation());
}

method_builder& enum_generation::replace(method_name const& name, I_Callable_Generic function, char const* signature) {
    return builder_.method(name, std::move(function), signature).independent().overrides(interface_);
}

void enum_generation::replace_try_from(I_Callable_Generic function) {
    replace(Any::$__tryFrom__, std::move(function), "value, enumClass").defaults(None());
}

void enum_generation::define(size_t constant_count) {
    // Values point at their class without a reference, and may outlive everything else.
    class_->keep_for_ever();
    builder_.fill(*class_);
    class_->set_enum_values(table_);

    constexpr size_t kListCount = 3;  // Labels, names and values.
    table_->reserve(constant_count);
    table_->constant_properties.reserve(constant_count);
    class_->reserve_class_properties(constant_count + kListCount);
}

void enum_generation::add_constant(String const& name, String const& label, Any const& value) {
    table_->add({name, label, value});
    property_name const key(name);
    Property const property = property_builder(key).constant(value).build();
    class_->add_class_property_unsafe(key.interned(), &*class_, property);
    add_to_class_object(key.interned(), property);
    table_->constant_properties.insert(key.interned(), value);
}

Any enum_generation::tuple_of(value_vector items, type_getter element) {
    return object_value_tuple::create(std::move(items), element);
}

void enum_generation::replace_property(meta_property_untyped name, I_Callable_Generic const& getter) {
    Property const property =
        property_builder(name.name()).getter(getter).doc(class_->find_property(name).doc()).build();
    class_->patch_property_unsafe(name, property);
    add_to_class_object(name, property);
}

void enum_generation::add_to_class_object(meta_property_untyped name, Property const& property) {
    Property::$_class.store(property, class_);
    if (!class_->dynamic_property(name)) class_->insert_property_unsafe(name, property);
}

Class_Generic enum_generation::finish(I_Callable_Generic constructor, I_Callable_Generic accepts, type_getter plain) {
    Class_Generic cls = class_->handle();
    class_->settle_properties();
    class_->set_constants(table_->constant_properties);
    class_->set_factory(std::move(constructor));

    auto const conforms = [plain](Any const& part) { return type_single_unsafe(part).conformsTo(plain()); };
    class_->set_typemask(make_class_type(cls, std::move(accepts), closure(conforms)));
    description_.publish(cls);
    return cls;
}

}  // namespace quor::internal
