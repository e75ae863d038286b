#pragma once

#include "Scene/ObjectDatas_K.h"
#include "Scene/Object_K.h"

/// A directional light as the nodes that it lights see it: everything in world space.
class LightData_K : public ObjectDatas_K {
public:
    /// What lights a node that no light lights; null before the system's data exist.
    static LightData_K* GetDefault();

    void Load(ReadCursor_K& cursor) override;
    void CopyTo(HandleTo<ObjectDatas_K>& target, Object_K& object) override;
    /// Only what a light adds to the data of any object.
    void LoadLight(ReadCursor_K& cursor);

    Vec3f               Direction;              ///< the way the light goes
    Vec3f               LightColor{ 1, 1, 1 };  ///< with the intensity in it
    Vec3f               Position;
    FlagSet<ObjectFlag> LightFlags = ObjectFlag::Enabled;  ///< of the light
    Vec3f               Ambient;
};
