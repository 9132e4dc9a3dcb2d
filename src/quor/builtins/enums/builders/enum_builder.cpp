#include "quor/builtins/enums/builders/enum_builder.h"

#include "quor/builtins/enums/builders/generation.h"

namespace quor::internal {
namespace {

/// Throws the Error of a faulty item.
std::vector<enumerator> parse_enumerators(String const& text) {
    std::vector<enumerator> enumerators;
    uint64_t number = 0;  // Unsigned, so that counting wraps.
    for (String name : trimmed_pieces(text, u',')) {
        if (int64_t const equals = name.indexOf(u'='); equals >= 0) {
            number = name.sliced(equals + 1).trimmed().toInteger().unwrap().value();
            name = name.sliced(0, equals).rtrimmed();
        }
        if (name.isEmpty()) throw Error("The name of a value is empty."_string);
        enumerators.push_back({std::move(name), static_cast<int64_t>(number++)});
    }
    return enumerators;
}

}  // namespace

enum_builder_base::enum_builder_base(String name, std::initializer_list<enumerator> constants)
    : enum_description("enum_builder", std::move(name)), enumerators_(constants) {}

enum_builder_base::enum_builder_base(String name, char const* constants) : enum_builder_base(std::move(name)) {
    try {
        enumerators_ = parse_enumerators(constants);
    } catch (...) {
        error_ = Error::fromCurrentException();
    }
}

enum_builder& enum_builder::label(String const& constant, String text) {
    labels_.emplace_back(constant.toLower(), std::move(text));
    return *this;
}

}  // namespace quor::internal
