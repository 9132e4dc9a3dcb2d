#include "QMX/publ/Files/File_RAM.h"

#include <algorithm>
#include <cerrno>
#include <limits>
#include <span>

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Threads/GlobalLocks.h"

namespace qmx {
namespace {

size_t PagesFor(uint64_t bytes) { return (bytes + File_RAM::kPageSize - 1) / File_RAM::kPageSize; }

}  // namespace

std::atomic<uint32_t> File_RAM::sTotalSize{0};

template <class Visitor>
void File_RAM::ForEachPiece(uint64_t position, uint32_t count, Visitor visit) const {
    while (count != 0) {
        uint64_t const page = position / kPageSize;
        if (page >= mPages.size()) throw xOSFileError(kErrReadPastPages);
        uint32_t const offset = position % kPageSize;
        uint32_t const size = std::min(kPageSize - offset, count);
        visit(std::span(mPages[page]->bytes).subspan(offset, size));
        position += size;
        count -= size;
    }
}

bool File_RAM::get_Exists() const {
    StEngineLock const lock;
    return ExistsOnDisk();
}

bool File_RAM::get_IsOpen() const {
    StEngineLock const lock;
    return mIsOpen;
}

void File_RAM::put_IsReadOnly(bool) { throw xFeatureError(kErrFeatureNotSupported, "Read-only access for RAM file"); }

void File_RAM::put_Length(uint64_t length, bool physically) {
    RequireRoom(length, 0);
    File::put_Length(length, physically);
}

uint32_t File_RAM::Write(char const* buffer, uint64_t position, uint32_t count) {
    RequireRoom(position, count);
    return File::Write(buffer, position, count);
}

char* File_RAM::GetPageDataFromPos(uint32_t position) const {
    size_t const page = position / kPageSize;
    return page < mPages.size() ? mPages[page]->bytes.data() : nullptr;
}

void File_RAM::DoCreate() {
    GrowTo(1);
    mIsOpen = true;
}

void File_RAM::DoPutLength(uint64_t length) {
    if (length == get_Length()) return;
    size_t const pageCount = PagesFor(length);
    GrowTo(pageCount);
    mPages.resize(pageCount);
    // What was cut off must not come back when the file grows again.
    if (size_t const used = length % kPageSize) std::ranges::fill(std::span(mPages.back()->bytes).subspan(used), '\0');
}

uint32_t File_RAM::DoRead(char* buffer, uint64_t position, uint32_t count) const {
    ForEachPiece(position, count, [&](std::span<char> piece) { buffer = std::ranges::copy(piece, buffer).out; });
    return count;
}

uint32_t File_RAM::DoWrite(char const* buffer, uint64_t position, uint32_t count) {
    GrowTo(PagesFor(position + count));
    ForEachPiece(position, count, [&](std::span<char> piece) {
        std::copy_n(buffer, piece.size(), piece.data());
        buffer += piece.size();
    });
    return count;
}

void File_RAM::RequireRoom(uint64_t position, uint32_t count) const {
    if (position > std::numeric_limits<uint32_t>::max() - count) ThrowWithPath(EFBIG);
}

void File_RAM::GrowTo(size_t pageCount) {
    while (mPages.size() < pageCount) mPages.push_back(std::make_unique<Page>());
}

}  // namespace qmx
