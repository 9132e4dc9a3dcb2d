#pragma once

#include "quor/documents/xml/XmlNode.h"

namespace quor {

/// A node whose children are the top-level elements of an XML text. Nothing else of it is printed.
class XmlDocument : public internal::handle<XmlDocument, XmlNode> {
public:
    using handle::handle;

    XmlDocument();

    /// Keeps the elements, their attributes and the first text of each. Too deep a nesting is an Error.
    static Result<XmlDocument> fromString(String const& text) noexcept;

    /// A document itself, or what `fromString` gives for a String; else None.
    static Result<Option<XmlDocument>> tryFrom(Any const& value) noexcept;

    /// The first top-level element.
    Option<XmlNode> root() const;

    static internal::native_class definition;
};

}  // namespace quor
