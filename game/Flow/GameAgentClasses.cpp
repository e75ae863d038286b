/*
 * Ties the names of the game's agent classes to C++ types and parent names, and passes that table
 * to the kernel's agent class functions. A row made with K_AgentClass carries a type as its
 * template argument, which is why the includes above the table must bring in so many class
 * headers. A row in plain braces, such as GroupAgent_G, carries two names and no type.
 * RegisterGameClasses hands the table over and FreeGameClassTables names the same table for
 * release, so a row added to it takes part in both calls without further changes.
 */
#include "Agents/AgentClasses_K.h"
#include "Camera/CameraAgent_G.h"
#include "Creatures/BaseAgent_G.h"
#include "Creatures/Creatures_G.h"
#include "Creatures/Enemies_G.h"
#include "Creatures/Friends_G.h"
#include "Creatures/LightVolAnimatedAgent_K.h"
#include "Creatures/PlayerCharacters.h"
#include "Creatures/Player_G.h"
#include "Creatures/RepulseAnimatedAgent_G.h"
#include "CutScenes/RtcScriptAgent_G.h"
#include "Flow/GameClasses.h"
#include "Flow/GameLogicAgent_G.h"
#include "Flow/LevelAgent_G.h"
#include "Flow/LogicAgent_G.h"
#include "Flow/StreamGameAgent_G.h"
#include "Menus/MenuLogicAgent_G.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Objects/IT_BREAKBASE_G.h"
#include "Objects/IT_BallWalk_G.h"
#include "Objects/IT_Break.h"
#include "Objects/IT_Bumper.h"
#include "Objects/IT_COLLECT_G.h"
#include "Objects/IT_Carrying.h"
#include "Objects/IT_SOUND.h"
#include "Objects/IT_Switch.h"
#include "Objects/IT_TIMED_PLATFORM_G.h"
#include "Objects/ObjectAgent_G.h"
#include "Objects/PLTF02_GROUP.h"
#include "Physics/IT_BALL.h"
#include "Physics/IT_DYNOBJ_G.h"
#include "Physics/IT_FISH_G.h"
#include "Physics/IT_LinkObj.h"
#include "Physics/ThrownItems.h"
#include "Physics/V_RAFT.h"
#include "Volumes/CameraFxVolumeAgent_G.h"
#include "Volumes/ChangeLevelVolumeAgent_G.h"
#include "Volumes/CheckpointVolAgent_G.h"
#include "Volumes/ConditionVolumeAgent_G.h"
#include "Volumes/DetectVolumeAgent_G.h"
#include "Volumes/EndMissionVolumeAgent_G.h"
#include "Volumes/EvenementVolAgent_G.h"
#include "Volumes/FXVolumeAgent_G.h"
#include "Volumes/FallVolumeAgent_G.h"
#include "Volumes/FlyUpVolumeAgent_G.h"
#include "Volumes/HumanSeenVolumeAgent_G.h"
#include "Volumes/ImpactVolumeAgent_G.h"
#include "Volumes/LightVolumeAgent_G.h"
#include "Volumes/NodeVolumeAgent_G.h"
#include "Volumes/SASVolumeAgent_G.h"
#include "Volumes/SaveVolumeAgent_G.h"
#include "Volumes/VolumeDelayedStart_G.h"
#include "Volumes/WakeUpDynVolAgent_G.h"
#include "Volumes/ZoneVolumeAgent_G.h"

