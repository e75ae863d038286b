/*
 * Tests saving, loading, listing and deleting games on a real folder, above all that a save which
 * goes wrong leaves one whole game in the slot. The fixture writes a thumbnail into the working
 * folder and prepares the device. To break a save, SaveHindered forks, applies a hindrance in the
 * child and reports how the child ended; the parent then loads the slot to see which game is
 * there. Waylay is one such hindrance and makes a chosen system call fail or kill the process; a
 * limit on the file size is the other.
 */
#include "LIBPC_Common/SaveGamePc_K.h"

#include "Kernel/Globals_K.h"
#include "platform/Paths.h"

#include <gtest/gtest.h>

#include <linux/filter.h>
#include <linux/seccomp.h>
#include <sys/ioctl.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/wait.h>

#include <csignal>
#include <filesystem>
#include <fstream>
#include <future>
#include <thread>

namespace fs = std::filesystem;

namespace {

using Bytes = std::vector<std::byte>;

// Equal in length but different in every byte, so the size cannot hide a mixture of the two.
const Bytes OldGame(5000, std::byte{ 1 }), NewGame(5000, std::byte{ 2 });

// The thumbnail is the 9 letters of "THUMBNAIL", so a file with a game of 5000 bytes is 8232 + 9 +
// 5000 = 13241 long.
constexpr size_t HeaderSize = 8232, ThumbnailSize = 9;

class SaveDevice : public testing::Test {
protected:
    SaveDevice()
    {
        fs::create_directories(platform::TempFolder() + "/game");
        fs::current_path(platform::TempFolder() + "/game");
        std::ofstream("thumb.png") << "THUMBNAIL";
        gData.UserApplPath = gData.SavegamePath = "C:\\USER\\Saves";
        Device.Init();
        Device.SetExtension("Test");
        Device.CreateFolder();
    }
    ~SaveDevice() override
    {
        fs::remove_all(GetFolder());
        fs::current_path("/");
    }

    static fs::path GetFolder() { return platform::RealPath(gData.SavegamePath); }

    // Any failure gives an empty image, which equals neither game.
    Bytes Load()
    {
        Bytes image(OldGame.size());
        return Device.Load("Game", image) == SaveResult::Done ? image : Bytes();
    }

    /// Saves the new game in a process of its own, which is hindered first. None when that process was killed.
    std::optional<SaveResult> SaveHindered(const std::function<void()>& hinder)
    {
        // Limits, filters and signal handlers set by the hindrance die with the child and leave
        // the test program as it was. The result travels as the exit status, which has room for
        // values from 0 to 255 only.
        if (fork() == 0) {
            // Some signals used here, such as SIGXFSZ, would otherwise leave a core file behind.
            const rlimit noCoreFile{};
            setrlimit(RLIMIT_CORE, &noCoreFile);
            hinder();
            // Leaves without running the destructors and exit handlers copied from the test
            // program.
            _exit(static_cast<int>(Device.Save("Game", NewGame)));
        }
        int status = 0;
        wait(&status);
        return WIFEXITED(status) ? std::optional(static_cast<SaveResult>(WEXITSTATUS(status))) : std::nullopt;
    }

