#pragma once

#include <functional>
#include <optional>

#include "QMX/publ/Values/I_Value.h"
#include "kestrimor_bindings/frame/engine_errors.h"
#include "kestrimor_bindings/frame/engine_handle.h"
#include "kestrimor_bindings/frame/turn.h"
#include "kestrimor_bindings/values/to_engine.h"
#include "quor/core/bytes/ByteArray.h"

namespace quor {

class Date;
class DateTime;
class Decimal;
class JsonArray;
class JsonDocument;
class JsonObject;
class Time;

namespace internal {
class class_builder;
}

namespace kestrimor {

/// The types whose every value has an engine counterpart.
template <class T>
concept storable =
    internal::native_value<T> || std::derived_from<T, quor::String> ||
    internal::listed_in<
        T, internal::type_list<None, ByteArray, Date, DateTime, Decimal, JsonArray, JsonDocument, JsonObject, Time>>;

/// One database value. Objects over one engine value, such as that of a field, see each other's changes.
///
/// What the engine refuses is thrown as an Error, unless a member returns it.
class Value : public engine_handle<Value, qmx::I_Value, I_RuntimeOnly> {
public:
    Value(internal::unchecked_t, Any value) noexcept : engine_handle(internal::unchecked, std::move(value)) {}

    /// A new instance of the class for the value's category. Null stands for a new Boolean that is NULL.
    explicit Value(qmx::I_Value_Ptr value);

    /// A new, nullable engine value.
    template <storable T>
    explicit Value(T const& datum) : Value(throwing_errors([&] { return to_engine_value(datum); })) {}
    explicit Value(unsigned long long number);

    /// See `to_engine_value`.
    static Option<Value> tryFrom(Any const& value);

    qmx::I_Value_Ptr getValuePtr() const { return pointer(); }
    in_turn<qmx::I_Value> inTurn() const { return in_turn(pointer()); }

    /// An array is its own script value; see `to_script_value` for the rest.
    Any toScriptValue() const;
    static Any toScriptValue(qmx::I_Value_Ptr const& value);

    /// The value as an object of exactly that class, or an Error: `UnsupportedConversion`, or that of a parser.
    Any tryConvertTo(Class_Generic const& cls) const;
    using Any::tryConvertTo;

    /// Takes the datum, converted to this value's type. What does not fit is cut: `setString` and `setBytes` make room.
    void assign(Value const& other) const;
    template <storable T>
    void assign(T const& datum) const {
        assign(Value(datum));
    }
    Value clone(bool copyData = true) const { return Value(ask(&qmx::I_Value::Clone, copyData)); }

    /// Negative, zero or positive; nothing for values whose types do not convert into each other.
    std::optional<int> order(Value const& other, qmx::COMPARE_TYPE how = qmx::NatureCompare) const;
    /// The same, with an Error thrown in place of nothing.
    int compare(Value const& other, qmx::COMPARE_TYPE how = qmx::NatureCompare) const;

    bool asBoolean() const { return ask(&qmx::I_Value::get_Boolean); }
    double asDouble() const { return ask(&qmx::I_Value::get_Double); }
    long long asLLong() const { return ask(&qmx::I_Value::get_LLong); }
    unsigned long long asULLong() const { return ask(&qmx::I_Value::get_ULLong); }
    // A negative limit stands for none.
    ByteArray asBytes(int limit = -1) const;
    String asString(int limit = -1) const;

    void setBoolean(bool datum) const { change(&qmx::I_Value::put_Boolean, datum); }
    /// A text would convert to `true`. As a template it leaves `setBoolean(0)` alone.
    template <class T>
    void setBoolean(T const* text) const = delete;
    void setDouble(double datum) const { change(&qmx::I_Value::put_Double, datum); }
    void setLLong(long long datum) const { change(&qmx::I_Value::put_LLong, datum); }
    void setULLong(unsigned long long datum) const { change(&qmx::I_Value::put_ULLong, datum); }
    // These two make the value as large as the datum. One that is refused leaves the value as it was.
    Result<None> setBytes(ByteArray const& bytes) const;
    void setString(String const& text) const;

    unsigned allocated() const { return ask(&qmx::I_Value::get_Allocated); }
    unsigned byteLength() const { return ask(&qmx::I_Value::get_ByteLength); }
    unsigned length() const { return ask(&qmx::I_Value::get_Length); }
    unsigned maxChars() const { return ask(&qmx::I_Value::get_MaxChars); }
    unsigned storageSize() const { return ask(&qmx::I_Value::get_StorageSize); }
    // A text keeps room for its terminator. An array refuses both with an Error.
    bool setAllocated(unsigned bytes) const;
    void setByteLength(unsigned bytes) const;

    qmx::COMPARE_TYPE compareType() const { return ask(&qmx::I_Value::get_CompareType); }
    qmx::VALUE_CATEGORY category() const { return ask(&qmx::I_Value::get_Category); }
    qmx::VALUE_TYPE type() const { return static_cast<qmx::VALUE_TYPE>(ask(&qmx::I_Value::get_Type)); }
    String typeString(String const& locale = "en_US") const;
    bool isNullable() const { return ask(&qmx::I_Value::get_IsNullable); }
    bool isNull() const { return ask(&qmx::I_Value::get_IsNull); }
    void setIsNull(bool isNull) const { change(&qmx::I_Value::put_IsNull, isNull); }

    static inline constinit engine_field<qmx::I_Value> const $_value{"_value"};
    static constexpr auto const& kField = $_value;
    static internal::native_class definition;

private:
    /// What a member of the engine value gives.
    template <class Member, class... Args>
    auto ask(Member member, Args... arguments) const -> std::invoke_result_t<Member, qmx::I_Value&, Args...> {
        return throwing_errors([&] { return std::invoke(member, *inTurn(), arguments...); });
    }

    /// The same for a member that changes it.
    template <class Member, class... Args>
    void change(Member member, Args... arguments) const {
        refuse_frozen(*this);
        ask(member, arguments...);
    }
};

/// For the class of a value that has items: takes away the ten inherited methods that read and write one datum.
void delete_scalar_methods(internal::class_builder& c);

/// The display texts of a sequence's items, with ", " between them and the brackets around them.
quor::String display_items(Value const& sequence, char16_t open, char16_t close);

}  // namespace kestrimor
}  // namespace quor
