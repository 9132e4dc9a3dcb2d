/*
 * Checks how the fields of a class are laid out and what each holds in a new instance. Layout
 * covers the order of inherited fields, fixed indexes, clashes of names and the limit on their
 * number. First values come from an initial value, an initialiser or the declared type, and a type
 * that cannot supply one leaves the field empty. The helpers build field declarations and turn a
 * layout into a short text.
 */
#include "quor/builtins/collections/HashSet.h"
#include "quor/builtins/enums/Ordering.h"
#include "quor/builtins/scalars/Decimal.h"
#include "quor/builtins/time/DateTime.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/object/object_value_instance.h"
#include "tests/quor/core/class/definitions.h"

namespace quor::test {
namespace {

// Joins the names in slot order without a separator, which is why the layouts use names of one
// letter. A refused class gives its error text instead, so one table can expect either outcome.
std::string layout_of(Result<Class_Generic> const& cls) {
    if (cls.isError()) return error_of(cls);
    std::string names;
    for (internal::field_info const& field : class_object(cls.unwrap()).members().fields) names += field.name.view();
    return names;
}

Any fixed(char const* name, int64_t index) {
    Field const descriptor;
    descriptor.setFixedIndex(index);
    return tuple({name, descriptor});
}

Any typed(char const* name, Class_Generic const& cls) { return field(name, attributes().type(Type(cls))); }

TEST(Fields, InheritedOnesComeFirstAndFixedOnesStandAtTheirIndex) {
    auto const a = new_class({"A", list({E::fields, "x"})});
    auto const b = new_class({"B", list({E::extends, a}), list({E::fields, "y"})});
    Any const from_a = list({E::extends, a});
    struct Row {
        Any parents, fields;
        char const* layout;
    };
    // The first row gives "xyz" because the x that A and B share is laid out once. In the second,
    // x takes 0 and "a" is fixed at 2, so the free "b" fills 1. In the fourth error row from the
    // end the index is 2 to the power 32, which would pass as 0 if cut to 32 bits. The field x of
    // D is another field than that of A, so there the equal names clash.
    for (auto const& [parents, fields, layout] : {
             Row{list({E::extends, a, b}), list({E::fields, "z"}), "xyz"},
             Row{from_a, list({E::fields, fixed("a", 2), "b"}), "xba"},
             Row{{}, list({E::fields, fixed("a", 2), fixed("b", 3), fixed("c", 1), fixed("d", 0)}), "dcab"},
             Row{{},
                 list({E::fields, fixed("a", 0), fixed("b", 0)}),
                 "[C] The fixed field 'b' has index 1, but expected 0."},
             Row{from_a, list({E::fields, fixed("a", 0)}),
                 "[C] The field 'a' has fixed index 0 that is already used by parent class."},
             Row{{},
                 list({E::fields, fixed("a", int64_t{1} << 32)}),
                 "[C] The field 'a' has fixed index 4294967296 that is out of range for the class with 1 fields."},
             Row{list({E::extends, a, new_class({"D", list({E::fields, "x"})})}),
                 {},
                 "[C] Field name 'x' already used in the parent class 'D'."},
             Row{list({E::methods, method("__fieldValue__")}), list({E::fields, fixed("a", 0)}),
                 "[C] Unable to use magic methods '__fieldValue__' and '__setFieldValue__' in class with fixed "
                 "fields."},
         })
        EXPECT_EQ(layout_of(try_class({"C", parents, fields})), layout);
}

TEST(Fields, AClassHasAtMost255) {
    internal::class_builder full("Full");
    // Exactly 255 fields are accepted. Inherited fields count towards the limit, so a single one
    // in the subclass is too many.
    for (int i = 0; i < 255; ++i) full.field(std::to_string(i).c_str());
    EXPECT_EQ(error_of(try_class({"C", list({E::extends, full.unwrap()}), list({E::fields, "more"})})),
              "[C] Too many fields in the class.");
}

TEST(Fields, EachInstanceGetsItsOwnCopyOfAMutableInitialValue) {
    auto const cls = new_class({"C", list({E::fields, field("items", attributes().initial_value(list({1}))),
                                           field("text", attributes().initial_value("shared"))})});
    Any const first = cls(), second = cls();
    // A list shared between instances would let a change in one show in the other, so each gets
    // its own. The text is the same object in both.
    EXPECT_NE(first.fieldValue("items").get(), second.fieldValue("items").get());
    EXPECT_EQ(call(second.fieldValue("items"), "at", 0), 1);
    EXPECT_EQ(first.fieldValue("text").get(), second.fieldValue("text").get());
}

TEST(Fields, InitialisersRunAfterTheValuesAndGetTheInstanceIfTheyAsk) {
    // Field "a" reads "b", which is declared after it. This gives 5 only if the initial values of
    // all fields are in place before the first initialiser runs.
    auto const from_sibling = closure([](Any const& self) { return self.fieldValue("b"); });
    Any const instance = new_class({"C", list({E::fields, field("a", attributes().initializer(from_sibling)),
                                               field("b", attributes().initial_value(5)),
                                               field("c", attributes().initializer(closure([] { return 6; })))})})();
    EXPECT_EQ(instance.fieldValue("a"), 5);
    EXPECT_EQ(instance.fieldValue("c"), 6);
}

TEST(Fields, TheTypeImpliesAFirstValue) {
    auto const plain = new_class({"Plain"});
    auto const abstract = new_class({"Abstract", list({E::abstract}), list({E::methods_abstract, "m"})});
    // Its __init__ asks for an integer besides the instance, so no instance can be made without
    // arguments.
    auto const demanding =
        new_class({"Demanding", list({E::methods, named("__init__", closure([](Any const&, int) {}))})});
    Any const instance = new_class(
        {"C", list({E::fields, typed("plain", plain), typed("abstract", abstract), typed("demanding", demanding),
                    typed("error", Error::getClass()), field("number", attributes().type_text("Integer")),
                    field("misspelt", attributes().type_text("<"))})})();
    EXPECT_TRUE(internal::cast_object(instance.fieldValue("plain"), plain));
    // The field holds the very object that Error::unknown() gives, not just an equal one.
    EXPECT_EQ(instance.fieldValue("error").get(), Error::unknown().get());
    EXPECT_EQ(instance.fieldValue("number"), 0);
    // None of these types can supply a value: one is abstract, one needs an argument and one has a
    // text that is not a type. The fields stay empty and the instance is still made.
    for (char const* name : {"abstract", "demanding", "misspelt"}) EXPECT_FALSE(instance.fieldValue(name)) << name;
}

TEST(Fields, OfAGenericTypeStartWithAnInstanceOfItsDefaultClass) {
    Class_Generic const box = new_generic({"Box<T>"});
    Any const instance = new_class({"C", list({E::fields, typed("list", List_Generic::getClass()),
                                               typed("set", HashSet_Generic::getClass()), typed("box", box)})})();
    // The generics are completed with their default arguments, as the names of the instantiated
    // classes show.
    EXPECT_EQ(shown(instance.fieldValue("list")), "<List<Any> []>");
    EXPECT_EQ(shown(instance.fieldValue("set")), "<HashSet<I_Immutable> {}>");
    EXPECT_FALSE(instance.fieldValue("box"));  // Has no default Type.
}

TEST(Fields, ARingOfFieldTypesDoesNotConstructForEver) {
    Any later;
    Field const forward;
    // The type is looked up through a call because B does not exist yet when A is defined. By the
    // time A is instantiated, "later" holds B.
    forward.setType(I_Callable<Type>(closure([&] { return Type(Class_Generic::cast(later)); })));
    auto const a = new_class({"A", list({E::fields, tuple({"next", forward})})});
    later = new_class({"B", list({E::fields, typed("next", a)})});

    Any const b = a().fieldValue("next");
    // An instance of A gets one of B, but the field in B that leads back to A stays empty, which
    // ends the ring. The check is fatal because the next line reads a field of b.
    ASSERT_TRUE(b.is(internal::object_kind::instance));
    EXPECT_FALSE(b.fieldValue("next"));
}

TEST(Fields, ADescriptorFromAClassShowsItsRecord) {
    // Only the entry kind says that the field is versioned, and the descriptor then reports it as
    // persistent too. The spaces around the text are trimmed, and the initial value 0 comes from
    // the type Integer, since none is given.
    auto const cls = new_class(
        {"C", list({E::fields_versioned,
                    field("x", attributes().type_text("Integer").doc(" X. ").indexed().annotation("a", 1))})});
    Field const x = internal::describe_field(class_object(cls), 0);
    EXPECT_TRUE(x.isPersistent() && x.isVersioned() && x.isIndexed() && !x.isLocal());
    EXPECT_EQ(x.doc(), "X.");
    EXPECT_EQ(x.initialValue(), 0);
    EXPECT_EQ(x.annotationValue("a"), 1);
    EXPECT_EQ(x.type().get(), Integer::getType().get());
}

TEST(Fields, OfAValueClassStartWithItsDefault) {
    for (Any const& initial : {Any(Date()), Any(Time()), Any(DateTime()), Any(Decimal()), Any(Error::unknown()),
                               Any(Ordering(Ordering::EQUAL))}) {
        auto const holder = new_class({"Holder", list({E::fields, typed("x", class_of(initial))})});
        // Compares the shown text, so the field needs an equal value and not the same object.
        EXPECT_EQ(shown(holder().fieldValue("x")), shown(initial));
    }
}

}  // namespace
}  // namespace quor::test
