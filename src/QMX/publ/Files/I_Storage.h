#pragma once

#include <cstdint>

#include "QMX/publ/Base/I_Unknown.h"

namespace qmx {

/// Something that is created once, then opened and closed: a file, a link, a key-value store.
class I_Storage : public I_Unknown {
public:
    virtual bool get_Exists() const = 0;
    virtual bool get_IsOpen() const = 0;
    virtual bool get_IsReadOnly() const = 0;
    virtual void put_IsReadOnly(bool isReadOnly) = 0;

    /// In bytes.
    virtual uint64_t get_Size() const = 0;

    /// Makes the storage anew and leaves it open.
    virtual void Create() = 0;
    virtual void Open() = 0;
    virtual void Close() = 0;
    virtual void Flush() = 0;

    /// Deletes the storage.
    virtual void ThrowOut() = 0;
};

}  // namespace qmx
