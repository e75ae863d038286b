// The script of a cut-scene, and what each of its commands does.

#include "CutScenes/RtcScriptAgent_G.h"

#include "Animation/AnimFrame_K.h"
#include "Animation/PlayAnim_K.h"
#include "Camera/CameraMove_G.h"
#include "Collision/CollisionHit_K.h"
#include "CutScenes/RtcActors.h"
#include "CutScenes/RtcScripted_G.h"
#include "Flow/LevelAgent_G.h"
#include "Flow/Lines.h"
#include "Flow/ScriptExternals_G.h"
#include "Flow/ScriptManager_G.h"
#include "Flow/VibrationManager_C.h"
#include "Games/Game_K.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/Words.h"
#include "Kernel/Console_K.h"
#include "Kernel/Parameters_K.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/OrderQueue.h"
#include "Progress/GameMgr_G.h"
#include "Rendering/Renderer_K.h"
#include "Scene/World_K.h"
#include "Volumes/LightVolumeAgent_G.h"

namespace {

// Seconds.
constexpr float FadeOutTime = 0.1f;
constexpr float EndlessText = 60;      // from here on a text waits until it was read
constexpr float TextGap     = 0.025f;  // between two texts
constexpr float ForEver     = 1e12f;

constexpr int   LetterTimeParameter = 20;
constexpr float AwaitedBlend        = 0.1f;
// The ray runs from 0.3 above the place to 4 below it: for a height of 10, from 10.3 down to 6.
constexpr float GroundAbove = 0.3f, GroundBelow = 4;  // a place where an actor is put

void ClearSubtitle()
{
    ScriptMgr().Hud->CutScene.ClearSubtitle();
}

// A creature has its own way of hiding and needs nothing more. For others the flag is cleared
// before the node leaves the world. A null actor is passed over.
void HideActor(HandleTo<Node_K> actor)
{
    if (Creatures_G* const creature = GetAgentOf<Creatures_G>(actor))
        return creature->HideForCutScene();
    if (Agent_K* const agent = GetAgentOf<Agent_K>(actor))
        agent->AgentFlags.Clear(AgentFlag::KeepsRunning);
    if (actor)
        actor->RemoveFromWorld(true);
}

void ShowActor(HandleTo<Node_K> actor)
{
    if (Creatures_G* const creature = GetAgentOf<Creatures_G>(actor))
        return creature->Show();
    if (Agent_K* const agent = GetAgentOf<Agent_K>(actor))
        agent->Activate();
    if (actor)
        actor->InsertInWorld(true);
}

/// Below 0: none.
void SetDepthOfField(float distance, float usual)
{
    gData.MainRdr->Flags.Put(RenderFlag::DepthOfField, distance >= 0);
    // 0 means on, at the usual distance; 12 means on at 12. When it is switched off the old value
    // stays.
    if (distance >= 0)
        gData.MainRdr->EffectValue = distance == 0 ? usual : distance;
}

}  // namespace

// ---- The script ----------------------------------------------------------------------------------------------------

void RtcScriptAgent_G::RunScript(bool flush)
{
    if (Ended)
        return;
    // Current still names the command that the script was waiting at. If that was a dialog, its
    // subtitle goes before the next command runs.
    if (IsAt(RtcCommandKind::PlayDialog))
        ClearSubtitle();

    while (AreCommandsLeft()) {
        // Moved on before the command runs, so that during a wait Current names what is awaited.
        // TextDoneBehavior and ArrivalBehavior rely on this.
        ++Current;
        const RtcCommand command = GetCurrent();
        const bool       isDone  = RunCommand(command, Skipping);
        // A flush runs all that is left in one go: it neither waits nor ends the cut-scene.
        if (flush)
            continue;
        // Asked before the wait below, since End is itself one of the kinds that wait.
        if (command.Kind == RtcCommandKind::End)
            return EndCutScene();
        // Normally the kind decides whether to stop here. While skipping, the result does: only
        // commands that return false still hold the script up, and the others follow at once.
        if (Skipping ? !isDone : command.Waits())
            return;
    }
}

void RtcScriptAgent_G::ContinueAfter(float seconds)
{
    ScriptMgr().PostDelayedMessage(MsgContinueScript, *this, seconds);
}

