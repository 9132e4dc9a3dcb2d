#pragma once

#include <string_view>

#include "quor/core/class/builders/member_builder.h"

namespace quor::kestrimor {

/// Gives a declaration its three examples. The scripts run the statements, if any, and give the result: JavaScript as
/// its last expression, Python by `return`. Python spells its truth values with capitals.
void assign_examples(internal::description& declaration, internal::description::text cpp, std::string_view statements,
                     std::string_view result);

template <class Builder>
Builder& with_examples(Builder& declaration, internal::description::text cpp, std::string_view statements,
                       std::string_view result) {
    assign_examples(declaration, cpp, statements, result);
    return declaration;
}

template <class Builder>
Builder& with_examples(Builder& declaration, internal::description::text cpp, std::string_view expression) {
    return with_examples(declaration, cpp, {}, expression);
}

}  // namespace quor::kestrimor
