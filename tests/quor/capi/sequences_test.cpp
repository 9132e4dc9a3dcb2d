/*
 * Reads sequences from C, one item at a time or many at once through the variadic binding, where a
 * tag says how to store an item and a 0 ends the list. The tests pin down how many bytes are
 * written, which numbers are refused, what failed targets hold and how long a borrowed text stays
 * valid. They also separate errors that are stored in the slot from those that are merely
 * returned. The fixture from handles.h checks after each test that the slot is empty.
 */
#include <array>

#include "quor/builtins/collections/List.h"
#include "tests/quor/capi/handles.h"

namespace quor::test {
namespace {

TEST_F(CInterface, BindingWritesExactlyTheWidthOfEachTag) {
    // This byte appears in no stored form of -1, so a byte that still has it was not written. For
    // 't', bytes 0 and 1 change and the other 14 stay.
    constexpr uint8_t kGuard = 0xAA;
    std::pair<std::string_view, int> const rows[] = {{"bcC", 1}, {"tT", 2}, {"iIf", 4}, {"hHlLd", 8}};
    for (auto [tags, width] : rows) {
        for (char tag : tags) {
            std::array<uint8_t, 16> target;
            target.fill(kGuard);
            EXPECT_TRUE(Quor_Sequence_Bind_Variadic(lent(tuple({-1})), tag, target.data(), 0)) << tag;
            for (int i = 0; i < std::ssize(target); ++i) EXPECT_EQ(target[i] != kGuard, i < width) << tag << i;
        }
    }
}

TEST_F(CInterface, BindingRefusesANumberThatWouldBecomeAnother) {
    struct Row {
        char tag;
        int64_t number;
        std::string_view refusal;
    };
    // An empty refusal means the number is accepted. 4294967298 is 2^32 + 2 and would turn into 2,
    // so 'i' refuses it, while 'I' takes 4294967295 as an unsigned value. The byte tag 'c' does
    // not refuse 258.
    for (auto [tag, number, refusal] :
         {Row{'i', 4294967298, "4294967298 needs more than 32 bits."}, Row{'I', 4294967295, ""},
          Row{'i', -2147483649, "-2147483649 needs more than 32 bits."}, Row{'t', -32768, ""},
          Row{'t', 65536, "65536 needs more than 16 bits."}, Row{'c', 258, ""}}) {
        int32_t target = 7;
        EXPECT_EQ(Quor_Sequence_Bind_Variadic(lent(list({number})), tag, &target, 0), refusal.empty()) << tag << number;
        EXPECT_EQ(Quor_Error_Occurred() ? take_error() : "", refusal);
    }
}

TEST_F(CInterface, ItemsAreReadWhateverTheSlotHolds) {
    Any const items = list({0x1234, 0.1, "é", String(u"abcdef").sliced(1, 3), list({}), 9});
    // Reading must succeed despite this older Error and must leave it in place until the end.
    leave_stale_error();
    int8_t low = 0;
    float rounded = 0;
    char const* utf8 = nullptr;
    char16_t const* slice = nullptr;
    Quor_Object* object = nullptr;
    // '?' uses up neither an item nor a pointer, so the other six tags match the six items. A null
    // target skips its item.
    ASSERT_TRUE(Quor_Sequence_Bind_Variadic(lent(items), 'c', &low, '?', 'f', &rounded, 's', &utf8, 'u', &slice, 'o',
                                            &object, 'o', nullptr, 0));
    EXPECT_EQ(low, 0x34);
    EXPECT_EQ(rounded, 0.1f);
    EXPECT_STREQ(utf8, "é");
    // The view is measured up to the terminator, so the slice must come with its own and not run
    // on into "def".
    EXPECT_EQ(std::u16string_view(slice), u"bc");
    // The tag 'o' hands out a new reference, which has to be released.
    EXPECT_TRUE(List_Generic::cast(owned(object)));

    // A negative index counts from the end.
    EXPECT_EQ(Quor_Sequence_At_Int64(lent(items), -1), 9);
    EXPECT_FALSE(Quor_Sequence_At_Bool(lent(items), 4));
    // The fallback is used because index 6 is past the end; index 1 below exists, so its fallback
    // is ignored.
    EXPECT_EQ(Quor_Sequence_AtOr_Int64(lent(items), 6, 7), 7);
    EXPECT_EQ(Quor_Sequence_AtOr_Double(lent(items), 1, 7), 0.1);
    EXPECT_TRUE(Quor_Sequence_AtOr_Bool(lent(items), 6, true));
    // This Error is returned without being stored, which is why the slot still holds "stale".
    EXPECT_EQ(error_of(owned(Quor_Sequence_At(lent(items), 6))), "Index out of range: 6.");
    EXPECT_EQ(take_error(), "stale");
}

TEST_F(CInterface, ABindingStopsAtTheFirstNumberAfterAFailure) {
    Any const items = list({1, 2});
    std::array targets{-1, -1, -1, -1};
    auto& [a, b, c, d] = targets;
    EXPECT_FALSE(Quor_Sequence_Bind_Variadic(lent(items), 'i', &a, 0));
    EXPECT_EQ(take_error(), "Arguments count mismatch.");

    EXPECT_FALSE(Quor_Sequence_Bind_Variadic(lent(items), 'i', &a, 'i', &b, 'i', &c, 'i', &d, 0));
    EXPECT_EQ(take_error(), "Index out of range: 2.");
    // The third read fails and sets its target to 0; the fourth is not reached and keeps -1.
    EXPECT_EQ(targets, (std::array{1, 2, 0, -1}));

    char const* text = "";
    Quor_Object* object = nullptr;
    EXPECT_FALSE(Quor_Sequence_Bind_Variadic(lent(items), 's', &text, 'o', &object, 0));
    EXPECT_EQ(take_error(), "[Quor_String_Value_Utf8] Not a string: 1.");
    EXPECT_EQ(text, nullptr);
    // After the failed text, which sets its target to null, the object tag is still served. Its
    // reference needs releasing even though the binding reported failure.
    EXPECT_EQ(owned(object), 2);
}

TEST_F(CInterface, ATextThatNobodyKeepsLivesUntilTheNextBinding) {
    Any weak;
    auto const make_text = [&] {
        String const text("made on access");
        // The weak reference watches the text without keeping it alive.
        weak = owned(Quor_WeakRef_New(lent(text)));
        return text;
    };
    char const* text = nullptr;
    // The list and its lazy item die at the end of this statement, so from then on the binding
    // itself must hold the text.
    ASSERT_TRUE(
        Quor_Sequence_Bind_Variadic(lent(list({lazy(make_text, Computed_Generic::Policy::CACHED)})), 's', &text, 0));
    ASSERT_FALSE(Quor_None_Check(lent(weak)));
    EXPECT_STREQ(text, "made on access");
    // Even a binding without tags lets go of the earlier text, and `text` must not be read after
    // this.
    EXPECT_TRUE(Quor_Sequence_Bind_Variadic(lent(list({})), 0));
    EXPECT_TRUE(Quor_None_Check(lent(weak)));
}

TEST_F(CInterface, AnErrorInPlaceOfTheSequenceIsHandedBack) {
    Any const failing = lazy([] { return Error("mine"); });
    // The lazy value itself comes back, not the Error it evaluates to, while the slot receives
    // that Error.
    EXPECT_EQ(owned(Quor_Sequence_AtOr(lent(failing), 0, nullptr)).get(), failing.get());
    EXPECT_EQ(take_error(), "mine");
    EXPECT_EQ(error_of(owned(Quor_List_Append(lent(5), nullptr))), "Not a 'List': 5.");
    EXPECT_EQ(take_error(), "Not a 'List': 5.");
}

TEST_F(CInterface, ARefusedAppendLeavesTheSlotAlone) {
    Any const items = owned(Quor_List_New());
    EXPECT_EQ(owned(Quor_List_Append(lent(items), lent(1))).get(), None().get());
    call_quor("freeze", items);
    // The refusal is just the return value. The slot stays empty, as the fixture confirms, so a
    // host has to look at the result.
    EXPECT_EQ(owned(Quor_List_Append(lent(items), lent(2))).get(), Error::frozen().get());
    EXPECT_EQ(Quor_Sequence_Length(lent(items)), 1);
}

}  // namespace
}  // namespace quor::test
