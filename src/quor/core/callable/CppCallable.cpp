#include "quor/core/callable/CppCallable.h"

#include "quor/builtins/collections/List.h"
#include "quor/builtins/iteration/collect_vector.h"
#include "quor/core/callable/callable_classes.h"
#include "quor/core/callable/object_value_callable_constant.h"
#include "quor/core/type/type_makers.h"

namespace quor {

using namespace internal;

namespace {

/// Throws an Error for a handle that holds nothing to change.
object_value_callable& changeable(CppCallable_Generic const& callable) {
    if (auto* object = callable.object_if<object_value_callable>()) return *object;
    throw BadArgument(CppCallable_Generic::getType(), callable);
}

}  // namespace

CppCallable_Generic CppCallable_Generic::fromValue(Any value) {
    return as_handle<CppCallable_Generic>(make_constant_callable(std::move(value)));
}

String CppCallable_Generic::code() const {
    auto const* callable = object_if<object_value_callable>();
    return callable ? callable->code().unwrapOr() : String();
}

CppCallable_Generic CppCallable_Generic::setCode(String code) const {
    changeable(*this).set_code(std::move(code));
    return *this;
}

String CppCallable_Generic::doc() const {
    auto const* callable = object_if<object_value_callable>();
    return callable ? callable->doc().unwrapOr() : String();
}

CppCallable_Generic CppCallable_Generic::setDoc(String doc) const {
    changeable(*this).set_doc(std::move(doc));
    return *this;
}

String CppCallable_Generic::name() const {
    auto const* callable = object_if<object_value_callable>();
    return callable ? callable->name() : String();
}

void CppCallable_Generic::rename(String name) const { changeable(*this).rename(std::move(name)); }

void CppCallable_Generic::setSignature(Signature const& signature) const { changeable(*this).set_signature(signature); }

void CppCallable_Generic::setSignature(String const& text) const { changeable(*this).set_signature(text); }

List<Any> CppCallable_Generic::parameterDefaults() const {
    List<Any> values;
    if (auto const* callable = object_if<object_value_callable>())
        for (Any& value : callable->defaults()) values.appendUnsafe(std::move(value));
    return values;
}

void CppCallable_Generic::setParameterDefaults(std::initializer_list<Any> values) const {
    changeable(*this).set_defaults(values);
}

Result<None> CppCallable_Generic::setParameterDefaults(I_Iterable<Any> const& values) const {
    return catching([&]() -> Result<None> {
        changeable(*this).set_defaults(collect_vector<Any>(values));
        return {};
    });
}

Type CppCallable_Generic::getTypeAny() { return make_class_type(CppCallable<Any>::getClass(), kCast); }

Type CppCallable_Generic::getTypeInstance(Type const& result, Class_Generic const& cls) {
    return make_callable_object_type(cls, result, kCast);
}

}  // namespace quor
