/*
 * Turns a saved game into a sealed image and back. Transfer walks through the fields in their
 * stored order and is given either a Writer, which appends them, or a Reader, which fills them, so
 * both directions share one layout. Reading starts from MakeNew, which takes the numbers of
 * levels, missions and results from the level list; that list has to be there by then. A game is
 * handed out only when seal, separators and length agree, and numbers out of range are then
 * brought within their limits.
 */
#include "Progress/SavedGame.h"

#include "Base/ReadCursor_K.h"
#include "Flow/ScriptManager_G.h"
#include "Kernel/Console_K.h"
#include "Progress/LevelData_G.h"

#include <algorithm>
#include <cstring>
#include <tuple>

namespace {

constexpr uint32_t Separator        = 0xF0F0F0F0;
constexpr size_t   ProfileNameBytes = 16;
constexpr size_t   ResultNameBytes  = 4;
// The stored size of one entry, for Reader::Count. It has to follow what the Transfer functions
// write, not sizeof: the flag of a class mark takes four bytes.
constexpr size_t   ClassMarkBytes   = 8;
constexpr size_t   TransformBytes   = 32;
constexpr size_t   ThingMarkBytes   = 8;

// Far beyond what play reaches, and far from where sums overflow.
constexpr int   MostCount   = 1'000'000'000;
constexpr float MostHours   = 99'999;
constexpr float MostSeconds = 3600;
constexpr float Farthest    = 1e6f;

// ---- The layout, once for writing and reading ------------------------------------------------------

class Writer {
public:
    template <class T>
    void operator()(const T& value)
    {
        // Bytes go out as they lie in memory, so the type of a field is part of the format: a
        // wider one would shift what follows.
        const auto bytes = std::as_bytes(std::span(&value, 1));
        Bytes.insert(Bytes.end(), bytes.begin(), bytes.end());
    }
    void Text(std::string text, size_t size)
    {
        // Zeros fill up a short text, and a longer one is cut. A profile name of 15 characters
        // still leaves one zero in its 16 bytes.
        text.resize(size);
        for (const char c : text)
            (*this)(c);
    }
    void Reserved(size_t size) { Bytes.resize(Bytes.size() + size); }
    void EndSection() { (*this)(Separator); }
    // Never at the end, so a new save gets the later sections, too.
    bool IsAtEnd() const { return false; }
    void WideFlag(bool flag) { (*this)(uint32_t{ flag }); }
    template <class T>
    void Count(const std::vector<T>& list, size_t)
    {
        (*this)(static_cast<uint32_t>(list.size()));
    }

    std::vector<std::byte> Bytes;
};

class Reader {
public:
    explicit Reader(std::span<const std::byte> sections) : Cursor(sections) {}

    template <class T>
    void operator()(T& value)
    {
        value = Cursor.Read<T>();
    }
    void Text(std::string& text, size_t size)
    {
        text.resize(size);
        Cursor.ReadInto(std::span(text));
        // Cuts off the zeros. c_str() ends in one of its own, so this stops at size even when the
        // stored bytes hold none.
        text.resize(std::strlen(text.c_str()));
    }
    void Reserved(size_t size) { Cursor.Skip(size); }
    void EndSection()
    {
        // A wrong value here means that the fields before it had another length than the layout
        // expects, as when a level has gained a mission since.
        if (Cursor.Read<uint32_t>() != Separator)
            Cursor.Fail();
    }
    bool IsAtEnd() const { return Cursor.Left() == 0; }
    void WideFlag(bool& flag) { flag = Cursor.Read<uint32_t>() != 0; }
    template <class T>
    void Count(std::vector<T>& list, size_t storedBytes)
    {
        list.resize(Cursor.ReadCount(storedBytes));
    }

