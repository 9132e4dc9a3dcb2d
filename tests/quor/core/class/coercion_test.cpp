/*
 * Checks how coerce() turns a value into an instance of a class, and what allocateInstance() does
 * without a constructor. The value's own `__tryConvertTo__` is asked first, then the target's
 * `__tryFrom__`, then an `__init__` that takes the value; a result that is not an instance of the
 * target is dropped and the next way is tried. When all of them fail, coerce() returns the
 * UnsupportedConversion() error.
 */
#include "quor/core/class/Class.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/object/object_value_instance.h"
#include "tests/support/runtime.h"

namespace quor::test {
namespace {

using internal::class_builder;

constexpr char kUnsupported[] = "Unsupported conversion";

/// A class with one field `x`, and an `__init__` for each of the functions.
Class_Generic class_with_init(std::initializer_list<I_Callable_Generic> overloads) {
    class_builder c(String("Target"));
    c.field("x");
    for (I_Callable_Generic const& overload : overloads) c.method(Any::$__init__, overload);
    return c.unwrap();
}

// T becomes the parameter type of the `__init__`, which decides the values that an overload
// accepts.
template <class T>
void store_x(Any const& self, T const& x) {
    self.setFieldValue("x", x);
}

TEST(Coercion, TriesTheValueThenTheClassThenAConstructionAndDropsWrongResults) {
    std::string trace;
    char succeeding = 0;
    auto const hook = [&](char mark, Any const& wrong) {
        // `mark` and `wrong` are copied because the closure outlives this call; `trace` and
        // `succeeding` belong to the test and are shared by reference.
        return closure([&, mark, wrong](Any const&, Class_Generic const& cls) -> Any {
            trace += mark;
            return mark == succeeding ? cls.allocateInstance() : wrong;
        });
    };
    class_builder source(String("Source"));
    source.method(Any::$__tryConvertTo__, hook('v', Error("refused")));
    Any const value = source.unwrap()();

    class_builder target(String("Target"));
    target.method(Any::$__tryFrom__, hook('c', 5)).independent();
    target.method(Any::$__init__, closure([&](Any const&, Any const&) -> Result<None> {
                      trace += 'i';
                      return succeeding == 'i' ? Result<None>(None()) : Error("refused");
                  }));
    Class_Generic const cls = target.unwrap();

    // The last letter names the step that succeeds. For "vc" the value's hook returns an Error,
    // the class's hook an instance, and no construction is tried.
    for (std::string const expected : {"v", "vc", "vci"}) {
        trace.clear();
        succeeding = expected.back();
        Any const converted = call(cls, "coerce", value);
        EXPECT_TRUE(kind_of(converted, cls)) << converted;
        // A value that is already an instance comes back itself, and the trace checked next shows
        // that no hook ran for it.
        EXPECT_EQ(cls.coerce(converted).get(), converted.get());
        EXPECT_EQ(trace, expected);
    }
    // No mark equals 0, so `__tryConvertTo__` gives an Error, `__tryFrom__` the wrong 5, and the
    // construction an Error.
    succeeding = 0;
    EXPECT_EQ(cls.coerce(value).get(), UnsupportedConversion().get());
}

TEST(Coercion, ConstructsOnlyFromAValueThatOneParameterTakesAsItIs) {
    Class_Generic const overloaded = class_with_init({closure<&store_x<Integer>>(), closure<&store_x<String>>()});
    EXPECT_EQ(overloaded.coerce(5).fieldValue("x"), 5);
    EXPECT_EQ(overloaded.coerce("five").fieldValue("x"), "five");
    EXPECT_EQ(error_of(overloaded.coerce(1.5)), kUnsupported);
    EXPECT_EQ(error_of(overloaded.coerce(None())), kUnsupported);

    auto const two = [] {
        return internal::method_builder("__init__").func(closure([](Any const&, Any const&, Any const&) {}));
    };
    EXPECT_EQ(error_of(class_with_init({two().build()}).coerce(5)), kUnsupported);
    // The default fills the last parameter, which leaves one for the value.
    EXPECT_FALSE(class_with_init({two().defaults(0).build()}).coerce(5).isError());
}

TEST(Coercion, EndsWhenAHookAsksForTheSameCoercion) {
    class_builder c(String("Loop"));
    c.method(Any::$__tryFrom__, closure([](Any const& value, Class_Generic const& cls) {
                 // The nested request has the same value and class, so it must fail instead of
                 // calling the hook again; the second request checks that this still holds after
                 // the first has returned.
                 return cls.coerce(value).isError() ? cls.coerce(value) : value;
             }))
        .independent();
    EXPECT_EQ(error_of(c.unwrap().coerce(1)), kUnsupported);
}

TEST(Allocation, RunsNoInitialiserAndRefusesGenericsAndAbstractClasses) {
    Any const blank = call(class_with_init({closure<&store_x<Any>>()}), "allocateInstance");
    EXPECT_FALSE(blank.object<internal::object_value_instance>().stored_field(0));
    EXPECT_EQ(Integer::getClass().allocateInstance(), 0);

    Class_Generic const generic = class_builder(String("Holder<T>")).unwrap();
    EXPECT_EQ(error_of(generic.allocateInstance()), "Unable to allocate instance of generic.");
    EXPECT_FALSE(Class_Generic::cast(generic(Integer::getClass())).allocateInstance().isError());

    class_builder shape(String("Shape"));
    shape.abstract().abstract_method("area", "self");
    shape.abstract_method("draw", "self");
    shape.abstract_property("size");
    // The message names the unimplemented methods but leaves out the abstract property `size`.
    EXPECT_EQ(error_of(shape.unwrap().allocateInstance()),
              "[Shape] Unable to allocate instance of the abstract class, unimplemented methods:\n - area\n - draw");
}

}  // namespace
}  // namespace quor::test
