#pragma once

#include "Base/DynArray_K.h"
#include "Base/Maths_K.h"
#include "Kernel/Handle_K.h"
#include "Objects/OwnMaterial.h"
#include "Vocabulary/Sounds.h"

class DrawContext_K;
class Node_K;
class Spline_K;

enum class RopeKind { None = -1, Walk = 0, Climb = 1, Pole = 2 };

/// A place on a rope.
struct RopePoint {
    Vec3f Position{};            ///< in the world
    Vec3f Direction{ 0, 0, 1 };  ///< in the world, towards the rope's end
    int   Sample    = 0;         ///< where the piece begins that holds it
    float Parameter = 0;         ///< 0 at the start of the rope, 1 at its end, by length
    Vec3f LocalPosition{};       ///< in the rope's node
};

/// A tightrope, a beam or a pole: a spline of the world, sampled so that it can sag under whoever stands on it.
/// It lies in the space of its node, which carries it along.
///
/// Ropes come and go with sub-levels: whoever keeps one keeps its node, and asks Ropes_G::FindRope.
class Rope_G {
public:
    /// Samples the spline that the node shows. The settings must be there.
    void Build(Node_K& node, const Spline_K& spline);

    /// A margin keeps half of it clear at each end. False outside 0 to 1.
    bool GetPointAt(float parameter, RopePoint& point, float margin) const;
    /// The nearest point that lies straight beside the position. With `seenFrom`, a rope that tests collisions leaves out
    /// what can't be seen from there. A limit above 0 is a squared distance.
    bool ProjectPoint(const Vec3f& position, RopePoint& point, const Vec3f* seenFrom = nullptr, float limit = -1) const;

    /// Around a loop, and no farther than an end that blocks. Past an open end it stays outside 0 to 1.
    float KeepOnRope(float parameter) const;

    bool  IsBeam() const { return !CanFall; }
    float GetStandingHeight() const { return Radius; }  ///< of the feet, above its points
    Vec4f GetWorldBounds() const;

    /// For this frame: somebody stands at the point, and weighs so many times what is usual.
    void Load(const RopePoint& point, float loadFactor);
    void Unload();
    /// Swings towards the shape that its load asks for.
    void Swing(float dt);

    void Draw(DrawContext_K& context) const;

    HandleTo<Node_K> Node;
    RopeKind         Kind       = RopeKind::None;
    float            Length     = 0;  ///< in the node's own units
    bool             ClosedLoop = false;
    bool             Disabled   = false;  ///< its node is out of the world

    // ---- Settings, from the node's define text -----------------------------------------------------

    bool CanFall        = true;   ///< false: a beam, on which nobody has to keep their balance
    bool FadeAlpha      = false;  ///< fades out where it would be thinner than a pixel
    bool UseMargin      = true;
    bool NoCollide      = false;  ///< who walks on it passes through what is in the way
    bool TestCollisions = false;  ///< isn't caught through a wall
    bool BlockAtStart   = false;  ///< nobody walks off that end
    bool BlockAtEnd     = false;

    OwnMaterial Material;  ///< without it the rope isn't drawn
    Vec4f       Colour{ 0.25f, 0.25f, 0.25f, 1 };
    float       Radius       = 0.025f;
    float       Rigidity     = 1;   ///< from 1 on it never sags
    float       Stretch      = 1;   ///< scales the sag
    float       Acceleration = 10;  ///< stiffness of the spring that makes it sag
    float       Friction     = 1;   ///< damping of the spring that makes it sag

    Sound::Id StepSound = Sound::StepOnRope;

private:
    struct RopeSample {
        float Parameter = 0;
        Vec3f Position;  ///< between the next two
        Vec3f Rest;
        Vec3f Loaded;
        Vec3f Tangent;
    };

    /// What hangs between two points of the spline, and sags by itself.
    struct RopeSpan {
        int   First = 0, Last = 0;  ///< samples
        float RestLength   = 0;
        float ChordLength  = 0;
        float Blend        = 0;  ///< 0: at rest; 1: loaded
        float Target       = 0;
        float Velocity     = 0;
        float Acceleration = 0;
        bool  IsLoaded     = false;
    };

    void      AddSample(const Spline_K& spline, float parameter);
    void      CloseLoop(const Spline_K& spline);
    void      ShapeUnderLoad(const RopeSpan& span, float share);
    RopePoint Interpolate(const Node_K& node, int sample, float share) const;

    Vec4f                     Bounds;
    DynArray_K<RopeSpan, 4>   Spans;
    DynArray_K<RopeSample, 4> Samples;
};
