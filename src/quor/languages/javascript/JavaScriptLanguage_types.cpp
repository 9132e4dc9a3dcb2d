#include "quor/builtins/scalars/Float.h"
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/error/Error.h"
#include "quor/core/inspection/qualname.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/core/type/type_part.h"
#include "quor/languages/bridge/native_names.h"
#include "quor/languages/javascript/JavaScriptLanguage.h"

namespace quor {

using namespace internal;

namespace {

constinit native_names const javascript_names("@jsNativeName");

String javascript_native_class_name(Class_Generic const& cls);

String array_name(Type const& element) {
    recursion_guard const guard(recursive_operation::reflection);
    Option<Class_Generic> const cls = element.toClass();
    if (!cls || element.isUnconstrained() || guard.refused()) return "Array"_string;
    return "[{}]"_string.arg(javascript_native_class_name(cls.unwrap()));
}

String javascript_native_class_name(Class_Generic const& cls) {
    if (is_class_of<ByteArray>(cls)) return "ArrayBuffer"_string;
    if (is_class_of<Boolean>(cls)) return "Boolean"_string;
    if (derives_from<Error>(cls)) return "Error"_string;
    if (is_made_from(class_object(cls), I_Callable_Generic::definition)) return "Function"_string;
    if (is_class_of<Integer>(cls) || is_class_of<Float>(cls)) return "Number"_string;
    if (is_class_of<I_Map<String, Any>>(cls)) return "Object"_string;
    if (derives_from<String>(cls)) return "String"_string;
    if (Option<Type> const element = type_argument_of(class_object(cls), I_Sequence_Generic::definition))
        return array_name(element.unwrap());
    return cls.name();
}

}  // namespace

void internal::assign_javascript_names() {
    javascript_names.assign({
        {ByteArray::getClass(), "ArrayBuffer"},
        {Boolean::getClass(), "Boolean"},
        {Error::getClass(), "Error"},
        {Float::getClass(), "Number"},
        {I_Callable_Generic::getClass(), "Function"},
        {Integer::getClass(), "Number"},
        {None::getClass(), "null"},
        {String::getClass(), "String"},
    });
}

Option<String> JavaScriptLanguage::builtInTypeName(Type const& type) { return javascript_names.of_type(type); }

String JavaScriptLanguage::nativeTypeName(Type const& type) {
    if (Option<Class_Generic> const cls = type.toClass()) return javascript_native_class_name(cls.unwrap());
    if (type.isUnion() && type_parts_unsafe(type).size() == 2)
        if (Type const required = type.without(None::getType()); required != type)
            return "{}?"_string.arg(nativeTypeName(required));
    return qualname(type);
}

}  // namespace quor
