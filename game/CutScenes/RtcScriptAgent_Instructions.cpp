// The instructions on the tracks of a cut-scene: some act at once, some always join the script, and the others do so only
// at its beginning.

#include "CutScenes/RtcScriptAgent_G.h"

#include "Agents/ParticlesAgent_K.h"
#include "Animation/Skel_K.h"
#include "Camera/CameraCommand.h"
#include "CutScenes/RtcScripted_G.h"
#include "CutScenes/Semaphore.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Interface/Words.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Scene/Object_K.h"
#include "Scene/World_K.h"

#include <utility>

namespace {

// Multiplying by these turns whole numbers in a key into fractions: 2500 thousandths become 2.5,
// and 150 hundredths become 1.5.
constexpr float PerMillisecond = 0.001f, PerPercent = 0.01f;
// Stands in for the slot number as the command's Number when a CameraGame key carries the name
// PURSUIT.
constexpr int   PursuitPlacement = 3;

// Reads all of Param1 as one signed number, so 0xFFFFFFFF is -1. The two functions below cut the
// same field in halves; the instruction's id decides which reading applies.
int GetArgument(const TrackMessage& message)
{
    return static_cast<int32_t>(message.Param1);
}

// Unsigned, so 0 to 65535: a Param1 of 0x00020001 gives 1 here and 2 from GetHighHalf.
int GetLowHalf(const TrackMessage& message)
{
    return static_cast<uint16_t>(message.Param1);
}

// Signed, unlike the low half: 0xFFFF0001 gives -1, which GetActor turns into an empty handle when
// it is used as a slot.
int GetHighHalf(const TrackMessage& message)
{
    return static_cast<int16_t>(message.Param1 >> 16);
}

// Any name other than NEAR and FAR, also one that is mistyped in the data, ends up as Medium.
float GetPlacement(const TrackMessage& message)
{
    switch (message.Name) {
    case K_NameCrc("NEAR"): return CameraCommand::Near;
    case K_NameCrc("FAR"): return CameraCommand::Far;
    default: return CameraCommand::Medium;
    }
}

}  // namespace

// Searches from the given time to the end of the cut-scene. Without a loaded one the answer is
// false.
bool RtcScriptAgent_G::HasInstruction(int id, float from) const
{
    CollectedMessage found;
    const Rtc_K*     rtc = GetRtc();
    return rtc && rtc->Messages.FindMessage(from, rtc->Duration, rtc->Duration, id, 0, found);
}

// ---- The cut-scene's own track -------------------------------------------------------------------------------------

void RtcScriptAgent_G::OnRtcMessage(const CollectedMessage& message, bool silent)
{
    // The order matters: each of the first two returns false for an id that it doesn't handle, and
    // only then does the next one get it. An id added to two of them reaches only the first.
    if (!ActAtOnce(message, silent) && !QueueOrRun(message, silent))
        Queue(message);
}

bool RtcScriptAgent_G::ActAtOnce(const CollectedMessage& message, bool silent)
{
    const int argument = GetArgument(message);
    switch (message.Id) {
    case MsgDialogue:
        // Goes straight to RunCommand with IsQueued off, whereas MsgRtcPlayDialog below may have
        // to wait its turn in the script.
        RunCommand({ .Kind = RtcCommandKind::PlayDialog, .Actor = message.Node, .Extra = argument, .IsQueued = false }, silent);
        break;
    case MsgDialogueComes: gData.SoundMgr->LoadDialog(GetVoiceName(argument)); break;
    case MsgRtcDefine:
        // Slot 0 is never filled, since GetActor takes it for nobody. Defining a slot again
        // replaces its actor, and a name that isn't found leaves the slot with an empty handle.
        if (argument > 0 && argument < RtcActorSlots)
            Actors[static_cast<size_t>(argument)] = FindActor(message.Name, true);
        break;
    case MsgRtcDisableSkip: SkipAllowed = false; break;
    case MsgRtcStartMission: MissionRequested = true; break;
    case MsgRtcLightsOff: SwitchLamps(false); break;
    case MsgRtcLightsOn: SwitchLamps(true); break;
    default: return false;
    }
    return true;
}

