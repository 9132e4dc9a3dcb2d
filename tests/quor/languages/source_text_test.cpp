/*
 * Checks how values are written as source text in C++, JavaScript and Python. `expect_rows` sends
 * each value through the `toCode` method of all three languages by way of `code`, which turns a
 * failure into text too, so that a table row can expect either. The last two tests run the text
 * through real Python and Node interpreters and compare what comes back with the original value.
 */
#include <gmock/gmock.h>

#include <numeric>

#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/enums/Importance.h"
#include "quor/builtins/enums/Ordering.h"
#include "quor/builtins/lazy/Computed.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/builtins/scalars/WeakRef.h"
#include "quor/core/boxed/Boxed.h"
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/module/modules.h"
#include "quor/languages/CppLanguage.h"
#include "quor/languages/javascript/JavaScriptLanguage.h"
#include "quor/languages/python/PythonLanguage.h"
#include "tests/support/qmx/ChildProcess.h"
#include "tests/support/runtime.h"

namespace quor::test {
namespace {

using qmx::test::OutputOf;
using qmx::test::Python;

/// What the language's method `toCode` gives: the text, or "error: " and the message.
std::string code(Any const& language, Any const& value) {
    // Calls the method by name, so an error arrives as a value and not as an exception.
    Any const text = call(language, "toCode", value);
    return String::cast(text) ? String::cast(text).toStdString() : "error: " + error_of(text);
}

// One value with the text expected from each language.
struct Row {
    Any value;
    char const *cpp, *javascript, *python;
};

void expect_rows(std::initializer_list<Row> rows) {
    for (Row const& row : rows) {
        EXPECT_EQ(code(CppLanguage::instance(), row.value), row.cpp);
        EXPECT_EQ(code(JavaScriptLanguage::instance(), row.value), row.javascript);
        EXPECT_EQ(code(PythonLanguage::instance(), row.value), row.python);
    }
}

TEST(ToCode, SpellsScalars) {
    // After `\v` comes a digit, which an escape must not swallow. C++ writes three octal digits,
    // `\013` and then `1`, since its hex escapes have no fixed length; Python's take exactly two
    // digits, so `\x0B1` is unambiguous. For bytes, Python changes to double quotes around a
    // single quote and to base64 once there is a backslash, while JavaScript gives only the
    // length.
    expect_rows({
        {Any(), "None()", "null", "None"},
        {Undefined(), "Undefined()", "undefined", "NotImplemented"},
        {true, "true", "true", "True"},
        {false, "false", "false", "False"},
        {-5, "-5", "-5", "-5"},
        {0.5, ".5", ".5", ".5"},
        {Ordering(Ordering::LESS), "LESS", "LESS", "LESS"},
        {"'\"/\\é", R"("'\"/\\é")", R"("'\"\/\\é")", R"("'\"/\\é")"},
        {"\n\t\v1\x7F", R"("\n\011\0131\177")", "\"\\n\\t\v1\x7F\"", R"("\n\t\x0B1\x7F")"},
        {ByteArray(), "ByteArray()", "ArrayBuffer( 0 )", "b''"},
        {ByteArray("abc"), R"(ByteArray::fromBase64("YWJj"_string))", "ArrayBuffer( 3 )", "b'abc'"},
        {ByteArray("'"), R"(ByteArray::fromBase64("Jw=="_string))", "ArrayBuffer( 1 )", R"(b"'")"},
        {ByteArray("\\"), R"(ByteArray::fromBase64("XA=="_string))", "ArrayBuffer( 1 )", "base64.b64decode('XA==')"},
    });
}

TEST(ToCode, SpellsContainers) {
    // Python needs the comma in `(1,)`, as `(1)` is just a number, and `set()`, as `{}` is an
    // empty dictionary. C++ spells out the element types, which the other two drop.
    expect_rows({
        {List<Integer>(), "List<Integer>()", "[]", "[]"},
        {List<Option<Integer>>{1, None()}, "List<Option<Integer>>({1, None()})", "[ 1, null ]", "[1, None]"},
        {list({list({})}), "List<Any>({List<Any>()})", "[ [] ]", "[[]]"},
        {tuple({}), "Tuple({})", "[]", "()"},
        {tuple({1}), "Tuple({1})", "[ 1 ]", "(1,)"},
        {tuple({1, 2}), "Tuple({1, 2})", "[ 1, 2 ]", "(1, 2)"},
        {map({}), "HashMap<I_Immutable, Any>()", "Map([])", "{}"},
        {map({{1, 2}, {3, 4}}), "HashMap<I_Immutable, Any>({{1, 2}, {3, 4}})", "Map([ [ 1, 2 ], [ 3, 4 ] ])",
         "{1: 2, 3: 4}"},
        {HashSet<String>(), "HashSet<String>()", "Set([])", "set()"},
        {HashSet<Integer>{1, 2}, "HashSet<Integer>({1, 2})", "Set([ 1, 2 ])", "{1, 2}"},
    });
}

TEST(ToCode, DescribesWhatHasNoLiteral) {
    Class_Generic const foo = internal::class_builder("Foo"_string).parent_module("shown").unwrap();
    Class_Generic const bar = internal::class_builder("Bar"_string).parent_module("hidden").unwrap();
    // Makes the module of `Bar` internal. Python then refuses to name the class, while C++ and
    // JavaScript still write it.
    get_module("hidden").unwrap().setImportance(Importance::INTERNAL);
    I_Callable_Generic const function =
        internal::method_builder("f").func(closure([](Integer const&, String const&) {})).signature("a, b").build();
    // Holds the tuple for as long as the weak reference to it is in use; the reference alone would
    // not keep it alive.
    Any const target = tuple({1});

    // A class is written by name, its instance only as a description. C++ and Python evaluate the
    // computed value and write 7, whereas JavaScript puts `?` for it, as it does for the boxed
    // `int`.
    expect_rows({
        {function, "[](Integer, String){/*code*/}", "function (a, b){...}", "Function: 'f'."},
        {foo, "Foo::getClass()", "shown.Foo", "shown.Foo"},
        {bar, "Bar::getClass()", "hidden.Bar", "error: Non-reachable class."},
        {foo(), "/*Foo*/", "shown.Foo()", "{shown.Foo}"},
        {list({Error("a")}), R"(List<Any>({Error( "a" )}))", "[ quor.Error() ]", "[{quor.Error}]"},
        {list({Boxed<int>(1)}), "List<Any>({/*int*/})", "[ ? ]", "error: Boxed object."},
        {Computed<Any>(closure([] { return 7; })), "7", "?", "7"},
        {WeakRef<Any>(target), "WeakRef(Tuple({1}))", "[ 1 ]", "(1,)"},
        {WeakRef<Any>(), "WeakRef(None())", "null", "None"},
    });

    // One name for two parameters: the C++ text is built from the parameter types, so it stays the
    // same.
    function.object<internal::object_value_callable>().set_signature(String("too_few"));
    EXPECT_EQ(CppLanguage::toCode(tuple({1, function})), "Tuple({1, [](Integer, String){/*code*/}})");

    // Code set on the function replaces the generated text entirely.
    function.object<internal::object_value_callable>().set_code("own text");
    EXPECT_EQ(CppLanguage::toCode(function), "own text");
}

TEST(ToCode, EndsOnAContainerInsideItselfOrTooDeep) {
    // Copies of a list share their items, so appending the list to itself closes a cycle even
    // through a `const` handle.
    List<Any> const cycle;
    ASSERT_FALSE(cycle.append(cycle).isError());
    // C++ marks the inner occurrence with a comment and goes on; the other two give an error for
    // the whole value.
    expect_rows({{cycle, "List<Any>({/*...*/})", "error: Recursion detected!", "error: Recursion detected!"}});
    // Takes the list out of itself, or it would keep itself alive.
    ASSERT_FALSE(cycle.clear().isError());

    Any nested = list({});
    // Wraps the first list 199 times, which makes 200 levels and so 200 brackets on each side.
    for (int depth = 1; depth < 200; ++depth) nested = list({nested});
    EXPECT_EQ(PythonLanguage::toCode(nested), std::string(200, '[') + std::string(200, ']'));
    // At 10,200 levels the result must be an error, not an overflow of the stack.
    for (int depth = 0; depth < 10'000; ++depth) nested = list({nested});
    EXPECT_TRUE(PythonLanguage::toCode(nested).isError());
}

TEST(ToCode, IsReadBackByPython) {
    // Every byte value once, used both as bytes and as the characters U+0000 to U+00FF.
    std::array<unsigned char, 256> bytes;
    std::iota(bytes.begin(), bytes.end(), 0);
    std::u16string const text(bytes.begin(), bytes.end());
    Any const value = list({tuple({text}), map({{"k", tuple({1, -2.5, None()})}}), ByteArray(bytes.data(), 256)});

    // `os.fsencode` recovers the bytes of the argument, and `eval` reads bytes as UTF-8 whatever
    // the locale. `base64` is imported because these bytes include a backslash, which makes the
    // literal a call to `b64decode`.
    EXPECT_EQ(OutputOf(Python("import base64, os, sys\n"
                              "text = ''.join(map(chr, range(256)))\n"
                              "print(eval(os.fsencode(sys.argv[1])) == "
                              "[(text,), {'k': (1, -2.5, None)}, bytes(range(256))])",
                              {code(PythonLanguage::instance(), value)})),
              "True\n");
}

TEST(ToCode, IsReadBackByJavaScript) {
    std::u16string text(255, u' ');
    std::iota(text.begin(), text.end(), u'\1');  // A NUL cannot stand in a command.
    std::string const literal = code(JavaScriptLanguage::instance(), list({text, -2.5, None()}));

    // Character `i`, counted from 0, must have code `i + 1`. The length is checked too, as `every`
    // would also hold for a shorter text.
    EXPECT_EQ(
        OutputOf({"node", "-p",
                  "const [text, ...rest] = " + literal +
                      "; JSON.stringify([text.length, [...text].every((c, i) => c.charCodeAt() == i + 1), rest])"}),
        "[255,true,[-2.5,null]]\n");
}

}  // namespace
}  // namespace quor::test
