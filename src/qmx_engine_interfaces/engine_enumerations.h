#pragma once

#include "QMX/publ/Values/Dates/Formats/DTFormat.h"

// The enumerations of the engine interfaces. Each has a fixed underlying type, so a number that an
// engine knows and this list does not is still a valid value.

namespace qmx {

/// Where a database or a table keeps its data.
enum EStorageType : int { kStorage_Default, kStorage_Disk, kStorage_RAM };

/// How a database's description, data, BLOBs and indexes are spread over files; "_" starts a new file.
enum DbMode : int {
    kDscDatBlbInd = 1,
    kDsc_DatBlbInd,
    kDsc_DatBlb_Ind,
    kDsc_Dat_Blb_Ind,
    kDscDatBlb_Ind,
    kDscDat_Blb_Ind,
    kDscDatInd_Blb,
    kDsc_DatInd_Blb,
};

/// How much detail a log or a diagnosis gives.
enum EVerboseLevel : int { kVerbose_None, kVerbose_Low, kVerbose_Normal, kVerbose_High, kVerbose_VeryHigh };

/// The format of a dump. Dump operations take it as a plain 8-bit number.
enum EDumpType : unsigned char { kDump_SQL = 1, kDump_XML };

/// What a dump holds.
enum EDumpData : int { kStructureOnly = 1, kStructureAndRecords, kRecordsOnly };

/// The system whose line ends a dump uses.
enum OS_Type : int { kOsDefault, kOsMac, kOsWindows, kOsUnix };

enum ETableKind : int { kTblPermanent, kTblTemporary, kTblSystem, kTblResultTable };

/// The usual table structure: every field is stored on its own.
inline constexpr unsigned int kTable_Separate = 1;

/// The bit of a field's attribute word that lets the field hold NULL.
inline constexpr unsigned short kField_Nullable = 1;

/// The operation that is going to store a changed field value.
enum EValueAccess : int { kAccess_Undefined, kAccess_ForAdd, kAccess_ForUpdate };

/// The category of a database type. Not `VALUE_CATEGORY`, whose numbers differ from 9 on.
enum TYPE_CATEGORY : int {
    vcUnknownType,
    vcIntegerType,
    vcUIntegerType,
    vcRealType,
    vcStringType,
    vcDateType,
    vcTimeType,
    vcDateTimeType,
    vcBinaryType,
    vcScalarType,
    vcCompositeType,
    vcEnumeratedType,
    vcMoneyType,
    vcCollectionType,
};

enum ELinkKind : int {
    kLink_ObjectPtr,
    kLink_ObjectsPtr,
    kLink_BinaryRelation,
    kLink_RdbRelation,
    kLink_PredicateRelation,
    kLink_BinaryWithOrderRelation,
};

/// What happens to the records that refer to a record when that record is deleted.
enum EOnDeletion : int { kOnDelete_SetNull = 1, kOnDelete_Cascade, kOnDelete_Restrict, kOnDelete_Default };

/// What happens to the records that refer to a key when that key changes.
enum EOnUpdate : int { kOnUpdate_SetNull = 1, kOnUpdate_Cascade, kOnUpdate_Restrict, kOnUpdate_Default };

/// How a binary link is stored. The numbers are the engine's; this library only hands them on.
enum ELinkStorageKind : int {};

/// A kind of index. The numbers are the engine's; this library only hands them on.
enum EIndexType : int {};

/// Which way a search goes over a link that joins a table to itself.
enum ERecursionDirection : int { kFromParentToChild, kFromChildToParent };

enum EKeyValueKind : int {
    kKeyValue_Unknown,
    kKeyValue_Default,
    kKeyValue_WithKey,
    kKeyValue_ForTables,
    kKeyValue_ForTable,
    kKeyValue_ForLink,
};

/// The option bits with which a key-value store is created.
enum KeyValueAttributes : unsigned int {
    fKeyValue_None = 0,
    fKeyValue_Compressed = 2,
    fKeyValue_Temporary = 4,
    fKeyValue_RAM = 8,
};

/// The protocol that a client of a server speaks.
enum EKClientHandlerKind : int {
    kClientHandler_Unknown,
    kClientHandler_Kestrimor,
    kClientHandler_Fake,
    kClientHandler_REST,
    kClientHandler_Sqlite,
    kClientHandler_DuckDB,
};

/// The kinds of file that a server offers.
enum EkObjectKind : int { kObject_KMB, kObject_KPF, kObject_SQLITE, kObject_DUCKDB };

/// The language of a stored procedure.
enum SP_Language : int { kLanguage_SQL, kLanguage_Python, kLanguage_JS, kLanguage_Extension, kLanguage_Builtin };

/// The value of a collation attribute.
enum UColAttributeValue : int {
    kCollation_Default = -1,
    kCollation_Primary = 0,
    kCollation_Secondary = 1,
    kCollation_Tertiary = 2,
    kCollation_Quaternary = 3,
    kCollation_Identical = 15,
    kCollation_Off = 16,
    kCollation_On = 17,
    kCollation_Shifted = 20,
    kCollation_NonIgnorable = 21,
    kCollation_LowerFirst = 24,
    kCollation_UpperFirst = 25,
};

namespace ksql {

/// The side that holds a cursor's records.
enum ECursorLocation : int { kClientSide = 1, kServerSide, kServerSideBulk };

/// The locks that a cursor takes on its records.
enum ELockType : int { kNoLocks = 1, kReadOnly, kReadWrite };

/// The moves that a cursor must allow.
enum ECursorDirection : int { kForwardOnly = 1, kRandom };

}  // namespace ksql
}  // namespace qmx
