#pragma once

#include "QMX/publ/Base/I_Unknown.h"
#include "QMX/publ/Base/smart_ptr.h"
#include "QMX/publ/Util_classes/Strings/String.h"

namespace qmx {

class I_PropertyContainer;

/// The kind of value that a property holds.
enum PROPERTY_TYPE : int {
    kProperty_Boolean = 0,
    kProperty_Long = 1,
    kProperty_String = 2,
    kProperty_Collection = 3,
    kProperty_IUnknown = 5,
    kProperty_Method = 6,
};

/// A named value of one kind. The accessors of the other kinds throw `xInternalError`. Not locked.
class I_Property : public I_Unknown {
public:
    static constexpr InterfaceID kID = kIID_Property;

    /// A new property with the same name and value; objects that the value refers to are shared.
    virtual smart_ptr<I_Property> Clone() const = 0;
    virtual PROPERTY_TYPE get_Type() const = 0;
    virtual String const& get_Name() const = 0;

    virtual bool get_Boolean() const = 0;
    virtual void put_Boolean(bool value) = 0;

    virtual int get_Long() const = 0;
    virtual void put_Long(int value) = 0;

    virtual String const& get_String() const = 0;
    /// A null text changes nothing.
    virtual void put_String(UChar const* value) = 0;
    virtual void put_String(String const& value) = 0;

    virtual smart_ptr<I_Unknown> get_I_Unknown() const = 0;
    virtual void put_I_Unknown(smart_ptr<I_Unknown> value) = 0;

    virtual smart_ptr<I_PropertyContainer> get_Collection() const = 0;
    /// Refills the property's own container with the properties of `source`.
    virtual void put_Collection(smart_ptr<I_PropertyContainer> source) = 0;
};

/// Properties in the order of their adding, one for each name. Names are compared without regard
/// to case, and a look-up that finds nothing gives an empty holder. Not locked.
class I_PropertyContainer : public I_Unknown {
public:
    static constexpr InterfaceID kID = kIID_PropertyContainer;

    virtual unsigned get_Count() const = 0;
    /// Positions count from 1.
    virtual smart_ptr<I_Property> get_Property(unsigned position) const = 0;
    virtual smart_ptr<I_Property> get_Property(UChar const* name) const = 0;
    virtual smart_ptr<I_Property> get_Property(String const& name) const = 0;

    /// Appends the property, or puts it in the place of one with the same name.
    virtual void Add(smart_ptr<I_Property> property) = 0;

    /// Removes that very object, if it is held.
    virtual void Remove(smart_ptr<I_Property> property) = 0;
    virtual void Remove(UChar const* name) = 0;
    virtual void Remove(String const& name) = 0;
    virtual void Clear() = 0;
};

}  // namespace qmx
