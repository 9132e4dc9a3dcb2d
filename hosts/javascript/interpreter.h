#pragma once

#include <duktape.h>

#include <cstdio>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <utility>

#include "hosts/script/members.h"
#include "quor/core/text/String.h"

// One interpreter serves every thread, one at a time. Who uses it holds its lock, and never calls the runtime nor drops
// a runtime value then: either may wait for a class that another thread is defining, while that thread's validator
// waits for the interpreter.
//
// The interpreter fails by `longjmp`, which runs no destructor. So the body of an `attempt` has no local variable with
// one while it uses the interpreter, and fills in what lives outside.

namespace kestrimor::javascript {

using namespace quor;

void create_interpreter();

/// The interpreter, locked for a call from the runtime.
class Entry {
public:
    Entry();
    Entry(Entry const&) = delete;
    ~Entry();

    /// An empty stack of the call's own.
    duk_context* context() const noexcept { return context_; }

private:
    duk_context* context_;
};

/// Leaves the lock to others for as long as it lives, inside a call from a script.
class Exit {
public:
    explicit Exit(duk_context* context) noexcept;
    Exit(Exit const&) = delete;
    ~Exit();

private:
    duk_context* const context_;
    duk_thread_state state_;
};

/// The message with which the interpreter itself reports a lack of memory.
inline constexpr char kAllocationFailure[] = "alloc failed";

/// Whether `body` succeeds. One value is on the stack then: the last that `body` left there, undefined if it left none,
/// or the JavaScript exception.
template <class Body>
bool attempt(duk_context* context, Body const& body) noexcept {
    auto const run = [](duk_context* active, void* data) -> duk_ret_t {
        duk_errcode_t code = DUK_ERR_TYPE_ERROR;
        char text[200];
        duk_idx_t const height = duk_get_top(active);
        try {
            (*static_cast<Body const*>(data))(active);
            return duk_get_top(active) > height;
        } catch (std::bad_alloc const&) {
            code = DUK_ERR_ERROR;
            std::snprintf(text, sizeof text, "%s", kAllocationFailure);
        } catch (std::exception const& exception) {
            std::snprintf(text, sizeof text, "%s", exception.what());
        }
        duk_push_error_object_raw(active, code, nullptr, 0, "%s", text);
        return duk_throw(active);
    };
    return duk_safe_call(context, run, const_cast<Body*>(&body), 0, 1) == DUK_EXEC_SUCCESS;
}

/// Takes the object on top of the stack for good, and returns its address. Call it inside an `attempt`.
void* keep(duk_context* context);

/// Keeps a JavaScript object from being collected.
class Kept {
public:
    Kept() = default;
    Kept(Kept const&) = delete;
    ~Kept();

    /// Takes the object on top of the stack, which stays there. Call it inside an `attempt`.
    void hold(duk_context* context);

    void push(duk_context* context) const { duk_push_heapptr(context, object_); }
    void* get() const noexcept { return object_; }

private:
    void* object_ = nullptr;
};

/// A JavaScript exception on its way through the runtime, which makes it the cause of an `Error`.
struct ScriptException : std::runtime_error {
    ScriptException(std::string const& text, std::shared_ptr<Kept const> thrown)
        : runtime_error(text), object(std::move(thrown)) {}

    std::shared_ptr<Kept const> object;
};

/// The hidden property with the Error that an exception was made for. Scripts read it as `error`, which they can
/// change.
inline constexpr char kErrorWithin[] = DUK_HIDDEN_SYMBOL("error");

/// An exception on its way between the runtime and a script. It outlives the `Entry`, since releasing it takes another.
struct Failure {
    /// Takes the exception on top of the interpreter's stack.
    void take(duk_context* context);

    /// Takes an Error of the runtime, with what JavaScript threw to cause it.
    void fill(Any const& given) noexcept;

    /// An Error that the script let pass is itself again.
    Any to_error() const;

    String message;
    /// Where a script threw it, if the interpreter knows.
    String stack;
    Any error;
    /// What JavaScript threw, if it is an object.
    std::shared_ptr<Kept const> exception;
    /// The database engine's number for the failure.
    std::optional<unsigned> code;
    /// Whether a script threw the Error by itself, without the exception that held it.
    bool is_bare = false;
};

/// Runs `body` for the runtime. Returns the Error for a JavaScript exception, or nothing.
[[nodiscard]] Any try_in_javascript(auto const& body) {
    Failure failure;
    {
        Entry const entry;
        if (attempt(entry.context(), body)) return {};
        failure.take(entry.context());
    }
    return failure.to_error();
}

/// The same, but throws the Error.
void in_javascript(auto const& body) { script::checked(try_in_javascript(body)); }

/// Throws unless this thread has enough stack left for a script, which may recurse up to the interpreter's own limits.
void require_stack();

}  // namespace kestrimor::javascript
