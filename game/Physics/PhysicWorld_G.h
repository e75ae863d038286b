#pragma once

#include "Games/ObjectGame_K.h"
#include "Physics/BodyGrid.h"
#include "Physics/ForceSource.h"
#include "Physics/PhysicContact.h"
#include "Physics/PhysicIsland.h"
#include "Physics/WorldPrimitives.h"

#include <memory>
#include <optional>

class World_K;

/// Simulates the rigid bodies of a level.
///
/// Each frame the bodies that moved are grouped into islands anew, and each island that doesn't rest is stepped.
/// It also holds the level's force sources, which bodies ask for when they sum up their forces.
class PhysicWorld_G : public ObjectGame_K {
public:
    ~PhysicWorld_G() override;

    /// Bodies stay registered.
    void Reset() override;
    void Update(float dt) override;

    // Nothing happens for a body that is there already, or isn't.
    void AddBody(PhysicObj_G& body);
    void RemoveBody(PhysicObj_G& body);

    World_K* GetScene() const;
    float    GetTime() const { return Time; }  ///< seconds simulated since the reset
    /// As of this update; none without a player.
    const std::optional<Vec3f>& GetPlayerPosition() const { return PlayerPosition; }

    // ---- Force sources ---------------------------------------------------------------------------------------------

    /// Wakes the bodies that it reaches. With a force vector it pushes that way, else away from its position.
    void AddForceSource(Node_K* owner, const Vec3f& position, const Vec3f& force, float power, float lifetime, float radius,
                        FlagSet<ForceFlag> flags);

    /// An explosion: for a moment it throws bodies up and away, and drains their lives. Strength 1 is a large one.
    void                   AddBlast(Node_K* owner, const Vec3f& position, float strength, float radius);
    static constexpr float UsualBlastRadius = 7.5f;

    using SourceList = DynArray_K<int, 4>;  ///< good until the update ends
    bool IsAnySourceNear(const Vec4f& sphere) const;
    void CollectSourcesNear(const Vec4f& sphere, SourceList& sources) const;

    // The flags are those of every source that was the strongest for a while.
    std::optional<SourceForce> StrongestSourceOnBody(const PhysicObj_G& body, const SourceList& sources) const;
    /// Among all sources but the body's own.
    std::optional<SourceForce> StrongestSourceAt(const PhysicObj_G& body) const;

    // ---- Lent to the island that is being stepped ------------------------------------------------------------------

    ContactBlock& AcquireScratchBlock();
    void          ReleaseScratchBlocks() { BlocksInUse = 0; }

    WorldPrimitives Primitives;

private:
    void UpdateBodies(float dt);
    void FindBodiesToPlace(float dt);
    void PlaceBodies();
    void PlaceBody(PhysicObj_G& body);
    void StepIslands(float dt);
    void UpdateSources(float dt);
    void AgeScratchBlocks(float dt);

    PhysicIsland& AddIsland();
    void          DropEmptyIslands();
    void          TakeIfStronger(const ForceSource& source, const PhysicObj_G& body, float reach, std::optional<SourceForce>& best) const;

    /// The newest comes last and is walked first. Bodies come and go while it is walked: one that left leaves a null.
    DynPtrArray_K<PhysicObj_G> Bodies;
    DynPtrArray_K<PhysicObj_G> BodiesToPlace;
    BodyGrid                   Neighbours;

    DynArray_K<std::unique_ptr<PhysicIsland>> Islands;  ///< the spare ones behind those in use
    int                                       IslandCount = 0;

    DynArray_K<ForceSource, 4> Sources;

    struct PhysicScratchBlock {
        std::unique_ptr<ContactBlock> Block;
        float                         Age = 0;  ///< seconds since it was last lent
    };
    DynArray_K<PhysicScratchBlock, 8> Blocks;
    int                               BlocksInUse = 0;

    std::optional<Vec3f> PlayerPosition;
    float                Time           = 0;
    float                RestCheckTimer = 0;  ///< seconds until resting islands are looked at
    mutable bool         HasWarned      = false;
};

/// That of the level; null without one.
PhysicWorld_G* GetPhysicWorld();
