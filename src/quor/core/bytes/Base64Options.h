#pragma once

#include "quor/builtins/enums/enumeration.h"
#include "quor/core/bytes/ByteArray.h"

namespace quor {
namespace internal {

inline constexpr enum_declaration kBase64Options{.name = "Base64Options",
                                                 .kind = enum_kind::flags,
                                                 .constants = "STANDARD = 0, URL_SAFE = 1, OMIT_PADDING = 2",
                                                 .doc = "Options for base64 encoding."};

}  // namespace internal

/// The alphabet and padding of `ByteArray::toBase64`. The values combine as bits.
class ByteArray::Base64Options : public internal::enumeration<Base64Options, internal::kBase64Options> {
public:
    enum Value : uint32_t { STANDARD = 0, URL_SAFE = 1, OMIT_PADDING = 2 };

    using enumeration::enumeration;
    Base64Options() : enumeration(STANDARD) {}
};

}  // namespace quor
