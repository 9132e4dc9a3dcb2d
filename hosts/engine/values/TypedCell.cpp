#include "hosts/engine/values/TypedCell.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "QMX/publ/Values/Binaries/I_ValueBinary.h"
#include "QMX/publ/Values/Containers/Value_Compound.h"
#include "hosts/engine/sqlite/Failures.h"
#include "hosts/engine/text/Converters.h"

namespace kestrimor::engine {
namespace {

using namespace qmx;

constexpr int kMaxDepth = 64;

enum class Role { kKey, kValue };

[[noreturn]] void FailAsDamaged() { Fail("a stored key-value pair is damaged"); }

unsigned TypeOf(Cell const& cell) { return kTypesOfCells[cell.index()]; }

/// Puts the whole cell into a value that takes its kind of datum.
void Store(Cell const& cell, I_Value& value) {
    std::string_view const bytes = BytesOf(cell);
    auto const makeRoom = [&value](std::size_t size) {
        if (value.get_Allocated() < size) value.put_Allocated(static_cast<unsigned>(size));
    };
    if (auto const* integer = std::get_if<std::int64_t>(&cell)) {
        value.put_LLong(*integer);
    } else if (auto const* real = std::get_if<double>(&cell)) {
        value.put_Double(*real);
    } else if (std::holds_alternative<std::string>(cell)) {
        UString const text = Decode(bytes);
        makeRoom((text.size() + 1) * sizeof(UChar));
        value.put_String(text.data(), text.data() + text.size());
    } else if (std::holds_alternative<Blob>(cell)) {
        makeRoom(bytes.size());
        value.put_String(bytes.data(), bytes.data() + bytes.size());
    }
    // Last, because a binary value takes empty data for NULL.
    value.put_IsNull(HoldsNull(cell));
}

template <class Number>
void Append(std::string& bytes, Number number) {
    bytes.append(reinterpret_cast<char const*>(&number), sizeof number);
}

std::string_view Take(std::string_view& bytes, std::size_t count) {
    if (count > bytes.size()) FailAsDamaged();
    std::string_view const taken = bytes.substr(0, count);
    bytes.remove_prefix(count);
    return taken;
}

template <class Number>
Number Take(std::string_view& bytes) {
    Number number;
    std::memcpy(&number, Take(bytes, sizeof number).data(), sizeof number);
    return number;
}

// A member is its type, the type of its cell, and the cell's number or its length and bytes.
void AppendMember(std::string& bytes, TypedCell const& member) {
    Append(bytes, member.type);
    Append(bytes, static_cast<unsigned char>(TypeOf(member.cell)));
    if (auto const* integer = std::get_if<std::int64_t>(&member.cell)) return Append(bytes, *integer);
    if (auto const* real = std::get_if<double>(&member.cell)) return Append(bytes, *real);
    if (HoldsNull(member.cell)) return;
    Append(bytes, static_cast<unsigned>(BytesOf(member.cell).size()));
    bytes += BytesOf(member.cell);
}

TypedCell TakeMember(std::string_view& bytes) {
    auto const type = Take<unsigned>(bytes);
    auto const counted = [&] { return std::string(Take(bytes, Take<unsigned>(bytes))); };
    switch (Take<unsigned char>(bytes)) {
        case kTypeVariant: return {type, Null()};
        case kTypeLLong: return {type, Take<std::int64_t>(bytes)};
        case kTypeDouble: return {type, Take<double>(bytes)};
        case kTypeText: return {type, counted()};
        case kTypeVarBinary: return {type, Blob{counted()}};
        default: FailAsDamaged();
    }
}

/// Whether `CellOf` loses nothing of the value.
bool HasPlainCell(I_Value const& value) {
    switch (value.get_Category()) {
        case VALUE_CATEGORY::Integer:
        case VALUE_CATEGORY::String:
        case VALUE_CATEGORY::Binary: return true;
        case VALUE_CATEGORY::UInteger: return value.get_ULLong() <= INT64_MAX;
        case VALUE_CATEGORY::Real: return !std::isnan(value.get_Double());
        default: return false;
    }
}

TypedCell Pack(I_Value const& value, Role role, int depth);

TypedCell PackCompound(I_ValueCompound const& compound, Role role, int depth) {
    if (depth > kMaxDepth) Refuse("compounds nested this deep");
    Blob members;
    for (auto const values = compound.get_SubValues(); auto const& member : *values)
        AppendMember(members.bytes, Pack(*member, role, depth + 1));
    return {kTypeCompound, std::move(members)};
}

TypedCell Pack(I_Value const& value, Role role, int depth) {
    if (auto const* compound = query<I_ValueCompound>(&value)) return PackCompound(*compound, role, depth);
    if (value.get_Category() == VALUE_CATEGORY::Enum) Refuse("enumeration values in a key-value store");

    unsigned const type = value.get_Type();
    if (value.get_IsNull()) return {role == Role::kKey ? kTypeBoolean : type, Null()};
    if (!HasPlainCell(value)) return {type, Blob{std::string(value.begin(), value.end())}};
    Cell cell = CellOf(&value);
    return {role == Role::kKey && type != kTypeBoolean ? TypeOf(cell) : type, std::move(cell)};
}

smart_ptr<I_Value> Unpack(TypedCell const& packed, int depth);

smart_ptr<I_Value> UnpackCompound(std::string_view bytes, int depth) {
    if (depth > kMaxDepth) FailAsDamaged();
    auto members = make_smart<ArrayOfValues>();
    while (!bytes.empty()) members->AddItem(Unpack(TakeMember(bytes), depth + 1));
    return MakeFilledCompound(members);
}

void RestoreBytes(std::string const& bytes, I_Value& value) {
    if (auto* binary = query<I_ValueBinary>(&value)) {
        binary->put_Data(reinterpret_cast<unsigned char const*>(bytes.data()), static_cast<unsigned>(bytes.size()));
        return;
    }
    bool const takesBytes = value.get_Category() != VALUE_CATEGORY::String && value.get_Type() != kTypeBoolean;
    if (!takesBytes || std::ssize(bytes) != value.end() - value.begin()) FailAsDamaged();
    value.put_IsNull(false);
    std::ranges::copy(bytes, value.begin());
}

smart_ptr<I_Value> Unpack(TypedCell const& packed, int depth) {
    if (packed.type == kTypeCompound) return UnpackCompound(BytesOf(packed.cell), depth);

    smart_ptr<I_Value> value = NewValue(packed.type);
    auto const* blob = std::get_if<Blob>(&packed.cell);
    if (blob && value->get_Category() != VALUE_CATEGORY::Binary)
        RestoreBytes(blob->bytes, *value);
    else
        Store(packed.cell, *value);
    return value;
}

}  // namespace

TypedCell Pack(I_Value const& value) { return Pack(value, Role::kValue, 0); }

TypedCell PackKey(I_Value const& key) {
    TypedCell packed = Pack(key, Role::kKey, 0);
    if (HoldsNull(packed.cell)) Fail("a key cannot be NULL");
    return packed;
}

smart_ptr<I_Value> Unpack(TypedCell const& packed) { return Unpack(packed, 0); }

}  // namespace kestrimor::engine
