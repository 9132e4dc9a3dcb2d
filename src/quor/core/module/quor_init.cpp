/*
 * Starts the runtime under a lock and, on request, stops its thread pool. Start-up first sets up
 * error logging and the shared errors, then fills the root module with core classes and constants,
 * and last runs the registered handlers, which add the remaining members. The flag is set only
 * when all this has returned; after an exception the next call goes through the sequence again,
 * with the handlers still registered.
 */
#include "quor/core/module/quor_init.h"

#include <mutex>

#include "quor/builtins/lazy/thread_pool.h"
#include "quor/builtins/scalars/None.h"
#include "quor/core/error/Error.h"
#include "quor/core/module/core_classes.h"
#include "quor/core/module/init_handlers.h"
#include "quor/core/module/modules.h"
#include "quor/core/support/allocator_hints.h"

namespace quor::internal {
namespace {

// Constant initialisation makes the lock and the flag usable before any dynamic initialisation has
// run.
constinit std::mutex g_quor_initlock;
constinit bool g_quor_inited = false;

/// About what the built-in classes and functions take.
constexpr size_t kStartupHeapSize = 1680 * 1024;

constexpr char g_quor_doc[] = R"(Core module of Quor library.

Quor is dynamic object/type system for C++. Core features:

* OOP

    Each value in Quor is an object. It's possibly to create new dynamic classes or modify existed.

* Reflection

    It's possible to retreive defined properties, methods, fields, signatures, documentation etc.

* Portability

    Core of Quor library depends only from standard C++ library.

* Monitoring

    Each object can notify about changes.

* Memory and thread safety

    Quor uses reference counting and protects internal data from simultaneous access.

* Featured

    Contains multimethods, composite types, generics, signals, etc.

* Language interoperability

    Ability to use Quor's modules in other languages and visa verse.

* Serialization
)";

void define_constants(module_builder& m) {
    m.property("FALSE")
        .constant(false)
        .doc("Instance of 'Boolean' class with 'FALSE' value.")
        .example_cpp("Boolean( false )")
        .example_js_py("quor.FALSE");
    m.property("NONE")
        .constant(None())
        .doc("Instance of 'None' class.")
        .example_cpp("None()")
        .example_js_py("quor.NONE");
    m.property("TRUE")
        .constant(true)
        .doc("Instance of 'Boolean' class with 'TRUE' value.")
        .example_cpp("Boolean( true )")
        .example_js_py("quor.TRUE");
    m.property("UNDEFINED")
        .constant(Any::adopt(g_value_undefined))
        .doc("Instance of 'Undefined' class.")
        .example_cpp("Undefined()")
        .example_js_py("quor.UNDEFINED");
    m.property("None_").constant(None::getClass());
    m.property("version").constant("0.5"_string);
}

void start_runtime() {
    warm_heap const heap(kStartupHeapSize);
    // Comes before the other steps so that Errors they make are logged.
    static_cast<void>(install_logging_error_handler());
    create_shared_errors();

    // Makes the module on the first attempt and finds the same one on a repeated attempt.
    Module const module = get_module("quor"_string).unwrap();
    module.setDoc(String::fromRawDataUnsafe(g_quor_doc));
    add_core_classes(module);

    module_builder constants;
    define_constants(constants);
    constants.add_to(module.name());

    invoke_init_handlers_unsafe(INIT_ALL);
    // Logging every new Error is meant for start-up only, so an empty handler takes over here.
    static_cast<void>(Error::installErrorHandler({}));
}

}  // namespace
}  // namespace quor::internal

bool quor_init(void) {
    using namespace quor::internal;
    // Held for the whole start, so a second thread waits and then sees the result. The mutex is
    // not recursive: an init handler must not call `quor_init`.
    std::lock_guard const lock(g_quor_initlock);
    try {
        if (!g_quor_inited) start_runtime();
        g_quor_inited = true;
    } catch (...) {
        // No exception may leave through the C interface, so failure shows only in the log and the
        // returned flag.
        log_current_exception();
    }
    return g_quor_inited;
}

void quor_fini(void) {
    try {
        quor::internal::thread_pool::instance()->stop();
    } catch (...) {
        // A pool that cannot even be made has nothing to stop.
    }
}
