#pragma once

#include "QMX/publ/Files/I_Storage.h"
#include "qmx_engine_interfaces/engine_enumerations.h"
#include "qmx_engine_interfaces/forward.h"

namespace qmx {

/// A store of key-value pairs. A key is given as a value or as a text. Values that the store is given or gives back may
/// be changed afterwards, so it keeps copies.
class I_KeyValue : public I_Storage {
public:
    virtual smart_ptr<I_Database> get_Database() const = 0;
    virtual int get_Id() const = 0;
    virtual String const& get_Name() const = 0;
    virtual EKeyValueKind get_Kind() const = 0;
    virtual bool get_IsTemporary() const = 0;
    virtual bool get_Compressed() const = 0;
    virtual void put_Compressed(bool compressed) = 0;
    virtual unsigned long long get_PairCount() const = 0;

    /// The type identifiers of a key's members; null or empty where keys are free.
    virtual smart_ptr<ArrayOfSimples<unsigned int>> get_KeyStructure() const = 0;
    /// A new key in the shape of the key structure, to be filled by the caller.
    virtual smart_ptr<I_Value> MakeNewKeyByStructure() const = 0;

    /// Null when the key is absent.
    virtual smart_ptr<I_Value> Get(smart_ptr<I_Value> key) = 0;
    virtual smart_ptr<I_Value> Get(String const& key) = 0;
    /// Adds a pair with a key that is not there yet.
    virtual void Insert(smart_ptr<I_Value> key, smart_ptr<I_Value> value) = 0;
    virtual void Insert(String const& key, smart_ptr<I_Value> value) = 0;
    /// Replaces the value of a key that is there.
    virtual void Update(smart_ptr<I_Value> key, smart_ptr<I_Value> value) = 0;
    virtual void Update(String const& key, smart_ptr<I_Value> value) = 0;
    /// Inserts or updates.
    virtual void Upsert(smart_ptr<I_Value> key, smart_ptr<I_Value> value) = 0;
    virtual void Upsert(String const& key, smart_ptr<I_Value> value) = 0;
    /// False when the key is absent.
    virtual bool Delete(smart_ptr<I_Value> key) = 0;
    virtual bool Delete(String const& key) = 0;

    /// See `I_Database::diagnose`.
    virtual bool Diagnose(smart_ptr<I_OStream> report, EVerboseLevel level) = 0;
};

}  // namespace qmx