namespace {

// A class's parent here serves "is a kind of", and isn't always its base in the code.
constexpr AgentClass Classes[] = {
    K_AgentClass<BaseAgent_G>("BaseAgent_G", "LodAgent_K"),
    K_AgentClass<IT_DYNOBJ_G>("IT_DYNOBJ_G", "IT_DYNBASE_G"),
    K_AgentClass<IT_DYNBASE_G>("IT_DYNBASE_G", "BaseAgent_G"),
    K_AgentClass<IT_BALL>("IT_BALL", "IT_DYNBASE_G"),
    K_AgentClass<V_RAFT>("V_RAFT", "IT_DYNBASE_G"),
    K_AgentClass<V_Book>("V_Book", "V_RAFT"),
    K_AgentClass<V_RAFTM>("V_RAFTM", "V_RAFT"),
    K_AgentClass<IT_FISH_G>("IT_FISH_G", "MovingAgent_K"),
    K_AgentClass<IT_LinkObj>("IT_LinkObj", "IT_DYNBASE_G"),
    K_AgentClass<IT_LinkHamecon>("IT_LinkHamecon", "IT_DYNBASE_G"),
    K_AgentClass<Creatures_G>("Creatures_G", "BaseAgent_G"),
    K_AgentClass<Friends_G>("Friends_G", "Creatures_G"),
    K_AgentClass<Enemies_G>("Enemies_G", "Friends_G"),
    K_AgentClass<Player_G>("Player_G", "Friends_G"),
    K_AgentClass<P_PAKO>("P_PAKO", "Player_G"),
    K_AgentClass<P_VESK_M>("P_VESK_M", "P_PAKO"),
    K_AgentClass<P_BORIN>("P_BORIN", "P_PAKO"),
    K_AgentClass<P_AIBORI>("P_AIBORI", "P_BORIN"),
    K_AgentClass<P_AIBROM>("P_AIBROM", "P_AIBORI"),
    K_AgentClass<P_AIVESK>("P_AIVESK", "P_AIBORI"),
    K_AgentClass<P_MORVEN>("P_MORVEN", "Player_G"),
    K_AgentClass<P_M_CAKE>("P_M_CAKE", "P_MORVEN"),
    K_AgentClass<P_SOUP01>("P_SOUP01", "P_MORVEN"),
    K_AgentClass<P_M_PAKO>("P_M_PAKO", "P_MORVEN"),
    K_AgentClass<P_PLAT01>("P_PLAT01", "P_MORVEN"),
    K_AgentClass<P_M_WASH>("P_M_WASH", "P_MORVEN"),
    K_AgentClass<P_M_WASH2>("P_M_WASH2", "P_M_WASH"),
    K_AgentClass<P_M_CREP>("P_M_CREP", "P_MORVEN"),
    K_AgentClass<P_M_POTA>("P_M_POTA", "P_MORVEN"),
    K_AgentClass<P_P_COL>("P_P_COL", "P_MORVEN"),
    K_AgentClass<P_P_BUT>("P_P_BUT", "Player_G"),
    K_AgentClass<P_P_BKD>("P_P_BKD", "Player_G"),
    K_AgentClass<P_P_SOUP>("P_P_SOUP", "Player_G"),
    K_AgentClass<P_PAKO_C>("P_PAKO_C", "Player_G"),
    K_AgentClass<P_PAKO_R>("P_PAKO_R", "Player_G"),
    K_AgentClass<P_PAKO_S>("P_PAKO_S", "Player_G"),
    K_AgentClass<P_PAKO_T>("P_PAKO_T", "Player_G"),
    K_AgentClass<P_P_SWMK>("P_P_SWMK", "Player_G"),
    K_AgentClass<P_P_SWKN>("P_P_SWKN", "Player_G"),
    K_AgentClass<P_FISH>("P_FISH", "Player_G"),
    K_AgentClass<P_P_WCCT>("P_P_WCCT", "Player_G"),
    K_AgentClass<IT_SOUND>("IT_SOUND", "Agent_K"),
    K_AgentClass<ObjectAgent_G>("ObjectAgent_G", "BaseAgent_G"),
    K_AgentClass<IT_BREAKBASE_G>("IT_BREAKBASE_G", "Agent_K"),
    K_AgentClass<IT_COLLECT_G>("IT_COLLECT_G", "ObjectAgent_G"),
    K_AgentClass<CameraAgent_G>("CameraAgent_G", "CameraAgent_K"),
    K_AgentClass<RtcScriptAgent_G>("RtcScriptAgent_G", "RtcAgent_K"),
    K_AgentClass<LogicAgent_G>("LogicAgent_G", "Agent_K"),
    K_AgentClass<MenuLogicAgent_G>("MenuLogicAgent_G", "LogicAgent_G"),
    K_AgentClass<GameLogicAgent_G>("GameLogicAgent_G", "LogicAgent_G"),
    K_AgentClass<LevelAgent_G>("LevelAgent_G", "Agent_K"),
    K_AgentClass<StreamGameAgent_G>("StreamGameAgent_G", "StreamAgent_K"),
    K_AgentClass<VolumeDelayedStart_G>("VolumeDelayedStart_G", "VolumeAgent_K"),
    K_AgentClass<FXVolumeAgent_G>("FXVolumeAgent_G", "VolumeAgent_K"),
    K_AgentClass<EndMissionVolumeAgent_G>("EndMissionVolumeAgent_G", "VolumeDelayedStart_G"),
    K_AgentClass<EvenementVolAgent_G>("EvenementVolAgent_G", "VolumeDelayedStart_G"),
    K_AgentClass<SaveVolumeAgent_G>("SaveVolumeAgent_G", "VolumeDelayedStart_G"),
    K_AgentClass<CheckpointVolAgent_G>("CheckpointVolAgent_G", "VolumeDelayedStart_G"),
    K_AgentClass<MissionVolumeAgent_G>("MissionVolumeAgent_G", "VolumeDelayedStart_G"),
    K_AgentClass<ChangeLevelVolumeAgent_G>("ChangeLevelVolumeAgent_G", "VolumeAgent_K"),
    K_AgentClass<ImpactVolumeAgent_G>("ImpactVolumeAgent_G", "VolumeAgent_K"),
    K_AgentClass<ConditionVolumeAgent_G>("ConditionVolumeAgent_G", "VolumeAgent_K"),
    K_AgentClass<FlyUpVolumeAgent_G>("FlyUpVolumeAgent_G", "VolumeAgent_K"),
    K_AgentClass<NodeVolumeAgent_G>("NodeVolumeAgent_G", "VolumeAgent_K"),
    K_AgentClass<LightVolumeAgent_G>("LightVolumeAgent_G", "VolumeAgent_K"),
    { "GroupAgent_G", "BaseAgent_G" },
    { "GroupWanderingZone_G", "VolumeAgent_K" },
    { "FleeCollisionVolumeAgent_G", "VolumeAgent_K" },
    K_AgentClass<SASVolumeAgent_G>("SASVolumeAgent_G", "VolumeAgent_K"),
    K_AgentClass<RaftMoveJumpAgent_G>("RaftMoveJumpAgent_G", "VolumeAgent_K"),
    K_AgentClass<RaftImmobileAgent_G>("RaftImmobileAgent_G", "VolumeAgent_K"),
    K_AgentClass<RaftTourbillonAgent_G>("RaftTourbillonAgent_G", "VolumeAgent_K"),
    K_AgentClass<RaftHideAgent_G>("RaftHideAgent_G", "VolumeAgent_K"),
    K_AgentClass<PlatformCameraAgent_G>("PlatformCameraAgent_G", "VolumeAgent_K"),
    K_AgentClass<BehindCameraAgent_G>("BehindCameraAgent_G", "VolumeAgent_K"),
    { "GroupTriggerZone_G", "VolumeAgent_K" },
    { "HoveringGroupTriggerZone_G", "GroupTriggerZone_G" },
    { "SwarmGroupTriggerZone_G", "GroupTriggerZone_G" },
    { "SwarmMeanGroupTriggerZone_G", "SwarmGroupTriggerZone_G" },
    { "SwarmClamsGroupTriggerZone_G", "SwarmGroupTriggerZone_G" },
    { "AntSwarmGroupTriggerZone_G", "SwarmGroupTriggerZone_G" },
    { "PigeonGroupTriggerZone_G", "SwarmGroupTriggerZone_G" },
    K_AgentClass<WakeUpDynVolAgent_G>("WakeUpDynVolAgent_G", "VolumeAgent_K"),
    K_AgentClass<CameraFxVolumeAgent_G>("CameraFxVolumeAgent_G", "VolumeAgent_K"),
    K_AgentClass<FallVolumeAgent_G>("FallVolumeAgent_G", "VolumeAgent_K"),
    K_AgentClass<DetectVolumeAgent_G>("DetectVolumeAgent_G", "VolumeAgent_K"),
    K_AgentClass<HumanSeenVolumeAgent_G>("HumanSeenVolumeAgent_G", "DetectVolumeAgent_G"),
    { "GuardAgent_G", "AnimatedAgent_K" },
    K_AgentClass<LightVolAnimatedAgent_K>("LightVolAnimatedAgent_K", "AnimatedAgent_K"),
    { "GangAgent_G", "LightVolAnimatedAgent_K" },
    K_AgentClass<RepulseAnimatedAgent_G>("RepulseAnimatedAgent_G", "LightVolAnimatedAgent_K"),
    K_AgentClass<IT_TIMED_PLATFORM_G>("IT_TIMED_PLATFORM_G", "AnimatedAgent_K"),
    K_AgentClass<PLTF02_GROUP>("PLTF02_GROUP", "AnimatedAgent_K"),
    K_AgentClass<IT_Stone_G>("IT_Stone_G", "IT_DYNBASE_G"),
    K_AgentClass<IT_Break>("IT_Break", "Agent_K"),
    K_AgentClass<IT_Carrying>("IT_Carrying", "Throwable_K"),
    K_AgentClass<IT_Switch>("IT_Switch", "AnimatedAgent_K"),
    K_AgentClass<IT_Bumper>("IT_Bumper", "LightVolAnimatedAgent_K"),
    K_AgentClass<IT_BallWalk_G>("IT_BallWalk_G", "MovingAgent_K"),
    { "DorvauxAgent", "MovingAgent_K" },

    // Thrown things.
    K_AgentClass<IT_WALLDEB_G>("IT_WALLDEB_G", "IT_DYNBASE_G"),
    K_AgentClass<IT_WALLDEB_G>("IT_BIGWALLDEB_G", "IT_DYNBASE_G"),
    K_AgentClass<IT_DOUILLE_G>("IT_DOUILLE_G", "IT_DYNBASE_G"),
    K_AgentClass<IT_AK47>("IT_AK47", "IT_DYNBASE_G"),
    K_AgentClass<IT_AK47>("IT_ROQUETER", "IT_DYNBASE_G"),
    K_AgentClass<IT_CASQUE>("IT_CASQUE", "IT_DYNBASE_G"),
    K_AgentClass<IT_CASQUE>("IT_CASQUE_CHIEF", "IT_DYNBASE_G"),
    K_AgentClass<IT_FUMIGENE_G>("IT_FUMIGENE_G", "IT_DYNBASE_G"),
    K_AgentClass<IT_BODY_PART_G>("IT_BODY_PART_G", "IT_DYNBASE_G"),
    K_AgentClass<IT_BODY_PART_G>("IT_TETE_G", "IT_BODY_PART_G"),
    K_AgentClass<IT_BODY_PART_G>("IT_BRASDROIT_G", "IT_BODY_PART_G"),
    K_AgentClass<IT_BODY_PART_G>("IT_BRASGAUCHE_G", "IT_BODY_PART_G"),
    K_AgentClass<IT_BODY_PART_G>("IT_JAMBEDROITE_G", "IT_BODY_PART_G"),
    K_AgentClass<IT_BODY_PART_G>("IT_JAMBEGAUCHE_G", "IT_BODY_PART_G"),
    K_AgentClass<IT_BODY_PART_G>("IT_TETE02_G", "IT_BODY_PART_G"),
    K_AgentClass<IT_BODY_PART_G>("IT_BRASDROIT02_G", "IT_BODY_PART_G"),
    K_AgentClass<IT_BODY_PART_G>("IT_BRASGAUCHE02_G", "IT_BODY_PART_G"),
    K_AgentClass<IT_BODY_PART_G>("IT_JAMBEDROITE02_G", "IT_BODY_PART_G"),
    K_AgentClass<IT_BODY_PART_G>("IT_JAMBEGAUCHE02_G", "IT_BODY_PART_G"),
    K_AgentClass<IT_BODY_PART_G>("IT_TETE03_G", "IT_BODY_PART_G"),
    K_AgentClass<IT_BODY_PART_G>("IT_BRASDROIT03_G", "IT_BODY_PART_G"),
    K_AgentClass<IT_BODY_PART_G>("IT_BRASGAUCHE03_G", "IT_BODY_PART_G"),
    K_AgentClass<IT_BODY_PART_G>("IT_JAMBEDROITE03_G", "IT_BODY_PART_G"),
    K_AgentClass<IT_BODY_PART_G>("IT_JAMBEGAUCHE03_G", "IT_BODY_PART_G"),
};

}  // namespace

