#include "QMX/publ/Sql/Dumps/DuckDBEnvelopes.h"

#include "QMX/publ/Values/StandardCreators.h"
#include "QMX/publ/Values/Texts/I_ValueJson.h"

namespace qmx::ksql {
namespace {

smart_ptr<I_Value> TextValue(String const& text) {
    smart_ptr<I_Value> value = CreateValueText(false, nullptr, nullptr);
    value->put_String(text);
    return value;
}

smart_ptr<I_Value> CreateDuckDBEnvelope(char const* marker, char const* typeKey, String const& type,
                                        String const& value) {
    smart_ptr<I_Value> const yes = CreateValueBoolean(false, nullptr, nullptr);
    yes->put_Boolean(true);

    smart_ptr<I_Value> envelope = CreateValueJSON(false, nullptr, nullptr);
    envelope->put_String(String("{}"));
    auto* json = query<I_ValueJson>(envelope);
    json->set_Value(marker, yes, true);
    json->set_Value(typeKey, TextValue(type), true);
    json->set_Value("value", TextValue(value), true);
    return envelope;
}

}  // namespace

smart_ptr<I_Value> CreateDuckDBValueEnvelope(String const& type, String const& value) {
    return CreateDuckDBEnvelope("duckdb_value", "value_type", type, value);
}

smart_ptr<I_Value> CreateDuckDBVariantEnvelope(String const& type, String const& value) {
    return CreateDuckDBEnvelope("duckdb_variant", "variant_type", type, value);
}

}  // namespace qmx::ksql
