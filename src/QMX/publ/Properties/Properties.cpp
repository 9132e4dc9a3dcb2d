/*
 * Implements the kinds of property and the factory that makes them by type. The base class refuses
 * each value accessor by throwing, so a kind overrides just those that suit it. Simple kinds also
 * read and write their value in packets. A collection keeps one container for its whole life and
 * refills it rather than taking over another.
 */
#include "QMX/publ/Properties/Properties.h"

#include <source_location>
#include <string>

#include "QMX/publ/Base/Eternal.h"
#include "QMX/publ/Base/I_Packet.h"
#include "QMX/publ/Base/xException.h"
#include "QMX/publ/Properties/PropertyContainer.h"

namespace qmx {
namespace {

// The default argument is evaluated at the call, so the error carries the line of the accessor
// that refused. `__func__` is a bare name, hence the prefix: "Property_Imp::get_Long".
[[noreturn]] void Refuse(char const* operation, std::source_location place = std::source_location::current()) {
    ThrowInternalError(kErrNotImplemented, place.file_name(), operation, place.line(),
                       (std::string("Property_Imp::") + operation).c_str());
}

}  // namespace

bool Property_Imp::get_Boolean() const { Refuse(__func__); }
void Property_Imp::put_Boolean(bool) { Refuse(__func__); }
int Property_Imp::get_Long() const { Refuse(__func__); }
void Property_Imp::put_Long(int) { Refuse(__func__); }
String const& Property_Imp::get_String() const { Refuse(__func__); }
void Property_Imp::put_String(UChar const*) { Refuse(__func__); }
void Property_Imp::put_String(String const&) { Refuse(__func__); }
smart_ptr<I_Unknown> Property_Imp::get_I_Unknown() const { Refuse(__func__); }
void Property_Imp::put_I_Unknown(smart_ptr<I_Unknown>) { Refuse(__func__); }
smart_ptr<I_PropertyContainer> Property_Imp::get_Collection() const { Refuse(__func__); }
void Property_Imp::put_Collection(smart_ptr<I_PropertyContainer>) { Refuse(__func__); }

// A kind that does not override this sends its type alone, without a value.
void Property_Imp::To(I_PacketSnd* packet, bool) const { packet->PutShort(static_cast<short>(get_Type())); }

String const& PropertyBoolean::get_String() const {
    // The result is a reference, so the two texts have to outlive the call.
    static Eternal<String> const one("1");
    static Eternal<String> const zero("0");
    return mValue ? *one : *zero;
}

// `From` has to read the same packet type that `To` writes, here and in the kinds below; a change
// to one needs the other.
void PropertyBoolean::From(I_PacketRcv* packet, bool) { mValue = packet->GetBoolean(); }
void PropertyBoolean::To(I_PacketSnd* packet, bool) const { packet->PutBoolean(mValue); }

void PropertyLong::From(I_PacketRcv* packet, bool) { mValue = packet->GetLong(); }
void PropertyLong::To(I_PacketSnd* packet, bool) const { packet->PutLong(mValue); }

void PropertyString::put_String(UChar const* value) {
    if (value) mValue = value;
}

void PropertyString::From(I_PacketRcv* packet, bool) { packet->GetString(mValue); }
void PropertyString::To(I_PacketSnd* packet, bool) const { packet->PutString(mValue); }

PropertyCollection::PropertyCollection(String name, smart_ptr<I_PropertyContainer> source)
    : Property_Imp(std::move(name)), mContainer(make_smart<PropertyContainer>()) {
    // The container must exist by now, because this call clears it before filling it. A null
    // source leaves it empty.
    PropertyCollection::put_Collection(std::move(source));
}

// Whoever still holds the container finds it empty from here on.
PropertyCollection::~PropertyCollection() { mContainer->Clear(); }

// The clone gets a container of its own, filled with the same property objects and not with clones
// of them, so a value changed through one collection shows in the other.
smart_ptr<I_Property> PropertyCollection::Clone() const {
    return make_smart<PropertyCollection>(get_Name(), mContainer);
}

void PropertyCollection::put_Collection(smart_ptr<I_PropertyContainer> source) {
    // Read first: the source may be this container, or that of a collection that dies when it is cleared.
    std::vector<smart_ptr<I_Property>> properties;
    // Positions start at 1, so the last one equals the count. A null source ends the loop at once,
    // and the call then just clears the container.
    for (unsigned position = 1; source && position <= source->get_Count(); ++position) {
        properties.push_back(source->get_Property(position));
    }
    // The vector's holders keep the properties alive while the container lets go of them.
    mContainer->Clear();
    for (auto& property : properties) mContainer->Add(std::move(property));
}

void PropertyCollection::put_I_Unknown(smart_ptr<I_Unknown> value) {
    // The properties of the object are taken over; the object itself is not kept.
    put_Collection(query<I_PropertyContainer>(value));
}

I_Property* CreateProperty(PROPERTY_TYPE type, String const& name) {
    switch (type) {
        case kProperty_Boolean: return new PropertyBoolean(name);
        case kProperty_Long: return new PropertyLong(name);
        case kProperty_String: return new PropertyString(name);
        case kProperty_Collection: return new PropertyCollection(name);
        case kProperty_IUnknown: return new PropertyIUnknown(name);
        case kProperty_Method: return new Prop_Method(name, Prop_Method::kSqlExpression);
    }
    // Reached for a number that names no kind, such as 4, which the enumeration skips. Callers
    // have to expect null then.
    return nullptr;
}

I_Property* CreateProperty(PROPERTY_TYPE type, UChar const* name) { return CreateProperty(type, String(name)); }

}  // namespace qmx
