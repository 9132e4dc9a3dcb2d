#pragma once

#include "hosts/engine/values/CellValues.h"

namespace kestrimor::engine {

/// A value as a key-value store keeps it: with its type, so that it comes back as it went in.
/// Numbers, texts and binary data are plain cells; other values are blobs of their own bytes, and a
/// compound is a blob of its members' typed cells.
struct TypedCell {
    unsigned type = qmx::kTypeEmpty;
    Cell cell;
};

/// Refuses enumeration values, whose type lies outside the value.
TypedCell Pack(I_Value const& value);

/// The same, except that equal keys get one type: all integers are LLong, reals Double, texts Text
/// and binary data VarBinary. Fails for a NULL key; a compound's members may be NULL.
TypedCell PackKey(I_Value const& key);

/// Fails for a cell that does not fit its type.
smart_ptr<I_Value> Unpack(TypedCell const& packed);

}  // namespace kestrimor::engine
