/*
 * Tests signatures from text to use: parsing and printing, counting and cloning parameters,
 * matching against callables, binding type variables and access from scripts. Most cases go
 * through `parsed`, so a fault in the parser can show up in cases about something else. Where
 * several inputs share one rule, a table of rows gives each text with its expected outcome.
 */
#include "quor/core/signature/Signature.h"

#include "quor/core/callable/object_value_callable.h"
#include "quor/core/inspection/compare_objects.h"
#include "tests/support/types.h"

namespace quor::test {
namespace {

using Format = Signature::Format;

Signature parsed(char const* text) { return Signature::fromString(text).unwrap(); }

/// A callable that reports the signature, whatever it does.
I_Callable_Generic callable_with(char const* text) {
    Signature const signature = parsed(text);
    I_Callable_Generic callable = closure([] {});
    // The closure itself takes nothing. Replacing the signature on the object behind the handle
    // lets `matches` be tested on declared parameters alone.
    callable.object<internal::object_value_callable>().set_signature(signature);
    return callable;
}

// Pairs an input with either its printed form or the reason for its refusal, depending on the
// case.
struct Row {
    char const* text;
    char const* expected;
};

TEST(SignatureText, IsReadAndWrittenBack) {
    // An unquoted number is read up to the first character that does not fit: `2.5kg` gives 2.5,
    // `0x10` gives 0 and `12:30` gives 12. An integer that is too large is clamped to 2^63 - 1.
    // Within quotes, a doubled quote stands for one, and commas and parentheses do not end the
    // value.
    for (auto [text, printed] : {
             Row{" (  ) ", "()"},
             Row{"obj, args...", "( obj: Any, args...: Any )"},
             Row{"(m: HashMap<String, Integer>, n?: Int8)->String?",
                 "( m: HashMap<String, Integer>, n?: Int8 ) -> None | String"},
             Row{"(a = none, b = true, c = -1, d = 2.5kg)",
                 "( a: Any = none, b: Any = true, c: Any = -1, d: Any = 2.5 )"},
             Row{"(a = 1e3, b = 0x10, c = 99999999999999999999)",
                 "( a: Any = 1, b: Any = 0, c: Any = 9223372036854775807 )"},
             Row{"(a = 'it''s, ok)', b = word)", "( a: Any = 'it''s, ok)', b: Any = 'word' )"},
             Row{"(t = 12:30, s: 'a=b' = '')", "( t: Any = 12, s: 'a=b' = '' )"},
         }) {
        EXPECT_EQ(parsed(text).toString(Format::WITH_DEFAULTS), printed);
        // Reading the printed form again must give an equal signature, so printing loses nothing
        // that parsing had kept.
        EXPECT_EQ(compare_objects_value(parsed(text), parsed(printed)), 0) << text;
    }
}

TEST(SignatureText, ReportsItsLastFault) {
    // `(a: Nope) ->` has two faults, an unknown class and a missing result type, and the later one
    // is reported. Without the arrow, the unknown class remains. In the second row, `b` lacks a
    // default although `a` before it has one.
    for (auto [text, reason] : {
             Row{"(a", "')' not found"},
             Row{"(a = 1, b)", "Default argument is missing."},
             Row{"(a: Nope) ->", "Expected type name"},
             Row{"(a: Nope)", "[Type::__init__] Unable to find a class: Nope."},
         })
        EXPECT_EQ(error_of(Signature::fromString(text)), std::string(text) + ": " + reason);
}

TEST(SignatureText, FollowsTheFormatFlags) {
    Signature const signature = parsed("(self: String, text = 'more than twelve units')");
    // Only the type of `self` is dropped, and the long text default is shortened to `{string}`.
    EXPECT_EQ(signature.toString(Format::REMOVE_BRACES | Format::REMOVE_SELF_TYPE | Format::WITH_DEFAULTS),
              "self, text: Any = {string}");
    // Without `WITH_DEFAULTS` the default is left out. The flag for the result makes None visible,
    // which is otherwise not printed.
    EXPECT_EQ(signature.toString(Format::QUALNAMES | Format::WITH_NONE_RESULT_TYPE),
              "( self: quor.String, text: quor.Any ) -> quor.None");
    EXPECT_EQ(parsed("() -> String").toString(Format::REMOVE_RESULT_TYPE), "()");
}

TEST(Signature, CountsTheParametersThatMustBeGiven) {
    Signature const signature = parsed("(self, a?: Integer, rest..., b = 1)");
    EXPECT_EQ(signature.parameterCount(), 4);
    // Only `self` must be given: `a?` is optional, `rest...` may be empty and `b` has a default.
    EXPECT_EQ(signature.requiredParameterCount(), 1);
    EXPECT_TRUE(signature.hasVariadicParameters());
    // Two defaults for one parameter are accepted, and the surplus one does not push the count
    // below 0.
    EXPECT_EQ(parsed("a").withDefaults(std::vector<Any>{1, 2}).requiredParameterCount(), 0);
}

TEST(Signature, ADeepCloneHasParametersOfItsOwn) {
    Signature const signature = parsed("(a?: Integer)");
    Signature const shallow = signature.clone(), deep = signature.deepClone().unwrap();
    // The shallow clone shares its parameter objects with the original, so it sees the new name,
    // whereas the deep clone keeps `a`.
    signature.parameter_vector().front().rename("b");
    EXPECT_EQ(shallow.toString(), "( b?: Integer )");
    EXPECT_EQ(deep.toString(), "( a?: Integer )");
}

TEST(Signature, MatchesCallablesThatAcceptItsArguments) {
    struct Case {
        char const* wanted;
        char const* offered;
        bool matches;
    };
    // The callable must accept what the wanted signature passes, so its parameter types may be
    // wider: an Int16 parameter takes an Int8, but not the reverse. Extra parameters need a
    // default, and a variadic one takes further arguments if its type fits. In the last row the
    // parameters agree but the result type does not.
    for (auto [wanted, offered, matches] : {
             Case{"a: Int8", "a: Int16", true},
             Case{"a: Int16", "a: Int8", false},
             Case{"a: Integer", "x: Integer, y = 0", true},
             Case{"a: Integer", "x: Integer, y", false},
             Case{"a, b", "x", false},
             Case{"n: Integer", "args...: Any", true},
             Case{"n: Integer", "args...: String", false},
             Case{"s: String", "a: Integer, b, rest...", true},
             Case{"s: String", "a: Integer, rest...", false},
             Case{"a, rest...: Int8", "x, y: Integer, z: Integer", true},
             Case{"rest...: Int8", "more...: Int8", true},
             Case{"a, b, rest...", "x", false},
             Case{"() -> String", "", false},
         })
        EXPECT_EQ(parsed(wanted).matches(callable_with(offered)), matches) << wanted << " by " << offered;

    // Specializing runs the other way from matching: the parameter types have to be narrower, as
    // Int8 is within Integer. The next lines show that wider types or a different number of
    // parameters fail.
    EXPECT_TRUE(parsed("(a: Int8) -> Integer").isSpecializes(parsed("(b: Integer) -> I_Immutable")));
    EXPECT_FALSE(parsed("a: Integer").isSpecializes(parsed("a: Int8")));
    EXPECT_FALSE(parsed("a").isSpecializes(parsed("a, b")));
}

TEST(Signature, BindsTheTypeVariablesOfAClass) {
    Class_Generic const cls = type("HashMap<String, Integer>").toClass().unwrap();
    Signature const signature = parsed("( self, key: @K, all: List<@V>, other: @U = 1 ) -> @V?");
    // The class supplies K = String and V = Integer, also inside `List<@V>`. It has no U, so that
    // variable stays as a plain name.
    EXPECT_EQ(signature.bindInstance(cls, {}, false).toString(Format::WITH_DEFAULTS),
              "( self: HashMap<String, Integer>, key: String, all: List<Integer>, other: U = 1 ) -> Integer | None");
    // T belongs to the interface, not to HashMap. Seen as an `I_Iterable`, this map yields pairs,
    // so T becomes `I_Tuple<String, Integer>`. The last argument makes the first parameter print
    // as Self.
    EXPECT_EQ(parsed("self, item: @T").bindInstance(cls, type("I_Iterable").toClass(), true).toString(),
              "( self: Self, item: I_Tuple<String, Integer> )");
}

TEST(SignatureClass, IsBuiltAndPrintedByScripts) {
    Any const count = call_quor("Parameter", "count", Integer::getClass());
    EXPECT_EQ(compare_objects_value(count, Parameter("count", Integer::getType())), 0);

    // The result type here is the literal value 1, which is why the printed signature ends in `->
    // 1`.
    Any const signature = call_quor("Signature", TypeValue(1), list({count}));
    EXPECT_EQ(shown(signature), "<Signature ( count: Integer ) -> 1>");
    EXPECT_EQ(shown(call(signature, "toString", Signature::getClass().propertyValue("REMOVE_BRACES"))),
              "'count: Integer -> 1'");
    EXPECT_EQ(shown(call_quor("Signature", Integer::getClass(), list({}))), "<Signature () -> Integer>");
    EXPECT_EQ(shown(Signature(Integer::getType(), {})), "<Signature () -> Integer>");
    // Neither a number nor an empty value is a parameter, and one such item spoils the whole list
    // even after a valid one.
    for (Any const& item : {Any(1), Any()})
        EXPECT_TRUE(Error::cast(call_quor("Signature", Integer::getClass(), list({count, item}))));
    // An instance that was allocated but never constructed must still be printable.
    EXPECT_EQ(shown(Signature::definition.allocate()), "<Signature ()>");
}

TEST(SignatureClass, ItsMethodsCoerceATextAndFillTheirDefaults) {
    I_Callable_Generic const to_string = Signature::getClass().definedMethod("toString").unwrap();
    // Called through the class, the method takes its instance as the first argument, so the text
    // is parsed into a Signature on the way in.
    EXPECT_EQ(shown(to_string("(a: Integer)")), "'( a: Integer )'");
    // The flags are unsigned, so -1 is refused instead of wrapping to a value with all flags set.
    EXPECT_EQ(error_of(to_string("(a: Integer)", -1)), "Expected argument of type 'UInt32' but got '-1' instead.\n");
    Error const error("given");
    // An error given as the instance is handed back as the same object, neither parsed nor wrapped
    // in another error.
    EXPECT_EQ(to_string(error).get(), error.get());
}

}  // namespace
}  // namespace quor::test
