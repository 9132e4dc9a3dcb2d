#include "hosts/python/evaluation.h"

#include <algorithm>
#include <unordered_map>

#include "hosts/python/conversion.h"
#include "hosts/python/exceptions.h"
#include "hosts/python/proxy.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/core/support/immortal.h"
#include "quor/languages/python/PythonLanguage.h"

namespace kestrimor::python {
namespace {

constexpr char kEvaluator[] = R"python(
# Built-in modules alone: a script may have its own of any other name.
import _ast, _functools, builtins, itertools, sys

# No script can spell this name.
KEEP = ".keep"

START = {"lineno": 1, "col_offset": 0}

# What parameters without a default have in its place.
REQUIRED, VARIADIC = object(), object()

def main():
    """Not imported, as the module must end with the program."""
    return sys.modules["__main__"]

Function, Method, Code = type(main), type(main.__get__(main)), type(main.__code__)
VARARGS = 4  # In the flags of a code object.

NATIVE = type(len), type(str.upper), type(int.__add__), type((1).__add__)

def parse(source, mode="exec"):
    return compile(source, "<script>", mode, _ast.PyCF_ONLY_AST)

def evaluate(source, is_expression, in_sandbox, given_globals, given_locals, left_locals):
    """Runs the source as the body of a function, so that it may end in `return`."""
    if is_expression:
        body = [_ast.Return(parse(source.strip(), "eval").body, **START)]
    else:
        body = parse(source).body or [_ast.Pass(**START)]

    module = parse("def script():\n try: pass\n finally: keep()")
    function = module.body[0]
    function.args.args = [_ast.arg(name, **START) for name in (KEEP, *given_locals)]
    function.body[0].body = body
    function.body[0].finalbody[0].value.func.id = KEEP
    compiled = compile(module, "<script>", "exec")
    code = next(constant for constant in compiled.co_consts if isinstance(constant, Code))

    def keep():
        left_locals.update(sys._getframe(1).f_locals)
        del left_locals[KEEP]

