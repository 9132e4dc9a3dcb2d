#include "QMX/publ/Sql/ExportProperties.h"

#include <utility>

#include "QMX/publ/Properties/PropertyContainer.h"

namespace qmx {

smart_ptr<I_PropertyContainer> Create_Export_Properties(String fieldDelimiter, String recordDelimiter,
                                                        bool hasColumnHeader, String encoding) {
    auto properties = make_smart<PropertyContainer>();
    properties->Add(make_smart<Prop_FieldDelimiter>(std::move(fieldDelimiter)));
    properties->Add(make_smart<Prop_RecordDelimiter>(std::move(recordDelimiter)));
    properties->Add(make_smart<Prop_HasColumnHeader>(hasColumnHeader));
    properties->Add(make_smart<Prop_Encoding_Export>(std::move(encoding)));
    return properties;
}

smart_ptr<I_PropertyContainer> Create_Export_Properties(UChar const* fieldDelimiter, UChar const* recordDelimiter,
                                                        bool hasColumnHeader, UChar const* encoding) {
    return Create_Export_Properties(String(fieldDelimiter), String(recordDelimiter), hasColumnHeader, String(encoding));
}

smart_ptr<I_PropertyContainer> Create_Export_PropertiesA(char const* fieldDelimiter, char const* recordDelimiter,
                                                         bool hasColumnHeader, char const* encoding) {
    return Create_Export_Properties(String(fieldDelimiter), String(recordDelimiter), hasColumnHeader, String(encoding));
}

}  // namespace qmx
