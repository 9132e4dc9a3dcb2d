#include "QMX/publ/Files/File.h"

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Threads/GlobalLocks.h"

namespace qmx {
namespace {

constexpr unsigned short kAspectSlots = 3;

}  // namespace

File::File() : Implements(kAspectSlots) {}

bool File::get_Exists() const {
    StEngineLock const lock;
    return mLocation && mLocation->get_Exists();
}

void File::put_IsReadOnly(bool isReadOnly) {
    StEngineLock const lock;
    mFlags = isReadOnly ? mFlags | kReadOnlySwitch : mFlags & ~kReadOnlySwitch;
}

uint64_t File::get_Size() const {
    StEngineLock const lock;
    return mLength.value_or(0);
}

void File::Create() {
    StEngineLock const lock;
    RequireClosed();
    if (get_Exists()) {
        if (get_IsOpenExternally()) ThrowWithPath(kErrFileLocked);
        ThrowOut();
    }
    ForgetState();
    DoCreate();
}

void File::Open() {
    StEngineLock const lock;
    RequireClosed();
    DoOpen();
    try {
        mLength = DoGetLengthOfOpened();
    } catch (...) {
        DoClose();
        throw;
    }
}

void File::Close() {
    StEngineLock const lock;
    if (get_IsOpen()) DoClose();
}

void File::ThrowOut() {
    StEngineLock const lock;
    if (!get_Exists()) return;
    RequireWritable();
    RequireClosed();
    DoThrowOut();
    ForgetState();
}

void File::put_Length(uint64_t length, bool physically) {
    if (physically) {
        RequireWritable();
        DoPutLength(length);
    }
    mLength = length;
}

void File::EnsureLength(uint64_t length, bool physically) {
    if (!mLength || *mLength < length) put_Length(length, physically);
}

uint32_t File::Read(char* buffer, uint64_t position, uint32_t count) const { return DoRead(buffer, position, count); }

uint32_t File::Write(char const* buffer, uint64_t position, uint32_t count) {
    RequireWritable();
    if (position > mLength.value_or(0)) put_Length(position, true);
    uint32_t const written = DoWrite(buffer, position, count);
    if (!mLength || *mLength < position + count) mLength = position + written;
    return written;
}

String File::get_Name() const { return mLocation ? mLocation->get_FileName() : String::sEmpty(); }

String File::get_Path() const { return mLocation ? mLocation->get_Path() : String::sEmpty(); }

void File::ThrowFileException(uint32_t code, UChar const* parameter) { throw xOSFileError(code, parameter); }

void File::ThrowWithPath(uint32_t code) const {
    ThrowFileException(code, mLocation ? mLocation->get_Path().c_str() : nullptr);
}

void File::RequireClosed() const {
    if (get_IsOpen()) ThrowWithPath(kErrFileIsOpen);
}

void File::RequireWritable() const {
    if (get_IsReadOnly()) ThrowWithPath(kErrFileReadOnly);
}

void File::ForgetState() {
    mFlags = 0;
    mLength.reset();
}

}  // namespace qmx
