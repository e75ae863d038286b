#pragma once

#include "Missions/MissionTemplate_G.h"

/// A run against the clock to an end volume. Those named INTER show for a moment when he passed them, and have to be passed before it, in
/// any order. Of nodes named NEXT_GATE, below each, only the next one's is there.
class Mission_TimeCount : public MissionTemplate_G {
public:
    static constexpr MissionType OwnType = MissionType::TimeCount;

    bool HasWhatItNeeds() const override { return HasEndVolume(); }
    void Setup(bool restart) override;
    void OnStarted() override { ShowNextGate(); }
    void Update(float dt, bool paused) override;
    void OnVolumeEntered(VolumeAgent_K& volume, HandleTo<Agent_K> agent) override;

    /// Whoever faints runs it from the start, and not against a clock that went on.
    AfterDeath OnPlayerDeath(Creatures_G& creature) override { return IsUndecided() ? AfterDeath::Restarted : AfterDeath::GoesOn; }

    bool                        WantsSmellTrail() const override { return true; }
    bool                        GetSmellTarget(Vec3f& position) const override;  ///< the first that he hasn't passed
    std::optional<MissionTally> GetTally() const override;

    MissionRecord* GetScoredRecord() const override { return GetRecord(); }
    bool           HasEarnedPoints() const { return HasEarned; }
    bool           IsTooSlow() const { return GetLead() < 0; }
    float          GetTimeToBeat() const { return ToBeat; }  ///< 0: none was asked
    int            GetRival() const;                         ///< a text: who runs in that time, or "to beat"
    int            GetLead() const;                          ///< hundredths of a second before that; 0: none was asked
    bool           CanBeLeft() const override { return IsUndecided(); }
    bool           DisablesSuccessChoice() const override { return false; }  ///< there is always a better time

private:
    const VolumeAgent_K* FindNextGate() const;  ///< the first that he hasn't passed
    void                 ShowNextGate() const;
    void                 PassSpoon();  ///< he is on it
    /// Just now: he runs past the next gate, or turns away from it.
    bool HasLostHisWay(const Node_K& gate, const Vec3f& before);
    void HastenRival(float dt) const;

    DynArray_K<bool> Passed;  ///< end volumes

    bool  HasEarned  = false;  ///< by his time
    float ToBeat     = 0;      ///< seconds: when he set off
    float CourseTime = 0;      ///< seconds
    Vec3f Place;               ///< of the hero in the last frame
    float Speed    = 0;        ///< units a second
    float Nearest  = 0;        ///< that he has been to the next gate
    bool  IsAstray = false;    ///< until he passes it
    float HoldTime = -1;       ///< seconds for which a split time is still shown; below 0: none
};
