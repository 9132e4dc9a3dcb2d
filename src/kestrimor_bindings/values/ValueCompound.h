#pragma once

#include "QMX/publ/Values/Containers/I_ValueCompound.h"
#include "kestrimor_bindings/values/Value.h"
#include "quor/builtins/protocols/collections/I_Sequence.h"

namespace quor::kestrimor {

/// A database value made of a fixed row of members, each with a type of its own.
class ValueCompound : public internal::handle<ValueCompound, Value, I_Sequence<Any>> {
public:
    using handle::handle;

    /// A new compound of copies of the items. Throws the Error of the iteration, or one for an item without an engine
    /// counterpart, or for more than 65,535 items.
    explicit ValueCompound(I_Iterable<Any> const& items);

    /// Shares the compound. Null stands for a new one without members.
    explicit ValueCompound(qmx::smart_ptr<qmx::I_ValueCompound> const& compound);

    /// A compound as it is, also from a box; a new compound for any other iterable.
    static Option<ValueCompound> tryFrom(Any const& value);

    qmx::smart_ptr<qmx::I_ValueCompound> getValueCompoundPtr() const;

    /// A member that is an array is not copied: changing it changes the compound.
    Result<Any> at(int64_t index) const;
    /// `def` in place of any failure.
    Any atOr(int64_t index, Any const& def) const noexcept;

    unsigned length() const {
        return throwing_errors([&] { return getValueCompoundPtr()->get_SubValueCount(); });
    }

    static internal::native_class definition;

private:
    // A compound is no single datum.
    using Value::setBoolean, Value::setBytes, Value::setDouble, Value::setLLong, Value::setString, Value::setULLong;
};

}  // namespace quor::kestrimor
