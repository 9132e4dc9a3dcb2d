#include "hosts/javascript/kestrimor_javascript.h"

#include <exception>
#include <mutex>
#include <stdexcept>

#include "hosts/javascript/Converter.h"
#include "hosts/script/last_error.h"
#include "quor/languages/javascript/JavaScriptLanguage.h"

namespace kestrimor::javascript {
namespace {

using namespace quor;

/// Its holder never calls the runtime.
std::mutex g_heap_mutex;
duk_context* g_heap = nullptr;

enum class Source : bool { statements, expression };

/// One evaluation. As in `Converter`, no local variable inside the protected call has a destructor.
class Evaluation {
public:
    Evaluation(String const& code, Option<EvaluationScope> const& scope, Source source)
        : source_(source),
          has_scope_(scope),
          given_(scope),
          locals_(to_plain_object(given_.locals)),
          globals_(to_plain_object(given_.globals)),
          code_(to_plain(code)),
          converter_(g_heap) {}

    Any run() {
        run_on_heap();
        given_.store_locals(to_pairs(variables_));
        return to_runtime(result_);
    }

private:
    void run_on_heap() {
        std::lock_guard const lock(g_heap_mutex);
        if (!duk_check_stack(g_heap, 1)) throw std::bad_alloc();
        if (duk_safe_call(g_heap, protected_run, this, 0, 1) != DUK_EXEC_SUCCESS)
            failure_ = std::make_exception_ptr(std::runtime_error(duk_safe_to_string(g_heap, -1)));
        duk_pop(g_heap);
        if (failure_) std::rethrow_exception(failure_);
    }

    static duk_ret_t protected_run(duk_context*, void* evaluation) {
        auto& self = *static_cast<Evaluation*>(evaluation);
        try {
            self.evaluate();
        } catch (...) {
            self.failure_ = std::current_exception();
        }
        return 0;
    }

    void evaluate() {
        constexpr int kSlots = 8;
        duk_require_stack(g_heap, kSlots);
        duk_context* const thread = duk_get_context(g_heap, duk_push_thread(g_heap));
        if (has_scope_) {
            push_scope();
            duk_dup_top(g_heap);
            duk_xmove_top(thread, g_heap, 1);
            duk_set_global_object(thread);
        }

        push_source();
        duk_xmove_top(thread, g_heap, 1);
        bool const failed = duk_peval(thread) != DUK_EXEC_SUCCESS;
        duk_xmove_top(g_heap, thread, 1);
        if (failed) duk_throw_raw(g_heap);

        converter_.pop(result_);
        if (given_.wants_locals()) converter_.pop_variables(variables_);
    }

    /// The locals, which inherit the scope's globals and then the interpreter's. As the global object of an
    /// evaluation, they also receive the variables that it declares.
    void push_scope() {
        converter_.push_object(locals_);
        converter_.push_object(globals_);
        duk_push_global_object(g_heap);
        duk_set_prototype(g_heap, -2);
        duk_set_prototype(g_heap, -2);
    }

    void push_source() {
        // The line break ends a comment at the end of the expression.
        bool const is_expression = source_ == Source::expression;
        duk_push_string(g_heap, is_expression ? "(" : "");
        converter_.push(code_);
        duk_push_string(g_heap, is_expression ? "\n)" : "");
        duk_concat(g_heap, 3);
    }

    Source const source_;
    bool const has_scope_;
    script::Variables const given_;
    PlainValue::Object const locals_;
    PlainValue::Object const globals_;
    PlainValue const code_;
    Converter converter_;
    PlainValue result_;
    PlainValue::Object variables_;
    std::exception_ptr failure_;
};

template <Source kSource>
Any evaluate(String const& code, Option<EvaluationScope> const& scope) {
    return Evaluation(code, scope, kSource).run();
}

bool can_evaluate() { return true; }

void define_language() {
    internal::class_builder language(String("EmbeddedJavaScript"));
    language.extends<JavaScriptLanguage>();
    script::define_evaluation<JavaScriptLanguage, evaluate<Source::statements>>(language, "evaluate");
    script::define_evaluation<JavaScriptLanguage, evaluate<Source::expression>>(language, "evaluateExpression");
    language.property<can_evaluate>("canEvaluate").overrides<JavaScriptLanguage>();
    language.unwrap();
}

void create_heap() {
    std::lock_guard const lock(g_heap_mutex);
    if (g_heap) throw std::logic_error("JavaScript has been started already.");
    g_heap = duk_create_heap_default();
    if (!g_heap) throw std::bad_alloc();
}

}  // namespace
}  // namespace kestrimor::javascript

bool kestrimor_javascript_start() {
    using namespace kestrimor::javascript;
    return kestrimor::script::succeeds([] {
        create_heap();
        define_language();
    });
}
