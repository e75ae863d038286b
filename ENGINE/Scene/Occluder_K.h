#pragma once

#include "Base/BitArray.h"
#include "Scene/Geometry/SplineZone_K.h"
#include "Scene/OcclusionPolygon.h"

#include <algorithm>

class Camera_K;

/// The solid parts of a world's ground plan. Cuts a camera's view down to what its walls leave of it, so that whole
/// rooms needn't be drawn.
class Occluder_K final : public SplineZone_K {
public:
    Occluder_K() { Type = GeometryType::Occluder; }

    void Load(ReadCursor_K& cursor) override;

    /// How far the camera must see to see it all; 0 or less, and the polygon isn't applied, when nothing can be said:
    /// the camera stands outside all cells, or looks straight down.
    /// Also tells which cells are hidden, each by its bit; there are no bits when nothing can be said.
    float                ComputeVisibility(const Camera_K& camera, OcclusionPolygon& visible, BitArray& hiddenCells) const;
    static constexpr int AlwaysSeenBit = 0, NeverSeenBit = 1, FirstCellBit = 2;

    /// Notes the cells that a node stands in, until it moves. Levels bring that along for most of their nodes.
    void BuildNodeCells(Node_K& node);
    /// All of its cells are hidden; false when they aren't known.
    bool IsNodeHidden(const Node_K& node, const BitArray& hiddenCells) const;

    /// All cells of a stored list of such bits are hidden; also true for an empty one.
    template <class Bit>
    static bool AreAllHidden(std::span<const Bit> bits, const BitArray& hiddenCells)
    {
        return std::ranges::all_of(bits, [&](uint32_t bit) {
            return bit < static_cast<uint32_t>(hiddenCells.GetNbBits()) && hiddenCells.IsSet(static_cast<int>(bit));
        });
    }

    /// Is a wall high enough to hide what stands behind it? Its top is given from the eye's height.
    static bool Hides(float distance, float top) { return distance > 50 || top / K_MaxFloat(distance, 1) > 0.1f; }

    /// Takes away the solid cells that lie in a box, when somebody opens the way. Their number.
    int OpenCellsInBox(const ColBox_K& box);

    /// How much longer a sound's way through the open cells is than the straight one. 1 in the same cell, and when no
    /// way is known.
    float FindSoundPath(const Vec3f& listener, const Vec3f& source) const;

    /// At a node's VisibilityIndex: a count, then the bits of so many cells. The first word is nobody's.
    DynArray_K<uint32_t, 256> NodeCells;

private:
    struct Wall {
        Vec2f From, To;
        float Begin = 0, End = 0;  ///< bearings
    };
    BitArray    CollectWalls(int startCell, const Vec3f& eye, const OcclusionPolygon& view, DynArray_K<Wall, 64>& walls) const;
    static bool CutView(const OcclusionPolygon& view, DynArray_K<Wall, 64>& walls, OcclusionPolygon& visible);
    bool        IsCellVisible(const OcclusionPolygon& visible, const Cell& cell) const;
};
