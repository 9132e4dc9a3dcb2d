/*
 * Checks how a callable's signature comes about: native C++ types supply it, and a declared text
 * can add names, narrower types and defaults. The text is compared with the native types when the
 * signature is needed, so a mismatch shows up on reading or calling and not on setting. Most tests
 * declare a text for the same three-parameter function and compare the printed signature or the
 * error message.
 */
#include "quor/builtins/collections/Ellipsis.h"
#include "quor/builtins/collections/List.h"
#include "quor/core/callable/object_value_callable.h"
#include "quor/core/class/definition/member_definition.h"
#include "quor/core/signature/Signature.h"
#include "tests/support/small_stack.h"
#include "tests/support/types.h"

namespace quor::test {
namespace {

using internal::object_value_callable;

String join(Integer const&, Integer const&, String const& text) { return text; }

// Wraps join and optionally gives it a signature text; null leaves the generated signature. The
// name is set because error messages begin with it.
I_Callable_Generic declared_as(char const* text) {
    I_Callable_Generic callable = closure<&join>();
    callable.object<object_value_callable>().rename("join");
    if (text) callable.object<object_value_callable>().set_signature(String(text));
    return callable;
}

// A mismatch is thrown as an Error; returning its message lets one comparison cover good and bad
// signatures.
std::string signature_of(I_Callable_Generic const& callable) try {
    return callable.signature().toString(Signature::Format::WITH_DEFAULTS).c_str();
} catch (Error const& error) {
    return error.what();
}

TEST(CallableSignature, IsGeneratedOrCompletedFromTheNativeTypes) {
    char const* const generated = "( n1: Integer, n2: Integer, s1: String ) -> String";
    EXPECT_EQ(signature_of(declared_as(nullptr)), generated);
    // Text that cannot be parsed is dropped in favour of the generated signature. Parsed text is
    // completed instead: below, a and the result take their native types, while b keeps the
    // narrower Int8.
    EXPECT_EQ(signature_of(declared_as("(a: Nope")), generated);
    EXPECT_EQ(signature_of(declared_as("a, b: Int8, c: @T")), "( a: Integer, b: Int8, c: T ) -> String");
    EXPECT_EQ(signature_of(closure([](Option<Type> const&) {})), "( type: None | Type )");
    EXPECT_EQ(signature_of(closure([](List<String> const&, List<Integer> const&) {})),
              "( list1: List<String>, list2: List<Integer> )");

    I_Callable_Generic const variadic = closure([](Ellipsis<String> const&) {});
    variadic.object<object_value_callable>().set_signature("texts..."_string);
    EXPECT_EQ(signature_of(variadic), "( texts...: String )");
}

TEST(CallableSignature, AMismatchFailsEveryTime) {
    std::string const string = shown(String::getType()), integer = shown(Integer::getType());
    for (auto const& [text, message] : std::vector<std::pair<char const*, std::string>>{
             {"a", "Parameter count mismatch: extra parameters: Integer, String."},
             {"a, b, c, d: Float", "Parameter count mismatch: missing parameters: Float."},
             {"a: String, b, c", "Parameter type mismatch: " + string + " and " + integer + "."},
             {"(a, b, c) -> Integer", "Return type mismatch: " + string + " and " + integer + "."},
         }) {
        I_Callable_Generic const callable = declared_as(text);
        // The signature is read first and the call follows on the same callable. The failed
        // attempt must therefore not leave a usable signature behind, or the call would report
        // something else.
        EXPECT_EQ(signature_of(callable), "join: " + message);
        EXPECT_EQ(error_of(callable()), "join: " + message);
        EXPECT_FALSE(Signature::fromString("(a, b, c) -> Any").unwrap().matches(callable));
    }
}

TEST(CallableSignature, NewDefaultsLeaveASharedSignatureAlone) {
    I_Callable_Generic const callable = declared_as("a, b, c = 'text'");
    Signature const before = callable.signature();
    callable.object<object_value_callable>().set_defaults({2, "x"});
    // The two new defaults belong to the last two parameters, b and c, and 'x' replaces 'text'.
    // The earlier handle keeps its single default.
    EXPECT_EQ(before.default_vector().size(), 1U);
    EXPECT_EQ(
        error_of(callable()),
        "Unable to call function 'join( a: Integer, b: Integer = 2, c: String = 'x' ) -> String' with 0 arguments");
}

TEST(CallableSignature, CountsParametersWithoutReadingTypes) {
    // Text without parentheses gives -1, meaning no count. In the last case the commas inside
    // Map<K, V> and inside the quoted default separate nothing, so the count is 2.
    for (auto [text, count] : {std::pair{"a, b", -1}, {"( )", 0}, {"(a: Map<K, V>, b = ',') -> R", 2}})
        EXPECT_EQ(declared_as(text).object<object_value_callable>().parameter_count_from_signature(), count) << text;
}

TEST(CallableSignature, NamesTheCallableInABadArgument) {
    I_Callable_Generic const callable = declared_as("a, b, c");
    callable.object<object_value_callable>().set_declaring_context(String::getClass());
    EXPECT_EQ(internal::describe_callable(callable),
              "quor.String::join ( a: Integer, b: Integer, c: String ) -> String");
    EXPECT_EQ(internal::describe_callable(closure([](Float const&) { return 1; })), "f: Float");
}

TEST(InheritedSignature, EndsOnAChainOfAnyLength) {
    auto const method = [] { return closure([](Any const&, int64_t n) { return n; }); };
    I_Callable_Generic last = method();
    last.object<internal::object_value_callable>().set_signature("self, count");
    for (int i = 0; i < 5000; ++i) {
        I_Callable_Generic const overriding = method();
        // The exchange passes the previous method as the parent and makes the new one the end of
        // the chain. The first method alone has a written signature.
        internal::update_child_method(overriding, std::exchange(last, overriding));
    }
    // The signature is first asked for here, across 5000 links, so a lookup that used stack for
    // each link would risk running out.
    on_small_stack(256, [&] { EXPECT_EQ(last.signature().parameterCount(), 2); });
}

}  // namespace
}  // namespace quor::test
