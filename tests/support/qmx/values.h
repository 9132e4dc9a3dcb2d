/*
 * Makes engine values from a type number and reads them back as text. PlainValue and NullValue
 * differ just in the nullable flag given to the factory, and ValueOf fills a NullValue from a
 * string.
 */
#pragma once

#include <string>

#include "QMX/publ/Values/QMX_Value_Factory.h"
#include "tests/support/qmx/expectations.h"

namespace qmx::test {

inline I_Value_Ptr PlainValue(unsigned type) { return internal::CreateValue(type, 0); }

inline I_Value_Ptr NullValue(unsigned type) { return internal::CreateValue(type, kNullableValueFlag); }

/// A nullable value that holds what the text says.
inline I_Value_Ptr ValueOf(unsigned type, char const* text) {
    I_Value_Ptr value = NullValue(type);
    value->put_String(text);
    return value;
}

inline std::string TextOf(I_Value_Ptr const& value, int limit = -1) { return Utf8(value->get_String(limit)); }

}  // namespace qmx::test
