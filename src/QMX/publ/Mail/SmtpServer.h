#pragma once

#include <string>

namespace qmx {

struct MailMessage;

/// Where mail is handed in, and how.
struct SmtpServer {
    std::string url;  ///< Scheme, host and optional port.
    int port = 0;
    int timeout = 0;      ///< Seconds for the whole transfer; 0 is no limit.
    bool useTLS = false;  ///< When set, nothing is sent to a server that cannot encrypt.
    bool verifyTLS = true;
    std::string user;
    std::string password;

    /// Sends the message, dated now, and returns libcurl's result code.
    [[nodiscard]] int Submit(MailMessage const& message) const;
};

}  // namespace qmx
