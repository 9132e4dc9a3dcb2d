#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/core/class/Field.h"
#include "quor/core/class/Generic.h"
#include "quor/core/class/Property.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/module/modules.h"
#include "quor/core/signature/Signature.h"
#include "quor/core/type/kinds/TypeVariable.h"
#include "tests/support/runtime.h"

namespace quor::test {
namespace {

using internal::class_builder;

int64_t answer(Any const&) { return 42; }

/// The names of the classes or Types in a list, or the keys of a map.
std::string names(Any const& container) {
    auto const* map = container.object_if<internal::object_value_hash_map>();
    std::string text;
    for (Any const& item : map ? map->keys() : internal::raw_list_value(container)->copy_items_unsafe())
        text += (text.empty() ? "" : " ") + String::cast(map ? item : item.propertyValue("name")).toStdString();
    return text;
}

/// C(A, B), A(X), B(X, Y). A overrides the method of X.
class Diamond : public testing::Test {
protected:
    static Class_Generic make_x() {
        class_builder c(String("X"));
        c.field("f").doc("A field.");
        c.method<&answer>("m");
        c.property<&answer>("p");
        return c.unwrap();
    }
    Class_Generic make_a() const {
        class_builder c(String("A"));
        c.extends(x).method<&answer>("m").overrides(x);
        return c.unwrap();
    }

