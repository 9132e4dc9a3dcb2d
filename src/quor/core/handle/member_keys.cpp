#include "quor/core/handle/member_keys.h"

#include <algorithm>
#include <atomic>
#include <memory>
#include <vector>

#include "quor/builtins/members/methods.h"
#include "quor/core/class/Class.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/error/Error.h"
#include "quor/core/object/object_value_instance.h"
#include "quor/core/support/immortal.h"
#include "quor/core/text/plain_string.h"
#include "quor/core/type/Type.h"
#include "quor/core/type/type_part.h"

namespace quor::internal {
namespace {

/// Every member name, once and for ever, and the unknown names that are being looked up.
class identifiers_cache {
public:
    object_value_string* intern(std::string_view utf8) {
        if (object_value_string* const name = known(utf8)) return name;
        spin_guard const guard(lock_);
        if (object_value_string* const name = known(utf8)) return name;  // By another thread, just now.
        if (tables_.empty() || 2 * count_ >= tables_.back()->size()) grow();
        auto const sought = find_sought(utf8);
        auto const name = sought != sought_.end() ? sought->name : new_name(utf8);
        if (sought != sought_.end()) sought_.erase(sought);
        name->make_static();
        put(*name, *tables_.back());
        ++count_;
        return &*name;
    }

    /// To be followed by `release`.
    object_value_string* seek(std::string_view utf8) {
        if (object_value_string* const name = known(utf8)) return name;
        spin_guard const guard(lock_);
        if (object_value_string* const name = known(utf8)) return name;
        auto sought = find_sought(utf8);
        if (sought == sought_.end()) sought = sought_.insert(sought, {new_name(utf8), 0});
        ++sought->users;
        return &*sought->name;
    }

    void release(object_value_string const* name) noexcept {
        Any forgotten;
        spin_guard const guard(lock_);
        auto const sought = std::ranges::find(sought_, name, [](sought_entry const& entry) { return &*entry.name; });
        if (sought == sought_.end() || --sought->users > 0) return;
        forgotten = std::move(sought->name);
        sought_.erase(sought);
    }

private:
    struct sought_entry {
        object_value_string_u8::pointer name;
        size_t users;
    };

    static object_value_string_u8::pointer new_name(std::string_view utf8) {
        return object_value_string_u8::create(utf8.data(), utf8.size());
    }

    std::vector<sought_entry>::iterator find_sought(std::string_view utf8) noexcept {
        return std::ranges::find(sought_, utf8, [](sought_entry const& entry) { return entry.name->u8(); });
    }

    using table = std::vector<std::atomic<object_value_string_u8*>>;  // Open addressing.
    static constexpr size_t kInitialCells = 4096;

    /// Null for a name that is not in the table. No lock is needed, as names and tables stay.
    object_value_string* known(std::string_view name) const noexcept {
        table const* const cells = current_;
        if (!cells) return nullptr;
        for (size_t cell = std::hash<std::string_view>()(name);; ++cell) {
            object_value_string_u8* const found = (*cells)[cell & (cells->size() - 1)];
            if (!found || found->u8() == name) return found;
        }
    }

    static void put(object_value_string_u8& name, table& cells) noexcept {
        size_t cell = std::hash<std::string_view>()(name.u8());
        while (cells[cell & (cells.size() - 1)]) ++cell;
        cells[cell & (cells.size() - 1)] = &name;
    }

    void grow() {
        auto larger = std::make_unique<table>(tables_.empty() ? kInitialCells : 2 * tables_.back()->size());
        if (!tables_.empty())
            for (object_value_string_u8* const name : *tables_.back())
                if (name) put(*name, *larger);
        current_ = tables_.emplace_back(std::move(larger)).get();
    }

