/*
 * Plays animations on the layers of one skeleton. Play prepares a layer, with a blend if one is
 * asked for; Update then takes each layer that has an animation, and Advance carries its time
 * through blend, loop marks and end before Apply writes bones, materials, parts and morph weights.
 * Layers run in the order of their index, so a later one overwrites what an earlier one wrote to
 * the same bone. The key hints of a layer hold only while its time moves forward: whatever sets
 * the time back must reset them.
 */
#include "Animation/PlayAnim_K.h"

#include "Animation/AnimationManager_K.h"
#include "Animation/DynamicAnim2_K.h"
#include "Animation/SequenceAnim_K.h"
#include "Animation/Skel_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Scene/Geometry/LodData_K.h"
#include "Scene/Geometry/Lod_K.h"
#include "Scene/Node_K.h"

#include <cmath>

using enum LayerFlag;

void PlayAnim_K::Init()
{
    Manipulator_K::Init();
    SetGroup(UpdateGroup::Animation);
    Reset();
}

bool PlayAnim_K::MarkUsed()
{
    if (!BaseObject_K::MarkUsed())
        return false;
    gData.ClassMgr->MarkUsedIfUnmarked(Secondary);
    gData.ClassMgr->MarkUsedIfUnmarked(Sequence);
    return true;
}

void PlayAnim_K::Reset()
{
    for (AnimLayer& layer : Layers)
        layer = {};
    // Fresh keeps the first start from interrupting or blending, as there is nothing to leave yet.
    // Layers 1 and 2 also evaluate against the original bones in every step, layer 0 only when
    // TakesBindNow asks for it.
    Layers[0].Flags = Fresh;
    Layers[1].Flags = Layers[2].Flags = { Fresh, TakesBind };
    if (Skeleton)
        Skeleton->ResetPose();
    ResetSecondary();
}

void PlayAnim_K::OnActivate()
{
    if (Secondary)
        Secondary->Activate();
}

void PlayAnim_K::OnDeactivate()
{
    if (Secondary)
        Secondary->Deactivate();
}

// ---- The node and its skeleton ---------------------------------------------------------------------------

Skel_K* PlayAnim_K::FindSkeleton(const Node_K& node)
{
    if (!node.Object || !node.ObjectDatas)
        return nullptr;
    if (node.Object->Type == GeometryType::Skin)
        return dynamic_cast<Skel_K*>(node.ObjectDatas);
    // With levels of detail, the skeleton of the first level stands for them all.
    if (const auto* lod = dynamic_cast<const LodData_K*>(node.ObjectDatas))
        return dynamic_cast<Skel_K*>(lod->GetSubData(0));
    return nullptr;
}

bool PlayAnim_K::SetNode(HandleTo<Node_K> node)
{
    Node                   = node;
    Skel_K* const skeleton = node ? FindSkeleton(*node.Get()) : nullptr;
    if (!node)
        Skeleton = {};
    // Setting the same skeleton again keeps the running pose. Only another one is put back to its
    // rest and handed to the secondary motion.
    if (skeleton && skeleton != Skeleton.Get()) {
        Skeleton = skeleton;
        skeleton->ResetPose();
        // Made at the first skeleton that has swinging bones, and reused for those that follow.
        if (!Secondary && DynamicAnim2_K::HasDynamicBones(*skeleton))
            Secondary = HandleTo<DynamicAnim_K>(gData.ClassMgr->NewObjectNamed(K_NameCrc("DynamicAnim2_K"), GetNameId()));
        if (Secondary) {
            Secondary->SetSkeleton(skeleton);
            Secondary->SetNode(node.Get());
        }
    }
    return Skeleton.IsValid();
}

Skel_K* PlayAnim_K::GetSkel() const
{
    return Skeleton.Get();
}

void PlayAnim_K::UpdateMatrices()
{
    if (Skeleton)
        Skeleton->UpdateBoneMatrices();
    if (Node)
        Node->Invalidate(NodeFlag::NewBounds);
}