    namespace = {"__builtins__": builtins, "__name__": "sandbox"} if in_sandbox else vars(main())
    if given_globals:
        namespace = namespace | given_globals
    return Function(code, namespace)(keep, *given_locals.values())

def resolve(path):
    first, *rest = path.split(".")
    for namespace in (main(), builtins):
        if hasattr(namespace, first):
            return _functools.reduce(getattr, rest, getattr(namespace, first))
    found = __import__(first)
    for length, name in enumerate(rest, 2):
        if not hasattr(found, name):
            __import__(".".join(path.split(".")[:length]))
        found = getattr(found, name)
    return found

def told_by(function, read, otherwise):
    """Some native functions do not tell, and the attributes of an object may fail."""
    try:
        return read(function)
    except (MemoryError, RecursionError):
        raise
    except Exception:
        return otherwise

def without_first(parameters):
    return parameters if parameters[:1] and parameters[0][1] is VARIADIC else parameters[1:]

def parameters_in(text, function):
    """Those that a native function or class says that it has."""
    # The defaults may name constants.
    names = sys.modules | vars(sys.modules.get(getattr(function, "__module__", None), builtins))
    exec(f"def described{text.replace('$', '')}: pass", names)
    parameters = positional_parameters(names["described"])
    return parameters[1:] if "$" in text and hasattr(function, "__self__") else parameters

def parameters_of_class(cls):
    for maker in cls.__new__, cls.__init__:
        if type(maker) is Function:
            return without_first(positional_parameters(maker))
    if cls.__new__ is object.__new__ and cls.__init__ is object.__init__:
        return []
    texts = (base.__text_signature__ for base in cls.__mro__[:-1])
    return parameters_in(next(filter(None, texts)), cls)

def parameters_of(function):
    kind = type(function)
    if kind is Method:
        return without_first(positional_parameters(function.__func__))
    members = dir(function)
    if "__signature__" in members and function.__signature__ is not None:
        return [(p.name, VARIADIC if p.kind == p.VAR_POSITIONAL else REQUIRED if p.default is p.empty else p.default)
                for p in function.__signature__.parameters.values() if p.kind < p.KEYWORD_ONLY]
    if "__wrapped__" in members:
        return positional_parameters(function.__wrapped__)
    if isinstance(function, type) and kind.__call__ is type.__call__:
        return parameters_of_class(function)
    if "__code__" in members:
        code, defaults = function.__code__, function.__defaults__ or ()
        names, count = code.co_varnames, code.co_argcount
        parameters = [*zip(names, [REQUIRED] * (count - len(defaults)) + [*defaults])]
        if code.co_flags & VARARGS:
            parameters.append((names[count + code.co_kwonlyargcount], VARIADIC))
        return parameters
    if isinstance(function, _functools.partial):
        parameters = positional_parameters(function.func)
        for _ in function.args:
            parameters = without_first(parameters)
        return [*itertools.takewhile(lambda parameter: parameter[0] not in function.keywords, parameters)]
    if isinstance(function, NATIVE):
        return parameters_in(function.__text_signature__, function)
    call = next(vars(base)["__call__"] for base in kind.__mro__ if "__call__" in vars(base))
    return positional_parameters(call.__get__(function, kind) if hasattr(call, "__get__") else call)

def positional_parameters(function):
    """The name of each with its default."""
    return told_by(function, parameters_of, [("args", VARIADIC)])

def crosses_unchanged(value):
    if type(value) is int:
        return -2**63 <= value < 2**64
    if type(value) is str:
        return not any("\ud800" <= character <= "\udfff" for character in value)
    return value is None or type(value) in (bool, float, bytes)

def optional_parameters(function):
    """The defaults by position: that of the first parameter that has one, and of all after it."""
    defaults = enumerate(default for _, default in positional_parameters(function))
    return dict(itertools.dropwhile(lambda item: item[1] is REQUIRED or item[1] is VARIADIC, defaults))

def describe(function, undefined):
    name = told_by(function, lambda it: it.__name__, None)
    names = [f"{name}...: Any" if default is VARIADIC else name for name, default in positional_parameters(function)]
    return (name if type(name) is str and name.isidentifier() else "",
            # A result of type Any would conform to no filter or slot.
            "( %s ) -> Untyped" % ", ".join(names),
            [default if crosses_unchanged(default) else undefined for default in optional_parameters(function).values()],
            names[:1] != ["self"])

def with_own_defaults(function, arguments, undefined_positions):
    arguments = list(arguments)
    for position, default in optional_parameters(function).items():
        if position in undefined_positions and not crosses_unchanged(default):
            if default is not VARIADIC:
                arguments[position] = default
            elif position == len(arguments) - 1:
                arguments.pop()
    return tuple(arguments)
)python";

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
        try {
            pairs.emplace_back(to_runtime(name), to_runtime(value));
        } catch (Raised) {
            if (PyErr_ExceptionMatches(PyExc_MemoryError)) throw;
            PyErr_Clear();
        }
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

/// Where a code object keeps its address, so that Python tells when it goes.
Py_ssize_t g_code_slot = -1;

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
    Object const code = owned(Py_CompileString(kEvaluator, "<evaluator>", Py_file_input));
    g_evaluator = owned(PyImport_ExecCodeModule("_quor_evaluator", code.get())).release();
    g_code_slot = _PyEval_RequestCodeExtraIndex([](void* code) { g_descriptions->erase(code); });
}

Description describe(PyObject* function) {
    Object const code(Py_XNewRef(describing_code(function)));
    if (!code) return new_description(function);

    auto const known = g_descriptions->find(code.get());
    if (known != g_descriptions->end()) return known->second;

    Description const description = new_description(function);
    // First, as it drops what another thread has stored meanwhile.
    check(_PyCode_SetExtra(code.get(), g_code_slot, code.get()));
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
