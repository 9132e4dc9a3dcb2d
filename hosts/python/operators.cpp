#include "hosts/python/operators.h"

#include <algorithm>
#include <array>
#include <optional>

#include "hosts/python/conversion.h"
#include "hosts/python/plain_value.h"
#include "hosts/python/proxy.h"
#include "hosts/python/slots.h"
#include "quor/builtins/members/properties.h"
#include "quor/builtins/protocols/collections/I_Map.h"
#include "quor/builtins/protocols/collections/I_Set.h"
#include "quor/builtins/scalars/Decimal.h"
#include "quor/builtins/time/DateTime.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/container/equality.h"
#include "quor/core/container/key_hash.h"
#include "quor/core/container/object_value_list.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/inspection/display.h"
#include "quor/core/module/Module.h"
#include "quor/core/object/object_value_instance.h"

namespace kestrimor::python {
namespace {

/// The operand as a value of Python's own, such as a `datetime.date`; null if Python has none that equals it.
Object plain(Object const& operand) {
    return is_proxy(operand.get()) ? plain_value_of(value_of(operand.get())) : Object(Py_NewRef(operand.get()));
}

/// Whether the operand is a constant of an enumeration: it calculates as its number, but its text is its name.
bool is_constant(Object const& operand) {
    return is_proxy(operand.get()) && value_of(operand.get()).is(internal::object_kind::integer);
}

/// The nanoseconds that the operand's `plain` value lacks.
int64_t nanoseconds_of(Object const& operand) {
    return is_proxy(operand.get()) ? examine(value_of(operand.get()), nanoseconds_beyond) : 0;
}

/// A tuple that compares and hashes as the full value would.
Object with_nanoseconds(Object const& plain, int64_t rest) { return owned(Py_BuildValue("(OL)", plain.get(), rest)); }

// ---- Comparison

/// One of Python's types for collections, and the runtime's protocol for collections of that sort.
struct CollectionType {
    PyTypeObject* type;
    internal::native_class& protocol;
};

constinit CollectionType const kList{&PyList_Type, I_Sequence_Generic::definition};
constinit CollectionType const kMap{&PyDict_Type, I_Map_Generic::definition};
constinit CollectionType const kSet{&PySet_Type, I_Set_Generic::definition};

/// The type of a list, a map or a set, be it Python's or the runtime's; null for anything else.
CollectionType const* collection_type_of(Object const& operand) {
    using internal::object_kind;
    PyObject* const object = operand.get();
    object_kind const kind = is_proxy(object) ? value_of(object).kind() : object_kind::none;
    if (kind == object_kind::list || PyList_Check(object)) return &kList;
    if (kind == object_kind::hash_map || PyDict_Check(object)) return &kMap;
    return kind == object_kind::hash_set || PyAnySet_Check(object) ? &kSet : nullptr;
}

bool is_of(CollectionType const& type, Object const& operand) {
    auto const cast = [&](Any const& value) { return static_cast<bool>(type.protocol.cast(value)); };
    return is_proxy(operand.get()) ? examine(value_of(operand.get()), cast) : collection_type_of(operand) == &type;
}

bool is_decimal(Object const& operand) {
    return is_proxy(operand.get()) && examine(value_of(operand.get()), Decimal::cast);
}

/// Compares as Python does: by the first items that differ, or else by length. Converts no items that are equal.
PyObject* compare_lists(internal::object_value_list const& left, internal::object_value_list const& right,
                        int operation) {
    for (size_t position = 0;; ++position) {
        Any first, second;
        bool const are_items = unlocked([&] {
            for (; position < std::min(left.length(), right.length()); ++position) {
                // `read` fails if another thread has shortened the list.
                if (!left.read(position, first) || !right.read(position, second)) break;
                if (internal::safe_equal(first, second) != true) return true;
            }
            return false;
        });
        if (!are_items) Py_RETURN_RICHCOMPARE(left.length(), right.length(), operation);

        Object const item = to_python(first), other = to_python(second);
        if (succeeded(PyObject_RichCompareBool(item.get(), other.get(), Py_EQ))) continue;
        if (operation == Py_EQ || operation == Py_NE) return PyBool_FromLong(operation == Py_NE);
        return owned(PyObject_RichCompare(item.get(), other.get(), operation)).release();
    }
}

/// The operand as a collection of Python's own, into which the items of a proxy are copied.
Object collected(CollectionType const& type, Object const& operand) {
    PyObject* const constructor = reinterpret_cast<PyObject*>(type.type);
    return is_proxy(operand.get())
               ? owned(PyObject_CallOneArg(constructor, owned(PyObject_GetIter(operand.get())).get()))
               : Object(Py_NewRef(operand.get()));
}

PyObject* compare_items(CollectionType const& type, Object const& left, Object const& right, int operation) {
    bool const is_equality = operation == Py_EQ || operation == Py_NE;
    if (is_proxy(left.get()) && is_proxy(right.get())) {
        Any const &own = value_of(left.get()), &other = value_of(right.get());
        // A collection that holds itself could not be compared item by item.
        if (is_equality && own.get() == other.get()) return PyBool_FromLong(operation == Py_EQ);
        auto const *list = own.object_if<internal::object_value_list>(),
                   *other_list = other.object_if<internal::object_value_list>();
        if (list && other_list) return compare_lists(*list, *other_list, operation);
    }
    if (is_equality && succeeded(PyObject_Size(left.get())) != succeeded(PyObject_Size(right.get())))
        return PyBool_FromLong(operation == Py_NE);
    return owned(PyObject_RichCompare(collected(type, left).get(), collected(type, right).get(), operation)).release();
}

/// As `value_if_any`, but leaves a number such as NumPy's to its own operators, which also take collections.
std::optional<Any> value_unless_foreign(Object const& side) {
    using internal::object_kind;
    constexpr internal::kind_set kForeign{object_kind::integer, object_kind::boolean};
    auto const value = value_if_any(side.get());
    bool const is_own = is_proxy(side.get()) || PyLong_Check(side.get());
    return value && kForeign.contains(value->kind()) && !is_own ? std::nullopt : value;
}

template <class T>
bool are_both(Any const& self, Any const& other) {
    return T::cast(self) && T::cast(other);
}

/// The order of two decimals or dates, or the one that the `__compare__` of a script's class gives; nothing for others.
/// The `__compare__` of the library's own classes is not asked, as it orders what has no order by address.
std::optional<int> order_of(Any const& self, Any const& other) {
    if (are_both<Decimal>(self, other) || are_both<Date>(self, other) || are_both<DateTime>(self, other))
        return compare_objects_value(self, other);
    auto const* instance = self.object_if<internal::object_value_instance>();
    auto const* cls = instance ? instance->class_value().defining_class_of_method(Any::$__compare__) : nullptr;
    if (!cls || cls->origin()) return std::nullopt;
    Any const order = Ordering::cast(script::checked(call_method(self, Any::$__compare__, {&other, 1})));
    return order ? std::optional(static_cast<int>(internal::as_handle<Integer>(order).value())) : std::nullopt;
}

PyObject* compare_in_runtime(Object const& left, Object const& right, int operation) {
    std::optional<Any> const self = value_unless_foreign(left), other = value_unless_foreign(right);
    if (!self || !other) Py_RETURN_NOTIMPLEMENTED;
    bool const is_equality = operation == Py_EQ || operation == Py_NE;
    std::optional<int> const order = unlocked(
        [&] { return is_equality ? std::optional(compare_objects_value(*self, *other)) : order_of(*self, *other); });
    if (!order) Py_RETURN_NOTIMPLEMENTED;
    if (*order == kUnordered) return PyBool_FromLong(operation == Py_NE);
    Py_RETURN_RICHCOMPARE(*order, 0, operation);
}

/// A list, a map or a set also equals another collection of its sort that has the same items, such as a range.
PyObject* compare(PyObject* self, PyObject* other, int operation) {
    require_stack();
    Object const left = operand_of(self), right = operand_of(other);
    CollectionType const* type = collection_type_of(left);
    if (!type) type = collection_type_of(right);
    if (type && is_of(*type, left) && is_of(*type, right)) return compare_items(*type, left, right, operation);

    // The runtime compares decimals faster: Python's would have to be made from their digits.
    if (is_decimal(right) && is_decimal(left)) return compare_in_runtime(left, right, operation);

    Object first = plain(left), second = plain(right);
    if (!first || !second) return compare_in_runtime(left, right, operation);
    int64_t const rest = nanoseconds_of(left), other_rest = nanoseconds_of(right);
    if (rest != other_rest) {
        first = with_nanoseconds(first, rest);
        second = with_nanoseconds(second, other_rest);
    }
    return owned(PyObject_RichCompare(first.get(), second.get(), operation)).release();
}

// ---- Calculation

/// Calls the method of the left operand. `Py_NotImplemented` if it has none, or if that returns None.
template <auto const& kMethod>
Object call_operator(Object const& left, Object const& right) {
    std::optional<Any> const self = value_unless_foreign(left), operand = value_unless_foreign(right);
    std::optional<Any> const result = self && operand ? call_if_any(*self, kMethod, {&*operand, 1}) : std::nullopt;
    return result && !examine(*result, is_none) ? to_python(*result) : Object(Py_NewRef(Py_NotImplemented));
}

/// Whether to try the runtime's operator first. It would add a text to a collection as the codes of its characters.
bool meet_in_runtime(Object const& left, Object const& right) {
    if (!is_proxy(left.get())) return PyList_Check(left.get()) && is_proxy(right.get());
    bool const gathers =
        collection_type_of(left) || is_instance_of(value_of(left.get()), internal::builtin_class::JsonArray);
    return !is_constant(left) && !(gathers && (PyUnicode_Check(right.get()) || PyBytes_Check(right.get())));
}

/// Uses the runtime's operator or, where it has none, Python's on the `plain` values of both operands.
template <auto kOperator, auto const&... kMethod>
PyObject* apply(PyObject* left, PyObject* right) {
    Object const first = operand_of(left), second = operand_of(right);
    if constexpr (sizeof...(kMethod) > 0) {
        if (meet_in_runtime(first, second)) {
            Object result = call_operator<kMethod...>(first, second);
            if (result.get() != Py_NotImplemented) return result.release();
        }
    }
    Object const plain_first = plain(first), plain_second = plain(second);
    if (!plain_first || !plain_second) Py_RETURN_NOTIMPLEMENTED;
    return owned(kOperator(plain_first.get(), plain_second.get())).release();
}

/// Where the object lacks the method, Python goes on with the operator that makes a new one.
template <auto const& kMethod>
PyObject* apply_in_place(PyObject* self, PyObject* other) {
    Object const first = operand_of(self);
    if (!is_proxy(first.get())) Py_RETURN_NOTIMPLEMENTED;
    return call_operator<kMethod>(first, operand_of(other)).release();
}

template <auto kOperator>
PyObject* apply_alone(PyObject* self) {
    Object const operand = plain(operand_of(self));
    if (!operand) raise(PyExc_TypeError, "the object is no number");
    return owned(kOperator(operand.get())).release();
}

PyObject* to_power(PyObject* base, PyObject* exponent, PyObject* modulus) {
    if (modulus != Py_None) Py_RETURN_NOTIMPLEMENTED;
    return apply<[](PyObject* left, PyObject* right) { return PyNumber_Power(left, right, Py_None); }>(base, exponent);
}

// ---- Conversion

/// The value whose text in Python is also the operand's; null if the runtime gives the text, such as a constant's name.
Object written_value(Object const& operand) { return is_constant(operand) ? nullptr : plain(operand); }

PyObject* to_text(PyObject* self) {
    Object const operand = operand_of(self);
    if (Object const written = written_value(operand)) return owned(PyObject_Str(written.get())).release();
    return result_of([&] { return "{}"_string.arg(value_of(operand.get())); });
}

PyObject* represent(PyObject* self) {
    return result_of([&] { return display(value_of(self)); });
}

/// Whether the operand is a sequence or a map to Python: it is true if it has items, and it is no number. The runtime
/// would convert a database array by its text instead.
bool has_items(Object const& operand) {
    return Py_TYPE(operand.get())->tp_flags & (Py_TPFLAGS_SEQUENCE | Py_TPFLAGS_MAPPING);
}

int is_true(PyObject* self) {
    Object const operand = operand_of(self);
    if (Object const value = plain(operand))
        return nanoseconds_of(operand) != 0 || succeeded(PyObject_IsTrue(value.get()));
    if (has_items(operand)) return succeeded(PyObject_Size(operand.get())) > 0;
    if (internal::is_error_result(value_of(operand.get()))) return true;  // As an exception of Python's own is.
    return unlocked([&] { return Boolean::from(value_of(operand.get())).value(); });
}

template <class Number, auto kConvert>
PyObject* to_number(PyObject* self) {
    Object const operand = operand_of(self);
    Object number = plain(operand);
    if (!number && has_items(operand)) raise(PyExc_TypeError, "a collection is no number");
    if (!number) number = to_python(unlocked([&] { return convert_to<Number>(value_of(operand.get())).unwrap(); }));
    return owned(kConvert(number.get())).release();
}

Py_hash_t hash(PyObject* self) {
    if (Module const module = examine(value_of(self), Module::cast))
        return succeeded(PyObject_Hash(owned(PyLong_FromVoidPtr(module.get())).get()));
    // What equals a value of Python's own must have the same hash. A database value can change, so it has no hash.
    Any const value = unlocked([&] { return script::evaluated(value_of(self)); });
    Object const operand = to_python(value);
    Object equal = plain(operand);
    int64_t const rest = nanoseconds_of(operand);
    if (equal && rest != 0) equal = with_nanoseconds(equal, rest);
    if (!equal)
        equal = to_python(unlocked([&]() -> Any {
            auto const key = convert_to<I_Immutable>(value).unwrap();
            if (auto const own = try_property_value_of(key, I_Immutable::$$__hash__)) return script::checked(own);
            return internal::key_hash(key);
        }));
    return succeeded(PyObject_Hash(equal.get()));
}

}  // namespace

PyObject* to_plain_number(PyObject* self, PyObject*) {
    Object number = plain(operand_of(self));
    if (!number || !PyNumber_Check(number.get())) raise(PyExc_TypeError, "the object is no number");
    return number.release();
}

PyObject* format(PyObject* self, PyObject* pattern) {
    if (utf8_of(pattern).empty()) return to_text(self);
    Object const written = written_value(operand_of(self));
    if (!written) raise(PyExc_TypeError, "the object takes no format");
    return owned(PyObject_Format(written.get(), pattern)).release();
}

std::span<PyType_Slot const> operator_slots() {
    static std::array const slots{
        slot<compare>(Py_tp_richcompare),
        slot<apply<PyNumber_Or, Any::$__or__>>(Py_nb_or),
        slot<apply<PyNumber_And, Any::$__and__>>(Py_nb_and),
        slot<apply<PyNumber_Xor, Any::$__xor__>>(Py_nb_xor),
        slot<apply<PyNumber_Lshift>>(Py_nb_lshift),
        slot<apply<PyNumber_Rshift>>(Py_nb_rshift),
        slot<apply<PyNumber_Add, Any::$__add__>>(Py_nb_add),
        slot<apply<PyNumber_Subtract, Any::$__sub__>>(Py_nb_subtract),
        slot<apply<PyNumber_Multiply, Any::$__mul__>>(Py_nb_multiply),
        slot<apply<PyNumber_TrueDivide, Any::$__div__>>(Py_nb_true_divide),
        slot<apply<PyNumber_FloorDivide>>(Py_nb_floor_divide),
        slot<apply<PyNumber_Remainder>>(Py_nb_remainder),
        slot<apply<PyNumber_Divmod>>(Py_nb_divmod),
        slot<to_power>(Py_nb_power),
        slot<apply_alone<PyNumber_Index>>(Py_nb_index),
        slot<apply_alone<PyNumber_Invert>>(Py_nb_invert),
        slot<apply_alone<PyNumber_Positive>>(Py_nb_positive),
        slot<apply_alone<PyNumber_Negative>>(Py_nb_negative),
        slot<apply_alone<PyNumber_Absolute>>(Py_nb_absolute),
        slot<apply_in_place<Any::$__iadd__>>(Py_nb_inplace_add),
        slot<apply_in_place<Any::$__isub__>>(Py_nb_inplace_subtract),
        slot<apply_in_place<Any::$__imul__>>(Py_nb_inplace_multiply),
        slot<apply_in_place<Any::$__idiv__>>(Py_nb_inplace_true_divide),
        slot<represent>(Py_tp_repr),
        slot<to_text>(Py_tp_str),
        slot<is_true>(Py_nb_bool),
        slot<to_number<Integer, PyNumber_Long>>(Py_nb_int),
        slot<to_number<Float, PyNumber_Float>>(Py_nb_float),
        slot<hash>(Py_tp_hash),
    };
    return slots;
}

}  // namespace kestrimor::python
