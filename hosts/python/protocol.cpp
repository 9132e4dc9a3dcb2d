#include "hosts/python/protocol.h"

#include "hosts/python/protocol.py.h"

namespace kestrimor::python {

void load_protocol() {
    Object const code = owned(Py_CompileString(protocol_py, "<protocol>", Py_file_input));
    owned(PyImport_ExecCodeModule("_quor_protocol", code.get()));
}

}  // namespace kestrimor::python
