#pragma once

#include "Writer/Skin.h"

#include <string>
#include <vector>

/// Models soft bodies: limbs that run into each other, each with its colour and the bones that move it.
/// Later limbs join what is there already.
class Clay {
public:
    explicit Clay(const writer::Skeleton& skeleton) : Skeleton(skeleton) {}

    // ---- How the next limbs are. ----

    Clay& Tint(const Vec3f& color);
    /// Width of the seam to the rest; 0: a sharp edge.
    Clay& Blend(float width);
    /// Moved by one bone, or by two: the first one at the limb's beginning, the second one at its end.
    Clay& On(const std::string& bone, const std::string& endBone = "");

    // ---- Limbs. ----

    /// Between two balls.
    Clay& Limb(const Vec3f& from, float fromRadius, const Vec3f& to, float toRadius);
    Clay& Ball(const Vec3f& centre, const Vec3f& radii, const Quat& turn = {});
    Clay& Ring(const Vec3f& centre, const Vec3f& axis, float radius, float thickness);
    /// Takes away what is there, and colours what comes to light.
    Clay& Hollow(const Vec3f& centre, const Vec3f& radii, const Quat& turn = {});
    /// Colours the surface of everything around a place.
    Clay& Spot(const Vec3f& centre, const Vec3f& radii, const Vec3f& color, float strength = 1);

    /// The surface, in triangles of about that size.
    writer::Skin::Part Build(float size) const;

private:
    enum class Kind { Limb, Ball, Ring, Hollow };
    struct Form {
        Kind  Shape;
        Vec3f A, B;  ///< ends, centre and radii, or centre and axis
        float RadiusA = 0, RadiusB = 0;
        Quat  Turn;
        Vec3f Color;
        float Seam = 0;
        int   Bone = 0, EndBone = 0;
    };
    struct Paint {
        Vec3f Centre, Radii, Color;
        float Strength;
    };
    struct Look {
        Vec3f              Color;
        std::vector<float> Shares;  ///< of all bones
    };

    Clay&              Add(Form form);
    static float       DistanceTo(const Form& form, const Vec3f& point, float* along = nullptr);
    float              Distance(const Vec3f& point, Look* look = nullptr) const;
    Vec3f              Normal(const Vec3f& point) const;
    float              GetOpenness(const Vec3f& point, const Vec3f& normal, float reach) const;
    writer::SkinVertex MakeVertex(const Vec3f& point, float reach) const;
    writer::Bounds     GetRoom() const;

    const writer::Skeleton& Skeleton;
    std::vector<Form>       Forms;
    std::vector<Paint>      Paints;
    Vec3f                   Color{ 1, 1, 1 };
    float                   Seam = 0.01f;
    int                     Bone = 0, EndBone = 0;
};
