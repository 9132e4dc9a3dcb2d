#include "quor/builtins/collections/List.h"
#include "quor/builtins/signals/Signal.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/module/module_builder.h"
#include "quor/core/signature/Signature.h"

namespace quor {

using namespace internal;

namespace {

struct Signal_Impl {
    static Result<None> init(Signal const& self, Union<Signature, String, None> const& given) {
        if (given.is(object_kind::none)) return {};
        String const text = String::cast(given);
        Any const signature = text ? Any(Signature::fromString(text)) : Any(given);
        if (is_error_result(signature)) return as_handle<Error>(signature);
        self.setFieldValue(Signal::$_signature, signature);
        return {};
    }

    /// Made natively, so that its element type is the `I_Callable<None>` that accepts every callable.
    static Signal::slot_list no_slots() { return {}; }

    static Result<None> connect(Signal const& self, I_Callable<None> const& slot) { return self.connect(slot); }

    /// What the signal's signature answers; 0 or false when it has none.
    template <class Answer, auto Query>
    static Answer ask_signature(Signal const& self) {
        auto const signature = as_handle<Signature>(self.slotSignature());
        return Answer(signature ? (signature.*Query)() : decltype((signature.*Query)())());
    }

    static Signature signature(Signal const& self) {
        if (Option<Signature> const own = self.slotSignature()) return own.unwrap();
        static constinit once<Signature> any_arguments;
        return any_arguments.get("Signal",
                                 [] { return Signature::fromString("( self: @Self, args...: Any )").unwrap(); });
    }
};

template <class Builder>
void add_connection_examples(Builder& declaration) {
    declaration
        .example_cpp(
            "const Signal s;\n"
            "s.connect( []{ print( \"Hello!\"_string ); } );\n"
            "s();")
        .example_js(
            "const s = quor.Signal()\n"
            "s.connect(() => quor.print('Hello!'))\n"
            "s()")
        .example_py(
            "s = quor.Signal()\n"
            "s.connect(lambda : quor.print('Hello!'))\n"
            "s()");
}

void declare_methods(class_builder& c) {
    c.method<&emit_signal>(I_Callable_Generic::$call).overrides<I_Signal>();

    add_connection_examples(c.method<&Signal_Impl::connect>(I_Signal::$connect).overrides<I_Signal>());
    c.method<&Signal::disconnect>(I_Signal::$disconnect)
        .overrides<I_Signal>()
        .example_cpp(
            "const Signal s;\n"
            "const I_Callable slot = []{ print( \"Hello!\"_string ); };\n"
            "s.connect( slot );\n"
            "s.disconnect( slot );\n"
            "s();")
        .example_js(
            "const s = quor.Signal()\n"
            "slot = () => quor.print('Hello!')\n"
            "s.connect( slot )\n"
            "s.disconnect( slot )\n"
            "s()")
        .example_py(
            "s = quor.Signal()\n"
            "slot = lambda : quor.print('Hello!')\n"
            "s.connect( slot )\n"
            "s.disconnect( slot )\n"
            "s()");
    c.method<&Signal::disconnectAll>(I_Signal::$disconnectAll)
        .overrides<I_Signal>()
        .example_cpp(
            "const Signal s;\n"
            "s.connect( []{ print( \"Hello!\"_string ); } );\n"
            "s.disconnectAll();\n"
            "s();")
        .example_js(
            "const s = quor.Signal()\n"
            "s.connect( () => quor.print('Hello!') )\n"
            "s.disconnectAll()\n"
            "s()")
        .example_py(
            "s = quor.Signal()\n"
            "s.connect( lambda : quor.print('Hello!') )\n"
            "s.disconnectAll()\n"
            "s()");

    c.method<&Signal_Impl::init>(Any::$__init__, "self, signature")
        .defaults(None())
        .example_cpp("const Signal s;")
        .example_js("const s = quor.Signal( '(n: Integer)' )")
        .example_py("s = quor.Signal( '(n: Integer)' )");
    c.method<&Signal::swap>("swap", "self, other").doc("Swaps slots between signals..");
}

void declare_properties(class_builder& c) {
    c.property<&Signal_Impl::ask_signature<Integer, &Signature::parameterCount>>(Signal::$$parameterCount)
        .overrides<I_Signal>();
    c.property<&Signal_Impl::ask_signature<Boolean, &Signature::hasVariadicParameters>>(Signal::$$hasVariadicParameters)
        .overrides<I_Signal>();
    c.property<&Signal_Impl::ask_signature<Integer, &Signature::requiredParameterCount>>(
         Signal::$$requiredParameterCount)
        .overrides<I_Signal>();
    c.property(Signal::$$resultType).constant(None::getType()).overrides<I_Signal>();
    c.property<&Signal_Impl::signature>(Signal::$$signature).overrides<I_Signal>();

    c.property<&Signal::connectedSlots>("connectedSlots")
        .doc("Connected to the signal slots.")
        .example_cpp(
            "const Signal s;\n"
            "const I_Callable slot = []{ print( \"Hello!\"_string ); };\n"
            "s.connect( slot );\n"
            "s.connectedSlots();")
        .example_js(
            "const s = quor.Signal()\n"
            "slot = () => quor.print('Hello!')\n"
            "s.connect( slot )\n"
            "s.connectedSlots")
        .example_py(
            "s = quor.Signal()\n"
            "slot = lambda : quor.print('Hello!')\n"
            "s.connect( slot )\n"
            "return s.connectedSlots");
}

void define_signal(class_builder& c) {
    c.extends<I_Signal>().parent_module("quor").doc("Signal represents callback with multiple targets.");
    add_connection_examples(c);
    declare_methods(c);
    declare_properties(c);

    c.field(Signal::$_signature);
    c.field(Signal::$_slots).initializer(closure<&Signal_Impl::no_slots>());
}

class_registration const registration(Signal::definition);

}  // namespace

constinit native_class Signal::definition{kCast, {.name = "Signal", .define = define_signal}};

}  // namespace quor
