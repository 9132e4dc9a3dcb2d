#pragma once

#include <span>
#include <vector>

#include "QMX/publ/Base/Implements.h"
#include "QMX/publ/Util_classes/Strings/String.h"

namespace qmx {

/// Carries the bytes of a key from the host to the engine. It never changes, and wipes its copy of
/// the bytes at its death.
class EncryptionKey : public Implements<> {
public:
    /// With a length of 0 the pointer is not read.
    EncryptionKey(unsigned char const* bytes, unsigned length) : mBytes(bytes, bytes + length) {}
    EncryptionKey(EncryptionKey const&) = default;
    EncryptionKey& operator=(EncryptionKey const&) = delete;
    ~EncryptionKey() override;

    std::span<unsigned char const> get_Bytes() const { return mBytes; }

    /// One unit for each byte, holding its value.
    String ToString() const;

private:
    std::vector<unsigned char> mBytes;
};

/// A new key with the count 0, for the caller's holder to take.
[[nodiscard]] EncryptionKey* MakeNewEncryptionKey(unsigned char const* bytes, unsigned length);

}  // namespace qmx