void RtcScriptAgent_G::ContinueBehavior()
{
    // All that have piled up count as one. A second one left over would carry the script past its
    // next wait.
    RemoveMessages(MsgContinueScript);
    RunScript();
}

void RtcScriptAgent_G::TextDoneBehavior()
{
    RemoveMessages(MsgTextDone);
    if (!IsAt(RtcCommandKind::SetText))
        return;
    // The text was done before its time ran out. Its delayed message would otherwise arrive during
    // a later command and cut that one short.
    ScriptMgr().CancelDelayedMessagesTo(*this, MsgContinueScript);
    ContinueBehavior();
}

void RtcScriptAgent_G::ArrivalBehavior()
{
    auto& walkers = GetScripted().Walkers;
    // Goes through the arrivals one by one and drops those of walkers that the script isn't
    // waiting for.
    for (; GetMessage(MsgWalkerArrived); RemoveMessage(MsgWalkerArrived)) {
        CreaturesMove_G* const awaited = IsAt(RtcCommandKind::WaitGoto) ? GetMoverOf(GetCurrent().Actor) : nullptr;
        const int              walker  = GetScripted().FindWalker(awaited);
        // The message carries the walker's place in the list. If the awaited one is at 2, an
        // arrival with 1 belongs to another.
        if (walker < 0 || static_cast<float>(walker) != CurrentValue)
            continue;
        awaited->EnterCutScene();
        walkers.erase(walkers.begin() + walker);
        RemoveMessages(MsgWalkerArrived);  // their numbers are of the list as it was
        // Cancelled before the script goes on, because the next commands may contain another
        // WaitGoto that requests it anew.
        CancelBehavior(Arrival);
        return RunScript();
    }
}

// The result matters only while skipping: false means that the script must stop until
// MsgContinueScript comes, true that it may go on at once.
bool RtcScriptAgent_G::RunCommand(const RtcCommand& command, bool skipping)
{
    using enum RtcCommandKind;
    switch (command.Kind) {
    case OrientChar: Orient(command); break;
    case Hide: HideActor(command.Actor); break;
    case Unhide: ShowActor(command.Actor); break;
    case UnhideAll: Creatures_G::HideAll(false); break;
    case PlayAnim:
    case WaitAnim: Animate(command, skipping); break;
    // Holds for the animations that follow, until the next such command. A number below 0 brings
    // back the usual blend.
    case SmoothAnim: SmoothBlend = command.Number < 0 ? UsualBlend : command.Number; break;
    case StartKeyFrame: StartMotion(command); break;
    case Goto: return SendWalking(command, skipping);
    case WaitGoto:
        // When skipping, Goto has already put the walker at his goal, so there is nobody to wait
        // for.
        if (!skipping)
            AwaitWalker(command);
        break;
    // PutOnGround posts the message that continues the script, hence false.
    case PlaceActor: PutOnGround(command); return false;
    case PlaceVehicle: return false;

    case CameraDialog:
    case CameraGame:
    case CameraFocus:
    case CameraTravelling:
    case CameraForced:
    case CameraCut:
    case CameraSmooth: DirectCamera(command, skipping); break;
    case SetDof: SetDepthOfField(command.Number, UsualFocus); break;
    case StartFx: RunEffect(command); break;
    case StripOn: Fade::OpenBands(Fade::UsualTime); break;
    case StripOff: Fade::CloseBands(Fade::UsualTime); break;
    case FadeToBlack:
    case FadeFromBlack:
    case FadeToWhite:
    case FadeFromWhite: RunFade(command, skipping); break;

    case PlayDialog: skipping ? ClearSubtitle() : Speak(command); break;
    case ClearText: ClearSubtitle(); break;
    case StartCountdown: ScriptMgr().Hud->Signal.Start(command.Extra); break;
    case Wait:
        if (!skipping)
            ContinueAfter(command.Number);
        break;
    case SetText:
        // A text of 3 seconds goes on after 2.975, which leaves the gap before the next. From 60
        // seconds on no timer is set, and only MsgTextDone continues.
        if (!skipping && command.Number < EndlessText)
            ContinueAfter(command.Number - TextGap);
        break;

    // Nothing is done for these here; End is handled by RunScript.
    case CameraChase:
    case CameraForceTrav:
    case RtcCommandKind::PlaySound:
    case RtcCommandKind::Skip:
    case End: break;
    }
    return true;
}

