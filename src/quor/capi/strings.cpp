/*
 * Makes runtime strings from C text and gives their text back to C callers. Creation runs inside
 * `quietly`, reading inside `reporting`. The two `Value` functions go through `lent_text` and
 * return a pointer that the caller must not free, while `Quor_String_ToWideString` hands over a
 * heap copy that is to be released with `Quor_FreeWideString`.
 */
#include <cstdlib>
#include <string>

#include "quor/capi/boundary.h"
#include "quor/core/text/plain_string.h"

using namespace quor;
using namespace quor::capi;

namespace {

Quor_Object* new_string(auto const* text) noexcept {
    return quietly([&] { return new_reference(text); });
}

Quor_Object* new_string(auto const* text, int length) noexcept {
    return quietly([&] { return new_reference(copied_text(text, length)); });
}

/// Asks an instance for its text once, so that a pointer and its length belong together. Other threads may make the
/// instance drop that text.
internal::object_value_string const& lent_text(Quor_Object* string, char const* refusal) {
    auto const lender = argument(string).lender<String>(refusal);
    if (auto const* text = lender.object_if<internal::object_value_string>()) return *text;
    String const text = internal::kept_text(lender, lender);
    // The local handle ends on return, so the thread's ring takes a share first. The reference
    // then holds until the 64th later result kept on the same thread replaces this one.
    keep_lazy_result(text);
    return text.object<internal::object_value_string>();
}

}  // namespace

Quor_Object* Quor_String_New_Utf8(char const* text) { return new_string(text); }
Quor_Object* Quor_String_New_Utf8_Len(char const* text, int length) { return new_string(text, length); }
Quor_Object* Quor_String_New_Utf16(char16_t const* text) { return new_string(text); }
Quor_Object* Quor_String_New_Utf16_Len(char16_t const* text, int length) { return new_string(text, length); }
Quor_Object* Quor_String_New_WideString(wchar_t const* text) { return new_string(text); }
Quor_Object* Quor_String_New_WideString_Len(wchar_t const* text, int length) { return new_string(text, length); }

char const* Quor_String_Value_Utf8(Quor_Object* string, int* length) {
    return reporting([&] {
        internal::object_value_string const& text = lent_text(string, kNotUtf8);
        char const* const terminated = text.u8_data_null_terminated();
        report_length(std::ssize(text.u8()), length);
        return terminated;
    });
}

char16_t const* Quor_String_Value_Utf16(Quor_Object* string, int* length) {
    return reporting([&] {
        // Nothing here asks for a terminator, unlike in the UTF-8 function, so callers should go
        // by the length.
        std::u16string_view const units = lent_text(string, kNotUtf16).u16();
        report_length(std::ssize(units), length);
        return units.data();
    });
}

wchar_t* Quor_String_ToWideString(Quor_Object* string, int* length) {
    return reporting([&] {
        auto const wide = static_cast<std::wstring>(argument(string).as<String>("Not a string: {}."));
        report_length(std::ssize(wide), length);
        // The extra zeroed element is the terminator, which `copy` does not write: 3 units take 4
        // elements. If the allocation fails, the copy is skipped and null is returned.
        auto* const copy = static_cast<wchar_t*>(std::calloc(wide.size() + 1, sizeof(wchar_t)));
        if (copy) wide.copy(copy, wide.size());
        return copy;
    });
}

void Quor_FreeWideString(wchar_t* text) { std::free(text); }
