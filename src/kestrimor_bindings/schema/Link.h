#pragma once

#include "kestrimor_bindings/frame/engine_handle.h"
#include "qmx_engine_interfaces/I_Link.h"
#include "quor/builtins/protocols/I_HasName.h"

namespace quor::kestrimor {

/// A connection between the records of two tables, or of one table with itself.
class Link : public engine_handle<Link, qmx::I_Link, I_HasName, I_RuntimeOnly> {
public:
    using engine_handle::engine_handle;

    qmx::smart_ptr<qmx::I_Link> getLinkPtr() const { return pointer(); }

    static inline constinit engine_field<qmx::I_Link> const $_link{"_link"};
    static constexpr auto const& kField = $_link;
    static internal::native_class definition;
};

}  // namespace quor::kestrimor
