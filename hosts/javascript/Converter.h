#pragma once

#include <duktape.h>

#include <string>

#include "hosts/javascript/PlainValue.h"

namespace kestrimor::javascript {

/// Copies plain values to and from the interpreter's stack. It never calls the runtime.
///
/// Use it inside a protected call, and keep it and the values outside. The interpreter fails by `longjmp`, which runs
/// no destructor, so a value is filled in place and never held in a local variable. The converter's own failures are
/// thrown.
class Converter {
public:
    explicit Converter(duk_context* context) noexcept : context_(context) {}

    void push(PlainValue const& value);
    void push_object(PlainValue::Object const& object);

    void pop(PlainValue& out, int depth = 0);

    /// Those enumerable properties of the object on top of the stack that have a value in the runtime.
    void pop_variables(PlainValue::Object& out) { pop_properties(out, Unfit::skipped, 0); }

private:
    /// What becomes of a property that has no value in the runtime. A function is always skipped.
    enum class Unfit : bool { fails, skipped };

    void pop_properties(PlainValue::Object& out, Unfit unfit, int depth);

    void push_data(PlainValue::Null) { duk_push_null(context_); }
    void push_data(PlainValue::Undefined) { duk_push_undefined(context_); }
    void push_data(bool value) { duk_push_boolean(context_, value); }
    void push_data(double value) { duk_push_number(context_, value); }
    void push_data(PlainValue::Text const& text);
    void push_data(PlainValue::Bytes const& bytes);
    void push_data(PlainValue::Array const& array);
    void push_data(PlainValue::Object const& object) { push_object(object); }

    void read_top(PlainValue& out, int depth);
    void read_text(PlainValue::Text& out);
    void read_array(PlainValue::Array& out, int depth);

    duk_context* const context_;
    std::string encoded_;
};

}  // namespace kestrimor::javascript
