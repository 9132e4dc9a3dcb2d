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
    constexpr auto& kTextsDoc = "Texts that the engine reports for the command.";
    c.parent_module(kModule).extends<I_RuntimeOnly>().fields(QueryResult::$_qr);

    c.method<&Impl::init>(Any::$__init__, "options")
        .independent()
        .defaults(None())
        .doc("Constructs an empty result, which only an engine can fill.");
    c.method<engine<&Outcome::get_AsBoolean>>("asBoolean").doc("FALSE also if the result is no boolean.");
    c.method<engine<&Outcome::get_AsCursor>>("asCursor")
        .doc("Rows of the command: never None, but missing ones fail when they are used.");
    c.method<engine<&Outcome::get_AsString>>("asString").doc("Empty also if the result is no string.");
    c.method<engine<&Outcome::get_AsULong>>("asULong").doc("0 also if the result is no number.");

    c.property<engine<&Outcome::get_Explanation>>("explanation")
        .doc("Empty unless the engine has explained the query.");
    c.property<engine<&Outcome::get_Flags>>("flags").doc(
        "What the engine reports about the command, such as SchemaWasModified.");
    c.property<engine<&Outcome::get_LastRecID>>("lastRecID")
        .doc("Last inserted RecID, or 0 if the engine reports none.");
    c.property<engine<&Outcome::get_Options>>("options").doc(
        "Texts to keep, as a sum: 1 for warnings, 2 for tunes, 4 for outputs.");
    c.property<&Impl::listed<&Outcome::get_Outputs>>("outputs").doc(kTextsDoc);
    c.property<&Impl::listed<&Outcome::get_Tunes>>("tunes").doc(kTextsDoc);
    c.property<&Impl::type>("type").doc("QUERY_RESULT as a number, or the sum of several.");
    c.property<&Impl::listed<&Outcome::get_Warnings>>("warnings").doc(kTextsDoc);
}

class_registration const registrations[] = {class_registration(QUERY_FLAGS::definition),
                                            class_registration(QUERY_RESULT::definition),
                                            class_registration(QueryResult::definition)};

}  // namespace

constinit internal::native_class QueryResult::definition{kCast, {.name = "QueryResult", .define = define_class}};

}  // namespace quor::kestrimor
