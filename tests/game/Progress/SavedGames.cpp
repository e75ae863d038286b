/*
 * Plays short games on a small course, saves them and checks what comes back, on screen and byte
 * by byte in the file. Croft builds the course, PlayAndSave brings it to a known state and saves
 * it to the first slot, and ExpectAllAsItWasLeft compares a loaded game with that state, so the
 * numbers in these two belong together. StoredSave reads the file without the game's own code.
 * Other tests damage, cut, replace or block files and expect a clear answer and no lost progress.
 */
#include "Flow/LevelAgent_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/Words.h"
#include "Kernel/Console_K.h"
#include "Pieces/Hazards.h"
#include "Pieces/Missions.h"
#include "Pieces/Waypoints.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelAdvancement_G.h"
#include "Progress/LevelData_G.h"
#include "Progress/MemoryCardManager_C.h"
#include "Scene/Node_K.h"
#include "game/Pilot/Menus.h"
#include "game/Pilot/Missions.h"
#include "game/Playing.h"
#include "platform/Paths.h"

#include <cstring>
#include <filesystem>
#include <fstream>

namespace fs = std::filesystem;
using testing::HasSubstr;

namespace {

constexpr Vec3f Ring{ 0, 0, 1 }, Apple{ 0, 0, 2 }, Star{ 1.5f, 0, 2 }, FarStar{ -4, 0, -4 }, Nettles{ 3, 0, 2 }, SavePoint{ 1.5f, 0, 0 };

/// One mission that opens a second, two stars, nettles, and a place to save.
struct Croft : Course {
    Croft()
    {
        PutLawn(*this);
        PutSweep(*this, Ring, Find::Apple, { Apple });
        PutSweep(*this, { -3, 0, 3 }, Find::Plum, { { -3, 0, 4 } }, { .Number = 2, .After = "MISSION_COLLECTTRIGGER1" });
        PutStarHunt(*this, { Star, FarStar });
        PutNettles(*this, Nettles);
        PutSavePoint(*this, SavePoint);
        Declare("AddLevelMenu Croft % P_PAKO");
    }
};

fs::path GetSavePath(const std::string& name = "Save Game 1")
{
    // Slot 0 is the file "Save Game 1", slot 1 is "Save Game 2", and so on.
    return platform::UserFolder() + "/Kelvo Studio/Brindlemoor/" + name + ".BrindlemoorSavedGame";
}

std::string ReadFile(const fs::path& path)
{
    // Binary, so that no line ends are translated and offsets hold. A file that is missing reads
    // as an empty string.
    std::ifstream file(path, std::ios::binary);
    return { std::istreambuf_iterator<char>(file), {} };
}

void WriteFile(const fs::path& path, const std::string& bytes)
{
    // Replaces what was there. The folder must exist already, which is why some tests create it
    // first.
    std::ofstream(path, std::ios::binary) << bytes;
}

void AskToSave(Pilot& pilot)
{
    // He steps away first, because the question comes when he walks in, not while he stands there
    // after a load.
    pilot.WalkTo(SavePoint + Vec3f{ 0, 0, 0.8f });
    pilot.WalkTo(SavePoint);
    WaitForDialog(pilot, "SAVE");
}

/// One answer was enough, and the game goes on.
void ExpectSaved()
{
    EXPECT_FALSE(GetDialog());
    EXPECT_EQ(ScriptMgr().Hud->GetInGameText(), GetWords(TextId::Saved));
}

/// From a new game: the mission, a star, a sting, louder music, and a save.
void PlayAndSave()
{
    Croft croft;
    Pilot pilot(croft, AtTheTitle);
    BeginNewGame(pilot);
    WaitForControl(pilot);

    BeginMission(pilot, "MISSION_COLLECTTRIGGER1");
    pilot.Until(
        "win", [] { return GetDialog(); }, 10, [&] { pilot.SteerTo(Apple); });
    WaitForDialog(pilot, "MISSIONSUCCESS");
    pilot.TakePicture("success");
    pilot.Press(Key::B);  // who hurries past it has saved
    pilot.Wait(0.5f);
    ExpectSaved();
    WaitForControl(pilot);

    // The star comes first, then the nettles until one of three lives is gone: the later checks
    // expect one mark and a life of 2.
    Follow(pilot, { Star, Nettles }, [] { return ScriptMgr().Life.Life < 3; });
    pilot.TakePicture("hud");
    pilot.WaitForHero();
    PauseGame(pilot);
    Choose(pilot, "Options");
    Shift(pilot, "Music", 3);
    Choose(pilot, "Back");
    Choose(pilot, "Resume");

    AskToSave(pilot);
    pilot.TakePicture("save");
    Choose(pilot, "Yes");
    ExpectSaved();
}

void ExpectAllAsItWasLeft(Pilot& pilot)
{
    pilot.Until(
        "see the level", [&] { return pilot.HasHero() && GetRecord("MISSION_COLLECT1").IsStarted(); }, 30);
    const GameMgr_G& game = *ScriptMgr().GameMgr;

    EXPECT_TRUE(GetRecord("MISSION_COLLECTTRIGGER1").IsWon());
    EXPECT_TRUE(GetRecord("MISSION_COLLECTTRIGGER2").IsOpen());
    EXPECT_FALSE(GetRecord("MISSION_COLLECTTRIGGER2").IsWon());
    EXPECT_EQ(ScriptMgr().GetCurrentLevelData()->Collected.Marks.size(), 1u);
    EXPECT_EQ(game.Shop.Points, 11u);
    EXPECT_EQ(ScriptMgr().Life.Life, 2);
    EXPECT_EQ(game.Options.MusicVolume, 15);
    EXPECT_EQ(game.GetCurrentSaveSlot(), 0);
    EXPECT_LT(pilot.GetDistanceTo(SavePoint), 0.4f);
    pilot.WaitForHero();
    pilot.Wait(1);
    EXPECT_EQ(GetDialogName(), "") << "he stands where he has just saved";

    WaitForControl(pilot);
    EXPECT_TRUE(HasControl(pilot));
}

/// Knows a file of a saved game by its layout alone.
struct StoredSave {
    static constexpr size_t ImageSize = 67584, Checksum = 67580;

