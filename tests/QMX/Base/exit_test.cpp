// A host may exit while its threads still use the library, so what the library holds for all of them must live on.

#include <gmock/gmock.h>
#include <unistd.h>

#include <cstdlib>

#include "QMX/publ/Files/Locations/Location.h"
#include "QMX/publ/Files/Logs/LogFactories.h"
#include "QMX/publ/Threads/Notifications/NotificationQueue.h"
#include "qmx_engine_interfaces/ksql/hooks.h"

namespace qmx::test {
namespace {

constexpr int kSomethingWasDestroyed = 7;

/// An object that no exit may destroy.
template <class Base>
class Kept : public Base {
public:
    using Base::Base;
    ~Kept() override { ::_exit(kSomethingWasDestroyed); }
};

TEST(ExitDeathTest, DestroysNothingThatThreadsShare) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    std::pair<char const*, void (*)()> const holders[]{
        {"queue", [] { gNotificationQueuePtr = make_smart<Kept<NotificationQueue>>(0); }},
        {"application folder",
         [] { I_Disk_Location::SetAppLocation(make_smart<Kept<Location>>(static_cast<UChar const*>(nullptr))); }},
        {"log folder",
         [] { pgZMTLogsFolderLocation = make_smart<Kept<Location>>(static_cast<UChar const*>(nullptr)); }},
        {"SQLite", [] { ksql::SetSqliteExtension(make_smart<Kept<Implements<ksql::I_SqliteExtension>>>()); }},
        {"DuckDB", [] { ksql::SetDuckDBExtension(make_smart<Kept<Implements<ksql::I_DuckDBExtension>>>()); }},
    };
    for (auto const& [name, fill] : holders) {
        EXPECT_EXIT((fill(), std::exit(0)), testing::ExitedWithCode(0), "") << name;
    }
}

}  // namespace
}  // namespace qmx::test
