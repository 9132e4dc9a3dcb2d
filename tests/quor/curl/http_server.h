#pragma once

#include <cstdlib>
#include <string>

#include "quor/curl/CurlRequest.h"
#include "tests/support/qmx/ChildProcess.h"
#include "tests/support/runtime.h"

namespace quor::test {

/// Runs `http_server.py`, which says what each mode is and what each path answers.
class Server {
public:
    explicit Server(std::string const& mode = "plain")
        : process_({"/usr/bin/python3", HTTP_SERVER, mode}),
          root_((mode == "plain" ? "http://127.0.0.1:" : "https://127.0.0.1:") + process_.ReadLine()) {
        setenv("no_proxy", "127.0.0.1,localhost", 1);
    }

    std::string const& root() const { return root_; }

    CurlRequest request(std::string const& path, char const* method = "GET", ByteArray const& body = {}) const {
        CurlRequest made(root_ + path);
        made.setHttpMethod(method);
        made.setBody(body);
        return made;
    }

private:
    qmx::test::ChildProcess process_;
    std::string const root_;
};

inline std::string text_of(Result<CurlResponse> const& response) {
    return std::string(response.unwrap().data().view());
}

}  // namespace quor::test