    template <class T>
    T At(size_t offset) const
    {
        // Copies instead of casting, because some fields, such as the one at 237, lie at offsets
        // that are no multiple of their size. The caller keeps offset + sizeof(T) within Bytes.
        T value;
        std::memcpy(&value, &Bytes[offset], sizeof value);
        return value;
    }
    // Counted from the end, as the thumbnail before the image varies in size. Bytes must hold a
    // whole image, or the subtraction wraps around; for an image alone the result is 0.
    size_t Image() const { return Bytes.size() - ImageSize; }

    uint32_t ComputeChecksum() const
    {
        // A CRC-32 with the usual polynomial, highest bit first, starting from 0 and not inverted
        // at the end. Capital letters count as small ones, 'A' (65) as 97, so a change of case
        // alone leaves the sum as it was.
        uint32_t sum = 0;
        for (const char byte : Bytes.substr(Image(), Checksum)) {
            sum ^= static_cast<uint32_t>(static_cast<uint8_t>(byte >= 'A' && byte <= 'Z' ? byte + 32 : byte)) << 24;
            for (int bit = 0; bit < 8; ++bit)
                sum = sum << 1 ^ (sum >> 31 ? 0x04C11DB7 : 0);
        }
        return sum;
    }

    std::string Bytes;
};

/// The whole state that a save holds, but for the time of day.
std::vector<std::byte> CaptureState()
{
    const SaveImage image = ScriptMgr().GameMgr->BuildSaveImage().value();
    // The first 16 bytes hold the date, with the year at 14, and the last 4 are the checksum,
    // which changes with it.
    return { image.Bytes.begin() + 16, image.Bytes.end() - 4 };
}

}  // namespace

TEST(SavedGames, AllIsAsItWasLeftAfterARestart)
{
    PlayAndSave();
    {
        Croft croft;
        Pilot pilot(croft, AtTheTitle);
        LoadGame(pilot);
        ExpectAllAsItWasLeft(pilot);
    }
    auto withPath        = AtTheTitle;
    // Quoted because the path has blanks. This start loads without the menu and must end in the
    // same state.
    withPath.CommandLine = "\"" + GetSavePath().string() + "\"";
    Croft croft;
    Pilot pilot(croft, withPath);
    ExpectAllAsItWasLeft(pilot);
}

