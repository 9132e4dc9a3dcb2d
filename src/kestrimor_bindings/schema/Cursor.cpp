#include "kestrimor_bindings/schema/Cursor.h"

#include <array>
#include <memory>
#include <utility>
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
template <auto Member>
constexpr auto record = engine_member<&Cursor::atRecord, Member>;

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

/// What is read in a turn at the cursor.
struct fields_read {
    Keys keys;
    std::vector<Any> values = {};  // In the order of the keys.

    /// Copies of JSON texts, and their places. To parse one may make an Error, whose handler may run a script.
    std::vector<std::pair<size_t, qmx::I_Value_Ptr>> postponed = {};
};

fields_read read_fields(I_Cursor& cursor) {
    // Computing a value may change the schema, and with it the lent list.
    qmx::ArrayOfFields const& lent = *cursor.get_Fields();
    Fields const fields(lent.begin(), lent.end());
    fields_read read{keys_of(fields)};
    read.values.reserve(read.keys->size());
    for (auto field = fields.begin(); auto const& place : read.keys->places()) {
        if (!place.key.is(internal::object_kind::integer)) {
            read.values.push_back(read.values.back());
            continue;
        }
        qmx::I_Value_Ptr const value = (*field++)->get_Value();
        bool const is_json = value && value->get_Type() == qmx::kTypeJSON;
        if (is_json) read.postponed.emplace_back(read.values.size(), value->Clone(true));
        read.values.push_back(is_json ? Any() : to_script_value(value.get()));
    }
    return read;
}

Record record_of(fields_read read) {
    for (auto const& [place, value] : read.postponed) {
        read.values[place] = to_script_value(value.get());
        // The field's name, if it has one, comes next.
        size_t const next = place + 1;
        if (next < read.values.size() && !read.keys->places()[next].key.is(internal::object_kind::integer))
            read.values[next] = read.values[place];
    }
    HashMap<Union<Integer, quor::String>, Any> record;
    record.object<internal::object_value_hash_map>().replace_unsafe({std::move(read.keys), std::move(read.values)});
    return internal::as_handle<Record>(std::move(record));
}

/// The record at the index, else `fallback`, if there is one, or an Error.
Result<Record> read_record(Cursor const& self, int64_t index, char const* method, Record const* fallback = nullptr) {
    auto cursor = self.atRecord();
    script_index const item(index, cursor->get_RecordCount());
    if (item && cursor->put_Position(item.position())) {
        fields_read read = read_fields(*cursor);
        cursor.end();
        return record_of(std::move(read));
    }
    cursor.end();
    if (!item && fallback) return *fallback;
    return item.outOfRange(self, method);
}

Integer record_count(Cursor const& self) { return Integer(self.atRecord()->get_RecordCount()); }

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
    c.method<record<&I_Cursor::DropRecord>>("dropRecord").doc("Delete current record.");
    c.method<record<&I_Cursor::FirstRecordODBC>>("firstRecordODBC").doc(kMoveDoc);
    c.method<record<&I_Cursor::LastRecordODBC>>("lastRecordODBC").doc(kMoveDoc);
    c.method<record<&I_Cursor::NextRecordODBC>>("nextRecordODBC").doc(kMoveDoc);
    c.method<record<&I_Cursor::PrevRecordODBC>>("prevRecordODBC").doc(kMoveDoc);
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
    c.property<record<&I_Cursor::get_Position>, record<&I_Cursor::put_Position>>("position")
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
    return internal::catching([&] { return read_record(*this, index, "at"); });
}

Result<Record> Cursor::atOr(int64_t index, Record const& def) const {
    return internal::catching([&] { return read_record(*this, index, "atOr", &def); });
}

}  // namespace quor::kestrimor
