/*
 * Checks boxes around native values: the class they get, cloning, assignment, comparison,
 * conversion and the release of what they hold. Boxed<T> is the view with a native type and
 * Boxed_Generic the one without. Several tests go through static_call(), which looks a method up
 * on the generic class and passes the box as an ordinary argument. A clone is a new box, but it
 * can share what the value refers to, which decides when a deleter runs.
 */
#include "quor/core/boxed/Boxed.h"

#include <memory>

#include "quor/builtins/objects/identity.h"
#include "quor/capi/pointer_with_deleter.h"
#include "quor/core/inspection/reflection.h"
#include "tests/support/runtime.h"

namespace quor::test {
namespace {

// Two elements of one array have a defined order, which the comparison test relies on for its -1.
int g_targets[2];

// The receiver is simply the first argument, so a test can pass whatever it likes in the other
// places and see how the method itself refuses it.
Any static_call(char const* method, auto const&... arguments) {
    return Boxed_Generic::getClass().definedMethod(method).unwrap()(arguments...);
}

TEST(Box, OfAPointerHasAClassThatClonesAndConstructs) {
    Boxed<void*> const box(&g_targets[0]);
    Class_Generic const cls = class_of(box);
    EXPECT_EQ(cls.name(), "Boxed<CXX_void_>");
    EXPECT_EQ(cls.annotationValue("@cppNativeName"), "void*");
    EXPECT_EQ(static_call("sizeOfValue", box), sizeof(void*));
    EXPECT_EQ(static_call("toRawPointerUnsafe", box), reinterpret_cast<intptr_t>(box.toRawPointerUnsafe()));

    auto const clone = Boxed<void*>::cast(call(box, "clone"));
    ASSERT_TRUE(clone);
    EXPECT_NE(clone.get(), box.get());
    // The clone is another box with the same pointer; the target is not copied.
    EXPECT_EQ(clone.value(), &g_targets[0]);
    EXPECT_EQ(Boxed<void*>::cast(cls()).value(), nullptr);
}

TEST(Box, IsAssignedAndSwappedOnlyWithItsOwnTypeAndNotWhenFrozen) {
    Boxed<int*> const a(&g_targets[0]), b(&g_targets[1]);
    Boxed<std::exception_ptr> const other(nullptr);
    for (char const* method : {"swap", "assignFrom"}) {
        EXPECT_TRUE(is_none(static_call(method, a, a))) << method;
        // There are two kinds of refusal: a box of another native type is a mismatch, whereas a 5,
        // which is no box at all, is a bad argument.
        EXPECT_EQ(error_of(static_call(method, a, other)), "Types mismatch.") << method;
        EXPECT_TRUE(BadArgument::cast(static_call(method, a, 5))) << method;
    }
    static_call("swap", a, b);
    EXPECT_EQ(a.value(), &g_targets[1]);

    a.get()->freeze();
    // A frozen box is refused on either side of a swap, since a swap writes to both. As the source
    // of an assignment it is only read, so the next line succeeds.
    for (Any const& refused : {a.assignFrom(b), a.swap(b), b.swap(a)}) EXPECT_EQ(refused.get(), Error::frozen().get());
    b.assignFrom(a).unwrap();
    EXPECT_EQ(b.value(), &g_targets[1]);
}

TEST(Box, OrdersPointersButOnlyEquatesHolders) {
    auto const holder = std::make_shared<int>();
    auto const exception = std::make_exception_ptr(1);
    struct Row {
        Any a, b;
        int order;
        bool same;
    };
    int row = 0;
    // Order and sameness are separate answers. Two different shared pointers have no order at all,
    // while equal exception pointers, or equal raw pointers boxed with a deleter, compare as 0 and
    // still are not the same.
    for (auto const& [a, b, order, same] : {
             Row{Boxed(&g_targets[0]), Boxed(&g_targets[1]), -1, false},
             {Boxed(&g_targets[1]), Boxed(&g_targets[1]), 0, true},
             {Boxed(holder), Boxed(holder), 0, true},
             {Boxed(holder), Boxed(std::make_shared<int>()), kUnordered, false},
             {Boxed(exception), Boxed(exception), 0, false},
             {Boxed(pointer_with_deleter(g_targets, nullptr)), Boxed(pointer_with_deleter(g_targets, nullptr)), 0,
              false},
         }) {
        EXPECT_EQ(compare_objects_value(a, b), order) << row;
        EXPECT_EQ(is_same(a, b), same) << row++;
    }
}

TEST(Box, ConvertsToWhatItsObjectCanAnswer) {
    // The box announces that it converts to an integer and then supplies the number. A plain
    // pointer box does neither and so answers UnsupportedConversion.
    struct number_box : internal::object_value_boxed<short> {
        using object_value_boxed::object_value_boxed;
        bool is_convertible_to_int64() const noexcept override { return true; }
        std::optional<int64_t> to_int64() const override { return value(); }
    };
    Any const null = Boxed<void*>(nullptr);
    // A boxed pointer converts to a boolean as in C++: null is false, other addresses are true.
    EXPECT_EQ(Boolean::getClass().coerce(null), false);
    EXPECT_EQ(Boolean::getClass().coerce(Boxed(&g_targets[0])), true);
    EXPECT_EQ(call(null, "__tryConvertTo__", Integer::getClass()).get(), UnsupportedConversion().get());
    EXPECT_EQ(Integer::getClass().coerce(internal::make_object<number_box>(7)), 7);
}

TEST(Box, HasATypeForEachNativeTypeAndConstness) {
    Boxed<int*> const box(nullptr);
    EXPECT_TRUE(Boxed<int*>::getType().matches(box));
    EXPECT_TRUE(Boxed_Generic::getType().matches(box));
    // C++ would convert an `int*` to `void*`, but boxes match by the exact native type, and a
    // const pointer is a type of its own.
    EXPECT_FALSE(Boxed<void*>::getType().matches(box));
    EXPECT_FALSE(Boxed<int* const>::getType().matches(box));
    EXPECT_FALSE(Boxed<void*>::cast(box));
    EXPECT_EQ(Boxed<int* const>::getClass().name(), "Boxed<CXX_const_int_>");
}

TEST(Box, OfAMoveOnlyValueIsNotCopied) {
    Boxed const box(std::make_unique<int>());
    // A value that cannot be copied gives a null clone, and assigning it is an error even from a
    // box of the same type.
    EXPECT_FALSE(box.box()->clone());
    EXPECT_EQ(error_of(box.assignFrom(Boxed(std::make_unique<int>()))), "The object is non-copyable.");
    EXPECT_EQ(error_of(box.box()->clear()), "Not supported.");
}

TEST(PointerWithDeleter, IsFreedOnceByItsLastHolder) {
    int first = 0, second = 0;
    auto const count = [](void* record) { ++**static_cast<int**>(record); };
    {
        Any original = Boxed(pointer_with_deleter(&first, count));
        Boxed_Generic const clone = Boxed_Generic::cast(call(original, "clone"));
        // The size is that of two pointers of 8 bytes each, so the test expects a 64-bit platform.
        EXPECT_EQ(clone.sizeOfValue(), 16U);
        // The raw name is the mangled one, in which 20 is the length of the identifier.
        EXPECT_STREQ(clone.box()->raw_type_name(), "20pointer_with_deleter");
        // Unlike the class for `void*`, this one cannot be constructed without arguments.
        EXPECT_TRUE(class_of(clone)().isError());

        original = {};
        EXPECT_EQ(first, 0);
        // Assigning releases what the clone held. It was the last holder of `first`, so that count
        // goes to 1. The temporary box for `second` ends here too, but the clone now shares its
        // pointer, so that count stays 0.
        clone.assignFrom(Boxed(pointer_with_deleter(&second, count))).unwrap();
        EXPECT_EQ(first, 1);
        EXPECT_EQ(second, 0);
    }
    // Leaving the block releases `second` through the clone and must not release `first` again.
    EXPECT_EQ(first, 1);
    EXPECT_EQ(second, 1);
}

}  // namespace
}  // namespace quor::test
