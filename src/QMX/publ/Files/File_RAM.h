#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <memory>
#include <vector>

#include "QMX/publ/Files/File.h"

namespace qmx {

/// A file of less than 4 GiB, held in memory in pages that never move. It exists while it has a page.
///
/// It knows its size only in pages: a read may go on to the end of the last one, and `Open` finds whole pages.
class File_RAM : public File {
public:
    static constexpr uint32_t kPageSize = 4096;

    /// The bytes in the pages of all files in memory.
    static std::atomic<uint32_t> sTotalSize;

    bool get_Exists() const override;
    bool ExistsOnDisk() const { return !mPages.empty(); }
    bool get_IsOpen() const override;
    bool get_IsOpenExternally() const override { return false; }
    bool get_IsReadOnly() const override { return false; }

    /// Always throws `xFeatureError`.
    void put_IsReadOnly(bool isReadOnly) override;

    void Flush() override {}

    /// Both throw `xOSFileError` with `EFBIG`, having changed nothing, when the file would reach 4 GiB.
    void put_Length(uint64_t length, bool physically = true) override;
    uint32_t Write(char const* buffer, uint64_t position, uint32_t count) override;

    /// The start of the page that holds `position`; null when there is no such page.
    char* GetPageDataFromPos(uint32_t position) const;

protected:
    void DoClose() override { mIsOpen = false; }
    void DoCreate() override;
    void DoOpen() override { mIsOpen = true; }
    void DoPutLength(uint64_t length) override;
    uint64_t DoGetLengthOfClosed() const override { return 0; }
    uint64_t DoGetLengthOfOpened() const override { return uint64_t{kPageSize} * mPages.size(); }
    void DoThrowOut() override { mPages.clear(); }
    uint32_t DoRead(char* buffer, uint64_t position, uint32_t count) const override;
    uint32_t DoWrite(char const* buffer, uint64_t position, uint32_t count) override;

private:
    struct Page {
        Page() { sTotalSize += kPageSize; }
        Page(Page const&) = delete;
        ~Page() { sTotalSize -= kPageSize; }

        std::array<char, kPageSize> bytes{};
    };

    void RequireRoom(uint64_t position, uint32_t count) const;
    void GrowTo(size_t pageCount);

    /// Calls `visit` with each piece of a page that the range covers.
    template <class Visitor>
    void ForEachPiece(uint64_t position, uint32_t count, Visitor visit) const;

    std::vector<std::unique_ptr<Page>> mPages;
    bool mIsOpen = false;
};

}  // namespace qmx
