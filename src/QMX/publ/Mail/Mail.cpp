#include "QMX/publ/Mail/Mail.h"

#include <curl/curl.h>

#include <array>
#include <cstdint>
#include <limits>

#include "QMX/publ/Files/Disk/Descriptor.h"
#include "QMX/publ/Util_classes/Encodings/Base64.h"

namespace qmx {
namespace {

char const* OrEmpty(char const* text) { return text ? text : ""; }

/// Nothing unless the whole file can be read and its length fits 32 bits.
std::optional<std::string> ReadWholeFile(std::string const& path) {
    if (path.find('\0') != std::string::npos) return std::nullopt;
    posix::Descriptor const file = posix::Descriptor::Open(path, O_RDONLY);
    if (!file) return std::nullopt;

    std::string content;
    std::array<char, 16384> block;
    while (ssize_t const read = posix::Uninterrupted([&] { return ::read(file.get(), block.data(), block.size()); })) {
        if (read < 0 || content.size() + read > std::numeric_limits<uint32_t>::max()) return std::nullopt;
        content.append(block.data(), read);
    }
    return content;
}

}  // namespace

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
    if (!mIsUsable) return false;
    mLastResult = CURLE_SEND_ERROR;  // Stays if an exception ends the attempt.
    mLastResult = Submit();
    if (mLastResult != CURLE_OK) return false;
    DeleteFiles();
    return true;
}

std::string Mail::get_mail_error() const { return curl_easy_strerror(static_cast<CURLcode>(mLastResult)); }

std::optional<MailMessage> Mail::MessageWithFiles() const {
    MailMessage message = mMessage;
    if (mBodyFile) {
        std::optional<std::string> body = ReadWholeFile(*mBodyFile);
        if (!body) return std::nullopt;
        message.body = std::move(*body);
    }
    for (AttachedFile const& file : mAttachedFiles) {
        std::optional<std::string> const content = ReadWholeFile(file.path);
        if (!content) return std::nullopt;
        message.attachments[file.index].base64 = DataToBase64AsStdString(content->data(), content->size(), true);
    }
    return message;
}

int Mail::Submit() const {
    if (!mMessage.HasSafeHeaders() || !mMessage.HasRecipients()) return CURLE_BAD_FUNCTION_ARGUMENT;
    std::optional<MailMessage> const message = MessageWithFiles();
    return message ? mServer.Submit(*message) : CURLE_READ_ERROR;
}

void Mail::DeleteFiles() {
    if (mBodyFile) ::unlink(mBodyFile->c_str());
    for (AttachedFile const& file : mAttachedFiles) ::unlink(file.path.c_str());
    mIsUsable = !mBodyFile && mAttachedFiles.empty();
}

}  // namespace qmx