// ---- Actors --------------------------------------------------------------------------------------------------------

/// A player who is turned towards something sees it afterwards, and not his own face. Nor does a key that he still holds turn him back, if
/// he stands where it leads nowhere.
void RtcScriptAgent_G::Orient(const RtcCommand& command)
{
    constexpr float atEye = -0.5f;  // a cosine

    CreaturesMove_G* const    mover  = GetMoverOf(command.Actor);
    const CameraMove_G* const camera = CameraMove_G::OfPlayer(Game.Get(), 0);
    if (mover && command.FacesCamera && camera)
        mover->FaceTowards(camera->GetEye());
    else if (mover && !command.FacesCamera && command.Second)
        mover->FaceTowards(command.Second->GetWorldPosition());
    // Without a mover, or for one who isn't a player, -1 becomes the largest size_t and fails the
    // range check below.
    const auto player = static_cast<size_t>(mover && mover->IsPlayer() ? mover->GetPlayerIndex() : -1);
    if (player >= ViewsBefore.size())
        return;
    const ViewBefore& before = ViewsBefore[player];
    // A cosine below -0.5 means more than 120 degrees between the two. Then, or on a perch, the
    // stored view is dropped.
    if (before.OnPerch || before.Forward.DotProduct(before.Direction) < atEye)
        ViewsBefore[player] = {};
}

void RtcScriptAgent_G::Animate(const RtcCommand& command, bool skipping)
{
    auto* const actor = GetAgentOf<AnimatedAgent_K>(command.Actor);
    if (!actor)
        return;
    // Nobody would see the animation, so the actor goes straight to his default one, and no end
    // message is needed.
    if (skipping) {
        actor->PlayAnim(Anim::Default);
        return;
    }
    Directed.push_back(command.Actor);

    AnimPlayParams params{ .Anim = dynamic_cast<Animation_K*>(GetRtcAnim(command.Extra).GetObject()), .BlendFactor = SmoothBlend };
    // PlayAnim keeps the script's blend and lets the script run on. WaitAnim uses a fixed one, and
    // its end message is what wakes the script.
    if (command.Kind == RtcCommandKind::WaitAnim) {
        if (Creatures_G* const creature = GetAgentOf<Creatures_G>(command.Actor))
            creature->ContinueCutSceneOnMessage();
        params.BlendFactor = AwaitedBlend;
        params.EndMessage  = MsgContinueScript;
    }
    actor->PlaySequence(params, 0);
}

bool RtcScriptAgent_G::SendWalking(const RtcCommand& command, bool skipping)
{
    CreaturesMove_G* const mover = GetMoverOf(command.Actor);
    // Nobody to send or nowhere to go: true, so that skipping doesn't stop for a message that was
    // never posted.
    if (!mover || !command.Second)
        return true;
    Directed.push_back(command.Actor);
    const Vec3f destination = command.Second->GetWorldPosition();
    if (skipping) {
        mover->Teleport(destination);
        // Goes with the false below: RunScript stops after the jump, and this message starts it
        // again.
        PostMessage(MsgContinueScript, GetHandle());
        return false;
    }
    // Entered in the list first, so that a WaitGoto further on finds him there.
    GetScripted().AddWalker(*mover, destination);
    mover->SetState(State::Init);
    mover->Orders->PushGotoAbsPos(true, destination, command.Number, RtcScripted_G::ArrivalRadius);
    // Queued behind the walk, so that he stays where he arrived instead of running out of orders.
    mover->Orders->PushWaitFor(false, ForEver);
    return true;
}

void RtcScriptAgent_G::AwaitWalker(const RtcCommand& command)
{
    CreaturesMove_G* const mover = GetMoverOf(command.Actor);
    if (!mover)
        return;
    Directed.push_back(command.Actor);
    // He was never sent anywhere, or has left the list since. His own position as the goal gives
    // Arrival an entry that it can find.
    if (GetScripted().FindWalker(mover) < 0)
        GetScripted().AddWalker(*mover, mover->GetPosition());
    RequestBehavior(Arrival);
}

