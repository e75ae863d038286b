#pragma once

#include "Agents/LodAgent_K.h"

/// A small animal that takes a stroll: it follows the spline "STROLL" of its world, round and round. Where the way is
/// straight it runs, in bends it walks, and now and then it stands still for a while.
class Stroller_G : public AgentClassOf<Stroller_G, LodAgent_K> {
public:
    void Activate() override;
    void OnRegisterInGame(HandleTo<Game_K> game) override;

    int RunStroll(int code, BehaviorEntry& entry);
    /// In a cut-scene another one plays him: he waits unseen.
    int                           RunBackstage(int code, BehaviorEntry& entry);
    static constexpr BehaviorList OwnBehaviors{ &K_Behavior<&Stroller_G::RunStroll>, &K_Behavior<&Stroller_G::RunBackstage> };

    void Stroll(float dt);
    /// Where the way leads next, and how fast.
    float LookAhead(const Vec3f& position, Vec3f& direction);
    void  ShowGait();

    HandleTo<Node_K> Path;
    float            Way      = -1;    ///< units along the path to the point that it walks to; below 0: not known yet
    float            Speed    = 0;     ///< units a second
    float            WalkTime = 6;     ///< seconds until it stops the next time
    float            RestTime = 1.5f;  ///< ... and until it goes on
    Vec3f            Heading;
    int              Gait = -1;  ///< that is being played
};
