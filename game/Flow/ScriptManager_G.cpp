// The script manager's own life, and what everybody asks it. Levels, games and progress have sources of their own.
#include "Flow/ScriptManager_G.h"

#include "Animation/AnimationManager_K.h"
#include "Animation/Skel_K.h"
#include "Creatures/DorvauxMove.h"
#include "Creatures/Player_G.h"
#include "Flow/Commands/GameCommands.h"
#include "Flow/GameClasses.h"
#include "Flow/GameLights.h"
#include "Flow/GameLogicAgent_G.h"
#include "Flow/LevelAgent_G.h"
#include "Flow/LevelManipulator_G.h"
#include "Flow/Lines.h"
#include "Flow/SceneManagerList.h"
#include "Flow/VibrationManager_C.h"
#include "Games/GameManager_K.h"
#include "Games/Game_K.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Movement/PlayerMove_G.h"
#include "Progress/DialogGroup_G.h"
#include "Progress/GameDefinitions.h"
#include "Progress/GameMgr_G.h"
#include "Progress/IsToBePlayed.h"
#include "Progress/UnLock_G.h"
#include "Rendering/Renderer_K.h"
#include "Scene/World_K.h"
#include "Services/SoundManager_K.h"

#include <algorithm>
#include <utility>

namespace {

// Their order gives them their numbers, behind the engine's own.
constexpr const char* BoneNames[] = {
    "SPINE",      "SPINE1",       "SPINE2",    "SPINE3",       "LEFTSHOULDER", "LEFTARM",   "LEFTFOREARM", "LEFTHAND", "RIGHTSHOULDER",
    "RIGHTARM",   "RIGHTFOREARM", "RIGHTHAND", "NECK",         "HEAD",         "LEFTUPLEG", "LEFTLEG",     "LEFTFOOT", "LEFTTOEBASE",
    "RIGHTUPLEG", "RIGHTLEG",     "RIGHTFOOT", "RIGHTTOEBASE", "TONGUE",       "HOOK",      "PELVIS",      "TAIL5",    "SCALE_CONTROL",
};
constexpr const char* AttachmentNames[] = { "CLOTHE1", "CLOTHE2", "CLOTHE3", "CLOTHE4", "CLOTHE5", "BOMBE", "BALLON" };

constexpr FixedLightColors SmellViewColors{ { 0.4f, 0.1f, 0.5f }, { 0.4f, 0.4f, 0.4f }, { 1, 1, 0 }, { 1, 1, 0 } };

constexpr const char* ForbiddenNames[] = { "ARSE", "BITCH", "CUNT", "DICK", "FUCK", "PISS", "SHIT" };

template <class T>
void Create(HandleTo<T>& manager, const char* className)
{
    manager = HandleTo<T>(gData.ClassMgr->NewObjectByName(className));
}

// The same CRC serves as the class and as the object's own name.
template <class T>
void CreateNamed(HandleTo<T>& manager, const char* className)
{
    manager = HandleTo<T>(gData.ClassMgr->NewObjectNamed(K_NameCrc(className), K_NameCrc(className)));
}

void Mark(Handle_K handle)
{
    if (BaseObject_K* object = handle.GetObject())
        object->MarkUsed();
}

template <class T>
void Mark(const std::vector<HandleTo<T>>& handles)
{
    for (const Handle_K handle : handles)
        Mark(handle);
}

// Both forms of Mark must stand above this template, because ordinary name lookup from a template
// sees just what is declared before it.
template <class... Handles>
void MarkAll(const Handles&... handles)
{
    (Mark(handles), ...);
}

}  // namespace

// These four are const pointers and so must be made here. The managers that are made by class name
// wait for Init, which registers their classes first.
ScriptManager_G::ScriptManager_G()
    : GameMgr(std::make_unique<GameMgr_G>()), Unlocks(std::make_unique<UnLock_G>()), Definitions(std::make_unique<GameDefinitions>()),
      Lights(std::make_unique<GameLights>())
{
    RegisterCheatCommands();
}

ScriptManager_G::~ScriptManager_G()
{
    // ReleaseEngineClassTables may have freed them already, so this call must bear being repeated.
    FreeGameClassTables();
}

// The game's classes must be registered before the level agent and the managers are made by name.
void ScriptManager_G::Init()
{
    ABC_ScriptManager::Init();
    RegisterGameClasses();
    LevelAgent = HandleTo<LevelAgent_G>(NewAgentOfClassName("LevelAgent_G"));
    GameMgr->Init();
    // A name put into the middle of the list would change the numbers of all that follow, so new
    // ones belong at its end.
    for (const char* name : BoneNames)
        gData.AnimationMgr->AddBoneName(K_NameCrc(name));
    for (const char* name : AttachmentNames)
        gData.AnimationMgr->AddNodeName(K_NameCrc(name));
    CreateManagers();
    ResetProgress();
    gData.MainRdr->SetLightColours(SmellViewColors);
}

