#include "quor/documents/json/JsonValue.h"

#include "quor/core/module/module_builder.h"
#include "quor/core/text/plain_string.h"
#include "quor/core/type/Type.h"
#include "quor/documents/json/json_conversion.h"
#include "quor/documents/json/json_parse.h"

namespace quor {
namespace {

using namespace internal;

bool is_json_instance(Any const& instance) {
    for (builtin_class const bit : {builtin_class::JsonArray, builtin_class::JsonDocument, builtin_class::JsonObject})
        if (cast_by_rule(instance, {.bit = bit, .walks_prototypes = false})) return true;
    return false;
}

/// An empty handle for an integer that no Float equals for certain.
Any exact_float(object_value_integer_base const& integer) {
    constexpr int64_t kLimit = int64_t{1} << 53;
    int64_t const number = integer.to_int64();
    bool const fits = -kLimit <= number && number <= kLimit && !integer.exceeds_int64();
    return fits ? Any(static_cast<double>(number)) : Any();
}

/// In place of the coercion to a union, which would make a Boolean of everything.
Any coerce_to_json(Any const& value) {
    std::optional<JsonValue> converted = json_item_from(value);
    return converted ? Any(*std::move(converted)) : UnsupportedConversion();
}

Type make_json_value_type() {
    Type type = type_union_of_unsafe({None::getType(), Boolean::getType(), Float::getType(), JsonArray::getType(),
                                      JsonObject::getType(), String::getType()});
    type.rename("JsonValue"_string);
    I_Callable_Generic const coercion = closure<&coerce_to_json>();
    coercion.setIndependent(true);
    type.get()->insert_method(Any::$__tryFrom__, coercion);
    return type;
}

void define_properties(module_builder& m) {
    m.property<&JsonValue::getType>("JsonValue")
        .doc("Type for JSON values.")
        .example_cpp("JsonValue::getType().matches( 1 )")
        .example_js_py("quor.JsonValue.matches( 1 )");
}

module_registration const registration("quor", define_properties, INIT_PROPERTIES);

}  // namespace

Result<JsonValue> JsonValue::fromString(String const& text) noexcept {
    return catching([&] { return json_parse(plain_string(text)->u8_data_null_terminated()); });
}

Float JsonValue::exactly(Integer const& number) {
    if (Any const exact = exact_float(number.object<object_value_integer_base>())) return as_handle<Float>(exact);
    throw Error("JSON holds integers up to 2^53. Store {} as a text."_string.arg(number));
}

JsonValue JsonValue::cast(Any const& given) {
    Any value = internal::unwrap(given);
    switch (value.kind()) {
        case object_kind::none: return {unchecked, None()};
        case object_kind::boolean:
        case object_kind::float_:
        case object_kind::string: return {unchecked, std::move(value)};
        case object_kind::integer: return {unchecked, exact_float(value.object<object_value_integer_base>())};
        case object_kind::instance: return {unchecked, is_json_instance(value) ? std::move(value) : Any()};
        default: return {};
    }
}

bool JsonValue::accept(Any const& value, Any& out) {
    JsonValue accepted = cast(value);
    if (!accepted) return false;
    out = accepted.is(object_kind::none) ? Any() : std::move(accepted);
    return true;
}

Type const& JsonValue::getType() {
    static constinit once<Type> cell;
    if (!cell.ready()) {
        // First, because the parents of these classes are instantiated with this very Type.
        JsonArray::getType();
        JsonObject::getType();
    }
    return cell.get("JsonValue", [] { return make_json_value_type(); });
}

}  // namespace quor
