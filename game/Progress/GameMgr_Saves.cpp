// From the running game to a saved one, and back.

#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Language_K.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelData_G.h"
#include "Progress/SavedGame.h"
#include "Scene/World_K.h"
#include "Services/SaveGame_K.h"
#include "Services/SoundManager_K.h"

#include <algorithm>

namespace {

SavedGame::Level CaptureLevel(const LevelAdvancement_G& level)
{
    // The braces fill the saved level by position, with its missions still empty. A field added or
    // moved in SavedGame::Level, or in SavedGame::Mission below, must be matched here.
    SavedGame::Level saved{ {}, level.Older, level.Transforms, level.Collected, level.Broken, level.Kills, level.Done };
    for (const MissionRecord& mission : level.Missions)
        saved.Missions.push_back({ mission.PlayCount, mission.Story.Won, mission.LevelSuccess, mission.Story.Started, mission.DefaultStatus,
                                   mission.Found, mission.Hidden });
    return saved;
}

void RestoreLevel(const SavedGame::Level& saved, LevelAdvancement_G& level)
{
    // Missions are matched by position, not by name, so the level needs at least as many as the
    // save holds, in the same order.
    for (size_t i = 0; i < saved.Missions.size(); ++i) {
        MissionRecord& mission = level.Missions[i];
        mission.PlayCount      = saved.Missions[i].PlayCount;
        mission.Story.Won      = saved.Missions[i].Won;
        mission.LevelSuccess   = saved.Missions[i].LevelSuccess;
        // The saved value isn't taken over: a mission that was under way when the game was saved
        // counts as not started after loading.
        mission.Story.Started  = false;
        mission.DefaultStatus  = saved.Missions[i].DefaultStatus;
        mission.Found          = saved.Missions[i].Found;
        mission.Hidden         = saved.Missions[i].Hidden;
    }
    level.Older      = saved.Older;
    level.Transforms = saved.Transforms;
    level.Collected  = saved.Collected;
    level.Broken     = saved.Broken;
    level.Kills      = saved.Kills;
    level.Done       = saved.Done;
}

/// A loaded game begins with the first character. Who plays somebody else for a mission, where there may be no way out for him, is
/// saved where that puts him back.
Player_G::Placement FindPlaceToSave(const Player_G& player)
{
    const ScriptManager_G&  scripts  = ScriptMgr();
    const MissionManager_G& missions = MissionManager_G::Get();
    const std::string&      hero     = scripts.GetCharacterName(0);
    const bool              isHero   = GetObjectName(player.GetNode().Get()) == K_NameCrc(hero);
    // The first character skips the search and is saved where he stands, as is anybody when no
    // game is running or no mission fits.
    for (int i = 0; !isHero && player.GetGame() && i < missions.GetMissionCount(); ++i) {
        const MissionVolumeAgent_G* const volume = missions.GetMission(i).GetVolume();
        const MissionDestination          back   = volume ? volume->GetSettings().Next : MissionDestination();
        // Only a mission that leads back to this same level as the first character will do. A
        // place in another level would be no use, since the save names the current one.
        if (back.Level.empty() || back.Character != hero || scripts.FindLevelByName(back.Level) != scripts.CurrentLevel.Get())
            continue;
        // A start point "A" is looked up as the node "Plot1A". If the world has no such node, the
        // next mission gets its chance.
        if (const HandleTo<Node_K> place = player.GetGame()->GetWorld()->FindNodeByName(K_NameCrc("Plot1" + back.StartPoint)))
            return { place->GetWorldPosition(), place->WorldRot };
    }
    return player.SavePlacement();
}

void RestoreMarks(std::span<const ClassMark> saved, std::span<ClassMark> marks)
{
    // Matched by class, so the order may differ. A saved class that is unknown now is dropped, and
    // a known one that the save lacks keeps the mark it has.
    for (const ClassMark& mark : saved)
        if (const auto known = std::ranges::find(marks, mark.Class, &ClassMark::Class); known != marks.end())
            known->Shown = mark.Shown;
}

bool HasSameResults(const SavedGame::BestResults& saved, const MissionRecord* mission)
{
    // A different number of results counts as a difference, too.
    return std::ranges::equal(saved, mission->Best, [](const MissionResult& before, const MissionResult& now) {
        return before.Score == now.Score && before.Time == now.Time;
    });
}

auto CountSteps(const ThingMarks& done)
{
    // Here Times holds which deed was done rather than a count, so this counts the marks whose
    // deed is a step.
    return std::ranges::count(done.Marks, static_cast<uint32_t>(LevelAdvancement_G::Deed::Step), &ThingMarks::Mark::Times);
}

/// In what a player would miss. Where he stands, and what he has read or broken, is worth no question.
bool HasSameProgress(const SavedGame::Level& saved, HandleTo<LevelData_G> level)
{
    const LevelAdvancement_G& now = level->GetAdvancement();
    // Finds and steps are compared by their number, not one by one; missions are compared in
    // pairs, in order.
    return saved.Collected.Marks.size() == now.Collected.Marks.size() && CountSteps(saved.Done) == CountSteps(now.Done)
        && std::ranges::equal(saved.Missions, now.Missions, [](const SavedGame::Mission& before, const MissionRecord& mission) {
               return mission.Type == MissionType::Check  // a scene was seen
                   || (before.Won == mission.Story.Won && before.LevelSuccess == mission.LevelSuccess);
           });
}

}  // namespace