    SaveGamePc_K Device;
};

#ifdef SYS_rename
constexpr uint32_t RenameCall = SYS_rename;
#else
constexpr uint32_t RenameCall = SYS_renameat;
#endif

constexpr int EndsTheProgram = 0;  ///< in the place of an error's number

/// The checked build probes memory through pipes of its own, whenever it likes.
bool IsAboutAPipe(const seccomp_notif& asked)
{
    // The guard is a thread of the same process, so the descriptor means the same file to it. If
    // fstat fails, the call counts as an ordinary one.
    struct stat file;
    return (asked.data.nr == SYS_write || asked.data.nr == SYS_close) && fstat(static_cast<int>(asked.data.args[0]), &file) == 0
        && S_ISFIFO(file.st_mode);
}

/// From now on this thread's calls of one kind pass a guard, who lets all through but that of one number, counted from 1.
void Waylay(uint32_t call, int number, int error)
{
    // The guard has to start before the filter is installed, as threads inherit the filters of
    // their creator and it would then wait for itself. It sleeps on the future until the
    // listener's descriptor arrives.
    std::promise<int> gate;
    std::thread([=, opened = gate.get_future()]() mutable {
        const int listener = opened.get();
        for (int seen = 0;;) {
            // Zeroed in each round, since the kernel refuses a request buffer with anything in it.
            seccomp_notif asked{};
            ioctl(listener, SECCOMP_IOCTL_NOTIF_RECV, &asked);
            // Calls about pipes are not counted, because ++seen is reached only for the others.
            const bool isStopped = !IsAboutAPipe(asked) && ++seen == number;
            // The caller is still held in its call, so the program dies before that call has done
            // anything.
            if (isStopped && error == EndsTheProgram)
                raise(SIGKILL);
            // A stopped call returns the error without being carried out; for the others the flag
            // lets the kernel go on, which requires value and error to be 0.
            seccomp_notif_resp answer{ asked.id, 0, isStopped ? -error : 0, isStopped ? 0u : uint32_t{ SECCOMP_USER_NOTIF_FLAG_CONTINUE } };
            ioctl(listener, SECCOMP_IOCTL_NOTIF_SEND, &answer);
        }
    }).detach();

    // Loads the number of the call; on a match the next rule asks the guard, otherwise that rule
    // is skipped and the call is allowed.
    sock_filter rules[] = {
        BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr)),
        BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, call, 0, 1),
        BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_USER_NOTIF),
        BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW),
    };
    const sock_fprog program{ std::size(rules), rules };
    // Without this, installing a filter takes special privileges.
    prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0);
    gate.set_value(static_cast<int>(syscall(SYS_seccomp, SECCOMP_SET_MODE_FILTER, SECCOMP_FILTER_FLAG_NEW_LISTENER, &program)));
}

}  // namespace

TEST_F(SaveDevice, WhicheverCallFailsOrEndsTheProgramOneWholeGameIsLeft)
{
    // What the slot holds after each call of a kind went wrong, in their order: the old game or the new one.
    // In small letters where the save can do without the call, and succeeds when that only fails.
    const std::pair<uint32_t, std::string> calls[] = {
        { SYS_openat, "OoON" },  // thumbnail, the folder's list, file, folder
        { SYS_write, "OOO" },    // header, thumbnail, image
        { SYS_fsync, "ON" },     // file, folder
        { SYS_close, "ooOn" },   // as they were opened
        { RenameCall, "O" },
    };
    for (const auto& [call, outcomes] : calls) {
        const auto save = [&, call = call](size_t index, int error) {
            EXPECT_EQ(Device.Save("Game", OldGame), SaveResult::Done);
            return SaveHindered([&] { Waylay(call, static_cast<int>(index) + 1, error); });
        };
        for (size_t index = 0; index < outcomes.size(); ++index) {
            SCOPED_TRACE(testing::Message() << "call " << call << ", number " << index + 1);
            // The fourth opening has an N: the new game is already in place, so it is found after
            // a kill and after an error, though the error is still reported as CannotWrite. The
            // second has a small o: a kill leaves the old game, but after an error the save goes
            // on and the new one is found.
            const Bytes& left       = std::toupper(outcomes[index]) == 'O' ? OldGame : NewGame;
            const bool   isHarmless = std::islower(outcomes[index]);

            EXPECT_EQ(save(index, EndsTheProgram), std::nullopt);
            EXPECT_TRUE(Load() == left);
            for (const int error : { ENOSPC, EACCES, EIO }) {
                EXPECT_EQ(save(index, error), isHarmless ? SaveResult::Done : SaveResult::CannotWrite);
                EXPECT_TRUE(Load() == (isHarmless ? NewGame : left));
            }
        }
        // Waits for a call beyond the end of the table. The save finishes only if that call does
        // not come, so a new call in the save makes this fail until the table is extended.
        EXPECT_EQ(save(outcomes.size(), EndsTheProgram), SaveResult::Done) << "there is one more call " << call;
    }
}

TEST_F(SaveDevice, ADiskThatFillsInAnyPartOfTheFileLeavesTheOldGame)
{
    ASSERT_EQ(Device.Save("Game", OldGame), SaveResult::Done);

    // The limits end the file inside the header, inside the thumbnail (byte 8236) and one byte
    // before its end (13240).
    for (const rlim_t room : { size_t{ 100 }, HeaderSize + 4, HeaderSize + ThumbnailSize + NewGame.size() - 1 }) {
        const auto fillDisk = [room](sighandler_t then) {
            const rlimit limit{ room, room };
            setrlimit(RLIMIT_FSIZE, &limit);
            // Writing past the limit raises SIGXFSZ: ignored, the write fails with an error; by
            // default, the process is killed.
            std::signal(SIGXFSZ, then);
        };
        EXPECT_EQ(SaveHindered([&] { fillDisk(SIG_IGN); }), SaveResult::CannotWrite);
        EXPECT_EQ(SaveHindered([&] { fillDisk(SIG_DFL); }), std::nullopt);
        EXPECT_EQ(Load(), OldGame);
    }

    SaveEntry entries[2];
    Device.ListSaves(entries);
    EXPECT_EQ(entries[0].Name, "Game");
    EXPECT_EQ(entries[1].Name, "") << "what a killed save leaves behind is no saved game";
}

