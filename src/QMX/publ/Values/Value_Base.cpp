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

void Value_Base::put_IsRemote(bool isRemote) { mIsRemote = isRemote; }

unsigned int Value_Base::get_Length() const { return static_cast<unsigned int>(get_String().length()); }

unsigned int Value_Base::get_StorageSize() const { return get_Allocated(); }

String Value_Base::get_TypeString(char const* locale) const { return TypeCode2String(get_Type(), locale); }

COMPARE_TYPE Value_Base::get_CompareType() const { return BinaryCompare; }

void Value_Base::put_CompareType(COMPARE_TYPE) {}

void Value_Base::Assign(I_Value const& source) {
    if (source.get_IsNull()) return put_IsNull(true);

    try {
        if (AssignDatum(source)) put_IsNull(false);
    } catch (std::bad_alloc const&) {
        throw;
    } catch (...) {
        if (get_IsNullable()) put_IsNull(true);
    }
}

bool Value_Base::AssignDatum(I_Value const& source) { return ConvertValue(&source, this); }

void Value_Base::put_String(String const& text) {
    if (text.isSingleByte())
        put_String(text.getBufferA());
    else
        put_String(text.c_str(), text.end());
}

}  // namespace qmx
