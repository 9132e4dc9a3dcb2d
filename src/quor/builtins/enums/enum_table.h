#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "quor/core/text/String.h"

namespace quor::internal {

/// The constants of a generated class, shared by all its members. It is filled before anybody else can see the class,
/// and from then on read without a lock. Of two constants with one name or number the first is found.
class enum_table {
public:
    struct constant {
        String name;
        String label;
        Any value;
    };

    void reserve(size_t count);

    /// Keeps the value for the life of the process, as its class is kept.
    void add(constant added);

    /// In the order of declaration.
    std::vector<constant> const& constants() const noexcept { return constants_; }

    // Each gives an empty handle for a miss. Names match in any letter case.
    Any find(String const& name) const;
    Any find(int64_t number) const noexcept;

    constant_table constant_properties;  ///< Of the class object.

private:
    std::vector<constant> constants_;
    std::vector<size_t> name_hashes_;                 // Of each constant's name in lower case.
    std::vector<std::pair<int64_t, Any>> by_number_;  // Sorted; equal numbers in the order of declaration.
};

}  // namespace quor::internal
