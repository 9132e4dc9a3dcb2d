#include "quor/documents/xml/XmlDocument.h"

#include "quor/core/class/builders/class_builder.h"
#include "quor/core/module/module_builder.h"
#include "quor/documents/conversion_hooks.h"
#include "quor/documents/xml/xml_text.h"

namespace quor {

using namespace internal;

XmlDocument::XmlDocument() : handle(unchecked, getClass()().unwrap()) {}

Result<XmlDocument> XmlDocument::fromString(String const& text) noexcept {
    return catching([&] { return xml_parse(text); });
}

Result<Option<XmlDocument>> XmlDocument::tryFrom(Any const& value) noexcept {
    return catching([&] {
        Any converted = cast(value);
        if (String const text = String::cast(value); text && !converted) converted = fromString(text);
        return as_handle<Result<Option<XmlDocument>>>(std::move(converted));
    });
}

Option<XmlNode> XmlDocument::root() const { return children().atOr(0, Any()).as<XmlNode>(); }

namespace {

struct XmlDocument_Impl {
    static Result<None> init(XmlDocument const& self, Option<String> const& from) {
        List<XmlNode> const elements =
            from ? XmlDocument::fromString(from.unwrap()).unwrap().children() : List<XmlNode>();
        reset_xml_node(self, {}, {}, {});
        return self.children().extendChecked(elements);
    }
};

void define_xml_document(class_builder& c) {
    c.parent_module("quor").extends<XmlNode>();
    c.doc("Class that wraps an XML document.")
        .example_cpp("XmlDocument doc;\ndoc.appendChild( \"root\"_string );")
        .example_js("const doc = quor.XmlDocument.fromString('<root/>')")
        .example_py("doc = quor.XmlDocument.fromString('<root/>')");

    c.method<&try_from_hook<XmlDocument>>(Any::$__tryFrom__).independent().defaults(None());
    c.method<&XmlDocument::fromString>("fromString").independent().doc("Parses an XML document from string.");
    c.method<&XmlDocument_Impl::init>(Any::$__init__, "self, from").overrides<XmlNode>().defaults(None());
    c.property<&XmlDocument::root>("root").doc("Document element.");
}

class_registration const registration(XmlDocument::definition);

}  // namespace

constinit native_class XmlDocument::definition{
    kCast, {.name = "XmlDocument", .define = define_xml_document, .print_beginning = &print_xml_beginning}};

}  // namespace quor
