#include "Animation/Animation_K.h"

#include "Animation/AnimationManager_K.h"
#include "Animation/Skel_K.h"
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

const AnimBoneOverride* K_FindBoneOverride(std::span<const AnimBoneOverride> offsets, int bone)
{
    const auto found = std::find_if(offsets.begin(), offsets.end(), [bone](const AnimBoneOverride& o) { return o.Bone == bone; });
    return found == offsets.end() ? nullptr : &*found;
}

// ---- Loading -------------------------------------------------------------------------------------------

void Animation_K::Load(ReadCursor_K& cursor)
{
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

    if (!DropBadRanges() || cursor.Failed())
        Console_K::PrintError("Animation %s is damaged", GetName().c_str());
    if (!(Duration > 0))
        Console_K::Print("Null Anim %f %s", static_cast<double>(Duration), GetName().c_str());
}

/// A range that leaves its list counts as no keys: the rest of the animation can still be played.
bool Animation_K::DropBadRanges()
{
    bool isGood = true;
    const auto check = [&isGood](KeyRange& range, const auto& keys) {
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
    const auto* const found = std::find_if(Bones.Frames.begin(), Bones.Frames.end(), [bone](const AnimNodeFrame& f) { return f.Index == bone; });
    return found == Bones.Frames.end() ? nullptr : found;
}

float Animation_K::FindMessageTime(int id, int bone, float time) const
{
    const AnimNodeFrame* frame = bone < 0 ? Bones.Frames.begin() : FindFrame(bone);
    for (; frame && frame != Bones.Frames.end(); ++frame) {
        for (int i = 0; i < frame->Messages.Count; ++i) {
            const MessageTrack::Key& key = Bones.Keys.Messages.Keys[frame->Messages.First + i];
            const auto isAsked = [id](const TrackMessage& message) { return message.Id == id; };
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

// ---- Poses -----------------------------------------------------------------------------------------------

void Animation_K::ApplyPose(float time, const BoneClip& clip, Skel_K& skeleton, std::span<const AnimBoneOverride> offsets)
{
    for (const AnimNodeFrame& frame : clip.Frames) {
        BoneNode_K* const       bone = skeleton.GetBone(frame.Index);
        const BoneNode_K* const bind = skeleton.GetOriginalNode(frame.Index);
        if (bone && bind)  // one that was added to the skeleton later has no bind pose
            AnimationNode_K::Evaluate(time, frame, clip.Keys, bind, K_FindBoneOverride(offsets, frame.Index), *bone);
    }
}

void Animation_K::BuildTransition(float sampleTime, float length, const Skel_K& skeleton, BoneClip& transition) const
{
    AnimKeySet& keys = transition.Keys;
    keys.Flags = 0;
    keys.Position.Clear(true);
    keys.Rotation.Clear(true);
    keys.Scale.Clear(true);
    transition.Frames.SetSize(Bones.Frames.GetCount(), true);

    // The curve leaves the present pose at the speed of a straight way and overshoots a little before it settles.
    const auto addKeys = [length](Vec3Track& track, const Vec3f& from, const Vec3f& to) {
        const KeyRange range{ static_cast<int16_t>(track.GetCount()), 2 };
        Vec3Key first, last;
        first.Set(from, {}, to - from);
        last.Set(to, from - to, {});
        last.Time = length;
        track.Add(first);
        track.Add(last);
        return range;
    };

    for (int i = 0; i < Bones.Frames.GetCount(); ++i) {
        const AnimNodeFrame& source = Bones.Frames[i];
        AnimNodeFrame&       frame  = transition.Frames[i] = {};
        frame.Index = source.Index;
        const BoneNode_K* const bone = skeleton.GetBone(source.Index);
        const BoneNode_K* const bind = skeleton.GetOriginalNode(source.Index);
        if (!bone || !bind)
            continue;

        NodeTRS target = *bone;
        AnimationNode_K::Evaluate(sampleTime, source, Bones.Keys, bind, nullptr, target);
        frame.Name     = bone->Name;
        frame.Rotation = { static_cast<int16_t>(keys.Rotation.GetCount()), 2 };
        QuatKey first, last;
        first.Set(bone->Rotation);
        last.Set(target.Rotation);
        last.Time = length;
        keys.Rotation.Add(first);
        keys.Rotation.Add(last);
        frame.Position = addKeys(keys.Position, bone->Position, target.Position);
        frame.Scale    = addKeys(keys.Scale, bone->Scale, target.Scale);
    }
}
