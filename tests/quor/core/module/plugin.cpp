// A plug-in of the runtime, which `plugin_test` unloads.

#include "quor/builtins/collections/List.h"
#include "quor/builtins/enums/builders/enum_builder.h"
#include "quor/builtins/enums/builders/string_enum_builder.h"
#include "quor/builtins/protocols/collections/I_Tuple.h"
#include "quor/capi/quor.h"
#include "quor/core/boxed/Boxed.h"
#include "quor/core/class/Field.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/class/definition/defclass.h"
#include "quor/core/module/module_builder.h"
#include "quor/core/module/modules.h"

using namespace quor;

namespace {

struct Local {};

int64_t seven() { return 7; }

Module module() { return get_module("plugged_in").unwrap(); }

}  // namespace

extern "C" {

void register_nothing() {}

void register_function() {
    internal::module_builder m;
    m.function<&seven>("seven");
    m.add_to("plugged_in");
}

void register_class() {
    internal::class_builder c("PluggedIn");
    c.parent_module("plugged_in").property<&seven>("seven");
    c.unwrap();
}

void add_callable() {
    module().addCallable("added", closure([n = 7] { return n; })).unwrap();
}
void add_bound_callable() {
    module().addCallable("bound", closure([](int n) { return n; }).bindArguments(7)).unwrap();
}

void add_hook() {
    internal::defclass_impl(List<Any>{"Hooked", List<Any>{26, closure([](Any const&) {})}}).unwrap();
}
void add_field_initializer() {
    Field const field;
    field.setInitializer(closure([n = 7] { return n; }));
    List<Any> const fields{10, I_Tuple_Generic::createInstance({"seven", field})};
    internal::defclass_impl(List<Any>{"Initialized", fields}).unwrap();
}

void add_property() {
    internal::register_property("plugged_in", "seven",
                                internal::property_builder("seven").getter(closure<&seven>()).build());
}

void add_callable_in_c() {
    Quor_Object* const function = Quor_Invokable_New([](Quor_Object*) { return Quor_Integer_New(7); });
    module()
        .addCallable("in_c", I_Callable_Generic::cast(Any::adopt(reinterpret_cast<internal::object_value*>(function))))
        .unwrap();
}

void use_boxed_type() { Boxed<Local>::getClass(); }
void make_enumeration() { internal::enum_builder("Colour"_string, {{"Red"_string}}).unwrap(); }
void make_string_enumeration() { internal::string_enum_builder("Tone"_string, {"Low"_string}).unwrap(); }
}
