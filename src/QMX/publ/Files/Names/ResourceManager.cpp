#include "QMX/publ/Files/Names/ResourceManager.h"

namespace qmx {

FileExtension::FileExtension(UStringView text) {
    if (text.starts_with('.')) text.remove_prefix(1);
    mText[0] = '.';
    text.copy(&mText[1], mText.size() - 2);
}

DbFileExtensions const& DbFileExtensions::Defaults() {
    static DbFileExtensions const defaults{
        .description = FileExtension(".kmb"_u),
        .data = FileExtension(".dat"_u),
        .index = FileExtension(".ind"_u),
        .blobs = FileExtension(".blb"_u),
        .temp = FileExtension(".tmp"_u),
    };
    return defaults;
}

ResourceManager* ResourceManager::get_ResourceManager() { return &Instance(); }

uint32_t ResourceManager::get_Signature() const {
    std::lock_guard const lock(mMutex);
    return mSignature;
}

void ResourceManager::put_Signature(uint32_t signature) {
    std::lock_guard const lock(mMutex);
    mSignature = signature;
}

DbFileExtensions ResourceManager::get_Extensions() const {
    std::lock_guard const lock(mMutex);
    return mExtensions;
}

void ResourceManager::put_Extensions(DbFileExtensions const& extensions) {
    std::lock_guard const lock(mMutex);
    mExtensions = extensions;
}

void ResourceManager::Put(FileExtension DbFileExtensions::* extension, UChar const* text) {
    std::lock_guard const lock(mMutex);
    mExtensions.*extension = text && *text ? FileExtension(text) : DbFileExtensions::Defaults().*extension;
}

}  // namespace qmx
