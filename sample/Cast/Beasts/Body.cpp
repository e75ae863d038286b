/*
 * Turns a beast's measurements into bones, legs, skin, eyes and signs, and corrects movements that
 * would sink into the ground. The skeleton comes first, since clay is laid on its bones; then the
 * clay is fired into a figure, and fur, eyes and signs are added to that. GetLeg serves both the
 * skeleton and the legs' clay, so the two agree on the joints. For a movement, PlaceBones poses
 * the skeleton at one key, FindLowest measures the mesh in that pose, and KeepAboveGround lifts
 * the hips by the result.
 */
#include "Cast/Beasts/Beast.h"

namespace {

struct LegPlaces {
    Vec3f Top, Foot;

    Vec3f GetKnee() const { return (Top + Foot) / 2; }
};

LegPlaces GetLeg(const BeastBuild& build, BeastPose::Pair pair)
{
    // Relies on the order of the enum: Fore gives 0, Mid 0.5 and Hind 1, so a middle leg lies
    // halfway between shoulder and hip. The beetle's starts at z = (0.025 - 0.045) / 2 = -0.01.
    const float back = static_cast<float>(pair) / 2;
    return { Vec3f::Lerp(build.Shoulder, build.Hip, back), Vec3f::Lerp(build.ForeFoot, build.HindFoot, back) };
}

/// Where that moment of the movement takes the bones.
std::vector<Mat4x4> PlaceBones(const writer::Skeleton& skeleton, const writer::Animation& animation, size_t moment)
{
    std::vector<Mat4x4> places;
    // A father must stand before its children in the list, because his place is read from what
    // this loop has already filled.
    for (const writer::Skeleton::Bone& bone : skeleton.Bones) {
        const auto                    moves = std::ranges::find(animation.Bones, bone.Name, &writer::Animation::Bone::Name);
        const writer::Animation::Bone keys  = moves == animation.Bones.end() ? writer::Animation::Bone{} : *moves;
        // The moment is the index of a key, not a time, so curves are read together only if their
        // keys match. A curve that has no such key leaves the bone at rest.
        const auto at = [moment](const auto& curve, auto rest) { return moment < curve.size() ? curve[moment].Value : rest; };

        const bool   isRoot = bone.Parent.empty();
        const auto   father = static_cast<size_t>(isRoot ? 0 : skeleton.FindBone(bone.Parent));
        // Bones are listed by their place in the whole model, but keys count from the father. The
        // beetle's HEAD rests at (0, 0.003, 0.055) from its SPINE.
        const Vec3f  rest   = isRoot ? bone.Place : bone.Place - skeleton.Bones[father].Place;
        const Mat4x4 local  = Mat4x4::FromTRS(at(keys.Position, rest), at(keys.Rotation, Quat()), at(keys.Scale, Vec3f{ 1, 1, 1 }));
        places.push_back(isRoot ? local : local * places[father]);
    }
    return places;
}

float FindLowest(const writer::Skeleton& skeleton, const writer::Skin& skin, const std::vector<Mat4x4>& bones)
{
    // Starting from 0 keeps the result at 0 or below, so a leaping beast isn't pulled down.
    float lowest = 0;
    for (const writer::Skin::Part& part : skin.Parts)
        for (const writer::SkinVertex& vertex : part.Vertices) {
            float height = 0;
            for (size_t i = 0; i < vertex.Bones.size(); ++i) {
                const auto bone = static_cast<size_t>(vertex.Bones[i]);
                // Bones rest unturned, so taking away the bone's place is enough to bring the
                // vertex into its space.
                if (vertex.Shares[i] > 0)
                    height += vertex.Shares[i] * bones[bone].TransformPoint(vertex.Position - skeleton.Bones[bone].Place).y;
            }
            lowest = std::min(lowest, height);
        }
    return lowest;
}

}  // namespace

writer::Skeleton MakeBeastSkeleton(const BeastBuild& build)
{
    writer::Skeleton skeleton;
    // ALERT and DIZZY hang on SOL, so the signs don't tilt with the body or the head.
    skeleton.Bones = { { "SOL", "", {} },
                       { "HIPS", "SOL", build.Body },
                       { "SPINE", "HIPS", build.Body },
                       { "HEAD", "SPINE", build.Neck },
                       { "JawDown", "HEAD", build.Jaw },
                       { "THROAT", "HEAD", build.Jaw },
                       { "LINK", "HEAD", build.Mouth },
                       { "TAIL1", "HIPS", build.Tail },
                       { "ALERT", "SOL", build.Body },
                       { "DIZZY", "SOL", build.Body } };
    for (const float side : BothSides) {
        skeleton.Bones.push_back({ OnSide(side, "EAR"), "HEAD", OnSide(side, build.Ear) });
        skeleton.Bones.push_back({ OnSide(side, "WING"), "HIPS", OnSide(side, build.Wing) });
        for (const BeastPose::Pair pair : BeastPose::Pairs) {
            const std::string name = OnSide(side, BeastPose::PairNames[pair]);
            skeleton.Bones.push_back({ name + "LEG", "HIPS", OnSide(side, GetLeg(build, pair).Top) });
            skeleton.Bones.push_back({ name + "SHIN", name + "LEG", OnSide(side, GetLeg(build, pair).GetKnee()) });
        }
    }

    // The farthest it extends upwards, forwards or backwards; the tail's z is negative. For the
    // beetle that is its mouth, 0.13, which makes the sphere 0.208.
    const float reach = std::max({ build.Height, build.Mouth.z, -build.Tail.z });
    skeleton.Spheres  = { MarkBone("BODY", "HIPS", build.Body, 1.6f * reach) };
    skeleton.Points   = { MarkBone("YEUX", "HEAD", { 0, build.Neck.y, build.Mouth.z }),
                          MarkBone("NUQUE", "HEAD", { 0, build.Neck.y, build.Neck.z - 0.01f }), MarkBone("SHADOW", "SOL", {}, reach) };
    return skeleton;
}

