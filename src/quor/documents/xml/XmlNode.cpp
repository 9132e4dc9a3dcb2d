#include "quor/documents/xml/XmlNode.h"

#include <optional>

#include "quor/builtins/members/fields.h"
#include "quor/core/class/Class.h"
#include "quor/documents/xml/xml_text.h"

namespace quor {

using namespace internal;

namespace {

template <class Item>
struct located {
    int64_t index;
    Item item;
};

template <class Item>
std::optional<located<Item>> find_named(List<Item> const& items, String const& name) {
    for (int64_t index = 0, count = items.length(); index < count; ++index)
        if (Item item = items.at(index).unwrapOr(); item && item.name() == name) return {{index, std::move(item)}};
    return std::nullopt;
}

template <class Item>
Option<Item> item_named(List<Item> const& items, String const& name) {
    auto const found = find_named(items, name);
    return found ? Option<Item>(found->item) : Option<Item>();
}

template <class Item>
Result<None> remove_named(List<Item> const& items, String const& name) {
    auto const found = find_named(items, name);
    if (!found) return Error("XML item not found."_string);
    return items.removeAt(found->index);
}

Result<None> remove_equal(List_Generic const& items, Any const& item) {
    Result<Boolean> const removed = items.removeOne(item);
    return removed.isError() ? Result<None>(removed.error()) : Result<None>();
}

Error refusal_of_value() { return Error("An XML element has no value to write: set its 'text'."_string); }

template <class Item>
Item appended(List<Item> const& items, Item item) {
    items.append(item).unwrap();
    return item;
}

}  // namespace

XmlNode::XmlNode(String const& name, String const& value, String const& text)
    : handle(unchecked, getClass()(name, value, text).unwrap()) {}

List<XmlNode> XmlNode::children() const {
    List<XmlNode> list = $_children.load(*this);
    return list ? list : List<XmlNode>();
}

List<XmlAttribute> XmlNode::attributes() const {
    List<XmlAttribute> list = $_attributes.load(*this);
    return list ? list : List<XmlAttribute>();
}

String XmlNode::name() const { return $_name.raw(*this).asOr<String>(); }

String XmlNode::value() const { return $_value.raw(*this).asOr<String>(); }

String XmlNode::text() const { return $_text.raw(*this).asOr<String>(); }

Result<None> XmlNode::setName(String const& name) const {
    return set_field_value_by_index_impl(*this, $_name.index(), name);
}

Result<None> XmlNode::setValue(String const& value) const {
    if (!value.isEmpty()) return refusal_of_value();
    return set_field_value_by_index_impl(*this, $_value.index(), value);
}

Result<None> XmlNode::setText(String const& text) const {
    return set_field_value_by_index_impl(*this, $_text.index(), text);
}

bool XmlNode::isValid() const { return !name().isEmpty(); }

XmlAttribute XmlNode::appendAttribute(String const& name) const {
    if (auto const present = attribute(name); present && !name.isEmpty()) return present.unwrap();
    return appended(attributes(), XmlAttribute(name, String()));
}

XmlNode XmlNode::appendChild(String const& name) const { return appended(children(), XmlNode(name)); }

Option<XmlAttribute> XmlNode::attribute(String const& name) const { return item_named(attributes(), name); }

Option<XmlNode> XmlNode::child(String const& name) const { return item_named(children(), name); }

Result<None> XmlNode::removeAttribute(XmlAttribute const& attribute) const {
    return remove_equal(attributes(), attribute);
}

Result<None> XmlNode::removeChild(XmlNode const& child) const { return remove_equal(children(), child); }

Result<None> XmlNode::removeAttribute(String const& name) const { return remove_named(attributes(), name); }

Result<None> XmlNode::removeChild(String const& name) const { return remove_named(children(), name); }

String XmlNode::toString() const { return xml_print(*this, xml_content::checked); }

void internal::reset_xml_node(XmlNode const& node, String const& name, String const& value, String const& text) {
    if (!value.isEmpty()) throw refusal_of_value();
    auto const assign = [&](fixed_field_key const& field, Any const& content) {
        static_cast<void>(set_field_value_by_index_impl(node, field.index(), content));
    };
    assign(XmlNode::$_children, List<XmlNode>());
    assign(XmlNode::$_attributes, List<XmlAttribute>());
    assign(XmlNode::$_name, name);
    assign(XmlNode::$_value, value);
    assign(XmlNode::$_text, text);
}

}  // namespace quor
