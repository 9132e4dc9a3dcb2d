#include "QMX/publ/Values/Conversion/FieldCloning.h"

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Values/Buffers/ScratchBuffer.h"
#include "QMX/publ/Values/I_Value.h"
#include "QMX/publ/Values/TypeFacts.h"
#include "qmx_engine_interfaces/I_Field.h"

namespace qmx {
namespace {

I_FldBlob& DataOf(I_Field const& inField) {
    if (auto* const data = query<I_FldBlob>(&inField)) return *data;
    throw xFeatureError(kErrFeatureNotSupported, "BLOB data of a field that has none");
}

void CopyData(I_FldBlob const& inSource, I_FldBlob& outTarget) {
    unsigned int const length = inSource.get_DataLength();
    if (length == 0) return outTarget.WriteData(nullptr, 0);

    ScratchBuffer data(length);
    outTarget.WriteData(data.data(), inSource.ReadData(data.data(), length));
}

}  // namespace

void Clone_Current_Value(unsigned int inType, smart_ptr<I_Field> inSource, smart_ptr<I_Field> inTarget) {
    if (FactsOf(inType).datum != Datum::Blob)
        inTarget->SetValue(inSource->get_Value());
    else if (!inSource->IsNull())
        CopyData(DataOf(*inSource), DataOf(*inTarget));
}

}  // namespace qmx
