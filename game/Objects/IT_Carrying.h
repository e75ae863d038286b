#pragma once

#include "Agents/Throwable_K.h"
#include "Objects/ActionDefines.h"
#include "Vocabulary/InstanceList.h"
#include "Vocabulary/Messages.h"

class CreaturesMove_G;
class IT_CarryingMove;

/// Something to pick up, carry and throw: a sack, a stick, a pail to hide under, a bomb. Its defines say what it is good for.
///
///     lies -> is carried -> flies -> lies again, or is disposed of: unseen, until it fades in where the level put it
class IT_Carrying : public AgentClassOf<IT_Carrying, Throwable_K> {
public:
    IT_Carrying();
    ~IT_Carrying() override { All.Remove(*this); }

    void Init() override;
    void Reset() override;
    void OnRegisterInGame(HandleTo<Game_K> game) override;
    void OnUnRegisterFromGame(HandleTo<Game_K> game) override;

    void PickUp(CreaturesMove_G& carrier);
    /// Once, what it is good for: when he has it, and can try.
    void ExplainToCarrier() const;
    /// How he gets his hands free, for as long as they aren't.
    void ExplainHowToPutDown() const;
    void EndExplanation() const;  ///< of that
    /// With tilt it leaves 45 degrees upwards. Any speed from 0 on makes it a harder throw.
    void Throw(bool tilt, bool dispose, float speed = -1);
    void ThrowTo(const Vec3f& goal);   ///< as a missile, in a bow
    void LayInto(const Vec3f& place);  ///< the same, and there it rests
    void Dispose(bool withEffect, bool withSound);
    /// It is where a mission wanted it, and nobody takes it from there.
    void Deliver();
    bool IsDelivered() const { return Delivered; }
    /// Where the level has put it.
    const Vec3f& GetHomePosition() const { return InitialPosition; }
    /// In a match, players throw at each other what they carry. Bombs burst where they come down.
    bool                   IsForRivals() const;
    bool                   IsMissile() const;
    void                   StrikeRivals();        ///< whom it meets in its flight
    static constexpr float MissileFlight = 0.6f;  ///< seconds

    /// Somebody has hidden it out of the world, where the level's conditions leave it alone. Null: it is out again.
    void SetKeeper(HandleTo<Node_K> keeper);
    bool IsKept() const;
    /// Where to look for it: its own node, or its keeper's. Null for what isn't in the level now.
    const Node_K* FindWhereabouts() const;

    // A bomb's mover calls these.
    void ShowFuse(bool show);
    void Explode();

    FlagSet<CarryKind>   GetUses() const { return Defines.Uses; }
    float                GetStickReach() const { return Defines.StickReach; }
    float                GetFlyGravityFactor() const { return FlyGravityFactor; }
    float                GetGripRadius() const { return GripSphere.w; }
    std::optional<Vec3f> GetMagnetWorldPoint() const;
    CreaturesMove_G*     GetCarrier() const;
    bool                 IsCarriedByPlayer() const;
    bool                 IsDisposed() const;  ///< it has gone, and waits to come back

    // ---- All carriables ----

    static const InstanceList<IT_Carrying>& GetAll() { return All; }
    static void                             ResetAll();
    /// What lies on a crate that has been broken falls down.
    static void DropAllUnsupported();
    /// The one most before it that the creature can take from where it stands, on whichever side it lies; but first what it is after.
    static IT_Carrying* FindCarriableAhead(const CreaturesMove_G& creature, bool (*isWanted)(const IT_Carrying&));
    static IT_Carrying* FindNearest(const Vec3f& position);
    /// The first one that shows that object and is to be found.
    static IT_Carrying* FindByModelName(Name_K name);

    int                           RunRespawn(int code, BehaviorEntry& entry);
    int                           RunDisposal(int code, BehaviorEntry& entry);
    static constexpr BehaviorList OwnBehaviors{ &K_Behavior<&IT_Carrying::RunRespawn>, &K_Behavior<&IT_Carrying::RunDisposal> };

private:
    IT_CarryingMove& GetOwnMover() const;
    bool             CanBeTaken() const;
    void             ReleaseRiders();
    void             Hop();
    void             Launch(CreaturesMove_G& carrier, bool tilt, bool dispose, float speed);
    void             LeaveCarrier();
    void             TryRespawn();
    bool             BlastCreatures();
    void             EnableHint(bool on);
    void             PlayEffect(Name_K effect, bool followsNode);
    void             SendLater(int message, float delay);

    static inline InstanceList<IT_Carrying> All;

    ActionDefines             Defines;
    float                     FlyGravityFactor = 1;
    Vec4f                     GripSphere;   ///< in the node's space, as the next one
    Vec3f                     MagnetPoint;  ///< zero: none
    Vec3f                     InitialPosition;
    Quat                      InitialRotation;
    HandleTo<CreaturesMove_G> Carrier, LastThrower;
    HandleTo<Node_K>          Keeper;
    bool                      IsFuseHidden = false;
    bool                      Delivered    = false;
};
