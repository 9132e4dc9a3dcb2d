#include "QMX/publ/Files/FileToValue.h"

#include <cerrno>
#include <limits>
#include <vector>

#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Files/File_Mac_Posix.h"
#include "QMX/publ/Files/WhileOpen.h"
#include "QMX/publ/Util_classes/Encodings/Hexadecimal.h"
#include "QMX/publ/Values/Binaries/Value_Raw.h"

namespace qmx {
namespace {

using Bytes = std::vector<unsigned char>;

Bytes ReadOpenFile(File const& file) {
    if (file.get_IsReadOnly()) throw xOSFileError(kErrFileLocked, file.get_Name().c_str());
    if (file.get_Length() > std::numeric_limits<uint32_t>::max()) throw xOSFileError(EFBIG, file.get_Name().c_str());
    Bytes bytes(file.get_Length());
    file.Read(reinterpret_cast<char*>(bytes.data()), 0, bytes.size());
    return bytes;
}

Bytes LoadFile(smart_ptr<I_Disk_Location> const& location) {
    File_Mac_Posix file;
    file.put_Location(location);
    return WhileOpen(file, [&] { return ReadOpenFile(file); });
}

template <class Value>
smart_ptr<I_Value> LoadValue(smart_ptr<I_Disk_Location> const& location, unsigned long long& size) {
    Bytes const bytes = LoadFile(location);
    size = bytes.size();
    auto const length = static_cast<uint32_t>(size);
    auto const value = make_smart<Value>(length);
    value->put_Data(bytes.data(), length);
    return value;
}

}  // namespace

smart_ptr<I_Value> Picture_FromFile_ToValue(smart_ptr<I_Disk_Location> location, unsigned long long& size) {
    return LoadValue<Value_picture>(location, size);
}

smart_ptr<I_Value> Binary_FromFile_ToValue(smart_ptr<I_Disk_Location> location, unsigned long long& size) {
    return LoadValue<Value_fixedbinary>(location, size);
}

smart_ptr<I_Value> Varbinary_FromFile_ToValue(smart_ptr<I_Disk_Location> location, unsigned long long& size) {
    return LoadValue<Value_varbinary>(location, size);
}

String Binary_FromFile_ToString(smart_ptr<I_Disk_Location> location) {
    Bytes const bytes = LoadFile(location);
    return DataToHexString(bytes.data(), bytes.size(), false, 0);
}

}  // namespace qmx
