#pragma once

#include "quor/core/text/String.h"

namespace quor::kestrimor {

/// Gives a declaration its three examples. The scripts run the statements, if any, and give the result: JavaScript as
/// its last expression, Python by `return`. Python spells its truth values with capitals.
template <class Builder>
Builder& with_examples(Builder& declaration, char const* cpp, quor::String const& statements, char const* result) {
    bool const has_statements = !statements.view().empty();
    quor::String const js = has_statements ? "{}\n{}"_string.arg(statements, result) : result;
    quor::String const py = has_statements ? "{}\nreturn {}"_string.arg(statements, result) : result;
    return declaration.example_cpp(quor::String(cpp))
        .example_js(js)
        .example_py(py.replaced("true"_string, "True"_string).replaced("false"_string, "False"_string));
}

template <class Builder>
Builder& with_examples(Builder& declaration, char const* cpp, char const* expression) {
    return with_examples(declaration, cpp, {}, expression);
}

}  // namespace quor::kestrimor
