#pragma once

#include "quor/builtins/objects/instance_annotations.h"
#include "quor/builtins/protocols/I_HasDoc.h"
#include "quor/builtins/protocols/I_RuntimeOnly.h"
#include "quor/core/text/String.h"

namespace quor {

/// Describes a field of a class, apart from its name. It is plain data and changes no class.
/// Every setter tells the descriptor's watchers, whether the value changed or not.
class Field : public internal::annotated_handle<Field, I_HasAnnotations, I_HasDoc, I_RuntimeOnly> {
public:
    using annotated_handle::annotated_handle;

    /// A descriptor with nothing set.
    Field();

    String doc() const;
    void setDoc(String const& doc) const;

    /// A text or a callable is resolved by the first call, and dropped if it gives no Type.
    Option<Type> type() const;
    void setType(Type const& type) const;
    void setType(String const& text) const;
    void setType(I_Callable<Type> const& function) const;
    void resetType() const;

    Option<Union<I_Cloneable, I_Immutable>> initialValue() const;
    void setInitialValue(Union<I_Cloneable, I_Immutable> const& value) const;
    void resetInitialValue() const;

    Option<I_Callable_Generic> initializer() const;
    void setInitializer(I_Callable_Generic const& initializer) const;
    void resetInitializer() const;

    Option<Integer> fixedIndex() const;
    void setFixedIndex(Integer const& index) const;
    void resetFixedIndex() const;

    bool isIndexed() const;
    bool isLocal() const;
    bool isPersistent() const;
    bool isVersioned() const;
    void setIndexed(bool value) const;
    void setLocal(bool value) const;
    void setPersistent(bool value) const;
    void setVersioned(bool value) const;

    static inline constinit meta_property<Option<Integer>> const $$fixedIndex{"fixedIndex"};
    static inline constinit meta_property<Boolean> const $$indexed{"indexed"};
    static inline constinit meta_property<Any> const $$initializer{"initializer"};
    static inline constinit meta_property<Any> const $$initialValue{"initialValue"};
    static inline constinit meta_property<Boolean> const $$local{"local"};
    static inline constinit meta_property<Boolean> const $$persistent{"persistent"};
    static inline constinit meta_property<Boolean> const $$versioned{"versioned"};
    static inline constinit meta_property<Option<Type>> const $$type{"type"};
    static inline constinit meta_field_fixed<Any, 0> const $_type{"_type"};
    static inline constinit meta_field_fixed<Any, 1> const $_doc{"_doc"};
    static inline constinit meta_field_fixed<Any, 2> const $_persistent{"_persistent"};
    static inline constinit meta_field_fixed<Any, 3> const $_local{"_local"};
    static inline constinit meta_field_fixed<Any, 4> const $_versioned{"_versioned"};
    static inline constinit meta_field_fixed<Any, 5> const $_indexed{"_indexed"};
    static inline constinit meta_field_fixed<Any, 6> const $_initial_value{"_initialValue"};
    static inline constinit meta_field_fixed<Any, 7> const $_annotations{"_annotations"};
    static inline constinit meta_field_fixed<Any, 8> const $_initializer{"_initializer"};
    static inline constinit meta_field_fixed<Any, 9> const $_fixed_index{"_fixedIndex"};

    static internal::native_class definition;
};

namespace internal {

/// A new descriptor of the field in that slot of the class.
Field describe_field(object_value_class const& cls, uint32_t slot);

}  // namespace internal
}  // namespace quor
