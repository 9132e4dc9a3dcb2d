#include "quor/curl/CurlRequest.h"

#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/lazy/Computed.h"
#include "quor/builtins/scalars/Integer.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/error/out_of_memory.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/module/module_builder.h"
#include "quor/curl/transfer.h"

namespace quor {
namespace {

using Headers = HashMap<String, String>;
using internal::mime_part;

constinit meta_field<ByteArray> const $_body{"_body"};
constinit meta_field<Headers> const $_headers{"_headers"};
constinit meta_field<String> const $_http_method{"_http_method"};
constinit meta_field<List<mime_part>> const $_mime_parts{"_mime_parts"};
constinit meta_field<String> const $_url{"_url"};
constinit meta_field<Boolean> const $_verify_tls{"_verify_tls"};

constinit meta_method<None> const $addHeader{"addHeader"};
constinit meta_method<None> const $addMimePart{"addMimePart"};
constinit meta_method<CurlResponse> const $perform{"perform"};

constinit meta_property<ByteArray> const $$body{"body"};
constinit meta_property<I_Map<String, String>> const $$headers{"headers"};
constinit meta_property<String> const $$httpMethod{"httpMethod"};
constinit meta_property<String> const $$url{"url"};
constinit meta_property<Boolean> const $$verifyTls{"verifyTls"};

template <class T>
Result<T> read(CurlRequest const& request, meta_field<T> const& field) {
    return Result<T>::from(request.fieldValue(field));
}

/// Text or bytes. A small number would be converted too, and go out as the byte of that value.
class Content : public ByteArray {
public:
    using ByteArray::ByteArray;

    static bool accept(Any const& value, Any& out) {
        if (Integer::cast(value)) throw BadArgument(ByteArray::getType(), value);
        return internal::try_cast<ByteArray>(value, out);
    }
};

struct CurlRequest_Impl {
    static void init(CurlRequest const& self, String const& url) { self.setFieldValue($_url, url); }

    static Result<None> addHeader(CurlRequest const& self, String const& name, String const& value) {
        return read(self, $_headers).unwrap().set(name, value);
    }

    static Result<None> addMimePart(CurlRequest const& self, String const& name, String const& mime_type,
                                    Content const& data) {
        return read(self, $_mime_parts).unwrap().append(mime_part(name, mime_type, data));
    }

    static ByteArray body(CurlRequest const& self) { return read(self, $_body).unwrap(); }
    /// Takes any value, as the usual refusal would show it, and a body holds secrets.
    static Result<None> setBody(CurlRequest const& self, Any const& body) {
        // The field refuses None.
        return Result<None>::from(self.setFieldValue($_body, Integer::cast(body) ? Any() : body));
    }

    static I_Map<String, String> headers(CurlRequest const& self) {
        return internal::unless_out_of_memory(read(self, $_headers)).unwrapOr().toHashMap<String, String>();
    }

    /// Takes any value, as the usual refusal would show it, and headers hold secrets.
    static Result<None> setHeaders(CurlRequest const& self, Any const& given) {
        auto const refuse = [](char const* expected, Any const& refused) -> Result<None> {
            if (Error const error = Error::cast(refused)) return error;
            return BadArgument("Expected {} but got '{}' instead."_string.arg(expected, class_of(refused).name()));
        };
        I_Map_Generic headers = I_Map_Generic::cast(given);
        if (!headers) headers = I_Map_Generic::cast(I_Map<String, String>::getClass().coerce(given));
        if (!headers) return refuse("a map of texts", given);

        Headers const copy;
        for (Any const& key : headers.keys().unwrap()) {
            Any const value = headers.get(key).unwrap();
            for (Any const& text : {key, value})
                if (!String::cast(text)) return refuse("the texts of a header", text);
            copy.set(String::cast(key), String::cast(value)).unwrap();
        }
        return Result<None>::from(self.setFieldValue($_headers, copy));
    }

