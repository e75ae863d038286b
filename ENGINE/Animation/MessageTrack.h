#pragma once

#include "Animation/KeyMessages.h"
#include "Base/DynArray_K.h"
#include "Base/Name_K.h"
#include "Kernel/Handle_K.h"

#include <bit>
#include <cstdint>
#include <span>

class Animation_K;
class BaseObject_K;
class Node_K;
class ReadCursor_K;
class ResourceObject_K;
class Skel_K;

/// Five words as they lie in files, but for resources: there they are named.
struct TrackMessage {
    bool     HasResource() const { return Id >= MsgStartSound && Id <= MsgLastWithResource; }
    Handle_K GetResource() const { return HasResource() ? Handle_K(Param1) : Handle_K(); }
    float    GetFloat() const { return std::bit_cast<float>(Param3); }

    int32_t  Id     = MsgNone;
    uint32_t Param1 = 0;
    uint32_t Param2 = 0;
    uint32_t Param3 = 0;  ///< often a float
    Name_K   Name   = 0;
};
static_assert(sizeof(TrackMessage) == 20);

/// A message that was met, and what was playing then. All of it can be gone when somebody reads this a frame later.
struct CollectedMessage : TrackMessage {
    float                 Time = 0;  ///< of its key
    HandleTo<Animation_K> Anims[3];  ///< on the layers of the player
    HandleTo<Skel_K>      Skeleton;
    int                   Bone = -1;  ///< by its name's number
    HandleTo<Node_K>      Node;
};

/// Collected messages, up to a fixed number. What doesn't fit is dropped: nothing is allocated while animations play.
class MessageList {
public:
    explicit MessageList(int capacity) { Records.SetSize(capacity); }

    void Add(const TrackMessage& message, float time)
    {
        if (IsFull())
            return;
        CollectedMessage& record           = Records[Count++];
        record                             = {};
        record.Time                        = time;
        static_cast<TrackMessage&>(record) = message;
    }
    void Clear() { Count = 0; }

    int  GetCount() const { return Count; }
    int  GetCapacity() const { return Records.GetCount(); }
    bool IsFull() const { return Count == GetCapacity(); }

    CollectedMessage&       operator[](int index) { return Records[index]; }
    const CollectedMessage& operator[](int index) const { return Records[index]; }

private:
    DynArray_K<CollectedMessage> Records;
    int                          Count = 0;
};

/// Messages in the order of their times.
///
/// They are collected by spans of time: from the last moment up to the present one, without it. A span that reaches
/// the end of the animation takes the messages at its very end too, and one whose time went back to the beginning
/// takes those up to the end and then those from 0 on.
class MessageTrack {
public:
    struct Key {
        float                       Time = 0;
        DynArray_K<TrackMessage, 4> Messages;
    };

    void Load(ReadCursor_K& cursor);
    /// In the owner's first post-load pass: names of resources become handles. A resource of a class that the message
    /// can do nothing with is left out.
    void ResolveHandles(const BaseObject_K& owner);
    /// After the owner's data was loaded again: its links hold the same resources.
    void ResolveHandlesFromLinks(const ResourceObject_K& owner);
    void MarkHandles() const;
    void Release() { Keys.Clear(); }

    /// Appends what lies in the span. With a filter only messages of that id, unless the time went back.
    void Dispatch(float from, float to, float end, MessageList& messages, int filter = MsgNone) const;
    /// Of so many keys, beginning with `first`.
    void DispatchRange(int first, int count, float from, float to, float end, MessageList& messages) const;
    /// The first message of the span with this id and first parameter.
    bool FindMessage(float from, float to, float end, int id, uint32_t param1, CollectedMessage& found) const;

    /// Keys of a span that doesn't go back, among some of the keys.
    std::span<const Key> FindSpan(int first, int count, float from, float to, float end) const;

    DynArray_K<Key, 4> Keys;
};
