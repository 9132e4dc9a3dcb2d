/*
 * Sends variants and arrays between a server and a client and checks that the text inside survives
 * the change of encoding. ClientsTwin makes the receiving side, Transfer moves the datum through
 * the packet, and ItemOf looks inside. ItemOf and PutItem hide whether the container is an array
 * or a variant, so the same steps run for both. The fixture's packet is used for both directions,
 * with an ISO-8859-1 converter set for each test.
 */
#include "QMX/publ/Values/Containers/Value_Container.h"

#include <memory>

#include "QMX/publ/Util_classes/Conversions/Localization.h"
#include "tests/QMX/Values/samples.h"

namespace qmx::test {
namespace {

/// An empty twin of a container, for a client that gets and sends 8-bit text.
I_Value_Ptr ClientsTwin(I_Value_Ptr const& container) {
    I_Value_Ptr twin = container->Clone(false);
    twin->put_IsRemote(true);
    // The cast to a reference throws if a test passes something that is no container, so a wrong
    // sample cannot go unnoticed.
    dynamic_cast<Value_Container&>(*twin).put_SingleByteStrings(true);
    return twin;
}

I_Value_Ptr ItemOf(I_Value_Ptr const& container) {
    if (auto* const array = query<I_ValueArray>(container)) return array->get_ValueAt(1);
    return query<I_ValueVariant>(container)->get_VariantValue();
}

void PutItem(I_Value_Ptr const& container, I_Value_Ptr const& item) {
    if (auto* const array = query<I_ValueArray>(container))
        array->put_ValueAt(1, item);
    else
        query<I_ValueVariant>(container)->put_VariantValue(item);
}

struct Containers : testing::Test {
    Containers() {
        link.converter = latin1.get();
        link.isSingleByte = true;
    }

    // The packet holds just a plain pointer to this converter. Declared first, the converter is
    // destroyed last and outlives the packet.
    std::unique_ptr<I_Converter> const latin1{CreateConverter("ISO-8859-1")};
    MemoryPacket link;
};

TEST_F(Containers, ExchangeTextInTheEncodingOfAnEightBitClient) {
    for (unsigned const type : {kTypeString, kTypeText, kTypeJSON}) {
        // The quotation marks belong to the text: they make it a valid JSON string, so one sample
        // serves all three types.
        I_Value_Ptr const text = ValueOf(type, "\"größer\"");
        for (I_Value_Ptr const& server : {VariantOf(text), I_Value_Ptr(ArrayOf(type, {text}))}) {
            I_Value_Ptr const client = ClientsTwin(server);
            Transfer(server, client, link);
            // The e is written as \x65 because a hexadecimal escape takes in all hex digits that
            // follow: \xDFe would be read as one number.
            EXPECT_EQ(Stored(ItemOf(client)), "\"gr\xF6\xDF\x65r\"") << type;

            I_Value_Ptr const returned = server->Clone(false);
            Transfer(client, returned, link);
            EXPECT_EQ(TextOf(ItemOf(returned)), "\"größer\"") << type;
            // A local assignment, without the packet, must also convert from wide text to the
            // client's 8-bit form.
            client->Assign(*returned);
            EXPECT_EQ(TextOf(ItemOf(client)), "\"größer\"") << type;

            // This client is remote but was not told to keep 8-bit strings, so it has to widen
            // what the same 8-bit link delivers.
            I_Value_Ptr const wideClient = server->Clone(false);
            wideClient->put_IsRemote(true);
            Transfer(server, wideClient, link);
            EXPECT_EQ(TextOf(ItemOf(wideClient)), "\"größer\"") << type;
        }
    }
}

TEST_F(Containers, SendJsonAsItIsToPeersThatReadUtf16) {
    link.isSingleByte = false;
    // The euro sign does not exist in ISO-8859-1. The converter is still set in the packet, so the
    // sign would be lost if the JSON went through it.
    I_Value_Ptr const text = ValueOf(kTypeJSON, "\"5 €\"");
    for (I_Value_Ptr const& server : {VariantOf(text), I_Value_Ptr(ArrayOf(kTypeJSON, {text}))}) {
        I_Value_Ptr const client = server->Clone(false);
        client->put_IsRemote(true);
        Transfer(server, client, link);
        EXPECT_EQ(TextOf(ItemOf(client)), "\"5 €\"");
    }
}

TEST_F(Containers, KeepTheTextOfContainersInsideThem) {
    I_Value_Ptr const text = Text("abcd");
    for (I_Value_Ptr const& server :
         {VariantOf(ArrayOf(kTypeString, {text})), I_Value_Ptr(ArrayOf(kTypeVariant, {VariantOf(text)}))}) {
        I_Value_Ptr const client = ClientsTwin(server);
        Transfer(server, client, link);
        EXPECT_EQ(TextOf(ItemOf(ItemOf(client))), "abcd");

        // Builds the inner container on the client's side and puts it into the outer one, so the
        // way back starts from text that the client wrote itself.
        I_Value_Ptr const inner = ClientsTwin(ItemOf(server));
        PutItem(inner, text);
        PutItem(client, inner);
        EXPECT_EQ(TextOf(ItemOf(ItemOf(client))), "abcd");
        I_Value_Ptr const returned = server->Clone(false);
        Transfer(client, returned, link);
        EXPECT_EQ(TextOf(ItemOf(ItemOf(returned))), "abcd");
    }
}

}  // namespace
}  // namespace qmx::test
