#pragma once

#include <functional>
#include <string>
#include <utility>

#include "hosts/engine/database/Database.h"
#include "hosts/engine/database/Lent.h"
#include "hosts/engine/database/Member.h"
#include "hosts/engine/sqlite/Failures.h"

namespace kestrimor::engine {

/// A named and numbered member of a database. Once it is dropped or its database is closed, it still
/// tells what it was, but fails whatever needs the database.
template <class... Interfaces>
class SchemaObject : public Member<Interfaces...> {
public:
    int get_Id() const override { return mId; }
    String const& get_Name() const override { return *mPublicName; }
    smart_ptr<qmx::I_Database> get_Database() const override { return &mDatabase; }

    std::string const& Name() const { return mName; }

    void SetName(std::string name) {
        if (name == mName) return;
        if (this->IsListed()) this->LoseName(mName, mDatabase.Moment());
        mPublicName.Replace(FromUtf8(name));
        mName = std::move(name);
    }

    bool IsAlive() const {
        Lock const lock = mDatabase.Locked();
        mDatabase.Schema();
        return this->IsListed();
    }

    /// Also brings this object up to date with the schema.
    Access Use() const {
        Access access = mDatabase.Use();
        mDatabase.Schema();
        CheckIsListed();
        return access;
    }

    /// `Database::Modify` for this object and what belongs to it. Fails where somebody else has dropped it.
    void Modify(std::function<void(Connection&)> const& work) const {
        mDatabase.Modify(mId < 0 ? "temp" : "main", [&](Connection& connection) {
            CheckIsListed();
            work(connection);
        });
    }

protected:
    SchemaObject(Database& database, int id, std::string name)
        : Member<Interfaces...>(static_cast<qmx::I_Database&>(database)), mDatabase(database), mId(id) {
        SetName(std::move(name));
    }

    /// Fails where the object is gone. For a caller that has brought the schema up to date.
    void CheckIsListed() const {
        if (!this->IsListed()) Fail(mName + " was dropped, or its database was closed");
    }

    Database& mDatabase;

private:
    int const mId;
    std::string mName;
    Lent<String> mPublicName;
};

/// A link or a key-value store: part of its database's file, and open as long as that is.
template <class Interface>
class SchemaStorage : public SchemaObject<Interface> {
public:
    bool get_Exists() const override { return this->IsAlive(); }
    bool get_IsOpen() const override { return this->IsAlive(); }
    bool get_IsReadOnly() const override { return this->mDatabase.isReadOnly(); }
    void put_IsReadOnly(bool) override { Refuse("making only a part of a database read-only"); }
    void Create() override { Refuse("creating a link or a key-value store anew"); }
    void Open() override { UseLatest(); }
    void Close() override { Refuse("closing only a part of a database"); }
    void Flush() override { UseLatest()->Flush(); }

protected:
    using SchemaObject<Interface>::SchemaObject;

    /// `Use`, which also follows other connections.
    Access UseLatest() const {
        Lock const lock = this->mDatabase.Locked();
        this->mDatabase.LatestSchema();
        return this->Use();
    }
};

}  // namespace kestrimor::engine
