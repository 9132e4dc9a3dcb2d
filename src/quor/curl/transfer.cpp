#include "quor/curl/transfer.h"

#include <curl/curl.h>
#include <locale.h>
#include <strings.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdio>
#include <exception>
#include <memory>
#include <string>
#include <string_view>

#include "quor/builtins/lazy/thread_pool.h"
#include "quor/core/bytes/object_value_byte_array.h"
#include "quor/core/error/Error.h"
#include "quor/core/module/main_thread.h"

namespace quor::internal {
namespace {

using namespace std::string_view_literals;

constexpr long kMaxRedirects = 30;

/// Up to here, asking whether the server wants the body costs more than sending it. The library does so for a POST.
constexpr size_t kMaxUnannouncedBody = 1 << 20;

/// Headers that the library sends by itself, or that some servers refuse if they are empty.
constexpr std::array kLeftOutIfEmpty{"Accept",           "Authorization",       "Content-Type",     "Expect",
                                     "Proxy-Connection", "Proxy-Authorization", "Transfer-Encoding"};

/// A server may announce any length, so no more than this is reserved for a response's body before it arrives.
constexpr size_t kMaxReserved = 1 << 30;
constexpr std::chrono::milliseconds kYieldInterval(50);

template <class T, void (*Free)(T*)>
using owned = std::unique_ptr<T, std::integral_constant<decltype(Free), Free>>;

void check(CURLcode code) {
    if (code == CURLE_OUT_OF_MEMORY) throw std::bad_alloc();
    if (code != CURLE_OK) throw Error(curl_easy_strerror(code));
}

template <class T>
T* check(T* allocated) {
    if (!allocated) throw std::bad_alloc();
    return allocated;
}

bool is_blank(std::string_view text) { return text.find_first_not_of(" \t") == text.npos; }

/// The text for a place in the request's head, where a line break would start a header of the caller's choosing.
/// The message leaves the text out, as it may hold a secret.
std::string one_line(String const& text, char const* place) {
    std::string line = text.toStdString();
    if (line.find_first_of("\r\n\0"sv) != line.npos) throw Error("Invalid character in the {}."_string.arg(place));
    return line;
}

/// What follows the line's first space.
std::string_view after_space(std::string_view line) {
    size_t const space = line.find(' ');
    return space == line.npos ? std::string_view() : line.substr(space + 1);
}

/// The request's body, which the library reads in place.
struct read_cursor {
    std::string_view body;
    size_t next = 0;
};

size_t curl_read_callback(char* buffer, size_t size, size_t count, void* state) noexcept {
    auto& cursor = *static_cast<read_cursor*>(state);
    size_t const copied = cursor.body.copy(buffer, size * count, cursor.next);
    cursor.next += copied;
    return copied;
}

/// A redirect may have the body sent again.
int curl_seek_callback(void* state, curl_off_t offset, int origin) noexcept {
    auto& cursor = *static_cast<read_cursor*>(state);
    if (origin != SEEK_SET || offset < 0 || offset > std::ssize(cursor.body)) return CURL_SEEKFUNC_FAIL;
    cursor.next = static_cast<size_t>(offset);
    return CURL_SEEKFUNC_OK;
}

// Taking fewer bytes than were given ends the transfer with an error.

/// The response's body. One that has the announced length is received in place, and needs no copy.
class received_body {
public:
    explicit received_body(CURL* request) noexcept : request_(request) {}

    void append(std::string_view data) {
        if (data.size() > capacity() - length_)
            grow(std::max({length_ + data.size(), 2 * capacity(), std::min(announced_length(), kMaxReserved)}));
        length_ += data.copy(storage_->own_bytes() + length_, data.size());
    }

    ByteArray bytes() const {
        if (length_ == 0) return {};
        return as_handle<ByteArray>(length_ == capacity() ? storage_
                                                          : object_value_byte_array::create(storage_->data(), length_));
    }

private:
    size_t capacity() const noexcept { return storage_ ? storage_->length() : 0; }

