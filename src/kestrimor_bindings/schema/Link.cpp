#include "kestrimor_bindings/schema/Link.h"

#include "kestrimor_bindings/database/Database.h"
#include "kestrimor_bindings/frame/diagnose.h"
#include "kestrimor_bindings/frame/engine_member.h"
#include "kestrimor_bindings/schema/KeyValue.h"
#include "kestrimor_bindings/schema/Table.h"
#include "kestrimor_bindings/sets/RowSet.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/module/module_builder.h"

namespace quor::kestrimor {
namespace {

using qmx::I_Link;

template <auto Member>
constexpr auto engine = engine_member<&Link::getLinkPtr, Member>;

struct Link_Impl {
    /// An operation on one pair of records, which the engine takes as one key for each branch.
    template <class R, R (I_Link::*Operation)(unsigned int const*)>
    static R withKeys(Link const& self, uint32_t keyA, uint32_t keyB) {
        unsigned int const keys[] = {keyA, keyB};
        return (self.pointer().get()->*Operation)(keys);
    }

    static void unlinkRecords(Link const& self, uint32_t recID, Table const& table,
                              qmx::ERecursionDirection direction) {
        self.pointer()->UnlinkRecords(recID, table.pointer(), direction);
    }

    static RowSet findLinkedAsBitSet(Link const& self, RowSet const& records, Table const& tableA, Table const& tableB,
                                     qmx::ERecursionDirection direction) {
        return RowSet(
            self.pointer()->FindLinkedAsBitSet(records.forEngine(), tableA.pointer(), tableB.pointer(), direction));
    }
};

void define_methods(internal::class_builder& c) {
    using Impl = Link_Impl;
    RECURSION_DIRECTION const downwards(qmx::kFromParentToChild);

    c.method<engine<&I_Link::Compact>>("compact").doc("Compacts the link.");
    c.method<engine<&I_Link::CountLinked>>("countLinked", "self, recid, tableA, tableB, direction")
        .defaults(downwards)
        .doc("Returns the count of linked records in the direction from tableA to tableB.");
    c.method<engine<&I_Link::CreateKeyValue>>("createKeyValue", "self, name, options")
        .defaults(0)
        .doc(kCreateOwnStoreDoc);
    c.method<engine<&I_Link::Defragment>>("defragment").doc("Defragments the link.");
    c.method<engine<&I_Link::DeleteAllLinkedRecords>>("deleteAllLinkedRecords", "self, tableA, onDeletion, direction")
        .defaults(false, downwards)
        .doc("Deletes all records linked to any record of inTableA.");
    c.method<engine<&I_Link::DeleteLinkedRecords>>("deleteLinkedRecords", "self, recID, tableA, onDeletion, direction")
        .defaults(false, downwards)
        .doc(
            "Deletes all records linked to the inRecID of inTableA.  Record inRecID of inTableA is not deleted by this "
            "function.");
    declare_diagnose<Link, &I_Link::Diagnose>(c).doc("Performs diagnose of the Link.");
    c.method<engine<&I_Link::DropKeyValue>>("dropKeyValue", "self, keyvalue").doc(kDropOwnStoreDoc);
    c.method<engine<&I_Link::FindAllLinked>>("findAllLinked", "self, tableA, tableB, direction")
        .defaults(downwards)
        .doc("Returns the all records from inTableB linked to inTableA.");
    c.method<engine<&I_Link::FindExclusivelyLinked>>("findExclusivelyLinked", "self, recID, tableA, tableB, direction")
        .defaults(downwards)
        .doc("Returns the records from inTableB linked to inRecID from inTableA and only to it.");
    c.method<engine<&I_Link::FindLinked>>("findLinked", "self, recID, tableA, tableB, direction")
        .defaults(downwards)
        .doc("Returns the records from inTableB linked to inRecID from inTableA.");
    c.method<&Impl::findLinkedAsBitSet>("findLinkedAsBitSet", "self, setA, tableA, tableB, direction")
        .defaults(downwards)
        .doc("Returns a BitSet of records from table inTableB linked to ANY record in inSetA from inTableA.");
    c.method<engine<&I_Link::FlushLink>>("flushLink", "self, flushTables")
        .defaults(true)
        .doc("Flushes files of Link from Cache to Device if needed.");
    c.method<engine<&I_Link::IsBetween>>("isBetween", "self, tableA, tableB")
        .doc("Returns TRUE if links both specified Tables.");
    c.method<engine<&I_Link::IsDeletionAllowedFor>>("isDeletionAllowedFor", "self, table, recID, direction")
        .defaults(downwards)
        .doc("Returns false if at link doesn't allow deletion of record for this inTable.");
    c.method<&Impl::withKeys<bool, &I_Link::IsLinked>>("isLinked", "self, keyA, keyB")
        .doc("Returns TRUE if records are linked.");
    c.method<engine<&I_Link::IsUpdateAllowedFor>>("isUpdateAllowedFor", "self, table, recID, direction")
        .defaults(downwards)
        .doc("Checks the possibility to link the current record from ptr table to key table.");
    c.method<engine<&I_Link::KeyValue>>("keyValue", "self, name").doc(kEmptyIfMissingDoc);
    c.method<&Impl::withKeys<void, &I_Link::LinkRecords>>("linkRecords", "self, keyA, keyB")
        .doc("Adds to the link a new record with the given set of keys.");
    c.method<engine<&I_Link::Repair>>("repair").doc("Repairs the link.");
    c.method<engine<&I_Link::Table>>("table", "self, index").doc("Returns a table of Link by index.");
    c.method<&Impl::withKeys<void, &I_Link::UnlinkRecords>>("unlinkRecords", "self, keyA, keyB")
        .doc("Removes from the link a record, which contains the given set of keys.");
    c.method<&Impl::unlinkRecords>("unlinkRecords", "self, recID, tableA, direction")
        .defaults(downwards)
        .doc("Version of method for recursive link on a single table.");
    c.method<engine<&I_Link::UpdateLinkedRecords>>("updateLinkedRecords", "self, key, table, noCheck, direction")
        .defaults(false, downwards)
        .doc("Updates the linked records.");
}

void define_properties(internal::class_builder& c) {
    c.property<engine<&I_Link::get_Name>, engine<&I_Link::put_Name>>("name").overrides<I_HasName>();
    c.property<engine<&I_Link::get_BranchCount>>("branchCount").doc("Number of branches for this link.");
    c.property<engine<&I_Link::get_Count>>("count").doc("Count of all associations (linked pairs).");
    c.property<engine<&I_Link::get_Database>>("database").doc("Database to which belongs this Link object.");
    c.property<engine<&I_Link::get_Id>>("id").doc("ID of link. Tmp link has negative ID.");
    c.property<engine<&I_Link::get_IsStatic>>("isStatic").doc("TRUE if this link is static.");
    c.property<engine<&I_Link::get_IsSystem>>("isSystem").doc("TRUE if this is system Link.");
    c.property<engine<&I_Link::get_IsTemporary>>("isTemporary").doc("TRUE if this link is temporary.");
    c.property<engine<&I_Link::get_KeyValueCount>>("keyValueCount").doc(kOwnStoreCountDoc);
    c.property<engine<&I_Link::get_Kind>>("kind").doc("Link type");
    c.property<engine<&I_Link::get_OnDelete>, engine<&I_Link::put_OnDelete>>("onDelete")
        .doc("Rule for records that are linked to a deleted one.");
    c.property<engine<&I_Link::get_OnUpdate>, engine<&I_Link::put_OnUpdate>>("onUpdate")
        .doc("Rule for records that are linked to one whose key changes.");
    c.property<engine<&I_Link::get_Owner>, engine<&I_Link::put_Owner>>("owner").doc("Owner of the link.");
}

void define_class(internal::class_builder& c) {
    c.abstract().parent_module(kModule).extends<I_HasName, I_RuntimeOnly>().fields(Link::$_link);
    c.abstract_method(Any::$__init__).doc("A database gives its links, as in db.link(\"authors\").");
    define_methods(c);
    define_properties(c);
}

internal::class_registration const registrations[] = {
    internal::class_registration(LINK_KIND::definition), internal::class_registration(ON_DELETION::definition),
    internal::class_registration(ON_UPDATE::definition), internal::class_registration(RECURSION_DIRECTION::definition),
    internal::class_registration(Link::definition)};

}  // namespace

constinit internal::native_class Link::definition{kCast, {.name = "Link", .define = define_class}};

}  // namespace quor::kestrimor
