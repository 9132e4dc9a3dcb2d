#include "quor/builtins/protocols/I_Connectable.h"
#include "quor/core/class/builders/class_builder.h"

namespace quor {

using namespace internal;

namespace {

void define_connectable(class_builder& c) {
    c.abstract().doc("Interface for objects that can be connected and disconnected.");
    c.abstract_method(I_Connectable::$connect, "( self: @Self ) -> Boolean")
        .importance(kImportanceSecondary)
        .doc("Connects the object.");
    c.abstract_method(I_Connectable::$disconnect, "( self: @Self ) -> Boolean")
        .importance(kImportanceSecondary)
        .doc("Disconnects the object.");
    c.abstract_property<Boolean>(I_Connectable::$$isConnected)
        .importance(kImportanceSecondary)
        .doc("Connection state.");
}

}  // namespace

constinit native_class I_Connectable::definition{kCast, {.name = "I_Connectable", .define = define_connectable}};

Result<Boolean> I_Connectable::connect() const { return $connect(*this); }

Result<Boolean> I_Connectable::disconnect() const { return $disconnect(*this); }

bool I_Connectable::isConnected() const { return $$isConnected(*this).evaluate().isTrue(); }

}  // namespace quor
