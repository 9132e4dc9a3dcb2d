#pragma once

#include "quor/builtins/protocols/I_RuntimeOnly.h"
#include "quor/builtins/scalars/None.h"
#include "quor/core/error/Error.h"

namespace quor {

/// A name and a value on an XML element. Attributes compare by their text.
class XmlAttribute : public internal::handle<XmlAttribute, I_RuntimeOnly> {
public:
    using handle::handle;

    XmlAttribute(String const& name, String const& value);

    String name() const;
    String value() const;
    Result<None> setName(String const& name) const;
    Result<None> setValue(String const& value) const;

    /// Whether it has a name.
    bool isValid() const;

    /// `name="value"`, with nothing escaped.
    String toString() const;

    static inline constinit meta_field_fixed<String, 0> const $_name{"_name"};
    static inline constinit meta_field_fixed<String, 1> const $_value{"_value"};

    static internal::native_class definition;
};

}  // namespace quor
