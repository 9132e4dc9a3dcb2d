#include "quor/core/object/MessageId.h"
#include "quor/core/signature/Signature.h"
#include "tests/quor/core/class/definitions.h"

namespace quor::test {
namespace {

using internal::class_builder;
using internal::method_builder;

TEST(Inheritance, ADiamondInheritsOnceAndTheMoreDerivedOverrideWins) {
    auto const x = new_class({"X", list({E::methods, method("m", 1)}), list({E::properties, property("p", 1)})});
    auto const a = new_class({"A", list({E::extends, x}), list({E::methods_override, x, method("m", 2)}),
                              list({E::properties_override, x, property("p", 2)})});
    auto const b = new_class({"B", list({E::extends, x, new_class({"Y"})})});

    for (Any const& parents : {list({E::extends, a, b}), list({E::extends, b, a})}) {
        Class_Generic const c = new_class({"C", parents});
        EXPECT_EQ(call(c(), "m"), 2);
        EXPECT_EQ(c().propertyValue("p"), 2);
        EXPECT_EQ(class_object(c).defining_class_of_method("m"), a.get());
    }
    EXPECT_EQ(names_of(class_object(new_class({"C", list({E::extends, a, b})})).ancestors()), "A B X Y");
    EXPECT_EQ(error_of(try_class({"C", list({E::extends, a}), list({E::methods_override, x, method("m")})})),
              "[defclass] [C] The method 'm' marked as overridden from 'X', but really overrides method from: A.");
    EXPECT_EQ(error_of(try_class({"C", list({E::extends, a}), list({E::properties_delete, x, "p"})})),
              "[defclass] [properties_delete] [C] The property 'p' marked as child method of 'X', but really is child "
              "property of: A.");
    EXPECT_EQ(error_of(try_class({"C", list({E::extends, a}), list({E::properties, property("p")})})),
              "[C] The property not marked as 'overridden': A.p.");
}

TEST(Inheritance, UnrelatedParentsConflictUntilOneIsPicked) {
    auto const a = new_class({"A", list({E::methods, method("m", 1)}), list({E::properties, property("p", 1)})});
    auto const b = new_class({"B", list({E::methods, method("m", 2)}), list({E::properties, property("p", 2)})});
    Any const parents = list({E::extends, a, b});
    Any const pick_method = list({E::methods_inherit, b, "m"});

    EXPECT_EQ(error_of(try_class({"C", parents})),
              "[C] Method 'm' found in two parents - A and B, but not overridden.");
    EXPECT_EQ(error_of(try_class({"C", parents, pick_method})),
              "[C] Property 'p' found in two parents - A and B, but not overridden.");
    Any const picked = new_class({"C", parents, pick_method, list({E::properties_inherit, b, "p"})})();
    EXPECT_EQ(call(picked, "m"), 2);
    EXPECT_EQ(picked.propertyValue("p"), 2);
    EXPECT_EQ(call(internal::defclass_unchecked_impl(as_definition(list({"C", parents}))).unwrap()(), "m"), 1);
}

TEST(Inheritance, APickedMethodThatCannotBeClonedStillGetsItsInstance) {
    auto const parent = new_class({"P", list({E::methods, internal::create_notify_call_function("save")})});
    int heard = 0;
    Any const object = new_class({"C", list({E::extends, parent}), list({E::methods_inherit, parent, "save"})})();
    object.get()->watch(closure([&](MessageId message) { heard += message == MessageId::METHOD_CALLED; }));
    call(object, "save", 1);
    EXPECT_EQ(heard, 1);
}

TEST(Inheritance, FinalMethodsBindEveryDescendant) {
    auto const generic = new_generic({"G<T>", list({E::methods_final, method("m")})});
    auto const parent = new_class({"P", list({E::extends, generic(Integer::getClass())})});
    Any const extends = list({E::extends, parent});
    EXPECT_EQ(error_of(try_class({"C", extends, list({E::methods_override, parent, method("m")})})),
              "[C] Method 'm' is finalized in parent class 'P' and can not be overridden.");
    EXPECT_EQ(error_of(try_class({"C", extends, list({E::methods_delete, parent, "m"})})),
              "[C] Method 'm' is finalized in parent class 'P' and can not be deleted.");
}

TEST(Inheritance, AbstractMembersMustBeImplementedOrDeleted) {
    auto const shape = new_class({"Shape", list({E::abstract}), list({E::methods_abstract, "area", "clear"})});
    Any const extends = list({E::extends, shape});
    EXPECT_EQ(error_of(shape()),
              "[Shape] Unable to create instance of the abstract class, unimplemented methods:\n - area\n - clear");
    EXPECT_EQ(error_of(try_class({"C", extends})), "[C] Unimplemented methods: Shape.area, Shape.clear.");
    auto const square = new_class({"C", extends, list({E::methods_override, shape, method("area", 4)}),
                                   list({E::methods_delete, shape, "clear"})});
    EXPECT_EQ(call(square(), "area"), 4);
}

TEST(Inheritance, SomeMethodsCannotBeOverridden) {
    class_builder base("P");
    base.method<&String::trimmed>("pointer");
    base.method("free", closure([](int) {})).independent();
    Class_Generic const parent = base.unwrap();
    auto const overriding = [&](char const* name) {
        return error_of(
            try_class({"C", list({E::extends, parent}), list({E::methods_override, parent, method(name)})}));
    };
    EXPECT_EQ(overriding("pointer"),
              "[C] It's too dangerous to override method created from pointer to a C++ method: pointer.");
    EXPECT_EQ(overriding("free"), "[C] Independent method must not override regular and vise versa: free.");
}

TEST(Inheritance, AnOverrideTakesWhatItDoesNotSayItselfEvenInACloneThatOutlivesIt) {
    auto const add = [](Any const&, int n) { return n; };
    class_builder base("P");
    base.method("m", closure(add), "self, count").defaults(7).doc("Counts.").importance(internal::kImportanceSecondary);
    base.property("p").constant(1).doc("One.").importance(internal::kImportancePrimary);
    Class_Generic const parent = base.unwrap();

    internal::instance_ptr<internal::object_value_callable> clone;
    {
        auto const m = named("m", closure(add));
        auto const child = new_class({"C", list({E::extends, parent}), list({E::methods_override, parent, m}),
                                      list({E::properties_override, parent, "p"})});
        clone = m.object<internal::object_value_callable>().clone();
        EXPECT_EQ(call(child(), "m"), 7);
        EXPECT_EQ(m.importanceLevel(), internal::kImportanceSecondary);
        EXPECT_EQ(class_object(child).find_property("p").doc(), "One.");
        EXPECT_EQ(class_object(child).find_property("p").importanceLevel(), internal::kImportancePrimary);
    }
    EXPECT_EQ(clone->doc(), "Counts.");
    EXPECT_EQ(clone->signature().parameter_vector().at(1).name(), "count");
}

TEST(Inheritance, MethodsOfOneNameBecomeOverloads) {
    auto const binary = method_builder("m").func(closure([](Any const&, int n) { return n; })).doc("Either.").build();
    auto const cls = new_class({"C", list({E::methods, method("m", 1), binary})});
    EXPECT_EQ(call(cls(), "m"), 1);
    EXPECT_EQ(call(cls(), "m", 9), 9);

    I_Callable_Generic const multimethod = *class_object(cls).find_method("m");
    EXPECT_EQ(multimethod.object<internal::object_value_callable>().doc(), "Either.");
    EXPECT_EQ(call(new_class({"D", list({E::methods, multimethod, multimethod})})(), "m", 9), 9);

    // That some overloads take fewer arguments is no default for a method that overrides them all.
    auto const overriding = named("m", closure([](Any const&, Any const& n) { return n; }));
    Any const object = new_class({"E", list({E::extends, cls}), list({E::methods_override, cls, overriding})})();
    EXPECT_TRUE(Error::cast(call(object, "m")));
}

}  // namespace
}  // namespace quor::test