bool PlayAnim_K::GetBoneSegment(const BoneNode_K* bone, Vec3f& start, Vec3f& direction) const
{
    if (!bone || !bone->Parent || !Node)
        return false;
    const Mat4x4& world = Node->GetWorldMatrix();
    // A bone's matrix leads only into the object's space, so the node's matrix has to follow. The
    // direction runs from the parent to the bone, and the segment starts at the bone. When the
    // method returns false, neither output has been touched.
    start               = world.TransformPoint(bone->GetWorldMatrix().GetTranslation());
    direction           = start - world.TransformPoint(bone->Parent->GetWorldMatrix().GetTranslation());
    direction.Normalize();
    return true;
}

// ---- Offsets and secondary motion --------------------------------------------------------------------------

namespace {

int PlaceOf(DynArray_K<AnimBoneOverride, 1>& list, int bone)
{
    for (int i = 0; i < list.GetCount(); ++i)
        if (list[i].Bone == bone)
            return i;
    // A new entry has no offsets yet. Scale and position of a bone share one entry, so setting one
    // keeps the other.
    return list.Add({ {}, {}, bone });
}

}  // namespace

int PlayAnim_K::SetBoneScaleOffset(int bone, const Vec3f& offset)
{
    const int place        = PlaceOf(Overrides, bone);
    Overrides[place].Scale = offset;
    return place;
}

int PlayAnim_K::SetBonePositionOffset(int bone, const Vec3f& offset)
{
    const int place           = PlaceOf(Overrides, bone);
    Overrides[place].Position = offset;
    return place;
}

void PlayAnim_K::RemoveBoneOverride(int index)
{
    if (index >= 0 && index < Overrides.GetCount())
        Overrides.Remove(index);
}

void PlayAnim_K::AddForceCone(const ForceCone& cone)
{
    if (Secondary)
        Secondary->AddForceCone(cone);
}

void PlayAnim_K::AddForceSphere(const Vec4f& sphere, float strength)
{
    if (Secondary)
        Secondary->AddForceSphere(sphere, strength);
}

void PlayAnim_K::ResetSecondary()
{
    if (Secondary)
        Secondary->Reset();
}

void PlayAnim_K::ForwardSecondary(const Vec3f& groundNormal)
{
    if (Secondary)
        Secondary->SetGroundNormal(groundNormal);
}

// ---- Start -------------------------------------------------------------------------------------------------

void PlayAnim_K::PlayAnim(HandleTo<Animation_K> anim, int layer, bool blend, float startTime)
{
    AnimPlayParams params;
    params.Anim      = anim;
    params.Blend     = blend;
    params.StartTime = startTime;
    Play(params, layer);
}

