#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "quor/capi/quor.h"

// The C interface with owned references, and with failures as exceptions.

namespace kestrimor::script {

/// One reference to a runtime object, or None.
class Ref {
public:
    Ref() = default;
    explicit Ref(Quor_Object* new_reference) noexcept : object_(new_reference) {}
    Ref(Ref const& other) noexcept : object_(Quor_NewRef(other.object_)) {}
    Ref(Ref&& other) noexcept : object_(other.release()) {}
    Ref& operator=(Ref other) noexcept {
        std::swap(object_, other.object_);
        return *this;
    }
    ~Ref() { Quor_DecRef(object_); }

    static Ref share(Quor_Object* borrowed) noexcept { return Ref(Quor_NewRef(borrowed)); }

    operator Quor_Object*() const noexcept { return object_; }
    Quor_Object* release() noexcept { return std::exchange(object_, nullptr); }

private:
    Quor_Object* object_ = nullptr;
};

/// Thrown for the Error of the runtime.
struct Failure {
    Ref error;

    std::string message() const;
};

[[noreturn]] void fail(std::string const& message);

/// Takes over what a constructor gave, and throws `std::bad_alloc` for NULL.
Ref made(Quor_Object* new_reference);

/// Takes over a result, and throws it if it is an Error.
Ref checked(Quor_Object* new_reference);

/// What `read` gives, for a function that tells of its failure only through the last-error slot.
template <class Read, class... Arguments>
auto checked_read(Read read, Arguments... arguments) {
    Quor_Error_Clear();
    auto const value = read(arguments...);
    checked(Quor_Error_Occurred_Take());
    return value;
}

/// The result of `body` as a callback returns it: a new reference, which is an Error if it throws.
Quor_Object* callback_result(auto const& body) {
    try {
        return body().release();
    } catch (Failure& failure) {
        return failure.error.release();
    } catch (std::exception const& exception) {
        return Quor_Error_New(exception.what());
    }
}

// ---- Members and calls

using Objects = std::initializer_list<Quor_Object*>;

/// The function or class of that dotted name, borrowed.
Quor_Object* find(char const* name);

Ref call_with(Quor_Object* callable, Quor_Object* arguments);
Ref call(Quor_Object* callable, Objects arguments = {});
Ref call(char const* function, Objects arguments = {});
Ref call_method(Quor_Object* object, char const* name, Objects arguments = {});

Ref property(Quor_Object* object, char const* name);
void set_property(Quor_Object* object, char const* name, Quor_Object* value);
void set_field(Quor_Object* object, char const* name, Quor_Object* value);

/// A property of module `quor`, such as the Type "Any".
Ref global(char const* name);

bool is_kind_of(Quor_Object* object, char const* class_name);

// ---- Values

enum class Kind { none, boolean, integer, float_, string, bytes, list, tuple, map, other };

/// A lazy value, a weak reference, an enumeration's value and an heir of a plain value are all `other`.
Kind kind_of(Quor_Object* value);

/// Whether the integer is an unsigned one from 2^63 up, which the C interface reads as a negative number.
bool is_large_unsigned(Quor_Object* integer);

/// The count as the C interface takes it.
int int_length(size_t count);

Ref new_string(std::string_view utf8);
Ref new_list(Objects items = {});
void append(Quor_Object* list, Quor_Object* item);
Ref tuple_of(Quor_Object* iterable);

using Pairs = std::vector<std::pair<Ref, Ref>>;

/// Its key type is String if all the keys are, so that it fits the parameters that take names.
Ref new_map(Pairs const& pairs);

// These two views are valid while the object lives.
std::string_view text_of(Quor_Object* string);
std::string_view bytes_of(Quor_Object* bytes);

std::vector<Ref> items_of(Quor_Object* sequence);
/// None has none.
Pairs pairs_of(Quor_Object* map);

}  // namespace kestrimor::script
