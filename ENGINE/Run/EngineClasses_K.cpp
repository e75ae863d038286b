/*
 * Fills the class registry, so that objects can be created from a class name. Two constant tables
 * pair a class name with a parent name and a factory, and K_RegisterClasses hands a table to
 * gData.ClassMgr row by row. K_RegisterEngineClasses sets the order: the resource table, the flags
 * of Animation_K, the program's platform classes, the running table, then the program's move
 * classes. gData.ClassMgr must exist by then, while gData.Program may be null, which leaves the
 * two tables. The includes are needed because K_Make does new T and must see the whole class.
 */
#include "Run/EngineClasses_K.h"

#include "Animation/AnimFrame_K.h"
#include "Animation/Animation_K.h"
#include "Animation/DynamicAnim2_K.h"
#include "Animation/PlayAnim_K.h"
#include "Animation/RtcPlayer_K.h"
#include "Animation/SequenceAnim_K.h"
#include "Games/Game_K.h"
#include "Games/Ghost_K.h"
#include "Games/ObjectsGameClip_K.h"
#include "Games/ObjectsGame_K.h"
#include "Games/SelfRunning_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/ConsoleInterp_K.h"
#include "Kernel/Globals_K.h"
#include "Movers/ObjectsBounce_K.h"
#include "Movers/ObjectsBreak_K.h"
#include "Movers/VehiculeMove_K.h"
#include "Pages/InGameDatas_K.h"
#include "Pages/Menu2D_K.h"
#include "Pages/Menu3D_K.h"
#include "Rendering/Bitmap_K.h"
#include "Rendering/Fonts_K.h"
#include "Rendering/MaterialAnim_K.h"
#include "Rendering/MaterialObj_K.h"
#include "Resources/StreamFile_K.h"
#include "Resources/Txt_K.h"
#include "Resources/UserDefine_K.h"
#include "Run/Program_K.h"
#include "Scene/Cameras/CameraEngineZone_K.h"
#include "Scene/Cameras/CameraOccluder_K.h"
#include "Scene/Cameras/CameraStream_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/GameObj_K.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "Scene/Geometry/Points_K.h"
#include "Scene/Geometry/Spline_K.h"
#include "Scene/Geometry/Tree_K.h"
#include "Scene/InGameObjectsManipulator_K.h"
#include "Scene/Lights/HFogData_K.h"
#include "Scene/Lights/HFog_K.h"
#include "Scene/Lights/LightData_K.h"
#include "Scene/Lights/Light_K.h"
#include "Scene/Lights/Omni_K.h"
#include "Scene/Navigation/Graph_K.h"
#include "Scene/Node_K.h"
#include "Scene/Particles/Emiter_K.h"
#include "Scene/Particles/SuperSpray_K.h"
#include "Scene/SubWorld_K.h"
#include "Scene/World_K.h"

