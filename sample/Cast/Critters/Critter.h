#pragma once

#include "Craft/Repertoire.h"
#include "Craft/Rig.h"

/// A simple animal: a body (SPINE) with a HEAD, a jaw (JawDown), a tail (TAIL1) and four stiff limbs, which may be wings
/// (LEFTARM, RIGHTARM, LEFTUPLEG, RIGHTUPLEG). It looks along z, and holds things in its mouth.
class Critter {
public:
    /// Where the joints are; those of the limbs on its left.
    struct Joints {
        Vec3f Spine, Head, Jaw, Mouth, Tail, Arm, Leg;
        float Radius = 0;  ///< around the spine, of all of it
    };
    /// Turns are those of BoneKeys::Tilt.
    struct Stance {
        Vec3f Shift, Body, Head, Tail;
        float Jaw    = 0;          ///< open
        float Stride = 0;          ///< of diagonal pairs of limbs against each other
        float Fore = 0, Hind = 0;  ///< both limbs of a pair, backwards
        float Wings = 0;           ///< the fore limbs, up and out
    };
    using Motion = std::function<Stance(float phase)>;

    explicit Critter(const Joints& joints);

    /// Clay for its skeleton, and what becomes of that.
    Clay NewClay() const { return Clay(Made.Skeleton); }
    void AddPart(const std::string& name, const Clay& clay, float detail, const std::string& material = "PAINT");

    /// The clay, coarsely, for its shadow.
    void AddCaster(const Clay& clay, float detail);

    writer::Animation& Loop(uint32_t number, float duration, const Motion& motion);
    writer::Animation& Once(uint32_t number, float duration, const Motion& motion);
    void               Reuse(uint32_t number, std::initializer_list<uint32_t> others);

    /// Calls `model(mirror, side)` for the left and the right: the first turns a place on the left into one on that side.
    template <class Model>
    static void OnBothSides(Model&& model)
    {
        for (const float side : BothSides)
            model([side](const Vec3f& place) { return OnSide(side, place); }, OnSide(side, ""));
    }
    /// Two of them on the head, the left one there.
    void AddEyes(const Vec3f& place, float radius, const Vec3f& iris = { 1, 1, 1 });

    Figure Made;

private:
    Vec3f SpinePlace;
};

// The animals, with all that they do.

inline constexpr float ColliePace = 0.8f;  ///< units a second for which its trot is made
Figure                 MakeCollie();
Figure                 MakeSheep();
Figure                 MakeGrouse();
Figure                 MakeFlyingHen();
Figure                 MakeHen();                        ///< a grouse that walks
Figure                 MakeAngryHen();                   ///< who can fight, too: she pecks from PeckFrom to PeckTo
inline constexpr float PeckFrom = 0.5f, PeckTo = 0.62f;  ///< seconds
Figure                 MakeBee();
Figure                 MakeMussel();
Figure                 MakeAnt();
Figure                 MakeTick();
