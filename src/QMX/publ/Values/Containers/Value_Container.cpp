#include "QMX/publ/Values/Containers/Value_Container.h"

#include <utility>

#include "QMX/publ/Values/Buffers/ByteForms.h"
#include "QMX/publ/Values/QMX_Value_Factory.h"
#include "QMX/publ/Values/Texts/QMX_Value_String.h"

namespace qmx {
namespace {

I_Value_Ptr MakeTextReader(bool inNullable, bool inSingleByte) {
    smart_ptr<Value_string> text = inNullable ? new Value_string_null(0) : new Value_string(0);
    text->put_IsSingleByte(inSingleByte);
    return text;
}

I_Value_Ptr MakeOtherReader(unsigned int inType, bool inNullable, I_Database* inDatabase) {
    if (inType == kTypePicture) return inNullable ? new Value_picture_null : new Value_picture;
    return internal::CreateValueOfSize(inType, inNullable, 0, false, inDatabase);
}

}  // namespace

void Value_Container::Adopt(ByteBuffer inBytes) {
    mIsNull = inBytes.size() == 0;
    Replace(std::move(inBytes));
}

void Value_Container::CopyFromIndex(void const* inKey, bool) { Adopt(ByteBuffer(BinaryKeyBytes(inKey))); }

void Value_Container::put_Data(unsigned char const* inData, unsigned int inLen) {
    Adopt(ByteBuffer(std::string_view(reinterpret_cast<char const*>(inData), inData ? inLen : 0)));
}

int Value_Container::CompareBytes(std::string_view inLeft, std::string_view inRight) const {
    if (inLeft.size() == inRight.size()) return Value_Raw_imp::CompareBytes(inLeft, inRight);
    return Value_Raw_imp::CompareBytes(VarIntBytes(static_cast<unsigned int>(inLeft.size())).view(),
                                       VarIntBytes(static_cast<unsigned int>(inRight.size())).view());
}

I_Value_Ptr Value_Container::MakeReader(unsigned int inType, bool inNullable, I_Database* inDatabase) const {
    I_Value_Ptr reader = IsTextType(inType) ? MakeTextReader(inNullable, mSingleByteStrings)
                                            : MakeOtherReader(inType, inNullable, inDatabase);
    if (reader) reader->put_IsRemote(get_IsRemote());
    return reader;
}

bool Value_Container::SharesTextKind(I_Value const& inOther) const {
    auto const* const other = dynamic_cast<Value_Container const*>(&inOther);
    return !other || other->mSingleByteStrings == mSingleByteStrings;
}

Const_I_Value_Ptr Value_Container::InOwnTextKind(Const_I_Value_Ptr inValue) const {
    if (auto const* const text = dynamic_cast<Value_string const*>(inValue.get())) {
        if (text->get_IsSingleByte() == mSingleByteStrings) return inValue;
        I_Value_Ptr copy = text->Clone(true);
        dynamic_cast<Value_string&>(*copy).Recode(mSingleByteStrings);
        return copy;
    }
    if (auto const* const nested = dynamic_cast<Value_Container const*>(inValue.get())) {
        if (!nested->mSingleByteStrings) return inValue;
        I_Value_Ptr copy = nested->Clone(false);
        dynamic_cast<Value_Container&>(*copy).put_SingleByteStrings(false);
        copy->Assign(*nested);
        return copy;
    }
    return inValue;
}

}  // namespace qmx
