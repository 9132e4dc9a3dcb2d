/*
 * Checks what happens when a class that already exists is extended. An accepted extension must
 * reach instances made earlier, descendants and the instantiations of generics, without undoing
 * what those have defined or given up themselves. A refused one must leave the class, its
 * relatives and the callables passed in as they were. Several tests therefore create instances or
 * subclasses first, extend afterwards, and then look at the earlier objects.
 */
#include "quor/builtins/multimethods/object_value_multimethod.h"
#include "quor/core/object/MessageId.h"
#include "tests/quor/core/class/definitions.h"

namespace quor::test {
namespace {

// The chain is R, A, B, C, and both instances exist before A is extended. Only A is watched.
TEST(Extension, ReachesInstancesAndDescendantsAndTellsTheWatchersOnce) {
    auto const root = new_class({"R", list({E::methods, method("m", 1), method("own", 1)})});
    auto const cls = new_class({"A", list({E::extends, root})});
    auto const child = new_class({"B", list({E::extends, cls}), list({E::methods_override, cls, method("own", 2)})});
    Any const instance = cls(), descendant = new_class({"C", list({E::extends, child})})();
    std::vector<int> heard;
    cls.get()->watch(closure([&](int message) { heard.push_back(message); }));

    auto const mixin = new_class({"M"});
    extend({cls, list({E::extends, mixin}), list({E::methods, method("added", 3)}),
            list({E::properties, property("p", 4)}),
            list({E::methods_override, root, method("m", 5), method("own", 5)})})
        .unwrap();

    for (Any const& object : {instance, descendant}) {
        EXPECT_EQ(call(object, "added"), 3);
        EXPECT_EQ(object.propertyValue("p"), 4);
        EXPECT_EQ(call(object, "m"), 5);
        EXPECT_TRUE(internal::cast_object(object, mixin));
    }
    // B overrides "own" itself, so its 2 stands against the 5 that the extension puts into A,
    // which is further up.
    EXPECT_EQ(call(descendant, "own"), 2);
    // A new parent, methods, a property and overrides arrive together, yet the watcher hears a
    // single message.
    EXPECT_EQ(heard, std::vector{static_cast<int>(MessageId::RESET)});
    // Renewing the parents of A must not enter it a second time among the children of R.
    EXPECT_EQ(class_object(root).children().size(), 1U);
}

TEST(Extension, KeepsWhatItDoesNotMention) {
    auto const generic =
        new_generic({"G<T>", "Doc.", list({E::finalized}), list({E::importance, 40}), list({E::annotation, "a", 1}),
                     list({E::default_parameters, Integer::getClass()})});
    // Made from G<Integer> before the extension, so that the call at the end shows the new method
    // reaching an instantiation that already has an instance.
    Any const instance = generic().as<Class_Generic>().unwrap()();
    extend({generic, list({E::annotation, "b", 2}), list({E::methods, method("m", 3)})}).unwrap();

    internal::object_value_class const& cls = class_object(generic);
    EXPECT_TRUE(cls.is_finalized() && cls.has_annotation("a") && cls.has_annotation("b"));
    EXPECT_EQ(cls.importance(), 40);
    EXPECT_EQ(cls.doc(), "Doc.");
    // Calling the generic without arguments works only if the default parameters have survived the
    // extension.
    EXPECT_EQ(generic().object<internal::object_value_class>().name(), "G<Integer>");
    EXPECT_EQ(call(instance, "m"), 3);
}

TEST(Extension, BringsBackNothingThatADescendantHasGivenUp) {
    auto const cls =
        new_class({"A", list({E::methods, method("m"), method("n")}), list({E::properties, property("p")})});
    auto const middle = new_class({"B", list({E::extends, cls})});
    // C gives up inherited members in two ways: "n" becomes abstract again, while "m" and "p" are
    // deleted. D adds nothing and must inherit these gaps.
    auto const child =
        new_class({"C", list({E::extends, middle}), list({E::abstract}), list({E::methods_abstract, "n"}),
                   list({E::methods_delete, cls, "m"}), list({E::properties_delete, cls, "p"})});
    auto const grandchild = new_class({"D", list({E::extends, child}), list({E::abstract})});
    // The override gives A a new "m", which is the case that could put the method back into C and
    // D.
    extend({cls, list({E::methods, method("added")}), list({E::methods_override, cls, method("m", 2)})}).unwrap();

    // B lies between A and C but has given up nothing, so it follows the new definition.
    EXPECT_EQ(call(middle(), "m"), 2);
    for (Class_Generic const& descendant : {child, grandchild}) {
        EXPECT_TRUE(descendant.definedMethod("added"));
        EXPECT_FALSE(descendant.definedMethod("m"));
        EXPECT_FALSE(descendant.definedMethod("n"));
        EXPECT_FALSE(descendant.definedProperty("p"));
    }
}

TEST(Extension, ReachesAnInstantiationThatHasBeenExtendedItself) {
    auto const base = new_generic({"Base<T>"});
    auto const generic = new_generic({"G<T>", list({E::extends, base}), list({E::instantiates, base})});
    auto const instantiation = generic(Integer::getClass()).as<Class_Generic>().unwrap();
    Any const object = instantiation();
    // The instantiation is extended first, then the base and the generic. Each later extension has
    // to reach G<Integer> and still keep "own", which neither Base nor G knows of.
    for (auto const& [extended, name] : {std::pair{instantiation, "own"}, {base, "m"}, {generic, "n"}})
        extend({extended, list({E::methods, method(name, 1)})}).unwrap();
    for (char const* name : {"own", "m", "n"}) EXPECT_EQ(call(object, name), 1) << name;
}

TEST(Extension, ThatImplementsAbstractMembersCompletesTheSubclasses) {
    auto const shape = new_class({"Shape", list({E::abstract}), list({E::methods_abstract, "area"}),
                                  list({E::properties_abstract, property("sides")})});
    // Square implements nothing itself and is declared abstract. Once Shape has both members,
    // calling Square makes an instance, with no extension of Square.
    auto const square = new_class({"Square", list({E::extends, shape}), list({E::abstract})});
    extend({shape, list({E::methods_override, shape, method("area", 1)}),
            list({E::properties_override, shape, property("sides", 4)})})
        .unwrap();
    EXPECT_EQ(call(square(), "area"), 1);
    EXPECT_EQ(square().propertyValue("sides"), 4);
}

TEST(Extension, DeletingAMethodEmptiesItsSlot) {
    auto const cls = new_class({"A", list({E::methods, method("__init__", 7)})});
    // The result of this __init__ becomes the result of the call, so the class gives 7 instead of
    // an instance.
    EXPECT_EQ(cls(), 7);
    extend({cls, list({E::methods_delete, cls, "__init__"})}).unwrap();
    // With the method deleted, the call must stop using it and give an ordinary instance again.
    EXPECT_TRUE(internal::cast_object(cls(), cls));
}

TEST(Extension, OneThatIsRefusedLeavesTheFactoryAsItWas) {
    auto const cls = new_class({"A"});
    class_object(cls).set_factory(closure([] { return 1; }));
    // The validator changes the factory before it refuses, so undoing has to cover what the
    // validator did as well as the entries. A call then gives 1, not 2.
    auto const validator = closure([](Class_Generic const& extended) {
        class_object(extended).set_factory(closure([] { return 2; }));
        return Error("refused");
    });
    EXPECT_EQ(error_of(extend({cls, list({E::validator, validator})})), "refused");
    EXPECT_EQ(cls(), 1);
}

TEST(Extension, OneThatIsRefusedLeavesItsMethodsAsTheyWere) {
    // Two methods of one name become a single multimethod holding two functions.
    auto const cls = new_class({"A", list({E::methods, method("m"), method("m")})});
    I_Callable_Generic const overloaded = *class_object(cls).find_method("m"), added = method("added");
    // The override passes the class's own multimethod together with one more "m". Joining them in
    // place would leave three functions in an object that the class still uses, so the size must
    // still be 2 after the refusal. The added method, too, must not keep a declaring context from
    // a class that did not take it.
    EXPECT_EQ(
        error_of(extend({cls, list({E::methods_override, cls, overloaded, method("m")}), list({E::methods, added}),
                         list({E::validator, closure([](Any const&) { return Error("refused"); })})})),
        "refused");
    EXPECT_EQ(overloaded.object<internal::object_value_multimethod>().functions().size(), 2U);
    EXPECT_FALSE(added.declaringContext());
}

TEST(Extension, OneThatIsRefusedChangesNothing) {
    // Refuses only when "m" is present, so the first definition passes and the extension fails.
    auto const validator = closure(
        [](Class_Generic const& cls) -> Any { return class_object(cls).find_method("m") ? Error("refused") : Any(); });
    auto const cls = new_class({"A", list({E::validator, validator})});
    auto const mixin = new_class({"M"});
    EXPECT_EQ(error_of(extend(
                  {cls, list({E::extends, mixin}), list({E::methods, method("m")}), list({E::annotation, "a", 1})})),
              "refused");

    EXPECT_FALSE(class_object(cls).find_method("m"));
    EXPECT_FALSE(class_object(cls).has_annotation("a"));
    EXPECT_FALSE(class_object(cls).is_ancestor(&class_object(mixin)));
    // The link between parent and child has two ends, and the mixin's end must be undone too.
    EXPECT_TRUE(class_object(mixin).children().empty());
}

TEST(Extension, CannotChangeTheLayoutOfAClassInUseOrMakeACycle) {
    constexpr char const* kNoFields = "[A::fields] Unable to add new fields from an extension.";
    // F brings a field along, so taking it as a parent changes the layout even though the
    // extension lists no field of its own.
    Any const with_fields = list({E::extends, new_class({"F", list({E::fields, "x"})})});
    // Three classes share the name A so that one expected message fits all, while each is in a
    // different state: untouched, with an instance, and with a subclass.
    auto const unused = new_class({"A"}), instantiated = new_class({"A"}), derived = new_class({"A"});
    Any const instance = instantiated();
    auto const child = new_class({"B", list({E::extends, derived})});

    // The entry is refused even when it is empty and the class is unused.
    EXPECT_EQ(error_of(extend({unused, list({E::fields})})), kNoFields);
    // Without instances or subclasses the layout may still grow, here from no fields to the one
    // inherited from F.
    EXPECT_EQ(class_object(extend({unused, with_fields}).unwrap()).field_count(), 1U);
    EXPECT_EQ(error_of(extend({instantiated, with_fields})), kNoFields);
    EXPECT_EQ(error_of(extend({derived, with_fields})), kNoFields);
    // B already descends from this class, so making it a parent as well would close a cycle.
    EXPECT_EQ(error_of(extend({derived, list({E::extends, child})})),
              "[A::extends] Unable to use a descendant as parent: B.");
    EXPECT_EQ(error_of(extend({derived, list({E::parent_module, "m"})})),
              "[A] Extension cannot change module of a class.");
}

TEST(Extension, NoCycleIsMadeThroughAnInstantiation) {
    auto const base = new_generic({"Base<T>"});
    auto const generic = new_generic({"G<T>", list({E::extends, base}), list({E::instantiates, base})});
    Any const instantiation = generic(Integer::getClass());
    // Both the generic G and Base<Integer> are ancestors of G<Integer>, so a parent given to
    // either becomes an ancestor of G<Integer>. The mixin then cannot extend G<Integer>.
    for (Any const& extended : {Any(generic), Any(base(Integer::getClass()))}) {
        // Each round needs a new mixin; otherwise the link made in the first round could cause the
        // refusal in the second.
        auto const mixin = new_class({"M"});
        extend({extended, list({E::extends, mixin})}).unwrap();
        EXPECT_EQ(error_of(extend({mixin, list({E::extends, instantiation})})),
                  "[M::extends] Unable to use a descendant as parent: G<Integer>.");
    }
}

TEST(ClassObject, PropertiesAddedOneAtATimeAreInheritedAndSurviveAnExtension) {
    auto const cls = new_class({"A", list({E::properties, property("name", 1)})});
    auto const giving = [](int answer) { return Property(method("p", answer), String()); };
    internal::object_value_class& object = class_object(cls);
    // Adding does not replace: the second "p" is ignored and 2 stays. Patching is the reverse: it
    // replaces "name", turning 1 into 4, and adds nothing for "absent".
    object.add_class_property_unsafe("p", &object, giving(2));
    object.add_class_property_unsafe("p", &object, giving(3));
    object.patch_property_unsafe("name", giving(4));
    object.patch_property_unsafe("absent", giving(5));

    auto const child = new_class({"B", list({E::extends, cls})});
    // An extension without entries must still keep the members that were added directly and stand
    // in no definition list.
    extend({cls}).unwrap();
    for (Any const& instance : {cls(), child()}) {
        EXPECT_EQ(instance.propertyValue("p"), 2);
        EXPECT_EQ((*internal::property_key("name").slot_for(instance))(instance), 4);
        EXPECT_TRUE(Error::cast(instance.propertyValue("absent")));
    }
}

}  // namespace
}  // namespace quor::test
