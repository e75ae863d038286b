/*
 * Loads the tracks of a cut-scene and puts their values for a given time on nodes, lamps and
 * cameras. Load reads the members in the order of the stream, which differs from the order in the
 * structs. Apply passes over tracks without keys, so the target keeps what it had.
 */
#include "Animation/RtcTracks.h"

#include "Scene/Cameras/Camera_K.h"
#include "Scene/Lights/Omni_K.h"
#include "Scene/Node_K.h"

void RtcObjectTrack::Load(ReadCursor_K& cursor)
{
    Name  = cursor.Read<Name_K>();
    Entry = cursor.Read<uint16_t>();
    Rotation.Load(cursor);
    Scale.Load(cursor);
    Position.Load(cursor);
    Messages.Load(cursor);
}

void RtcObjectTrack::Apply(float from, float time, float end, Node_K& node, MessageList& messages) const
{
    if (!Rotation.IsEmpty())
        node.SetRotation(Rotation.Evaluate(time));
    if (!Scale.IsEmpty())
        node.SetScale(Scale.Evaluate(time).x);
    if (!Position.IsEmpty())
        node.SetPosition(Position.Evaluate(time));
    // The messages need the stretch since the last call, while the keys are evaluated at time
    // alone.
    Messages.Dispatch(from, time, end, messages);
    node.InvalidateTransform();
}

void RtcOmniTrack::Load(ReadCursor_K& cursor)
{
    Name  = cursor.Read<Name_K>();
    Entry = cursor.Read<uint16_t>();
    Color.Load(cursor);
    FadeStart.Load(cursor);
    Range.Load(cursor);
}

void RtcOmniTrack::Apply(float time, Omni_K& lamp) const
{
    if (!FadeStart.IsEmpty())
        lamp.FadeStart = FadeStart.Evaluate(time);
    if (!Range.IsEmpty())
        lamp.SetRange(Range.Evaluate(time));
    if (!Color.IsEmpty()) {
        // The new colour has to be in place before UpdateColor is called.
        lamp.Color = Color.Evaluate(time);
        lamp.UpdateColor();
    }
}

void RtcCameraTrack::Load(ReadCursor_K& cursor)
{
    Name  = cursor.Read<Name_K>();
    Entry = cursor.Read<uint16_t>();
    Roll.Load(cursor);
    FieldOfView.Load(cursor);
    Far.Load(cursor);
    Near.Load(cursor);
}

void RtcCameraTrack::Apply(float time, Camera_K& camera) const
{
    if (!Roll.IsEmpty())
        camera.SetRoll(Roll.Evaluate(time));
    if (!FieldOfView.IsEmpty())
        camera.SetFov(Camera_K::LimitFov(FieldOfView.Evaluate(time)));
    // An empty track counts as 0 and so falls under the same test as a distance that the camera
    // can't take.
    if (const float distance = Far.IsEmpty() ? 0 : Far.Evaluate(time); distance > 0)
        camera.SetFar(distance);
    if (const float distance = Near.IsEmpty() ? 0 : Near.Evaluate(time); distance > 0)
        camera.SetNear(distance);
}
