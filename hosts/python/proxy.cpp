#include "hosts/python/proxy.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

#include "hosts/python/conversion.h"
#include "hosts/python/cpython_internals.h"
#include "hosts/python/held.h"
#include "hosts/python/operators.h"
#include "hosts/python/slots.h"
#include "hosts/script/call_by_names.h"
#include "hosts/script/members.h"
#include "kestrimor_bindings/values/Value.h"
#include "quor/builtins/collections/Range.h"
#include "quor/builtins/iteration/I_Iterator.h"
#include "quor/builtins/members/properties.h"
#include "quor/builtins/protocols/I_HasName.h"
#include "quor/builtins/protocols/collections/I_Map.h"
#include "quor/builtins/scalars/WeakRef.h"
#include "quor/core/callable/closure.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/container/object_value_hash_map.h"
#include "quor/core/container/object_value_sequence.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/module/Module.h"
#include "quor/core/object/object_value_instance.h"
#include "quor/core/support/indexes.h"
#include "quor/languages/python/PythonLanguage.h"

namespace kestrimor::python {
namespace {

using quor::kestrimor::Value;
using script::evaluated;

struct Proxy {
    PyObject base;
    Any value;
};

/// The types of the proxies. By these, `isinstance`, `match` and the like tell what an object is.
struct Types {
    PyTypeObject* object;
    PyTypeObject* callable;
    PyTypeObject* lazy;
    PyTypeObject* iterable;
    PyTypeObject* iterator;
    PyTypeObject* sequence;
    PyTypeObject* set;
    PyTypeObject* map;
    PyTypeObject* map_items;
} g_types;

Object new_proxy(Any value, PyTypeObject* type) {
    Object proxy = owned(PyType_GenericAlloc(type, 0));
    new (&reinterpret_cast<Proxy*>(proxy.get())->value) Any(std::move(value));
    return proxy;
}

/// What a script has put in the place of a module's member, as tests do, by the names of both. Only Python sees it.
/// The member's name alone is a key too, from then on.
PyObject* g_replacements = nullptr;

/// Whether it is a database value with a single content, and so neither an array nor a compound.
bool is_database_scalar(Any const& value) noexcept {
    return value.is(internal::object_kind::instance) && Value::definition.has_instance(value) &&
           !is_instance_of(value, internal::builtin_class::I_Sequence);
}

/// Whether what stands behind the object is a copy of what the database value holds.
bool lends_copy(PyObject* self) { return is_stand_in(self) && is_database_scalar(examine(value_of(self), evaluated)); }

// ---- Members

Object replacement_key(Module const& module, PyObject* name) {
    return owned(PyTuple_Pack(2, to_python(module.name()).get(), name));
}

/// Borrowed; null if nothing has replaced the member.
PyObject* replacement_of(Module const& module, PyObject* name) {
    PyObject* const found =
        module ? PyDict_GetItemWithError(g_replacements, replacement_key(module, name).get()) : nullptr;
    if (PyErr_Occurred()) throw Raised();
    return found;
}

/// Sets an exception that is worded as Python does it for its own objects, and returns null. For `hasattr`, throwing it
/// would be slow.
PyObject* refuse_attribute(Any const& object, PyObject* name) {
    String const text = unlocked([&] {
        if (Module const module = Module::cast(object)) return "module '{}'"_string.arg(module.name());
        if (auto const cls = Class_Generic::cast(object)) return "type object '{}'"_string.arg(cls.name());
        return "'{}' object"_string.arg(raw_class_of(object).name());
    });
    return PyErr_Format(PyExc_AttributeError, "%s has no attribute '%U'", text.toStdString().c_str(), name);
}

/// Whether it is the `length` of a database array or compound. It counts bytes in the runtime, but items in Python.
bool is_item_count(Any const& object, std::string_view name) {
    return name == "length" && I_Sequence_Generic::cast(object) &&
           class_of(object).definingClassOfProperty("length").get() == Value::getClass().get();
}

std::optional<Any> member(Any const& object, std::string_view name) {
    return is_item_count(object, name) ? script::member(object, script::magic_name(name))
                                       : script::member(object, name);
}

/// Whether a method such as `__add__` has this name between its underscores. Other such methods can be called by the
/// plain name too. But a script that calls `add` on a set means to change the set, and `__add__` would make a new one.
bool is_operator(std::string_view name) {
    constexpr std::string_view kOperators[]{"add",  "and", "div", "iadd", "idiv", "imul",
                                            "isub", "mul", "not", "or",   "sub",  "xor"};
    return std::ranges::find(kOperators, name) != std::end(kOperators);
}

/// Whether it is `keys` or `values` of a map. Both are properties in the runtime, but methods in Python.
bool lists_map(PyObject* self, std::string_view name) {
    return (name == "keys" || name == "values") &&
           unlocked([&] { return static_cast<bool>(I_Map_Generic::cast(value_of(self))); });
}

/// Whether Python's own attribute hides the object's member of that name. Of a class it is only what describes the
/// class to Python, such as `__name__` and `__class__`: a subclass calls the `__init__` of its parent by name.
bool is_pythons(PyObject* self, PyObject* name) {
    return utf8_of(name).starts_with("__") &&
           (!value_of(self).is(internal::object_kind::class_) || internals::is_computed(Py_TYPE(self), name));
}

/// `from` for `from_`: Python cannot spell a member or a parameter that is named like one of its keywords.
std::string_view without_escape(std::string_view name) {
    if (!name.ends_with('_')) return name;
    std::string_view const plain = name.substr(0, name.size() - 1);
    return PythonLanguage::keywords().contains(String(plain)) ? plain : name;
}

PyObject* get_attribute(PyObject* self, PyObject* name) {
    std::string_view const text = utf8_of(name);
    // Any other name is no reason to evaluate a lazy value.
    if (PyDict_GET_SIZE(g_replacements) > 0 && succeeded(PyDict_Contains(g_replacements, name)))
        if (PyObject* const replacement = replacement_of(examine(value_of(self), Module::cast), name))
            return Py_NewRef(replacement);
    // `protocol.py` defines `get` for maps: its default may be an object that cannot be converted for the runtime.
    bool const is_get = Py_IS_TYPE(self, g_types.map) && text == "get";
    if (is_pythons(self, name) || is_get) return PyObject_GenericGetAttr(self, name);
    if (auto const value = unlocked([&] { return member(value_of(self), text); }))
        return (lists_map(self, text) ? new_proxy(*value, g_types.map_items) : to_python(*value)).release();
    Object const behind = is_stand_in(self) ? value_behind(self) : Object();
    PyObject* const inherited = behind ? PyObject_GetAttr(behind.get(), name) : PyObject_GenericGetAttr(self, name);
    if (inherited) return inherited;
    if (!PyErr_ExceptionMatches(PyExc_AttributeError)) throw Raised();
    PyErr_Clear();
    if (!is_operator(text))
        if (auto const value = unlocked([&] { return script::member(value_of(self), script::magic_name(text)); }))
            return to_python(*value).release();
    if (std::string_view const plain = unlocked([&] { return without_escape(text); }); plain != text)
        if (auto const value = unlocked([&] { return member(value_of(self), plain); }))
            return to_python(*value).release();
    return refuse_attribute(value_of(self), name);
}

std::string_view settable_name(Any const& object, std::string_view name) {
    std::string_view const plain = without_escape(name);
    bool const is_escaped = plain != name && !script::has_setter(object, name) && script::has_setter(object, plain);
    return is_escaped ? plain : name;
}

int set_attribute(PyObject* self, PyObject* name, PyObject* value) {
    std::string_view const text = utf8_of(name);
    Module const module = examine(value_of(self), Module::cast);
    if (!value) {
        if (!replacement_of(module, name)) raise(PyExc_TypeError, "a property cannot be deleted");
        check(PyDict_DelItem(g_replacements, replacement_key(module, name).get()));
        return 0;
    }
    if (module && unlocked([&] { return !script::has_setter(module, text) && script::member(module, text); })) {
        check(PyDict_SetItem(g_replacements, name, Py_None));
        check(PyDict_SetItem(g_replacements, replacement_key(module, name).get(), value));
        return 0;
    }
    Any const converted = to_runtime(value);
    unlocked([&] {
        Any const object = evaluated(value_of(self));
        script::set_member(object, is_item_count(object, text) ? script::magic_name(text) : settable_name(object, text),
                           converted);
    });
    return 0;
}

PyObject* list_members(PyObject* self, PyObject*) {
    Object const names = owned(PyList_New(0));
    for (std::string const& name : unlocked([&] { return script::member_names(value_of(self)); }))
        check(PyList_Append(names.get(), owned(PyUnicode_FromStringAndSize(name.data(), std::ssize(name))).get()));
    return Py_NewRef(names.get());
}

/// A module's members as they are now: whoever replaces one looks there for what to put back.
PyObject* get_members(PyObject* self, void*) {
    if (!examine(value_of(self), Module::cast)) raise(PyExc_AttributeError, "only a module has a __dict__");
    Object const names = owned(list_members(self, nullptr)), members = owned(PyDict_New());
    for (Py_ssize_t i = 0; i < PyList_GET_SIZE(names.get()); ++i) {
        PyObject* const name = PyList_GET_ITEM(names.get(), i);
        check(PyDict_SetItem(members.get(), name, owned(get_attribute(self, name)).get()));
    }
    return Py_NewRef(members.get());
}

PyObject* get_documentation(PyObject* self, void*) {
    return result_of([&] { return script::documentation_of(value_of(self)); });
}

PyObject* get_name(PyObject* self, void*) {
    Any const& value = value_of(self);
    std::optional<String> const name = unlocked([&]() -> std::optional<String> {
        if (auto const module = Module::cast(value)) return module.name();
        if (auto const callable = I_Callable_Generic::cast(value)) return I_HasName::cast(callable).name();
        return std::nullopt;
    });
    if (!name) raise(PyExc_AttributeError, "the object has no name");
    return to_python(*name).release();
}

// ---- Calls

Pairs to_named_values(PyObject* keywords) {
    Pairs named;
    PyObject *name, *value;
    for (Py_ssize_t position = 0; PyDict_Next(keywords, &position, &name, &value);)
        named.emplace_back(String(utf8_of(name)), to_runtime(value));
    return named;
}

Pairs without_escapes(Pairs named) {
    for (auto& [key, value] : named) key = String(without_escape(String::cast(key).toStdString()));
    return named;
}

I_Callable_Generic callable_behind(Any const& value) {
    if (value.is(internal::object_kind::callable)) return internal::as_handle<I_Callable_Generic>(value);
    return unlocked([&] { return I_Callable_Generic::cast(evaluated(value)); });
}

PyObject* call_proxy(PyObject* self, PyObject* arguments, PyObject* keywords) {
    I_Callable_Generic const callable = callable_behind(value_of(self));
    if (!callable) raise(PyExc_TypeError, "the object is not callable");
    auto const values = to_values(arguments);
    if (!keywords || PyDict_GET_SIZE(keywords) == 0) return result_of([&] { return callable.callWith(values); });

    Pairs const named = to_named_values(keywords);
    auto const result = unlocked([&] {
        auto const called = script::call_by_names(callable, values, named);
        return called ? called : script::call_by_names(callable, values, without_escapes(named));
    });
    if (!result) {
        String const text = unlocked([&] { return script::refusal_of_names(callable); });
        raise(PyExc_TypeError, text.toStdString());
    }
    return to_python(script::checked(*result)).release();
}

/// Lets a script write `map.keys`, as in the runtime, and also `map.keys()`, as in Python.
PyObject* give_itself(PyObject* self, PyObject*, PyObject*) { return Py_NewRef(self); }

// ---- Collections

Py_ssize_t length(PyObject* self) {
    if (is_stand_in(self)) return succeeded(PyObject_Size(value_behind(self).get()));
    auto const size = unlocked([&] { return script::member(value_of(self), "__len__"); });
    // `list(x)` asks for a length first, and goes on without one only after this very exception.
    if (!size) raise(PyExc_TypeError, "the object has no length");
    auto const* const number = size->object_if<internal::object_value_integer_base>();
    Py_ssize_t const count =
        number ? number->to_int64() : PyNumber_AsSsize_t(to_python(*size).get(), PyExc_OverflowError);
    if (count == -1 && PyErr_Occurred()) throw Raised();
    if (count < 0) raise(PyExc_ValueError, "__len__() should return >= 0");
    return count;
}

/// The items of a slice as a Python list, which is a copy as any slice is.
PyObject* get_slice(Any const& object, PyObject* slice) {
    auto const sequence = examine(object, I_Sequence_Generic::cast);
    if (!sequence) raise(PyExc_TypeError, "only a sequence has slices");
    Py_ssize_t start, stop, step;
    check(PySlice_Unpack(slice, &start, &stop, &step));
    Py_ssize_t const count =
        PySlice_AdjustIndices(unlocked([&] { return sequence.length().unwrap().value(); }), &start, &stop, step);
    auto const items = unlocked([&] {
        internal::value_vector read;
        for (Py_ssize_t i = 0; i < count; ++i) read.push_back(script::checked(sequence.at(start + i * step)));
        return read;
    });
    return owned(PySequence_List(to_tuple(items).get())).release();
}

/// The key as a position, if the object is a sequence. The key may be any integer, also one of NumPy's.
std::optional<Py_ssize_t> position_of(PyObject* self, PyObject* key) {
    if (!(Py_TYPE(self)->tp_flags & Py_TPFLAGS_SEQUENCE) || !PyIndex_Check(key)) return std::nullopt;
    Py_ssize_t const position = PyNumber_AsSsize_t(key, PyExc_IndexError);
    if (position == -1 && PyErr_Occurred()) throw Raised();
    return position;
}

/// What Python makes of a plain item. Null for any other: reading it may run code that needs the interpreter's lock, or
/// wait for it.
PyObject* plain_item_of(auto const* collection, auto const& key) {
    Any item;
    return collection && collection->peek(key, item) ? to_python(script::checked(std::move(item))).release() : nullptr;
}

PyObject* get_item_at(PyObject* self, Py_ssize_t index) {
    Any const& value = value_of(self);
    if (PyObject* const item = plain_item_of(internal::object_value_sequence::of(value), index)) return item;
    // Python's `index` searches until it gets this error, but the runtime gives 0 beyond the end of a range.
    if (value.is(internal::object_kind::instance) && Range::definition.has_instance(value)) {
        auto const count = static_cast<size_t>(internal::as_handle<Range>(value).length());
        if (!internal::is_inside(internal::normalise(index, count), count))
            throw internal::error_index_out_of_range(index);
    }
    return result_of([&] { return script::item_of(value, index); });
}

PyObject* get_item(PyObject* self, PyObject* key) {
    if (is_stand_in(self)) return owned(PyObject_GetItem(value_behind(self).get(), key)).release();
    if (PySlice_Check(key)) return get_slice(value_of(self), key);
    if (auto const position = position_of(self, key)) return get_item_at(self, *position);
    Any const index = to_runtime(operand_of(key).get());
    if (!internal::value_table::is_special(index))
        if (PyObject* const item = plain_item_of(value_of(self).object_if<internal::object_value_hash_map>(), index))
            return item;
    return result_of([&] { return script::item_of(value_of(self), index); });
}

int set_item(PyObject* self, PyObject* key, PyObject* value) {
    if (!value) raise(PyExc_TypeError, "an item is removed by a method of its collection");
    if (lends_copy(self)) raise(PyExc_TypeError, script::kChangeOfCopy);
    if (is_stand_in(self)) return succeeded(PyObject_SetItem(value_behind(self).get(), key, value));
    auto const position = position_of(self, key);
    Any const arguments[] = {position ? Any(*position) : to_runtime(operand_of(key).get()), to_runtime(value)};
    unlocked([&] { script::checked(call_method(value_of(self), I_MutableMap_Generic::$set, arguments)); });
    return 0;
}

/// The numbers of other types that equal this one in Python, as 1, 1.0 and True do. None beyond the limit, where one
/// float stands for several integers.
std::vector<Any> equal_numbers(Any const& number) {
    constexpr double kExactLimit = 1LL << 53;
    bool const is_truth = number.is(internal::object_kind::boolean);
    auto const* const integer = number.object_if<internal::object_value_integer_base>();
    auto const* const real = number.object_if<internal::object_value_float>();
    if (!is_truth && !integer && !real) return {};
    double const value = integer ? integer->to_double() : real ? real->value() : number.isTrue();
    if (std::trunc(value) != value || std::abs(value) >= kExactLimit) return {};

    std::vector<Any> equal;
    if (!integer) equal.emplace_back(static_cast<int64_t>(value));
    if (!real) equal.emplace_back(value);
    if (!is_truth && (value == 0 || value == 1)) equal.emplace_back(value == 1);
    return equal;
}

int contains(PyObject* self, PyObject* item) {
    if (is_stand_in(self)) return succeeded(PySequence_Contains(value_behind(self).get(), item));
    Any const& value = value_of(self);
    auto const has = [&](Any const& wanted) {
        auto const found = call_if_any(value, I_Iterable_Generic::$contains, {&wanted, 1});
        if (!found) raise(PyExc_TypeError, "the object has no items");
        return unlocked([&] { return Boolean::from(*found).value(); });
    };
    auto const sought = value_if_any(operand_of(item).get());
    if (!sought) owned(PyObject_GetIter(self));  // Throws for an object without items.
    using internal::object_kind;
    // The runtime refuses to look for None there. To Python, a map or a set just has none.
    constexpr internal::kind_set kTables{object_kind::hash_map, object_kind::hash_set};
    if (sought && is_none(*sought) && kTables.contains(internal::resolve_if_weak(value).kind())) return false;
    if (!sought || has(*sought)) return sought.has_value();
    // To Python, a list or a set with the item 1 also contains 1.0 and True. The runtime finds only 1.0, and in a list.
    bool const is_list = value.is(object_kind::list), is_set = value.is(object_kind::hash_set);
    if (!is_list && !is_set) return false;
    bool const is_truth = sought->is(object_kind::boolean);
    return std::ranges::any_of(equal_numbers(*sought), [&](Any const& equal) {
        return (is_set || equal.is(object_kind::boolean) != is_truth) && has(equal);
    });
}

/// A loop over a map has a snapshot of it, which crosses faster whole than pair by pair.
PyObject* iterate_pairs(Pairs const& pairs) {
    Object const items = owned(PyTuple_New(std::ssize(pairs)));
    for (Py_ssize_t i = 0; auto const& [key, value] : pairs)
        PyTuple_SET_ITEM(items.get(), i++,
                         owned(PyTuple_Pack(2, to_python(key).get(), to_python(value).get())).release());
    return owned(PyObject_GetIter(items.get())).release();
}

PyObject* iterate(PyObject* self) {
    if (is_stand_in(self)) return owned(PyObject_GetIter(value_behind(self).get())).release();
    Any const& value = value_of(self);
    if (value.is(internal::object_kind::hash_map) && !value.get()->has_dynamic_methods()) {
        // The iterator of the runtime evaluates lazy values.
        auto const is_lazy_pair = [](auto const& pair) { return pair.second.is(internal::object_kind::computed); };
        Pairs const pairs = unlocked([&] { return script::pairs_of(value); });
        if (std::ranges::none_of(pairs, is_lazy_pair)) return iterate_pairs(pairs);
    }
    auto const iterator = call_if_any(value, I_Iterable_Generic::$iter);
    if (!iterator) raise(PyExc_TypeError, "the object is not iterable");
    return to_python(*iterator).release();
}

PyObject* next(PyObject* self) {
    // Another thread may meanwhile drop the iterator, since `itertools.chain` does not hold what it calls.
    Object const held(Py_NewRef(self));
    // A loop inside the interpreter, such as that of `list`, would not notice Ctrl-C.
    check(PyErr_CheckSignals());
    Any const item =
        unlocked([&]() -> Any { return internal::borrowed<I_Iterator_Generic>(value_of(self).get())->next(); });
    return StopIteration::is_the_instance(item) ? nullptr : to_python(script::checked(item)).release();
}

// ---- The type

void deallocate(PyObject* self) {
    PyTypeObject* const type = Py_TYPE(self);
    Any value = std::move(reinterpret_cast<Proxy*>(self)->value);
    type->tp_free(self);
    Py_DECREF(type);
    if (value && value.get()->release_shared()) return static_cast<void>(value.detach());

    PendingException const pending;
    bool const was_interrupted = t_interrupt;
    unlocked([&] { value = {}; });
    if (!t_interrupt || was_interrupted) return;
    // Nothing can be raised from here, so Ctrl-C comes again. The first one's traceback may hold the object whose
    // finalizer it stopped. That ends with it, and as another interrupt is pending, the finalizer does not run again.
    bool const is_ctrl_c = PyErr_GivenExceptionMatches(t_interrupt, PyExc_KeyboardInterrupt);
    Object(std::exchange(t_interrupt, PyObject_CallNoArgs(PyExc_KeyboardInterrupt))).reset();
    if (raise_interrupt() && is_ctrl_c && is_running()) PyErr_SetInterrupt();
}

/// The type that the object's own kind or class calls for; null if neither calls for a special one.
PyTypeObject* own_type(Any const& value) {
    using internal::builtin_class;
    using internal::object_kind;
    switch (value.kind()) {
        case object_kind::callable:
        case object_kind::class_: return g_types.callable;
        case object_kind::computed: return g_types.lazy;
        case object_kind::list: return g_types.sequence;
        case object_kind::hash_set: return g_types.set;
        case object_kind::hash_map: return g_types.map;
        case object_kind::boxed:
            if (I_Map_Generic::is_map_box(value)) return g_types.map;
            return I_Sequence_Generic::is_sequence_box(value) ? g_types.sequence : nullptr;
        case object_kind::instance: break;
        default: return nullptr;
    }
    uint64_t const mask = value.object<internal::object_value_instance>().class_value().builtin_mask();
    if (mask & mask_of(builtin_class::I_Callable)) return g_types.callable;
    if (!(mask & mask_of(builtin_class::I_Iterable))) return nullptr;
    if (mask & mask_of(builtin_class::I_Map)) return g_types.map;
    if (mask & mask_of(builtin_class::I_Sequence)) return g_types.sequence;
    if (mask & mask_of(builtin_class::I_Set)) return g_types.set;
    return mask & mask_of(builtin_class::I_Iterator) ? g_types.iterator : g_types.iterable;
}

/// The same for the first object with such a type behind the weak reference or along the prototypes.
PyTypeObject* type_behind(Any const& value) {
    using internal::prototype_walk;
    prototype_walk link(internal::resolve_if_weak(value), prototype_walk::unwrapping::none);
    PyTypeObject* type = nullptr;
    while (link && !(type = own_type(*link))) link.next();
    return type;
}

PyTypeObject* type_for(Any const& value) {
    PyTypeObject* type = own_type(value);
    bool const stands_alone = !value.is(internal::object_kind::weak_ref) && !value.get()->has_prototype();
    if (!type && !stands_alone) type = type_behind(value);
    return type ? type : g_types.object;
}

constinit PyMethodDef g_methods[] = {
    {"__dir__", guarded<list_members>, METH_NOARGS, nullptr},
    {"__format__", guarded<format>, METH_O, nullptr},
    {"__number__", guarded<to_plain_number>, METH_NOARGS, nullptr},
    {},
};

constinit PyGetSetDef g_attributes[] = {
    {"__dict__", guarded<get_members>, nullptr, nullptr, nullptr},
    {"__doc__", guarded<get_documentation>, nullptr, nullptr, nullptr},
    {"__name__", guarded<get_name>, nullptr, nullptr, nullptr},
    {},
};

PyTypeObject* create_type(char const* name, PyTypeObject* base, std::vector<PyType_Slot> slots) {
    slots.push_back({Py_tp_dealloc, reinterpret_cast<void*>(deallocate)});
    slots.push_back({Py_tp_getset, g_attributes});  // Inherited ones won't do: Python gives each type a `__doc__`.
    slots.push_back({0, nullptr});
    constexpr unsigned kFlags = Py_TPFLAGS_DISALLOW_INSTANTIATION | Py_TPFLAGS_BASETYPE;
    PyType_Spec layout{name, sizeof(Proxy), 0, kFlags, slots.data()};
    PyObject* const type = PyType_FromSpecWithBases(&layout, reinterpret_cast<PyObject*>(base));
    return reinterpret_cast<PyTypeObject*>(owned(type).release());
}

}  // namespace

void create_proxy_types() {
    PyType_Slot const has_length = slot<length>(Py_mp_length), has_items = slot<contains>(Py_sq_contains),
                      is_iterable = slot<iterate>(Py_tp_iter);

    std::vector<PyType_Slot> slots{
        {Py_tp_methods, g_methods},      slot<get_attribute>(Py_tp_getattro), slot<set_attribute>(Py_tp_setattro),
        slot<get_item>(Py_mp_subscript), slot<set_item>(Py_mp_ass_subscript),
    };
    slots.insert(slots.end(), operator_slots().begin(), operator_slots().end());
    g_types.object = create_type("quor.Object", nullptr, slots);
    // Any object may have items. But as slots, these would give each object a `__len__`, as if it were a collection.
    g_types.object->tp_as_mapping->mp_length = guarded<length>;
    g_types.object->tp_as_sequence->sq_contains = guarded<contains>;
    g_types.object->tp_iter = guarded<iterate>;

    g_types.callable = create_type("quor.Callable", g_types.object, {slot<call_proxy>(Py_tp_call)});
    // Only its result would tell what a lazy value can do, so it has all of these.
    g_types.lazy = create_type("quor.Lazy", g_types.callable, {has_length, has_items, is_iterable});
    g_types.iterable = create_type("quor.Iterable", g_types.object, {has_items, is_iterable});
    g_types.iterator = create_type("quor.Iterator", g_types.iterable, {slot<next>(Py_tp_iternext)});
    g_types.set = create_type("quor.Set", g_types.object, {has_length, has_items, is_iterable});
    g_types.map = create_type("quor.Map", g_types.object, {has_length, has_items, is_iterable});
    // Functions in C, such as those of `bisect`, need `sq_length` and don't look at `mp_length`.
    g_types.sequence =
        create_type("quor.Sequence", g_types.object,
                    {has_length, has_items, is_iterable, slot<length>(Py_sq_length), slot<get_item_at>(Py_sq_item)});
    g_types.map_items = create_type("quor.MapItems", g_types.sequence, {slot<give_itself>(Py_tp_call)});
    g_replacements = new_table();
}

Object new_proxy(Any value) {
    PyTypeObject* const type = type_for(value);
    return new_proxy(std::move(value), type);
}

bool is_proxy(PyObject* object) noexcept { return Py_TYPE(object)->tp_dealloc == deallocate; }

Any const& value_of(PyObject* proxy) noexcept { return reinterpret_cast<Proxy*>(proxy)->value; }

bool is_stand_in(PyObject* proxy) noexcept {
    Any const& value = value_of(proxy);
    return value.is(internal::object_kind::computed) || is_database_scalar(value);
}

Object value_behind(PyObject* stand_in) {
    return to_python(unlocked([&]() -> Any {
        Any const result = evaluated(value_of(stand_in));
        if (!is_database_scalar(result)) return result;
        auto const value = internal::as_handle<Value>(result);
        Any const content = value.toScriptValue();
        // A type of the engine's own shows its text.
        return is_database_scalar(content) ? value.asString() : script::frozen_copy(content);
    }));
}

Object operand_of(PyObject* object) {
    if (!is_proxy(object)) return Object(Py_NewRef(object));
    auto const* const reference = value_of(object).object_if<internal::object_value_weak_ref>();
    if (reference && reference->target().is_expired()) return Object(Py_NewRef(Py_None));
    return is_stand_in(object) ? value_behind(object) : Object(Py_NewRef(object));
}

}  // namespace kestrimor::python
