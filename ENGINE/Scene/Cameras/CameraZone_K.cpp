/*
 * Turns a position inside a zone into a place for the camera. Locate finds the cell and copies the
 * indices of its keys; ComputeCamera weighs those keys by their distance and mixes what they say,
 * while zones of at most two cells go to ComputeFixed. Load checks the indices once, and the later
 * steps rely on that. Between calls the zone keeps LastSide and the keys' switched-off flags.
 */
#include "Scene/Cameras/CameraZone_K.h"

#include "Base/ReadCursor_K.h"
#include "Kernel/Console_K.h"
#include "Scene/Cameras/Camera_K.h"

#include <algorithm>

namespace {

constexpr float ExtraFov = 0.08726647f;  ///< five degrees more than the keys say

/// Seen from above, from somebody's position to the key's edge, which begins at `from`.
float GetDistanceToEdge(const CameraZone_K::Key& key, const Vec3f& from, const Vec3f& position)
{
    // Nearest point of the edge, held between its ends. For an edge of length 10 along x from the
    // origin, x 4 and z 3 give a distance of 3; x 13 and z 4 are past the end and give 5. The
    // height of the position does not enter.
    const float along = K_Clamp((position.x - from.x) * key.SegmentDir.x + (position.z - from.z) * key.SegmentDir.z, 0, key.SegmentLength);
    const float dx    = from.x + key.SegmentDir.x * along - position.x;
    const float dz    = from.z + key.SegmentDir.z * along - position.z;
    const float dy    = along < key.SegmentLength ? key.SegmentDir.y * along : 0;  // both ends count as level
    return std::sqrt(dx * dx + dy * dy + dz * dz);
}

/// Turns distances from the keys into weights: the nearer a key, the more it counts. One that is reached counts alone.
void WeighKeys(std::span<float> keys)
{
    float sum = 0, sumOfInverses = 0;
    int   reached = -1;
    for (size_t i = 0; i < keys.size(); ++i) {
        sum += keys[i];
        sumOfInverses += K_InverseOrZero(keys[i]);
        if (keys[i] < K_Epsilon)
            reached = static_cast<int>(i);
    }
    // Two keys at distances 1 and 3 weigh 0.75 and 0.25. Three at 1, 2 and 2 have inverses that
    // add up to 2, and weigh 0.5, 0.25 and 0.25.
    for (float& key : keys)
        key = keys.size() == 1 ? 1 : keys.size() == 2 ? (sum - key) / sum : 1 / key / sumOfInverses;
    // Has to come last: a distance of 0 may have been a divisor above, and all those results are
    // replaced here. If several keys are reached, the last one counts.
    if (reached >= 0) {
        std::fill(keys.begin(), keys.end(), 0.0f);
        keys[static_cast<size_t>(reached)] = 1;
    }
}

}  // namespace

void CameraZone_K::Load(ReadCursor_K& cursor)
{
    // The base comes first in the data, and its cells, edges and vertices are needed for the
    // checks below.
    SplineZone_K::Load(cursor);
    Keys.Load(cursor);
    KeysOfCells.Load(cursor);
    KeyIndices.Load(cursor);
    if (cursor.Failed())
        return;
    // A key's point is checked only where it is used: by Point and Radial keys, and in small
    // zones, where ComputeFixed reads it whatever the flags say.
    const auto isKeySound = [&](const Key& key) {
        const bool hasPoint = (key.Flags & (Point | Radial)) || Cells.GetCount() <= 2;
        return key.SegmentIndex < Edges.GetCount() && (!hasPoint || key.PointIndex < Vertices.GetCount());
    };
    const bool isSound = std::all_of(Keys.begin(), Keys.end(), isKeySound)
                      && std::all_of(KeysOfCells.begin(), KeysOfCells.end(),
                                     [&](const CellKeys& cell) { return cell.First + cell.Count <= KeyIndices.GetCount(); })
                      && std::all_of(KeyIndices.begin(), KeyIndices.end(), [&](uint16_t key) { return key < Keys.GetCount(); });
    if (isSound)
        return;
    Console_K::PrintError("? Camera zone %s names keys, edges or points that it hasn't got", GetName().c_str());
    // Nothing may be left that holds an index out of range. The qualified name calls this very
    // version, not one that a derived class might have.
    CameraZone_K::ReleaseData();
    cursor.Fail();
}

void CameraZone_K::ReleaseData()
{
    SplineZone_K::ReleaseData();
    Keys.Clear();
    KeysOfCells.Clear();
    KeyIndices.Clear();
}

int CameraZone_K::ResetCells()
{
    // Undoes what movers have switched off in this zone, so that the keys count in full again.
    for (Key& key : Keys)
        key.Flags &= static_cast<uint16_t>(~(PointSwitchedOff | RadialSwitchedOff));
    return SplineZone_K::ResetCells();
}

