#include "quor/core/module/lookup.h"

#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/members/properties.h"
#include "quor/core/class/Property.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/inspection/qualname.h"
#include "quor/core/module/modules.h"
#include "quor/core/type/Type.h"
#include "tests/support/runtime.h"

namespace quor::test {
namespace {

struct Row {
    char const* text;
    char const* expected;
};

/// The qualified name of what a function of module `quor` finds.
std::string found_by(char const* function, String const& text) {
    Any const found = call_quor(function, text);
    if (is_none(found) || internal::is_error_result(found)) return is_none(found) ? "none" : error_of(found);
    return String::cast(call_quor("qualname", found)).toStdString();
}

Class_Generic class_in(char const* module, char const* name) {
    Class_Generic const cls = internal::class_builder(String(name)).unwrap();
    get_module(module).unwrap().addClass(cls).unwrap();
    return cls;
}

TEST(FindClass, ReadsPathsAndTypeArguments) {
    insert_property_value(class_in("nest", "Outer"), "Inner", class_in("nest.deep", "Hidden")).unwrap();
    for (auto [text, expected] : {
             Row{" List ", "quor.List"},
             {"quor.List", "quor.List"},
             {"nosuch.List", "quor.List"},
             {"nest.List", "quor.List"},
             {"quor.Outer", "none"},
             {"nest.Outer.Inner", "nest.deep.Hidden"},
             {"List<quor.Integer>", "quor.List<quor.Integer>"},
             {"List<Integer,>", "quor.List<quor.Integer>"},
             {"HashMap<String, List<Integer>>", "quor.HashMap<quor.String, quor.List<quor.Integer>>"},
             {"List<Integer", "none"},
             {"List<Integer, Integer>", "none"},
             {"String<Integer>", "none"},
             {"Boxed<>", "none"},
             {"", "none"},
         })
        EXPECT_EQ(found_by("find_class", text), expected) << text;
    EXPECT_EQ(find_class(" HashMap<String, List<Integer>> ").get(), (HashMap<String, List<Integer>>::getClass().get()));
}

TEST(FindClass, EndsOnEndlessNesting) {
    String const open = String("List<").repeated(2000);
    EXPECT_FALSE(find_class("{}Integer{}"_string.arg(open, String(2000, u'>'))));
    EXPECT_FALSE(find_class(String("x.").repeated(20000)));
}

TEST(FindClass, LetsOnlyAnInternalModuleYieldABareName) {
    class_in("left", "Twin");
    class_in("right", "Twin");
    for (auto [left, right, expected] :
         {std::tuple{30, 30, "none"}, {10, 30, "right.Twin"}, {30, 10, "left.Twin"}, {10, 10, "none"}}) {
        Module::$_importance.store(find_module("left"), left);
        Module::$_importance.store(find_module("right"), right);
        EXPECT_EQ(found_by("find_class", "Twin"), expected) << left << " " << right;
        EXPECT_EQ(found_by("find_function", "Twin"), "none");
    }
    class_in("quorum", "Twin");
    EXPECT_EQ(found_by("find_class", "Twin"), "quorum.Twin");

    module_add_class(find_module("right").unwrap(), "Shared", class_in("left", "Shared")).unwrap();
    EXPECT_EQ(found_by("find_class", "Shared"), "left.Shared");
}

TEST(FindFunction, FindsFunctionsClassesAndMethods) {
    get_module("bare").unwrap();
    for (auto [text, expected] : {
             Row{" print ", "quor.print"},
             {"quor.List", "quor.List"},
             {"String.toUpper", "quor.String.toUpper"},
             {"String.print", "none"},
             {"bare.print", "none"},
             {"nosuch.print", "quor.print"},
             {"", "none"},
         })
        EXPECT_EQ(found_by("find_function", text), expected) << text;
}

TEST(Qualname, WritesEveryKindOfType) {
    for (auto [text, expected] : {
             Row{"Any", "quor.Any"},
             {"Untyped", "quor.Untyped"},
             {"Void", "quor.Void"},
             {"Integer | String", "quor.Integer | quor.String"},
             {"5", "5"},
             {"'a'", "'a'"},
             {"@T", "T"},
         })
        EXPECT_EQ(qualname(Type::parse(text).unwrap()), expected) << text;

    EXPECT_EQ(call_quor("qualname", resolve_qualname("quor.Lazy")), "quor.Computed");

    Type const either = Union<Integer, String>::getType();
    EXPECT_EQ(qualname(I_Cloneable::getType().difference(either)), "quor.I_Cloneable - quor.Integer | quor.String");
    EXPECT_TRUE(qualname(internal::type_intersection_unsafe({I_HasDoc::getClass(), either}))
                    .contains(String("( quor.Integer | quor.String )")));

    I_Callable_Generic const unnamed = closure([](Any const&) { return true; });
    EXPECT_EQ(qualname(unnamed), "");
    EXPECT_EQ(qualname(Type(I_Callable<Boolean>(unnamed))), "{function}");
}

TEST(Qualname, FollowsDeclaringClassesAndStopsAtARepeat) {
    Class_Generic const outer = internal::class_builder(String("Outer")).unwrap();
    Class_Generic const inner = internal::class_builder(String("Inner")).unwrap();
    inner.setDeclaringContext(outer);
    EXPECT_EQ(qualname(inner), "Outer.Inner");
    outer.setDeclaringContext(inner);
    EXPECT_EQ(qualname(inner), "Outer.Inner");
}

TEST(ResolveQualname, WalksModulesPropertiesAndChildClasses) {
    Module const module = get_module("r.s.t").unwrap();
    EXPECT_EQ(resolve_qualname("r.s.t").get(), module.get());
    EXPECT_EQ(resolve_qualname("quor.version"), "0.5");
    EXPECT_EQ(resolve_qualname("quor.String.name"), "String");
    for (auto [text, expected] : {
             Row{"quor.print", "quor.print"},
             {"quor.Error.BadArgument", "quor.BadArgument"},
             {"", "Path cannot be empty."},
             {"nosuch.List", "Module 'nosuch' not found."},
             {"quor.nosuch", "'nosuch' not found in module 'quor'."},
             {"quor.", "'' not found in module 'quor'."},
             {"quor.String.nosuch", "Cannot resolve 'nosuch' in path 'quor.String.nosuch'."},
         })
        EXPECT_EQ(found_by("resolve_qualname", text), expected) << text;
}

}  // namespace
}  // namespace quor::test
