/*
 * Carries out the messages that the tracks of a cut-scene collect, and draws what some of them
 * switched on. Messages of an object act on its node, while the cut-scene's own change the state
 * of the player, such as the picture and the bands, which Draw reads later. What neither handler
 * knows goes to the agent. Prefetching runs through the same tracks with a clock of its own,
 * PrefetchTime, and tells the agent of dialogue messages under another Id.
 */
#include "Agents/RtcAgent_K.h"
#include "Animation/RtcPlayer_K.h"
#include "Animation/TrackSound.h"
#include "Base/Sixtieths_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/Bitmap_K.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Node_K.h"
#include "Scene/Object_K.h"

using enum RtcFlag;

// The node goes into the message first, so the agent finds it there in the default case. With
// silent set no sound starts, but stops, shadows and changes to the world still take effect.
void RtcPlayer_K::OnObjectMessage(CollectedMessage& message, Node_K& node, bool silent)
{
    message.Node = &node;
    switch (message.Id) {
    case MsgLeaveWorld: node.RemoveFromWorld(false); break;
    case MsgEnterWorld: node.InsertInWorld(false); break;
    case MsgStartSound:
        if (!silent)
            K_StartTrackVoice(message, &node);
        break;
    case MsgStopSound: gData.SoundMgr->Stop(HandleTo<Sound_K>(message.GetResource()), &node); break;
    case MsgCastShadow:
    case MsgCastNoShadow:
        // Both messages share this branch, and the comparison gives the value: MsgCastNoShadow
        // sets the flag, MsgCastShadow clears it. Nodes that don't show Lod geometry keep theirs.
        if (node.Object && node.Object->Type == GeometryType::Lod && node.ObjectDatas)
            node.ObjectDatas->Flags.Put(DataFlag::NoShadow, message.Id == MsgCastNoShadow);
        break;
    default:
        if (Agent)
            Agent->OnRtcObjectMessage(message, silent);
    }
}

void RtcPlayer_K::OnOwnMessage(const CollectedMessage& message, bool silent)
{
    const uint32_t word = message.Param1;
    // Param1 packs small numbers into its bytes. 0x1E0A14 gives 30 for shift 16, 10 for shift 8
    // and 20 for shift 0.
    const auto     byte = [word](int shift) { return static_cast<int>(word >> shift & 0xFF); };
    switch (message.Id) {
    case MsgStartSound:
        if (!silent)
            K_StartTrackVoice(message, nullptr);
        break;
    case MsgShowPicture: Picture = HandleTo<Bitmap_K>(message.GetResource()); break;
    case MsgHidePicture: Picture = {}; break;
    case MsgCamera:
        // For a camera without a track CameraIndex becomes -1, and ShowCamera isn't called.
        CameraIndex = Rtc->FindCameraEntry(message.Name);
        if (CameraIndex >= 0)
            ShowCamera(CameraIndex);
        break;
    case MsgOpenBands: {
        // The band heights come as percentages of the viewport: 10 of 480 lines gives 48, rounded
        // down to whole lines. Without a viewport both heights become 0, and DrawBands draws
        // nothing.
        const int height = ViewportIndex >= 0 ? gData.MainRdr->GetViewport(ViewportIndex).Height : 0;
        Bands.Steps      = static_cast<float>(byte(16));
        Bands.Top        = height * byte(8) / 100;
        Bands.Bottom     = height * byte(0) / 100;
        Bands.Step       = 0;
        PlayFlags.Set(BandsOpen);
        break;
    }
    case MsgCloseBands:
        // Top and Bottom keep their values, because DrawBands still needs them while the bands
        // shrink. The number of steps is in the lowest byte here, not in the third as for opening.
        PlayFlags.Clear(BandsOpen);
        Bands.Steps = static_cast<float>(byte(0));
        Bands.Step  = 0;
        break;
    case MsgBandColor:
        Bands.Color = Vec3f{ static_cast<float>(byte(16)), static_cast<float>(byte(8)), static_cast<float>(byte(0)) } / 255;
        break;
    case MsgOccludersOn:
    case MsgOccludersOff: gData.EngineFlags.Put(EngineFlag::Occluders, message.Id == MsgOccludersOn); break;
    default:
        if (Agent)
            Agent->OnRtcMessage(message, silent);
    }
}

