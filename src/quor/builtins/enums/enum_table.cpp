#include "quor/builtins/enums/enum_table.h"

#include <algorithm>

#include "quor/core/object/object_value_enum_value.h"

namespace quor::internal {
namespace {

constexpr auto kNumber = &std::pair<int64_t, Any>::first;

}  // namespace

void enum_table::reserve(size_t count) {
    constants_.reserve(count);
    name_hashes_.reserve(count);
    by_number_.reserve(count);
}

void enum_table::add(constant added) {
    name_hashes_.push_back(std::hash<String>()(added.name.toLower()));
    if (auto const* integer = object_value_enum_value::of(added.value)) {
        int64_t const number = integer->to_int64();
        by_number_.emplace(std::ranges::upper_bound(by_number_, number, {}, kNumber), number, added.value);
    }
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
    auto const found = std::ranges::lower_bound(by_number_, number, {}, kNumber);
    return found != by_number_.end() && found->first == number ? found->second : Any();
}

}  // namespace quor::internal
