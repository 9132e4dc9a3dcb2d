#pragma once

#include "QMX/publ/Values/Containers/I_ValueVariant.h"
#include "QMX/publ/Values/Containers/Value_Container.h"

namespace qmx {

/// One value of almost any type. The bytes are the type identifier, as a variable-length integer, and the value's
/// flat form; the value is rebuilt from them whenever it is asked for.
class Value_Variant_imp : public Extends<Value_Container, I_ValueVariant> {
public:
    VALUE_CATEGORY get_Category() const override;
    unsigned int get_Type() const override;
    /// A nullable variant is NULL exactly while it holds nothing.
    bool get_IsNull() const override;
    void Assign(I_Value const& inSource) override;
    /// Tells equal from unequal but gives no order: storage of different lengths is -1 either way round.
    int Compare(I_Value const& inOther, COMPARE_TYPE inHow = NatureCompare) const override;

    unsigned int get_VariantValueType() const override;
    I_Value_Ptr get_VariantValue() const override;
    void put_VariantValue(Const_I_Value_Ptr inValue) override;

    /// Held UTF-16 text is exchanged in the encoding of the packet's converter, if that has one.
    void From(I_PacketRcv* inPacket, bool inFlag) override;
    void To(I_PacketSnd* inPacket, bool inFlag) const override;

    /// Throws `xFeatureError` for a type that a variant cannot hold.
    static void CheckSupportedTypes(unsigned int inType);
    /// Holds text of a text type, given as the bytes of its flat form without their number.
    void put_StringData(unsigned int inType, void const* inData, unsigned int inBytes);

    /// The held type alone, as packets carry it.
    void To_DataType(I_PacketSnd* inPacket) const;
    static unsigned int From_DataType(I_PacketRcv* inPacket);

protected:
    /// The database, which may be null, serves held dates, times and arrays for as long as it is registered as open.
    explicit Value_Variant_imp(I_Database* inDatabase) : mDatabase(inDatabase) {}

    template <class Self>
    static I_Value_Ptr CloneVariant(Self const& inSource, bool inCopyData) {
        if (inCopyData) return make_smart<Self>(inSource);
        auto clone = make_smart<Self>(inSource.OpenDatabase());
        clone->put_IsRemote(inSource.get_IsRemote());
        clone->put_SingleByteStrings(inSource.get_SingleByteStrings());
        return clone;
    }

private:
    /// Null once the database is closed, for it may be gone.
    I_Database* OpenDatabase() const;
    bool HoldsNothing() const { return mBuffer.size() == 0; }
    void Hold(unsigned int inType, I_Value const& inValue);

    void From_AsPureData(I_PacketRcv* inPacket, unsigned int inType);
    void From_AsConvertedText(I_PacketRcv* inPacket, unsigned int inType);

    I_Database* mDatabase;
};

class Value_Variant : public Value_Variant_imp {
public:
    explicit Value_Variant(smart_ptr<I_Database> const& inDatabase);

    I_Value_Ptr Clone(bool inCopyData) const override;
    /// True leaves the empty datum of the held type.
    void put_IsNull(bool inIsNull) override;
};

class Value_Variant_null final : public Value_Variant {
public:
    explicit Value_Variant_null(smart_ptr<I_Database> const& inDatabase);

    I_Value_Ptr Clone(bool inCopyData) const override;
    void put_IsNull(bool inIsNull) override;
};

/// The typed literal of the held value, such as LONG'5'.
String Variant2String(I_Value const* inValue);

}  // namespace qmx