TEST_F(SaveDevice, WithoutAThumbnailNothingIsSaved)
{
    Device.Save("Game", OldGame);
    fs::remove("thumb.png");

    EXPECT_EQ(Device.Save("Game", NewGame), SaveResult::CannotWrite);
    EXPECT_EQ(Load(), OldGame);
}

TEST_F(SaveDevice, KnowsWhetherItHasAFolder)
{
    EXPECT_EQ(Device.CheckFolder(), SaveResult::Done);
    fs::remove_all(GetFolder());
    EXPECT_EQ(Device.CheckFolder(), SaveResult::NoFolder);
    EXPECT_EQ(Device.CreateFolder(), SaveResult::Done);
    EXPECT_EQ(Device.CheckFolder(), SaveResult::Done);
}

TEST_F(SaveDevice, AFileOfAnotherLengthIsDamaged)
{
    const size_t whole = HeaderSize + ThumbnailSize + OldGame.size();
    Bytes        image(OldGame.size());

    // Even one byte too few or too many is refused, 13240 or 13242 instead of 13241. The game is
    // saved anew in each round, because the last one cut or stretched the file.
    for (const size_t length : { size_t{ 0 }, size_t{ 22 }, HeaderSize, whole - 1, whole + 1 }) {
        Device.Save("Game", OldGame);
        fs::resize_file(GetFolder() / "Game.TestSavedGame", length);
        EXPECT_EQ(Device.Load("Game", image), SaveResult::WrongSize) << length;
    }
    EXPECT_EQ(Device.Load("Other", image), SaveResult::CannotOpen);
    EXPECT_EQ(Device.Load("", image), SaveResult::NoName);
    EXPECT_EQ(Device.GetLastResult(), SaveResult::NoName);
}

TEST_F(SaveDevice, ListsDatesAndDeletesOnlyItsOwnFiles)
{
    for (const std::string& name : { std::string("A"), std::string("B.TestSavedGame"), std::string(40, 'C') })
        Device.Save(name, OldGame);
    std::ofstream(GetFolder() / "Letter.txt");

    // The third entry is filled beforehand to show that ListSaves clears the places it does not
    // need. The name of 40 letters does not appear in the list.
    SaveEntry entries[3] = { {}, {}, { "left over", 0 } };
    Device.ListSaves(entries);
    EXPECT_EQ(entries[0].Name, "A");
    EXPECT_EQ(entries[0].Size, Device.GetFileSize(5000));
    EXPECT_EQ(entries[1].Name, "B.TestSavedGame");
    EXPECT_EQ(entries[2].Name, "");

    platform::Date date{};
    EXPECT_EQ(Device.GetSaveDate("A", date), SaveResult::Done);
    EXPECT_GT(date.Year, 2000);
    EXPECT_EQ(Device.Delete("A"), SaveResult::Done);
    EXPECT_EQ(Device.Delete("A"), SaveResult::CannotDelete);
    EXPECT_EQ(Device.GetSaveDate("A", date), SaveResult::CannotOpen);

    EXPECT_EQ(Device.DeleteAll(), SaveResult::Done);
    // Only Letter.txt is left, which lacks the extension of saved games.
    EXPECT_EQ(std::distance(fs::directory_iterator(GetFolder()), {}), 1);
}

TEST(Guid, IsReadFromItsTextAndWrittenBack)
{
    const std::string text = "{01020304-0506-0708-090A-0B0C0D0E0FA0}";
    Guid              guid;

    ASSERT_TRUE(GuidFromText(text, guid));
    // The first three groups are numbers stored with the low byte first, so 01020304 becomes 4, 3,
    // 2, 1; the last two groups keep the order of the text.
    EXPECT_EQ(guid, (Guid{ 4, 3, 2, 1, 6, 5, 8, 7, 9, 10, 11, 12, 13, 14, 15, 0xA0 }));
    EXPECT_EQ(GuidToText(guid), text);

    EXPECT_FALSE(GuidFromText("{01020304-0506-0708-090A}", guid));
    // A text that is refused clears the result, so the value read before does not linger.
    EXPECT_EQ(guid, Guid{});
}
