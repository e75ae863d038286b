// The animations of a creature's body, by their numbers, and what their key messages say.

#include "Movement/CreatureBody_G.h"

#include "Animation/PlayAnim_K.h"
#include "Creatures/Creatures_G.h"
#include "Movement/MoveMaths.h"
#include "Scene/Geometry/Lod_K.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Messages.h"

namespace {

constexpr int   BodyLayer    = 0;
constexpr int   OverlayLayer = 1;
constexpr float UsualBlend   = 0.2f;  ///< seconds

/// Bone by bone, and for each in the order of time, until the visitor answers true.
template <class Visitor>
void VisitKeyMessages(const Animation_K* anim, Visitor&& visit)
{
    if (!anim || anim->Bones.Keys.Messages.Keys.IsEmpty())
        return;
    for (const AnimNodeFrame& frame : anim->Bones.Frames)
        for (int i = 0; i < frame.Messages.Count; ++i) {
            // Each frame has a run of the shared key list: First 4 and Count 2 mean keys 4 and 5.
            const MessageTrack::Key& key = anim->Bones.Keys.Messages.Keys[frame.Messages.First + i];
            for (const TrackMessage& message : key.Messages)
                if (visit(message.Id, key.Time, frame.Index))
                    return;
        }
}

}  // namespace

// ---- What plays ----------------------------------------------------------------------------------------------------

bool CreatureBody_G::HasAnimatedBody() const
{
    const Node_K* const   node   = GetNode();
    const Object_K* const object = node ? node->Object : nullptr;
    // The type is checked before the cast, and the creature last, so whoever gets true may use
    // GetCreature without asking again.
    return object && object->Type == GeometryType::Lod && static_cast<const Lod_K*>(object)->IsSkinned() && GetCreature();
}

PlayAnim_K* CreatureBody_G::GetAnimPlayer() const
{
    const Creatures_G* const creature = GetCreature();
    return creature ? creature->GetPlayAnim() : nullptr;
}

Animation_K* CreatureBody_G::FindAnim(Anim::Id anim) const
{
    const Creatures_G* const creature = GetCreature();
    return creature ? creature->GetAnim(anim).Get() : nullptr;
}

Animation_K* CreatureBody_G::GetRunningAnim() const
{
    const PlayAnim_K* const player = GetAnimPlayer();
    return player ? player->GetLayer(BodyLayer).Anim.Get() : nullptr;
}

float CreatureBody_G::GetAnimTime() const
{
    const PlayAnim_K* const player = GetAnimPlayer();
    return player ? player->GetLayerTime(BodyLayer) : 0;
}

float CreatureBody_G::GetAnimPhase() const
{
    return DivideOr(GetAnimTime(), GetAnimLength(), 0);
}

float CreatureBody_G::GetAnimLength() const
{
    const Animation_K* const running = GetRunningAnim();
    return running ? running->Duration : 0;
}

float CreatureBody_G::GetAnimLengthById(Anim::Id anim) const
{
    const Animation_K* const found = FindAnim(anim);
    return found ? found->Duration : 0;
}

float CreatureBody_G::GetAnimDuration(Anim::Id anim, float minimum) const
{
    const Animation_K* const found = FindAnim(anim);
    if (!found)
        return 0;
    // Speed 0 means not running, or halted, and gives the plain length. Running at half speed, 2
    // seconds become 4; the minimum counts only then.
    const float speed = found == GetRunningAnim() ? GetAnimPlayer()->GetLayer(BodyLayer).Speed : 0;
    return speed > 0 ? K_MaxFloat(found->Duration / speed, minimum) : found->Duration;
}

// ---- Starting ------------------------------------------------------------------------------------------------------

void CreatureBody_G::PlayAnimAtTime(Anim::Id anim, float time, std::optional<float> blend, bool once)
{
    const Animation_K* const found = HasAnimatedBody() ? FindAnim(anim) : nullptr;
    if (!found)
        return;
    AnimPlayParams params;
    params.Anim        = found;
    // A start past the end wraps round by one length: 2.5 seconds into an animation of 2 begin at
    // 0.5.
    params.StartTime   = time > found->Duration ? time - found->Duration : time;
    params.Blend       = blend.has_value();
    params.BlendFactor = blend.value_or(0);
    params.PlayOnce    = once;
    GetCreature()->PlaySequence(params, BodyLayer);
}

void CreatureBody_G::PlayAnimAtPhase(Anim::Id anim, float phase)
{
    // A phase above 1 wraps once, 1.25 to 0.25, and what is left is held to 1 at most.
    PlayAnimAtTime(anim, K_MinFloat(phase > 1 ? phase - 1 : phase, 1) * GetAnimLengthById(anim), UsualBlend);
}

