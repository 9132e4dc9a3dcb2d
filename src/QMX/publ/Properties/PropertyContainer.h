#pragma once

#include <initializer_list>
#include <vector>

#include "QMX/publ/Base/Implements.h"
#include "QMX/publ/Properties/I_Property.h"

namespace qmx {

class PropertyContainer : public Implements<I_PropertyContainer> {
public:
    unsigned get_Count() const override { return static_cast<unsigned>(mProperties.size()); }
    smart_ptr<I_Property> get_Property(unsigned position) const override;
    smart_ptr<I_Property> get_Property(UChar const* name) const override;
    smart_ptr<I_Property> get_Property(String const& name) const override;

    void Add(smart_ptr<I_Property> property) override;
    void Remove(smart_ptr<I_Property> property) override;
    void Remove(UChar const* name) override;
    void Remove(String const& name) override { Remove(name.c_str()); }
    void Clear() override { mProperties.clear(); }

private:
    /// The position of the first property whose name `matches`, or 0.
    template <class Predicate>
    unsigned Find(Predicate matches) const;
    unsigned FindName(String const& name) const;

    std::vector<smart_ptr<I_Property>> mProperties;
};

/// A new container of the properties, in order; empty holders are left out.
smart_ptr<I_PropertyContainer> MakeProperties(std::initializer_list<smart_ptr<I_Property>> properties);

}  // namespace qmx
