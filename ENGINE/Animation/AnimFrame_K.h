#pragma once

#include "Animation/MessageTrack.h"
#include "Base/FlagSet.h"
#include "Resources/KeyTracks.h"
#include "Resources/LinkTo.h"
#include "Resources/ResourceObject_K.h"
#include "Scene/Node_K.h"

#include <optional>

class Node_K;

enum class AnimFrameFlag : uint16_t {
    Started     = 0x1,
    Running     = 0x2,   ///< time goes on
    LinksActive = 0x4,   ///< starts and stops others
    PlaysOnce   = 0x8,   ///< stays at its end
    NeverAgain  = 0x10,  ///< stays at its end, and can't be started again
    Finished    = 0x20,
    AutoStart   = 0x40,  ///< runs from the start of the level on
    Advanced    = 0x80,  ///< in this frame; not applied yet
    Paused      = 0x100,
    NotApplied  = 0x200,
};

/// A key-frame animation of a world: moves one node, along a path or freely, or changes the light, fog or lamp that the
/// node carries. It tells what it passes, and starts and stops others at its times.
/// The world advances all of its animations before it applies any.
class AnimFrame_K : public ResourceObject_K {
public:
    void Load(ReadCursor_K& cursor) override;
    void PostLoad1() override;
    bool MarkUsed() override;

    /// After a delay in seconds. Not while it runs, nor again when it plays only once for all. A paused one goes on
    /// instead. With a previous time its first step tells messages from there on.
    void Start(float delay = 0, float startTime = 0, float previousTime = -1);
    /// At once, as if it had been dt seconds ago.
    void StartNow(float dt);
    /// After a last step.
    void Stop(float dt);
    /// Shows it at a time, after everything that it does on the way there.
    void SetTime(float time);
    void Rewind();  ///< to how the level begins
    /// To how the level begins, with those that it starts and stops.
    void RewindWithLinked();

    void Advance(float dt);
    void Apply();

    Node_K* GetNode() const { return Node.Get(); }
    bool    IsRunning() const { return Flags.HasAll({ AnimFrameFlag::Started, AnimFrameFlag::Running }); }

    float                  Duration = 0;  ///< seconds
    float                  Time     = 0;
    FlagSet<AnimFrameFlag> Flags;

    MessageTrack Messages;

private:
    /// A spline to follow.
    struct PathRecord {
        LinkTo<Node_K> Node;           ///< shows the spline
        Vec3f          Lock;           ///< the direction of travel keeps none of x and y, and a whole z, where this isn't 0
        float          LookAhead = 0;  ///< seconds
        uint32_t       Turns     = 0;  ///< looks along the path
    };
    /// What happens to other animations at a time, or to this one.
    struct LinkKey {
        enum Action : uint32_t { StopIt = 0, StartIt = 1, PauseIt = 2 };
        struct Entry {
            LinkTo<AnimFrame_K> Target;
            uint32_t            Action = StopIt;
        };
        float                Time = 0;
        DynArray_K<Entry, 4> Entries;
    };
    /// Values of all tracks at a time; empty where there are no keys.
    struct Pose {
        std::optional<Vec3f> Position, Scale;
        std::optional<Quat>  Rotation;
    };

    bool MayStart() const;
    void Halt(AnimFrameFlag how);
    bool RunLinks(float from, float to);
    bool RunLinksBetween(float from, float to);
    bool RunEntry(const LinkKey::Entry& entry, float keyTime, float from, float to);

    Pose Evaluate(float time, const Node_K& node) const;
    void FollowPath(float time, const Node_K& node, Pose& pose) const;
    void ApplyAt(float time, Node_K& node);
    void ApplyNow();  ///< unless it is suppressed, or its node moves itself

    void RunMessages();
    void Tell(int index);
    bool ActOn(const TrackMessage& message, Node_K& node, int index);

    LinkTo<Node_K>            Node;
    Vec3FloatTrack            Position;
    QuatKeyArray              Rotation;
    Vec3Track                 Scale;
    ScalarTrack               PathShare;  ///< of the path's length, from 0 to 1
    Vec3LinearTrack           Color, Ambient;
    DynArray_K<PathRecord, 1> Paths;
    DynArray_K<LinkKey, 4>    Links;
    float                     Delay        = 0;  ///< seconds that it still waits
    float                     PreviousTime = 0;
    bool                      IsAdvancing  = false;
};
