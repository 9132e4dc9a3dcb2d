#pragma once

#include <array>
#include <cstdint>
#include <mutex>

#include "QMX/publ/Base/Singleton.h"
#include "QMX/publ/Base/UChar.h"

namespace qmx {

/// The extension of one of a database's files: empty, or a dot and up to 30 more units.
class FileExtension {
public:
    FileExtension() = default;

    /// Adds the dot if `text` lacks it, and cuts what does not fit.
    explicit FileExtension(UStringView text);

    UChar const* c_str() const { return mText.data(); }

private:
    std::array<UChar, 32> mText{};
};

/// The extensions of the five files that make a database.
struct DbFileExtensions {
    FileExtension description;
    FileExtension data;
    FileExtension index;
    FileExtension blobs;
    FileExtension temp;

    static DbFileExtensions const& Defaults();
};

/// The process-wide extensions and creator signature of database files. Any thread may set them.
///
/// The extensions are empty until they are set; setting one from a null or empty text gives it its default.
/// A getter points at the stored text, which the next setting changes: `get_Extensions` is the safe one among threads.
class ResourceManager : public SingletonEternal<ResourceManager> {
public:
    static ResourceManager* get_ResourceManager();

    /// Four characters, the first in the most significant byte.
    uint32_t get_Signature() const;
    void put_Signature(uint32_t signature);

    DbFileExtensions get_Extensions() const;
    void put_Extensions(DbFileExtensions const& extensions);

    UChar const* get_DescriptionExt() const { return mExtensions.description.c_str(); }
    UChar const* get_MainDataFileExt() const { return mExtensions.data.c_str(); }
    UChar const* get_IndexDataFileExt() const { return mExtensions.index.c_str(); }
    UChar const* get_BlobsDataFileExt() const { return mExtensions.blobs.c_str(); }
    UChar const* get_TmpDataFileExt() const { return mExtensions.temp.c_str(); }

    void put_DescriptionExt(UChar const* text) { Put(&DbFileExtensions::description, text); }
    void put_MainDataFileExt(UChar const* text) { Put(&DbFileExtensions::data, text); }
    void put_IndexDataFileExt(UChar const* text) { Put(&DbFileExtensions::index, text); }
    void put_BlobsDataFileExt(UChar const* text) { Put(&DbFileExtensions::blobs, text); }
    void put_TmpDataFileExt(UChar const* text) { Put(&DbFileExtensions::temp, text); }

private:
    friend Singleton;
    ResourceManager() = default;

    void Put(FileExtension DbFileExtensions::* extension, UChar const* text);

    mutable std::mutex mMutex;
    uint32_t mSignature = 'K' << 24 | 'E' << 16 | 'S' << 8 | 'T';
    DbFileExtensions mExtensions;
};

}  // namespace qmx
