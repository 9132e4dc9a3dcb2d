#pragma once

#include "QMX/publ/Base/I_Unknown.h"
#include "qmx_engine_interfaces/forward.h"

namespace qmx {

/// The enumerators of an enumerated type; the same object answers `I_Type`.
/// Values count from 1 in the order of `AddValue`; 0 means no value.
class I_Type_Enumerated : public I_Unknown {
public:
    static constexpr InterfaceID kID = kIID_Type_Enumerated;

    /// 255 for a type of 8-bit values, 65535 for one of 16-bit values.
    virtual unsigned short get_MaxValue() const = 0;
    virtual void put_MaxValue(unsigned short largest) = 0;
    virtual void AddValue(String const& name) = 0;

    /// Empty when the value has no name.
    virtual String const& get_ValueName(unsigned short value) const = 0;
    virtual String const& get_LocaleValueName(String const& locale, unsigned short value) const = 0;
    /// 0 when no value has the name.
    virtual unsigned short get_ValueByName(String const& name) const = 0;
    virtual unsigned short get_ValueByLocaleName(String const& locale, String const& name) const = 0;
};

}  // namespace qmx
