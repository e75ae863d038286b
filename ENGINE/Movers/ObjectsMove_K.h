#pragma once

#include "Movers/ObjectMove_K.h"
#include "Movers/ThrowParams.h"

#include <memory>

class CollisionVol_K;
class Game_K;
class ObjectDatas_K;
class Object_K;
struct BodySweep;

/// One of many small things that a group moves.
struct ObjectsMoveItem : MovingBody, EngineAllocated {
    bool  IsLive       = false;
    float LifeTime     = -1;    ///< seconds left; below 0: for ever
    float FloorBounce  = 0.8f;  ///< share of the speed that a floor leaves
    float WallBounce   = 1;     ///< share of the speed that a slow hit on a wall leaves
    float StopSpeed    = 0;     ///< a floor stops whatever leaves it slower
    float FadeStart    = 0;     ///< seconds after which a piece shrinks
    float FadeDuration = 0;
    int   Part         = 0;  ///< bone of a piece

    HandleTo<ObjectMove_K>  Thrower;    ///< its owner hears of hits
    HandleTo<ObjectMove_K>  Companion;  ///< not hit
    HandleTo<ObjectMove_K>  Target;     ///< its owner hears, too
    HandleTo<ObjectDatas_K> Instance;   ///< from the object bank
};

/// Moves many small things for one agent: thrown stones, sparks, the pieces of something broken. The agent hears which
/// item did what. Every operation that takes an item works as if that item had a mover of its own.
///
/// Items vanish with the first hit; children of this class let them bounce.
class ObjectsMove_K : public ObjectMove_K {
public:
    ~ObjectsMove_K() override;

    void Init() override;
    void Reset() override;  ///< all items go
    void Update(float dt) override;

    /// Room for so many items. With useBank they show an object of the loaded libraries.
    bool         Setup(Name_K object, int count, bool useBank);
    void         SetHitMessages(int hit, int second) { HitMessage = hit, SecondMessage = second; }
    virtual void SetCapacity(int count);
    virtual void Release();
    int          CountItems() const;
    /// True when one of them was seen since the last call.
    virtual bool AnyItemDrawn();

    // The new item, or -1 when there is no room or nothing left in the bank.
    int AddItemForNode(HandleTo<Node_K> node);
    int SpawnFromBank(const ThrowParams& params);
    int SpawnAtBone(ThrowParams params);  ///< of the thrower
    int SpawnAimed(ThrowParams params);   ///< by its angles and speed

    /// Lets an item fall onto a free place inside a volume. False, and it stays, when none was found.
    bool PlaceInVolume(int item, Node_K& volumeNode);

    virtual void RemoveItem(int item);
    virtual void OnItemTimeout(int item) { RemoveItem(item); }
    /// False: the item stands still in this frame.
    virtual bool UpdateItem(int item, float dt) { return true; }
    /// Answers a hit: true ends the way of this step.
    virtual bool RespondToHit(const CollisionHit_K& hit, BodySweep& sweep, float dt, int item);

    // ---- The step of an item ---------------------------------------------------------------------------

    bool        StepsItself() const override { return true; }
    MovingBody& GetBody(int item = 0) override { return IsLive(item) ? *Items[item] : Body; }
    void        HideFromQueries(int item = 0) override;
    void        ResolveMove(SeadZone_K& zone, const Vec3f& from, Vec3f& to, Vec3f& facing, const Vec3f& direction, float dt,
                            int item = 0) override;
    void        ProbeFloor(SeadZone_K& zone, float dt, int item = 0) override;
    void        OnContact(Node_K* node, const Vec3f& point, uint32_t flags, uint32_t kind, int item = 0) override;

    HandleTo<Game_K> Game;  ///< the items live in its world

protected:
    uint32_t GetIgnoredFloorFlags() const override { return SurfaceFlag::NoShadow | SurfaceFlag::ShadowClass2; }

    bool IsLive(int item) const { return item >= 0 && item < Items.GetCount() && Items[item]->IsLive; }
    /// A free place with the group's flags; -1 when there is none.
    int TakeItem();

    DynArray_K<std::unique_ptr<ObjectsMoveItem>, 16> Items;
    int                                              HitMessage    = 0;  ///< what the thrower and the owner hear of a hit
    int                                              SecondMessage = 0;  ///< for children

private:
    void ReturnToBank(ObjectsMoveItem& item);

    HandleTo<Object_K> ItemObject;
    int                Row = -1;  ///< in the object bank
};
