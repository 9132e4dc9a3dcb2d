#pragma once

#include "kestrimor_bindings/sql/enumerations.h"
#include "kestrimor_bindings/values/Value.h"
#include "quor/builtins/protocols/collections/I_Iterable.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/core/class/builders/method_builder.h"

// What the SQL methods of a database and of a statement share.

namespace quor::kestrimor {

/// A Value that goes into SQL, at once or by way of a key-value store. Made of a decimal, it is the number that SQL
/// writes with the same digits, if there is one: as a text it would be greater than any number. So are decimals in
/// lists.
class SqlValue : public Value {
public:
    using Value::Value;
    static bool accept(Any const& value, Any& out);
};

/// One engine value for each item. A `Value` gives its own, not a copy. Throws an Error for an item without a
/// counterpart, for a text or byte array in place of a list, and for an iteration that fails, so that no SQL runs with
/// a part of its parameters.
qmx::smart_ptr<qmx::ArrayOfValues> to_parameters(I_Iterable_Generic const& items);

/// The defaults of the parameters `location`, `lock_type` and `direction`, and of those after them.
template <class... Later>
internal::method_builder& with_cursor_defaults(internal::method_builder& method, Later const&... later) {
    return method.defaults(CURSOR_LOCATION(qmx::ksql::kClientSide), LOCK_TYPE(qmx::ksql::kReadOnly),
                           CURSOR_DIRECTION(qmx::ksql::kForwardOnly), later...);
}

inline constexpr char kSqlExecuteDoc[] =
    "Executes any SQL command except SELECT. Returns the number of affected records.";
inline constexpr char kSqlSelectDoc[] = "Executes SQL SELECT or SHOW commands for database.";

/// A T that was given. None, undefined or a NULL value would be converted, and an empty text or a false be stored
/// without a complaint.
template <class T>
class Given : public T {
public:
    using T::T;

    static bool accept(Any const& value, Any& out) {
        Value const object = Value::cast(value);
        if (internal::accept_none(value, out) || is_undefined(value) || (object && object.isNull()))
            throw BadArgument(T::getType(), value);
        return internal::try_cast<T>(value, out);
    }
};

}  // namespace quor::kestrimor
