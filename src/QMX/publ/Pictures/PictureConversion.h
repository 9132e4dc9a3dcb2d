#pragma once

#include "QMX/publ/Pictures/Kit/PLBmp.h"
#include "QMX/publ/Pictures/Kit/PLTextException.h"
#include "QMX/publ/Pictures/PictureHandle.h"

// Conversions between picture formats. "Any" is BMP, JPEG, PNG, TIFF, or a PICT of one direct-colour pixel map.
//
// The caller frees each buffer that is handed out with `ReleasePaintlibBuffer`. A failure changes no result parameter.
// A JPEG quality runs from 1 to 100; a TIFF compression is a value of that tag, or 0 or 50 for none. Where a handle
// comes with a `size`, 0 stands for the size of the handle.

namespace qmx {

/// Null is allowed.
void ReleasePaintlibBuffer(void* buffer);

/// These throw `xPictureError`: `kErrPictureNotSupported` for a format or size that cannot be handled, else
/// `kErrPictureConversion`, with the `PLTextException::Code` as its parameter where there is one.
[[nodiscard]] unsigned char* ConvertAny2JPEG(unsigned char* bytes, unsigned length, unsigned short quality,
                                             unsigned& outLength);
[[nodiscard]] unsigned char* ConvertAny2TIFF(unsigned char* bytes, unsigned length, unsigned& outLength);
[[nodiscard]] unsigned char* ConvertAny2PICT(unsigned char* bytes, unsigned length, unsigned& outLength);
[[nodiscard]] unsigned char* ConvertPICT2BMP(Picture** handle, unsigned size, unsigned& outLength);

/// These two always throw `xPictureError`.
unsigned char* ConvertAny2DIB(unsigned char* bytes, unsigned length, unsigned& outLength);
unsigned char* ConvertDIB2BMP(Picture** handle, unsigned& outLength);

/// A new handle, or null for a picture that cannot be decoded; a PICT is copied as it is. Throws `xPictureError` for a
/// picture that is too large for PICT.
[[nodiscard]] Picture** ConvertAny2Pict(unsigned char* bytes, unsigned length);

/// False for a picture that cannot be converted. A JPEG that the PICT wraps is copied as it is.
bool ConvertPICT2JPEG(Picture** handle, unsigned short quality, unsigned char*& out, unsigned& outLength,
                      unsigned size);
bool ConvertPICT2TIFF(Picture** handle, unsigned short compression, unsigned char*& out, unsigned& outLength,
                      unsigned size);

// The rest report failures by throwing `PLTextException`.

/// A pixel map has its rows from top to bottom, each pixel as alpha, red, green, blue. False for a depth other than 32.
bool ConvertPixMap2JPEG(void* pixels, int width, int height, int depth, unsigned short quality, unsigned char*& out,
                        unsigned& outLength);
bool CreatePixMapFromMemory(unsigned char* bytes, unsigned length, void*& pixels, int& width, int& height, int& depth);

/// Unlike a pixel map's, these pixels are blue, green, red, alpha. The JPEG has quality 100, the TIFF no compression.
bool ConvertRAW2BMP(void* pixels, int width, int height, unsigned char*& out, unsigned& outLength);
bool ConvertRAW2JPEG(void* pixels, int width, int height, unsigned char*& out, unsigned& outLength);
bool ConvertRAW2TIFF(void* pixels, int width, int height, unsigned char*& out, unsigned& outLength);

void SaveBmpAsBMPToMemory(PLBmp const* bitmap, unsigned char** out, unsigned& outLength);
void SaveBmpAsJPEGToMemory(PLBmp const* bitmap, unsigned short quality, unsigned char** out, unsigned& outLength);
void SaveBmpAsTIFFToMemory(PLBmp const* bitmap, unsigned short compression, unsigned char** out, unsigned& outLength);

}  // namespace qmx
