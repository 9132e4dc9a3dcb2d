#include "QMX/publ/Files/File_Mac_Posix.h"

#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <functional>

#include "QMX/publ/Files/Disk/Descriptor.h"
#include "QMX/publ/Files/Locations/Location.h"
#include "tests/support/qmx/ChildProcess.h"
#include "tests/support/qmx/TempFolder.h"
#include "tests/support/qmx/Unprivileged.h"
#include "tests/support/qmx/expectations.h"

namespace qmx::test {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

/// A file with the given locking policy, whatever file system the tests run on.
class TestFile : public File_Mac_Posix {
public:
    explicit TestFile(std::string const& path, ELockingPolicy policy = kLockDescriptor) : mPolicy(policy) {
        put_Location(CreateDiskLocation(path.c_str()));
    }
    ~TestFile() override { Close(); }

    /// Called each time between opening the file and taking its lock.
    std::function<void()> beforeLocking = [] {};

private:
    ELockingPolicy LockingPolicyFor(uint32_t) const override {
        beforeLocking();
        return mPolicy;
    }

    ELockingPolicy mPolicy;
};

class Listener : public Implements<I_Aspect> {
public:
    explicit Listener(std::function<void(int)> handler) : mHandler(std::move(handler)) {}
    unsigned short get_AspectID() const override { return 2; }
    void DispatchMessage(int message, void*) override { mHandler(message); }

private:
    std::function<void(int)> mHandler;
};

auto ThrowsFileError(unsigned code, auto const&... message) { return ThrowsCode<xOSFileError>(code, message...); }

class DiskFile : public testing::Test {
protected:
    TempFolder const folder;
    std::string const path = folder.Write("base.kmb", "content");
};

TEST_F(DiskFile, IsReadOnlyWhileAnotherProcessHoldsItAndFreeOnceThatIsKilled) {
    ChildProcess holder(Python(R"(
import fcntl, signal, sys
file = open(sys.argv[1], 'r+')
fcntl.flock(file, fcntl.LOCK_EX)
print('locked')
signal.pause())",
                               {path}));
    ASSERT_EQ(holder.ReadLine(), "locked");

    TestFile reader(path);
    EXPECT_TRUE(reader.get_IsOpenExternally());
    EXPECT_THAT([&] { reader.ThrowOut(); }, ThrowsFileError(kErrFileLocked, path));
    EXPECT_FALSE(reader.get_IsReadOnly() || reader.get_IsOpen());
    reader.Open();
    EXPECT_THAT([&] { reader.Write("x", 0, 1); }, ThrowsFileError(kErrFileReadOnly, path));
    reader.Close();
    EXPECT_TRUE(reader.get_IsReadOnly());
    EXPECT_THAT([&] { reader.Create(); }, ThrowsFileError(kErrFileLocked, path));

    holder.Kill();
    TestFile writer(path);
    writer.Open();
    writer.Write("C", 0, 1);
    EXPECT_EQ(folder.Read("base.kmb"), "Content");
}

TEST_F(DiskFile, KeepsOtherProcessesOutUntilItIsClosed) {
    auto const isFree = [&] { return ChildProcess({"flock", "-n", path, "true"}).Wait() == 0; };
    TestFile file(path);
    file.Open();
    EXPECT_TRUE(TestFile(path).get_IsLocked());
    EXPECT_FALSE(isFree()) << "probing from the same process must not end the lock";
    EXPECT_THAT(OutputOf({"ls", "-l", "/proc/self/fd"}), testing::Not(testing::HasSubstr(path)));
    file.Close();
    EXPECT_TRUE(isFree());
}

TEST_F(DiskFile, ReplacedBetweenOpeningAndLockingItBelongsToTheOther) {
    for (ELockingPolicy const policy : {kLockDescriptor, kLockFile}) {
        SCOPED_TRACE(policy);
        TestFile other(path, policy);
        TestFile late(path, policy);
        late.beforeLocking = [&] {
            if (!other.get_IsOpen()) other.Create();
        };
        late.Open();
        EXPECT_TRUE(late.get_IsReadOnly());
        late.Close();
        late.put_IsReadOnly(false);

        other.Close();
        EXPECT_THAT([&] { late.ThrowOut(); }, ThrowsFileError(kErrFileLocked));
        EXPECT_TRUE(other.get_Exists());

        other.Close();
        other.ThrowOut();
        EXPECT_THROW(late.Create(), xOSFileError);
        other.Write("other's", 0, 7);
        EXPECT_EQ(folder.Read("base.kmb"), "other's");
    }
}

