#include "hosts/python/function.h"

#include <map>

#include "hosts/python/conversion.h"
#include "hosts/python/evaluation.h"
#include "hosts/script/class_definition.h"

namespace kestrimor::python {
namespace {

constexpr char kFunctionField[] = "_function";
constexpr char kNameField[] = "_name";
constexpr char kSignatureField[] = "_signature";

Quor_Object* g_function_class = nullptr;

struct Wrapped {
    /// Weak, to the newest callable.
    Ref callable;
    /// More than one while an older callable's release waits for the interpreter's lock.
    int boxes = 0;
};

std::map<PyObject*, Wrapped>& callables() {
    static auto& callables =
        *new std::map<PyObject*, Wrapped>;  // Never destroyed: the interpreter may outlive statics.
    return callables;
}

Ref field_of_self(Quor_Object* arguments, char const* name) {
    return checked(Quor_GetFieldValue(Ref(Quor_Sequence_At(arguments, 0)), name));
}

Quor_Object* call_function(Quor_Object* arguments) {
    return callback_result([&] {
        Ref const box = field_of_self(arguments, kFunctionField);
        Ref const values = tuple_of(Ref(Quor_Sequence_At(arguments, 1)));
        return in_python([&] {
            // Scripts can write fields, so the box is trusted only if its pointer is one of ours.
            auto const known = callables().find(*static_cast<PyObject**>(checked_read(Quor_Boxed_Value, box)));
            if (known == callables().end()) fail("The callable holds no Python function.");
            PyObject* const function = known->first;
            return to_runtime(owned(PyObject_CallObject(function, to_arguments(function, values).get())).get());
        });
    });
}

template <char const* kField>
Quor_Object* get_field(Quor_Object* arguments) {
    return callback_result([&] { return field_of_self(arguments, kField); });
}

constexpr char const* kSignatureProperties[] = {"hasVariadicParameters", "parameterCount", "requiredParameterCount",
                                                "resultType"};

template <int kIndex>
constexpr Member kFromSignature{kSignatureProperties[kIndex], [](Quor_Object* arguments) {
                                    return Quor_GetPropertyValue(Ref(get_field<kSignatureField>(arguments)),
                                                                 kSignatureProperties[kIndex]);
                                }};

constexpr Member kMethods[] = {{"call", call_function}};
constexpr Member kProperties[] = {
    kFromSignature<0>,
    kFromSignature<1>,
    kFromSignature<2>,
    kFromSignature<3>,
    {"signature", get_field<kSignatureField>},
};
constexpr Member kNameProperties[] = {{"name", get_field<kNameField>}};

void release_function(void* address) {
    Entry const entry;
    if (!entry) return;
    auto* const function = *static_cast<PyObject**>(address);
    if (--callables().at(function).boxes == 0) callables().erase(function);
    Py_DECREF(function);
}

/// None unless the runtime still keeps a callable over the function.
Ref known_callable(PyObject* function) {
    auto const known = callables().find(function);
    return known == callables().end() ? Ref() : Ref(Quor_WeakRef_Resolve(known->second.callable));
}

/// A callable that has the function's name and signature, and no function yet.
Ref blank_callable(PyObject* function) {
    Description const description = describe(function);
    return unlocked([&] {
        Ref const signature = call("quor.Signature.fromString", {description.signature_text});
        set_field(signature, "_defs", description.defaults);  // A text can spell only a few values.

        Ref callable = call(g_function_class);
        set_field(callable, kNameField, description.name);
        set_field(callable, kSignatureField, signature);
        set_property(callable, "isIndependent", description.is_independent);
        return callable;
    });
}

}  // namespace

void define_function_class() {
    Base const callable{
        .cls = call("quor.I_Callable", {global("Untyped")}), .methods = kMethods, .properties = kProperties};
    Base const named{.cls = Ref::share(find("quor.I_HasName")), .properties = kNameProperties};
    g_function_class = define_class({.name = "PythonFunction",
                                     .bases = {callable, named},
                                     .fields = {kFunctionField, kNameField, kSignatureField}})
                           .release();
}

Ref to_callable(PyObject* function) {
    if (Ref known = known_callable(function)) return known;
    Ref callable = blank_callable(function);
    if (Ref known = known_callable(function)) return known;  // Another thread made one meanwhile.

    Wrapped& wrapped = callables()[function];
    Ref const box = made(Quor_Boxed_New(function, release_function));
    Py_INCREF(function);
    ++wrapped.boxes;

    set_field(callable, kFunctionField, box);
    wrapped.callable = made(Quor_WeakRef_New(callable));
    return callable;
}

}  // namespace kestrimor::python
