#include "fuzz/support/values.h"

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Values/Conversion/ConvertValue.h"
#include "QMX/publ/Values/Conversion/LiteralText.h"
#include "fuzz/support/target.h"

using namespace qmx;

void fuzz::examine(I_Value const& value) {
    I_Value_Ptr const copy = value.Clone(true);
    require(copy->get_IsNull() == value.get_IsNull());
    require(copy->get_String() == value.get_String());
    copy->Compare(value);

    for (LiteralForm const form : {kPlainForm, kTypedForm, kJsonForm}) LiteralText(value.get_Type(), &value, form);

    for (unsigned type = kTypeBoolean; type <= kTypeJSONB; ++type) {
        succeeds<xException>([&] {
            if (I_Value_Ptr const converted = ConvertValue(value, type)) converted->get_String();
        });
    }
}
