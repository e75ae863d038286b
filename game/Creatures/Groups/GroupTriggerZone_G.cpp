/*
 * Keeps a list of the guests in a volume, and creates, places and switches the members of a flock.
 * When the zone joins its game it reads its box, fills the list of members once and gives them
 * their nature; a reset brings the same members back and sets them up again. A member's index is
 * its place in that list, so lost members are skipped but still counted. Suspended, Deactivated
 * and Hidden are separate states, and while the first holds, requests to change the other two are
 * refused.
 */
#include "Creatures/Groups/GroupTriggerZone_G.h"

#include "Animation/PlayAnim_K.h"
#include "Base/Random_K.h"
#include "Creatures/Groups/CreaturesGroupMove_G.h"
#include "Creatures/Groups/GroupAgent_G.h"
#include "Games/Game_K.h"
#include "Kernel/Console_K.h"
#include "Scene/Geometry/CollisionVol_K.h"

namespace {

// The flag, the mover and the animation player are switched together here and in Thaw; what one
// adds the other must undo.
void Freeze(GroupAgent_G& member, CreaturesGroupMove_G& mover, Node_K&)
{
    member.AgentFlags.Set(AgentFlag::StaysInactive);
    mover.Deactivate();
    if (PlayAnim_K* const animPlayer = member.GetPlayAnim())
        animPlayer->Deactivate();
}

void Thaw(GroupAgent_G& member, CreaturesGroupMove_G& mover, Node_K&)
{
    member.AgentFlags.Clear(AgentFlag::StaysInactive);
    mover.Activate();
    if (PlayAnim_K* const animPlayer = member.GetPlayAnim())
        animPlayer->Activate();
}

}  // namespace

// ---- Who is inside ---------------------------------------------------------------------------------------------------

void GuestVolume::Reset()
{
    VolumeAgent_K::Reset();
    Inside.clear();
}

int GuestVolume::ActivateVolume(HandleTo<Agent_K> agent)
{
    Trigger();
    OnEnter(agent);
    return 0;
}

/// One that is in here is announced again whenever its game is shown anew, and leaves only once.
void GuestVolume::OnEnter(HandleTo<Agent_K> agent)
{
    if (agent && agent->Kind.Has({ AgentKind::Player, AgentKind::Carriable }) && std::ranges::find(Inside, agent) == Inside.end())
        Inside.push_back(agent);
}

void GuestVolume::OnLeave(HandleTo<Agent_K> agent)
{
    std::erase(Inside, agent);
}

bool GuestVolume::HasPlayerInside() const
{
    // A handle may have lost its agent while it was in the list, so it is tested before its kind
    // is read.
    return std::ranges::any_of(Inside, [](HandleTo<Agent_K> guest) { return guest && guest->Kind.Has(AgentKind::Player); });
}

// ---- The members come --------------------------------------------------------------------------------------------------

template <class Action>
void GroupTriggerZone_G::ForEachMember(Action&& action) const
{
    // Members whose agent, mover or node is missing are passed over, so actions get valid
    // references.
    for (const HandleTo<GroupAgent_G> member : Members) {
        if (CreaturesGroupMove_G* const mover = member ? member->GetGroupMover() : nullptr; mover && mover->GetNode())
            action(*member.Get(), *mover, *mover->GetNode());
    }
}

bool GroupTriggerZone_G::MarkUsed()
{
    if (!GuestVolume::MarkUsed())
        return false;
    for (const HandleTo<GroupAgent_G> member : Members) {
        if (member)
            member->MarkUsed();
    }
    return true;
}

void GroupTriggerZone_G::OnRegisterInGame(HandleTo<Game_K> game)
{
    GuestVolume::OnRegisterInGame(game);
    const CollisionVol_K* const volume = GetVolume();
    if (!volume || volume->GetBoxCount() == 0)
        return ReportFault("has no box");
    // Must come before the members are set up: those on the ground copy this box as their limit
    // and pick targets in it. A zone without a box returns above and gets no members.
    ZoneBox = volume->GetBox(*Node.Get(), 0);
    // Members that are already there are kept, so registering again doesn't double the flock.
    if (Members.empty())
        CreateMembers();
    if (Members.empty())
        ReportFault("has no members");
    SetUpMembers();
    WakeUp();
}

