#pragma once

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

/// The first step of `SmartDetectOfPictureType`, which does not look into a PICT.
EPictureType DetectBehindPrefix(unsigned char*& bytes, unsigned& length);

}  // namespace details
}  // namespace qmx
