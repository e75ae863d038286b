/*
 * Carries a movie, a cut-scene, console lines and a character's name over from one level to the
 * next, and tells the rest of the game when play must wait. Others fill these in ahead of time;
 * OnLevelStart and ChangeLevelBehavior take most of them out with std::exchange, so that each
 * serves one time. A level change itself is a console line, reached by index, by message or
 * through SetNextLevel followed by the change message. A saved place is applied when the player
 * registers, after a search for ground and an open view. Missions also keep their text values
 * here.
 */
#include "Flow/LevelAgent_G.h"

#include "Collision/CollisionHit_K.h"
#include "Creatures/Player_G.h"
#include "CutScenes/RtcScriptAgent_G.h"
#include "Flow/LevelManipulator_G.h"
#include "Flow/Lines.h"
#include "Flow/ScriptExternals_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Objects/SceneSearch.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelData_G.h"
#include "Progress/MissionRecord.h"
#include "Scene/World_K.h"
#include "Services/Movie_K.h"

#include <algorithm>
#include <utility>

namespace {

constexpr float  SettlingTime  = 0.25f;  // seconds that a new level is left alone
constexpr float  SceneFadeTime = 0.4f;
constexpr size_t LongestKey    = 256;

// A saved place is put on the ground below it.
constexpr float GroundProbeLift   = 0.1f;
constexpr float GroundProbeLength = 4;

void QueueAndForget(std::span<std::string> lines)
{
    // Each slot is emptied before the console sees its line, so a line that is put there in the
    // meantime isn't wiped.
    for (std::string& line : lines) {
        if (!line.empty())
            gData.Cons->InterpretLine(std::exchange(line, {}));
    }
}

/// Nothing near bars his way, and no post stands between him and the eye behind him, where it would hide half the picture.
bool HasFreeView(World_K* world, const Vec3f& eyes, const Vec3f& ahead)
{
    constexpr float sight = 1.5f, halfWidth = 0.6f, stride = 0.02f;

    if (IsSceneryBetween(world, eyes, eyes + ahead * sight))
        return false;
    const Vec3f side = K_UpAxis.Cross(ahead);
    // Tries the eye at full distance first, then closer. The first distance that no scenery blocks
    // decides the answer; the nearer ones are then not looked at.
    for (const float back : { 1.0f, 0.6f, 0.3f }) {
        const Vec3f eye = eyes - ahead * back;
        if (IsSceneryBetween(world, eyes, eye))
            continue;  // a wall brings it nearer
        // A fan of about sixty rays, from 0.6 on one side of his head to 0.6 on the other, all
        // meeting at the eye. They start 0.02 apart and draw together, so a post wider than that
        // can't slip between them.
        for (float aside = -halfWidth; aside <= halfWidth; aside += stride)
            if (IsSceneryBetween(world, eyes + side * aside, eye))
                return false;
        return true;
    }
    // Blocked at all three distances, there is a wall at his back and not a post, which doesn't
    // count against the view.
    return true;
}

/// Whoever walked up to a wall or a post before the game was saved turns away from it.
Quat TurnToOpen(World_K* world, const Vec3f& position, const Quat& rotation)
{
    constexpr float eyeHeight = 0.2f, sight = 1.5f;

    const Vec3f eyes = position + K_UpAxis * eyeHeight;
    // All eight turns are tried strictly before any is tried loosely, so an about-turn with a free
    // view wins over staying put with only a free way ahead. The saved direction comes first in
    // each round.
    for (const bool isStrict : { true, false })  // in a narrow place a way ahead is enough
        for (const float turn : { 0.0f, K_Pi, K_Pi / 2, -K_Pi / 2, K_Pi / 4, -K_Pi / 4, 3 * K_Pi / 4, -3 * K_Pi / 4 }) {
            const Quat  turned = Quat::SetAxisAngle(turn, K_UpAxis) * rotation;
            const Vec3f ahead  = turned.RotateVec3(K_ForwardAxis);
            if (isStrict ? HasFreeView(world, eyes, ahead) : !IsSceneryBetween(world, eyes, eyes + ahead * sight))
                return turned;
        }
    return rotation;
}

/// One player's mishap doesn't hold up the others.
bool IsNobodyInControl()
{
    // A player without a mover counts as in control, so he keeps the answer false. An empty list
    // gives true, which blocks the game.
    return std::ranges::all_of(Friends_G::GetPlayers(), [](const Player_G* player) {
        const CreaturesMove_G* const mover = player->GetCreatureMover();
        return mover && mover->HasStateFlags(StateFlag::NoControl);
    });
}

bool HasCutSceneToWatch(const Game_K& game)
{
    const LevelData_G* level = ScriptMgr().CurrentLevel.Get();
    for (int slot = 0; slot < game.GetRtcAgentCount(); ++slot) {
        const RtcAgent_K* const agent = game.GetRtcAgent(slot);
        const auto* const       scene = dynamic_cast<const RtcScriptAgent_G*>(agent);
        // Only a script agent can say that its scene is over; another kind counts for as long as
        // it has a scene.
        if (!agent || !agent->GetRtc() || (scene && scene->IsOver()))
            continue;
        const CutSceneEntry* entry = level ? level->GetCutScene(level->FindCutScene(agent->GetRtcName())) : nullptr;
        // A scene that the level has no entry for counts as one to watch, and so does any scene
        // while no level is known.
        if (!entry || !entry->LetsPlayerAct())
            return true;
    }
    return false;
}

}  // namespace

