#include "hosts/engine/values/AnyValue.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "QMX/publ/Values/Buffers/ByteForms.h"
#include "QMX/publ/Values/Numbers/NumberCast.h"
#include "QMX/publ/Values/Numbers/NumberForms.h"
#include "QMX/publ/Values/Texts/TextViews.h"
#include "hosts/engine/text/Converters.h"

namespace kestrimor::engine {
namespace {

using namespace qmx;

/// In the order of a cell's kinds.
constexpr std::array kCategories{VALUE_CATEGORY::Undefined, VALUE_CATEGORY::Integer, VALUE_CATEGORY::Real,
                                 VALUE_CATEGORY::String, VALUE_CATEGORY::Binary};

/// Buffers of these sizes wait for the next text when their own has gone.
constexpr unsigned kSmallestBuffer = 64;
constexpr unsigned kLargestKeptBuffer = 4096;

/// Adds the terminator that the foundation's classes leave out after NULL and bytes. What the buffer held before, such
/// as the text of another field, would otherwise pass for this one's.
template <class Unit>
Unit* Ended(Unit* buffer, int maxChars, Unit* end) {
    if (end && end - buffer < maxChars) *end = 0;
    return end;
}

}  // namespace

// A record's datum

void AnyValue::Prepare(CellView const& cell) {
    if (auto const* integer = std::get_if<std::int64_t>(&cell)) {
        mPrepared = *integer;
    } else if (auto const* real = std::get_if<double>(&cell)) {
        mPrepared = *real;
    } else if (auto const* text = std::get_if<std::string_view>(&cell)) {
        PrepareText(*text);
    } else if (auto const* blob = std::get_if<BlobView>(&cell)) {
        mPrepared = ByteBuffer(blob->bytes);
    } else {
        mPrepared = Null();
    }
}

void AnyValue::PrepareText(std::string_view text) {
    // No text has more UTF-16 units than UTF-8 bytes.
    auto* buffer = std::get_if<TextBuffer>(&mPrepared);
    if (!buffer) buffer = &mPrepared.emplace<TextBuffer>();
    buffer->Reserve(std::max<std::size_t>(IntLength(text) * sizeof(UChar), kSmallestBuffer));
    buffer->Write([&](UChar* units, unsigned room) {
        int status = kConversionDone;
        return units + SharedConverter().ToUnicode(units, ClampedCount(room), text.data(), IntLength(text), status);
    });
}

void AnyValue::Show() noexcept {
    mDatum.swap(mPrepared);
    mIsChanged = false;
    mIsGiven = true;
    auto const* text = std::get_if<TextBuffer>(&mPrepared);
    if (!text || text->capacity() > kLargestKeptBuffer) mPrepared = Null();
    mUnchanged = Null();
}

void AnyValue::Forget() noexcept {
    mDatum = Null();
    mUnchanged = Null();
    mIsChanged = false;
    mIsGiven = false;
}

void AnyValue::Store(CellView const& cell) {
    Prepare(cell);
    TakeUnlessShown(std::exchange(mPrepared, Null()));
}

void AnyValue::SetChanged(bool changed) {
    if (changed && !mIsChanged) mUnchanged = mDatum;
    mIsChanged = changed;
    mIsGiven |= changed;
}

bool AnyValue::IsAsPrepared() const {
    Datum const& shown = mIsChanged ? mUnchanged : mDatum;
    return !mIsGiven || (shown.index() == mPrepared.index() && BytesIn(shown) == BytesIn(mPrepared));
}

// Description

smart_ptr<I_Value> AnyValue::Clone(bool copyData) const { return CloneOf(*this, copyData); }

void AnyValue::SetTypeOfColumn(unsigned type) {
    mKindOfColumn = static_cast<std::size_t>(std::ranges::find(kTypesOfCells, type) - kTypesOfCells.begin());
}

unsigned AnyValue::get_Type() const { return kTypesOfCells[Kind()]; }

VALUE_CATEGORY AnyValue::get_Category() const { return kCategories[Kind()]; }

unsigned AnyValue::get_Allocated() const {
    auto const* text = std::get_if<TextBuffer>(&mDatum);
    return text ? text->capacity() : get_ByteLength();
}

unsigned AnyValue::get_Length() const {
    auto const* text = std::get_if<TextBuffer>(&mDatum);
    return text ? static_cast<unsigned>(text->units().size()) : Plain()->get_Length();
}

void AnyValue::put_ByteLength(unsigned bytes) {
    Datum cut = mDatum;
    if (auto* text = std::get_if<TextBuffer>(&cut)) text->EndAt(std::min(bytes, get_ByteLength()));
    if (auto* blob = std::get_if<ByteBuffer>(&cut)) blob->Resize(std::min(bytes, get_ByteLength()));
    Take(std::move(cut));
}

void AnyValue::put_IsNull(bool isNull) {
    if (isNull) return Take(Null());
    if (!get_IsNull()) return;
    switch (get_Type()) {
        case kTypeLLong: return Take(std::int64_t{0});
        case kTypeDouble: return Take(0.0);
        case kTypeVarBinary: return Take(ByteBuffer());
        default: return StoreText({});
    }
}

std::string_view AnyValue::BytesIn(Datum const& datum) {
    return std::visit(
        []<class T>(T const& held) -> std::string_view {
            if constexpr (std::is_arithmetic_v<T>)
                return {reinterpret_cast<char const*>(&held), sizeof held};
            else if constexpr (std::is_same_v<T, Null>)
                return {};
            else
                return {held.begin(), held.end()};
        },
        datum);
}

char* AnyValue::begin() const { return const_cast<char*>(BytesIn(mDatum).data()); }

char* AnyValue::end() const { return begin() + BytesIn(mDatum).size(); }

// Storing

void AnyValue::Take(Datum&& datum) noexcept {
    if (!mIsChanged) mUnchanged.swap(mDatum);
    mDatum = std::move(datum);
    mIsChanged = true;
    mIsGiven = true;
}

bool AnyValue::IsShownAs(TextBuffer const& text) const {
    UStringView const units = text.units();
    if (get_IsNull()) return Kind() != kText && units.empty();
    if (auto const* number = std::get_if<double>(&mDatum)) {
        // Most texts are those of other numbers, which is cheaper to see than to print this one.
        double const difference = ParseNumber<double>(units.data(), units.data() + units.size()) - *number;
        if (std::abs(difference) > 1e-3 + std::abs(*number) * 1e-3) return false;
    }
    // A binary is shown by no less than a unit for three bytes, and may be long.
    if (std::holds_alternative<ByteBuffer>(mDatum) && get_ByteLength() / 3 > units.size()) return false;
    return text.ToString() == get_String();
}

void AnyValue::TakeUnlessShown(Datum&& datum) {
    auto const* text = std::get_if<TextBuffer>(&datum);
    auto const* binary = std::get_if<ByteBuffer>(&mDatum);
    // The text of an integer holds all of it. That of a binary may do so too, and is what a text column is for.
    bool const isWhole = std::holds_alternative<TextBuffer>(mDatum) || std::holds_alternative<std::int64_t>(mDatum) ||
                         (text && binary && mKindOfColumn == kText && Utf8(text->ToString()) == binary->view());
    if (text && !isWhole && IsShownAs(*text)) return SetChanged(true);
    Take(std::move(datum));
}

void AnyValue::StoreText(UStringView text) {
    TextBuffer copy(std::uint64_t{text.size()} * sizeof(UChar) + sizeof(UChar));
    copy.Store(BytesOf(text), false);
    TakeUnlessShown(std::move(copy));
}

void AnyValue::put_String(UChar const* begin, UChar const* end) {
    if (!begin) return put_IsNull(true);
    StoreText(TextRange(begin, end));
}

void AnyValue::put_String(char const* begin, char const* end) {
    smart_ptr<I_Value> const text = NewValue(kTypeText);
    text->put_String(begin, end);
    Assign(*text);
}

void AnyValue::put_Data(unsigned char const* data, unsigned length) {
    Take(ByteBuffer(std::string_view(reinterpret_cast<char const*>(data), length)));
}

unsigned AnyValue::get_Data(unsigned char* data, unsigned maxLength) const {
    return data ? static_cast<unsigned>(BytesOf(*this).copy(reinterpret_cast<char*>(data), maxLength)) : 0;
}

void AnyValue::Assign(I_Value const& source) {
    VALUE_CATEGORY const category = source.get_Category();
    bool const hasItems = category == VALUE_CATEGORY::Array || category == VALUE_CATEGORY::Compound;
    Store(ViewOf(hasItems ? Null() : CellOf(&source)));
}

template <class T>
void AnyValue::StoreNumber(T number) {
    if constexpr (std::is_floating_point_v<T>)
        Take(double{number});
    else if constexpr (std::is_same_v<T, unsigned long long>)
        Take(SignedInteger(number));
    else
        Take(std::int64_t{number});
}

template <class T>
T AnyValue::LoadNumber() const {
    if (auto const* integer = std::get_if<std::int64_t>(&mDatum)) return NumberCast<T>(*integer);
    if (auto const* real = std::get_if<double>(&mDatum)) return NumberCast<T>(*real);
    if (auto const* text = std::get_if<TextBuffer>(&mDatum)) {
        UStringView const units = text->units();
        return ParseNumber<T>(units.data(), units.data() + units.size());
    }
    return {};
}

// By way of the foundation's own classes

String AnyValue::get_String(int limit) const {
    auto const* text = std::get_if<TextBuffer>(&mDatum);
    return text ? text->ToString(limit) : Plain()->get_String(limit);
}

char* AnyValue::get_String(char* buffer, int maxChars) const {
    return Ended(buffer, maxChars, Plain()->get_String(buffer, maxChars));
}

UChar* AnyValue::get_String(UChar* buffer, int maxChars) const {
    return Ended(buffer, maxChars, Plain()->get_String(buffer, maxChars));
}

smart_ptr<I_Value> AnyValue::Plain() const {
    smart_ptr<I_Value> value = NewValue(get_Type());
    value->put_Allocated(get_Allocated());
    value->Assign(*this);
    // A binary value takes empty data for NULL.
    value->put_IsNull(get_IsNull());
    return value;
}

void AnyValue::From(I_PacketRcv* packet, bool block) {
    ChangeBy([&](I_Value& value) { query<I_Serializable>(&value)->From(packet, block); });
}

void AnyValue::To(I_PacketSnd* packet, bool block) const { query<I_Serializable>(Plain())->To(packet, block); }

}  // namespace kestrimor::engine
