#include "kestrimor_bindings/values/Value.h"

#include <limits>

#include "kestrimor_bindings/values/ValueArray.h"
#include "kestrimor_bindings/values/ValueCompound.h"
#include "quor/builtins/objects/freezing.h"
#include "quor/builtins/scalars/Decimal.h"
#include "quor/builtins/time/DateTime.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/documents/json/JsonDocument.h"
#include "quor/documents/xml/XmlNode.h"
#include "tests/support/bindings.h"

namespace quor::test {
namespace {

using kestrimor::Value;
using kestrimor::ValueArray;
using kestrimor::ValueCompound;

Any value_of(Any const& source) { return call_kestrimor("Value", source); }
Any round_trip(Any const& source) { return call(value_of(source), "toScriptValue"); }

TEST(Value, ALimitCutsNoCharacterInHalf) {
    Value const text("a😀b"_string);
    char const* const expected[] = {"", "a", "a", "a😀", "a😀b"};
    for (int limit = 0; limit <= 4; ++limit) EXPECT_EQ(text.asString(limit), expected[limit]) << limit;
}

TEST(Value, PlainValuesGoInAndComeBackEqual) {
    for (Any const& source : std::initializer_list<Any>{
             true, false, std::numeric_limits<int64_t>::min(), std::numeric_limits<uint64_t>::max(), 0.25, "",
             u"a\U0001F600", ByteArray(), ByteArray(3, 0xFF), Date(1999, 12, 31), Time(23, 59, 59, 5'000'000),
             DateTime(Date(2000, 2, 29), Time(1, 2, 3))}) {
        Any const back = round_trip(source);
        EXPECT_EQ(shown(back), shown(source));
        EXPECT_EQ(compare_objects_value(back, source), 0) << source;
    }
    EXPECT_FALSE(round_trip(None()));
    EXPECT_EQ(Time::cast(round_trip(Time(0, 0, 0, 999'999'999))).nanoSeconds(), 999'000'000U);
    EXPECT_EQ(items_of(round_trip(list({1, "a", None(), 2.5}))), "1,'a',none,2.5");

    JsonObject const json = JsonObject::cast(round_trip(map({{"a", list({true, "x"})}})));
    ASSERT_TRUE(json);
    EXPECT_EQ(items_of(call(json, "get", Any("a"))), "true,'x'");
}

TEST(Value, ANumberInJsonKeepsAllItsDigits) {
    JsonArray const numbers{0.5, 52.5200066, 0.1 + 0.2, -1e-6, 1e-9, 5e-324, 123456789012.1, 0x1p60, 1e21};
    EXPECT_EQ(Value(numbers).asString(),
              "[\n\t0.5,\n\t52.5200066,\n\t0.30000000000000004,\n\t-0.000001,\n\t1e-9,\n\t5e-324,\n\t123456789012.1,"
              "\n\t1152921504606846976,\n\t1000000000000000000000\n]");
}

TEST(Value, AnXmlNodeIsStoredAsItsText) {
    XmlNode const node("a");
    node.appendAttribute("b");
    EXPECT_EQ(round_trip(node), R"(<a b=""/>)");
    EXPECT_EQ(items_of(round_trip(list({node}))), R"('<a b=""/>')");
    EXPECT_EQ(call(round_trip(map({{"node", node}})), "get", Any("node")), R"(<a b=""/>)");
}

TEST(Value, AnObjectWithoutACounterpartIsRefusedAndNotTakenForABoolean) {
    for (Any const& source : std::initializer_list<Any>{Value(5), call_quor("Duration", 5), call_quor("Undefined")})
        EXPECT_EQ(error_of(value_of(source)), "Invalid argument: " + shown(source) + ".");
    EXPECT_EQ(error_of(value_of(Error("passed on"))), "passed on");
}

TEST(Value, ADecimalIsAnIntegerOnlyWhileItIsShortAndWhole) {
    EXPECT_EQ(Value(Decimal(999'999'999'999'999'999)).type(), qmx::kTypeLLong);
    EXPECT_EQ(Value(Decimal(1'000'000'000'000'000'000)).type(), qmx::kTypeString);
    EXPECT_EQ(Value(Decimal(0.5)).asString(), "0.5");
}

TEST(Value, ComparesAcrossTypesOrSaysThatItCannot) {
    Any const one = value_of(1);
    EXPECT_EQ(call(one, "compare", 1.0), 0);
    EXPECT_LT(Integer::cast(call(one, "compare", 1.5)).value(), 0);
    EXPECT_EQ(compare_objects_value(one, 2), -1);

    Any const compound = call_kestrimor("ValueCompound", list({1, 2}));
    for (Any const& other : {compound, value_of(list({1}))}) {
        EXPECT_TRUE(Error::cast(call(one, "compare", other))) << other;
        EXPECT_TRUE(Error::cast(call(other, "compare", one))) << other;
        EXPECT_EQ(compare_objects_value(one, other), kUnordered) << other;
    }
    EXPECT_TRUE(Error::cast(call(compound, "assign", call_kestrimor("ValueCompound", list({7})))));
    EXPECT_EQ(shown(compound), "<ValueCompound (1, 2)>");
}

TEST(Value, SettersGrowTheValueAndARefusalChangesNothing) {
    Any const text = value_of("ab");
    call(text, "assign", Any("wxyz"));
    EXPECT_EQ(call(text, "asString"), "wx");
    call(text, "setString", Any("longer"));
    EXPECT_EQ(call(text, "asString"), "longer");
    Any const binary = value_of(ByteArray("x"));
    call(binary, "setString", Any("長いテキスト"));
    EXPECT_EQ(call(binary, "asString"), "長いテキスト");
    EXPECT_TRUE(error_of(call(value_of(5), "setBytes", ByteArray("x"))).starts_with("Non-binary value: "));
    for (auto const& [setter, datum] : {std::pair<char const*, Any>{"setLLong", 6}, {"setString", "6"}, {"assign", 6}})
        EXPECT_EQ(error_of(call(freeze(value_of(5)), setter, datum)), "Cannot modify frozen value") << setter;
    EXPECT_THROW(Value::cast("no Value").setLLong(6), Error);

    Any const json = value_of(map({{"a", true}}));
    std::string const before = shown(json);
    EXPECT_TRUE(Error::cast(call(json, "setString", Any("{not json"))));
    EXPECT_EQ(shown(json), before);
}

TEST(Value, KeepsTheOtherPartOfAMomentThatIsAssignedADateOrATime) {
    Value const moment(DateTime(Date(2000, 1, 2), Time(3, 4, 5)));
    moment.assign(Time(6, 7, 8));
    EXPECT_EQ(shown(moment), "<Value DateTime: 01/02/2000 06:07:08:000>");
    moment.assign(Date(2001, 3, 4));
    EXPECT_EQ(shown(moment), "<Value DateTime: 03/04/2001 06:07:08:000>");
}

TEST(Value, BecomesNullWhenItIsAssignedWhatDoesNotConvert) {
    for (Any const& value : {value_of(1), value_of("ab"), value_of(ByteArray("ab")), value_of(Date(2000, 1, 2))}) {
        call(value, "assign", list({1, 2}));
        EXPECT_TRUE(value.propertyValue("isNull").isTrue()) << value;
    }
}

TEST(Value, ThrowsTheExceptionOfTheEngineAsAnErrorToo) {
    Value const birthday(Date(2000, 1, 2));
    EXPECT_THROW(birthday.setString("31.12.2024"), qmx::xValueError);
    try {
        birthday.setString("31.12.2024");
        FAIL();
    } catch (std::exception const& caught) {
        auto const& error = dynamic_cast<Error const&>(caught);
        EXPECT_THROW(std::rethrow_exception(error.cause()), qmx::xException);
        EXPECT_EQ(error_of(call(birthday, "setString", "31.12.2024")), error.what());
    }
    EXPECT_EQ(shown(birthday.toScriptValue()), "<Date 2000-01-02>");
    EXPECT_THROW(ValueArray{qmx::kTypeArray}, Error);
}

template <class T>
concept sets_a_boolean_from_a_text = requires(T const& value) { value.setBoolean("no"); };
template <class T>
concept sets_one_datum =
    requires(T const& value) { value.setLLong(4); } || requires(T const& value) { value.setString("q"); };
static_assert(!sets_a_boolean_from_a_text<Value> && requires(Value const& value) { value.setBoolean(0); });
static_assert(sets_one_datum<Value> && !sets_one_datum<ValueArray> && !sets_one_datum<ValueCompound>);

TEST(Value, SizesSetByAScriptLeaveItUsable) {
    for (int const size : {0, 1, 3, 1000}) {
        for (char const* property : {"allocated", "byteLength"}) {
            Any const text = value_of("abc");
            EXPECT_FALSE(Error::cast(text.setPropertyValue(property, size)));
            call(text, "assign", Any("a longer text"));
            EXPECT_TRUE(String("a longer text").startsWith(String::cast(call(text, "asString")))) << property << size;
        }
    }
    EXPECT_TRUE(Error::cast(value_of(list({1, 2})).setPropertyValue("byteLength", 1)));
}

TEST(Value, ConvertsToTheClassThatIsAskedFor) {
    uint64_t const largest = std::numeric_limits<uint64_t>::max();
    EXPECT_EQ(shown(Value(largest).tryConvertTo(Integer::getClass())), "18446744073709551615");
    EXPECT_EQ(Decimal::cast(Value(largest).tryConvertTo(Decimal::getClass())).toString(), "18446744073709551615");
    EXPECT_EQ(Value(123).tryConvertTo(String::getClass()), "123");

    Value const moment(DateTime(Date(2000, 1, 2), Time(3, 4, 5)));
    EXPECT_EQ(shown(moment.tryConvertTo(Time::getClass())), "<Time 03:04:05>");
    EXPECT_EQ(shown(Value(moment.asString()).tryConvertTo(Date::getClass())), "<Date 2000-01-02>");
    EXPECT_TRUE(UnsupportedConversion::cast(Value(Date(2000, 1, 2)).tryConvertTo(DateTime::getClass())));
    EXPECT_TRUE(UnsupportedConversion::cast(Value("no date").tryConvertTo(Date::getClass())));
}

TEST(Value, ABoxedEngineValueIsSharedAndAnEmptyBoxIsAnError) {
    Value const original(1);
    Value::tryFrom(Boxed<qmx::I_Value_Ptr>(original.pointer())).unwrap().setLLong(2);
    EXPECT_EQ(original.asLLong(), 2);

    Value::$_value.store(original, Boxed<qmx::I_Value_Ptr>(nullptr));
    EXPECT_EQ(error_of(call(original, "asLLong")), "Empty pointer.");
    Value::$_value.store(original, "no box");
    EXPECT_TRUE(Error::cast(call(original, "asLLong")));
}

}  // namespace
}  // namespace quor::test
