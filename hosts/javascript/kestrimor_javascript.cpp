#include "hosts/javascript/kestrimor_javascript.h"

#include <fcntl.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <iterator>
#include <string_view>

#include "hosts/javascript/Converter.h"
#include "hosts/javascript/prelude.h"
#include "hosts/javascript/proxy.h"
#include "hosts/script/last_error.h"
#include "quor/core/inspection/print.h"
#include "quor/core/module/modules.h"
#include "quor/languages/javascript/JavaScriptLanguage.h"

namespace kestrimor::javascript {
namespace {

enum class Source : bool { statements, expression };

void push_source(duk_context* context, PlainValue const& code, Source source) {
    // The line break ends a comment at the end of the expression.
    bool const is_expression = source == Source::expression;
    duk_push_string(context, is_expression ? "(" : "");
    Converter(context).push(code);
    duk_push_string(context, is_expression ? "\n)" : "");
    duk_concat(context, 3);
}

/// Pushes the locals, which inherit the scope's globals and then the interpreter's. As the global object of an
/// evaluation, they also receive the variables that it declares.
void push_scope(duk_context* context, PlainValue::Object const& locals, PlainValue::Object const& globals) {
    Converter converter(context);
    converter.push_object(locals);
    converter.push_object(globals);
    push_inherited_scope(context);
    duk_set_prototype(context, -2);
    duk_set_prototype(context, -2);
}

template <Source kSource>
Any evaluate(String const& code, Option<EvaluationScope> const& scope) {
    script::Variables const given(scope);
    PlainValue const source = to_plain(code);
    PlainValue::Object const locals = to_plain_object(given.locals);
    PlainValue::Object const globals = to_plain_object(given.globals);
    PlainValue::Object variables;
    PlainValue result;
    require_stack();
    Any const failure = try_in_javascript([&](duk_context* context) {
        // A stack of its own, since the global object belongs to that.
        duk_context* const thread = duk_get_context(context, duk_push_thread(context));
        if (scope) {
            push_scope(context, locals, globals);
            duk_dup_top(context);
            duk_xmove_top(thread, context, 1);
            duk_set_global_object(thread);
        }

        push_source(context, source, kSource);
        duk_xmove_top(thread, context, 1);
        bool const failed = duk_peval(thread) != DUK_EXEC_SUCCESS;
        duk_xmove_top(context, thread, 1);
        if (failed) duk_throw(context);

        Converter(context).read(result);
        duk_pop(context);
        if (given.wants_locals()) Converter(context).pop_variables(variables);
    });
    if (failure) return failure;
    std::erase_if(variables, [](auto const& it) { return std::holds_alternative<PlainValue::Null>(it.key.data); });
    given.store_locals(to_pairs(variables));
    return to_runtime(result);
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

void set_global(char const* name, Any const& value, Containers containers = Containers::shared) {
    PlainValue const plain = to_plain(value, containers);
    in_javascript([&](duk_context* context) {
        Converter(context).push(plain);
        duk_put_global_string(context, name);
    });
}

void start() {
    create_interpreter();
    in_javascript([](duk_context* context) {
        keep_built_ins(context);
        create_proxy_handler(context);
        run_prelude(context);
        // It would let scripts set finalizers, which could not call the runtime.
        duk_push_global_object(context);
        duk_del_prop_string(context, -1, "Duktape");
    });
    for (char const* name : {"quor", "kestrimor"}) set_global(name, find_module(name));
    define_language();
}

String read_file(char const* path) {
    std::ifstream file(path, std::ios::binary);
    std::string const text{std::istreambuf_iterator<char>(file), {}};
    if (!file) throw Error("Cannot read {}"_string.arg(path));
    return String::tryFromUtf8(text).unwrap();
}

/// Whether the script succeeds. Its exception is printed with the lines that led there.
bool run(char const* path) {
    PlainValue const source = to_plain(read_file(path));
    String failure;
    {
        Entry const entry;
        bool const succeeds = attempt(entry.context(), [&](duk_context* context) {
            Converter(context).push(source);
            duk_push_string(context, path);
            duk_compile(context, DUK_COMPILE_SHEBANG);
            duk_call(context, 0);
        });
        if (succeeds) return true;
        duk_safe_to_stacktrace(entry.context(), -1);
        failure = Converter(entry.context()).read_text();
    }
    print_error(failure);
    return false;
}

}  // namespace
}  // namespace kestrimor::javascript

bool kestrimor_javascript_start() { return kestrimor::script::succeeds(kestrimor::javascript::start); }

int kestrimor_javascript_main(int count, char** arguments) {
    using namespace kestrimor::javascript;
    bool const is_asked = count > 1 && std::string_view(arguments[1]) == "--help";
    if (count < 2 || is_asked) {
        std::fprintf(is_asked ? stdout : stderr, "Usage: %s FILE.js [ARGUMENT...]\n", arguments[0]);
        return is_asked ? EXIT_SUCCESS : EXIT_FAILURE;
    }
    bool const has_output = ::fcntl(STDOUT_FILENO, F_GETFD) != -1;
    bool is_done = false;
    bool const is_started = kestrimor::script::succeeds([&] {
        start();
        set_global("scriptArgs", List_Generic(std::vector<Any>(arguments + 2, arguments + count)), Containers::copied);
        is_done = run(arguments[1]);
    });
    if (!is_started) std::fprintf(stderr, "%s\n", Error::cast(quor::capi::exchange_last_error({})).what());
    if (has_output && std::ferror(stdout)) {
        std::fputs("Standard output could not be written.\n", stderr);
        return EXIT_FAILURE;
    }
    return is_done ? EXIT_SUCCESS : EXIT_FAILURE;
}