void ScriptManager_G::CreateManagers()
{
    Create(SaveSlots, "MemoryCardManager_C");
    Create(PadChecker, "PaddleChecker_G");
    Create(Hud, "GlobalInGameDatas_G");
    Create(VibrationMgr, "VibrationManager_C");
    Create(MusicMgr, "MusicManager_G");
    CreateNamed(LoadingScreen, "LoadingDraw_C");
    CreateNamed(Overlay, "PermanentDraw");
    Create(MissionMgr, "MissionManager_G");
    Create(CharacterLights, "PersoLight_G");
    for (const SceneManagerRow& row : SceneManagerList) {
        // The row of the enemies has no class to make an object from, so its handle is left alone
        // here.
        if (row.Class)
            row.GetHandle(*this) = gData.ClassMgr->NewObjectByName(row.Class);
    }

    // The handles have different types, so they pass through the plain handle to reach the
    // Activate that they share.
    for (const Handle_K manager : std::initializer_list<Handle_K>{ SaveSlots, PadChecker, VibrationMgr, MusicMgr })
        HandleTo<Manipulator_K>(manager)->Activate();
}

void ScriptManager_G::ReleaseEngineClassTables()
{
    ABC_ScriptManager::ReleaseEngineClassTables();
    FreeGameClassTables();
}

// A new manager that lasts the whole run must be named here or get a row with a class in
// SceneManagerList, or nothing in this class marks it. Handles without an object are passed over.
void ScriptManager_G::MarkUsed()
{
    ABC_ScriptManager::MarkUsed();
    MarkAll(LogicAgents, DialogGroups, LevelAgent, Hud, SaveSlots, PadChecker, VibrationMgr, LoadingScreen, Overlay, MissionMgr,
            CharacterLights, MusicMgr, Levels, Story, Characters);
    for (const SceneManagerRow& row : SceneManagerList) {
        if (row.Class)
            Mark(row.GetHandle(*this));
    }
    Lights->MarkUsed();
}

// A pause stops the platform clock and the play time, while the lights, the dialog countdowns and
// the level time go on. Init must have made the level agent before the first call.
void ScriptManager_G::Update(float dt)
{
    ABC_ScriptManager::Update(dt);
    Lights->Update(dt);
    if (!Paused) {
        AdvancePlatformClock(dt);
        GameMgr->UpdatePlayTime(dt);
    }
    for (const HandleTo<DialogGroup_G> group : DialogGroups) {
        // A countdown may end a little below 0, for example 0.01 less a step of 0.03 gives -0.02,
        // so readers should not test for exactly 0.
        if (group->Countdown > 0)
            group->Countdown -= dt;
    }
    LevelAgent->LevelTime += dt;
}

// With a period of 4, a clock at 3.9 and a step of 0.2, the clock goes to 4.1 and then to 0.1.
// Keeping the remainder, instead of starting again at 0, saves the platforms from drifting. One
// subtraction is enough as long as a step is shorter than the period.
void ScriptManager_G::AdvancePlatformClock(float dt)
{
    if (PlatformPeriod <= 0)
        return;
    PlatformClock += dt;
    if (PlatformClock > PlatformPeriod)
        PlatformClock -= PlatformPeriod;
}

// ---- Who is there --------------------------------------------------------------------------------------

Game_K* ScriptManager_G::GetFirstGame() const
{
    return gData.GameMgr ? gData.GameMgr->GetGame(0) : nullptr;
}

int ScriptManager_G::GetNbPlayers() const
{
    const Game_K* game = GetFirstGame();
    return game ? game->GetPlayerSlotCount() : 0;
}

Player_G* ScriptManager_G::GetPlayer(int player) const
{
    // Without a game manager there are 0 players, so this also returns before the loop below would
    // use the null pointer.
    if (player >= GetNbPlayers() || player < 0)
        return nullptr;
    // The first game sets how many places there are, but the character may stand in any game. The
    // kind is tested first because the static cast checks nothing.
    for (int index = 0; index < gData.GameMgr->GetGameCount(); ++index) {
        const Game_K* game = gData.GameMgr->GetGame(index);
        if (Agent_K* agent = game ? game->GetCharacter(player) : nullptr; agent && agent->Kind.Has(AgentKind::Player))
            return static_cast<Player_G*>(agent);
    }
    return nullptr;
}

