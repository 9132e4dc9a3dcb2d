#include "hosts/script/runtime.h"

#include <algorithm>
#include <new>

namespace kestrimor::script {
namespace {

struct Scalar {
    bool (*check)(Quor_Object*);
    char const* class_name;
    Kind kind;
};

constexpr Scalar kScalars[] = {
    {Quor_Boolean_Check, "quor.Boolean", Kind::boolean},   {Quor_Integer_Check, "quor.Integer", Kind::integer},
    {Quor_Float_Check, "quor.Float", Kind::float_},        {Quor_String_Check, "quor.String", Kind::string},
    {Quor_ByteArray_Check, "quor.ByteArray", Kind::bytes},
};

}  // namespace

std::string Failure::message() const { return std::string(text_of(Ref(Quor_Error_Message(error)))); }

void fail(std::string const& message) { throw Failure{made(Quor_Error_New(message.c_str()))}; }

Ref made(Quor_Object* new_reference) {
    if (!new_reference) throw std::bad_alloc();
    return Ref(new_reference);
}

Ref checked(Quor_Object* new_reference) {
    Ref result(new_reference);
    if (Quor_Error_Check(result)) throw Failure{result};
    return result;
}

Quor_Object* find(char const* name) {
    Quor_Object* const function = Quor_FindFunction(name);
    if (!function) fail("The runtime has no '" + std::string(name) + "'.");
    return function;
}

Ref call_with(Quor_Object* callable, Quor_Object* arguments) {
    Ref result(Quor_InvokeWith(callable, arguments));
    checked(Quor_Error_Occurred_Take());
    return result;
}

Ref call(Quor_Object* callable, Objects arguments) { return call_with(callable, new_list(arguments)); }

Ref call(char const* function, Objects arguments) { return call(find(function), arguments); }

Ref call_method(Quor_Object* object, char const* name, Objects arguments) {
    Ref const all = new_list({object, new_string(name)});
    for (Quor_Object* argument : arguments) append(all, argument);
    return call_with(_Quor_Invoke_Method(), all);
}

Ref property(Quor_Object* object, char const* name) { return checked(Quor_GetPropertyValue(object, name)); }

void set_property(Quor_Object* object, char const* name, Quor_Object* value) {
    Quor_SetPropertyValue(object, name, value);
    checked(Quor_Error_Occurred_Take());
}

void set_field(Quor_Object* object, char const* name, Quor_Object* value) {
    Quor_SetFieldValue(object, name, value);
    checked(Quor_Error_Occurred_Take());
}

Ref global(char const* name) { return property(call("quor.find_module", {new_string("quor")}), name); }

bool is_kind_of(Quor_Object* object, char const* class_name) {
    return Quor_Boolean_Value(call("quor.kind_of", {object, find(class_name)}));
}

Kind kind_of(Quor_Object* value) {
    if (Quor_Lazy_Check(value) || Quor_WeakRef_Check(value)) return Kind::other;
    if (Quor_None_Check(value)) return Kind::none;
    for (auto const& [check, class_name, kind] : kScalars)
        if (check(value)) return call("quor.raw_class_of", {value}) == find(class_name) ? kind : Kind::other;
    if (Quor_List_Check(value)) return Kind::list;
    if (Quor_Tuple_Check(value)) return Kind::tuple;
    return is_kind_of(value, "quor.HashMap") ? Kind::map : Kind::other;
}

bool is_large_unsigned(Quor_Object* integer) {
    // Only its text tells. That of an enumeration's value is its name.
    return Quor_Integer_Value(integer) < 0 && kind_of(integer) == Kind::integer &&
           !text_of(call("quor.display", {integer})).starts_with('-');
}

int int_length(size_t count) {
    if (!std::in_range<int>(count)) fail("The value is too long for the runtime.");
    return static_cast<int>(count);
}

Ref new_string(std::string_view utf8) { return made(Quor_String_New_Utf8_Len(utf8.data(), int_length(utf8.size()))); }

Ref new_list(Objects items) {
    Ref list = made(Quor_List_New());
    for (Quor_Object* item : items) append(list, item);
    return list;
}

void append(Quor_Object* list, Quor_Object* item) { checked(Quor_List_Append(list, item)); }

Ref tuple_of(Quor_Object* iterable) { return call(Quor_Tuple_Factory(), {iterable}); }

Ref new_map(Pairs const& pairs) {
    bool const by_name = std::ranges::all_of(pairs, [](auto const& pair) { return Quor_String_Check(pair.first); });
    Ref map = call(call("quor.HashMap", {find(by_name ? "quor.String" : "quor.I_Immutable"), global("Any")}));
    for (auto const& [key, value] : pairs) call_method(map, "set", {key, value});
    return map;
}

std::string_view text_of(Quor_Object* string) {
    int length = 0;
    char const* const text = checked_read(Quor_String_Value_Utf8, string, &length);
    return std::string_view(text, length);
}

std::string_view bytes_of(Quor_Object* bytes) {
    int length = 0;
    uint8_t const* const data = checked_read(Quor_ByteArray_Data, bytes, &length);
    return std::string_view(reinterpret_cast<char const*>(data), length);
}

std::vector<Ref> items_of(Quor_Object* sequence) {
    std::vector<Ref> items(checked_read(Quor_Sequence_Length, sequence));
    for (int index = 0; Ref & item : items) item = Ref(Quor_Sequence_At(sequence, index++));
    return items;
}

Pairs pairs_of(Quor_Object* map) {
    Pairs pairs;
    if (Quor_None_Check(map)) return pairs;
    for (Ref const& pair : items_of(call_method(map, "collect")))
        pairs.emplace_back(Quor_Sequence_At(pair, 0), Quor_Sequence_At(pair, 1));
    return pairs;
}

}  // namespace kestrimor::script
