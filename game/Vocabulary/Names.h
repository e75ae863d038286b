#pragma once

#include "Base/Name_K.h"

// Names that the code looks up in the game's data.

/// Bones by the number of their name, which is the same in all skeletons.
namespace Bone {

enum Index : int {
    Ground = 15,  ///< "SOL"
    Tree   = 16,  ///< what a prop moves about
    Link   = 17,  ///< where things are held
    Hips   = 25,

    // The game's own, in the order in which it registers them.
    Spine = 70,
    Spine1,
    Spine2,
    Spine3,
    LeftShoulder,
    LeftArm,
    LeftForeArm,
    LeftHand,
    RightShoulder,
    RightArm,
    RightForeArm,
    RightHand,
    Neck,
    Head,
    LeftUpLeg,
    LeftLeg,
    LeftFoot,
    LeftToeBase,
    RightUpLeg,
    RightLeg,
    RightFoot,
    RightToeBase,
    Tongue,
    Hook,
    Pelvis,
    TailTip,
    ScaleControl,
};

}  // namespace Bone

namespace Names {

inline constexpr Name_K GroundBone    = K_NameCrc("SOL");
inline constexpr Name_K RollBone      = K_NameCrc("TONCUL");  ///< a player leans into turns about it
inline constexpr Name_K EyesPoint     = K_NameCrc("YEUX");
inline constexpr Name_K NapePoint     = K_NameCrc("NUQUE");
inline constexpr Name_K BodySphere    = K_NameCrc("DURL");
inline constexpr Name_K RepulseSphere = K_NameCrc("REPULSE");

}  // namespace Names

/// What the hero may have something to say about.
namespace TalkEvent {

inline constexpr Name_K AfterImpact = K_NameCrc("AFTER_IMPACT");
inline constexpr Name_K HitEnemy    = K_NameCrc("HIT_NMY");
inline constexpr Name_K KillEnemy   = K_NameCrc("KILL_NMY");
inline constexpr Name_K WaterImpact = K_NameCrc("WATER_IMPACT");
inline constexpr Name_K AfterHuman  = K_NameCrc("AFTER_HUMAN");
inline constexpr Name_K AfterDog    = K_NameCrc("AFTER_DOG");
inline constexpr Name_K CatapultUse = K_NameCrc("CATAPULT_USE");
inline constexpr Name_K ContextMove = K_NameCrc("CONTEXT_MOVE");
inline constexpr Name_K NoEvent     = K_NameCrc("NO_EVENT");
inline constexpr Name_K Noticed     = K_NameCrc("NOTICED");
inline constexpr Name_K CatchObject = K_NameCrc("CATCH_OBJ");
inline constexpr Name_K EnergyLow   = K_NameCrc("NRJ_LOW");
inline constexpr Name_K BreakObject = K_NameCrc("XPLO_STARBOX");

inline constexpr Name_K AfterStart    = K_NameCrc("AFTER_START");
inline constexpr Name_K AfterReward   = K_NameCrc("AFTER_REWARD");
inline constexpr Name_K CollectStar   = K_NameCrc("COLLECT_STAR");
inline constexpr Name_K CollectColony = K_NameCrc("COLLECT_COLONY");
inline constexpr Name_K CollectLife   = K_NameCrc("COLLECT_CHEESE");
inline constexpr Name_K DreamStart    = K_NameCrc("DREAM_START");
inline constexpr Name_K SubEnd        = K_NameCrc("SUB_END");

}  // namespace TalkEvent

/// Effects of particles. A game that lacks one goes on without it.
namespace Fx {

inline constexpr Name_K Burn          = K_NameCrc("FX_Burn");
inline constexpr Name_K BurnStop      = K_NameCrc("FX_Burn_Stop");
inline constexpr Name_K Impact        = K_NameCrc("FX_Impact");
inline constexpr Name_K Jump          = K_NameCrc("FX_Jump");
inline constexpr Name_K DoubleJump    = K_NameCrc("FX_DoubleJump");
inline constexpr Name_K Land          = K_NameCrc("FX_Land");
inline constexpr Name_K LandDust      = K_NameCrc("FX_LandDust");
inline constexpr Name_K Dash          = K_NameCrc("FX_Dash");
inline constexpr Name_K Plunge        = K_NameCrc("FX_Plonge");
inline constexpr Name_K WaterSpray    = K_NameCrc("FX_PWATER01");
inline constexpr Name_K WaterRings    = K_NameCrc("FX_RWATER01");
inline constexpr Name_K RunGrass      = K_NameCrc("FX_RunGrass");
inline constexpr Name_K RunEarth      = K_NameCrc("FX_RunEarth");
inline constexpr Name_K RunEarthSmall = K_NameCrc("FX_RunEarthMouse");
inline constexpr Name_K Slide         = K_NameCrc("FX_Slide");
inline constexpr Name_K Vanish        = K_NameCrc("FX_DISPOBJECT");
inline constexpr Name_K Respawn       = K_NameCrc("FX_Respawn");
inline constexpr Name_K Bomb          = K_NameCrc("FX_BOMBE");
inline constexpr Name_K BreakHide     = K_NameCrc("FX_Break_Hide");
inline constexpr Name_K Footprint     = K_NameCrc("FX_Footprint");
inline constexpr Name_K Wake          = K_NameCrc("FX_RAFT");
inline constexpr Name_K Cheer         = K_NameCrc("FX_Cheer");
inline constexpr Name_K Spill         = K_NameCrc("FX_VIN");
inline constexpr Name_K BallExplode   = K_NameCrc("FX_BallExplode");
inline constexpr Name_K BurningStep   = K_NameCrc("FX_ONFIRE");
inline constexpr Name_K Spared        = K_NameCrc("FX_Spared");

}  // namespace Fx