    ReadCursor_K Cursor;
};

void TransferAll(auto& io, auto&... fields)
{
    (io(fields), ...);
}

void TransferSettings(auto& io, auto& settings)
{
    auto& options = settings.Options;
    TransferAll(io, options.Format, options.MusicVolume, options.EffectsVolume, options.DialogueVolume, options.Brightness);
    TransferAll(io, options.ScreenPosX, options.ScreenPosY, options.Subtitles, options.InvertY);
    // The same flag is stored twice. When reading, the second one lands in this local and is
    // dropped, as options.InvertY has been read already.
    bool invertInMenu = options.InvertY;
    TransferAll(io, invertInMenu, options.MouseSpeed);
    io(options.Mode);
    for (auto& isOpen : options.OpenedDifficulties)
        io(isOpen);
    io(options.NewGameMarks);
    io.Reserved(3);
    TransferAll(io, settings.SoundOutput, settings.Vibrations, settings.Language);
}

void TransferMarks(auto& io, auto& marks)
{
    // When reading, this sizes the list and the loop then fills it, so the count has to come
    // first.
    io.Count(marks, ClassMarkBytes);
    for (auto& mark : marks) {
        io(mark.Class);
        io.WideFlag(mark.Shown);
    }
}

void TransferLevel(auto& io, auto& level)
{
    // No count is stored here, so a reader needs Missions at its full size beforehand. The
    // transforms bring their own count.
    for (auto& mission : level.Missions)
        TransferAll(io, mission.PlayCount, mission.Won, mission.LevelSuccess, mission.Started, mission.DefaultStatus);
    TransferAll(io, level.Older.Collected, level.Older.Kills, level.Older.Broken);
    io.Count(level.Transforms, TransformBytes);
    for (auto& transform : level.Transforms)
        TransferAll(io, transform.Node, transform.Position, transform.Rotation);
}

void TransferThings(auto& io, auto& things)
{
    io.Count(things.Marks, ThingMarkBytes);
    for (auto& mark : things.Marks)
        TransferAll(io, mark.Thing, mark.Times);
}

/// All that follows the length.
void Transfer(auto& io, auto& game)
{
    io.EndSection();
    TransferAll(io, game.Time.Hour, game.Time.Minute, game.Time.Second, game.Time.Day, game.Time.Month);
    TransferAll(io, game.TimeOrder, game.Time.Year);
    io.EndSection();

    TransferAll(io, game.Play.Hours, game.Play.Seconds, game.Play.Progress, game.Play.LevelIndex);
    io.Text(game.Play.ProfileName, ProfileNameBytes);
    io.EndSection();

    TransferAll(io, game.Shop.Points, game.Shop.States);
    io.EndSection();

    TransferSettings(io, game.Chosen);
    io.EndSection();

    TransferMarks(io, game.Collectables);
    TransferMarks(io, game.Carriables);
    io.EndSection();

    TransferAll(io, game.Life.Life, game.Life.MaxLife, game.Life.Tries);
    io.EndSection();

    for (auto& results : game.Results) {
        for (auto& result : results) {
            TransferAll(io, result.Score, result.Time);
            io.Text(result.Name, ResultNameBytes);
        }
    }
    io.EndSection();

    for (auto& level : game.Levels)
        TransferLevel(io, level);
    io.EndSection();

    TransferAll(io, game.Position, game.Rotation);
    io.EndSection();

    // A save that ends here leaves the fields below as MakeNew has set them. A new section belongs
    // after the last one, with the same test before it, or older saves could no longer be read.
    if (io.IsAtEnd())
        return;
    for (auto& level : game.Levels) {
        TransferThings(io, level.Collected);
        TransferThings(io, level.Broken);
        TransferThings(io, level.Kills);
    }
    io.EndSection();

    if (io.IsAtEnd())
        return;
    io.Count(game.TextsTold, sizeof(int));
    for (auto& text : game.TextsTold)
        io(text);
    io.EndSection();

    if (io.IsAtEnd())
        return;
    for (auto& level : game.Levels)
        for (auto& mission : level.Missions)
            TransferAll(io, mission.Found, mission.Hidden);
    io.EndSection();

    if (io.IsAtEnd())
        return;
    for (auto& level : game.Levels)
        TransferThings(io, level.Done);
    io.EndSection();
}

// ---- Limits ----------------------------------------------------------------------------------------

void LimitPlace(Vec3f& position, Quat& rotation)
{
    // Written with ! so that a NaN, which fails every such comparison, is reset as well.
    if (!(position.GetNorm() < Farthest))
        position = {};
    const float squaredLength = rotation.x * rotation.x + rotation.y * rotation.y + rotation.z * rotation.z + rotation.w * rotation.w;
    // A rotation has the squared length 1; from about 0.99 to 1.01 it passes as rounding. Four
    // zeros give 0, which is too far off, and are replaced.
    if (!(std::abs(squaredLength - 1) < 0.01f))
        rotation = {};
}

void LimitOptions(GameOptions& options)
{
    for (int* const level : { &options.MusicVolume, &options.EffectsVolume, &options.DialogueVolume, &options.Brightness })
        *level = std::clamp(*level, 0, GameOptions::MaxLevel);
    options.MouseSpeed = std::clamp<int8_t>(options.MouseSpeed, -GameOptions::FastestMouse, GameOptions::FastestMouse);
    options.Format     = std::clamp(options.Format, ScreenFormat::Standard, ScreenFormat::Wide);
    options.Mode       = std::clamp(options.Mode, Difficulty::Beginner, Difficulty::Nightmare);
}

void LimitProgress(SavedGame& game)
{
    PlayerLife& life = game.Life;
    // MaxLife comes first, as it is the upper bound of Life. A save with MaxLife 0 and Life 5
    // comes back with 1 and 1.
    life.MaxLife     = std::clamp(life.MaxLife, 1, PlayerLife::MostLife);
    life.Life        = std::clamp(life.Life, 1, life.MaxLife);
    life.Tries       = std::clamp(life.Tries, -MostCount, MostCount);

    // A negative time, a NaN, or one from about 360 million (99,999 times 3600) up becomes NoTime.
    for (SavedGame::BestResults& results : game.Results)
        for (MissionResult& result : results)
            if (!(result.Time >= 0 && result.Time < MostHours * MostSeconds))
                result.Time = MissionResult::NoTime;

    for (SavedGame::Level& level : game.Levels) {
        for (SavedGame::Mission& mission : level.Missions) {
            mission.PlayCount    = std::clamp(mission.PlayCount, 0, MostCount);
            mission.LevelSuccess = std::clamp(mission.LevelSuccess, 0, MostCount);
        }
        for (auto& transform : level.Transforms)
            LimitPlace(transform.Position, transform.Rotation);
        for (ThingMarks::Mark& mark : level.Kills.Marks)
            mark.Times = std::min(mark.Times, ThingMarks::MostTimes);
    }
    LimitPlace(game.Position, game.Rotation);
}

void LimitPlayRecord(PlayRecord& play)
{
    play.Hours    = K_Clamp(play.Hours, 0, MostHours);
    play.Seconds  = K_Clamp(play.Seconds, 0, MostSeconds);
    play.Progress = K_Clamp(play.Progress, 0, 1);
    // The 16 stored bytes may hold 16 characters and no zero, one too many. The min keeps resize
    // from lengthening a short name.
    play.ProfileName.resize(std::min(play.ProfileName.size(), PlayRecord::MaxNameLength));
}

}  // namespace

