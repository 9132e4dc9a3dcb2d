/*
 * Checks the Python stub text that the generator writes for single classes and for whole modules.
 * Classes are built on the spot with `class_builder` or taken from those already registered, then
 * turned into text by `stub` or by the module overload. The expected text is compared character
 * for character, tabs and blank lines included, except where a test looks only for a fragment. One
 * test hands the result to a real Python parser instead, because only that shows how a docstring
 * is read back.
 */
#include <gmock/gmock.h>

#include "quor/builtins/collections/List.h"
#include "quor/builtins/enums/Ordering.h"
#include "quor/builtins/enums/builders/string_enum_builder.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/module/lookup.h"
#include "quor/core/module/modules.h"
#include "quor/languages/python/PythonScript.h"
#include "quor/languages/python/generate_python_stubs.h"
#include "tests/support/qmx/ChildProcess.h"
#include "tests/support/runtime.h"

namespace quor::test {
namespace {

using internal::class_builder;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

// Module stubs start with these lines, while the stub of a single class has none.
constexpr char const* kImports = "from typing import Any, List, Optional, Self\nimport builtins\n";

// With the default threshold, members below `SECONDARY` are left out.
std::string stub(Class_Generic const& cls, Importance const& minimum = Importance::SECONDARY) {
    return generate_python_stubs(cls, minimum).toStdString();
}

// The shared example: it mixes members that must appear with ones that must not, and its
// importances fall on either side of the thresholds that the tests use.
Class_Generic new_greeter() {
    auto const greet = [](Any const&, String const&, int64_t) { return String(); };
    class_builder c("Greeter"_string);
    c.doc("Says hello.");
    // A constructor that takes nothing but `self` tells a reader nothing new, and the expected
    // stub has no `__init__`.
    c.method("__init__", closure([](Any const&) {}), "self");
    // `defaults(1)` makes the last parameter optional, so `times` is written as `times: int = ...`
    // and `name` stays required.
    c.method("greet", closure(greet), "self, name, times").defaults(1).doc("Greets someone.");
    // `from` is a Python keyword, so the stub has to write the parameter as `from_`.
    c.method("bow", closure([](Any const&, Any const&) {}), "self, from").importance(40).doc("Bows.");
    // Neither name may reach the stub: one starts with an underscore, the other is a keyword that
    // `def` cannot take.
    for (char const* unwritten : {"_private", "lambda"}) c.method(unwritten, closure(greet));
    c.method("old", closure(greet)).importance(10);
    c.property("name")
        .getter(closure([](Any const&) { return String(); }))
        .setter(closure([](Any const&, String const&) {}))
        .doc("The greeter's name.");
    return c.unwrap();
}

// The members come out sorted, `bow` before `greet`, although the class registers them the other
// way round.
TEST(PythonStubs, ListAClassesPublicMembersByName) {
    EXPECT_EQ(stub(new_greeter()), R"(class Greeter:
	"""Says hello."""

	def bow(self, from_):
		"""Bows."""

	def greet(self, name: str, times: int = ...) -> str:
		"""Greets someone."""

	@property
	def name(self) -> str:
		"""The greeter's name."""

	@name.setter
	def name(self, value: str): ...
)");
}

// The base is named in the class line, but its members are not repeated in the body.
TEST(PythonStubs, ListOnlyWhatTheClassItselfDeclares) {
    EXPECT_EQ(stub(find_class("XmlAttribute").unwrap()), R"(class quor.XmlAttribute(quor.I_RuntimeOnly):
	"""Class that wraps an XML attribute."""

	def __init__(self, name: str = ..., value: str = ...): ...

	def toString(self) -> str:
		"""Dumps this attribute to a string."""

	@property
	def isValid(self) -> bool:
		"""Returns true if the attribute has a name."""

	@property
	def name(self) -> str:
		"""Attribute name."""

	@name.setter
	def name(self, value: str): ...

	@property
	def value(self) -> str:
		"""Attribute value."""

	@value.setter
	def value(self, value: str): ...
)");
    // A class with no members of its own still needs a body, hence `pass`.
    EXPECT_EQ(stub(class_builder("Numbers"_string).abstract().extends<I_Sequence<Integer>>().unwrap()),
              "class Numbers(Sequence[int]):\n\tpass\n");
}

TEST(PythonStubs, ShowWhatIsImportantEnough) {
    // Only `bow`, at 40, reaches `PRIMARY`. It loses its docstring here, and the class line is
    // marked as partial because members were left out.
    EXPECT_EQ(stub(new_greeter(), Importance::PRIMARY),
              "class Greeter: # @partial\n\t\"\"\"Says hello.\"\"\"\n\n\tdef bow(self, from_): ...\n");
    // No member reaches `ESSENTIAL`. The class keeps its docstring, gets `pass` and carries no
    // partial mark.
    EXPECT_EQ(stub(new_greeter(), Importance::ESSENTIAL), "class Greeter:\n\t\"\"\"Says hello.\"\"\"\n\tpass\n");
    // `old`, at 10, lies below the default threshold but not below `DEPRECATED`.
    EXPECT_THAT(stub(new_greeter(), Importance::DEPRECATED), HasSubstr("def old("));
}

// Two registrations under one name give two `@overload` entries in the order of registration, each
// typed from its own closure: `int64_t` becomes `int`, `String` becomes `str`.
TEST(PythonStubs, WriteEachOverloadOfTheConstructor) {
    class_builder c("Point"_string);
    c.method("__init__", closure([](Any const&, int64_t) {}), "self, x");
    c.method("__init__", closure([](Any const&, String const&) {}), "self, text");
    EXPECT_EQ(stub(c.unwrap()),
              "class Point:\n"
              "\n\t@overload\n\tdef __init__(self, x: int): ...\n"
              "\n\t@overload\n\tdef __init__(self, text: str): ...\n");
    EXPECT_THAT(stub(find_class("EvaluationScope").unwrap()),
                HasSubstr("\tdef __init__(self, locals: Optional[Mapping[str, Any]] = ..., "));
}

TEST(PythonStubs, NameBasesProtocolsAndPythonsOwnMethods) {
    // The callable protocol that comes with `PythonScript` is given in a comment, not in the list
    // of bases.
    EXPECT_THAT(stub(class_builder("Task"_string).extends<PythonScript>().unwrap()),
                StartsWith("class Task(quor.python.PythonScript):\n\t# Implements: Callable[...,Any]\n"));

    std::string const script = stub(PythonScript::getClass());
    EXPECT_THAT(script, HasSubstr("\n\tdef __call__(self, *args, **kwargs) -> Any: ...\n"));
    EXPECT_THAT(script, HasSubstr("\n\tdef __deepcopy__(self) -> quor.python.PythonScript: ...\n"));

    // The enumerators are typed `Self`, and no constructor is offered for them.
    std::string const ordering = stub(Ordering::getClass());
    EXPECT_THAT(ordering, StartsWith("class quor.Ordering(int):\n"));
    EXPECT_THAT(ordering, HasSubstr("\n\tLESS: Self\n\n\tEQUAL: Self\n"));
    EXPECT_THAT(ordering, Not(HasSubstr("__init__")));
    EXPECT_THAT(stub(I_Enum::getClass()), StartsWith("class quor.I_Enum(int"));
}

TEST(PythonStubs, CloseEveryDocstring) {
    std::vector<std::string> stubs;
    // A backslash or quote at the end could merge with the closing quotes, and `\U` would start a
    // Unicode escape. Escapes already present are kept, so both `a\` and `a\\` read back as `a\`.
    for (char const* doc : {R"(a "b")", R"(a\)", R"(a\\)", R"(a\")", R"(a""")", R"(a"""")", R"(C:\Users)"})
        stubs.push_back(stub(class_builder("A"_string).doc(String(doc)).unwrap()));
    // Python source cannot hold a raw NUL, so it is written as an escape. The `_string` literal is
    // needed because a plain `char const*` would end at the NUL.
    EXPECT_THAT(stub(class_builder("A"_string).doc("a\0b"_string).unwrap()), HasSubstr(R"(a\x00b)"));
    EXPECT_EQ(
        qmx::test::OutputOf(qmx::test::Python(
            "import ast, sys\nfor stub in sys.argv[1:]: print(ast.get_docstring(ast.parse(stub).body[0]))", stubs)),
        "a \"b\"\na\\\na\\\na\"\na\"\"\"\na\"\"\"\"\nC:\\Users\n");
}

TEST(PythonStubs, KeepEveryNameInItsPlace) {
    // Brackets, quotes, the colon, the line break and `#` each become one underscore, while spaces
    // stay. After the `1`, the four characters `')):` give four underscores, so the name can
    // neither end the class line nor start another.
    Class_Generic const cls = class_builder("A(exec('1')): pass\nimport os#"_string).unwrap();
    EXPECT_EQ(stub(cls), "class A_exec__1____ pass_import os_:\n\tpass\n");
    // A base goes through the same replacement, so both stubs spell the class alike.
    EXPECT_THAT(stub(class_builder("B"_string).extends(cls).unwrap()),
                StartsWith("class B(A_exec__1____ pass_import os_):\n"));
}

TEST(PythonStubs, PutAClassAfterThoseThatItGives) {
    internal::open_string_enum_builder("Colour", {"Red"}).parent_module("ordered"_string).unwrap();
    Module const module = get_module("ordered").unwrap();
    // The module holds only a string enumeration so far, and that gets no class in the stubs.
    EXPECT_EQ(generate_python_stubs(module), kImports);

    class_builder shelf("Shelf"_string);
    // The signature names `ordered.Book` before that class exists. The stubs are made once both
    // do, and `Book` must come before the `Shelf` that returns it.
    shelf.abstract().parent_module("ordered").abstract_method("books", "( self ) -> List<ordered.Book>");
    shelf.unwrap();
    class_builder("Book"_string).parent_module("ordered").unwrap();
    EXPECT_EQ(generate_python_stubs(module),
              std::string(kImports) +
                  "\nclass ordered.Book:\n\tpass\n"
                  "\nclass ordered.Shelf:\n\n\tdef books(self) -> MutableSequence[ordered.Book]: ...\n");
}

TEST(PythonStubs, AreOfferedToScriptsForClassesAndModules) {
    // Looks the generator up by its full name, as a script would. Called with the class alone, it
    // must give the same text as `stub` with its default threshold.
    I_Callable_Generic const generate = find_function("quor.python.generate_python_stubs").unwrap();
    EXPECT_EQ(generate(Ordering::getClass()), stub(Ordering::getClass()));
    // A wrong argument comes back as an error value.
    EXPECT_TRUE(BadArgument::cast(generate(1)));
    for (char const* module : {"quor", "quor.python", "quor.javascript"})
        EXPECT_THAT(generate(get_module(module)).unwrap().asOr<String>().toStdString(), StartsWith(kImports)) << module;
}

}  // namespace
}  // namespace quor::test
