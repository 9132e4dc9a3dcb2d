#pragma once

#include "QMX/publ/Values/I_Value.h"
#include "kestrimor_bindings/frame/turn.h"
#include "quor/builtins/time/DateTime.h"
#include "quor/core/bytes/ByteArray.h"

// From engine values to runtime values.

namespace quor::kestrimor {

/// The plain runtime value: None for NULL, a tuple for a compound. An array, and a value without a plain form, gives a
/// new `Value` object that shares it. A value that other threads may use is read in the turn that the caller gives.
Any to_script_value(qmx::I_Value* value, turn at_value = {});

/// A copy of the datum's bytes: at most `limit`, unless that is negative.
ByteArray bytes_of(qmx::I_Value const& value, int limit = -1);

/// `fields` is an `I_ValueDate` or an `I_ValueDateTime`.
Date date_of(auto const& fields) {
    return {fields.get_Year(), static_cast<uint8_t>(fields.get_Month()), static_cast<uint8_t>(fields.get_Day())};
}

/// `fields` is an `I_ValueTime` or an `I_ValueDateTime`.
Time time_of(auto const& fields) {
    return {static_cast<uint8_t>(fields.get_Hours()), static_cast<uint8_t>(fields.get_Minutes()),
            static_cast<uint8_t>(fields.get_Seconds()), fields.get_Milliseconds() * 1'000'000U};
}

}  // namespace quor::kestrimor
