#pragma once

#include <cstdint>
#include <optional>
#include <utility>
#include <vector>

#include "quor/core/callable/closure.h"
#include "quor/core/callable/object_value_callable.h"
#include "quor/core/class/Class.h"
#include "quor/core/error/Error.h"

namespace quor::internal {

/// The name of a member in a declaration: a literal, a key or a String.
template <member_kind Kind>
class declared_name {
public:
    declared_name(char const* name) : name_(name) {}
    declared_name(String const& name) : name_(name) {}
    declared_name(member_key<Kind> const& key) : name_(key) {}

    String name() const noexcept { return name_.name(); }
    member_name<Kind> interned() const noexcept { return name_; }

private:
    member_name<Kind> name_;
};

using method_name = declared_name<member_kind::method>;
using property_name = declared_name<member_kind::property>;

/// A field as an accessor or a declaration sees it.
struct field_reference {
    template <class T>
    field_reference(meta_field<T> const& key) : name(key), type(&T::getType) {}

    template <class T, uint32_t N>
    field_reference(meta_field_fixed<T, N> const& key) : name(key), type(&T::getType), index(N) {}

    meta_field_untyped name;
    type_getter type;
    std::optional<uint32_t> index;
};

/// What every declaration can say about itself.
class description {
public:
    /// A text as an argument: it refers to its source, so that a declaration has no code to make or release it.
    class text {
    public:
        /// A literal is used in place, without a copy. So is any other `const` array: pass a local one as a String.
        template <size_t N>
        text(char const (&literal)[N]) noexcept : source_(literal), convert_(from_literal) {}

        /// A buffer is no literal: it may hold less than it has room for.
        template <size_t N>
        text(char (&buffer)[N]) noexcept
            : source_(buffer), convert_([](void const* source) { return String(static_cast<char const*>(source)); }) {}

        template <std::convertible_to<String> T>
        text(T const& value) noexcept
            requires(!std::is_array_v<T>)
            : source_(&value), convert_([](void const* source) -> String { return *static_cast<T const*>(source); }) {}

        String string() const { return convert_(source_); }

    private:
        static String from_literal(void const* source);

        void const* source_;
        String (*convert_)(void const* source);
    };

    void assign_doc(text doc);
    void assign_annotation(text name, Any value);
    void assign_example(String const& language, text code);
    void assign_example_cpp(text code);
    void assign_example_js(text code);
    void assign_example_py(text code);
    void assign_example_js_py(text code);

protected:
    /// The documentation, trimmed; empty when there is none.
    String trimmed_doc() const;

    /// A new map of the annotations and the examples; empty when there are none.
    Any annotation_map() const;

    Option<String> doc_;
    std::vector<std::pair<String, Any>> annotations_;
    Any examples_;  // An `example_list`, made with the first example.
    std::optional<int32_t> importance_;
};

/// The chained form of `description`.
template <class Self>
class described : public description {
public:
    Self& doc(text doc) { return assign_doc(doc), self(); }
    Self& annotation(text name, Any value) { return assign_annotation(name, std::move(value)), self(); }
    Self& importance(int32_t level) { return importance_ = level, self(); }
    Self& example(String const& language, text code) { return assign_example(language, code), self(); }
    Self& example_cpp(text code) { return assign_example_cpp(code), self(); }
    Self& example_js(text code) { return assign_example_js(code), self(); }
    Self& example_py(text code) { return assign_example_py(code), self(); }
    Self& example_js_py(text code) { return assign_example_js_py(code), self(); }

private:
    Self& self() noexcept { return static_cast<Self&>(*this); }
};

}  // namespace quor::internal
