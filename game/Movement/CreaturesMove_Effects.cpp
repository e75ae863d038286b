// What is seen and heard of a creature's moves: dust, splashes, fire, sounds, its blink and its talk.

#include "Movement/CreaturesMove_G.h"

#include "Agents/ParticlesAgent_K.h"
#include "Animation/Skel_K.h"
#include "Base/Random_K.h"
#include "Creatures/Creatures_G.h"
#include "Creatures/RepulseAnimatedAgent_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/Words.h"
#include "Objects/GameParticleMgr_G.h"
#include "Progress/DialogGroup_G.h"
#include "Progress/GameMgr_G.h"
#include "Progress/MultiGameToBePlayed.h"
#include "Scene/Node_K.h"
#include "Scene/ObjectDatas_K.h"
#include "Vocabulary/Messages.h"
#include "Vocabulary/Names.h"

#include <algorithm>

// ---- Particles -----------------------------------------------------------------------------------------------------

namespace {

// A row applies while the creature's current effect is among During and the ground carries every
// bit of Surface. Rows are judged one by one, so several may apply at once.
struct GroundEffectRow {
    Name_K                Effect;
    FlagSet<GroundEffect> During;
    uint32_t              Surface;  ///< the ground has all of these flags
};

// A Surface of 0 asks nothing of the ground, as GroundInfo & 0 equals 0. Running on earth
// therefore raises both RunEarth and RunEarthSmall, walking there only RunEarth.
constexpr GroundEffectRow GroundEffects[] = {
    { Fx::RunGrass, { GroundEffect::Walk, GroundEffect::Run }, ToSurfaceFlags(FloorKind::Grass) },
    { Fx::Slide, GroundEffect::Glide, ToSurfaceFlags(GroundBehaviour::Slide) },
    { Fx::RunEarth, { GroundEffect::Walk, GroundEffect::Run }, 0 },
    { Fx::RunEarthSmall, GroundEffect::Run, ToSurfaceFlags(FloorKind::Earth) },
};

// StaysInactive is lifted just for the call of Activate and set again before the effect is
// attached and started, so it ends up set whatever it was before.
void StartAtFeet(ParticlesAgent_K& effect, Node_K& node)
{
    effect.AgentFlags.Clear(AgentFlag::StaysInactive);
    effect.Activate();
    effect.AgentFlags.Set(AgentFlag::StaysInactive);
    effect.AttachTo(&node);
    effect.Start();
}

/// In a match he glitters instead: whoever is near a camera grows faint, too, and would seem to be spared.
void ApplyBlink(CreaturesMove_G& mover, bool visible)
{
    Skel_K* const skeleton = mover.GetSkeleton();
    visible |= MultiGameToBePlayed::GetMatch() != nullptr;
    for (int i = 0; skeleton && i < skeleton->GetPartCount(); ++i)
        if (const ObjectDatas_K* part = skeleton->GetPart(i))
            visible ? skeleton->ShowPart(part->GetNameId(), true) : skeleton->HidePart(part->GetNameId(), true);
}

}  // namespace

// Looks at the rows at intervals of at least 0.125 s. The timer restarts from 0 and drops the
// remainder: at 60 frames a second it fires on every eighth call, after 0.133 s. A state that
// stops calling this leaves running dust as it is.
void CreaturesMove_G::UpdateGroundEffects(float dt, GroundEffect effect)
{
    constexpr float period = 0.125f;

    GameParticleMgr_G* const particles = ScriptMgr().Particles.Get();
    if (!particles)
        return;
    Effects.GroundTimer += dt;
    if (Effects.GroundTimer < period)
        return;
    Effects.GroundTimer = 0;

    for (const GroundEffectRow& row : GroundEffects) {
        EffectKey key;
        key.Effect = row.Effect;
        key.Node   = CreatureNode;
        // One failed condition is enough to stop the effect. Otherwise only a stopped one is
        // started, so dust that is already running isn't begun anew at each look.
        if (Probe.IsFar || !IsLanded() || !row.During.Has(effect) || (GroundInfo & row.Surface) != row.Surface)
            particles->StopMatching(key);
        else if (ParticlesAgent_K* agent = particles->FindEntry(key); agent && agent->IsStopped())
            StartAtFeet(*agent, *CreatureNode);
    }
}

