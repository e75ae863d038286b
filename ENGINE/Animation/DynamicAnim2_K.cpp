/*
 * Swings marked bones by simulating one free point, the tip, for each and turning the bone towards
 * it. SetSkeleton collects the bones with their rest direction and settings; Update then tracks
 * the owning node, notes where the animated pose puts each tip and runs Simulate in small steps.
 * The world matrices must hold the animated pose before Update, which reads them and then
 * overwrites those of swinging bones. Added cones and spheres count for one simulated update, as
 * Update empties both lists at its end.
 */
#include "Animation/DynamicAnim2_K.h"

#include "Animation/Skel_K.h"
#include "Resources/UserDefine_K.h"
#include "Scene/Node_K.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <string>

namespace {

constexpr float LeastLength = 1e-6f;

/// The number behind a key, or the default in its own scale.
float ReadValue(const UserDefine_K& text, std::string_view key, float scale, float most, float otherwise)
{
    const std::string* const line = text.GetLastLine(key);
    if (!line)
        return otherwise;
    // The key's length is skipped, so the line must begin with it; text that isn't a number counts
    // as 0. With a scale and limit of 100, "DYN_VISCOSITY 250" is cut to 100 and gives 1.
    const long value = std::strtol(line->c_str() + key.size(), nullptr, 10);
    return K_Clamp(static_cast<float>(value), 0, most) / scale;
}

/// A force against a movement. It grows with the speed up to a limit.
Vec3f Drag(const Vec3f& velocity, float strength, float mostSpeed)
{
    const float speed = velocity.GetNorm();
    // The result has length strength * min(speed, mostSpeed): at speed 10, limit 4 and strength
    // 0.5 it is 2. Very low speeds give none, which also avoids a division by zero.
    return speed > 0.001f ? velocity * (-strength * K_MinFloat(speed, mostSpeed) / speed) : Vec3f();
}

}  // namespace

DynamicAnim2_K::Settings DynamicAnim2_K::Settings::Read(const UserDefine_K* text)
{
    constexpr float any = 1e9f;
    Settings        set;
    if (!text)
        return set;
    set.Tension       = ReadValue(*text, "DYN_TENSION", 100, any, set.Tension);
    set.MoveShare     = ReadValue(*text, "DYN_MVRATIO", 100, any, set.MoveShare);
    set.Viscosity     = ReadValue(*text, "DYN_VISCOSITY", 100, 100, set.Viscosity);
    set.AxisShares.x  = ReadValue(*text, "DYN_XFILTER", 100, 100, 1);
    set.AxisShares.y  = ReadValue(*text, "DYN_YFILTER", 100, 100, 1);
    set.AxisShares.z  = ReadValue(*text, "DYN_ZFILTER", 100, 100, 1);
    set.Wind          = ReadValue(*text, "DYN_WINDPOW", 100, any, set.Wind);
    set.Outside       = ReadValue(*text, "DYN_EXTPOW", 100, any, set.Outside);
    set.GroundOffset  = ReadValue(*text, "DYN_VCOL", 1000, any, 0);
    set.StopsAtGround = text->GetLine("DYN_VCOL") != nullptr;
    set.KeepsUpright  = text->GetLine("DYN_STATICROTATION") != nullptr;
    return set;
}

bool DynamicAnim2_K::HasDynamicBones(const Skel_K& skeleton)
{
    for (int i = 0; i < skeleton.GetBoneCount(); ++i) {
        const BoneNode_K* const bone = skeleton.GetBone(i);
        if (bone && bone->Flags.Has(BoneFlag::Swings))
            return true;
    }
    return false;
}

void DynamicAnim2_K::SetSkeleton(Skel_K* skeleton)
{
    Skeleton     = HandleTo<Skel_K>(skeleton);
    BlockNumber  = skeleton ? skeleton->GetBlockNumber() : 0;
    WaitsToReset = false;
    Bones.Clear(true);
    Reset();
    if (!skeleton || !skeleton->GetRoot())
        return;

    BoneNode_K::List tree;
    skeleton->GetRoot()->CollectTree(tree);
    float moveShares = 0;
    int   deepest    = 0;
    for (BoneNode_K* const bone : tree) {
        if (!bone->Flags.Has(BoneFlag::Swings) || !bone->Parent)
            continue;
        DynamicBone record;
        record.Bone       = bone;
        // The tip is the first son's place; a bone without sons borrows its own offset from its
        // parent.
        record.RestOffset = bone->FirstSon ? bone->FirstSon->Position : bone->Position;
        record.RestLength = record.RestOffset.GetNorm();
        if (record.RestLength <= LeastLength)
            continue;  // it points nowhere
        const BoneNode_K* const original = skeleton->GetOriginalNode(skeleton->GetBoneIndex(bone));
        record.Set                       = Settings::Read(dynamic_cast<const UserDefine_K*>(bone->Object.Get()));
        record.BindRotation              = original ? original->Rotation : bone->Rotation;
        record.Rotation                  = bone->Rotation;
        record.RestInParent              = record.BindRotation.RotateVec3(record.RestOffset / record.RestLength);
        moveShares += record.Set.MoveShare;
        Bones.Add(record);

        // Counts the recorded bones from this one up to the root. The tree lists parents first, so
        // those above are already in.
        int depth = 0;
        for (const BoneNode_K* above = bone; above; above = above->Parent)
            depth += std::any_of(Bones.begin(), Bones.end(), [above](const DynamicBone& other) { return other.Bone == above; });
        deepest = std::max(deepest, depth);
    }
    Bones.Compact();
    // A quarter of the average: shares of 1 and 0.5 give 1.5 / 2 / 4 = 0.1875.
    MoveShare = Bones.IsEmpty() ? 0 : moveShares / static_cast<float>(Bones.GetCount()) / 4;
    MostStep  = deepest > 2 ? 0.012f : 0.05f;
}

