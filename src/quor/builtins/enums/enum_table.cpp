#include "quor/builtins/enums/enum_table.h"

#include "quor/core/object/object_value_enum_value.h"

namespace quor::internal {

void enum_table::add(constant added) {
    by_name_.try_emplace(added.name.toLower(), added.value);
    if (auto const* integer = object_value_enum_value::of(added.value))
        by_number_.try_emplace(integer->to_int64(), added.value);
    constants_.push_back(std::move(added));
    constants_.back().value.get()->make_static();
}

Any enum_table::find(String const& name) const {
    auto const found = by_name_.find(name.toString().toLower());
    return found == by_name_.end() ? Any() : found->second;
}

Any enum_table::find(int64_t number) const noexcept {
    auto const found = by_number_.find(number);
    return found == by_number_.end() ? Any() : found->second;
}

}  // namespace quor::internal
