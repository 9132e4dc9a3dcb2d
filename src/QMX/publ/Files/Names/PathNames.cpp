#include "QMX/publ/Files/Names/PathNames.h"

#include <algorithm>
#include <string_view>

#include "QMX/publ/Files/I_Disk_Location.h"
#include "QMX/publ/Util_classes/Strings/NumberText.h"

namespace qmx {
namespace {

constexpr UChar kDot = '.';

String After(String const& name, int dot) { return dot > 0 ? name.mid(dot + 1) : String(); }

std::string_view View(char const* text) { return text ? text : ""; }

/// The offset just after the last `character`; 0 when there is none.
template <class Text>
size_t OffsetAfterLast(Text text, typename Text::value_type character) {
    size_t const position = text.rfind(character);
    return position == Text::npos ? 0 : position + 1;
}

char* CopyTerminated(std::string_view text, char* out) {
    std::char_traits<char>::move(out, text.data(), text.size());
    out[text.size()] = '\0';
    return out;
}

}  // namespace

bool HasExtension(String const& name) { return name.reverseFind(kDot) > 0; }

String ExtractFileExt(String const& name) { return After(name, name.reverseFind(kDot)); }

String ExtractExtFromFileName(String const& name) { return After(name, name.find(kDot)); }

String ExtractBaseFromFileName(String const& name) {
    int const dot = name.find(kDot);
    return dot > 0 ? name.left(dot) : name;
}

String ExtractFileName(String const& name) { return ExtractBaseFromFileName(name); }

UChar const* ExtractNameFromFullPath(UChar const* path, UChar delimiter) {
    if (!path) return nullptr;
    return path + OffsetAfterLast(UStringView(path), delimiter ? delimiter : I_Disk_Location::sPathDelimiterU);
}

char const* ExtractNameFromFullPath(char const* path, char delimiter) {
    if (!path) return nullptr;
    return path + OffsetAfterLast(View(path), delimiter ? delimiter : *I_Disk_Location::sPathDelimiterA);
}

void ExtractDirectoryFromPath(char const* path, char* out) {
    CopyTerminated({path, ExtractNameFromFullPath(path)}, out);
}

char const* ExtractExtFromFileName(char const* name) {
    size_t const dot = View(name).find('.');
    return dot == std::string_view::npos ? name : name + dot + 1;
}

char* ExtractBaseFromFileName(char const* name, char* out) {
    size_t const dot = View(name).find('.');
    return dot == std::string_view::npos ? nullptr : CopyTerminated({name, dot}, out);
}

void ExtractBaseNameFromFullPath(char const* path, char* out) {
    std::string_view const name = View(ExtractNameFromFullPath(path));
    CopyTerminated(name.substr(0, name.find('.')), out);
}

void SplitHostPort(char const* text, MemPtr<char>* host, int& port) {
    std::string_view const address = View(text);
    size_t const colon = address.rfind(':');
    if (colon != std::string_view::npos) port = va_atol(text + colon + 1);
    if (!host || host->get_Count() == 0) return;

    std::fill_n(host->get(), host->get_Count(), '\0');
    address.substr(0, colon).copy(host->get(), host->get_Count() - 1);
}

}  // namespace qmx