TEST_F(DiskFile, ThatIsReplacedEachTimeItIsOpenedGivesAnError) {
    TestFile file(path);
    file.beforeLocking = [&] {
        ::unlink(path.c_str());
        folder.Write("base.kmb", "another");
    };
    EXPECT_THAT([&] { file.Open(); }, ThrowsFileError(ESTALE));
    EXPECT_FALSE(file.get_IsOpen());
}

TEST_F(DiskFile, OpensForWritingAmongThoseWhoOnlyAsk) {
    ChildProcess asking({"flock", "-s", path, "sh", "-c", "echo asking; sleep 0.05"});
    ASSERT_EQ(asking.ReadLine(), "asking");
    TestFile file(path);
    EXPECT_FALSE(file.get_IsOpenExternally());
    file.Open();
    EXPECT_FALSE(file.get_IsReadOnly());
}

TEST_F(DiskFile, IsLockedThroughADescriptorOfTheCallerToo) {
    TestFile const file(path), other(path);
    auto const mine = posix::Descriptor::Open(path, O_RDWR), theirs = posix::Descriptor::Open(path, O_RDWR);
    EXPECT_TRUE(file.LockFile_(mine.get()));
    EXPECT_FALSE(other.LockFile_(theirs.get()));
    EXPECT_TRUE(file.UnLockFile_(mine.get()));
    EXPECT_TRUE(other.LockFile_(theirs.get()));
}

TEST_F(DiskFile, LockFileIsRemovedOnlyByItsCreator) {
    TestFile first(path, kLockFile);
    first.Open();
    {
        TestFile second(path, kLockFile);
        EXPECT_TRUE(second.get_IsOpenExternally());
        EXPECT_THAT([&] { second.ThrowOut(); }, ThrowsFileError(kErrFileLocked));
        second.Open();
        EXPECT_TRUE(second.get_IsReadOnly());
    }
    EXPECT_TRUE(first.get_IsLocked());
    EXPECT_FALSE(first.get_IsReadOnly());
    EXPECT_THAT(folder.List(), ElementsAre(".lbase.kmb", "base.kmb"));

    first.Close();
    EXPECT_FALSE(first.get_IsLocked());
    EXPECT_THAT(folder.List(), ElementsAre("base.kmb"));
}

TEST_F(DiskFile, NewFileStaysClosedWhenItsLockFileIsThere) {
    folder.Write(".lnew", "");
    TestFile file(folder / "new", kLockFile);
    EXPECT_THAT([&] { file.Create(); }, ThrowsFileError(kErrFileLocked));
    EXPECT_TRUE(file.get_Exists());
    EXPECT_FALSE(file.get_IsOpen());
}

TEST_F(DiskFile, IsWritableWithoutALockFileWhoseNameWouldBeTooLong) {
    TestFile file(folder.Write(std::string(255, 'n'), ""), kLockFile);
    file.Open();
    file.Write("x", 0, 1);
    EXPECT_FALSE(file.get_IsLocked());
    auto const mine = posix::Descriptor::Open(file.get_Path().getBufferA(), O_RDWR);
    EXPECT_TRUE(file.LockFile_(mine.get()) && file.UnLockFile_(mine.get()));
}

TEST_F(DiskFile, OpensReadOnlyForOneWhoMayNotWriteItAndWithoutALockWhereNoneCanBeMade) {
    std::string const writable = folder.Write("writable", "");
    ::chmod(path.c_str(), 0444);
    ::chmod(writable.c_str(), 0666);
    ::chmod(folder.path().c_str(), 0555);
    {
        Unprivileged const unprivileged;
        TestFile refused(path);
        refused.Open();
        refused.put_IsReadOnly(false);
        EXPECT_TRUE(refused.get_IsReadOnly());

        TestFile unlocked(writable, kLockFile);
        unlocked.Open();
        unlocked.Write("x", 0, 1);
        EXPECT_FALSE(unlocked.get_IsLocked());
        EXPECT_THAT(folder.List(), ElementsAre("base.kmb", "writable"));
    }
    ::chmod(folder.path().c_str(), 0700);
}