void GroupTriggerZone_G::Reset()
{
    GuestVolume::Reset();
    // Cleared directly, as ActivateMembers and ShowMembers would refuse while the zone is
    // suspended. The calls below then thaw every member and put its node back, broken ones
    // included, before they get their nature anew.
    Deactivated = Hidden = false;
    ForEachMember(Thaw);
    SetSuspended(false);
    SetUpMembers();
    WakeUp();
}

/// The first one only: those that follow come of it.
void GroupTriggerZone_G::ReportFault(const char* fault)
{
    if (std::exchange(HasComplained, true))
        return;
    const Vec3f place = Node ? Node->GetWorldPosition() : Vec3f();
    Console_K::PrintError("The group zone at %.1f %.1f %.1f %s", place.x, place.y, place.z, fault);
}

int GroupTriggerZone_G::GetCountParam(int param)
{
    // A parameter of 1200 is reported and gives 1000, 7.9 gives 7, and a negative one gives 0.
    const float count = GetVolume()->Params[static_cast<size_t>(param)];
    if (count > MaxMembers)
        ReportFault("asks for too many members");
    return static_cast<int>(K_Clamp(count, 0, MaxMembers));
}

const Node_K* GroupTriggerZone_G::GetTemplate() const
{
    const auto* const node = dynamic_cast<const Node_K*>(GetVolume()->VolumeLinks[0].Get());
    // The link must lead to a node with an object, whose name the copies need, and with a
    // GroupAgent_G as its agent.
    return node && node->Object && dynamic_cast<const GroupAgent_G*>(node->AgentHdl.Get()) ? node : nullptr;
}

void GroupTriggerZone_G::AddMembers(int count, bool beginsWithTemplate)
{
    const Node_K* const pattern = GetTemplate();
    // A count of 0 passes without a template; the loop below, which relies on it, then doesn't
    // run.
    if (count > 0 && (!pattern || !Game))
        return ReportFault("links to no member of a group");

    for (int i = 0; i < count; ++i) {
        const Name_K            name = pattern->Object->GetNameId();
        const HandleTo<Agent_K> agent =
            i == 0 && beginsWithTemplate ? pattern->AgentHdl : Game->AddObject(name, name, nullptr, NodeFlag::InQueries, {});
        auto* const member = dynamic_cast<GroupAgent_G*>(agent.Get());
        // Stops at the first failure; the members made so far stay in the list.
        if (!member)
            return ReportFault("finds its members in no library");
        member->GetNode()->Flags.Clear(NodeFlag::InQueries);
        // The index counts from 0 in each call, whereas SetUpMembers counts through the whole
        // list. The transform must be up to date before StoreLink records the place.
        PlaceMember(*member->GetNode().Get(), i);
        member->GetNode()->UpdateTransform();
        member->GetGroupMover()->StoreLink();  // a reset brings it back here, and not to the origin
        Members.emplace_back(member);
    }
}

// Stacks them in a column above the zone's node, so that no two begin at the same point: index 0
// at 0.5, index 3 at 1.1.
void GroupTriggerZone_G::PlaceMember(Node_K& node, int index) const
{
    constexpr float lowest = 0.5f, spacing = 0.2f;
    node.SetWorldPosition(Node->GetWorldPosition() + K_UpAxis * (lowest + spacing * static_cast<float>(index)));
}

void GroupTriggerZone_G::SetUpMembers()
{
    for (int i = 0; const HandleTo<GroupAgent_G> member : Members) {
        if (CreaturesGroupMove_G* const mover = member ? member->GetGroupMover() : nullptr) {
            // Joining comes first, because taking on a nature already uses the zone and the index.
            mover->Join(*this, i);
            SetUpMember(*mover, i);
        }
        ++i;
    }
}

