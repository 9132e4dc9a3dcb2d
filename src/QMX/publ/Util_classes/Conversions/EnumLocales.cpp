#include "QMX/publ/Util_classes/Conversions/EnumLocales.h"

#include <optional>
#include <string>
#include <string_view>

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Util_classes/Conversions/Localization.h"
#include "QMX/publ/Util_classes/Conversions/StConverters.h"

namespace qmx {
namespace {

constexpr char kDefaultLocale[] = "en";
constexpr unsigned kResultCapacity = 10;

class DefinitionScanner {
public:
    struct Quoted {
        std::string_view text;
        bool isLocaleName;
    };

    DefinitionScanner(char const* text, unsigned length) {
        if (text) mText = length > 0 ? std::string_view(text, length) : std::string_view(text);
        if (mText.empty()) Fail();
    }

    bool AtEnd() const { return mPosition == mText.size(); }
    bool InGroup() const { return mInGroup; }

    /// Passes one character, or one quoted text, which it returns.
    std::optional<Quoted> Step() {
        switch (mText[mPosition++]) {
            case '\'': return ReadQuoted();
            case '(': mInGroup = true; break;
            case ')': mInGroup = false; break;
            case ',': mExpectsLocaleName |= !mInGroup; break;
            case ':':
                if (mInGroup) Fail();
                break;
        }
        return std::nullopt;
    }

private:
    Quoted ReadQuoted() {
        std::size_t const start = mPosition;
        mPosition = std::min(mText.find('\'', start), mText.size());
        if (AtEnd()) Fail();
        return {mText.substr(start, mPosition++ - start), std::exchange(mExpectsLocaleName, false)};
    }

    [[noreturn]] void Fail() const { throw xExternalError(kErrEnumDefinitionSyntax, std::to_string(mPosition)); }

    std::string_view mText;
    std::size_t mPosition = 0;
    bool mInGroup = false;
    bool mExpectsLocaleName = false;
};

std::string NarrowForm(String const& text) {
    if (text.isSingleByte()) return {text.getBufferA(), static_cast<std::size_t>(text.length())};
    return std::string(StFromUTF16(text, GetConverter_UTF8()).view());
}

}  // namespace

smart_ptr<ArrayOfStrings> EnumType_GetLocales(String const& text) {
    std::string const narrow = NarrowForm(text);
    return EnumType_GetLocales(narrow.c_str(), static_cast<unsigned>(narrow.size()));
}

smart_ptr<ArrayOfStrings> EnumType_GetLocales(char const* text, unsigned length) {
    auto locales = make_smart<ArrayOfStrings>(kResultCapacity);
    locales->AddItem(kDefaultLocale);
    for (DefinitionScanner scanner(text, length); !scanner.AtEnd();) {
        auto const quoted = scanner.Step();
        if (quoted && quoted->isLocaleName) locales->AddItem(String(quoted->text));
    }
    return locales;
}

smart_ptr<ArrayOfStrings> EnumType_GetLocaleItems(String const& text, String const& locale) {
    std::string const narrow = NarrowForm(text);
    return EnumType_GetLocaleItems(narrow.c_str(), static_cast<unsigned>(narrow.size()), locale.getBufferA());
}

smart_ptr<ArrayOfStrings> EnumType_GetLocaleItems(char const* text, unsigned length, char const* locale) {
    auto items = make_smart<ArrayOfStrings>(kResultCapacity);
    std::string_view current = kDefaultLocale;
    DefinitionScanner scanner(text, length);
    while (!scanner.AtEnd() && (items->IsEmpty() || scanner.InGroup())) {
        auto const quoted = scanner.Step();
        if (!quoted) continue;
        if (quoted->isLocaleName) {
            current = quoted->text;
        } else if (locale && current == locale) {
            items->AddItem(String(quoted->text.data(), static_cast<int>(quoted->text.size()), GetConverter_UTF8()));
        }
    }
    return items;
}

}  // namespace qmx
