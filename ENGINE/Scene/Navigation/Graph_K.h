#pragma once

#include "Scene/Navigation/GraphLevel_K.h"
#include "Scene/Object_K.h"

class World_K;

/// A navigation graph of a world. It draws nothing and nothing collides with it.
class Graph_K : public Object_K {
public:
    Graph_K() : Object_K(GeometryType::Graph) { Levels.SetSize(1); }

    void Load(ReadCursor_K& cursor) override;

    int           GetLevelCount() const { return Levels.GetCount(); }
    GraphLevel_K* GetLevel(int level) { return level >= 0 && level < Levels.GetCount() ? &Levels[level] : nullptr; }
    /// A copy of the level, with a grid of its own. Its number.
    int AddLevel(const GraphLevel_K& level);

    /// Blocks or opens what stands in a box: first `clear`, then `set`, then `toggle`.
    void SetFlagsInVolume(const ColBox_K& box, FlagSet<VertexFlag> clear, FlagSet<VertexFlag> set, FlagSet<VertexFlag> toggle);
    /// As the world began.
    void RestoreAllFlags();
    /// Asks the game what the ground under each vertex means for it, and gives every way its ordinary cost.
    void ComputeSurfaceFlags(World_K& world);

private:
    DynArray_K<GraphLevel_K, 1> Levels;
};
