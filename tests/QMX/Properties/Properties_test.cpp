/*
 * Exercises typed name-value properties, the container that keeps them in order, the ready-made
 * schema options and the encryption key. Properties are built directly or through a factory, put
 * into a container, and then read back by position, by name or as one listing string that makes
 * order and values comparable at once. Several tests compare object identity as well as content,
 * because containers share the property objects while keeping their own lists.
 */
#include "QMX/publ/Properties/Properties.h"

#include <climits>

#include "QMX/publ/Properties/EncryptionKey.h"
#include "QMX/publ/Properties/PropertyContainer.h"
#include "QMX/publ/Properties/SchemaProperties.h"
#include "tests/support/qmx/MemoryPacket.h"
#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

using testing::ElementsAre;

/// The names in order, those of numbers with their values.
std::string Listing(smart_ptr<I_PropertyContainer> const& container) {
    std::string listing;
    // Positions count from 1, so the loop includes the count itself.
    for (unsigned position = 1; position <= container->get_Count(); ++position) {
        auto const property = container->get_Property(position);
        listing += Utf8(property->get_Name());
        // Other kinds add their bare name, so a number a with value 1 followed by an object called
        // Index reads "a=1;Index;".
        if (property->get_Type() == kProperty_Long) listing += '=' + std::to_string(property->get_Long());
        listing += ';';
    }
    return listing;
}

// The null entry in the middle takes up no position: c ends up third, not fourth.
smart_ptr<I_PropertyContainer> ThreeNumbers() {
    return MakeProperties({make_smart<PropertyLong>("a", 1), make_smart<PropertyLong>("b", 2), nullptr,
                           make_smart<PropertyLong>("c", 3)});
}

TEST(Property, IsCreatedAndClonedForEveryKnownKind) {
    for (int const kind : {0, 1, 2, 3, 5}) {
        smart_ptr<I_Property> const property = CreateProperty(PROPERTY_TYPE{kind}, "name"_u);
        auto const clone = property->Clone();
        EXPECT_EQ(clone->get_Type(), kind);
        EXPECT_EQ(clone->get_Name(), "name");
        // The collection is the one kind among these that cannot be queried for serialisation, so
        // the null check must match the kind exactly.
        EXPECT_EQ(query<I_Serializable>(clone) == nullptr, kind == kProperty_Collection);
    }
    // An unknown kind is answered with null instead of an exception, so callers have to test the
    // result.
    for (int const kind : {4, 7}) EXPECT_EQ(CreateProperty(PROPERTY_TYPE{kind}, "name"_u), nullptr);
}

TEST(Property, AMethodHasAFixedNameAndClonesToAPlainString) {
    // For this kind the second argument becomes the text, not the name.
    smart_ptr<I_Property> const method = CreateProperty(kProperty_Method, "a + b"_u);
    EXPECT_EQ(method->get_Type(), 6);
    // Putting a null string must leave the text alone; the clone below still carries "a + b".
    method->put_String(nullptr);

    auto const clone = method->Clone();
    EXPECT_EQ(clone->get_Type(), kProperty_String);
    EXPECT_EQ(clone->get_Name(), "METHOD_TEXT");
    EXPECT_EQ(clone->get_String(), "a + b");
}

TEST(Property, RefusesOtherKindsNamingTheOperation) {
    // The error carries the name of the refused operation as its parameter 2.
    auto const operation = [](xInternalError const& error) { return error.get_Param(2); };
    EXPECT_THAT([] { PropertyString("s").get_Long(); },
                testing::Throws<xInternalError>(testing::ResultOf(operation, "Property_Imp::get_Long")));
    EXPECT_THAT([] { PropertyBoolean("b").put_String("1"_u); }, ThrowsCode<xInternalError>(0x99514));
}

TEST(Property, SerialisesItsValueAlone) {
    MemoryPacket packet;
    // Neither name nor kind goes ahead of a value, so the reader has to ask for values in the
    // order they were written.
    PropertyBoolean("b", true).To(&packet, false);
    PropertyLong("l", -7).To(&packet, false);
    // An object property adds nothing to the packet; otherwise the text read after the number
    // would come out wrong.
    PropertyIUnknown("u", ThreeNumbers()).To(&packet, false);
    PropertyString("s", "text").To(&packet, false);
    PropertyCollection("c").To(&packet, false);

    PropertyBoolean boolean("b");
    PropertyLong number("l");
    PropertyString text("s");
    // Without a given value a boolean starts as false, which reads as "0".
    EXPECT_EQ(boolean.get_String(), "0");
    for (I_Serializable* each : std::initializer_list<I_Serializable*>{&boolean, &number, &text})
        each->From(&packet, false);
    EXPECT_EQ(boolean.get_String(), "1");
    EXPECT_EQ(number.get_Long(), -7);
    EXPECT_EQ(text.get_String(), "text");
    // Once the three values are read, a short of 3 is next in the packet.
    EXPECT_EQ(packet.GetShort(), 3);
}

TEST(PropertyContainer, HoldsEachNameOnceIgnoringCase) {
    auto const container = ThreeNumbers();
    // "B" matches "b" and replaces it in place: the new property keeps position 2 and brings its
    // own spelling.
    container->Add(make_smart<PropertyLong>("B", 7));
    EXPECT_EQ(Listing(container), "a=1;B=7;c=3;");
    EXPECT_EQ(container->get_Property("C"_u), container->get_Property(3));
    // Positions just below and just above the valid range 1 to 3 give null and do not throw.
    for (unsigned const position : {0, 4}) EXPECT_FALSE(container->get_Property(position));
    EXPECT_FALSE(container->get_Property(String("d")));
}

