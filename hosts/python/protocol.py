# Only modules that Python has loaded by now: a script's own file could take the place of any other.
import _collections_abc, _sitebuiltins, builtins, sys
import quor

Object, Callable = type(quor), type(quor.Class)
Lazy, = Callable.__subclasses__()
Sequence, Map, Set = (next(cls for cls in Object.__subclasses__() if cls.__name__ == name)
                      for name in ("Sequence", "Map", "Set"))

# ---- Types

kind_of, Class, Type = quor.kind_of, quor.Class, quor.Type

def is_type(subject):
    return isinstance(subject, Object) and (kind_of(subject, Class) or kind_of(subject, Type))

def is_instance(cls, value):
    if not is_type(cls):
        raise TypeError("isinstance() arg 2 must be a class or a Type")
    try:
        return cls.matches(value) if kind_of(cls, Type) else kind_of(value, cls)
    except (TypeError, ValueError, OverflowError):
        return False  # The value cannot be converted for the runtime.

def union(left, right):
    """What `left | right` means in an annotation."""
    parts = [quor.type_of(None) if part is None else part for part in (left, right)]
    if all(map(is_type, parts)):
        return quor.Union(*parts)
    import typing
    return typing.Union[left, right]

def uniting(operator, join):
    return lambda self, other: join(self, other) if is_type(self) else operator(self, other)

Object.__instancecheck__ = is_instance
Object.__or__ = uniting(Object.__or__, union)
Object.__ror__ = uniting(Object.__ror__, lambda right, left: union(left, right))

def refuse_subclass(self, bases):
    raise TypeError("a class of the library gets its subclasses from quor.defclass")

Object.__mro_entries__ = refuse_subclass

# ---- Numbers

Object.__round__ = lambda self, *digits: round(self.__number__(), *digits)
Object.__floor__ = lambda self: self.__number__().__floor__()
Object.__ceil__ = lambda self: self.__number__().__ceil__()
Object.__trunc__ = lambda self: self.__number__().__trunc__()

# ---- Collections

_collections_abc.Sequence.register(Sequence)
_collections_abc.Mapping.register(Map)
_collections_abc.Set.register(Set)

Sequence.index = _collections_abc.Sequence.index
Sequence.__reversed__ = _collections_abc.Sequence.__reversed__
Lazy.__reversed__ = lambda self: reversed(self.evaluate())

def get(self, key, default=None):
    """Returns the value of the key, or the default if there is none."""
    if key in self:
        value = self[key]
        if value is not None or key in self:  # Another thread may have removed it meanwhile.
            return value
    return default

Map.get = get

class Items(_collections_abc.ItemsView):
    """The pairs of a map. A dict could not list them all: 1 and 1.0 are two keys of a map, but one of a dict."""
    def __iter__(self):
        return iter(self._mapping)

    def __contains__(self, pair):
        key, value = pair
        return key in self._mapping and self._mapping[key] == value

Map.items = lambda self: Items(self)

# ---- Descriptions

def python_name(name):
    return name + "_" if name in quor.python.PythonLanguage.keywords else name

def signature(function):
    import inspect
    declared = function.signature
    parameters, defaults = list(declared.parameters), list(declared.defaults)
    defaults = [inspect.Parameter.empty] * (len(parameters) - len(defaults)) + defaults
    return inspect.Signature(
        [inspect.Parameter(python_name(p.name), inspect.Parameter.VAR_POSITIONAL, annotation=p.type) if p.isEllipsis else
         inspect.Parameter(python_name(p.name), inspect.Parameter.POSITIONAL_OR_KEYWORD, default=default,
                           annotation=p.type)
         for p, default in zip(parameters, defaults)],
        return_annotation=declared.resultType)

def module_spec(module):
    if not quor.kind_of(module, quor.Module):
        raise AttributeError("only a module has a __spec__")
    return type(sys.__spec__)(module.name, None)

def exception(module):
    """What `from kestrimor import QuorError` takes, as with other packages."""
    if not quor.kind_of(module, quor.Module):
        raise AttributeError("only a module has a QuorError")
    return QuorError

