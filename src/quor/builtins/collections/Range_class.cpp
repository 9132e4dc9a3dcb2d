/*
 * Describes `Range` to the class system: its fields, methods, properties, ordering, hash and
 * constructor. `define_range` binds the names to the methods of `Range` where these fit as they
 * are, and to `Range_Impl` where a call needs its own checks. The definition at the end ties the
 * builder function and the hash to the class, and a static object registers it. Ordering and hash
 * both work from start, stop and step, and have to go on doing so together.
 */
#include <tuple>

#include "quor/builtins/collections/Range.h"
#include "quor/builtins/enums/Ordering.h"
#include "quor/builtins/scalars/value_class.h"
#include "quor/core/callable/closure.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/container/key_hash.h"
#include "quor/core/error/out_of_memory.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/module/module_builder.h"

namespace quor {
namespace {

using namespace internal;

struct Range_Impl {
    static Result<Range> init(int64_t start, int64_t stop, int64_t step) {
        // The C++ constructor would quietly turn a step of 0 into 1, so the check has to come
        // before it.
        if (step == 0) return Error("Range step cannot be zero.");
        return Range(start, stop, step);
    }

    /// Takes any value, because an Integer parameter would turn 2.5 into 2.
    static bool contains(Range const& self, Any const& value) {
        auto const number = unless_out_of_memory(convert_to<Integer>(value));
        // The converted number is compared with the original value, so a lossy conversion counts
        // as absent: 2.5 becomes 2, which differs from 2.5. A value that cannot be converted is
        // likewise not contained.
        return !is_error_result(number) && compare_objects_value(value, number) == 0 && self.contains(number.unwrap());
    }

    static Ordering compare(Range const& self, Any const& other) {
        Range const range = Range::cast(other);
        // A value that is no range has no numbers to compare, so the order falls back on identity.
        if (!range) return identity_order(self, other);

        // Tuples compare from left to right: start first, then stop, then step. Ranges with the
        // same elements can still differ: 0, 3, 2 and 0, 4, 2 both hold 0 and 2, but their stops
        // are unequal.
        auto const numbers = [](Range const& of) { return std::tuple(of.start(), of.stop(), of.step()); };
        return to_ordering(numbers(self) <=> numbers(range));
    }

    static uint64_t hash(Any const& self) {
        // Uses the fields that `compare` looks at, so that equal ranges get equal hashes. A field
        // added to one must be added to the other.
        return hash_fields(self, {&Range::$_start, &Range::$_stop, &Range::$_step});
    }
};

void define_range(class_builder& c) {
    using Parent = I_Sequence<Integer>;
    define_immutable_value<Range>(c).extends<Parent>().finalized().parent_module("quor");
    c.doc("An immutable sequence of integers defined by start, stop and step.")
        .example_cpp("const Range r( 0, 10, 2 );")
        .example_js_py("quor.Range( 0, 10, 2 )");
    c.field(Range::$_start).persistent();
    c.field(Range::$_stop).persistent();
    c.field(Range::$_step).persistent();

    c.method<&Range::at>("at").overrides<Parent>().doc("Returns element by index.");
    c.method<&Range::atOr>("atOr").overrides<Parent>().doc("Returns element by index or default value.");
    c.method<&Range_Impl::contains>("contains")
        .overrides<Parent>()
        .doc("Returns TRUE if the range contains the value.");
    c.property<&Range::length>("__len__").overrides<Parent>().doc("Count of elements in the range.");

    c.method<&Range_Impl::compare>(Any::$__compare__);
    c.method<&Range::toISOString>(Any::$__display__);
    // With no arguments the defaults give start 0, stop 0 and step 1, which is an empty range.
    c.method<&Range_Impl::init>(Any::$__init__, "start, stop, step").independent().defaults(0, 0, 1);
    c.method<&Range::toISOString>(Range::$toISOString).doc("Returns string representation of the range.");

    c.property<&Range::start>(Range::$$start).doc("The start of the range (inclusive).");
    c.property<&Range::step>(Range::$$step).doc("The step between elements.");
    c.property<&Range::stop>(Range::$$stop).doc("The stop of the range (exclusive).");
}

}  // namespace

constinit native_class Range::definition{kCast,
                                         {.name = "Range", .define = define_range, .table_hash = &Range_Impl::hash}};

namespace {
class_registration const registration(Range::definition);
}

}  // namespace quor