void DynamicAnim2_K::AddForceCone(const ForceCone& cone)
{
    if (IsActive())
        Cones.Add(cone);
}

void DynamicAnim2_K::AddForceSphere(const Vec4f& sphere, float strength)
{
    if (IsActive())
        Spheres.Add({ sphere, strength });
}

void DynamicAnim2_K::Reset()
{
    // Records made inactive start again from the animated tip when they next swing, and without a
    // tracked place the next speed is zero, so no old movement carries over.
    Clock        = 0;
    IsTracked    = false;
    GroundNormal = {};
    for (DynamicBone& record : Bones) {
        record.IsActive = false;
        record.Velocity = {};
    }
}

// ---- Simulation ----------------------------------------------------------------------------------------

void DynamicAnim2_K::Update(float dt)
{
    Skel_K* const skeleton = Skeleton.Get();
    Node_K* const node     = Node.Get();
    if (!skeleton || !skeleton->GetRoot() || !node || dt < 0.0001f)
        return;
    if (skeleton->GetBlockNumber() != BlockNumber)
        SetSkeleton(skeleton);  // its bones have moved in memory
    if (skeleton->GetRoot()->Flags.Has(BoneFlag::HoldsSwing)) {
        WaitsToReset = true;
        return;
    }
    if (WaitsToReset)
        Reset();
    WaitsToReset = false;

    TrackOwner(*node, dt);
    Clock += dt;
    const Vec2f angle = K_SinCos(Clock / 4);
    Wind              = { 50 * angle.x, 0, 50 * angle.y };

    // All animated tips are taken before any bone is simulated, as Simulate changes the world
    // matrices of the bones below.
    for (DynamicBone& record : Bones) {
        record.AnimatedTip = Frame.TransformPoint(record.Bone->GetWorldMatrix().TransformPoint(record.RestOffset));
        const bool swings  = record.Bone->Flags.Has(BoneFlag::SwingsNow);
        if (swings && !record.IsActive) {
            record.Tip      = record.AnimatedTip;
            record.Velocity = {};
        }
        record.IsActive = swings;
    }
    // With dt 0.033 and a MostStep of 0.012 the quotient is 2.75, so there are 3 steps of 0.011.
    // The small deduction keeps a rounding error on an exact multiple from costing an extra step.
    const float steps = K_MaxFloat(1, std::ceil(dt / MostStep - 0.0001f));
    for (float i = 0; i < steps; ++i) {
        for (DynamicBone& record : Bones) {
            if (record.IsActive)
                Simulate(record, dt / steps);
        }
    }
    Cones.Count   = 0;
    Spheres.Count = 0;
}

void DynamicAnim2_K::TrackOwner(const Node_K& node, float dt)
{
    constexpr float mostSpeed = 20;  // faster is a jump to another place
    const Vec3f     place     = node.GetWorldPosition();
    Velocity                  = IsTracked ? (place - Place) / dt : Vec3f();
    if (Velocity.GetNorm() > mostSpeed) {
        Reset();
        Velocity = {};
    }
    IsTracked = true;
    Place     = place;
    Turn      = node.WorldRot;
    World     = node.GetWorldMatrix();
    // World keeps the true place for outside forces, while Frame, the space of the tips, follows
    // only a share of it: at MoveShare 0.25, an owner's move of 4 shifts it by 1.
    Frame     = World;
    Frame.SetTranslation(place * MoveShare);
}

void DynamicAnim2_K::Simulate(DynamicBone& record, float step)
{
    BoneNode_K& bone = *record.Bone;
    if (record.Set.KeepsUpright) {
        bone.Rotation = bone.Parent->WorldRotation.Conjugate();
        bone.UpdateSubtree(false);
        return;
    }
    const Vec3f place = bone.GetWorldMatrix().GetTranslation();
    const Vec3f rest  = Frame.TransformPoint(place + bone.Parent->WorldRotation.RotateVec3(record.RestInParent * record.RestLength));
    // The velocity is updated first and the tip moves with the new one, which is steadier for
    // stiff springs than the other order. The tip may stray from the rest length, as only its
    // direction turns the bone.
    record.Velocity += GetForce(record, rest) * step;
    record.Tip += record.Velocity * step;
    if (record.Set.StopsAtGround) {
        // Depth below a plane through the owner's place, raised by the offset: with an offset of
        // 0.02, a tip 0.01 above the place is pushed up by 0.01. While the normal is zero, nothing
        // moves.
        const float depth = record.Set.GroundOffset + (Place * MoveShare - record.Tip).DotProduct(GroundNormal);
        if (depth > 0)
            record.Tip += GroundNormal * depth;
    }
    TurnToTip(record, Frame.TransformPoint(place));
    bone.Rotation = record.Rotation;
    // Bones below must see the new pose before their own turn comes in this step.
    bone.UpdateSubtree(false);
}

