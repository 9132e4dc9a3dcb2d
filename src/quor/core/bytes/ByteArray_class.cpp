#include <utility>

#include "quor/builtins/iteration/SequenceIterator.h"
#include "quor/builtins/scalars/value_class.h"
#include "quor/core/bytes/Base64Options.h"
#include "quor/core/bytes/byte_array_builder.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/class/conversion.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/module/module_builder.h"
#include "quor/core/text/script/sequence_members.h"

namespace quor {
namespace {

using internal::class_builder;

/// Picks one of the overloads of a member function.
template <class R, class Parameter>
using query = R (ByteArray::*)(Parameter) const;

struct ByteArray_Impl : internal::sequence_members<ByteArray, unsigned char> {
    static SequenceIterator<UInt8> iter(ByteArray const& self) { return SequenceIterator<UInt8>(self); }

    static ByteArray add(ByteArray const& self, operand const& other) {
        return visit(other, [&](auto const& tail) { return byte_array_builder(self).append(tail).build(); });
    }

    static bool isSame(ByteArray const& self, Any const& other) {
        ByteArray const bytes = ByteArray::cast(other);
        return bytes && bytes == self;
    }

    static Any tryConvertTo(ByteArray const& self, Class_Generic const& target) {
        if (target.get() == String::getClass().get()) return String::tryFromUtf8(self);
        return UnsupportedConversion();
    }

    static Result<ByteArray> construct(Any const& source) {
        if (ByteArray const bytes = ByteArray::cast(source)) return bytes;
        if (Integer const number = Integer::cast(source)) {
            if (std::in_range<unsigned char>(number.value()))
                return ByteArray(1, static_cast<unsigned char>(number.value()));
            return Error("[ByteArray] Value is out of range for a byte: {}."_string.arg(number));
        }
        if (String const text = String::cast(source)) return text.toUtf8();
        if (ByteArray const bytes =
                ByteArray::cast(internal::try_convert_to(source, ByteArray::getClass()).value_or(Any())))
            return bytes;
        return Error::invalidArgument(source);
    }

    static Result<ByteArray> fromBase64(ByteArray const& text) { return ByteArray::fromBase64(text); }
    static Result<ByteArray> fromHex(ByteArray const& text) { return ByteArray::fromHex(text); }

