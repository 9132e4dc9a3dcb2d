#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <optional>

#include "QMX/publ/Files/Disk/FileRights.h"
#include "hosts/engine/database/Draft.h"
#include "hosts/engine/database/Dump.h"
#include "hosts/engine/sqlite/Failures.h"
#include "hosts/engine/sqlite/SqlText.h"
#include "hosts/engine/text/Unicode.h"
#include "hosts/engine/values/CellValues.h"

namespace kestrimor::engine {
namespace {

using namespace qmx;

constexpr UChar kUtf16Signature = 0xFEFF;
/// SQLite takes no longer one.
constexpr std::size_t kLongestCommand = 1'000'000'000;

// The first and the last line of a dump, by which one that was cut off is known.
constexpr std::string_view kBeginning = "/* Begin dump */";
constexpr std::string_view kEnd = "/* End dump */";

/// The comment that a table's dump starts with.
std::string TableMark(std::string const& table) {
    // In hexadecimal, so that no name can end the comment.
    return "/* Table " + Literal(Blob{table}) + " */";
}

bool IsUtf16(DumpFile const& file) {
    if (file.type != kDump_SQL) Refuse("dumps other than SQL");
    std::string_view const encoding = file.encoding ? file.encoding : "";
    if (SameName(encoding, "UTF-16")) return true;
    if (!SameName(encoding, "UTF-8") && !SameName(encoding, "UTF8")) Refuse("the encoding " + std::string(encoding));
    return false;
}

char const* LineEnd(OS_Type system) { return system == kOsWindows ? "\r\n" : system == kOsMac ? "\r" : "\n"; }

/// The file that a path leads to, which need not exist.
std::filesystem::path Followed(std::filesystem::path path) {
    constexpr int kMostLinks = 40;
    std::error_code error;
    for (int links = 0; links < kMostLinks && std::filesystem::is_symlink(path, error); ++links)
        path = path.parent_path() / std::filesystem::read_symlink(path, error);
    return path;
}

/// Writes a regular file as a draft, which takes its place on `Commit`. Anything else, such as a device, takes the data
/// as it comes.
class Output {
public:
    explicit Output(std::string const& path) : mPath(path) {
        struct stat old{};
        bool const exists = ::stat(mPath.c_str(), &old) == 0;
        if (exists && S_ISREG(old.st_mode)) {
            Require(::eaccess(mPath.c_str(), W_OK) == 0);
            mDraft.emplace(std::filesystem::absolute(Followed(path)), S_IRUSR | S_IWUSR);
            Require(posix::TakeRights(::fileno(Stream()), old));
        } else if (!exists && errno == ENOENT) {
            mDraft.emplace(std::filesystem::absolute(Followed(path)));
        } else {
            mDevice.reset(std::fopen(mPath.c_str(), "wbe"));
            Require(mDevice != nullptr);
        }
    }

    void Write(void const* data, std::size_t size) { Require(std::fwrite(data, 1, size, Stream()) == size); }

    void Commit() {
        Require(std::fflush(Stream()) == 0);
        if (mDraft) Require(::fsync(::fileno(Stream())) == 0 && mDraft->Replace());
    }

private:
    std::FILE* Stream() const { return mDraft ? mDraft->Stream() : mDevice.get(); }

    void Require(bool success) const {
        if (!success) FailBySystem("cannot write " + mPath, errno);
    }

    std::string const mPath;
    std::optional<Draft> mDraft;
    File mDevice;
};

/// Reads a dump in pieces of whole characters.
class Input {
public:
    Input(std::string const& path, bool utf16) : mPath(path), mUtf16(utf16), mFile(std::fopen(path.c_str(), "rbe")) {
        if (!mFile) FailBySystem("cannot read " + mPath, errno);
        if (mUtf16 && ReadUnits(1) != UString(1, kUtf16Signature)) Fail(mPath + " is not UTF-16");
    }

    /// About `size` bytes of the text in UTF-8; none at its end.
    std::string Read(std::size_t size) {
        if (!mUtf16) return ReadInto(std::string(size, 0));
        UString units = ReadUnits(size / sizeof(UChar));
        if (!units.empty() && IsHighSurrogate(units.back())) units += ReadUnits(1);
        return Utf8(String(units));
    }

private:
    UString ReadUnits(std::size_t count) { return ReadInto(UString(count, 0)); }

    template <class Text>
    Text ReadInto(Text text) {
        text.resize(std::fread(text.data(), sizeof(text[0]), text.size(), mFile.get()));
        if (std::ferror(mFile.get())) FailBySystem("cannot read " + mPath, errno);
        return text;
    }

    std::string const mPath;
    bool const mUtf16;
    File const mFile;
};

/// The command with its semicolon, which a comment at the end of a definition would swallow.
std::string WithEnd(std::string_view command) {
    std::string result(command);
    if (command.starts_with("CREATE")) {
        if (CommandLength(result + "\n;") == result.npos) result += "*/";
        if (command.ends_with('\n') || command.find("--") != command.npos) result += '\n';
    }
    return result += ';';
}

/// A command as `WithEnd` took it.
std::string_view WithoutEnd(std::string_view command) {
    command.remove_prefix(std::min(command.find_first_not_of(" \t\r\n"), command.size()));
    if (command.ends_with(';')) command.remove_suffix(1);
    if (command.ends_with('\n')) command.remove_suffix(1);
    return command;
}

}  // namespace

void WriteDumpFile(DumpFile const& file, OS_Type lineEnds, CommandSource const& commands) {
    bool const utf16 = IsUtf16(file);
    Output output(file.path);
    if (utf16) output.Write(&kUtf16Signature, sizeof(UChar));
    auto const write = [&](std::string_view command) {
        if (command.size() > kLongestCommand) Fail("a record is too long for a dump");
        std::string const line = WithEnd(command) + LineEnd(lineEnds);
        if (!utf16) return output.Write(line.data(), line.size());
        String const units = FromUtf8(line);
        output.Write(units.c_str(), units.view().size() * sizeof(UChar));
    };
    write((file.table.empty() ? "" : TableMark(file.table) + ' ').append(kBeginning));
    commands(write);
    write(kEnd);
    output.Commit();
}

void ReadDumpFile(DumpFile const& file, CommandSink const& sink) {
    constexpr std::size_t kPiece = 1 << 20;
    Input input(file.path, IsUtf16(file));
    std::string piece = input.Read(kPiece);
    if (!file.table.empty() && !piece.starts_with(TableMark(file.table)))
        Fail(file.path + " is not a dump of " + file.table);

    bool isEmpty = true;
    bool isCutOff = false;
    auto const take = [&](std::string_view text) {
        std::string_view const command = WithoutEnd(text);
        isEmpty = false;
        if (command.starts_with("/*") && command.ends_with(kBeginning)) isCutOff = true;
        if (command == kEnd) isCutOff = false;
        sink(command);
    };
    std::string text;
    // Reading as much again keeps the time linear for a command of any length.
    for (; !piece.empty(); piece = input.Read(std::max(kPiece, text.size()))) {
        text += piece;
        std::string_view rest = text;
        for (std::size_t length; (length = CommandLength(rest)) != rest.npos; rest.remove_prefix(length))
            take(rest.substr(0, length));
        text.erase(0, text.size() - rest.size());
    }
    if (std::string_view rest = text; !TakeToken(rest).empty()) take(text);
    if (isEmpty || isCutOff) Fail(file.path + " is not a whole dump: its end is missing");
}

}  // namespace kestrimor::engine
