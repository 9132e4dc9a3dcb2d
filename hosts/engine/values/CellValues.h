#pragma once

// Between the foundation's values and SQLite's four kinds of datum.

#include <array>
#include <string>
#include <string_view>

#include "QMX/publ/Values/I_Value.h"
#include "hosts/engine/sqlite/Cell.h"
#include "qmx_engine_interfaces/forward.h"

namespace kestrimor::engine {

using qmx::I_Value;
using qmx::smart_ptr;
using qmx::String;

std::string Utf8(String const& text);
String FromUtf8(std::string_view text);

/// Dates and times become ISO 8601 text and enumerators their names. Null is NULL. Arrays, compounds
/// and integers above the signed 64-bit range are refused.
Cell CellOf(I_Value const* value);
/// `values` may be null.
Row RowOf(qmx::ArrayOfValues const* values);

/// The value type for each kind of cell, in their order; Variant for NULL.
inline constexpr std::array kTypesOfCells{qmx::kTypeVariant, qmx::kTypeLLong, qmx::kTypeDouble, qmx::kTypeText,
                                          qmx::kTypeVarBinary};

/// Refuses a number above the signed 64-bit range.
std::int64_t SignedInteger(unsigned long long number);
/// Fails for a text or blob that is longer than SQLite takes.
int IntLength(std::string_view bytes);

/// LLong, Double, Text or VarBinary for a column's declared type; Variant where it fixes no kind of datum.
unsigned TypeOfColumn(std::string const& declaredType);

/// A new nullable value that is NULL. Refuses a type that the factory does not make.
smart_ptr<I_Value> NewValue(unsigned type);

}  // namespace kestrimor::engine
