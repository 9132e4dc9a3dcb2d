"""Writes a file with a function for each C++ example that the runtime stores. cpp_examples_test.cpp includes it.

    kestrimor_python cpp_examples.py FILE
"""

import sys

from stored_examples import examples_in

# The examples with a mistake in their own text, by kind of mistake.
FAULTY = {
    "wrong punctuation": (
        "kestrimor.ValueArray.at",
        "kestrimor.ValueArray.clear",
        "kestrimor.ValueCompound",
        "kestrimor.ValueCompound.atOr",
        "quor.ConstantCallable",
    ),
    "a declaration without a name, or called at once": (
        "kestrimor.Value.compare",
        "kestrimor.Value.toScriptValue",
        "quor.HashMap",
    ),
    "a declaration that C++ reads as that of a function": (
        "quor.JsonDocument.__tryConvertTo__",
        "quor.JsonDocument.array",
        "quor.JsonDocument.clone",
        "quor.JsonDocument.deepClone",
        "quor.JsonDocument.object",
    ),
    "an unknown name": (
        "kestrimor.Value.setBytes",
        "kestrimor.Value.setString",
        "kestrimor.ValueCompound.__len__",
        "quor.ByteArray.repeated",
        "quor.Generic.signature",
        "quor.Property.importance",
        "quor.String.join",
    ),
    "a value of the wrong type": (
        "quor.ByteArray.iter",
        "quor.ByteArray.join",
        "quor.Computed.map",
        "quor.JsonObject.contains",
        "quor.Logger",
        "quor.Tuple.deepClone",
        "quor.Type.__init__",
    ),
    "an argument for the constructor of Field, which takes none": ("quor.Property", "quor.Property.setter"),
}


def function(number, name, example):
    module = "using namespace kestrimor; using kestrimor::String;" if name.startswith("kestrimor.") else ""
    return f'void example{number}() {{ {module}\n#line 1 "{name}"\n{example}\n;}}\n'


faulty = {name for names in FAULTY.values() for name in names}
examples = examples_in("C++")
assert faulty <= {name for name, _ in examples}, "FAULTY names an example that is not there"
sound = [(name, example) for name, example in examples if name not in faulty]

with open(sys.argv[1], "w", encoding="utf-8") as file:
    file.writelines(function(number, name, example) for number, (name, example) in enumerate(sound))
    file.write("constexpr Example kExamples[] = {\n")
    file.writelines(f'{{"{name}", example{number}}},\n' for number, (name, _) in enumerate(sound))
    file.write("};\n")
