#pragma once

#include "Craft/Clay.h"
#include "Craft/Shape.h"
#include "Writer/Animation.h"

#include <functional>
#include <map>

// What figures of all builds are made with. A figure looks along z and has x to its left.

inline constexpr float BothSides[] = { 1, -1 };  ///< left, right

/// A place on the left, or its mirror image.
constexpr Vec3f OnSide(float side, const Vec3f& place)
{
    return { side * place.x, place.y, place.z };
}
/// "LEFTEAR" or "RIGHTEAR", for "EAR".
std::string OnSide(float side, const char* bone);

/// Unit and level. Those of a row lie as the seeds of a sunflower do: evenly, and without a pattern.
Vec3f SeedDirection(int index);
/// The same on an egg with those radii; `up` runs from -1 at its bottom to 1 at its top.
Vec3f SeedOnEgg(int index, float up, const Vec3f& radii);

/// A named place on a bone, for the game to look up. Nothing runs into it, not even the camera.
writer::Skeleton::Sphere MarkBone(const std::string& name, const std::string& bone, const Vec3f& place, float radius = 0);

/// The clay as a part of a skin, in triangles of about that size.
writer::Skin::Part Fire(const Clay& clay, const std::string& name, float detail, const std::string& material = "PAINT");
/// With a material that has a picture: so many of them to a unit.
void Cover(writer::Skin::Part& part, const std::string& material, float pictures);

/// Both, the left one at the place: balls of so many sides, with a pupil and a gleam.
Shape MakeEyeballs(const Vec3f& place, float radius, const Vec3f& iris, int sides);

/// The keys of a movement, one moment after the other.
class BoneKeys {
public:
    /// The pose is asked for at both ends, and evenly between them.
    static writer::Animation Record(float duration, int samples, const std::function<void(BoneKeys& keys, float phase)>& pose);

    void Turn(const std::string& bone, const Quat& turn) { Bones[bone].Rotation.push_back({ Time, turn }); }
    /// Radians: nose down, to its left, left side up.
    void Tilt(const std::string& bone, const Vec3f& angles) { Turn(bone, Quat::FromEuler(angles)); }
    void Place(const std::string& bone, const Vec3f& place) { Bones[bone].Position.push_back({ Time, place }); }
    void Scale(const std::string& bone, const Vec3f& scale) { Bones[bone].Scale.push_back({ Time, scale }); }

private:
    float                                          Time = 0;
    std::map<std::string, writer::Animation::Bone> Bones;
};
