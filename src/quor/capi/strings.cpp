#include <cstdlib>
#include <string>

#include "quor/capi/boundary.h"

using namespace quor;
using namespace quor::capi;

namespace {

Quor_Object* new_string(auto const* text) noexcept {
    return quietly([&] { return new_reference(text); });
}

Quor_Object* new_string(auto const* text, int length) noexcept {
    return quietly([&] { return new_reference(copied_text(text, length)); });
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
        auto const text = argument(string).lender<String>(kNotUtf8);
        char const* const terminated = text.c_str();
        report_length(std::ssize(text.viewUtf8()), length);
        return terminated;
    });
}

char16_t const* Quor_String_Value_Utf16(Quor_Object* string, int* length) {
    return reporting([&] {
        auto const text = argument(string).lender<String>(kNotUtf16);
        report_length(std::ssize(text.view()), length);
        return text.data();
    });
}

wchar_t* Quor_String_ToWideString(Quor_Object* string, int* length) {
    return reporting([&] {
        auto const wide = static_cast<std::wstring>(argument(string).as<String>("Not a string: {}."));
        report_length(std::ssize(wide), length);
        auto* const copy = static_cast<wchar_t*>(std::calloc(wide.size() + 1, sizeof(wchar_t)));
        if (copy) wide.copy(copy, wide.size());
        return copy;
    });
}

void Quor_FreeWideString(wchar_t* text) { std::free(text); }
