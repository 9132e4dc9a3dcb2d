// What the frequent operations may ask of the allocator.

#include "QMX/publ/Util_classes/Conversions/Localization.h"
#include "QMX/publ/Util_classes/Conversions/StConverters.h"
#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/enums/Ordering.h"
#include "quor/builtins/lazy/Computed.h"
#include "quor/builtins/members/fields.h"
#include "quor/builtins/multimethods/Multimethod.h"
#include "quor/builtins/scalars/Decimal.h"
#include "quor/builtins/time/Date.h"
#include "quor/capi/quor.h"
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/container/hash_of.h"
#include "tests/quor/core/class/definitions.h"
#include "tests/support/faults/fault.h"
#include "tests/support/qmx/values.h"

namespace {

/// Takes results from left to right. An operation that fails proves nothing.
struct successes {
    explicit successes(auto const&... results) { (check(results), ...); }

    template <class T>
    static void check(T const& result) {
        if constexpr (std::is_base_of_v<quor::Any, T>) {
            EXPECT_FALSE(quor::internal::is_error_result(result)) << result;
        }
    }
};

}  // namespace

/// All the expressions together allocate `count` times.
#define EXPECT_ALLOCATIONS(count, ...) \
    EXPECT_EQ(faults::allocations_of([&] { successes{__VA_ARGS__}; }), size_t{count}) << #__VA_ARGS__

namespace quor::test {
namespace {

int64_t add(int64_t a, int64_t b) { return a + b; }
int64_t add_six(int64_t a, int64_t b, int64_t c, int64_t d, int64_t e, int64_t f) { return a + b + c + d + e + f; }

TEST(AllocationCount, SharedScalarsTakeNoneAndArithmeticOnlyItsResult) {
    EXPECT_ALLOCATIONS(0, Any(-128), Any(255), Any(0.0), Any(true), None());
    EXPECT_ALLOCATIONS(1, Any(256));

    Any const large = 1000, half = 0.5;
    EXPECT_ALLOCATIONS(0, call(large, "__sub__", large));
    EXPECT_ALLOCATIONS(1, call(large, "__add__", large));
    EXPECT_ALLOCATIONS(1, call(large, "__mul__", half));
    EXPECT_ALLOCATIONS(1, call(half, "__add__", large));
}

TEST(AllocationCount, ACallTakesOnlyItsResult) {
    I_Callable_Generic const two = closure<&add>(), six = closure<&add_six>();
    two.object<internal::object_value_callable>().set_defaults_raw({2});
    Any const large = 1000;
    Any const instance = new_class({"A", list({E::methods, method("m")})})();
    auto const arguments = I_Sequence<Any>::cast(list({1, 2, 3, 4, 5, 6}));
    I_Callable_Generic const bound = six.bindArguments(1, 2, 3);

    EXPECT_ALLOCATIONS(1, two(large, large));
    EXPECT_ALLOCATIONS(0, two(1));
    EXPECT_ALLOCATIONS(0, call(instance, "m"));
    EXPECT_ALLOCATIONS(0, six.callWith(arguments));
    EXPECT_ALLOCATIONS(0, bound(4, 5, 6));
}

TEST(AllocationCount, LookingAtAValueTakesNone) {
    for (Any const& key : std::initializer_list<Any>{1000, 0.5, "text", u"é", ByteArray(3, 'b'), tuple({1000, "a"}),
                                                     Date(2000, 1, 31), Decimal(1000)})
        EXPECT_ALLOCATIONS(0, hash_of(I_Immutable::cast(key))) << " of " << key;

    Computed<Any> const lazy(closure([] { return 1000; }));
    EXPECT_ALLOCATIONS(0, lazy.evaluate());
    EXPECT_ALLOCATIONS(0, Ordering::getClass()(1));
}

TEST(AllocationCount, AChangeThatNobodyWatchesTakesNone) {
    Any const large = 1000, instance = new_class({"A", list({E::fields, "x"})})();
    String const key = "key";
    List<Any> const items{1};
    HashMap<String, Any> const pairs;
    EXPECT_ALLOCATIONS(0, items.append(large), items.set(0, large), items.removeAt(0));
    EXPECT_ALLOCATIONS(0, pairs.set(key, 1), pairs.set(key, large));
    EXPECT_ALLOCATIONS(0, internal::set_field_value_by_index_impl(instance, 0, 1),
                       internal::set_field_value_by_index_impl(instance, 0, large));
}

TEST(AllocationCount, NothingStaysWhenAMultimethodsDefaultsChangeAgainAndAgain) {
    Multimethod<Any> const either("either", closure<&add>(), closure([](String const& text) { return text; }));
    auto const change_and_call = [&](int64_t last) {
        either.object<internal::object_value_callable>().set_defaults({last});
        EXPECT_EQ(either("a"), "a");
    };
    change_and_call(1);
    std::ptrdiff_t const blocks = faults::live_blocks();
    for (int64_t last = 2; last < 10; ++last) change_and_call(last);
    EXPECT_EQ(faults::live_blocks(), blocks);
}

TEST(AllocationCount, TextsAndSmallContainersAreOneBlock) {
    std::string const ascii(1000, 'a');
    String const text = ascii + ' ', part = "ab";
    ByteArray const bytes(1000, 'b');
    EXPECT_ALLOCATIONS(1, String(ascii).length());
    EXPECT_ALLOCATIONS(1, hash_of(String(ascii)));
    EXPECT_ALLOCATIONS(1, String(ascii).indexOf(part));
    EXPECT_ALLOCATIONS(0, text.view(), text.ltrimmed(), text.sliced(0));
    EXPECT_ALLOCATIONS(1, text.rtrimmed());
    EXPECT_ALLOCATIONS(1, bytes.sliced(1));
    EXPECT_ALLOCATIONS(1, tuple({1, 2, 3, 4, 5, 6}));
    EXPECT_ALLOCATIONS(1, list({1, 2, 3, 4, 5, 6}));
}

TEST(AllocationCount, TheCInterfaceAddsNone) {
    Any const six = closure<&add_six>();
    auto* const function = reinterpret_cast<Quor_Object*>(six.get());
    uint8_t const bytes[100]{};
    auto const owned = [](Quor_Object* object) {
        return Any::adopt(reinterpret_cast<internal::object_value*>(object));
    };
    EXPECT_ALLOCATIONS(0, Quor_Error_Occurred());
    EXPECT_ALLOCATIONS(0, owned(_Quor_Invoke(function, 'b', 1, 'b', 2, 'b', 3, 'b', 4, 'b', 5, 'b', 6, 0)));
    EXPECT_ALLOCATIONS(1, owned(Quor_String_New_Utf8("text")));
    EXPECT_ALLOCATIONS(1, owned(Quor_String_New_Utf16(u"text")));
    EXPECT_ALLOCATIONS(1, owned(Quor_ByteArray_New(bytes, sizeof bytes)));
}

}  // namespace
}  // namespace quor::test

