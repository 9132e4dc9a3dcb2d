/*
 * Describes String to the script runtime: its interfaces, validator, members and their
 * documentation. The static definition at the end points to define_string, which receives a
 * class_builder, declares the interfaces and the validator, and passes the same builder through
 * four helpers that add members to it. Each registration binds a script name to a function of
 * String or to an adapter in String_Impl. The names, defaults and overrides given here are what
 * scripts see, so changing one changes the script interface.
 */
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/text/script/String_Impl.h"

namespace quor {
namespace {

using internal::class_builder;
using internal::String_Impl;

/// Picks the form that takes a byte array.
template <class R>
using decoder = R (*)(ByteArray const&);

// Registers the members that replace ones of I_Cloneable or I_Sequence<UInt16>. An interface named
// in overrides has to be among those that define_string extends, so the two change together.
void define_protocol_members(class_builder& c) {
    using Sequence = I_Sequence<UInt16>;
    c.method<&String_Impl::itself>("clone")
        .overrides<I_Cloneable>()
        .doc("Since the class is immutable, cloning is just returning self.")
        .example_cpp(R"("test"_string.clone();)");
    // Unlike clone, this detaches the result from the source's storage, which matters for a string
    // that borrows external data (see isView).
    c.method<&String_Impl::deepClone>("deepClone")
        .overrides<I_Cloneable>()
        .doc("Creates a fully independent copy with its own data.")
        .example_cpp(R"("test"_string.deepClone();)");
    // An element is a UTF-16 unit, so a character above U+FFFF takes two indices. The native
    // function returns a Result, which can carry an error for a bad index, where atOr returns the
    // caller's fallback.
    c.method<&String_Impl::at>("at")
        .overrides<Sequence>()
        .doc("Returns character's value by it's index.")
        .example_cpp(R"("test"_string.at( 1 );)");
    // The four units of "test" have indices 0 to 3, so index 4 in the example yields the fallback
    // ' '.
    c.method<&String_Impl::atOr>("atOr")
        .overrides<Sequence>()
        .doc("Returns character's value by it's index or default value.")
        .example_cpp(R"("test"_string.atOr( 4, ' ' );)");
    c.method<&String_Impl::contains>("contains", "self, other")
        .overrides<Sequence>()
        .doc("Returns TRUE if the string contains a character or string.")
        .example_cpp(R"("test"_string.contains( "es" );)");
    c.method<&String_Impl::count>("count", "self, value")
        .overrides<Sequence>()
        .doc("Returns count of occurrences of a character or string.")
        .example_cpp(R"("test"_string.count( 't' );)");
    // Takes one character as an integer, unlike find, which also takes a string. The single
    // default fills the last parameter, from, so the example searches from 0 and gives 2.
    c.method<&String_Impl::indexOf>("indexOf")
        .overrides<Sequence>()
        .defaults(0)
        .doc("Returns index of character by it's value (or -1 if not found).")
        .example_cpp(R"("test"_string.indexOf( 's' );)");
    // With the default of -1 the search begins at the end: 't' in "test" gives 3, where indexOf
    // gives 0.
    c.method<&String_Impl::lastIndexOf>("lastIndexOf", "self, other, from")
        .overrides<Sequence>()
        .defaults(-1)
        .doc("Searches for sub string or character in the string beginning from the end.")
        .example_cpp(R"("test"_string.lastIndexOf( 't' );)");
    // A stop of None selects the native form that has just a start. A given stop is exclusive, so
    // 1 and 3 cut "es" out of "test".
    c.method<&String_Impl::sliced>("sliced", "self, start, stop")
        .overrides<Sequence>()
        .defaults(0, None())
        .doc("Returns part of a string.")
        .example_cpp(R"("test"_string.sliced( 1, 3 );)");
}

// Registers members under the reserved names of Any instead of names of String. The hash is not
// among them: it goes into the definition as table_hash.
void define_magic_methods(class_builder& c) {
    c.method<&String_Impl::add>(Any::$__add__);
    c.method<&String_Impl::compare>(Any::$__compare__);
    c.method<&String_Impl::display>(Any::$__display__);
    // Both parameters have defaults, so a call may pass nothing, a source alone (base is then 10)
    // or both. The signature has no self, hence independent, as for the decoding members below.
    c.method<&internal::init_signature<String, Any const&, int32_t>>(Any::$__init__, "source, base")
        .independent()
        .defaults(None(), 10)
        .doc("Constructs string from an UTF-8 encoded data or a source object.")
        .example_cpp(R"(const String s( u"test" );)")
        .example_js_py("s = quor.String( 123, 16 )");
    c.method<&String_Impl::mul>(Any::$__mul__);
    // Strings that this treats as the same must also get equal values from String_Impl::hash, or
    // hash lookups would miss them.
    c.method<&String_Impl::isSame>(Any::$__isSame__);
    c.method<&String_Impl::tryConvertTo>(Any::$__tryConvertTo__, "( self: @Self, class: Class ) -> Any")
        .doc("Converts to Integer, Float, ByteArray, or other compatible types.")
        .example_cpp(R"(const Any n = Integer::getClass().coerce( "42"_string );)");
}

// Registers the members under the String::$ constants. Where an argument may be a character or a
// string, the binding goes through String_Impl, which picks the native overload at run time.
void define_named_methods(class_builder& c) {
    // The trailing arguments arrive gathered in one Ellipsis<Any>, so one native function serves
    // calls of different lengths. The example gives "1 of 2".
    c.method<&String_Impl::arg>(String::$arg, "( self, args...: Any ) -> String")
        .doc("Uses argument(s) to format the source string.")
        .example_cpp(R"("{} of {}"_string.arg( 1, 2 );)");
    c.method<&String::capitalized>(String::$capitalized)
        .doc("Returns a copy of the string with its first character capitalized and the rest lowercased.")
        .example_cpp(R"("test"_string.capitalized();)");
    // Runs of digits compare as numbers, so 11 is above 2. A comparison unit by unit would put
    // "A11" before "A2", since '1' sorts below '2'.
    c.method<&String::compareNatural>(String::$compareNatural, "self, other")
        .doc("Compares strings using 'natural order', i.e. A11 > A2.")
        .example_cpp(R"("A11"_string.compareNatural( "A2" );)");
    c.method<&String_Impl::endsWith>(String::$endsWith, "self, other")
        .doc("Returns TRUE if the string ends with the specified suffix.")
        .example_cpp(R"("test"_string.endsWith( "st" );)");
    // Ends in the native indexOf, which is why the C++ example uses that name; "st" is found at 2.
    c.method<&String_Impl::find>(String::$find, "self, what, from")
        .defaults(0)
        .doc("Searches for sub string or character in the string.")
        .example_cpp(R"("test"_string.indexOf( "st" );)");
    // The address of an overloaded function can't serve as a template argument until a cast names
    // one signature, so the cast to decoder is needed here and for the other decoding members.
    c.method<static_cast<decoder<String>>(&String::fromUtf8)>(String::$fromUtf8, "data")
        .independent()
        .doc("Creates a string from UTF-8 encoded data.")
        .example_cpp(R"(String::fromUtf8( "test"_string.toUtf8() );)");
    c.method<static_cast<decoder<String>>(&String::fromUtf16)>(String::$fromUtf16, "data")
        .independent()
        .doc("Creates a string from UTF-16 encoded data.")
        .example_cpp(R"(String::fromUtf16( "test"_string.toUtf16() );)");
    c.method<static_cast<decoder<String>>(&String::fromUtf32)>(String::$fromUtf32, "data")
        .independent()
        .doc("Creates a string from UTF-32 encoded data.")
        .example_cpp(R"(String::fromUtf32( "test"_string.toUtf32() );)");
    c.method<&String::join>(String::$join, "self, parts")
        .doc(
            "Concatenates strings (converts an object to string, if need).\n"
            "The string whose method is called is inserted in between each given element.")
        .example_cpp(R"("-"_string.join( parts );)");
    c.method<&String::ltrimmed>(String::$ltrimmed)
        .doc("Returns string without leading whitespace characters.")
        .example_cpp(R"(" test "_string.ltrimmed();)");
    // In the example t and s match themselves, '?' takes the e and '*' takes the last t. Since '*'
    // may also match nothing, "tes" would match too.
    c.method<&String_Impl::matchesWildcard>(String::$matchesWildcard, "self, pattern")
        .doc(
            "Returns TRUE if the string matches the wildcard pattern. '*' matches any sequence of characters, '?' "
            "matches exactly one character.")
        .example_cpp(R"("test"_string.matchesWildcard( "t?s*" );)");
    // The width is the length of the result, not the amount to add: the example gives "__test".
    c.method<&String::paddedLeft>(String::$paddedLeft, "self, width, fill")
        .defaults(' ')
        .doc("Returns a copy of the string left-padded to the specified width.")
        .example_cpp(R"("test"_string.paddedLeft( 6, '_' );)");
    c.method<&String::paddedRight>(String::$paddedRight, "self, width, fill")
        .defaults(' ')
        .doc("Returns a copy of the string right-padded to the specified width.")
        .example_cpp(R"("test"_string.paddedRight( 6, '_' );)");
    c.method<&String::repeated>(String::$repeated, "self, count")
        .doc("Returns a copy of this string repeated the specified number of times.")
        .example_cpp(R"("test"_string.repeated( 2 );)");
    // Each of from and to may be a character or a string, in any mix. The example gives "t_E_st".
    c.method<&String_Impl::replaced>(String::$replaced, "self, from, to")
        .doc("Returns a new string resulting from replacing all occurrences of sub string or character.")
        .example_cpp(R"("test"_string.replaced( "e", "_E_" );)");
    c.method<&String::reversed>(String::$reversed)
        .doc("Returns a reversed string.")
        .example_cpp(R"("test"_string.reversed();)");
    c.method<&String::rtrimmed>(String::$rtrimmed)
        .doc("Returns string without trailing whitespace characters.")
        .example_cpp(R"(" test "_string.rtrimmed();)");
    // The single default belongs to end, so separator and start must be passed.
    c.method<&String::section>(String::$section, "self, separator, start, end")
        .defaults(-1)
        .doc("Returns a section of the string.");
    // Empty pieces are kept: "a,,b" gives "a", "" and "b".
    c.method<&String_Impl::split>(String::$split, "self, separator")
        .defaults(",")
        .doc("Splits string to list of sub strings using specified separator.")
        .example_cpp(R"("a,b"_string.split( ',' );)");
    // Returns a list of NonEmpty<String>, a different element type from that of split; the example
    // gives "a" and "b".
    c.method<&String_Impl::splitSkipEmpty>(String::$splitSkipEmpty, "self, separator")
        .defaults(",")
        .doc("Splits string to list of sub strings using specified separator. Skip empty parts.")
        .example_cpp(R"("a,,b"_string.splitSkipEmpty( ',' );)");
    c.method<&String_Impl::startsWith>(String::$startsWith, "self, other")
        .doc("Returns TRUE if the string starts with the specified prefix.")
        .example_cpp(R"("test"_string.startsWith( "te" );)");
    c.method<&String::toLower>(String::$toLower)
        .doc("Converts all of the characters to lower case.")
        .example_cpp(R"("TEST"_string.toLower();)");
    c.method<&String_Impl::itself>(String::$toString)
        .doc("Returns itself.")
        .example_cpp(R"("test"_string.toString();)");
    c.method<&String::toUpper>(String::$toUpper)
        .doc("Converts all of the characters to upper case.")
        .example_cpp(R"("test"_string.toUpper();)");
    c.method<&String::toUtf8>(String::$toUtf8)
        .doc("Converts string to UTF-8 encoded data.")
        .example_cpp(R"("test"_string.toUtf8();)");
    c.method<&String::toUtf16>(String::$toUtf16)
        .doc("Converts string to UTF-16 encoded data.")
        .example_cpp(R"("test"_string.toUtf16();)");
    c.method<&String::toUtf32>(String::$toUtf32)
        .doc("Converts string to UTF-32 encoded data.")
        .example_cpp(R"("test"_string.toUtf32();)");
    c.method<&String::trimmed>(String::$trimmed)
        .doc("Returns string without leading and trailing whitespace characters.")
        .example_cpp(R"(" test "_string.trimmed();)");
    // The try forms return Result<String>, so they need their own decoder type, and a failure to
    // decode reaches the caller in the return value.
    c.method<static_cast<decoder<Result<String>>>(&String::tryFromUtf8)>(String::$tryFromUtf8, "data")
        .independent()
        .doc("Creates a string from valid UTF-8 encoded data.")
        .example_cpp(R"(String::tryFromUtf8( "test"_string.toUtf8() );)");
    c.method<static_cast<decoder<Result<String>>>(&String::tryFromUtf16)>(String::$tryFromUtf16, "data")
        .independent()
        .doc("Creates a string from valid UTF-16 encoded data.")
        .example_cpp(R"(String::tryFromUtf16( "test"_string.toUtf16() );)");
    c.method<static_cast<decoder<Result<String>>>(&String::tryFromUtf32)>(String::$tryFromUtf32, "data")
        .independent()
        .doc("Creates a string from valid UTF-32 encoded data.")
        .example_cpp(R"(String::tryFromUtf32( "test"_string.toUtf32() );)");
}

// Registers members that scripts read as properties, although C++ calls them as methods.
void define_properties(class_builder& c) {
    c.property<&String_Impl::length>("__len__")
        .overrides<I_Sequence<UInt16>>()
        .doc("Count of characters in the string.")
        .example_cpp(R"("test"_string.length();)");
    c.property<&String::isView>(String::$$isView)
        .doc("TRUE if the string is a view of external data without owning it.")
        .example_cpp(R"("test"_string.isView();)")
        .example_js_py("quor.String.isView( 'ABC' )");
}

void define_string(class_builder& c) {
    // The element type of I_Sequence has to be the one that the helpers name in overrides.
    c.extends<I_Cloneable, I_Immutable, I_Sequence<UInt16>>()
        .validator<&internal::string_validator>()
        .doc(
            "The 'String' class represents character strings.\n\n"
            "**C++**\n"
            "Quor uses UTF-16 to store strings, so it should be the preferred input data.")
        .example_cpp(R"(const auto s = "test"_string;)")
        .annotation("@cppNativeName", "std::string");
    define_protocol_members(c);
    define_magic_methods(c);
    define_named_methods(c);
    define_properties(c);
}

}  // namespace

// With constinit the definition must be a constant expression, so it is ready before dynamic
// initializers run. It holds pointers to functions; the members are added when define_string is
// called.
constinit internal::native_class String::definition{
    kCast, {.name = "String", .define = define_string, .table_hash = &String_Impl::hash}};

}  // namespace quor