    static void validator(Class_Generic const& cls) {
        internal::install_constructors(cls, ByteArray(), closure<&construct>());
    }
};

void define_protocol_members(class_builder& c) {
    using Sequence = I_Sequence<UInt8>;
    c.method<&ByteArray::clone>("clone")
        .overrides<I_Cloneable>()
        .doc("Returns self (immutable).")
        .example_cpp(R"(ByteArray( "123" ).clone();)")
        .example_js("quor.ByteArray.clone( 'ABC' )")
        .example_py("quor.ByteArray.clone( bytearray([ 48, 49, 50 ]) )");
    c.method<&ByteArray::deepClone>("deepClone")
        .overrides<I_Cloneable>()
        .doc("Creates a fully independent copy with its own data.")
        .example_cpp(R"(ByteArray( "123" ).deepClone();)")
        .example_js("quor.ByteArray.deepClone( new Uint8Array([48, 49, 50]) )")
        .example_py("quor.ByteArray.deepClone( bytearray([ 48, 49, 50 ]) )");
    c.method<&ByteArray::at>("at")
        .overrides<Sequence>()
        .doc("Returns byte's value by it's index.")
        .example_cpp(R"(const char ch = ByteArray( "123" ).at( 0 );)")
        .example_js("quor.ByteArray.at( new Uint8Array([48, 49, 50]), 0 )")
        .example_py("quor.ByteArray.at( bytearray([ 48, 49, 50 ]), 0 )");
    c.method<&ByteArray_Impl::atOr>("atOr")
        .overrides<Sequence>()
        .doc("Returns byte's value by it's index or default value.")
        .example_cpp(R"(const char ch = ByteArray( "123" ).atOr( 4, 48 );)")
        .example_js("quor.ByteArray.atOr( new Uint8Array([48, 49, 50]), 4, 48 )")
        .example_py("quor.ByteArray.atOr( bytearray([ 48, 49, 50 ]), 4, 48 )");
    c.method<static_cast<query<bool, ByteArray const&>>(&ByteArray::contains)>("contains", "self, sub")
        .overrides<Sequence>()
        .doc("Returns TRUE if the bytearray contains a sub bytearray.")
        .example_cpp(R"(ByteArray( "123" ).contains( "23" );)")
        .example_js("quor.ByteArray.contains( 'ABC', 'BC' )")
        .example_py("quor.ByteArray.contains( b'012', b'12' )");
    c.method<static_cast<query<bool, unsigned char>>(&ByteArray::contains)>("contains", "self, byte")
        .overrides<Sequence>()
        .doc("Returns TRUE if the bytearray contains a byte.")
        .example_cpp(R"(ByteArray( "123" ).contains( '0' );)")
        .example_js("quor.ByteArray.contains( new Uint8Array([48, 49, 50]), 50 )")
        .example_py("quor.ByteArray.contains( b'012', 50 )");
    c.method<&ByteArray_Impl::count>("count", "self, value")
        .overrides<Sequence>()
        .doc("Returns count of occurrences of a value.")
        .example_cpp(R"(ByteArray( "1221" ).count( '2' );)");
    c.method<&ByteArray_Impl::find>("indexOf", "self, value, from")
        .overrides<Sequence>()
        .defaults(0)
        .doc("Returns index of value or -1 if not found.")
        .example_cpp(R"(ByteArray( "123" ).indexOf( '1' );)")
        .example_js("quor.ByteArray.indexOf( new Uint8Array([48, 49, 50]), 50 )")
        .example_py("quor.ByteArray.indexOf( b'012', 50 )");
    c.method<&ByteArray_Impl::iter>("iter")
        .overrides<Sequence>()
        .doc("Returns an iterator over the bytearray.")
        .example_cpp("for( const char ch : ByteArray().iter() ) {}")
        .example_js("[...quor.ByteArray.iter( new Uint8Array([48, 49, 50]) )]")
        .example_py("list( quor.ByteArray.iter( b'012' ) )");
    c.method<&ByteArray_Impl::lastIndexOf>("lastIndexOf", "self, other, from")
        .overrides<Sequence>()
        .defaults(-1)
        .doc("Searches for sub bytearray or byte beginning from the end.")
        .example_cpp(R"("test"_bytea.lastIndexOf( 't' );)");
    c.method<&ByteArray_Impl::sliced>("sliced", "self, start, stop")
        .overrides<Sequence>()
        .defaults(0, None())
        .doc("Returns new bytearray from part of the original bytearray.")
        .example_cpp(R"(ByteArray( "123" ).sliced( 1 );)")
        .example_js("quor.ByteArray.sliced( new Uint8Array([48, 49, 50]), 1 )")
        .example_py("quor.ByteArray.sliced( b'012', 1 )");
}

void define_magic_methods(class_builder& c) {
    c.method<&ByteArray_Impl::add>(Any::$__add__);
    c.method<&internal::init_signature<ByteArray, Any const&>>(Any::$__init__, "source")
        .independent()
        .defaults(None())
        .doc("Creates an empty bytearray or bytearray from an encoded string/byte.")
        .example_cpp(R"(const ByteArray b { "123\x0A"_bytea };)")
        .example_js_py("quor.ByteArray( '123\\x0A' )");
    c.method<&ByteArray_Impl::isSame>(Any::$__isSame__);
    c.method<&ByteArray::repeated>(Any::$__mul__);
    c.method<&ByteArray_Impl::tryConvertTo>(Any::$__tryConvertTo__, "self, class")
        .example_cpp(R"(const String s = ByteArray( "123" ).tryConvertTo<String>();)")
        .example_js("quor.ByteArray.tryConvertTo( new Uint8Array([48, 49, 50]), quor.String )")
        .example_py("quor.ByteArray.tryConvertTo( b'123', quor.String )");
}

void define_named_methods(class_builder& c) {
    c.method<&ByteArray::asNullTerminated>(ByteArray::$asNullTerminated)
        .doc("Returns self if 'nullTerminated' is TRUE, otherwise returns a copy with implicit null terminator.");
    c.method<&ByteArray_Impl::endsWith>(ByteArray::$endsWith, "self, other")
        .doc("Returns TRUE if the bytearray ends with the specified suffix.")
        .example_cpp(R"("test"_bytea.endsWith( "st"_bytea );)")
        .example_js("quor.ByteArray.endsWith( 'ABC', 'C' )")
        .example_py("quor.ByteArray.endsWith( b'ABC', b'C' )");
    c.method<&ByteArray_Impl::fromBase64>(ByteArray::$fromBase64, "str")
        .independent()
        .doc("Creates instance of bytearray from base64-encoded data.")
        .example_cpp(R"(const auto b = ByteArray::fromBase64( "QUJD"_bytea ).unwrap();)")
        .example_js_py("quor.ByteArray.fromBase64( 'QUJD' )");
    c.method<&ByteArray_Impl::fromHex>(ByteArray::$fromHex, "str")
        .independent()
        .doc("Creates instance of bytearray from hex-encoded data.")
        .example_cpp(R"(const auto b = ByteArray::fromHex( "C0d7"_string ).unwrap();)")
        .example_js_py("quor.ByteArray.fromHex( 'C0d7' )");
    c.method<&ByteArray::join>(ByteArray::$join, "self, parts")
        .doc(
            "Concatenates bytearrays (converts an object to bytearray, if need).\n"
            "The bytearray whose method is called is inserted in between each given element.")
        .example_cpp(R"(ByteArray( "-" ).join({ "AB"_bytea, "C"_bytea, 'D' });)")
        .example_js("quor.ByteArray.join( '-', [ 'A', 'B' ])")
        .example_py("quor.ByteArray.join( b'-', [ b'A', b'B' ] )");
    c.method<&ByteArray::paddedLeft>(ByteArray::$paddedLeft, "self, width, fill")
        .defaults(' ')
        .doc("Returns a copy of the bytearray left-padded to the specified width.")
        .example_cpp(R"(const auto b = "AB"_bytea.paddedLeft( 4, '_' );)");
    c.method<&ByteArray::paddedRight>(ByteArray::$paddedRight, "self, width, fill")
        .defaults(' ')
        .doc("Returns a copy of the bytearray right-padded to the specified width.")
        .example_cpp(R"(const auto b = "AB"_bytea.paddedRight( 4, '_' );)");
    c.method<&ByteArray::repeated>(ByteArray::$repeated, "self, count")
        .doc("Returns a copy of this bytearray repeated the specified number of times.")
        .example_cpp(R"(const auto b = "123"_bytea.repeat( 2 );)")
        .example_js("quor.ByteArray.repeated( 'ABC', 2 )")
        .example_py("quor.ByteArray.repeated( b'ABC', 2 )");
    c.method<&ByteArray_Impl::replaced>(ByteArray::$replaced, "self, from, to")
        .doc("Returns a new bytearray resulting from replacing all occurrences of sub bytearrays or bytes.")
        .example_cpp(R"(const auto ba = "test"_bytea.replaced( 'e', "_E_"_bytea );)");
    c.method<&ByteArray::reversed>(ByteArray::$reversed)
        .doc("Returns a new bytearray with reversed order of bytes.")
        .example_cpp(R"(const auto rev = "123"_bytea.reversed();)")
        .example_js("quor.ByteArray.reversed( 'ABC' )")
        .example_py("quor.ByteArray.reversed( b'ABC' )");
    static constinit internal::once<ByteArray> cell;  // Threads need not share its count.
    ByteArray const& comma = cell.get("comma", [] { return ","_bytea; });
    c.method<&ByteArray_Impl::split>(ByteArray::$split, "self, separator")
        .defaults(comma)
        .doc("Splits bytearray to list of sub bytearrays using specified separator.")
        .example_cpp(R"(const auto parts = "test1,test2"_bytea.split( ',' );)");
    c.method<&ByteArray_Impl::splitSkipEmpty>(ByteArray::$splitSkipEmpty, "self, separator")
        .defaults(comma)
        .doc("Splits bytearray to list of non-empty sub bytearrays using specified separator.")
        .example_cpp(R"(const auto parts = "test1,,test2"_bytea.splitSkipEmpty( ',' );)");
    c.method<&ByteArray_Impl::startsWith>(ByteArray::$startsWith, "self, other")
        .doc("Returns TRUE if the bytearray starts with the specified prefix.")
        .example_cpp(R"("test"_bytea.startsWith( "te"_bytea );)")
        .example_js("quor.ByteArray.startsWith( 'ABC', 'A' )")
        .example_py("quor.ByteArray.startsWith( b'ABC', b'A' )");
    c.method<static_cast<query<String, ByteArray::Base64Options const&>>(&ByteArray::toBase64)>(ByteArray::$toBase64,
                                                                                                "self, options")
        .defaults(ByteArray::Base64Options())
        .doc("Returns a base64 encoded copy of the bytearray.")
        .example_cpp(R"(const auto s = "ABC"_bytea.toBase64();)")
        .example_js("quor.ByteArray.toBase64( 'ABC' )")
        .example_py("quor.ByteArray.toBase64( b'ABC' )");
    c.method<&ByteArray::toHex>(ByteArray::$toHex)
        .doc("Returns a hex encoded copy of the bytearray.")
        .example_cpp(R"(const auto s = "ABC"_bytea.toHex();)")
        .example_js("quor.ByteArray.toHex( 'ABC' )")
        .example_py("quor.ByteArray.toHex( b'ABC' )");
}

void define_properties(class_builder& c) {
    c.property<&ByteArray::length>("__len__")
        .overrides<I_Sequence<UInt8>>()
        .doc("Count of bytes in the bytearray.")
        .example_cpp(R"(const size_t len = ByteArray( "123" ).length();)")
        .example_js("quor.ByteArray.length( 'ABC' )")
        .example_py("quor.ByteArray.length( b'ABC' )");
    c.property<&ByteArray::isNullTerminated>(ByteArray::$$isNullTerminated)
        .doc("TRUE if the byte array ends with an explicit or implicit (right after the last byte) null terminator");
    c.property<&ByteArray::isPrintableAscii>(ByteArray::$$isPrintableAscii)
        .doc("TRUE if all bytes in the bytearray are printable ASCII characters (from 32 to 126 inclusive).")
        .example_cpp(R"(ByteArray( "ABC" ).isPrintableAscii();)")
        .example_js("quor.ByteArray.isPrintableAscii( 'ABC' )")
        .example_py("quor.ByteArray.isPrintableAscii( b'ABC' )");
    c.property<&ByteArray::isValidUtf8>(ByteArray::$$isValidUtf8)
        .doc("TRUE if the bytearray is valid UTF-8.")
        .example_cpp(R"(ByteArray( "ABC" ).isValidUtf8();)")
        .example_js("quor.ByteArray.isValidUtf8( 'ABC' )")
        .example_py("quor.ByteArray.isValidUtf8( b'ABC' )");
    c.property<&ByteArray::isValidUtf16>(ByteArray::$$isValidUtf16)
        .doc("TRUE if the bytearray is valid UTF-16 in native endianness.")
        .example_cpp(R"(String( u"ABC" ).toUtf16().isValidUtf16();)")
        .example_js(R"(quor.ByteArray.isValidUtf16( "A\x00B\x00C\x00" ))")
        .example_py("quor.ByteArray.isValidUtf16( b'\\x41\\x00\\x42\\x00\\x43\\x00' )");
    c.property<&ByteArray::isView>(ByteArray::$$isView)
        .doc("TRUE if the bytearray is a view of external data without owning it.")
        .example_cpp(R"(ByteArray( "123" ).isView();)")
        .example_js("quor.ByteArray.isView( 'ABC' )")
        .example_py("quor.ByteArray.isView( b'ABC' )");
}

void define_byte_array(class_builder& c) {
    c.finalized()
        .extends<I_Cloneable, I_Immutable, I_Sequence<UInt8>>()
        .validator<&ByteArray_Impl::validator>()
        .doc(
            "A sequence of bytes, which may or may not be null-terminated.\n"
            "It can point to external data or manage its own memory.\n\n"
            "**C++**\n\n"
            "Use literal \"ABC\"_bytea to create instances.")
        .example_cpp(R"("ABC"_bytea.toBase64();)")
        .example_js_py("quor.ByteArray.toBase64( 'ABC' )")
        .enums(ByteArray::Base64Options::getClass());
    define_protocol_members(c);
    define_magic_methods(c);
    define_named_methods(c);
    define_properties(c);
}

internal::class_registration const registration(ByteArray::Base64Options::definition);

}  // namespace

constinit internal::native_class ByteArray::definition{kCast, {.name = "ByteArray", .define = define_byte_array}};

}  // namespace quor