void LevelAgent_G::Init()
{
    Agent_K::Init();
    // Messages that change the level may come while a menu holds the pause, and
    // ChangeLevelBehavior is what ends it.
    AgentFlags.Set(AgentFlag::RunsWhilePaused);
    Manipulator = gData.ClassMgr->New<LevelManipulator_G>("LevelManipulator_G");
    Manipulator->Activate();
}

void LevelAgent_G::Reset()
{
    // Only the saved place is dropped. What is meant for the next level has to survive a reset.
    PlacePlayer = false;
}

bool LevelAgent_G::MarkUsed()
{
    if (!Agent_K::MarkUsed())
        return false;
    Manipulator->MarkUsed();
    return true;
}

bool LevelAgent_G::IsGameplayBlocked() const
{
    const ScriptManager_G& script = ScriptMgr();
    const Game_K* const    game   = script.GetFirstGame();
    // A missing game must return here, since the last test dereferences it. That test walks
    // through all scenes and so comes at the end.
    if (!game || LevelTime < SettlingTime || script.MissionMgr->After.IsUnderWay() || script.Paused)
        return true;
    if (!script.GetPlayer() || gData.MovieMgr->IsPlaying() || IsNobodyInControl())
        return true;
    return IsHeldByHud() || gData.ClassMgr->IsAsynchCheckRunning() || HasCutSceneToWatch(*game);
}

bool LevelAgent_G::IsHeldByHud() const
{
    return Fade::IsRunning() || Fade::AreBandsOpen() || ScriptMgr().Hud->Signal.IsHoldingGame();
}

// ---- The level that is played ------------------------------------------------------------------------

void LevelAgent_G::OnLevelStart()
{
    const ScriptManager_G& script = ScriptMgr();
    if (!Movie.empty())
        gData.Cons->Execute(Lines::ChoosePlayMovie(std::exchange(Movie, {})));
    if (const Player_G* player = script.GetPlayer()) {
        StartPosition = player->GetNode()->GetWorldPosition();
        StartRotation = player->GetNode()->WorldRot;
    }
    script.PrintLevelStats();
    LevelTime = 0;
    QueueAndForget(LevelStartLines);
    // Both names are taken out even if the scene then can't be played, so they don't turn up in a
    // later level.
    const std::string scene = std::exchange(StartCutScene, {}), dummy = std::exchange(StartCutSceneDummy, {});
    // The dark is held only for a scene that really started, because AfterCutScene is what lets it
    // go.
    if (!scene.empty() && script.CurrentLevel && PlayRtcByName(scene, script.CurrentLevel->WorldName, dummy))
        Fade::Hold(Dark::Scene);  // there may be a menu before it
}

void LevelAgent_G::OnPlayerRegistered(Agent_K& player)
{
    // The flag is used up by the first player to register, even in a replay, where he isn't moved.
    if (std::exchange(PlacePlayer, false) && !IsReplayMode()) {
        PlaceAtSavedPosition(player);
        AfterMission::Get().TellTaskAgain();
    }
}

void LevelAgent_G::PlaceAtSavedPosition(Agent_K& player) const
{
    const GameMgr_G& saved = *ScriptMgr().GameMgr;
    Node_K&          node  = *player.GetNode().Get();

    Vec3f   position = saved.SavedPosition + K_UpAxis * GroundProbeLift;
    Segment probe;
    // The ray starts 0.1 above the saved place, so that feet level with the ground still hit it,
    // and ends 3.9 below.
    probe.Set(position, position - K_UpAxis * GroundProbeLength);
    CollisionHit_K hit;
    World_K* const world = node.GetWorld();
    if (!world || !world->QueryRay(probe, hit, { SurfaceFlag::StopsCamera, HitKind::SolidsAndBones }, {}))
        return;  // nothing to stand on: the level was another one when the game was saved
    // Only the height comes from the hit; the rest stays as saved.
    position.y = hit.Point.y;
    node.SetWorldPositionRotation(position, TurnToOpen(world, position, saved.SavedRotation));
    node.UpdateTransform();
}

