/*
 * Keeps the list of breakable things and decides when one of them breaks. BreakAround turns a
 * player's action into a segment and offers it to each breakable; TestBreak checks the action, the
 * reach and, where asked for, the line of sight, then calls Break. Break runs the defined actions,
 * releases the sons, ends the glow and tells the missions. RestoreBroken takes the same path for a
 * saved game, with a flag that leaves out the mission notice and the new landing places. WasBroken
 * lets this happen once until Reset.
 */
#include "Objects/IT_Break.h"

#include "Collision/Sphere.h"
#include "Creatures/Player_G.h"
#include "Flow/Defines.h"
#include "Games/Game_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Missions/MissionManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Objects/IT_BreakMove.h"
#include "Objects/IT_COLLECT_G.h"
#include "Objects/Running.h"
#include "Objects/SceneSearch.h"
#include "Progress/LevelAdvancement_G.h"
#include "Scene/ObjectDatas_K.h"
#include "Scene/World_K.h"
#include "Vocabulary/Names.h"

namespace {

constexpr float ChestHeight   = 0.25f;
constexpr float InactiveAlpha = 0.3f;

}  // namespace

void IT_Break::Init()
{
    Agent_K::Init();
    Glow        = gData.ClassMgr->New<IT_BreakMove>("IT_BreakMove");
    Glow->Owner = this;
    Glow->Activate();
}

bool IT_Break::MarkUsed()
{
    if (!Agent_K::MarkUsed())
        return false;
    // The glow is a separate object held by handle, so the mark is passed on to it. A false from
    // the base class ends the call before that.
    if (Glow)
        Glow->MarkUsed();
    return true;
}

void IT_Break::Reset()
{
    if (!Node)
        return;
    WasBroken = false;
    Node->InsertInWorld(false);
    // Has to follow the insertion of the node: the sons must be out of the world again, as Break
    // is what brings them in.
    Node->RemoveSonsFromWorld();
    if (Defines.NeedsActivation)
        SetActive(false);
    Glow->Activate();
}

void IT_Break::OnRegisterInGame(HandleTo<Game_K> game)
{
    Agent_K::OnRegisterInGame(game);
    if (!Node)
        return;
    // Register comes first because it reads the defines tested next, and because it sets IsActive
    // to true, which SetActive(false) then overrides.
    Register();
    if (Defines.NeedsActivation)
        SetActive(false);
}

void IT_Break::OnUnRegisterFromGame(HandleTo<Game_K> game)
{
    Unregister();
    Glow->Deactivate();
    Agent_K::OnUnRegisterFromGame(game);
}

void IT_Break::Register()
{
    // If the list doesn't take it, the key, the defines and the active state stay as they are.
    if (!All.Add(*this))
        return;
    SaveKey = MakeSaveKey(Node->GetWorldPosition(), All, &IT_Break::SaveKey);
    Node->RemoveSonsFromWorld();
    IsActive = true;
    ReadActionDefines(*Node.Get(), Defines);
}

void IT_Break::Unregister()
{
    All.Remove(*this);
    SaveKey = 0;
}

void IT_Break::SetActive(bool active)
{
    IsActive = active;
    if (!Node)
        return;
    active ? Node->InsertInWorld(false) : Node->RemoveFromWorld(true);
    // A hidden one still enters and leaves the world above, but its query flag and colour are left
    // alone.
    if (Defines.Hidden)
        return;
    Node->Flags.Put(NodeFlag::InQueries, active);
    if (Node->ObjectDatas)
        Node->ObjectDatas->SetColor({ 1, 1, 1, active ? 1 : InactiveAlpha });
}

// ---- Breaking ------------------------------------------------------------------------------------------

bool IT_Break::TestBreak(ActionKind kind, const Segment& way, CreaturesMove_G* mover)
{
    if (!Defines.Actions.Has(kind) || !Node || Node->Flags.Has(NodeFlag::OutOfWorld) || WasBroken)
        return false;
    Vec4f reach = GetActionSphere(*Node.Get());
    // The defines scale the radius only, not the centre: a radius of 0.4 with a factor of 1.5
    // reaches 0.6.
    reach.w *= Defines.RadiusFactor;
    if (!Sphere::IntersectsSegment(way, reach) || !IsActive)
        return false;
    // Sight is tested last, as it costs a ray through the world. Without a mover the condition is
    // passed over.
    if (mover && Defines.Actions.Has(ActionKind::NeedsSight) && !IsInSight(way, *mover))
        return false;

    if ((kind == ActionKind::Stick || kind == ActionKind::Punch) && mover && mover->IsPlayer())
        mover->TriggerIngameDialog(TalkEvent::BreakObject);
    Break(false);
    return true;
}

