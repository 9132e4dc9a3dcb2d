#include "kestrimor_bindings/sql/QueryResult.h"

#include "kestrimor_bindings/frame/engine_member.h"
#include "kestrimor_bindings/schema/Cursor.h"
#include "quor/builtins/collections/List.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/module/module_builder.h"

namespace quor::kestrimor {
namespace {

using internal::class_registration;
using Outcome = qmx::ksql::QueryResult;

template <auto Member>
constexpr auto engine = engine_member<&QueryResult::getQueryResultPtr, Member>;

struct QueryResult_Impl {
    /// Only the low 16 bits of the options count.
    static QueryResult init(Option<Integer> const& options) {
        return QueryResult(qmx::make_smart<Outcome>(static_cast<unsigned short>(options.unwrapOr(0).value())));
    }

    template <auto Texts>
    static List<quor::String> listed(QueryResult const& self) {
        List<quor::String> list;
        if (auto const texts = (self.pointer().get()->*Texts)()) {
            for (qmx::String const& text : *texts) list.appendUnsafe(String(text));
        }
        return list;
    }

    /// Several `QUERY_RESULT` bits may be set, so this is a plain number.
    static uint32_t type(QueryResult const& self) { return self.pointer()->get_TypeEx(); }
};

void define_class(internal::class_builder& c) {
    using Impl = QueryResult_Impl;
    c.parent_module(kModule).extends<I_RuntimeOnly>().fields(QueryResult::$_qr);

    c.method<&Impl::init>(Any::$__init__, "options").independent().defaults(None());
    c.method<engine<&Outcome::get_AsBoolean>>("asBoolean");
    c.method<engine<&Outcome::get_AsCursor>>("asCursor");
    c.method<engine<&Outcome::get_AsString>>("asString");
    c.method<engine<&Outcome::get_AsULong>>("asULong");

    c.property<engine<&Outcome::get_Explanation>>("explanation");
    c.property<engine<&Outcome::get_Flags>>("flags");
    c.property<engine<&Outcome::get_LastRecID>>("lastRecID");
    c.property<engine<&Outcome::get_Options>>("options");
    c.property<&Impl::listed<&Outcome::get_Outputs>>("outputs");
    c.property<&Impl::listed<&Outcome::get_Tunes>>("tunes");
    c.property<&Impl::type>("type");
    c.property<&Impl::listed<&Outcome::get_Warnings>>("warnings");
}

class_registration const registrations[] = {class_registration(QUERY_FLAGS::definition),
                                            class_registration(QUERY_RESULT::definition),
                                            class_registration(QueryResult::definition)};

}  // namespace

constinit internal::native_class QueryResult::definition{kCast, {.name = "QueryResult", .define = define_class}};

}  // namespace quor::kestrimor
