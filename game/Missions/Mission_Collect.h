#pragma once

#include "Missions/MissionTemplate_G.h"

class PageCollect;

/// Take every collectable below the volume; a page counts them. It leaves the player where he stands, and goes on
/// showing the count after it was won.
class Mission_Collect : public MissionTemplate_G {
public:
    static constexpr MissionType OwnType = MissionType::Collect;

    bool HasWhatItNeeds() const override;
    void Setup(bool restart) override;
    void Update(float dt, bool paused) override;

    void OnGameLogicStarted() override;
    void OnPlayerAdded(Creatures_G& player) override { UpdatePage(nullptr); }
    void OnCutsceneStarted(Name_K cutScene) override;
    void OnCutsceneEnded(Name_K cutScene) override;
    void OnItemCollected(IT_COLLECT_G& item, Creatures_G* collector) override;

    MenuMode GetResultMenu() const override { return MenuMode::CollectSuccess; }
    bool     RemoveAfterWin() const override { return false; }
    bool     IsCollectMission() const override { return true; }
    bool     WantsSmellTrail() const override;
    bool     GetSmellTarget(Vec3f& position) const override;

protected:
    virtual PageCollect* GetPage() const;  ///< null without a player
    virtual void         OnMissionItemCollected(CreaturesMove_G& player);

private:
    /// True when the item is one of its own.
    bool Recount(const IT_COLLECT_G* item);
    void UpdatePage(const Node_K* target);
    void UpdateIcons();
    void ShowStars(bool shown) const;

    int Total     = 0;
    int Collected = 0;
};