// ---- Saving ----------------------------------------------------------------------------------------

SavedGame GameMgr_G::GetKeptOrNew() const
{
    // This is a copy, so that callers can change it while Kept still tells what was last saved or
    // loaded.
    return Kept ? *Kept : SavedGame::MakeNew();
}

SavedGame GameMgr_G::Capture(SavePart part) const
{
    const ScriptManager_G& scripts = ScriptMgr();
    // The kept state is the base, and only what the part covers is renewed. Saving the options
    // alone thus writes the story, the shop and the results as they were last kept, not as they
    // are now.
    SavedGame              saved   = GetKeptOrNew();
    if (part == SavePart::Everything && IsReplayMode())
        part = SavePart::FrontEnd;  // its hearts, its place and its missions are no part of the story
    // FrontEnd and Everything renew all three groups below, and a single part only its own. During
    // a replay a full save therefore still takes shop, options and results, but leaves the story
    // as it was kept.
    const auto renews = [part](SavePart one) { return part == one || part == SavePart::FrontEnd || part == SavePart::Everything; };

    if (renews(SavePart::Shop))
        saved.Shop = part == SavePart::Everything ? Shop.SaveAll() : Shop.SaveAlone();
    if (renews(SavePart::Options))
        saved.Chosen = { Options, gData.SoundMgr->OutputMode, scripts.AreVibrationsEnabled(), Language_K::GetCurrent() };
    if (renews(SavePart::Results)) {
        saved.Results.clear();
        // Results carry no name of their mission: they are told apart by their position in this
        // list alone. RestoreProgress relies on the same order.
        for (const MissionRecord* const mission : SavedGame::GetRankedMissions())
            saved.Results.push_back(mission->Best);
    }
    if (part != SavePart::Everything)
        return saved;

    const Player_G* const     player = scripts.GetPlayer(0);
    // Without a player a default placement is saved.
    const Player_G::Placement place  = player ? FindPlaceToSave(*player) : Player_G::Placement();

    saved.SetTime(gData.GetSystemDate());
    saved.Play            = Play;
    // These two have to follow the copy of Play, which would overwrite them. The running Play
    // isn't changed.
    saved.Play.LevelIndex = scripts.FindLevelIndex(scripts.CurrentLevel.Get());
    saved.Play.Progress   = scripts.GetGameProgress();
    saved.Collectables    = scripts.CollectableMarks;
    saved.Carriables      = scripts.CarriableMarks;
    saved.TextsTold       = scripts.TextsTold;
    saved.Life            = scripts.Life;
    saved.Position        = place.Position;
    saved.Rotation        = place.Rotation;
    // The copy of the kept state may already hold levels; without this the new ones would be added
    // behind them.
    saved.Levels.clear();
    for (const HandleTo<LevelData_G> level : scripts.Levels)
        saved.Levels.push_back(CaptureLevel(level->GetAdvancement()));
    return saved;
}

std::optional<SaveImage> GameMgr_G::BuildSaveImage(SavePart part) const
{
    return Capture(part).Write();
}

SaveResult GameMgr_G::Save(SavePart part, const std::function<SaveResult(const SaveImage&)>& write)
{
    SavedGame                      saved  = Capture(part);
    const std::optional<SaveImage> image  = saved.Write();
    const SaveResult               result = image ? write(*image) : SaveResult::CannotWrite;
    // After a failure Kept and the shop are untouched, so HasUnsavedProgress still compares with
    // the last good save, and a later try starts from the same base.
    if (result != SaveResult::Done)
        return result;
    // A partial save may have written an older number of points. With 100 written and a balance of
    // 150, the shop must not count its points as saved, or RestoreKeptProgress could no longer
    // take back the difference.
    if (saved.Shop.Points == Shop.GetBalance())
        Shop.CountAsSaved();
    Kept = std::make_unique<SavedGame>(std::move(saved));
    return result;
}

