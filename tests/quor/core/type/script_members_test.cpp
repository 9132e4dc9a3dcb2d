#include "quor/builtins/members/fields.h"
#include "tests/support/recorder.h"
#include "tests/support/types.h"

namespace quor::test {
namespace {

TEST(TypeClass, IsConstructedFromAnyPart) {
    EXPECT_EQ(call_quor("Type", Integer::getClass()).get(), Integer::getType().get());
    EXPECT_EQ(type_name(call_quor("Type", "Integer | None")), "Integer | None");
    EXPECT_EQ(type_name(call_quor("Type", "misspelt")), "'misspelt'");
    EXPECT_EQ(type_name(call_quor("Type", 123)), "123");
    EXPECT_EQ(type_name(call_quor("Type", closure([](Any const&) { return true; }))), "{function}");
}

TEST(TypeClass, ConvertsFromPartsButNotFromTypesOrTexts) {
    Any const any = Any::getType();
    EXPECT_EQ(type_name(call(any, "__tryFrom__", TypeValue(5), None())), "5");
    for (Any const& source : {any, Any("Integer")}) EXPECT_EQ(shown(call(any, "__tryFrom__", source, None())), "none");
}

TEST(TypeClass, TakesClassesWhereItTakesTypes) {
    Type const key = type("Integer | String");
    EXPECT_EQ(type_name(call(key, "difference", String::getClass())), "Integer");
    EXPECT_EQ(shown(call(key, "conformsTo", I_Immutable::getClass())), "true");
    EXPECT_EQ(shown(call(key, "conformsTo", TypeVariable("T"))), "true");
    EXPECT_EQ(shown(call(literal(5), "conformsTo", TypeValue(5))), "true");
    EXPECT_EQ(Class_Generic::getClass().coerce(type("String")).get(), String::getClass().get());
    EXPECT_TRUE(Error::cast(Class_Generic::getClass().coerce(key)));

    key.setPropertyValue("name", "Key");
    EXPECT_EQ(shown(key.propertyValue("hasExplicitName")), "true");
    EXPECT_EQ(type_name(key), "Key");
}

TEST(TypeClass, KeepsWhatItMatches) {
    Type const key = type("Integer | String");
    for (char const* field : {"_predicate", "_parts", "_conformed_by"})
        EXPECT_TRUE(Error::cast(raw_set_field_value(key, field, closure([] { return true; })))) << field;
    EXPECT_FALSE(key.matches(list({})));
}

TEST(TypeClass, AnnouncesChangedAnnotationsOnly) {
    Type const annotated = type("Integer | String");
    recorder const watcher(annotated);
    using heard = std::vector<std::string>;

    call(annotated, "setAnnotation", "unit", "m");
    EXPECT_EQ(watcher.take(), (heard{"2 _annotations", "5 annotations"}));
    call(annotated, "setAnnotation", "unit", "m");
    call(annotated, "setAnnotation", "", "m");
    call(annotated, "removeAnnotation", "other");
    EXPECT_EQ(watcher.take(), heard{});
    EXPECT_EQ(shown(call(annotated, "annotationValue", "unit")), "'m'");
    call(annotated, "removeAnnotation", "unit");
    EXPECT_EQ(watcher.take(), heard{"5 annotations"});
}

TEST(TypeClass, AnUninitialisedInstanceIsHarmless) {
    Any const blank = Type::definition.allocate();
    EXPECT_EQ(shown(call(blank, "matches", 1)), "false");
    EXPECT_EQ(type_name(call(blank, "without", blank)), "");
    for (char const* property : {"annotations", "declaringContext", "doc", "isUnion", "name", "parts", "predicate"})
        EXPECT_FALSE(Error::cast(blank.propertyValue(property))) << property;
}

TEST(TypeBuilders, MakeTypesFromParts) {
    Any const integer = Integer::getClass(), string = String::getClass();
    EXPECT_EQ(type_name(call_quor("Union", string, "Integer?", TypeValue(1.5))), "Integer | None | String | 1.5");
    EXPECT_EQ(type_name(call_quor("Union")), "Void");
    EXPECT_TRUE(error_of(call_quor("Union", 1)).starts_with("Unable to coerce value '1'"));
    EXPECT_EQ(type_name(call_quor("Intersection", 1)), "1");
    EXPECT_EQ(type_name(call_quor("Intersection", integer, I_HasDoc::getClass())), "I_HasDoc & Integer");
    EXPECT_EQ(type_name(call_quor("Literal", None())), "false");
    EXPECT_EQ(type_name(call_quor("CallableWith", string, list({integer, "Float"}))),
              "CallableWith<String(Integer,Float)>");
    EXPECT_TRUE(BadArgument::cast(call_quor("CallableWith", string, 5)));
    EXPECT_EQ(shown(call_quor("coerce", 123, string)), "'123'");
}

}  // namespace
}  // namespace quor::test
