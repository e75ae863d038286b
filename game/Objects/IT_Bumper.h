#pragma once

#include "Creatures/LightVolAnimatedAgent_K.h"
#include "Vocabulary/InstanceList.h"

enum class BumperMode {
    Immediate,        ///< sinks in under the hero, then throws him up
    ImmediateNoLink,  ///< throws him as he touches it
    Compression,      ///< throws him the higher, the longer he held the action
    Catapult,         ///< throws him to its node "DESTINATION"
    Inactive,
};

/// A spring, a trampoline or a catapult. It has the settings and the animations; the throw is the creature's own work.
class IT_Bumper : public AgentClassOf<IT_Bumper, LightVolAnimatedAgent_K> {
public:
    IT_Bumper() { Kind.Set(AgentKind::Bumper); }
    ~IT_Bumper() override { All.Remove(*this); }

    void OnRegisterInGame(HandleTo<Game_K> game) override;

    static const InstanceList<IT_Bumper>& GetAll() { return All; }
    static IT_Bumper*                     FindNearest(const Vec3f& position);  ///< null when there is none

    BumperMode GetMode() const { return Mode; }
    bool       IsImmediate() const { return Mode == BumperMode::Immediate || Mode == BumperMode::ImmediateNoLink; }

    /// One of the two throws of a catapult.
    struct Throw {
        HandleTo<Node_K> Target{};
        float            Height      = 0;
        float            SpeedFactor = 0;  ///< of the creature's own speed
    };
    const Throw& GetEjection() const { return Ejection; }
    const Throw& GetCancel() const { return Cancel; }
    Vec3f        GetDestinationPos() const;  ///< its own place when that node has gone

    void  PlayStart();
    void  PlayLaunch();
    void  QueueIdle();
    float GetStartLength() const;  ///< seconds
    float GetLaunchLength() const;
    bool  IsLaunchPastMark() const;  ///< the moment has come at which it lets go

    /// Where the creature stands on it, in the world. False when its skeleton lacks that bone.
    bool  GetPlatformTransform(Vec3f& position, Quat& rotation) const;
    Vec3f GetMagnetWorldPoint() const;  ///< zero without the bone "MAGNET"

private:
    void  ReadSettings(Node_K& node);
    void  AddHint();
    float GetLengthOf(Name_K anim) const;

    static inline InstanceList<IT_Bumper> All;

    BumperMode Mode       = BumperMode::Inactive;
    int        MagnetBone = -1;
    Throw      Ejection;
    Throw      Cancel;
};