TEST_F(DiskFile, IsNotRemovedUnderItsHolderByOneWhoMayNotWriteIt) {
    ::chmod(folder.path().c_str(), 0777);
    for (ELockingPolicy const policy : {kLockDescriptor, kLockFile}) {
        SCOPED_TRACE(policy);
        TestFile holder(path, policy);
        holder.Create();
        ::chmod(path.c_str(), 0444);

        Unprivileged const unprivileged;
        TestFile other(path, policy);
        EXPECT_THAT([&] { other.ThrowOut(); }, ThrowsFileError(kErrFileLocked, path));
        EXPECT_THAT([&] { other.Create(); }, ThrowsFileError(kErrFileLocked, path));
        holder.Close();
        other.ThrowOut();
        EXPECT_THAT(folder.List(), testing::IsEmpty());
    }
}

TEST_F(DiskFile, SwitchedToReadOnlyItKeepsItsLength) {
    TestFile file(path);
    file.Open();
    file.put_IsReadOnly(true);
    EXPECT_THAT([&] { file.Write("x", 100, 1); }, ThrowsFileError(kErrFileReadOnly));
    EXPECT_THAT([&] { file.put_Length(2); }, ThrowsFileError(kErrFileReadOnly));
    EXPECT_THAT([&] { file.EnsureLength(100); }, ThrowsFileError(kErrFileReadOnly));
    file.Close();
    EXPECT_THAT([&] { file.ThrowOut(); }, ThrowsFileError(kErrFileReadOnly));
    EXPECT_EQ(folder.Read("base.kmb"), "content");
}

TEST_F(DiskFile, CreateReplacesAndThrowOutRemoves) {
    TestFile file(path);
    EXPECT_EQ(file.get_Name(), "base.kmb");
    EXPECT_EQ(file.get_Length(), 7U);
    EXPECT_EQ(file.get_Size(), 0U);
    file.Create();
    file.Write("z", 2, 1);
    file.Flush();
    EXPECT_EQ(file.Seek(0, SEEK_END), 3U);
    EXPECT_EQ(folder.Read("base.kmb"), std::string("\0\0z", 3));
    file.Close();
    file.ThrowOut();

    ::mkdir((folder / "empty").c_str(), 0700);
    TestFile(folder / "empty").ThrowOut();
    EXPECT_THAT(folder.List(), IsEmpty());
}

TEST_F(DiskFile, ThatReplacesAnotherHasItsRights) {
    struct stat status{};
    for (auto const& [before, after] : {std::pair{0600, 0600}, {0660, 0660}, {0444, 0644}}) {
        ::chmod(path.c_str(), before);
        TestFile file(path);
        file.Create();
        ASSERT_EQ(::stat(path.c_str(), &status), 0);
        EXPECT_EQ(status.st_mode & ALLPERMS, after);
    }
    if (::geteuid() != 0) return;

    constexpr uid_t kUser = 4711;
    constexpr gid_t kGroup = 4712;
    ASSERT_EQ(::chown(path.c_str(), kUser, kGroup), 0);
    TestFile(path).Create();
    ASSERT_EQ(::stat(path.c_str(), &status), 0);
    EXPECT_EQ(status.st_uid, kUser);
    EXPECT_EQ(status.st_gid, kGroup);

    // Who may not give the group away gives its own no more than everybody.
    ::chmod(folder.path().c_str(), 0777);
    ::chmod(path.c_str(), 0664);
    Unprivileged const unprivileged;
    TestFile(path).Create();
    ASSERT_EQ(::stat(path.c_str(), &status), 0);
    EXPECT_EQ(status.st_mode & ALLPERMS, 0644U);
    EXPECT_NE(status.st_gid, kGroup);
}