Vec3f GroupTriggerZone_G::GetBoxPoint(const Vec3f& point) const
{
    const CollisionVol_K* const volume = GetVolume();
    return volume ? volume->BoxPointToWorld(*Node.Get(), point, 0) : ZoneBox.GetCentre();
}

Vec3f GroupTriggerZone_G::PickFloorPoint(float shareOfWidth) const
{
    // A share of 0.5 keeps to the middle half of each side, from -0.25 to 0.25 in the box's own
    // coordinates.
    Vec3f point = GetBoxPoint(Vec3f{ K_Rand() - 0.5f, 0, K_Rand() - 0.5f } * shareOfWidth);
    if (Node)
        point.y = Node->GetWorldPosition().y;
    return point;
}

// ---- ... and go ----------------------------------------------------------------------------------------------------------

void GroupTriggerZone_G::SetSuspended(bool suspended)
{
    // There is no test for an unchanged value: Reset counts on a plain false to insert all the
    // nodes and start the movers.
    Suspended = suspended;
    ForEachMember([suspended](GroupAgent_G&, CreaturesGroupMove_G& mover, Node_K& node) {
        if (suspended) {
            node.RemoveFromWorld(true);
            mover.Deactivate();
        } else {
            node.InsertInWorld(true);
            mover.Activate();
        }
    });
}

bool GroupTriggerZone_G::DeactivateMembers()
{
    if (Suspended || Deactivated)
        return false;
    Deactivated = true;
    ForEachMember(Freeze);
    return true;
}

bool GroupTriggerZone_G::ActivateMembers()
{
    if (Suspended || !Deactivated)
        return false;
    Deactivated = false;
    ForEachMember(Thaw);
    return true;
}

void GroupTriggerZone_G::HideMembers()
{
    if (Suspended || Hidden)
        return;
    Hidden = true;
    ForEachMember([](GroupAgent_G& member, CreaturesGroupMove_G& mover, Node_K& node) {
        Freeze(member, mover, node);
        node.RemoveFromWorld(true);
    });
}

void GroupTriggerZone_G::ShowMembers()
{
    if (Suspended || !Hidden)
        return;
    Hidden = false;
    ForEachMember([this](GroupAgent_G& member, CreaturesGroupMove_G& mover, Node_K& node) {
        // Broken members stay out of the world until a reset gives them a new mode.
        if (mover.GetMode() != GroupMode::Gone)
            node.InsertInWorld(true);
        if (!Deactivated)  // a zone that hides nearer than it freezes
            Thaw(member, mover, node);
    });
}

// ---- Hovering ------------------------------------------------------------------------------------------------------------

float HoveringGroupTriggerZone_G::Spell::Pick(float factor) const
{
    // The factor scales only the usual time, not the spread: 4 and 1 with a factor of 0.5 give 1
    // to 3 seconds.
    return factor * Usual + (2 * K_Rand() - 1) * Spread;
}

void HoveringGroupTriggerZone_G::CreateMembers()
{
    // Called once, and not at a reset, so the times read here last as long as the zone. A missing
    // perch is reported, but the flock exists all the same.
    GroupTriggerZone_G::CreateMembers();
    const auto& params = GetVolume()->Params;
    Hover              = { params[1], params[2] };
    Perch              = { params[3], params[4] };
    if (!Node->FirstSon)
        ReportFault("has no perch");
}

void HoveringGroupTriggerZone_G::SetUpMember(CreaturesGroupMove_G& member, int index)
{
    member.BecomeHoverer();
}

const Node_K* HoveringGroupTriggerZone_G::PickPerch() const
{
    const Node_K* perch = Node ? Node->FirstSon : nullptr;
    int           count = 0;
    for (const Node_K* son = perch; son; son = son->NextBrother)
        ++count;
    // Sons can only be walked in order, so they are counted first and a random number of them is
    // skipped: of three, a draw of 2 gives the last. Without sons nothing is drawn and the answer
    // is null.
    for (int skipped = count > 0 ? K_RandRange(0, count - 1) : 0; skipped > 0; --skipped)
        perch = perch->NextBrother;
    return perch;
}
