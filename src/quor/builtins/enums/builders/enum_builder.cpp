#include "quor/builtins/enums/builders/enum_builder.h"

#include "quor/builtins/enums/builders/generation.h"

namespace quor::internal {
namespace {

/// Throws the Error of a faulty item.
std::vector<enumerator> parse_enumerators(std::string_view text) {
    std::vector<enumerator> enumerators;
    uint64_t number = 0;  // Unsigned, so that counting wraps.
    for (std::string_view name : trimmed_pieces(text, ',')) {
        if (size_t const equals = name.find('='); equals != name.npos) {
            number = String(trimmed(name.substr(equals + 1))).toInteger().unwrap().value();
            name = trimmed(name.substr(0, equals));
        }
        if (name.empty()) throw Error("The name of a value is empty."_string);

        // The name is going to be a property's, so the interned text is the only copy that is needed.
        enumerators.push_back({meta_property_untyped(name.data(), name.size()).name(), static_cast<int64_t>(number++)});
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
