#include <algorithm>
#include <vector>

#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/collections/Tuple.h"
#include "quor/builtins/enums/I_Enum.h"
#include "quor/builtins/iteration/I_Iterator.h"
#include "quor/builtins/lazy/Computed.h"
#include "quor/builtins/scalars/Decimal.h"
#include "quor/builtins/scalars/Float.h"
#include "quor/builtins/time/Date.h"
#include "quor/builtins/time/DateTime.h"
#include "quor/builtins/time/Time.h"
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/error/Error.h"
#include "quor/core/inspection/qualname.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/core/type/type_part.h"
#include "quor/documents/json/JsonObject.h"
#include "quor/languages/bridge/native_names.h"
#include "quor/languages/python/PythonLanguage.h"

namespace quor {

using namespace internal;

namespace {

constinit native_names const python_names("@pythonNativeName");

String python_native_class_name(Class_Generic const& cls);

String instantiation_name(object_value_class const& cls) {
    String const base = python_native_class_name(cls.generic_class()->handle());
    String const arguments = joined_names(cls.type_arguments(), ", ", PythonLanguage::nativeTypeName);
    if (cls.has(builtin_class::I_Callable) && cls.type_arguments().size() == 1)
        return "{}[...,{}]"_string.arg(base, arguments);

    String const name = "{}[{}]"_string.arg(base, arguments);
    python_names.assign(cls.handle(), name);
    return name;
}

String python_native_class_name(Class_Generic const& cls) {
    if (Option<String> const name = python_names.of(cls)) return name.unwrap();
    object_value_class const& object = class_object(cls);
    if (object.has(builtin_class::Error)) return "Exception"_string;
    if (object.has(builtin_class::Integer)) return "int"_string;
    if (object.has(builtin_class::TypeVariable) && object.name() == "Self") return "Self"_string;
    if (object.has(builtin_class::String)) return "str"_string;
    return object.generic_class() ? instantiation_name(object) : qualname(cls);
}

String part_name(Any const& part) {
    switch (kind_of_part(part)) {
        case part_kind::class_: return python_native_class_name(as_handle<Class_Generic>(part));
        case part_kind::type: return PythonLanguage::nativeTypeName(as_handle<Type>(part));
        case part_kind::predicate:
            if (is_instance_of(part, builtin_class::I_HasName)) return as_handle<I_HasName>(part).name();
            return "{function}"_string;
        default: return {};
    }
}

bool is_error_or_none(value_vector const& parts) {
    return parts.size() == 2 && std::ranges::any_of(parts, is_class_of<Error>) &&
           std::ranges::any_of(parts, is_class_of<None>);
}

/// The Type without the errors and the lazy forms that the Type of a result carries.
Type clean_type(Type const& type) {
    value_vector const parts = type_parts_unsafe(type);
    if (parts.size() == 1) return type;

    std::vector<Any> kept;
    bool changed = false;
    for (Any const& part : parts) {
        auto const* cls = part.object_if<object_value_class>();
        if (!cls || !(cls->has(builtin_class::Error) || is_made_from(*cls, Computed_Generic::definition))) {
            kept.push_back(part);
            continue;
        }
        changed = true;
        if (Option<Type> const result = type_argument_of(*cls, Computed_Generic::definition))
            std::ranges::copy(type_parts_unsafe(result.unwrap()), std::back_inserter(kept));
    }
    return changed && !kept.empty() ? type_union_of_unsafe(kept) : type;
}

String optional_name(value_vector const& parts) {
    std::vector<Any> others;
    std::ranges::remove_copy_if(parts, std::back_inserter(others), is_class_of<None>);
    return "Optional[{}]"_string.arg(PythonLanguage::nativeTypeName(type_union_of_unsafe(others)));
}

}  // namespace

void internal::assign_python_names() {
    python_names.assign({
        {Boolean::getClass(), "bool"},
        {ByteArray::getClass(), "bytes"},
        {Date::getClass(), "date"},
        {DateTime::getClass(), "datetime"},
        {Decimal::getClass(), "Decimal"},
        {Error::getClass(), "Exception"},
        {Float::getClass(), "float"},
        {HashMap_Generic::getClass(), "MutableMapping"},
        {HashSet_Generic::getClass(), "MutableSet"},
        {I_Callable_Generic::getClass(), "Callable"},
        {I_Enum::getClass(), "int"},
        {I_Iterable_Generic::getClass(), "Iterable"},
        {I_Iterator_Generic::getClass(), "Iterator"},
        {I_Map_Generic::getClass(), "Mapping"},
        {I_MutableMap_Generic::getClass(), "MutableMapping"},
        {I_MutableSequence_Generic::getClass(), "MutableSequence"},
        {I_MutableSet_Generic::getClass(), "MutableSet"},
        {I_Sequence_Generic::getClass(), "Sequence"},
        {I_Set_Generic::getClass(), "Set"},
        {I_StringEnum::getClass(), "str"},
        {I_Tuple_Generic::getClass(), "tuple"},
        {Integer::getClass(), "int"},
        {JsonObject::getClass(), "MutableMapping[str,Any]"},
        {List_Generic::getClass(), "MutableSequence"},
        {None::getClass(), "NoneType"},
        {String::getClass(), "str"},
        {Time::getClass(), "time"},
        {Tuple_Generic::getClass(), "tuple"},
        {Int8::getType(), "int"},
        {Int16::getType(), "int"},
        {Int32::getType(), "int"},
        {Int64::getType(), "int"},
        {UInt8::getType(), "int"},
        {UInt16::getType(), "int"},
        {UInt32::getType(), "int"},
        {UInt64::getType(), "int"},
    });
}

Option<String> PythonLanguage::builtInTypeName(Type const& type) { return python_names.of_type(type); }

String PythonLanguage::nativeTypeName(Type const& type) {
    if (Option<String> const name = python_names.of(type)) return name.unwrap();

    recursion_guard const guard(recursive_operation::reflection);
    Type const cleaned = clean_type(type);
    if (cleaned.isUnconstrained() || guard.refused()) return "Any"_string;

    value_vector const parts = type_parts_unsafe(cleaned);
    if (cleaned == None::getType() || (cleaned.isUnion() && is_error_or_none(parts))) return "None"_string;
    if (cleaned.isUnion() && parts.size() > 1 && std::ranges::any_of(parts, is_class_of<None>))
        return optional_name(parts);
    return joined_names(parts, cleaned.isDifference() ? " - " : cleaned.isUnion() ? " | " : " & ", part_name);
}

}  // namespace quor
