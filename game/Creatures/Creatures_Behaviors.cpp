// What a creature does on the messages of its animations and of the game.

#include "Creatures/Creatures_G.h"

#include "Animation/MessageTrack.h"
#include "Animation/Skel_K.h"
#include "Base/Random_K.h"
#include "Creatures/Player_G.h"
#include "Creatures/RepulseAnimatedAgent_G.h"
#include "CutScenes/RtcScriptAgent_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Interface/Fade.h"
#include "Interface/InGameCreatures_G.h"
#include "Kernel/ClassManager_K.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Objects/FootPrints_G.h"
#include "Objects/GameParticleMgr_G.h"
#include "Objects/Rope_G.h"
#include "Progress/MissionRecord.h"
#include "Vocabulary/Names.h"

namespace {

/// Of the bone that a key message names; none when it names none.
std::optional<Vec3f> GetBonePlace(const Node_K* node, const CollectedMessage& message)
{
    const BoneNode_K* const bone = node && message.Skeleton ? message.Skeleton->GetBone(message.Bone) : nullptr;
    if (!bone)
        return {};
    // The bone's matrix gives a place within the object; the node's matrix takes it into the
    // world.
    return node->GetWorldMatrix().TransformPoint(bone->GetWorldMatrix().GetTranslation());
}

// Relies on the three variants having consecutive ids, starting with the given one.
Name_K OneOfThree(Sound::Id first)
{
    return first + static_cast<Name_K>(K_RandRange(0, 2));
}

/// None while the creature's feet are on the ground.
std::optional<Name_K> GetStepOffTheGround(const CreaturesMove_G& mover)
{
    // The first match wins, so a rope's own sound goes before wall, ball and raft.
    if (const Rope_G* rope = mover.GetRopeObject())
        return rope->StepSound;
    if (mover.IsWallClimbing())
        return OneOfThree(Sound::StepOnWall);
    if (mover.IsOnBall())
        return OneOfThree(Sound::StepOnBall);
    if (mover.GetState() == State::Raft)
        return Sound::Paddle;
    return {};
}

Name_K GetStepOnTheGround(const CreaturesMove_G& mover)
{
    constexpr std::pair<FloorKind, Sound::Id> steps[] = {
        { FloorKind::Water, Sound::StepOnWater }, { FloorKind::Earth, Sound::StepOnEarth }, { FloorKind::Dust, Sound::StepOnEarth },
        { FloorKind::Grass, Sound::StepOnGrass }, { FloorKind::Wood, Sound::StepOnWood },   { FloorKind::Metal, Sound::StepOnMetal },
        { FloorKind{ 6 }, Sound::StepOnKind6 },   { FloorKind{ 7 }, Sound::StepOnKind7 },   { FloorKind{ 8 }, Sound::StepOnKind8 },
    };
    // A floor kind from the table goes before the ground's behaviour, so sticky or skidding ground
    // is heard only on other kinds.
    for (const auto& [floor, sound] : steps)
        if (floor == mover.GetFloorKind())
            return OneOfThree(sound);

    switch (mover.GetGroundBehaviour()) {
    case GroundBehaviour::Sticky: return Sound::StepOnSticky;
    case GroundBehaviour::Skid: return Sound::StepOnSkid;
    default: return OneOfThree(Sound::StepOnPlain);
    }
}

/// 0: the feet leave none.
float GetPrintStrength(const CreaturesMove_G& mover)
{
    constexpr float dryAfter = 5;  // seconds

    if (mover.GetFloorKind() == FloorKind::Water)
        return 0;  // it would lie on the surface
    // Prints fade evenly: 2 seconds give 0.6, and from 5 seconds on there are none. A time of 0
    // gives none either.
    return mover.FootprintTime > 0 && mover.FootprintTime < dryAfter ? 1 - mover.FootprintTime / dryAfter : 0;
}

}  // namespace

// ---- Animations and cut-scenes -------------------------------------------------------------------------------------

void Creatures_G::RequestIntro()
{
    // Animation and sound are separate requests, because each waits for a message of its own.
    RequestBehavior(K_Behavior<&Creatures_G::RunIntroAnim>);
    RequestBehavior(K_Behavior<&Creatures_G::RunIntroSound>);
}

