#pragma once

#include <variant>

#include "QMX/publ/Values/Binaries/I_ValueBinary.h"
#include "QMX/publ/Values/Buffers/ByteBuffer.h"
#include "QMX/publ/Values/NativeAccessors.h"
#include "QMX/publ/Values/Texts/TextBuffer.h"
#include "QMX/publ/Values/Value_Base.h"
#include "hosts/engine/values/CellValues.h"

namespace kestrimor::engine {

/// A value that holds any datum that SQLite stores, or NULL. Its type is that of its datum, and changes with it.
/// Each setter stores the kind of datum that it is given, and each getter converts. Storage sizes itself.
///
/// What is written through `begin()` does not count as a change.
class AnyValue final : public qmx::Extends<qmx::NativeAccessors<AnyValue, qmx::Value_Base>, qmx::I_ValueBinary> {
public:
    /// Reads a datum ahead, for `Show`. Only reading can fail, so that several values can change as one.
    void Prepare(CellView const& cell);
    /// Holds the prepared datum, and counts as unchanged.
    void Show() noexcept;
    /// Stores a datum, as a setter does.
    void Store(CellView const& cell);

    /// Whether a setter was used since `Show`, unless it was said otherwise.
    bool IsChanged() const { return mIsChanged; }
    void SetChanged(bool changed);
    /// Makes the value NULL, and no longer given.
    void Forget() noexcept;
    /// Whether it was shown or set. Until then nobody has said what it holds.
    bool IsGiven() const { return mIsGiven; }
    /// Whether the prepared datum equals the one that was shown last. True where none was.
    bool IsAsPrepared() const;
    /// One of `kTypesOfCells`, and the type of a NULL and of the empty datum that it leaves: Text instead of Variant.
    void SetTypeOfColumn(unsigned type);

    // Description

    smart_ptr<I_Value> Clone(bool copyData) const override;
    unsigned get_Allocated() const override;
    /// Changes nothing.
    bool put_Allocated(unsigned) override { return false; }
    unsigned get_ByteLength() const override { return static_cast<unsigned>(end() - begin()); }
    /// Cuts a text or binary datum.
    void put_ByteLength(unsigned bytes) override;
    unsigned get_ByteLengthForIndex() const override { return Plain()->get_ByteLengthForIndex(); }
    qmx::VALUE_CATEGORY get_Category() const override;
    bool get_IsNullable() const override { return true; }
    bool get_IsNull() const override { return std::holds_alternative<Null>(mDatum); }
    void put_IsNull(bool isNull) override;
    unsigned get_Length() const override;
    unsigned get_MaxChars() const override { return Plain()->get_MaxChars(); }
    unsigned get_Type() const override;

    // The datum's bytes; texts are UTF-16

    char* begin() const override;
    char* end() const override;

    /// An array or a compound makes this value NULL. Integers above the signed 64-bit range are refused.
    void Assign(I_Value const& source) override;

    // I_ValueBinary

    unsigned get_Data(unsigned char* data, unsigned maxLength) const override;
    /// No bytes are a datum too.
    void put_Data(unsigned char const* data, unsigned length) override;

    // Text forms

    String get_String(int limit = -1) const override;
    char* get_String(char* buffer, int maxChars) const override;
    qmx::UChar* get_String(qmx::UChar* buffer, int maxChars) const override;
    void put_String(String const& text) override { StoreText(text.view()); }
    void put_String(qmx::UChar const* begin, qmx::UChar const* end = nullptr) override;
    void put_String(char const* begin, char const* end = nullptr) override;

    // Index keys, comparison, byte order and flat forms: those of a value of the datum's type

    unsigned CopyToIndex(void* key, bool swapBytes) const override { return Plain()->CopyToIndex(key, swapBytes); }
    void CopyFromIndex(void const* key, bool swapBytes) override {
        ChangeBy([&](I_Value& value) { value.CopyFromIndex(key, swapBytes); });
    }
    int Compare(I_Value const& other, qmx::COMPARE_TYPE how = qmx::NatureCompare) const override {
        return Plain()->Compare(other, how);
    }
    int CompareToIndexValue(I_Value const* value, void const* key, unsigned maxChars, bool swapBytes) const override {
        return Plain()->CompareToIndexValue(value, key, maxChars, swapBytes);
    }
    int CompareIndexValues(void const* key1, void const* key2, bool swapBytes) const override {
        return Plain()->CompareIndexValues(key1, key2, swapBytes);
    }
    int CompareOnlyValueTo(char const* data) const override { return Plain()->CompareOnlyValueTo(data); }

    void SwapBytes() override {
        ChangeBy([](I_Value& value) { value.SwapBytes(); });
    }
    void SwapBytes(void* data) const override { Plain()->SwapBytes(data); }
    void SwapBytes(void const* source, void* target) override { Plain()->SwapBytes(source, target); }
    unsigned get_BinaryRepresentationByteLength() const override {
        return Plain()->get_BinaryRepresentationByteLength();
    }
    void FromBinaryRepresentation(char const* data) override {
        ChangeBy([&](I_Value& value) { value.FromBinaryRepresentation(data); });
    }
    void ToBinaryRepresentation(char* data) const override { Plain()->ToBinaryRepresentation(data); }

    void Init() override {
        ChangeBy([](I_Value& value) { value.Init(); });
    }
    void Increment() override {
        ChangeBy([](I_Value& value) { value.Increment(); });
    }

    // I_Serializable

    void From(qmx::I_PacketRcv* packet, bool block) override;
    void To(qmx::I_PacketSnd* packet, bool block) const override;

private:
    friend qmx::NativeAccessors<AnyValue, qmx::Value_Base>;

    /// In the order of a cell's kinds.
    using Datum = std::variant<Null, std::int64_t, double, qmx::TextBuffer, qmx::ByteBuffer>;
    static constexpr std::size_t kText = 3;

    template <class T>
    void StoreNumber(T number);
    template <class T>
    T LoadNumber() const;

    static std::string_view BytesIn(Datum const& datum);
    void PrepareText(std::string_view text);
    void StoreText(qmx::UStringView text);
    void Take(Datum&& datum) noexcept;
    /// Whether the text is the one by which a number, a binary or their NULL is shown.
    bool IsShownAs(qmx::TextBuffer const& text) const;
    /// Takes the datum, but leaves a number or a binary of which it is only the text, as forms put that back. The text
    /// may not hold all of it.
    void TakeUnlessShown(Datum&& datum);
    std::size_t Kind() const {
        if (!get_IsNull()) return mDatum.index();
        return mKindOfColumn == 0 ? kText : mKindOfColumn;
    }
    /// The datum as a new value of the foundation's own class for its type.
    smart_ptr<I_Value> Plain() const;
    template <class Change>
    void ChangeBy(Change change) {
        smart_ptr<I_Value> const value = Plain();
        change(*value);
        Assign(*value);
    }

    Datum mDatum;
    Datum mPrepared;
    /// What a changed value held before.
    Datum mUnchanged;
    std::size_t mKindOfColumn = 0;
    bool mIsChanged = false;
    bool mIsGiven = false;
};

}  // namespace kestrimor::engine
