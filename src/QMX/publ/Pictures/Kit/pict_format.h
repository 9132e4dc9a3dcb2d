#pragma once

#include <cstddef>
#include <cstdint>

/// The numbers of the PICT format that its reader, its writer and type detection share.
namespace qmx::pict {

/// Files start with this many bytes that mean nothing; pictures in memory do not.
constexpr size_t kFileHeaderSize = 512;

/// The version follows the picture's size and frame.
constexpr size_t kVersionOffset = 10;

enum Opcode : uint16_t {
    kNothing = 0x0000,
    kClipRegion = 0x0001,
    kVersion = 0x0011,
    kDefaultHighlight = 0x001E,
    kDirectBits = 0x009A,
    kEndOfPicture = 0x00FF,
    kHeader = 0x0C00,
};

constexpr uint16_t kVersion2 = 0x02FF;

/// Set in the row-bytes field of a pixel map.
constexpr uint16_t kPixelMapFlag = 0x8000;

enum Packing : uint16_t { kDefaultPacking = 0, kUnpacked = 1, kWithoutPadByte = 2, kByPixel = 3, kByComponent = 4 };

/// The width of the count in front of each packed row.
constexpr size_t RowCountWidth(size_t row_bytes) { return row_bytes <= 250 ? 1 : 2; }

}  // namespace qmx::pict
