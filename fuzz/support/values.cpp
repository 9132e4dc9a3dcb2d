#include "fuzz/support/values.h"

#include <vector>

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Values/Conversion/ConvertValue.h"
#include "QMX/publ/Values/Conversion/LiteralText.h"
#include "fuzz/support/target.h"

using namespace qmx;

namespace fuzz {
namespace {

/// Each form gets a block of just the size that the value announces for it.
void write_forms(I_Value const& value) {
    for (int const limit : {1, static_cast<int>(value.get_Length())}) {
        value.get_String(std::vector<char>(limit + 1).data(), limit);
        value.get_String(std::vector<UChar>(limit + 1).data(), limit);
    }
    if (value.get_IsNull() || value.get_Type() == kTypeCompound) return;
    value.ToBinaryRepresentation(std::vector<char>(value.get_BinaryRepresentationByteLength()).data());
    value.CopyToIndex(std::vector<char>(value.get_ByteLengthForIndex()).data(), false);
}

}  // namespace

void examine(I_Value const& value) {
    I_Value_Ptr const copy = value.Clone(true);
    require(copy->get_IsNull() == value.get_IsNull());
    require(copy->get_String() == value.get_String());
    copy->Compare(value);
    write_forms(value);

    for (LiteralForm const form : {kPlainForm, kTypedForm, kJsonForm}) LiteralText(value.get_Type(), &value, form);

    for (unsigned type = kTypeBoolean; type <= kTypeJSONB; ++type) {
        succeeds<xException>([&] {
            I_Value_Ptr const converted = ConvertValue(value, type);
            if (!converted) return;
            converted->get_String();
            SmartCompare(copy, converted);
        });
    }
}

}  // namespace fuzz
