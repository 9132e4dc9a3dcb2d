// Small HTTP requests to a server on this machine, beside libcurl itself.

#include <arpa/inet.h>
#include <curl/curl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <array>
#include <string>
#include <string_view>
#include <tuple>

#include "bench/comparison.h"
#include "quor/core/module/quor_init.h"
#include "quor/curl/CurlRequest.h"

namespace {

constexpr std::string_view answer = "HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: 5\r\n\r\nsmall";

/// Answers each connection's request in a process of its own, which ends with this one. Returns the URL.
std::string start_server() {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t length = sizeof(address);
    int const listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    if (bind(listener, reinterpret_cast<sockaddr*>(&address), length) != 0 || listen(listener, 16) != 0 ||
        getsockname(listener, reinterpret_cast<sockaddr*>(&address), &length) != 0)
        return {};
    if (fork() == 0) {
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        std::array<char, 4096> request;  // Holds a whole one, which comes in one piece.
        for (int client; (client = accept(listener, nullptr, nullptr)) >= 0; close(client))
            if (read(client, request.data(), request.size()) > 0)
                std::ignore = write(client, answer.data(), answer.size());
        _exit(1);
    }
    close(listener);
    setenv("no_proxy", "127.0.0.1", 1);
    return "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port));
}

size_t append(char* data, size_t size, size_t count, void* body) {
    static_cast<std::string*>(body)->append(data, size * count);
    return size * count;
}

size_t get_with_curl(std::string const& url) {
    CURL* const request = curl_easy_init();
    std::string body;
    curl_easy_setopt(request, CURLOPT_URL, url.c_str());
    curl_easy_setopt(request, CURLOPT_WRITEFUNCTION, append);
    curl_easy_setopt(request, CURLOPT_WRITEDATA, &body);
    curl_easy_perform(request);
    curl_easy_cleanup(request);
    return body.size();
}

size_t get_with_ours(std::string const& url) {
    return quor::CurlRequest(url.c_str()).perform().unwrap().data().view().size();
}

template <size_t (*Get)(std::string const&)>
void small_request(benchmark::State& state) {
    static std::string const url = start_server();
    if (!quor_init()) return state.SkipWithError("the runtime did not start");
    for (auto _ : state)
        if (Get(url) != 5) return state.SkipWithError("the request failed");
}

bench::Comparison const request("small_http_request", 1.3, small_request<get_with_ours>, small_request<get_with_curl>);

}  // namespace