bool IT_Break::IsInSight(const Segment& way, CreaturesMove_G& mover) const
{
    World_K* const world = mover.GetNode() ? mover.GetNode()->GetWorld() : nullptr;
    if (!world)
        return false;
    CollisionHit_K hit;
    // The ray may start inside the mover, who would then be hit first. He must be shown again on
    // every path, so don't return between the two calls.
    mover.HideFromQueries();
    const bool isHit = world->QueryRay(way, hit, { SurfaceFlag::Solid, HitKind::Patch | HitKind::Shapes }, {});
    mover.ShowToQueries();
    return isHit && hit.Node == Node.Get();
}

void IT_Break::Break(bool restore)
{
    // The flag is set before anything else runs, so a second call, even one made from within the
    // actions below, ends here.
    if (!Node || std::exchange(WasBroken, true))
        return;
    DoBreakActions(*Node.Get(), restore);
    ReleaseSons(restore);
    // Full colour is set before the glow stops; otherwise the object would keep whatever shade the
    // last update gave it.
    Glow->ShineFully();
    Glow->Deactivate();
    if (!restore)
        MissionManager_G::Get().NotifyObjectBroken(*this);
    SetRunning(*this, false);
}

bool IT_Break::IsGone() const
{
    return WasBroken && std::ranges::any_of(GetObjectDefines(Node.Get()), [](const DefineLine& line) { return line.Is("HIDE"); });
}

void IT_Break::ReleaseSons(bool restore)
{
    for (Node_K* son = Node->FirstSon; son; son = son->NextBrother) {
        if (auto* const item = dynamic_cast<IT_COLLECT_G*>(son->AgentHdl.Get())) {
            // What the player already has stays out of the world.
            if (item->IsSavedAsCollected())
                continue;
            if (!restore)
                item->SetHomePosition(FindLanding(son->GetWorldPosition()));
            IT_COLLECT_G::Pop(son, IT_COLLECT_G::PopTime, Node->GetWorldPosition());
        }
        const auto* const inner = dynamic_cast<const IT_Break*>(son->AgentHdl.Get());
        // A nested breakable that is still whole gets false here; other sons, and nested ones
        // already broken, get true.
        son->InsertInWorld(!inner || inner->WasBroken);
    }
}

/// Not past who stands on that side: it would be behind him, and out of his view.
Vec3f IT_Break::FindLanding(const Vec3f& home) const
{
    constexpr float beforeHim = 0.08f;

    const Vec3f place   = Node->GetWorldPosition();
    Vec3f       landing = home;
    for (const Player_G* const player : Friends_G::GetPlayers()) {
        const Vec3f way      = player->GetNode() ? Flat(player->GetNode()->GetWorldPosition() - place) : K_ZeroVector;
        const Vec3f towards  = Vec3f(way).Normalize();
        // The landing may go as far as 0.08 short of the player. If he stands 1 away and home lies
        // 1.5 away in his direction, the limit is 0.92 and the landing is pulled back by 0.58; a
        // home at 0.5 isn't moved. If he is nearer than 0.08 the limit is 0. Each player works on
        // the result of the one before.
        const float farthest = K_MaxFloat(way.GetNorm() - beforeHim, 0);
        landing -= towards * K_MaxFloat((landing - place).DotProduct(towards) - farthest, 0);
    }
    return landing;
}

bool IT_Break::QueryBreakable()
{
    return MissionManager_G::Get().QueryBreakable(*this);
}

// ---- All breakables --------------------------------------------------------------------------------------

int IT_Break::FindByNode(const Node_K* node)
{
    const IT_Break* const breakable = All.FindByNode(node);
    return breakable ? All.IndexOf(*breakable) : -1;
}

void IT_Break::BreakAround(ActionKind kind, const Vec3f& vector, CreaturesMove_G& mover)
{
    if (!mover.IsPlayer())
        return;
    const Vec3f start = mover.GetPosition() + K_UpAxis * ChestHeight;
    Segment     way;
    way.Set(start, start + vector);
    // The loop doesn't stop at the first success, so one action can break several things.
    All.ForEach([&](IT_Break& breakable) { breakable.TestBreak(kind, way, &mover); });
}

void IT_Break::ResetAll()
{
    All.ForEach([](IT_Break& breakable) { breakable.Reset(); });
}

void IT_Break::RestoreBroken(const ThingMarks& broken, const Node_K* root)
{
    All.ForEach([&](IT_Break& breakable) {
        // Keys are made in Register and cleared in Unregister, so only registered breakables can
        // be matched.
        if (broken.Has(breakable.SaveKey) && (!root || IsInTree(breakable.Node.Get(), *root)))
            breakable.Break(true);
    });
}
