#pragma once

#include <stdexcept>
#include <string>
#include <variant>
#include <vector>

#include "hosts/javascript/proxy.h"
#include "hosts/script/language.h"

// Values cross in two steps, so that nobody calls the runtime while holding the interpreter.

namespace kestrimor::javascript {

using script::Pairs;

/// A property that an object of the runtime has not itself: what it inherits from, and may have it.
enum class Inherited { from_object, from_iterable, from_array, from_function };

/// A value on its way: a copy of plain data, or a reference to an object of the runtime.
struct PlainValue {
    struct Null {};
    struct Undefined {};
    struct Moment {
        double milliseconds;
    };
    struct Live {
        quor::Any value;
        Shape shape;
    };
    struct Property;
    using Text = std::u16string;
    using Bytes = std::string;
    using Array = std::vector<PlainValue>;
    using Object = std::vector<Property>;

    std::variant<Null, Undefined, bool, double, Text, Bytes, Array, Object, Moment, Live, Failure, Inherited> data;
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

/// Whether a list, a tuple or a map stays the runtime's own, or becomes a JavaScript array or object.
enum class Containers : bool { shared, copied };

/// With U+FFFD in place of invalid UTF-8.
PlainValue::Text to_text(quor::String const& string);

PlainValue to_plain(quor::Any const& value, Containers containers = Containers::shared, int depth = 0);

/// With copies of the containers.
PlainValue::Object to_plain_object(Pairs const& pairs, int depth = 0);

quor::Any to_runtime(PlainValue const& value);
Pairs to_pairs(PlainValue::Object const& object);

}  // namespace kestrimor::javascript
