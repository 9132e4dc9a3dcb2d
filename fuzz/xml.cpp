// XML text, through the runtime's documents and the foundation's reader.

#include "QMX/publ/Util_classes/Readers/XML.h"

#include "fuzz/support/target.h"
#include "quor/core/error/Error.h"
#include "quor/documents/xml/XmlDocument.h"

namespace fuzz {
namespace {

using quor::XmlDocument;

quor::String reprinted(quor::String const& text) { return XmlDocument::fromString(text).unwrap().toString(); }

void read_document(std::string_view input) {
    quor::String printed;
    if (!succeeds<quor::Error>([&] { printed = reprinted(input); })) return;

    // What is printed reads back. That normalises its white space, once.
    quor::String const normal = reprinted(printed);
    require(reprinted(normal) == normal);
}

void query(std::string_view input) {
    qmx::XML const xml{qmx::String(input)};
    bool const hasText = !xml.get_Value("//*[last()]").isEmpty();
    bool const hasRows = xml.get_Matrix("/*") != nullptr;
    require(xml.isValid() || !(hasText || hasRows));
}

}  // namespace

void run(std::string_view input) {
    read_document(input);
    query(input);
}

}  // namespace fuzz
