/*
 * Makes a volume the way out to another level. On registration the node's name is looked up among
 * the levels' world names, which gives an index, and the node's defines set the options. A player
 * who comes in either leaves at once or raises HasToAsk, which OnStay turns into a yes/no dialog
 * as soon as he has landed. Leave reads the defines once more for the character and the start
 * point, pauses, and posts the level change to arrive when the fade is over.
 */
#include "Volumes/ChangeLevelVolumeAgent_G.h"

#include "Creatures/Player_G.h"
#include "Flow/Defines.h"
#include "Flow/LevelAgent_G.h"
#include "Flow/Lines.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Interface/Fade.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Progress/LevelAdvancement_G.h"
#include "Progress/LevelData_G.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "Vocabulary/Messages.h"
#include "Volumes/Visitors.h"

#include <bit>

namespace {

constexpr float FadeTime     = 0.3f;
constexpr int   AsksForLevel = 0;  // tells the yes/no dialog what it is about

/// -1: none.
int FindLevelNamed(Name_K name)
{
    // The first index without a level ends the search, so the list must have no gaps.
    for (int i = 0; const LevelData_G* const level = ScriptMgr().GetLevel(i); ++i)
        if (K_NameCrc(level->WorldName) == name)
            return i;
    return -1;
}

}  // namespace

void ChangeLevelVolumeAgent_G::OnRegisterInGame(HandleTo<Game_K> game)
{
    static constexpr DefineKey<ChangeLevelVolumeAgent_G> keys[] = {
        { "WITHMENU",
          [](ChangeLevelVolumeAgent_G& exit, const DefineLine& line) {
              exit.WithMenu = true;
              exit.Question = line.Int();
          } },
        { "ONLYWHENMISSION", [](ChangeLevelVolumeAgent_G& exit,
                                const DefineLine& line) { exit.Mission = ScriptMgr().IsMissionConditionMet(line.Text(0), line.Text(1)); } },
        { "NOSMELLO", &ChangeLevelVolumeAgent_G::NoSmell },
    };

    VolumeAgent_K::OnRegisterInGame(game);
    All.Add(*this);
    // Without a node, or under a name that no level has, this is -1 and ActivateVolume ignores
    // whoever comes.
    Destination = Node ? FindLevelNamed(Node->GetNameId()) : -1;
    ReadAgentDefines(Node.Get(), keys, *this);
    const bool isStory = MissionManager_G::Get().IsToldAsStory();
    // The index is tested before GetLevel is dereferenced. It also vouches for the node, which
    // Unbar uses without a test.
    if (Destination >= 0 && isStory && ScriptMgr().GetLevel(Destination)->GetAdvancement().Opened)
        Unbar();
}

void ChangeLevelVolumeAgent_G::OnUnRegisterFromGame(HandleTo<Game_K> game)
{
    All.Remove(*this);
    VolumeAgent_K::OnUnRegisterFromGame(game);
}

void ChangeLevelVolumeAgent_G::Unbar()
{
    for (Node_K* son = Node->FirstSon; son; son = son->NextBrother) {
        // A volume under any other name than "OPEN" stays as it is.
        auto* const volume = dynamic_cast<CollisionVol_K*>(son->Object);
        if (!volume)
            son->RemoveFromWorld(false);
        else if (son->GetNameId() == K_NameCrc("OPEN"))
            volume->StartAnims();
    }
}

bool ChangeLevelVolumeAgent_G::AsksAlways() const
{
    // With a mission given, WITHMENU counts only while that mission is found; a negative index
    // means it isn't running.
    return WithMenu && (!Mission || MissionManager_G::Get().FindMissionIndex(Mission) >= 0);
}

int ChangeLevelVolumeAgent_G::ActivateVolume(HandleTo<Agent_K> agent)
{
    const bool isStory = MissionManager_G::Get().IsToldAsStory();  // a match, or a game of the shop, stays where it is played
    if (Destination < 0 || !isStory || !IsOfKind(agent, AgentKind::Player))
        return 0;
    // With WITHMENU in force isVisit is false, and the way he looks doesn't matter. Without it, a
    // chosen level makes this a visit, and he is asked only when he faces outward.
    const bool asks = AsksAlways(), isVisit = !asks && ScriptMgr().LevelAgent->ChosenLevel;
    if (isVisit && !IsGoingOut(*agent.Get()))
        return 0;  // he has said no, and turns back
    HasToAsk = asks || isVisit;
    HasToAsk ? OnStay(agent) : Leave();
    return 0;
}

void ChangeLevelVolumeAgent_G::OnStay(HandleTo<Agent_K> agent)
{
    const auto* const mover = MoverOfVisitor<CreaturesMove_G>(agent, AgentKind::Player);
    Player_G* const   first = ScriptMgr().GetPlayer();
    // While he is in the air HasToAsk stays set, and a later call tries again.
    if (!HasToAsk || !mover || mover->IsJumping() || !mover->HasFlag(MoverFlag::Landed) || !first)
        return;
    // Lowered before the menu opens, or the next call would open it again. Coming in anew raises
    // it.
    HasToAsk = false;
    first->OpenGameMenu(MenuMode::YesNo,
                        { { std::bit_cast<int>(GetHandle().GetWord()), Destination, AsksForLevel, AsksAlways() ? Question : 0 } });
}

bool ChangeLevelVolumeAgent_G::IsGoingOut(const Agent_K& agent) const
{
    // The cast holds only because ActivateVolume has let nobody but players through.
    const CreaturesMove_G* const mover = static_cast<const Creatures_G&>(agent).GetCreatureMover();
    // Only the sign counts: 60 degrees off the node's forward axis is still out, 120 is back in.
    return mover && Node && mover->GetForwardXZ().DotProduct(Node->WorldRot.RotateVec3(K_ForwardAxis)) > 0;
}

void ChangeLevelVolumeAgent_G::Leave()
{
    const LevelData_G& level      = *ScriptMgr().GetLevel(Destination);
    LevelAgent_G&      levelAgent = *ScriptMgr().LevelAgent.Get();

    PrepareLevelChange();
    K_BeginPause();
    // A movie is queued only for a level without an entry cut scene; that scene is handed to
    // SetNextLevel instead.
    if (level.EntryCutScene.empty() && !level.Movie.empty())
        gData.Cons->Execute(Lines::ChoosePlayMovie(level.Movie));
    levelAgent.SetNextLevel(Destination, level.EntryCutScene);

    Fade::Out(FadeTime);
    ScriptMgr().PostDelayedMessage(MsgChangeLevel, levelAgent, FadeTime);
    levelAgent.PlacePlayer = false;
}

void ChangeLevelVolumeAgent_G::PrepareLevelChange() const
{
    static constexpr DefineKey<LevelAgent_G> keys[] = {
        { "CHARACTER", &LevelAgent_G::Character },
        { "START_BASE", [](LevelAgent_G&, const DefineLine& line) { gStartPoint = "_" + line.Text(); } },
    };

    LevelAgent_G& levelAgent = *ScriptMgr().LevelAgent.Get();
    // The defaults come first and the defines overwrite them. A start point left by another exit
    // is thus dropped, and START_BASE "A" gives "_A".
    levelAgent.Character     = ScriptMgr().GetCharacterName(0);
    gStartPoint.clear();
    ReadDefines(GetNodeDefines(Node.Get()), keys, levelAgent);
}
