#pragma once

#include "quor/builtins/protocols/I_Cloneable.h"
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/text/String.h"

namespace quor {

/// The outcome of a transfer that completed, whatever its status.
///
/// A property that cannot be read gives an empty value, and a write that fails is dropped.
class CurlResponse : public internal::handle<CurlResponse, I_Cloneable> {
public:
    using handle::handle;
    CurlResponse(int status, ByteArray const& data);

    CurlResponse clone() const;
    CurlResponse deepClone() const;

    ByteArray data() const;
    void setData(ByteArray const& data) const;

    int redirectCount() const;
    void setRedirectCount(int count) const;

    int status() const;
    void setStatus(int status) const;

    /// The reason phrase of the last status line.
    String statusText() const;
    void setStatusText(String const& text) const;

    /// The last URL that was asked for.
    String url() const;
    void setUrl(String const& url) const;

    static internal::native_class definition;
};

}  // namespace quor
