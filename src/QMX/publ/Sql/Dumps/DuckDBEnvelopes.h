#pragma once

#include "QMX/publ/Values/I_Value.h"

namespace qmx::ksql {

/// The JSON value {"duckdb_value": true, "value_type": type, "value": value}.
smart_ptr<I_Value> CreateDuckDBValueEnvelope(String const& type, String const& value);

/// The JSON value {"duckdb_variant": true, "variant_type": type, "value": value}.
smart_ptr<I_Value> CreateDuckDBVariantEnvelope(String const& type, String const& value);

}  // namespace qmx::ksql
