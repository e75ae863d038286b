#pragma once

// Types of mission that levels may name and that this game doesn't play. None of them ever runs; their fields are those
// that other code would read while one did.

#include "Missions/Mission_MultiTemplate_G.h"

/// Prints that the mission isn't available. True.
bool RefuseMission(MissionType type);

template <MissionType Type, class Base = MissionTemplate_G>
class UnavailableMission : public Base {
public:
    static constexpr MissionType OwnType = Type;

    bool RefusesStart() const override { return RefuseMission(Type); }
};

template <MissionType Type>
class UnavailableScoredMission : public UnavailableMission<Type> {
public:
    MissionRecord* GetScoredRecord() const override { return this->GetRecord(); }
};

class Mission_Multi_Race : public UnavailableMission<MissionType::MultiRace, Mission_MultiTemplate_G> {
public:
    bool HasSecondRanking() const override { return true; }

    HandleTo<Node_K> RaceSpline;
};

class Mission_Multi_Collect : public UnavailableMission<MissionType::MultiCollect, Mission_MultiTemplate_G> {};
class Mission_Multi_Ball : public UnavailableMission<MissionType::MultiBall, Mission_MultiTemplate_G> {};
class Mission_Multi_Rope : public UnavailableMission<MissionType::MultiRope, Mission_MultiTemplate_G> {};

class Mission_Wii_Fish : public UnavailableScoredMission<MissionType::WiiFish> {};
class Mission_Wii_Wash : public UnavailableScoredMission<MissionType::WiiWash> {};
class Mission_Wii_Crepe : public UnavailableScoredMission<MissionType::WiiCrepe> {};

class Mission_Heist : public UnavailableMission<MissionType::Heist> {
public:
    float TimeLimit = 0;  ///< seconds; mini-games that are won add to it
};

class Mission_PushLift : public UnavailableMission<MissionType::PushLift> {
public:
    float Progress    = 0;  ///< 0 to 1
    bool  LiftStarted = false;
    bool  Lifting     = false;
    bool  LiftDone    = false;
};

class Mission_PushButton : public UnavailableMission<MissionType::PushButton> {
public:
    bool WaitBeforeSuccess() const override { return true; }
};

/// Its cut-scenes put a signaller at one post after the other.
class Mission_Semaphore : public UnavailableMission<MissionType::Semaphore> {
public:
    int                             Counter = 0;
    int                             Limit   = 0;
    DynArray_K<HandleTo<Node_K>, 4> SignalNodes;
    int                             SignalIndex = 0;
    int                             Phase       = 0;  ///< 0 to 2
    bool                            Changed     = false;
    bool                            Replaced    = false;

    Name_K                    GeneratorName = 0;
    HandleTo<CreaturesMove_G> Signaller;

    Vec3f            LookAt;
    HandleTo<Node_K> CameraPosition, CameraTarget;
    float            Focal = 0;
};

class Mission_ShootTarget : public UnavailableMission<MissionType::ShootTarget> {};
class Mission_WireConnect : public UnavailableMission<MissionType::WireConnect> {};