void PlayAnim_K::Play(const AnimPlayParams& params, int index)
{
    AnimLayer& layer = At(index);
    // A layer that was started but not advanced since has told nothing yet, so replacing its
    // animation needs no interruption. Advance clears JustStarted.
    if (!layer.Flags.Has({ JustStarted, Fresh }))
        Interrupt(index);
    layer.Flags.Set(JustStarted);
    if (params.Blend)
        layer.Flags.Set(Blends);
    // A start on one layer ends the loops on all of them, and lets them look for loop marks again
    // after StopMarkerScan.
    for (AnimLayer& each : Layers)
        each.Flags.Clear({ InLoop, CountsLoops, NoLoopScan });

    // Animations may be left in their file until somebody wants them: the layer then stops, and the next start finds it.
    const auto* const anim = static_cast<Animation_K*>(gData.ClassMgr->GetLoadedObject(params.Anim, 1));
    if (!anim) {
        layer.Anim = {};
        return;
    }
    // This must come before Fresh is cleared below: a fresh layer takes the new pose at once.
    if (anim->Flags.Has(AnimationFlag::NeverBlend) || layer.Flags.Has(Fresh))
        layer.Flags.Clear(Blends);
    layer.Flags.Put(PlaysOnce, params.PlayOnce);
    layer.Flags.Clear(Fresh);
    // A BlendFactor of 6 with a TimeUnit of 0.03 gives a blend of 0.18.
    layer.BlendDuration = params.BlendFactor * anim->TimeUnit;

    if (Skel_K* const skeleton = Skeleton.Get()) {
        if (layer.Flags.Has(Blends)) {
            // The blend aims at the pose that the animation will have reached when the blend is
            // over, so it goes on from there without a jump. A start at 0.9 with a blend of 0.3 in
            // an animation of length 1 gives 1.2, which becomes 0.2.
            float sample = params.StartTime + layer.BlendDuration;
            if (sample > anim->Duration)
                sample -= anim->Duration;
            anim->BuildTransition(sample, layer.BlendDuration, *skeleton, layer.BlendSource);
        } else {
            // Without a blend the first pose shows at once, before the next Update.
            Animation_K::ApplyPose(params.StartTime, anim->Bones, *skeleton, Overrides);
            UpdateMatrices();
        }
    }
    layer.BlendEnd   = layer.BlendDuration;
    layer.BlendClock = 0;
    layer.BlendSpeed = params.BlendSpeed;
    // A start at or past the end leaves the layer empty, so Update passes it over; a pose applied
    // above stays.
    layer.Anim       = params.StartTime < anim->Duration ? params.Anim : HandleTo<Animation_K>();
    layer.Time       = params.StartTime;
    layer.Speed      = params.Speed;

    // ApplyBones and ApplyRest index the hints by the number of the frame, so each array must be
    // as long as the frames of the animation that now plays.
    layer.BoneHints.SetSize(anim->Bones.Frames.GetCount(), true);
    layer.ObjectHints.SetSize(anim->ObjectFrames.GetCount(), true);
    layer.VisibilityHints.SetSize(anim->VisibilityFrames.GetCount(), true);
    layer.MorphHints.SetSize(anim->MorphFrames.GetCount(), true);
    ResetHints(layer);
}

void PlayAnim_K::ResetHints(AnimLayer& layer)
{
    std::fill(layer.BoneHints.begin(), layer.BoneHints.end(), AnimKeyHint3());
    std::fill(layer.ObjectHints.begin(), layer.ObjectHints.end(), AnimKeyHint5());
    std::fill(layer.VisibilityHints.begin(), layer.VisibilityHints.end(), 1);
    std::fill(layer.MorphHints.begin(), layer.MorphHints.end(), 1);
}

/// What the animation still had to tell is told now, and its parts end as it would have left them.
void PlayAnim_K::Interrupt(int index)
{
    AnimLayer&               layer    = At(index);
    const Animation_K* const anim     = layer.Anim.Get();
    Skel_K* const            skeleton = Skeleton.Get();
    if (!anim || !skeleton)
        return;
    // The span from the present time to the end also takes the messages at the very end. Bones
    // that this skeleton lacks are left out.
    if (layer.Time < anim->Duration) {
        for (const AnimNodeFrame& frame : anim->Bones.Frames) {
            if (frame.Messages.Count == 0 || !skeleton->GetBone(frame.Index))
                continue;
            // This comes before the collecting: the index tells HandleMessages where the messages
            // of this bone begin.
            const int first = gData.AnimationMgr->PushRegMessage();
            AnimationNode_K::CollectMessages({ layer.Time, anim->Duration, anim->Duration }, frame, anim->Bones.Keys,
                                             gData.AnimationMgr->GetRegWriteBuffer());
            HandleMessages(first, frame.Index, true);
        }
    }
    // The last key decides whether a part is left shown. Keys that begin at 4 and number 3 end
    // with key 6. Frames without keys are skipped, as that index would belong to another frame.
    for (const AnimValueFrame& frame : anim->VisibilityFrames)
        if (frame.Keys.Count != 0)
            ShowPart(*skeleton, frame.Name, anim->VisibilityKeys[frame.Keys.First + frame.Keys.Count - 1].GetValue());
    // Bones that the upper layer moved would otherwise keep its values where layer 0 has no keys
    // for them. For one step layer 0 evaluates against the original bones.
    if (index != 0)
        Layers[0].Flags.Set(TakesBindNow);
}

