/*
 * Gives values that store the flat forms of other values their common handling of bytes and text.
 * Bytes from put_Data or CopyFromIndex end in Adopt, which also sets the null state, and
 * MakeReader supplies the empty value into which a stored form is read. SharesTextKind and
 * InOwnTextKind compare text kinds by mSingleByteStrings, so that text of the other kind can be
 * recoded before it is stored.
 */
#include "QMX/publ/Values/Containers/Value_Container.h"

#include <utility>

#include "QMX/publ/Values/Buffers/ByteForms.h"
#include "QMX/publ/Values/QMX_Value_Factory.h"
#include "QMX/publ/Values/Texts/QMX_Value_String.h"

namespace qmx {
namespace {

I_Value_Ptr MakeTextReader(bool nullable, bool singleByte) {
    smart_ptr<Value_string> text = nullable ? new Value_string_null(0) : new Value_string(0);
    text->put_IsSingleByte(singleByte);
    return text;
}

I_Value_Ptr MakeOtherReader(unsigned int type, bool nullable, I_Database* database) {
    if (type == kTypePicture) return nullable ? new Value_picture_null : new Value_picture;
    return internal::CreateValueOfSize(type, nullable, 0, false, database);
}

}  // namespace

void Value_Container::Adopt(ByteBuffer bytes) {
    // The size has to be taken before the move. No bytes means NULL, so put_Data with a null
    // pointer gives NULL whatever the length.
    mIsNull = bytes.size() == 0;
    Replace(std::move(bytes));
}

void Value_Container::CopyFromIndex(void const* key, bool) { Adopt(ByteBuffer(BinaryKeyBytes(key))); }

void Value_Container::put_Data(unsigned char const* data, unsigned int length) {
    Adopt(ByteBuffer(std::string_view(reinterpret_cast<char const*>(data), data ? length : 0)));
}

int Value_Container::CompareBytes(std::string_view left, std::string_view right) const {
    if (left.size() == right.size()) return Value_Raw_imp::CompareBytes(left, right);
    // Different sizes decide alone, by comparing the encoded lengths as bytes; the contents are
    // not looked at.
    return Value_Raw_imp::CompareBytes(VarIntBytes(static_cast<unsigned int>(left.size())).view(),
                                       VarIntBytes(static_cast<unsigned int>(right.size())).view());
}

I_Value_Ptr Value_Container::MakeReader(unsigned int type, bool nullable, I_Database* database) const {
    I_Value_Ptr reader =
        IsTextType(type) ? MakeTextReader(nullable, mSingleByteStrings) : MakeOtherReader(type, nullable, database);
    if (reader) reader->put_IsRemote(get_IsRemote());
    return reader;
}

bool Value_Container::SharesTextKind(I_Value const& other) const {
    auto const* const container = dynamic_cast<Value_Container const*>(&other);
    return !container || container->mSingleByteStrings == mSingleByteStrings;
}

Const_I_Value_Ptr Value_Container::InOwnTextKind(Const_I_Value_Ptr value) const {
    VALUE_CATEGORY const category = value->get_Category();
    if (category != VALUE_CATEGORY::String && category != VALUE_CATEGORY::Variant && category != VALUE_CATEGORY::Array)
        return value;

    if (auto const* const text = dynamic_cast<Value_string const*>(value.get())) {
        if (text->get_IsSingleByte() == mSingleByteStrings) return value;
        I_Value_Ptr copy = text->Clone(true);
        dynamic_cast<Value_string&>(*copy).Recode(mSingleByteStrings);
        return copy;
    }
    if (auto const* const nested = dynamic_cast<Value_Container const*>(value.get())) {
        if (!nested->mSingleByteStrings) return value;
        // The copy starts empty and is switched to UTF-16 before Assign. A variant's Assign then
        // finds the two text kinds different and rebuilds the held text instead of taking the
        // bytes over.
        I_Value_Ptr copy = nested->Clone(false);
        dynamic_cast<Value_Container&>(*copy).put_SingleByteStrings(false);
        copy->Assign(*nested);
        return copy;
    }
    return value;
}

}  // namespace qmx
