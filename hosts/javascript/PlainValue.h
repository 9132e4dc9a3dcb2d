#pragma once

#include <optional>
#include <stdexcept>
#include <string>
#include <variant>
#include <vector>

#include "hosts/javascript/proxy.h"
#include "hosts/script/language.h"

// Values cross in two steps, so that nobody calls the runtime while holding the interpreter.

namespace kestrimor::javascript {

using script::Pairs;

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
    /// Stands for a property that the object does not have, but may inherit from the prototype of that shape.
    struct Inherited {
        Shape from;
    };
    /// Stands for the set's item at the index that is the property's name. The prelude finds it.
    struct SetItem {};
    struct Property;
    /// A plain string. Unlike other objects, it may be made and dropped while holding the interpreter.
    using Text = quor::String;
    using Bytes = std::string;
    using Array = std::vector<PlainValue>;
    using Object = std::vector<Property>;

    std::variant<Null, Undefined, bool, double, Text, Bytes, Array, Object, Moment, Live, Failure, Inherited, SetItem>
        data;
};

struct PlainValue::Property {
    PlainValue key;
    PlainValue value;
};

/// Thrown for a value that cannot cross. Unlike an `Error`, it is made without the runtime.
struct UnfitValue : std::runtime_error {
    using runtime_error::runtime_error;
};

/// Throws `UnfitValue` for a depth that only a container inside itself is likely to reach, or that the stack cannot
/// hold.
void check_depth(int depth);

/// With U+FFFD in place of invalid UTF-8.
PlainValue::Text to_text(quor::String const& string);

/// The integer, if JavaScript has the same number. Nothing for pointers and enumeration values, which are more than
/// that.
std::optional<double> exact_number(quor::Any const& integer) noexcept;

/// What a database value stands for, and the result of a lazy one. Any other value is itself.
quor::Any plain_value_of(quor::Any const& value);

/// A lazy value is not evaluated, and has the shape of a map.
Shape shape_of(quor::Any const& value);

/// The same if the object's kind alone tells it. This asks for no class.
std::optional<Shape> shape_by_kind(quor::Any const& value) noexcept;

/// Whether a list, a tuple or a map stays the runtime's own, or becomes a JavaScript array or object.
enum class Containers : bool { shared, copied };

PlainValue to_plain(quor::Any const& value, Containers containers = Containers::shared, int depth = 0);

/// With copies of the containers.
PlainValue::Object to_plain_object(Pairs const& pairs, int depth = 0);

quor::Any to_runtime(PlainValue const& value);
Pairs to_pairs(PlainValue::Object const& object);

}  // namespace kestrimor::javascript