void RtcScriptAgent_G::PutOnGround(const RtcCommand& command)
{
    // Posted before anything can fail: the script goes on even when the actor or the place is
    // missing.
    PostMessage(MsgContinueScript, GetHandle());
    Node_K* const node = command.Actor.Get();
    if (!node || !command.Second)
        return;
    // An actor without an agent gets a creature, which must be registered and in the world before
    // it is placed below.
    if (!node->AgentHdl && Game->MakeAgentForNode(*node, K_NameCrc("Creatures_G"))) {
        node->AgentHdl->OnRegisterInGame(Game);
        node->InsertInWorld(false);
    }
    if (!node->AgentHdl)
        return;

    Vec3f          place    = command.Second->GetWorldPosition();
    const Quat     rotation = command.Second->WorldRot;
    Segment        probe;
    CollisionHit_K ground;
    probe.Set(place + K_UpAxis * GroundAbove, place - K_UpAxis * GroundBelow);
    const bool wasInQueries = node->Flags.Has(NodeFlag::InQueries);
    node->Flags.Clear(NodeFlag::InQueries);  // he may stand there already, and not on himself
    // When the ray meets no ground the actor keeps the height of the place itself.
    if (Game->GetWorld()->QueryRay(probe, ground, { SurfaceFlag::StopsCamera, HitKind::SolidsAndBones }, {}))
        place.y = ground.Point.y;
    // Put back as it was, not simply set: the node may have been left out of queries before.
    node->Flags.Put(NodeFlag::InQueries, wasInQueries);

    // A mover is told of the jump itself, so that its own position and heading agree with the
    // node. A plain node is just set and its transform updated.
    if (CreaturesMove_G* const mover = GetMoverOf(command.Actor)) {
        mover->TeleportOriented(place, rotation);
        mover->SetHeading(rotation.RotateVec3(K_ForwardAxis));  // or he would turn back to where he was going
        UpdateNodeGroundLight(*node, ground.Node, LightVolumeAgent_G::AtOnce);
    } else {
        node->SetWorldPositionRotation(place, rotation);
        node->UpdateTransform();
    }
    if (node->AgentHdl->Kind.Has(AgentKind::Player))
        Game->CheckEndOfStream(place);
}

void RtcScriptAgent_G::StartMotion(const RtcCommand& command) const
{
    if (AnimFrame_K* const motion = command.Actor ? Game->GetWorld()->FindAnim(*command.Actor.Get()).Get() : nullptr)
        motion->Start();
}

// ---- The picture ---------------------------------------------------------------------------------------------------

void RtcScriptAgent_G::DirectCamera(const RtcCommand& command, bool skipping)
{
    CameraMove_G* const camera = CameraMove_G::OfPlayer(Game.Get(), 0);
    if (!camera)
        return;
    CameraCommand shot;
    shot.LookNode  = command.Actor;
    shot.EyeNode   = command.Second;
    shot.Placement = static_cast<int>(command.Number);
    // Cut and Smooth only say how the picture changes, so they leave this alone. Of the others,
    // CameraGame gives the camera back and the rest take hold of it.
    if (command.Kind != RtcCommandKind::CameraCut && command.Kind != RtcCommandKind::CameraSmooth)
        HoldsCamera = command.Kind != RtcCommandKind::CameraGame;

    switch (command.Kind) {
    case RtcCommandKind::CameraDialog: return camera->SendCommand(CameraOrder::Dialog, shot);
    case RtcCommandKind::CameraFocus: return camera->SendCommand(CameraOrder::Focus, shot);
    case RtcCommandKind::CameraTravelling: return camera->SendCommand(CameraOrder::Travelling, shot);
    case RtcCommandKind::CameraForced: return camera->SendCommand(CameraOrder::Forced, shot);
    case RtcCommandKind::CameraCut: return camera->SendCommand(CameraOrder::Cut);
    case RtcCommandKind::CameraGame:
        // Here the command's actor is where the eye belongs, not what is looked at. He moves over,
        // replaces Second, and the look node is left empty.
        shot.EyeNode   = std::exchange(shot.LookNode, {});
        // 0 or less means that no distance was chosen.
        shot.Placement = shot.Placement > 0 ? shot.Placement : CameraCommand::Medium;
        return camera->SendCommand(CameraOrder::FollowPlayer, shot);
    default:
        // Smooth is left out while skipping, but a Cut is still sent.
        if (!skipping)
            camera->SendCommand(CameraOrder::Smooth);
    }
}

