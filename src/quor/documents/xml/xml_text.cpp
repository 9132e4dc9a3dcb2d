#include "quor/documents/xml/xml_text.h"

#include <algorithm>
#include <cctype>
#include <new>
#include <pugixml.hpp>
#include <string>
#include <utility>

#include "quor/core/container/object_value_list.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/core/text/encoding/utf.h"
#include "quor/core/text/plain_string.h"

namespace quor::internal {
namespace {

/// pugixml expands a character reference without asking whether its number is a character.
String xml_from_utf8(std::string_view text) {
    if (text.empty()) return {};
    return validate_utf8(text) ? String(text) : String(mended_utf8(text));
}

XmlNode xml_from_pugi_node(pugi::xml_node element, std::string_view source);

/// Whether the source has nothing but white space there. A reference to such a character is more than that.
bool is_blank(pugi::xml_node text, std::string_view source) {
    size_t const end = source.find_first_not_of(" \t\r\n", text.offset_debug());
    return text.type() == pugi::node_pcdata && (end == std::string_view::npos || source[end] == '<');
}

/// The element's first text. A comment in it, or the end of a CDATA section, splits it into several nodes.
String first_text(pugi::xml_node element, std::string_view source) {
    std::string text;
    std::string blanks;
    for (pugi::xml_node const part : element.children()) {
        if (part.type() == pugi::node_element) {
            if (!text.empty()) break;
        } else if (!is_blank(part, source)) {
            text += std::exchange(blanks, {}) + part.value();
        } else if (!text.empty()) {
            blanks += part.value();
        }
    }
    return xml_from_utf8(text);
}

void append_child_elements(XmlNode const& node, pugi::xml_node parent, std::string_view source) {
    List<XmlNode> const children = node.children();
    for (pugi::xml_node const child : parent.children())
        if (child.type() == pugi::node_element) children.append(xml_from_pugi_node(child, source)).unwrap();
}

XmlNode xml_from_pugi_node(pugi::xml_node element, std::string_view source) {
    recursion_guard const guard(recursive_operation::parsing);
    if (guard.refused()) throw error_recursion();

    XmlNode node(xml_from_utf8(element.name()), xml_from_utf8(element.value()), first_text(element, source));
    List<XmlAttribute> const attributes = node.attributes();
    for (pugi::xml_attribute const attribute : element.attributes())
        attributes.append(XmlAttribute(xml_from_utf8(attribute.name()), xml_from_utf8(attribute.value()))).unwrap();
    append_child_elements(node, element, source);
    return node;
}

/// A reader takes everything beyond ASCII for a part of the name.
bool belongs_to_name(char16_t unit) noexcept {
    return unit > 0x7F || std::isalnum(unit) || std::u16string_view(u"_:-.").find(unit) != std::u16string_view::npos;
}

/// Nobody could read the text with any other name, or would even take a part of that for markup.
bool reads_as_name(std::u16string_view name) noexcept {
    return std::ranges::all_of(name, belongs_to_name) && name.find_first_of(u"0123456789-.") != 0;
}

/// The name in UTF-8, valid while the text lives.
char const* printable_name(plain_string const& name, xml_content content) {
    if (content == xml_content::checked && !reads_as_name(name->u16()))
        throw Error("Invalid XML name: '{}'."_string.arg(quoted(name.handle())));
    return name->u8_data_null_terminated();
}

/// The text in UTF-8, valid while it lives. pugixml would leave out what follows a zero character.
char const* printable_text(plain_string const& text, xml_content content) {
    if (content == xml_content::checked && text->u8().find('\0') != std::string_view::npos)
        throw Error("XML cannot hold a zero character."_string);
    return text->u8_data_null_terminated();
}

/// pugixml answers false when it runs out of memory.
void require_stored(bool stored) {
    if (!stored) throw std::bad_alloc();
}

/// The first children, or all if there are no more than `limit`.
value_vector xml_children(XmlNode const& node, size_t limit) {
    auto const children = raw_list_value(node.children());
    return children ? children->copy_and_load_items(limit) : value_vector();
}

void xml_to_pugi_node(pugi::xml_node parent, XmlNode const& node, xml_content content, size_t& elements_left) {
    if (elements_left == 0) return;
    --elements_left;
    recursion_guard const guard(recursive_operation::rendering, node.get());
    if (guard.refused()) throw error_recursion();

    pugi::xml_node element = parent.append_child(pugi::node_element);
    require_stored(element.set_name(printable_name(plain_string(node.name()), content)));
    for (Any const& item : node.attributes().copyItems()) {
        XmlAttribute const attribute = item.as<XmlAttribute>().unwrap();
        pugi::xml_attribute written = element.append_attribute("");
        require_stored(written.set_name(printable_name(plain_string(attribute.name()), content)));
        require_stored(written.set_value(printable_text(plain_string(attribute.value()), content)));
    }
    String const stored = node.text();
    if (plain_string const text(stored); !text->is_empty())
        require_stored(element.text().set(printable_text(text, content)));
    for (Any const& child : xml_children(node, elements_left))
        xml_to_pugi_node(element, child.as<XmlNode>().unwrap(), content, elements_left);
}

/// Unordered when it takes what follows the pieces, or how a character is escaped, to tell.
std::partial_ordering compare_printed(String const& a, String const& b) {
    constexpr auto is_escaped = [](char unit) {
        return static_cast<unsigned char>(unit) < ' ' || std::string_view("&<>\"").find(unit) != std::string_view::npos;
    };
    plain_string const our_text(a), their_text(b);
    std::string_view const left = our_text->u8_data_null_terminated(), right = their_text->u8_data_null_terminated();
    auto const [ours, theirs] = std::ranges::mismatch(left, right);
    if (ours == left.end() && theirs == right.end()) return std::partial_ordering::equivalent;
    if (ours == left.end() || theirs == right.end() || is_escaped(*ours) || is_escaped(*theirs))
        return std::partial_ordering::unordered;
    return static_cast<unsigned char>(*ours) <=> static_cast<unsigned char>(*theirs);
}

/// pugixml's sink, which it does not expect to throw.
class memory_writer final : public pugi::xml_writer {
public:
    void write(void const* data, size_t size) noexcept override {
        try {
            bytes_.append(static_cast<char const*>(data), size);
        } catch (std::bad_alloc const&) {
            complete_ = false;
        }
    }

