#include "hosts/python/evaluation.h"

#include <algorithm>
#include <unordered_map>

#include "hosts/python/conversion.h"
#include "hosts/python/cpython_internals.h"
#include "hosts/python/evaluation.py.h"
#include "hosts/python/exceptions.h"
#include "hosts/python/proxy.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/core/support/immortal.h"
#include "quor/languages/python/PythonLanguage.h"

namespace kestrimor::python {
namespace {

/// The module of that source.
PyObject* g_evaluator = nullptr;

template <class... Arguments>
Object call_evaluator(char const* function, char const* format, Arguments... arguments) {
    return owned(PyObject_CallMethod(g_evaluator, function, format, arguments...));
}

enum class Source : bool { statements, expression };

/// A sandbox is a fresh namespace and no more: it keeps no script from doing harm.
enum class Namespace : bool { main, sandbox };

/// The variables that have a value in the runtime, which a module, a huge number or a list inside itself has not.
Pairs convertible_variables(PyObject* variables) {
    Pairs pairs;
    PyObject *name, *value;
    for (Py_ssize_t position = 0; PyDict_Next(variables, &position, &name, &value);) {
        auto const key = value_if_any(name), content = value_if_any(value);
        if (key && content) pairs.emplace_back(*key, *content);
    }
    return pairs;
}

template <Source kSource, Namespace kNamespace>
Any evaluate(String const& code, Option<EvaluationScope> const& scope) {
    script::Variables const given(scope);
    Pairs variables;
    Any result = in_python([&] {
        Object const left = owned(PyDict_New());
        Object const value = call_evaluator("evaluate", "OiiOOO", to_python(code).get(), kSource == Source::expression,
                                            kNamespace == Namespace::sandbox, to_dict(given.globals).get(),
                                            to_dict(given.locals).get(), left.get());
        if (given.wants_locals()) variables = convertible_variables(left.get());
        return to_runtime(value.get());
    });
    given.store_locals(variables);
    return result;
}

Any resolve(String const& path) {
    return in_python([&] { return to_runtime(call_evaluator("resolve", "(O)", to_python(path).get()).get()); });
}

/// What describes the functions of a code object, by its address and for as long as it lives.
internal::immortal<std::unordered_map<void*, Description>> g_descriptions;

/// The code that alone describes the function; null if it has defaults, another name or attributes.
PyObject* describing_code(PyObject* function) noexcept {
    if (!PyFunction_Check(function)) return nullptr;
    auto const* const parts = reinterpret_cast<PyFunctionObject*>(function);
    bool const has_attributes = parts->func_dict && PyDict_GET_SIZE(parts->func_dict) > 0;
    if (parts->func_defaults || has_attributes) return nullptr;
    return parts->func_name == reinterpret_cast<PyCodeObject*>(parts->func_code)->co_name ? parts->func_code : nullptr;
}

Description new_description(PyObject* function) {
    Object const undefined = to_python(Undefined());
    Object const parts = call_evaluator("describe", "OO", function, undefined.get());
    internal::value_vector const values = to_values(parts.get());
    std::vector<Any> const defaults = List_Generic::cast(values[2]).copyItems();
    return unlocked([&] {
        Signature const signature = Signature::fromString(String::cast(values[1])).unwrap();
        return Description{String::cast(values[0]), signature.withDefaults(defaults), defaults, values[3].isTrue()};
    });
}

}  // namespace

void load_evaluator() {
    Object const code = owned(Py_CompileString(evaluation_py, kEvaluatorFile, Py_file_input));
    g_evaluator = owned(PyImport_ExecCodeModule("_quor_evaluator", code.get())).release();
    internals::create_code_watcher([](void* code) { g_descriptions->erase(code); });
}

Description describe(PyObject* function) {
    Object const code(Py_XNewRef(describing_code(function)));
    if (!code) return new_description(function);

    auto const known = g_descriptions->find(code.get());
    if (known != g_descriptions->end()) return known->second;

    Description const description = new_description(function);
    // This erases the description that another thread may have stored meanwhile, so ours is stored after it.
    internals::watch_code(code.get());
    g_descriptions->emplace(code.get(), description);
    return description;
}

Object to_arguments(PyObject* function, internal::argument_span values) {
    Object arguments = to_tuple(values);
    auto const stands_in = [](Any const& value) { return value.is(internal::object_kind::undefined); };
    if (std::ranges::none_of(values, stands_in)) return arguments;

    Object const positions = owned(PyList_New(0));
    for (size_t i = 0; i < values.size(); ++i)
        if (stands_in(values[i])) check(PyList_Append(positions.get(), owned(PyLong_FromSize_t(i)).get()));
    return call_evaluator("with_own_defaults", "OOO", function, arguments.get(), positions.get());
}

void define_python_language() {
    internal::class_builder language(String("EmbeddedPython"));
    language.extends<PythonLanguage>();
    script::define_evaluation<PythonLanguage, evaluate<Source::statements, Namespace::main>>(language, "evaluate");
    script::define_evaluation<PythonLanguage, evaluate<Source::expression, Namespace::main>>(language,
                                                                                             "evaluateExpression");
    script::define_evaluation<PythonLanguage, evaluate<Source::statements, Namespace::sandbox>>(language,
                                                                                                "evaluateInSandbox");
    script::define_evaluation<PythonLanguage, evaluate<Source::expression, Namespace::sandbox>>(
        language, "evaluateExpressionInSandbox");
    language.method<resolve>("resolve").independent().overrides<PythonLanguage>();
    language.property<is_running>("canEvaluate").overrides<PythonLanguage>();
    language.unwrap();
}

}  // namespace kestrimor::python
