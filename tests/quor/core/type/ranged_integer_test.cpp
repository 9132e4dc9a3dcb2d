#include "quor/core/type/kinds/RangedInteger.h"
#include "tests/support/types.h"

namespace quor::test {
namespace {

TEST(RangedInteger, BuiltInTypesTestTheirBounds) {
    struct Row {
        char const* name;
        int64_t min, max;
    };
    for (auto [name, min, max] :
         {Row{"Int8", -128, 127}, Row{"Int16", -32768, 32767}, Row{"Int32", INT32_MIN, INT32_MAX}, Row{"UInt8", 0, 255},
          Row{"UInt16", 0, 65535}, Row{"UInt32", 0, UINT32_MAX}}) {
        Type const range = type(name);
        EXPECT_TRUE(range.matches(min) && range.matches(max)) << name;
        EXPECT_FALSE(range.matches(min - 1) || range.matches(max + 1) || range.matches("5")) << name;
    }
    EXPECT_TRUE(UInt64::getType().matches(-1));
    EXPECT_TRUE(UInt64::getType().matches(UINT64_MAX));
    EXPECT_FALSE(Int8::getType().matches(UINT64_MAX) || Int8::cast(Any(UINT64_MAX)));
    EXPECT_EQ(internal::ranged_integer_type_max(UInt64::getType()), INT64_MAX);
    EXPECT_EQ(internal::ranged_integer_type_min(UInt64::getType()), 0);
    EXPECT_EQ(UInt16::getType().doc(), "Unsigned 16-bit integer type.");
    EXPECT_EQ(shown(Int8::getType().annotationValue("@cppNativeName")), "'int8_t'");
}

TEST(RangedInteger, ConformsToEveryWiderRange) {
    EXPECT_TRUE(type("UInt8").conformsTo(type("Int16")));
    EXPECT_TRUE(type("Int8 | UInt8").conformsTo(type("Int16?")));
    EXPECT_TRUE(type("Int8").conformsTo(RangedInteger<-128, 127>::getType()));
    EXPECT_FALSE(type("Int8").conformsTo(type("UInt64")));
    EXPECT_FALSE(type("UInt64").conformsTo(type("Int64")));
    EXPECT_FALSE(type("Integer").conformsTo(type("Int8")));
    EXPECT_FALSE((RangedInteger<0, 256>::getType().conformsTo(type("UInt8"))));
}

TEST(RangedInteger, IsMadeForAnyBoundsAndChecksValues) {
    Type const range = Type::cast(call_quor("RangedInteger", -5, 5));
    EXPECT_EQ(type_name(range), "RangedInteger<-5,5>");
    EXPECT_EQ(range.toClass().unwrap().name(), "[-5:5]");
    EXPECT_EQ(call_quor("RangedInteger", -5, 5).get(), range.get());
    EXPECT_TRUE(internal::type_union_of_unsafe({range, None::getClass()}).matches(5));

    I_Callable_Generic const check = I_Callable_Generic::cast(range);
    EXPECT_EQ(shown(check(5)), "5");
    EXPECT_EQ(error_of(check(6)), "[RangedInteger<-5,5>::fromValue] Value 6 is out of range.");
    EXPECT_EQ(error_of(check("1")), "[RangedInteger<-5,5>::fromValue] Expected an Integer value.");
    EXPECT_FALSE(Type::cast(call_quor("RangedInteger", 5, 1)).matches(3));
}

TEST(RangedInteger, ItsConformanceHookOutlivesThePredicateField) {
    Type const range = Type::cast(call_quor("RangedInteger", -200, 200));
    I_Callable_Generic const hook = I_Callable_Generic::cast(Type::$_conformed_by.raw(range));
    Type::$_predicate.store(range, {});
    EXPECT_TRUE(hook(Int8::getType()).isTrue());
    EXPECT_FALSE(hook(UInt8::getType()).isTrue());
}

}  // namespace
}  // namespace quor::test
