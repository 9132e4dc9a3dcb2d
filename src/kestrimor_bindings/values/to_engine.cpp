#include "kestrimor_bindings/values/to_engine.h"

#include <algorithm>
#include <limits>

#include "QMX/publ/Values/Binaries/I_ValueBinary.h"
#include "QMX/publ/Values/Dates/I_ValueDate.h"
#include "QMX/publ/Values/Dates/I_ValueDateTime.h"
#include "QMX/publ/Values/Dates/I_ValueTime.h"
#include "QMX/publ/Values/StandardCreators.h"
#include "kestrimor_bindings/values/ValueArray.h"
#include "kestrimor_bindings/values/ValueCompound.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/protocols/collections/I_Map.h"
#include "quor/builtins/scalars/Decimal.h"
#include "quor/builtins/time/DateTime.h"
#include "quor/core/container/object_value_sequence.h"
#include "quor/core/error/out_of_memory.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/core/text/plain_string.h"
#include "quor/documents/json/JsonDocument.h"
#include "quor/documents/json/json_print.h"
#include "quor/documents/xml/XmlNode.h"

namespace quor::kestrimor {
namespace {

using internal::object_kind;
using qmx::I_Value;
using qmx::I_Value_Ptr;

/// The text of every 64-bit integer that is this short fits.
constexpr int64_t kMaxIntegerDigits = 18;

I_Value_Ptr not_null(I_Value* created) {
    I_Value_Ptr value = created;
    value->put_IsNull(false);
    return value;
}

template <class Datum, class Given>
I_Value_Ptr holding(I_Value* created, void (I_Value::*put)(Datum), Given const& datum) {
    I_Value_Ptr value = not_null(created);
    (value.get()->*put)(datum);
    return value;
}

I_Value_Ptr create_value_llong(long long number) {
    return holding(qmx::CreateValueLLong(true), &I_Value::put_LLong, number);
}

I_Value_Ptr create_value_string(String const& text) {
    internal::plain_string const plain(text);
    qmx::UStringView const units = internal::borrowed<String>(&*plain)->engineText();
    auto length = static_cast<int>(units.size());
    I_Value_Ptr value = qmx::CreateValueString(true, &length);
    value->put_String(units.data(), units.data() + length);
    return value;
}

I_Value_Ptr create_value_json(auto const& json) {
    // First, because nothing holds a new value yet.
    qmx::String const text = String(json.toString(internal::kAllJsonDigits)).toEngineString();
    return holding<qmx::String const&>(qmx::CreateValueJSON(true), &I_Value::put_String, text);
}

I_Value_Ptr from_integer(internal::object_value_integer_base const& number) {
    if (number.is_signed()) return create_value_llong(number.to_int64());
    return holding(qmx::CreateValueULLong(true), &I_Value::put_ULLong, number.to_uint64());
}

I_Value_Ptr from_bytes(ByteArray const& bytes) {
    unsigned capacity = engine_byte_count(bytes);
    I_Value_Ptr value = qmx::CreateValueVarBinary(true, &capacity);
    store_bytes(*value, bytes);
    return value;
}

I_Value_Ptr from_decimal(Decimal const& number) {
    quor::String const text = number.toString();
    if (std::ssize(text.view()) <= kMaxIntegerDigits && text.view().find(u'.') == std::u16string_view::npos) {
        if (Result<Integer> const integer = internal::unless_out_of_memory(text.toInteger()); !integer.isError())
            return create_value_llong(integer.unwrap().value());
    }
    return create_value_string(text);
}

constexpr uint32_t kNanosecondsPerMillisecond = 1'000'000;

unsigned short milliseconds_of(Time const& time) {
    return static_cast<unsigned short>(time.nanoSeconds() / kNanosecondsPerMillisecond);
}

I_Value_Ptr from_date(Date const& date) {
    I_Value_Ptr value = not_null(qmx::CreateValueDate(true));
    qmx::query<qmx::I_ValueDate>(value)->put_Date(date.year(), date.month(), date.day());
    return value;
}

I_Value_Ptr from_time(Time const& time) {
    I_Value_Ptr value = not_null(qmx::CreateValueTime(true));
    qmx::query<qmx::I_ValueTime>(value)->put_Time(time.hour(), time.minute(), time.second(), milliseconds_of(time));
    return value;
}

I_Value_Ptr from_date_time(Date const& date, Time const& time) {
    I_Value_Ptr value = not_null(qmx::CreateValueDateTime(true));
    qmx::query<qmx::I_ValueDateTime>(value)->put_DateTime(date.year(), date.month(), date.day(), time.hour(),
                                                          time.minute(), time.second(), milliseconds_of(time));
    return value;
}

I_Value_Ptr from_map(Any const& map) {
    JsonObject const object = JsonObject::cast(internal::unless_out_of_memory(JsonObject::tryFrom(map)));
    return object ? create_value_json(object) : nullptr;
}

I_Value_Ptr from_items(Any const& items) {
    return ValueArray::makeEngineArray(to_engine_items(internal::as_handle<I_Iterable_Generic>(items)));
}

I_Value_Ptr from_box(Any const& box) {
    if (auto shared = unbox_engine_value(box)) return *shared ? *shared : make_null_value();
    return I_Sequence_Generic::cast(box) ? from_items(box) : nullptr;
}

I_Value_Ptr from_instance(Any const& value) {
    if (auto const text = quor::String::cast(value); text.get()) return create_value_string(text);
    if (auto const number = Decimal::cast(value)) return from_decimal(number);
    if (auto const date = Date::cast(value)) return from_date(date);
    if (auto const moment = DateTime::cast(value)) return from_date_time(moment.date(), moment.time());
    if (auto const time = Time::cast(value)) return from_time(time);
    if (auto const array = JsonArray::cast(value)) return create_value_json(array);
    if (auto const document = JsonDocument::cast(value)) return create_value_json(document);
    if (auto const object = JsonObject::cast(value)) return create_value_json(object);
    if (auto const node = XmlNode::cast(value)) return create_value_string(node.toString());
    if (I_Map_Generic::cast(value) && !I_Sequence_Generic::cast(value)) {
        if (I_Value_Ptr json = from_map(value)) return json;
    }
    return I_Iterable_Generic::cast(value) ? from_items(value) : nullptr;
}

}  // namespace

Error invalid_argument(Any const& value) { return Error("Invalid argument: {}."_string.arg(internal::quoted(value))); }

I_Value_Ptr make_null_value() {
    I_Value_Ptr value = qmx::CreateValueBoolean(true);
    value->put_IsNull(true);
    return value;
}

I_Value_Ptr to_engine_value(Any const& value) {
    if (internal::is_wrapped(value)) return to_engine_value(internal::unwrap(value));
    if (!value) return make_null_value();
    switch (value.kind()) {
        case object_kind::none: return make_null_value();
        case object_kind::boolean:
            return holding(qmx::CreateValueBoolean(true), &I_Value::put_Boolean, Boolean::cast(value).value());
        case object_kind::integer: return from_integer(*value.object_if<internal::object_value_integer_base>());
        case object_kind::float_:
            return holding(qmx::CreateValueDouble(true), &I_Value::put_Double, Float::cast(value).value());
        case object_kind::string: return create_value_string(*internal::borrowed<String>(value.get()));
        case object_kind::byte_array: return from_bytes(internal::as_handle<ByteArray>(value));
        case object_kind::hash_map: return from_map(value);
        case object_kind::list:
        case object_kind::tuple: return from_items(value);
        case object_kind::boxed: return from_box(value);
        case object_kind::instance: return from_instance(value);
        default: return nullptr;
    }
}

I_Value_Ptr to_engine_item(Any const& item) {
    if (I_Value_Ptr value = to_engine_value(item)) return value;
    Value const object = Value::cast(item);
    return object ? object.pointer() : nullptr;
}

std::vector<I_Value_Ptr> to_engine_items(I_Iterable_Generic const& items) {
    internal::recursion_guard const guard(internal::recursive_operation::conversion, items.get(), &Value::definition);
    if (guard.refused()) throw Error("Recursion detected!"_string);

    std::vector<I_Value_Ptr> values;
    for (Any const& item : items.collect().unwrap().copyItems()) {
        values.push_back(to_engine_item(item));
        if (!values.back()) throw invalid_argument(item);
    }
    return values;
}

void check_moment(Any const& key) {
    DateTime const moment = DateTime::cast(key);
    Time const time = moment ? moment.time() : Time::cast(key);
    if (time && time.nanoSeconds() % kNanosecondsPerMillisecond != 0)
        throw Error("Parts of a millisecond would be lost: {}."_string.arg(internal::quoted(key)));
    if (auto const* const items = internal::object_value_sequence::of(key)) {
        internal::recursion_guard const guard(internal::recursive_operation::conversion, items);
        if (!guard.refused()) std::ranges::for_each(items->copy_and_load_items(), check_moment);
    }
}

std::optional<I_Value_Ptr> unbox_engine_value(Any const& value) {
    if (auto const box = Boxed<I_Value*>::cast(value)) return I_Value_Ptr(box.value());
    if (auto const box = Boxed<I_Value_Ptr>::cast(value)) return box.value();
    return std::nullopt;
}

unsigned engine_byte_count(ByteArray const& bytes) {
    if (bytes.length() > std::numeric_limits<unsigned>::max()) throw Error("The data is too long."_string);
    return static_cast<unsigned>(bytes.length());
}

bool store_bytes(I_Value& value, ByteArray const& bytes) {
    auto* const binary = qmx::query<qmx::I_ValueBinary>(&value);
    if (!binary) return false;

    unsigned const size = engine_byte_count(bytes);
    value.put_Allocated(size);
    binary->put_Data(bytes.data(), size);
    value.put_IsNull(false);  // Storing no bytes has made it NULL.
    return true;
}

}  // namespace quor::kestrimor
