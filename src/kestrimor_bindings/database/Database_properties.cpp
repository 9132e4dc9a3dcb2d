#include "kestrimor_bindings/database/Database_class.h"
#include "kestrimor_bindings/database/Location.h"
#include "kestrimor_bindings/database/Type.h"
#include "kestrimor_bindings/frame/sequences.h"
#include "kestrimor_bindings/schema/KeyValue.h"
#include "kestrimor_bindings/schema/Link.h"
#include "kestrimor_bindings/schema/Table.h"

namespace quor::kestrimor::database_class {
namespace {

using internal::class_builder;
using qmx::I_Database;

template <auto Array>
auto listed(Database const& self) {
    auto const database = self.pointer();
    return to_list((database.get()->*Array)());
}

/// A text of one code unit, even when that is 0.
template <auto Getter>
String character(Database const& self) {
    char16_t const unit = (self.pointer().get()->*Getter)();
    return String::fromUtf16(&unit, 1);
}

template <auto Setter>
void set_character(Database const& self, String const& text) {
    (self.pointer().get()->*Setter)(text.at(0));
}

template <auto Getter>
internal::property_builder& read_only(class_builder& c, char const* name) {
    return c.property<engine<Getter>>(name);
}

template <auto Getter, auto Setter>
internal::property_builder& setting(class_builder& c, char const* name) {
    return c.property<engine<Getter>, engine<Setter>>(name);
}

template <auto Getter, auto Setter>
internal::property_builder& local_setting(class_builder& c, char const* name) {
    return c.property<engine<Getter>, local_only_decorator<Setter>>(name);
}

template <auto Getter, auto Setter>
internal::property_builder& character_setting(class_builder& c, char const* name) {
    return c.property<&character<Getter>, &set_character<Setter>>(name);
}

}  // namespace

void define_properties(class_builder& c) {
    constexpr auto& kCenturyDoc = "Used to auto adjust century: YY -> YYYYYY";

    read_only<&I_Database::name>(c, "name").overrides<I_HasName>();
    setting<&I_Database::century1, &I_Database::setCentury1>(c, "century1").doc(kCenturyDoc);
    setting<&I_Database::century2, &I_Database::setCentury2>(c, "century2").doc(kCenturyDoc);
    setting<&I_Database::centuryBound, &I_Database::setCenturyBound>(c, "centuryBound")
        .doc("This parameter allows to Kestrimor db engine covert string with year in format YY to YYYY format.");
    c.property<sql<&qmx::ksql::I_SqlDatabase::cursorCount>>("cursorCount").doc("Count of cursors for this db.");
    with_example(setting<&I_Database::dateFormat, &I_Database::setDateFormat>(c, "dateFormat")
                     .doc("DateTime format for database."));
    with_example(character_setting<&I_Database::dateSep, &I_Database::setDateSep>(c, "dateSep")
                     .doc("Date separator, on default '/'."));
    read_only<&I_Database::indexCount>(c, "indexCount").doc("Count of indexes in the database.");
    with_example(
        read_only<&I_Database::isExists>(c, "isExists").doc("TRUE if this Storage already have files on device."));
    with_example(setting<&I_Database::isMonitored, &I_Database::setIsMonitored>(c, "isMonitored")
                     .doc("True if db is monitored (collect additional statistic)."));
    with_example(read_only<&I_Database::isOpen>(c, "isOpen").doc("TRUE if storage is opened now."));
    with_example(setting<&I_Database::isReadOnly, &I_Database::setIsReadOnly>(c, "isReadOnly")
                     .protects()
                     .doc("TRUE if Storage is located on locked volume, or its files marked as read-only."));
    with_example(read_only<&I_Database::isRemote>(c, "isRemote").doc("TRUE if DB is located on server."));
    setting<&I_Database::journaled, &I_Database::setJournaled>(c, "journaled")
        .protects()
        .doc("True if db is journaled (db changes go to the rollback log).");
    character_setting<&I_Database::keyDelimiter, &I_Database::setKeyDelimiter>(c, "keyDelimiter")
        .doc("Separator for engines that split a text into the parts of a key.");
    read_only<&I_Database::keyValueCount>(c, "keyValueCount").doc("Count of key-values in the databases.");
    c.property<&listed<&I_Database::keyValues>>("keyValues").doc(kListDoc);
    with_example(read_only<&I_Database::lastInsertedRecID>(c, "lastInsertedRecID").doc("Last inserted RecID."));
    read_only<&I_Database::linkCount>(c, "linkCount").doc("Count of links in the database.");
    c.property<&listed<&I_Database::links>>("links").doc(kListDoc);
    local_setting<&I_Database::location, &I_Database::setLocation>(c, "location").doc("Location of this db storage.");
    local_setting<&I_Database::mode, &I_Database::setMode>(c, "mode").doc("Mode for this db");
    local_setting<&I_Database::rbJournalFolder, &I_Database::setRbJournalFolder>(c, "rbJournalFolder")
        .doc("RollBack journal location for this database.");
    with_example(setting<&I_Database::schemaVersion, &I_Database::setSchemaVersion>(c, "schemaVersion")
                     .doc("Schema version of database."));
    with_example(setting<&I_Database::segmentSize, &I_Database::setSegmentSize>(c, "segmentSize")
                     .doc("Segment size of Volume(s) for this db in bytes."));
    read_only<&I_Database::size>(c, "size").doc("Size of Database in bytes.");
    read_only<&I_Database::tableCount>(c, "tableCount").doc("Count of tables in the database.");
    c.property<&listed<&I_Database::tables>>("tables").doc(kListDoc);
    with_example(character_setting<&I_Database::timeSep, &I_Database::setTimeSep>(c, "timeSep")
                     .doc("Time separator, on default ':'."));
    read_only<&I_Database::typeCount>(c, "typeCount").doc("Count of types in the database.");
    c.property<&listed<&I_Database::types>>("types").doc(kListDoc);
}

}  // namespace quor::kestrimor::database_class
