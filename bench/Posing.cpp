// Posing a character from its animation, against a bare loop over the same keys and matrices.

#include "Animation/AnimationManager_K.h"
#include "Animation/PlayAnim_K.h"
#include "Animation/Skel_K.h"
#include "Bench.h"
#include "TestRecords.h"
#include "TestScene.h"
#include "Writer/Animation.h"
#include "Writer/Skin.h"

#include <algorithm>
#include <chrono>
#include <cstdio>

namespace {

constexpr int BoneCount = 50, KeyCount = 24, Poses = 1000, Rounds = 20;

// Gives the node an object of skin geometry with nothing in it, so the skeleton can be posed
// without a mesh.
class Body : public Object_K {
public:
    Body() : Object_K(GeometryType::Skin) {}
};

// Turns and Places point into the animation's own keys and don't own them, so the clip must
// outlive the bones. Bone 0 has no keys and is never posed; the others build on its World as it
// is.
struct BareBone {
    int            Parent = -1;
    const QuatKey* Turns  = nullptr;
    const Vec3Key* Places = nullptr;
    Mat4x4         World;
};

/// What any such loop has to do: two keys around the time, a rotation and a place between them, a matrix, its father's.
void PoseBare(std::vector<BareBone>& bones, float time, int& key)
{
    // The key moves only forward, so times mustn't fall between calls, and it has to start at 1,
    // as key - 1 is read below. Bone 1 speaks for all bones, since main gives them keys at the
    // same times.
    while (key + 1 < KeyCount && bones[1].Turns[key].Time <= time)
        ++key;
    // Going up by index works because every parent has a lower index than its children, so its
    // World is already that of this pose.
    for (size_t i = 1; i < bones.size(); ++i) {
        BareBone&   bone  = bones[i];
        const float from  = bone.Turns[key - 1].Time;
        // With keys 1/23 apart, a time of 0.05 lies between key 1 at 0.0435 and key 2 at 0.087,
        // which makes u about 0.15.
        const float u     = (time - from) / (bone.Turns[key].Time - from);
        const Quat  turn  = Quat::Slerp(bone.Turns[key - 1].Get(), bone.Turns[key].Get(), u);
        const Vec3f place = Vec3Key::Between(bone.Places[key - 1], bone.Places[key], u);
        Mat4x4      local = turn.ToMat4x4();
        local.SetTranslation(place);
        bone.World = local * bones[static_cast<size_t>(bone.Parent)].World;
    }
}

// The run has to make exactly Poses poses, as its time is divided by that number to give
// microseconds for one.
template <class Run>
double BestOf(Run run)
{
    double best = 1e9;
    for (int round = 0; round < Rounds; ++round) {
        const auto start = std::chrono::steady_clock::now();
        run();
        const std::chrono::duration<double, std::micro> time = std::chrono::steady_clock::now() - start;
        best                                                 = std::min(best, time.count() / Poses);
    }
    return best;
}

}  // namespace

int main()
{
    TestScene          scene;
    AnimationManager_K names;
    // Points to a local of main, so it is cleared again at the end.
    gData.AnimationMgr = &names;
    scene.RegisterClass<Skel_K>("Skel_K", "ObjectData_K");
    scene.RegisterClass<Body>("Body", "Object_K");

    writer::Skeleton  skeleton;
    writer::Animation dance;
    skeleton.Bones.push_back({ "SOL", "", {} });
    for (int i = 1; i < BoneCount; ++i) {
        const std::string name = "B" + std::to_string(i);
        // The first five bones hang on SOL and each later one on the bone five before it: B12 on
        // B7, B7 on B2, B2 on SOL. That makes five chains, up to ten bones deep.
        skeleton.Bones.push_back(
            { name, i < 6 ? "SOL" : "B" + std::to_string(i - 5), { static_cast<float>(i % 5), static_cast<float>(i) / 10, 0 } });
        writer::Animation::Bone bone{ .Name = name };
        for (int k = 0; k < KeyCount; ++k) {
            // Dividing by KeyCount - 1 puts the first key at 0 and the last at exactly 1.
            const float time = static_cast<float>(k) / (KeyCount - 1);
            bone.Rotation.push_back({ time, Quat::SetAxisAngle(std::sin(time * 6 + static_cast<float>(i)), { 0, 0, 1 }) });
            bone.Position.push_back({ time, { 0, std::sin(time * 6), 0 } });
        }
        dance.Bones.push_back(bone);
    }
    writer::BigFile all, wanted;
    writer::AddSkin(all, "DANCER", {}, skeleton);
    writer::AddAnimation(all, "DANCE", dance);
    // Everything but the skin's own record is loaded, as the node gets a Body in its place.
    for (const writer::Record& record : all.Records)
        if (record.Class != K_NameCrc("Skin_K"))
            wanted.Records.push_back(record);
    // The loader gives back its faults as text, and empty text means that all went well.
    if (!LoadRecords(scene, wanted).empty())
        return 1;

    Node_K* const node = scene.AddNode({});
    node->Object       = scene.New<Body>("Body").Get();
    node->ObjectDatas  = dynamic_cast<Skel_K*>(scene.FindResource(K_NameCrc("DANCER_DATA")).GetObject());
    const HandleTo<Animation_K> anim(scene.FindResource(K_NameCrc("DANCE")));
    const HandleTo<PlayAnim_K>  player = scene.New<PlayAnim_K>("PlayAnim_K");
    scene.Roots.push_back(player);
    player->SetNode(node);

    // A thousand steps end at 0.999, just short of the last key at 1, so neither side ever gets to
    // the end of the animation.
    constexpr float dt     = 0.999f / Poses;
    const double    engine = BestOf([&] {
        // Starts over in each round, so that every round poses the same times. This one call is
        // spread over a thousand updates.
        player->PlayAnim(anim, 0, false, 0);
        for (int i = 0; i < Poses; ++i)
            player->Update(dt);
    });

    const BoneClip&       clip = anim->Bones;
    std::vector<BareBone> bare(BoneCount);
    // SOL has no track in the animation, so the track of bone i is at i - 1. The parents repeat
    // the rule by which the skeleton was built.
    for (int i = 1; i < BoneCount; ++i) {
        const AnimNodeFrame& frame   = clip.Frames[i - 1];
        bare[static_cast<size_t>(i)] = {
            i < 6 ? 0 : i - 5, &clip.Keys.Rotation[frame.Rotation.First], &clip.Keys.Position[frame.Position.First], {}
        };
    }
    // Printed at the end, so that the optimizer can't drop the bare loop as work without a result.
    float        sum  = 0;
    const double loop = BestOf([&] {
        int key = 1;
        for (int i = 0; i < Poses; ++i) {
            // The engine steps forward before it poses, so its first pose is at dt and not at 0; i
            // + 1 gives the loop the same times.
            PoseBare(bare, dt * static_cast<float>(i + 1), key);
            sum += bare.back().World.m[3][1];
        }
    });
    std::fprintf(Results, "pose of %d bones: %.2f us, bare loop %.2f us, ratio %.2f (%.0f)\n", BoneCount, engine, loop, engine / loop,
                 static_cast<double>(sum));

    scene.Roots.clear();
    scene.CheckHandles();
    gData.AnimationMgr = nullptr;
}
