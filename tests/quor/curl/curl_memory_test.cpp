#include <curl/curl.h>

#include "quor/builtins/lazy/Computed.h"
#include "tests/quor/curl/http_server.h"
#include "tests/support/faults/fault.h"

namespace quor::test {
namespace {

TEST(CurlRequest, GoesOutWholeOrFailsWhenMemoryRunsOut) {
    // OpenSSL 3.5 waits for itself for ever if memory runs out while it starts.
    ASSERT_EQ(curl_global_init(CURL_GLOBAL_DEFAULT), CURLE_OK);

    Server const server;
    CurlRequest const request = server.request("/", "PUT", "body");
    request.addHeader("X-Test", u"secret");
    auto const send = [&]() -> Any { return internal::evaluate_result(request.perform()); };
    auto const attempt = [&](faults::fault& planned) {
        Any const outcome = planned.during([&] { return internal::catching(send); });
        if (CurlResponse const response = CurlResponse::cast(outcome)) {
            EXPECT_EQ(text_of(response), "PUT secret body");
        } else {
            EXPECT_TRUE(Error::cast(outcome)) << outcome;
        }
    };
    faults::for_each_fault(faults::resource::memory, attempt, faults::growth::allowed);
    EXPECT_EQ(text_of(request.perform()), "PUT secret body");
}

}  // namespace
}  // namespace quor::test
