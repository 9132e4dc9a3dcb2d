#pragma once

#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/members/member_search.h"
#include "quor/builtins/scalars/Boolean.h"
#include "quor/core/container/object_value_hash_map.h"

namespace quor::internal {

/// The operations that an object's own methods and its own properties have alike. A constant of this type says where
/// one of the two kinds is kept, and which magic methods take over for it.
template <class Member, class Name>
struct own_members {
    Any (object_value::*stored)(Name) const noexcept;
    HashMap<String, Member> (object_value::*all_stored)() const;
    bool (object_value::*erase)(Name);
    void (*announce)(Any const& object, Name name);
    well_known_method find_hook;
    well_known_method list_hook;
    well_known_method remove_hook;

    Option<Member> find(Any const& object, Name name, access form) const {
        return as_handle<Option<Member>>(search_members(object, form, [&](Any const& holder) -> std::optional<Any> {
            if (Any own = (holder.get()->*stored)(name)) return own;
            if (is_passed_over(holder, form)) return kGoOn;
            I_Callable_Generic const* hook = magic_method(holder, find_hook, form);
            return hook ? Any(Member::cast((*hook)(holder, name.name()))) : no_member();
        }));
    }

    HashMap<String, Member> list(Any const& object, access form) const {
        Any const subject = subject_of(object, form);
        if (I_Callable_Generic const* hook = magic_method(subject, list_hook, form)) {
            Any listed = unwrap((*hook)(subject));
            auto const* map = listed.object_if<object_value_hash_map>();
            if (map && map->keys_type() == String::getType() && map->values_type() == Member::getType())
                return as_handle<HashMap<String, Member>>(std::move(listed));
        }
        return subject ? (subject.get()->*all_stored)() : HashMap<String, Member>();
    }

    Result<Boolean> remove(Any const& object, Name name, access form) const {
        Any const subject = subject_of(object, form);
        if (I_Callable_Generic const* hook = magic_method(subject, remove_hook, form))
            return Result<Boolean>::from((*hook)(subject, name.name()));
        if (subject.is(object_kind::none) || !(subject.get()->*erase)(name)) return false;
        announce(subject, name);
        return true;
    }
};

}  // namespace quor::internal
