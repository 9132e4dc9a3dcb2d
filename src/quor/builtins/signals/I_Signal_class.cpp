#include "quor/builtins/collections/Ellipsis.h"
#include "quor/builtins/signals/I_Signal.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/module/module_builder.h"

namespace quor {

using namespace internal;

namespace {

struct I_Signal_Impl {
    static void emit(I_Signal const& self, Ellipsis<Any> const& arguments) {
        (void)I_Callable_Generic::$call(self, arguments);
    }
};

void define_signal_interface(class_builder& c) {
    c.extends<I_Callable<None>>().abstract().doc("Base class for signals.");

    c.method<&I_Signal_Impl::emit>(I_Signal::$emit, "( self: @Self, args...: Any )")
        .doc("Emits the signal with the given arguments.");

    c.abstract_method<None>(I_Signal::$connect, "( self: @Self, slot: I_Callable )")
        .doc("Connects the slot to the signal.");
    c.abstract_method<Boolean>(I_Signal::$disconnect, "( self: @Self, slot: I_Callable ) -> Boolean")
        .doc("Disconnects the slot from the signal.");
    c.abstract_method<None>(I_Signal::$disconnectAll, "( self: @Self )").doc("Disconnect all connected slots.");
}

class_registration const registration(I_Signal::definition);

}  // namespace

constinit native_class I_Signal::definition{kCast, {.name = "I_Signal", .define = define_signal_interface}};

Result<None> I_Signal::connect(I_Callable<None> const& slot) const { return $connect(*this, slot); }

bool I_Signal::disconnect(I_Callable<None> const& slot) const { return $disconnect(*this, slot).evaluate().isTrue(); }

void I_Signal::disconnectAll() const { (void)$disconnectAll(*this); }

}  // namespace quor
