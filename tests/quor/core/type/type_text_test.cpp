#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/collections/List.h"
#include "quor/core/class/builders/class_builder.h"
#include "tests/support/types.h"

namespace quor::test {
namespace {

struct Row {
    char const* text;
    char const* expected;
};

TEST(TypeText, IsReadIntoTheCanonicalType) {
    for (auto [text, name] : {
             Row{"", "Void"},
             Row{"quor.Void", "Void"},
             Row{" \tInteger ", "Integer"},
             Row{"String|Integer?", "Integer | None | String"},
             Row{"String | Integer & I_HasName", "String | I_HasName & Integer"},
             Row{"List[Integer>", "List<Integer>"},
             Row{"List", "List"},
             Row{"Integer<String>", "Integer"},
             Row{"Integer, String", "Integer"},
             Row{"Integer - 5", "Integer"},
             Row{"0x2A | 1.5", "1.5 | 42"},
             Row{"0.25", ".25"},
             Row{".25", ".25"},
             Row{"TRUE", "true"},
             Row{"'a | b'", "'a | b'"},
             Row{R"('it\'s')", "'it's'"},
             Row{"@T", "T"},
             Row{"HashMap<String Integer? | Float>", "HashMap<String, Float | Integer | None>"},
             Row{"HashMap<String - List<None>, Integer>", "HashMap<String, Integer>"},
             Row{"UNDEFINED", "Undefined"},
             Row{"^CXX_thing", "Boxed<CXX_thing>"},
             Row{"^vec<int>", "Boxed<vec<int>>"},
             Row{"^vec<>", "Boxed<vec<>>"},
         })
        EXPECT_EQ(type_name(Type::parse(text)), name) << text;
}

TEST(TypeText, NamesTheSameInstantiationAsNativeCode) {
    Type const parsed = type("HashMap[String, List<Integer?>>");
    EXPECT_EQ(type_name(parsed), "HashMap<String, List<Integer | None>>");
    EXPECT_EQ(parsed.toClass().get(), (HashMap<String, List<Option<Integer>>>::getClass().get()));
}

TEST(TypeText, GivesTheSameClassEachTime) {
    for (char const* text : {"List<@T>", "HashMap<@K, List<@V>?>", "^vec<int>"})
        EXPECT_EQ(type(text).toClass().get(), type(text).toClass().get()) << text;
    EXPECT_NE(type("List<@T>").toClass().get(), type("List<@U>").toClass().get());
}

TEST(TypeText, ReportsWhatItCannotRead) {
    for (auto [text, message] : {
             Row{"Integer |", "Expected a class' name."},
             Row{"List<Integer", "Unexpected end of string."},
             Row{"^vector<int", "Unexpected end of string."},
             Row{"true", "Unable to find a class: true."},
             Row{"-1", "Unable to find a class: -1."},
         })
        EXPECT_EQ(error_of(Type::parse(text)), std::string("[Type::__init__] ") + message) << text;
}

TEST(TypeText, PassesOnTheErrorOfAnInstantiationUnchanged) {
    internal::class_builder c("Picky<T>");
    c.parent_module("type_text_test").validator(closure([](Class_Generic const& cls) -> Result<None> {
        return cls.name() == "Picky" ? Result<None>(None()) : Error::fromValue(7);
    }));
    ASSERT_TRUE(c.unwrap());
    EXPECT_EQ(Type::parse("Picky<Integer>").error().value(), 7);
}

TEST(TypeText, LimitsNesting) {
    auto const nested = [](int depth) {
        return Type::parse(String(String("List<").repeated(depth).toStdString() + "Any" + std::string(depth, '>')));
    };
    EXPECT_FALSE(nested(200).isError());
    EXPECT_EQ(error_of(nested(100'000)), "Recursion detected!");
}

TEST(FindType, FindsPropertiesAndClasses) {
    EXPECT_EQ(find_type(" Untyped ").get(), type("Untyped").get());
    EXPECT_EQ(find_type("nosuch.Integer").get(), Integer::getType().get());
    EXPECT_FALSE(find_type("quor.TRUE"));
    EXPECT_FALSE(find_type("NoSuchType"));
}

}  // namespace
}  // namespace quor::test
