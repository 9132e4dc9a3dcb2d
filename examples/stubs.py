"""Writes stubs of the library's modules, from which editors and checkers know its members:

    kestrimor_python examples/stubs.py typings

Pyright and Pylance look into a project's folder `typings` by themselves, and mypy does with `MYPYPATH=typings`. As mypy
takes no further builtins, write `from kestrimor import QuorError` there.
"""

import argparse
import inspect
import keyword
import pathlib
import re

import quor

HEADING = """# mypy: ignore-errors
# pyright: reportAssignmentType=false, reportAttributeAccessIssue=false, reportGeneralTypeIssues=false
# pyright: reportIncompatibleMethodOverride=false, reportInvalidTypeArguments=false, reportInvalidTypeForm=false
# pyright: reportRedeclaration=false, reportUndefinedVariable=false
import builtins, decimal, kestrimor, quor, quor.curl, quor.javascript, quor.python
from datetime import date, datetime, time
from typing import (Any as Any, Callable, Iterable, Iterator, Mapping, MutableMapping, MutableSequence, MutableSet,
                    Optional, Self, Sequence, Set, overload)
"""
BUILTINS = """import kestrimor as kestrimor, quor as quor
from kestrimor import QuorError as QuorError
"""
EXCEPTION = """class QuorError(RuntimeError):
\terror: quor.Error
\tcode: int | Any"""
# How the library writes some things, and how a stub does.
SPELLINGS = {
    r"(\w+): Ellipsis\[(.*)\]( = \.\.\.)?(?=\))": r"*\1: \2",
    r"\[\.\.\.,\]": "[..., Any]",
    r"\[\]": "",
    r"(?<!@property\n)\tdef (?!\w+\((self|cls)\b)": "\t@staticmethod\n\tdef ",
    r"(def __init__\(.*\)) -> .*?(?=:)": r"\1 -> None",
    r"\n\tNone: .*": "",
    r"\bDecimal(?= \||\):)": "decimal.Decimal",
    r"(?<=[>|,\[] )I_\w+|CXX_\w+": "Any",
    r"(?<=[:|] )(kestrimor\.Value|quor\.Type)\b|kestrimor\.Location\b": "Any",  # Other values become one by themselves.
    r"(?<=-> )Optional\[(.*)\](?=:)": r"\1 | Any",  # A script need not look for None first.
}

# No checker would let a script create an object of a class with an abstract base.
CONCRETE = {r"(Mutable)?Sequence": "list", r"(Mutable)?Mapping": "dict", r"(Mutable)?Set\b": "set"}


def class_stub(name, cls):
    if quor.kind_of(cls, quor.Generic) or name == "Boolean":
        return f"class {name}(Any): ..."
    heading, body = quor.python.generate_python_stubs(cls).split("\n", 1)
    python_name, bases = re.fullmatch(r"class ([\w.]+(?:\[.*?\])?)(.*):", heading).groups()
    if "." not in python_name:
        # Python has such a class itself, and most of those take their arguments in `__new__`.
        bases = f"({python_name})"
        body = re.sub(r"def __init__\(self(.*)\)( -> .*?)?(?=:)", r"def __new__(cls\1) -> Self", body)
    for abstract, concrete in CONCRETE.items():
        bases = re.sub(abstract, concrete, bases)
    if bases == "(int)" and "." in python_name:
        constants = body.split("\n\t@property")[0].replace(": Self", f": {python_name}")
        body = constants + "\n\tdef __add__(self, flag: int) -> Self: ..."
    if name in ("Date", "DateTime", "Duration"):  # They mix with each other and with Python's own.
        body += "".join(f"\n\tdef __{operator}__(self, other: Any) -> Any: ..."
                        for operator in ("add", "radd", "sub", "rsub", "mul", "rmul", "truediv"))
    return f"class {name}{bases}:\n{body}\n\t..."


def function_stub(name, function):
    signature = inspect.signature(function)
    spell = quor.find_language("Python").nativeTypeName
    parameters = (f"{p.name}: {spell(p.annotation)}" + " = ..." * (p.default is not p.empty)
                  for p in signature.parameters.values())
    result = spell(signature.return_annotation)
    return f'def {name}({", ".join(parameters)}) -> {result}:\n\t"""{function.__doc__}"""'


def module_stub(module):
    stubs = {name: f"{name}: Any" for name in dir(module)}
    stubs |= {name: class_stub(name, cls) for name, cls in module.classes}
    stubs |= {name: function_stub(name, function) for name, function in module.callables}
    stubs.pop("Any", None)
    if module.name == "kestrimor":
        stubs["QuorError"] = EXCEPTION
    text = "\n\n".join(stub for name, stub in stubs.items() if not keyword.iskeyword(name))
    for library, stub in SPELLINGS.items():
        text = re.sub(library, stub, text)
    return HEADING + text


parser = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
parser.add_argument("folder", type=pathlib.Path)
folder = parser.parse_args().folder
for module in quor.modules:
    is_package = any(other.name.startswith(module.name + ".") for other in quor.modules)
    path = folder / (module.name.replace(".", "/") + "/__init__" * is_package + ".pyi")
    path.parent.mkdir(parents=True, exist_ok=True)
    path.write_text(module_stub(module))
(folder / "__builtins__.pyi").write_text(BUILTINS)
