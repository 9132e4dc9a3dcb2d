#include "QMX/publ/Files/FileFactories.h"

#include <utility>

#include "QMX/publ/Files/File_Mac_Posix.h"
#include "QMX/publ/Files/Locations/Location.h"
#include "QMX/publ/Util_classes/Streams/Text_Stream_OnFile.h"

namespace qmx {

I_File* CreateFile(char const* path) { return CreateFile(CreateDiskLocation(path)); }

I_File* CreateFile(UChar const* path) { return CreateFile(CreateDiskLocation(path)); }

I_File* CreateFile(smart_ptr<I_Location> location) {
    I_File* const file = new File_Mac_Posix;
    file->put_Location(std::move(location));
    return file;
}

smart_ptr<I_File> CreateTextFile(smart_ptr<I_Location> location) {
    smart_ptr<I_File> file = CreateFile(std::move(location));
    file->Create();
    return file;
}

smart_ptr<I_File> CreateOrOpenTextFile(smart_ptr<I_Location> location) {
    smart_ptr<I_File> file = CreateFile(std::move(location));
    if (file->get_Exists()) {
        file->Open();
    } else {
        file->Create();
    }
    return file;
}

I_IStream* CreateTextStream(smart_ptr<I_Location> location) {
    smart_ptr<I_File> const file = CreateTextFile(std::move(location));
    try {
        return CreateTextStreamOnFile(file);
    } catch (...) {
        file->Close();  // The caller never sees the file, and could not give its lock up.
        throw;
    }
}

I_IStream* CreateTextStreamOnFile(smart_ptr<I_File> file) { return new Text_Stream_OnFile(std::move(file)); }

}  // namespace qmx
