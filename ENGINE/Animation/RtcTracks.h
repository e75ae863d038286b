#pragma once

#include "Animation/MessageTrack.h"
#include "Resources/KeyTracks.h"

class Camera_K;
class Node_K;
class Omni_K;

// What a cut-scene moves. Each drives one entry of its cast, by the entry's number, and only what it has keys for.

struct RtcObjectTrack {
    void Load(ReadCursor_K& cursor);
    void Apply(float from, float time, float end, Node_K& node, MessageList& messages) const;

    Name_K         Name  = 0;
    int            Entry = -1;
    Vec3FrameTrack Position;
    QuatKeyArray   Rotation;
    Vec3FrameTrack Scale;  ///< the first number only
    MessageTrack   Messages;
};

struct RtcOmniTrack {
    void Load(ReadCursor_K& cursor);
    void Apply(float time, Omni_K& lamp) const;

    Name_K      Name  = 0;
    int         Entry = -1;
    Vec3Track   Color;
    ScalarTrack FadeStart;  ///< distances
    ScalarTrack Range;
};

struct RtcCameraTrack {
    void Load(ReadCursor_K& cursor);
    /// Values that a camera can't have are brought to the nearest that it can, or leave it as it is.
    void Apply(float time, Camera_K& camera) const;

    Name_K           Name  = 0;
    int              Entry = -1;
    ScalarTrack      Roll;         ///< radians
    ScalarTrack      FieldOfView;  ///< radians
    FloatScalarTrack Far;
    ScalarTrack      Near;  ///< 0 and below: it keeps its own
};
