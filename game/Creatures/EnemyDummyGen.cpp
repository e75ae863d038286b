/*
 * Runs the lives of one spawn point: it reads its settings, wakes a creature at the stored pose,
 * counts deaths, and gives out rewards and loot. ReadParams has to come first, as it finds out
 * whether the kind is usable and hides the rewards. End then chooses between another life after a
 * pause and the final state. Whether the creature died is known only from flags on its mover, so
 * End must run while the creature is still attached.
 */
#include "Creatures/EnemyDummyGen.h"

#include "Creatures/Friends_G.h"
#include "Flow/Defines.h"
#include "Flow/ScriptExternals_G.h"
#include "Flow/ScriptManager_G.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Missions/MissionManager_G.h"
#include "Movement/OrderQueue.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/IT_COLLECT_G.h"
#include "Objects/IT_Carrying.h"
#include "Progress/LevelAdvancement_G.h"
#include "Rendering/SystemDatas_K.h"
#include "Scene/Node_K.h"
#include "Scene/Object_K.h"

namespace {

// The class is checked by its name before the static cast; other sons give null.
IT_COLLECT_G* AsReward(const Node_K& node)
{
    return IsAgentOfClass(&node, K_NameCrc("IT_COLLECT_G")) ? static_cast<IT_COLLECT_G*>(node.AgentHdl.Get()) : nullptr;
}

// The generator compares squared lengths, so a 4 in the text is stored as 16.
float Squared(const DefineLine& line)
{
    return line.Float() * line.Float();
}

}  // namespace

// ---- What the level says -------------------------------------------------------------------------------------------

void EnemyDummyGen::ReadParams(Node_K& node, Name_K kind)
{
    DummyGen::ReadParams(node, kind);

    const Node_K* const model = gData.SystemDatas->FindGameObj(kind).Get();
    // A missing kind stops only the spawning; settings and rewards are still read. A sphere
    // without size leaves Radius at 1, which matters because the generator divides by it.
    if (!model || !model->Object)
        RefuseKind("no library holds");
    else if (model->Object->BSphere.w > 0)
        Radius = model->Object->BSphere.w;

    // Read before HideRewards, which may raise it.
    if (const std::optional<DefineLine> count = GetAgentDefine(&node, "NB"))
        Count = count->Int();
    ReadSettings(model);
    ReadSettings(&node);
    HideRewards();
}

void EnemyDummyGen::ReadSettings(const Node_K* node)
{
    using Point = EnemyDummyGen;

    constexpr auto readSoundRange = [](Point& point, const DefineLine& line) {
        if (!line.Has(1))  // the first value counts for nothing
            return;
        point.SoundNear = static_cast<float>(line.Int(1));
        point.SoundFar  = static_cast<float>(line.Int(2));
    };
    // clang-format off
    static constexpr DefineKey<Point> keys[] = {
        { "DISTAPPEAR",            [](Point& point, const DefineLine& line) { point.AppearDistance2 = Squared(line); } },
        { "DONTSAVE",              &Point::DontSave },
        { "RESPAWNTIME",           &Point::RespawnTime },
        { "DISTANCEALWAYSVISIBLE", [](Point& point, const DefineLine& line) { point.AlwaysVisibleDistance2 = Squared(line); } },
        { "SNDRANGE",              readSoundRange },
    };
    // clang-format on
    ReadAgentDefines(node, keys, *this);
}

// Spawn returns at once when the kind is unusable, so the message isn't repeated each frame.
void EnemyDummyGen::RefuseKind(const char* reason)
{
    const std::optional<DefineLine> line = GetAgentDefine(Node.Get(), "GEN_NMY");
    Console_K::PrintError("The spawn point at %.1f %.1f %.1f asks for %s, which %s\n", Position.x, Position.y, Position.z,
                          line ? line->Text().c_str() : "a kind", reason);
    IsKindUsable = false;
}

// ---- Rewards -------------------------------------------------------------------------------------------------------

