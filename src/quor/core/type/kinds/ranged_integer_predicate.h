#pragma once

#include <cstdint>

#include "quor/core/callable/object_value_callable.h"
#include "quor/core/text/String.h"
#include "quor/core/type/Type.h"

namespace quor {

/// The predicate of a ranged integer Type. An unsigned one reads a value's 64 bits as an unsigned number.
class object_value_ranged_integer_type_predicate final : public internal::object_value_callable {
public:
    /// Wide enough for the bounds of both kinds, which so compare with each other as they are.
    __extension__ typedef __int128 bound;

    /// Without a name it is called "[min:max]".
    object_value_ranged_integer_type_predicate(Option<String> const& name, int64_t min, int64_t max);
    object_value_ranged_integer_type_predicate(Option<String> const& name, uint64_t min, uint64_t max);

    /// The predicate of the Type, if it is a ranged one; else an empty handle.
    static internal::instance_ptr<object_value_ranged_integer_type_predicate> of(Type const& type);

    bound min() const noexcept { return min_; }
    bound max() const noexcept { return max_; }

    /// Whether this range lies within the Type's, and the Type's within this one. False for a Type without a range.
    bool conformsTo(Type const& type) const;
    bool conformedBy(Type const& type) const;

    std::vector<Type> generate_signature(std::vector<String>* names) const override;
    int32_t parameter_count() const override { return 1; }
    bool has_variadic_parameters() const override { return false; }
    Type result_type() const override;
    bool is_same(object_value_callable const& other) const override;
    internal::instance_ptr<object_value_callable> clone() const override;

private:
    Result<Any> invoke(internal::argument_span arguments) override;

    bool includes(bound min, bound max) const noexcept { return min_ <= min && max <= max_; }

    bool const is_unsigned_;
    bound const min_;
    bound const max_;
};

namespace internal {

/// The Type of a class whose values are the integers that the predicate accepts. A narrower range conforms to it.
Type make_ranged_integer_type(Class_Generic const& cls,
                              instance_ptr<object_value_ranged_integer_type_predicate> const& range);

}  // namespace internal
}  // namespace quor
