#include "quor/builtins/enums/builders/enum_description.h"

#include <algorithm>

#include "quor/builtins/scalars/None.h"
#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/error/Error.h"
#include "quor/core/module/modules.h"
#include "quor/core/object/example_list.h"

namespace quor::internal {

String enum_description::label_of(String const& constant) const {
    if (labels_.empty()) return constant;
    auto const found = std::ranges::find(labels_, constant.toLower(), &std::pair<String, String>::first);
    return found == labels_.end() ? constant : found->second;
}

void enum_description::add_example(String const& language, String const& text) {
    if (language.isEmpty()) {
        error_ = Error("[{}::example] The language name is empty."_string.arg(builder_));
        return;
    }
    if (!examples_) examples_ = object_value_hash_map::create(&String::getType, &String::getType);
    examples_.object<object_value_hash_map>().insert_unsafe(language, text);
}

void enum_description::publish(Class_Generic const& cls) const {
    for (auto const& [key, value] : annotations_) cls.setAnnotation(key, value);
    if (examples_) cls.setAnnotation(examples_annotation(), examples_);
    if (!parent_module_) return;

    String const dotted_name = String::cast(parent_module_);
    Module const module = dotted_name ? get_module(dotted_name).unwrap() : as_handle<Module>(parent_module_);
    module.addClass(cls).unwrap();
}

}  // namespace quor::internal
