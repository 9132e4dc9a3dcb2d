#include "quor/builtins/signals/Signal.h"

#include <algorithm>

#include "quor/builtins/collections/List.h"
#include "quor/core/class/Class.h"
#include "quor/core/error/Error.h"
#include "quor/core/signature/Signature.h"
#include "quor/core/support/recursion_guard.h"

namespace quor {

using namespace internal;

namespace {

Result<Signal::slot_list> slots_of(Signal const& signal) noexcept {
    return catching([&] { return Result<Signal::slot_list>::from(signal.fieldValue(Signal::$_slots)).evaluate(); });
}

/// One emission on this thread. When one nests too deeply, all that enclose it are cut short as well: they ignore the
/// Errors of their slots, so a signal connected to itself twice would otherwise run for ever.
class emission {
public:
    emission() noexcept : is_cut_short_(guard_.refused() || (outer_ && outer_->is_cut_short_)) { innermost_ = this; }
    emission(emission const&) = delete;
    ~emission() {
        if (outer_) outer_->is_cut_short_ |= is_cut_short_;
        innermost_ = outer_;
    }

    bool is_cut_short() const noexcept { return is_cut_short_; }

    /// A small stack may run out inside the slot, before the next emission can notice it.
    void call(I_Callable_Generic const& slot, argument_span arguments) {
        size_t const refusals = stack_refusal_count();
        (void)slot.callWith(arguments);
        is_cut_short_ |= outer_ && stack_refusal_count() != refusals;
    }

private:
    static inline constinit thread_local emission* innermost_ = nullptr;

    recursion_guard const guard_{recursive_operation::emission};
    emission* const outer_ = innermost_;
    bool is_cut_short_;
};

argument_span arguments_for(I_Callable_Generic const& slot, argument_span emitted) {
    int32_t const count = slot.parameterCount();
    if (count < 0 || slot.hasVariadicParameters()) return emitted;
    return emitted.first(std::min<size_t>(count, emitted.size()));
}

}  // namespace

Signal::Signal() : handle(unchecked, getClass()().unwrap()) {}

Signal::Signal(Signature const& signature) : handle(unchecked, getClass()(signature).unwrap()) {}

Option<Signature> Signal::slotSignature() const { return fieldValue($_signature).as<Signature>(); }

Result<None> Signal::connect(I_Callable<None> const& slot) const {
    if (Option<Signature> const signature = slotSignature(); signature && !signature.unwrap().matches(slot))
        return Error("The slot doesn't match to the signal's signature.");
    Result<slot_list> const slots = slots_of(*this);
    if (slots.isError()) return slots.error();
    return slots.unwrap().append(slot);
}

bool Signal::disconnect(I_Callable<None> const& slot) const noexcept {
    return catching([&]() -> Any { return slots_of(*this).unwrap().removeOne(slot).evaluate(); }).isTrue();
}

void Signal::disconnectAll() const noexcept {
    catching([&]() -> Any { return slots_of(*this).unwrap().clear(); });
}

Result<None> Signal::swap(Signal const& other) const {
    slot_list const own = slots_of(*this).unwrap();
    return own.swapChecked(slots_of(other).unwrap());
}

Signal::slot_list Signal::connectedSlots() const { return as_handle<slot_list>(slots_of(*this).unwrapOr().sliced(0)); }

Result<None> internal::emit_signal(Signal const& signal, I_Iterable<Any> const& arguments) {
    Result<List_Generic> const collected = arguments.collect().evaluate();
    if (collected.isError()) return collected.error();
    Result<Signal::slot_list> const slots = slots_of(signal);
    if (slots.isError()) return slots.error();

    std::vector<Any> const emitted = collected.unwrap().copyItems();
    emission current;
    for (Any const& item : slots.unwrap().copyItems()) {
        if (current.is_cut_short()) break;
        if (auto const slot = I_Callable_Generic::cast(item)) current.call(slot, arguments_for(slot, emitted));
    }
    if (current.is_cut_short()) return error_recursion();
    return {};
}

}  // namespace quor