TEST(SavedGames, TheListOfLevelsTellsWhatWasFoundThere)
{
    PlayAndSave();
    Croft croft;
    Pilot pilot(croft, AtTheTitle);
    LoadGame(pilot);
    pilot.WaitForHero();
    WaitForControl(pilot);
    QuitToTitle(pilot);
    Choose(pilot, "Levels");
    pilot.TakePicture("levels");
    EXPECT_THAT(ReadDialog(), HasSubstr(": 1/2"));
}

TEST(SavedGames, TheFileHasItsLayout)
{
    constexpr uint32_t separator = 0xF0F0F0F0;
    constexpr size_t   checks = 24, missions = 3, marks = 64 + 100 + 64, frontEndThings = 12;

    PlayAndSave();
    const StoredSave  file{ ReadFile(GetSavePath()) };
    const std::string thumbnail = ReadFile(platform::TempFolder() + "/data/thumb.png");

    EXPECT_EQ(file.Bytes.substr(0, 4), "RGMH");
    EXPECT_EQ(file.At<uint32_t>(4), 1u);
    EXPECT_EQ(file.At<uint32_t>(8), 8232u);
    EXPECT_EQ(file.At<uint64_t>(12), 8232u);
    EXPECT_EQ(file.At<uint32_t>(20), thumbnail.size());
    EXPECT_NE(file.At<uint64_t>(24), 0u);
    // Texts are UTF-16 and compared with their closing zero: 11 letters and the zero make 24
    // bytes, 12 and the zero 26.
    EXPECT_EQ(std::memcmp(&file.Bytes[40], u"Brindlemoor", 24), 0);
    EXPECT_EQ(std::memcmp(&file.Bytes[2088], u"1 - Player 1", 26), 0);
    EXPECT_TRUE(file.Bytes.substr(8232, thumbnail.size()) == thumbnail);
    ASSERT_EQ(file.Image(), 8232 + thumbnail.size());

    const StoredSave image{ file.Bytes.substr(file.Image()) };
    for (const size_t offset : { 4, 16, 52, 180, 241 })
        EXPECT_EQ(image.At<uint32_t>(offset), separator) << offset;
    EXPECT_EQ(image.At<uint16_t>(14), gData.GetSystemDate().Year);
    EXPECT_GT(image.At<float>(24), 5) << "seconds played";
    EXPECT_EQ(image.At<int>(32), 1) << "level";
    EXPECT_STREQ(&image.Bytes[36], "Player 1");
    EXPECT_EQ(image.At<uint32_t>(56), 11u) << "points";
    EXPECT_EQ((image.At<std::array<int, 7>>(184)), (std::array{ 0, 15, 12, 12, 16, 0, 0 }));
    EXPECT_EQ(image.Bytes.substr(212, 13), std::string("\1\0\0\0\2\0\0\0\0\1\1\1\1", 13));
    EXPECT_EQ(image.At<int>(237), 1) << "language";

    size_t     at         = 245;
    // Steps over a section and the separator behind it, then reads that separator. With at = 300
    // and a size of 12, it is expected at 312 and the next section begins at 316.
    const auto endSection = [&](size_t size) { EXPECT_EQ(image.At<uint32_t>((at += size + 4) - 4), separator) << at; };
    // Two lists in a row, each a count and 8 bytes per entry; the second count can be read only
    // once at has passed the first list.
    at += 4 + 8 * image.At<uint32_t>(at);
    endSection(4 + 8 * image.At<uint32_t>(at));
    EXPECT_EQ((image.At<std::array<int, 3>>(at)), (std::array{ 2, 3, 5 })) << "life";
    endSection(12);
    // Three missions with three best lines of 12 bytes each: 108 bytes.
    endSection(missions * 3 * 12);
    // The front end takes 24 * 11 + 228 + 4 bytes and the level's checks another 24 * 11, 760
    // together. Then come the level's missions, 11 bytes each, with the won flag at 4.
    at += checks * 11 + marks + 4 + checks * 11;  // the front end, and the level's checks
    EXPECT_EQ(image.At<int>(at), 1) << "played once";
    EXPECT_EQ(image.Bytes[at + 4], 1) << "won";
    EXPECT_EQ(image.Bytes[at + 11 + 4], 0) << "the second is not";
    at += missions * 11;
    endSection(marks + 4 + 32 * image.At<uint32_t>(at + marks));
    EXPECT_NEAR(image.At<float>(at), SavePoint.x, 0.4f);
    endSection(28);
    at += frontEndThings;
    const auto things = image.At<std::array<uint32_t, 5>>(at);
    // The second number is compared with itself, so it may be anything.
    EXPECT_EQ(things, (std::array{ 1u, things[1], 1u, 0u, 0u })) << "a star taken once, and nothing else";
    endSection(20);
    endSection(4 + 4 * image.At<uint32_t>(at));  // what he was told
    // Two bytes per mission, for 24 + 24 + 3 of them. Stepping over 50, which is 100 bytes, leaves
    // the last pair, that of the star hunt.
    at += 2 * (checks + checks + missions - 1);
    EXPECT_EQ(image.Bytes.substr(at, 2), "\1\2") << "one star of two";
    endSection(2);
    endSection(2 * 4);  // no event has happened

    // The image begins with the length of what is used, the last separator included. Zeros fill
    // the rest up to the last byte before the checksum.
    EXPECT_EQ(image.At<uint32_t>(0), at);
    EXPECT_EQ(image.Bytes.find_first_not_of('\0', at), StoredSave::Checksum - 1);
    EXPECT_EQ(image.Bytes[StoredSave::Checksum - 1], 39);
    EXPECT_EQ(image.At<uint32_t>(StoredSave::Checksum), image.ComputeChecksum());
}

