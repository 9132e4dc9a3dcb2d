#pragma once

#include <cstdint>
#include <optional>

#include "QMX/publ/Base/AspectHost.h"
#include "QMX/publ/Base/Implements.h"
#include "QMX/publ/Files/I_Disk_Location.h"
#include "QMX/publ/Files/I_File.h"

namespace qmx {

/// What all files share: the checks around creating, opening and deleting, the length, the read-only state and the
/// location. A subclass does the physical work in the `Do` operations.
///
/// The operations of `I_Storage` take the engine lock; reads, writes and the length and location operations do not.
class File : public Implements<I_File, AspectHost_imp> {
public:
    File(File const&) = delete;
    File& operator=(File const&) = delete;

    bool get_Exists() const override;

    /// Also true after an `Open` that got no write access, and stays so after `Close`.
    bool get_IsReadOnly() const override { return mFlags != 0; }
    void put_IsReadOnly(bool isReadOnly) override;

    /// The length as last known; 0 when it is not.
    uint64_t get_Size() const override;

    /// Replaces an existing file, unless another holder has it open for writing.
    void Create() override;
    void Open() override;
    void Close() override;

    /// Does nothing when the file does not exist; throws when it is open or read-only.
    void ThrowOut() override;

    smart_ptr<I_Location> get_Location() const override { return mLocation; }
    void put_Location(smart_ptr<I_Location> location) override { mLocation = query<I_Disk_Location>(location); }

    uint64_t get_Length() const override { return mLength ? *mLength : DoGetLengthOfClosed(); }
    void put_Length(uint64_t length, bool physically = true) override;
    void EnsureLength(uint64_t length, bool physically = true) override;
    bool get_IsEmpty() const override { return get_Length() == 0; }

    uint32_t Read(char* buffer, uint64_t position, uint32_t count) const override;
    uint32_t Write(char const* buffer, uint64_t position, uint32_t count) override;

    /// Both are empty without a location.
    virtual String get_Name() const;
    virtual String get_Path() const;

protected:
    /// The reasons for which a file is read-only.
    enum Flags : uint16_t {
        kWriteAccessRefused = 1 << 0,  ///< By the system, when the file was opened.
        kReadOnlySwitch = 1 << 1,      ///< Set by the owner, or because another holder had the lock.
    };

    File();

    virtual void DoClose() = 0;
    virtual void DoCreate() = 0;
    virtual void DoOpen() = 0;
    virtual void DoPutLength(uint64_t length) = 0;
    virtual uint64_t DoGetLengthOfClosed() const = 0;
    virtual uint64_t DoGetLengthOfOpened() const = 0;
    virtual void DoThrowOut() = 0;
    virtual uint32_t DoRead(char* buffer, uint64_t position, uint32_t count) const = 0;
    virtual uint32_t DoWrite(char const* buffer, uint64_t position, uint32_t count) = 0;

    [[noreturn]] static void ThrowFileException(uint32_t code, UChar const* parameter);

    /// The parameter is the file's path, absent without a location.
    [[noreturn]] void ThrowWithPath(uint32_t code) const;

    uint16_t mFlags = 0;

private:
    void RequireClosed() const;
    void RequireWritable() const;
    void ForgetState();

    smart_ptr<I_Disk_Location> mLocation;
    std::optional<uint64_t> mLength;
};

}  // namespace qmx