bool RtcPlayer_K::PrefetchMessages(float step, bool silent)
{
    // Once PrefetchTime has reached Duration there is nothing left to announce, and each further
    // call ends here.
    if (!Rtc || Duration <= PrefetchTime)
        return false;
    const float from = PrefetchTime;
    // The last step is cut at the end: with a Duration of 10, a step of 0.5 from 9.8 leads to 10.
    PrefetchTime     = std::min(PrefetchTime + step, Duration);

    bool       any      = false;
    const auto announce = [&](const MessageTrack& track, auto tell) {
        // The tracks share one Buffer. Without this, the messages of the track before would be
        // announced again.
        Buffer.Clear();
        track.Dispatch(from, PrefetchTime, Duration, Buffer, MsgDialogue);
        // Agent is tested before each message, so the telling stops if the handle becomes empty
        // during a call.
        for (int i = 0; i < Buffer.GetCount() && Agent; ++i) {
            CollectedMessage message = Buffer[i];
            message.Id               = MsgDialogueComes;
            (Agent.Get()->*tell)(message, silent);
            any = true;
        }
    };
    announce(Rtc->Messages, &RtcAgent_K::OnRtcMessage);
    for (const RtcObjectTrack& track : Rtc->ObjectTracks)
        announce(track.Messages, &RtcAgent_K::OnRtcObjectMessage);
    return any;
}

// ---- Over the picture ------------------------------------------------------------------------------------------

void RtcPlayer_K::Draw(Viewport_K& viewport)
{
    Renderer_K& renderer = *gData.MainRdr;
    // The picture comes first, so that the bands lie over it. It is stretched to the size of the
    // viewport, whatever its own proportions.
    if (Bitmap_K* picture = Picture.Get()) {
        constexpr Vec4f plain{ 0.5f, 0.5f, 0.5f, 1 };
        renderer.SetDefaultMaterial();
        renderer.SetTexture(picture, 0);
        renderer.DrawTexturedQuad2D({ 0, 0 }, { static_cast<float>(viewport.Width), static_cast<float>(viewport.Height) }, { 0, 0 },
                                    { 1, 1 }, plain, plain, 0);
    }
    DrawBands(viewport);
}

// Drawing also moves the bands on: Step grows by the length of the frame until it reaches Steps.
void RtcPlayer_K::DrawBands(const Viewport_K& viewport)
{
    const bool opens = PlayFlags.Has(BandsOpen);
    float      open  = 1;
    if (Bands.Step < Bands.Steps) {
        // The share is taken before Step grows, so the first picture shows the starting state. At
        // step 6 of 30 it is 0.2 when opening and 0.8 when closing. With 0 Steps this branch is
        // skipped, which also avoids a division by zero.
        open = Bands.Step / Bands.Steps;
        Bands.Step += K_Sixtieths(gData.FrameStep);
        open = opens ? open : 1 - open;
    } else if (!opens) {
        return;
    }
    const auto  part = [open](int height) { return std::floor(static_cast<float>(height) * open); };
    const float top = part(Bands.Top), bottom = part(Bands.Bottom);
    const Vec2f corner{ static_cast<float>(viewport.X), static_cast<float>(viewport.Y) };
    const Vec2f end  = corner + Vec2f{ static_cast<float>(viewport.Width), static_cast<float>(viewport.Height) };
    const Vec4f full = Vec4f::FromVec3(Bands.Color);
    // The share also serves as the alpha of the inner edge, so the bands gain strength there as
    // they grow.
    const Vec4f faded{ full.x, full.y, full.z, open };

    Renderer_K& renderer = *gData.MainRdr;
    renderer.SetDefaultMaterial();
    if (top > 0)
        renderer.DrawGradientRect2D(corner, { end.x, corner.y + top }, full, faded, 0);
    if (bottom > 0)
        renderer.DrawGradientRect2D({ corner.x, end.y - bottom }, end, faded, full, 0);
}
