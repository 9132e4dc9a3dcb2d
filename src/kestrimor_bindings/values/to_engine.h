#pragma once

#include <optional>
#include <vector>

#include "QMX/publ/Values/I_Value.h"
#include "quor/builtins/protocols/collections/I_Iterable.h"
#include "quor/core/bytes/ByteArray.h"

// From runtime values to engine values. No script object is made on the way.

namespace quor::kestrimor {

/// The Error for a value that the engine cannot take. Unlike `Error::invalidArgument`, it ends with a full stop.
Error invalid_argument(Any const& value);

/// What None becomes: a new Boolean that is NULL.
qmx::I_Value_Ptr make_null_value();

/// A new nullable value that holds `value`; for a box of an engine value, that value. Null for a value without a
/// counterpart, as a plain `Value` object is.
///
/// Throws an Error for a collection that contains itself, is nested too deeply or has an item without a counterpart.
qmx::I_Value_Ptr to_engine_value(Any const& value);

/// The same for an item of an array or a compound, where a plain `Value` object stands for its own engine value.
qmx::I_Value_Ptr to_engine_item(Any const& item);

/// The engine values of all items. Throws the Error of the iteration, or that of the first item without a counterpart.
std::vector<qmx::I_Value_Ptr> to_engine_items(I_Iterable_Generic const& items);

/// Throws an Error for a moment or a time of day with parts of a millisecond, also in a list. An engine value would
/// lose them, and two such keys be one.
void check_moment(Any const& key);

/// The engine value, which may be null, in a box of a raw or a smart pointer; nothing for any other value.
std::optional<qmx::I_Value_Ptr> unbox_engine_value(Any const& value);

/// The length as the engine counts it. Throws an Error for 4 GiB or more.
unsigned engine_byte_count(ByteArray const& bytes);

/// Makes the value as large as the bytes and stores them. False, with nothing changed, for one that is not binary.
bool store_bytes(qmx::I_Value& value, ByteArray const& bytes);

}  // namespace quor::kestrimor
