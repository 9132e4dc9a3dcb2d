/*
 * Tests objects assembled from interfaces: how they answer queries, share a reference count, are
 * copied and are destroyed, and how a host passes messages to its aspects. The small interfaces
 * and classes at the top exist only to be combined by the tests.
 */
#include "QMX/publ/Base/Implements.h"

#include <functional>
#include <stdexcept>
#include <vector>

#include "QMX/publ/Base/AspectHost.h"
#include "QMX/publ/Base/ForeignPlugin.h"
#include "QMX/publ/Base/InterfaceTable.h"
#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

using testing::ElementsAre;

struct I_Place : I_Unknown {
    static constexpr InterfaceID kID = kIID_Location;
};

// Place lists this interface but not I_Place, yet its objects must answer queries for both.
struct I_DiskPlace : I_Place {
    static constexpr InterfaceID kID = kIID_Disk_Location;
    using BaseInterface = I_Place;
};

struct Place : Implements<I_DiskPlace, ForeignPlugin_imp> {
    // Lets one object own another, so that a smart pointer can be assigned from inside the object
    // it is about to release.
    smart_ptr<Place> next;
};

using Host = Implements<AspectHost_imp>;

class Aspect : public Implements<I_Aspect> {
public:
    Aspect(unsigned short slot, std::function<void(int)> handler) : mSlot(slot), mHandler(std::move(handler)) {}

    unsigned short get_AspectID() const override { return mSlot; }
    // Calling an empty std::function throws, so an aspect made with nullptr suits only tests that
    // send no message.
    void DispatchMessage(int message, void*) override { mHandler(message); }

private:
    unsigned short mSlot;
    std::function<void(int)> mHandler;
};

struct I_Extra : I_Unknown {
    static constexpr InterfaceID kID = kIID_Value;
};

struct ExtendedPlace : Extends<Place, I_Extra> {};

TEST(Implements, AllInterfacesOfAnObjectFindEachOtherAndShareOneCount) {
    auto const object = make_smart<ExtendedPlace>();
    smart_ptr<I_Extra> const extra = object;

    EXPECT_EQ(query<I_DiskPlace>(extra), static_cast<I_DiskPlace*>(object.get()));
    EXPECT_EQ(query<I_Place>(extra), static_cast<I_Place*>(object.get()));
    EXPECT_EQ(query<I_Extra>(query<I_ForeignPlugin>(extra)), extra.get());
    // The unknown interface must lead to the same address whichever interface is asked, as that is
    // how two pointers are recognized as one object.
    EXPECT_EQ(extra->QueryInterface(kIID_Unknown), static_cast<I_DiskPlace*>(object.get()));
    EXPECT_EQ(query<I_AspectHost>(extra), nullptr);
    EXPECT_EQ(query<I_Extra>(smart_ptr<I_Place>()), nullptr);
    // The two references are object and extra; the queries add none that last.
    EXPECT_EQ(query<I_ForeignPlugin>(extra)->get_RefsCount(), 2u);
}

TEST(Implements, ACopyHasNoReferencesAndNoHostData) {
    auto const original = make_smart<Place>();
    original->put_Xtra(original.get());
    Place const copy = *original;
    // The copy is a local object that no smart pointer holds, so its count starts at zero although
    // the original's is one.
    EXPECT_EQ(copy.get_RefsCount(), 0u);
    EXPECT_EQ(copy.get_Xtra(), nullptr);
}

TEST(SmartPtr, CanBeAssignedItselfOrWhatItsObjectOwns) {
    auto holder = make_smart<Place>();
    void* first = holder.get();
    // Registers first to be set to null when the object dies, which makes the moment of
    // destruction visible below.
    holder->put_BackRef(&first);
    holder->next = make_smart<Place>();

    holder = *&holder;
    EXPECT_NE(first, nullptr);
    // The source of this assignment is a member of the object that the assignment releases. The
    // new pointer has to be secured before the old one is let go, or it would be destroyed along
    // with its owner.
    holder = holder->next;
    EXPECT_EQ(first, nullptr);
    EXPECT_EQ(holder->get_RefsCount(), 1u);
}

