/*
 * Runs a guard's watch as a chain of tick messages: Watch looks for the player, reports the result
 * to the player's mover, tells the guard's own mover to react or to look around, and sends the
 * next tick after a delay that suits the case. OnRegisterInGame reads the settings, creates the
 * mover and starts the chain, and Reset starts it again. RunSuspension merely sets a flag beside
 * it, so a suspended guard goes on ticking but sees nothing.
 */
#include "Creatures/GuardAgent_G.h"

#include "Base/Sixtieths_K.h"
#include "Creatures/AnimationDetail.h"
#include "Creatures/Creatures_G.h"
#include "Creatures/GuardMove_G.h"
#include "Flow/Defines.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Movement/PlayerMove_G.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Names.h"

namespace {

// Seconds until the next look.
constexpr float AtOnce = 0, Soon = 0.1f, OffDutyButNear = 0.2f, WithoutPlayer = 3, OutOfWorld = 5;

constexpr float NearDistance   = 3;
// As angles these are about 11.5 and 21.6 degrees off the view direction: a guard that reacts sees
// in a wider cone than a calm one.
constexpr float ViewCosine     = 0.98f;
constexpr float AlertCosine    = 0.93f;
constexpr float AlertRangeGain = 0.3f;  ///< with each look, and for good

using Settings = GuardAgent_G::Settings;

void ReadSeeDistance(Settings& duty, const DefineLine& line)
{
    line.TakeIfGiven(duty.SeeDistance);
}

void ReadKills(Settings& duty, const DefineLine& line)
{
    duty.Kills = true;
    line.TakeIfGiven(duty.KillTime);
}

constexpr DefineKey<Settings> Keys[] = {
    { "SEE_DIST", &ReadSeeDistance },
    { "DONT_CATCH", &Settings::DontCatch },
    { "KILLS", &ReadKills },
};

/// Null, too, while the player is one of the humans.
PlayerMove_G* FindIntruder(const GuardAgent_G& guard)
{
    PlayerMove_G* const player = GetHeroOf(guard);
    return player && !player->GetCreature()->IsHumanCook() ? player : nullptr;
}

}  // namespace

bool GuardAgent_G::MarkUsed()
{
    if (!AnimatedAgent_K::MarkUsed())
        return false;
    if (Move)
        Move->MarkUsed();
    return true;
}

GuardMove_G* GuardAgent_G::GetGuardMove() const
{
    return Move.Get();
}

void GuardAgent_G::OnRegisterInGame(HandleTo<Game_K> game)
{
    AnimatedAgent_K::OnRegisterInGame(game);
    if (!Node)
        return;
    All.Add(*this);
    BeginWatch();
    // Serves as the gaze as long as FindGaze has none to give: from the node's own position,
    // straight ahead.
    View = { Node->GetWorldPosition(), Node->WorldRot.RotateVec3(K_ForwardAxis) };
    Duty = { .Gauge = GaugeTimes::ReadFrom(*Node.Get()) };
    ReadDefines(GetObjectDefines(Node.Get()), Keys, Duty);
    // Read after the object's defines, so that what is set on the single node wins.
    ReadDefines(GetNodeDefines(Node.Get()), Keys, Duty);
    Move        = gData.ClassMgr->New<GuardMove_G>("GuardMove_G");
    Move->Owner = this;

    if (!Duty.Kills && !FindGaze(*Node.Get()))
        Console_K::PrintError("The guard at %.1f %.1f %.1f has no points YEUX and NUQUE, and only looks straight ahead", View.Eye.x,
                              View.Eye.y, View.Eye.z);
}

/// A reset drops the message that keeps the watch going.
void GuardAgent_G::Reset()
{
    AnimatedAgent_K::Reset();
    if (!Move)
        return;
    Move->Reset();
    Move->Deactivate();
    BeginWatch();
}

void GuardAgent_G::BeginWatch()
{
    // Cleared here too, so that a guard that is reset while suspended is back on duty.
    Suspended = false;
    RequestBehavior(K_Behavior<&GuardAgent_G::RunSuspension>);
    SendMessage(MsgTick, *this);
}

