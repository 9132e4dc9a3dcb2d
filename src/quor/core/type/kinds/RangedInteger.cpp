#include "quor/core/type/kinds/RangedInteger.h"

#include <algorithm>
#include <map>
#include <utility>

#include "quor/core/class/builders/class_builder.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/support/immortal.h"
#include "quor/core/type/kinds/ranged_integer_predicate.h"
#include "quor/core/type/type_makers.h"

namespace quor {

using namespace internal;

namespace {

using range_predicate = object_value_ranged_integer_type_predicate;

template <class Bound>
String range_name(Bound min, Bound max) {
    return "[{}:{}]"_string.arg(min, max);
}

/// An unsigned number from 2^63 up is no negative one.
range_predicate::bound exactly(Integer const& number) {
    auto const* integer = number.object_if<object_value_integer_base>();
    return integer && integer->exceeds_int64() ? range_predicate::bound{integer->to_uint64()} : number.value();
}

template <class Bound>
Any checked_in_range(Any const& value, Bound min, Bound max) {
    Integer const number = Integer::cast(value);
    if (!number) return Error("[RangedInteger<{},{}>::fromValue] Expected an Integer value."_string.arg(min, max));
    if (exactly(number) < min || exactly(number) > max)
        return Error("[RangedInteger<{},{}>::fromValue] Value {} is out of range."_string.arg(min, max, value));
    return value;
}

/// One class for each range, made on first use.
template <class Bound>
Class_Generic range_class(Bound min, Bound max) {
    static immortal<std::map<std::pair<Bound, Bound>, Class_Generic>> classes;
    definition_guard const guard;
    if (auto const found = classes->find({min, max}); found != classes->end()) return found->second;

    auto const type_of_class = [min, max](Class_Generic const& cls) {
        Type type = make_ranged_integer_type(cls, make_object<range_predicate>(Option<String>(), min, max));
        type.get()->set_prototype(closure([min, max](Any const& value) { return checked_in_range(value, min, max); }));
        type.rename("RangedInteger<{},{}>"_string.arg(min, max));
        return type;
    };

    // The validator also serves subclasses; the factory has the bounds tested where the class is a part of a union.
    class_builder c(range_name(min, max));
    c.extends<Integer>().doc("").type_factory(closure(type_of_class));
    c.validator(closure([=](Class_Generic const& cls) { class_object(cls).offer_typemask(type_of_class(cls)); }));
    return classes->emplace(std::pair(min, max), c.unwrap()).first->second;
}

int64_t capped(range_predicate::bound value) noexcept {
    return static_cast<int64_t>(std::min<range_predicate::bound>(value, INT64_MAX));
}

}  // namespace

range_predicate::object_value_ranged_integer_type_predicate(Option<String> const& name, int64_t min, int64_t max)
    : is_unsigned_(false), min_(min), max_(max) {
    rename(name ? name.unwrap() : range_name(min, max));
}

range_predicate::object_value_ranged_integer_type_predicate(Option<String> const& name, uint64_t min, uint64_t max)
    : is_unsigned_(true), min_(min), max_(max) {
    rename(name ? name.unwrap() : range_name(min, max));
}

instance_ptr<range_predicate> range_predicate::of(Type const& type) {
    Any predicate = Type::$_predicate.raw(type);
    return {unchecked, callable_if<range_predicate>(predicate) ? std::move(predicate) : Any()};
}

bool range_predicate::conformsTo(Type const& type) const {
    auto const other = of(type);
    return other && other->includes(min_, max_);
}

bool range_predicate::conformedBy(Type const& type) const {
    auto const other = of(type);
    return other && includes(other->min_, other->max_);
}

std::vector<Type> range_predicate::generate_signature(std::vector<String>*) const {
    return {result_type(), Any::getType()};
}

Type range_predicate::result_type() const { return Boolean::getType(); }

bool range_predicate::is_same(object_value_callable const& other) const {
    auto const* that = dynamic_cast<range_predicate const*>(&other);
    return that && that->is_unsigned_ == is_unsigned_ && that->min_ == min_ && that->max_ == max_;
}

instance_ptr<object_value_callable> range_predicate::clone() const {
    if (is_unsigned_)
        return {unchecked,
                make_object<range_predicate>(name(), static_cast<uint64_t>(min_), static_cast<uint64_t>(max_))};
    return {unchecked, make_object<range_predicate>(name(), static_cast<int64_t>(min_), static_cast<int64_t>(max_))};
}

Result<Any> range_predicate::invoke(argument_span arguments) {
    if (arguments.size() != 1) return invoke_with_optional(arguments);
    Integer const number = Integer::cast(arguments.front());
    if (!number) return false;
    bound const value = is_unsigned_ ? bound{static_cast<uint64_t>(number.value())} : exactly(number);
    return includes(value, value);
}

Type internal::make_ranged_integer_type(Class_Generic const& cls, instance_ptr<range_predicate> const& range) {
    auto const is_within = [range](Any const& candidate) {
        return range->conformedBy(candidate.is(object_kind::class_) ? type_single_unsafe(candidate)
                                                                    : Type::cast(candidate));
    };
    return make_type({.predicate = as_handle<I_Callable_Generic>(range),
                      .parts = {cls},
                      .conformed_by = closure(is_within),
                      .name = class_object(cls).name()});
}

Class_Generic internal::create_ranged_integer_class(int64_t min, int64_t max) { return range_class(min, max); }

Class_Generic internal::create_unsigned_ranged_integer_class(uint64_t min, uint64_t max) {
    return range_class(min, max);
}

int64_t internal::ranged_integer_type_min(Type const& type) {
    auto const range = range_predicate::of(type);
    return range ? capped(range->min()) : INT64_MIN;
}

int64_t internal::ranged_integer_type_max(Type const& type) {
    auto const range = range_predicate::of(type);
    return range ? capped(range->max()) : INT64_MAX;
}

}  // namespace quor