    String text() const {
        require_stored(complete_);
        return bytes_;
    }

private:
    std::string bytes_;
    bool complete_ = true;
};

}  // namespace

Result<XmlDocument> xml_parse(String const& text) {
    plain_string const plain(text);
    std::string_view const bytes = plain->u8();
    pugi::xml_document tree;
    pugi::xml_parse_result const outcome =
        tree.load_buffer(bytes.data(), bytes.size(), pugi::parse_default | pugi::parse_ws_pcdata, pugi::encoding_utf8);
    if (outcome.status == pugi::status_out_of_memory) throw std::bad_alloc();
    if (!outcome) return Error(outcome.description());

    XmlDocument document;
    append_child_elements(document, tree, bytes);
    return document;
}

String xml_print(XmlNode const& node, xml_content content, size_t max_elements) {
    pugi::xml_document tree;
    value_vector const elements = XmlDocument::cast(node) ? xml_children(node, max_elements) : value_vector{node};
    for (Any const& element : elements) xml_to_pugi_node(tree, element.as<XmlNode>().unwrap(), content, max_elements);

    memory_writer writer;
    tree.print(writer, "", pugi::format_raw | pugi::format_no_declaration, pugi::encoding_utf8);
    return writer.text();
}

std::partial_ordering compare_xml_openings(XmlNode const& a, XmlNode const& b) {
    if (XmlDocument::cast(a) || XmlDocument::cast(b)) return std::partial_ordering::unordered;
    if (auto const order = compare_printed(a.name(), b.name()); order != 0) return order;

    std::vector<Any> const ours = a.attributes().copyItems(), theirs = b.attributes().copyItems();
    for (size_t i = 0; i < std::min(ours.size(), theirs.size()); ++i) {
        XmlAttribute const left = XmlAttribute::cast(ours[i]), right = XmlAttribute::cast(theirs[i]);
        if (!left || !right) return std::partial_ordering::unordered;
        if (auto const order = compare_printed(left.name(), right.name()); order != 0) return order;
        if (auto const order = compare_printed(left.value(), right.value()); order != 0) return order;
    }
    if (ours.size() != theirs.size()) return std::partial_ordering::unordered;
    return compare_printed(a.text(), b.text());
}

}  // namespace quor::internal
