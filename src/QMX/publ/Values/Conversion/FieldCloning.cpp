/*
 * Copies a field's current value through SetValue or, for types whose datum is Blob, as raw bytes
 * by way of a temporary buffer.
 */
#include "QMX/publ/Values/Conversion/FieldCloning.h"

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Values/Buffers/ScratchBuffer.h"
#include "QMX/publ/Values/I_Value.h"
#include "QMX/publ/Values/TypeFacts.h"
#include "qmx_engine_interfaces/I_Field.h"

namespace qmx {
namespace {

I_FldBlob& DataOf(I_Field const& field) {
    if (auto* const data = query<I_FldBlob>(&field)) return *data;
    throw xFeatureError(kErrFeatureNotSupported, "BLOB data of a field that has none");
}

void CopyData(I_FldBlob const& source, I_FldBlob& target) {
    unsigned int const length = source.get_DataLength();
    // Still writes when there is nothing to read, so that the target receives the empty data
    // instead of keeping its old bytes.
    if (length == 0) return target.WriteData(nullptr, 0);

    ScratchBuffer data(length);
    // The length written is what ReadData returns, so a shorter read does not pass on the unfilled
    // end of the buffer.
    target.WriteData(data.data(), source.ReadData(data.data(), length));
}

}  // namespace

void Clone_Current_Value(unsigned int type, smart_ptr<I_Field> source, smart_ptr<I_Field> target) {
    if (FactsOf(type).datum != Datum::Blob)
        target->SetValue(source->get_Value());
    else if (!source->IsNull())
        CopyData(DataOf(*source), DataOf(*target));
}

}  // namespace qmx
