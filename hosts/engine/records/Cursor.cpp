#include "hosts/engine/records/Cursor.h"

#include "QMX/publ/Base/Eternal.h"
#include "hosts/engine/database/Catalog.h"
#include "hosts/engine/records/Selections.h"

namespace kestrimor::engine {

using namespace qmx;

smart_ptr<Cursor> Cursor::Make(Database& database, std::string_view sql, std::span<Row const> parameters) {
    Access const connection = database.Use();
    auto cursor = make_smart<Cursor>(database, sql);
    auto const read = [&] {
        Command command(*connection, sql);
        if (command.ColumnCount() == 0) Fail("the command gives no records");
        cursor->Read(command, parameters);
        cursor->Describe(command, *connection);
        cursor->FirstRecord();
        cursor->mIsNew = true;
    };
    // A command with RETURNING changes records too, which must not stay when its own records cannot be kept.
    if (parameters.size() > 1 || Command(*connection, sql).ChangesRecords())
        connection->Atomically(read);
    else
        read();
    return cursor;
}

Cursor::Cursor(Database& database, std::string_view sql)
    : Records(database, 0), mHeldDatabase(&database), mQuery(FromUtf8(sql)) {}

unsigned Cursor::Release() const {
    unsigned const holders = Records::Release();
    if (holders == 0) delete this;
    return holders;
}

Cursor::~Cursor() { mDatabase.ForgetCursor(this); }

void Cursor::Read(Command& command, std::span<Row const> parameters) {
    for (Row const& values : parameters) {
        for (command.Bind(values); command.Step(); ++mRecordCount) {
            for (int column = 0, count = command.ColumnCount(); column < count; ++column) Keep(command.ViewAt(column));
        }
    }
}

void Cursor::Keep(CellView const& cell) {
    auto const copied = [this](std::string_view bytes) {
        auto* const copy = static_cast<char*>(mBytesOfCells.allocate(bytes.size(), 1));
        return std::string_view(copy, bytes.copy(copy, bytes.size()));
    };
    std::visit(
        [&]<class Datum>(Datum const& datum) {
            if constexpr (std::is_same_v<Datum, std::string_view>)
                mCells.emplace_back(copied(datum));
            else if constexpr (std::is_same_v<Datum, BlobView>)
                mCells.emplace_back(BlobView{copied(datum.bytes)});
            else
                mCells.emplace_back(datum);
        },
        cell);
}

CursorShape::CursorShape(Command const& command) {
    for (std::string const& table : command.TablesRead()) tableNames.push_back(FromUtf8(table));
    for (int column = 0; column < command.ColumnCount(); ++column) {
        ColumnOrigin& source = sources.emplace_back(command.OriginOf(column));
        // An outer join gives NULL even for a column that stores none, so every field is nullable.
        fields.push_back(std::make_shared<Lent<FieldDefinition>>(FieldDefinition(
            Column{.name = command.ColumnName(column), .declaredType = std::move(source.declaredType)})));
    }
}

void Cursor::Describe(Command const& command, Connection& connection) {
    std::shared_ptr<CursorShape const>& known = command.KnownShape();
    if (!known) known = std::make_shared<CursorShape const>(command);
    mShape = known;
    mKnowsOrigins = false;

    std::vector<smart_ptr<engine::Field>> fields;
    fields.reserve(mShape->fields.size());
    for (auto const& definition : mShape->fields)
        fields.emplace_back(mFields.Make(mDatabase, *this, static_cast<unsigned short>(fields.size() + 1), definition));
    mFields.Replace(fields);
    // Reading the schema takes longer than most queries, and few ask for the origins.
    if (Catalog* const catalog = mDatabase.KnownSchema()) FindOrigins(*catalog, connection);
}

void Cursor::FindOrigins(Catalog& catalog, Connection& connection) {
    if (mKnowsOrigins) return;
    Table* table = nullptr;
    for (unsigned position = 1; ColumnOrigin const& source : mShape->sources) {
        engine::Field& field = *mFields.At(position++);
        if (source.column.empty()) continue;
        auto const isSource = [&](Table const& one) { return one.Is(source.table.schema, source.table.name); };
        if (!table || !isSource(*table)) {
            table = catalog.tables.FindIf(isSource);
            if (table) catalog.ShowFields(connection, *table);
        }
        auto const* const stored = table ? table->FieldNamed(source.column) : nullptr;
        if (stored) field.SetOrigin({table->get_Id(), stored->get_Id()});
    }
    mKnowsOrigins = true;
}

std::optional<Found> Cursor::Fetch(Seek seek, std::int64_t from) {
    std::int64_t const position = seek == Seek::kFirst    ? 1
                                  : seek == Seek::kLast   ? mRecordCount
                                  : seek == Seek::kAfter  ? from + 1
                                  : seek == Seek::kBefore ? from - 1
                                                          : from;
    if (position < 1 || position > mRecordCount) return std::nullopt;
    mIsNew = false;
    auto cell = mCells.cbegin() + (position - 1) * mFields.Count();
    for (engine::Field const& field : mFields.All()) field.Datum().Prepare(*cell++);
    return Found{position};
}

bool Cursor::NextRecordODBC() {
    Lock const lock = Locked();
    if (mIsNew ? FirstRecord() : NextRecord()) return true;
    StandAt(mRecordCount + std::int64_t{1});
    return false;
}

bool Cursor::PrevRecordODBC() {
    Lock const lock = Locked();
    if (PrevRecord()) return true;
    StandAt(0);
    return false;
}

String const& Cursor::OriginalTableName(unsigned position) const {
    return position >= 1 && position <= get_OriginalTablesCount() ? mShape->tableNames[position - 1] : String::sEmpty();
}

smart_ptr<I_RowSet> Cursor::SelectAllRecords() const { return SelectionOfFirst(mRecordCount); }

ArrayOfLinks const* Cursor::get_Links() {
    static Eternal<ArrayOfLinks> const none(0);
    return &*none;
}

}  // namespace kestrimor::engine
