#include "kestrimor_bindings/values/examples.h"

#include <string>

namespace quor::kestrimor {
namespace {

std::string script(std::string_view statements, std::string_view separator, std::string_view result) {
    return std::string(statements).append(statements.empty() ? "" : separator).append(result);
}

void respell(std::string& text, std::string_view word, std::string_view spelling) {
    for (size_t at = text.find(word); at != text.npos; at = text.find(word, at + spelling.size()))
        text.replace(at, word.size(), spelling);
}

}  // namespace

void assign_examples(internal::description& declaration, internal::description::text cpp, std::string_view statements,
                     std::string_view result) {
    std::string python = script(statements, "\nreturn ", result);
    respell(python, "true", "True");
    respell(python, "false", "False");

    declaration.assign_example_cpp(cpp);
    declaration.assign_example_js(script(statements, "\n", result));
    declaration.assign_example_py(python);
}

}  // namespace quor::kestrimor
