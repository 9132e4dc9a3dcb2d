#pragma once

namespace qmx {

class PLBmp;

/// The room that `CreateMacPictFromBmp` needs for a bitmap; 0 when PICT cannot hold it, because it is 8,192 pixels wide
/// or more, or over 32,767 high.
unsigned MacPictSizeLimit(PLBmp const& bitmap);

/// Writes the bitmap, without its alpha, as a version-2 PICT picture without a file header. Returns its length, or 0,
/// having written nothing, when PICT cannot hold it or it does not fit into `size` bytes.
unsigned CreateMacPictFromBmp(PLBmp const* bitmap, unsigned char* out, unsigned size);

}  // namespace qmx