// Handles the instructions whose time decides between the script and immediate execution; Schedule
// makes that choice. True means that the id belongs here, even if no actor was found and nothing
// was scheduled, so that OnRtcMessage doesn't hand it on to Queue.
bool RtcScriptAgent_G::QueueOrRun(const CollectedMessage& message, bool silent)
{
    using enum RtcCommandKind;
    const int  argument = GetArgument(message), slot = GetLowHalf(message);
    const auto schedule = [&](const RtcCommand& command) { Schedule(command, message, silent); };

    switch (message.Id) {
    case MsgRtcHide: schedule({ Hide, FindActor(message.Name, true) }); break;
    case MsgRtcUnhide: schedule({ Unhide, FindActor(message.Name, true) }); break;
    case MsgRtcUnhideAll: schedule({ UnhideAll }); break;
    // Only 1 turns it on; every other argument turns it off.
    case MsgRtcStrip: schedule({ argument == 1 ? StripOn : StripOff }); break;
    case MsgRtcClearText: schedule({ ClearText }); break;
    case MsgRtcSetDof: schedule({ .Kind = SetDof, .Number = message.GetFloat() }); break;
    case MsgRtcFade: ScheduleFade(message, silent); break;
    case MsgRtcCameraGame:
        // The low half does double duty: it picks the actor and is also the Number. With 2, the
        // command gets the actor of slot 2 and 2.0; under the name PURSUIT it keeps that actor,
        // but the Number is 3.0.
        schedule({ CameraGame, GetActor(slot), {}, static_cast<float>(message.Name == K_NameCrc("PURSUIT") ? PursuitPlacement : slot) });
        break;
    case MsgRtcPlayDialog:
        // The cast comes before friends here, in contrast to the other instructions. Without a
        // speaker the line is dropped.
        if (const HandleTo<Node_K> speaker = FindActor(message.Name, false))
            schedule({ .Kind = PlayDialog, .Actor = speaker, .Extra = argument });
        break;
    case MsgRtcPlaceActor:
    case MsgRtcPlaceVehicle:
        // The key's name says who is placed, and its whole argument is the slot of the second
        // actor. That slot must have been filled by an earlier MsgRtcDefine.
        if (const HandleTo<Node_K> actor = FindActor(message.Name, true))
            schedule({ message.Id == MsgRtcPlaceActor ? PlaceActor : PlaceVehicle, actor, GetActor(argument) });
        break;
    default: return false;
    }
    return true;
}

// Appends to the script whatever the key's time is. Actors are looked up in their slots now, not
// when the command runs, so a later MsgRtcDefine doesn't change commands that already wait.
void RtcScriptAgent_G::Queue(const CollectedMessage& message)
{
    using enum RtcCommandKind;
    // The same parameter is read here in each way that some instruction needs, before the id is
    // known. For a given id only some of these values make sense, and a half that is no valid slot
    // just gives an empty handle.
    const int              low = GetLowHalf(message), high = GetHighHalf(message);
    const HandleTo<Node_K> actor = GetActor(low), second = GetActor(high);
    const float            number = message.GetFloat(), argument = static_cast<float>(GetArgument(message));

    switch (message.Id) {
    case MsgRtcOrientChar:
        AppendCommand({ .Kind = OrientChar, .Actor = actor, .Second = second, .FacesCamera = message.Name == K_NameCrc("CAMERA") });
        break;
    case MsgRtcCameraChase: AppendCommand({ CameraChase, actor, second, GetPlacement(message) }); break;
    case MsgRtcCameraTravelling: AppendCommand({ CameraTravelling, actor, second, GetPlacement(message) }); break;
    case MsgRtcCameraFocus: AppendCommand({ CameraFocus, actor, second, GetPlacement(message) }); break;
    case MsgRtcCameraDialog: AppendCommand({ CameraDialog, actor, second, GetPlacement(message) }); break;
    // Takes no notice of the key's name, unlike the four cameras above.
    case MsgRtcCameraForced: AppendCommand({ CameraForced, actor, second, CameraCommand::Medium }); break;
    case MsgRtcCameraForceTrav: AppendCommand({ CameraForceTrav, actor, second, number }); break;
    case MsgRtcCameraCut: AppendCommand({ CameraCut }); break;
    case MsgRtcCameraSmooth: AppendCommand({ CameraSmooth }); break;
    // The high half is a plain number here and in the next case, so the second actor that was
    // looked up from it is ignored.
    case MsgRtcPlayAnim: AppendCommand({ .Kind = PlayAnim, .Actor = actor, .Extra = high }); break;
    case MsgRtcWaitAnim: AppendCommand({ .Kind = WaitAnim, .Actor = actor, .Extra = high }); break;
    case MsgRtcSmoothAnim: AppendCommand({ .Kind = SmoothAnim, .Number = number }); break;
    case MsgRtcGoto:
        // The name gives the one who walks, the low half the slot of the one he walks to, and the
        // high half a distance in hundredths: 150 becomes 1.5. If nobody bears the name, no
        // command is added.
        if (const HandleTo<Node_K> walker = FindActor(message.Name, true))
            AppendCommand({ Goto, walker, actor, static_cast<float>(high) * PerPercent });
        break;
    case MsgRtcWaitGoto: AppendCommand({ WaitGoto, actor }); break;
    // Uses the whole argument, so 2500 gives 2.5 and long waits fit.
    case MsgRtcWait: AppendCommand({ .Kind = Wait, .Number = argument * PerMillisecond }); break;
    // Both halves count: the low one is a time in thousandths, which can't exceed 65.535, and the
    // high one goes into Extra.
    case MsgRtcSetText: AppendCommand({ .Kind = SetText, .Number = static_cast<float>(low) * PerMillisecond, .Extra = high }); break;
    case MsgRtcStartCountdown: AppendCommand({ .Kind = StartCountdown, .Extra = GetArgument(message) }); break;
    case MsgRtcStartKeyFrame: AppendCommand({ StartKeyFrame, actor }); break;
    case MsgRtcStartFx: AppendCommand({ .Kind = StartFx, .Number = number, .Extra = GetArgument(message) }); break;
    case MsgRtcPlaySound: AppendCommand({ .Kind = RtcCommandKind::PlaySound, .Number = number }); break;
    case MsgRtcSkip: AppendCommand({ RtcCommandKind::Skip }); break;
    case MsgRtcEnd: AppendCommand({ End }); break;
    // Unknown ids end here without effect. OnRtcObjectMessage passes on whatever it doesn't know,
    // so keys meant for others may well arrive.
    default: break;
    }
}

