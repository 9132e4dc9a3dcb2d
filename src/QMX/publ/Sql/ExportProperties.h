#pragma once

// The settings for exporting and importing records as delimited text.

#include "QMX/publ/Properties/SchemaProperties.h"

namespace qmx {

using Prop_FieldDelimiter = TextOption<"FieldDelimiter">;
using Prop_RecordDelimiter = TextOption<"RecordDelimiter">;
/// The name of the file's text encoding.
using Prop_Encoding_Export = TextOption<"Encoding">;
using Prop_MaxRecordsToImport = NumberOption<"MaxRecordsToImport", unsigned>;

/// Whether the first line holds the names of the fields.
class Prop_HasColumnHeader : public PropertyBoolean {
public:
    explicit Prop_HasColumnHeader(bool value) : PropertyBoolean("HasColumnHeader"_u, value) {}
};

/// A new container with the four settings of an export, in the order of the arguments.
smart_ptr<I_PropertyContainer> Create_Export_Properties(String fieldDelimiter, String recordDelimiter,
                                                        bool hasColumnHeader, String encoding);
smart_ptr<I_PropertyContainer> Create_Export_Properties(UChar const* fieldDelimiter, UChar const* recordDelimiter,
                                                        bool hasColumnHeader, UChar const* encoding);
smart_ptr<I_PropertyContainer> Create_Export_PropertiesA(char const* fieldDelimiter, char const* recordDelimiter,
                                                         bool hasColumnHeader, char const* encoding);

}  // namespace qmx
