/*
 * Makes the game's own classes known to the engine by name. Each row of the table joins a class
 * name, the name of its parent and a function that makes an instance, and a single call hands over
 * all rows. The name and the C++ type are separate things: "CreaturesMove_G" is made as a
 * CreatureStates_G, and "EnemiesMove_G" as a FriendsMove_G, so the C++ type alone doesn't tell an
 * enemy's mover from a friend's. A parent may stand below its child, as FriendsMove_G does below
 * PlayerMove_G, so rows aren't to be sorted by descent.
 */
#include "Camera/CameraMove_G.h"
#include "Camera/CameraUser_C.h"
#include "Creatures/CreaturesBoneManip.h"
#include "Creatures/CreaturesMgr_G.h"
#include "Creatures/DorvauxMove.h"
#include "Creatures/EnemyGenerator_G.h"
#include "Creatures/Groups/CreaturesGroupMove_G.h"
#include "Creatures/GuardMove_G.h"
#include "Creatures/WanderingPath_G.h"
#include "CutScenes/RtcScripted_G.h"
#include "Flow/GameClasses.h"
#include "Flow/LevelManipulator_G.h"
#include "Flow/MusicManager_G.h"
#include "Flow/PaddleChecker_G.h"
#include "Flow/VibrationManager_C.h"
#include "Guidance/Smell_G.h"
#include "Interface/ActionHelper_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/InGameCreatures_G.h"
#include "Interface/InGameFX_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Interface/LoadingDraw_C.h"
#include "Interface/PermanentDraw.h"
#include "Interface/TextGameDraw_G.h"
#include "Menus/MenuManager_G.h"
#include "Missions/MissionManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/FriendsMove_G.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/FootPrints_G.h"
#include "Objects/GameParticleMgr_G.h"
#include "Objects/Game_SoundMgr.h"
#include "Objects/IT_BallWalkMove_G.h"
#include "Objects/IT_BreakMove.h"
#include "Objects/IT_COLLECTMove_G.h"
#include "Objects/IT_CarryingMove.h"
#include "Objects/IT_Condition.h"
#include "Objects/ItemMgr_G.h"
#include "Objects/LiquidFlow_G.h"
#include "Objects/PersoLight_G.h"
#include "Objects/PointJump_G.h"
#include "Objects/ProGroundMgr_G.h"
#include "Objects/Ropes_G.h"
#include "Pages/InGameDatas_K.h"
#include "Physics/IT_BALL.h"
#include "Physics/IT_DYNOBJ_G.h"
#include "Physics/IT_FISH_G.h"
#include "Physics/IT_LinkObj.h"
#include "Physics/PhysicWorld_G.h"
#include "Physics/ThrownMove_G.h"
#include "Physics/V_RaftMove.h"
#include "Progress/CharsData_G.h"
#include "Progress/DialogGroup_G.h"
#include "Progress/LevelAdvancement_G.h"
#include "Progress/LevelData_G.h"
#include "Progress/LogicLevel_G.h"
#include "Progress/MemoryCardManager_C.h"
#include "Run/EngineClasses_K.h"
#include "Volumes/VolumeDelayedStartMove_G.h"

