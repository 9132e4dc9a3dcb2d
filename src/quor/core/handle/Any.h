#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <new>
#include <string_view>
#include <type_traits>
#include <utility>

#include "quor/core/handle/fwd.h"
#include "quor/core/handle/member_keys.h"
#include "quor/core/object/object_value.h"
#include "quor/core/support/keep_loaded.h"  // Keeps each library that includes this loaded.

namespace quor {
namespace internal {

/// Selects the constructor with which a handle takes a value without testing what it is.
inline constexpr struct unchecked_t {
} unchecked;

template <class... Ts>
struct type_list {};

template <class T>
concept native_integer = (std::integral<T> && !std::same_as<T, bool>) || std::is_enum_v<T>;

template <class T>
concept native_text =
    !std::is_null_pointer_v<T> &&
    (std::convertible_to<T const&, std::string_view> || std::convertible_to<T const&, std::u16string_view> ||
     std::convertible_to<T const&, std::u32string_view> || std::convertible_to<T const&, std::wstring_view>) &&
    !std::derived_from<T, Any>;  // A String converts too. This comes last, because a T may be incomplete.

template <class T>
concept native_value = std::is_arithmetic_v<T> || std::is_enum_v<T> || native_text<T>;

/// A plain function, a lambda or another function object, as opposed to a handle that can be called.
template <class F>
concept native_function =
    std::is_function_v<std::remove_pointer_t<F>> || (requires { &F::operator(); } && !std::derived_from<F, Any>);

// The shared static objects. They are never counted, so a handle adopts one as it is.
extern object_value* const g_value_boolean_false;
extern object_value* const g_value_boolean_true;
extern object_value* const g_value_float_zero;
extern object_value* const g_value_none;
extern object_value* const g_value_undefined;

// Each returns one reference, to a shared object where there is one.
object_value* new_integer(int64_t value);
object_value* new_unsigned_integer(uint64_t value);
object_value* new_float(double value);

}  // namespace internal

/// Holds one strong reference to a runtime object, or nothing; an empty handle counts as None.
///
/// Every other handle derives from it and adds no data. A handle is as thread-safe as a pointer: distinct handles to
/// one object may be used anywhere. A constructor that cannot get its memory throws `std::bad_alloc`.
class Any {
public:
    constexpr Any() noexcept = default;
    Any(internal::unchecked_t, Any value) noexcept : object_(value.detach()) {}

    template <std::same_as<bool> T>
    Any(T value) noexcept : object_(value ? internal::g_value_boolean_true : internal::g_value_boolean_false) {}

    template <internal::native_integer T>
    Any(T value)
        : object_(std::is_unsigned_v<T> ? internal::new_unsigned_integer(static_cast<uint64_t>(value))
                                        : internal::new_integer(static_cast<int64_t>(value))) {}

    template <std::floating_point T>
    Any(T value) : object_(internal::new_float(static_cast<double>(value))) {}

    /// A String holding a copy of the text. A null pointer gives the empty one.
    template <internal::native_text T>
    Any(T const& text) : Any(from_text(text)) {}
    explicit Any(char const* text, size_t length);
    explicit Any(char16_t const* text, size_t length);
    explicit Any(char32_t const* text, size_t length);
    explicit Any(wchar_t const* text, size_t length);

    /// What `closure` makes of the function. Needs "quor/core/callable/I_Callable.h".
    template <internal::native_function F>
    Any(F function) : Any(internal::object_closure<F>::make(std::move(function))) {}

    Any(Any const& other) noexcept : object_(other.object_) {
        if (object_) object_->retain();
    }
    Any(Any&& other) noexcept : object_(other.detach()) {}
    Any& operator=(Any const& other) noexcept { return *this = Any(other); }
    Any& operator=(Any&& other) noexcept {
        Any(std::move(other)).swap(*this);
        return *this;
    }
    ~Any() {
        if (object_) object_->release();
    }

    /// Takes over the caller's reference to `object`, which may be null.
    static Any adopt(internal::object_value const* object) noexcept {
        Any value;
        value.object_ = const_cast<internal::object_value*>(object);
        return value;
    }

    /// Adds a reference to `object`, which may be null.
    static Any share(internal::object_value const* object) noexcept {
        if (object) object->retain();
        return adopt(object);
    }

    /// Hands the reference to the caller and leaves the handle empty.
    [[nodiscard]] internal::object_value* detach() noexcept { return std::exchange(object_, nullptr); }
    void swap(Any& other) noexcept { std::swap(object_, other.object_); }

