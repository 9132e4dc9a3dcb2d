#pragma once

#include "kestrimor_bindings/frame/handles.h"
#include "qmx_engine_interfaces/engine_enumerations.h"
#include "quor/builtins/enums/Enum.h"

namespace quor {

template <>
inline constexpr internal::enum_declaration kExposedEnum<qmx::EDateFormat>{
    .name = "DATE_FORMAT",
    .constants = "MDY, DMY, YMD, MYD, DYM, YDM",
    .doc = "Type that specify format DateTime for database.",
    .module = kestrimor::kModule};

template <>
inline constexpr internal::enum_declaration kExposedEnum<qmx::DbMode>{
    .name = "DB_MODE",
    .constants =
        "DscDatBlbInd = 1, Dsc_DatBlbInd, Dsc_DatBlb_Ind, Dsc_Dat_Blb_Ind, DscDatBlb_Ind, DscDat_Blb_Ind, "
        "DscDatInd_Blb, Dsc_DatInd_Blb",
    .doc = "How the description, data, BLOBs and indexes of a database are spread over files.",
    .module = kestrimor::kModule};

template <>
inline constexpr internal::enum_declaration kExposedEnum<qmx::EDumpData>{
    .name = "DUMP_DATA",
    .constants = "StructureOnly = 1, StructureAndRecords, RecordsOnly",
    .doc = "Specify if we need dump structure only, structure and records or records only.",
    .module = kestrimor::kModule};

template <>
inline constexpr internal::enum_declaration kExposedEnum<qmx::EDumpType>{
    .name = "DUMP_TYPE", .constants = "SQL = 1, XML", .doc = "XML or SQL.", .module = kestrimor::kModule};

template <>
inline constexpr internal::enum_declaration kExposedEnum<qmx::OS_Type>{
    .name = "OS_TYPE",
    .constants = "Default, Mac, Windows, Unix",
    .doc = "The operating system for which a dump is written.",
    .module = kestrimor::kModule};

template <>
inline constexpr internal::enum_declaration kExposedEnum<qmx::EStorageType>{
    .name = "STORAGE_TYPE",
    .constants = "Default, Disk, RAM",
    .doc = "Storage types to create database and tables.",
    .module = kestrimor::kModule};

template <>
inline constexpr internal::enum_declaration kExposedEnum<qmx::TYPE_CATEGORY>{
    .name = "TYPE_CATEGORY",
    .constants =
        "Unknown, Integer, UInteger, Real, String, Date, Time, DateTime, Binary, Scalar, Composite, Enumerated, Money, "
        "Collection",
    .doc = "The category of a custom type.",
    .module = kestrimor::kModule};

template <>
inline constexpr internal::enum_declaration kExposedEnum<qmx::EVerboseLevel>{
    .name = "VERBOSE_LEVEL",
    .constants = "None, Low, Normal, High, VeryHigh",
    .doc = "Constants to be used with LogFiles and diagnose.",
    .module = kestrimor::kModule};

namespace kestrimor {

using DATE_FORMAT = Enum<qmx::EDateFormat>;
using DB_MODE = Enum<qmx::DbMode>;
using DUMP_DATA = Enum<qmx::EDumpData>;
using DUMP_TYPE = Enum<qmx::EDumpType>;
using OS_TYPE = Enum<qmx::OS_Type>;
using TYPE_CATEGORY = Enum<qmx::TYPE_CATEGORY>;
using VERBOSE_LEVEL = Enum<qmx::EVerboseLevel>;

struct STORAGE_TYPE : Enum<qmx::EStorageType> {
    using Enum::Enum;

    static constexpr Value Default = qmx::kStorage_Default;
    static constexpr Value Disk = qmx::kStorage_Disk;
    static constexpr Value RAM = qmx::kStorage_RAM;
};

}  // namespace kestrimor
}  // namespace quor
