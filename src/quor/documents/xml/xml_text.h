#pragma once

#include <compare>

#include "quor/documents/xml/XmlDocument.h"

// XML text, read and written through a pugixml tree that lives for one call.

namespace quor::internal {

/// Whether a name or a text that nobody could read back is refused. Only a text that no program reads may do without.
enum class xml_content : bool { unchecked, checked };

/// A faulty text gives an Error with pugixml's description. Throws for too deep a nesting.
Result<XmlDocument> xml_parse(String const& text);

/// Writes no declaration and no white space of its own. Unchecked texts end at their first zero character.
/// Throws for refused content, a cycle and too deep a nesting. What follows the first `max_elements` is left out.
String xml_print(XmlNode const& node, xml_content content, size_t max_elements = INT64_MAX);

/// The order of the elements' printed texts if their names, attributes and own texts tell it; else equivalent or
/// unordered. It prints nothing.
std::partial_ordering compare_xml_openings(XmlNode const& a, XmlNode const& b);

/// As far as a display or an Error's message quotes it: each element takes some of the `limit` code units.
inline String print_xml_beginning(Any const& self, size_t limit) {
    return xml_print(XmlNode::cast(self), xml_content::unchecked, limit);
}

}  // namespace quor::internal
