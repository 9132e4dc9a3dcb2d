#include "hosts/javascript/kestrimor_javascript.h"
#include "quor/builtins/lazy/EvaluationScope.h"
#include "quor/languages/javascript/JavaScriptLanguage.h"
#include "tests/support/faults/fault.h"
#include "tests/support/runtime.h"

namespace quor::test {
namespace {

Any evaluate(String const& code) {
    return internal::catching([&]() -> Any { return JavaScriptLanguage::evaluate(code, EvaluationScope("n", 1)); });
}

TEST(JavaScriptWithoutMemory, AScriptGivesItsResultOrAnError) {
    ASSERT_TRUE(kestrimor_javascript_start());
    for (String const code : {
             "var list = quor.List(quor.Any)([3, undefined, 1]); list.sort(); list.join() + Array.isArray(list)",
             "var lazy = quor.Lazy(function () { return quor.List(quor.Any)([1, 2]) });"
             "Array.isArray(lazy) + Object.prototype.toString.call(lazy) + lazy.length",
             "var map = quor.HashMap()(); map.set(quor.Date(2024, 1, 31), 1); map['2024-01-31'] + JSON.stringify(map)",
             "var Own = quor.defclass(['Own', [18, function __init__(self) {}]]); typeof Own()",
         }) {
        std::string const right = shown(evaluate(code));
        for (auto const duration : {faults::fault::duration::once, faults::fault::duration::lasting}) {
            bool has_struck = true;
            for (size_t position = 1; has_struck; ++position) {
                faults::fault planned(faults::resource::memory, position, duration);
                Any const result = planned.during([&] { return evaluate(code); });
                has_struck = planned.has_struck();
                if (Error::cast(result)) continue;
                ASSERT_EQ(shown(result), right) << code.toStdString() << " without request " << position;
            }
            EXPECT_EQ(shown(evaluate(code)), right);
        }
    }
}

}  // namespace
}  // namespace quor::test