// ---- Time --------------------------------------------------------------------------------------------------

float PlayAnim_K::GetLayerTime(int index) const
{
    // During a blend this is the time since the blend began, not a place in the animation.
    const AnimLayer& layer = GetLayer(index);
    return layer.Flags.Has(Blends) ? layer.BlendClock : layer.Time;
}

void PlayAnim_K::SetLayersTime(float time)
{
    for (AnimLayer& layer : Layers) {
        layer.Time = time;
        ResetHints(layer);  // a search for keys never goes back
    }
    StopMarkerScan();
}

bool PlayAnim_K::StopMarkerScan()
{
    bool wasInLoop = false;
    for (AnimLayer& layer : Layers) {
        wasInLoop |= layer.Flags.Has(InLoop);
        layer.Flags.Clear({ InLoop, CountsLoops });
        // After a jump the stored loop start no longer fits the time. Marks stay unread until the
        // next Play on any layer.
        layer.Flags.Set(NoLoopScan);
    }
    return wasInLoop;
}

void PlayAnim_K::Update(float dt)
{
    // Small steps are saved up and then played as one. With an UpdatePeriod of 0.1 and steps of
    // 0.04, the third call advances by 0.12 and the sum begins again at 0.
    Accumulated += dt;
    if (Accumulated < UpdatePeriod)
        return;
    const float step     = std::exchange(Accumulated, 0.0f);
    bool        hasMoved = false;
    for (int i = 0; i < LayerCount; ++i) {
        if (!At(i).Anim)
            continue;
        Advance(i, step);
        hasMoved = true;
    }
    // Once is enough, since the layers write only local values until here.
    if (hasMoved)
        UpdateMatrices();
}

void PlayAnim_K::Advance(int index, float dt)
{
    AnimLayer& layer = At(index);
    layer.Flags.Clear(JustStarted);
    // Taken before AdvanceBlend adds its clock, so the messages passed during the blend are told
    // when it ends. While the blend goes on, none are told, and materials, parts and morph weights
    // wait too.
    const float previous = layer.Time;
    if (layer.Flags.Has(Blends)) {
        if (!AdvanceBlend(layer, dt))
            return;
    } else {
        layer.Time += layer.Speed * dt;
    }

    const Animation_K& anim     = *layer.Anim.Get();
    const float        duration = anim.Duration;
    // Written this way round, the test also catches a length that is not a number.
    if (!(duration > 0)) {  // it was loaded again, and has lost its length
        Console_K::Print("Null Anim %f %s", static_cast<double>(duration), anim.GetName().c_str());
        End(index);
        return;
    }
    // In an open loop the time isn't wrapped here: the mark that ends the loop may lie in the last
    // stretch, and ApplyWithLoops then sends the time back.
    if (layer.Time > duration && !layer.Flags.Has(InLoop)) {
        if (!anim.IsLooping() || layer.Flags.Has(PlaysOnce)) {
            layer.Time = duration;
            ApplyWithLoops(index, previous);
            // CountsLoops is set when a loop was entered in this very step and has sent the time
            // back; then the animation isn't over.
            if (!layer.Flags.Has(CountsLoops))
                End(index);
            return;
        }
        // With a length of 2, a time of 2.5 becomes 0.5, and 4 becomes 2 instead of 0. The time
        // then usually lies before the previous one, which marks the step as one that went round.
        const float rest = std::fmod(layer.Time, duration);
        layer.Time       = rest > 0 ? rest : duration;  // its last moment belongs to the round that ends
        ResetHints(layer);
        if (Sequence)
            Sequence->EntryEnded(index);
    }
    ApplyWithLoops(index, previous);
}

