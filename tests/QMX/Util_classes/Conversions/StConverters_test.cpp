/*
 * Exercises the scoped converters between UTF-8 and UTF-16, which keep short results inside the
 * object and longer ones elsewhere. Real conversions cover round trips, reuse and the storage
 * limit. TerseConverter stands in for a converter that refuses small targets without telling the
 * length it needs, which exposes the growth steps and the handling of unknown statuses. The last
 * test watches a reference count to see how long the source of the default converter is held.
 */
#include "QMX/publ/Util_classes/Conversions/StConverters.h"

#include <vector>

#include "QMX/publ/Util_classes/Conversions/Localization.h"
#include "hosts/engine/text/Localizable.h"
#include "tests/support/qmx/ScopedHook.h"
#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

using testing::ElementsAre;

/// Answers with `status` and no length until the target has room for 20 characters.
struct TerseConverter : I_Converter {
    explicit TerseConverter(int status) : refusal(status) {}

    unsigned char get_MaxCharSize() const override { return 4; }

    int FromUnicode(char* target, int capacity, UChar const*, int, int& status) const override {
        return Answer(target, capacity, status);
    }

    int ToUnicode(UChar* target, int capacity, char const*, int, int& status) const override {
        return Answer(target, capacity, status);
    }

    template <class Char>
    int Answer(Char* target, int capacity, int& status) const {
        // Recorded on each call, refused or not, so the list shows the sequence of retries. It is
        // mutable because the overridden methods are const.
        capacities.push_back(capacity);
        status = capacity < 20 ? refusal : kConversionDone;
        // Written even when the answer is a refusal, so the capacity must be at least 1.
        target[0] = 'k';
        return status == kConversionDone ? 1 : 0;
    }

    int refusal;
    mutable std::vector<int> capacities;
};

// Tells whether the text lies within the bytes of the conversion object itself. std::less and
// std::less_equal give a total order even for unrelated pointers, which the built-in operators do
// not promise.
template <class Conversion>
bool IsInline(Conversion const& conversion) {
    void const* const text = conversion.c_str();
    return std::less_equal<void const*>()(&conversion, text) && std::less<void const*>()(text, &conversion + 1);
}

TEST(ScopedConversions, RoundTripAndKeepUpTo63CharactersInline) {
    for (std::string const& text :
         {std::string(), std::string("é€😀"), std::string(63, 'a'), std::string(64, 'a'), std::string(61, 'a') + "€"}) {
        StToUTF16 const wide(text.c_str());
        StFromUTF16 const narrow(wide.begin(), wide.end(), "UTF-8");
        EXPECT_EQ(String(wide.c_str()), text.c_str());
        EXPECT_EQ(narrow.view(), text);
        EXPECT_EQ(narrow.c_str(), text);
        // The byte count of the source decides, not the length of the result: 61 letters and a
        // euro sign are 64 bytes, so the wide text leaves the object although it has just 62
        // units.
        EXPECT_EQ(IsInline(wide), text.size() <= 63) << text;
        EXPECT_EQ(IsInline(narrow), text.size() <= 63) << text;
    }
}

TEST(ScopedConversions, ANewConversionDropsThePreviousResult) {
    StFromUTF16 narrow(GetConverter_UTF8());
    EXPECT_STREQ(narrow.c_str(), "");
    // A hundred characters exceed the inline room, so the short text that follows has to replace a
    // result stored outside the object.
    narrow.Convert(String(0, 'x', 100));
    narrow.Convert("short"_u);
    EXPECT_STREQ(narrow.c_str(), "short");
    narrow.Convert(nullptr, 3);
    EXPECT_EQ(narrow.view(), "");
}

TEST(ScopedConversions, GrowWhenTheConverterGivesNoLength) {
    TerseConverter converter(kConversionTargetTooSmall);
    EXPECT_STREQ(StFromUTF16("ab"_u, -1, &converter).c_str(), "k");
    // Two units and a terminator give 3, then each try takes four times the last capacity plus
    // one, until 53 passes the 20 that the converter wants. The exchange empties the list for the
    // other direction, where the factor is two.
    EXPECT_THAT(std::exchange(converter.capacities, {}), ElementsAre(3, 13, 53));
    EXPECT_EQ(StToUTF16("ab", -1, &converter).view(), "k"_u);
    EXPECT_THAT(converter.capacities, ElementsAre(3, 7, 15, 31));
}

TEST(ScopedConversions, AnyOtherStatusIsAnInternalError) {
    TerseConverter converter(3);
    EXPECT_THAT([&] { StFromUTF16("ab"_u, -1, &converter); }, ThrowsCode<xInternalError>(kErrInternal));
    EXPECT_THAT([&] { StToUTF16("ab", -1, &converter); }, ThrowsCode<xInternalError>(kErrInternal));
}

TEST(ScopedConversions, HoldTheSystemLocalizableWhileTheyUseItsConverter) {
    static smart_ptr<I_Localizable> const localizable = make_smart<kestrimor::engine::Localizable>();
    // The object is static so that the lambda can name it without a capture.
    ScopedHook const hook(internal::pGetLocalizableSys_Exclusive, [] { return localizable; });
    {
        StFromUTF16 const narrow("text"_u);
        // One reference belongs to the static pointer above, the other to the living conversion.
        // The inner scope ends that conversion before the count is read again.
        EXPECT_EQ(localizable->get_RefsCount(), 2u);
    }
    EXPECT_EQ(localizable->get_RefsCount(), 1u);
}

}  // namespace
}  // namespace qmx::test