void CreaturesMove_G::UpdateWaterEffects()
{
    constexpr float moving       = 0.25f;
    constexpr float aboveSurface = 0.05f;

    GameParticleMgr_G* const particles = ScriptMgr().Particles.Get();
    if (!particles)
        return;
    // The effects belong on the surface, not at the feet: at a height of 2 with an immersion of
    // 0.3 they appear at 2.35.
    const Vec3f splash = GetPosition() + K_UpAxis * (GetImmersion() + aboveSurface);
    const auto  keep   = [&](Name_K effect, bool isWanted) {
        if (isWanted)
            particles->PlayEffect(effect, CreatureNode, false, &splash);
        else
            particles->StopEffect(effect, CreatureNode);
    };
    // Who leaps out of deep water, or over any, is in the air.
    const bool wades = SmoothedSpeed > moving && GetImmersion() > 0 && CurrentState != State::ImpactWater;
    // Spray needs more depth than the creature wades in, rings need any depth at all, so spray
    // never comes without rings.
    keep(Fx::WaterSpray, wades && GetImmersionExcess() > 0);
    keep(Fx::WaterRings, wades);
}

void CreaturesMove_G::UpdateBurning(float dt)
{
    if (!(BurnTime > 0))
        return;
    if (GameParticleMgr_G* particles = ScriptMgr().Particles.Get(); particles && IsPlayer())
        particles->PlayEffect(Fx::Burn, CreatureNode, false, nullptr, Bone::TailTip, GetSkeleton());
    // BurnTime must still be above 0 when StopBurning runs, because SetBurnTime swaps the flame
    // for its dying puff only then. Counting down to 0 first would leave the flame burning.
    if (BurnTime > dt)
        BurnTime -= dt;
    else
        StopBurning();
}

// A new time given to a burning player also stops the flame. UpdateBurning plays it again on its
// next call if the time is above 0.
void CreaturesMove_G::SetBurnTime(float seconds)
{
    if (GameParticleMgr_G* particles = ScriptMgr().Particles.Get(); particles && IsPlayer() && BurnTime > 0) {
        particles->StopEffect(Fx::Burn, GetNode());
        particles->PlayEffect(Fx::BurnStop, GetNode(), true, nullptr, Bone::TailTip, GetSkeleton());
    }
    BurnTime = seconds;
}

// ---- Sounds --------------------------------------------------------------------------------------------------------

void CreaturesMove_G::PlayLandingSounds()
{
    PlaySound(Sound::Land);
    if (IsPlayer())
        RepulseAnimatedAgent_G::HearFeet(Position);
    // Sent for whatever creature lands, while only a player's feet are heard by the animated
    // agents above.
    Creature->SendMessage(MsgLanded, *Creature);
}

// ---- The blink -----------------------------------------------------------------------------------------------------

void CreaturesMove_G::StartBlink(float seconds)
{
    // A second call during a blink replaces the time left; it doesn't add to it.
    if (!IsPlayer())
        return;
    Blinking           = true;
    Effects.BlinkTime  = seconds;
    Effects.HiddenTime = 0;
}

// Shows all parts again, since the blink may end on a hidden frame. Reset and OnActivate rely on
// this too.
void CreaturesMove_G::StopBlink()
{
    Blinking = false;
    if (IsPlayer())
        ApplyBlink(*this, true);
}

