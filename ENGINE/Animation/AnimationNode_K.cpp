/*
 * Works out what keys say at a given time and writes it into a bone's pose or a material. All keys
 * of one kind lie in one shared list, and each frame record picks its own range from it. Values
 * without keys are mostly left alone, so the target carries state from call to call: Evaluate has
 * to set up a pose before EvaluateWithHints updates only its moving parts.
 */
#include "Animation/AnimationNode_K.h"

#include "Rendering/Material_K.h"

void AnimKeySet::Load(ReadCursor_K& cursor)
{
    // The order of reading is that of the data, not that of the members in the struct.
    Flags = cursor.Read<uint16_t>();
    Rotation.Load(cursor);
    Euler.Load(cursor);
    Scale.Load(cursor);
    Position.Load(cursor);
    Messages.Load(cursor);
}

void AnimObjectKeySet::Load(ReadCursor_K& cursor)
{
    OffsetU.Load(cursor);
    OffsetV.Load(cursor);
    Color.Load(cursor);
    SecondColor.Load(cursor);
    Rotation.Load(cursor);
}

namespace AnimationNode_K {

void Evaluate(float time, const AnimNodeFrame& frame, const AnimKeySet& keys, const NodeTRS* bind, const AnimBoneOverride* offsets,
              NodeTRS& pose)
{
    const auto fromBind = [&](AnimNodeFlag flag) { return bind && frame.Flags.Has(flag); };

    // Quaternion keys win over Euler keys, and the bind pose comes last. Offsets don't touch the
    // rotation.
    if (frame.Rotation.Count != 0)
        pose.Rotation = keys.Rotation.EvaluateRange(frame.Rotation.First, frame.Rotation.Count, time);
    else if (frame.Euler.Count != 0)
        pose.Rotation = keys.Euler.EvaluateRange(frame.Euler.First, frame.Euler.Count, time);
    else if (fromBind(AnimNodeFlag::BindRotation))
        pose.Rotation = bind->Rotation;

    // The offset is added only to a value that was just fetched. Added to what the pose already
    // holds, it would grow with each call. A bound position of (0, 1, 0) with an offset of (0,
    // 0.2, 0) gives (0, 1.2, 0) every time.
    const auto evaluate = [&](const KeyRange& range, const Vec3Track& track, AnimNodeFlag flag, const Vec3f& bound, const Vec3f& offset,
                              Vec3f& value) {
        if (range.Count != 0)
            value = track.EvaluateRange(range.First, range.Count, time) + offset;
        else if (fromBind(flag))
            value = bound + offset;
    };
    // Without a bind pose this refers to the pose only to have something to refer to; fromBind is
    // false then, so it isn't read.
    const NodeTRS&         bound = bind ? *bind : pose;
    const AnimBoneOverride added = offsets ? *offsets : AnimBoneOverride{};
    evaluate(frame.Scale, keys.Scale, AnimNodeFlag::BindScale, bound.Scale, added.Scale, pose.Scale);
    evaluate(frame.Position, keys.Position, AnimNodeFlag::BindPosition, bound.Position, added.Position, pose.Position);
}

void EvaluateWithHints(float time, const AnimNodeFrame& frame, const AnimKeySet& keys, AnimKeyHint3& hints, const AnimBoneOverride* offsets,
                       NodeTRS& pose)
{
    // Both kinds of rotation can share one hint because a call uses at most one of them. The hints
    // must belong to this bone's ranges, as they are places among its keys.
    if (frame.Rotation.Count >= 2)
        pose.Rotation = keys.Rotation.EvaluateRange(frame.Rotation.First, frame.Rotation.Count, time, &hints.Rotation);
    else if (frame.Euler.Count >= 2)
        pose.Rotation = keys.Euler.EvaluateRange(frame.Euler.First, frame.Euler.Count, time, &hints.Rotation);

    if (frame.Scale.Count >= 2) {
        pose.Scale = keys.Scale.EvaluateRange(frame.Scale.First, frame.Scale.Count, time, &hints.Scale);
        if (offsets)
            pose.Scale += offsets->Scale;
    }
    // With fewer than two keys the position stays as Evaluate left it, its offset included.
    if (frame.Position.Count >= 2) {
        pose.Position = keys.Position.EvaluateRange(frame.Position.First, frame.Position.Count, time, &hints.Position);
        if (offsets)
            pose.Position += offsets->Position;
    }
}

void CollectMessages(const AnimTimes& times, const AnimNodeFrame& frame, const AnimKeySet& keys, MessageList& messages)
{
    if (frame.Messages.Count != 0)
        keys.Messages.DispatchRange(frame.Messages.First, frame.Messages.Count, times.From, times.Time, times.End, messages);
}

void ApplyObjectKeys(float time, const AnimObjectFrame& frame, const AnimObjectKeySet& keys, AnimKeyHint5& hints, Material_K& material)
{
    const auto evaluate = [time](const KeyRange& range, const auto& track, int& hint, auto& value) {
        if (range.Count != 0)
            value = track.EvaluateRange(range.First, range.Count, time, &hint);
    };
    // The track holds three components, so the colour is worked on as a copy and put back below
    // with the material's own w. Without colour keys the copy returns unchanged.
    Vec3f color = material.Color.ToVec3();
    evaluate(frame.OffsetU, keys.OffsetU, hints.OffsetU, material.Offset.x);
    evaluate(frame.OffsetV, keys.OffsetV, hints.OffsetV, material.Offset.y);
    evaluate(frame.Color, keys.Color, hints.Color, color);
    evaluate(frame.SecondColor, keys.SecondColor, hints.SecondColor, material.SecondColor);
    evaluate(frame.Rotation, keys.Rotation, hints.Rotation, material.Rotation);
    material.Color = { color.x, color.y, color.z, material.Color.w };
    // Comes after the new offsets and rotation are in place.
    material.UpdateUVMatrix();
}

float EvaluateValue(float time, const AnimValueFrame& frame, const ScalarTrack& keys, int& hint)
{
    // There is no earlier value to fall back on here, so an empty range isn't caught as in the
    // other functions.
    return keys.EvaluateRange(frame.Keys.First, frame.Keys.Count, time, &hint);
}

}  // namespace AnimationNode_K
