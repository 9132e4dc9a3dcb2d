#pragma once

#include <stdexcept>
#include <string>
#include <variant>
#include <vector>

#include "hosts/script/language.h"

// Values cross in two steps, so that nobody calls the runtime while holding the interpreter: a call may wait for a
// class that another thread is defining, while that thread's validator waits for the interpreter.

namespace kestrimor::javascript {

using script::Pairs;

/// A copy of plain data that belongs to neither the runtime nor the interpreter.
struct PlainValue {
    struct Null {};
    struct Undefined {};
    struct Property;
    using Text = std::u16string;
    using Bytes = std::string;
    using Array = std::vector<PlainValue>;
    using Object = std::vector<Property>;

    std::variant<Null, Undefined, bool, double, Text, Bytes, Array, Object> data;
};

struct PlainValue::Property {
    PlainValue key;
    PlainValue value;
};

/// Thrown for a value that cannot cross. Unlike an `Error`, it is made without the runtime.
struct UnfitValue : std::runtime_error {
    using runtime_error::runtime_error;
};

/// Throws `UnfitValue` for a depth that only a container inside itself is likely to reach.
void check_depth(int depth);

PlainValue to_plain(quor::Any const& value, int depth = 0);
PlainValue::Object to_plain_object(Pairs const& pairs, int depth = 0);

quor::Any to_runtime(PlainValue const& value);
Pairs to_pairs(PlainValue::Object const& object);

}  // namespace kestrimor::javascript
