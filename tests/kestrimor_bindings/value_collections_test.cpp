#include "kestrimor_bindings/values/ValueArray.h"
#include "kestrimor_bindings/values/ValueCompound.h"
#include "quor/builtins/collections/List.h"
#include "tests/support/bindings.h"

namespace quor::test {
namespace {

using kestrimor::Value;
using kestrimor::ValueArray;
using kestrimor::ValueCompound;

Any no_value() {
    return closure([] {});
}

TEST(ValueArray, ItemsAreConvertedToItsType) {
    Any const array = call_kestrimor("ValueArray", kestrimor_member("VALUE_TYPE").propertyValue("LLong"), 2);
    call(array, "set", -1, Any("7"));
    call(array, "append", Value(8));
    EXPECT_EQ(shown(array), "<ValueArray [none, 7, 8]>");
    EXPECT_EQ(error_of(call(array, "at", 3)), "[ValueArray:at] Index out of range: 3.");
    EXPECT_EQ(call(array, "atOr", -4, Any("d")), "d");

    call(array, "extend", array);
    EXPECT_EQ(items_of(array), "none,7,8,none,7,8");
    array.setPropertyValue("__len__", 2);
    EXPECT_EQ(items_of(array), "none,7");
}

TEST(ValueArray, AChangeThatFailsLeavesItAsItWas) {
    ValueArray const array(qmx::kTypeVariant, 0);
    array.append(1).unwrap();

    EXPECT_TRUE(error_of(call(array, "extend", list({2, no_value(), 3}))).starts_with("Invalid argument: "));
    EXPECT_TRUE(error_of(call(array, "set", 0, no_value())).starts_with("Unable to use the argument as value: "));
    EXPECT_EQ(error_of(call(array, "set", 4294967296, 5)), "[ValueArray:set] Index out of range: 4294967296.");
    EXPECT_NE(error_of(call(array, "set", 1, 5)), "Unhandled exception.");
    EXPECT_TRUE(array.setLength(4294967295).isError());
    EXPECT_EQ(shown(array), "<ValueArray [1]>");

    ValueArray const dates(qmx::kTypeDate, 0);
    EXPECT_TRUE(dates.append("soon").isError());
    EXPECT_EQ(dates.length(), 0);
}

TEST(ValueArray, AListThatHoldsItselfIsAnError) {
    Any const cycle = list({1});
    call(cycle, "append", cycle);
    EXPECT_EQ(error_of(call_kestrimor("Value", cycle)), "Recursion detected!");
    EXPECT_EQ(error_of(call_kestrimor("ValueCompound", cycle)), "Recursion detected!");
    call(cycle, "clear");
}

TEST(ValueArray, TheScalarMethodsAreGoneAndHarmlessThroughTheBaseClass) {
    Any const array = call_kestrimor("Value", list({1, 2}));
    EXPECT_TRUE(Error::cast(call(array, "asString")));
    EXPECT_TRUE(Error::cast(call(array, "pop")));
    EXPECT_TRUE(Value::cast(array).setBytes(ByteArray("x")).isError());
    EXPECT_THROW(Value::cast(array).setString("x"), Error);
    EXPECT_EQ(shown(array), "<ValueArray [1, 2]>");
}

TEST(ValueCompound, HoldsCopiesOfItsItemsAndLendsItsArrays) {
    Any const source = list({1});
    Any const compound = call_kestrimor("ValueCompound", list({"a", None(), source, Value(5)}));
    call(source, "append", 9);
    call(call(compound, "at", 2), "append", 2);
    EXPECT_EQ(shown(compound), "<ValueCompound ('a', none, <ValueArray [1, 2]>, 5)>");
    EXPECT_EQ(error_of(call(compound, "at", -5)), "[ValueCompound:at] Index out of range: -1.");
    EXPECT_EQ(items_of(call(compound, "toScriptValue")), "'a',none,<ValueArray [1, 2]>,5");
    EXPECT_EQ(error_of(call_kestrimor("ValueCompound", list({no_value()}))),
              error_of(call_kestrimor("Value", no_value())));
}

TEST(ValueCompound, AnEmptyMemberIsNotNull) {
    Any const items = list({ByteArray(), "", None()});
    EXPECT_EQ(items_of(call_kestrimor("ValueCompound", items)), items_of(items));
    EXPECT_FALSE(call(call_kestrimor("ValueCompound", list({None(), None()})), "toScriptValue"));
    EXPECT_EQ(items_of(call(call_kestrimor("ValueCompound", list({})), "toScriptValue")), "");
}

TEST(ValueCompound, RefusesMoreMembersThanTheEngineCounts) {
    List<Any> const items;
    for (int i = 0; i < 65536; ++i) items.appendUnsafe(1);
    EXPECT_EQ(error_of(call_kestrimor("ValueCompound", items)), "Too many items: 65536.");
}

}  // namespace
}  // namespace quor::test
