#include <gmock/gmock.h>

#include <chrono>
#include <thread>

#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/lazy/Computed.h"
#include "quor/builtins/lazy/thread_pool.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/core/module/main_thread.h"
#include "tests/quor/curl/http_server.h"

namespace quor::test {
namespace {

TEST(CurlRequest, SendsEachMethodWithItsBody) {
    Server const server;
    struct {
        char const *method, *body, *echo;
    } const cases[] = {{"", "", "GET - "},
                       {"post", "x", "POST - x"},
                       {"POST", "", "POST - "},
                       {"Put", "", "PUT - "},
                       {"PATCH", "x", "PATCH - x"},
                       {"DELETE", "x", "DELETE - x"},
                       {"options", "", "OPTIONS - "},
                       {"HEAD", "", ""}};
    for (auto const& [method, body, echo] : cases)
        EXPECT_EQ(text_of(server.request("/", method, body).perform()), echo) << method;
    EXPECT_EQ(error_of(server.request("/", "", "x").perform()), "A body needs an HTTP method, such as POST.");
}

TEST(CurlRequest, SendsNoNumberAsTheByteOfThatValue) {
    CurlRequest const request("");
    EXPECT_THAT(error_of(request.setPropertyValue("body", 65)), testing::HasSubstr("ByteArray"));
    EXPECT_THAT(error_of(call(request, "addMimePart", "count", "text/plain", 65)), testing::HasSubstr("ByteArray"));
}

TEST(CurlRequest, ALargeBinaryBodyArrivesWholeAlsoAfterARedirectOrUnannounced) {
    Server const server;
    std::string body(2 << 20, '\0');
    for (size_t i = 0; i < body.size(); ++i) body[i] = static_cast<char>(i % 251);
    ByteArray const bytes(reinterpret_cast<unsigned char const*>(body.data()), std::ssize(body));
    for (char const* path : {"/redirect/307/echo", "/unannounced"})
        EXPECT_TRUE(text_of(server.request(path, "PUT", bytes).perform()) == "PUT - " + body) << path;
}

TEST(CurlRequest, MimePartsReplaceTheBodyAndKeepTheirOrderAndTheMethod) {
    Server const server;
    auto const echo_of = [&](char const* method) {
        CurlRequest const request = server.request("/", method, "replaced");
        request.addMimePart("z", "text/plain", "first");
        request.addMimePart("a", "text/plain", "second");
        return text_of(request.perform());
    };
    for (char const* method : {"POST", "PUT", "PATCH"}) {
        std::string const echo = echo_of(method);
        EXPECT_TRUE(echo.starts_with(method)) << echo;
        EXPECT_NE(echo.find("second"), echo.npos) << echo;
        EXPECT_LT(echo.find("first"), echo.find("second")) << echo;
    }
    EXPECT_EQ(echo_of("HEAD"), "");
}

TEST(CurlRequest, FollowsRedirectsToAnyStatusButNotForEver) {
    Server const server;
    CurlResponse const response = server.request("/redirect/302/redirect/301/missing").perform().unwrap();
    EXPECT_EQ(response.status(), 404);
    EXPECT_EQ(response.statusText(), "Not Here At All");
    EXPECT_EQ(response.redirectCount(), 2);
    EXPECT_TRUE(response.url().endsWith("/missing"_string));
    EXPECT_EQ(error_of(server.request("/loop").perform()), "Maximum (30) redirects followed");
}

TEST(CurlRequest, SeeOtherIsFetchedAndNothingElseIsDoneToIt) {
    Server const server;
    for (char const* method : {"GET", "POST", "PUT", "PATCH", "DELETE", "OPTIONS"}) {
        for (char const* body : {"", "x"})
            EXPECT_EQ(text_of(server.request("/redirect/303/items", method, body).perform()), "GET - ") << method;
        CurlRequest const with_part = server.request("/redirect/303/items", method);
        with_part.addMimePart("a", "text/plain", "b");
        EXPECT_EQ(text_of(with_part.perform()), "GET - ") << method;
    }
    CurlRequest const counted = server.request("/redirect/303/items", "PUT", "x");
    counted.addHeader("content-length", "1");
    EXPECT_EQ(text_of(counted.perform()), "GET - ");
    EXPECT_EQ(text_of(server.request("/redirect/307/redirect/303/items", "DELETE").perform()), "GET - ");
    EXPECT_EQ(text_of(server.request("/redirect/302/items", "DELETE").perform()), "DELETE - ");
}

TEST(CurlRequest, OnlyALargeBodyIsAnnouncedUnlessTheCallerAsksForIt) {
    Server const server;
    for (char const* method : {"POST", "PUT", "PATCH"}) {
        CurlRequest const request = server.request("/header/Expect", method, "x");
        EXPECT_EQ(text_of(request.perform()), "-") << method;
        request.addHeader("expect", "100-continue");
        EXPECT_EQ(text_of(request.perform()), "100-continue") << method;
    }
    EXPECT_EQ(text_of(server.request("/header/Expect", "PUT", ByteArray((1 << 20) + 1, 'x')).perform()),
              "100-continue");
}

TEST(CurlRequest, AnEmptyHeaderLeavesOutWhatWouldGoOutByItselfAndAnyOtherIsSent) {
    Server const server;
    std::string const host = server.root().substr(server.root().find("127"));
    std::pair<std::string, std::string> const arriving[] = {{"X-Test", ""},
                                                            {"Accept-Encoding", ""},
                                                            {"accept", "-"},
                                                            {"Content-Type", "-"},
                                                            {"Authorization", "-"},
                                                            {"Expect", "-"},
                                                            {"Transfer-Encoding", "-"},
                                                            {"Content-Length", "0"},
                                                            {"Host", host}};
    for (char const* value : {"", " "}) {
        CurlRequest const request = server.request("", "POST");
        for (char const* name : {"", " "}) request.addHeader(name, value);
        for (auto const& [name, arrives] : arriving) request.addHeader(name.c_str(), value);
        for (auto const& [name, arrives] : arriving) {
            request.setUrl(("http://user:password@" + host + "/header/" + name).c_str());
            EXPECT_EQ(text_of(request.perform()), arrives) << name;
        }
        request.setUrl((server.root() + "/header/Content-Type").c_str());
        request.addMimePart("a", "text/plain", "b");
        EXPECT_THAT(text_of(request.perform()), testing::StartsWith("multipart/form-data; boundary="));
    }
}

TEST(CurlRequest, ABodyGoesOutOverHttp1AlsoToAServerThatPrefersHttp2) {
    Server const server("http2");
    CurlRequest const request = server.request("/", "POST", "x"), form = server.request("/", "POST");
    form.addMimePart("a", "text/plain", "b");
    for (CurlRequest const& sent : {request, form}) {
        sent.setVerifyTls(false);
        EXPECT_TRUE(text_of(sent.perform()).starts_with("POST - "));
    }
}

TEST(CurlRequest, FailsWhenTheServerGoesAwayWithinTheHeaders) {
    Server const server;
    for (char const* method : {"GET", "HEAD"})
        EXPECT_EQ(error_of(server.request("/cut", method).perform()), "Failure when receiving data from the peer");
    EXPECT_EQ(text_of(server.request("/trailed").perform()), "x");
}

TEST(CurlRequest, NoticesThatTheMachineOfASilentServerHasGoneAway) {
    EXPECT_EQ(text_of(Server().request("/keep-alive").perform()), "True");
}

TEST(CurlRequest, SpeaksHttpAlone) {
    Server const server;
    std::string const target = "gopher://127.0.0.1:1/_x";
    EXPECT_THAT(error_of(CurlRequest("file:///etc/passwd").perform()), testing::HasSubstr("\"file\""));
    EXPECT_THAT(error_of(CurlRequest(target).perform()), testing::HasSubstr("\"gopher\""));
    EXPECT_THAT(error_of(server.request("/redirect/302/" + target).perform()), testing::HasSubstr("\"gopher\""));
    EXPECT_THAT(error_of(server.request("/redirect/302/ftp://127.0.0.1/").perform()), testing::HasSubstr("\"ftp\""));
}

TEST(CurlRequest, TransfersASnapshotOnceAndOnlyOnDemand) {
    Server const server;
    CurlRequest const request = server.request("/");
    request.addHeader("X-Test", "early");
    Result<CurlResponse> const pending = request.perform();
    request.addHeader("X-Test", "late");

    EXPECT_EQ(text_of(server.request("/count").perform()), "0");
    EXPECT_EQ(text_of(pending), "GET early ");
    EXPECT_EQ(text_of(pending), "GET early ");
    EXPECT_EQ(text_of(server.request("/count").perform()), "2");
}

TEST(CurlRequest, TwoTransfersRunAtOnce) {
    Server const server;
    Result<CurlResponse> const first = server.request("/meet").perform();
    Computed_Generic::cast(first).evaluateAsync({});
    EXPECT_EQ(server.request("/meet").perform().unwrap().status(), 200);
    EXPECT_EQ(first.unwrap().status(), 200);
}

TEST(CurlRequest, TheMainThreadAlsoYieldsDuringARowOfSmallRequests) {
    Server const server;
    static int yields = 0;
    auto* const previous = internal::g_yield.exchange([] { ++yields; });
    for (int i = 0; i < 10'000 && yields < 3; ++i) text_of(server.request("/").perform());
    internal::g_yield = previous;
    EXPECT_EQ(yields, 3);
}

TEST(CurlRequest, ASlowEventLoopLeavesTimeForTheTransfer) {
    Server const server;
    static int yields = 0;
    auto* const previous = internal::g_yield.exchange([] {
        ++yields;
        std::this_thread::sleep_for(std::chrono::milliseconds(60));
    });
    text_of(server.request("/", "PUT", ByteArray(4 << 20, 'x')).perform());
    internal::g_yield = previous;
    EXPECT_LT(yields, 20);
}

TEST(CurlRequest, StoppingAPoolEndsItsTransfers) {
    Server const server;
    Result<CurlResponse> const never_answered = server.request("/meet").perform();
    internal::thread_pool pool(1);
    pool.add_task(closure([&] { internal::unwrap(never_answered); }));
    for (int looks = 0; text_of(server.request("/count").perform()) == std::to_string(looks); ++looks) {
    }
    pool.stop();
    EXPECT_EQ(error_of(never_answered), "Callback aborted");
}

TEST(CurlRequest, ASecurePageMayRedirectToAPlainOneThatIsSentNothing) {
    Server const plain, secure("tls");
    std::string const path = "/redirect/307/" + plain.root() + "/";
    CurlRequest const page = secure.request(path), form = secure.request(path, "POST", "secret");
    CurlRequest const keyed = secure.request(path);
    keyed.addHeader("X-Api-Key", "secret");
    for (CurlRequest const& request : {page, form, keyed}) request.setVerifyTls(false);

    EXPECT_EQ(text_of(page.perform()), "GET - ");
    for (CurlRequest const& request : {form, keyed})
        EXPECT_THAT(error_of(request.perform()), testing::HasSubstr("Protocol \"http\""));
}

TEST(CurlRequest, ReadsTheNameOfAHostInAnyLocale) {
    Server const server;
    std::string const port = server.root().substr(server.root().rfind(':'));
    // The program's is "C", which has no such letter.
    EXPECT_EQ(text_of(CurlRequest("http://b\u00FCcher.localhost" + port).perform()), "GET - ");
}

TEST(CurlRequest, GoesOnVerifyingUntilItIsToldNotTo) {
    CurlRequest const request("https://localhost");
    Any const failing = Computed<Boolean>(closure([]() -> Result<Boolean> { return Error("failed"); }));
    for (Any const& missing : {Any(None()), Any(Undefined()), Any(""), failing}) {
        EXPECT_TRUE(BadArgument::cast(request.setPropertyValue("verifyTls", missing))) << missing;
        EXPECT_TRUE(request.verifyTls());
    }
    for (Any const& off : {Any(false), Any(0), Any(Computed<Boolean>(closure([] { return false; })))}) {
        request.setVerifyTls(true);
        EXPECT_FALSE(request.setPropertyValue("verifyTls", off)) << off;
        EXPECT_FALSE(request.verifyTls());
    }
}

TEST(CurlRequest, TakesAnyMapOfTextsAsItsHeadersAndShowsNoneThatItRefuses) {
    Server const server;
    CurlRequest const request = server.request("/");
    EXPECT_FALSE(request.setPropertyValue("headers", HashMap<I_Immutable, Any>{{"X-Test", "secret"}}));
    EXPECT_EQ(text_of(request.perform()), "GET secret ");
    for (Any const& refused : {Any(HashMap<I_Immutable, Any>{{"X-Test", ByteArray("secret")}}), Any("secret")}) {
        Any const error = request.setPropertyValue("headers", refused);
        EXPECT_TRUE(BadArgument::cast(error));
        EXPECT_THAT(error_of(error), testing::Not(testing::HasSubstr("secret")));
    }
}

TEST(CurlRequest, ALineBreakInTheHeadIsRefusedAndNothingIsSent) {
    Server const server;
    CurlRequest const header = server.request("/"), part = server.request("/");
    header.addHeader("X-Test", "a\r\nX-Injected: b");
    part.addMimePart("a", "text/plain\nX-Injected: b", "");
    for (CurlRequest const& request :
         {header, part, server.request("/", "GET / HTTP/1.1\r\nX:"), server.request("/\n")})
        EXPECT_TRUE(error_of(request.perform()).starts_with("Invalid character in the "));
    EXPECT_EQ(text_of(server.request("/count").perform()), "0");
}

TEST(CurlRequest, ASelfSignedServerIsRefusedUntilVerificationIsOff) {
    Server const server("tls");
    CurlRequest const request = server.request("/");
    EXPECT_TRUE(Error::cast(request.perform()));
    request.setVerifyTls(false);
    EXPECT_EQ(text_of(request.perform()), "GET - ");
}

TEST(CurlRequest, ReportsAHeaderThatItsMapRefuses) {
    CurlRequest const request("");
    call_quor("freeze", request.fieldValue("_headers"));
    EXPECT_EQ(error_of(call(request, "addHeader", Any("a"), Any("b"))), Error::frozen().what());
}

}  // namespace
}  // namespace quor::test
