#include "quor/core/callable/CppCallable.h"

#include "quor/builtins/collections/List.h"
#include "quor/builtins/iteration/collect_vector.h"
#include "quor/core/callable/callable_classes.h"
#include "quor/core/callable/object_value_callable_constant.h"
#include "quor/core/type/type_makers.h"

namespace quor {

using namespace internal;

CppCallable_Generic CppCallable_Generic::fromValue(Any value) {
    return as_handle<CppCallable_Generic>(make_constant_callable(std::move(value)));
}

String CppCallable_Generic::code() const { return object<object_value_callable>().code().unwrapOr(); }

CppCallable_Generic CppCallable_Generic::setCode(String code) const {
    object<object_value_callable>().set_code(std::move(code));
    return *this;
}

String CppCallable_Generic::doc() const { return object<object_value_callable>().doc().unwrapOr(); }

CppCallable_Generic CppCallable_Generic::setDoc(String doc) const {
    object<object_value_callable>().set_doc(std::move(doc));
    return *this;
}

String CppCallable_Generic::name() const { return object<object_value_callable>().name(); }

void CppCallable_Generic::rename(String name) const { object<object_value_callable>().rename(std::move(name)); }

void CppCallable_Generic::setSignature(Signature const& signature) const {
    object<object_value_callable>().set_signature(signature);
}

void CppCallable_Generic::setSignature(String const& text) const {
    object<object_value_callable>().set_signature(text);
}

List<Any> CppCallable_Generic::parameterDefaults() const {
    List<Any> values;
    for (Any& value : object<object_value_callable>().defaults()) values.appendUnsafe(std::move(value));
    return values;
}

void CppCallable_Generic::setParameterDefaults(std::initializer_list<Any> values) const {
    object<object_value_callable>().set_defaults(values);
}

Result<None> CppCallable_Generic::setParameterDefaults(I_Iterable<Any> const& values) const {
    return catching([&]() -> Result<None> {
        object<object_value_callable>().set_defaults(collect_vector<Any>(values));
        return {};
    });
}

Type CppCallable_Generic::getTypeAny() { return make_class_type(CppCallable<Any>::getClass(), kCast); }

Type CppCallable_Generic::getTypeInstance(Type const& result, Class_Generic const& cls) {
    return make_callable_object_type(cls, result, kCast);
}

}  // namespace quor