/// False while the blend goes on. At its end the animation stands where it would be without one.
bool PlayAnim_K::AdvanceBlend(AnimLayer& layer, float dt)
{
    const float clock = layer.BlendClock + dt * layer.BlendSpeed;
    const bool  ends  = clock > layer.BlendEnd;
    layer.BlendClock  = ends ? layer.BlendEnd : clock;
    if (Skel_K* const skeleton = Skeleton.Get())
        Animation_K::ApplyPose(layer.BlendClock, layer.BlendSource, *skeleton);
    if (!ends)
        return false;
    layer.Flags.Clear(Blends);
    layer.Flags.Set(TakesBindNow);  // what has no keys would keep the blend's rounded values
    // The clock is added without its limit, so nothing of the step is lost: a start at 0, a
    // BlendEnd of 0.2 and a clock of 0.25 go on at 0.25.
    layer.Time += clock;
    return true;
}

void PlayAnim_K::End(int index)
{
    SequenceAnim_K* const sequence = Sequence.Get();
    if (sequence)
        sequence->EntryEnded(index);
    // An empty handle passes through Play like any start, so Interrupt still leaves the parts as
    // their last keys say.
    if (!sequence || !sequence->Next(index))
        PlayAnim({}, index, false, 0);
}

/// Parts between two marks are played as often as the second one says, within a step, too.
void PlayAnim_K::ApplyWithLoops(int index, float from)
{
    AnimLayer&         layer    = At(index);
    const Animation_K& anim     = *layer.Anim.Get();
    const float        duration = anim.Duration;
    layer.Time                  = std::min(layer.Time, duration);

    // Only the marks on the hips steer loops. Without them the step is applied in one go.
    const AnimNodeFrame* const hips = layer.Flags.Has(NoLoopScan) ? nullptr : anim.FindFrame(AnimationManager_K::HipsBone);
    if (!hips || hips->Messages.Count == 0) {
        Apply(index, from);
        return;
    }

    bool begunAgain = true;
    while (begunAgain) {
        begunAgain = false;
        Markers.Clear();
        AnimationNode_K::CollectMessages({ from, layer.Time, duration }, *hips, anim.Bones.Keys, Markers);
        for (int i = 0; i < Markers.GetCount() && !begunAgain; ++i) {
            const CollectedMessage& marker = Markers[i];
            // After a jump back the start mark can be met again; InLoop keeps it from opening the
            // loop anew. An end mark counts only behind the loop's start, so each jump goes back
            // by more than nothing.
            if (marker.Id == MsgLoopStart && !layer.Flags.Has(InLoop)) {
                layer.LoopStart = marker.Time;
                layer.Flags.Set(InLoop);
            } else if (marker.Id == MsgLoopEnd && layer.Flags.Has(InLoop) && marker.Time > layer.LoopStart) {
                if (!layer.Flags.Has(CountsLoops)) {
                    // The first meeting with the end mark stores the count and already jumps back.
                    // A Param1 of 2 therefore plays the part three times: the counter goes 2, 1,
                    // 0, and at 0 the time runs on past the mark.
                    layer.LoopCounter = static_cast<uint16_t>(marker.Param1);
                    layer.Flags.Set(CountsLoops);
                } else if (--layer.LoopCounter == 0) {
                    layer.Flags.Clear({ InLoop, CountsLoops });
                    continue;
                }
                // What the step has left beyond the mark is played from the loop's start. With the
                // start at 0.5, the mark at 1.2 and a time of 1.3, the step is applied up to 1.2
                // and goes on from 0.5 to 0.6. A mark later than the present time means that the
                // step went round, so the rest is measured to the animation's end.
                const float over = (marker.Time > layer.Time ? duration : layer.Time) - marker.Time;
                layer.Time       = marker.Time;
                Apply(index, from);
                from       = layer.LoopStart;
                layer.Time = std::min(layer.LoopStart + over, duration);
                ResetHints(layer);
                // The shortened step is scanned afresh, as it can reach the end mark again. Each
                // round uses up the length of the loop, so a long step can play several.
                begunAgain = true;
            }
        }
    }
    Apply(index, from);
}