SavedGame SavedGame::MakeNew()
{
    SavedGame game;
    game.Play.LevelIndex = -1;
    // Results[i] belongs to the i-th mission of GetRankedMissions.
    game.Results.resize(GetRankedMissions().size());
    for (const HandleTo<LevelData_G> level : ScriptMgr().Levels)
        game.Levels.emplace_back().Missions.resize(level->GetAdvancement().Missions.size());
    return game;
}

void SavedGame::SetTime(const platform::Date& now)
{
    // Compared before Time is replaced: the second save within a second gets 1, the third 2, and a
    // new second starts at 0 again.
    TimeOrder = now == Time ? static_cast<uint8_t>(TimeOrder + 1) : uint8_t{ 0 };
    Time      = now;
}

// This order is part of the format, as a stored result doesn't say which mission it belongs to.
// The pointers lead to the levels' own records, not to copies.
std::vector<MissionRecord*> SavedGame::GetRankedMissions()
{
    std::vector<MissionRecord*> ranked;
    for (const HandleTo<LevelData_G> level : ScriptMgr().Levels)
        for (MissionRecord& mission : level->GetAdvancement().Missions)
            if (GetMissionTypeEntry(mission.Type).KeepsResults)
                ranked.push_back(&mission);
    return ranked;
}

std::optional<SaveImage> SavedGame::Write() const
{
    Writer writer;
    // Room for the length, which is known only when everything is written. It counts these four
    // bytes, too.
    writer.Reserved(sizeof(uint32_t));
    Transfer(writer, *this);

    const auto length = static_cast<uint32_t>(writer.Bytes.size());
    Console_K::Print("Save Size %d", static_cast<int>(length));
    // Has to come before the image is made, whose constructor copies without a test of its own.
    if (length > SaveImage::MaxLength) {
        Console_K::PrintError("Le buffer de sauvegarde est pété");
        return {};
    }
    std::memcpy(writer.Bytes.data(), &length, sizeof length);
    return SaveImage(writer.Bytes);
}

std::optional<SavedGame> SavedGame::Read(const SaveImage& image)
{
    const auto length = ReadCursor_K(image.Bytes).Read<uint32_t>();
    // The length has to pass before first(length) below: up to 65,535 it stays within the 67,584
    // bytes of an image.
    if (!image.IsSealed() || length > SaveImage::MaxLength)
        return {};

    SavedGame game = MakeNew();
    Reader    reader(std::span(image.Bytes).first(length));
    reader.Reserved(sizeof length);
    Transfer(reader, game);

    // With 20 levels, -1 to 19 pass and 20 doesn't.
    const bool knowsLevel = game.Play.LevelIndex >= -1 && game.Play.LevelIndex < std::ssize(game.Levels);
    // Bytes that are left over count as a failure, too: the layout has no place for them.
    if (reader.Cursor.Failed() || reader.Cursor.Left() != 0 || !knowsLevel)
        return {};
    // The limits come last, on a game whose layout is known to fit. They mend single values and
    // refuse nothing.
    LimitPlayRecord(game.Play);
    LimitOptions(game.Chosen.Options);
    LimitProgress(game);
    return game;
}
