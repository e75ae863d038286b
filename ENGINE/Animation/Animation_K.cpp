/*
 * Reads an animation, makes its names and message links usable, and answers questions about its
 * messages. Load fills shared key lists and frames that hold ranges into them, then DropBadRanges
 * empties each range that doesn't fit, since FindMessageTime indexes the keys without a check.
 * PostLoad1 resolves message handles and PostLoad2 numbers the names; FindFrame compares those
 * numbers, so it works only after that. AfterReload repeats both steps once the data is back.
 */
#include "Animation/Animation_K.h"

#include "Animation/AnimationManager_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"

#include <algorithm>

void BoneClip::Clear()
{
    Frames.Clear();
    Animation_K::ClearKeys(Keys);
}

void Animation_K::ClearKeys(AnimKeySet& keys)
{
    keys = {};
}

// ---- Loading -------------------------------------------------------------------------------------------

void Animation_K::Load(ReadCursor_K& cursor)
{
    // The reads follow the order of the stored data and can't be swapped. Ranges can be checked
    // only once keys and frames are both in.
    Duration = cursor.Read<float>();
    TimeUnit = cursor.Read<float>();
    Flags    = FlagSet<AnimationFlag>::FromWord(cursor.Read<uint16_t>());
    Bones.Keys.Load(cursor);
    ObjectKeys.Load(cursor);
    VisibilityKeys.Load(cursor);
    MorphKeys.Load(cursor);
    Bones.Frames.Load(cursor);
    ObjectFrames.Load(cursor);
    VisibilityFrames.Load(cursor);
    MorphFrames.Load(cursor);

    if (!DropBadRanges())
        Console_K::PrintError("Animation %s is damaged", GetName().c_str());
    // Written as a negation so that a NaN duration is reported too. The animation stays loaded
    // either way.
    if (!(Duration > 0))
        Console_K::Print("Null Anim %f %s", static_cast<double>(Duration), GetName().c_str());
}

/// A range that leaves its list counts as no keys: the rest of the animation can still be played.
bool Animation_K::DropBadRanges()
{
    bool       isGood = true;
    // A bad range costs only its own track: the checks go on, so one pass covers the whole
    // animation.
    const auto check  = [&isGood](KeyRange& range, const auto& keys) {
        if (range.IsWithin(keys.GetCount()))
            return;
        range  = {};
        isGood = false;
    };
    for (AnimNodeFrame& frame : Bones.Frames) {
        check(frame.Position, Bones.Keys.Position);
        check(frame.Rotation, Bones.Keys.Rotation);
        check(frame.Euler, Bones.Keys.Euler);
        check(frame.Scale, Bones.Keys.Scale);
        check(frame.Messages, Bones.Keys.Messages.Keys);
    }
    for (AnimObjectFrame& frame : ObjectFrames) {
        check(frame.OffsetU, ObjectKeys.OffsetU);
        check(frame.OffsetV, ObjectKeys.OffsetV);
        check(frame.Rotation, ObjectKeys.Rotation);
        check(frame.Color, ObjectKeys.Color);
        check(frame.SecondColor, ObjectKeys.SecondColor);
    }
    for (AnimValueFrame& frame : VisibilityFrames)
        check(frame.Keys, VisibilityKeys);
    for (AnimValueFrame& frame : MorphFrames)
        check(frame.Keys, MorphKeys);
    return isGood;
}

void Animation_K::PostLoad1()
{
    ResolveLinks();
    Bones.Keys.Messages.ResolveHandles(*this);
}

void Animation_K::NumberNames()
{
    // Visibility and morph frames share one name table, bones and object frames each have another.
    // Indexes are narrowed to 16 bits, so they must stay within int16_t.
    AnimationManager_K& names = *gData.AnimationMgr;
    for (AnimNodeFrame& frame : Bones.Frames)
        frame.Index = static_cast<int16_t>(names.GetBoneNameIndex(frame.Name));
    for (AnimObjectFrame& frame : ObjectFrames)
        frame.Index = static_cast<int16_t>(names.GetNodeNameIndex(frame.Name));
    for (AnimValueFrame& frame : VisibilityFrames)
        frame.Index = static_cast<int16_t>(names.GetMorphNameIndex(frame.Name));
    for (AnimValueFrame& frame : MorphFrames)
        frame.Index = static_cast<int16_t>(names.GetMorphNameIndex(frame.Name));
}

void Animation_K::ReleaseData()
{
    // Duration, TimeUnit and Flags are kept. Frames and keys go together, as a frame without its
    // keys would hold ranges into empty lists.
    Bones.Clear();
    ObjectFrames.Clear();
    VisibilityFrames.Clear();
    MorphFrames.Clear();
    ObjectKeys = {};
    VisibilityKeys.Clear();
    MorphKeys.Clear();
}

void Animation_K::AfterReload()
{
    Bones.Keys.Messages.ResolveHandlesFromLinks(*this);
    NumberNames();
}

bool Animation_K::MarkUsed()
{
    if (!ResourceObject_K::MarkUsed())
        return false;
    Bones.Keys.Messages.MarkHandles();
    return true;
}

// ---- Messages --------------------------------------------------------------------------------------------

const AnimNodeFrame* Animation_K::FindFrame(int bone) const
{
    const auto* const found =
        std::find_if(Bones.Frames.begin(), Bones.Frames.end(), [bone](const AnimNodeFrame& f) { return f.Index == bone; });
    return found == Bones.Frames.end() ? nullptr : found;
}

float Animation_K::FindMessageTime(int id, int bone, float time) const
{
    // An unknown bone gives null here, so the loop doesn't run and the result is -1. Otherwise the
    // search stops at the first hit, in frame order and then key order. The bound is inclusive:
    // with keys at 0.5 and 1.2, time 0.5 finds 0.5, and the one after it needs a later time.
    const AnimNodeFrame* frame = bone < 0 ? Bones.Frames.begin() : FindFrame(bone);
    for (; frame && frame != Bones.Frames.end(); ++frame) {
        for (int i = 0; i < frame->Messages.Count; ++i) {
            const MessageTrack::Key& key     = Bones.Keys.Messages.Keys[frame->Messages.First + i];
            const auto               isAsked = [id](const TrackMessage& message) { return message.Id == id; };
            if (key.Time >= time && std::any_of(key.Messages.begin(), key.Messages.end(), isAsked))
                return key.Time;
        }
    }
    return -1;
}

bool Animation_K::DispatchBoneMessages(int bone, float from, float to, float end, MessageList& messages) const
{
    const AnimNodeFrame* const frame = FindFrame(bone);
    if (!frame)
        return false;
    AnimationNode_K::CollectMessages({ from, to, end }, *frame, Bones.Keys, messages);
    return messages.GetCount() != 0;
}