    /// True when the handle holds an object. This says nothing of the value: FALSE is an object too.
    explicit operator bool() const noexcept { return object_ != nullptr; }

    internal::object_value* get() const noexcept { return object_; }

    /// The kind of the object itself: a lazy value is not evaluated. An empty handle is of the kind `none`.
    internal::object_kind kind() const noexcept { return object_ ? object_->type() : internal::object_kind::none; }
    bool is(internal::object_kind kind) const noexcept { return this->kind() == kind; }

    /// True for the TRUE object itself.
    bool isTrue() const noexcept { return object_ == internal::g_value_boolean_true; }

    /// The object, which the caller knows to be an `Object`.
    template <class Object>
    Object& object() const noexcept {
        return *static_cast<Object*>(object_);
    }

    /// The object if it is of the kind `Object::kKind`, else null. `Object` is the base class of that kind.
    template <class Object>
    Object* object_if() const noexcept {
        return object_ && object_->type() == Object::kKind ? static_cast<Object*>(object_) : nullptr;
    }

    /// The value as a T, if T's cast accepts it. Nothing is coerced.
    template <class T>
    Option<T> as() const {
        return Option<T>(internal::unchecked, T::cast(*this));
    }

    template <class T>
    T asOr(T fallback = T()) const {
        T value = T::cast(*this);
        return value.get() ? value : fallback;
    }

    /// The value as a T: itself, or what it or T's class converts it to. Throws the Error of a failed conversion.
    template <class T>
    T tryConvertTo() const {
        return Result<T>::from(T::coercion_class().coerce(*this)).unwrap();
    }

    /// Compares by value with a native number, boolean or text.
    template <internal::native_value T>
    bool operator==(T const& value) const {
        return equals(Any(value));
    }

    // Each gives the result or an Error; a missing member is an Error too.
    Any fieldValue(meta_field_untyped name) const;
    Any setFieldValue(meta_field_untyped name, Any value) const;
    Any propertyValue(meta_property_untyped name) const;
    Any setPropertyValue(meta_property_untyped name, Any const& value) const;

    /// The method bound to this value; empty when there is none.
    Option<I_Callable_Generic> boundMethod(meta_method_untyped name) const;

    /// The property's description; an empty handle when there is none.
    Property property(meta_property_untyped name) const;

    static Any cast(Any const& value) noexcept { return value; }

    /// The Type that every value matches.
    static Type const& getType();

    /// The protocols to which the handle converts besides its base classes.
    using protocols = internal::type_list<>;

    // The magic members, through which a class takes over an operation of the runtime.
    static inline constexpr meta_method<Any> $__add__{"__add__"};
    static inline constexpr meta_method<Any> $__and__{"__and__"};
    static inline constexpr meta_method<Any> $__compare__{"__compare__"};
    static inline constexpr meta_method<Any> $__display__{"__display__"};
    static inline constexpr meta_method<Any> $__div__{"__div__"};
    static inline constexpr meta_method<Any> $__fieldValue__{"__fieldValue__"};
    static inline constexpr meta_method<Any> $__freeze__{"__freeze__"};
    static inline constexpr meta_method<Any> $__iadd__{"__iadd__"};
    static inline constexpr meta_method<Any> $__idiv__{"__idiv__"};
    static inline constexpr meta_method<Any> $__imul__{"__imul__"};
    static inline constexpr meta_method<Any> $__init__{"__init__"};
    static inline constexpr meta_method<Any> $__insertMethod__{"__insertMethod__"};
    static inline constexpr meta_method<Any> $__insertProperty__{"__insertProperty__"};
    static inline constexpr meta_method<Any> $__isSame__{"__isSame__"};
    static inline constexpr meta_method<Any> $__isub__{"__isub__"};
    static inline constexpr meta_method<Any> $__loadField__{"__loadField__"};
    static inline constexpr meta_method<Any> $__method__{"__method__"};
    static inline constexpr meta_method<Any> $__mul__{"__mul__"};
    static inline constexpr meta_method<Any> $__not__{"__not__"};
    static inline constexpr meta_method<Any> $__notifyWatchers__{"__notifyWatchers__"};
    static inline constexpr meta_method<Any> $__ownMethod__{"__ownMethod__"};
    static inline constexpr meta_method<Any> $__ownMethods__{"__ownMethods__"};
    static inline constexpr meta_method<Any> $__ownProperties__{"__ownProperties__"};
    static inline constexpr meta_method<Any> $__ownProperty__{"__ownProperty__"};
    static inline constexpr meta_method<Any> $__or__{"__or__"};
    static inline constexpr meta_method<Any> $__property__{"__property__"};
    static inline constexpr meta_method<Any> $__propertyValue__{"__propertyValue__"};
    static inline constexpr meta_method<Any> $__prototype__{"__prototype__"};
    static inline constexpr meta_method<Any> $__removeMethod__{"__removeMethod__"};
    static inline constexpr meta_method<Any> $__removeProperty__{"__removeProperty__"};
    static inline constexpr meta_method<Any> $__setFieldValue__{"__setFieldValue__"};
    static inline constexpr meta_method<Any> $__setPropertyValue__{"__setPropertyValue__"};
    static inline constexpr meta_method<Any> $__setPrototype__{"__setPrototype__"};
    static inline constexpr meta_method<Any> $__sub__{"__sub__"};
    static inline constexpr meta_method<Any> $__tryConvertTo__{"__tryConvertTo__"};
    static inline constexpr meta_method<Any> $__tryFrom__{"__tryFrom__"};
    static inline constexpr meta_method<Any> $__xor__{"__xor__"};
    static inline constexpr meta_property<Class_Generic> $$__class__{"__class__"};

