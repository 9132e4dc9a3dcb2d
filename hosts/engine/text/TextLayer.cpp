#include "hosts/engine/text/TextLayer.h"

#include <climits>
#include <functional>
#include <memory>

#include "QMX/publ/Base/Eternal.h"
#include "QMX/publ/Util_classes/Conversions/Localization.h"
#include "QMX/publ/Util_classes/Strings/TextHooks.h"
#include "hosts/engine/text/Converters.h"
#include "hosts/engine/text/EngineString.h"
#include "hosts/engine/text/Localizable.h"
#include "hosts/engine/text/Unicode.h"

namespace kestrimor::engine {
namespace {

// Single characters travel in ISO-8859-1, whose bytes are the first 256 code points.
UChar WidenCharacter(char character) { return static_cast<unsigned char>(character); }
char NarrowCharacter(UChar unit) { return unit <= UCHAR_MAX ? static_cast<char>(unit) : '?'; }

char NarrowToAscii(UChar unit) { return unit <= SCHAR_MAX ? static_cast<char>(unit) : '?'; }

/// Ends early at the source's terminator, since callers may give a limit in place of a length.
template <auto map, class From, class To>
To* MapText(From const* source, To* target, int count, bool terminate) {
    for (int i = 0; (count < 0 || i < count) && source[i] != 0; ++i) *target++ = map(source[i]);
    if (terminate) *target = 0;
    return target;
}

UChar* CopyText(UChar* target, UChar const* source, int count) {
    return MapText<std::identity{}>(source, target, count, false);
}

int Collate(UChar const* a, int lengthA, UChar const* b, int lengthB, qmx::I_Collator const*) {
    return CompareIgnoringCase(View(a, lengthA), View(b, lengthB));
}

/// Every text value has it, so threads would wait for each other at its count.
struct UncountedLocalizable final : Localizable {
    unsigned AddRef() const override { return 1; }
    unsigned Release() const override { return 1; }
};

/// It never changes, so it serves exclusive users as well.
qmx::smart_ptr<qmx::I_Localizable> SystemLocalizable() {
    static qmx::Eternal<UncountedLocalizable> localizable;
    return &*localizable;
}

void InstallTextHooks() {
    qmx::pku_strlen = [](UChar const* text) { return static_cast<int>(View(text).size()); };
    qmx::pku_a2u = MapText<WidenCharacter, char, UChar>;
    qmx::pku_u2a = MapText<NarrowToAscii, UChar, char>;
    qmx::pku_strncpy = CopyText;
    qmx::pku_strcmp_ua = [](UChar const* a, char const* b) { return View(a).compare(Decode(View(b))); };
    qmx::pku_stricmp_uu = [](UChar const* a, UChar const* b) { return CompareIgnoringCase(View(a), View(b)); };
    qmx::pku_strcoll_uu = Collate;
    qmx::pku_isdigit = [](UChar unit) { return unit >= '0' && unit <= '9'; };
    qmx::pFromDefaultCPToUnicode = WidenCharacter;
    qmx::pFromUnicodeToDefaultCP = NarrowCharacter;
}

void InstallCreators() {
    using namespace qmx::internal;
    pGetLocalizableSys_Shared = SystemLocalizable;
    pGetLocalizableSys_Exclusive = SystemLocalizable;
    pCreateConverter_void = [] { return MakeConverter(nullptr).release(); };
    pCreateConverter_a = [](char const* encoding) { return MakeConverter(encoding).release(); };
    // This engine behaves the same in every locale.
    pCreateLocale = [](char const*) { return std::make_unique<qmx::I_Locale>().release(); };
}

}  // namespace

void InstallTextLayer() {
    qmx::String::sFactory = &StringFactory();
    InstallTextHooks();
    InstallCreators();
}

}  // namespace kestrimor::engine