// Answers the first match in order of registration, whatever its kind.
LogicAgent_G* ScriptManager_G::FindLogicAgentOfGame(HandleTo<Game_K> game) const
{
    const auto found = std::ranges::find_if(LogicAgents, [&](HandleTo<LogicAgent_G> agent) { return agent->GetGame() == game; });
    return found == LogicAgents.end() ? nullptr : found->Get();
}

// Goes on past other logic agents of the same game until one has the kind that makes the cast
// valid.
GameLogicAgent_G* ScriptManager_G::FindGameLogicAgentOfGame(HandleTo<Game_K> game) const
{
    for (const HandleTo<LogicAgent_G> agent : LogicAgents) {
        if (agent->GetGame() == game && agent->Kind.Has(AgentKind::GameLogic))
            return static_cast<GameLogicAgent_G*>(agent.Get());
    }
    return nullptr;
}

// Asks just the first logic agent of each game, and the first of those that is of the level kind
// wins.
GameLogicAgent_G* ScriptManager_G::GetGameLogicAgent() const
{
    for (int index = 0; gData.GameMgr && index < gData.GameMgr->GetGameCount(); ++index) {
        if (LogicAgent_G* agent = FindLogicAgentOfGame(gData.GameMgr->GetGame(index)); agent && agent->GetKind() == LogicKind::Level)
            return static_cast<GameLogicAgent_G*>(agent);
    }
    return nullptr;
}

// Registering an agent again changes nothing. The game is set and the agent listed before
// OnRegisterInGame runs, so that call can already find the agent through this manager.
void ScriptManager_G::RegisterLogicAgent(LogicAgent_G& agent, Game_K& game)
{
    if (std::ranges::find(LogicAgents, &agent, &HandleTo<LogicAgent_G>::Get) != LogicAgents.end())
        return;
    agent.SetGame(&game);
    LogicAgents.push_back(&agent);
    game.AddAgent(&agent);
    agent.OnRegisterInGame(&game);
}

LevelManipulator_G* ScriptManager_G::GetLevelManipulator() const
{
    return LevelAgent->Manipulator.Get();
}

bool ScriptManager_G::IsGameplayBlocked() const
{
    return LevelAgent->IsGameplayBlocked();
}

// Each link may be missing: the logic agent, a companion that moves, and a mover of this class.
// Callers must expect null.
DorvauxMove* ScriptManager_G::GetDorvauxMove() const
{
    const GameLogicAgent_G* logic     = GetGameLogicAgent();
    const auto*             companion = logic ? dynamic_cast<MovingAgent_K*>(logic->Companion.Get()) : nullptr;
    return companion ? dynamic_cast<DorvauxMove*>(companion->GetMover().Get()) : nullptr;
}

// Counts on from game to game and leaves out empty handles: with 3 and 2 agents, index 4 is the
// second agent of the second game. A number may mean another agent once agents come or go, so it
// shouldn't be stored. A negative index finds nothing.
Agent_K* ScriptManager_G::GetObjectByIndex(int index) const
{
    for (int number = 0; number < gData.GameMgr->GetGameCount(); ++number) {
        for (const HandleTo<Agent_K> agent : gData.GameMgr->GetGame(number)->GetAgents()) {
            if (agent && index-- == 0)
                return agent.Get();
        }
    }
    return nullptr;
}

Node_K* ScriptManager_G::FindFriendNode(Name_K name) const
{
    const auto& allies = Friends_G::GetAllies();
    for (const Friends_G* ally : allies) {
        if (gData.ClassMgr->GetClassRecord(ally->GetHandle())->Class == name)
            return ally->GetNode().Get();
    }
    // The search by name covers just the world of the first ally, and without allies there is no
    // world to search.
    const Node_K*  first = allies.IsEmpty() ? nullptr : allies[0].GetNode().Get();
    const World_K* world = first ? first->GetWorld() : nullptr;
    return world ? world->FindNodeByName(name).Get() : nullptr;
}

int ScriptManager_G::FindBoneIndex(Name_K name, const Skel_K& skeleton) const
{
    return skeleton.FindBoneIndex(name);
}

// Asks the first player's mover in every game, and passes over movers of another class.
void ScriptManager_G::MovePlayerTo(const Vec3f& position)
{
    for (int index = 0; index < gData.GameMgr->GetGameCount(); ++index) {
        if (auto* mover = dynamic_cast<PlayerMove_G*>(gData.GameMgr->GetGame(index)->GetPlayerMover(0)))
            mover->RequestTeleport(position);
    }
}

