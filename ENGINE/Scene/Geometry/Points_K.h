#pragma once

#include "Base/DynArray_K.h"
#include "Scene/Object_K.h"

#include <array>

/// Base of what is made of points: curved surfaces, meshes and rotating shapes.
class Points_K : public Object_K {
public:
    Points_K() : Object_K(GeometryType::None) {}

    /// Stored by the tools, kept as it is.
    using Record = std::array<uint32_t, 4>;

    /// Points that an animation moves together.
    struct PointGroup {
        Name_K             NameId       = 0;
        int                ChannelIndex = -1;  ///< of the name, among the animated values
        DynArray_K<Record> Records;
    };

    void Load(ReadCursor_K& cursor) override;
    void ReleaseData() override;  ///< the groups stay

    virtual int GetNormalCount() const { return 0; }

    DynArray_K<Vec3f>      Points;  ///< in object space
    DynArray_K<Record>     PointRecords;
    DynArray_K<Record>     GroupRecords;
    DynArray_K<PointGroup> Groups;

protected:
    using Object_K::Object_K;

private:
    void LoadGroups(ReadCursor_K& cursor);
};