TEST_F(DiskFile, IsEmptiedWhereItCannotBeRemoved) {
    ASSERT_EQ(::symlink(path.c_str(), (folder / "link").c_str()), 0);
    ::chmod(path.c_str(), 0666);
    ::chmod(folder.path().c_str(), 0555);
    {
        Unprivileged const unprivileged;
        EXPECT_THAT([&] { TestFile(folder / "link").Create(); }, ThrowsFileError(EACCES));
        EXPECT_EQ(folder.Read("base.kmb"), "content");

        TestFile file(path);
        file.Create();
        EXPECT_TRUE(file.get_IsEmpty() && TestFile(path).get_IsLocked());
        file.Write("z", 0, 1);
        EXPECT_EQ(folder.Read("base.kmb"), "z");
    }
    ::chmod(folder.path().c_str(), 01777);
    Unprivileged const unprivileged;
    EXPECT_THAT([&] { TestFile(path, kLockFile).Create(); }, ThrowsFileError(EPERM));
    EXPECT_EQ(folder.Read("base.kmb"), "z");
    TestFile(path).Create();
    EXPECT_EQ(folder.Read("base.kmb"), "");
}

TEST_F(DiskFile, TakesThePlaceOfNothingButAFile) {
    ::mkdir((folder / "empty").c_str(), 0700);
    ASSERT_EQ(::mkfifo((folder / "pipe").c_str(), 0600), 0);
    auto const output = posix::Descriptor::Open(path, O_RDWR);
    std::string const link = "/dev/fd/" + std::to_string(output.get());
    ASSERT_EQ(::symlink(link.c_str(), (folder / "stdout").c_str()), 0);
    ASSERT_EQ(::symlink("stdout", (folder / "log").c_str()), 0);
    for (char const* const name : {"empty", "log", "pipe", "stdout"})
        EXPECT_THAT([&] { TestFile(folder / name).Create(); }, ThrowsFileError(EEXIST)) << name;
    EXPECT_THAT(folder.List(), ElementsAre("base.kmb", "empty", "log", "pipe", "stdout"));
    EXPECT_TRUE(std::filesystem::is_symlink(folder / "log"));
}

TEST_F(DiskFile, OpensAPipeThatItMayOnlyRead) {
    ASSERT_EQ(::mkfifo((folder / "pipe").c_str(), 0444), 0);
    ::chmod(folder.path().c_str(), 0755);
    Unprivileged const unprivileged;
    TestFile pipe(folder / "pipe");
    pipe.Open();
    EXPECT_TRUE(pipe.get_IsReadOnly());
}

TEST_F(DiskFile, FailuresNameTheOperationAndTheFile) {
    std::string const missing = folder / "no/file";
    EXPECT_THAT([&] { TestFile(missing).Open(); }, ThrowsFileError(kErrFileNotFound, missing));
    EXPECT_THAT([&] { TestFile(missing).Create(); },
                ThrowsFileError(
                    ENOENT, "Posix error: Source: 'DoCreate' File: '" + missing + "' - No such file or directory. "));
    EXPECT_THAT([&] { TestFile(folder.path()).ThrowOut(); }, ThrowsFileError(ENOTEMPTY));

    TestFile file(path);
    char bytes[8];
    EXPECT_THAT([&] { file.Read(bytes, 0, 1); }, ThrowsFileError(EBADF));
    file.Open();
    EXPECT_THAT([&] { file.Read(bytes, 0, 8); },
                ThrowsFileError(kErrEndOfFile, "Error: Source: 'DoRead' File: '" + path));
}

TEST_F(DiskFile, TellsItsAspectsBeforeItClosesAndClosesEvenIfTheyThrow) {
    TestFile file(path);
    query<I_AspectHost>(&file)->AddAspect(make_smart<Listener>([&](int message) {
        EXPECT_EQ(message, 1);
        EXPECT_TRUE(file.get_IsOpen() && TestFile(path).get_IsLocked());
        throw xAspectError(1);
    }));
    file.Open();
    EXPECT_THROW(file.Close(), xAspectError);
    EXPECT_FALSE(file.get_IsOpen() || file.get_IsLocked());
}

TEST(LockingPolicy, OnlyLocalFileSystemsLockTheDescriptor) {
    constexpr uint32_t kExt4 = 0xEF53, kBtrfs = 0x9123683E, kNfs = 0x6969, kSmb = 0xFE534D42;
    for (uint32_t const type : {kExt4, kBtrfs}) EXPECT_EQ(LockingPolicyOfFileSystem(type), kLockDescriptor) << type;
    for (uint32_t const type : {kNfs, kSmb, 0U}) EXPECT_EQ(LockingPolicyOfFileSystem(type), kLockFile) << type;
}

}  // namespace
}  // namespace qmx::test
