#pragma once

#include <atomic>
#include <cstdint>
#include <type_traits>
#include <typeinfo>
#include <vector>

#include "quor/core/handle/Union.h"
#include "quor/core/handle/arguments.h"
#include "quor/core/object/annotation_slot.h"
#include "quor/core/object/shared_value.h"

namespace quor::internal {

/// The levels of `Importance`, as the runtime keeps them.
enum importance_level : int32_t {
    kImportanceDeprecated = 0,
    kImportanceInternal = 10,
    kImportanceSecondary = 20,
    kImportanceDefault = 30,
    kImportancePrimary = 40,
    kImportanceEssential = 50,
};

/// What every callable object shares: its name, documentation, defaults and signature.
/// Making one touches no Type, class or Signature; those are resolved on first request.
class object_value_callable : public object_value {
public:
    static constexpr object_kind kKind = object_kind::callable;

    /// The one way in. It never throws: every failure is an Error result.
    Result<Any> call(argument_span arguments) noexcept;

    /// The result type, then one type for each parameter. A callable that knows its parameters' names adds them to
    /// `names`, which may be null.
    virtual std::vector<Type> generate_signature(std::vector<String>* names) const = 0;

    /// Negative when the callable takes any number of arguments and has nothing to count from.
    virtual int32_t parameter_count() const = 0;
    virtual bool has_variadic_parameters() const = 0;
    virtual Type result_type() const = 0;
    virtual bool is_same(object_value_callable const& other) const = 0;

    /// A new callable of the same kind and state; empty when it cannot be copied.
    virtual instance_ptr<object_value_callable> clone() const;

    /// Identifies the native function that the callable wraps; null when there is none.
    virtual void const* as_pointer() const noexcept { return nullptr; }
    virtual bool is_method_pointer() const noexcept { return false; }
    virtual bool is_multimethod() const noexcept { return false; }

    /// True for a constant callable.
    virtual bool is_value() const noexcept { return false; }

    virtual String name() const;
    void rename(String name) noexcept;

    virtual Option<String> doc() const;
    virtual void set_doc(String doc);

    /// The source text of a callable defined by a script.
    Option<String> code() const noexcept;
    void set_code(String code) noexcept;

    /// The declaring class or module, held weakly; empty when there is none or it is gone.
    virtual Any declaring_context() const;
    virtual void set_declaring_context(Any const& context);

    int32_t importance() const noexcept { return importance_.load(std::memory_order_relaxed); }
    void set_importance(int32_t level) noexcept { importance_.store(level, std::memory_order_relaxed); }

    /// An independent member of a class is called without `self`.
    bool is_independent() const noexcept { return independent_.load(std::memory_order_relaxed); }
    void set_independent(bool value) noexcept { independent_.store(value, std::memory_order_relaxed); }

    annotation_slot annotations() const noexcept {
        may_have_annotations_.store(true, std::memory_order_relaxed);
        return {lock(), annotations_};
    }

    /// Replaces all the annotations by the map's entries. When those cannot be read, nothing changes.
    Result<None> set_annotations(I_Map<String, Any> const& map) noexcept;
    void reset_annotations() noexcept { annotations().replace({}); }

    /// The values of the last parameters, for a call that leaves them out.
    std::vector<Any> defaults() const;
    size_t defaults_count() const noexcept;

    /// How many of the last parameters a call may leave out: the `defaults_count` that have defaults, and for a
    /// multimethod also those that some of its overloads do not have.
    virtual size_t optional_parameter_count(size_t defaults_count) const { return defaults_count; }
    int32_t required_parameter_count() const;

    /// Replaces the defaults, and a stored Signature by a copy that has them.
    virtual void set_defaults(std::vector<Any> values);
    void set_defaults_raw(std::vector<Any> values);

    /// Resolves the stored signature on first use, or generates one. Throws an Error when a declared signature does
    /// not fit the native types.
    virtual Signature signature() const;
    void set_signature(Signature const& signature);
    void set_signature(String text);