TEST(ForeignPlugin, ClearsTheBackReferenceAndThenRunsAFinalizerThatMayThrow) {
    struct HostData {
        void* pointer;
        bool wasClearedFirst = false;
    };
    auto object = make_smart<Place>();
    HostData host{object.get()};
    object->put_BackRef(&host.pointer);
    object->put_Xtra(&host);
    // The lambda captures nothing and reaches the test's data through the Xtra pointer. It records
    // whether the back reference was already null when it ran.
    object->put_Finalize([](I_ForeignPlugin* dying) {
        auto* const data = static_cast<HostData*>(dying->get_Xtra());
        data->wasClearedFirst = data->pointer == nullptr;
        throw std::runtime_error("dropped");
    });

    // The finalizer's exception must not get out of this call, or the check below would not be
    // reached.
    object.reset();
    EXPECT_TRUE(host.wasClearedFirst);
}

TEST(InterfaceTable, AnswersListedIdentifiersAndTheFirstRowForUnknown) {
    char object[32] = {};
    // Each row pairs an identifier with an offset into the object, and a row of zeros ends the
    // table. The unknown interface is not listed and gets the first row's offset, 8. Asking for
    // identifier 0 must not match the final row.
    INTERFACE_ITEM const table[] = {{kIID_Value, 8}, {kIID_Serializable, 16}, {0, 0}};
    EXPECT_EQ(InterfaceTableQueryInterface(object, table, kIID_Unknown), object + 8);
    EXPECT_EQ(InterfaceTableQueryInterface(object, table, kIID_Serializable), object + 16);
    EXPECT_EQ(InterfaceTableQueryInterface(object, table, kIID_Set), nullptr);
    EXPECT_EQ(InterfaceTableQueryInterface(object, table, 0), nullptr);
}

TEST(AspectHost, RefusesSlotsThatAreMissingOrOccupied) {
    // Two slots, numbered 0 and 1, so 2 is the first that is missing. Adding to it or reading it
    // throws, while removing from it is ignored.
    Host host(2);
    auto const aspect = make_smart<Aspect>(1, nullptr);
    EXPECT_EQ(host.AddAspect(aspect), 1);

    EXPECT_THAT([&] { host.AddAspect(make_smart<Aspect>(1, nullptr)); }, ThrowsCode<xAspectError>(0x98502));
    EXPECT_THAT([&] { host.AddAspect(make_smart<Aspect>(2, nullptr)); }, ThrowsCode<xAspectError>(0x98501));
    EXPECT_THAT([&] { host.get_Aspect(2); }, ThrowsCode<xAspectError>(0x98501));
    host.RemoveAspect(2);
    EXPECT_EQ(host.get_Aspect(1), aspect);
    // An empty slot is no error, unlike a missing one.
    EXPECT_FALSE(host.get_Aspect(0));
}

TEST(AspectHost, SendsInSlotOrderToAspectsThatMayRemoveThemselves) {
    Host host(3);
    std::vector<int> received;
    host.AddAspect(make_smart<Aspect>(2, [&](int message) { received.push_back(message + 2); }));
    host.AddAspect(make_smart<Aspect>(0, [&](int message) {
        // Removing itself drops the host's reference while the handler is still running. The next
        // line uses the handler's captures, so the aspect must stay alive until the call returns.
        host.RemoveAspect(0);
        received.push_back(message);
    }));

    // The result matches the three slots, not the two aspects. Slot 0 records 10 and leaves, then
    // slot 2 records 12, although it was added first. The second message reaches only slot 2,
    // which records 22.
    EXPECT_EQ(host.SendMessageToAll(10, nullptr), 3);
    host.SendMessageToAll(20, nullptr);
    EXPECT_THAT(received, ElementsAre(10, 12, 22));
}

}  // namespace
}  // namespace qmx::test
