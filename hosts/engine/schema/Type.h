#pragma once

#include <deque>
#include <vector>

#include "hosts/engine/database/SchemaObject.h"
#include "qmx_engine_interfaces/I_Type.h"
#include "qmx_engine_interfaces/I_Type_Enumerated.h"

namespace kestrimor::engine {

struct TypeDefinition {
    int id = 0;
    std::string name;
    qmx::TYPE_CATEGORY category = qmx::vcUnknownType;
    /// 0 without a base type.
    int baseId = 0;
    bool isInstantiable = true;
    bool isFinal = false;
    unsigned timestamp = 0;
    unsigned short maxValue = 0;
    std::string defaultValue;
    std::vector<std::string> enumerators;
};

/// A custom type: a row of a hidden table, unknown to SQL. Enumerators have no names in other locales.
class Type final : public SchemaObject<qmx::I_Type, qmx::I_Type_Enumerated> {
public:
    static smart_ptr<Type> Make(Database& database, std::string const& name, qmx::TYPE_CATEGORY category);
    static std::vector<TypeDefinition> ReadAll(Connection& connection);

    Type(Database& database, int id) : SchemaObject(database, id, {}) {}

    void Redefine(TypeDefinition definition);
    /// Fails while other types derive from this one.
    void Drop();

    /// Only an enumerated type answers `I_Type_Enumerated`.
    void* QueryInterface(unsigned id) const override;

    // I_Type

    qmx::TYPE_CATEGORY get_Category() const override { return Read(&TypeDefinition::category); }
    bool get_IsRemote() const override { return false; }
    unsigned get_MaxChars() const override;
    void put_Name(String const& name) override { Change("name", Utf8(name)); }
    bool get_IsInstantiable() const override { return Read(&TypeDefinition::isInstantiable); }
    void put_IsInstantiable(bool instantiable) override { Change("instantiable", std::int64_t{instantiable}); }
    bool get_IsFinal() const override { return Read(&TypeDefinition::isFinal); }
    void put_IsFinal(bool isFinal) override { Change("final", std::int64_t{isFinal}); }
    unsigned get_Timestamp() const override { return Read(&TypeDefinition::timestamp); }
    String const& get_DefaultValue() const override { return *mDefaultValue; }
    void put_DefaultValue(String const& text) override { Change("default_value", Utf8(text)); }

    /// Fails for a final base and for one that would make a circle.
    void registerBaseType(smart_ptr<qmx::I_Type> base) override;
    smart_ptr<qmx::I_Type> get_BaseType() const override;
    void registerDerivedType(smart_ptr<qmx::I_Type> derived) override;
    void unregisterDerivedType(smart_ptr<qmx::I_Type> derived) override;
    unsigned short get_DerivedTypeCount() const override;
    smart_ptr<qmx::I_Type> get_DerivedType(unsigned short index) const override;

    // I_Type_Enumerated

    unsigned short get_MaxValue() const override { return Read(&TypeDefinition::maxValue); }
    void put_MaxValue(unsigned short largest) override;
    void AddValue(String const& name) override;
    String const& get_ValueName(unsigned short value) const override;
    String const& get_LocaleValueName(String const&, unsigned short) const override { return String::sEmpty(); }
    unsigned short get_ValueByName(String const& name) const override;
    unsigned short get_ValueByLocaleName(String const&, String const&) const override { return 0; }

private:
    template <class T>
    T Read(T TypeDefinition::* part) const {
        Lock const lock = mDatabase.Locked();
        return mDefinition.*part;
    }

    /// Stores one column of the type's row, with a new timestamp.
    void Change(char const* column, Cell value);
    /// Fails for a type of another database.
    Type& Sibling(smart_ptr<qmx::I_Type> const& type) const;
    Type* Base() const;
    std::vector<smart_ptr<Type>> DerivedTypes() const;

    TypeDefinition mDefinition;
    Lent<String> mDefaultValue;
    /// Lent by reference, so adding a name must not move the others.
    std::deque<String> mValueNames;
};

}  // namespace kestrimor::engine
