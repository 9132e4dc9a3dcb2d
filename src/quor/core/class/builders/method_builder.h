#pragma once

#include "quor/core/class/builders/member_builder.h"

namespace quor::internal {

/// Declares a method or a module function. Without a function it is an abstract placeholder.
class method_builder : public described<method_builder> {
public:
    explicit method_builder(method_name const& name);

    method_builder& func(I_Callable_Generic function);

    /// The function reads or writes a field of `self`, or gives a constant.
    method_builder& get(field_reference const& field);
    method_builder& set(field_reference const& field);
    method_builder& constant(Any value);

    /// Parameter names ("self, n") or a whole signature. It is parsed and checked on first request.
    method_builder& signature(text signature);
    method_builder& signature(Signature const& signature);

    /// The values of the last parameters.
    template <class... Values>
    method_builder& defaults(Values const&... values) {
        return assign_defaults({default_value(values)...});
    }
    method_builder& assign_defaults(std::vector<Any> values);

    /// The method takes no `self`.
    method_builder& independent();

    /// The result type of an abstract method; `Any` by default.
    template <class T>
    method_builder& result() {
        result_ = &T::getType;
        return *this;
    }

    /// In a class: the method replaces that of the parent, or may not be replaced by a subclass.
    template <class Parent>
    method_builder& overrides() {
        return overrides(Parent::getClass());
    }
    method_builder& overrides(Class_Generic parent);
    method_builder& final();

    /// The function itself, with these settings written into it.
    I_Callable_Generic build() const;

    /// Writes these settings into any callable value. What it cannot take is logged as an error.
    void decorate(I_Callable_Generic const& target) const;

    String name() const noexcept { return name_.name(); }

private:
    friend class class_builder;

    static Any default_value(Any value) noexcept { return value; }
    /// An interned text, as threads need not share its count.
    template <size_t Size>
    static Any default_value(char const (&literal)[Size]) {
        return meta_method_untyped(literal).name();
    }

    void decorate_object(object_value_callable& target) const;
    void decorate_other(I_Callable_Generic const& target) const;

    meta_method_untyped name_;
    Any function_;
    Any signature_;
    Any overridden_parent_;
    std::vector<Any> defaults_;
    type_getter result_ = &Any::getType;
    bool independent_ = false;
    bool final_ = false;
};

/// A method that only tells the watchers of `self` that it was called: METHOD_CALLED, with a list of its name and its
/// further arguments.
I_Callable_Generic create_notify_call_function(String const& name);

}  // namespace quor::internal