int Creatures_G::RunIntroAnim(int code, BehaviorEntry& entry)
{
    if (code == BehaviorCode::CanStart)
        return GetMessage(MsgStruck);
    if (code != BehaviorCode::Start)
        return NotHandled;
    if (Node)
        Node->Flags.Set(NodeFlag::MovesItself);
    PlayAnim(Anim::Default);
    // Withdraws the request, so that another MsgStruck doesn't start the animation again until
    // RequestIntro is called anew.
    entry.Flags.Clear(EntryFlag::Requested);
    return 1;
}

int Creatures_G::RunIntroSound(int code, BehaviorEntry&)
{
    if (code == BehaviorCode::CanStart)
        return GetMessage(MsgIntroSound);
    if (code != BehaviorCode::Start)
        return NotHandled;
    PlaySound(Sound::Default, SoundInWorld);
    return 1;
}

void Creatures_G::ContinueCutSceneOnMessage()
{
    RequestBehavior(K_Behavior<&Creatures_G::RunCutSceneWait>);
}

int Creatures_G::RunCutSceneWait(int code, BehaviorEntry& entry)
{
    if (code == BehaviorCode::Test)
        return GetMessage(MsgContinueScript);
    if (code != BehaviorCode::Action)
        return NotHandled;
    // Takes all of them, so that several messages waiting together continue the script only once.
    RemoveMessages(MsgContinueScript);
    entry.Flags.Clear(EntryFlag::Requested);  // first: the script may ask for the next wait
    ContinueFirstRtcScript();
    return 1;
}

void Creatures_G::OnAnimEnded()
{
    constexpr float largestId = 0xFFFF;

    // The value is limited to 0 to 65535 before the cast, so a negative one becomes 0.
    if (CreaturesMove_G* mover = GetCreatureMover())
        mover->AnimId = static_cast<Anim::Id>(K_Clamp(CurrentValue, 0, largestId));
}

void Creatures_G::OnStartEffect()
{
    // Removing in the loop's header takes each message out even when there is no particle manager;
    // otherwise the loop would never end. GetRegMessage refers to the message that GetMessage has
    // just found.
    for (; GetMessage(MsgStartEffect); RemoveMessage(MsgStartEffect))
        if (GameParticleMgr_G* particles = ScriptMgr().Particles.Get())
            particles->PlayEffect(GetRegMessage().Name, Node.Get(), true, nullptr, GetRegMessage().Bone, GetSkeleton());
}

// The message names the node of a mission volume. Each volume of that name whose mission isn't won
// yet has it marked as open and won, then StartMission is called. The message goes even if no
// volume matches.
void Creatures_G::OnUnlockMission()
{
    const Name_K name = GetRegMessage().Name;
    for (MissionVolumeAgent_G* const volume : MissionVolumeAgent_G::GetAll()) {
        MissionRecord* const record = volume->GetRecord();
        if (!record || record->IsWon() || !volume->GetNode() || volume->GetNode()->GetNameId() != name)
            continue;
        record->SetOpen(true);
        record->SetWon(true);
        volume->StartMission(false);
    }
    RemoveMessage(MsgUnlockMission);
}

int Creatures_G::RunGauges(int code, BehaviorEntry& entry)
{
    // Any of the four messages starts the one handler, which then looks for all of them, so
    // several that arrive together are handled in one go.
    return ReactToAny({ MsgSetFirstGauge, MsgClearSecondGauge, MsgSetSecondGauge, MsgClearFirstGauge }, &Creatures_G::UpdateGauges, code,
                      entry);
}

void Creatures_G::UpdateGauges()
{
    constexpr float full = 1;

    // The gauges are made on the first message that needs them. If that fails, the next message
    // tries again.
    if (!Gauges) {
        Gauges = gData.ClassMgr->New<InGameCreatures_G>("InGameCreatures_G");
        if (!Gauges)
            return;
        Gauges->Owner = this;
        Gauges->ActivateDraw(0);
    }
    // Each value has to be read right after its own GetMessage, before another message takes its
    // place. Setting comes before clearing, so a gauge that gets both messages at once ends up
    // cleared.
    if (GetMessage(MsgSetFirstGauge))
        Gauges->SetGauge(InGameCreatures_G::First, GetRegMessage().GetFloat(), full);
    if (GetMessage(MsgSetSecondGauge))
        Gauges->SetGauge(InGameCreatures_G::Second, GetRegMessage().GetFloat(), full);
    if (GetMessage(MsgClearSecondGauge))
        Gauges->ClearGauge(InGameCreatures_G::Second);
    if (GetMessage(MsgClearFirstGauge))
        Gauges->ClearGauge(InGameCreatures_G::First);
}

