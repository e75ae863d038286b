#pragma once

#include "Base/DynArray_K.h"
#include "Scene/Node_K.h"

class World_K;

/// The nodes of a piece of ground, collected once for several queries of the same step.
/// Every query that a zone is given to grows it as far as the query needs.
///
/// Lives on the stack of whoever uses it, never longer than a step: nodes may go afterwards. At most two are alive at
/// a time, one inside the other.
class SeadZone_K {
public:
    /// Takes nodes with all the required flags and none of the excluded ones.
    SeadZone_K(World_K& world, FlagSet<NodeFlag> required, FlagSet<NodeFlag> excluded);
    /// What the world's own queries take: nodes that are in the world, and not hidden in its game layer.
    explicit SeadZone_K(World_K& world);
    ~SeadZone_K();
    SeadZone_K(const SeadZone_K&)            = delete;
    SeadZone_K& operator=(const SeadZone_K&) = delete;

    /// Forgets the nodes and the ground.
    void Clear();

    /// Collects the nodes over a rectangle (x and z) as well.
    void Extend(const Vec2f& min, const Vec2f& max);
    bool Covers(const Vec2f& min, const Vec2f& max) const;

    /// False when the zone has the node already.
    bool AddNode(Node_K& node);
    void AddNodeTree(Node_K& node);
    bool Holds(const Node_K& node) const { return node.Flags.Has(Mark); }
    bool Takes(const Node_K& node) const { return node.Flags.HasAll(Required) && !node.Flags.Has(Excluded | Mark); }

    World_K&                        GetWorld() const { return World; }
    const DynArray_K<Node_K*, 256>& GetNodes() const { return Nodes; }

private:
    World_K&                 World;
    FlagSet<NodeFlag>        Required;
    FlagSet<NodeFlag>        Excluded;
    FlagSet<NodeFlag>        Mark;  ///< set on every node of the zone
    DynArray_K<Node_K*, 256> Nodes;
    Vec2f                    Min, Max;
    bool                     HasBox = false;
};
