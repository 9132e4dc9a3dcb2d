#include "hosts/engine/text/Converters.h"

#include <utf8proc.h>

#include <algorithm>
#include <array>
#include <climits>
#include <cstdint>

#include "QMX/publ/Base/Eternal.h"
#include "QMX/publ/Base/xException.h"
#include "hosts/engine/text/Unicode.h"

namespace kestrimor::engine {
namespace {

struct Utf8 {
    static constexpr unsigned char kMaxBytesPerUnit = 3;

    static char32_t Take(std::string_view& text) {
        utf8proc_int32_t character;
        auto const size = utf8proc_iterate(reinterpret_cast<utf8proc_uint8_t const*>(text.data()),
                                           static_cast<utf8proc_ssize_t>(text.size()), &character);
        text.remove_prefix(size > 0 ? size : 1);
        return size > 0 ? character : kReplacementCharacter;
    }

    static std::size_t Put(char32_t character, char* bytes) {
        if (IsHighSurrogate(character) || IsLowSurrogate(character)) character = kReplacementCharacter;
        return utf8proc_encode_char(character, reinterpret_cast<utf8proc_uint8_t*>(bytes));
    }
};

struct Latin1 {
    static constexpr unsigned char kMaxBytesPerUnit = 1;

    static char32_t Take(std::string_view& text) {
        unsigned char const byte = text.front();
        text.remove_prefix(1);
        return byte;
    }

    static std::size_t Put(char32_t character, char* bytes) {
        bytes[0] = character <= UCHAR_MAX ? static_cast<char>(character) : '?';
        return 1;
    }
};

/// Every encoding here spells ASCII alike. Copies as much of the ASCII start as fits, and returns its length.
template <class From, class To>
std::size_t CopyAscii(From const* source, std::size_t length, To* target, int capacity) {
    std::size_t const most = std::min<std::size_t>(length, std::max(capacity, 0));
    std::size_t count = 0;
    for (; count < most && static_cast<unsigned>(source[count]) <= SCHAR_MAX; ++count)
        target[count] = static_cast<To>(source[count]);
    return count;
}

/// Writes whole characters while they fit, and measures the rest.
template <auto take, auto put, class Source, class Target>
int Transcode(Source source, Target* target, int capacity, int& status) {
    std::int64_t length = 0;
    while (true) {
        if (length < capacity) {
            auto const plain =
                CopyAscii(source.data(), source.size(), target + length, static_cast<int>(capacity - length));
            source.remove_prefix(plain);
            length += static_cast<std::int64_t>(plain);
        }
        if (source.empty()) break;
        Target units[4];
        auto const count = static_cast<std::int64_t>(put(take(source), units));
        if (length + count <= capacity) std::copy_n(units, count, target + length);
        length += count;
    }
    if (length < capacity) target[length] = 0;
    status = length <= capacity ? qmx::kConversionDone : qmx::kConversionTargetTooSmall;
    return static_cast<int>(std::min<std::int64_t>(length, INT_MAX));
}

template <class Codec>
class Converter final : public qmx::I_Converter {
public:
    static std::unique_ptr<I_Converter> Make() { return std::make_unique<Converter>(); }

    static I_Converter& Shared() {
        static qmx::Eternal<Converter> converter;
        return *converter;
    }

    unsigned char get_MaxCharSize() const override { return Codec::kMaxBytesPerUnit; }

    int FromUnicode(char* target, int capacity, UChar const* source, int length, int& status) const override {
        return Transcode<TakeCharacter, Codec::Put>(View(source, length), target, capacity, status);
    }

    int ToUnicode(UChar* target, int capacity, char const* source, int length, int& status) const override {
        return Transcode<Codec::Take, PutCharacter>(View(source, length), target, capacity, status);
    }
};

struct Encoding {
    std::string_view key;
    std::unique_ptr<qmx::I_Converter> (*make)();
    qmx::I_Converter& (*shared)();
};

constexpr std::array kEncodings{
    Encoding{"UTF8", Converter<Utf8>::Make, Converter<Utf8>::Shared},
    Encoding{"ISO88591", Converter<Latin1>::Make, Converter<Latin1>::Shared},
};

Encoding const& FindEncoding(char const* name) {
    if (!name) return kEncodings.front();
    std::string key;
    for (char const c : std::string_view(name)) {
        if (c != '-') key += c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c;
    }
    auto const found = std::ranges::find(kEncodings, key, &Encoding::key);
    if (found == kEncodings.end()) throw qmx::xFeatureError(qmx::kErrFeatureNotSupported, name);
    return *found;
}

/// Tries a target of the source's length first, or a larger one for a short text, so that one pass is enough; and then
/// one of the length that the converter asks for.
template <class Result, class Source, class Conversion>
Result ConvertWhole(Source text, qmx::I_Converter const& converter, Conversion conversion) {
    using Unit = typename Result::value_type;
    int status = qmx::kConversionFailed;
    auto const attempt = [&](Unit* target, std::size_t capacity) {
        status = qmx::kConversionDone;
        return (converter.*conversion)(target, static_cast<int>(capacity), text.data(), static_cast<int>(text.size()),
                                       status);
    };

    Result result;
    int length = 0;
    if (std::array<Unit, 256> room; text.size() <= room.size()) {
        length = attempt(room.data(), room.size());
        if (status <= qmx::kConversionDone) return Result(room.data(), length);
    } else if (text.size() <= INT_MAX) {
        result.resize(text.size());
        length = attempt(result.data(), result.size());
    }
    if (status == qmx::kConversionTargetTooSmall) {
        result.resize(length);
        length = attempt(result.data(), result.size());
    }
    if (status > qmx::kConversionDone) qmx::ThrowInternalError(qmx::kErrInternal, __FILE__, __func__, __LINE__);
    result.resize(length);
    return result;
}

}  // namespace

std::unique_ptr<qmx::I_Converter> MakeConverter(char const* encoding) { return FindEncoding(encoding).make(); }

qmx::I_Converter& SharedConverter(char const* encoding) { return FindEncoding(encoding).shared(); }

UString Decode(std::string_view text, qmx::I_Converter const& converter) {
    return ConvertWhole<UString>(text, converter, &qmx::I_Converter::ToUnicode);
}

std::string Encode(UStringView text, qmx::I_Converter const& converter) {
    return ConvertWhole<std::string>(text, converter, &qmx::I_Converter::FromUnicode);
}

}  // namespace kestrimor::engine
