#pragma once

#include <cstdint>
#include <utility>

#include "QMX/publ/Threads/LentArrays.h"
#include "kestrimor_bindings/frame/engine_handle.h"
#include "quor/builtins/collections/List.h"
#include "quor/core/support/indexes.h"

namespace quor::kestrimor {

/// The description of a property that gives a list from `to_list`.
inline constexpr char kListDoc[] = "A copy of the list, which does not follow later changes.";

/// A new list with one new instance for each item of an engine array, which may be null. The caller holds the object
/// that lends the array.
template <class Interface>
List<handle_of<Interface>> to_list(qmx::ArrayOfSmartPtrs<qmx::smart_ptr<Interface>> const* array) {
    auto items = qmx::CopyOfLent(array);
    List<handle_of<Interface>> list;
    list.reserveUnsafe(items.size());
    for (qmx::smart_ptr<Interface>& item : items) list.appendUnsafe(handle_of<Interface>(std::move(item)));
    return list;
}

/// A script's index, which counts from 0 or, when negative, from the end, among `count` items of the engine.
class script_index {
public:
    script_index(int64_t index, uint32_t count) noexcept : index_(internal::normalise(index, count)), count_(count) {}

    /// Whether there is such an item.
    explicit operator bool() const noexcept { return internal::is_inside(index_, count_); }

    /// Counted from the start; it may be out of range.
    int64_t value() const noexcept { return index_; }

    /// The engine's position, which counts from 1.
    uint32_t position() const noexcept { return static_cast<uint32_t>(index_) + 1; }

    Error outOfRange(Any const& sequence, char const* method) const {
        return I_Sequence_Generic::errorOutOfRange(internal::as_handle<I_Sequence_Generic>(sequence), method, index_);
    }

private:
    int64_t index_;
    uint32_t count_;
};

}  // namespace quor::kestrimor
