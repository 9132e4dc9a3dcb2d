# Only modules that are built into Python: a script's own file could take the place of any other.
import _ast, _functools, builtins, itertools, sys

# The parameter that holds `keep`. No variable of a script can have this name.
KEEP = ".keep"

START = {"lineno": 1, "col_offset": 0}

# Stand in for the default of a parameter that has none.
REQUIRED, VARIADIC = object(), object()

def main():
    """Looked up each time: if this module held `__main__`, the script's objects would not be finalized at exit."""
    return sys.modules["__main__"]

Function, Method, Code = type(main), type(main.__get__(main)), type(main.__code__)
CO_VARARGS = 4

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
    """Returns `read(function)`, or `otherwise` if that fails, as reading any attribute of a callable may."""
    try:
        return read(function)
    except (MemoryError, RecursionError):
        raise
    except Exception:
        return otherwise

def without_first(parameters):
    return parameters if parameters[:1] and parameters[0][1] is VARIADIC else parameters[1:]

def parameters_in(text, function):
    """Reads the `__text_signature__` of a native function or class."""
    # A default may be the name of a constant in the function's module.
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
    members = vars(function) if kind is Function else dir(function)
    if "__signature__" in members and function.__signature__ is not None:
        return [(p.name, VARIADIC if p.kind == p.VAR_POSITIONAL else REQUIRED if p.default is p.empty else p.default)
                for p in function.__signature__.parameters.values() if p.kind < p.KEYWORD_ONLY]
    if "__wrapped__" in members:
        return positional_parameters(function.__wrapped__)
    if isinstance(function, type) and kind.__call__ is type.__call__:
        return parameters_of_class(function)
    if kind is Function or "__code__" in members:
        code, defaults = function.__code__, function.__defaults__ or ()
        names, count = code.co_varnames, code.co_argcount
        parameters = [*zip(names, [REQUIRED] * (count - len(defaults)) + [*defaults])]
        if code.co_flags & CO_VARARGS:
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
    """A list of pairs of a name and a default."""
    return told_by(function, parameters_of, [("args", VARIADIC)])

def crosses_unchanged(value):
    if type(value) is int:
        return -2**63 <= value < 2**64
    if type(value) is str:
        return not any("\ud800" <= character <= "\udfff" for character in value)
    return value is None or type(value) in (bool, float, bytes)

def optional_parameters(function):
    """Maps the position of the first parameter that has a default, and of all after it, to their defaults."""
    defaults = enumerate(default for _, default in positional_parameters(function))
    return dict(itertools.dropwhile(lambda item: item[1] is REQUIRED or item[1] is VARIADIC, defaults))

def describe(function, undefined):
    name = told_by(function, lambda it: it.__name__, None)
    names = [f"{name}...: Any" if default is VARIADIC else name for name, default in positional_parameters(function)]
    return (name if type(name) is str and name.isidentifier() else "",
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
