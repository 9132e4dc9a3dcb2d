#pragma once

namespace qmx {

/// The codes that the foundation's exceptions carry. A failed system call of a file carries its
/// `errno` value instead.
enum ErrorCode : unsigned {
    kErrFeatureNotSupported = 0xA000,

    kErrSql = 0x50000,  ///< The first of 0x1000 codes whose message is their first parameter.
    kErrEnumDefinitionSyntax = 0x54501,

    kErrFileLocked = 0x59501,
    kErrFileNotFound = 0x59502,
    kErrFileIsOpen = 0x59504,
    kErrEndOfFile = 0x59506,
    kErrFileReadOnly = 0x59508,
    kErrFileNameTooLong = 0x59512,
    kErrReadPastPages = 0xFFFFFFD9,

    kErrStreamEnd = 0x60508,  ///< Only a stream's last error; never thrown.
    kErrStreamNotANumber = 0x6050A,
    kErrStreamShortWrite = 0x6050B,  ///< Only a stream's last error; never thrown.

    kErrDateSyntax = 0x62501,
    kErrDateRange = 0x62502,
    kErrTimeSyntax = 0x62503,
    kErrTimeRange = 0x62504,
    kErrDateTimeSyntax = 0x62505,
    kErrDateTimeRange = 0x62506,
    kErrUnknownEnumerator = 0x62509,
    kErrArrayIndex = 0x62510,
    kErrArrayBinaryForm = 0x62511,
    kErrNotJson = 0x62512,

    kErrPictureNotSupported = 0x65501,
    kErrPictureConversion = 0x65502,

    kErrCompression = 0x86000,
    kErrUnnamedEnumerator = 0x96510,

    kErrAspectUnknownSlot = 0x98501,
    kErrAspectSlotOccupied = 0x98502,

    kErrInternal = 0x99000,
    kErrNotImplemented = 0x99514,
};

}  // namespace qmx
