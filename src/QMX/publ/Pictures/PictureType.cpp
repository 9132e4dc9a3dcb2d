/*
 * Tells picture formats by signatures, without decoding anything. The probe of a byte range
 * decides; the file variant feeds it the head of the file, and the smart variant tries it at the
 * start, then behind a prefix, and at last looks for a JPEG in a PICT's file header. The spans
 * that are passed along point into the caller's bytes, so nothing is copied or freed here.
 */
#include "QMX/publ/Pictures/PictureType.h"

#include <algorithm>
#include <array>

#include "QMX/publ/Files/FileFactories.h"
#include "QMX/publ/Files/WhileOpen.h"
#include "QMX/publ/Pictures/Kit/codecs.h"
#include "QMX/publ/Pictures/Kit/pict_format.h"

namespace qmx {
namespace {

using namespace std::string_view_literals;
using picture_kit::ByteView;
using picture_kit::HasSignature;

constexpr unsigned kPrefixSize = 24;
constexpr size_t kShortestPict = 541;
constexpr size_t kProbedFileBytes = 1024;

bool HasPictVersion(ByteView bytes) {
    // The version is sought behind the file header and also where it stands in a PICT without one.
    // The `sv` suffix keeps the zero bytes of the patterns, which would end a plain C string.
    for (size_t offset : {pict::kFileHeaderSize + pict::kVersionOffset, pict::kVersionOffset})
        for (auto version : {"\x11\x01\x01\x00"sv, "\x00\x11\x02\xFF"sv, "\x00\x11\x01"sv})
            if (HasSignature(bytes, offset, version)) return true;
    return false;
}

}  // namespace

EPictureType GetPictureType(unsigned char const* bytes, unsigned length) {
    ByteView const view(bytes, length);
    if (picture_kit::IsBmp(view)) return kPictureBMP;
    if (picture_kit::IsTiff(view)) return kPictureTIFF;
    // This comes before the JPEG test, so bytes that pass both count as a PICT.
    if (length >= kShortestPict && HasPictVersion(view)) return kPicturePICT;
    return picture_kit::IsJpeg(view) ? kPictureJPEG : kPictureUnknown;
}

EPictureType GetPictureType(smart_ptr<I_Location> location) {
    smart_ptr<I_File> const file = CreateFile(location);
    return WhileOpen(*file, [&] {
        std::array<unsigned char, kProbedFileBytes> head;
        // A file of 5000 bytes is judged by its first 1024; an empty one gives 0 and is not read.
        unsigned const length = std::min<uint64_t>(file->get_Length(), head.size());
        if (length != 0) file->Read(reinterpret_cast<char*>(head.data()), 0, length);
        return GetPictureType(head.data(), length);
    });
}

details::FoundPicture details::FindPicture(std::span<unsigned char> bytes) {
    EPictureType const type = GetPictureType(bytes.data(), bytes.size());
    if (type != kPictureUnknown || bytes.size() <= kPrefixSize) return {type, bytes};
    auto const rest = bytes.subspan(kPrefixSize);
    EPictureType const typeOfRest = GetPictureType(rest.data(), rest.size());
    // When both probes fail the whole range goes back, so the caller's pointer does not move.
    return {typeOfRest, typeOfRest == kPictureUnknown ? bytes : rest};
}

details::FoundPicture details::FindWrappedJpeg(FoundPicture const& found) {
    if (found.type != kPicturePICT) return found;
    // A match at offset 10 of a 600-byte PICT gives a JPEG of 590 bytes, up to the end of the
    // PICT.
    for (unsigned offset = 0; offset < pict::kFileHeaderSize; ++offset)
        if (HasSignature(found.bytes, offset, "\xFF\xD8")) return {kPictureJPEG, found.bytes.subspan(offset)};
    return found;
}

EPictureType SmartDetectOfPictureType(unsigned char*& bytes, unsigned& length) {
    details::FoundPicture const found = details::FindWrappedJpeg(details::FindPicture({bytes, length}));
    bytes = found.bytes.data();
    length = found.bytes.size();
    return found.type;
}

}  // namespace qmx
