#include "quor/documents/xml/XmlAttribute.h"

#include "quor/builtins/enums/Ordering.h"
#include "quor/builtins/members/fields.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/module/module_builder.h"
#include "quor/core/text/string_builder.h"
#include "quor/documents/conversion_hooks.h"

namespace quor {

using namespace internal;

XmlAttribute::XmlAttribute(String const& name, String const& value)
    : handle(unchecked, getClass()(name, value).unwrap()) {}

String XmlAttribute::name() const { return $_name.raw(*this).asOr<String>(); }

String XmlAttribute::value() const { return $_value.raw(*this).asOr<String>(); }

Result<None> XmlAttribute::setName(String const& name) const {
    return set_field_value_by_index_impl(*this, $_name.index(), name);
}

Result<None> XmlAttribute::setValue(String const& value) const {
    return set_field_value_by_index_impl(*this, $_value.index(), value);
}

bool XmlAttribute::isValid() const { return !name().isEmpty(); }

String XmlAttribute::toString() const { return string_builder(name(), u"=\"", value(), u'"'); }

namespace {

struct XmlAttribute_Impl {
    static void init(XmlAttribute const& self, String const& name, String const& value) {
        static_cast<void>(self.setName(name));
        static_cast<void>(self.setValue(value));
    }

    static Ordering compare(XmlAttribute const& self, Any const& given) {
        XmlAttribute const other = XmlAttribute::cast(given);
        return other ? compare_objects(self.toString(), other.toString()) : Ordering(compare_identities(self, given));
    }
};

void define_xml_attribute(class_builder& c) {
    c.doc("Class that wraps an XML attribute.").parent_module("quor").extends<I_RuntimeOnly>();
    c.fields(XmlAttribute::$_name, XmlAttribute::$_value);

    c.method<&XmlAttribute_Impl::compare>(Any::$__compare__);
    c.method<&XmlAttribute::toString>(Any::$__display__);
    c.method<&XmlAttribute_Impl::init>(Any::$__init__, "self, name, value").defaults(String(), String());
    c.method<&convert_to_text<XmlAttribute>>(Any::$__tryConvertTo__);
    c.method<&XmlAttribute::toString>("toString").doc("Dumps this attribute to a string.");

    c.property<&XmlAttribute::isValid>("isValid").doc("Returns true if the attribute has a name.");
    c.property<&XmlAttribute::name, &XmlAttribute::setName>("name").doc("Attribute name.");
    c.property<&XmlAttribute::value, &XmlAttribute::setValue>("value").doc("Attribute value.");
}

class_registration const registration(XmlAttribute::definition);

}  // namespace

constinit native_class XmlAttribute::definition{kCast, {.name = "XmlAttribute", .define = define_xml_attribute}};

}  // namespace quor
