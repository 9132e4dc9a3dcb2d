/*
 * Keeps one value of a type chosen at run time as bytes: the type number as a variable-length
 * integer, then the flat form of the value. Setters build that storage with MakeStorage and hand
 * it to Adopt; get_VariantValue goes the other way, reading the type, making a reader for it and
 * letting the reader take the rest. Packets carry the type and the form separately, and text may
 * pass through the packet's converter on the way. An empty buffer stands for no value at all.
 */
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

/// Storage for a value of `type`, whose flat form of `size` bytes `write` puts at the position it is given.
template <class Writer>
ByteBuffer MakeStorage(unsigned int type, std::uint64_t size, Writer write) {
    // The writer starts right behind the type and has to fill exactly `size` bytes: a type number
    // that takes 1 byte and a form of 8 bytes make a buffer of 9.
    VarIntBytes const typeBytes(type);
    ByteBuffer storage = ByteBuffer::OfSize(typeBytes.view().size() + size);
    write(std::ranges::copy(typeBytes.view(), storage.begin()).out);
    return storage;
}

void To_AsPureData(I_PacketSnd* packet, std::string_view flatForm) {
    auto const size = static_cast<unsigned int>(flatForm.size());
    packet->PutULong(size);
    packet->PutData(flatForm.data(), size);
}

void To_AsConvertedText(I_PacketSnd* packet, std::string_view textBytes) {
    // The units follow the type and the length, at an odd address.
    UString text(textBytes.size() / sizeof(UChar), 0);
    textBytes.copy(reinterpret_cast<char*>(text.data()), text.size() * sizeof(UChar));
    StFromUTF16 const narrow(text.data(), ClampedCount(text.size()), packet->get_Converter());

    // textBytes came without its length, and conversion can change the size, so a new length is
    // written in front: text that converts to 3 bytes gives a form of kFlatLengthSize + 3.
    std::size_t const size = kFlatLengthSize + narrow.view().size();
    ScratchBuffer form(size);
    WriteFlatForm(narrow.view(), form.data());
    To_AsPureData(packet, {form.data(), size});
}

}  // namespace

VALUE_CATEGORY Value_Variant_imp::get_Category() const { return VALUE_CATEGORY::Variant; }

unsigned int Value_Variant_imp::get_Type() const { return kTypeVariant; }

int Value_Variant_imp::Compare(I_Value const& other, COMPARE_TYPE how) const {
    // Different lengths settle the matter before the bytes are compared. This -1 says unequal
    // rather than less, since it does not depend on which side is longer.
    if (!CompareNulls(*this, other) && get_Length() != other.get_Length()) return -1;
    return Value_Container::Compare(other, how);
}

// The held value

void Value_Variant_imp::CheckSupportedTypes(unsigned int type) {
    if (char const* const refused = FactsOf(type).refusedByVariants)
        throw xFeatureError(kErrFeatureNotSupported, (String(refused) += "-type value as Variant").c_str());
}

I_Database* Value_Variant_imp::OpenDatabase() const {
    // The pointer is used only while the manager reports the database as open; otherwise readers
    // are made without one.
    return mDatabase && DatabaseManager::get_DatabaseManager()->IsOpen(mDatabase) ? mDatabase : nullptr;
}

unsigned int Value_Variant_imp::get_VariantValueType() const {
    return HoldsNothing() ? kTypeEmpty : StorageReader(mBuffer.view()).ReadVarInt();
}

I_Value_Ptr Value_Variant_imp::get_VariantValue() const {
    if (HoldsNothing()) return nullptr;
    StorageReader storage(mBuffer.view());
    unsigned int const type = storage.ReadVarInt();
    // Checked on reading as well as on storing, because From stores what a packet brings without
    // this check.
    CheckSupportedTypes(type);
    // The reader cannot be NULL, and would make up as many items as the bytes claim.
    if (type == kTypeArray && IsPackedNullArray(StorageReader(storage).ReadCountedBytes())) return nullptr;

    // No reader exists for kTypeEmpty or for a type that the factory does not know, and the caller
    // then gets nullptr, just as for an empty variant.
    I_Value_Ptr held = type == kTypeEmpty ? nullptr : MakeReader(type, false, OpenDatabase());
    if (held) storage.ReadValue(*held);
    return held;
}

void Value_Variant_imp::put_VariantValue(Const_I_Value_Ptr value) {
    if (!value || value->get_IsNull()) return put_IsNull(true);
    // The old value goes first, so a type that the next line refuses leaves the variant empty.
    Adopt({});
    CheckSupportedTypes(value->get_Type());

    // Read before the call below, because the order in which arguments are evaluated is not fixed
    // and `value` might already have been moved from.
    unsigned int const type = value->get_Type();
    Hold(type, *InOwnTextKind(std::move(value)));
}

void Value_Variant_imp::Hold(unsigned int type, I_Value const& value) {
    Adopt(MakeStorage(type, value.get_BinaryRepresentationByteLength(),
                      [&](char* form) { value.ToBinaryRepresentation(form); }));
}

