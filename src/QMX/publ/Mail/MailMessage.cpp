#include "QMX/publ/Mail/MailMessage.h"

#include <algorithm>
#include <iomanip>
#include <locale>
#include <random>
#include <sstream>
#include <string_view>

#include "QMX/publ/Util_classes/Encodings/Base64.h"

namespace qmx {
namespace {

using namespace std::string_view_literals;

constexpr std::string_view kBoundary = "------------000407030207070300090807";

/// Without its end. A server refuses a longer line or breaks it anywhere, even within a word.
constexpr size_t kMaxLine = 998;
constexpr size_t kMaxBase64Line = 76;

bool IsAscii(std::string_view text) {
    return std::ranges::all_of(text, [](unsigned char byte) { return byte < 0x80; });
}

bool IsOneLine(std::string_view text) { return text.find_first_of("\r\n\0"sv) == std::string_view::npos; }

/// SMTP knows no other line end than CR LF. Behind a bare one a lone dot would go out unescaped, and a lenient server
/// would end the message there and take the rest as commands. A line that is longer than `longest` is broken too.
std::string WithWireLineEnds(std::string_view text, size_t longest = std::string_view::npos) {
    std::string wire;
    wire.reserve(text.size());
    for (size_t end; (end = std::min(text.substr(0, longest).find_first_of("\r\n"), longest)) < text.size();) {
        wire.append(text.substr(0, end)) += "\r\n";
        text.remove_prefix(end);
        text.remove_prefix(text.starts_with("\r\n") ? 2 : text.front() == '\r' || text.front() == '\n');
    }
    wire += text;
    return wire;
}

bool HasTooLongLine(std::string_view wire) {
    while (wire.size() > kMaxLine) {
        size_t const end = wire.find("\r\n");
        if (end > kMaxLine) return true;
        wire.remove_prefix(end + 2);
    }
    return false;
}

std::string RandomNumber() {
    std::mt19937 generator(std::random_device{}());
    return std::to_string(std::uniform_int_distribution(1, 100'000)(generator));
}

std::ostringstream MakeClassicStream() {
    std::ostringstream stream;
    stream.imbue(std::locale::classic());
    return stream;
}

std::string DateText(std::time_t time) {
    std::tm utc{};
    ::gmtime_r(&time, &utc);
    std::ostringstream text = MakeClassicStream();
    text << std::put_time(&utc, "%a, %d %b %Y %H:%M:%S +0000");
    return text.str();
}

std::string DomainOf(std::string const& address) {
    size_t const at = address.rfind('@');
    std::string const rest = at == std::string::npos ? "" : address.substr(at + 1);
    std::string const domain = rest.substr(0, rest.find_first_of("> \t"));
    return domain.empty() ? "localhost" : domain;
}

std::string MessageId(std::string const& date, std::string const& sender) {
    std::ostringstream id = MakeClassicStream();
    id << '<' << std::hex << std::setfill('0');
    for (unsigned char const byte : date) id << std::setw(2) << unsigned{byte};
    id << RandomNumber() << RandomNumber() << '@' << DomainOf(sender) << '>';
    return id.str();
}

/// Where the "<" behind a quoted name at `start` is. What else stands between quotes may be several mailboxes.
size_t BehindName(std::string const& text, size_t start) {
    size_t quote = text[start] == '"' ? text.find_first_of("\"\\", start + 1) : text.npos;
    while (quote != text.npos && text[quote] == '\\') quote = text.find_first_of("\"\\", quote + 2);
    size_t const next = quote == text.npos ? quote : text.find_first_not_of(" \t", quote + 1);
    return next != text.npos && text[next] == '<' ? next : start;
}

/// The mailboxes of a list without the blanks around them. A comma in a quoted name belongs to it.
std::vector<std::string> MailboxesIn(std::string const& list) {
    std::vector<std::string> mailboxes;
    for (size_t start, end = 0; (start = list.find_first_not_of(", \t", end)) != list.npos;) {
        end = std::min(list.find(',', BehindName(list, start)), list.size());
        mailboxes.push_back(list.substr(start, list.find_last_not_of(" \t", end - 1) + 1 - start));
    }
    return mailboxes;
}

/// "ann@x.test" of "Ann <ann@x.test>". A name that isn't quoted, but may hold another address, goes to the server as it
/// is. That refuses the whole, so nobody is left out unnoticed.
std::string AddressOf(std::string const& mailbox) {
    size_t const start = mailbox.find_first_of("\"@,;<>", BehindName(mailbox, 0)), size = mailbox.size();
    bool const isNamed = start < size && mailbox[start] == '<' && mailbox.find('>', start) == size - 1;
    std::string const address = isNamed ? mailbox.substr(start + 1, size - start - 2) : "";
    return address.empty() ? mailbox : address;
}

/// A list that is too long for its line gets a blank after each comma, as it can be broken only there.
std::string ListText(std::string const& list) {
    if ("To: "sv.size() + list.size() <= kMaxLine) return list;
    std::string text;
    for (std::string const& mailbox : MailboxesIn(list)) text += (text.empty() ? "" : ", ") + mailbox;
    return text;
}

std::string Headers(MailMessage const& message, std::string const& date) {
    std::string text;
    // A line that is too long goes on in others, which begin with a blank.
    auto const add = [&](char const* name, std::string const& value) {
        std::string line = name + (": " + value);
        for (size_t blank; line.size() > kMaxLine && (blank = line.rfind(' ', kMaxLine)) > 0; line.erase(0, blank))
            text.append(line, 0, blank) += "\r\n";
        text += line + "\r\n";
    };
    add("Subject", message.subject);
    add("Return-Path", message.from);
    add("Message-ID", MessageId(date, message.from));
    add("Date", date);
    add("From", message.from);
    add("X-Mailer", "Kestrimor");
    add("MIME-Version", "1.0");
    add("To", ListText(message.to));
    if (!message.cc.empty()) add("CC", ListText(message.cc));
    return text;
}

/// The body with its headers. One with a line that is too long goes as Base64, which has short ones.
std::string BodyPart(std::string const& body, std::string charset) {
    std::string const wire = WithWireLineEnds(body);
    bool const isBase64 = HasTooLongLine(wire);
    if (isBase64 && charset == "us-ascii") charset = "UTF-8";  // Filters take ASCII that is encoded for spam.
    std::string const type = "Content-Type: text/plain; charset=" + charset + "\r\n";
    if (isBase64) {
        std::string text = type + "Content-Transfer-Encoding: base64\r\n\r\n";
        // In pieces of whole lines, as a length has 32 bits there.
        constexpr size_t kPiece = kMaxBase64Line / 4 * 3 << 20;
        text.reserve(text.size() + wire.size() / 2 * 3);
        for (size_t done = 0; done < wire.size(); done += kPiece) {
            std::string_view const piece = std::string_view(wire).substr(done, kPiece);
            text += DataToBase64AsStdString(piece.data(), static_cast<uint32_t>(piece.size()), true);
        }
        return text;
    }
    return type + (charset == "us-ascii" ? "" : "Content-Transfer-Encoding: 8bit\r\n") + "\r\n" + wire;
}

/// A boundary that occurs in no part. It grows by random digits, so that no content can make it grow far.
std::string ChooseBoundary(MailMessage const& message) {
    std::string boundary(kBoundary);
    auto const holdsBoundary = [&](std::string const& text) { return text.find(boundary) != std::string::npos; };
    while (holdsBoundary(message.body) ||
           std::ranges::any_of(message.attachments, holdsBoundary, &MailMessage::Attachment::base64)) {
        boundary += RandomNumber();
    }
    return boundary;
}

std::string QuotedName(std::string const& name) {
    std::ostringstream text;
    text << std::quoted(name.empty() ? "file" : name);
    return text.str();
}

void AppendParts(MailMessage const& message, std::string& text) {
    std::string const boundary = ChooseBoundary(message);
    text += "Content-Type: multipart/mixed;\r\n boundary=\"" + boundary + "\"\r\n\r\n";
    text += "This is a multi-part message in MIME format.\r\n";

    text += "--" + boundary + "\r\n";
    text += BodyPart(message.body, "UTF-8; format=flowed") + "\r\n";

    for (MailMessage::Attachment const& attachment : message.attachments) {
        std::string const name = QuotedName(attachment.name);
        text += "\r\n--" + boundary + "\r\n";
        text += "Content-Type: application/octet-stream;\r\n name=" + name + "\r\n";
        text += "Content-Transfer-Encoding: base64\r\n";
        text += "Content-Disposition: attachment;\r\n filename=" + name + "\r\n\r\n";
        text += WithWireLineEnds(attachment.base64, kMaxBase64Line);
    }
    text += "\r\n--" + boundary + "--\r\n";
}

}  // namespace

bool MailMessage::HasSafeHeaders() const {
    return std::ranges::all_of(std::initializer_list<std::string_view>{from, to, cc, bcc, subject}, IsOneLine) &&
           std::ranges::all_of(attachments, IsOneLine, &Attachment::name);
}

bool MailMessage::HasRecipients() const { return (to + cc + bcc).find_first_not_of(", \t") != std::string::npos; }

std::string MailMessage::Sender() const { return AddressOf(from); }

std::vector<std::string> MailMessage::Recipients() const {
    std::vector<std::string> recipients;
    for (std::string const* list : {&to, &cc, &bcc}) {
        std::ranges::transform(MailboxesIn(*list), std::back_inserter(recipients), AddressOf);
    }
    return recipients;
}

std::string MailMessage::Compose(std::time_t time) const {
    std::string text = Headers(*this, DateText(time));
    if (!attachments.empty()) {
        AppendParts(*this, text);
    } else if (!body.empty()) {
        text += BodyPart(body, IsAscii(body) ? "us-ascii" : "UTF-8");
    }
    return text;
}

}  // namespace qmx