void EnemyDummyGen::HideRewards()
{
    const LevelAdvancement_G* const progress = ScriptMgr().GetCurrentLevelData();
    int                             rewards  = 0;
    for (Node_K* son = Node->FirstSon; son; son = son->NextBrother) {
        const IT_COLLECT_G* const reward = AsReward(*son);
        if (!reward)
            continue;
        // A saved transform means that DropReward has already put it down, so it stays where it
        // lies. The others wait outside the world for a death.
        if (!progress || progress->FindTransform(*reward) < 0)
            son->RemoveFromWorld(true);
        // There are at least as many lives as rewards, so that each can be dropped: NB 1 with
        // three collectables gives 3.
        Count = std::max(Count, ++rewards);
    }
}

IT_COLLECT_G* EnemyDummyGen::FindFreeCollectable() const
{
    // Being out of the world tells a hidden reward from a dropped one. DropReward puts it in the
    // world, so the next call moves on to another son.
    for (const Node_K* son = Node ? Node->FirstSon : nullptr; son; son = son->NextBrother)
        if (IT_COLLECT_G* const reward = AsReward(*son); reward && !reward->IsCollected() && son->Flags.Has(NodeFlag::OutOfWorld))
            return reward;
    return nullptr;
}

void EnemyDummyGen::DropReward(const Vec3f& from, const Vec3f& to) const
{
    IT_COLLECT_G* const reward = FindFreeCollectable();
    if (!reward)
        return;
    // The place is saved before Pop starts the jump, so that a saved game can't catch the reward
    // in mid-air.
    reward->SetHomePosition(to);
    reward->GetNode()->InsertInWorld(true);
    if (LevelAdvancement_G* const progress = ScriptMgr().GetCurrentLevelData())
        progress->SaveTransform(*reward);
    IT_COLLECT_G::Pop(reward->GetNode().Get(), IT_COLLECT_G::PopTime, from);
}

// ---- Coming and going ----------------------------------------------------------------------------------------------

CreaturesMove_G* EnemyDummyGen::GetMover() const
{
    // The Ally flag vouches for the cast. When this is null, IsDead and IsDying answer false and
    // CanDespawn true.
    return Agent && Agent->Kind.Has(AgentKind::Ally) ? static_cast<Friends_G*>(Agent.Get())->GetCreatureMover() : nullptr;
}

void EnemyDummyGen::Update(float dt)
{
    if (RespawnCountdown > 0)
        RespawnCountdown -= dt;
}

void EnemyDummyGen::Spawn()
{
    constexpr float settlingTime = 1.0f / 60;

    if (!IsKindUsable)
        return;
    DummyGen::Spawn();
    if (!Agent && !gData.SystemDatas->FindGameObj(Kind))
        return;  // its library has gone, and may come back
    CreaturesMove_G* const mover = GetMover();
    // The kind is loaded but gives no mover, and trying again wouldn't change that. The base's End
    // is enough, as there is no death to count.
    if (!mover) {
        RefuseKind("is no creature that follows orders");
        return DummyGen::End();
    }

    auto&   creature = static_cast<Friends_G&>(*Agent.Get());
    Node_K& node     = *creature.GetNode().Get();
    node.SoundNear   = SoundNear;
    node.SoundFar    = SoundFar;
    node.SetScale(1);  // it may have shrunk away in its last life
    // The order matters: Reset clears the old settings, ClearOrders the old queue, and only then
    // does the text push the first order, which RestartOrders begins. Clearing later would drop
    // that order again.
    creature.Reset();
    mover->ClearOrders();
    creature.ReadTextOrders();
    mover->Orders->RestartOrders();
    // Placed before it enters the world, so that it doesn't show up where its last life ended. The
    // short step needs the world and comes last.
    mover->TeleportOriented(Position, Rotation);
    node.UpdateTransform();
    node.InsertInWorld(false);
    if (World_K* const world = node.GetWorld())
        mover->Step(*world, settlingTime);
}

