#pragma once

#include <duktape.h>

#include "hosts/javascript/PlainValue.h"

namespace kestrimor::javascript {

/// What the conversions need, since a script may replace it. Call it once, inside an `attempt`.
void keep_built_ins(duk_context* context);

/// Moves values to and from the interpreter's stack. Use it inside an `attempt`, and keep the values outside. Its own
/// failures are thrown.
class Converter {
public:
    explicit Converter(duk_context* context) noexcept : context_(context) {}

    void push(PlainValue const& value);
    void push_object(PlainValue::Object const& object);

    /// Fills in the value on top of the stack, which stays there.
    void read(PlainValue& out, int depth = 0);

    /// The string at that place of the stack.
    PlainValue::Text read_text(duk_idx_t index = -1);

    /// The enumerable properties of the object on top of the stack. One whose value the runtime cannot have gets no
    /// key. The caller removes it later, as that may call the runtime.
    void pop_variables(PlainValue::Object& out) { pop_properties(out, Unfit::gets_no_key, 0); }

private:
    /// What becomes of a property that has no value in the runtime.
    enum class Unfit : bool { fails, gets_no_key };

    void pop_properties(PlainValue::Object& out, Unfit unfit, int depth);

    void push_data(PlainValue::Null) { duk_push_null(context_); }
    void push_data(PlainValue::Undefined) { duk_push_undefined(context_); }
    void push_data(bool value) { duk_push_boolean(context_, value); }
    void push_data(double value) { duk_push_number(context_, value); }
    void push_data(PlainValue::Text const& text);
    void push_data(PlainValue::Bytes const& bytes);
    void push_data(PlainValue::Array const& array);
    void push_data(PlainValue::Object const& object) { push_object(object); }
    void push_data(PlainValue::Moment) { duk_push_undefined(context_); }  // Only read: scripts get the runtime's dates.
    void push_data(PlainValue::Live const& live);
    void push_data(Failure const& failure);
    // These two expect the arguments of a trap at the bottom of the stack.
    void push_data(PlainValue::Inherited inherited);
    void push_data(PlainValue::SetItem);

    void pop(PlainValue& out, int depth);
    void read_object(PlainValue& out, int depth);
    void read_instance(PlainValue& out, int depth);
    void read_array(PlainValue::Array& out, int depth);

    duk_context* const context_;
};

}  // namespace kestrimor::javascript
