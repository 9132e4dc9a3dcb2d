// The stored bytes of arrays and variants, after one byte of `Options`. What unpacks is packed again as the same.

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Values/Containers/Value_Array.h"
#include "QMX/publ/Values/Containers/Value_Variant.h"
#include "QMX/publ/Values/Conversion/LiteralText.h"
#include "QMX/publ/Values/QMX_Value_Factory.h"
#include "fuzz/support/target.h"
#include "fuzz/support/values.h"

using namespace qmx;

namespace fuzz {
namespace {

enum Options : uint8_t { kNullable = 1, kVariant = 2, kSingleByte = 4 };

String literal_of(I_Value const& value) { return LiteralText(value.get_Type(), &value, kPlainForm); }

/// A new value of the same class, with the bytes that the unpacked contents pack to.
I_Value_Ptr repacked(Value_Container& value) {
    if (auto* const array = dynamic_cast<Value_Array*>(&value)) {
        require(array->Invariant());
        array->put_DimSize(array->get_DimSize());
    } else if (auto& variant = dynamic_cast<Value_Variant&>(value);
               I_Value_Ptr const held = variant.get_VariantValue()) {
        variant.put_VariantValue(held);
    }
    I_Value_Ptr const copy = value.Clone(true);
    query<I_ValueBinary>(copy)->put_Data(reinterpret_cast<unsigned char const*>(value.begin()), value.get_ByteLength());
    return copy;
}

}  // namespace

void run(std::string_view input) {
    uint8_t const options = take_byte(input);
    I_Value_Ptr const value = internal::CreateValue(options & kVariant ? kTypeVariant : kTypeArray,
                                                    options & kNullable ? kNullableValueFlag : 0);
    auto& container = dynamic_cast<Value_Container&>(*value);
    container.put_SingleByteStrings(options & kSingleByte);
    container.put_Data(reinterpret_cast<unsigned char const*>(input.data()), input.size());

    if (!succeeds<xException>([&] { examine(*value); }) || value->get_IsNull()) return;
    String const literal = literal_of(*value);
    require(literal_of(*repacked(container)) == literal);
}

}  // namespace fuzz