void EnemyDummyGen::End(std::optional<SpawnState> state)
{
    // Asked before the base's End, since the answer comes from the creature's mover.
    const bool wasKilled = IsDead();
    if (wasKilled && Count != Endless)
        ++Killed;
    // With Count 2 the first death makes Killed 1, and the point waits RespawnTime; the second
    // makes it 2, and the point is finished. An endless one doesn't count and is never used up.
    const bool isOver = wasKilled && IsUsedUp();
    if (wasKilled && !isOver) {
        // The next life starts at the spawn point and not where this one fell, which CapturePose
        // has recorded.
        TakePoseOf(Node.Get());
        RespawnCountdown = RespawnTime;
    }
    if (CreaturesMove_G* const mover = GetMover()) {
        mover->ThrowCarriedObject(false);
        mover->LoseSightOfHero();
    }
    // A state from the caller wins over the one worked out here.
    DummyGen::End(state.value_or(isOver ? SpawnState::Finished : SpawnState::Waiting));
    if (IsFinished())
        ReturnLoot();

    // Last: a mission that is won by this looks at the state, and may remove the spawn point.
    if (wasKilled)
        MissionManager_G::Get().NotifyEnemyKilled(*this);
}

void EnemyDummyGen::Keep(IT_Carrying& loot)
{
    loot.SetKeeper(Node);
    Loot.push_back(&loot);
}

void EnemyDummyGen::ReturnLoot()
{
    // The list is emptied before the walk, so nothing that a Reset sets off can change what is
    // being walked. Loot that is gone or no longer kept is passed over.
    for (const HandleTo<IT_Carrying> loot : std::exchange(Loot, {})) {
        if (loot && loot->IsKept())
            loot->Reset();
    }
}

void EnemyDummyGen::ForgetNode()
{
    ReturnLoot();  // nobody would find it there
    DummyGen::ForgetNode();
}

// Replaces the count: 2 kills out of 3 leave one life.
void EnemyDummyGen::RestoreKills(int killed)
{
    Killed = killed;
    if (IsUsedUp())
        End(SpawnState::Finished);
}

// The generator calls this each frame before it may end the creature, so a later life can go on
// from there. Without a spline under way, Resume falls back to Station -1.
void EnemyDummyGen::CapturePose()
{
    const CreaturesMove_G* const mover = GetMover();
    if (!mover)
        return;
    TakePoseOf(mover->GetNode());
    const OrderQueue& orders  = *mover->Orders;
    const bool        wanders = orders.GetCurrentType() == OrderType::WanderingSpline && orders.Run.Node;
    Resume = wanders ? WanderingPlace{ orders.Run.Node, orders.Wander.StationIndex, orders.Wander.Forward } : WanderingPlace{};
}

void EnemyDummyGen::ReturnToPost(const PlayerMove_G& hero)
{
    const CreaturesMove_G* const mover = GetMover();
    if (!mover || !mover->GetEnemy() || IsDying() || !CanDespawn())
        return;
    // An enemy that is after nobody goes back too; only one with another prey stays.
    if (const PlayerMove_G* const prey = mover->GetHero(); prey && prey != &hero)
        return;
    End(SpawnState::Waiting);
    // After End, to overwrite the pose captured in its last frame: it begins again at its post.
    TakePoseOf(Node.Get());
    Resume = {};
}

bool EnemyDummyGen::IsDead() const
{
    const CreaturesMove_G* const mover = GetMover();
    return mover && mover->IsDead;
}

bool EnemyDummyGen::IsDying() const
{
    const CreaturesMove_G* const mover = GetMover();
    return mover && mover->NoWantedMove;
}

bool EnemyDummyGen::CanDespawn() const
{
    const CreaturesMove_G* const mover = GetMover();
    if (!mover)
        return true;
    // Taking it away while it is struck, dying or dazed would cut that short, and End would find
    // IsDead not yet set and miss the kill.
    if (mover->IsInStates(State::ImpactEnemies, State::ImpactEjectEnemies) || mover->IsInStates(State::DeathEnemies, State::Dazed))
        return false;

    const OrderType order = mover->GetCurrentOrderType();
    if (order != OrderType::WanderingSpline && order != OrderType::ThrowingGuard)
        return true;
    // Wanderers and throwing guards alone have to stay while they are surprised or the hero is
    // chased or seen by them; without a hero only the surprise holds them.
    const PlayerMove_G* const hero = mover->GetHero();
    return !mover->HasStateFlags(StateFlag::Surprised) && !(hero && (hero->IsChasedBy(Agent) || hero->IsSeenBy(Agent)));
}