Vec3f DynamicAnim2_K::GetForce(const DynamicBone& record, const Vec3f& rest) const
{
    const Settings& set = record.Set;
    Vec3f           force{ 0, -9.81f, 0 };
    if (set.Wind > 0) {
        // Runs between -0.5 and 1.5, so the wind can turn round for a moment. The tip's place
        // shifts the phase, so that bones apart from each other don't sway in step.
        const float gusts = 0.5f + 0.5f * std::sin(0.66f * Clock) + 0.5f * std::sin(4 * Clock + record.Tip.x + record.Tip.z);
        force += Wind * (set.Wind * gusts);
    }
    // One spring pulls towards the bind direction under the parent's present turn, the next
    // towards the animated pose; only the first scales with the tension.
    force += (rest - record.Tip) * (set.Tension * 2000);
    force += (record.AnimatedTip - record.Tip) * 200;
    if (Cones.Count + Spheres.Count > 0)
        force += GetOutsideForce(World.TransformPoint(record.Bone->GetWorldMatrix().TransformPoint(record.RestOffset))) * set.Outside;

    const Vec3f ownerVelocity = Velocity * MoveShare;
    const float mostSpeed     = 100 * record.RestLength;
    force += Drag(record.Velocity - ownerVelocity, set.Viscosity * 50, mostSpeed);
    force += Drag(ownerVelocity, set.Viscosity * 100, mostSpeed);
    return force;
}

Vec3f DynamicAnim2_K::GetOutsideForce(const Vec3f& point) const
{
    Vec3f force;
    for (const ForceCone& cone : Cones) {
        const Vec3f way      = cone.Apex - point;
        const float distance = way.GetNorm();
        if (distance <= LeastLength || distance >= cone.InnerDistance + cone.OuterDistance)
            continue;
        const float cosine = cone.Direction.DotProduct(way) / distance;
        if (cosine <= cone.EdgeCosine)
            continue;
        float share = 1;
        if (distance > cone.InnerDistance && cone.OuterDistance - cone.InnerDistance > LeastLength)
            share = (distance - cone.InnerDistance) / (cone.OuterDistance - cone.InnerDistance);
        if (cosine < cone.FullCosine && cone.FullCosine - cone.EdgeCosine > LeastLength)
            share *= (cosine - cone.EdgeCosine) / (cone.FullCosine - cone.EdgeCosine);
        force += way * (cone.Strength * share / distance);
    }
    for (const ForceSphere& sphere : Spheres) {
        // Pushes away from the centre with 2 * strength * (1 - distance / radius): radius 4,
        // distance 1 and strength 3 give 4.5, and it fades to 0 at the edge.
        const Vec3f way      = point - sphere.Sphere.ToVec3();
        const float distance = way.GetNorm(), radius = sphere.Sphere.w;
        if (distance > LeastLength && distance < radius)
            force += way * ((radius - distance) * 2 * sphere.Strength / (radius * distance));
    }
    return force;
}

/// The bone's turn from where it was made towards its tip. Where that can't be told, the last one stays.
void DynamicAnim2_K::TurnToTip(DynamicBone& record, const Vec3f& place)
{
    constexpr float least = 0.0001f;
    // Undoes the owner's turn, then the parent's, which brings the way into the space of
    // RestInParent.
    Vec3f           way   = record.Bone->Parent->WorldRotation.Conjugate().RotateVec3(Turn.Conjugate().RotateVec3(record.Tip - place));
    if (way.GetNorm() < least)
        return;
    Vec3f middle = way.Normalize() + record.RestInParent;
    if (middle.GetNorm() < least)
        return;  // straight back: any turn would do
    // The cross product with the halfway direction is as long as the sine of half the angle, just
    // what a quaternion's vector part needs: for 90 degrees that is 0.707, and the root below
    // gives the matching cosine, 0.707. The axis shares must be applied before that root, as it is
    // derived from the shortened axis.
    Vec3f axis        = record.RestInParent.Cross(middle.Normalize());
    axis              = { axis.x * record.Set.AxisShares.x, axis.y * record.Set.AxisShares.y, axis.z * record.Set.AxisShares.z };
    const float sine2 = axis.GetNorm2();
    if (sine2 > 0 && sine2 < 1)
        record.Rotation = (Quat{ axis.x, axis.y, axis.z, std::sqrt(1 - sine2) } * record.BindRotation).Normalize();
}
