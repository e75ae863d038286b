#pragma once

#include "Base/BitArray.h"
#include "Scene/Cameras/ViewVolume.h"
#include "Scene/Object_K.h"
#include "Scene/OcclusionPolygon.h"

#include <array>
#include <vector>

class DrawContext_K;
class Occluder_K;

/// Makes the node that carries it a camera. The node gives the place; the camera holds the optics and the point
/// it looks at, and turns the node towards it each frame.
///
/// A viewport that shows a world through it computes the projection, and with it everything below "View".
class Camera_K final : public Object_K {
public:
    Camera_K();

    void Load(ReadCursor_K& cursor) override;
    void PostLoad1() override;
    void Prepare(DrawContext_K& context, ObjectDatas_K* datas) override {}
    /// Turns the node: its matrix becomes that of the camera.
    void ComputeBounds(Node_K& node, ObjectDatas_K* datas) override;
    /// Gives the node the camera's matrix again, after others moved it.
    void ApplyToNode(Node_K& node);

    // ---- Optics. What can't be ends the program. -------------------------------------------------

    void SetNear(float distance);
    void SetFar(float distance);
    void SetFov(float angle);  ///< radians, below 120 degrees
    void SetRoll(float angle) { Roll = angle; }
    void SetTarget(const Vec3f& target) { Target = target; }
    void SetAverageGrayLevel(float level);
    void SetWhiteLevel(float level);
    /// The nearest angle that SetFov takes: for angles that come from a file.
    static float LimitFov(float angle);

    float        GetNear() const { return Near; }
    float        GetFar() const { return Far; }
    float        GetFov() const { return Fov; }
    const Vec3f& GetTarget() const { return Target; }
    float        GetAverageGrayLevel() const { return AverageGrayLevel; }
    float        GetWhiteLevel() const { return WhiteLevel; }

    LinkTo<Node_K> TargetNode;            ///< to look at instead of the target point
    float          RefFov = 0.69813174f;  ///< field of view at which things have their natural size for distance rules

    // ---- What only its own view shows --------------------------------------------------------------

    /// A small thing that fades as a whole, since it stands before the subject.
    struct FadedThing {
        HandleTo<Node_K> Node;
        float            Share = 0;  ///< 1: as far as it ever does
    };

    /// Whom it is about. What stands between the eye and a sphere around him is seen through.
    struct WatchedSubject {
        Vec4f            Sphere;  ///< no radius: nobody
        HandleTo<Node_K> Node;    ///< himself, and what he carries, sits on or is caught in, hide nothing
        HandleTo<Node_K> Carried;
        HandleTo<Node_K> Robber;  ///< takes that from him: he is to see how

        std::array<FadedThing, 8>     Faded;
        float                         Hidden = 0;  ///< 0 to 1: nothing of him is in sight past what is large; that gets a hole then
        std::vector<Vec4f>            Hurting;     ///< where something may hurt him: no more than half of that ever fades
        std::vector<HandleTo<Node_K>> Barred;      ///< what others may take, and he may not: it is faint
    };
    WatchedSubject Subject;

    float Blur  = 0;  ///< 0 to 1: how fast it seems to move ahead
    float Sonar = 0;  ///< 0 to 1: how dim and tinted the world is; marked things stand out before it

    /// The level's fog, as it lies in front of this camera. Each view places it anew.
    struct FogInFront {
        HandleTo<Node_K> Node;  ///< null: it stays where it is
        Quat             Rotation;
        Vec3f            Position, Scale, Color;
    };
    FogInFront Fog;
    void       PlaceFog() const;

    /// Far enough above a rectangle of the ground (x, z) to see all of it.
    void FrameRect(Node_K& node, const Vec2f& min, const Vec2f& max);

    // ---- Placement, since the node was updated last ------------------------------------------------

    const Vec3f&  GetPosition() const { return Position; }
    const Vec3f&  GetDirection() const { return Direction; }
    const Mat4x4& GetViewMatrix() const { return ViewMatrix; }  ///< to the camera

    // ---- View, since a viewport's projection was updated last --------------------------------------

    /// Computes the volumes, the corners and what follows from them.
    void UpdateView(const Node_K& node, const Vec2f& tangents, const Vec2f& occluderTangents);

    const ViewVolume& GetViewVolume() const { return Volume; }
    /// Four near ones and four far ones, each in the order left top, left bottom, right bottom, right top.
    const std::array<Vec3f, 8>& GetCorners() const { return Corners; }
    const Vec3f&                GetBoxMin() const { return BoxMin; }
    const Vec3f&                GetBoxMax() const { return BoxMax; }
    Vec4f GetBoundingSphere() const { return { BoundCentre.x, BoundCentre.y, BoundCentre.z, std::sqrt(BoundRadius2) }; }

    bool ContainsPoint(const Vec3f& point) const;
    /// The view's cut at a height, as corners of a polygon. True for four.
    bool SectionAtHeight(float height, DynArray_K<Vec3f>& polygon) const;

    static constexpr int MaxOutline = 6;
    /// The view seen from above, closed: the last point is the first one again. Their number.
    int GetFootprintOutline(std::array<Vec2f, MaxOutline>& outline) const;

    // ---- Occlusion: what walls leave of the view ---------------------------------------------------

    /// Asks the world's occluder zone, when occlusion is switched on.
    void UpdateOccluders(const Occluder_K& zone);
    void ClearOccluders();
    /// Things beyond it are hidden, without a change to the projection.
    void  SetOccludedFar(float distance);
    float GetOccludedFar() const { return OccludedFar; }

    const OcclusionPolygon& GetFootprint() const { return Footprint; }
    /// A bit for each cell of the zone, see Occluder_K; no bits in a world without one.
    const BitArray& GetHiddenCells() const { return HiddenCells; }
    /// x, z of the smaller and of the larger corner of the ground that can be seen.
    const Vec4f& GetFootprintRect() const { return FootprintRect; }
    void         SetFootprintRect(const Vec4f& rect) { FootprintRect = rect; }
    /// Behind walls? Asks for the sphere's place on the ground, whatever its height.
    bool IsOccluded(const Vec4f& sphere) const { return Footprint.IsApplied && Footprint.IsCircleHidden({ sphere.x, sphere.z }, sphere.w); }

private:
    float Near             = 0.1f;
    float Far              = 60;
    float OccludedFar      = 60;
    float Fov              = 0.87266463f;
    float Roll             = 0;
    float AverageGrayLevel = 0.18f;
    float WhiteLevel       = 1;

    Vec3f  Target{ 0, 0, 3 };
    Vec3f  Position;
    Vec3f  Direction{ 0, 0, 1 };
    Mat4x4 CameraMatrix;
    Mat4x4 ViewMatrix;

    ViewVolume           Volume;
    ViewVolume           OccluderVolume;  ///< wider or narrower: what occluders are tested with
    std::array<Vec3f, 8> Corners;
    Vec3f                BoxMin;
    Vec3f                BoxMax;
    Vec3f                BoundCentre;
    float                BoundRadius2 = 0;

    OcclusionPolygon Footprint;
    BitArray         HiddenCells;
    Vec4f            FootprintRect;
};
