/*
 * Keeps properties in a vector in the order they were added and looks them up by name in a linear
 * walk that ignores case. `Find` answers with a position counted from 1, and its 0 for no match
 * passes into `get_Property(unsigned)`, which turns it into null. `Add`, the one way in, refuses
 * null and replaces a property whose name is already held.
 */
#include "QMX/publ/Properties/PropertyContainer.h"

#include <algorithm>

#include "QMX/publ/Util_classes/Strings/TextHooks.h"

namespace qmx {

template <class Predicate>
unsigned PropertyContainer::Find(Predicate matches) const {
    auto const found = std::ranges::find_if(mProperties, matches, &I_Property::get_Name);
    return found == mProperties.end() ? 0 : static_cast<unsigned>(found - mProperties.begin()) + 1;
}

unsigned PropertyContainer::FindName(String const& name) const {
    return Find([&](String const& held) { return held.caseCompare(name) == 0; });
}

smart_ptr<I_Property> PropertyContainer::get_Property(unsigned position) const {
    return position >= 1 && position <= mProperties.size() ? mProperties[position - 1] : nullptr;
}

smart_ptr<I_Property> PropertyContainer::get_Property(UChar const* name) const {
    return name ? get_Property(String(name)) : nullptr;
}

smart_ptr<I_Property> PropertyContainer::get_Property(String const& name) const { return get_Property(FindName(name)); }

void PropertyContainer::Add(smart_ptr<I_Property> property) {
    if (!property) return;
    // The new property takes the place of its namesake, so the positions of the others do not
    // shift.
    if (unsigned const position = FindName(property->get_Name())) {
        mProperties[position - 1] = std::move(property);
    } else {
        mProperties.push_back(std::move(property));
    }
}

void PropertyContainer::Remove(smart_ptr<I_Property> property) { std::erase(mProperties, property); }

void PropertyContainer::Remove(UChar const* name) {
    if (!name) return;
    // Without a match this removes null, which erases nothing because `Add` lets no null in.
    Remove(get_Property(Find([&](String const& held) { return pku_stricmp_uu(held.c_str(), name) == 0; })));
}

smart_ptr<I_PropertyContainer> MakeProperties(std::initializer_list<smart_ptr<I_Property>> properties) {
    auto container = make_smart<PropertyContainer>();
    for (auto const& property : properties) container->Add(property);
    return container;
}

}  // namespace qmx