namespace qmx::test {
namespace {

TEST(AllocationCount, ShortTextsAreConvertedInPlace) {
    std::string const narrow(63, 'a');
    String const wide = narrow.c_str();
    EXPECT_ALLOCATIONS(0, StFromUTF16(wide, GetConverter_UTF8()));
    EXPECT_ALLOCATIONS(0, StToUTF16(narrow.c_str(), -1, GetConverter_UTF8()));
}

TEST(AllocationCount, ANumberIsOneBlockAndIsPrintedWithoutAny) {
    for (unsigned const type : {kTypeByte, kTypeLong, kTypeULLong, kTypeFloat, kTypeDouble}) {
        SCOPED_TRACE(type);
        I_Value_Ptr const number = ValueOf(type, "123");
        char narrow[64];
        UChar wide[64];
        EXPECT_ALLOCATIONS(1, NullValue(type));
        EXPECT_ALLOCATIONS(0, number->get_String(narrow, 63), number->get_String(wide, 63));
    }
}

TEST(AllocationCount, ComparingKeysTakesNone) {
    for (unsigned const type : {kTypeLong, kTypeDouble, kTypeString, kTypeVarChar}) {
        I_Value_Ptr const value = ValueOf(type, "123");
        char key[256];
        value->CopyToIndex(key, false);
        EXPECT_ALLOCATIONS(0, value->CompareIndexValues(key, key, false),
                           value->CompareToIndexValue(value.get(), key, 0, false))
            << " of type " << type;
    }
}

}  // namespace
}  // namespace qmx::test
