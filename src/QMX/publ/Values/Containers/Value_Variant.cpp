#include "QMX/publ/Values/Containers/Value_Variant.h"

#include <algorithm>
#include <utility>

#include "QMX/publ/Base/I_Packet.h"
#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Sql/Registries/DatabaseManager.h"
#include "QMX/publ/Util_classes/Conversions/StConverters.h"
#include "QMX/publ/Values/Buffers/ByteForms.h"
#include "QMX/publ/Values/Buffers/ScratchBuffer.h"
#include "QMX/publ/Values/Containers/Value_Array.h"
#include "QMX/publ/Values/Conversion/LiteralText.h"
#include "QMX/publ/Values/Texts/TextViews.h"

namespace qmx {
namespace {

/// Storage for a value of `inType`, whose flat form of `inSize` bytes `inWrite` puts at the position it is given.
template <class Writer>
ByteBuffer MakeStorage(unsigned int inType, std::uint64_t inSize, Writer inWrite) {
    VarIntBytes const type(inType);
    ByteBuffer storage = ByteBuffer::OfSize(type.view().size() + inSize);
    inWrite(std::ranges::copy(type.view(), storage.begin()).out);
    return storage;
}

void To_AsPureData(I_PacketSnd* inPacket, std::string_view inFlatForm) {
    auto const size = static_cast<unsigned int>(inFlatForm.size());
    inPacket->PutULong(size);
    inPacket->PutData(inFlatForm.data(), size);
}

void To_AsConvertedText(I_PacketSnd* inPacket, std::string_view inTextBytes) {
    // The units follow the type and the length, at an odd address.
    UString text(inTextBytes.size() / sizeof(UChar), 0);
    inTextBytes.copy(reinterpret_cast<char*>(text.data()), text.size() * sizeof(UChar));
    StFromUTF16 const narrow(text.data(), ClampedCount(text.size()), inPacket->get_Converter());

    std::size_t const size = kFlatLengthSize + narrow.view().size();
    ScratchBuffer form(size);
    WriteFlatForm(narrow.view(), form.data());
    To_AsPureData(inPacket, {form.data(), size});
}

}  // namespace

VALUE_CATEGORY Value_Variant_imp::get_Category() const { return VALUE_CATEGORY::Variant; }

unsigned int Value_Variant_imp::get_Type() const { return kTypeVariant; }

bool Value_Variant_imp::get_IsNull() const { return get_IsNullable() && HoldsNothing(); }

int Value_Variant_imp::Compare(I_Value const& inOther, COMPARE_TYPE inHow) const {
    if (!CompareNulls(*this, inOther) && get_Length() != inOther.get_Length()) return -1;
    return Value_Container::Compare(inOther, inHow);
}

// The held value

void Value_Variant_imp::CheckSupportedTypes(unsigned int inType) {
    if (char const* const refused = FactsOf(inType).refusedByVariants)
        throw xFeatureError(kErrFeatureNotSupported, (String(refused) += "-type value as Variant").c_str());
}

I_Database* Value_Variant_imp::OpenDatabase() const {
    return mDatabase && DatabaseManager::get_DatabaseManager()->IsOpen(mDatabase) ? mDatabase : nullptr;
}

unsigned int Value_Variant_imp::get_VariantValueType() const {
    return HoldsNothing() ? kTypeEmpty : StorageReader(mBuffer.view()).ReadVarInt();
}

I_Value_Ptr Value_Variant_imp::get_VariantValue() const {
    if (HoldsNothing()) return nullptr;
    StorageReader storage(mBuffer.view());
    unsigned int const type = storage.ReadVarInt();
    CheckSupportedTypes(type);
    // The reader cannot be NULL, and would make up as many items as the bytes claim.
    if (type == kTypeArray && IsPackedNullArray(StorageReader(storage).ReadCountedBytes())) return nullptr;

    I_Value_Ptr held = type == kTypeEmpty ? nullptr : MakeReader(type, false, OpenDatabase());
    if (held) storage.ReadValue(*held);
    return held;
}

void Value_Variant_imp::put_VariantValue(Const_I_Value_Ptr inValue) {
    if (!inValue || inValue->get_IsNull()) return put_IsNull(true);
    Clear();
    CheckSupportedTypes(inValue->get_Type());

    unsigned int const type = inValue->get_Type();
    Hold(type, *InOwnTextKind(std::move(inValue)));
}

void Value_Variant_imp::Hold(unsigned int inType, I_Value const& inValue) {
    Adopt(MakeStorage(inType, inValue.get_BinaryRepresentationByteLength(),
                      [&](char* outForm) { inValue.ToBinaryRepresentation(outForm); }));
}

void Value_Variant_imp::Assign(I_Value const& inSource) {
    auto const* const source = query<I_ValueVariant>(&inSource);
    I_Value_Ptr const held = source && !SharesTextKind(inSource) ? source->get_VariantValue() : nullptr;
    // Text is rebuilt as a String, whatever type it was stored as.
    if (held)
        Hold(source->get_VariantValueType(), *InOwnTextKind(held));
    else
        Value_Container::Assign(inSource);
}

void Value_Variant_imp::put_StringData(unsigned int inType, void const* inData, unsigned int inBytes) {
    Adopt(MakeStorage(inType, std::uint64_t{kFlatLengthSize} + inBytes,
                      [&](char* outForm) { WriteFlatForm({static_cast<char const*>(inData), inBytes}, outForm); }));
}

// Packets: a NULL flag and then the held type, the size of its flat form and that form.

void Value_Variant_imp::To_DataType(I_PacketSnd* inPacket) const { inPacket->PutULong(get_VariantValueType()); }

unsigned int Value_Variant_imp::From_DataType(I_PacketRcv* inPacket) { return inPacket->GetULong(); }

void Value_Variant_imp::To(I_PacketSnd* inPacket, bool) const {
    StCountedValue const counted(inPacket);
    inPacket->PutBoolean(HoldsNothing());
    if (HoldsNothing()) return;

    StorageReader storage(mBuffer.view());
    unsigned int const type = storage.ReadVarInt();
    To_DataType(inPacket);
    if (!get_SingleByteStrings() && ConvertsText(type, *inPacket))
        To_AsConvertedText(inPacket, storage.ReadCountedBytes());
    else
        To_AsPureData(inPacket, storage.rest());
}

void Value_Variant_imp::From(I_PacketRcv* inPacket, bool) {
    Clear();
    if (inPacket->GetBoolean()) return put_IsNull(true);

    unsigned int const type = From_DataType(inPacket);
    if (!get_SingleByteStrings() && ConvertsText(type, *inPacket))
        From_AsConvertedText(inPacket, type);
    else
        From_AsPureData(inPacket, type);
}

void Value_Variant_imp::From_AsPureData(I_PacketRcv* inPacket, unsigned int inType) {
    unsigned int const size = inPacket->GetULong();
    Adopt(MakeStorage(inType, size, [&](char* outForm) { inPacket->GetData(outForm, size); }));
}

void Value_Variant_imp::From_AsConvertedText(I_PacketRcv* inPacket, unsigned int inType) {
    unsigned int const size = inPacket->GetULong();
    ScratchBuffer received(size);
    inPacket->GetData(received.data(), size);

    StorageReader form({received.data(), size});
    form.ReadBytes(kFlatLengthSize);
    StToUTF16 const text(form.rest().data(), ClampedCount(form.rest().size()), inPacket->get_Converter());
    put_StringData(inType, text.c_str(), static_cast<unsigned int>(BytesOf(text.view()).size()));
}

// The two classes

Value_Variant::Value_Variant(smart_ptr<I_Database> const& inDatabase) : Value_Variant_imp(inDatabase.get()) {}

I_Value_Ptr Value_Variant::Clone(bool inCopyData) const { return CloneVariant(*this, inCopyData); }

void Value_Variant::put_IsNull(bool inIsNull) {
    I_Value_Ptr const held = get_VariantValue();
    if (!held) return;

    held->put_IsNull(inIsNull);
    // Some types exist only as nullable values, and have no empty datum to hold.
    if (held->get_IsNull())
        Clear();
    else
        put_VariantValue(held);
}

Value_Variant_null::Value_Variant_null(smart_ptr<I_Database> const& inDatabase) : Value_Variant(inDatabase) {
    StartAsNull();
}

I_Value_Ptr Value_Variant_null::Clone(bool inCopyData) const { return CloneVariant(*this, inCopyData); }

void Value_Variant_null::put_IsNull(bool inIsNull) {
    if (inIsNull) Clear();
}

String Variant2String(I_Value const* inValue) { return LiteralText(kTypeVariant, inValue, kTypedForm); }

}  // namespace qmx
