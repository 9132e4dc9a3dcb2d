#pragma once

#include "QMX/publ/Base/I_Unknown.h"
#include "QMX/publ/Base/UChar.h"
#include "qmx_engine_interfaces/engine_enumerations.h"
#include "qmx_engine_interfaces/forward.h"

namespace qmx {

struct DTFormat;

/// A database of the engine. The same object answers `ksql::I_SqlDatabase`.
///
/// What holds here holds for every engine interface: a failure is an exception of the `xException` family, a lookup
/// that finds nothing gives null, and serialising concurrent calls is the engine's business. A text or array returned
/// by reference belongs to the object, which never changes it in place while others may read it.
class I_Database : public I_Unknown {
public:
    // Counts

    virtual unsigned int indexCount() const = 0;
    virtual unsigned int keyValueCount() const = 0;
    virtual unsigned int linkCount() const = 0;
    virtual unsigned int tableCount() const = 0;
    virtual unsigned int typeCount() const = 0;
    /// The bytes that the database takes on its device.
    virtual unsigned long long size() const = 0;
    virtual unsigned int lastInsertedRecID() const = 0;

    // Text forms of keys, dates and times

    virtual UChar keyDelimiter() const = 0;
    virtual void setKeyDelimiter(UChar delimiter) = 0;
    virtual EDateFormat dateFormat() const = 0;
    virtual void setDateFormat(EDateFormat format) = 0;
    virtual UChar dateSep() const = 0;
    virtual void setDateSep(UChar separator) = 0;
    virtual UChar timeSep() const = 0;
    virtual void setTimeSep(UChar separator) = 0;
    /// The two-digit year that divides `century1` from `century2`.
    virtual unsigned short centuryBound() const = 0;
    virtual void setCenturyBound(unsigned short bound) = 0;
    virtual unsigned int century1() const = 0;
    virtual void setCentury1(unsigned int century) = 0;
    virtual unsigned int century2() const = 0;
    virtual void setCentury2(unsigned int century) = 0;
    /// The date and time settings as one record. Values follow it while `DatabaseManager` lists the database.
    virtual DTFormat const* dtFormat() const = 0;

    // State and settings

    virtual String const& name() const = 0;
    /// A number that the application keeps with the database.
    virtual unsigned short schemaVersion() const = 0;
    virtual void setSchemaVersion(unsigned short version) = 0;
    /// Whether the database has files on its device.
    virtual bool isExists() const = 0;
    virtual bool isOpen() const = 0;
    virtual bool isReadOnly() const = 0;
    virtual void setIsReadOnly(bool readOnly) = 0;
    /// Whether the database lies on a server.
    virtual bool isRemote() const = 0;
    /// A copy: hold it while you use its path. Changing it moves nothing.
    virtual smart_ptr<I_Location> location() const = 0;
    virtual void setLocation(smart_ptr<I_Location> location) = 0;
    virtual DbMode mode() const = 0;
    virtual void setMode(DbMode mode) = 0;
    /// The folder of the rollback journal.
    virtual smart_ptr<I_Location> rbJournalFolder() const = 0;
    virtual void setRbJournalFolder(smart_ptr<I_Location> folder) = 0;
    virtual unsigned int segmentSize() const = 0;
    virtual void setSegmentSize(unsigned int bytes) = 0;
    /// Whether changes go to the rollback journal.
    virtual bool journaled() const = 0;
    virtual void setJournaled(bool journaled) = 0;
    /// Whether the engine collects statistics of this database.
    virtual bool isMonitored() const = 0;
    virtual void setIsMonitored(bool monitored) = 0;

    // Files

    /// Whether the closed database will be rolled back when it is next opened.
    virtual bool checkRollback() = 0;
    virtual void create() = 0;
    virtual void open() = 0;
    virtual void close() = 0;
    virtual void flush() = 0;
    /// Removes the database's files.
    virtual void throwOut() = 0;
    /// Copies the schema, and the records on request, into another database.
    virtual void cloneDB(smart_ptr<I_Database> target, bool loadRecords) = 0;
    /// The same, into a new database at `location`.
    virtual void cloneDB(smart_ptr<I_Location> location, bool loadRecords) = 0;

    // Schema. The arrays are the database's own: never null, lent until the schema changes.

    virtual ArrayOfIndexStyles const* indexStyles() = 0;
    virtual smart_ptr<I_KeyValue> keyValue(String const& name) = 0;
    virtual ArrayOfKeyValues const* keyValues() = 0;
    virtual smart_ptr<I_Link> link(String const& name) = 0;
    virtual ArrayOfLinks const* links() = 0;
    virtual smart_ptr<I_Table> table(String const& name) = 0;
    virtual ArrayOfTables const* tables() = 0;
    virtual smart_ptr<I_Type> type(String const& name) = 0;
    virtual ArrayOfTypes const* types() = 0;

    /// `options` is a combination of `KeyValueAttributes`.
    virtual smart_ptr<I_KeyValue> createKeyValue(String const& name, unsigned long long options) = 0;
    /// A store whose keys have one member for each type identifier of `keyStructure`.
    virtual smart_ptr<I_KeyValue> createKeyValue(String const& name,
                                                 smart_ptr<ArrayOfSimples<unsigned int>> keyStructure,
                                                 unsigned long long options) = 0;
    /// The same, with the members' types given as text.
    virtual smart_ptr<I_KeyValue> createKeyValue(String const& name, String const& keyStructure,
                                                 unsigned long long options) = 0;
    virtual void dropKeyValue(smart_ptr<I_KeyValue> store) = 0;
    virtual void dropLink(smart_ptr<I_Link> link) = 0;
    virtual smart_ptr<I_Table> createTable(String const& name, ETableKind kind, EStorageType storage,
                                           unsigned int structure) = 0;
    virtual void dropTable(smart_ptr<I_Table> table) = 0;
    /// A type of category `vcEnumeratedType` also answers `I_Type_Enumerated`.
    virtual smart_ptr<I_Type> createType(String const& name, TYPE_CATEGORY category) = 0;
    virtual void dropType(smart_ptr<I_Type> type) = 0;

    // Maintenance

    virtual void compact() = 0;
    virtual void defragment() = 0;
    /// Checks the database and writes what it finds to `report`. True when nothing is wrong.
    virtual bool diagnose(smart_ptr<I_OStream> report, EVerboseLevel level) = 0;
    virtual void reindex() = 0;
    virtual void repair() = 0;
    /// Writes the database as text. `type` is an `EDumpType`; `encoding` names the file's encoding.
    virtual void dump(smart_ptr<I_Location> location, unsigned char type, EDumpData data, bool format, OS_Type osType,
                      char const* encoding) = 0;
    /// Makes a new database at `newDbLocation` from a dump.
    virtual void loadDump(smart_ptr<I_Location> dumpLocation, smart_ptr<I_Location> newDbLocation, unsigned char type,
                          char const* encoding) = 0;
};

}  // namespace qmx
