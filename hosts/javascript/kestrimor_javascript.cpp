#include "hosts/javascript/kestrimor_javascript.h"

#include <exception>
#include <mutex>

#include "hosts/javascript/Converter.h"
#include "hosts/script/language.h"

namespace kestrimor::javascript {
namespace {

/// Recursive, because converting a lazy value may start another evaluation.
std::recursive_mutex g_heap_mutex;
duk_context* g_heap = nullptr;

enum class Source : bool { statements, expression };

/// One evaluation. The caller holds the heap's mutex. As in `Converter`, no local variable here has a destructor.
class Evaluation {
public:
    Evaluation(Request const& request, Source source) : request_(request), source_(source), converter_(g_heap) {}

    Ref run() {
        if (!duk_check_stack(g_heap, 1)) throw std::bad_alloc();
        if (duk_safe_call(g_heap, protected_run, this, 0, 1) != DUK_EXEC_SUCCESS) {
            std::string const message = duk_safe_to_string(g_heap, -1);
            duk_pop(g_heap);
            fail(message);
        }
        duk_pop(g_heap);
        if (failure_) std::rethrow_exception(failure_);
        if (variables_) request_.store_locals(*variables_);
        return Ref::share(result_);
    }

private:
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
        if (request_.has_scope) {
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

        result_ = converter_.pop();
        if (request_.wants_locals()) variables_ = &converter_.pop_variables();
    }

    /// The locals, which inherit the scope's globals and then the interpreter's. As the global object of an
    /// evaluation, they also receive the variables that it declares.
    void push_scope() {
        converter_.push_object(request_.locals);
        converter_.push_object(request_.globals);
        duk_push_global_object(g_heap);
        duk_set_prototype(g_heap, -2);
        duk_set_prototype(g_heap, -2);
    }

    void push_source() {
        // The line break ends a comment at the end of the expression.
        bool const is_expression = source_ == Source::expression;
        duk_push_string(g_heap, is_expression ? "(" : "");
        converter_.push(request_.code);
        duk_push_string(g_heap, is_expression ? "\n)" : "");
        duk_concat(g_heap, 3);
    }

    Request const& request_;
    Source const source_;
    Converter converter_;
    Quor_Object* result_ = nullptr;
    Pairs const* variables_ = nullptr;
    std::exception_ptr failure_;
};

template <Source kSource>
Quor_Object* evaluate(Quor_Object* arguments) {
    return callback_result([&] {
        Request const request(arguments);
        std::lock_guard const lock(g_heap_mutex);
        return Evaluation(request, kSource).run();
    });
}

Quor_Object* can_evaluate(Quor_Object*) { return Quor_TRUE(); }

constexpr Member kMethods[] = {
    {"evaluate", evaluate<Source::statements>},
    {"evaluateExpression", evaluate<Source::expression>},
};

void create_heap() {
    std::lock_guard const lock(g_heap_mutex);
    if (g_heap) fail("JavaScript has been started already.");
    g_heap = duk_create_heap_default();
    if (!g_heap) throw std::bad_alloc();
}

}  // namespace
}  // namespace kestrimor::javascript

bool kestrimor_javascript_start() {
    using namespace kestrimor::javascript;
    return succeeds([] {
        create_heap();
        define_language("EmbeddedJavaScript", "quor.javascript.JavaScriptLanguage", kMethods, can_evaluate);
    });
}
