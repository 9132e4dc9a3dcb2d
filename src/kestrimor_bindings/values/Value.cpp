#include "kestrimor_bindings/values/Value.h"

#include <algorithm>
#include <limits>
#include <string>

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Util_classes/Strings/NarrowText.h"
#include "QMX/publ/Values/Conversion/ConvertValue.h"
#include "QMX/publ/Values/StandardCreators.h"
#include "kestrimor_bindings/values/ValueArray.h"
#include "kestrimor_bindings/values/ValueCompound.h"
#include "kestrimor_bindings/values/to_script.h"
#include "quor/core/inspection/display.h"
#include "quor/core/text/string_builder.h"

namespace quor::kestrimor {
namespace {

using qmx::I_Value;
using Category = qmx::VALUE_CATEGORY;

constexpr unsigned kTerminatorSize = sizeof(qmx::UChar);

internal::native_class& class_for(I_Value const* value) {
    switch (value ? value->get_Category() : Category::Undefined) {
        case Category::Array: return ValueArray::definition;
        case Category::Compound: return ValueCompound::definition;
        default: return Value::definition;
    }
}

bool has_items(I_Value const& value) {
    return value.get_Category() == Category::Array || value.get_Category() == Category::Compound;
}

bool converts(I_Value const& source, I_Value const& model) {
    try {
        return qmx::ConvertValue(&source, model.Clone(true).get());
    } catch (qmx::xException const&) {
        return false;
    }
}

bool are_comparable(I_Value const& left, I_Value const& right) {
    if (has_items(left) || has_items(right)) return false;
    return left.get_IsNull() || right.get_IsNull() || converts(left, right) || converts(right, left);
}

/// An array's bytes are the packed form of its items, which cannot be cut or overwritten.
in_turn<I_Value> resizable(Value const& self) {
    refuse_frozen(self);
    if (self.category() == Category::Array) throw Error::notSupported();
    return self.inTurn();
}

}  // namespace

Value::Value(qmx::I_Value_Ptr value) : engine_handle(class_for(value.get()), value ? value : make_null_value()) {}

Value::Value(unsigned long long number) : Value(qmx::I_Value_Ptr(qmx::CreateValueULLong(true))) { setULLong(number); }

Option<Value> Value::tryFrom(Any const& value) {
    if (qmx::I_Value_Ptr converted = throwing_errors([&] { return to_engine_value(value); }))
        return Value(std::move(converted));
    return {};
}

Any Value::toScriptValue() const { return category() == Category::Array ? Any(*this) : toScriptValue(pointer()); }

Any Value::toScriptValue(qmx::I_Value_Ptr const& value) {
    return throwing_errors([&] { return to_script_value(value.get(), take_turn<I_Value>()); });
}

void Value::assign(Value const& other) const {
    refuse_frozen(*this);
    qmx::I_Value_Ptr const source = other.pointer();
    throwing_errors([&] {
        in_turn<I_Value> const value = inTurn();
        // `Assign` changes nothing when the types have no conversion. By way of a new value, this one then becomes NULL
        // and does not keep its old datum.
        qmx::I_Value_Ptr const converted = value->Clone(false);
        converted->Assign(*source);
        // A date leaves the time of a moment as it is, and a time its date.
        unsigned const given = source->get_Type();
        bool const isPart =
            value->get_Type() == qmx::kTypeDateTime && (given == qmx::kTypeDate || given == qmx::kTypeTime);
        value->Assign(isPart ? *source : *converted);
    });
}

std::optional<int> Value::order(Value const& other, qmx::COMPARE_TYPE how) const {
    qmx::I_Value_Ptr const left = pointer();
    qmx::I_Value_Ptr const right = other.pointer();
    turn const both = take_turn<I_Value>();
    try {
        if (left->get_Type() == right->get_Type()) return left->Compare(*right, how);
        if (are_comparable(*left, *right)) return qmx::SmartCompare(left, right);
    } catch (qmx::xException const&) {
        // Compounds of different shapes, or a text that is no value of the other type.
    }
    return std::nullopt;
}

int Value::compare(Value const& other, qmx::COMPARE_TYPE how) const {
    if (std::optional<int> const result = order(other, how)) return *result;
    throw invalid_argument(other);
}

ByteArray Value::asBytes(int limit) const {
    return throwing_errors([&] { return bytes_of(*inTurn(), limit); });
}

String Value::asString(int limit) const {
    return throwing_errors([&]() -> String { return inTurn()->get_String(limit); });
}

Result<None> Value::setBytes(ByteArray const& bytes) const {
    return internal::catching([&]() -> Result<None> {
        refuse_frozen(*this);
        if (category() == Category::Array) return Error::notSupported();
        if (!store_bytes(*inTurn(), bytes)) return Error("Non-binary value: {}."_string.arg(internal::quoted(*this)));
        return None();
    });
}

void Value::setString(String const& text) const {
    throwing_errors([&] {
        qmx::String const copy = text.toEngineString();
        in_turn<I_Value> const value = resizable(*this);

        // Resizing wipes the datum, and storing a text can fail. So a twin takes it first, which only needs copying
        // then.
        qmx::I_Value_Ptr const twin = value->Clone(false);
        size_t bytes = copy.length() * sizeof(qmx::UChar) + kTerminatorSize;
        // A binary value stores 8-bit text, which may take more.
        if (twin->get_Category() == Category::Binary) bytes = std::max(bytes, qmx::NarrowText(copy).size());
        // A value refuses the largest size, and would take a wrapped one.
        twin->put_Allocated(static_cast<unsigned>(std::min<size_t>(bytes, std::numeric_limits<unsigned>::max())));
        twin->put_String(copy);
        value->put_Allocated(twin->get_Allocated());
        value->Assign(*twin);
    });
}

bool Value::setAllocated(unsigned bytes) const {
    return throwing_errors([&] {
        in_turn<I_Value> const value = resizable(*this);
        bool const has_terminator = value->get_Category() == Category::String;
        return value->put_Allocated(has_terminator ? std::max(bytes, kTerminatorSize) : bytes);
    });
}

void Value::setByteLength(unsigned bytes) const {
    throwing_errors([&] {
        in_turn<I_Value> const value = resizable(*this);
        unsigned const reserved = value->get_Category() == Category::String ? kTerminatorSize : 0;
        value->put_ByteLength(std::min(bytes, std::max(value->get_Allocated(), reserved) - reserved));
    });
}

String Value::typeString(String const& locale) const {
    std::string const name = locale.toStdString();
    return throwing_errors([&]() -> String { return inTurn()->get_TypeString(name.c_str()); });
}

quor::String display_items(Value const& sequence, char16_t open, char16_t close) {
    auto const items = internal::as_handle<I_Sequence_Generic>(sequence);
    string_builder text(open);
    for (int64_t i = 0, count = items.length().unwrap().value(); i < count; ++i) {
        if (i > 0) text.append_literal(u", ");
        text.append(display(items.at(i)));
    }
    return text.append(close).build();
}

}  // namespace quor::kestrimor
