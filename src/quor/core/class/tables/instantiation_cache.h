#pragma once

#include <atomic>
#include <cstddef>
#include <forward_list>
#include <span>
#include <vector>

#include "quor/core/handle/Any.h"

namespace quor::internal {

/// The instantiations of one generic, by their type arguments. It only grows and is searched without a lock;
/// everything but `find` is done under a `definition_guard`. The classes live for the rest of the process.
class instantiation_cache {
public:
    object_value_class* find(std::span<Type const> arguments) const;
    void insert(object_value_class& instantiation);

    /// In the order of their making.
    std::vector<object_value_class*> const& all() const noexcept { return all_; }

private:
    struct cell {
        size_t hash = 0;
        std::atomic<object_value_class*> instantiation{nullptr};
    };
    using table = std::vector<cell>;

    void grow();
    static void place(table& cells, size_t hash, object_value_class* instantiation) noexcept;

    std::atomic<table const*> current_{nullptr};
    std::forward_list<table> tables_;  // Newest first; a reader may still be in an old one.
    std::vector<object_value_class*> all_;
};

/// Whether the instantiation was made with equal Types.
bool has_same_parameters(object_value_class const& instantiation, std::span<Type const> arguments);

}  // namespace quor::internal
