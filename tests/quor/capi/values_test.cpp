/*
 * Exercises the C interface for values: kind checks, readers, constructors, setters and getters
 * that work on `Quor_Object*` handles. The tests pass a value in through lent() and wrap a
 * returned handle in owned(). Failures are reported through an error slot that belongs to the
 * calling thread, and take_error() reads it, giving "none" when it is empty. Because calls share
 * that slot, the tests read it right after the call they expect to fail. Several tests plant a
 * stale error first, which shows whether a call leaves the slot alone or empties it.
 */
#include <cmath>
#include <cstring>
#include <functional>
#include <thread>

#include "quor/builtins/lazy/EvaluationScope.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/core/boxed/Boxed.h"
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/class/builders/class_builder.h"
#include "tests/quor/capi/handles.h"

namespace quor::test {
namespace {

using namespace std::literals;

TEST_F(CInterface, EachCheckAcceptsItsOwnKindAlsoBehindAWeakReference) {
    // The loop below crosses the twelve checks with the twelve values, 144 pairs in all. A value
    // added here must therefore satisfy its own row's check and none of the others.
    std::pair<bool (*)(Quor_Object*), Any> const rows[] = {
        {Quor_Boolean_Check, false},       {Quor_Boxed_Check, Boxed<void*>(nullptr)},
        {Quor_ByteArray_Check, "a"_bytea}, {Quor_Error_Check, Error("e")},
        {Quor_Float_Check, 1.5},           {Quor_Integer_Check, 1000},
        {Quor_List_Check, list({})},       {Quor_Invokable_Check, closure([] {})},
        {Quor_None_Check, Any()},          {Quor_String_Check, "a"},
        {Quor_Tuple_Check, tuple({1})},    {Quor_Undefined_Check, Undefined()}};
    for (auto const& [check, own] : rows) {
        // The function pointers serve as the identity of a row: for 1.5, Quor_Float_Check has to
        // accept and Quor_Integer_Check has to refuse.
        for (auto const& [own_check, value] : rows) EXPECT_EQ(check(lent(value)), check == own_check) << own << value;
        // A weak reference answers to two checks at once, that of its target's kind and
        // Quor_WeakRef_Check, while the target itself, tested on the line after, is no weak
        // reference.
        Any const weak = owned(Quor_WeakRef_New(lent(own)));
        EXPECT_TRUE(check(lent(weak)) && Quor_WeakRef_Check(lent(weak))) << own;
        EXPECT_FALSE(Quor_WeakRef_Check(lent(own)) || Quor_Class_Check(lent(own)) || Quor_Lazy_Check(lent(own))) << own;
    }
    // The accepting case for classes stands outside the table because the loop asserts that no row
    // holds a class.
    EXPECT_TRUE(Quor_Class_Check(lent(Integer::getClass())));
}

TEST_F(CInterface, ReadersRefuseAnotherKindAndPassAnErrorOn) {
    // The -7 is a marker that no real length can equal. The readers that take `&length` must leave
    // it untouched when they fail, which is checked after the loop.
    int length = -7;
    // Converting to `bool` lets one table hold readers with different result types: 0, 0.0 and a
    // null pointer all count as the failure value.
    std::pair<std::function<bool(Quor_Object*)>, std::string> const rows[] = {
        {Quor_Integer_Value, "[Quor_ToInt64] Not an integer: "},
        {Quor_Float_Value, "Not a 'Float': "},
        {Quor_Boxed_Value, "Not a 'Boxed': "},
        {Quor_Lazy_Evaluate, "Not a 'Lazy': "},
        {Quor_Lazy_IsEvaluated, "Not a 'Lazy': "},
        {Quor_Sequence_Length, "Not an 'I_Sequence': "},
        {Quor_Invokable_ParameterCount, "Not an 'I_Callable': "},
        {[&](auto* o) { return Quor_ByteArray_Data(o, &length); }, "Not a 'ByteArray': "},
        {[&](auto* o) { return Quor_String_Value_Utf8(o, &length); }, "[Quor_String_Value_Utf8] Not a string: "},
        {[&](auto* o) { return Quor_String_Value_Utf16(o, &length); }, "[Quor_String_Value_Utf16] Not a string: "},
        {[&](auto* o) { return Quor_String_ToWideString(o, &length); }, "Not a string: "},
        {[](auto* o) { return Quor_Sequence_At_Int64(o, 0); }, "[Quor_Sequence_At] Not a sequence: "},
        {[](auto* o) { return Quor_Sequence_AtOr_Int64(o, 0, 7); }, "[Quor_Sequence_AtOr] Not a sequence: "}};
    Any const other = map({});
    Error const error("mine");
    for (auto const& [read, refusal] : rows) {
        EXPECT_FALSE(read(lent(other))) << refusal;
        // A refusal ends with the refused value as text, so the expected message is the prefix
        // followed by the printed map and a full stop.
        EXPECT_EQ(take_error(), refusal + "{}."_string.arg(other).c_str());
        // A lazy value that evaluates to an error is no value of the wrong kind. The reader has to
        // store that very error, compared by object, instead of wrapping it in its own refusal.
        EXPECT_FALSE(read(lent(lazy([&] { return error; })))) << refusal;
        EXPECT_EQ(owned(Quor_Error_Occurred_Take()).get(), error.get()) << refusal;
    }
    EXPECT_EQ(length, -7);
    // A null handle is refused like a value of another kind, and the place of the value in the
    // message stays empty.
    EXPECT_FALSE(Quor_Error_Message(nullptr));
    EXPECT_EQ(take_error(), "Not an 'Error': .");
}

TEST_F(CInterface, ScalarsAreConvertedAndLeaveAnEarlierErrorAlone) {
    // None of the successful conversions below may touch the slot, so "stale" is still there at
    // the end. A filled slot after such a call is therefore no proof that this call failed.
    leave_stale_error();
    EXPECT_EQ(Quor_Integer_Value(lent(owned(Quor_Integer_New(INT64_MIN)))), INT64_MIN);
    // Equal numbers can be two different objects, so callers have to compare values and not
    // handles.
    EXPECT_NE(lent(owned(Quor_Integer_New(1))), lent(1));
    // Comparing with == would not do here, since -0.0 equals 0.0; the sign bit tells them apart.
    EXPECT_TRUE(std::signbit(Quor_Float_Value(lent(owned(Quor_Float_New(-0.0))))));
    EXPECT_EQ(Quor_Float_Value(lent(3)), 3.0);
    EXPECT_TRUE(Quor_Boolean_Value(lent("a")));
    // An empty list and a null handle both read as false, and neither counts as a failure.
    EXPECT_FALSE(Quor_Boolean_Value(lent(list({}))) || Quor_Boolean_Value(nullptr));
    // Three references are dropped, and the shared constant must still be there and read as true.
    for (int i = 0; i < 3; ++i) Quor_DecRef(Quor_TRUE());
    EXPECT_TRUE(Quor_Boolean_Value(Quor_TRUE()));
    EXPECT_EQ(take_error(), "stale");
}

TEST_F(CInterface, TheSlotBelongsToItsThreadAndEndsWithIt) {
    // Declared outside the thread so that the reference can be examined after the thread has
    // ended.
    Any weak;
    std::thread([&] {
        leave_stale_error();
        // The slot keeps its hold on the error here. The weak reference adds none, so the error
        // lives just as long as the slot does.
        weak = owned(Quor_WeakRef_New(Quor_Error_Occurred()));
        EXPECT_FALSE(Quor_None_Check(lent(weak)));
    }).join();
    // The join comes first, so the write to `weak` is visible here. This thread's own slot never
    // saw the error, and the error itself went away with the other thread.
    EXPECT_FALSE(Quor_Error_Occurred());
    EXPECT_FALSE(Quor_WeakRef_Resolve(lent(weak)));
}

TEST_F(CInterface, TextGoesThroughEveryPairOfEncodings) {
    // The text mixes widths and has a NUL inside, so a wrong count shows up. In UTF-8 it takes 1 +
    // 1 + 2 + 4 = 8 bytes, in UTF-16 1 + 1 + 1 + 2 = 5 units. The `sv` suffix keeps the part
    // behind the NUL.
    constexpr auto utf8 = "a\0é😀"sv;
    constexpr auto utf16 = u"a\0é😀"sv;
    constexpr auto wide = L"a\0é😀"sv;
    for (Any const& text : {owned(Quor_String_New_Utf8_Len(utf8.data(), utf8.size())),
                            owned(Quor_String_New_Utf16_Len(utf16.data(), utf16.size())),
                            owned(Quor_String_New_WideString_Len(wide.data(), wide.size()))}) {
        int length = 0;
        char const* const bytes = Quor_String_Value_Utf8(lent(text), &length);
        EXPECT_EQ(std::string_view(bytes, length), utf8);
        // The length pointer is optional, and asking again lends the same buffer.
        EXPECT_EQ(Quor_String_Value_Utf8(lent(text), nullptr), bytes);
        char16_t const* const units = Quor_String_Value_Utf16(lent(text), &length);
        EXPECT_EQ(std::u16string_view(units, length), utf16);
        // Unlike the two readers above, this one hands out a copy that the caller has to release
        // with Quor_FreeWideString().
        wchar_t* const copy = Quor_String_ToWideString(lent(text), &length);
        // Reading one unit more than the reported length shows that a terminator follows and is
        // not counted.
        EXPECT_EQ(std::wstring_view(copy, length + 1), std::wstring(wide) + L'\0');
        Quor_FreeWideString(copy);
    }
    // Null text, empty text, a negative length and null with a positive length all end at the same
    // object as String(), which is why the handles can be compared directly.
    for (Quor_Object* empty :
         {Quor_String_New_Utf8(nullptr), Quor_String_New_Utf16(u""), Quor_String_New_WideString(L""),
          Quor_String_New_Utf8_Len("a", -1), Quor_String_New_Utf16_Len(nullptr, 4)})
        EXPECT_EQ(empty, lent(String()));
}

TEST_F(CInterface, ATextThatChangesIsLentWithItsOwnLength) {
    // Odd calls of toString give one 'x' and even calls give 1000, so a pointer and a length taken
    // from different calls would not fit together.
    int calls = 0;
    internal::class_builder c("Changing");
    c.extends<String>()
        .method("toString", closure([&](Any const&) { return String(++calls % 2 ? 1 : 1000, u'x'); }))
        .overrides<String>();
    Any const text = c.unwrap().allocateInstance().unwrap();
    for (int i = 0; i < 4; ++i) {
        int length = 0;
        char const* const bytes = Quor_String_Value_Utf8(lent(text), &length);
        EXPECT_EQ(std::strlen(bytes), length);
        char16_t const* const units = Quor_String_Value_Utf16(lent(text), &length);
        EXPECT_EQ(std::char_traits<char16_t>::length(units), length);
        // Shifts the parity. If each reader asks once, the UTF-8 reader meets the short text in
        // one pass and the long one in the next, instead of the same length in all four.
        ++calls;
    }

    // As other threads do in the meantime.
    auto const ask_often = [&] {
        // A hundred more conversions give a buffer that is shared or freed too early the chance to
        // be overwritten.
        for (int i = 0; i < 100; ++i) (void)String::cast(text).view();
    };
    char const* const bytes = Quor_String_Value_Utf8(lent(text), nullptr);
    // Which of the two lengths was lent is not fixed, so it is measured before the text is asked
    // for again and serves as the expectation afterwards.
    size_t const length = std::strlen(bytes);
    ask_often();
    EXPECT_EQ(bytes, std::string(length, 'x'));

    char const* bound = nullptr;
    // The same promise holds for text bound out of a sequence. The list is a temporary that ends
    // with this statement, while `text` lives on.
    ASSERT_TRUE(Quor_Sequence_Bind_Variadic(lent(list({text})), 's', &bound, 0));
    size_t const bound_length = std::strlen(bound);
    ask_often();
    EXPECT_EQ(bound, std::string(bound_length, 'x'));
}

TEST_F(CInterface, ByteArraysCopyLendOrZeroTheirBytes) {
    uint8_t const bytes[] = {1, 0, 3};
    Any const copy = owned(Quor_ByteArray_New(bytes, 3));
    EXPECT_EQ(ByteArray::cast(copy).view(), "\1\0\3"sv);
    EXPECT_NE(Quor_ByteArray_Data(lent(copy), nullptr), bytes);
    // NewStatic lends the caller's own bytes, so that buffer must outlive the array, whereas
    // Quor_ByteArray_New has copied them.
    EXPECT_EQ(Quor_ByteArray_Data(lent(owned(Quor_ByteArray_NewStatic(bytes, 3))), nullptr), bytes);
    // Null with a length asks for that many zero bytes here, but gives an empty array in NewStatic
    // below.
    EXPECT_EQ(ByteArray::cast(owned(Quor_ByteArray_New(nullptr, 40))).view(), std::string(40, '\0'));
    for (Any const& empty : {owned(Quor_ByteArray_New(bytes, -1)), owned(Quor_ByteArray_NewStatic(nullptr, 3))}) {
        int length = -1;
        // An empty array still has a data pointer that is not null, so null is left to mean
        // failure.
        EXPECT_TRUE(Quor_ByteArray_Data(lent(empty), &length));
        EXPECT_EQ(length, 0);
    }
}

TEST_F(CInterface, ALengthBeyondIntIsAFailure) {
    uint8_t const never_read = 0;
    // The length is 4294967297, which would become a plausible 1 if it were cut down to a 32-bit
    // `int`. Only the address of `never_read` matters, since both calls must fail before they
    // touch a byte.
    ByteArray const huge = ByteArray::fromRawDataUnsafe(&never_read, (int64_t{1} << 32) + 1);
    EXPECT_FALSE(Quor_ByteArray_Data(lent(huge), nullptr));
    EXPECT_EQ(take_error(), "The length does not fit an 'int': 4294967297.");
    // The 0 returned on failure is also the length of an empty sequence; the error slot tells the
    // two apart.
    EXPECT_EQ(Quor_Sequence_Length(lent(huge)), 0);
    EXPECT_EQ(take_error(), "The length does not fit an 'int': 4294967297.");
}

TEST_F(CInterface, ADeleterRunsOnceWithTheAddressOfThePointer) {
    int deletions = 0;
    // The deleter receives the address of the stored pointer and not the pointer itself, hence the
    // two dereferences. Quor_Boxed_Value() returns an address of the same sort.
    Any box = owned(Quor_Boxed_New(&deletions, [](void* address) { ++**static_cast<int**>(address); }));
    EXPECT_EQ(*static_cast<int**>(Quor_Boxed_Value(lent(box))), &deletions);
    // The clone shares the pointer with the box, so the deleter waits for the last of the two: the
    // count is 0 after the box is dropped and 1 after the clone.
    Any clone = Boxed_Generic::cast(box).box()->clone();
    box = {};
    EXPECT_EQ(deletions, 0);
    clone = {};
    EXPECT_EQ(deletions, 1);
    EXPECT_EQ(*static_cast<int**>(Quor_Boxed_Value(lent(owned(Quor_Boxed_New(&deletions, nullptr))))), &deletions);
}

TEST_F(CInterface, LazyValuesAreEvaluatedByReadersButNotByTheirCheck) {
    int runs = 0;
    Any const value = lazy([&] { return 41 + ++runs; });
    EXPECT_TRUE(Quor_Lazy_Check(lent(value)));
    EXPECT_EQ(runs, 0);
    // The closure had not run before this line, yet the answer is true, so asking evaluates the
    // value. The 42 below is 41 + 1 and shows that the closure ran just once.
    EXPECT_TRUE(Quor_Lazy_IsEvaluated(lent(value)));
    EXPECT_EQ(owned(Quor_Lazy_Evaluate(lent(value))), 42);

    auto const cached = lazy([&] { return "run {}"_string.arg(++runs); }, Computed_Generic::Policy::CACHED);
    // This is run 2. The text lent here must stay readable after the value is invalidated and
    // computed again as run 3.
    char const* const first = Quor_String_Value_Utf8(lent(cached), nullptr);
    cached.invalidate();
    EXPECT_STREQ(Quor_String_Value_Utf8(lent(cached), nullptr), "run 3");
    EXPECT_STREQ(first, "run 2");

    cached.invalidate();
    // Run 4 is read through a weak reference that is gone after this statement. `lender` then
    // watches the text without holding it, so after the invalidation something else must have kept
    // the lent text alive.
    Quor_String_Value_Utf8(lent(owned(Quor_WeakRef_New(lent(cached)))), nullptr);
    Any const lender = owned(Quor_WeakRef_New(lent(cached.evaluate())));
    cached.invalidate();
    EXPECT_EQ(cached.evaluate(), "run 5");
    EXPECT_FALSE(Quor_None_Check(lent(lender))) << "the text was lent through a weak reference";
}

TEST_F(CInterface, AWeakReferenceToAnErrorResolvesToItself) {
    Any const error = owned(Quor_Error_New("mine"));
    EXPECT_EQ(owned(Quor_Error_Message(lent(error))), "mine");
    Any const weak = owned(Quor_WeakRef_New(lent(error)));
    // Resolving gives back the weak reference itself, since it already counts as an error, and
    // also puts the error into the slot.
    EXPECT_EQ(owned(Quor_WeakRef_Resolve(lent(weak))).get(), weak.get());
    EXPECT_EQ(take_error(), "mine");
    EXPECT_FALSE(Quor_WeakRef_Resolve(lent("a")));
    EXPECT_EQ(take_error(), "Not a 'WeakRef': a.");
}

TEST_F(CInterface, SettersStoreTheirValueAndEmptyTheSlot) {
    EvaluationScope const scope;
    uint8_t const bytes[] = {'h', 'i'};
    auto const check = [&](Any const& expected, auto set_field, auto set_property, auto... value) {
        // The field `_self` and the property `self` reach the same state, so both setters can be
        // checked through scope.self().
        for (auto [set, name] : {std::pair(set_field, "_self"), std::pair(set_property, "self")}) {
            // Clears what the previous setter stored, which could otherwise pass for the result of
            // this one.
            scope.setSelf({});
            leave_stale_error();
            set(lent(scope), name, value...);
            // Setters empty the slot when they succeed, unlike the scalar conversions, which leave
            // a stale error in place.
            EXPECT_EQ(take_error(), "none");
            EXPECT_EQ(shown(scope.self()), shown(expected));
        }
    };
    check(false, Quor_SetFieldValue, Quor_SetPropertyValue, Quor_FALSE());
    check(true, Quor_SetFieldValue_Bool, Quor_SetPropertyValue_Bool, true);
    check("hi"_bytea, Quor_SetFieldValue_ByteArray, Quor_SetPropertyValue_ByteArray, bytes, 2);
    // Null bytes with a length of 2 store an empty array here, not two zero bytes as
    // Quor_ByteArray_New() would make.
    check(ByteArray(), Quor_SetFieldValue_ByteArray, Quor_SetPropertyValue_ByteArray, nullptr, 2);
    check(2.5, Quor_SetFieldValue_Double, Quor_SetPropertyValue_Double, 2.5);
    check("", Quor_SetFieldValue_Utf8, Quor_SetPropertyValue_Utf8, nullptr);
    check("ab", Quor_SetFieldValue_Utf8_Len, Quor_SetPropertyValue_Utf8_Len, "abc", 2);
    check("é", Quor_SetFieldValue_Utf16, Quor_SetPropertyValue_Utf16, u"é");
    check("", Quor_SetFieldValue_Utf16_Len, Quor_SetPropertyValue_Utf16_Len, u"abc", -1);
    check(700, Quor_SetFieldValue_Int64, Quor_SetPropertyValue_Int64, 700);

    // These getters read what the last check above stored, so the case with 700 has to remain the
    // last. The number is converted on the way to 700.0 and to true.
    EXPECT_EQ(Quor_GetFieldValue_Int64(lent(scope), "_self"), 700);
    EXPECT_EQ(Quor_GetPropertyValue_Double(lent(scope), "self"), 700.0);
    EXPECT_TRUE(Quor_GetPropertyValue_Bool(lent(scope), "self"));
}

TEST_F(CInterface, AMissingMemberIsReturnedByAnUntypedGetterAndStoredByTheOthers) {
    EvaluationScope const scope;
    // The untyped getter returns the error as its result and leaves the slot empty, so its caller
    // has to inspect the result.
    std::string const missing = error_of(owned(Quor_GetFieldValue(lent(scope), "x")));
    EXPECT_TRUE(missing.starts_with("A field not found: ")) << missing;
    EXPECT_TRUE(Error::cast(owned(Quor_GetPropertyValue(lent(scope), nullptr))));
    EXPECT_FALSE(Quor_BoundMethod(lent(scope), "x"));
    EXPECT_EQ(take_error(), "none");

    // A typed getter cannot return an error object. It gives 0 and stores the same message in the
    // slot.
    EXPECT_EQ(Quor_GetFieldValue_Int64(lent(scope), "x"), 0);
    EXPECT_EQ(take_error(), missing);
    Quor_SetPropertyValue_Bool(lent(scope), "x", true);
    EXPECT_TRUE(take_error().starts_with("The property 'x' not found"));
}

}  // namespace
}  // namespace quor::test
