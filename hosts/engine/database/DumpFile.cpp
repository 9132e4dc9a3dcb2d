#include <fcntl.h>
#include <unistd.h>

#include <cstdio>
#include <cstring>
#include <fstream>
#include <memory>
#include <sstream>

#include "hosts/engine/database/Dump.h"
#include "hosts/engine/sqlite/Failures.h"
#include "hosts/engine/values/CellValues.h"

namespace kestrimor::engine {
namespace {

using namespace qmx;

constexpr std::string_view kUtf16Signature = "\xFF\xFE";

bool IsUtf16(DumpFile const& file) {
    if (file.type != kDump_SQL) Refuse("dumps other than SQL");
    std::string_view const encoding = file.encoding ? file.encoding : "";
    if (SameName(encoding, "UTF-16")) return true;
    if (!SameName(encoding, "UTF-8") && !SameName(encoding, "UTF8")) Refuse("the encoding " + std::string(encoding));
    return false;
}

char const* LineEnd(OS_Type system) { return system == kOsWindows ? "\r\n" : system == kOsMac ? "\r" : "\n"; }

/// A new file beside `path` that takes its place on `Commit`, and is removed otherwise.
class Replacement {
public:
    explicit Replacement(std::string path) : mPath(std::move(path)), mDraft(mPath + ".XXXXXX") {
        int const descriptor = ::mkostemp(mDraft.data(), O_CLOEXEC);
        Require(descriptor != -1);
        mFile.reset(::fdopen(descriptor, "wb"));
        if (!mFile) ::close(descriptor);
    }
    Replacement(Replacement const&) = delete;
    Replacement& operator=(Replacement const&) = delete;
    ~Replacement() { std::remove(mDraft.c_str()); }

    void Write(void const* data, std::size_t size) {
        Require(mFile && std::fwrite(data, 1, size, mFile.get()) == size);
    }

    void Commit() {
        Require(mFile && std::fflush(mFile.get()) == 0 && ::fsync(::fileno(mFile.get())) == 0);
        Require(std::rename(mDraft.c_str(), mPath.c_str()) == 0);
    }

private:
    struct Closer {
        void operator()(std::FILE* file) const { std::fclose(file); }
    };

    void Require(bool success) const {
        if (success) return;
        std::error_code const error(errno, std::generic_category());
        Fail("cannot write " + mPath + ": " + error.message());
    }

    std::string mPath;
    std::string mDraft;
    std::unique_ptr<std::FILE, Closer> mFile;
};

}  // namespace

void WriteDumpFile(DumpFile const& file, OS_Type lineEnds, std::function<void(CommandSink const&)> const& produce) {
    bool const utf16 = IsUtf16(file);
    Replacement output(file.path);
    if (utf16) output.Write(kUtf16Signature.data(), kUtf16Signature.size());
    produce([&](std::string const& command) {
        std::string const line = command + ';' + LineEnd(lineEnds);
        if (!utf16) return output.Write(line.data(), line.size());
        String const units = FromUtf8(line);
        output.Write(units.c_str(), units.view().size() * sizeof(UChar));
    });
    output.Commit();
}

std::string ReadDumpFile(DumpFile const& file) {
    bool const utf16 = IsUtf16(file);
    std::ifstream input(file.path, std::ios::binary);
    std::ostringstream content;
    if (input.peek() != EOF) content << input.rdbuf();
    if (!input.is_open() || input.bad() || !content) Fail("cannot read " + file.path);

    std::string bytes = std::move(content).str();
    if (!utf16) return bytes;
    if (!bytes.starts_with(kUtf16Signature) || bytes.size() % sizeof(UChar) != 0) Fail(file.path + " is not UTF-16");
    UString units(bytes.size() / sizeof(UChar), 0);
    std::memcpy(units.data(), bytes.data(), bytes.size());
    return Utf8(String(UStringView(units).substr(1)));
}

}  // namespace kestrimor::engine
