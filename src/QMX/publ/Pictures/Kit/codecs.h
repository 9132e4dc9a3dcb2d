#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "QMX/publ/Pictures/Kit/PLBmp.h"
#include "QMX/publ/Pictures/Kit/PLTextException.h"

/// Decoders and encoders between picture files in memory and `PLBmp`. They report every failure by throwing
/// `PLTextException`, never print, and may run on several threads at once.
namespace qmx::picture_kit {

using ByteView = std::span<uint8_t const>;
using Bytes = std::vector<uint8_t>;

/// Whether `signature` stands at `offset`.
bool HasSignature(ByteView bytes, size_t offset, std::string_view signature);

/// Whether the bytes start as a file of the format does. The BMP family includes OS/2 arrays, icons and pointers.
bool IsBmp(ByteView bytes);
bool IsJpeg(ByteView bytes);
bool IsPict(ByteView bytes);
bool IsPng(ByteView bytes);
bool IsTiff(ByteView bytes);

/// Decodes whichever of the formats below the bytes hold.
PLBmp DecodeAny(ByteView bytes);

/// Every depth from 1 to 32 bits, run-length coded or not; of an OS/2 array its first bitmap. No icons or pointers.
PLBmp DecodeBmp(ByteView bytes);
PLBmp DecodeJpeg(ByteView bytes);
/// A version-2 picture that consists of one direct-colour pixel map, with or without the 512-byte file header.
PLBmp DecodePict(ByteView bytes);
PLBmp DecodePng(ByteView bytes);
/// The first image of the file.
PLBmp DecodeTiff(ByteView bytes);

Bytes EncodeBmp(PLBmp const& bitmap);
/// `quality` runs from 1 to 100. Alpha is dropped.
Bytes EncodeJpeg(PLBmp const& bitmap, int quality);
/// One strip; `compression` is a value of the TIFF tag of that name.
Bytes EncodeTiff(PLBmp const& bitmap, uint16_t compression);

}  // namespace qmx::picture_kit
