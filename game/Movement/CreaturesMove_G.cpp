/*
 * Brings a creature's mover into its starting condition, once in Init and again in each Reset.
 * Both share ResetFields, while the bones and the update group are set by Init alone. Reset first
 * ends all ties, then clears the fields, and touches the node and the creature only after
 * ResolveOwner has succeeded.
 */
#include "Movement/CreaturesMove_G.h"

#include "Creatures/Creatures_G.h"
#include "Missions/MissionManager_G.h"
#include "Movement/OrderQueue.h"
#include "Scene/Node_K.h"
#include "Scene/ObjectDatas_K.h"
#include "Vocabulary/Names.h"

namespace {

constexpr float DeepestStepDown = 0.02f;  ///< from a higher ledge a creature falls

}  // namespace

CreaturesMove_G::CreaturesMove_G() : Orders(std::make_unique<OrderQueue>(*this)) {}
// Defined here because the header only declares OrderQueue, and unique_ptr needs the complete type
// to delete it.
CreaturesMove_G::~CreaturesMove_G() = default;

void CreaturesMove_G::Init()
{
    LodMove_K::Init();
    ResetFields();
    CarryBone  = Bone::Link;
    ClingBoneA = Bone::RightForeArm;
    ClingBoneB = Bone::LeftForeArm;
    SetGroup(UpdateGroup::CreatureMoves);
}

void CreaturesMove_G::Reset()
{
    // Must come before ResetFields, which empties the links to rope, perch, raft and load that are
    // let go here.
    TakeLeave();
    LodMove_K::Reset();
    StopBlink();
    ResetFields();
    if (!ResolveOwner())
        return;

    CreatureNode->InsertInWorld(false);
    Creature->AgentFlags.Clear({ AgentFlag::KeepsRunning, AgentFlag::StaysInactive });
    Creature->Activate();
    if (ObjectDatas_K* datas = CreatureNode->ObjectDatas) {
        datas->SetColor({ 1, 1, 1, 1 });
        datas->Flags.Clear(DataFlag::Hidden);
    }
    Creature->StopAllSounds();
}

void CreaturesMove_G::ResetFields()
{
    // Replaces only the CreatureMotion part of the object; the members of this class are reset one
    // by one below.
    static_cast<CreatureMotion&>(*this) = {};
    ResetBody();

    SetFlag({ MoverFlag::Sweeps, MoverFlag::FollowsWater, MoverFlag::TestsCollect });
    SetBlockCosine(UsualBlockCosine);
    StepHeight        = DeepestStepDown;
    LastContactNormal = K_UpAxis;

    ResetStates();
    Orders->Reset();
    Measure   = {};
    Probe     = {};
    Placement = {};
    BodyUp    = K_UpAxis;
    Effects   = {};

    ReachedFor = {};
    Raft       = {};
    Perch      = {};
    Rope       = {};
}

OrderType CreaturesMove_G::GetCurrentOrderType() const
{
    return Orders->GetCurrentType();
}

void CreaturesMove_G::ClearOrders()
{
    Orders->ClearOrders();
}

float CreaturesMove_G::GetRunSpeed() const
{
    const bool isChased = MissionManager_G::Get().IsMissionTypeRunning(MissionType::Chase);
    return GetBaseSpeed() * GetParam(isChased ? Tuning::ChaseDashFactor : Tuning::DashFactor);
}