TEST(PropertyContainer, RemovesByNameOrByIdentity) {
    auto const container = ThreeNumbers();
    // Removal by property compares the object itself, so a clone with the same name "a" removes
    // nothing.
    container->Remove(container->get_Property(1)->Clone());
    // The cast selects the overload that takes characters. A null name and an unknown one are both
    // ignored.
    container->Remove(static_cast<UChar const*>(nullptr));
    container->Remove("missing"_u);
    container->Remove(String("B"));
    EXPECT_EQ(Listing(container), "a=1;c=3;");
    // The stored object itself is passed this time, so "a" does go.
    container->Remove(container->get_Property(1));
    EXPECT_EQ(Listing(container), "c=3;");
}

TEST(PropertyCollection, SharesThePropertiesButNotTheContainerOfItsSource) {
    auto const source = ThreeNumbers();
    PropertyCollection collection("c");
    collection.put_I_Unknown(source);
    // Handing the collection its own container must not empty it, as the clone made next still has
    // an entry at position 2.
    collection.put_Collection(collection.get_Collection());
    auto const clone = collection.Clone();
    // Both containers point to the same property object; cloning copies the list and not its
    // entries.
    EXPECT_EQ(clone->get_Collection()->get_Property(2), source->get_Property(2));

    // The clone is a property, not a container, so the collection ends up empty. The clone and the
    // source keep their entries, which shows that the three lists are separate.
    collection.put_I_Unknown(clone);
    EXPECT_EQ(Listing(collection.get_Collection()), "");
    EXPECT_EQ(Listing(clone->get_Collection()), "a=1;b=2;c=3;");
    EXPECT_EQ(Listing(source), "a=1;b=2;c=3;");
}

TEST(PropertyCollection, CanTakeTheContentsOfACollectionInsideIt) {
    PropertyCollection outer("outer", MakeProperties({make_smart<PropertyCollection>("inner", ThreeNumbers())}));
    auto const inner = outer.get_Collection()->get_Property(1)->get_Collection();
    // The new contents sit inside the old ones, so the entries must be taken over before the old
    // contents are let go.
    outer.put_Collection(inner);
    EXPECT_EQ(Listing(outer.get_Collection()), "a=1;b=2;c=3;");
}

TEST(SchemaProperties, HaveTheNamesThatTheEngineLooksFor) {
    auto const fields = make_smart<ArrayOfFields>();
    // UINT_MAX comes back as -1 because the value is read as a signed long. 300 is too big for one
    // byte, so a narrowed precision would show up in the listing.
    auto const options = MakeProperties({make_smart<Prop_MaxLen>(UINT_MAX), make_smart<Prop_Precision>(300),
                                         make_smart<Prop_Indexed>(fields), make_smart<Prop_LinkName>("link"_u)});
    EXPECT_EQ(Listing(options), "maxlen=-1;Precision=300;Index;LINK_NAME;");
    // The name is found despite its different case, and the property returns the very object it
    // was given.
    EXPECT_EQ(options->get_Property("index"_u)->get_I_Unknown(), fields);
}

TEST(SchemaProperties, LinksGetTheirOptionsInOrder) {
    // A null field is enough here, since the listing shows names and numbers but no objects.
    smart_ptr<I_Field> const field;
    auto const keys = make_smart<ArrayOfFields>();
    auto const pointers = make_smart<ArrayOfFields>();
    EXPECT_EQ(Listing(Create_ForeignKey_Properties(field, field, kOnDelete_Cascade, kOnUpdate_Restrict)),
              "Key;Ptr;OnDeletion=2;OnUpdate=3;");

    // Arrays of fields switch the first two names from Key and Ptr to the plurals Keys and Ptrs.
    auto const compound = Create_ForeignKey_Properties(keys, pointers, kOnDelete_SetNull, kOnUpdate_Default);
    EXPECT_EQ(Listing(compound), "Keys;Ptrs;OnDeletion=1;OnUpdate=4;");
    EXPECT_EQ(compound->get_Property(2)->get_I_Unknown(), pointers);

    // Null tables still produce their two entries, so the options after them keep their positions.
    EXPECT_EQ(Listing(Create_Binary_Link_Properties(nullptr, nullptr, 7, 8, kOnDelete_Restrict, kStorage_RAM,
                                                    ELinkStorageKind{9})),
              "LeftTable;RightTable;LeftType=7;RightType=8;OnDeletion=3;StorageType=2;StorageKind=9;");
}

TEST(EncryptionKey, KeepsItsOwnCopyOfEveryByte) {
    // The zero would cut the key short if it were treated as terminated text, and the bytes from
    // 0x80 up would change if widened as signed characters.
    unsigned char bytes[] = {0xFF, 0, 0x80};
    smart_ptr<EncryptionKey> const key = MakeNewEncryptionKey(bytes, sizeof bytes);
    bytes[0] = 1;
    EXPECT_EQ(EncryptionKey(*key).ToString(), key->ToString());

    String const text = key->ToString();
    // The first byte is still 0xFF although the source array was overwritten with 1 after the key
    // was made.
    EXPECT_THAT(std::vector(text.begin(), text.end()), ElementsAre(0xFF, 0, 0x80));
    EXPECT_EQ(EncryptionKey(nullptr, 0).ToString(), "");
}

}  // namespace
}  // namespace qmx::test
