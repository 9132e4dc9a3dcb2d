#include "QMX/publ/Mail/SmtpServer.h"

#include <curl/curl.h>
#include <locale.h>

#include <chrono>
#include <memory>
#include <new>
#include <string_view>

#include "QMX/publ/Mail/MailMessage.h"

namespace qmx {
namespace {

constexpr long kMaxRedirects = 50;

using StringList = std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)>;

StringList MakeStringList(std::vector<std::string> const& items) {
    StringList list(nullptr, curl_slist_free_all);
    for (std::string const& item : items) {
        curl_slist* const head = curl_slist_append(list.get(), item.c_str());
        if (!head) throw std::bad_alloc();
        if (!list) list.reset(head);
    }
    return list;
}

/// One libcurl transfer. It runs only if every option was accepted: a refused one may be the demand for encryption.
class Transfer {
public:
    Transfer() : mHandle(curl_easy_init(), curl_easy_cleanup), mResult(mHandle ? CURLE_OK : CURLE_SEND_ERROR) {}

    template <class Value>
    void Set(CURLoption option, Value value) {
        if (mResult == CURLE_OK) mResult = curl_easy_setopt(mHandle.get(), option, value);
    }

    long get_LastResponse() const {
        long code = 0;
        curl_easy_getinfo(mHandle.get(), CURLINFO_RESPONSE_CODE, &code);
        return code;
    }

    /// libcurl reads the domains of servers and addresses in the character set of the thread's locale: in another one
    /// than UTF-8, mail would fail, or go to another domain.
    CURLcode Perform() {
        static locale_t const utf8 = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
        locale_t const own = uselocale(utf8);
        CURLcode const result = mResult == CURLE_OK ? curl_easy_perform(mHandle.get()) : mResult;
        uselocale(own);
        return result;
    }

private:
    std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> mHandle;
    CURLcode mResult;
};

/// The handing over of one message, as far as it has got.
struct Delivery {
    using Clock = std::chrono::steady_clock;

    Delivery(std::string_view text, int timeout)
        : unsent(text),
          deadline(timeout > 0 ? Clock::now() + std::chrono::seconds(timeout) : Clock::time_point::max()) {}

    Transfer transfer;
    std::string_view unsent;
    Clock::time_point const deadline;

    /// Before the end of the message, the last response is that to an earlier command, and then that to `DATA`: 354.
    bool IsTaken() const { return unsent.empty() && transfer.get_LastResponse() == 250; }
};

size_t get_mail_data(char* buffer, size_t size, size_t count, void* delivery) {
    std::string_view& unsent = static_cast<Delivery*>(delivery)->unsent;
    size_t const copied = unsent.copy(buffer, size * count);
    unsent.remove_prefix(copied);
    return copied;
}

/// libcurl's own time limit ends with the message, and would leave a server two minutes to answer the farewell.
int IsOverdue(void* delivery, curl_off_t, curl_off_t, curl_off_t, curl_off_t) {
    return Delivery::Clock::now() >= static_cast<Delivery const*>(delivery)->deadline;
}

}  // namespace

int SmtpServer::Submit(MailMessage const& message) const {
    std::string const text = message.Compose(std::time(nullptr));
    StringList const recipients = MakeStringList(message.Recipients());

    Delivery delivery(text, timeout);
    Transfer& transfer = delivery.transfer;
    transfer.Set(CURLOPT_NOSIGNAL, 1L);  // Transfers of several threads could leave SIGPIPE ignored.
    transfer.Set(CURLOPT_PROTOCOLS_STR, "smtp,smtps");
    transfer.Set(CURLOPT_URL, url.c_str());
    transfer.Set(CURLOPT_UPLOAD, 1L);
    transfer.Set(CURLOPT_NETRC, long{CURL_NETRC_OPTIONAL});
    transfer.Set(CURLOPT_MAXREDIRS, kMaxRedirects);
    transfer.Set(CURLOPT_TCP_KEEPALIVE, 1L);
    transfer.Set(CURLOPT_MAIL_FROM, message.Sender().c_str());
    transfer.Set(CURLOPT_MAIL_RCPT, recipients.get());
    transfer.Set(CURLOPT_TIMEOUT, long{timeout});
    transfer.Set(CURLOPT_PORT, long{port});
    transfer.Set(CURLOPT_VERBOSE, 0L);
    if (useTLS) {
        transfer.Set(CURLOPT_USE_SSL, long{CURLUSESSL_ALL});
        transfer.Set(CURLOPT_SSL_VERIFYPEER, verifyTLS ? 1L : 0L);
        transfer.Set(CURLOPT_SSL_VERIFYHOST, verifyTLS ? 2L : 0L);
        transfer.Set(CURLOPT_SSLVERSION, long{CURL_SSLVERSION_DEFAULT});
        transfer.Set(CURLOPT_SSL_SESSIONID_CACHE, 1L);
    }
    if (!user.empty()) {
        transfer.Set(CURLOPT_USERNAME, user.c_str());
        transfer.Set(CURLOPT_PASSWORD, password.c_str());
    }
    transfer.Set(CURLOPT_READDATA, &delivery);
    transfer.Set(CURLOPT_READFUNCTION, &get_mail_data);
    transfer.Set(CURLOPT_FORBID_REUSE, 1L);  // The farewell is then part of the transfer, and not of its clean-up.
    transfer.Set(CURLOPT_NOPROGRESS, 0L);
    transfer.Set(CURLOPT_XFERINFODATA, &delivery);
    transfer.Set(CURLOPT_XFERINFOFUNCTION, &IsOverdue);
    CURLcode const result = transfer.Perform();
    if (result != CURLE_ABORTED_BY_CALLBACK) return result;
    return delivery.IsTaken() ? CURLE_OK : CURLE_OPERATION_TIMEDOUT;
}

}  // namespace qmx