int GuardAgent_G::RunSuspension(int code, BehaviorEntry& entry)
{
    switch (code) {
    case BehaviorCode::CanStart: return GetMessage(MsgSuspendGuard);
    case BehaviorCode::Start: Suspended = true; return 1;
    case BehaviorCode::Finished: return GetMessage(MsgResumeGuard);
    case BehaviorCode::End: Suspended = false; return 1;
    default: return NotHandled;
    }
}

// ---- The watch -----------------------------------------------------------------------------------------------------

void GuardAgent_G::Watch()
{
    if (!Node || !Move)
        return;
    // Taken anew at each look, since the mover may have the guard away from its place.
    Post                       = Node->GetWorldPosition();
    PlayerMove_G* const player = FindIntruder(*this);
    LeaveOthersAlone(player, this);
    if (Node->Flags.Has(NodeFlag::OutOfWorld)) {
        if (player)  // or the gauge would go on filling for somebody who isn't there
            Report(*player, {});
        SendDelayedMessage(MsgTick, *this, OutOfWorld);
        if (Move->IsActive())
            PlayAnim(Anim::Default);
        Move->Reset();  // when it is shown again it stands at its post
        Move->Deactivate();
        return;
    }
    ThinOutAnimation(*this, Post);

    if (const float delay = player ? WatchPlayer(*player) : WithoutPlayer; delay > 0)
        SendDelayedMessage(MsgTick, *this, delay);
    else
        SendMessage(MsgTick, *this);
}

float GuardAgent_G::WatchPlayer(PlayerMove_G& player)
{
    View = FindGaze(*Node.Get()).value_or(View);

    float    delay = Soon;
    Sighting sighting;
    if (Suspended || !IsDetectVolumeOn(Node.Get())) {
        if (Vec3f::DistanceSq(player.GetPosition(), Post) < NearDistance * NearDistance)
            delay = OffDutyButNear;
    } else if (!Move->IsCatching() && Duty.Kills) {
        // A killing guard needs neither cone nor clear line: it catches as soon as his immunity
        // has run out, and leaves Sees false.
        sighting.Catches = player.HumanImmunityTime <= 0;
    } else if (!Move->IsCatching()) {
        sighting = LookFor(player);
        delay    = AtOnce;
    }

    // Goes out in each case, so an empty sighting takes back what this guard reported before. It
    // stays empty while the guard is suspended or already catching.
    Report(player, sighting);
    if (sighting.Catches)
        Move->React();
    else if (!player.IsBeingWatched())
        Move->LookAround();
    return delay;
}

GuardAgent_G::Sighting GuardAgent_G::LookFor(const PlayerMove_G& player)
{
    const bool isAlert = Move->IsReacting();
    if (isAlert)
        Duty.SeeDistance += AlertRangeGain * K_Sixtieths(gData.FrameStep);
    // A cosine of 0.95 is missed by a calm guard, but seen by one that reacts. The range gained
    // above stays in Duty, and Reset does not take it back.
    if (GuardViewCosine(player.GetPosition(), Post, View.Direction, Duty.SeeDistance) <= (isAlert ? AlertCosine : ViewCosine))
        return {};
    if (!player.CanBeCaught())
        return { .Sees = true };

    // The guard's own body could otherwise block a line that starts at its eye. Nothing may return
    // before ShowToQueries, or the node would stay hidden.
    Node->HideFromQueries();
    const bool isClear = HasLineOfSight(View.Eye, player);
    Node->ShowToQueries();
    return { .Sees = true, .Catches = isClear };
}

void GuardAgent_G::Report(PlayerMove_G& player, Sighting sighting)
{
    // With DontCatch the player is never reported as chased, though the guard still reacts to a
    // clear view of him.
    if (!Duty.DontCatch)
        player.SetChasedByGuard(sighting.Catches, this);
    player.SetSeenByGuard(sighting.Sees, this);
}

bool GuardAgent_G::GetLinkTransform(Vec3f& position, Quat& rotation, HandleTo<Node_K> node)
{
    const std::optional<Mat4x4> link = node && node->AgentHdl ? ObjectMove_K::GetBoneOf(*node.Get(), Bone::Link) : std::nullopt;
    if (!link)
        return false;
    // The bone's place and turn are relative to the node, so both are brought into the world here.
    position = node->GetWorldMatrix().TransformPoint(link->GetTranslation());
    rotation = node->WorldRot * ObjectMove_K::GetBoneRotationOf(*node.Get(), Bone::Link);
    return true;
}
