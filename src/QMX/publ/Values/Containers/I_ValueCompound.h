#pragma once

#include "QMX/publ/Base/Array.h"
#include "QMX/publ/Values/I_Value.h"

namespace qmx {

/// The members of a compound value.
class I_ValueCompound : public I_Unknown {
public:
    static constexpr InterfaceID kID = kIID_ValueCompound;

    /// Whether the key of some member varies in size.
    virtual bool get_IsVariableLength() const = 0;

    /// The member at a position from 1, borrowed; null for any other position.
    virtual I_Value* get_SubValue(unsigned short position) = 0;
    virtual I_Value const* get_SubValue(unsigned short position) const = 0;
    virtual unsigned int get_SubValueCount() const = 0;

    /// How many leading members take part when this value is looked up in an index; at first, all.
    virtual unsigned int get_EffectiveSubValueCount() const = 0;
    virtual void put_EffectiveValueCount(unsigned int count) = 0;

    /// The compound's own list, whose length and members the caller must leave as they are.
    virtual smart_ptr<ArrayOfSmartPtrs<I_Value_Ptr>> get_SubValues() const = 0;
};

}  // namespace qmx
