#include <gtest/gtest.h>

#include <string_view>

#include "hosts/engine/kestrimor_engine.h"

/// That of a program which has SQLite compiled in, as it comes.
extern "C" int sqlite3_compileoption_used(char const* option) {
    return std::string_view(option) != "ENABLE_COLUMN_METADATA";
}

TEST(ForeignSqlite, IsRefusedWithoutColumnMetadata) {
    testing::internal::CaptureStderr();
    EXPECT_FALSE(kestrimor_engine_install());
    EXPECT_NE(testing::internal::GetCapturedStderr().find("SQLITE_ENABLE_COLUMN_METADATA"), std::string::npos);
}
