#pragma once

#include <initializer_list>
#include <optional>

#include "quor/builtins/enums/I_Flags.h"
#include "quor/builtins/enums/I_OpenEnum.h"
#include "quor/builtins/enums/builders/enum_description.h"

// The builders of enumerations of integers. One that native code knows is simpler to declare: see `enumeration`.

namespace quor::internal {

struct enumerator {
    String name;

    /// Without one, the constant has the number after its predecessor's; among flags, twice that.
    std::optional<int64_t> value = {};
};

class enum_builder_base;

/// Generates the class, for `I_Enum`, `I_Flags` or `I_OpenEnum`.
template <class Interface>
Result<Class<Interface>> define_enum_class_impl(enum_builder_base const& builder) noexcept;

class enum_builder_base : public enum_description {
public:
    explicit enum_builder_base(String name, std::initializer_list<enumerator> constants = {});

    /// Reads a text such as "A, B = 0x10, C", which counts by one even for flags. A fault in it is what `build` gives.
    enum_builder_base(String name, char const* constants);

    std::vector<enumerator> const& enumerators() const noexcept { return enumerators_; }

protected:
    template <class Interface>
    Result<Class<Interface>> generate() const {
        return define_enum_class_impl<Interface>(*this);
    }

private:
    std::vector<enumerator> enumerators_;
};

class enum_builder : public enum_builder_operations<enum_builder, enum_builder_base, I_Enum> {
public:
    using enum_builder_operations::enum_builder_operations;

    /// The text under which a constant, named in any letter case, is listed in `labels`.
    enum_builder& label(String const& constant, String text);
};

class flags_builder : public enum_builder_operations<flags_builder, enum_builder_base, I_Flags> {
public:
    using enum_builder_operations::enum_builder_operations;
};

class open_enum_builder : public enum_builder_operations<open_enum_builder, enum_builder_base, I_OpenEnum> {
public:
    using enum_builder_operations::enum_builder_operations;
};

}  // namespace quor::internal
