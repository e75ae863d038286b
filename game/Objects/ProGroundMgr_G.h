#pragma once

#include "Base/DynArray_K.h"
#include "Base/Maths_K.h"
#include "Games/ObjectGame_K.h"

#include <array>

class Camera_K;
class Node_K;
class World_K;

/// Strews tufts and pebbles over the ground around the camera, and takes them back when they are out of sight. They are
/// the library's "PROCEDURAL_1" to "PROCEDURAL_3"; the surface flags of the ground say which of them grows there.
///
/// There is one place in each square of a grid. It is shifted and turned by a hash, so that it is the same each time.
class ProGroundMgr_G : public ObjectGame_K {
public:
    void Update(float dt) override;
    /// Makes all objects.
    void SetOwnerHandle(HandleTo<Game_K> game) override;
    void ReleaseAll();

    bool IsCellOccupied(const Vec3f& point) const { return Cells[CellIndexOf(point)].Occupied; }
    void SetCellOccupied(const Vec3f& point, bool occupied) { Cells[CellIndexOf(point)].Occupied = occupied; }

private:
    struct GroundObject {
        HandleTo<Agent_K> Agent;
        HandleTo<Node_K>  Node;
        uint32_t          Cover = 0;  ///< of the ground that it belongs on
        Vec3f             Position;
        bool              Placed = false;
    };

    /// What the rays found at one place. The cells repeat every eight squares.
    struct GroundCell {
        Vec3f    Position{ -100000, 0, -100000 };  ///< on the ground
        Vec3f    Normal;
        uint32_t Cover      = 0;
        bool     Occupied   = false;
        bool     Unsuitable = false;
    };

    static constexpr size_t CellsAcross = 8;
    static size_t           CellIndexOf(const Vec3f& point);

    bool AddGroundObject(Name_K name, uint32_t cover);
    /// The cell of a point that may take an object now; else null.
    const GroundCell* ProbeGround(World_K& world, const Vec3f& point);
    bool              IsGroundSuitable(World_K& world, GroundCell& cell) const;
    bool              IsInView(const Camera_K& camera, const Vec3f& point) const;

    void        FadeOrWithdraw(const Camera_K& camera);
    void        FillSquare(World_K& world, const Camera_K& camera, float x, float z);
    void        Place(World_K& world, GroundObject& object, const GroundCell& cell, float turn);
    void        Fade(const GroundObject& object) const;
    static void PutAway(const GroundObject& object);

    DynArray_K<GroundObject, 128>                     Objects;
    std::array<GroundCell, CellsAcross * CellsAcross> Cells;
    Vec3f                                             Eye;  ///< where the camera is in this frame
};
