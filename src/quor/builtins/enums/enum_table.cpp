#include "quor/builtins/enums/enum_table.h"

#include "quor/core/object/object_value_enum_value.h"

namespace quor::internal {

void enum_table::add(constant added) {
    name_hashes_.push_back(std::hash<String>()(added.name.toLower()));
    if (auto const* integer = object_value_enum_value::of(added.value))
        by_number_.try_emplace(integer->to_int64(), added.value);
    constants_.push_back(std::move(added));
    constants_.back().value.get()->make_static();
}

Any enum_table::find(String const& name) const {
    String const wanted = name.toString().toLower();
    size_t const hash = std::hash<String>()(wanted);
    for (size_t i = 0; i < constants_.size(); ++i)
        if (name_hashes_[i] == hash && constants_[i].name.toLower() == wanted) return constants_[i].value;
    return {};
}

Any enum_table::find(int64_t number) const noexcept {
    auto const found = by_number_.find(number);
    return found == by_number_.end() ? Any() : found->second;
}

}  // namespace quor::internal
