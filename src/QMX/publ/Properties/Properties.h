#pragma once

#include <utility>

#include "QMX/publ/Base/I_Serializable.h"
#include "QMX/publ/Base/Implements.h"
#include "QMX/publ/Properties/I_Property.h"

// One property class for each kind of value. A serialised property is its value alone.

namespace qmx {

/// A name, and accessors that all refuse; a subclass overrides those of its kind.
class Property_Imp : public Implements<I_Property> {
public:
    explicit Property_Imp(String name) : mName(std::move(name)) {}
    Property_Imp(Property_Imp const&) = delete;
    Property_Imp& operator=(Property_Imp const&) = delete;

    String const& get_Name() const override { return mName; }

    bool get_Boolean() const override;
    void put_Boolean(bool value) override;
    int get_Long() const override;
    void put_Long(int value) override;
    String const& get_String() const override;
    void put_String(UChar const* value) override;
    void put_String(String const& value) override;
    smart_ptr<I_Unknown> get_I_Unknown() const override;
    void put_I_Unknown(smart_ptr<I_Unknown> value) override;
    smart_ptr<I_PropertyContainer> get_Collection() const override;
    void put_Collection(smart_ptr<I_PropertyContainer> source) override;

    /// Writes the property's kind, for a class that has no serialised value.
    virtual void To(I_PacketSnd* packet, bool block) const;

private:
    String mName;
};

/// What the serialisable properties share: `Class` holds a `Value` and is of the kind `kType`.
template <class Class, class Value, PROPERTY_TYPE kType>
class ValueProperty : public Extends<Property_Imp, I_Serializable> {
public:
    explicit ValueProperty(String name, Value value = {}) : Extends(std::move(name)), mValue(std::move(value)) {}

    smart_ptr<I_Property> Clone() const override { return make_smart<Class>(get_Name(), mValue); }
    PROPERTY_TYPE get_Type() const override { return kType; }

protected:
    Value mValue;
};

class PropertyBoolean : public ValueProperty<PropertyBoolean, bool, kProperty_Boolean> {
public:
    using ValueProperty::ValueProperty;

    bool get_Boolean() const override { return mValue; }
    void put_Boolean(bool value) override { mValue = value; }
    /// "1" or "0".
    String const& get_String() const override;

    void From(I_PacketRcv* packet, bool block) override;
    void To(I_PacketSnd* packet, bool block) const override;
};

class PropertyLong : public ValueProperty<PropertyLong, int, kProperty_Long> {
public:
    using ValueProperty::ValueProperty;

    int get_Long() const override { return mValue; }
    void put_Long(int value) override { mValue = value; }

    void From(I_PacketRcv* packet, bool block) override;
    void To(I_PacketSnd* packet, bool block) const override;
};

class PropertyString : public ValueProperty<PropertyString, String, kProperty_String> {
public:
    using ValueProperty::ValueProperty;

    String const& get_String() const override { return mValue; }
    void put_String(UChar const* value) override;
    void put_String(String const& value) override { mValue = value; }

    void From(I_PacketRcv* packet, bool block) override;
    void To(I_PacketSnd* packet, bool block) const override;
};

/// Refers to any object. Objects cannot travel, so its serialised form is empty.
class PropertyIUnknown : public ValueProperty<PropertyIUnknown, smart_ptr<I_Unknown>, kProperty_IUnknown> {
public:
    using ValueProperty::ValueProperty;

    smart_ptr<I_Unknown> get_I_Unknown() const override { return mValue; }
    void put_I_Unknown(smart_ptr<I_Unknown> value) override { mValue = std::move(value); }

    void From(I_PacketRcv*, bool) override {}
    void To(I_PacketSnd*, bool) const override {}
};

/// Has a container of its own, which it empties at its death.
class PropertyCollection : public Property_Imp {
public:
    explicit PropertyCollection(String name, smart_ptr<I_PropertyContainer> source = nullptr);
    ~PropertyCollection() override;

    smart_ptr<I_Property> Clone() const override;
    PROPERTY_TYPE get_Type() const override { return kProperty_Collection; }

    smart_ptr<I_PropertyContainer> get_Collection() const override { return mContainer; }
    void put_Collection(smart_ptr<I_PropertyContainer> source) override;
    smart_ptr<I_Unknown> get_I_Unknown() const override { return mContainer; }
    /// An object that is no container empties the collection.
    void put_I_Unknown(smart_ptr<I_Unknown> value) override;

private:
    smart_ptr<I_PropertyContainer> const mContainer;
};

/// The expression of a computed field. Its clone is a plain `PropertyString`.
class Prop_Method : public PropertyString {
public:
    static constexpr unsigned kSqlExpression = 1;

    Prop_Method(String text, unsigned kind) : PropertyString("METHOD_TEXT"_u, std::move(text)), mKind(kind) {}

    PROPERTY_TYPE get_Type() const override { return kProperty_Method; }
    /// The kind of expression.
    unsigned get_Kind() const { return mKind; }

private:
    unsigned mKind;
};

/// A new property with the count 0 and its kind's initial value; null for an unknown kind. For
/// `kProperty_Method`, whose name is fixed, `name` is the text of an SQL expression.
[[nodiscard]] I_Property* CreateProperty(PROPERTY_TYPE type, String const& name);
[[nodiscard]] I_Property* CreateProperty(PROPERTY_TYPE type, UChar const* name);

}  // namespace qmx
