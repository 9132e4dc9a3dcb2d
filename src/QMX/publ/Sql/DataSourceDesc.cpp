/*
 * Builds the description of a data source and writes it to a packet. CreateDataSource_Kestrimor
 * supplies the database and stores the cursor's settings as named parameters. To then writes the
 * kind, the database handle if the kind needs one, the number of parameters, and each name with
 * its value in the order of the put_Param calls.
 */
#include "QMX/publ/Sql/DataSourceDesc.h"

#include <algorithm>

#include "QMX/publ/Base/I_Packet.h"
#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Values/StandardCreators.h"
#include "qmx_engine_interfaces/I_RemoteProxy.h"

namespace qmx::ksql {
namespace {

// The type, the length and both flags come first, in this order. A null value ends there, so a
// reader has to look at the null flag before it expects content.
void PutValue(I_PacketSnd& packet, I_Value const& value) {
    packet.PutULong(value.get_Type());
    packet.PutULong(value.get_Length());
    packet.PutBoolean(value.get_IsNullable());
    packet.PutBoolean(value.get_IsNull());
    if (value.get_IsNull()) return;
    if (auto const* serializable = query<I_Serializable>(&value)) serializable->To(&packet, true);
}

smart_ptr<I_Value> NullableUShort(int number) {
    smart_ptr<I_Value> value = CreateValueUShort(true, nullptr, nullptr);
    value->put_UShort(static_cast<unsigned short>(number));
    return value;
}

}  // namespace

DataSourceDesc::DataSourceDesc(EDataSourceType kind) : mKind(kind) {}

void DataSourceDesc::Init() { mParams.clear(); }

void DataSourceDesc::put_Param(String name, smart_ptr<I_Value> value) {
    mParams.push_back({std::move(name), std::move(value)});
}

String const& DataSourceDesc::get_ParamName(unsigned position) const {
    // Positions count from 1 and the vector from 0: position 1 reads mParams[0], and position 0
    // gives the shared empty string, to which a reference can be returned.
    return HasParam(position) ? mParams[position - 1].name : String::sEmpty();
}

smart_ptr<I_Value> DataSourceDesc::get_ParamValue(unsigned position) const {
    return HasParam(position) ? mParams[position - 1].value : nullptr;
}

smart_ptr<I_Value> DataSourceDesc::get_ParamValue(String const& name) const {
    // put_Param does not replace, so the earliest value of a repeated name hides the later ones
    // here, though To still writes them all.
    auto const found = std::ranges::find(mParams, name, &Param::name);
    return found == mParams.end() ? nullptr : found->value;
}

void DataSourceDesc::To(I_PacketSnd* packet, bool) const {
    auto const* proxy = query<I_RemoteProxy>(mDatabase);
    if (mKind == kDataSource_Kestrimor && !proxy)
        ThrowInternalError(kErrInternal, __FILE__, __func__, __LINE__, "The data source has no database handle");
    if (std::ranges::any_of(mParams, [](Param const& param) { return !param.value; }))
        ThrowInternalError(kErrInternal, __FILE__, __func__, __LINE__, "A parameter of the data source has no value");

    // Stays alive to the end of the function and so spans all the writes below. The checks above
    // must remain ahead of it, because they may throw.
    StCountedValue const asOneValue(packet);
    packet->PutUShort(static_cast<unsigned short>(mKind));
    if (mKind == kDataSource_Kestrimor) packet->PutULLong(proxy->get_Handle());
    packet->PutULong(get_ParamCount());
    for (auto const& [name, value] : mParams) {
        packet->PutString(name);
        PutValue(*packet, *value);
    }
}

smart_ptr<DataSourceDesc> CreateDataSource_Kestrimor(smart_ptr<I_SqlDatabase> database, ECursorLocation location,
                                                     ELockType lockType, ECursorDirection direction) {
    auto description = make_smart<DataSourceDesc>(kDataSource_Kestrimor);
    description->put_Database(std::move(database));
    description->put_Param("ECursorLocation", NullableUShort(location));
    description->put_Param("ELockType", NullableUShort(lockType));
    description->put_Param("ECursorDirection", NullableUShort(direction));
    return description;
}

}  // namespace qmx::ksql
