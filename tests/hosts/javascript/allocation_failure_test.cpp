#include "hosts/javascript/kestrimor_javascript.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/lazy/EvaluationScope.h"
#include "quor/languages/javascript/JavaScriptLanguage.h"
#include "tests/support/faults/fault.h"
#include "tests/support/runtime.h"

namespace quor::test {
namespace {

Any evaluate(String const& code, EvaluationScope const& scope) {
    return internal::catching([&]() -> Any { return JavaScriptLanguage::evaluate(code, scope); });
}

TEST(JavaScriptWithoutMemory, NoFunctionThatCanBeCalledIsCollected) {
    ASSERT_TRUE(kestrimor_javascript_start());
    EvaluationScope const scope("n", 1);
    String const plain("n");
    internal::weak_hold unneeded;
    Any const remember = closure([&](Any const& value) { unneeded = internal::weak_hold(value.get()); });
    auto const leave_unneeded = [&] {
        evaluate("var list = quor.List(quor.Any)(); remember(list); list.append(function () { return list })",
                 EvaluationScope("remember", remember));
    };

    /// Returns how often the collection asks for memory. From `position` on, there is none.
    auto const collect_without = [&](size_t position) {
        while (!unneeded.is_expired()) evaluate(plain, scope);
        leave_unneeded();
        Any const inner = evaluate(
            "var outer = quor.List(quor.Any)(), inner = quor.List(quor.Any)(); outer.append(inner);"
            "inner.append(function () { return outer.length + inner.length }); inner",
            scope);
        // The one after these collects again.
        for (int n = 0; n < 125; ++n) evaluate(plain, scope);
        EXPECT_FALSE(unneeded.is_expired());

        faults::fault planned(faults::resource::memory, position, faults::fault::duration::lasting);
        planned.during([&] { return evaluate(plain, scope); });
        EXPECT_EQ(I_Callable_Generic::cast(List_Generic::cast(inner).at(0))(), 2) << "without request " << position;
        return planned.requests();
    };
    leave_unneeded();
    size_t const count = collect_without(SIZE_MAX);
    EXPECT_TRUE(unneeded.is_expired());
    // The interpreter sweeps among the last ones.
    for (size_t position = count - 64; position < count; ++position) collect_without(position);
}

}  // namespace
}  // namespace quor::test
