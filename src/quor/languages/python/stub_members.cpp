/*
 * Selects the members that a class shows in its stub, for the generators of both classes and
 * modules. Methods and properties share one filter, which takes the abstract table before the
 * other, sorts each by name and keeps the public members that the class itself defines. The
 * signatures of the chosen members can then be bound to the class.
 */
#include "quor/languages/python/stub_members.h"

#include <map>

#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/enums/I_Enum.h"
#include "quor/builtins/enums/I_StringEnum.h"
#include "quor/core/class/Generic.h"
#include "quor/languages/bridge/native_names.h"

namespace quor::internal {
namespace {

template <class T>
std::map<String, T> collect_sorted(HashMap<String, T> const& members) {
    // The order by name keeps the generated text independent of the order in the hash map.
    std::map<String, T> sorted;
    for (auto const& pair : members) sorted.emplace(pair.template at<0>(), pair.template at<1>());
    return sorted;
}

/// A class's tables also hold what it inherits, which Python reaches through the base list.
template <class T>
std::vector<std::pair<String, T>> own_public_members(Class_Generic const& cls, HashMap<String, T> const& abstract,
                                                     HashMap<String, T> const& others) {
    constexpr bool kAreMethods = std::is_same_v<T, I_Callable_Generic>;
    auto const is_listed = [&](String const& name) {
        // A leading underscore makes a member private. The constructor is exempt, but only among
        // methods: a property of that name stays hidden.
        if (name.startsWith(u'_') && !(kAreMethods && name == kConstructorName)) return false;
        Any const definer = kAreMethods ? cls.definingClassOfMethod(name) : cls.definingClassOfProperty(name);
        // Members of a class made from a generic one may have the generic as their definer, and
        // they count as its own too.
        return definer.get() == cls.get() || definer.get() == cls.genericDefinition().get();
    };

    std::vector<std::pair<String, T>> members;
    for (auto const& group : {abstract, others})
        for (auto const& [name, member] : collect_sorted(group))
            if (is_listed(name)) members.emplace_back(name, member);
    return members;
}

}  // namespace

std::vector<std::pair<String, I_Callable_Generic>> public_methods_of(Class_Generic const& cls) {
    return own_public_members(cls, cls.definedAbstractMethods(), cls.definedMethods());
}

std::vector<std::pair<String, Property>> public_properties_of(Class_Generic const& cls) {
    return own_public_members(cls, cls.definedAbstractProperties(), cls.definedProperties());
}

Signature bind_signature(I_Callable_Generic const& callable, Class_Generic const& cls) {
    // The declaring context is read as a class, so this is meant for methods and property
    // accessors, not for free functions.
    return callable.signature().bindInstance(cls, callable.declaringContext().as<Class_Generic>(), false);
}

bool is_enumeration(Class_Generic const& cls) { return derives_from<I_Enum>(cls) || derives_from<I_StringEnum>(cls); }

}  // namespace quor::internal