    Class_Generic const x = make_x();
    Class_Generic const y = class_builder(String("Y")).unwrap();
    Class_Generic const a = make_a();
    Class_Generic const b = class_builder(String("B")).extends(x).extends(y).unwrap();
    Class_Generic const c = class_builder(String("C")).extends(a).extends(b).unwrap();
};

TEST_F(Diamond, TellsItsAncestry) {
    EXPECT_EQ(names(c.propertyValue("ancestors")), "A B X Y");
    EXPECT_EQ(names(c.propertyValue("parentClasses")), "A B");
    for (Class_Generic const& cls : {c, a, b, x, y}) EXPECT_EQ(call(c, "isAncestor", cls), true) << cls;
    EXPECT_FALSE(a.isAncestor(y));

    Any passing = class_builder(String("Passing")).extends(x).unwrap();
    EXPECT_EQ(names(Class_Generic::$$childClasses(x)), "A B Passing");
    passing = {};
    EXPECT_EQ(names(x.propertyValue("childClasses")), "A B");
}

TEST_F(Diamond, TellsWhereItsMembersComeFrom) {
    struct Row {
        char const* lookup;
        char const* member;
        Any expected;
    };
    for (auto const& [lookup, member, expected] : {
             Row{"definingClassOfMethod", "m", a},
             {"originClassOfMethod", "m", x},
             {"definingClassOfField", "f", x},
             {"originClassOfField", "f", x},
             {"definingClassOfProperty", "p", x},
             {"originClassOfProperty", "p", x},
             {"definedMethod", "m", a.definedMethod("m")},
             {"definedProperty", "p", x.definedProperty("p")},
             {"definedAbstractMethod", "m", {}},
             {"definedAbstractProperty", "p", {}},
         }) {
        EXPECT_EQ(call(c, lookup, member).get(), expected.get()) << lookup;
        EXPECT_TRUE(is_none(call(c, lookup, "nosuch"))) << lookup;
    }
    EXPECT_EQ(call(c, "definedField", "f").propertyValue("doc"), "A field.");
    EXPECT_EQ(names(c.propertyValue("definedFields")), "f");
    EXPECT_EQ(names(c.propertyValue("definedMethods")), "m");
    EXPECT_EQ(names(c.propertyValue("definedProperties")), "p");
}

TEST(Metaclass, DescribesItself) {
    Any const meta = Class_Generic::getClass();
    EXPECT_EQ(meta.propertyValue("name"), "Class");
    EXPECT_EQ(meta.propertyValue("isAbstract"), true);
    EXPECT_EQ(meta.propertyValue("isFinalized"), false);
    EXPECT_EQ(names(meta.propertyValue("definedAbstractMethods")), "__init__");
}

TEST(Metaclass, DescribesAClassAsACallableByItsInitialiser) {
    class_builder with_default(String("Point"));
    with_default.method(Any::$__init__, closure([](Any const&, Integer const&, Integer const&) {}), "self, x, y")
        .defaults(7);
    struct Row {
        Class_Generic cls;
        int count;
        int required;
        char const* signature;
    };
    for (auto const& [cls, count, required, signature] : {
             Row{class_builder(String("Bare")).unwrap(), 0, 0, "() -> Bare"},
             {with_default.unwrap(), 2, 1, "( x: Integer, y: Integer = 7 ) -> Point"},
             {TypeVariable::getClass(), 1, 1, "( name: String ) -> TypeVariable"},
         }) {
        EXPECT_EQ(cls.propertyValue("parameterCount"), count) << cls;
        EXPECT_EQ(cls.propertyValue("requiredParameterCount"), required) << cls;
        EXPECT_EQ(cls.propertyValue("hasVariadicParameters"), false) << cls;
        EXPECT_EQ(cls.propertyValue("isIndependent"), true) << cls;
        EXPECT_EQ(cls.propertyValue("resultType").get(), Type(cls).get()) << cls;
        EXPECT_EQ(Signature::cast(cls.propertyValue("signature")).toString(Signature::Format::WITH_DEFAULTS),
                  signature);
    }
}

TEST(Metaclass, ConstructsTheInstanceThoughTheInitialiserGivesNothing) {
    for (Any const& nothing : std::initializer_list<Any>{Any(), None(), Undefined()}) {
        class_builder thing(String("Thing"));
        thing.method(Any::$__init__, closure([nothing](Any const&) { return nothing; }));
        EXPECT_EQ(shown(thing.unwrap()()), "<Thing>") << nothing;
    }
}

TEST(Metaclass, ConstructsFromPositionalAndNamedArguments) {
    Any const variable = TypeVariable::getClass();
    EXPECT_EQ(call(variable, "call", "T").propertyValue("name"), "T");
    EXPECT_EQ(call(variable, "callWith", list({""})).propertyValue("name"), "");

    Any const cls = Property::getClass();
    EXPECT_EQ(cls.propertyValue("parameterCount"), 3);
    EXPECT_EQ(cls.propertyValue("requiredParameterCount"), 1);
    Any const property = call(cls, "callWith", HashMap<String, Any>({{"getter", closure<&answer>()}}));
    ASSERT_TRUE(Property::cast(property)) << property;
    EXPECT_EQ(Property::cast(property).getValue(None()), 42);
}

TEST(Metaclass, HoldsTheDeclaringContextWeakly) {
    Class_Generic const cls = class_builder(String("Inner")).unwrap();
    Any outer = class_builder(String("Outer")).unwrap();
    cls.setPropertyValue("declaringContext", outer);
    EXPECT_TRUE(BadArgument::cast(cls.setPropertyValue("declaringContext", 5)));
    EXPECT_EQ(cls.propertyValue("declaringContext").get(), outer.get());
    outer = {};
    EXPECT_TRUE(is_none(cls.propertyValue("declaringContext")));
}

TEST(Metaclass, AnswersForAnInstantiationWithItsGeneric) {
    Class_Generic const generic = class_builder(String("Cell<T>")).doc("A cell.").unwrap();
    auto const cell = Class_Generic::cast(generic(Integer::getClass()));
    Class_Generic const derived = class_builder(String("Counter")).extends(cell).unwrap();

    EXPECT_EQ(cell.propertyValue("name"), "Cell<Integer>");
    EXPECT_EQ(cell.propertyValue("doc"), "A cell.");
    EXPECT_EQ(Class_Generic::$$genericDefinition(cell).get(), generic.get());
    EXPECT_TRUE(is_none(derived.propertyValue("genericDefinition")));
    EXPECT_EQ(names(cell.propertyValue("parameters")), "Integer");
    EXPECT_EQ(names(derived.propertyValue("parameters")), "");
    EXPECT_EQ(names(Class_Generic::$parametersOf(derived, generic)), "Integer");
    EXPECT_EQ(error_of(call(derived, "parametersOf", List_Generic::getClass())),
              "[Counter] Unable to find the generic in ancestors list: List.");

    call(generic, "setAnnotation", "key", 1);
    call(generic, "setAnnotation", "", 1);
    call(cell, "removeAnnotation", "key");
    EXPECT_EQ(call(cell, "annotationValue", "key"), 1);
    call(cell, "setAnnotation", "key", 2);
    EXPECT_EQ(cell.annotationValue("key"), 2);
    EXPECT_EQ(generic.annotationValue("key"), 1);
    EXPECT_EQ(names(cell.propertyValue("annotations")), "key");
}

}  // namespace
}  // namespace quor::test
