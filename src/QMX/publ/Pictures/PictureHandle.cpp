/*
 * Keeps the byte count next to the data pointer in a small record and hands out the address of its
 * first member, so the size can be read back from the handle alone.
 */
#include "QMX/publ/Pictures/PictureHandle.h"

#include <memory>
#include <type_traits>

namespace qmx {
namespace {

/// A handle is the address of the first member.
struct HandleRecord {
    Picture* bytes;
    size_t size;
};
// `RecordOf` casts a member's address back to the record, which the language allows only for
// standard layout.
static_assert(std::is_standard_layout_v<HandleRecord>);

HandleRecord* RecordOf(Picture** handle) { return reinterpret_cast<HandleRecord*>(handle); }

}  // namespace

Picture** NewHandle(size_t size) {
    auto record = std::make_unique<HandleRecord>(HandleRecord{nullptr, size});
    // The record is still owned here, so it is freed if this allocation throws.
    record->bytes = reinterpret_cast<Picture*>(std::make_unique<std::byte[]>(size).release());
    return &record.release()->bytes;
}

size_t GetHandleSize(Picture** handle) { return handle ? RecordOf(handle)->size : 0; }

void DisposeHandle(Picture** handle) {
    if (!handle) return;
    std::unique_ptr<HandleRecord> const record(RecordOf(handle));
    std::unique_ptr<std::byte[]> const bytes(reinterpret_cast<std::byte*>(record->bytes));
}

}  // namespace qmx