namespace {

// In the order of their class indices.
constexpr ClassRow Classes[] = {
    { "CameraUser_K", "Manipulator_K", &K_Make<CameraUser_C> },
    { "PlayerMove_G", "FriendsMove_G", &K_Make<PlayerMove_G> },
    { "CreaturesMove_G", "LodMove_K", &K_Make<CreatureStates_G> },
    { "FriendsMove_G", "CreaturesMove_G", &K_Make<FriendsMove_G> },
    { "EnemiesMove_G", "FriendsMove_G", &K_Make<FriendsMove_G> },
    { "CameraMove_G", "CameraEngineZone", &K_Make<CameraMove_G> },
    { "PhysicObj_G", "LodMove_K", &K_Make<PhysicObj_G> },
    { "IT_BallMove_G", "PhysicObj_G", &K_Make<IT_BallMove_G> },
    { "IT_DYNOBJMove_G", "PhysicObj_G", &K_Make<IT_DYNOBJMove_G> },
    { "IT_FishMove_G", "IT_DYNOBJMove_G", &K_Make<IT_FishMove_G> },
    { "V_RaftMove", "PhysicObj_G", &K_Make<V_RaftMove> },
    { "PhysicWorld_G", "ObjectGame_K", &K_Make<PhysicWorld_G> },
    { "ProGroundMgr_G", "ObjectGame_K", &K_Make<ProGroundMgr_G> },
    { "Game_SoundMgr", "ObjectGame_K", &K_Make<Game_SoundMgr> },
    { "GameParticleMgr_G", "ObjectGame_K", &K_Make<GameParticleMgr_G> },
    { "CreaturesMgr_G", "ObjectGame_K", &K_Make<CreaturesMgr_G> },
    { "BaseInGameDatas_G", "InGameDatas", &K_Make<InGameDatas_K> },
    { "GlobalInGameDatas_G", "BaseInGameDatas_G", &K_Make<GlobalInGameDatas_G> },
    { "InGamePlayer_G", "BaseInGameDatas_G", &K_Make<InGamePlayer_G> },
    { "InGameCreatures_G", "InGameDatas", &K_Make<InGameCreatures_G> },
    { "MenuManager_G", "BaseInGameDatas_G", &K_Make<MenuManager_G> },
    { "LoadingDraw_C", "ManipulatorDraw", &K_Make<LoadingDraw_C> },
    { "PermanentDraw", "ManipulatorDraw", &K_Make<PermanentDraw> },
    { "TextGameDraw_G", "ManipulatorSceneDraw_K", &K_Make<TextGameDraw_G> },
    { "ActionHelper_G", "ManipulatorSceneDraw_K", &K_Make<ActionHelper_G> },
    { "FootPrints_G", "ManipulatorSceneDraw_K", &K_Make<FootPrints_G> },
    { "Ropes_G", "ManipulatorSceneDraw_K", &K_Make<Ropes_G> },
    { "PointJump_G", "Manipulator_K", &K_Make<PointJump_G> },
    { "Smell_G", "ManipulatorSceneDraw_K", &K_Make<Smell_G> },
    { "IT_Condition", "Manipulator_K", &K_Make<IT_Condition> },
    { "LiquidFlow_G", "ManipulatorSceneDraw_K", &K_Make<LiquidFlow_G> },
    { "PaddleChecker_G", "Manipulator", &K_Make<PaddleChecker_G> },
    { "IT_COLLECTMove_G", "ObjectMove", &K_Make<IT_COLLECTMove_G> },
    { "IT_SOURCEENERGYMove_G", "ObjectMove", &K_Make<IT_SOURCEENERGYMove_G> },
    { "RtcScripted_G", "RtcPlayer", &K_Make<RtcScripted_G> },
    { "MemoryCardManager_C", "Manipulator", &K_Make<MemoryCardManager_C> },
    { "VibrationManager_C", "Manipulator", &K_Make<VibrationManager_C> },
    { "MusicManager_G", "Manipulator", &K_Make<MusicManager_G> },
    { "ThrownMove_G", "PhysicObj_G", &K_Make<ThrownMove_G> },
    { "LinkedThrownMove_G", "ThrownMove_G", &K_Make<LinkedThrownMove_G> },
    { "ItemMgr_G", "ObjectGame_K", &K_Make<ItemMgr_G> },
    { "EnemyGenerator_G", "ObjectGame_K", &K_Make<EnemyGenerator_G> },
    { "LevelData_G", "BaseObject_K", &K_Make<LevelData_G> },
    { "CharsData_G", "BaseObject_K", &K_Make<CharsData_G> },
    { "LevelAdvancement_G", "BaseObject_K", &K_Make<LevelAdvancement_G> },
    { "LogicLevel_G", "BaseObject_K", &K_Make<LogicLevel_G> },
    { "VolumeDelayedStartMove_G", "Manipulator", &K_Make<VolumeDelayedStartMove_G> },
    { "IT_CarryingMove", "ObjectThrow_K", &K_Make<IT_CarryingMove> },
    { "InGameFX_G", "ManipulatorSceneDraw_K", &K_Make<InGameFX_G> },
    { "PersoLight_G", "Manipulator", &K_Make<PersoLight_G> },
    { "CreaturesBoneManip", "Manipulator", &K_Make<CreaturesBoneManip> },
    { "IT_BreakMove", "Manipulator", &K_Make<IT_BreakMove> },
    { "MissionManager_G", "Manipulator", &K_Make<MissionManager_G> },
    { "CreaturesGroupMove_G", "ObjectMove_K", &K_Make<CreaturesGroupMove_G> },
    { "IT_LinkObjMove", "PhysicObj_G", &K_Make<IT_LinkObjMove> },
    { "IT_LinkHameconMove", "IT_LinkObjMove", &K_Make<IT_LinkHameconMove> },
    { "IT_BallWalkMove_G", "LodMove_K", &K_Make<IT_BallWalkMove_G> },
    { "LevelManipulator_G", "Manipulator", &K_Make<LevelManipulator_G> },
    { "WanderingPath_G", "BaseObject_K", &K_Make<WanderingPath_G> },
    { "DorvauxMove", "LodMove_K", &K_Make<DorvauxMove> },
    { "GuardMove_G", "Manipulator", &K_Make<GuardMove_G> },
    { "DialogGroup_G", "BaseObject_K", &K_Make<DialogGroup_G> },
};

}  // namespace

// Has to run before anything asks for one of these classes by name. LevelAgent_G::Init, for
// instance, asks the class manager for "LevelManipulator_G", and the text there has to match the
// first column letter for letter. The compiler checks only the type given to K_Make, not the two
// names beside it, so renaming a class means changing its row, the rows that name it as parent and
// the places that ask for it. "PhysicObj_G" is such a parent, for IT_BallMove_G and ThrownMove_G
// among others.
void RegisterGameMoveClasses()
{
    // The whole array goes over without a count, so a new row needs no change here. The rows hold
    // addresses of the making functions, and filling the table makes no instance. Descent is
    // followed through the parent names: LinkedThrownMove_G leads to ThrownMove_G, that to
    // PhysicObj_G, and that to LodMove_K, which has no row of its own here. Manipulator and
    // Manipulator_K are different texts, as are ObjectMove and ObjectMove_K, so a new row must
    // take exactly the name that its parent goes by.
    K_RegisterClasses(Classes);
}
