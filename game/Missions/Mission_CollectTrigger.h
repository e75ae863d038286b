#pragma once

#include "Missions/MissionTemplate_G.h"

#include <array>
#include <optional>
#include <vector>

class CreaturesMove_G;
class MultiGameToBePlayed;

/// The collectables that are direct sons of the volume appear when it starts; take them all. With sons named "PLACE" they lie
/// at some of those, at others each time. Of several players, who is hurt drops one; they find only a few at
/// once, and in the end one. Every other one then lies at a son named "PERCH", where nobody gets who only runs, and so does the prize.
/// And whoever comes up to where its sons named "LOFT" are finds one at each of them.
class Mission_CollectTrigger : public MissionTemplate_G {
public:
    static constexpr MissionType OwnType = MissionType::CollectTrigger;

    bool HasWhatItNeeds() const override;
    void Setup(bool restart) override;
    void OnStarted() override;
    void Update(float dt, bool paused) override;
    void OnSuccess() override;
    void OnItemCollected(IT_COLLECT_G& item, Creatures_G* collector) override;
    void OnPlayerHurt(Creatures_G& creature) override;

    std::optional<MissionTally> GetTally() const override;

    /// While it lies there: the golden find of a match, worth several.
    const IT_COLLECT_G* GetPrize() const;

    /// What a player has dropped, when he was hit.
    struct Loss {
        HandleTo<Node_K> Whose;
        int              Count = 0;  ///< 0: nobody has dropped anything yet
        float            Time  = 0;  ///< seconds of the hunt
    };
    const Loss& GetLastLoss() const { return LastLoss; }
    float       GetRainAge() const { return RainedAt ? GetElapsed() - *RainedAt : -1; }  ///< seconds; below 0: none yet

private:
    int                CountLeft() const;
    std::vector<Vec3f> ListSonsNamed(Name_K name) const;
    std::vector<Vec3f> ListPlaces() const;
    std::vector<Vec3f> ListPerches() const;
    std::vector<Vec3f> ListLofts() const;
    int                CountInLofts() const;
    void               RewardClimbers(const MultiGameToBePlayed& match);
    int                CountAtOnce() const;
    void               Scatter();
    void               TeachHunters(MultiGameToBePlayed& match);
    void               Score(MultiGameToBePlayed& match, int player, const IT_COLLECT_G& item);
    bool               ComesWithPrize(const MultiGameToBePlayed& match) const;
    void               TakeBack();
    void               TakeRestAway();
    Vec3f              FindFreePlace(const Vec3f& from) const;
    /// For what he has dropped; none where there is no such ground.
    std::optional<Vec3f> FindPlaceNear(CreaturesMove_G& victim) const;
    bool                 IsFree(const Vec3f& place) const;
    IT_COLLECT_G*        FindTaken(const IT_COLLECT_G* last) const;  ///< any but that one; null: none
    IT_COLLECT_G*        FindPrize() const;                          ///< null: it has none
    void                 BringNext(const MultiGameToBePlayed& match, const IT_COLLECT_G& last);
    void                 BringForAll(IT_COLLECT_G* item, int text);
    void                 Rain(const MultiGameToBePlayed& match, const IT_COLLECT_G& last);
    void                 TellAll(int text) const;
    std::vector<Vec3f>   ListLowPlaces() const;

    int ToCome     = 0;  ///< points for what nobody has seen yet
    int PrizeAfter = 0;  ///< so many points of all: it is drawn, or always the same one would be glad of it

    std::optional<float> RainedAt;  ///< seconds of the hunt: several have fallen from the sky at once

    Loss LastLoss;

    std::array<bool, 4> IsInLoft{};    ///< players who have come up, and not down again
    std::array<bool, 4> HasSeenWay{};  ///< players who were told in this round that they look out for the next one themselves
};