TEST(SavedGames, AChangedImageIsRefusedAndChangesNothingOrIsASoundGame)
{
    constexpr int rounds = 400, playedEvery = 25;

    Croft croft;
    Pilot pilot(croft);
    BeginMission(pilot, "MISSION_COLLECTTRIGGER1");
    GameMgr_G&      game     = *ScriptMgr().GameMgr;
    const SaveImage original = game.BuildSaveImage().value();
    const size_t    length   = StoredSave{ { reinterpret_cast<const char*>(original.Bytes.data()), 4 } }.At<uint32_t>(0);

    // A fixed seed, so that a round that fails can be repeated.
    std::mt19937 dice(5);
    int          accepted = 0;
    for (int round = 0; round < rounds; ++round) {
        std::vector<std::byte> sections(original.Bytes.begin(), original.Bytes.begin() + static_cast<ptrdiff_t>(length));
        // Odd rounds hit any place in the used length, even ones the first 300 bytes. Each third
        // round writes 0xFF, which over a whole field of four bytes reads as -1 or as a float that
        // is no number.
        const size_t           at   = dice() % (round % 2 ? length : 300);
        const auto             byte = static_cast<std::byte>(round % 3 ? dice() : 0xFF);
        std::fill_n(&sections[at], std::min<size_t>(1 + dice() % 4, length - at), byte);

        const std::vector<std::byte> before = CaptureState();
        // SaveImage is built anew from the changed sections, so the checksum does not give the
        // change away and RestoreImage has to judge the values. A refusal must leave no trace.
        if (!game.RestoreImage(SaveImage(sections))) {
            ASSERT_TRUE(CaptureState() == before) << "round " << round;
            continue;
        }
        ++accepted;
        const PlayerLife& life = ScriptMgr().Life;
        ASSERT_TRUE(life.Life >= 1 && life.Life <= life.MaxLife && life.MaxLife <= PlayerLife::MostLife);
        // One value that is infinite or no number spoils the whole sum, so a single test covers
        // them.
        ASSERT_TRUE(std::isfinite(game.SavedPosition.GetNorm() + game.SavedRotation.w + game.Play.Seconds));
        ASSERT_TRUE(game.GetDifficulty() >= Difficulty::Beginner && game.GetDifficulty() <= Difficulty::Nightmare);
        ASSERT_TRUE(GameMgr_G::ReadSaveHeader(game.BuildSaveImage().value())) << "it can be saved again";
        pilot.RunFrame();
        if (accepted % playedEvery == 0) {
            ScriptMgr().LevelAgent->PlacePlayer = true;
            gData.Cons->Execute("PlayLevel COURSE P_PAKO");
            pilot.Until("play it", [&] { return pilot.HasHero() && !ScriptMgr().IsGameplayBlocked(); });
            ASSERT_TRUE(std::isfinite(pilot.GetPosition().y + pilot.GetEye().y)) << "round " << round;
        }
    }
    // More than 100 and fewer than 380 of the 400 must be accepted. Otherwise nearly all changes
    // would end the same way and one of the two branches above would hardly be tried.
    EXPECT_GT(accepted, rounds / 4);
    EXPECT_LT(accepted, rounds * 19 / 20);
}