    /// A Signature, its text, a callable that gives it, an `inherited_signature`, or nothing.
    Any signature_stored() const noexcept;

    /// The defaults that a text gives become the callable's, unless it has its own.
    virtual void set_signature_stored_unsafe(Any signature);

    /// Counts without generating a signature; -1 when the stored one does not tell.
    int32_t parameter_count_from_signature() const;

    /// "Unable to call function '{}{}' with {} arguments"
    Any error_arguments_count(size_t count) const;

    /// Gives a fresh clone the state of `other`, except for its declaring context and importance.
    void copy_from_unsafe(object_value_callable const& other);

    /// Keeps the callable for the life of the process. Threads that call it with its present defaults then share no
    /// lock and no count, if these are static.
    virtual void stop_counting() noexcept;

protected:
    object_value_callable() noexcept : object_value(kKind) {}

    /// Does the call; it may throw. A callable of fixed arity begins with
    /// `if (arguments.size() != N) return invoke_with_optional(arguments);`.
    virtual Result<Any> invoke(argument_span arguments) = 0;

    /// Invokes again with the missing arguments taken from the defaults, or gives the argument-count Error.
    Result<Any> invoke_with_optional(argument_span arguments);

    /// Appends defaults to `arguments`, which are the first of `wanted` parameters that have defaults at their end.
    /// Returns the owner of the appended values, or an empty handle when the defaults do not suffice.
    Any append_defaults(borrowed_arguments& arguments, size_t wanted) const noexcept;

    /// Whether `signature()` checks a declared signature against the generated types.
    virtual bool check_generated_signature() const noexcept { return true; }

    // Both are for a fresh callable. The first copies the name, the texts and the defaults.
    void copy_description(object_value_callable const& other) noexcept;
    void copy_annotations(object_value_callable const& other);

private:
    Any load(shared_value const& member) const noexcept { return member.load(lock()); }
    void store(shared_value& member, Any value) const noexcept;

    /// For a value that others may still use: a leak checker looks for it.
    void keep_reachable(Any value) const noexcept;

    /// `defaults_` and `signature_`. They change together, as a stored Signature has the defaults in it.
    struct declaration {
        Any defaults;  // An immutable list, so that a call in progress keeps its values.
        Any signature;

        std::vector<Any> default_vector() const;
    };

    declaration declared() const noexcept;

    /// The defaults as a Signature shows them: with None for a parameter that may be left out but has no default.
    std::vector<Any> shown_defaults(std::vector<Any> defaults) const;
    Signature generated_signature(std::vector<Any> defaults) const;

    /// Returns false, and changes nothing, when another thread has replaced a part of `expected`.
    bool exchange_declared(declaration const& expected, declaration next) const noexcept;

    /// `change` gets a copy of the declaration, and is called again after such a replacement.
    template <class Change>
    void redeclare(Change const& change) {
        for (;;) {
            declaration const before = declared();
            declaration next = before;
            change(next);
            if (exchange_declared(before, std::move(next))) return;
        }
    }

    std::atomic<bool> independent_{false};
    mutable std::atomic<bool> may_have_annotations_{false};  // Until somebody asks, the lock need not be taken.
    std::atomic<int32_t> importance_{kImportanceDefault};

    shared_value name_;
    shared_value doc_;
    shared_value code_;
    shared_value context_;  // A weak reference.
    mutable shared_value defaults_;

    // Guarded by the object's lock.
    mutable Any signature_;
    mutable Any annotations_;
};

/// The callable object that `value` holds, if it is an `Object`; else null.
template <class Object>
Object* callable_if(Any const& value) noexcept {
    static_assert(std::is_final_v<Object>);
    auto* const callable = value.object_if<object_value_callable>();
    return callable && typeid(*callable) == typeid(Object) ? static_cast<Object*>(callable) : nullptr;
}

}  // namespace quor::internal
