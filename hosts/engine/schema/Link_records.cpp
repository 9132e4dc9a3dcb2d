/*
 * Finds, makes and breaks links between records with SQL on the foreign key. `Pairs` joins the two
 * tables into a subquery with the columns near and far, and `SideOf` decides from the caller's
 * table and direction which side is near. Searches and changes then add a condition on these
 * columns. Changes run inside `Modify`: linking copies the parent's key into the child, while
 * unlinking and deleting work on the children or the far records of the chosen pairs.
 */
#include <algorithm>

#include "hosts/engine/records/Selections.h"
#include "hosts/engine/records/Table.h"
#include "hosts/engine/schema/Link.h"

namespace kestrimor::engine {
namespace {

using namespace qmx;

// These conditions fit only a query on `Pairs`, which names the columns. ?1 is the near record and
// ?2 the far one, both filled by `Ids`.
constexpr char kOneRecord[] = "near = ?1";
constexpr char kOnePair[] = "near = ?1 AND far = ?2";
constexpr char kEveryPair[] = "TRUE";

Row Ids(unsigned id) { return {std::int64_t{id}}; }
Row Ids(unsigned const* keys) { return {std::int64_t{keys[0]}, std::int64_t{keys[1]}}; }

std::string ColumnList(std::vector<std::string> const& columns, std::string const& prefix = {}) {
    return Joined(columns, ", ", [&](std::string const& column) { return prefix + Quoted(column); });
}

}  // namespace

Link::Side Link::SideOf(TableArgument const& from, Direction direction) const {
    if (direction != kFromParentToChild && direction != kFromChildToParent) Fail("no such direction");
    bool const isParent = from == Table(1);
    bool const isChild = from == Table(2);
    if (!isParent && !isChild) Fail("the table is not one of the link " + Name());
    // Between two different tables the table alone decides. In a table that refers to itself both
    // flags are true, so the direction does: kFromChildToParent makes the child near.
    return isParent && (!isChild || direction == kFromParentToChild) ? Side::kParent : Side::kChild;
}

Link::Side Link::SideOf(TableArgument const& from, TableArgument const& to, Direction direction) const {
    if (!IsBetween(from, to)) Fail("the tables are not those of the link " + Name());
    return SideOf(from, direction);
}

std::string Link::Pairs(Side near) const {
    TableShape const& parent = TableOn(Side::kParent).Shape();
    TableShape const& child = TableOn(Side::kChild).Shape();
    bool const fromParent = near == Side::kParent;
    // NULL equals nothing in SQL, so a child with a NULL in its key columns is in no pair. Columns
    // are matched by position: parent columns a, b and child columns x, y give (p.a, p.b) = (c.x,
    // c.y), apart from the quoting.
    return "(SELECT p." + parent.Rowid() + (fromParent ? " AS near" : " AS far") + ", c." + child.Rowid() +
           (fromParent ? " AS far" : " AS near") + " FROM " + parent.Sql() + " AS p JOIN " + child.Sql() +
           " AS c ON (" + ColumnList(mDefinition.key.parentColumns, "p.") + ") = (" +
           ColumnList(mDefinition.key.columns, "c.") + "))";
}

smart_ptr<I_RowSet> Link::Find(Side near, std::string const& condition, Row const& parameters) const {
    Access const connection = UseLatest();
    // The alias lets a condition with a subquery of its own name the outer row, as
    // `FindExclusivelyLinked` does.
    return TableOn(Opposite(near))
        .Selection(connection->Rows("SELECT far FROM " + Pairs(near) + " AS pair WHERE " + condition, parameters));
}

unsigned Link::get_Count() {
    Access const connection = UseLatest();
    return static_cast<unsigned>(connection->Integer("SELECT count(*) FROM " + Pairs(Side::kParent)));
}

bool Link::IsLinked(unsigned const* keys) {
    Access const connection = UseLatest();
    // The query gives 1 or no row at all, and the test counts on 0 for the latter.
    return connection->Integer("SELECT 1 FROM " + Pairs(Side::kParent) + " WHERE " + kOnePair, Ids(keys)) != 0;
}

unsigned Link::CountLinked(unsigned recId, TableArgument from, TableArgument to, Direction direction) const {
    Access const connection = UseLatest();
    std::string const pairs = Pairs(SideOf(from, to, direction));
    return static_cast<unsigned>(
        connection->Integer("SELECT count(*) FROM " + pairs + " WHERE " + kOneRecord, Ids(recId)));
}

smart_ptr<I_RowSet> Link::FindLinked(unsigned recId, TableArgument from, TableArgument to, Direction direction) const {
    return Find(SideOf(from, to, direction), kOneRecord, Ids(recId));
}

smart_ptr<I_RowSet> Link::FindExclusivelyLinked(unsigned recId, TableArgument from, TableArgument to,
                                                Direction direction) const {
    Access const connection = UseLatest();
    Side const near = SideOf(from, to, direction);
    // A far record is left out when another near record shares it. If children 5 and 6 both refer
    // to parent 2, a search from child 5 does not find 2; without child 6 it does. ?1 is bound
    // once and serves both conditions.
    std::string const others =
        "SELECT 1 FROM " + Pairs(near) + " AS other WHERE other.far = pair.far AND other.near <> ?1";
    return Find(near, "near = ?1 AND NOT EXISTS (" + others + ")", Ids(recId));
}

smart_ptr<I_RowSet> Link::FindAllLinked(TableArgument from, TableArgument to, Direction direction) const {
    return Find(SideOf(from, to, direction), kEveryPair, {});
}

smart_ptr<I_RowSet> Link::FindLinkedAsBitSet(smart_ptr<I_RowSet> records, TableArgument from, TableArgument to,
                                             Direction direction) const {
    // Without a set the list is empty, so nothing is found.
    return Find(SideOf(from, to, direction), std::string("near IN ") + kRowidsOfList,
                {records ? RowidList(*records) : "[]"});
}

bool Link::HasChildren(unsigned recId) const {
    Access const connection = UseLatest();
    return connection->Integer("SELECT 1 FROM " + Pairs(Side::kParent) + " WHERE " + kOneRecord, Ids(recId)) != 0;
}

bool Link::IsUpdateAllowedFor(TableArgument table, unsigned recId, Direction direction) const {
    // The child's side is never held back here. For a parent, the children are looked up last, and
    // only when the rule is to restrict.
    return SideOf(table, direction) == Side::kChild || get_OnUpdate() != kOnUpdate_Restrict || !HasChildren(recId);
}

bool Link::IsDeletionAllowedFor(TableArgument table, unsigned recId, Direction direction) const {
    return SideOf(table, direction) == Side::kChild || get_OnDelete() != kOnDelete_Restrict || !HasChildren(recId);
}

void Link::LinkRecords(unsigned const* keys) {
    Modify([&](Connection& connection) {
        TableShape const& parent = TableOn(Side::kParent).Shape();
        TableShape const& child = TableOn(Side::kChild).Shape();
        ForeignKey const& key = mDefinition.key;
        std::string const assignments =
            Joined(key.columns, ", ", [](std::string const& column) { return Quoted(column) + " = ?"; });
        Row values = connection.FirstRow(
            "SELECT " + ColumnList(key.parentColumns) + " FROM " + parent.Sql() + " WHERE " + parent.Rowid() + " = ?",
            Ids(keys[0]));
        // No row means no such parent. A NULL in the key would leave the child unlinked, as it
        // matches nothing in `Pairs`.
        if (values.empty() || std::ranges::any_of(values, [](Cell const& cell) { return HoldsNull(cell); }))
            Fail(parent.name + " has no key in record " + std::to_string(keys[0]));

        // The key values fill the assignments in column order, so the child's id must come last,
        // for the placeholder in WHERE. A key of two columns makes three parameters.
        values.emplace_back(std::int64_t{keys[1]});
        if (connection.Execute("UPDATE " + child.Sql() + " SET " + assignments + " WHERE " + child.Rowid() + " = ?",
                               values) == 0)
            Fail(child.name + " has no record " + std::to_string(keys[1]));
    });
}

void Link::ResetChildren(Connection& connection, Side near, std::string const& condition, Row const& parameters,
                         bool toDefaults) {
    engine::Table const& child = TableOn(Side::kChild);
    // The new values are written into the text as literals, so that the parameters remain those of
    // the condition.
    std::string const assignments = Joined(mDefinition.key.columns, ", ", [&](std::string const& column) {
        return Quoted(column) + " = " + Literal(toDefaults ? child.FieldNamed(column)->Default() : Null());
    });
    // The child's rowid is the near column or the far one, depending on where the search started.
    connection.Execute("UPDATE " + child.Shape().Sql() + " SET " + assignments + " WHERE " + child.Shape().Rowid() +
                           (near == Side::kChild ? " IN (SELECT near FROM " : " IN (SELECT far FROM ") + Pairs(near) +
                           " WHERE " + condition + ")",
                       parameters);
}

void Link::UnlinkRecords(unsigned const* keys) {
    // The keys come as parent, then child, so the parent must be near here. A pair that is not
    // linked changes nothing.
    Modify([&](Connection& connection) { ResetChildren(connection, Side::kParent, kOnePair, Ids(keys)); });
}

void Link::UnlinkRecords(unsigned recId, smart_ptr<I_Table> from, Direction direction) {
    // From a child this clears its own key; from a parent, those of all its children.
    Modify([&](Connection& connection) { ResetChildren(connection, SideOf(from, direction), kOneRecord, Ids(recId)); });
}

void Link::DeleteFar(Connection& connection, Side near, std::string const& condition, Row const& parameters,
                     bool onDeletion) {
    // No rule says anything about the parents of a deleted child.
    if (onDeletion && near == Side::kChild) return;
    // Outside a deletion the far records are to go in any case, so the key's own rule is passed
    // over.
    EOnDeletion const rule = onDeletion ? get_OnDelete() : kOnDelete_Cascade;
    if (rule == kOnDelete_SetNull || rule == kOnDelete_Default)
        return ResetChildren(connection, near, condition, parameters, rule == kOnDelete_Default);

    // A record that refers to itself is not among its linked records.
    std::string const others = mDefinition.parentId == mDefinition.childId ? condition + " AND near <> far" : condition;
    // Collected before the children are reset, since a reset child is no longer in `Pairs` and its
    // parent could not be found through it.
    smart_ptr<I_RowSet> const linked = Find(near, others, parameters);
    if (rule == kOnDelete_Restrict && !linked->get_IsEmpty()) Fail("FOREIGN KEY constraint failed");
    // The near records must stay, whatever the rule does to the children of a deleted parent.
    if (near == Side::kChild) ResetChildren(connection, near, others, parameters);
    TableOn(Opposite(near)).DeleteAllRecords(linked);
}

void Link::DeleteLinkedRecords(unsigned recId, TableArgument from, bool onDeletion, Direction direction) {
    Modify([&](Connection& connection) {
        DeleteFar(connection, SideOf(from, direction), kOneRecord, Ids(recId), onDeletion);
    });
}

void Link::DeleteAllLinkedRecords(TableArgument from, bool onDeletion, Direction direction) {
    Modify([&](Connection& connection) { DeleteFar(connection, SideOf(from, direction), kEveryPair, {}, onDeletion); });
}

void Link::UpdateLinkedRecords(unsigned recId, smart_ptr<I_Table> from, bool noCheck, Direction direction) {
    // Called only for its failures. It also turns away a null table before the next line uses it.
    SideOf(from, direction);
    if (!noCheck && !from->IsRecordExists(recId)) Fail("no such record: " + std::to_string(recId));
}

}  // namespace kestrimor::engine