TEST(SavedGames, AFileThatIsCutOffOrChangedInAByteIsDamagedOrTheSameGame)
{
    Croft croft;
    Pilot pilot(croft);
    ASSERT_TRUE(gData.Cons->Execute("Save"));
    const StoredSave     sound{ ReadFile(GetSavePath()) };
    MemoryCardManager_C& slots = *ScriptMgr().SaveSlots.Get();

    const auto isShownAsDamaged = [&](const std::string& bytes) {
        WriteFile(GetSavePath(), bytes);
        slots.InvalidateList();
        slots.RefreshSlots();
        return slots.GetSlot(0).Status == SaveSlot::State::Corrupt;
    };
    // Takes the first 40 bytes, the first 60 of the image, the last 8 and each 997th. For a
    // position before the image the subtraction wraps around to a huge number, which counts as 60
    // or more.
    for (size_t at = 0; at < sound.Bytes.size(); ++at) {
        // Every byte where file and image begin and end, and some in between.
        if (at >= 40 && at - sound.Image() >= 60 && at + 8 < sound.Bytes.size() && at % 997 != 0)
            continue;
        std::string changed = sound.Bytes;
        // 0x81 turns the highest and the lowest bit, so it is never just a change of case, which
        // the checksum ignores.
        changed[at] ^= 0x81;
        const bool isThumbnailSize = at >= 20 && at < 24;
        // A wrong thumbnail size no longer fits the place where the image begins. Other changes
        // before the image leave the game readable.
        EXPECT_EQ(isShownAsDamaged(changed), isThumbnailSize || at >= sound.Image()) << "changed at " << at;
        EXPECT_TRUE(isShownAsDamaged(sound.Bytes.substr(0, at))) << "cut at " << at;
    }
}

TEST(SavedGames, DamagedOnesAreShownAsSuchAndStrangersTakeNoSlot)
{
    {
        Croft croft;
        Pilot pilot(croft);
        pilot.Command("Save");
        fs::rename(GetSavePath(), GetSavePath("Save Game 4"));  // for other levels than the next run has
    }
    Course lawn;
    PutLawn(lawn);
    Pilot pilot(lawn);
    pilot.Command("Save");
    std::string sound = ReadFile(GetSavePath());
    // These names merely contain that of a slot and must not turn up in the list.
    for (int copy = 0; copy < 10; ++copy)
        WriteFile(GetSavePath("A copy of Save Game 1" + std::to_string(copy)), "nothing");
    WriteFile(GetSavePath("Save Game 2"), sound.substr(0, sound.size() - 1));
    // 1000 bytes from the end lies inside the image, so one turned bit breaks the checksum. From
    // here on this string holds damaged bytes, which the last step relies on.
    sound[sound.size() - 1000] ^= 1;
    WriteFile(GetSavePath("Save Game 3"), sound);

    QuitToTitle(pilot);
    pilot.Wait(0.3f);
    Choose(pilot, "Load game");
    pilot.TakePicture("slots");
    for (const char* const row : { "1.  ___", "2.  Damaged", "3.  Damaged", "4.  Damaged" })
        EXPECT_THAT(ReadDialog(), HasSubstr(row));

    Choose(pilot, "Delete");
    Choose(pilot, "3");
    pilot.TakePicture("delete");
    pilot.Press(Key::A);
    EXPECT_TRUE(fs::exists(GetSavePath("Save Game 3"))) << "who only presses on says no";
    Choose(pilot, "3");
    Choose(pilot, "Yes");
    EXPECT_THAT(ReadDialog(), HasSubstr("3.  Empty"));
    pilot.Press(Key::B);

    WriteFile(GetSavePath(), sound);  // behind the list's back
    Choose(pilot, "1");
    EXPECT_THAT(ReadDialog(), HasSubstr("can't be read"));
}

