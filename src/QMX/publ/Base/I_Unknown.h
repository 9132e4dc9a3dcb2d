#pragma once

namespace qmx {

/// The numbers by which `QueryInterface` is asked for an interface. An interface that has one
/// declares it as `static constexpr InterfaceID kID`.
enum InterfaceID : unsigned {
    kIID_Unknown = 1,
    kIID_AspectHost = 101,
    kIID_RemoteProxy = 301,
    kIID_Disk_Location = 402,
    kIID_File = 602,
    kIID_FldBlob = 603,
    kIID_ForeignPlugin = 608,
    kIID_IStream = 902,
    kIID_Location = 1003,
    kIID_LogFile = 1005,
    kIID_OStream = 1501,
    kIID_Property = 1601,
    kIID_PropertyContainer = 1602,
    kIID_RowSet = 1802,
    kIID_Serializable = 1901,
    kIID_SqlDatabase = 1905,
    kIID_Set = 1906,
    kIID_SetIterator = 1907,
    kIID_Table = 2001,
    kIID_Type = 2004,
    kIID_Type_Enumerated = 2006,
    kIID_Value = 2201,
    kIID_ValueBinary = 2202,
    kIID_ValueDate = 2203,
    kIID_ValueDateTime = 2204,
    kIID_ValueTime = 2205,
    kIID_ValueApproximate = 2206,
    kIID_ValueCompound = 2210,
    kIID_ValueVariant = 2211,
    kIID_ValueArray = 2212,
    kIID_ValueJson = 2213,
};

/// The root of the foundation's interfaces: an object that counts its references.
///
/// A new object has the count 0; the first `smart_ptr` that takes it owns it. An object that was never referenced (one
/// on the stack, or a member) is destroyed by whoever made it. References may be added and dropped from any thread, and
/// added under a spin lock: `AddRef` must not wait or call the runtime. Classes get all this from `Implements`.
class I_Unknown {
public:
    virtual ~I_Unknown() = default;

    /// Adds a reference and returns the new count.
    virtual unsigned AddRef() const = 0;
    /// Drops a reference and returns the new count; at 0 the object is gone.
    virtual unsigned Release() const = 0;
    /// The part of this object that implements the interface, or null. Adds no reference.
    virtual void* QueryInterface(unsigned id) const = 0;
    virtual unsigned get_RefsCount() const = 0;
};

/// The typed form of `QueryInterface`: a borrowed pointer, null when `object` is null or lacks the
/// interface. `object` is a raw pointer or a `smart_ptr`.
template <class Interface, class Pointer>
Interface* query(Pointer const& object) {
    return object ? static_cast<Interface*>(object->QueryInterface(Interface::kID)) : nullptr;
}

}  // namespace qmx