void RtcScriptAgent_G::RunEffect(const RtcCommand& command) const
{
    // The effects below address the first player and his camera, so there must be a slot for one.
    if (Game->GetPlayerSlotCount() == 0)
        return;
    switch (static_cast<RtcEffect>(command.Extra)) {
    case RtcEffect::ShakeCamera:
        if (CameraMove_G* const camera = CameraMove_G::OfPlayer(Game.Get(), 0))
            camera->SendCommand(CameraOrder::Shake);
        break;
    case RtcEffect::ShakePad:
        // The number works as a switch: 0 and above starts the tap, below 0 stops the player's
        // vibration.
        if (command.Number >= 0)
            ScriptMgr().Vibrate(Game->GetCharacter(0), Vibration::Tap, VibrationManager_C::TopPriority);
        else
            ScriptMgr().VibrationMgr->StopVibrationOfPlayer(Game->GetCharacter(0));
        break;
    // Unlike the pad, glow and blur count 0 as off.
    case RtcEffect::Glow: gData.Cons->Execute(Lines::EnableBloomEffect(command.Number > 0)); break;
    case RtcEffect::Blur: gData.MainRdr->Flags.Put(RenderFlag::Blur, command.Number > 0); break;
    default: break;
    }
}

void RtcScriptAgent_G::RunFade(const RtcCommand& command, bool skipping) const
{
    using enum RtcCommandKind;
    const bool       covers = command.Kind == FadeToBlack || command.Kind == FadeToWhite;
    const FadeStyle  style{ .White = command.Kind == FadeToWhite || command.Kind == FadeFromWhite, .UnderBands = command.Number == 1 };
    // A fade that runs beside the script gets an empty end message, or it would wake the script
    // during some other wait.
    const EndMessage end = command.IsQueued ? EndMessage{ GetHandle(), MsgContinueScript } : EndMessage{};

    PictureCover& screen = *ScriptMgr().Hud.Get();  // the scene has it until its end, and holds nothing
    if (!skipping)
        return covers ? screen.StartFadeOut(FadeOutTime, end, style) : screen.StartFadeIn(Fade::UsualTime, end, style);
    // Skipping leaves just the result: black covers the picture at once, and a fade from black or
    // white removes the cover. A fade to white changes nothing.
    if (command.Kind == FadeToBlack)
        screen.StartFadeOut(0);
    else if (!covers)
        screen.StopFade(false);
}

void RtcScriptAgent_G::Speak(const RtcCommand& command)
{
    const std::string text    = ScriptMgr().LevelAgent->ExpandText(GetWords(command.Extra));
    const std::string voice   = GetVoiceName(command.Extra);
    // A guess from the length of the text. If the parameter were 0.05, 40 letters would give 2 *
    // 0.05 * 40 + 1 = 5 seconds.
    float             seconds = 2 * K_GetParameter(LetterTimeParameter) * static_cast<float>(text.size()) + 1;

    SoundManager_K& sounds = *gData.SoundMgr;
    // The end of the voice continues the script, but only for a queued command; otherwise nobody
    // is told.
    if (sounds.PlayDialog(voice, StartFlag::Pan, command.Actor.Get(), {}, command.IsQueued ? this : nullptr, MsgContinueScript)
        != SoundManager_K::NoVoice) {
        // The real length replaces the guess when it is known, so that the subtitle lasts as long
        // as the voice.
        if (const float spoken = sounds.GetDialogDuration(voice); spoken > 0)
            seconds = spoken;
        // The option hides only subtitles of lines that are heard. Without a voice the text is
        // shown regardless, as nothing else would convey it.
        if (!ScriptMgr().GameMgr->Options.Subtitles)
            return;
    } else if (command.IsQueued) {
        // No voice will report its end, so a timer with the guessed time does it instead.
        ContinueAfter(seconds);
    }
    ScriptMgr().Hud->CutScene.ShowSubtitle(text, seconds);
}