    spin_lock lock_;
    std::atomic<table*> current_ = nullptr;
    std::vector<std::unique_ptr<table>> tables_;  // The last is current. Other threads may still read the ones before.
    size_t count_ = 0;
    std::vector<sought_entry> sought_;  // One for each unknown name in use, so nearly always empty.
};

constinit immortal<identifiers_cache> g_identifiers;

bool result_conforms(I_Callable_Generic const& method, native_class& wanted) {
    Type const declared = method.resultType();
    if (declared.get() == wanted.type().get()) return true;
    // Such as UInt32 for Integer, which the general test takes long to see.
    Any const part = only_part(declared);
    auto const* cls = part.object_if<object_value_class>();
    return (cls && cls->is_or_derives_from(wanted.object())) || declared.conformsTo(Type(wanted.get()));
}

}  // namespace

object_value_string* intern_name(std::string_view utf8) { return g_identifiers->intern(utf8); }

object_value_string* intern_name(String const& name) { return intern_name(plain_string(name)->u8()); }

template <member_kind Kind>
String member_name<Kind>::name() const noexcept {
    return as_handle<String>(Any::share(id_));
}

template <member_kind Kind>
void member_name<Kind>::keep() const {
    if (!id_->is_static()) intern_name(view());
}

template <member_kind Kind>
char const* member_name<Kind>::dataUtf8() const noexcept {
    return id_->u8_data();
}

template <member_kind Kind>
size_t member_name<Kind>::lengthUtf8() const noexcept {
    return id_->u8_length();
}

template <member_kind Kind>
sought_name<Kind>::sought_name(String const& name) : id_(g_identifiers->seek(plain_string(name)->u8())) {}

template <member_kind Kind>
sought_name<Kind>::sought_name(char const* name) : id_(g_identifiers->seek(name ? name : "")) {}

template <member_kind Kind>
sought_name<Kind>::~sought_name() {
    if (!id_->is_static()) g_identifiers->release(id_);
}

template <member_kind Kind>
String member_key<Kind>::name() const {
    return member_name<Kind>(*this).name();
}

template class member_name<member_kind::method>;
template class member_name<member_kind::property>;
template class member_name<member_kind::field>;
template class sought_name<member_kind::method>;
template class sought_name<member_kind::property>;
template class sought_name<member_kind::field>;
template class member_key<member_kind::method>;
template class member_key<member_kind::property>;
template class member_key<member_kind::field>;

I_Callable_Generic const* method_key::slot_for(Any const& self) const noexcept {
    auto const* instance = self.object_if<object_value_instance>();
    bool const cached = instance && slot() != kNoSlot && !instance->has_dynamic_methods();
    return cached ? instance->class_value().members().method_in_slot(slot()) : nullptr;
}

Result<Any> method_key::call_by_name(Any const& self, argument_span arguments, native_class* result) const {
    auto owner = empty_handle<I_Callable_Generic>();
    I_Callable_Generic const* method = find_method(self, *this, owner);
    if (!method || (result && !result_conforms(*method, *result))) return helpers::error_method_not_found(name(), self);
    return method->call_on(self, arguments);
}

Result<Any> method_key::call_by_slot(Any const& self, argument_span arguments, native_class* result) const {
    if (I_Callable_Generic const* method = slot_for(self)) return method->call_on(self, arguments);
    return call_by_name(self, arguments, result);
}

I_Callable_Generic const* property_key::slot_for(Any const& self) const noexcept {
    auto const* instance = self.object_if<object_value_instance>();
    bool const cached = instance && slot() != kNoSlot && !instance->has_dynamic_properties();
    return cached ? instance->class_value().property_in_slot(slot()) : nullptr;
}

Any property_key::read_by_slot(Any const& self) const {
    if (I_Callable_Generic const* getter = slot_for(self)) return getter->call_on(self, {});
    return self.propertyValue(*this);
}

Any fixed_field_key::raw(Any const& self) const {
    auto const* instance = self.object_if<object_value_instance>();
    return instance ? instance->field_value_unsafe(index_) : Any();
}

Any fixed_field_key::store(Any const& self, Any value) const noexcept {
    auto* instance = self.object_if<object_value_instance>();
    return instance ? instance->exchange_field(index_, std::move(value)) : Any();
}

}  // namespace quor::internal
