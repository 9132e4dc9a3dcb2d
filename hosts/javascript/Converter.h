#pragma once

#include <duktape.h>

#include <deque>
#include <string>

#include "hosts/script/runtime.h"

namespace kestrimor::javascript {

using namespace script;

/// Copies values between the runtime and the interpreter's stack.
///
/// Use it inside a protected call, and keep it outside. The interpreter fails by `longjmp`, which runs no destructor,
/// so whatever must outlast a call into it is held here and not in a local variable. The converter's own failures are
/// thrown.
class Converter {
public:
    explicit Converter(duk_context* context) noexcept : context_(context) {}

    void push(Quor_Object* value, int depth = 0);
    /// Pushes an object with the pairs as its properties.
    void push_object(Pairs const& pairs, int depth = 0);

    /// The value on top of the stack, borrowed from the converter.
    Quor_Object* pop(int depth = 0);

    /// Those enumerable properties of the object on top of the stack that have a value in the runtime.
    Pairs const& pop_variables() { return pop_properties(Unfit::skipped, 0); }

private:
    /// What becomes of a property that has no value in the runtime. A function is always skipped.
    enum class Unfit : bool { fails, skipped };

    Pairs const& pop_properties(Unfit unfit, int depth);

    void push_integer(Quor_Object* integer);
    void push_string(Quor_Object* string);
    void push_bytes(std::string_view bytes);
    void push_array(Quor_Object* sequence, int depth);

    Quor_Object* top(int depth);
    Quor_Object* top_number();
    Quor_Object* top_string();
    Quor_Object* top_array(int depth);

    Quor_Object* keep(Ref value) { return values_.emplace_back(std::move(value)); }

    duk_context* const context_;
    std::deque<Ref> values_;
    std::deque<std::vector<Ref>> item_lists_;
    std::deque<Pairs> pair_lists_;
    std::string encoded_;
    std::u16string decoded_;
};

}  // namespace kestrimor::javascript