bool CameraZone_K::Locate(const Vec3f& position, Location& location) const
{
    // KeyCount stays 0 until all tests are passed, and ComputeCamera refuses such a location.
    // Zones of at most two cells skip the search and use cell 0 for any position.
    location = { 0, 0, {} };
    if (Cells.GetCount() > 2 && !FindCell(position, location.Cell))
        return false;
    if (location.Cell >= KeysOfCells.GetCount())
        return false;
    const CellKeys& cell = KeysOfCells[location.Cell];
    // More keys than MaxKeys would not fit into the location, nor into the weights of
    // ComputeCamera.
    if (cell.Count == 0 || cell.Count > MaxKeys)
        return false;
    location.KeyCount = cell.Count;
    for (int i = 0; i < cell.Count; ++i)
        location.Keys[static_cast<size_t>(i)] = KeyIndices[cell.First + i];
    return true;
}

/// A zone of two cells, one of them a triangle: the camera stands in the corner opposite the key's edge.
bool CameraZone_K::ComputeFixed(const Key& key, Placement& placement) const
{
    const auto cell = std::find_if(Cells.begin(), Cells.end(), [](const Cell& each) { return each.EdgeCount == 3; });
    if (Cells.GetCount() != 2 || cell == Cells.end())
        return false;
    int edge = 0;
    while (edge < 3 && EdgeList[cell->FirstEdge + edge] != key.SegmentIndex)
        ++edge;

    placement          = {};
    // The next edge ends in the corner that the key's edge does not touch. With corners A, B, C
    // and the key on AB, the next edge is BC and ends in C; after the third edge it wraps to the
    // first.
    placement.Position = GetEdgeEnd(*cell, (edge + 1) % 3);
    placement.Target   = Vertices[key.PointIndex];
    placement.Fov      = key.Fov + ExtraFov;
    placement.Far      = key.Far;
    placement.Height   = placement.Position.y - placement.Target.y;
    placement.Distance = Vec3f::Distance(placement.Position, placement.Target);
    return true;
}

bool CameraZone_K::ComputeCamera(const Vec3f& position, const Vec3f& target, const Location& location, Placement& placement) const
{
    const int count = location.KeyCount;
    if (count == 0)
        return false;
    // Needs no weights: only the first key counts, and neither position nor target has a say.
    if (Cells.GetCount() <= 2)
        return ComputeFixed(Keys[location.Keys[0]], placement);

    std::array<float, MaxKeys> weights{};
    for (int i = 0; i < count; ++i) {
        const Key& key                  = Keys[location.Keys[static_cast<size_t>(i)]];
        weights[static_cast<size_t>(i)] = GetDistanceToEdge(key, Vertices[Edges[key.SegmentIndex].Vertex[0]], position);
    }
    WeighKeys({ weights.data(), static_cast<size_t>(count) });

    placement         = {};
    placement.Blended = true;
    placement.Target  = target;
    Vec3f side;
    for (int i = 0; i < count; ++i) {
        const Key&  key     = Keys[location.Keys[static_cast<size_t>(i)]];
        const float weight  = weights[static_cast<size_t>(i)];
        // Load has not checked the index of a key without these flags, so it must not be used
        // then.
        const Vec3f point   = key.Flags & (Point | Radial) ? Vertices[key.PointIndex] : Vec3f();
        const Quat  quarter = Quat::SetAxisAngle(K_Pi / 2, K_UpAxis);
        Vec3f       direction;
        float       height = key.Height, distance = key.Distance;
        // The camera stands at the key's point itself. The quarter turn makes a side vector of the
        // direction, and the last step turns it back: with the point 5 ahead along z, the side is
        // x and the camera ends up 5 along z.
        if ((key.Flags & Point) && !(key.Flags & PointSwitchedOff)) {
            direction = { point.x - target.x, 0, point.z - target.z };
            direction = quarter.RotateVec3(direction.Normalize());
            height    = point.y - position.y;
            distance  = std::sqrt(Vec3f::GetDist2XZ(position, point));
        } else if ((key.Flags & Radial) && !(key.Flags & RadialSwitchedOff)) {
            // Here the camera stands behind the position as seen from the point, at the key's own
            // distance.
            direction = { position.x - point.x, 0, position.z - point.z };
            direction = quarter.RotateVec3(direction.Normalize());
        } else {
            // Neither point nor centre: the edge itself is the side, so with a Yaw of 0 the camera
            // looks square across it.
            direction = Quat::SetAxisAngle(key.Yaw, K_UpAxis).RotateVec3(key.SegmentDir);
        }
        // Vectors are mixed rather than angles, so nothing jumps where an angle wraps round.
        side += direction * weight;
        placement.Height += height * weight;
        placement.Distance += distance * weight;
        placement.Fov += key.Fov * weight;
        placement.Far += key.Far * weight;
    }
    side.y = 0;
    // Opposite directions can cancel each other out; the camera then keeps the side of the last
    // call.
    if (!side.SafeNormalize())
        side = LastSide;
    LastSide = side;
    placement.Fov += ExtraFov;
    placement.Position   = position + Vec3f{ -side.z, 0, side.x } * placement.Distance;
    // Measured from the target, not from the position that the distance starts from.
    placement.Position.y = target.y + placement.Height;
    return true;
}