    static Result<CurlResponse> perform(CurlRequest const& self) {
        CurlRequest const snapshot = Result<CurlRequest>::from(I_Cloneable::clonePersistentFields(self)).unwrap();
        return Computed<CurlResponse>(closure([snapshot] {
            // A part that cannot be read fails the request: without it, something else would be sent.
            return internal::perform_transfer($$url(snapshot).unwrap(), $$httpMethod(snapshot).unwrap(),
                                              $$headers(snapshot).unwrap(), $$body(snapshot).unwrap(),
                                              read(snapshot, $_mime_parts).unwrap(),
                                              $$verifyTls(snapshot).unwrap().value());
        }));
    }
};

void define_class(internal::class_builder& c) {
    using Impl = CurlRequest_Impl;
    c.parent_module("quor.curl").doc("A request using libcurl.").extends<I_Cloneable>();
    c.field($_body).persistent();
    c.field($_headers).persistent();
    c.field($_http_method).persistent().initial_value("GET");
    c.field($_mime_parts).persistent();
    c.field($_url).persistent();
    c.field($_verify_tls).persistent().initial_value(true);

    c.method<&I_Cloneable::clonePersistentFields>(I_Cloneable::$clone).overrides<I_Cloneable>();
    c.method<&I_Cloneable::deepClonePersistentFields>(I_Cloneable::$deepClone).overrides<I_Cloneable>();
    c.method<&Impl::init>(Any::$__init__, "self, url");
    c.method<&Impl::addHeader>($addHeader, "self, name, value").doc("Add a header to the request.");
    c.method<&Impl::addMimePart>($addMimePart, "self, name, mimeType, data")
        .doc("Creates and appends a new mime part.");
    c.method<&Impl::perform>($perform).doc("Perform the request and return the response body.");

    c.property<&Impl::body, &Impl::setBody>($$body).doc("The body of the request.");
    c.property<&Impl::headers, &Impl::setHeaders>($$headers).doc("A map of headers to include in the request.");
    c.property($$httpMethod).get_set($_http_method).doc("The HTTP method to use for the request (e.g., GET, POST).");
    c.property($$url).get_set($_url).doc("The URL to request.");
    c.property($$verifyTls)
        .get_set($_verify_tls)
        .protects()
        .doc("Whether the server's certificate and host name are verified.");
}

internal::class_registration const registration(CurlRequest::definition);

}  // namespace

constinit internal::native_class CurlRequest::definition{kCast, {.name = "CurlRequest", .define = define_class}};

CurlRequest::CurlRequest(String const& url)
    : handle(internal::unchecked, Result<CurlRequest>::from(getClass()(url)).unwrap()) {}

CurlRequest CurlRequest::clone() const { return Option<CurlRequest>::cast(I_Cloneable::clone()).unwrap(); }
CurlRequest CurlRequest::deepClone() const { return Option<CurlRequest>::cast(I_Cloneable::deepClone()).unwrap(); }

void CurlRequest::addHeader(String const& name, String const& value) const {
    std::ignore = $addHeader(*this, name, value);
}

void CurlRequest::addMimePart(String const& name, String const& mimeType, ByteArray const& data) const {
    std::ignore = $addMimePart(*this, name, mimeType, data);
}

Result<CurlResponse> CurlRequest::perform() const { return $perform(*this); }

ByteArray CurlRequest::body() const { return $$body(*this).unwrapOr(); }
void CurlRequest::setBody(ByteArray const& body) const { setPropertyValue($$body, body); }

I_Map<String, String> CurlRequest::headers() const { return $$headers(*this).unwrapOr(Headers()); }
void CurlRequest::setHeaders(I_Map<String, String> const& headers) const { setPropertyValue($$headers, headers); }

String CurlRequest::httpMethod() const { return $$httpMethod(*this).unwrapOr("GET"); }
void CurlRequest::setHttpMethod(String const& method) const { setPropertyValue($$httpMethod, method); }

String CurlRequest::url() const { return $$url(*this).unwrapOr(); }
void CurlRequest::setUrl(String const& url) const { setPropertyValue($$url, url); }

bool CurlRequest::verifyTls() const { return $$verifyTls(*this).unwrapOr(Boolean(true)).value(); }
void CurlRequest::setVerifyTls(bool verify) const { setPropertyValue($$verifyTls, verify); }

}  // namespace quor
