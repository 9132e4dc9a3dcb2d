#include "hosts/python/operators.h"

#include <array>
#include <optional>

#include "hosts/python/conversion.h"
#include "hosts/python/proxy.h"
#include "hosts/python/slots.h"
#include "quor/builtins/members/methods.h"
#include "quor/core/inspection/compare_objects.h"

namespace kestrimor::python {
namespace {

/// What takes part in an operation: the result of a lazy value, and any other object itself.
Object operand_of(PyObject* object) {
    return is_proxy(object) && is_lazy(object) ? result_behind(object) : Object(Py_NewRef(object));
}

/// The runtime's value for one side of an operator; nothing if it has none, so that Python asks the other side.
std::optional<Any> value_for_operator(PyObject* side) {
    try {
        return to_runtime(side);
    } catch (Raised) {
        if (!PyErr_ExceptionMatches(PyExc_Exception)) throw;  // Such as Ctrl-C.
        PyErr_Clear();
        return std::nullopt;
    }
}

PyObject* compare(PyObject* self, PyObject* other, int operation) {
    std::optional<Any> const operand = value_for_operator(other);
    if (!operand) Py_RETURN_NOTIMPLEMENTED;
    int const order = unlocked([&] { return compare_objects_value(script::evaluated(value_of(self)), *operand); });
    if (order == kUnordered) return PyBool_FromLong(operation == Py_NE);
    Py_RETURN_RICHCOMPARE(order, 0, operation);
}

/// What the method of the left operand gives; `Py_NotImplemented` if it has none.
template <auto const& kMethod>
PyObject* call_operator(PyObject* left, PyObject* right) {
    std::optional<Any> const self = value_for_operator(left), operand = value_for_operator(right);
    if (!self || !operand || !unlocked([&] { return method_of(*self, kMethod); })) Py_RETURN_NOTIMPLEMENTED;
    return result_of([&] { return call_method(*self, kMethod, {&*operand, 1}); });
}

/// Values of Python's own, such as a lazy number gives, meet in Python's operator, and others in the runtime's, if it
/// has one.
template <auto kOperator, auto const&... kMethod>
PyObject* apply(PyObject* left, PyObject* right) {
    Object const first = operand_of(left), second = operand_of(right);
    if (!is_proxy(first.get()) && !is_proxy(second.get())) return owned(kOperator(first.get(), second.get())).release();
    if constexpr (sizeof...(kMethod) > 0) return call_operator<kMethod...>(first.get(), second.get());
    Py_RETURN_NOTIMPLEMENTED;
}

/// Where the object lacks the method, Python goes on with the operator that makes a new one.
template <auto const& kMethod>
PyObject* apply_in_place(PyObject* self, PyObject* other) {
    Object const first = operand_of(self);
    if (!is_proxy(first.get())) Py_RETURN_NOTIMPLEMENTED;
    return call_operator<kMethod>(first.get(), operand_of(other).get());
}

template <auto kOperator>
PyObject* apply_alone(PyObject* self) {
    Object const operand = operand_of(self);
    if (is_proxy(operand.get())) raise(PyExc_TypeError, "the object is no number");
    return owned(kOperator(operand.get())).release();
}

PyObject* to_power(PyObject* base, PyObject* exponent, PyObject* modulus) {
    if (modulus != Py_None) Py_RETURN_NOTIMPLEMENTED;
    return apply<[](PyObject* left, PyObject* right) { return PyNumber_Power(left, right, Py_None); }>(base, exponent);
}

}  // namespace

PyObject* format(PyObject* self, PyObject* pattern) {
    if (utf8_of(pattern).empty()) return owned(PyObject_Str(self)).release();
    Object const operand = operand_of(self);
    if (is_proxy(operand.get())) raise(PyExc_TypeError, "the object takes no format");
    return owned(PyObject_Format(operand.get(), pattern)).release();
}

std::span<PyType_Slot const> operator_slots() {
    static std::array const slots{
        slot<compare>(Py_tp_richcompare),
        slot<apply<PyNumber_Or, Any::$__or__>>(Py_nb_or),
        slot<apply<PyNumber_And, Any::$__and__>>(Py_nb_and),
        slot<apply<PyNumber_Add, Any::$__add__>>(Py_nb_add),
        slot<apply<PyNumber_Subtract, Any::$__sub__>>(Py_nb_subtract),
        slot<apply<PyNumber_Multiply, Any::$__mul__>>(Py_nb_multiply),
        slot<apply<PyNumber_TrueDivide, Any::$__div__>>(Py_nb_true_divide),
        slot<apply<PyNumber_FloorDivide>>(Py_nb_floor_divide),
        slot<apply<PyNumber_Remainder>>(Py_nb_remainder),
        slot<apply<PyNumber_Divmod>>(Py_nb_divmod),
        slot<to_power>(Py_nb_power),
        slot<apply_alone<PyNumber_Index>>(Py_nb_index),
        slot<apply_alone<PyNumber_Positive>>(Py_nb_positive),
        slot<apply_alone<PyNumber_Negative>>(Py_nb_negative),
        slot<apply_alone<PyNumber_Absolute>>(Py_nb_absolute),
        slot<apply_in_place<Any::$__iadd__>>(Py_nb_inplace_add),
        slot<apply_in_place<Any::$__isub__>>(Py_nb_inplace_subtract),
        slot<apply_in_place<Any::$__imul__>>(Py_nb_inplace_multiply),
        slot<apply_in_place<Any::$__idiv__>>(Py_nb_inplace_true_divide),
    };
    return slots;
}

}  // namespace kestrimor::python
