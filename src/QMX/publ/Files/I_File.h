#pragma once

#include <cstdint>

#include "QMX/publ/Base/smart_ptr.h"
#include "QMX/publ/Files/I_Location.h"
#include "QMX/publ/Files/I_Storage.h"

namespace qmx {

/// Bytes that are read and written at given positions. Failures throw `xOSFileError`.
///
/// Releasing the last reference neither closes the file nor gives up its lock: the owner calls `Close` first.
/// The owner also keeps reads, writes and changes of length on one file from running at the same time.
class I_File : public I_Storage {
public:
    static constexpr InterfaceID kID = kIID_File;

    virtual smart_ptr<I_Location> get_Location() const = 0;

    /// Anything but a disk location leaves the file without one.
    virtual void put_Location(smart_ptr<I_Location> location) = 0;

    virtual uint64_t get_Length() const = 0;

    /// Unless `physically` is set, only the length that this object reports changes.
    virtual void put_Length(uint64_t length, bool physically = true) = 0;

    virtual bool get_IsEmpty() const = 0;

    /// Whether this file is closed and another holder has it open for writing.
    virtual bool get_IsOpenExternally() const = 0;

    /// Reads exactly `count` bytes and returns `count`; throws when they are not all there.
    virtual uint32_t Read(char* buffer, uint64_t position, uint32_t count) const = 0;

    /// Writes `count` bytes, extending the file as far as needed, and returns `count`.
    virtual uint32_t Write(char const* buffer, uint64_t position, uint32_t count) = 0;

    /// As `put_Length`, but never shortens the file.
    virtual void EnsureLength(uint64_t length, bool physically = true) = 0;
};

}  // namespace qmx
