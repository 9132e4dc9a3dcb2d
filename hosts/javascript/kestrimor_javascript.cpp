#include "hosts/javascript/kestrimor_javascript.h"

#include <exception>
#include <mutex>
#include <stdexcept>

#include "hosts/javascript/Converter.h"
#include "hosts/script/language.h"

namespace kestrimor::javascript {
namespace {

/// Its holder never calls the runtime.
std::mutex g_heap_mutex;
duk_context* g_heap = nullptr;

enum class Source : bool { statements, expression };

/// One evaluation. As in `Converter`, no local variable inside the protected call has a destructor.
class Evaluation {
public:
    Evaluation(Request const& request, Source source)
        : request_(request),
          source_(source),
          wants_locals_(request.wants_locals()),
          locals_(to_plain_object(request.locals)),
          globals_(to_plain_object(request.globals)),
          code_(to_plain(request.code)),
          converter_(g_heap) {}

    Ref run() {
        run_on_heap();
        request_.store_locals(to_pairs(variables_));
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

        converter_.pop(result_);
        if (wants_locals_) converter_.pop_variables(variables_);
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

    Request const& request_;
    Source const source_;
    bool const wants_locals_;
    PlainValue::Object const locals_;
    PlainValue::Object const globals_;
    PlainValue const code_;
    Converter converter_;
    PlainValue result_;
    PlainValue::Object variables_;
    std::exception_ptr failure_;
};

template <Source kSource>
Quor_Object* evaluate(Quor_Object* arguments) {
    return callback_result([&] {
        Request const request(arguments);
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
    if (g_heap) throw std::logic_error("JavaScript has been started already.");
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