// ---- The animation at work -----------------------------------------------------------------------------------

void PlayAnim_K::Apply(int index, float from)
{
    AnimLayer& layer = At(index);
    // Without a skeleton neither poses nor messages are dealt with, though the layer's time still
    // moves.
    if (!Skeleton)
        return;
    ApplyBones(layer, { from, layer.Time, layer.Anim->Duration });
    ApplyRest(layer);
}

void PlayAnim_K::ApplyBones(AnimLayer& layer, const AnimTimes& times)
{
    const Animation_K& anim      = *layer.Anim.Get();
    Skel_K&            skeleton  = *Skeleton.Get();
    const bool         takesBind = layer.Flags.Has({ TakesBind, TakesBindNow });
    // The request holds for one step; TakesBind stays and repeats it in every step.
    layer.Flags.Clear(TakesBindNow);

    for (int i = 0; i < anim.Bones.Frames.GetCount(); ++i) {
        const AnimNodeFrame& frame = anim.Bones.Frames[i];
        BoneNode_K* const    bone  = skeleton.GetBone(frame.Index);
        if (!bone)
            continue;
        const AnimBoneOverride* const offsets = Overrides.IsEmpty() ? nullptr : K_FindBoneOverride(Overrides, frame.Index);
        // Evaluating against the original bone uses no hints, while the other way advances the
        // hint of this frame.
        if (takesBind)
            AnimationNode_K::Evaluate(times.Time, frame, anim.Bones.Keys, skeleton.GetOriginalNode(frame.Index), offsets, *bone);
        else
            AnimationNode_K::EvaluateWithHints(times.Time, frame, anim.Bones.Keys, layer.BoneHints[i], offsets, *bone);

        if (frame.Messages.Count != 0) {
            const int first = gData.AnimationMgr->PushRegMessage();
            AnimationNode_K::CollectMessages(times, frame, anim.Bones.Keys, gData.AnimationMgr->GetRegWriteBuffer());
            HandleMessages(first, frame.Index, false);
        }
    }
}

/// Materials, parts and morph targets.
void PlayAnim_K::ApplyRest(AnimLayer& layer)
{
    const Animation_K& anim     = *layer.Anim.Get();
    Skel_K&            skeleton = *Skeleton.Get();

    for (int i = 0; i < anim.ObjectFrames.GetCount(); ++i)
        if (Material_K* material = skeleton.GetMaterial(anim.ObjectFrames[i].Index))
            AnimationNode_K::ApplyObjectKeys(layer.Time, anim.ObjectFrames[i], anim.ObjectKeys, layer.ObjectHints[i], *material);

    for (int i = 0; i < anim.VisibilityFrames.GetCount(); ++i) {
        const AnimValueFrame& frame = anim.VisibilityFrames[i];
        // A frame without keys leaves the part as it is.
        if (frame.Keys.Count != 0)
            ShowPart(skeleton, frame.Name,
                     AnimationNode_K::EvaluateValue(layer.Time, frame, anim.VisibilityKeys, layer.VisibilityHints[i]));
    }
    for (int i = 0; i < anim.MorphFrames.GetCount(); ++i) {
        const AnimValueFrame& frame = anim.MorphFrames[i];
        if (frame.Keys.Count != 0)
            skeleton.SetMorphWeight(frame.Index, AnimationNode_K::EvaluateValue(layer.Time, frame, anim.MorphKeys, layer.MorphHints[i]));
    }
}

void PlayAnim_K::ShowPart(Skel_K& skeleton, Name_K part, float value)
{
    // Only an exact 0 hides the part; a value between two keys, such as 0.01, still shows it.
    value == 0 ? skeleton.HidePart(part, false) : skeleton.ShowPart(part, false);
}
