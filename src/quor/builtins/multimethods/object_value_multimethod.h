#pragma once

#include <atomic>
#include <forward_list>
#include <vector>

#include "quor/core/callable/I_Callable.h"
#include "quor/core/callable/object_value_callable.h"
#include "quor/core/support/small_vector.h"

namespace quor::internal {

class multimethod_data;

/// Several functions under one name. A call goes to the first overload that takes that many arguments of those types.
/// A lone candidate is called without a type test; if several fail it, each is tried until one takes the arguments.
///
/// Overloads are shared and never removed. Those that have no defaults, documentation, declaring context or signature
/// of their own are given the multimethod's. No foreign code runs under a lock.
class object_value_multimethod final : public object_value_callable {
public:
    using pointer = instance_ptr<object_value_multimethod>;

    /// Its result type is the union of those of the overloads that it has at the first request.
    object_value_multimethod() noexcept;
    explicit object_value_multimethod(Type const& result) noexcept;
    ~object_value_multimethod() override;

    /// Adds the function or, if it is another multimethod, its overloads.
    void add_function(I_Callable_Generic const& function);

    /// A snapshot of the overloads, in the order they were added.
    value_vector functions() const { return value_vector(present_functions()); }

    bool has_dependent_functions() const;
    bool has_independent_functions() const { return !functions_where(true).empty(); }

    /// A new multimethod of those overloads; empty when there are none.
    pointer dependent_functions() const { return subset(false); }
    pointer independent_functions() const { return subset(true); }

    /// A new multimethod whose overloads are bound to the instance.
    I_Callable_Generic bind_instance(Any const& instance) const;

    /// Each position has the union of the overloads' types there, and their names joined by "_".
    std::vector<Type> generate_signature(std::vector<String>* names) const override;
    int32_t parameter_count() const override;

    /// Also those that some overloads lack.
    size_t optional_parameter_count(size_t defaults_count) const override;

    /// With the defaults that the overloads share.
    Signature signature() const override;
    bool has_variadic_parameters() const override;
    Type result_type() const override;

    bool is_multimethod() const noexcept override { return true; }
    bool is_same(object_value_callable const& other) const override;
    instance_ptr<object_value_callable> clone() const override;

    void set_defaults(std::vector<Any> values) override;
    void set_doc(String doc) override;
    void set_declaring_context(Any const& context) override;
    void set_signature_stored_unsafe(Any signature) override;
    void stop_counting() noexcept override;

private:
    Result<Any> invoke(argument_span arguments) override;
    bool check_generated_signature() const noexcept override { return false; }

    /// The dispatch record of the present overloads, built if they have changed.
    multimethod_data const& update_data() const {
        multimethod_data const* const data = data_.load(std::memory_order_acquire);
        return data ? *data : rebuild_data();
    }
    multimethod_data const& rebuild_data() const;

    /// The record of the multimethod that this one was bound from, if calls can go by it.
    multimethod_data const* unbound_data() const;

    /// Whether an object has given it for a method, and nobody has added an overload to this object since.
    bool is_method() const { return binding_.multimethod && functions().size() == binding_.function_count; }

    /// After a change of the present overloads.
    void discard_data() noexcept;

    /// Adds overloads to those present. Returns false, and changes nothing, when another thread has added some
    /// meanwhile.
    bool append_to(value_vector const& present, value_vector const& added);

    /// What `functions` copies. Valid for as long as this object lives.
    argument_span present_functions() const noexcept {
        size_t const count = function_count_.load(std::memory_order_acquire);
        return {latest_functions_.load(std::memory_order_acquire), count};
    }

    /// The caller holds `data_lock_`, or nobody else sees this object yet.
    void append(value_vector const& added);

    /// Gives each function the multimethod's defaults, documentation, context and signature where it has none. Returns
    /// whether a function may now take other arguments than before.
    bool share_with(value_vector const& functions) const;

    value_vector functions_where(bool independent) const;
    pointer subset(bool independent) const;

    /// A new multimethod with this one's name, documentation and defaults.
    pointer with_functions(value_vector const& functions) const;

    /// How the overloads came from those of another multimethod, if all of them are bound to one instance.
    struct binding {
        Any multimethod;
        Any instance;
        size_t function_count;
    };
    binding binding_{};                  // Set before anyone else sees this object.
    std::atomic<bool> is_bound_{false};  // Until the overloads change.

    // Read without a lock: the count first, as it is changed last.
    std::atomic<Any const*> latest_functions_{nullptr};
    std::atomic<size_t> function_count_{0};

    // Guarded by `data_lock_`.
    mutable spin_lock data_lock_;
    value_vector functions_;
    std::forward_list<value_vector> larger_functions_;  // Others may still read the one that the newest replaced.
    mutable Any result_type_;
    mutable std::forward_list<multimethod_data> records_;  // The earlier ones stay for the calls that use them.
    mutable multimethod_data const* latest_ = nullptr;     // What the next record can build on.
    uint64_t discards_ = 0;                                // A record that was begun before the latest is not kept.

    mutable std::atomic<multimethod_data const*> data_{nullptr};  // Null until the present overloads have a record.
};

}  // namespace quor::internal
