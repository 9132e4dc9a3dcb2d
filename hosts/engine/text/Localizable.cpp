#include "hosts/engine/text/Localizable.h"

#include <algorithm>
#include <utility>

#include "hosts/engine/text/Converters.h"
#include "hosts/engine/text/Unicode.h"

namespace kestrimor::engine {

Localizable::Localizable() : Localizable("UTF-16", &SharedConverter()) {}

Localizable::Localizable(std::string storageEncoding, qmx::I_Converter* converter)
    : mStorageEncoding(std::move(storageEncoding)), mConverter(converter) {}

qmx::I_Converter* Localizable::get_IndexConverter() const { return mConverter ? mConverter : &SharedConverter(); }

UChar* Localizable::ConvertToUnicode(char const* source, int length, UChar* target, int capacity,
                                     qmx::I_Converter const* converter) const {
    if (!converter) converter = get_IndexConverter();
    UString const text = Decode(View(source, length), *converter);
    std::size_t count = std::min<std::size_t>(text.size(), std::max(capacity, 0));
    if (count > 0 && count < text.size() && IsHighSurrogate(text[count - 1])) --count;
    return std::copy_n(text.data(), count, target);
}

char* Localizable::ConvertFromUnicode(UChar const* source, int length, char* target, int capacity,
                                      qmx::I_Converter const* converter) const {
    if (!converter) converter = get_IndexConverter();
    UStringView rest = View(source, length);
    std::string bytes = Encode(rest, *converter);

    // Only the converter knows where its characters end, so a text that is too long goes one by one.
    if (std::cmp_greater(bytes.size(), capacity)) {
        bytes.clear();
        while (!rest.empty()) {
            UChar units[2];
            std::string const next = Encode({units, PutCharacter(TakeCharacter(rest), units)}, *converter);
            if (std::cmp_greater(bytes.size() + next.size(), capacity)) break;
            bytes += next;
        }
    }
    return std::ranges::copy(bytes, target).out;
}

}  // namespace kestrimor::engine