void LevelAgent_G::AfterCutScene() const
{
    Fade::LetGo(Dark::Scene);
    Fade::EndShow(SceneFadeTime);
}

// ---- The next one --------------------------------------------------------------------------------------

void LevelAgent_G::PlayLevelByIndex(int levelIndex)
{
    const LevelData_G* const level = ScriptMgr().GetLevel(levelIndex);
    if (!level) {
        Console_K::PrintError("No level %d", levelIndex);
        // A fade held for the level that should have come would otherwise leave the screen dark.
        return ScriptMgr().Hud->ReleaseHeldFade();
    }
    Fade::Out(0);
    gData.Cons->InterpretLine(Lines::PlayLevel(level->Code));
}

void LevelAgent_G::PlayLevelBehavior()
{
    // Message values are floats and are rounded to the nearest index: 2.6 gives 3. Values outside
    // the list become -1, which ends in the error message of PlayLevelByIndex.
    const bool isIndex = CurrentValue > -1 && CurrentValue < static_cast<float>(ScriptMgr().Levels.size());
    PlayLevelByIndex(isIndex ? static_cast<int>(std::floor(CurrentValue + 0.5f)) : -1);
}

void LevelAgent_G::ChangeLevelBehavior()
{
    K_EndPause();
    // Taken before the level is looked up, so a wrong index doesn't leave the scene for a later
    // change.
    const std::string cutScene = std::exchange(NextCutScene, {});
    if (const LevelData_G* level = ScriptMgr().GetLevel(NextLevelIndex))
        gData.Cons->Execute(Lines::PlayLevel(level->Code, Character, "NONE", cutScene));
}

void LevelAgent_G::BackToMenu()
{
    ScriptMgr().PlayLevel("MENU02");
    gData.Cons->InterpretLine(Lines::UnPauseFade());
}

void LevelAgent_G::SetNextLevel(int levelIndex, std::string_view cutScene)
{
    // Nothing is played yet. Leaving out the scene clears one that an earlier call had set.
    NextLevelIndex = levelIndex;
    NextCutScene   = cutScene;
}

void LevelAgent_G::SetStartCutScene(std::string_view name, std::string_view fatherDummy)
{
    StartCutScene      = name;
    StartCutSceneDummy = fatherDummy;
}

void LevelAgent_G::RunMenuExitLines()
{
    QueueAndForget(MenuExitLines);
}

void LevelAgent_G::QueueAtLevelStart(std::string_view line)
{
    // There are four slots; a fifth line before the next start is reported and dropped.
    const auto free = std::ranges::find_if(LevelStartLines, &std::string::empty);
    if (free != LevelStartLines.end())
        *free = line;
    else
        Console_K::PrintError("Too many lines at level start: %.*s", static_cast<int>(line.size()), line.data());
}

// ---- Text values -----------------------------------------------------------------------------------------

void LevelAgent_G::SetTextValue(Name_K key, std::string_view text)
{
    // Replacing a known key keeps one entry for each, which the search relies on.
    const auto known = std::ranges::find(TextValues, key, &TextValue::Key);
    if (known != TextValues.end())
        known->Text = text;
    else
        TextValues.push_back({ key, std::string(text) });
}

// The pointer leads into the vector, so it holds only until a value is added or removed.
const std::string* LevelAgent_G::FindTextValue(Name_K key) const
{
    const auto known = std::ranges::find(TextValues, key, &TextValue::Key);
    return known == TextValues.end() ? nullptr : &known->Text;
}

void LevelAgent_G::RemoveTextValue(Name_K key)
{
    std::erase_if(TextValues, [&](const TextValue& value) { return value.Key == key; });
}

bool LevelAgent_G::ExpandText(std::string_view source, std::string& destination) const
{
    destination   = std::string(source);
    bool replaced = false;
    for (size_t open = destination.find('{'); open != std::string::npos;) {
        const size_t close = destination.find('}', open);
        if (close == std::string::npos || close - open - 1 > LongestKey)
            return false;
        const std::string* value = FindTextValue(K_NameCrc(destination.substr(open + 1, close - open - 1)));
        // The rest of the text stays as it is, braces included.
        if (!value)
            break;
        destination.replace(open, close + 1 - open, *value);
        replaced = true;
        // With "3" for apples, "{apples} to go" becomes "3 to go" and the search goes on at index
        // 1. Going on behind the value keeps braces inside it from being expanded, which could
        // otherwise run forever.
        open     = destination.find('{', open + value->size());
    }
    return replaced;
}

std::string LevelAgent_G::ExpandText(std::string_view source) const
{
    std::string expanded;
    ExpandText(source, expanded);
    return expanded;
}