void Value_Variant_imp::Assign(I_Value const& source) {
    auto const* const variant = query<I_ValueVariant>(&source);
    // The held value is needed only if the source keeps its text in the other kind. Otherwise, or
    // if nothing can be read from it, the bytes are taken over as they are.
    I_Value_Ptr const held = variant && !SharesTextKind(source) ? variant->get_VariantValue() : nullptr;
    // Text is rebuilt as a String, whatever type it was stored as.
    if (held)
        Hold(variant->get_VariantValueType(), *InOwnTextKind(held));
    else
        Value_Container::Assign(source);
}

void Value_Variant_imp::put_StringData(unsigned int type, void const* data, unsigned int bytes) {
    Adopt(MakeStorage(type, std::uint64_t{kFlatLengthSize} + bytes,
                      [&](char* form) { WriteFlatForm({static_cast<char const*>(data), bytes}, form); }));
}

// Packets: a NULL flag and then the held type, the size of its flat form and that form.

void Value_Variant_imp::To_DataType(I_PacketSnd* packet) const { packet->PutULong(get_VariantValueType()); }

unsigned int Value_Variant_imp::From_DataType(I_PacketRcv* packet) { return packet->GetULong(); }

void Value_Variant_imp::To(I_PacketSnd* packet, bool) const {
    StCountedValue const counted(packet);
    packet->PutBoolean(HoldsNothing());
    if (HoldsNothing()) return;

    StorageReader storage(mBuffer.view());
    unsigned int const type = storage.ReadVarInt();
    To_DataType(packet);
    // The converted path needs the text without its length, while the other sends the flat form
    // whole. Both put a size and then a form into the packet, so the layout is the same.
    if (!get_SingleByteStrings() && ConvertsText(type, *packet))
        To_AsConvertedText(packet, storage.ReadCountedBytes());
    else
        To_AsPureData(packet, storage.rest());
}

void Value_Variant_imp::From(I_PacketRcv* packet, bool) {
    Adopt({});
    if (packet->GetBoolean()) return;

    unsigned int const type = From_DataType(packet);
    if (!get_SingleByteStrings() && ConvertsText(type, *packet))
        From_AsConvertedText(packet, type);
    else
        From_AsPureData(packet, type);
}

void Value_Variant_imp::From_AsPureData(I_PacketRcv* packet, unsigned int type) {
    unsigned int const size = packet->GetULong();
    // The storage is complete before Adopt sees it, so if reading from the packet throws, the
    // variant stays empty as From left it.
    Adopt(MakeStorage(type, size, [&](char* form) { packet->GetData(form, size); }));
}

void Value_Variant_imp::From_AsConvertedText(I_PacketRcv* packet, unsigned int type) {
    unsigned int const size = packet->GetULong();
    ScratchBuffer received(size);
    packet->GetData(received.data(), size);

    StorageReader form({received.data(), size});
    // Skips the length inside the form, as the text takes up the rest of `size`. In an encoding of
    // one byte per character, 5 characters arrive as kFlatLengthSize + 5 bytes and are stored as
    // 10 bytes of UTF-16 behind a new length.
    form.ReadBytes(kFlatLengthSize);
    StToUTF16 const text(form.rest().data(), TextLength(form.rest().size()), packet->get_Converter());
    put_StringData(type, text.c_str(), static_cast<unsigned int>(BytesOf(text.view()).size()));
}

// The two classes

Value_Variant::Value_Variant(smart_ptr<I_Database> const& database) : Value_Variant_imp(database.get()) {}

I_Value_Ptr Value_Variant::Clone(bool copyData) const { return CloneVariant(*this, copyData); }

void Value_Variant::put_IsNull(bool isNull) {
    // The reader is made as a non-nullable value, so it normally goes to its empty datum and is
    // stored again under its type. put_VariantValue calls this for a NULL argument; the two do not
    // loop, because it is called back only with a value that is not NULL.
    I_Value_Ptr const held = get_VariantValue();
    if (!held) return;

    held->put_IsNull(isNull);
    // Some types exist only as nullable values, and have no empty datum to hold.
    if (held->get_IsNull())
        Clear();
    else
        put_VariantValue(held);
}

Value_Variant_null::Value_Variant_null(smart_ptr<I_Database> const& database) : Value_Variant(database) {
    StartAsNull();
}

I_Value_Ptr Value_Variant_null::Clone(bool copyData) const { return CloneVariant(*this, copyData); }

void Value_Variant_null::put_IsNull(bool isNull) {
    // Unlike the class above, this one drops the held type together with the data. Passing false
    // changes only the flag and leaves the buffer alone.
    if (isNull) Clear();
    mIsNull = isNull;
}

String Variant2String(I_Value const* value) { return LiteralText(kTypeVariant, value, kTypedForm); }

}  // namespace qmx
