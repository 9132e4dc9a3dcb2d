/*
 * Checks the interfaces through which unlike things, such as callables, classes, fields and plain
 * instances, offer a name, documentation or annotations. Objects are given properties of their own
 * or a prototype, then cast to an interface, and the cast is judged by its truth and by what it
 * reads. Further cases store annotations in different holders and follow the events of an instance
 * that keeps its annotations in a field.
 */
#include "quor/builtins/members/properties.h"
#include "quor/builtins/objects/freezing.h"
#include "quor/builtins/objects/instance_annotations.h"
#include "quor/core/class/Field.h"
#include "quor/core/class/Property.h"
#include "quor/core/inspection/reflection.h"
#include "tests/quor/builtins/members/fixtures.h"

namespace quor::test {
namespace {

// Returns the same object, not a copy, so that calls can be nested in a table row; a refused
// insertion surfaces in `unwrap`.
Any with_own(Any const& object, char const* property, Any const& value) {
    (void)insert_property_value(object, property, value).unwrap();
    return object;
}

Any with_prototype(Any const& object, Any const& prototype) {
    set_prototype_of(object, prototype);
    return object;
}

TEST(DescribedObjects, NamesComeFromCallablesClassesAndInstancesOnly) {
    // Builds an instance whose class overrides the `name` getter with any value, even one that
    // isn't a string, as `named(1)` needs.
    auto const named = [](Any const& name) {
        return instance_of([&](class_builder& c) {
            c.extends<I_HasName>().property("name").overrides<I_HasName>().getter(
                closure([name](Any const&) { return name; }));
            c.unchecked();
        });
    };
    // A successful cast doesn't promise a name. The integer 1 isn't a usable name and reads as
    // empty, and so does a "name" property put on a list, whereas on an instance of a class with
    // `I_HasName` the own property wins over the class.
    for (auto const& [value, name] : std::vector<std::pair<Any, char const*>>{
             {lazy(I_HasName::getClass()), "I_HasName"},
             {internal::method_builder("f").func(closure([] {})).build(), "f"},
             {named("class"), "class"},
             {with_own(named("class"), "name", "own"), "own"},
             {named(1), ""},
             {with_own(list({}), "name", "own"), ""},
         }) {
        I_HasName const cast = I_HasName::cast(value);
        EXPECT_TRUE(cast) << value;
        EXPECT_EQ(cast.name(), name) << value;
    }
    EXPECT_FALSE(I_HasName::cast(Any()));
    EXPECT_FALSE(I_HasName::getType().matches(1));
}

TEST(DescribedObjects, CastsAcceptByKindByOwnPropertyOrThroughThePrototype) {
    // The heir is a plain list that has no documentation or annotations itself; whatever the casts
    // below find comes from the class that serves as its prototype.
    Any const cls = I_HasDoc::getClass(), heir = with_prototype(list({}), cls);
    EXPECT_EQ(I_HasDoc::cast(heir).doc(), "Objects with documentation.");
    EXPECT_EQ(I_HasDoc::cast(with_own(list({}), "doc", "Own.")).doc(), "Own.");
    EXPECT_FALSE(I_HasDoc::cast(1));
    // The cast yields the prototype itself and not the heir, so annotations set through it would
    // land on the class.
    EXPECT_EQ(I_HasAnnotations::cast(heir).get(), cls.get());
    EXPECT_FALSE(I_HasAnnotations::cast(list({})));
    EXPECT_TRUE(I_RuntimeOnly::cast(closure([] {})) && I_RuntimeOnly::cast(Field()));
    EXPECT_FALSE(I_RuntimeOnly::cast("text"));
}

TEST(DescribedObjects, EveryHolderKeepsAnnotationsAlike) {
    for (Any const& holder : {Any(closure([] {})), Any(class_builder("Annotated").unwrap()), Any(Field())}) {
        I_HasAnnotations const annotated = I_HasAnnotations::cast(holder);
        // An empty name is ignored without a failure, which the check of `hasAnnotation("")` below
        // confirms.
        annotated.setAnnotation("", 0);
        annotated.setAnnotation("a", 1);
        annotated.setAnnotation("a", 2);
        // Writing to the map that `annotations()` returns doesn't reach the holder, so "b" stays
        // unknown there.
        annotated.annotations().setUnsafe("b", 3);
        EXPECT_EQ(annotated.annotationValue("a"), 2) << holder;
        EXPECT_TRUE(annotated.hasAnnotation("a")) << holder;
        EXPECT_FALSE(annotated.hasAnnotation("") || annotated.hasAnnotation("b")) << holder;

        annotated.removeAnnotation("a");
        EXPECT_FALSE(annotated.annotationValue("a")) << holder;
    }
    // `as_handle` wraps the integer without the check that a cast makes, so the mismatch shows up
    // only when the method is looked up by name.
    EXPECT_EQ(error_of(as_handle<I_HasAnnotations>(1).annotationValue("a")),
              "Integer: Method not found: annotationValue");
}

TEST(DescribedObjects, AnInstanceAnnouncesItsAnnotationsAndMakesNoMapWhenFrozen) {
    auto const define = [](class_builder& c) { c.field("_annotations"); };
    Any const object = instance_of(define), frozen = freeze(instance_of(define));
    // The 0 is the index of `_annotations`, the only field that `define` declares.
    internal::instance_annotations const annotations(object, 0);
    recorder const heard(object);

    annotations.set("a", 1);
    // The first annotation also has to put a map into the empty field, hence the extra field
    // event; later changes reuse the map and announce only the property.
    EXPECT_THAT(heard.take(), ElementsAre("2 _annotations", "5 annotations"));
    annotations.set_unless_equal("a", 1);
    annotations.remove("absent");
    EXPECT_THAT(heard.take(), IsEmpty());
    // A plain `set` announces even an equal value, unlike `set_unless_equal` above.
    annotations.set("a", 1);
    annotations.remove("a");
    EXPECT_THAT(heard.take(), ElementsAre("5 annotations", "5 annotations"));

    EXPECT_FALSE(internal::instance_annotations(frozen, 0).set("a", 1));
}

}  // namespace
}  // namespace quor::test
