#include "QMX/publ/Values/Value_Base.h"

#include <new>

#include <algorithm>

#include "QMX/publ/Values/Conversion/ConvertValue.h"
#include "QMX/publ/Values/TypeNames.h"

namespace qmx {

unsigned int Value_Base::get_ByteLengthForIndex() const { return std::min(get_ByteLength(), kMaxIndexKeyBytes); }

bool Value_Base::get_IsNullable() const { return false; }

bool Value_Base::get_IsNull() const { return false; }

bool Value_Base::get_IsRemote() const { return mIsRemote; }

void Value_Base::put_IsRemote(bool inIsRemote) { mIsRemote = inIsRemote; }

unsigned int Value_Base::get_Length() const { return static_cast<unsigned int>(get_String().length()); }

unsigned int Value_Base::get_StorageSize() const { return get_Allocated(); }

String Value_Base::get_TypeString(char const* inLocale) const { return TypeCode2String(get_Type(), inLocale); }

COMPARE_TYPE Value_Base::get_CompareType() const { return BinaryCompare; }

void Value_Base::put_CompareType(COMPARE_TYPE) {}

void Value_Base::Assign(I_Value const& inSource) {
    if (inSource.get_IsNull()) return put_IsNull(true);

    try {
        put_IsNull(false);
        if (AssignDatum(inSource)) return;
    } catch (std::bad_alloc const&) {
        throw;
    } catch (...) {
        // A refused datum is handled like one that has no conversion.
    }
    if (get_IsNullable()) put_IsNull(true);
}

bool Value_Base::AssignDatum(I_Value const& inSource) { return ConvertValue(&inSource, this); }

void Value_Base::put_String(String const& inText) {
    if (inText.isSingleByte())
        put_String(inText.getBufferA());
    else
        put_String(inText.c_str(), inText.end());
}

}  // namespace qmx