void GameMgr_G::BeginNewGame()
{
    // From here on GetKeptOrNew gives a new game, so that a partial save doesn't bring back the
    // story of the old one.
    Kept.reset();
    CurrentSaveSlot.reset();  // that one holds another game
    ResetPlayRecord(false);
    ScriptMgr().EnableVibrations();
    ScriptMgr().ResetProgress();
    Shop.Reset();
    // Bonuses is taken from the shop and doesn't follow it by itself, so this has to come after
    // the reset.
    UpdateBonuses();
    Init();
}

// ---- Loading ---------------------------------------------------------------------------------------

std::optional<SaveSummary> GameMgr_G::ReadSaveHeader(const SaveImage& image)
{
    const std::optional<SavedGame> saved = SavedGame::Read(image);
    if (!saved)
        return {};
    // The summary's points are unsigned: without the lower limit, -1 would turn into 4294967295.
    return SaveSummary{ saved->Time, saved->TimeOrder, saved->Play, static_cast<uint32_t>(std::max(saved->Shop.Points, 0)) };
}

bool GameMgr_G::RestoreImage(const SaveImage& image, bool keepPlatformSettings)
{
    std::optional<SavedGame> saved = SavedGame::Read(image);
    if (!saved) {
        Console_K::PrintError("Error while saving or loading");
        return false;
    }
    // Kept is replaced only once the image has been read, and the steps below all work from it.
    Kept = std::make_unique<SavedGame>(std::move(*saved));

    Shop.Load(Kept->Shop);
    UpdateBonuses();

    // In this case the options are only stored: no setter runs, so volumes, screen aspect, sound
    // output, vibrations and language stay as they are in force.
    if (keepPlatformSettings)
        Options = Kept->Chosen.Options;
    else
        RestoreSettings(*Kept);
    RestoreProgress(*Kept);
    return true;
}

bool GameMgr_G::RestoreOptions(const SaveImage& image)
{
    const std::optional<SavedGame> saved = SavedGame::Read(image);
    // Kept isn't replaced, so this image becomes neither the base of later saves nor what unsaved
    // progress is measured against.
    if (saved)
        RestoreSettings(*saved);
    return saved.has_value();
}

void GameMgr_G::RestoreKeptProgress()
{
    // RestoreProgress doesn't touch the shop, so the points have to be taken back separately.
    Shop.ForgetUnsaved();
    RestoreProgress(GetKeptOrNew());
}

bool GameMgr_G::HasUnsavedProgress() const
{
    const SavedGame saved = GetKeptOrNew();

    // With nothing kept, the comparison is with a new game. Lists of different lengths count as
    // unsaved progress, too.
    return saved.Shop.Points != Shop.GetBalance() || !std::ranges::equal(saved.Results, SavedGame::GetRankedMissions(), HasSameResults)
        || !std::ranges::equal(saved.Levels, ScriptMgr().Levels, HasSameProgress);
}

void GameMgr_G::RestoreSettings(const SavedGame& saved)
{
    const SavedGame::Settings& chosen = saved.Chosen;

    // Any value other than Mono becomes Stereo, so an unknown one in a save never reaches the
    // sound manager.
    gData.SoundMgr->OutputMode = chosen.SoundOutput == SoundManager_K::Mono ? SoundManager_K::Mono : SoundManager_K::Stereo;
    chosen.Vibrations ? ScriptMgr().EnableVibrations() : ScriptMgr().DisableVibrations();
    // The result isn't needed: a language that isn't offered leaves the current one in place, and
    // the rest is restored all the same.
    SetLanguage(chosen.Language);
    SetOptions(chosen.Options);
}

void GameMgr_G::RestoreProgress(const SavedGame& saved)
{
    ScriptManager_G& scripts = ScriptMgr();

    scripts.MissionMgr->SetPlayMode(PlayMode::Story);
    Play = saved.Play;
    // This has to come before the lines below, or it would wipe out what they restore.
    scripts.ResetProgress();
    RestoreMarks(saved.Collectables, scripts.CollectableMarks);
    RestoreMarks(saved.Carriables, scripts.CarriableMarks);
    scripts.TextsTold = saved.TextsTold;
    scripts.Life      = saved.Life;
    // Capture stores no abilities, so those of the game before must not stay.
    scripts.Abilities = {};

    // This must be the same list, in the same order, as when the results were captured; it may not
    // be shorter than the saved one.
    const std::vector<MissionRecord*> ranked = SavedGame::GetRankedMissions();
    for (size_t i = 0; i < saved.Results.size(); ++i)
        ranked[i]->Best = saved.Results[i];
    // Levels go by position as well, in the order of the script manager's list.
    for (size_t i = 0; i < saved.Levels.size(); ++i)
        RestoreLevel(saved.Levels[i], scripts.Levels[i]->GetAdvancement());

    scripts.UpdateUnlocks();  // what is open isn't saved: it follows from what is won
    // The place is only noted here; these lines don't move the player.
    SavedPosition = saved.Position;
    SavedRotation = saved.Rotation;
}
