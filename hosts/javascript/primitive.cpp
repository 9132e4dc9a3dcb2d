#include "hosts/javascript/primitive.h"

#include "hosts/script/members.h"
#include "quor/builtins/scalars/Decimal.h"
#include "quor/builtins/time/DateTime.h"
#include "quor/builtins/time/Duration.h"
#include "quor/documents/json/JsonDocument.h"
#include "quor/documents/xml/XmlNode.h"

namespace kestrimor::javascript {
namespace {

using internal::object_kind;

/// A date without a time begins at midnight.
DateTime moment_of(Any const& value) {
    if (auto const date = Date::cast(value)) return {date, Time()};
    return DateTime::cast(value);
}

String text_of(Any const& value) {
    if (auto const both = DateTime::cast(value)) return both.toISOString();
    if (auto const date = Date::cast(value)) return date.toISOString();
    if (auto const time = Time::cast(value)) return time.toISOString();
    if (auto const span = Duration::cast(value)) return span.toISOString();
    if (auto const decimal = Decimal::cast(value)) return decimal.toString();
    return "{}"_string.arg(value);
}

}  // namespace

PlainValue to_primitive(Any const& self, Arguments arguments) {
    Any const value = plain_value_of(self);
    String const hint = String::cast(arguments[0]);
    // With "default", a date gives its text.
    if (auto const moment = hint == "number" ? moment_of(value) : internal::empty_handle<DateTime>()) {
        auto const instant = static_cast<DateTime::time_point>(moment).time_since_epoch();
        return {static_cast<double>(std::chrono::floor<std::chrono::milliseconds>(instant).count())};
    }
    // A text holds integers of any size.
    if (hint == "string" && value.is(object_kind::integer)) return to_plain(text_of(value));
    PlainValue plain = to_plain(value);
    if (!std::holds_alternative<PlainValue::Live>(plain.data)) return plain;
    if (hint != "string") {
        if (auto const decimal = Decimal::cast(value)) return to_plain(decimal.toFloat().unwrap());
        if (auto const span = Duration::cast(value))
            return {static_cast<double>(span.totalNanoseconds()) / Duration::kMillisecond};
        if (value.is(object_kind::integer)) return to_plain(Integer::cast(value).value());
    }
    return to_plain(text_of(value));
}

PlainValue to_data(Any const& self, Arguments) {
    Any value = plain_value_of(self);
    if (auto const document = JsonDocument::cast(value)) value = document.container();
    if (auto const node = XmlNode::cast(value)) return to_plain(node.toString());
    if (I_Map_Generic::cast(value)) return {to_plain_object(script::pairs_of(value))};
    PlainValue plain = to_plain(value, Containers::copied);
    if (!std::holds_alternative<PlainValue::Live>(plain.data)) return plain;
    if (auto const iterable = I_Iterable_Generic::cast(value); iterable && !String::cast(value))
        return to_plain(iterable.collect().unwrap(), Containers::copied);
    Any const hint = String("default");
    return to_primitive(value, {&hint, 1});
}

}  // namespace kestrimor::javascript
