"""A host that loads the library at run time and knows it only by its exported names: ctypes_host.py LIBRARY"""

import re
import sys
from ctypes import CDLL, CFUNCTYPE, byref, c_bool, c_char_p, c_double, c_int64, c_void_p, c_wchar_p
from pathlib import Path

library = CDLL(sys.argv[1])


class Handle(c_void_p):
    """As a subclass it stays a pointer when a function returns it."""


def call(name, result, *arguments):
    function = library[name]
    function.restype = result
    return function(*arguments)


header = (Path(__file__).parents[3] / "src/quor/capi/quor.h").read_text()
declared = set(re.findall(r"^\w[\w *]* (_?Quor_\w+)\(", header, re.MULTILINE))
assert len(declared) == 98, len(declared)
assert [name for name in declared if not hasattr(library, name)] == []

assert call("quor_init", c_bool)


@CFUNCTYPE(c_void_p, Handle)
def echo(arguments):
    return call("Quor_NewRef", c_void_p, arguments)


function = call("Quor_Invokable_New", Handle, echo)
tagged = [ord("i"), c_int64(-(2**63)), ord("f"), c_double(2.5), ord("w"), c_wchar_p("é😀"), 0]
items = call("_Quor_Invoke", Handle, function, *tagged)
assert not call("Quor_Error_Occurred", Handle)

number, real, text = c_int64(), c_double(), c_char_p()
targets = [ord("l"), byref(number), ord("d"), byref(real), ord("s"), byref(text), 0]
assert call("Quor_Sequence_Bind_Variadic", c_bool, items, *targets)
assert (number.value, real.value, text.value.decode()) == (-(2**63), 2.5, "é😀")

# The library throws and catches inside a process that has no C++ runtime of its own.
assert call("Quor_Sequence_At_Int64", c_int64, items, 3) == 0
message = call("Quor_Error_Message", Handle, call("Quor_Error_Occurred", Handle))
assert b"Index out of range: 3." in call("Quor_String_Value_Utf8", c_char_p, message, None)

for handle in (message, items, function):
    call("Quor_DecRef", None, handle)
call("quor_fini", None)
