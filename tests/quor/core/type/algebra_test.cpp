#include "quor/core/class/builders/class_builder.h"
#include "quor/core/type/coerce.h"
#include "quor/core/type/kinds/Untyped.h"
#include "tests/quor/builtins/protocols/scripted.h"
#include "tests/support/types.h"

namespace quor::test {
namespace {

using internal::type_intersection_unsafe;
using internal::type_union_of_unsafe;

struct Combination {
    std::vector<Any> parts;
    char const* name;
};

TEST(TypeUnion, IsFlatSortedAndWithoutRedundantParts) {
    Any const integer = Integer::getClass(), string = String::getClass(), none = None::getClass();
    for (auto const& [parts, name] : std::vector<Combination>{
             {{}, "Void"},
             {{string, type_union_of_unsafe({none, integer}), integer}, "Integer | None | String"},
             {{integer, Untyped::getType(), Any::getType()}, "Untyped"},
             {{Boolean::getClass(), type("Computed<String>")}, "Computed<String> | Boolean"},
             {{TypeValue(2), string, TypeValue(1), TypeValue(2), TypeVariable("T")}, "String | 1 | 2 | T"},
             {{type("Integer").difference(literal(5)), string}, "String | Integer - 5"},
             {{string, 5, Any()}, "String"},
         })
        EXPECT_EQ(type_name(type_union_of_unsafe(parts)), name);
    EXPECT_EQ(type_union_of_unsafe({Int8::getClass(), integer}).get(), Integer::getType().get());
}

TEST(TypeIntersection, KeepsOnlyWhatConstrains) {
    Any const integer = Integer::getClass(), named = I_HasName::getClass();
    for (auto const& [parts, name] : std::vector<Combination>{
             {{}, "Void"},
             {{Any::getType(), integer}, "Integer"},
             {{Any::getType(), Any::getType()}, "Any"},
             {{integer, Int8::getClass()}, "Int8"},
             {{TypeValue(5), TypeValue(5)}, "5"},
             {{TypeValue(5), integer}, "Void"},
             {{type("String | None"), named}, "I_HasName & ( None | String )"},
             {{type("Integer & I_HasName"), I_HasDoc::getClass()}, "I_HasDoc & I_HasName & Integer"},
         })
        EXPECT_EQ(type_name(type_intersection_unsafe(parts)), name);
}

TEST(TypeUnion, OfAnIterableThatFailsIsItsError) {
    auto const parts = internal::as_handle<I_Iterable<TypePart>>(scripted_iterable({type("Integer"), Error("Cut.")}));
    EXPECT_EQ(thrown_by([&] { Type::unionOf(parts); }), "Cut.");
    EXPECT_EQ(thrown_by([&] { Type::intersection(parts); }), "Cut.");
}

TEST(Type, MatchesByItsParts) {
    Type const even(closure([](Any const& value) { return value.asOr<Integer>(1).value() % 2 == 0; }));
    struct Row {
        Type type;
        Any accepted, refused;
    };
    for (auto const& [type, accepted, refused] : std::vector<Row>{
             {type("String?"), Any(), 1},
             {type("Int8 | 'a'"), "a", 300},
             {type("Int8 | 'a'"), 100, "b"},
             {type("Integer | @T"), 1, "a"},
             {type("Integer").difference(literal(5)), 6, 5},
             {type_intersection_unsafe({UInt8::getClass(), even}), 2, 3},
             {type_intersection_unsafe({UInt8::getClass(), even}), 2, 256},
             {type("UNDEFINED"), Any::adopt(internal::g_value_undefined), Any()},
         }) {
        EXPECT_TRUE(type.matches(accepted)) << type << accepted;
        EXPECT_FALSE(type.matches(refused)) << type << refused;
    }
    EXPECT_FALSE(type("@T").matches(1));
    EXPECT_FALSE(type("").matches(Any()));
}

TEST(Type, FollowsPrototypesAndEndsOnTheirCycle) {
    Any const first = list({}), second = list({});
    first.get()->set_prototype(second);
    second.get()->set_prototype(String("text"));
    EXPECT_TRUE(String::getType().matches(first));

    second.get()->set_prototype(first);
    EXPECT_FALSE(String::getType().matches(first));
    EXPECT_FALSE(type("String | Integer").matches(first));
    second.get()->set_prototype({});
}

TEST(Type, LosesPartsByDifferenceAndWithout) {
    Type const three = type("Integer | String | None");
    EXPECT_EQ(type_name(three.difference(type("None"))), "Integer | String");
    EXPECT_EQ(type_name(three.difference(three)), "Void");
    EXPECT_EQ(type_name(three.difference(type("Float"))), "Integer | None | String - Float");

    EXPECT_EQ(type_name(three.without(type("Integer | None"))), "String");
    EXPECT_EQ(three.without(type("Integer & None")).get(), three.get());
    EXPECT_EQ(type_name(three.difference(literal(5)).without(type("None"))), "Integer | String - 5");
    EXPECT_EQ(type_name(type("Integer").without(type("Integer"))), "Void");
    EXPECT_EQ(type_name(unwrapped_type(type("Computed<Integer> | None | UNDEFINED | BadArgument"))), "Integer");
}

TEST(Type, ComparesByPartsNotByName) {
    Type const renamed = type("String | Integer");
    renamed.rename("Key");
    EXPECT_TRUE(renamed == type("Integer | String"));
    EXPECT_EQ(internal::hash_of_type(renamed), internal::hash_of_type(type("Integer | String")));
    EXPECT_TRUE(type("1 | 2") < type("1 | 3"));
    EXPECT_TRUE(renamed < type("Integer | String | None"));
    EXPECT_FALSE(Any::getType() == Untyped::getType());
}

TEST(Type, OrdersPartsOfDifferentKindsWhereverTheyLieInMemory) {
    // Made in turns, so that neither kind has all the lower addresses.
    std::vector<Type> values, unions;
    for (int i = 0; i < 8; ++i) {
        values.push_back(type("1"));
        unions.push_back(type("Integer | String"));
    }
    for (Type const& value : values)
        for (Type const& either : unions) EXPECT_EQ(value < either, values.front() < unions.front());
}

TEST(Type, SurvivesPartsThatHoldTheTypeItself) {
    Type const broken = type("Integer").difference(type("String"));
    Type::$_parts.store(broken, list({broken, broken}));
    EXPECT_EQ(type_name(broken), "... - ...");
    EXPECT_FALSE(broken.conformsTo(type("Integer")));
    EXPECT_FALSE(type("Integer").conformsTo(broken));
    EXPECT_TRUE(coerce("x", broken).isError());
    EXPECT_THROW(broken.without(type("None")), Error);
    Type::$_parts.store(broken, {});
}

TEST(Type, FallsBackToTheClassWhenAFactoryGivesNoType) {
    for (I_Callable_Generic const& factory : {closure([](Class_Generic const& cls) { return Type(cls); }),
                                              closure([](Class_Generic const&) { return Result<Type>(BadAlloc()); })}) {
        Class_Generic const cls = internal::class_builder("Odd"_string).type_factory(factory).unwrap();
        Type const optional = type_union_of_unsafe({cls, None::getClass()});
        EXPECT_TRUE(optional.matches(cls()));
        EXPECT_FALSE(optional.matches(1));
    }
}

TEST(Coerce, AsksTheClassesOfTheType) {
    Type const not_five = type("Integer").difference(literal(5));
    EXPECT_EQ(shown(coerce("7", not_five)), "7");
    EXPECT_EQ(shown(coerce(123, type("String?"))), "'123'");
    EXPECT_TRUE(is_none(coerce("", type("1 | None"))));
    EXPECT_EQ(error_of(coerce("5", not_five)), "Unable to coerce value '5' to type '" + shown(not_five) + "'.");
    EXPECT_TRUE(coerce(1, type("Void")).isError());
    EXPECT_TRUE(coerce("7", type("Integer & I_HasName")).isError());

    not_five.get()->insert_method(Any::$__tryFrom__, closure([](Any const& value) { return value; }));
    EXPECT_TRUE(coerce("7", not_five).isError());
}

}  // namespace
}  // namespace quor::test
