#pragma once

#include "quor/builtins/protocols/collections/I_Map.h"
#include "quor/curl/CurlResponse.h"

namespace quor {

/// An HTTP request, which can be changed and performed any number of times.
///
/// A property that cannot be read gives that of a new request, and a write that fails is dropped.
class CurlRequest : public internal::handle<CurlRequest, I_Cloneable> {
public:
    using handle::handle;
    explicit CurlRequest(String const& url);

    CurlRequest clone() const;
    CurlRequest deepClone() const;

    /// Replaces the value of a header of exactly that name.
    void addHeader(String const& name, String const& value) const;
    void addMimePart(String const& name, String const& mimeType, ByteArray const& data) const;

    /// A lazy value over a copy of the request. Its first evaluation makes the transfer, which blocks and has no
    /// time limit. An HTTP error status is a response like any other.
    Result<CurlResponse> perform() const;

    ByteArray body() const;
    void setBody(ByteArray const& body) const;

    /// Both copy the map.
    I_Map<String, String> headers() const;
    void setHeaders(I_Map<String, String> const& headers) const;

    /// In any case of letters.
    String httpMethod() const;
    void setHttpMethod(String const& method) const;

    String url() const;
    void setUrl(String const& url) const;

    /// Whether the server's certificate and host name are verified.
    bool verifyTls() const;
    void setVerifyTls(bool verify) const;

    static internal::native_class definition;
};

}  // namespace quor
