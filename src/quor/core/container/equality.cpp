#include "quor/core/container/equality.h"

#include "quor/builtins/members/member_search.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/object/object_value_enum_value.h"
#include "quor/core/object/object_value_external.h"
#include "quor/core/object/object_value_instance.h"
#include "quor/core/object/object_value_weak_ref.h"
#include "quor/core/text/object_value_string.h"

namespace quor::internal {
namespace {

constexpr size_t kMaxCheapLength = 4096;

bool needs_foreign_code(Any const& value) noexcept {
    constexpr kind_set kStandIns{object_kind::computed, object_kind::external, object_kind::weak_ref};
    return kStandIns.contains(value.kind()) || magic_method(value, Any::$__compare__) ||
           magic_method(value, Any::$__isSame__);
}

/// The constants of an enumeration, the other numbers and the pointers never stand for each other.
bool is_same_sort_of_integer(Any const& a, Any const& b) noexcept {
    auto const *constant = object_value_enum_value::of(a), *other = object_value_enum_value::of(b);
    if (constant && other) return &constant->class_value() == &other->class_value();
    return !constant && !other &&
           a.object<object_value_integer_base>().is_pointer() == b.object<object_value_integer_base>().is_pointer();
}

/// Two objects of one kind. Nothing unless that kind is compared by its content alone.
std::optional<bool> equal_content(Any const& a, Any const& b) {
    switch (a.kind()) {
        case object_kind::byte_array:
            return a.object<object_value_byte_array>().compare(b.object<object_value_byte_array>()) == 0;
        case object_kind::float_:
            return a.object<object_value_float>().value() == b.object<object_value_float>().value();
        case object_kind::integer:
            return a.object<object_value_integer_base>().compare(b.object<object_value_integer_base>()) == 0;
        case object_kind::string: return a.object<object_value_string>().equals(b.object<object_value_string>());
        default: return std::nullopt;
    }
}

}  // namespace

bool can_differ_later(Any const& value) noexcept {
    constexpr kind_set kChangeable{object_kind::boxed, object_kind::hash_map, object_kind::hash_set,
                                   object_kind::instance, object_kind::list};
    return kChangeable.contains(value.kind()) && !is_instance_of(value, builtin_class::I_Immutable);
}

std::optional<bool> safe_equal(Any const& a, Any const& b) {
    if (a.get() == b.get()) return true;
    if (needs_foreign_code(a) || needs_foreign_code(b)) return std::nullopt;
    constexpr kind_set kNumbers{object_kind::integer, object_kind::float_};
    if (a.kind() != b.kind())
        return kNumbers.contains(a.kind()) && kNumbers.contains(b.kind()) && compare_objects_value(a, b) == 0;
    switch (a.kind()) {
        case object_kind::none: return true;
        case object_kind::boolean:
        case object_kind::class_:
        case object_kind::instance:
        case object_kind::undefined: return false;
        default: return equal_content(a, b);
    }
}

bool fast_equal(Any const& a, Any const& b) {
    if (a.get() == b.get()) return true;
    if (!a || !b || a.kind() != b.kind()) return false;
    switch (a.kind()) {
        case object_kind::byte_array:
            if (a.object<object_value_byte_array>().length() > kMaxCheapLength) return false;
            break;
        case object_kind::string:
            if (a.object<object_value_string>().u16_length() > kMaxCheapLength) return false;
            break;
        case object_kind::integer:
            if (!is_same_sort_of_integer(a, b)) return false;
            break;
        case object_kind::instance: {
            I_Callable_Generic const* is_same = magic_method(a, Any::$__isSame__);
            return is_same && (*is_same)(a, b) == true;
        }
        case object_kind::external:
            return a.object<object_value_external>().same_item_as(b.object<object_value_external>());
        case object_kind::weak_ref:
            return a.object<object_value_weak_ref>().target().address() ==
                   b.object<object_value_weak_ref>().target().address();
        default: break;
    }
    return equal_content(a, b).value_or(false);
}

bool is_fast_equal_safe(Any const& a, Any const& b) noexcept {
    return a.get() == b.get() || !b.is(object_kind::instance) || !magic_method(a, Any::$__isSame__);
}

}  // namespace quor::internal
