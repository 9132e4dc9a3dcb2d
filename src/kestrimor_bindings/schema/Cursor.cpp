#include "kestrimor_bindings/schema/Cursor.h"

#include <array>
#include <memory>
#include <vector>

#include "kestrimor_bindings/frame/engine_member.h"
#include "kestrimor_bindings/frame/sequences.h"
#include "kestrimor_bindings/values/to_script.h"
#include "qmx_engine_interfaces/I_Field.h"
#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/protocols/collections/sequence_search.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/module/module_builder.h"
#include "quor/core/support/thread_value.h"

namespace quor::kestrimor {
namespace {

using qmx::ksql::I_Cursor;
using Sequence = I_Sequence<Record>;

template <auto Member>
constexpr auto engine = engine_member<&Cursor::getCursorPtr, Member>;

using Fields = std::vector<qmx::smart_ptr<qmx::I_Field>>;

/// The keys that all records with the same fields share: positions and names. Each entry's value is its field's name.
using Keys = std::shared_ptr<internal::value_table>;

/// This thread's latest keys: several, since a script may read from several cursors in turn.
constinit thread_local std::array<internal::thread_value, 4> t_latest_keys;
constinit thread_local size_t t_oldest = 0;

/// A name that several fields have stands for the first of them.
Keys new_keys(Fields const& fields) {
    auto const record = internal::object_value_hash_map::create();
    for (int64_t position = 0; auto const& field : fields) {
        String const name(field->get_Name());
        record->insert_unsafe(position++, name);
        if (!name.isEmpty()) record->insert_unsafe(name, name);
    }
    return std::make_shared<internal::value_table>(record->take_items_unsafe());
}

bool are_keys_of(internal::value_table& keys, Fields const& fields) {
    auto field = fields.begin();
    for (auto const& [key, name, hash] : keys.places()) {
        if (!key.is(internal::object_kind::integer)) continue;
        if (field == fields.end() ||
            internal::borrowed<String>(name.get())->engineText() != (*field++)->get_Name().view())
            return false;
    }
    return field == fields.end();
}

Keys keys_of(Fields const& fields) {
    using box = Boxed<Keys>;
    for (internal::thread_value const& latest : t_latest_keys) {
        Keys const keys = latest.object() ? internal::as_handle<box>(latest.get()).value() : nullptr;
        if (keys && are_keys_of(*keys, fields)) return keys;
    }
    Keys const keys = new_keys(fields);
    t_latest_keys[t_oldest++ % t_latest_keys.size()].exchange(box(keys));
    return keys;
}

Record current_record(I_Cursor& cursor) {
    // Computing a value may change the schema, and with it the lent list.
    qmx::ArrayOfFields const& lent = *cursor.get_Fields();
    Fields const fields(lent.begin(), lent.end());
    Keys const keys = keys_of(fields);
    std::vector<Any> values;
    values.reserve(keys->size());
    for (auto field = fields.begin(); auto const& place : keys->places())
        values.push_back(place.key.is(internal::object_kind::integer) ? to_script_value((*field++)->get_Value().get())
                                                                      : values.back());

    HashMap<Union<Integer, quor::String>, Any> record;
    record.object<internal::object_value_hash_map>().replace_unsafe({keys, std::move(values)});
    return internal::as_handle<Record>(std::move(record));
}

Result<Record> move_and_read(Cursor const& self, I_Cursor& cursor, script_index item, char const* method) {
    if (!item || !cursor.put_Position(item.position())) return item.outOfRange(self, method);
    return current_record(cursor);
}

Integer record_count(Cursor const& self) { return Integer(self.getCursorPtr()->get_RecordCount()); }

// The searches of `I_Sequence`, except that a record that cannot be read ends them with its Error.

template <internal::search_direction Direction>
int64_t search(Cursor const& self, Any const& item, int64_t from) {
    auto const record_at = [&](int64_t index) { return self.at(index).unwrap(); };
    return internal::search_positions(record_count(self).value(), record_at, item, from, Direction);
}

int64_t count(Cursor const& self, Any const& item) {
    int64_t equal = 0;
    for (int64_t index = 0, end = record_count(self).value(); index < end; ++index)
        equal += compare_objects_value(item, self.at(index).unwrap()) == 0;
    return equal;
}

void define_methods(internal::class_builder& c) {
    constexpr auto& kMoveDoc = "Moves the cursor, which stands on no record after a move past either end.";

    c.methods_delete<Table>({"compact", "createKeyValue", "defragment", "diagnose", "dropField", "dropKeyValue",
                             "keyValue", "keyValueByID", "link", "reindex", "repair"});

    c.method<&Cursor::at>("at").overrides<Sequence>();
    c.method<&Cursor::atOr>("atOr").overrides<Sequence>();
    c.method<&count>("count").overrides<Sequence>();
    c.method<&search<internal::search_direction::forward>>("indexOf").overrides<Sequence>().defaults(0);
    c.method<&search<internal::search_direction::backward>>("lastIndexOf").overrides<Sequence>().defaults(-1);
    c.method<engine<&I_Cursor::DropRecord>>("dropRecord").doc("Delete current record.");
    c.method<engine<&I_Cursor::FirstRecordODBC>>("firstRecordODBC").doc(kMoveDoc);
    c.method<engine<&I_Cursor::LastRecordODBC>>("lastRecordODBC").doc(kMoveDoc);
    c.method<engine<&I_Cursor::NextRecordODBC>>("nextRecordODBC").doc(kMoveDoc);
    c.method<engine<&I_Cursor::PrevRecordODBC>>("prevRecordODBC").doc(kMoveDoc);
    c.method<engine<&I_Cursor::OriginalTableName>>("originalTableName").doc("Return table name used by this cursor.");
}

void define_properties(internal::class_builder& c) {
    c.properties_delete<Table>({"forceRead", "indexChanges", "isSystem", "isTemporary", "linkCount", "links",
                                "keyValueCount", "maxRecordCount", "size"});

    c.property<&record_count>("__len__").overrides<Sequence>();
    c.property<engine<&I_Cursor::get_CanDelete>>("canDelete").doc("TRUE if this cursor is able to perform delete.");
    c.property<engine<&I_Cursor::get_CanInsert>>("canInsert").doc("TRUE if this cursor is able to perform insert.");
    c.property<engine<&I_Cursor::get_CanUpdate>>("canUpdate").doc("TRUE if this cursor is able to perform update.");
    c.property<engine<&I_Cursor::get_Error>>("error").doc("Error number.");
    c.property<engine<&I_Cursor::get_IsReadOnly>>("isReadOnly").doc("Read only state.");
    c.property<engine<&I_Cursor::get_OriginalTablesCount>>("originalTablesCount")
        .doc("Count of tables used by this cursor.");
    c.property<engine<&I_Cursor::get_Position>, engine<&I_Cursor::put_Position>>("position")
        .doc("Position of the current record from 1, or 0 if there is none.");
    c.property<engine<&I_Cursor::get_Query>>("query").doc("Original query string that was used to build this cursor.");
    c.property<engine<&I_Cursor::get_Table>>("table").doc("Table which cursor is built over.");
}

void define_class(internal::class_builder& c) {
    c.abstract().parent_module(kModule).extends<Sequence, Table>();
    c.abstract_method(Any::$__init__).doc("A query gives a cursor, as in db.sqlSelect(\"SELECT * FROM books\").");
    define_methods(c);
    define_properties(c);
}

internal::class_registration const registration(Cursor::definition);

}  // namespace

constinit internal::native_class Cursor::definition{kCast, {.name = "Cursor", .define = define_class}};

qmx::smart_ptr<I_Cursor> Cursor::getCursorPtr() const {
    // A script can put any table into the field.
    return non_null(qmx::smart_ptr<I_Cursor>(dynamic_cast<I_Cursor*>(getTablePtr().get())));
}

Result<Record> Cursor::at(int64_t index) const {
    return internal::catching([&] {
        auto const cursor = getCursorPtr();
        return move_and_read(*this, *cursor, script_index(index, cursor->get_RecordCount()), "at");
    });
}

Result<Record> Cursor::atOr(int64_t index, Record const& def) const {
    return internal::catching([&]() -> Result<Record> {
        auto const cursor = getCursorPtr();
        script_index const item(index, cursor->get_RecordCount());
        if (!item) return def;
        return move_and_read(*this, *cursor, item, "atOr");
    });
}

}  // namespace quor::kestrimor
