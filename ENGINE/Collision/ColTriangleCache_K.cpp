/*
 * Keeps world-space triangles in one pool, as chains owned by records that a hash of the key leads
 * to. A caller tries Find first; on null it calls Insert and fills the chain through Fill, and
 * CollectTouching then tests the chain against a sphere. Records are handed out in a ring, and
 * when the ring or the pool runs out, the oldest give their chains back. A record that holds
 * triangles is always the one its key's head names; Insert and Release keep it so.
 */
#include "Collision/ColTriangleCache_K.h"

#include "Base/Assert_K.h"

#include <algorithm>

namespace {

// No tolerance: the triangles lie in world space, so any move of the source makes them stale.
bool IsSamePlace(const Mat4x4& a, const Mat4x4& b)
{
    return std::equal(&a.m[0][0], &a.m[0][0] + 16, &b.m[0][0]);
}

// Compares squares to spare the root, and keeps the sign so that the inner side doesn't count as
// beyond. Edge (0,0,0) to (2,0,0) with normal (0,0,4) and a centre at (1,-3,0) gives 24: 576 > 4 *
// 64, so a sphere of radius 2 is beyond.
inline bool IsBeyondEdge(const Vec4f& sphere, const Vec3f& from, const Vec3f& to, const Vec3f& normal)
{
    const Vec3f outwards = (to - from).Cross(normal);
    const float beyond   = outwards.DotProduct(sphere.ToVec3() - from);
    return beyond * std::abs(beyond) > sphere.w * sphere.w * outwards.GetNorm2();
}

}  // namespace

void ColTriangleCache_K::Triangle::Set(const Vec3f& v0, const Vec3f& v1, const Vec3f& v2)
{
    V0      = v0;
    V1      = v1;
    V2      = v2;
    IsBuilt = false;
}

bool ColTriangleCache_K::Triangle::Touches(const Vec4f& sphere)
{
    if (!IsBuilt) {
        const Vec3f normal = (V1 - V0).Cross(V2 - V0);
        if (IsBeyondEdge(sphere, V0, V1, normal) || IsBeyondEdge(sphere, V1, V2, normal) || IsBeyondEdge(sphere, V2, V0, normal))
            return false;
        Build();
        IsBuilt = true;
    }
    return CollideSphereFace(sphere, *this, nullptr);
}

void ColTriangleCache_K::Reset()
{
    Heads.SetSize(HeadCount);
    std::fill(Heads.begin(), Heads.end(), NoRecord);

    // The last link is TriangleCount, which is no valid index: FreeCount, not a link, tells
    // AllocEntries when the pool is empty.
    Triangles.SetSize(TriangleCount);
    for (int i = 0; i < TriangleCount; ++i)
        Triangles[i].Next = i + 1;
    FreeFirst = 0;
    FreeCount = TriangleCount;

    Records.SetSize(RecordCount);
    for (Record& record : Records)
        record.First = -1;
    Oldest = Next = 0;
}

ColTriangleCache_K::Record* ColTriangleCache_K::Find(Key key, const Mat4x4& world)
{
    const uint16_t index = HeadOf(key);
    if (index == NoRecord)
        return nullptr;
    Record& record = Records[index];
    return record.First >= 0 && record.Id == key && IsSamePlace(record.World, world) ? &record : nullptr;
}

ColTriangleCache_K::Record& ColTriangleCache_K::Insert(Key key, const Mat4x4& world, int triangles)
{
    K_Assert(triangles > 0 && triangles <= TriangleCount, "triangles<=TriangleCount");

    // Drops the key's older set, or that of another key with the same hash: Source 8, Part 3 and
    // Source 20, Part 0 both give 5. Left alive, it would clear the new record's head when its own
    // turn to go came.
    Release(HeadOf(key));
    const int index = Next;
    Next            = (Next + 1) % RecordCount;
    if (Records[index].First >= 0) {  // the ring is full: its oldest record is used again
        Release(static_cast<uint16_t>(index));
        Oldest = Next;
    }

    Record& record = Records[index];
    record.Id      = key;
    record.World   = world;
    // First is -1 while this fails, so Release passes over this very record. The loop ends at the
    // latest when the whole pool is free.
    while ((record.First = AllocEntries(triangles)) < 0) {
        Release(static_cast<uint16_t>(Oldest));
        Oldest = (Oldest + 1) % RecordCount;
    }
    HeadOf(key) = static_cast<uint16_t>(index);
    return record;
}

int ColTriangleCache_K::CollectTouching(const Record& record, const Vec4f& sphere, DynArray_K<QueryFace>& faces, uint32_t flags,
                                        Node_K& node)
{
    const int before = faces.GetCount();
    for (int next = record.First; next >= 0; next = Triangles[next].Next)
        if (Triangles[next].Touches(sphere))
            faces.Add({ Triangles[next], flags, &node });
    return faces.GetCount() - before;
}

void ColTriangleCache_K::Forget(uint32_t source)
{
    for (int i = 0; i < RecordCount; ++i)
        if (Records[i].Id.Source == source)
            Release(static_cast<uint16_t>(i));
}

int ColTriangleCache_K::AllocEntries(int count)
{
    if (count > FreeCount)
        return -1;
    const int first = FreeFirst;
    int       last  = first;
    for (int i = 1; i < count; ++i)
        last = Triangles[last].Next;
    FreeFirst = Triangles[last].Next;
    FreeCount -= count;
    Triangles[last].Next = -1;
    return first;
}

// Counts on the way to the chain's end: three triangles add 1 before the loop and 2 in it. `first`
// must be a valid index.
void ColTriangleCache_K::FreeChain(int first)
{
    int last = first;
    for (++FreeCount; Triangles[last].Next >= 0; ++FreeCount)
        last = Triangles[last].Next;
    Triangles[last].Next = FreeFirst;
    FreeFirst            = first;
}

void ColTriangleCache_K::Release(uint16_t index)
{
    if (index == NoRecord || Records[index].First < 0)
        return;
    Record& record    = Records[index];
    // Needs the old Id, so a record must be released before a new key is written to it.
    HeadOf(record.Id) = NoRecord;
    FreeChain(record.First);
    record.First = -1;
}