TEST(SavedGames, AGameWithoutASlotReplacesNoneUnaskedAndAFailureIsShown)
{
    fs::create_directories(GetSavePath().parent_path());
    WriteFile(GetSavePath(), "somebody's");
    Croft croft;
    Pilot pilot(croft);
    WaitForControl(pilot);

    AskToSave(pilot);
    Choose(pilot, "Yes");
    Choose(pilot, "1");
    EXPECT_THAT(ReadDialog(), HasSubstr("Replace"));
    Choose(pilot, "No");

    // A folder that bears the name of the slot's file with .new behind it makes the save fail
    // until it is removed below.
    const fs::path obstacle = GetSavePath("Save Game 2") += ".new";
    fs::create_directories(obstacle);
    Choose(pilot, "2");
    pilot.TakePicture("save_failed");
    EXPECT_THAT(ReadDialog(), HasSubstr("could not be saved"));
    EXPECT_FALSE(ScriptMgr().GameMgr->GetCurrentSaveSlot());

    fs::remove(obstacle);
    Choose(pilot, "Try again");
    ExpectSaved();
    EXPECT_TRUE(fs::exists(GetSavePath("Save Game 2")));
    EXPECT_EQ(ReadFile(GetSavePath()), "somebody's");
}

TEST(SavedGames, OnlyWhatWasWrittenCountsAsSaved)
{
    Croft croft;
    Pilot pilot(croft);
    WaitForControl(pilot);
    const GameMgr_G& game = *ScriptMgr().GameMgr;
    EXPECT_FALSE(game.HasUnsavedProgress()) << "nothing was done yet";
    GetRecord("MISSION_COLLECTTRIGGER1").InsertBestTime(9, "Ada");
    EXPECT_TRUE(game.HasUnsavedProgress());

    const fs::path obstacle = GetSavePath() += ".new";
    fs::create_directories(obstacle);
    EXPECT_FALSE(gData.Cons->Execute("Save"));
    fs::remove(obstacle);
    EXPECT_TRUE(game.HasUnsavedProgress());
    // The first round has no slot: leaving the options keeps them but not the best time, then Save
    // writes all and takes a slot. In the second the slot exists, and leaving the options must
    // still not pass off the added point as saved.
    for (const bool hasSlot : { false, true }) {
        PauseGame(pilot);
        Choose(pilot, "Options");
        Choose(pilot, "Back");  // those are saved now
        Choose(pilot, "Resume");
        EXPECT_TRUE(game.HasUnsavedProgress());
        if (!hasSlot) {
            EXPECT_TRUE(gData.Cons->Execute("Save"));
        }
        EXPECT_EQ(game.HasUnsavedProgress(), hasSlot);
        ScriptMgr().GameMgr->Shop.AddPoints(1);
    }
    PauseGame(pilot);
    Choose(pilot, "Quit");
    Choose(pilot, "Save, and quit");
    WaitForDialog(pilot, "MAIN", 20);
    EXPECT_FALSE(game.HasUnsavedProgress());
}

TEST(SavedGames, HalfATaskIsWorthAQuestionAndASignThatHeHasPassedIsNot)
{
    constexpr Vec3f sign{ 0, 0, 1 }, first{ 0, 0, 2 }, second{ 0, 0, 5 };

    Course course;
    PutLawn(course);
    PutEvent(course, sign, { 1, 1, 0.3f }, TextId::Saved).Define("INGAME_TEXT_NO_DORVAUX");
    PutCairnTour(course, { 3, 0, 3 }, { first, second }, { .Defines = "AUTOSTART" });
    Pilot pilot(course);
    WaitForControl(pilot);

    pilot.WalkTo(sign + Vec3f{ 0, 0, 0.2f });
    // Passing the sign leaves a mark in Done just as the cairn does, so the number of marks alone
    // can't tell whether there is something to lose.
    EXPECT_EQ(ScriptMgr().GetCurrentLevelData()->Done.Marks.size(), 1u);
    EXPECT_FALSE(ScriptMgr().GameMgr->HasUnsavedProgress());
    Follow(pilot, { first }, [] { return ScriptMgr().GetCurrentLevelData()->Done.Marks.size() == 2; });
    PauseGame(pilot);
    Choose(pilot, "Quit");
    EXPECT_THAT(ReadDialog(), HasSubstr("without saving"));
}

