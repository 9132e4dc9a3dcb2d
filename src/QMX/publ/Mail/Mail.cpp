#include "QMX/publ/Mail/Mail.h"

#include <curl/curl.h>
#include <sys/stat.h>

#include <array>
#include <cstdint>
#include <limits>

#include "QMX/publ/Files/Disk/Descriptor.h"
#include "QMX/publ/Files/Disk/SystemPath.h"
#include "QMX/publ/Util_classes/Encodings/Base64.h"

namespace qmx {
namespace {

char const* OrEmpty(char const* text) { return text ? text : ""; }

/// Whether nobody has written the file or put another in its place since.
bool IsUnchanged(std::string const& path, struct stat const& then) {
    struct stat now{};
    return ::stat(path.c_str(), &now) == 0 && now.st_dev == then.st_dev && now.st_ino == then.st_ino &&
           now.st_mtim.tv_sec == then.st_mtim.tv_sec && now.st_mtim.tv_nsec == then.st_mtim.tv_nsec;
}

/// Nothing unless the whole file can be read and its length fits 32 bits.
std::optional<std::string> ReadWholeFile(std::string const& path, struct stat& status) {
    if (path.find('\0') != std::string::npos) return std::nullopt;
    posix::Descriptor const file = posix::Descriptor::Open(path, O_RDONLY);
    if (!file || ::fstat(file.get(), &status) != 0) return std::nullopt;

    std::string content;
    std::array<char, 16384> block;
    while (ssize_t const read = posix::Uninterrupted([&] { return ::read(file.get(), block.data(), block.size()); })) {
        if (read < 0 || content.size() + read > std::numeric_limits<uint32_t>::max()) return std::nullopt;
        content.append(block.data(), read);
    }
    return content;
}

}  // namespace

/// A file that belongs to the message, and what it was like when it was read.
struct Mail::FileRead {
    std::string path;
    struct stat status;
};

Mail::Mail(char const* to, char const* from, char const* server, int port, bool useTLS, int timeout)
    : Mail(to, "", "", from, server, port, useTLS, timeout) {}

Mail::Mail(char const* to, char const* cc, char const* bcc, char const* from, char const* server, int port, bool useTLS,
           int timeout) {
    mMessage.to = OrEmpty(to);
    mMessage.cc = OrEmpty(cc);
    mMessage.bcc = OrEmpty(bcc);
    mMessage.from = OrEmpty(from);
    mServer.url = OrEmpty(server);
    mServer.port = port;
    mServer.useTLS = useTLS;
    mServer.timeout = timeout;
}

void Mail::put_AuthInfo(std::string const& user, std::string const& password) {
    mServer.user = user;
    mServer.password = password;
}

void Mail::put_Subject(char const* subject) { mMessage.subject = OrEmpty(subject); }

void Mail::put_Body(char const* text, bool isFile) {
    mMessage.body.clear();
    mBodyFile.reset();
    (isFile ? mBodyFile.emplace() : mMessage.body) = OrEmpty(text);
}

void Mail::put_Attachment(std::string const& data, std::string const& name, bool isFile) {
    mMessage.attachments.push_back({name, isFile ? std::string() : data});
    if (isFile) mAttachedFiles.push_back({mMessage.attachments.size() - 1, data});
}

bool Mail::send() {
    mLastResult = CURLE_SEND_ERROR;  // Stays if an exception ends the attempt.
    std::vector<FileRead> files;
    mLastResult = Submit(files);
    if (mLastResult != CURLE_OK) return false;
    for (FileRead const& file : files)
        if (posix::IsReplaceable(file.path) && IsUnchanged(file.path, file.status)) ::unlink(file.path.c_str());
    mIsUsable = files.empty();
    return true;
}

std::string Mail::get_mail_error() const { return curl_easy_strerror(static_cast<CURLcode>(mLastResult)); }

std::optional<MailMessage> Mail::MessageWithFiles(std::vector<FileRead>& files) const {
    auto const read = [&](std::string const& path) {
        return ReadWholeFile(path, files.emplace_back(FileRead{path, {}}).status);
    };
    MailMessage message = mMessage;
    if (mBodyFile) {
        std::optional<std::string> body = read(*mBodyFile);
        if (!body) return std::nullopt;
        message.body = std::move(*body);
    }
    for (AttachedFile const& file : mAttachedFiles) {
        std::optional<std::string> const content = read(file.path);
        if (!content) return std::nullopt;
        message.attachments[file.index].base64 = DataToBase64AsStdString(content->data(), content->size(), true);
    }
    return message;
}

int Mail::Submit(std::vector<FileRead>& files) const {
    if (!mIsUsable) return CURLE_READ_ERROR;
    if (!mMessage.HasSafeHeaders() || !mMessage.HasRecipients()) return CURLE_BAD_FUNCTION_ARGUMENT;
    std::optional<MailMessage> const message = MessageWithFiles(files);
    return message ? mServer.Submit(*message) : CURLE_READ_ERROR;
}

}  // namespace qmx
