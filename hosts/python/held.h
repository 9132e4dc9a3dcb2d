#pragma once

#include <list>

#include "hosts/python/interpreter.h"

// References that the runtime holds to Python's objects. The caller holds the interpreter's lock.

namespace kestrimor::python {

/// A reference to a Python object. Its owner in the runtime may end on any thread, also without the interpreter's lock.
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

/// A new dict for the host itself. It is never freed, but emptied when the interpreter ends.
PyObject* new_table();

/// Lets the interpreter release all these objects when it ends the modules. Otherwise a function that the runtime holds
/// would keep its module's variables alive, and a file among them would lose what it has not yet written.
void tie_to_modules();

}  // namespace kestrimor::python
