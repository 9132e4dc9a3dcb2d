#pragma once

#include "quor/builtins/collections/Ellipsis.h"
#include "quor/builtins/enums/Ordering.h"
#include "quor/core/class/Class.h"
#include "quor/core/text/String.h"
#include "quor/core/text/script/sequence_members.h"

namespace quor::internal {

/// The bodies of the script members of String that are more than one native call.
struct String_Impl : sequence_members<String, char16_t> {
    static Result<UInt16> at(String const& self, int64_t index);
    static bool contains(String const& self, operand const& other);

    /// Only the low 16 bits of the value count.
    static int64_t indexOf(String const& self, int64_t value, int64_t from);
    static bool matchesWildcard(String const& self, String const& pattern);
    static String arg(String const& self, Ellipsis<Any> const& args);
    static uint64_t length(String const& self);

    static String itself(String const& self) { return self; }
    static String deepClone(String const& self);
    static String display(String const& self);

    static Any add(String const& self, Any const& other);
    static Any mul(String const& self, Any const& other);
    static Ordering compare(String const& self, Any const& other);
    static bool isSame(String const& self, Any const& other);
    static uint64_t hash(Any const& self);
    static Any tryConvertTo(String const& self, Class_Generic const& target);
};

/// Gives String its construction function, and refuses a concrete subclass without a `toString` of its own.
Result<None> string_validator(Class_Generic const& cls);

}  // namespace quor::internal