namespace {

// The parent is a name and not a pointer, so a row may stand before that of its parent: GenWorld_K
// names Object_K, which comes two rows later. A parent may also have no row in either table, as
// Material_K for MaterialAnim_K. The strings are what data refers to, so they must stay as they
// are when a class is renamed in the code.
constexpr ClassRow ResourceClasses[] = {
    // name                         parent                  factory
    { "ResourceObject_K", "BaseObject_K", nullptr },  // abstract
    { "World_K", "ResourceObject_K", K_Make<World_K> },
    { "GenWorld_K", "Object_K", nullptr },
    { "SubWorld_K", "ResourceObject_K", K_Make<SubWorld_K> },
    { "Object_K", "ResourceObject_K", nullptr },      // abstract
    { "ObjectData_K", "ResourceObject_K", nullptr },  // abstract
    { "Points_K", "Object_K", K_Make<Points_K> },
    { "Node_K", "Object_K", K_Make<Node_K> },
    { "Bitmap_K", "Object_K", K_Make<Bitmap_K> },
    { "Spline_K", "Object_K", K_Make<Spline_K> },
    { "SplineZone_K", "Object_K", K_Make<SplineZone_K> },
    { "Occluder_K", "SplineZone_K", K_Make<Occluder_K> },
    { "CameraZone_K", "SplineZone_K", K_Make<CameraZone_K> },
    { "Light_K", "Object_K", K_Make<Light_K> },
    { "LightData_K", "ObjectData_K", K_Make<LightData_K> },
    { "HFog_K", "Object_K", K_Make<HFog_K> },
    { "HFogData_K", "ObjectData_K", K_Make<HFogData_K> },
    { "Omni_K", "Object_K", K_Make<Omni_K> },
    { "Emiter_K", "Object_K", K_Make<Emiter_K> },
    { "Tree_K", "Object_K", K_Make<Tree_K> },
    { "CollisionVol_K", "Object_K", K_Make<CollisionVol_K> },
    { "Camera_K", "Object_K", K_Make<Camera_K> },
    { "Game_K", "Object_K", K_Make<Game_K> },
    { "GameObj_K", "Object_K", K_Make<GameObj_K> },
    { "MaterialAnim_K", "Material_K", K_Make<MaterialAnim_K> },
    { "MaterialObj_K", "ResourceObject_K", K_Make<MaterialObj_K> },
    { "Fonts_K", "ResourceObject_K", K_Make<Fonts_K> },
    { "AnimFrame_K", "ResourceObject_K", K_Make<AnimFrame_K> },
    { "Rtc_K", "ResourceObject_K", K_Make<Rtc_K> },
    { "Graph_K", "ResourceObject_K", K_Make<Graph_K> },
    { "UserDefine_K", "ResourceObject_K", K_Make<UserDefine_K> },
    { "PointsData_K", "ObjectData_K", nullptr },  // abstract
    { "Txt_K", "ResourceObject_K", K_Make<Txt_K> },
    { "Animation_K", "ResourceObject_K", K_Make<Animation_K> },
};

// Menu_K and Menu3D_K share one factory, so asking for either name gives a Menu3D_K. Menu_K still
// needs its own row as the parent of Menu2D_K. SequenceAnim_K hangs below BaseObject_K and not
// below Manipulator_K, so it and SequenceMixAnim_K are no kind of manipulator to the registry.
constexpr ClassRow RunningClasses[] = {
    // name                         parent                  factory
    { "Manipulator_K", "BaseObject_K", nullptr },       // abstract
    { "ManipulatorDraw_K", "Manipulator_K", nullptr },  // abstract
    { "PlayAnim_K", "Manipulator_K", K_Make<PlayAnim_K> },
    { "DynamicAnim_K", "Manipulator_K", nullptr },  // abstract
    { "DynamicAnim2_K", "DynamicAnim_K", K_Make<DynamicAnim2_K> },
    { "SequenceAnim_K", "BaseObject_K", K_Make<SequenceAnim_K> },
    { "SequenceMixAnim_K", "SequenceAnim_K", K_Make<SequenceMixAnim_K> },
    { "CameraOccluder_K", "Manipulator_K", K_Make<CameraOccluder_K> },
    { "CameraStream_K", "Manipulator_K", K_Make<CameraStream_K> },
    { "CameraEngine_K", "Manipulator_K", nullptr },  // abstract
    { "CameraEngineZone_K", "CameraEngine_K", K_Make<CameraEngineZone_K> },
    { "ObjectMove_K", "Manipulator_K", K_Make<ObjectMove_K> },
    { "ObjectThrow_K", "ObjectMove_K", K_Make<ObjectThrow_K> },
    { "LodMove_K", "ObjectThrow_K", K_Make<LodMove_K> },
    { "VehiculeMove_K", "LodMove_K", K_Make<VehiculeMove_K> },
    { "ObjectsGame_K", "ObjectGame_K", K_Make<ObjectsGame_K> },
    { "ObjectsGameClip_K", "ObjectGame_K", K_Make<ObjectsGameClip_K> },
    { "Menu_K", "ManipulatorDraw_K", K_Make<Menu3D_K> },
    { "Menu3D_K", "Menu_K", K_Make<Menu3D_K> },
    { "Menu2D_K", "Menu_K", K_Make<Menu2D_K> },
    { "RtcPlayer_K", "Manipulator_K", K_Make<RtcPlayer_K> },
    { "Ghost_K", "Manipulator_K", K_Make<Ghost_K> },
    { "SelfRunning_K", "Manipulator_K", K_Make<SelfRunning_K> },
    { "InGameDatas_K", "ManipulatorDraw_K", K_Make<InGameDatas_K> },
    { "PlayParticles_K", "Manipulator_K", nullptr },  // abstract
    { "SuperSpray_K", "PlayParticles_K", K_Make<SuperSpray_K> },
    { "InGameObjectsManipulator_K", "Manipulator_K", K_Make<InGameObjectsManipulator_K> },
    { "StreamFile_K", "Manipulator_K", K_Make<StreamFile_K> },
    { "ConsoleInterp_K", "Manipulator_K", K_Make<ConsoleInterp_K> },
    { "ObjectsMove_K", "ObjectMove_K", K_Make<ObjectsMove_K> },
    { "ObjectsBounce_K", "ObjectsMove_K", K_Make<ObjectsBounce_K> },
    { "ObjectsBreak_K", "ObjectsBounce_K", K_Make<ObjectsBreak_K> },
};

}  // namespace

// Takes any run of rows, so a program can register tables of its own with it. The names are passed
// on as bare pointers; string literals, as in the tables above, stay valid for the whole run.
void K_RegisterClasses(std::span<const ClassRow> rows)
{
    for (const ClassRow& row : rows)
        gData.ClassMgr->RegisterClass(row.Name, row.Parent, row.Make);
}

void K_RegisterEngineClasses()
{
    K_RegisterClasses(ResourceClasses);
    // Comes after the resource table because the row of Animation_K is in it: the flags go to a
    // class that is registered already.
    gData.ClassMgr->SetClassFlags("Animation_K", ClassFlag::OnDemand, {});
    // The program's classes have their fixed place between the two tables. Without a program the
    // step is skipped and the running table follows directly.
    if (gData.Program)
        gData.Program->RegisterPcClasses();

    K_RegisterClasses(RunningClasses);
    // Comes last, so the program's move classes can name a parent from the running table, such as
    // ObjectMove_K, that is registered by then.
    if (gData.Program)
        gData.Program->RegisterGameMoveClasses();
}