// ---- A player comes back -------------------------------------------------------------------------------------------

int Creatures_G::RunCheckpoint(int code, BehaviorEntry& entry)
{
    constexpr float fadeTime = 0.5f;

    // MsgToCheckpoint starts the return by way of the default case. The behaviour then lasts until
    // MsgStreamReady arrives, and only its end puts the player into the world and fades the
    // picture in.
    switch (code) {
    case BehaviorCode::Finished: return GetMessage(MsgStreamReady);
    case BehaviorCode::End:
        if (Node)
            Node->InsertInWorld(false);
        Fade::In(fadeTime);
        return 1;
    default: return ReactToAny({ MsgToCheckpoint }, &Creatures_G::ReturnToCheckpoint, code, entry);
    }
}

void Creatures_G::ReturnToCheckpoint()
{
    // Removed before the tests, so that a creature which can't return doesn't react to the same
    // message again and again.
    RemoveMessages(MsgToCheckpoint);
    CreaturesMove_G* const mover = GetCreatureMover();
    if (!IsPlayer() || !mover || !Game)
        return;
    // The mover lets go and starts afresh before it is moved, and the camera is reset after that,
    // so that it can start from the new place.
    mover->LetGo(false, true);
    mover->SetState(State::Init);
    mover->TeleportOriented(RestartPosition, RestartRotation);
    static_cast<Player_G*>(this)->ResetCamera();
    // Names the message that RunCheckpoint waits for, and asks about the new position, so this too
    // must follow the teleport.
    Game->CheckEndOfStream(mover->GetPosition(), this, MsgStreamReady);
}

int Creatures_G::RunCarryRespawn(int code, BehaviorEntry& entry)
{
    return ReactToAny({ MsgRespawnAtSender, MsgDispose }, &Creatures_G::DropLoadAndRespawn, code, entry);
}

void Creatures_G::DropLoadAndRespawn()
{
    // Asked first, because CurrentSender belongs to the message found last. With MsgDispose alone
    // there is no sender to respawn at.
    const bool           respawns = GetMessage(MsgRespawnAtSender);
    const auto* const    sender   = respawns ? dynamic_cast<const Agent_K*>(CurrentSender.GetObject()) : nullptr;
    CreaturesMove_G*     mover    = GetCreatureMover();
    const ObjectThrow_K* load     = mover && IsPlayer() ? mover->GetCarried() : nullptr;

    // On a respawn the player throws the load away and it lives on; when only disposed of, he
    // passes MsgDispose on to the load's owner. Creatures other than players are treated as
    // carrying nothing.
    if (load && respawns)
        mover->ThrowCarriedObject(false);
    else if (load && load->GetOwner())
        SendMessage(MsgDispose, *load->GetOwner());

    // Without a sender that is an agent with a node there is no place to go, and the creature
    // stays where it is.
    if (const Node_K* place = sender ? sender->GetNode().Get() : nullptr)
        RespawnAt(place->GetWorldPosition(), place->WorldRot);
    RemoveMessage(MsgRespawnAtSender);
}

// ---- Feet ----------------------------------------------------------------------------------------------------------

int Creatures_G::RunFootsteps(int code, BehaviorEntry& entry)
{
    return ReactToAny({ MsgFootstep, MsgLanded }, &Creatures_G::PlayFootsteps, code, entry);
}

