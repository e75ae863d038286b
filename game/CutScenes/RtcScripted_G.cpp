/*
 * Runs the per-frame side of a scripted cut-scene on top of the basic track player. Start prepares
 * the mouths, the fog and an input context; Update then advances the tracks and, while the owner's
 * script plays, looks after arrivals, skipping, mouths and camera. Results go back to the owner as
 * posted messages, so the script reacts to them in its own time. Walkers are shared with the
 * script: they are added through AddWalker, reported by their index, and stay listed until taken
 * out elsewhere or cleared by Reset.
 */
#include "CutScenes/RtcScripted_G.h"

#include "Animation/AnimationManager_K.h"
#include "Animation/PlayAnim_K.h"
#include "Animation/Skel_K.h"
#include "Creatures/Player_G.h"
#include "CutScenes/RtcScriptAgent_G.h"
#include "Flow/GameInput.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/World_K.h"
#include "Services/InputPlatForm_K.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr float    EarliestSkip   = 1;           // seconds
// This bit is set for 64 frames and then clear for 64, so the automatic skip comes and goes in
// that rhythm.
constexpr uint32_t SelfSkipFrames = 0x40;        // of the frame counter, while the game plays itself
constexpr float    FieldOfView    = 1.3613569f;  // 78 degrees

}  // namespace

RtcScripted_G::~RtcScripted_G()
{
    // The context outlives Reset and is given back only here. -1 means that Start never made one.
    if (InputContext >= 0 && gData.InputMgr)
        gData.InputMgr->DeleteContext(InputContext);
}

void RtcScripted_G::Init()
{
    RtcPlayer_K::Init();
    Fog.Reset();
}

void RtcScripted_G::Reset()
{
    RtcPlayer_K::Reset();
    Walkers.clear();
    Fog.Reset();
}

void RtcScripted_G::Start(HandleTo<Game_K> game)
{
    RtcPlayer_K::Start(game);
    Fog.AttachToGame(game);

    const Rtc_K* const rtc = Owner ? Owner->GetRtc() : nullptr;
    IsAsked                = false;
    // One fresh mouth for each animation, in the same order; MoveMouths relies on that to pair
    // them. Without an owner or a loaded cut-scene there are none.
    Mouths.assign(rtc ? static_cast<size_t>(rtc->Animations.GetCount()) : 0, {});
    JawBone = gData.AnimationMgr->GetBoneNameIndex(K_NameCrc("JawDown"));
    gData.AnimationMgr->GetBoneNameIndex(K_NameCrc("JawUp"));

    // Made at the first Start only and reused after that, with the pad that the player had then,
    // or pad 0 if there was no player.
    if (InputContext < 0) {
        const Player_G* const player = ScriptMgr().GetPlayer();
        InputContext                 = CreateInputContext(player ? player->GetPadIndex() : 0);
        Console_K::Print("InputContext %d", InputContext);
    }
}

int RtcScripted_G::FindWalker(const CreaturesMove_G* mover) const
{
    // The test for null keeps a missing mover from matching a walker whose own handle has become
    // empty.
    const auto found = std::ranges::find_if(Walkers, [mover](const Walker& walker) { return mover && walker.Mover.Get() == mover; });
    return found == Walkers.end() ? -1 : static_cast<int>(found - Walkers.begin());
}

void RtcScripted_G::AddWalker(CreaturesMove_G& mover, const Vec3f& destination)
{
    // A mover has one entry at most, and his new destination goes to the end. With A, B and C
    // listed, sending A again gives B, C, A, so indices hold only until the list changes.
    if (const int known = FindWalker(&mover); known >= 0)
        Walkers.erase(Walkers.begin() + known);
    Walkers.push_back({ &mover, destination });
}

/// The order to go somewhere doesn't end by itself: it holds him there.
bool RtcScripted_G::Walker::HasArrived() const
{
    // One who no longer exists never arrives.
    if (!Mover)
        return false;
    const Vec3f way = Destination - Mover->GetPosition();
    // Height doesn't count. An offset of 0.3 and 0.2 is about 0.36 and near enough; 0.4 and 0.4 is
    // about 0.57 and isn't. An order to wait counts as arrival at any distance.
    return Mover->GetCurrentOrderType() == OrderType::WaitFor || std::hypot(way.x, way.z) <= ArrivalRadius;
}

void RtcScripted_G::Update(float dt)
{
    RtcPlayer_K::Update(dt);
    // The four steps below use Owner without testing it, so they must stay behind this check.
    if (!Owner || !Owner->IsScriptPlaying())
        return;
    ReportArrivals();
    WatchSkipButton();
    MoveMouths(dt);
    FollowCamera(dt);
}

