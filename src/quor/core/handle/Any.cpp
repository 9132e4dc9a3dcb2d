#include "quor/core/handle/Any.h"

#include "quor/core/inspection/compare_objects.h"
#include "quor/core/text/String.h"
#include "quor/core/text/object_value_string.h"

namespace quor {

Any::Any(char const* text, size_t length) : Any(text && length ? from_text({text, length}) : String()) {}

Any::Any(char16_t const* text, size_t length) : Any(text && length ? from_text({text, length}) : String()) {}

Any::Any(char32_t const* text, size_t length) : Any(String::fromUtf32(text, length)) {}

Any::Any(wchar_t const* text, size_t length) : Any(String::fromWideString(text, length)) {}

Any Any::from_text(std::string_view text) { return internal::object_value_string_u8::create(text.data(), text.size()); }

Any Any::from_text(std::u16string_view text) {
    return internal::object_value_string_u16::create(text.data(), text.size());
}

Any Any::from_text(std::u32string_view text) { return Any(text.data(), text.size()); }

Any Any::from_text(std::wstring_view text) { return Any(text.data(), text.size()); }

bool Any::equals(Any const& other) const { return compare_objects_value(*this, other) == 0; }

}  // namespace quor
