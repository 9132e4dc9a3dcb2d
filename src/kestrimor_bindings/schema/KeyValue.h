#pragma once

#include "kestrimor_bindings/frame/engine_handle.h"
#include "qmx_engine_interfaces/I_KeyValue.h"
#include "quor/builtins/protocols/I_HasName.h"

namespace quor::kestrimor {

/// A store of pairs of a key and a value.
class KeyValue : public engine_handle<KeyValue, qmx::I_KeyValue, I_HasName, I_RuntimeOnly> {
public:
    using engine_handle::engine_handle;

    qmx::smart_ptr<qmx::I_KeyValue> getKeyValuePtr() const { return pointer(); }

    static inline constinit engine_field<qmx::I_KeyValue> const $_keyvalue{"_keyvalue"};
    static constexpr auto const& kField = $_keyvalue;
    static internal::native_class definition;
};

// What tables and links say of the stores that belong to them.

inline constexpr char kCreateOwnStoreDoc[] = "Creates a new KeyValue that belongs to this object.";
inline constexpr char kDropOwnStoreDoc[] = "Removes a KeyValue that belongs to this object.";
inline constexpr char kOwnStoreCountDoc[] = "Count of the key-values that belong to this object.";

}  // namespace quor::kestrimor
