#pragma once

// Databases, cursors and fields of the embedded engine in which a test replaces single answers.

#include "QMX/publ/Properties/I_Property.h"
#include "hosts/engine/database/Database.h"
#include "hosts/engine/records/Cursor.h"
#include "tests/support/qmx/TestDatabase.h"

namespace qmx::test {

/// A database that shows no SQL side.
class DatabaseWithoutSql final : public kestrimor::engine::Database {
public:
    DatabaseWithoutSql() : Database(kStorage_RAM) {}

    void* QueryInterface(unsigned id) const override {
        return id == ksql::I_SqlDatabase::kID ? nullptr : Database::QueryInterface(id);
    }
};

/// A field that claims a type, properties and a length.
class TypedField final : public kestrimor::engine::Field {
public:
    using Field::Field;

    unsigned get_Type() const override { return type; }
    bool get_IsMethod() const override { return isMethod; }
    smart_ptr<I_PropertyContainer> get_Properties() const override { return properties; }
    unsigned get_MaxLength() const override { return maxLength; }

    unsigned type = kTypeEmpty;
    bool isMethod = false;
    unsigned maxLength = 0;
    smart_ptr<I_PropertyContainer> properties;
};

/// A cursor of one record, whose fields the test adds, and which notes the fields created in it.
class ScriptedCursor final : public kestrimor::engine::Cursor {
public:
    struct CreatedField {
        unsigned type;
        unsigned short flags;
        smart_ptr<I_PropertyContainer> properties;
    };

    explicit ScriptedCursor(TestDatabase const& database)
        : Cursor(static_cast<kestrimor::engine::Database&>(*database.base), "") {}

    TypedField& AddField(unsigned type, kestrimor::engine::Cell const& datum) {
        auto fields = mFields.Where([](auto const&) { return true; });
        auto const id = static_cast<unsigned short>(fields.size() + 1);
        auto* const field = static_cast<TypedField*>(mFields.Make<TypedField>(mDatabase, *this, id));
        field->Redefine({.name = "f" + std::to_string(id)});
        field->Datum().Store(kestrimor::engine::ViewOf(datum));
        field->type = type;
        fields.emplace_back(field);
        mFields.Assign(fields);
        return *field;
    }

    bool FirstRecord() override { return true; }
    bool NextRecord() override { return false; }

    smart_ptr<I_Field> CreateField(String const&, unsigned type, unsigned short flags,
                                   smart_ptr<I_PropertyContainer> properties) override {
        created.push_back({type, flags, properties});
        return nullptr;
    }

    std::vector<CreatedField> created;
};

}  // namespace qmx::test