void CreatureBody_G::NoteAnim(Anim::Id anim, bool isChained)
{
    AnimId            = anim;
    Playing.IsChained = isChained;
}

/// From its beginning, at its own speed. False when it is none, or the creature shows nothing that could play it.
bool CreatureBody_G::RestartAnim(Anim::Id anim, std::optional<float> blend)
{
    if (anim == Anim::Default || !HasAnimatedBody())
        return false;
    PlayAnimAtTime(anim, 0, blend);
    AnimId = anim;
    SetAnimSpeed(1);
    return true;
}

bool CreatureBody_G::StartAnimIfNew(Anim::Id anim, float time, std::optional<float> blend, bool once)
{
    if (!IsNewAnim(anim))
        return false;
    PlayAnimAtTime(anim, time, blend, once);
    // Noted even if the creature lacks the animation, so true means that it was new, not that it
    // plays, and the next frame doesn't try again.
    NoteAnim(anim);
    SetAnimSpeed(1);
    return true;
}

void CreatureBody_G::PlayAnim(Anim::Id anim)
{
    if (!RestartAnim(anim, UsualBlend))
        return;
    Playing.IsChained = false;
    // RestartAnim has set the speed to 1, so the asked speed must come after it. The exchange uses
    // it up; if the restart fails, it waits for the next PlayAnim.
    SetAnimSpeed(std::exchange(NextAnimSpeed, 1.0f));
}

float CreatureBody_G::PlayAnimOnce(Anim::Id anim)
{
    PlayAnim(anim);
    return GetAnimLengthById(anim);
}

void CreatureBody_G::PlayAnimBlend(Anim::Id anim, float blend)
{
    RestartAnim(anim, blend);
}

void CreatureBody_G::PlayAnimCut(Anim::Id anim)
{
    if (RestartAnim(anim, std::nullopt))
        Playing.IsChained = false;
}

bool CreatureBody_G::PlayAnimIfNew(Anim::Id anim)
{
    return StartAnimIfNew(anim, 0, UsualBlend);
}

bool CreatureBody_G::PlayAnimCutIfNew(Anim::Id anim)
{
    return StartAnimIfNew(anim, 0, std::nullopt);
}

bool CreatureBody_G::PlayAnimBlendIfNew(Anim::Id anim, float blend)
{
    return StartAnimIfNew(anim, 0, blend);
}

bool CreatureBody_G::PlayAnimAtTimeIfNew(Anim::Id anim, float time)
{
    return StartAnimIfNew(anim, time, time);
}

bool CreatureBody_G::PlayAnimOnceIfNew(Anim::Id anim, float blend)
{
    return StartAnimIfNew(anim, 0, blend, true);
}

void CreatureBody_G::PlayAnimByProgress(Anim::Id first, Anim::Id last, float progress)
{
    constexpr float blend = 0.1f;

    // From 10 to 14, a progress of 0.6 gives 2.4, cut to 2, so 12 plays. The last one comes only
    // at a progress of 1.
    const int step = static_cast<int>(static_cast<float>(last - first) * K_Clamp(progress, 0, 1));
    PlayAnimBlendIfNew(static_cast<Anim::Id>(first + step), blend);
}

void CreatureBody_G::PlayAnimKeepPhase(Anim::Id anim)
{
    if (!IsNewAnim(anim) || !HasAnimatedBody())
        return;
    PlayAnimAtPhase(anim, GetAnimPhase());
    NoteAnim(anim);
}

void CreatureBody_G::PlayAnimKeepTime(Anim::Id anim, float blend)
{
    if (!IsNewAnim(anim) || !HasAnimatedBody())
        return;
    // Seconds are kept here, not the share of the length; PlayAnimAtTime wraps them if the new one
    // is shorter.
    PlayAnimAtTime(anim, GetRunningAnim() ? GetAnimTime() : 0, blend);
    NoteAnim(anim);
}

void CreatureBody_G::PlayAnimChained(Anim::Id anim)
{
    if (!IsNewAnim(anim) || !HasAnimatedBody())
        return;
    // A running one outside a chain says nothing about the step, so the chain begins at 0. So it
    // does, below, for a phase past the end.
    const float phase = Playing.IsChained ? GetAnimPhase() : 0;
    PlayAnimAtPhase(anim, phase > 1 ? 0 : phase);
    NoteAnim(anim, true);
}

void CreatureBody_G::PlayAnimAfterCurrent(Anim::Id anim)
{
    if (!HasAnimatedBody())
        return;
    Creatures_G& creature = *GetCreature();
    creature.SetLayerPlayOnce(BodyLayer);
    creature.StopSequence(BodyLayer, false);
    creature.SetNextAnim(anim, BodyLayer);
    // AnimId names the new one at once, though the old one may still be playing; the speed of 1
    // then applies to the rest of the old one, too.
    NoteAnim(anim);
    SetAnimSpeed(1);
}