    size_t announced_length() const {
        curl_off_t length = 0;
        check(curl_easy_getinfo(request_, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length));
        return static_cast<size_t>(std::max<curl_off_t>(length, 0));
    }

    void grow(size_t capacity) {
        auto larger = object_value_byte_array::create(nullptr, capacity);
        if (storage_) std::copy_n(storage_->own_bytes(), length_, larger->own_bytes());
        storage_ = std::move(larger);
    }

    CURL* const request_;
    instance_ptr<object_value_byte_array> storage_;
    size_t length_ = 0;
};

size_t curl_write_callback(char* data, size_t size, size_t count, void* body) noexcept try {
    static_cast<received_body*>(body)->append({data, size * count});
    return size * count;
} catch (std::exception const&) {
    return 0;
}

struct head_observer {
    CURL* request = nullptr;
    std::string status_text;
    bool has_ended = false;
};

size_t curl_header_callback(char* data, size_t size, size_t count, void* state) noexcept try {
    std::string_view const line(data, size * count);
    auto& observer = *static_cast<head_observer*>(state);
    if (line == "\r\n" || line == "\n") observer.has_ended = true;
    if (!line.starts_with("HTTP/")) return line.size();

    observer.has_ended = false;
    std::string_view const status = after_space(line.substr(0, line.find_last_not_of("\r\n") + 1));
    observer.status_text = after_space(status);

    // "See Other" is answered with a GET, but the library would repeat a method that it knows only by name.
    if (status.starts_with("303")) check(curl_easy_setopt(observer.request, CURLOPT_CUSTOMREQUEST, nullptr));
    return line.size();
} catch (std::exception const&) {
    return 0;
}

/// What the yield hook has thrown, and the locale in which it runs.
struct yielding {
    std::exception_ptr interruption;
    locale_t own_locale = nullptr;
};

/// Called at least once a second while the transfer runs, and for each piece of data. The main thread yields meanwhile,
/// as it does whenever it waits for a lazy value.
int curl_progress_callback(void* state, curl_off_t, curl_off_t, curl_off_t, curl_off_t) noexcept {
    // For all requests together: a yield in each would slow down small ones, and without any no host could stop them.
    static constinit std::chrono::steady_clock::time_point next_yield;
    auto& [interruption, own_locale] = *static_cast<yielding*>(state);
    auto const now = std::chrono::steady_clock::now();
    if (is_main_thread() && now >= next_yield) {
        next_yield = now + kYieldInterval;  // The hook may make requests too.
        locale_t const locale = uselocale(own_locale);
        try {
            yield();
        } catch (...) {
            interruption = std::current_exception();
        }
        own_locale = uselocale(locale);
        next_yield = std::chrono::steady_clock::now() + kYieldInterval;
    }
    return interruption || thread_pool::is_stopping() ? 1 : 0;
}

/// One easy handle and all that it points to. Every failure is thrown as an Error.
class transfer {
public:
    explicit transfer(String const& url) {
        easy_.reset(curl_easy_init());  // Initialises the library too.
        if (!easy_) throw Error("Unable to initialize cURL."_string);
        head_.request = easy_.get();
        set(CURLOPT_NOSIGNAL, 1L);
        std::string const line = one_line(url, "URL");
        set(CURLOPT_URL, line.c_str());
        set(CURLOPT_PROTOCOLS_STR, "http,https");  // Also after a redirect.
        is_secure_ = strncasecmp(line.c_str(), "https:", 6) == 0;
    }

    transfer(transfer const&) = delete;

