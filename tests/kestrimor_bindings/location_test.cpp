#include "kestrimor_bindings/database/Location.h"

#include "tests/support/qmx/TempFolder.h"
#include "tests/support/script_database.h"

namespace quor::test {
namespace {

Any location(std::string const& path) { return call_kestrimor("Location", String(path.c_str())); }
std::string path_of(Any const& place) { return text_of(place.propertyValue("path")); }

TEST(Location, AFolderEndsInASlashAndIsTheParentOfItsChildren) {
    qmx::test::TempFolder const folder;
    Any const place = location(folder.path());
    EXPECT_EQ(path_of(place), folder / "");

    Any const child = call(place, "childLocation", "x"_string), parent = child.propertyValue("parentDirectory");
    EXPECT_EQ(path_of(child), folder / "x");
    EXPECT_EQ(path_of(parent), folder / "");
    EXPECT_EQ(path_of(location("/").propertyValue("parentDirectory")), "");

    // A parent stays a folder whatever path it is given; its clone does not.
    Any const clone = call(parent, "clone");
    parent.setPropertyValue("path", "/no/such");
    EXPECT_EQ(path_of(clone), folder / "");
    clone.setPropertyValue("path", "/no/such");
    EXPECT_EQ(path_of(parent), "/no/such/");
    EXPECT_EQ(path_of(clone), "/no/such");
}

TEST(Location, ConvertsToAndFromATextOnly) {
    Any const place = location("a/../b.kmb");
    EXPECT_EQ(shown(place), "<Location a/../b.kmb>");
    EXPECT_EQ(text_of(convert_to<String>(place)), "a/../b.kmb");
    EXPECT_EQ(path_of(call_kestrimor("Location", place)), "a/../b.kmb");
    EXPECT_EQ(path_of(convert_to<kestrimor::Location>("c.kmb"_string)), "c.kmb");

    EXPECT_TRUE(UnsupportedConversion::cast(call(place, "__tryConvertTo__", Integer::getClass())));
    EXPECT_TRUE(kestrimor::Location::tryFrom(String()));
    EXPECT_FALSE(kestrimor::Location::tryFrom(5));
}

TEST(Location, RefusesANulWhereTheSystemWouldEndThePath) {
    String const name = "a\0.kmb"_string;
    Any const place = location("b");
    for (Any const& answer : {call_kestrimor("Location", name), call(place, "childLocation", name),
                              Any(place.setPropertyValue("path", name))})
        EXPECT_EQ(error_of(answer), "A path cannot hold a NUL character.");
    EXPECT_EQ(path_of(place), "b");
}

TEST(Location, AnUndefinedOneHasTheEmptyPathAndNoChildren) {
    constexpr char const* kNoPath = nullptr;
    Any const place = kestrimor::Location(qmx::smart_ptr<qmx::I_Location>(qmx::CreateDiskLocation(kNoPath)));
    EXPECT_EQ(place.propertyValue("isUndefined").get(), Any(true).get());
    EXPECT_EQ(location("").propertyValue("isUndefined").get(), Any(false).get());
    EXPECT_EQ(path_of(place), "");
    EXPECT_EQ(path_of(place.propertyValue("parentDirectory")), "");
    EXPECT_EQ(error_of(call(place, "childLocation", "x"_string).propertyValue("path")), "Empty pointer.");
}

}  // namespace
}  // namespace quor::test
