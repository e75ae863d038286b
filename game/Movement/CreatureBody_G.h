#pragma once

#include "Movement/CreatureMotion.h"
#include "Movers/LodMove_K.h"
#include "Vocabulary/Sounds.h"
#include "Vocabulary/Tuning.h"

#include <optional>

class Animation_K;
class BoneNode_K;
class Creatures_G;
class PlayAnim_K;
class Player_G;
class Skel_K;

/// The creature that a mover moves, and its body: animations, by their numbers, bones and voice.
class CreatureBody_G : public LodMove_K, public CreatureMotion {
public:
    Creatures_G* GetCreature() const;
    Node_K*      GetCreatureNode() const { return GetNode(); }
    bool         IsPlayer() const;
    int          GetPlayerIndex() const;  ///< -1: no player

    float GetParam(Tuning value) const;
    float GetBaseSpeed() const;
    float GetHeight() const;

    void PlaySound(Sound::Id sound);
    void StopSound(Sound::Id sound);

    // Zero, or no rotation, for a bone that isn't there.
    Skel_K*     GetSkeleton() const;
    BoneNode_K* GetBone(int bone) const;
    Vec3f       GetBoneOffset(int bone) const;  ///< from the node, along the axes of the world
    Vec3f       GetBoneWorldPosition(int bone) const;

    // ---- Animation: CreatureBody_Anim.cpp. Anim::Default is none here, and what the creature lacks is skipped. ------

    void PlayAnim(Anim::Id anim);
    void PlayAnimBlend(Anim::Id anim, float blend);
    void PlayAnimCut(Anim::Id anim);
    /// Plays it and answers its length.
    float PlayAnimOnce(Anim::Id anim);
    // Nothing happens, and they answer false, when it is the one that was started last.
    bool PlayAnimIfNew(Anim::Id anim);
    bool PlayAnimCutIfNew(Anim::Id anim);
    bool PlayAnimBlendIfNew(Anim::Id anim, float blend);
    bool PlayAnimAtTimeIfNew(Anim::Id anim, float time);
    bool PlayAnimOnceIfNew(Anim::Id anim, float blend);
    /// One of a row, by a progress from 0 to 1.
    void PlayAnimByProgress(Anim::Id first, Anim::Id last, float progress);
    // These go on from where the running one is, so that the feet stay in step.
    void PlayAnimKeepPhase(Anim::Id anim);
    void PlayAnimKeepTime(Anim::Id anim, float blend);
    void PlayAnimChained(Anim::Id anim);  ///< only if the running one was chained, too
    void PlayAnimAfterCurrent(Anim::Id anim);
    void QueueAnim(Anim::Id anim);
    void StopAnim();
    void SetAnimSpeed(float speed);
    /// So many seconds after it began, between two of its moments, it takes so much longer, or less.
    void StretchAnim(float since, float from, float to, float longer);
    // On top of what the body does.
    void PlayOverlayAnim(Anim::Id anim);
    void StopOverlayAnim();

    // Seconds; 0 for what isn't there.
    float GetAnimTime() const;    ///< into the running one
    float GetAnimLength() const;  ///< of the running one
    float GetAnimLengthById(Anim::Id anim) const;
    float GetAnimDuration(Anim::Id anim, float minimum = 0) const;  ///< while it runs: at its speed
    bool  HasAnimPlayedOut(Anim::Id anim) const { return GetAnimDuration(anim) <= GetAnimTime(); }

    // By the key messages of the running one.
    bool IsAnimEventPassed(int message) const;
    bool IsInStrikeWindow() const;
    bool IsInDoubleJumpWindow() const;

protected:
    /// False when the creature or its node has gone. Within a state's handler both are there.
    bool         ResolveOwner();
    Creatures_G* Creature     = nullptr;
    Node_K*      CreatureNode = nullptr;

    void BreakAnimChain() { Playing.IsChained = false; }  ///< the next one in a chain begins at its start

    Player_G* GetPlayer() const;  ///< null for anybody else
    void      ResetBody();
    /// An animation may pin a bone to the world: then the node moves against it.
    void ApplyAnchorBone(float dt);

private:
    bool         HasAnimatedBody() const;
    PlayAnim_K*  GetAnimPlayer() const;
    Animation_K* FindAnim(Anim::Id anim) const;
    Animation_K* GetRunningAnim() const;
    float        GetAnimPhase() const;
    int          GetAnimMarker() const;
    bool         IsBetweenAnimEvents(int start, int end) const;
    bool         IsNewAnim(Anim::Id anim) const { return anim != Anim::Default && anim != AnimId; }

    // Without a blend the first pose is taken at once.
    void PlayAnimAtTime(Anim::Id anim, float time, std::optional<float> blend, bool once = false);
    void PlayAnimAtPhase(Anim::Id anim, float phase);
    void NoteAnim(Anim::Id anim, bool isChained = false);
    bool RestartAnim(Anim::Id anim, std::optional<float> blend);
    bool StartAnimIfNew(Anim::Id anim, float time, std::optional<float> blend, bool once = false);

    mutable std::optional<bool> PlayerAnswer;

    static constexpr auto NoAnim = static_cast<Anim::Id>(-1);
    struct PlayingAnim {
        bool  IsChained  = false;
        int   AnchorBone = -1;
        Vec3f AnchorPos;
    } Playing;
};
