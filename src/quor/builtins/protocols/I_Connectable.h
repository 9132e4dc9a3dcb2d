#pragma once

#include "quor/builtins/scalars/Boolean.h"

namespace quor {

/// An object that can be connected and disconnected.
class I_Connectable : public internal::handle<I_Connectable, Any> {
public:
    using handle::handle;

    Result<Boolean> connect() const;
    Result<Boolean> disconnect() const;
    /// A state that cannot be read counts as not connected.
    bool isConnected() const;

    static inline constinit meta_method<Boolean> const $connect{"connect"};
    static inline constinit meta_method<Boolean> const $disconnect{"disconnect"};
    static inline constinit meta_property<Boolean> const $$isConnected{"isConnected"};

    static constexpr internal::cast_rule kCast{.bit = internal::builtin_class::I_Connectable,
                                               .walks_prototypes = false};
    static internal::native_class definition;
};

}  // namespace quor
