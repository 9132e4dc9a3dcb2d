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
bool has_signature(ByteView bytes, size_t offset, std::string_view signature);

/// Whether the bytes start as a file of the format does. The BMP family includes OS/2 arrays, icons and pointers.
bool is_bmp(ByteView bytes);
bool is_jpeg(ByteView bytes);
bool is_pict(ByteView bytes);
bool is_png(ByteView bytes);
bool is_tiff(ByteView bytes);

/// Decodes whichever of the formats below the bytes hold.
PLBmp decode_any(ByteView bytes);

/// Every depth from 1 to 32 bits, run-length coded or not; of an OS/2 array its first bitmap. No icons or pointers.
PLBmp decode_bmp(ByteView bytes);
PLBmp decode_jpeg(ByteView bytes);
/// A version-2 picture that consists of one direct-colour pixel map, with or without the 512-byte file header.
PLBmp decode_pict(ByteView bytes);
PLBmp decode_png(ByteView bytes);
/// The first image of the file.
PLBmp decode_tiff(ByteView bytes);

Bytes encode_bmp(PLBmp const& bitmap);
/// `quality` runs from 1 to 100. Alpha is dropped.
Bytes encode_jpeg(PLBmp const& bitmap, int quality);
/// One strip; `compression` is a value of the TIFF tag of that name.
Bytes encode_tiff(PLBmp const& bitmap, uint16_t compression);

}  // namespace qmx::picture_kit