void Creatures_G::PlayFootsteps()
{
    constexpr float quietStart = 0.1f;  // seconds of a walk

    const CreaturesMove_G* const mover = GetCreatureMover();
    // CurrentMessageId tells which of the two was found, for the removal as well as for the sound.
    // Footsteps are asked for first, so landings come after all of them. Messages are removed even
    // when nothing is heard, as in the first 0.1 seconds of a walk.
    for (; GetMessage(MsgFootstep) || GetMessage(MsgLanded); RemoveMessage(CurrentMessageId))
        if (mover && (mover->GetState() != State::Walk || mover->GetStateTime() > quietStart))
            PlayFootstep(*mover, CurrentMessageId == MsgFootstep);
}

void Creatures_G::PlayFootstep(const CreaturesMove_G& mover, bool atBone)
{
    constexpr float moving      = 0.1f;
    constexpr float lowestPitch = 0.8f, pitchSpread = 0.2f;

    const std::optional<Name_K> offTheGround = GetStepOffTheGround(mover);
    const Name_K                sound        = offTheGround ? *offTheGround : GetStepOnTheGround(mover);
    // A landing names no foot, so it sounds from the creature as a whole, and everything below,
    // which needs the foot's place, is left out.
    if (!atBone) {
        PlaySound(sound, SoundInWorld);
        return;
    }

    const CollectedMessage&    message = GetRegMessage();
    const std::optional<Vec3f> foot    = GetBonePlace(Node.Get(), message);
    if (!foot)
        return;
    const SoundBone bone{ message.Skeleton, message.Bone };
    PlaySound(sound, SoundInWorld, nullptr, bone);
    // Must follow PlaySound and name the same sound and bone, as it changes the sound just
    // started. The random share keeps steps from sounding alike.
    SetSoundPitch(sound, lowestPitch + pitchSpread * K_Rand(), nullptr, bone);
    // Only a player's steps are reported, and walking is quiet: in that state nothing is passed
    // on.
    if (IsPlayer() && mover.GetState() != State::Walk)
        RepulseAnimatedAgent_G::HearFeet(*foot);

    // Burning steps need ground under the feet; on a rope, wall, ball or raft there are none. The
    // heading test below keeps a hero who stands still from leaving any.
    const bool burns = !offTheGround && IsFreeRoamingHero() && (mover.BurnTime > 0 || ScriptMgr().Debug.DebugFire);
    if (burns && mover.Heading.GetNorm() > moving && ScriptMgr().Particles)
        ScriptMgr().Particles->PlayEffect(Fx::BurningStep, nullptr, true, &*foot);
}

void Creatures_G::OnFootprint()
{
    // As with effects, each message is removed even if there is no mover to leave a print.
    for (; GetMessage(MsgFootprint); RemoveMessage(MsgFootprint))
        if (const CreaturesMove_G* mover = GetCreatureMover())
            LeaveFootprint(*mover);
}

void Creatures_G::LeaveFootprint(const CreaturesMove_G& mover)
{
    constexpr float lift = 0.01f, size = 0.016f, lifetime = 4;

    const std::optional<Vec3f> foot     = GetBonePlace(Node.Get(), GetRegMessage());
    const float                strength = GetPrintStrength(mover);
    // Without a foot there is no place for the print, and at strength 0 it would be invisible.
    if (!foot || strength == 0)
        return;

    const Vec3f  floor  = mover.GetPosition();
    const Vec3f& normal = mover.GroundNormal;
    FootPrint    print;
    // The foot's offset is flattened onto the ground's plane, so a bone above the floor still
    // prints on it: on level ground at height 2, a foot at 2.08 leaves its print at 2.01. The
    // small lift keeps the print from flickering against the floor.
    print.Position = floor + (*foot - floor).ProjectOnPlane(normal) + normal * lift;
    print.Size     = size;
    print.Lifetime = lifetime;
    print.MaxAlpha = strength;
    print.SetOrientation(normal, mover.GetForward());
    if (FootPrints_G* prints = ScriptMgr().FootPrints.Get())
        prints->AddPrint(print);

    // Tilts the effect from upright to the ground's normal, so that it lies on slopes as the print
    // does; on level ground it turns nothing.
    const Quat onFloor = Quat::FromTo(K_UpAxis, normal);
    if (GameParticleMgr_G* particles = ScriptMgr().Particles.Get())
        particles->PlayEffectOriented(Fx::Footprint, Node.Get(), true, &print.Position, &onFloor);
}