// Takes the command by value, because it fills in IsQueued before passing it on.
void RtcScriptAgent_G::Schedule(RtcCommand command, const CollectedMessage& message, bool silent)
{
    // Keys no later than ScriptTime join the script, and later ones run at once. With a ScriptTime
    // of 2, a key at 2.0 is appended and one at 2.1 runs now. Only the immediate path hands on
    // silent.
    command.IsQueued = message.Time <= ScriptTime;
    if (command.IsQueued)
        AppendCommand(command);
    else
        RunCommand(command, silent);
}

// Turns one form into up to two commands. OutAndIn meets both of the first two conditions, so the
// fade to black must be scheduled before the one from black. A value that matches no form
// schedules nothing.
void RtcScriptAgent_G::ScheduleFade(const CollectedMessage& message, bool silent)
{
    using enum RtcCommandKind;
    const auto form     = static_cast<RtcFade>(GetArgument(message));
    const auto schedule = [&](RtcCommandKind kind) {
        // Relies on the order in which RtcFade declares its forms: those after OutAndIn get 1,
        // OutAndIn itself and those before it 0. A new form must be put on the right side.
        Schedule({ .Kind = kind, .Number = form > RtcFade::OutAndIn ? 1.0f : 0.0f }, message, silent);
    };

    if (form == RtcFade::ToBlack || form == RtcFade::ToBlackStrip || form == RtcFade::OutAndIn)
        schedule(FadeToBlack);
    if (form == RtcFade::FromBlack || form == RtcFade::FromBlackStrip || form == RtcFade::OutAndIn)
        schedule(FadeFromBlack);
    if (form == RtcFade::ToWhite)
        schedule(FadeToWhite);
    if (form == RtcFade::FromWhite)
        schedule(FadeFromWhite);
}

// Changes the flags of objects in the world and keeps no record of their earlier state. Lights on
// therefore enables each matching lamp, even one that was off before the cut-scene.
void RtcScriptAgent_G::SwitchLamps(bool on) const
{
    DynArray_K<Handle_K> lamps;
    Game->GetWorld()->CollectNodesOfType(lamps, GeometryType::Omni);
    for (const Handle_K lamp : lamps) {
        auto& flags = HandleTo<Node_K>(lamp)->Object->Flags;
        // Omni lights without SecondChoice are left alone, and so are those marked to stay on.
        if (flags.Has(ObjectFlag::SecondChoice) && !flags.Has(ObjectFlag::StaysOnInCutScene))
            flags.Put(ObjectFlag::Enabled, on);
    }
}

// ---- Actors --------------------------------------------------------------------------------------------------------

HandleTo<Node_K> RtcScriptAgent_G::GetActor(int slot) const
{
    // Slot 0, negative numbers and numbers past the end all mean nobody, so callers can pass a raw
    // half of a parameter.
    return slot > 0 && slot < RtcActorSlots ? Actors[static_cast<size_t>(slot)] : HandleTo<Node_K>();
}

// Compares the name with the node's and with its object's. If several match, the first in the
// order of the animations wins. Needs a loaded cut-scene.
Node_K* RtcScriptAgent_G::FindInCast(Name_K name) const
{
    for (const RtcAnimEntry& entry : GetRtc()->Animations) {
        Node_K* const node = GetEntryNode(entry.ObjectIndex);
        if (node && (node->GetNameId() == name || (node->Object && node->Object->GetNameId() == name)))
            return node;
    }
    return nullptr;
}