TEST(SavedGames, WhatTheLastGameHasOpenedIsShutInANewOne)
{
    Course course;
    PutLawn(course);
    PutSweep(course, Ring, Find::Apple, { Apple });
    PutLap(course, { 2, 0, 2 }, { { 2, 0, 4 }, { 0, 0, 4 } }, { .After = "MISSION_COLLECTTRIGGER1" });
    Pilot                pilot(course);
    const MissionRecord& lap = GetRecord("MISSION_TIMECOUNT1");
    GetRecord("MISSION_COLLECTTRIGGER1").SetWon(true);
    ScriptMgr().UpdateUnlocks();
    EXPECT_TRUE(lap.IsOpen());

    ScriptMgr().GameMgr->BeginNewGame();
    EXPECT_FALSE(lap.IsOpen());
}

TEST(SavedGames, OfTwoInOneSecondTheLaterOneIsTheLast)
{
    Croft croft;
    Pilot pilot(croft);
    // The saves follow so quickly that they may bear the same second. In the order 2, 0, 1 neither
    // the lowest nor the highest slot is the answer each time, and with the current slot cleared
    // TakeUpLastGame has to find it again.
    for (const int slot : { 2, 0, 1 }) {
        ASSERT_EQ(ScriptMgr().SaveSlots->SaveImageToSlot(slot, SavePart::Everything), SaveResult::Done);
        ScriptMgr().GameMgr->SetCurrentSaveSlot({});
        ScriptMgr().SaveSlots->TakeUpLastGame();
        pilot.RunFrame();
        EXPECT_EQ(ScriptMgr().GameMgr->GetCurrentSaveSlot(), slot);
    }

    MemoryCardManager_C& slots = *ScriptMgr().SaveSlots.Get();
    EXPECT_EQ(slots.DeleteAll(), SaveResult::Done);
    slots.RefreshSlots();
    for (const int slot : { 0, 1, 2 })
        EXPECT_EQ(slots.GetSlot(slot).Status, SaveSlot::State::Missing) << slot;
    EXPECT_FALSE(ScriptMgr().GameMgr->GetCurrentSaveSlot());
}

TEST(SavedGames, ProgressThatNoImageHoldsIsRefusedAndTheOldSaveStays)
{
    Croft croft;
    Pilot pilot(croft);
    ASSERT_TRUE(gData.Cons->Execute("Save"));
    const std::string before = ReadFile(GetSavePath());

    // An image has a fixed size of 67584 bytes, and so many transforms don't fit. Save must fail
    // and leave the old file as it was.
    ScriptMgr().GetCurrentLevelData()->Transforms.resize(2100);
    EXPECT_FALSE(gData.Cons->Execute("Save"));
    EXPECT_TRUE(ReadFile(GetSavePath()) == before);
}

TEST(SavedGames, APathOnTheCommandLineThatIsNoSavedGameIsExplained)
{
    // A right name in the wrong folder: both files hold the same nonsense, and only the place
    // decides which message comes.
    const fs::path elsewhere = platform::UserFolder() + "/Save Game 1.BrindlemoorSavedGame";
    fs::create_directories(GetSavePath().parent_path());

    for (const auto& [path, words] : { std::pair{ GetSavePath(), "can't be read" }, { elsewhere, "not in the folder" } }) {
        WriteFile(path, "nothing");
        auto setup        = AtTheTitle;
        setup.CommandLine = "\"" + path.string() + "\"";
        Pilot pilot(setup);
        WaitForDialog(pilot, "MESSAGE");
        EXPECT_THAT(ReadDialog(), HasSubstr(words));
        pilot.Press(Key::A);
        EXPECT_EQ(GetDialogName(), "MAIN");
    }
}
