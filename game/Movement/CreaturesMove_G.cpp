#include "Movement/CreaturesMove_G.h"

#include "Creatures/Player_G.h"
#include "Kernel/Parameters_K.h"
#include "Missions/MissionManager_G.h"
#include "Movement/OrderQueue.h"
#include "Scene/Node_K.h"
#include "Scene/ObjectDatas_K.h"
#include "Vocabulary/Names.h"

namespace {

constexpr float DeepestStepDown = 0.02f;  ///< from a higher ledge a creature falls

}  // namespace

CreaturesMove_G::CreaturesMove_G() : Orders(std::make_unique<OrderQueue>(*this)) {}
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
    static_cast<CreatureMotion&>(*this) = {};

    SetFlag({ MoverFlag::Sweeps, MoverFlag::FollowsWater, MoverFlag::TestsCollect });
    SetBlockCosine(UsualBlockCosine);
    StepHeight        = DeepestStepDown;
    LastContactNormal = K_UpAxis;
    PlayerAnswer.reset();

    ResetStates();
    Orders->Reset();
    Measure   = {};
    Probe     = {};
    Placement = {};
    BodyUp    = K_UpAxis;
    Playing   = {};
    Effects   = {};

    // The families.
    Raft     = {};
    Bumper   = {};
    Perch    = {};
    Rope     = {};
    Jump     = {};
    Approach = {};
    Slide    = {};
    Carry    = {};
    Catcher  = {};
}

Creatures_G* CreaturesMove_G::GetCreature() const
{
    Agent_K* const owner = GetOwner();
    return owner && owner->Kind.Has(AgentKind::Creature) ? static_cast<Creatures_G*>(owner) : nullptr;
}

OrderType CreaturesMove_G::GetCurrentOrderType() const
{
    return Orders->GetCurrentType();
}

void CreaturesMove_G::ClearOrders()
{
    Orders->ClearOrders();
}

bool CreaturesMove_G::ResolveOwner()
{
    Creature     = GetCreature();
    CreatureNode = GetNode();
    return Creature && CreatureNode;
}

bool CreaturesMove_G::IsPlayer() const
{
    if (!PlayerAnswer)
        if (const Creatures_G* creature = GetCreature())
            PlayerAnswer = creature->IsPlayer();
    return PlayerAnswer.value_or(false);
}

Player_G* CreaturesMove_G::GetPlayer() const
{
    return IsPlayer() ? static_cast<Player_G*>(GetCreature()) : nullptr;
}

int CreaturesMove_G::GetPlayerIndex() const
{
    const Player_G* const player = GetPlayer();
    return player ? player->GetPlayerIndex() : -1;
}

float CreaturesMove_G::GetParam(Tuning value) const
{
    const Creatures_G* const creature = GetCreature();
    return creature ? K_GetParameter((creature->GetParameterBase() + static_cast<int>(value)) % K_ParameterCount) : 0;
}

float CreaturesMove_G::GetBaseSpeed() const
{
    const Creatures_G* const creature = GetCreature();
    return creature ? creature->GetMotionScale() : 0;
}

float CreaturesMove_G::GetRunSpeed() const
{
    const bool isChased = MissionManager_G::Get().IsMissionTypeRunning(MissionType::Chase);
    return GetBaseSpeed() * GetParam(isChased ? Tuning::ChaseDashFactor : Tuning::DashFactor);
}

float CreaturesMove_G::GetHeight() const
{
    const Creatures_G* const creature = GetCreature();
    return creature ? creature->GetJumpHeight() : 0;
}
