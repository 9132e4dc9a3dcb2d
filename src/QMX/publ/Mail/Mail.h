#pragma once

#include <optional>
#include <string>
#include <vector>

#include "QMX/publ/Mail/MailMessage.h"
#include "QMX/publ/Mail/SmtpServer.h"

namespace qmx {

/// One mail message, plain or with attachments, and the SMTP server that it goes to. For one thread at a time.
///
/// A body or attachment that is given as a file is read by `send`, and **deleted** once the server has taken the
/// message, unless somebody has changed or replaced it meanwhile. Such a mail cannot be sent a second time.
class Mail {
public:
    /// `to`, `cc` and `bcc` are lists of addresses, separated by commas. `server` is an "smtp://" or "smtps://" URL.
    /// With `useTLS` the server must offer encryption. `timeout` is in seconds, for the whole transfer.
    Mail(char const* to, char const* from, char const* server, int port, bool useTLS, int timeout);
    Mail(char const* to, char const* cc, char const* bcc, char const* from, char const* server, int port, bool useTLS,
         int timeout);

    void put_AuthInfo(std::string const& user, std::string const& password);
    void put_Subject(char const* subject);

    /// `text` is the body itself, or with `isFile` the path of a file that holds it.
    void put_Body(char const* text, bool isFile = false);

    /// Adds an attachment. `data` is its content in Base64, or with `isFile` the path of a file to attach.
    void put_Attachment(std::string const& data, std::string const& name, bool isFile = false);

    /// Whether the server's certificate and host name are checked; they are unless this is turned off.
    bool get_VerifyTLS() const { return mServer.verifyTLS; }
    void put_VerifyTLS(bool verify) { mServer.verifyTLS = verify; }

    /// True when the server has taken the message. A mail without recipients, a file that cannot be read, or a line
    /// break in the subject, an address or an attachment's name fails before anything is sent. After a failure no file
    /// has been deleted.
    [[nodiscard]] bool send();

    /// libcurl's text for the outcome of the last `send`.
    std::string get_mail_error() const;

private:
    /// A file whose bytes become the content of the attachment at `index`.
    struct AttachedFile {
        size_t index;
        std::string path;
    };

    struct FileRead;

    std::optional<MailMessage> MessageWithFiles(std::vector<FileRead>& files) const;
    int Submit(std::vector<FileRead>& files) const;

    MailMessage mMessage;
    SmtpServer mServer;
    std::optional<std::string> mBodyFile;
    std::vector<AttachedFile> mAttachedFiles;
    bool mIsUsable = true;
    int mLastResult = 0;
};

}  // namespace qmx
