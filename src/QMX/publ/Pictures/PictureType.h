#pragma once

#include <span>

#include "QMX/publ/Base/smart_ptr.h"

namespace qmx {

class I_Location;

enum EPictureType {
    kPictureUnknown = 0,
    kPicturePICT = 1,
    kPictureBMP = 10,  ///< Also the OS/2 bitmap array, icons and colour pointer.
    kPictureJPEG = 20,
    kPictureTIFF = 21,
};

/// Tells by the leading bytes. A PICT is recognised only from 541 bytes on.
EPictureType GetPictureType(unsigned char const* bytes, unsigned length);

/// The same for a file. Throws `xOSFileError` when it cannot be read.
EPictureType GetPictureType(smart_ptr<I_Location> location);

/// Also finds a picture behind a prefix of 24 bytes, and takes the bytes FF D8 near the start of a PICT for a JPEG that
/// it wraps. Moves `bytes` and `length` to the picture it reports.
EPictureType SmartDetectOfPictureType(unsigned char*& bytes, unsigned& length);

namespace details {

struct FoundPicture {
    EPictureType type;
    std::span<unsigned char> bytes;
};

// The two steps of `SmartDetectOfPictureType`.

FoundPicture FindPicture(std::span<unsigned char> bytes);
/// The JPEG that a PICT seems to wrap, else the picture as it was found.
FoundPicture FindWrappedJpeg(FoundPicture const& found);

}  // namespace details
}  // namespace qmx