void RtcScripted_G::ReportArrivals()
{
    // Doesn't remove anybody: one who has arrived is reported again each frame for as long as he
    // is listed.
    for (size_t i = 0; i < Walkers.size(); ++i)
        if (Walkers[i].HasArrived())
            Owner->PostMessage(MsgWalkerArrived, GetHandle(), static_cast<float>(i));
}

void RtcScripted_G::WatchSkipButton()
{
    if (InputContext < 0 || !Owner->IsSkipAhead())
        return;
    GlobalInGameDatas_G& hud         = *ScriptMgr().Hud.Get();
    const bool           skipsItself = hud.CompletionDisplay && (gData.FrameCounter & SelfSkipFrames) != 0;
    const auto           isPressed   = [this](InputAction action) { return GetInputAction(InputContext, action).Pressed; };
    // Only a new press counts. IsTouched begins as true, so a button already held when the
    // cut-scene starts doesn't bring up the hint.
    const bool           wasTouched  = std::exchange(IsTouched, gData.InputMgr->FindDevice(~0u));
    // Read before the hint may be shown below, so the MenuValid press that brings it up can't also
    // skip.
    const bool           knowsHow    = hud.CutScene.IsSkipHintShown();
    const bool           maySkip     = GetTime() > EarliestSkip;
    // Whoever has asked before gets it then. Other buttons may have been meant for the game.
    IsAsked |= isPressed(InputAction::MenuCancel) || isPressed(InputAction::MenuStart)
            || (isPressed(InputAction::MenuValid) && knowsHow && maySkip);
    if (IsAsked || (IsTouched && !wasTouched))
        hud.CutScene.ShowSkipHint();
    // An early request isn't lost: Cancel at 0.4 seconds shows the hint at once and skips in the
    // first frame after 1 second. The time is tested first, since the exchange would otherwise
    // clear the request.
    if (maySkip && (std::exchange(IsAsked, false) || skipsItself))
        Owner->PostMessage(MsgSkipCutScene, GetHandle());
}

void RtcScripted_G::MoveMouths(float dt)
{
    // The index advances for every mouth, even where the node is missing, so that mouths and
    // animations stay in step.
    for (int i = 0; Mouth & mouth : Mouths)
        if (Node_K* const speaker = Owner->GetEntryNode(Owner->GetRtc()->Animations[i++].ObjectIndex))
            mouth.Move(*speaker, JawBone, dt);
}

void RtcScripted_G::Mouth::Move(Node_K& speaker, int jawBone, float dt)
{
    constexpr float widest = 0.5f, widestAside = widest / 4;  // radians
    constexpr float chatter = 20, chewing = 6;                // radians a second
    constexpr float damping = 2;

    const Skel_K* const skeleton = PlayAnim_K::FindSkeleton(speaker);
    BoneNode_K* const   jaw      = skeleton ? skeleton->GetBone(jawBone) : nullptr;
    const BoneNode_K*   atRest   = jaw ? skeleton->GetOriginalNode(jawBone) : nullptr;
    if (!atRest)
        return;

    const float loudness = std::max(gData.SoundMgr->GetDialogLevel(speaker), 0.0f);
    // The sine is brought into 0 to 1 before the root, so the target is never negative. At
    // loudness 1 and a sine of 0 it is about 0.35 radians. In silence it is 0, and the damping
    // closes the mouth gradually.
    Angle                = DampFloat(Angle, std::sqrt(std::sin(chatter * Clock) / 2 + 0.5f) * widest * loudness, damping, dt);
    const float roll     = std::sin(chewing * Clock) * widestAside * loudness;
    // Starts from the rest pose each time, not from the present rotation, so the turns don't add
    // up over the frames.
    jaw->Rotation        = Quat::SetAxisAngle(Angle, -K_UpAxis) * (Quat::SetAxisAngle(roll, K_ForwardAxis) * atRest->Rotation);
    jaw->UpdateSubtree(false);
    Clock += dt;
}

void RtcScripted_G::FollowCamera(float dt)
{
    const Node_K* const node   = Owner->GetEntryNode(GetCameraIndex());
    auto* const         camera = node ? dynamic_cast<Camera_K*>(node->Object) : nullptr;
    // Without a camera, the fog and the HUD's part of the cut-scene aren't updated either.
    if (!camera)
        return;
    camera->SetFov(FieldOfView);
    if (World_K* const world = node->GetWorld())
        Fog.FindFogAt(*world, node->GetWorldPosition());
    Fog.Update(node, dt);
    ScriptMgr().Hud->CutScene.Update(dt);
}
