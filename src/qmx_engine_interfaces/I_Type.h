#pragma once

#include "QMX/publ/Base/I_Unknown.h"
#include "qmx_engine_interfaces/engine_enumerations.h"
#include "qmx_engine_interfaces/forward.h"

namespace qmx {

/// A custom type of a database.
class I_Type : public I_Unknown {
public:
    static constexpr InterfaceID kID = kIID_Type;

    virtual int get_Id() const = 0;
    virtual TYPE_CATEGORY get_Category() const = 0;
    virtual smart_ptr<I_Database> get_Database() const = 0;
    virtual bool get_IsRemote() const = 0;
    /// The length of the longest text form of a value.
    virtual unsigned int get_MaxChars() const = 0;
    virtual String const& get_Name() const = 0;
    virtual void put_Name(String const& name) = 0;
    virtual bool get_IsInstantiable() const = 0;
    virtual void put_IsInstantiable(bool instantiable) = 0;
    virtual bool get_IsFinal() const = 0;
    virtual void put_IsFinal(bool isFinal) = 0;
    /// Grows with every change of the type.
    virtual unsigned int get_Timestamp() const = 0;
    /// The default as text; empty when there is none.
    virtual String const& get_DefaultValue() const = 0;
    virtual void put_DefaultValue(String const& text) = 0;

    virtual void registerBaseType(smart_ptr<I_Type> base) = 0;
    virtual smart_ptr<I_Type> get_BaseType() const = 0;
    virtual void registerDerivedType(smart_ptr<I_Type> derived) = 0;
    virtual void unregisterDerivedType(smart_ptr<I_Type> derived) = 0;
    virtual unsigned short get_DerivedTypeCount() const = 0;
    /// `index` counts from 0.
    virtual smart_ptr<I_Type> get_DerivedType(unsigned short index) const = 0;
};

}  // namespace qmx
