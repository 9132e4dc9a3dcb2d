/*
 * Declares the reflected class "Property": its slots, its construction from scripts, its ordering,
 * copying and readable properties. Property_Impl holds the functions that exist only for reflected
 * calls, and the other members bind straight to the native methods. define_property() is stored in
 * the static `definition` as a pointer and describes the class when it is run with a builder.
 */
#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/enums/Importance.h"
#include "quor/builtins/enums/Ordering.h"
#include "quor/builtins/objects/instance_annotations.h"
#include "quor/core/class/Property.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/inspection/compare_objects.h"

namespace quor {
namespace {

struct Property_Impl {
    // Reflected counterpart of the native constructor: the object exists already, so this only
    // fills its slots.
    static void init(Property const& self, I_Callable_Generic const& getter, Option<I_Callable<None>> const& setter,
                     String const& doc) {
        Property::$_getter.store(self, getter);
        Property::$_setter.store(self, setter);
        self.setDoc(doc);
    }

    // Two properties are compared by getter and then by setter. Documentation, importance,
    // annotations and defining class play no part, so properties that differ only in their text
    // compare as equal. Anything that is not a Property is ordered by identity instead.
    static Ordering compare(Property const& self, Any const& other) {
        Property const that = Property::cast(other);
        return Ordering(that ? internal::compare_fields_in_turn(self, that, {&Property::$_getter, &Property::$_setter})
                             : compare_identities(self, internal::unwrap(other)));
    }
};

void define_property(internal::class_builder& c) {
    c.finalized()
        .extends<I_RuntimeOnly, I_Cloneable, I_HasAnnotations, I_HasDoc>()
        .doc("Description for a property in a class.")
        .example_cpp(R"(const auto prop = Field( "F" ).property( "name" );)")
        .example_js("quor.String.definedProperty( 'length' )")
        .example_py("quor.Logger.definedProperty( 'name' )");
    // The order follows the fixed indices of the keys in Property.h, from 0 for `_getter` to 5 for
    // `_annotations`. A name moved here without its key would no longer match the slot that the
    // native accessors read.
    c.fields("_getter", "_setter", "_doc", "_class", "_importance", "_annotations");

    c.method<&Property_Impl::compare>(Any::$__compare__, "self, other");
    c.method<&Property::getValue>(Property::$getValue, "self, object");
    // The defaults belong to the last two parameters, so a call with just a getter gives an empty
    // setter and an empty text.
    c.method<&Property_Impl::init>(Any::$__init__, "self, getter, setter, doc").defaults(None(), String());

    c.method<&I_Cloneable::copyFields>("clone").overrides<I_Cloneable>();
    c.method<&I_Cloneable::deepCloneFields>("deepClone").overrides<I_Cloneable>();
    internal::override_annotation_methods<Property>(c);

    c.property<&Property::doc, &Property::setDoc>("doc").overrides<I_HasDoc>().doc("Description of a property.");
    c.property<&Property::annotations>("annotations").overrides<I_HasAnnotations>().doc("Property annotations.");
    // Getter and setter are exposed without a way to assign them, so scripts can inspect the
    // accessors but not exchange them through these properties.
    c.property<&Property::getter>(Property::$$getter)
        .doc("Getter function.")
        .example_cpp(R"(const auto len = String().property( "length" ).getter()( "123" );)")
        .example_js_py("quor.property_of( '', 'length' ).getter( '123' )");
    c.property<&Property::importance, &Property::setImportance>(Property::$$importance)
        .doc("Importance level of the property.")
        .example_cpp(R"(const auto imp = LanguageCL::instance().property( "canEvaluate" ).importance();)")
        .example_js_py("quor.property_of( '', 'length' ).importance");
    c.property<&Property::setter>(Property::$$setter)
        .doc("Setter function.")
        .example_cpp(R"(const auto len = Field( "f1" ).property( "doc" ).setter();)")
        .example_js_py("quor.property_of( quor.Field(), 'doc' ).setter.parameterCount");
}

}  // namespace

// `early_slots` equals the number of names passed to fields(), so a new slot has to be counted
// here as well.
constinit internal::native_class Property::definition{
    kCast, {.name = "Property", .define = define_property, .early_slots = 6}};

}  // namespace quor
