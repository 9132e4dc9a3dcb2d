#include <array>

#include "QMX/publ/Files/Names/DbFileNames.h"
#include "QMX/publ/Files/Names/PathNames.h"
#include "QMX/publ/Files/Names/ResourceManager.h"
#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

class DbFileNames : public testing::Test {
protected:
    ~DbFileNames() override { resources.put_Extensions({}); }

    static std::string Of(char const* name) {
        std::array<String, 5> names;
        MakeDbFileNames(name, &names[0], &names[1], &names[2], &names[3], &names[4]);
        std::string all;
        for (String const& each : names) all += (all.empty() ? "" : " ") + Utf8(each);
        return all;
    }

    ResourceManager& resources = *ResourceManager::get_ResourceManager();
};

TEST_F(DbFileNames, ReplaceOnlyTheDescriptionsOwnExtension) {
    EXPECT_EQ(Of("a.x"), "a.x a.x a.x a.x a.x");
    SetDefaultExtensions();
    EXPECT_EQ(Of("DB.KMB"), "DB.kmb DB.dat DB.blb DB.ind DB.tmp");
    EXPECT_EQ(Of("db"), "db db.dat db.blb db.ind db.tmp");
    EXPECT_EQ(Of("db.bak"), "db.bak db.bak.dat db.bak.blb db.bak.ind db.bak.tmp");
    EXPECT_EQ(Of("d.d/f"), "d.d/f d.d/f.dat d.d/f.blb d.d/f.ind d.d/f.tmp");

    String name = "db.kmb";
    String index;
    MakeDbFileNames(name, nullptr, &name, nullptr, &index, nullptr);
    EXPECT_EQ(name, "db.dat");
    EXPECT_EQ(index, "db.ind");
}

TEST_F(DbFileNames, OfAProjectLeaveCustomExtensionsInPlace) {
    SetExtensions("one", ".two", "three", "four");
    resources.put_TmpDataFileExt("five"_u);
    EXPECT_EQ(Of("p.KPF"), "p.kpf p.dat p.blb p.ind p.five");
    EXPECT_EQ(Of("db.one"), "db.one db.two db.three db.four db.five");
}

TEST_F(DbFileNames, ExtensionsAreCutToFitAndDefaultWhenEmpty) {
    SetExtensions(UString(40, 'x').c_str(), nullptr, ""_u, "i"_u);
    EXPECT_EQ(Utf8(resources.get_DescriptionExt()), '.' + std::string(30, 'x'));
    EXPECT_EQ(Utf8(resources.get_MainDataFileExt()), ".dat");
    EXPECT_EQ(Utf8(resources.get_BlobsDataFileExt()), ".blb");
    EXPECT_EQ(Utf8(resources.get_IndexDataFileExt()), ".i");
}

TEST_F(DbFileNames, CreatorIsFourCharactersWithTheFirstMostSignificant) {
    char creator[] = "?????";
    char* out = creator;
    GetCreator(out);
    EXPECT_STREQ(creator, "KEST?");
    SetCreator("AB");
    EXPECT_EQ(resources.get_Signature(), 0x41422020U);
    SetCreator("KEST");
}

TEST(PathNames, StringsSplitAtADotThatIsNotTheFirstCharacter) {
    struct Row {
        char const *name, *base, *afterFirst, *afterLast;
    };
    for (auto [name, base, afterFirst, afterLast] : {Row{"a.b.c", "a", "b.c", "c"}, Row{"abc", "abc", "", ""},
                                                     Row{".rc", ".rc", "", ""}, Row{".a.b", ".a.b", "", "b"}}) {
        SCOPED_TRACE(name);
        EXPECT_EQ(ExtractFileName(name), base);
        EXPECT_EQ(ExtractExtFromFileName(String(name)), afterFirst);
        EXPECT_EQ(ExtractFileExt(name), afterLast);
        EXPECT_EQ(HasExtension(name), *afterLast != 0);
    }
}

TEST(PathNames, RawTextsSplitAtDelimitersAndDots) {
    EXPECT_STREQ(ExtractNameFromFullPath("/a/b:c"), "b:c");
    EXPECT_EQ(Utf8(ExtractNameFromFullPath("/a/b:c"_u, ':')), "c");
    EXPECT_STREQ(ExtractExtFromFileName("a.b.c"), "b.c");
    EXPECT_STREQ(ExtractExtFromFileName("abc"), "abc");

    char out[16] = "untouched";
    EXPECT_EQ(ExtractBaseFromFileName("abc", out), nullptr);
    EXPECT_STREQ(out, "untouched");
    EXPECT_STREQ(ExtractBaseFromFileName("a.b.c", out), "a");
    ExtractBaseNameFromFullPath("/x.y/db.tar.gz", out);
    EXPECT_STREQ(out, "db");
    ExtractDirectoryFromPath("/x/y/db", out);
    EXPECT_STREQ(out, "/x/y/");
    ExtractDirectoryFromPath(nullptr, out);
    EXPECT_STREQ(out, "");
}

TEST(PathNames, AddressSplitsAtItsLastColon) {
    struct Row {
        char const *address, *host;
        int port;
    };
    MemPtr<char> buffer(8);
    for (auto [address, host, port] :
         {Row{"long.host.name:1", "long.ho", 1}, Row{"[::1]:25", "[::1]", 25}, Row{"host", "host", -1}}) {
        int found = -1;
        SplitHostPort(address, &buffer, found);
        EXPECT_STREQ(buffer.get(), host);
        EXPECT_EQ(found, port) << address;
    }
}

}  // namespace
}  // namespace qmx::test
