/*
 * Loads keyed messages and collects those whose time an animation has just passed. After loading,
 * the first parameter of a message with a resource is a name; ResolveHandles or
 * ResolveHandlesFromLinks replaces it with a handle, and only then can MarkHandles work on it.
 * Dispatch, DispatchRange and FindMessage all pick their keys through FindSpan, which relies on
 * the keys being sorted by time.
 */
#include "Animation/MessageTrack.h"

#include "Animation/Animation_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/MaterialAnim_K.h"
#include "Resources/Sound_K.h"
#include "Scene/Node_K.h"

#include <algorithm>

namespace {

template <class T>
Handle_K Resolve(Name_K id, const BaseObject_K& owner)
{
    return ResolveLinkTo<T>(id, owner);
}

Handle_K ResolveFor(int message, Name_K id, const BaseObject_K& owner)
{
    switch (message) {
    case MsgStartSound:
    case MsgStopSound: return Resolve<Sound_K>(id, owner);
    case MsgNodeLeavesWorld:
    case MsgNodeEntersWorld: return Resolve<Node_K>(id, owner);
    case MsgPlayAnim: return Resolve<Animation_K>(id, owner);
    case MsgPlayMaterialAnim:
    case MsgStopMaterialAnim:
    case MsgTouchMaterialAnim: return Resolve<MaterialAnim_K>(id, owner);
    case MsgShowPicture: return Resolve<Bitmap_K>(id, owner);
    default: return Resolve<BaseObject_K>(id, owner);
    }
}

template <class Keys, class Visit>
void ForEachWithResource(Keys& keys, Visit visit)
{
    for (auto& key : keys)
        for (auto& message : key.Messages)
            if (message.HasResource())
                visit(message);
}

}  // namespace

void MessageTrack::Load(ReadCursor_K& cursor)
{
    Keys.LoadCount(cursor, sizeof(float) + sizeof(uint32_t));
    for (Key& key : Keys) {
        key.Time = cursor.Read<float>();
        key.Messages.Load(cursor);
    }
}

void MessageTrack::ResolveHandles(const BaseObject_K& owner)
{
    ForEachWithResource(Keys, [&](TrackMessage& message) { message.Param1 = ResolveFor(message.Id, message.Param1, owner).GetWord(); });
}

void MessageTrack::ResolveHandlesFromLinks(const ResourceObject_K& owner)
{
    ForEachWithResource(Keys, [&](TrackMessage& message) {
        // Param1 is a name here, not a handle. Only a resource that the owner's links hold becomes
        // a handle; any other name, and 0, ends as 0.
        const auto* const link   = std::find_if(owner.Links.begin(), owner.Links.end(),
                                                [&](Handle_K handle) { return gData.ClassMgr->GetNameId(handle) == message.Param1; });
        const bool        isHeld = message.Param1 != 0 && link != owner.Links.end();
        message.Param1           = isHeld ? ResolveFor(message.Id, message.Param1, owner).GetWord() : 0;
    });
}

void MessageTrack::MarkHandles() const
{
    ForEachWithResource(Keys, [](const TrackMessage& message) { gData.ClassMgr->MarkUsedIfUnmarked(message.GetResource()); });
}

std::span<const MessageTrack::Key> MessageTrack::FindSpan(int first, int count, float from, float to, float end) const
{
    const Key* const begin = Keys.begin() + first;
    const Key* const last  = begin + count;
    // The start belongs to the span and its end doesn't, so a key on the border of two steps is
    // met once. With keys at 0, 0.5 and 1 and an animation that ends at 1, the step from 0 to 0.5
    // gives the first key, and the step from 0.5 to 1 gives the other two.
    const Key* const start = std::find_if(begin, last, [from](const Key& key) { return key.Time >= from; });
    const Key* const stop  = to >= end ? last : std::find_if(start, last, [to](const Key& key) { return key.Time >= to; });
    return { start, stop };
}

void MessageTrack::Dispatch(float from, float to, float end, MessageList& messages, int filter) const
{
    if (from > to) {
        DispatchRange(0, Keys.GetCount(), from, to, end, messages);
        return;
    }
    for (const Key& key : FindSpan(0, Keys.GetCount(), from, to, end))
        for (const TrackMessage& message : key.Messages)
            if (filter == MsgNone || message.Id == filter)
                messages.Add(message, key.Time);
}

void MessageTrack::DispatchRange(int first, int count, float from, float to, float end, MessageList& messages) const
{
    const auto collect = [&](float begin, float stop) {
        for (const Key& key : FindSpan(first, count, begin, stop, end))
            for (const TrackMessage& message : key.Messages)
                messages.Add(message, key.Time);
    };
    // A step from 0.9 to 0.2 with an end of 1 becomes 0.9 to 1, last key included, and then 0 to
    // 0.2.
    if (from > to) {
        collect(from, end);
        from = 0;
    }
    collect(from, to);
}

bool MessageTrack::FindMessage(float from, float to, float end, int id, uint32_t param1, CollectedMessage& found) const
{
    // A span that went back finds nothing while it stops short of the animation's end: the first
    // key after its start already lies past its stop, so it is empty.
    for (const Key& key : FindSpan(0, Keys.GetCount(), from, to, end)) {
        for (const TrackMessage& message : key.Messages) {
            if (message.Id == id && message.Param1 == param1) {
                // Only the message's own words and the time are written; animations, skeleton,
                // bone and node stay as the caller had them.
                static_cast<TrackMessage&>(found) = message;
                found.Time                        = key.Time;
                return true;
            }
        }
    }
    return false;
}