    void set_headers(I_Map<String, String> const& headers, bool has_body, bool has_parts) {
        for (auto const& header : headers) {
            std::string const name = one_line(header.at<0>(), "header");
            std::string const value = one_line(header.at<1>(), "header");
            bool const is_empty = is_blank(value);
            auto const is_named = [&](char const* other) { return strcasecmp(name.c_str(), other) == 0; };
            // The library counts a body itself. Another count would also go out with the GET after a redirect, and the
            // server would wait for that many bytes.
            if ((has_body || is_empty) && is_named("Content-Length")) continue;
            // No server takes a request without its host, or can read parts without the boundary that their type names.
            if (is_empty && (is_named("Host") || (has_parts && is_named("Content-Type")))) continue;
            // To the library, "Name:" asks to leave a header out, also its own, and "Name;" to send it empty.
            bool const goes_empty = is_empty && !is_blank(name) && std::ranges::none_of(kLeftOutIfEmpty, is_named);
            add_header_line(goes_empty ? name + ";" : name + ": " + value);
        }
        // Headers and body may hold secrets, which a redirect to plain HTTP would send in the clear. The library itself
        // withholds only logins and cookies.
        if (is_secure_ && (headers_ || has_body)) set(CURLOPT_REDIR_PROTOCOLS_STR, "https");
        // Over HTTP/2, the library may fail or loop for ever if the server answers before it has read the whole body.
        if (has_body) set(CURLOPT_HTTP_VERSION, long{CURL_HTTP_VERSION_1_1});
    }

    /// Parts take the place of `body`, which must outlive the transfer. With them, a GET becomes a POST.
    void set_method(String const& given, std::string_view body, List<mime_part> const& parts) {
        std::string const method = one_line(given.toUpper(), "method");
        if (method == "HEAD") return set(CURLOPT_NOBODY, 1L);
        if (method.empty() || method == "GET" || method == "POST") {
            if (!parts.isEmpty()) return post_parts(parts);
            if (method == "POST") post(body);
            // A script that reads the method from a missing setting gives none. A GET would succeed without the body.
            if (method.empty() && !body.empty()) throw Error("A body needs an HTTP method, such as POST."_string);
        } else if (method == "PUT" && parts.isEmpty()) {
            upload(body);
        } else {
            set(CURLOPT_CUSTOMREQUEST, method.c_str());
            if (!parts.isEmpty()) return post_parts(parts);
            if (!body.empty()) upload(body);
        }
    }

    CurlResponse run(bool verify_tls) {
        set(CURLOPT_HTTPHEADER, headers_.get());
        set(CURLOPT_SSL_VERIFYPEER, verify_tls ? 1L : 0L);
        set(CURLOPT_SSL_VERIFYHOST, verify_tls ? 2L : 0L);
        set(CURLOPT_CONNECTTIMEOUT, 0L);
        set(CURLOPT_DNS_CACHE_TIMEOUT, 0L);
        set(CURLOPT_FOLLOWLOCATION, 1L);
        set(CURLOPT_MAXREDIRS, kMaxRedirects);
        set(CURLOPT_SERVER_RESPONSE_TIMEOUT, 0L);
        set(CURLOPT_TIMEOUT, 0L);
        set(CURLOPT_TCP_KEEPALIVE, 1L);  // Otherwise a request to a machine that has gone away never ends.
        set(CURLOPT_ERRORBUFFER, error_.data());
        set(CURLOPT_WRITEFUNCTION, curl_write_callback);
        received_body received(easy_.get());
        set(CURLOPT_WRITEDATA, &received);
        set(CURLOPT_HEADERFUNCTION, curl_header_callback);
        set(CURLOPT_HEADERDATA, &head_);
        set(CURLOPT_XFERINFOFUNCTION, curl_progress_callback);
        set(CURLOPT_XFERINFODATA, &yielding_);
        set(CURLOPT_NOPROGRESS, 0L);

        // The library reads host names in the character set of the thread's locale: in another one than UTF-8, a name
        // with other letters than ASCII's would fail, or be that of another host.
        static locale_t const utf8 = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
        yielding_.own_locale = uselocale(utf8);
        CURLcode const result = curl_easy_perform(easy_.get());
        uselocale(yielding_.own_locale);
        if (yielding_.interruption) std::rethrow_exception(yielding_.interruption);
        if (result != CURLE_OK && error_.front()) throw Error(String::fromUtf8(error_.data()));
        check(result);
        // The library reports success even if the connection ends within the headers.
        if (!head_.has_ended) check(CURLE_RECV_ERROR);
        return response(received.bytes());
    }

private:
    template <class T>
    void set(CURLoption option, T value) {
        check(curl_easy_setopt(easy_.get(), option, value));
    }

