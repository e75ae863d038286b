/*
 * Turns descriptions of cameras, trigger boxes, paths, a sky box and texts into records of a
 * BigFile. Fields are appended without names, so the order of the calls is the layout of the
 * record. Both public spline functions build a Spline_K and end in the private AddSpline, which
 * measures and writes it. A warp with a named root adds that node tree before its own record.
 */
#include "Writer/Places.h"

#include "Scene/Geometry/Spline_K.h"

namespace writer {

namespace {

void AddNames(Block& block, const std::vector<std::string>& names)
{
    block.Add(static_cast<uint32_t>(names.size()));
    for (const std::string& name : names)
        block.AddName(name);
}

}  // namespace

Record& AddCamera(BigFile& file, std::string_view name, const Camera& camera)
{
    Record& record = file.Add("Camera_K", name);
    // Room is left empty, which gives a centre and a radius of zero.
    AddObjectHead(record, { .Type = 7 });
    record.Data.Add(camera.FieldOfView).Add(camera.Roll).AddName(camera.Target);
    return record;
}

Record& AddCollisionVolume(BigFile& file, std::string_view name, const CollisionVolume& volume)
{
    Record& record = file.Add("CollisionVol_K", name);
    Bounds  room;
    record.Data.Add(static_cast<uint32_t>(volume.Boxes.size()));
    for (const CollisionVolume::Box& box : volume.Boxes) {
        // Distance from the centre to a corner, so the room holds the box however it's turned:
        // half sizes 1, 2 and 2 reach 3 each way.
        const float reach = box.HalfSize.GetNorm();
        room.Add(box.Centre - Vec3f{ reach, reach, reach });
        room.Add(box.Centre + Vec3f{ reach, reach, reach });
        // The cube spans -0.5 to 0.5, hence twice the half size. The inverse takes a point back
        // into the cube, where inside is a plain comparison.
        const Mat4x4 fromCube = Mat4x4::FromTRS(box.Centre, box.Rotation, box.HalfSize * 2);  // a cube of size 1
        record.Data.AddRecord<64>(fromCube).AddRecord<64>(fromCube.InvertAffine());
    }
    AddObjectHead(record, { .Room = room, .Type = 14 });

    record.Data.Add(volume.EnterMessage).Add(volume.LeaveMessage);
    // A fixed twelve, so no count goes before them, unlike the lists below.
    for (const std::string& link : volume.Links)
        record.Data.AddName(link);
    record.Data.AddRecord<48>(volume.Parameters);
    AddNames(record.Data, volume.Anims);
    AddNames(record.Data, volume.MaterialAnims);
    record.Data.AddName(volume.Id).Add(volume.StartDelay);
    return record;
}

static Record& AddSpline(BigFile& file, std::string_view name, const Spline_K& spline)
{
    Bounds room;
    // A cubic curve in Bézier form stays within the hull of its control points, so their bounds
    // hold the whole path.
    for (const Vec3f& point : spline.ControlPoints)
        room.Add(point);

    Record& record = file.Add("Spline_K", name);
    AddObjectHead(record, { .Room = room, .Flags = spline.Flags.ToWord(), .Type = 2 });
    record.Data.AddArray(std::span<const Vec3f>(spline.ControlPoints)).AddArray(std::span<const SplineSegment>(spline.Segments));
    record.Data.AddRecord<16>(std::array<uint32_t, 4>{}).Add(spline.GetLength());
    return record;
}

Record& AddSpline(BigFile& file, std::string_view name, const std::vector<Vec3f>& points)
{
    Spline_K spline;  // knows how paths become smooth
    spline.Build(points);
    return AddSpline(file, name, spline);
}

Record& AddHangingSpline(BigFile& file, std::string_view name, const Vec3f& from, const Vec3f& to, float sag)
{
    Spline_K spline;
    spline.Build(std::array{ from, to });
    SplineSegment& segment           = spline.Segments[0];
    // Halfway along, the two inner control points weigh 3/4 together, so lowering both by 4/3 of
    // the sag lowers the middle by the sag: for 3 they drop by 4.
    const Vec3f    drop              = K_UpAxis * (sag * 4 / 3);
    spline.ControlPoints[segment.C1] = Vec3f::Lerp(from, to, 1 / 3.0f) - drop;
    spline.ControlPoints[segment.C2] = Vec3f::Lerp(from, to, 2 / 3.0f) - drop;

    // Read after the control points have moved; lengths measured on the straight line no longer
    // fit.
    const CubicCurve curve = spline.GetSegmentCoefficients(0);
    float            share = 0;
    segment.Length         = 0;
    for (SplineSegment::Step& step : segment.Steps) {
        step.Start                    = curve.PositionAt(share);
        // The share advances here, so each step starts where the one before ended.
        step.End                      = curve.PositionAt(share += 1.0f / SplineSegment::StepCount);
        segment.Length += step.Length = Vec3f::Distance(step.Start, step.End);
    }
    // Has to follow the new segment length, since AddSpline writes the total.
    spline.ComputeLength();
    return AddSpline(file, name, spline);
}

Record& AddWarp(BigFile& file, std::string_view name, const Warp& warp)
{
    if (!warp.Root.Name.empty())
        AddNodes(file, warp.Root);

    Record& record = file.Add("Warp_K", name);
    Block&  data   = record.Data;
    data.Add(uint32_t{ 0 });
    // With a half size of 100 the first corner is (100, -100, -100) and the fifth the same with y
    // = 100.
    for (const float y : { -1.0f, 1.0f })  // four corners below, the same above
        for (const Vec2f& corner : { Vec2f{ 1, -1 }, Vec2f{ -1, -1 }, Vec2f{ -1, 1 }, Vec2f{ 1, 1 } })
            data.AddRecord<12>(Vec3f{ corner.x, y, corner.y } * warp.HalfSize);
    data.Add(1.0f).Add(0.0f).Add(50.0f);
    for (const std::string& face : warp.Faces)
        data.AddName(face);
    data.AddName(warp.Root.Name);
    AddNames(data, warp.Anims);
    return record;
}

Record& AddText(BigFile& file, std::string_view path, std::string_view text)
{
    Record& record = file.Add("Txt_K", path);
    record.Data.AddText(text);
    return record;
}

}  // namespace writer
