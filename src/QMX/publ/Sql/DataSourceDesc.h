#pragma once

#include <utility>
#include <vector>

#include "QMX/publ/Base/I_Serializable.h"
#include "QMX/publ/Base/Implements.h"
#include "QMX/publ/Values/I_Value.h"
#include "qmx_engine_interfaces/ksql/I_SqlDatabase.h"

namespace qmx::ksql {

/// The kind of a data source. An engine may know further ones.
enum EDataSourceType : int {
    kDataSource_Kestrimor = 1,  ///< One of the engine's own SQL databases.
};

/// Describes a data source for a server to open: its kind, its database and named parameters, which
/// keep their order and count from 1.
class DataSourceDesc : public Implements<I_Serializable> {
public:
    explicit DataSourceDesc(EDataSourceType kind);

    /// Forgets all parameters.
    void Init();

    EDataSourceType get_Type() const { return mKind; }
    smart_ptr<I_SqlDatabase> get_Database() const { return mDatabase; }
    void put_Database(smart_ptr<I_SqlDatabase> database) { mDatabase = std::move(database); }

    unsigned get_ParamCount() const { return static_cast<unsigned>(mParams.size()); }
    /// Appends, also when the name is there already.
    void put_Param(String name, smart_ptr<I_Value> value);
    /// Empty for a position outside the list.
    String const& get_ParamName(unsigned position) const;
    smart_ptr<I_Value> get_ParamValue(unsigned position) const;
    /// The first parameter of exactly this name, or null.
    smart_ptr<I_Value> get_ParamValue(String const& name) const;

    /// Throws `xInternalError`, with nothing written, for a parameter without a value and for a
    /// description of `kDataSource_Kestrimor` without a database that has a handle.
    void To(I_PacketSnd* packet, bool) const override;
    /// Reads nothing: only a server rebuilds descriptions.
    void From(I_PacketRcv*, bool) override {}

private:
    struct Param {
        String name;
        smart_ptr<I_Value> value;
    };

    bool HasParam(unsigned position) const { return position >= 1 && position <= mParams.size(); }

    EDataSourceType mKind;
    std::vector<Param> mParams;
    smart_ptr<I_SqlDatabase> mDatabase;
};

/// Describes a cursor over one of the engine's own databases.
smart_ptr<DataSourceDesc> CreateDataSource_Kestrimor(smart_ptr<I_SqlDatabase> database, ECursorLocation location,
                                                     ELockType lockType, ECursorDirection direction);

}  // namespace qmx::ksql
