#pragma once

#include "quor/builtins/collections/List.h"
#include "quor/builtins/protocols/I_HasName.h"
#include "quor/documents/xml/XmlAttribute.h"

namespace quor {

/// An XML element, and the sequence of its child elements. Nodes compare by their text.
///
/// A node does not know its parents, and may have several. Names need not be unique: a lookup takes the first.
class XmlNode : public internal::handle<XmlNode, I_MutableSequence<XmlNode>, I_RuntimeOnly, I_HasName> {
public:
    using handle::handle;

    explicit XmlNode(String const& name, String const& value = {}, String const& text = {});

    // The node's own lists: a change of one is a change of the node.
    List<XmlNode> children() const;
    List<XmlAttribute> attributes() const;

    String name() const;
    /// Always empty: XML has no place for a value beside the text, so that a node refuses one.
    String value() const;
    String text() const;
    Result<None> setName(String const& name) const;
    Result<None> setValue(String const& value) const;
    Result<None> setText(String const& text) const;

    /// Whether it has a name.
    bool isValid() const;

    // These two give the new item, and throw the Error of a frozen list. An attribute that is there is given as it is,
    // since readers would see only the first of two.
    XmlAttribute appendAttribute(String const& name) const;
    XmlNode appendChild(String const& name) const;

    Option<XmlAttribute> attribute(String const& name) const;
    Option<XmlNode> child(String const& name) const;

    // Each removes that item or, if it isn't there, the first one of equal text.
    Result<None> removeAttribute(XmlAttribute const& attribute) const;
    Result<None> removeChild(XmlNode const& child) const;

    // For these two it is an Error when no item has the name.
    Result<None> removeAttribute(String const& name) const;
    Result<None> removeChild(String const& name) const;

    /// The element, its text before its children; for a document, its top-level elements. Throws for a name that
    /// would be read as markup, and for a tree that contains itself or is nested too deeply.
    String toString() const;

    static inline constinit meta_field_fixed<List<XmlNode>, 0> const $_children{"_children"};
    static inline constinit meta_field_fixed<List<XmlAttribute>, 1> const $_attributes{"_attributes"};
    static inline constinit meta_field_fixed<String, 2> const $_name{"_name"};
    static inline constinit meta_field_fixed<String, 3> const $_value{"_value"};
    static inline constinit meta_field_fixed<String, 4> const $_text{"_text"};

    static internal::native_class definition;
};

namespace internal {

/// Gives the node new, empty lists and the three texts. A frozen node stays as it is.
void reset_xml_node(XmlNode const& node, String const& name, String const& value, String const& text);

}  // namespace internal
}  // namespace quor
