#pragma once

#include "quor/builtins/signals/I_Signal.h"

namespace quor {

/// A callable that calls its slots in the order of their connection, and ignores what they answer.
///
/// Each slot gets as many of the arguments as it has parameters. An emission calls the slots that were connected at
/// its start and holds no lock meanwhile, so a slot may connect, disconnect and emit. Emissions that nest too deeply
/// all end with the Error "Recursion detected!".
class Signal : public internal::handle<Signal, I_Signal> {
public:
    using slot_list = List<I_Callable<None>>;
    using handle::handle;

    /// A signal that takes any callable as a slot.
    Signal();

    /// A signal whose slots must match the signature. The emitted arguments are never checked.
    explicit Signal(Signature const& signature);

    /// A slot that is connected twice is called twice.
    Result<None> connect(I_Callable<None> const& slot) const;

    /// Removes the first slot that is the same as this one.
    bool disconnect(I_Callable<None> const& slot) const noexcept;
    void disconnectAll() const noexcept;

    /// Exchanges the slots; each signal keeps its signature.
    Result<None> swap(Signal const& other) const;

    /// A new list.
    slot_list connectedSlots() const;

    /// The signature that the signal was made with, if any.
    Option<Signature> slotSignature() const;

    static inline constinit meta_field<Option<Signature>> const $_signature{"_signature"};
    static inline constinit meta_field<slot_list> const $_slots{"_slots"};

    static internal::native_class definition;
};

namespace internal {

/// The body of a signal's method `call`.
Result<None> emit_signal(Signal const& signal, I_Iterable<Any> const& arguments);

}  // namespace internal
}  // namespace quor
