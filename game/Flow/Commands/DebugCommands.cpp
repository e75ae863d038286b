// For developers at the console: displays, teleports, listings and tuning.
#include "Creatures/EnemyGenerator_G.h"
#include "Creatures/Player_G.h"
#include "Flow/Commands/CommandWords.h"
#include "Flow/Commands/GameCommands.h"
#include "Flow/Lines.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/Fade.h"
#include "Kernel/Parameters_K.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Progress/LevelAdvancement_G.h"
#include "Progress/LevelData_G.h"
#include "Scene/World_K.h"
#include "Services/NetManager_K.h"

#include <algorithm>

namespace {

// Where FindParameterBase stops searching, and the base that SetPlayerParameter uses when there is
// no player.
constexpr int FirstCreatureParameter = 10000;

// ---- Teleports -----------------------------------------------------------------------------------------

void ActiveTeleport()
{
    ScriptMgr().Debug.Teleport.IsActive ^= true;
}

/// Number or name.
bool GotoDummyTeleport(const CommandWords& words)
{
    if (words.GetCount() != 1)
        return Refuse();
    auto&      teleport = ScriptMgr().Debug.Teleport;
    // The first character alone decides. "12" sets Index to 12 and empties Name; "Dock" sets Index
    // to the ByName marker and keeps the text. A node whose name begins with a digit therefore
    // can't be reached by name here.
    const bool isNumber = words[1][0] >= '0' && words[1][0] <= '9';
    teleport.Index      = isNumber ? words.Int(1) : teleport.ByName;
    teleport.Name       = isNumber ? std::string() : words[1];
    return true;
}

// Moves the player at once to a node of his own world, unlike GotoDummyTeleport, which only stores
// the request in the debug state.
void GotoDummyName(const CommandWords& words)
{
    Player_G* const player = ScriptMgr().GetPlayer();
    if (!player)
        return;
    Node_K& node = *player->GetNode().Get();
    if (const Node_K* place = player->GetGame()->GetWorld()->FindNodeByName(words.Name(1)).Get()) {
        if (CreaturesMove_G* const mover = player->GetCreatureMover())
            mover->Reset();  // he slides, rides and carries no further
        // The node takes the place's world position and rotation, and its transform is updated
        // before the camera is reset, so that the camera starts from where he now stands.
        node.SetWorldPositionRotation(place->GetWorldPosition(), place->WorldRot);
        node.UpdateTransform();
        player->ResetCamera();
    } else {
        Console_K::PrintError("No node %s", words[1].c_str());
    }
    // Reached whether or not the node was found, so that a mistyped name still brings the picture
    // back and ends what was pending in After. Without a player the function has returned before
    // this.
    Fade::In(Fade::UsualTime);
    ScriptMgr().MissionMgr->After.End();
}

// ---- Listings --------------------------------------------------------------------------------------------

void SeeStartedMissions()
{
    ScriptMgr().MissionMgr->PrintMissions();
}

// Goes through the records of all levels and lists what is started but not yet won.
// SeeStartedMissions instead prints what the mission manager reports.
void SeeRunningMissions()
{
    for (const HandleTo<LevelData_G> level : ScriptMgr().Levels) {
        for (const MissionRecord& mission : level->GetAdvancement().Missions) {
            if (mission.IsStarted() && !mission.IsWon())
                Console_K::Print("-----> Mission %s", mission.GetName().c_str());
        }
    }
}

void InfoMissions()
{
    for (const MissionVolumeAgent_G* volume : MissionVolumeAgent_G::GetAll()) {
        // Volumes without a record are skipped. Indices count from 0 and are printed from 1, so
        // index 0 of a type shows as _1.
        if (const MissionRecord* mission = volume->GetRecord())
            Console_K::Print("Volume Mission %s_%d open:%d won:%d", GetMissionTypeEntry(mission->Type).Name, mission->Index + 1,
                             mission->IsOpen(), mission->IsWon());
    }
    SeeStartedMissions();
}

void SeeEnemies()
{
    for (int index = 0; index < Creatures_G::GetCreatureCount(); ++index) {
        const Creatures_G& creature = *Creatures_G::GetCreatureAt(index);
        CreaturesMove_G*   mover    = creature.GetCreatureMover();
        // Creatures without a mover or a node are left out, as both are read for the line; the
        // printed index may therefore have gaps. S is the length of the velocity, C is 1 when the
        // mover has the SweepsWorld flag.
        if (mover && creature.GetNode())
            Console_K::Print("Creature %d %d S:%f C:%d", index, static_cast<int>(creature.GetNode()->GetNameId()),
                             mover->GetVelocity().GetNorm(), mover->HasFlag(MoverFlag::SweepsWorld));
    }
}

void GetMemoryStats()
{
    ScriptMgr().PrintLevelStats();
}

/// Degrees about x, y and z; prints the turn for each order of the three.
void ConvertToQuat(const CommandWords& words)
{
    // Axis 0 reads argument 1, and so on. Degrees become radians: 90 * K_Pi / 180 is about 1.571.
    // A missing angle counts as 0 and gives no turn about its axis.
    constexpr Vec3f axes[] = { { 1, 0, 0 }, { 0, 1, 0 }, { 0, 0, 1 } };
    const auto      turn   = [&](int axis) { return Quat::SetAxisAngle(words.Value(axis + 1) * K_Pi / 180, axes[axis]); };

    // Must start in ascending order: next_permutation then runs through all six orders, from 0 1 2
    // to 2 1 0, and reports found as false when it wraps round. Any other start would leave some
    // out.
    std::array order = { 0, 1, 2 };
    do {
        const Quat product = turn(order[0]) * turn(order[1]) * turn(order[2]);
        Console_K::Print("Quat %0.3f %0.3f %0.3f, Angle %0.3f", product.x, product.y, product.z, product.w);
    } while (std::ranges::next_permutation(order).found);
}

// ---- Values ------------------------------------------------------------------------------------------------

int FindParameterBase(Name_K name)
{
    // Searches downwards, so the highest parameter of that name wins. The loop ends at
    // FirstCreatureParameter without comparing its name, which makes that the answer for an
    // unknown name too.
    int index = K_ParameterCount - 1;
    while (index > FirstCreatureParameter && K_GetParameterName(index) != name)
        --index;
    return index;
}

/// Number within a creature's tuning, value [, name of that tuning]; by default the first player's.
void SetPlayerParameter(const CommandWords& words)
{
    const Player_G* const player = ScriptMgr().GetPlayer();
    // A tuning named on the line goes before the player's own, and the player is needed only
    // without one. The number is an offset from the base: base 10000 and number 12 address
    // parameter 10012.
    const int base = words.Has(3) ? FindParameterBase(words.Name(3)) : player ? player->GetParameterBase() : FirstCreatureParameter;
    gData.Cons->InterpretLine(Lines::PutParameter(long{ base } + words.Int(1), words.Value(2)));
}

bool SetBorderMargin(const CommandWords& words)
{
    if (words.GetCount() != 1)
        return Refuse();
    // Read with Value, so fractions are kept.
    ScriptMgr().Debug.BorderMargin = words.Value(1);
    return true;
}

bool SetLightLevel(const CommandWords& words)
{
    // A wrong count fails without a printed line, unlike SetBorderMargin. Both values are replaced
    // together or not at all.
    if (words.GetCount() != 2)
        return false;
    ScriptMgr().Debug.LightLevel = { words.Value(1), words.Value(2) };
    return true;
}

// ---- Switches ------------------------------------------------------------------------------------------------

template <bool On>
void SetDebugTools()
{
    // The state is a template argument, so each of the two commands gets its own handler and sets
    // a fixed state; repeating one changes nothing, where Flip would switch back.
    ScriptMgr().Debug.DebugTools = On;
}

void SwitchEnemies()
{
    // The generator is held by a handle that may be empty, in which case there is nothing to
    // suspend.
    if (EnemyGenerator_G* enemies = ScriptMgr().Enemies.Get())
        enemies->IsSuspended ^= true;
}

bool PauseConsole(const CommandWords& words)
{
    if (!words.Has(1))
        return Refuse("Pas assez de parametres");
    // ON is accepted in any letter case, and every other word releases the hold. Only the Pause
    // hold is touched.
    if (words.Is(1, "ON"))
        gData.Cons->Hold(ConsoleHold::Pause);
    else
        gData.Cons->Release(ConsoleHold::Pause);
    return true;
}

void NetConnect()
{
    // The network is opened before connecting, and the connection goes to this same machine.
    gData.NetMgr->Open();
    gData.NetMgr->Connect("localhost");
}

// Plain switches use Flip and print nothing; the two that report their new state go through
// FlipAndTell. Those lambdas capture nothing, which lets them stand in the table as plain function
// pointers.
constexpr CommandRow Commands[] = {
    { "CAMDebug", &Flip<&DebugFlags::CameraDebug> },
    { "CameraMouseControl", &Flip<&DebugFlags::CameraMouseControl> },
    { "DebugWeaponCamera", &Flip<&DebugFlags::DebugWeaponCamera> },
    { "DisplayFollowSplines", &Flip<&DebugFlags::DisplayFollowSplines> },
    { "DebugMC", &Flip<&DebugFlags::DebugSaveSlots> },
    { "DebugMenuBox", &Flip<&DebugFlags::DebugMenuBox> },
    { "DisplaySurfaceBox", &Flip<&DebugFlags::DisplaySurfaceBox> },
    { "PersoSPEED", &Flip<&DebugFlags::DisplayPlayerSpeed> },
    { "NOInterface", &Flip<&DebugFlags::NoInterface> },
    { "PauseTheDynamics", [] { return FlipAndTell(&DebugFlags::DynamicsPaused, "Dynamics paused", "Dynamics activated"); } },
    { "KillHelicopter", [] { return FlipAndTell(&DebugFlags::HelicopterDead, "Helicopter dead", "Helicopter alive"); } },
    { "EnableDebugTools", &Command<SetDebugTools<true>> },
    { "DisableDebugTools", &Command<SetDebugTools<false>> },
    { "SWitchEnemies", &Command<SwitchEnemies> },
    { "PauseConsole", &Command<PauseConsole> },
    { "ActiveTeleport", &Command<ActiveTeleport> },
    { "GotoDummyTeleport", &Command<GotoDummyTeleport> },
    { "GotoDummyName", &Command<GotoDummyName> },
    { "SEEStartedMission", &Command<SeeStartedMissions> },
    { "SEERunningMission", &Command<SeeRunningMissions> },
    { "InfoMissions", &Command<InfoMissions> },
    { "SeeEnemies", &Command<SeeEnemies> },
    { "GetMemoryStats", &Command<GetMemoryStats> },
    { "ConvertToQuat", &Command<ConvertToQuat> },
    { "PlayerPP", &Command<SetPlayerParameter> },
    { "SetBOrderMargin", &Command<SetBorderMargin> },
    { "SetLightLevel", &Command<SetLightLevel> },
    { "NetConnect", &Command<NetConnect> },
    { "VOID", &DoNothing },  // lets a frame pass
    { "Show3DArrow", &DoNothing },
    { "DebugItemMgr", &DoNothing },
    { "DebugNmyMgr", &DoNothing },
};

}  // namespace

void RegisterDebugCommands()
{
    K_RegisterCommands(Commands);
}
