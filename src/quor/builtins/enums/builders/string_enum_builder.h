#pragma once

#include "quor/builtins/enums/I_OpenStringEnum.h"
#include "quor/builtins/enums/builders/enum_description.h"

// The builders of enumerations of texts:
//
//     open_string_enum_builder("Colour", {"Red", "Green"}).doc("A colour.").unwrapFor<Colour>();

namespace quor::internal {

class string_enum_builder_base;

/// Generates the class, for `I_StringEnum` or `I_OpenStringEnum`.
template <class Interface>
Result<Class<Interface>> create_string_enum(string_enum_builder_base const& builder) noexcept;

class string_enum_builder_base : public enum_description {
public:
    explicit string_enum_builder_base(String name, std::vector<String> values = {}) noexcept
        : enum_description("string_enum_builder", std::move(name)), values_(std::move(values)) {}

    std::vector<String> const& values() const noexcept { return values_; }

protected:
    template <class Interface>
    Result<Class<Interface>> generate() const {
        return create_string_enum<Interface>(*this);
    }

private:
    std::vector<String> values_;
};

class string_enum_builder
    : public enum_builder_operations<string_enum_builder, string_enum_builder_base, I_StringEnum> {
public:
    using enum_builder_operations::enum_builder_operations;
};

class open_string_enum_builder
    : public enum_builder_operations<open_string_enum_builder, string_enum_builder_base, I_OpenStringEnum> {
public:
    using enum_builder_operations::enum_builder_operations;
};

}  // namespace quor::internal
