#include "QMX/publ/Files/Locations/Location.h"

#include <filesystem>

#include "QMX/publ/Files/Locations/Directory.h"
#include "QMX/publ/Files/Locations/Folders.h"
#include "QMX/publ/Files/Locations/SystemFolders.h"
#include "tests/support/qmx/ScopedEnvironment.h"
#include "tests/support/qmx/TempFolder.h"
#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

namespace fs = std::filesystem;

smart_ptr<I_Disk_Location> At(std::string const& path) { return CreateDiskLocation(path.c_str()); }

std::string PathOf(smart_ptr<I_Location> const& location) { return Utf8(location->get_Path()); }

TEST(Location, FindsItsNameChildAndParent) {
    struct Row {
        char const *path, *name, *child, *parent;
    };
    for (auto [path, name, child, parent] : {
             Row{"/nowhere/a/b", "b", "/nowhere/a/b/c", "/nowhere/a/"},
             Row{"/nowhere/a/b/", "", "/nowhere/a/b/c", "/nowhere/a/"},
             Row{"/nowhere", "nowhere", "/nowhere/c", "/"},
             Row{"größe", "größe", "größe/c", ""},
             Row{"a\\", "a\\", "a\\c", ""},
             Row{"", "", "c", ""},
         }) {
        SCOPED_TRACE(path);
        EXPECT_EQ(At(path)->get_FileName(), name);
        EXPECT_EQ(PathOf(At(path)->get_ChildLocation("c")), child);
        EXPECT_EQ(PathOf(At(path)->get_ParentDirectory()), parent);
        EXPECT_TRUE(query<I_Disk_Location>(At(path)->get_ParentDirectory())->get_IsDirectory());
    }
}

TEST(Location, WithoutAPathItIsUndefined) {
    Location location(static_cast<UChar const*>(nullptr));
    EXPECT_TRUE(location.Clone()->get_IsUndefined());
    EXPECT_EQ(location.get_Path(), "");
    EXPECT_FALSE(location.get_ChildLocation("a") || PrepareFolder(location.Clone(), "a") || location.get_Exists());
    EXPECT_EQ(query<I_Location>(&location), &location);
}

TEST(Location, AsksTheFileSystemUntilItIsToldWhatItIs) {
    TempFolder const folder;
    smart_ptr<I_Disk_Location> const location = At(folder.path());
    EXPECT_EQ(PathOf(location), folder / "");
    EXPECT_TRUE(CheckLocationExists(location));

    location->put_IsDirectory(false);
    EXPECT_EQ(PathOf(location), folder.path());
    EXPECT_FALSE(location->get_IsDirectory() || location->get_FileName().isEmpty());
    EXPECT_TRUE(query<I_Disk_Location>(location->Clone())->get_IsDirectory());

    location->put_IsDirectory(true);
    location->put_Path("/nowhere"_u);
    EXPECT_EQ(PathOf(location), "/nowhere/");
    EXPECT_THAT([&] { CheckLocationExists(location); }, ThrowsCode<xOSFileError>(kErrFileNotFound));
}

TEST(Folders, AreMadeOnceAndFailSilently) {
    TempFolder const folder;
    for (int attempt = 0; attempt < 2; ++attempt) {
        EXPECT_EQ(PathOf(CreateFolder(At(folder.path()), "a")), folder / "a/");
        EXPECT_EQ(PathOf(PrepareFolder(At(folder.path()), "b")), folder / "b/");
    }
    EXPECT_FALSE(query<I_Disk_Location>(CreateFolder(At(folder / "missing"), "c"))->get_Exists());
    EXPECT_THAT(folder.List(), testing::ElementsAre("a", "b"));
}

TEST(Directory, ReportsEveryEntryAndMarksTheFolders) {
    TempFolder const folder;
    folder.Write("größe", "");
    fs::create_directory(folder / "inner");
    fs::create_directory_symlink(folder / "inner", folder / "link");

    Directory directory(At(folder.path()));
    EXPECT_FALSE(directory.NextItem());
    ASSERT_TRUE(directory.StartIteration());
    std::vector<std::string> names;
    while (auto const item = directory.NextItem()) names.push_back(PathOf(item).substr(folder.path().size()));
    EXPECT_THAT(names, testing::UnorderedElementsAre("/./", "/../", "/größe", "/inner/", "/link"));
    EXPECT_FALSE(Directory(At(folder / "missing")).StartIteration());
}

TEST(Directory, AsksTheFileSystemAboutAnEntryOfUnknownType) {
    TempFolder const folder;
    folder.Write("file", "");
    fs::create_directory(folder / "inner");
    fs::create_directory_symlink(folder / "inner", folder / "link");

    DIR* const stream = ::opendir(folder.path().c_str());
    ASSERT_TRUE(stream);
    for (std::string_view const name : {"file", "inner", "link", "gone"}) {
        dirent entry{};
        entry.d_type = DT_UNKNOWN;
        name.copy(entry.d_name, name.size());
        EXPECT_EQ(Directory::IsFolder(stream, entry), name == "inner") << name;
    }
    ::closedir(stream);
}

TEST(SystemFolders, PathsResolveEvenWithoutTheirLastComponent) {
    TempFolder const folder;
    fs::create_directory_symlink(folder.path(), folder / "link");
    EXPECT_EQ(Utf8(GetPath(folder / "link")), folder.path());
    EXPECT_EQ(Utf8(GetPath(folder / "link/" + std::string(255, 'n'))), folder / std::string(255, 'n'));
    EXPECT_THAT([&] { GetPath(folder / std::string(256, 'n')); }, ThrowsCode<xOSFileError>(kErrFileNameTooLong));
}

TEST(SystemFolders, ApplicationFolderIsTheExecutablesUntilItIsSet) {
    EXPECT_EQ(PathOf(I_Disk_Location::GetAppLocation()), fs::canonical("/proc/self/exe").remove_filename());

    TempFolder const folder;
    I_Disk_Location::SetAppLocation(At(folder.path()));
    EXPECT_EQ(PathOf(PrepareAppRelativeFolderLocation(At("/nowhere/cache"))), folder / "cache/");
    EXPECT_EQ(PathOf(PrepareAppRelativeFolderLocation(At("/"))), "/");
    I_Disk_Location::SetAppLocation(nullptr);
}

TEST(SystemFolders, TemporaryFilesLieInAFolderClosedToOthers) {
    TempFolder const shared;
    ScopedEnvironment const variable("TMPDIR", shared.path());
    std::string const own = PathOf(I_Disk_Location::GetTempDir());
    EXPECT_THAT(own, testing::StartsWith(shared / "kestrimor-"));
    EXPECT_EQ(fs::status(own).permissions(), fs::perms::owner_all);

    smart_ptr<I_Disk_Location> const file = I_Disk_Location::GetTempFile("ignored");
    EXPECT_EQ(PathOf(file->get_ParentDirectory()), own);
    EXPECT_THAT(Utf8(file->get_FileName()), testing::MatchesRegex("[0-9]{24,40}"));
    EXPECT_NE(PathOf(file), PathOf(I_Disk_Location::GetTempFile()));
    EXPECT_FALSE(file->get_Exists());

    fs::permissions(own, fs::perms::all);
    EXPECT_TRUE(I_Disk_Location::GetTempDir()->get_IsUndefined());
    fs::remove(own);
    fs::create_directory_symlink(shared.path(), fs::path(own).parent_path());
    EXPECT_FALSE(I_Disk_Location::GetTempFile());
}

}  // namespace
}  // namespace qmx::test