// ---- Pads, HUD and talk ------------------------------------------------------------------------------------

bool ScriptManager_G::Vibrate(HandleTo<Agent_K> player, Vibration pattern, int priority)
{
    return VibrationMgr->StartVibration(player, pattern, priority);
}

void ScriptManager_G::StopVibrations()
{
    VibrationMgr->StopAllVibrations();
}

// Stops what runs before the switch goes off, so no pattern is left running. Enabling them again
// does not restart it.
void ScriptManager_G::DisableVibrations()
{
    StopVibrations();
    VibrationMgr->Enabled = false;
}

void ScriptManager_G::EnableVibrations()
{
    VibrationMgr->Enabled = true;
}

bool ScriptManager_G::AreVibrationsEnabled() const
{
    return VibrationMgr->Enabled;
}

void ScriptManager_G::PlayHudSound(HudSound sound)
{
    // A sound that isn't set has no valid entry, and is skipped silently.
    if (Hud->Sounds.Get(sound).IsValid())
        gData.SoundMgr->StartVoice(nullptr, {}, Hud->Sounds.Get(sound));
}

void ScriptManager_G::PlayHudSoundOnce(HudSound sound)
{
    // Voices of the HUD are started without an owner, so the questions and stops must pass null as
    // well to mean the same voice.
    if (!gData.SoundMgr->IsPlaying(Hud->Sounds.Get(sound), nullptr))
        PlayHudSound(sound);
}

void ScriptManager_G::StopHudSound(HudSound sound)
{
    if (Hud->Sounds.Get(sound).IsValid())
        gData.SoundMgr->Stop(Hud->Sounds.Get(sound), nullptr);
}

int ScriptManager_G::UpdateInterfacesToBeDrawn()
{
    for (int index = 0; index < GetNbPlayers(); ++index) {
        if (const Player_G* player = GetPlayer(index); player && player->GetHud())
            player->GetHud()->UpdateInterfacesToBeDrawn();
    }
    // The answer counts places, including those without a player or a HUD that were passed over
    // above.
    return GetNbPlayers();
}

DialogGroup_G& ScriptManager_G::AddDialogGroup(Name_K key, float chance, float talkTime, bool forced, float repeatDelay, float talkDelay)
{
    // The reference is to the group itself and not to its handle in the list, so it stays good
    // when the list grows. The group's position there is the index that AddDialogGroupLine
    // expects.
    DialogGroup_G& group = *DialogGroups.emplace_back(gData.ClassMgr->New<DialogGroup_G>("DialogGroup_G")).Get();
    group.Key            = key;
    group.Chance         = chance;
    group.TalkTime       = talkTime;
    group.IsForced       = forced;
    group.RepeatDelay    = repeatDelay;
    group.TalkDelay      = talkDelay;
    return group;
}

// An index out of range throws, and so does a negative one, which the cast turns into a huge
// number. The group is shuffled again after each line, so that the new one gets its place in the
// order.
void ScriptManager_G::AddDialogGroupLine(int index, int textId)
{
    DialogGroup_G& group = *DialogGroups.at(static_cast<size_t>(index)).Get();
    group.Texts.push_back(textId);
    group.Shuffle();
}

// The question itself sets the mark, so ask it just when the answer is acted upon. A class without
// a mark is never new.
bool IsNewToPlayer(Name_K classId, std::span<ClassMark> marks)
{
    const auto mark = std::ranges::find(marks, classId, &ClassMark::Class);
    return mark != marks.end() && !std::exchange(mark->Shown, true);
}

// The list holds a text once for each time it was told. With times at 2, the first two calls find
// 0 and 1 entries and answer true, and the third finds 2 and answers false.
bool IsNewToPlayer(int textId, int times)
{
    std::vector<int>& told  = ScriptMgr().TextsTold;
    const bool        isNew = std::ranges::count(told, textId) < times;
    if (isNew)
        told.push_back(textId);
    return isNew;
}

void ShowTextInfoOnce(Name_K classId, int textId, std::span<ClassMark> marks)
{
    // This marks the class as shown before the box is asked for, so later calls end here.
    if (!IsNewToPlayer(classId, marks))
        return;
    gData.Cons->InterpretLine(Lines::AddTextInfos(-1, textId));
    gData.Cons->InterpretLine(Lines::Void());
}

// Compares whole names without regard to case, so a longer name that merely contains one of the
// words passes.
bool IsForbiddenName(std::string_view name)
{
    return std::ranges::any_of(ForbiddenNames, [&](const char* word) { return K_StrICmp(word, name) == 0; });
}
