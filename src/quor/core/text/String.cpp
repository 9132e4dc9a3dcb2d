#include "quor/core/text/String.h"

#include <stdexcept>

#include "quor/builtins/members/member_search.h"
#include "quor/builtins/protocols/I_Cloneable.h"
#include "quor/builtins/scalars/Integer.h"
#include "quor/core/callable/I_Callable.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/support/recursion_guard.h"
#include "quor/core/text/plain_string.h"

namespace quor {

using namespace internal;

namespace {

/// -1, 0 or 1; 2 when the two are unordered.
int order(String const& left, String const& right) {
    auto const* text = left.object_if<object_value_string>();
    return text && right ? text->compare(*plain_string(right)) : compare_objects_value(left, right);
}

bool has_native_methods(String const& text) {
    return text.is(object_kind::string) && !text.get()->has_dynamic_methods();
}

}  // namespace

void plain_string::translate(String const& text) {
    // A `toString` that uses its own instance as a string would come back here for ever.
    recursion_guard const guard(recursive_operation::rendering, text.get(), &String::$toString);
    if (auto const* method = magic_method(text, String::$toString); method && !guard.refused())
        translation_ = (*method)(text);
    is_genuine_ = translation_.is(object_kind::string);
    object_ = is_genuine_ ? &translation_.object<object_value_string>() : g_value_string_empty;
}

object_value_string const& internal::raw_string_value(String const& text) {
    if (auto const* object = text.object_if<object_value_string>()) return *object;
    plain_string const plain(text);
    return plain.is_genuine() ? kept_text(text, plain.handle()).object<object_value_string>() : *g_value_string_empty;
}

String internal::kept_text(Any const& owner, String const& text) {
    plain_string const plain(text);
    Any latest = owner.get()->latest_kept();
    if (latest && latest.object<object_value_string>().compare(*plain) == 0)
        return as_handle<String>(std::move(latest));
    owner.get()->keep(plain.handle());
    return plain.handle();
}

uint64_t internal::hash_of_string(String const& text) { return plain_string(text)->hash(); }

String::String() noexcept : handle(unchecked, adopt(g_value_string_empty)) {}

String::String(size_t count, char16_t unit)
    : handle(unchecked, count == 0 ? adopt(g_value_string_empty) : object_value_string_u16::create(count, unit)) {}

char const* String::c_str() const { return raw_string_value(*this).u8_data_null_terminated(); }
std::u16string_view String::view() const { return raw_string_value(*this).u16(); }
std::string_view String::viewUtf8() const { return raw_string_value(*this).u8(); }

int64_t String::length() const {
    if (get() && (!is(object_kind::string) || get()->has_dynamic_properties())) {
        if (Option<Integer> const declared = $$__len__(*this).toOption()) return declared.unwrap().value();
    }
    return static_cast<int64_t>(plain_string(*this)->u16_length());
}

size_t String::lengthUtf8() const { return plain_string(*this)->u8_length(); }
bool String::isEmpty() const { return plain_string(*this)->is_empty(); }
bool String::isNullTerminated() const { return plain_string(*this)->has_u16_implicit_null_terminator(); }
bool String::isView() const { return plain_string(*this)->is_view(); }

String String::toString() const {
    plain_string const text(*this);
    if (!text.is_genuine()) throw std::logic_error("[String::translate] The object is invalid.");
    return text.handle();
}

String String::clone() const { return has_native_methods(*this) ? *this : I_Cloneable::$clone(*this).asOr<String>(); }

Result<String> String::deepClone() const {
    if (!has_native_methods(*this)) return Result<String>::from(I_Cloneable::$deepClone(*this));
    return as_string(object<object_value_string>().independent_copy());
}

bool String::operator==(String const& other) const { return order(*this, other) == 0; }
bool String::operator<(String const& other) const { return order(*this, other) == -1; }
bool String::operator>(String const& other) const { return order(*this, other) == 1; }

}  // namespace quor