/// Faster and faster towards its end.
void CreaturesMove_G::UpdateBlink(float dt)
{
    constexpr float pace          = 100;
    constexpr float slowing       = 0.2f;
    constexpr float longestHidden = 0.1f;

    if (!Blinking)
        return;
    Effects.BlinkTime -= dt;
    if (!(Effects.BlinkTime > 0))
        return StopBlink();
    Effects.HiddenTime += dt;
    // The phase is 100 / (time left + 0.2), which quickens as the time runs out and can't divide
    // by 0. With 5 s left it turns at about 3.7 radians a second and would hide him for some 0.85
    // s at a stretch; HiddenTime breaks that with a visible frame after 0.1 s.
    const bool isVisible = std::cos(pace / (Effects.BlinkTime + slowing)) > 0 || Effects.HiddenTime > longestHidden;
    if (isVisible)
        Effects.HiddenTime = 0;
    ApplyBlink(*this, isVisible);
}

// ---- Talk ----------------------------------------------------------------------------------------------------------

namespace {

/// They speak of somebody whom the hero meets only in the level "SW".
constexpr int LinesAboutTheGuide[] = { 4461, 4463, 4491, 4515, 4520, 4526 };

}  // namespace

void CreaturesMove_G::TriggerIngameDialog(Name_K event)
{
    const Creatures_G* const creature = GetCreature();
    if (!creature || !creature->IsFreeRoamingHero() || (PendingDialog && PendingDialog->IsForced) || ScriptMgr().GetNbPlayers() > 1)
        return;
    // Several groups may share a key. The last that passes is kept, and the first that fails ends
    // the search, leaving an earlier choice in place.
    for (const HandleTo<DialogGroup_G> group : ScriptMgr().DialogGroups) {
        if (!group || group->Key != event)
            continue;
        // A group that isn't forced may wait out the cooldown within its own delay: with 2 s of
        // cooldown and a delay of 3 it is taken, with 4 s it is dropped.
        if (group->Countdown > 0 || group->Chance < K_Rand() || (!group->IsForced && DialogCooldown > group->TalkDelay))
            return;
        PendingDialog = group;
        DialogDelay   = group->TalkDelay;
    }
}

void CreaturesMove_G::TalkWhenBored()
{
    constexpr float patience = 360;
    // After six minutes this asks again on each call, so the group's countdown and chance decide
    // how often he really speaks.
    if (IsPlayer() && StateTime > patience)
        TriggerIngameDialog(TalkEvent::NoEvent);
}

void CreaturesMove_G::UpdateTalk(float dt)
{
    DialogCooldown = K_MaxFloat(DialogCooldown - dt, 0);
    DialogDelay    = K_MaxFloat(DialogDelay - dt, 0);
    if (PendingDialog && DialogDelay <= 0)
        ShowPendingTalk();
}

void CreaturesMove_G::ShowPendingTalk()
{
    constexpr float fadedIn = 0.95f;

    DialogGroup_G* const group = PendingDialog.Get();
    // All reasons to wait come before Next(), so no line is used up while the talk stays pending
    // and is tried again.
    if (!group || CurrentState == State::Impact || ScriptMgr().GameMgr->GetFadeVolume() < fadedIn || DialogCooldown > 0)
        return;
    const int  text    = group->Next();
    const bool tooSoon = std::ranges::count(LinesAboutTheGuide, text) != 0 && !ScriptMgr().IsLevelSWOpen();
    if (!tooSoon && GetBone(Bone::Head) && gData.SoundMgr)
        gData.SoundMgr->PlayDialog(GetVoiceName(text), SoundInWorld, CreatureNode, { GetSkeleton()->GetHandle(), Bone::Head });

    // This also runs when the line was held back or couldn't be played: it counts as spoken, and
    // the cooldowns start.
    Effects.SpokenText = text;
    DialogCooldown     = group->TalkTime;
    group->Countdown   = group->RepeatDelay;
    // Moves the group out of the pending place, so that UpdateTalk doesn't repeat it and StopTalk
    // knows there is something to stop.
    ShownDialog        = std::exchange(PendingDialog, {});
}

void CreaturesMove_G::StopTalk()
{
    if (ShownDialog && gData.SoundMgr)
        gData.SoundMgr->StopDialog(GetVoiceName(Effects.SpokenText));
}
