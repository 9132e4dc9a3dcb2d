#pragma once

#include <span>

#include "QMX/publ/Values/Containers/I_ValueArray.h"
#include "kestrimor_bindings/values/Value.h"
#include "quor/builtins/collections/mutable/I_MutableSequence.h"

namespace quor::kestrimor {

/// A database value that holds a row of items of one type, which go in and come out as copies.
///
/// A change that fails leaves the array as it was, and a refusal by the engine is an Error with the engine's text.
class ValueArray : public internal::handle<ValueArray, Value, I_MutableSequence<Any>> {
public:
    using handle::handle;

    /// A new array of NULL items. Throws an Error for a type that an array cannot hold.
    explicit ValueArray(qmx::VALUE_TYPE type, unsigned length = 0);

    /// Shares the array. Null stands for a new, empty one of strings.
    explicit ValueArray(qmx::smart_ptr<qmx::I_ValueArray> const& array);

    /// An array as it is, also from a box; a new array of variants for a sequence. Throws what `to_engine_items` does.
    static Option<ValueArray> tryFrom(Any const& value);

    /// A new engine array of variants.
    static qmx::I_Value_Ptr makeEngineArray(std::span<qmx::I_Value_Ptr const> items);

    qmx::smart_ptr<qmx::I_ValueArray> getValueArrayPtr() const;
    auto arrayInTurn() const { return in_turn<qmx::I_ValueArray, qmx::I_Value>(getValueArrayPtr()); }

    Result<Any> at(int64_t index) const;
    /// `def` in place of any failure.
    Any atOr(int64_t index, Any const& def) const noexcept;

    Result<None> append(Any const& item) const;
    Result<None> extend(I_Iterable<Any> const& items) const;
    Result<None> set(int64_t index, Any const& item) const;
    Result<None> clear() const { return setLength(0); }

    unsigned length() const {
        return throwing_errors([&] { return arrayInTurn()->get_DimSize(); });
    }
    /// New items are NULL.
    Result<None> setLength(unsigned length) const;

    qmx::VALUE_TYPE itemsType() const {
        return throwing_errors([&] { return static_cast<qmx::VALUE_TYPE>(arrayInTurn()->get_ItemsType()); });
    }

    static internal::native_class definition;

private:
    // An array is no single datum.
    using Value::setBoolean, Value::setBytes, Value::setDouble, Value::setLLong, Value::setString, Value::setULLong;
};

}  // namespace quor::kestrimor
