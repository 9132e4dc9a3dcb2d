#include "quor/core/class/builders/member_builder.h"

#include <algorithm>

#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/object/example_list.h"
#include "quor/core/text/language_names.h"

namespace quor::internal {

void description::assign_doc(String doc) { doc_ = std::move(doc); }

void description::assign_annotation(String name, Any value) {
    if (name.isEmpty()) return;
    auto const present = std::ranges::find_if(annotations_, [&](auto const& entry) { return entry.first == name; });
    if (present == annotations_.end()) {
        annotations_.emplace_back(std::move(name), std::move(value));
    } else {
        present->second = std::move(value);
    }
}

void description::assign_example(String const& language, String text) {
    example_list::assign(examples_, language, std::move(text));
}
void description::assign_example_cpp(String text) {
    example_list::assign(examples_, language_name_cpp(), std::move(text));
}
void description::assign_example_js(String text) {
    example_list::assign(examples_, language_name_js(), std::move(text));
}
void description::assign_example_py(String text) {
    example_list::assign(examples_, language_name_python(), std::move(text));
}

String description::trimmed_doc() const { return doc_ ? doc_.unwrap().trimmed() : String(); }

Any description::annotation_map() const {
    if (annotations_.empty() && !examples_) return {};
    auto const map = object_value_hash_map::create(&String::getType, &Any::getType);
    map->reserve(annotations_.size() + (examples_ ? 1 : 0));
    if (examples_) map->insert_unsafe(examples_annotation(), examples_.object<example_list>().to_map());
    for (auto const& [name, value] : annotations_) map->insert_unsafe(name, value);
    return map;
}

}  // namespace quor::internal
