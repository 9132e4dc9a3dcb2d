#include "QMX/publ/Files/Names/DbFileNames.h"

#include <climits>

#include "QMX/publ/Files/Names/ResourceManager.h"
#include "QMX/publ/Util_classes/Conversions/StConverters.h"

namespace qmx {
namespace {

constexpr int kSignatureLength = 4;
constexpr UChar const* kProjectExtension = ".kpf"_u;

ResourceManager& Resources() { return *ResourceManager::get_ResourceManager(); }

DbFileExtensions ExtensionsFor(String const& givenExtension) {
    DbFileExtensions const configured = Resources().get_Extensions();
    if (givenExtension.caseCompare(kProjectExtension) != 0) return configured;

    DbFileExtensions project = DbFileExtensions::Defaults();
    project.description = FileExtension(kProjectExtension);
    project.temp = configured.temp;
    return project;
}

}  // namespace

void GetCreator(char*& out) {
    uint32_t signature = Resources().get_Signature();
    for (int i = kSignatureLength - 1; i >= 0; --i, signature >>= CHAR_BIT) out[i] = static_cast<char>(signature);
}

void SetCreator(char const* code) {
    if (!code) return;
    uint32_t signature = 0;
    for (int i = 0; i < kSignatureLength; ++i) {
        signature = signature << CHAR_BIT | static_cast<unsigned char>(*code ? *code++ : ' ');
    }
    Resources().put_Signature(signature);
}

void SetExtensions(UChar const* description, UChar const* data, UChar const* blobs, UChar const* index) {
    Resources().put_DescriptionExt(description);
    Resources().put_MainDataFileExt(data);
    Resources().put_BlobsDataFileExt(blobs);
    Resources().put_IndexDataFileExt(index);
}

void SetExtensions(char const* description, char const* data, char const* blobs, char const* index) {
    SetVolumeDescriptionExt(description);
    SetVolumeDataExt(data);
    SetVolumeBlobsExt(blobs);
    SetVolumeIndexExt(index);
}

void SetVolumeDescriptionExt(char const* extension) { Resources().put_DescriptionExt(StToUTF16(extension).c_str()); }

void SetVolumeDataExt(char const* extension) { Resources().put_MainDataFileExt(StToUTF16(extension).c_str()); }

void SetVolumeBlobsExt(char const* extension) { Resources().put_BlobsDataFileExt(StToUTF16(extension).c_str()); }

void SetVolumeIndexExt(char const* extension) { Resources().put_IndexDataFileExt(StToUTF16(extension).c_str()); }

void SetDefaultExtensions() { Resources().put_Extensions(DbFileExtensions::Defaults()); }

void MakeDbFileNames(String const& name, String* description, String* data, String* blobs, String* index,
                     String* temp) {
    int const dot = name.reverseFind('.');
    String const given = dot < 0 ? String() : name.mid(dot);
    DbFileExtensions const extensions = ExtensionsFor(given);
    bool const isOwnExtension = dot >= 0 && given.caseCompare(extensions.description.c_str()) == 0;
    String const base = isOwnExtension ? name.left(dot) : name;

    auto const make = [&](String* fileName, FileExtension const& extension) {
        if (fileName) fileName->setTo(base).append(extension.c_str());
    };
    make(description, isOwnExtension ? extensions.description : FileExtension());
    make(data, extensions.data);
    make(blobs, extensions.blobs);
    make(index, extensions.index);
    make(temp, extensions.temp);
}

}  // namespace qmx
