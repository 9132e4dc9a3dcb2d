/*
 * Implements the parameter description, a handle to an object with four fields, and registers it
 * as a class for scripts. Getters read the raw field and fall back to a default if it does not
 * hold the expected type, so a parameter that was allocated but never initialised can still be
 * read. Setters are const because they change the object referred to, not the handle, and other
 * handles to it see the change.
 */
#include "quor/core/signature/Parameter.h"

#include "quor/builtins/collections/Ellipsis.h"
#include "quor/builtins/enums/Ordering.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/type/kinds/TypeVariable.h"
#include "quor/core/type/type_part.h"

namespace quor {
namespace {

using internal::class_object;

// Compares name, then optional, then type, so "a" comes before "b" whatever their types. The doc
// is left out: parameters that differ in it alone are the same. Anything that is not a Parameter
// is ordered by identity.
int compare_parameters(Parameter const& self, Any const& other) {
    Parameter const that = Parameter::cast(other);
    if (!that) return compare_identities(self, internal::unwrap(other));
    return internal::compare_fields_in_turn(self, that,
                                            {&Parameter::$_name, &Parameter::$_optional, &Parameter::$_type});
}

struct Parameter_Impl {
    static void init(Parameter const& self, String const& name, TypePart const& type) {
        // rename comes last because it returns nothing, while the other two return the parameter
        // for chaining.
        self.setType(internal::type_single(type)).setOptional(false).rename(name);
    }
    static Ordering compare(Parameter const& self, Any const& other) {
        return static_cast<Ordering::Value>(compare_parameters(self, other));
    }
    static bool isSame(Parameter const& self, Any const& other) { return compare_parameters(self, other) == 0; }
};

void define_parameter(internal::class_builder& c) {
    c.extends<I_HasDoc, I_HasName, I_RuntimeOnly>().finalized().doc("Description of a single parameter in a function.");
    // The order matches the indexes given to the fields in the header, from 0 for _doc to 3 for
    // _type; change both together.
    c.fields(Parameter::$_doc, Parameter::$_name, Parameter::$_optional, Parameter::$_type);

    c.method<&Parameter_Impl::compare>(Any::$__compare__, "self, other");
    c.method<&Parameter_Impl::init>(Any::$__init__, "self, name, type")
        .doc("Initializes 'Parameter' instance.")
        .example_cpp(R"(Parameter( "count"_string, Integer::getType() );)")
        .example_js_py("quor.Parameter( 'count', quor.Integer )");
    c.method<&Parameter_Impl::isSame>(Any::$__isSame__, "self, other");

    c.property<&Parameter::doc, &Parameter::setDoc>("doc").overrides<I_HasDoc>();
    c.property<&Parameter::name, &Parameter::rename>("name").overrides<I_HasName>();
    c.property<&Parameter::isEllipsis>("isEllipsis").doc("TRUE if the parameter has Ellipsis type");
    c.property<&Parameter::isOptional, &Parameter::setOptional>("optional").doc("TRUE if the parameter is optional");
    c.property<&Parameter::type, &Parameter::setType>("type").doc("Type of the parameter");
}

}  // namespace

constinit internal::native_class Parameter::definition{kCast, {.name = "Parameter", .define = define_parameter}};

// Stores the fields directly instead of going through init. The doc is not set, so doc() returns
// its fallback.
Parameter::Parameter(String name, Type type) : handle(internal::unchecked, definition.allocate()) {
    $_name.store(*this, std::move(name));
    $_optional.store(*this, false);
    $_type.store(*this, std::move(type));
}

String Parameter::doc() const { return $_doc.raw(*this).asOr<String>(); }

void Parameter::setDoc(String doc) const { $_doc.store(*this, std::move(doc)); }

String Parameter::name() const { return $_name.raw(*this).asOr<String>(); }

void Parameter::rename(String name) const { $_name.store(*this, std::move(name)); }

Type Parameter::type() const { return $_type.raw(*this).asOr(Any::getType()); }

Parameter Parameter::setType(Type type) const {
    $_type.store(*this, std::move(type));
    return *this;
}

bool Parameter::isOptional() const { return $_optional.raw(*this).isTrue(); }

Parameter Parameter::setOptional(bool optional) const {
    $_optional.store(*this, optional);
    return *this;
}

bool Parameter::isEllipsis() const {
    // A type that does not come down to one class gives an empty option, and so false. The test is
    // against the generic definition, so the element type does not matter.
    Option<Class_Generic> const cls = type().toClass();
    return cls && class_object(cls.unwrap()).is_or_derives_from(Ellipsis_Generic::definition.object());
}

Option<Type> internal::variadic_element_type(Type const& type) {
    Option<Class_Generic> const cls = type.toClass();
    // The class is checked first because unwrap needs a value; without one the result is None.
    return cls ? type_argument_of(class_object(cls.unwrap()), Ellipsis_Generic::definition) : Option<Type>();
}

}  // namespace quor