void ModelLegs(Clay& clay, const BeastBuild& build, BeastPose::Pair pair, float top, float foot, const Vec3f& knee)
{
    const LegPlaces leg    = GetLeg(build, pair);
    const float     middle = (top + foot) / 2;
    for (const float side : BothSides) {
        const std::string name  = OnSide(side, BeastPose::PairNames[pair]);
        // The knee is shifted before it is mirrored, so both stand outwards. This shapes the clay
        // alone: the SHIN bone stays at the plain midpoint. The sole is raised by its own radius,
        // so that the foot rests on the ground instead of sinking halfway into it.
        const Vec3f       joint = OnSide(side, leg.GetKnee() + knee), sole = OnSide(side, leg.Foot) + K_UpAxis * foot;
        clay.On(name + "LEG").Limb(OnSide(side, leg.Top), top, joint, middle);
        clay.On(name + "SHIN").Limb(joint, middle, sole, foot).Ball(sole + K_ForwardAxis * foot / 2, { 1.25f * foot, foot, 1.7f * foot });
    }
}

Figure FireBeast(const writer::Skeleton& skeleton, const Clay& clay, float detail)
{
    constexpr float shadowCoarseness = 2;
    return { skeleton, { { Fire(clay, "BODY", detail) } }, { { Fire(clay, "BODY", shadowCoarseness * detail) } } };
}

void GrowFur(Figure& figure, float tufts)
{
    // The first part is the fired skin; rigid parts such as eyes stay bare.
    Cover(figure.Skin.Parts.front(), "FUR", tufts);
}

void AddBeastEyes(Figure& figure, const Vec3f& place, float radius, const Vec3f& iris)
{
    constexpr int sides = 16;
    figure.AddRigid(MakeEyeballs(place, radius, iris, sides), "HEAD");
}

void KeepAboveGround(const Figure& figure, writer::Animation& animation)
{
    // The movement must have keys for HIPS. The shadow's coarser mesh is measured, which leaves
    // fewer vertices to pose for each key.
    const auto hips = std::ranges::find(animation.Bones, "HIPS", &writer::Animation::Bone::Name);
    for (size_t moment = 0; moment < hips->Position.size(); ++moment)
        hips->Position[moment].Value.y -= FindLowest(figure.Skeleton, figure.Caster, PlaceBones(figure.Skeleton, animation, moment));
}

// They are made in the middle of the body, where they lie while they are shrunk to nothing.
void AddBeastSigns(Figure& figure, const BeastBuild& build)
{
    constexpr int   stars    = 4;
    constexpr float vermin   = 0.17f;  // larger ones are seen, and dodged, from farther away
    // Grows with the root of the height: 0.68 gives 2, while 0.12 would give 0.84 and is held at
    // 1.
    const float     markSize = std::max(std::sqrt(build.Height / vermin), 1.0f);

    Shape mark;
    mark.Use("GLOW").Tint({ 1, 0.12f, 0.05f }, 1).Ball(build.Body, Vec3f{ 0.015f, 0.015f, 0.015f } * markSize, 8);
    mark.At(build.Body + K_UpAxis * (0.026f * markSize)).Cylinder(0.009f * markSize, 0.021f * markSize, 0.065f * markSize, 8);
    figure.AddRigid(mark, "ALERT");

    Shape ring;
    ring.Use("GLOW").Tint({ 1, 0.85f, 0.2f }, 1);
    for (int i = 0; i < stars; ++i) {
        const float around = static_cast<float>(i) / stars;
        const Vec3f star   = build.Body + Vec3f{ Wave(around), 0, Swell(around) } * 0.06f;
        // An upright ball and a flat one through the same middle look like a star with points.
        ring.Ball(star, { 0.004f, 0.015f, 0.004f }, 4).Ball(star, { 0.014f, 0.005f, 0.014f }, 4);
    }
    figure.AddRigid(ring, "DIZZY");
}
