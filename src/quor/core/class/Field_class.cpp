/*
 * Declares the reflected class "Field" and the members that scripts can reach. The static
 * `definition` holds a pointer to define_field(), which fills a class builder with the parents,
 * the ten slots, the annotation methods and the properties. Each property passes through
 * describe(), which adds its text and its usage examples. Field_Impl supplies two setters whose
 * parameters differ from what the native ones are given directly.
 */
#include <string>

#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/objects/instance_annotations.h"
#include "quor/builtins/scalars/Integer.h"
#include "quor/core/class/Field.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/type/Type.h"

namespace quor {
namespace {

struct Field_Impl {
    // An empty Option becomes None(), so both cases reach the native setter as one I_Immutable
    // handle.
    static void setInitialValue(Field const& self, Option<I_Immutable> const& value) {
        self.setInitialValue(internal::as_handle<I_Immutable>(value ? Any(value) : None()));
    }
    static void setType(Field const& self, Type const& type) { self.setType(type); }
};

/// Documents a property, with examples that read it from a descriptor. `getter` is its native name.
void describe(internal::property_builder& property, char const* getter, internal::description::text doc) {
    std::string const name = property.name().toStdString();
    // The native and the reflected name may differ, so each example uses its own. For `doc` they
    // agree: C++ ends in `.unwrap().doc();`, JavaScript and Python in `definedFields[ '_message'
    // ].doc`.
    property.doc(doc)
        .example_cpp(std::string(R"(Error::getClass().definedField( "_message" ).unwrap().)") + getter + "();")
        .example_js_py("quor.Error.definedFields[ '_message' ]." + name);
}

void define_field(internal::class_builder& c) {
    c.finalized()
        .extends<I_HasAnnotations, I_HasDoc, I_RuntimeOnly>()
        .doc("Description of a field in a class.")
        .example_cpp("const auto fields = Error::getClass().definedFields();")
        .example_js_py("quor.Error.definedFields[ '_message' ]");
    // The ten names go with `early_slots = 10` in the definition below, so change both together.
    c.fields("_type", "_doc", "_persistent", "_local", "_versioned", "_indexed", "_initialValue", "_annotations",
             "_initializer", "_fixedIndex");

    internal::override_annotation_methods<Field>(c);

    describe(c.property<&Field::doc, &Field::setDoc>("doc").overrides<I_HasDoc>(), "doc", "Description of the field.");
    // No setter is passed as a second template argument, which makes this the one property here
    // that cannot be assigned.
    describe(c.property<&Field::annotations>("annotations").overrides<I_HasAnnotations>(), "annotations",
             "An annotations map of the field.");
    describe(c.property<&Field::fixedIndex, &Field::setFixedIndex>(Field::$$fixedIndex), "fixedIndex",
             "A fixed index for direct field access, bypassing hash map lookup.");
    describe(c.property<&Field::isIndexed, &Field::setIndexed>(Field::$$indexed), "isIndexed",
             "TRUE if the field is indexed.");
    describe(c.property<&Field::initializer, &Field::setInitializer>(Field::$$initializer), "initializer",
             "An initializer function to initialize field's value on object creation.");
    describe(c.property<&Field::initialValue, &Field_Impl::setInitialValue>(Field::$$initialValue), "initialValue",
             "A value to initialize field on object creation. Also ssed to free value in a storage/dump result.");
    describe(c.property<&Field::isLocal, &Field::setLocal>(Field::$$local), "isLocal",
             "TRUE if the field is persistent and local.");
    describe(c.property<&Field::isPersistent, &Field::setPersistent>(Field::$$persistent), "isPersistent",
             "TRUE if the field is persistent.");
    describe(c.property<&Field::isVersioned, &Field::setVersioned>(Field::$$versioned), "isVersioned",
             "TRUE if the field need to be included in a history of an object.");
    describe(c.property<&Field::type, &Field_Impl::setType>(Field::$$type), "type", "Field's type.");
}

}  // namespace

// constinit forces constant initialisation, so the object is ready before any dynamic initialiser
// runs.
constinit internal::native_class Field::definition{kCast, {.name = "Field", .define = define_field, .early_slots = 10}};

}  // namespace quor
