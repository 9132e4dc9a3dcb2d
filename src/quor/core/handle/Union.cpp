/*
 * Sorts untyped values into an accepted value, a lazy value or an Error, runs lazy values to their
 * end, and makes the Types of unions and intersections. `Union::evaluate` passes what
 * `evaluate_result` gives on to `classify_result` by way of `from`. No state is kept here: a Type
 * lives in the `once` cell that the caller hands in.
 */
#include "quor/core/handle/Union.h"

#include <string>
#include <vector>

#include "quor/core/error/Error.h"
#include "quor/core/error/access_errors.h"
#include "quor/core/inspection/display.h"
#include "quor/core/support/backtrace.h"
#include "quor/core/type/Type.h"

namespace quor::internal {
namespace {

Type const& composite_type(once<Type>& cell, std::span<type_getter const> parts,
                           Type (*combine)(std::vector<Any> const&)) {
    // The parts first, because defining one of them may ask for this very Type.
    std::vector<Any> types;
    if (!cell.ready())
        for (type_getter part : parts) types.push_back(part());
    return cell.get("Type", [&] { return combine(types); });
}

}  // namespace

// `out` is empty after a refusal as well as after an acceptance, so only the returned bool tells
// them apart.
bool accept_none(Any const& value, Any& out) {
    out = Any();
    return unwrap(value).is(object_kind::none);
}

Any classify_result(Any value, cast_function cast, std::type_info const& expected) {
    // Tested before the cast, because a cast may unwrap the value and so evaluate it.
    if (value.is(object_kind::computed) || is_error_result(value)) return value;
    Any accepted;
    if (cast(value, accepted)) return accepted;
    return result_error_cast_source(expected.name(), value);
}

Any evaluate_result(Any result) {
    constexpr int kMaxSteps = 1 << 16;
    // A value still lazy after 65536 steps is replaced by the recursion Error, which is not lazy
    // and so ends the loop.
    for (int steps = 0; result.is(object_kind::computed); ++steps)
        result = steps < kMaxSteps ? result_unwrap_lazy(result) : error_recursion();
    return result;
}

// Building the message may throw; the handler turns that into a BadAlloc, as nothing may leave a
// noexcept function.
Error result_error_cast_source(char const* type_name, Any const& source) noexcept try {
    return Error("[Result<{}>] Unable to cast the source object: {}.\n{}"_string.arg(
        cpp_demangle_name(type_name), short_display(source), get_backtrace()));
} catch (...) {
    return BadAlloc();
}

Error result_error_no_error() noexcept try {
    return Error(String("The result doesn't contain an error.\n" + get_backtrace()));
} catch (...) {
    return BadAlloc();
}

void throw_error(Any const& error) { throw as_handle<Error>(error); }

void throw_bad_option_access(Type const& type) { throw bad_option_access(type); }

Type const& union_type(once<Type>& cell, std::span<type_getter const> parts) {
    return composite_type(cell, parts, type_union_of_unsafe);
}

Type const& intersection_type(once<Type>& cell, std::span<type_getter const> parts) {
    return composite_type(cell, parts, type_intersection_unsafe);
}

}  // namespace quor::internal
