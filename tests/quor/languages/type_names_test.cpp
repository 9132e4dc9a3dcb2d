/*
 * Checks the names that each language gives to the library's types. `nativeTypeName` finds a name
 * for any type asked about here, including optional, union and generic ones, while
 * `builtInTypeName` knows only names recorded for exactly that type and otherwise gives nothing.
 * Types are written as text and parsed by `type`. The last test shows the link between the two:
 * asking for the native name of an instantiation records it.
 */
#include "quor/builtins/collections/List.h"
#include "quor/builtins/scalars/Float.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/signature/Signature.h"
#include "quor/languages/CppLanguage.h"
#include "quor/languages/javascript/JavaScriptLanguage.h"
#include "quor/languages/python/PythonLanguage.h"
#include "tests/support/runtime.h"

namespace quor::test {
namespace {

using Rows = std::initializer_list<std::pair<char const*, char const*>>;

// The text must be a valid type, since the result is unwrapped unchecked.
Type type(char const* text) { return Type::parse(text).unwrap(); }

// The type's text is added to a failed check, as the rows share one line of code.
void expect_names(I_Language const& language, Rows rows) {
    for (auto const& [text, name] : rows) EXPECT_EQ(language.nativeTypeName(type(text)), name) << text;
}

TEST(TypeNames, ArePythonTypeHints) {
    // In a union, errors are dropped and a computed value counts as its result, so `String |
    // Computed<String> | Error` is just `str`. An error type on its own becomes `Exception`. A
    // class without a Python counterpart, such as `Signature`, keeps its full name.
    expect_names(PythonLanguage::instance(),
                 {
                     {"Int8", "int"},
                     {"Any", "Any"},
                     {"Untyped", "Any"},
                     {"None", "None"},
                     {"Error | None", "None"},
                     {"Integer?", "Optional[int]"},
                     {"String | Computed<String> | Error", "str"},
                     {"BadArgument", "Exception"},
                     {"List<Integer>", "MutableSequence[int]"},
                     {"HashMap<String, Integer | None>", "MutableMapping[str, Optional[int]]"},
                     {"I_Callable<String>", "Callable[...,str]"},
                     {"JsonObject", "MutableMapping[str,Any]"},
                     {"Signature", "quor.Signature"},
                 });
    // The order of a union's alternatives is not fixed, so both spellings pass.
    String const either = PythonLanguage::nativeTypeName(type("Integer | String"));
    EXPECT_TRUE(either == "int | str" || either == "str | int") << either;
}

TEST(TypeNames, AreJavaScriptNames) {
    // Brackets stand for a sequence of a known type, one pair for each level, while a sequence of
    // `Any` is a plain `Array`. `Float` and `Integer` become `Number`, but `Int8` keeps its own
    // name.
    expect_names(JavaScriptLanguage::instance(), {
                                                     {"Float", "Number"},
                                                     {"Int8", "Int8"},
                                                     {"Integer?", "Number?"},
                                                     {"I_Sequence<I_Sequence<ByteArray>>", "[[ArrayBuffer]]"},
                                                     {"I_Sequence<Any>", "Array"},
                                                     {"I_Map<String, Any>", "Object"},
                                                     {"I_Callable<String>", "Function"},
                                                     {"BadArgument", "Error"},
                                                     {"None", "None"},
                                                     {"Any", "quor.Any"},
                                                 });
}

TEST(TypeNames, OfBuiltInClassesAreNotInherited) {
    // `None` differs between the two lookups: as a type hint it is `None`, as a built-in class
    // `NoneType`.
    EXPECT_EQ(PythonLanguage::builtInTypeName(None::getType()), "NoneType");
    EXPECT_EQ(JavaScriptLanguage::builtInTypeName(None::getType()), "null");
    // `BadArgument` has the native names `Exception` and `Error`, but they come from its base
    // class and so do not count as its own. A union has no built-in name either.
    for (char const* text : {"BadArgument", "Integer | String"}) {
        EXPECT_FALSE(PythonLanguage::builtInTypeName(type(text))) << text;
        EXPECT_FALSE(JavaScriptLanguage::builtInTypeName(type(text))) << text;
        EXPECT_FALSE(CppLanguage::builtInTypeName(type(text))) << text;
    }
    EXPECT_EQ(CppLanguage::builtInTypeName(Float::getType()), "double");
    EXPECT_EQ(CppLanguage::builtInTypeName(UInt8::getType()), "uint8_t");
    // Asked for by method name, as a script would, the same query gives no string.
    EXPECT_FALSE(call(CppLanguage::instance(), "builtInTypeName", Float::getType()).as<String>());
}

TEST(TypeNames, OfAnInstantiationAreKeptOnceMade) {
    // The first check needs a type whose Python name nothing in this process has asked for yet.
    // The tests above use `List<Integer>`, not `List<Float>`.
    Type const floats = List<Float>::getType();
    EXPECT_FALSE(PythonLanguage::builtInTypeName(floats));
    // Called for its side effect: it stores the name that the next check finds.
    PythonLanguage::nativeTypeName(floats);
    EXPECT_EQ(PythonLanguage::builtInTypeName(floats), "MutableSequence[float]");
}

}  // namespace
}  // namespace quor::test
