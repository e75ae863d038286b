#pragma once

#include "Base/DynArray_K.h"
#include "Collision/QueryShapes.h"

#include <cstdint>

/// Triangles in world space of the patches and cells that the physics last collided with, each set of triangles
/// kept until the room is needed. The oldest sets go first.
///
/// A key names the source, never by its address: a node's or height field's handle, and the patch or cell in it.
class ColTriangleCache_K : public EngineAllocated {
public:
    /// An eighth of it is too little for 800 bodies on rough ground: each patch would be tessellated anew in every frame.
    static constexpr int TriangleCount = 8192;
    static constexpr int RecordCount   = 2048;

    struct Key {
        uint32_t    Source               = 0;  ///< handle word
        uint32_t    Part                 = 0;
        friend bool operator==(Key, Key) = default;
    };
    /// Built when a sphere first comes over it. With bodies on more patches than the cache has room for, building all
    /// triangles of each took a sixth of the physics' time.
    struct Triangle : CollisionFace {
        void Set(const Vec3f& v0, const Vec3f& v1, const Vec3f& v2);
        bool Touches(const Vec4f& sphere);

        bool    IsBuilt = false;
        int32_t Next    = -1;  ///< of the same record; -1 ends it
    };
    struct Record {
        Key     Id;
        int32_t First = -1;  ///< -1: empty
        Mat4x4  World;       ///< where the source was when the triangles were made
    };

    ColTriangleCache_K() { Reset(); }

    /// Forgets everything.
    void Reset();

    /// Null when the triangles aren't there, or were made while the source stood elsewhere.
    Record* Find(Key key, const Mat4x4& world);
    /// A record with so many triangles, to be filled from its first on. At most TriangleCount.
    Record& Insert(Key key, const Mat4x4& world, int triangles);
    /// Answers the next triangle's index.
    int Fill(int index, const Vec3f& v0, const Vec3f& v1, const Vec3f& v2)
    {
        Triangles[index].Set(v0, v1, v2);
        return Triangles[index].Next;
    }
    /// The source goes.
    void Forget(uint32_t source);

    /// Appends the record's triangles that the sphere touches. Their number.
    int CollectTouching(const Record& record, const Vec4f& sphere, DynArray_K<QueryFace>& faces, uint32_t flags, Node_K& node);

    Triangle& GetEntry(int index) { return Triangles[index]; }
    int       GetFreeCount() const { return FreeCount; }

private:
    static constexpr int      HeadCount = 8192;
    static constexpr uint16_t NoRecord  = 0xFFFF;

    uint16_t& HeadOf(Key key) { return Heads[((key.Source + key.Part * 4) >> 2) % HeadCount]; }
    int       AllocEntries(int count);
    void      FreeChain(int first);
    void      Release(uint16_t record);

    DynArray_K<Triangle> Triangles;
    DynArray_K<uint16_t> Heads;    ///< record of each hash value
    DynArray_K<Record>   Records;  ///< a ring
    int                  FreeFirst = 0;
    int                  FreeCount = 0;
    int                  Oldest    = 0;  ///< record that may still hold triangles
    int                  Next      = 0;  ///< record to fill next
};