Callable.__signature__ = property(signature)
Object.__spec__ = property(module_spec)
Object.QuorError = property(exception)

def example(subject):
    examples = subject.annotations["@examples"]
    text = examples["Python"] if examples else None
    return "\nExample:\n" + "".join(f"    {line}\n" for line in text.splitlines()) if text else ""

def documentation(subject, name=None):
    """What `help` shows. For a value that is no class, module or function, it shows the value's class."""
    if quor.kind_of(subject, quor.CppCallable):
        import re
        spelling = int(quor.Signature.Format.REMOVE_SELF_TYPE) | int(quor.Signature.Format.WITH_DEFAULTS)
        signatures = [function.signature.toString(spelling) for function in getattr(subject, "overloads", [subject])]
        headings = [python_name(name or subject.__name__) +
                    re.sub(r"(?<=[(,] )\w+(?=:)", lambda parameter: python_name(parameter[0]), signature)
                    for signature in signatures]
        return "\n".join(headings) + "\n\n" + subject.__doc__ + "\n" + example(subject)
    if quor.kind_of(subject, quor.Type) and subject.toClass() is not None:
        subject = subject.toClass()
    if quor.kind_of(subject, quor.Module):
        functions = [documentation(function, name) for name, function in subject.callables]
        # The enumerations would be half of the text, and come first.
        classes = [documentation(cls) for name, cls in subject.classes if not cls.isAncestor(quor.I_Enum)]
        return "\n".join([subject.doc + "\n", *functions, *classes])
    if not quor.kind_of(subject, quor.Class):
        subject = quor.class_of(subject)
    # The heading may call the class by what Python takes in its place, such as `date`.
    heading, line_end, members = quor.python.generate_python_stubs(subject).partition("\n")
    bases = heading[heading.find("("):]  # Only the colon if there are none.
    return "class " + quor.qualname(subject) + bases + line_end + members + example(subject)

class Help(_sitebuiltins._Helper):
    """Python's own help, which also knows the runtime's objects."""
    def __call__(self, *subjects):
        if len(subjects) == 1 and isinstance(subjects[0], Object):
            import pydoc
            pydoc.pager(documentation(subjects[0]).expandtabs(4))
        else:
            super().__call__(*subjects)

builtins.help = Help()

# ---- Copies for other processes

def new_error(message):
    try:
        quor.Error(message)  # An Error that a call returns is raised.
    except QuorError as raised:
        return raised.error

def find_module(name):
    return sys.modules[name]

def reduce(subject):
    """Pickles a module as its name, and an Error as its message. A `QuorError` needs that, as it holds its Error."""
    if quor.kind_of(subject, quor.Module):
        return find_module, (subject.name,)
    if quor.kind_of(subject, quor.Error):
        return new_error, (subject.message,)
    raise TypeError(f"cannot pickle '{quor.class_of(subject).name}' object")

Object.__reduce_ex__ = lambda self, protocol: reduce(self)

# ---- Copies

def copy(subject, method):
    """As Python does with its own, takes a module and whatever cannot change for its copy."""
    if quor.kind_of(subject, quor.I_Immutable) or quor.kind_of(subject, quor.Module):
        return subject
    return getattr(subject, method)() if hasattr(subject, method) else reduce(subject)

def deep_copy(subject, memo):
    key = quor.object_id(subject)  # Several of Python's objects may stand for this one.
    if key not in memo:
        memo[key] = copy(subject, "deepClone")
    return memo[key]

Object.__copy__ = lambda self: copy(self, "clone")
Object.__deepcopy__ = deep_copy

class IteratorCopier:
    """`copy.copy` asks the class for `__copy__`. `itertools.tee` asks the iterator, and keeps the items if it has none."""
    def __get__(self, iterator, cls):
        if iterator is None:
            return Object.__copy__
        raise AttributeError("an iterator has no __copy__")

type(iter(quor.Range(1))).__copy__ = IteratorCopier()