    void add_header_line(std::string const& line) {
        curl_slist* const head = check(curl_slist_append(headers_.get(), line.c_str()));
        if (!headers_) headers_.reset(head);
    }

    void post(std::string_view body) {
        set(CURLOPT_POST, 1L);
        set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(body.size()));
        set(CURLOPT_POSTFIELDS, body.empty() ? "" : body.data());
    }

    void post_parts(List<mime_part> const& parts) {
        mime_.reset(check(curl_mime_init(easy_.get())));
        for (mime_part const& part : parts) {
            ByteArray const data = part.at<2>();
            curl_mimepart* const added = check(curl_mime_addpart(mime_.get()));
            check(curl_mime_name(added, part.at<0>().toStdString().c_str()));
            check(curl_mime_type(added, one_line(part.at<1>(), "MIME type").c_str()));
            check(curl_mime_data(added, data.isEmpty() ? "" : data.view().data(), data.view().size()));
        }
        set(CURLOPT_MIMEPOST, mime_.get());
    }

    /// Also for an empty body: without a reader, the library would send the host's standard input.
    void upload(std::string_view body) {
        cursor_.body = body;
        set(CURLOPT_UPLOAD, 1L);
        set(CURLOPT_READFUNCTION, curl_read_callback);
        set(CURLOPT_READDATA, &cursor_);
        set(CURLOPT_SEEKFUNCTION, curl_seek_callback);
        set(CURLOPT_SEEKDATA, &cursor_);
        set(CURLOPT_INFILESIZE_LARGE, static_cast<curl_off_t>(body.size()));
        // Without a value it only keeps the library from adding one. The caller's own comes first, and counts.
        if (body.size() <= kMaxUnannouncedBody) add_header_line("Expect:");
    }

    CurlResponse response(ByteArray const& data) const {
        long status = 0;
        check(curl_easy_getinfo(easy_.get(), CURLINFO_RESPONSE_CODE, &status));
        CurlResponse response(static_cast<int>(status), data);
        response.setStatusText(String::fromUtf8(head_.status_text));

        if (char* url = nullptr; curl_easy_getinfo(easy_.get(), CURLINFO_EFFECTIVE_URL, &url) == CURLE_OK)
            response.setUrl(url);
        if (long count = 0; curl_easy_getinfo(easy_.get(), CURLINFO_REDIRECT_COUNT, &count) == CURLE_OK)
            response.setRedirectCount(static_cast<int>(count));
        return response;
    }

    std::array<char, CURL_ERROR_SIZE> error_{};
    read_cursor cursor_;
    yielding yielding_;
    head_observer head_;
    bool is_secure_ = false;

    owned<CURL, curl_easy_cleanup> easy_;
    owned<curl_mime, curl_mime_free> mime_;
    owned<curl_slist, curl_slist_free_all> headers_;
};

}  // namespace

Result<CurlResponse> perform_transfer(String const& url, String const& method, I_Map<String, String> const& headers,
                                      ByteArray const& body, List<mime_part> const& parts, bool verify_tls) noexcept {
    return catching([&]() -> Result<CurlResponse> {
        transfer request(url);
        request.set_headers(headers, !body.isEmpty() || !parts.isEmpty(), !parts.isEmpty());
        request.set_method(method, body.view(), parts);
        return request.run(verify_tls);
    });
}

}  // namespace quor::internal
