/*
 * Checks how a list becomes a class. The list starts with the name, may go on with a documentation
 * string, and then holds entries, each a list of a kind and its values. Faulty definitions give
 * back an Error whose text is compared with the expected message. Later tests cover what happens
 * around a definition: validators of the parents, warnings kept on the class, nested enumerations
 * and type factories.
 */
#include "quor/builtins/enums/Ordering.h"
#include "quor/core/module/Module.h"
#include "tests/quor/core/class/definitions.h"

namespace quor::test {
namespace {

// One row of the tables below. `entry` is the class name in the first table and a whole entry in
// the second.
struct Faulty {
    Any entry;
    char const* message;
};

TEST(Defclass, InstancesHaveFieldsMethodsAndProperties) {
    auto const init = named("__init__", closure([](Any const& self, Any const& x) { self.setFieldValue("x", x); }));
    // The spaces around the name and the documentation are trimmed. The `entries` entry holds
    // further entries, and annotations are pairs of name and value in which the last value may be
    // left out, as for `b`. The empty list, the entry of kind 35 and the trailing Any() don't stop
    // the definition.
    auto const cls =
        call_quor("defclass", list({" Point ", "  A point. ", list({E::fields, "x"}),
                                    list({E::entries, list({E::methods, init, method("m", 4)})}),
                                    list({E::properties, property("p", 5)}), list({E::example, "SQL", "e"}),
                                    list({E::annotation, "a", 1, "b"}), list({}), list({35}), Any()}))
            .as<Class_Generic>()
            .unwrap();
    Any const point = cls(3);
    EXPECT_EQ(point.fieldValue("x"), 3);
    EXPECT_EQ(call(point, "m"), 4);
    EXPECT_EQ(point.propertyValue("p"), 5);

    internal::object_value_class const& object = class_object(cls);
    EXPECT_EQ(object.name(), "Point");
    EXPECT_EQ(object.doc(), "A point.");
    EXPECT_TRUE(object.has_annotation("b") && object.has_annotation("@examples"));
    // The class uses the very function that was passed, so what the definition sets on it is
    // visible through `init`.
    EXPECT_EQ(init.importanceLevel(), internal::kImportancePrimary);
    EXPECT_EQ(init.declaringContext().get(), cls.get());

    // An Error returned by post_init becomes the result of the construction.
    Any const refusal = list({E::post_init, closure([](Any const&) { return Error("refused"); })});
    EXPECT_EQ(error_of(new_class({"C", refusal})()), "refused");
}

TEST(Defclass, RefusesFaultyNames) {
    // A parameter list must be closed by `>` and have no empty name: `Map<Key,>` fails on what
    // follows the comma. `Map<...>` is well formed but belongs to defgeneric.
    for (auto const& [name, message] : {
             Faulty{"  ", "Expected non-empty class' name as first element."},
             Faulty{1, "Expected non-empty class' name as first element."},
             Faulty{"Map<Key", "Expected '>' at the end of name of a generic."},
             Faulty{"Map<Key,>", "Empty generic's parameter name."},
             Faulty{"Map<>", "Empty generic's parameter name."},
             Faulty{"<T>", "Expected non-empty generic's name."},
             Faulty{"Map<...>", "[Map] Use defgeneric to define a generic."},
         })
        EXPECT_EQ(error_of(try_class({name})), message);
    // A `<` alone doesn't make a name generic: this one starts with `[` and ends without `>`, and
    // is kept as a regular name.
    EXPECT_EQ(class_object(new_class({"[0<1]"})).name(), "[0<1]");
    EXPECT_EQ(error_of(call_quor("defgeneric", list({"C"}))), "[C] Use defclass to define a regular class.");
    EXPECT_EQ(error_of(call_quor("extension", list({}))), "Expected a class as first element.");
}

// Each row defines a new class C with a single entry. A prefix such as `[C::fields]` names the
// kind of entry concerned, while other messages have only `[C]`. An Error given as an annotation's
// value is returned unchanged.
TEST(Defclass, RefusesFaultyEntries) {
    // P has no members of its own to delete, inherit or override. It is a parent of C only in the
    // row that extends it.
    Class_Generic const parent = new_class({"P"});
    Class_Generic const generic = new_generic({"G<T>"});
    auto const two_parameters = closure([](Any const&, Any const&) {});
    // Some rows depend on small differences. Importance 2^32 is an integer but doesn't fit in 32
    // bits, and is refused like a non-integer. The abstract entries are reported as unimplemented
    // because C isn't declared abstract, and declaring it abstract with nothing abstract in it is
    // refused as needless. A Property that was only allocated has no usable getter, and is
    // reported like one whose getter takes two parameters.
    for (auto const& [entry, message] : {
             Faulty{None(), "[C] Expected list with entry's definition."},
             Faulty{list({"doc"}), "[C] Expected kind as first element of an entry."},
             Faulty{list({E::abstract}), "[C] No need to define the class as abstract."},
             Faulty{list({E::annotation, ""}), "[C::annotations] Expected non-empty name of a property."},
             Faulty{list({E::annotation, "a", 1, "a"}), "[C::annotation] Duplicated annotation: a."},
             Faulty{list({E::annotation, "a", Error("own")}), "own"},
             Faulty{list({E::default_parameters, 1}), "[C::default_parameters] Expected list of types."},
             Faulty{list({E::default_parameters, parent}),
                    "[C] For regular classes default parameters should be specified by '__init__' method."},
             Faulty{list({E::doc}), "[C::doc] Expected string in a documentation's entry."},
             Faulty{list({E::enums, parent}), "[C::enums] Invalid entry."},
             Faulty{list({E::enums_expose, 1}), "[C::enums_expose] Invalid entry."},
             Faulty{list({E::example, "C++"}), "[C::example] Invalid entry."},
             Faulty{list({E::extends, None()}), "[C::extends] Expected list of classes."},
             Faulty{list({E::extends, parent, parent}), "[C::extends] Duplicated parent class: P."},
             Faulty{list({E::extends, generic}), "[C] The parent generic class must be instantiated: G."},
             Faulty{list({E::extends, new_class({"F", list({E::finalized})})}),
                    "[C] Unable to use finalized class 'F' as parent."},
             Faulty{list({E::fields, 1}), "[C::fields] Expected field's declaration but found: 1."},
             Faulty{list({E::fields, ""}), "[C::fields] Expected non-empty field's name."},
             Faulty{list({E::fields, "a", "a"}), "[C] Field name 'a' already used in the parent class."},
             Faulty{list({E::fields_local, field("a", attributes().type(Field::getType()))}),
                    "[C] Unable to use subtype of 'I_RuntimeOnly' with the persistent field: a:Field."},
             Faulty{list({E::finalizer, 1}), "[C::finalizer] Expected callable object."},
             Faulty{list({E::importance, int64_t{1} << 32}), "[C::importance] Expected integer value."},
             Faulty{list({E::instantiates, parent}), "[C::instantiates] Invalid entry."},
             Faulty{list({E::methods, 1}), "[C::methods] Expected callable objects as methods."},
             Faulty{list({E::methods, method("")}), "[C::methods] Unable to use anonymous function as method."},
             Faulty{list({E::methods, internal::method_builder("m").build()}),
                    "[C] Unable to use abstract function 'm' as method."},
             Faulty{list({E::methods_abstract, "m", "n"}), "[C] Unimplemented methods: m, n."},
             Faulty{list({E::methods_abstract, 1}), "[C::methods_abstract] Invalid entry."},
             Faulty{list({E::methods_delete, "m"}), "[C::methods_delete] Invalid 'methods_delete' entry."},
             Faulty{list({E::methods_delete, parent, "m"}), "[methods_delete] [C] The method not found: m."},
             Faulty{list({E::methods_inherit, parent, "m"}),
                    "[C::methods_inherit] Method 'm' not found in parent class 'P'."},
             Faulty{list({E::methods_override, parent, method("m")}),
                    "[C] The method marked as 'overridden' but not override: m."},
             Faulty{list({E::parent_module, 1}),
                    "[C::module] Expected 'String' or 'Module' to specify a parent module."},
             Faulty{list({E::post_init}), "[C:post_init] Expected callable object."},
             Faulty{list({E::properties, 1}), "[C::properties] Invalid entry: 1."},
             Faulty{list({E::properties, ""}), "[C::properties] Expected non-empty name of a property."},
             Faulty{list({E::properties, tuple({"p", Property(two_parameters, String())})}),
                    "[C] The property has invalid getter: p."},
             Faulty{list({E::properties, tuple({"p", Property::definition.allocate()})}),
                    "[C] The property has invalid getter: p."},
             Faulty{list({E::properties, tuple({"p", Property(method("p"), closure([] {}), String())})}),
                    "[C] The property has invalid setter: p."},
             Faulty{list({E::properties_abstract, "p"}), "[C::properties_abstract] Invalid entry."},
             Faulty{list({E::properties_abstract, property("p")}), "[C] Unimplemented properties: p."},
             Faulty{list({E::properties_delete, parent, ""}),
                    "[C] The property marked as 'deleted' but not presents into parent classes: ."},
             Faulty{list({E::properties_inherit, parent, 1}),
                    "[C::properties_inherit] Expected property but found: 1."},
             Faulty{list({E::properties_override, "p"}), "[C::properties_override] Invalid entry."},
             Faulty{list({E::type_factory}), "[C::type_factory] Expected invokable object as a type factory."},
             Faulty{list({E::validator, None()}), "[C::validator] Expected invokable object as a validator."},
             Faulty{list({E::watcher}), "[C::watcher] Expected callable object."},
         })
        EXPECT_EQ(error_of(try_class({"C", entry})), message);
}

TEST(Defclass, AnEntryThatHoldsItselfIsAnError) {
    Any const entry = list({E::entries});
    // The entry now contains itself, so reading nested entries without a limit on depth would not
    // end.
    call(entry, "append", entry);
    EXPECT_EQ(error_of(try_class({"C", entry})), "[C] Entries are nested too deeply.");
    // Breaks the cycle, so the list no longer holds a reference to itself.
    call(entry, "clear");
}

TEST(Defclass, ValidatorsSeeEverySubclassOnceAndMayRefuseIt) {
    int calls = 0;
    auto const validator = closure([&](Class_Generic const& cls) -> Any {
        ++calls;
        return class_object(cls).name() == "Bad" ? Error("refused") : Any();
    });
    Class_Generic const a = new_class({"A", list({E::validator, validator})});
    // B gets the same validator object as A, so Bad inherits it along two paths.
    Class_Generic const b = new_class({"B", list({E::validator, validator})});
    calls = 0;

    Any const bad = list({"Bad", list({E::extends, a, b})});
    EXPECT_EQ(error_of(internal::defclass_impl(as_definition(bad))), "refused");
    // A refused class must not stay registered with its parents.
    EXPECT_TRUE(class_object(a).children().empty());
    {
        // This way skips the validators, so Bad becomes a child of A. The parent doesn't keep it
        // alive: once the handle goes at the end of the block, the list of children is empty
        // again.
        Class_Generic const unchecked = internal::defclass_unchecked_impl(as_definition(bad)).unwrap();
        EXPECT_EQ(class_object(a).children().size(), 1U);
    }
    EXPECT_TRUE(class_object(a).children().empty());
    // Bad was validated once in spite of its two paths to the validator, and the unchecked
    // definition added no call.
    EXPECT_EQ(calls, 1);
}

TEST(Defclass, KeepsItsWarningsOnTheClass) {
    enabled_warning const name(WarningID::CLASS_NAME_FIRST_NOT_UPPER), doc(WarningID::CLASS_MISSING_DOC),
        fields(WarningID::CLASS_PERSISTENT_FIELD_PUBLIC);
    // `x` and `m` draw warnings while `_y` and `_n`, with a leading underscore, draw none. The
    // text `Doc.` spares the class a warning about its own documentation.
    Class_Generic const cls =
        new_class({"point", "Doc.", list({E::parent_module, "warned"}), list({E::fields_persistent, "x", "_y"}),
                   list({E::methods, method("m"), method("_n")})});
    EXPECT_EQ(cls.propertyValue("_warnings"),
              "[defclass] [point::fields] The persistent field doesn't marked as private: x.\n"
              "[defclass] [point] A name of a class must be started with an uppercase letter.\n"
              "[defclass] [point:m] Missing method's documentation.");
    EXPECT_TRUE(Module::cast(cls.declaringContext()));
    // `quiet` is in lower case as well, but it names no parent module and has no `_warnings`.
    EXPECT_FALSE(new_class({"quiet"}).get()->dynamic_property("_warnings"));
}

TEST(Defclass, NestedEnumerationsAreConstantsOfTheClassItsSubclassesAndTheirInstances) {
    // A nested enumeration is reachable by its name; its values don't become constants of the
    // class. With enums_expose they do, and the derived class and its instances inherit them.
    Class_Generic const nesting = new_class({"A", list({E::enums, Ordering::getClass()})});
    EXPECT_EQ(nesting.propertyValue("Ordering").get(), Ordering::getClass().get());
    EXPECT_TRUE(Error::cast(nesting.propertyValue("LESS")));

    Class_Generic const exposing = new_class({"B", list({E::enums_expose, Ordering::getClass()})});
    Class_Generic const derived = new_class({"C", list({E::extends, exposing})});
    EXPECT_EQ(derived.propertyValue("LESS"), -1);
    EXPECT_EQ(derived().propertyValue("GREATER"), 1);
}

TEST(Defclass, ATypeFactoryThatAsksForItsOwnTypeEnds) {
    // Making the type asks for the type of the same class again. That inner request must end, and
    // the result must still tell an instance from the integer 1.
    auto const factory = closure([](Class_Generic const& cls) { return Type(cls); });
    Class_Generic const cls = new_class({"C", list({E::type_factory, factory})});
    EXPECT_TRUE(Type(cls).matches(cls()));
    EXPECT_FALSE(Type(cls).matches(1));
}

}  // namespace
}  // namespace quor::test
