#pragma once

#include "quor/builtins/scalars/Boolean.h"
#include "quor/builtins/scalars/None.h"
#include "quor/core/callable/I_Callable.h"

namespace quor {

/// A callable that passes each call on to the callables connected to it, its slots.
/// The operations call the object's methods by name, so they reach any class that implements the interface.
class I_Signal : public internal::handle<I_Signal, I_Callable<None>> {
public:
    using handle::handle;

    Result<None> connect(I_Callable<None> const& slot) const;

    /// Whether the slot was connected. A failure counts as false.
    bool disconnect(I_Callable<None> const& slot) const;
    void disconnectAll() const;

    static inline constinit meta_method<None> const $connect{"connect"};
    static inline constinit meta_method<Boolean> const $disconnect{"disconnect"};
    static inline constinit meta_method<None> const $disconnectAll{"disconnectAll"};
    static inline constinit meta_method<None> const $emit{"emit"};

    static internal::native_class definition;
};

}  // namespace quor