HandleTo<Node_K> RtcScriptAgent_G::FindActor(Name_K name, bool friendsFirst) const
{
    Node_K* const ally = ScriptMgr().FindFriendNode(name);
    Node_K* const own  = FindInCast(name);
    // When both exist, friendsFirst decides; when only one does, it is taken whatever friendsFirst
    // says.
    if (ally || own)
        return ally && (friendsFirst || !own) ? ally : own;

    // Last resort: the name may be the class of a player's character instead of the name of a
    // node.
    for (int player = 0; player < Game->GetPlayerSlotCount(); ++player) {
        const Agent_K* const character = Game->GetCharacter(player);
        if (character && gData.ClassMgr->GetClassRecord(character->GetHandle())->Class == name)
            return character->GetNode();
    }
    // Printed for every instruction that finds nobody, not just for dialogue. The caller gets an
    // empty handle.
    Console_K::Print("Node non trouve pour PlayDialog_B");
    return {};
}

// ---- The tracks of its cast ----------------------------------------------------------------------------------------

void RtcScriptAgent_G::OnRtcObjectMessage(const CollectedMessage& message, bool silent)
{
    // Effects and semaphore keys are dealt with here. Any other key on a cast member's track
    // counts as if it stood on the cut-scene's own.
    switch (message.Id) {
    case MsgStartEffect:
    case MsgPlaceEffect:
        if (ParticlesAgent_K* const effect = GetFxAgent(message)) {
            effect->AttachTo(message.Node.Get());
            // Both ids attach the effect to the node, but only a start sets it going from the
            // beginning; placing it just updates where it is attached.
            message.Id == MsgStartEffect ? effect->Restart() : effect->UpdateAttachment();
        }
        break;
    case MsgStopEffect:
        if (ParticlesAgent_K* const effect = GetFxAgent(message)) {
            // FxBehavior sets this flag on the effects it starts, so it is taken back before
            // emission stops.
            effect->AgentFlags.Clear(AgentFlag::KeepsEmitting);
            effect->StopEmitting();
        }
        break;
    case MsgRtcReplaceSema:
    case MsgRtcSemaSetCam:
    case MsgRtcSemaLookAt: DirectSemaphore(message); break;
    // Listed so that they end here and don't reach OnRtcMessage through the default.
    case MsgRtcSemaEnd:
    case MsgRtcNothing: break;
    default: OnRtcMessage(message, silent);
    }
}

/// For the keys of the animations that its cast plays.
void RtcScriptAgent_G::FxBehavior()
{
    // Works through all waiting start messages. Each must be removed after use, or GetMessage
    // would find it again and the loop wouldn't end.
    for (; GetMessage(MsgStartEffect); RemoveMessage(MsgStartEffect)) {
        const CollectedMessage message = GetRegMessage();
        if (ParticlesAgent_K* const effect = GetFxAgent(message)) {
            // A negative bone means that the effect follows the node itself, and no skeleton is
            // passed then.
            effect->AttachTo(message.Node.Get(), message.Bone >= 0 ? message.Skeleton.Get() : nullptr, message.Bone);
            effect->AgentFlags.Set(AgentFlag::KeepsEmitting);
            effect->Restart();
        }
    }
}

// Keeps one agent for each combination of node, skeleton, bone and effect name, so a repeated key
// restarts the same effect rather than piling up new ones. An entry whose agent is gone doesn't
// match, and a new agent is made. Returns null if that fails, so callers must test it.
ParticlesAgent_K* RtcScriptAgent_G::GetFxAgent(const CollectedMessage& message)
{
    for (const Effect& effect : Effects)
        if (effect.Node == message.Node && effect.Skeleton == message.Skeleton && effect.Bone == message.Bone && effect.Agent
            && effect.Agent->GetEffectName() == message.Name)
            return effect.Agent.Get();

    // The cast gives null if the object couldn't be made or is of another type; nothing is
    // recorded then.
    auto* const agent = dynamic_cast<ParticlesAgent_K*>(
        Game->AddObject(message.Name, K_NameCrc("ParticlesAgent_K"), nullptr, NodeFlag::InQueries, {}).Get());
    if (agent)
        Effects.push_back({ message.Node, message.Skeleton, message.Bone, agent });
    return agent;
}

void RtcScriptAgent_G::ReleaseFxAgents()
{
    // The list is emptied before the first agent is removed, so whatever a removal sets off finds
    // no old entries, and a second call has nothing to do. Agents that no longer belong to a game
    // are passed over.
    for (const Effect& effect : std::exchange(Effects, {}))
        if (Game && effect.Agent && effect.Agent->GetGame())
            Game->RemoveAgent(effect.Agent);
}
