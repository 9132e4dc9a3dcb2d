#pragma once

#include "quor/builtins/collections/List.h"
#include "quor/builtins/collections/Tuple.h"
#include "quor/builtins/protocols/collections/I_Map.h"
#include "quor/curl/CurlResponse.h"

namespace quor::internal {

/// A name, a MIME type and the data.
using mime_part = Tuple<String, String, ByteArray>;

/// Runs one transfer to its end, following up to 30 redirects, and from https to https only. Any scheme but http and
/// https is an Error. It shares nothing with any other. On a worker of a thread pool, it ends with an Error when that
/// pool is stopped.
///
/// A line break or a NUL in the URL, the method, a header or a part's type is an Error, and nothing is sent.
Result<CurlResponse> perform_transfer(String const& url, String const& method, I_Map<String, String> const& headers,
                                      ByteArray const& body, List<mime_part> const& parts, bool verify_tls) noexcept;

}  // namespace quor::internal
