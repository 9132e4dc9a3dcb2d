#include "quor/curl/CurlResponse.h"

#include "quor/core/class/builders/class_builder.h"
#include "quor/core/module/module_builder.h"

namespace quor {
namespace {

constinit meta_field<ByteArray> const $_data{"_data"};
constinit meta_field<Integer> const $_redirect_count{"_redirect_count"};
constinit meta_field<Integer> const $_status{"_status"};
constinit meta_field<String> const $_status_text{"_status_text"};
constinit meta_field<String> const $_url{"_url"};

constinit meta_property<ByteArray> const $$data{"data"};
constinit meta_property<Integer> const $$redirectCount{"redirectCount"};
constinit meta_property<Integer> const $$status{"status"};
constinit meta_property<String> const $$statusText{"statusText"};
constinit meta_property<String> const $$url{"url"};

struct CurlResponse_Impl {
    static void init(CurlResponse const& self, int32_t status, ByteArray const& data) {
        self.setFieldValue($_data, data);
        self.setFieldValue($_status, status);
    }
};

void define_class(internal::class_builder& c) {
    c.parent_module("quor.curl").doc("A response from a cURL request.").extends<I_Cloneable>();
    c.field($_data).persistent();
    c.field($_redirect_count).persistent();
    c.field($_status).persistent();
    c.field($_status_text).persistent();
    c.field($_url).persistent();

    c.method<&CurlResponse_Impl::init>(Any::$__init__, "self, status, data")
        .doc("Initialize the response with the given data.");
    c.method<&I_Cloneable::clonePersistentFields>(I_Cloneable::$clone).overrides<I_Cloneable>();
    c.method<&I_Cloneable::deepClonePersistentFields>(I_Cloneable::$deepClone).overrides<I_Cloneable>();

    c.property($$data).get_set($_data).doc("The data of the response.");
    c.property($$redirectCount).get_set($_redirect_count).doc("The number of redirects followed for the response.");
    c.property($$status).get_set($_status).doc("The cURL status code of the response.");
    c.property($$statusText).get_set($_status_text).doc("The cURL status text of the response.");
    c.property($$url).get_set($_url).doc("The effective URL of the response.");
}

internal::class_registration const registration(CurlResponse::definition);

}  // namespace

constinit internal::native_class CurlResponse::definition{kCast, {.name = "CurlResponse", .define = define_class}};

CurlResponse::CurlResponse(int status, ByteArray const& data)
    : handle(internal::unchecked, Result<CurlResponse>::from(getClass()(status, data)).unwrap()) {}

CurlResponse CurlResponse::clone() const { return Option<CurlResponse>::cast(I_Cloneable::clone()).unwrap(); }
CurlResponse CurlResponse::deepClone() const { return Option<CurlResponse>::cast(I_Cloneable::deepClone()).unwrap(); }

ByteArray CurlResponse::data() const { return $$data(*this).unwrapOr(); }
void CurlResponse::setData(ByteArray const& data) const { setPropertyValue($$data, data); }

int CurlResponse::redirectCount() const { return static_cast<int>($$redirectCount(*this).unwrapOr().value()); }
void CurlResponse::setRedirectCount(int count) const { setPropertyValue($$redirectCount, count); }

int CurlResponse::status() const { return static_cast<int>($$status(*this).unwrapOr().value()); }
void CurlResponse::setStatus(int status) const { setPropertyValue($$status, status); }

String CurlResponse::statusText() const { return $$statusText(*this).unwrapOr(); }
void CurlResponse::setStatusText(String const& text) const { setPropertyValue($$statusText, text); }

String CurlResponse::url() const { return $$url(*this).unwrapOr(); }
void CurlResponse::setUrl(String const& url) const { setPropertyValue($$url, url); }

}  // namespace quor
