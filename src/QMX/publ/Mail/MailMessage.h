#pragma once

#include <ctime>
#include <string>
#include <vector>

namespace qmx {

/// What a mail says and to whom, and its text on the wire.
struct MailMessage {
    struct Attachment {
        std::string name;
        std::string base64;
    };

    std::string from;
    std::string to;  ///< This and the next two are lists of addresses, separated by commas.
    std::string cc;
    std::string bcc;
    std::string subject;
    std::string body;
    std::vector<Attachment> attachments;

    /// False when the subject, an address or an attachment's name holds a character that would end its line.
    [[nodiscard]] bool HasSafeHeaders() const;

    [[nodiscard]] bool HasRecipients() const;

    /// For the envelope: the address alone, also of "Ann <ann@x.test>", and those of the three lists.
    std::string Sender() const;
    std::vector<std::string> Recipients() const;

    /// The headers and the content, dated `time`. Every line ends with CR LF. The blind copies are not mentioned.
    std::string Compose(std::time_t time) const;
};

}  // namespace qmx