// The parent names form chains that decide what an agent counts as. P_AIBROM leads to P_AIBORI,
// P_BORIN, P_PAKO, Player_G, Friends_G, Creatures_G, BaseAgent_G and at last LodAgent_K. Enemies_G
// also hangs below Friends_G, so asking for a kind of Friends_G takes in enemies and players
// alike; code that wants to tell them apart has to ask for the narrower class. Moving a row to
// another parent therefore changes the answer for that class and for those below it, even though
// no C++ base class has changed.
void RegisterGameClasses()
{
    // The order of rows doesn't promise that a parent comes first: IT_DYNOBJ_G names IT_DYNBASE_G,
    // whose row follows it. Some parents, such as Agent_K, VolumeAgent_K, MovingAgent_K and
    // AnimatedAgent_K, have no row here at all, so their names must be known from elsewhere. The
    // call gets the array itself without a separate count that would have to be kept up to date.
    // The array and its string literals last as long as the program, so a pointer to a row or a
    // name doesn't go stale when this function returns.
    K_RegisterAgentClasses(Classes);
}

// The counterpart of RegisterGameClasses, for the time when the agent classes are no longer
// needed. It covers the agents of this table and not the classes that RegisterGameMoveClasses
// adds. Name and type are separate parts of a row, and one type may serve several names: IT_AK47
// stands behind IT_ROQUETER too, IT_CASQUE behind IT_CASQUE_CHIEF, and IT_BODY_PART_G behind each
// head, arm and leg, from IT_TETE_G to IT_JAMBEGAUCHE03_G. Whoever changes or removes such a type
// has to look at all rows that use it, not just at the one with the same name.
void FreeGameClassTables()
{
    // This has to be the same array that was registered, since a second list kept for the release
    // could drift away from the first. The rows are constants, so they still read the same after
    // this call, and what is given up is what the kernel holds for them. A name is what levels and
    // scripts use to create a class, so renaming a string here means renaming it there as well,
    // and also in the rows that give it as their parent: a new name for V_RAFT would touch V_Book
    // and V_RAFTM.
    K_ReleaseAgentClasses(Classes);
}
