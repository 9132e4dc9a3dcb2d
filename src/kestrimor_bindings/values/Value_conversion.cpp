#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Values/Dates/DateConverters.h"
#include "QMX/publ/Values/Dates/I_ValueDate.h"
#include "QMX/publ/Values/Dates/I_ValueDateTime.h"
#include "QMX/publ/Values/Dates/I_ValueTime.h"
#include "QMX/publ/Values/StandardCreators.h"
#include "kestrimor_bindings/values/ValueArray.h"
#include "kestrimor_bindings/values/ValueCompound.h"
#include "kestrimor_bindings/values/to_script.h"
#include "quor/builtins/scalars/Decimal.h"
#include "quor/documents/json/JsonDocument.h"

namespace quor::kestrimor {
namespace {

using qmx::I_Value;
using qmx::I_Value_Ptr;
using Category = qmx::VALUE_CATEGORY;

/// A text that is longer holds both a date and a time.
constexpr unsigned kMaxDateOrTimeLength = 10;

struct parser {
    I_Value* (*create)(bool nullable, void*, void*);
    void (*convert)(I_Value const* text, I_Value* target);
};

constexpr parser kDateParser{qmx::CreateValueDate, qmx::Convert_str_date};
constexpr parser kTimeParser{qmx::CreateValueTime, qmx::Convert_str_time};
constexpr parser kDateTimeParser{qmx::CreateValueDateTime, qmx::Convert_str_datetime};

/// What a text says, or null if it is refused; any other value as it is.
I_Value_Ptr parsed(I_Value_Ptr value, parser const& for_short_text) {
    if (value->get_Category() != Category::String) return value;
    auto const& [create, convert] = value->get_Length() <= kMaxDateOrTimeLength ? for_short_text : kDateTimeParser;
    try {
        I_Value_Ptr result = create(false, nullptr, nullptr);
        convert(value.get(), result.get());
        return result;
    } catch (qmx::xException const&) {
        return nullptr;
    }
}

Any to_date(Value const& self) {
    I_Value_Ptr const value = parsed(self.clone().pointer(), kDateParser);
    if (auto const* date = qmx::query<qmx::I_ValueDate>(value)) return date_of(*date);
    if (auto const* both = qmx::query<qmx::I_ValueDateTime>(value)) return date_of(*both);
    return UnsupportedConversion();
}

Any to_time(Value const& self) {
    I_Value_Ptr const value = parsed(self.clone().pointer(), kTimeParser);
    if (auto const* both = qmx::query<qmx::I_ValueDateTime>(value)) return time_of(*both);
    if (auto const* time = qmx::query<qmx::I_ValueTime>(value)) return time_of(*time);
    return UnsupportedConversion();
}

Any to_date_time(Value const& self) {
    I_Value_Ptr const value = parsed(self.clone().pointer(), kDateTimeParser);
    if (auto const* both = qmx::query<qmx::I_ValueDateTime>(value)) return DateTime(date_of(*both), time_of(*both));
    return UnsupportedConversion();
}

Any to_integer(Value const& self) {
    return self.category() == Category::UInteger ? Any(self.asULLong()) : Any(self.asLLong());
}

Any to_decimal(Value const& self) {
    switch (self.category()) {
        case Category::Integer:
        case Category::Enum: return Decimal(self.asLLong());
        case Category::UInteger: return Decimal(self.asULLong());
        case Category::Real:
        case Category::Money: return Decimal(self.asDouble());
        case Category::String: return Decimal::fromString(self.asString());
        default: return UnsupportedConversion();
    }
}

bool has_items(Value const& self) { return ValueArray::cast(self) || ValueCompound::cast(self); }

Any to_json_array(Value const& self) {
    return has_items(self) ? Any(JsonArray::tryFrom(self)) : Any(JsonArray::fromString(self.asString()));
}

Any to_json_document(Value const& self) {
    if (!has_items(self)) return JsonDocument::fromString(self.asString());
    Any const converted = JsonArray::tryFrom(self);
    JsonArray const array = JsonArray::cast(converted);
    return array ? JsonDocument(array) : converted;
}

struct target {
    internal::native_class& cls;
    Any (*convert)(Value const& self);
};

constexpr target kTargets[] = {
    {Boolean::definition, [](Value const& self) -> Any { return self.asBoolean(); }},
    {ByteArray::definition, [](Value const& self) -> Any { return self.asBytes(); }},
    {quor::String::definition, [](Value const& self) -> Any { return self.asString(); }},
    {Float::definition, [](Value const& self) -> Any { return self.asDouble(); }},
    {Integer::definition, to_integer},
    {Decimal::definition, to_decimal},
    {JsonArray::definition, to_json_array},
    {JsonDocument::definition, to_json_document},
    {JsonObject::definition, [](Value const& self) -> Any { return JsonObject::fromString(self.asString()); }},
    {Date::definition, to_date},
    {DateTime::definition, to_date_time},
    {Time::definition, to_time},
};

}  // namespace

Any Value::tryConvertTo(Class_Generic const& cls) const {
    for (target const& candidate : kTargets) {
        if (candidate.cls.get().get() == cls.get()) return candidate.convert(*this);
    }
    return UnsupportedConversion();
}

}  // namespace quor::kestrimor
