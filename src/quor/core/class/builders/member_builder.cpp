#include "quor/core/class/builders/member_builder.h"

#include <algorithm>
#include <cstring>

#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/object/example_list.h"
#include "quor/core/text/language_names.h"

namespace quor::internal {

String description::text::from_literal(void const* source) {
    auto const* literal = static_cast<char const*>(source);
    return operator""_string(literal, std::strlen(literal));
}

void description::assign_doc(text doc) { doc_ = doc.string(); }

void description::assign_annotation(text key, Any value) {
    String name = key.string();
    if (name.isEmpty()) return;
    auto const present = std::ranges::find_if(annotations_, [&](auto const& entry) { return entry.first == name; });
    if (present == annotations_.end()) {
        annotations_.emplace_back(std::move(name), std::move(value));
    } else {
        present->second = std::move(value);
    }
}

void description::assign_example(String const& language, text code) {
    example_list::assign(examples_, language, code.string());
}
void description::assign_example_cpp(text code) { assign_example(language_name_cpp(), code); }
void description::assign_example_js(text code) { assign_example(language_name_js(), code); }
void description::assign_example_py(text code) { assign_example(language_name_python(), code); }

void description::assign_example_js_py(text code) {
    String const shared = code.string();
    assign_example_js(shared);
    assign_example_py(shared);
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
