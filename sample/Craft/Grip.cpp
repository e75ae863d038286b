/*
 * Multiplies the turns of all animated bones from LINK's parent up to the root, and appends a
 * track for LINK that undoes the product and adds a half turn. Bones without turn keys are passed
 * over.
 */
#include "Craft/Grip.h"

#include <algorithm>

void SteadyGrip(writer::Animation& animation, const writer::Skeleton& skeleton)
{
    const auto parentOf = [&](const std::string& bone) { return skeleton.Bones[static_cast<size_t>(skeleton.FindBone(bone))].Parent; };

    writer::Curve<Quat> grip;
    for (std::string bone = parentOf("LINK"); !bone.empty(); bone = parentOf(bone)) {
        const auto track = std::ranges::find(animation.Bones, bone, &writer::Animation::Bone::Name);
        if (track == animation.Bones.end() || track->Rotation.empty())
            continue;
        grip.resize(track->Rotation.size());
        // The walk goes upwards, so each parent belongs on the left of what is gathered so far.
        for (size_t i = 0; i < grip.size(); ++i)
            grip[i] = { track->Rotation[i].Time, track->Rotation[i].Value * grip[i].Value };
    }
    for (writer::Key<Quat>& key : grip)
        key.Value = key.Value.Conjugate() * Quat::SetAxisAngle(K_Pi, K_UpAxis);
    animation.Bones.push_back({ .Name = "LINK", .Rotation = grip });
}
