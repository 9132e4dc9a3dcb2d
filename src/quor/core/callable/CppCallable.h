#pragma once

#include <initializer_list>

#include "quor/builtins/protocols/I_Cloneable.h"
#include "quor/builtins/protocols/I_HasCode.h"
#include "quor/builtins/protocols/I_HasDoc.h"
#include "quor/builtins/protocols/I_HasName.h"
#include "quor/builtins/protocols/I_Immutable.h"
#include "quor/builtins/protocols/I_RuntimeOnly.h"
#include "quor/core/callable/closure.h"

namespace quor {

/// A callable object, as opposed to a class or a callable instance. A text that it does not have is empty.
///
/// An empty handle, as a cast may give, has no texts and no defaults, and throws an Error when it is changed.
class CppCallable_Generic
    : public internal::generic_handle<CppCallable_Generic, I_Callable_Generic, I_Cloneable, I_HasCode, I_HasDoc,
                                      I_HasName, I_Immutable, I_RuntimeOnly> {
public:
    using generic_handle::generic_handle;

    /// A new constant callable.
    static CppCallable_Generic fromValue(Any value);

    String code() const;
    CppCallable_Generic setCode(String code) const;

    String doc() const;
    CppCallable_Generic setDoc(String doc) const;

    String name() const;
    void rename(String name) const;

    /// A callable that has defaults keeps a copy of the signature with those.
    void setSignature(Signature const& signature) const;

    /// The text is not looked at until the signature is read. One that does not parse is then passed over.
    void setSignature(String const& text) const;

    /// A new list of the values that the last parameters take when they are left out.
    List<Any> parameterDefaults() const;

    // Their number is not checked. When the iteration fails, the old values stay.
    void setParameterDefaults(std::initializer_list<Any> values) const;
    Result<None> setParameterDefaults(I_Iterable<Any> const& values) const;

    // New Types: of `CppCallable<Any>`, and of the callable objects with that result for the class `cls`.
    static Type getTypeAny();
    static Type getTypeInstance(Type const& result, Class_Generic const& cls);

    static constexpr internal::cast_rule kCast{.kinds = {internal::object_kind::callable}};
    static internal::native_class definition;
};

/// A callable object whose result is an R.
template <class R>
class CppCallable : public internal::typed_handle<CppCallable<R>, CppCallable_Generic, R> {
public:
    using CppCallable::typed_handle::typed_handle;

    /// A new closure. R only types the handle, and is not compared with the function's result.
    template <internal::native_function F>
    CppCallable(F function) : CppCallable::typed_handle(internal::unchecked, std::move(function)) {}

    template <class... Args>
    Result<R> operator()(Args&&... arguments) const {
        return Result<R>::from(I_Callable_Generic::operator()(std::forward<Args>(arguments)...));
    }
};

template <internal::native_function F>
CppCallable(F) -> CppCallable<typename internal::object_closure<F>::call::result>;

}  // namespace quor
