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
    void Assign(I_Value const& source) override;
    /// Tells equal from unequal but gives no order: storage of different lengths is -1 either way round.
    int Compare(I_Value const& other, COMPARE_TYPE how = NatureCompare) const override;

    unsigned int get_VariantValueType() const override;
    I_Value_Ptr get_VariantValue() const override;
    void put_VariantValue(Const_I_Value_Ptr value) override;

    /// Held UTF-16 text is exchanged in the encoding of the packet's converter, if that has one.
    void From(I_PacketRcv* packet, bool flag) override;
    void To(I_PacketSnd* packet, bool flag) const override;

    /// Throws `xFeatureError` for a type that a variant cannot hold.
    static void CheckSupportedTypes(unsigned int type);
    /// Holds text of a text type, given as the bytes of its flat form without their number.
    void put_StringData(unsigned int type, void const* data, unsigned int bytes);

    /// The held type alone, as packets carry it.
    void To_DataType(I_PacketSnd* packet) const;
    static unsigned int From_DataType(I_PacketRcv* packet);

protected:
    /// The database, which may be null, serves held dates, times and arrays for as long as it is registered as open.
    explicit Value_Variant_imp(I_Database* database) : mDatabase(database) {}

    template <class Self>
    static I_Value_Ptr CloneVariant(Self const& source, bool copyData) {
        if (copyData) return make_smart<Self>(source);
        auto clone = make_smart<Self>(source.OpenDatabase());
        clone->put_IsRemote(source.get_IsRemote());
        clone->put_SingleByteStrings(source.get_SingleByteStrings());
        return clone;
    }

private:
    /// Null once the database is closed, for it may be gone.
    I_Database* OpenDatabase() const;
    bool HoldsNothing() const { return mBuffer.size() == 0; }
    void Hold(unsigned int type, I_Value const& value);

    void From_AsPureData(I_PacketRcv* packet, unsigned int type);
    void From_AsConvertedText(I_PacketRcv* packet, unsigned int type);

    I_Database* mDatabase;
};

class Value_Variant : public Value_Variant_imp {
public:
    explicit Value_Variant(smart_ptr<I_Database> const& database);

    I_Value_Ptr Clone(bool copyData) const override;
    /// True leaves the empty datum of the held type.
    void put_IsNull(bool isNull) override;
};

class Value_Variant_null final : public Value_Variant {
public:
    explicit Value_Variant_null(smart_ptr<I_Database> const& database);

    I_Value_Ptr Clone(bool copyData) const override;
    /// True drops the held value, and a later false does not bring it back.
    void put_IsNull(bool isNull) override;
};

/// The typed literal of the held value, such as LONG'5'.
String Variant2String(I_Value const* value);

}  // namespace qmx