    /// The annotation with which a member asks not to be warned about.
    static constexpr char const* $$$ignoreWarnings = "ignoreWarnings";

private:
    template <class Char>
    static Any from_text(Char const* text) {
        return Any(text, text ? std::char_traits<Char>::length(text) : 0);
    }
    static Any from_text(std::string_view text);
    static Any from_text(std::u16string_view text);
    static Any from_text(std::u32string_view text);
    static Any from_text(std::wstring_view text);

    bool equals(Any const& other) const;

    internal::object_value* object_ = nullptr;
};

namespace internal {

/// The value as a T, which the caller knows it to be.
template <class T>
T as_handle(Any value) noexcept {
    return T(unchecked, std::move(value));
}

/// A T that holds no object, as a failed cast gives.
template <class T>
T empty_handle() noexcept {
    return T(unchecked, Any());
}

/// A T that views an object without counting a reference. Somebody else keeps the object alive.
template <class T>
class borrowed {
public:
    explicit borrowed(object_value const* object) noexcept : handle_(unchecked, Any::adopt(object)) {}
    borrowed(borrowed const&) = delete;
    ~borrowed() {}

    T const& operator*() const noexcept { return handle_; }
    T const* operator->() const noexcept { return &handle_; }

private:
    union {
        T handle_;
    };
};

/// A handle through which native code reaches the object's own members.
template <class Object>
class instance_ptr : public Any {
public:
    instance_ptr() = default;
    instance_ptr(unchecked_t, Any value) noexcept : Any(std::move(value)) {}

    Object& operator*() const noexcept { return object<Object>(); }
    Object* operator->() const noexcept { return static_cast<Object*>(get()); }
};

/// Throws `std::bad_alloc` when the memory cannot be had.
void* allocate_object(size_t size);
void free_object(void* block) noexcept;

/// The size of a block for an object and its tail: more than can be had if it overflows.
constexpr size_t size_with_tail(size_t size, size_t count, size_t item_size) noexcept {
    size_t total;
    bool const overflows =
        __builtin_mul_overflow(count, item_size, &total) || __builtin_add_overflow(total, size, &total);
    return overflows ? SIZE_MAX : total;
}

/// A new object followed, in the same block, by room for `count` items, which its constructor initialises.
template <class Object, class Item, class... Args>
instance_ptr<Object> make_object_with_tail(size_t count, Args&&... args) {
    static_assert(alignof(Object) <= alignof(std::max_align_t) && alignof(Item) <= alignof(Object));
    void* const block = allocate_object(size_with_tail(sizeof(Object), count, sizeof(Item)));
    try {
        return {unchecked, Any::adopt(new (block) Object(std::forward<Args>(args)...))};
    } catch (...) {
        free_object(block);
        throw;
    }
}

template <class Object, class... Args>
instance_ptr<Object> make_object(Args&&... args) {
    return make_object_with_tail<Object, char>(0, std::forward<Args>(args)...);
}

/// The items behind an object made by `make_object_with_tail`. `Object` is its most derived class.
template <class Item, class Object>
Item* tail_of(Object const* object) noexcept {
    return reinterpret_cast<Item*>(const_cast<Object*>(object) + 1);
}

/// True for an instance of an error class. Nothing is evaluated or resolved.
bool is_error_result(Any const& result) noexcept;

}  // namespace internal
}  // namespace quor
