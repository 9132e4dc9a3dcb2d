#include "quor/core/object/example_list.h"

#include "quor/core/container/object_value_hash_map.h"

namespace quor::internal {
namespace {

// Interned, so that the declarations that use it share one object.
constinit property_key const kExamples{"@examples"};

}  // namespace

String examples_annotation() { return kExamples.name(); }

void example_list::assign(Any& holder, String const& language, String text) {
    if (!holder) holder = make_object<example_list>();
    holder.object<example_list>().examples_.emplace_back(language, std::move(text));
}

example_list const* example_list::held_by(Any const& holder) noexcept {
    return holder.is(object_kind::undefined) ? dynamic_cast<example_list const*>(holder.get()) : nullptr;
}

Any example_list::to_map() const {
    auto const map = object_value_hash_map::create(&String::getType, &String::getType);
    map->reserve(examples_.size());
    for (auto const& [language, text] : examples_) map->set(language, text);
    return map;
}

}  // namespace quor::internal
