#pragma once

#include <list>

#include "hosts/python/interpreter.h"

// What the runtime holds of Python's objects. The caller holds the interpreter's lock.

namespace kestrimor::python {

/// A Python object that anything of the runtime may hold, and release on any thread.
class Held {
public:
    explicit Held(Object object);
    Held(Held const&) = delete;
    ~Held();

    /// Null once the interpreter has ended.
    PyObject* get() const noexcept { return place_->get(); }

private:
    std::list<Object>::iterator const place_;
};

/// A dict of this host's own that may hold a script's objects. It is never freed.
PyObject* new_table();

/// Lets all this end with the modules. Without it, a function that the runtime holds would keep its module's variables
/// beyond the interpreter's end, and with them files that are not yet written.
void tie_to_modules();

}  // namespace kestrimor::python