void CreatureBody_G::QueueAnim(Anim::Id anim)
{
    // The message carries the number of the animation, so that its receiver can tell which one it
    // was. AnimId stays as it is.
    if (Creatures_G* creature = GetCreature(); creature && anim != Anim::Default)
        creature->AppendAnimWithMessage(anim, MsgAnimEnded, BodyLayer, static_cast<float>(anim));
}

void CreatureBody_G::StopAnim()
{
    if (Creatures_G* creature = GetCreature())
        creature->StopAllSequences(true);
    // With the old number gone from AnimId, the methods that ask for a new animation can start the
    // same one again.
    NoteAnim(NoAnim);
}

void CreatureBody_G::StretchAnim(float since, float from, float to, float longer)
{
    const float usual = to - from;
    // From 1 to 1.5 with 0.5 longer, the speed is 0.5 until second 2; with 0.25 less, it is 2
    // until second 1.25. It must be called on past the window to bring back 1. If longer takes
    // away the whole stretch, no time lies in the window, so nothing is divided by 0.
    SetAnimSpeed(since > from && since < to + longer ? usual / (usual + longer) : 1);
}

void CreatureBody_G::SetAnimSpeed(float speed)
{
    if (!HasAnimatedBody())
        return;
    if (PlayAnim_K* player = GetAnimPlayer())
        player->SetLayerSpeed(BodyLayer, speed);
    AnimSpeed = speed;
}

void CreatureBody_G::PlayOverlayAnim(Anim::Id anim)
{
    if (Creatures_G* creature = GetCreature(); creature && anim != Anim::Default)
        creature->PlayAnim(anim, OverlayLayer);
}

void CreatureBody_G::StopOverlayAnim()
{
    if (Creatures_G* creature = GetCreature())
        creature->StopSequence(OverlayLayer, true);
}

// ---- Key messages --------------------------------------------------------------------------------------------------

bool CreatureBody_G::IsAnimEventPassed(int message) const
{
    bool isPassed = false;
    VisitKeyMessages(GetRunningAnim(), [&](int id, float time, int) {
        // The first key with this message, in the order of the visit, decides, and later ones
        // aren't looked at. The time must be past the key, not just at it.
        isPassed = id == message && GetAnimTime() > time;
        return id == message;
    });
    return isPassed;
}

bool CreatureBody_G::IsBetweenAnimEvents(int start, int end) const
{
    const float now     = GetAnimTime();
    int         matches = 0;
    VisitKeyMessages(GetRunningAnim(), [&](int id, float time, int) {
        if (id != start && id != end)
            return false;
        // In a window from 0.3 to 0.6, both keys count at 0.4, which makes two. At 0.7 the end
        // lies behind, and the search stops short of two. The borders belong to the window.
        const bool isOutside = id == start ? time > now : time < now;
        return isOutside || ++matches == 2;
    });
    return matches == 2;
}

bool CreatureBody_G::IsInStrikeWindow() const
{
    return IsBetweenAnimEvents(MsgStrikeBegins, MsgStrikeEnds);
}

bool CreatureBody_G::IsInDoubleJumpWindow() const
{
    return IsBetweenAnimEvents(MsgDoubleJumpBegins, MsgDoubleJumpEnds);
}

/// The bone that is pinned to the world at this moment; -1: none.
int CreatureBody_G::GetAnimMarker() const
{
    int   anchor = -1;
    float latest = -1;
    VisitKeyMessages(GetRunningAnim(), [&](int id, float time, int bone) {
        // The latest key up to now wins, whichever bone it is on, so the visitor never stops
        // early. Beginning at -1 lets a key at 0 count.
        if ((id == MsgAnchorBone || id == MsgReleaseAnchor) && time > latest && time <= GetAnimTime()) {
            anchor = id == MsgAnchorBone ? bone : -1;
            latest = time;
        }
        return false;
    });
    return anchor;
}

void CreatureBody_G::ApplyAnchorBone(float dt)
{
    const int bone = GetAnimMarker();
    if (bone >= 0) {
        const Vec3f offset = GetBoneOffset(bone);
        // Only a bone that was pinned in the last frame, too, has an old place to compare with. If
        // it slid 0.1 back in 0.05 seconds, the node gains 2 forward, so that the bone stays put
        // in the world.
        if (bone == Playing.AnchorBone)
            GetVelocity() -= (offset - Playing.AnchorPos) * K_InverseOrZero(dt);
        Playing.AnchorPos = offset;
    }
    // Noted when it is -1, too, so that a bone pinned again later isn't compared with a stale
    // place.
    Playing.AnchorBone = bone;
}
