#pragma once

#include "Missions/MiniGames/PotGame.h"

/// Soup at leisure: four ingredients keep their stations, and only the buttons change; its prank mixes up both. A wrong one costs a point;
/// ten points win, and nothing loses, unless the volume has a time in which the soup must be ready.
///
/// Icons: 0 to 3 the ingredients, 9 the gauge's top, 10 to 15 its segments, 16 the frame of what is wanted, 17 the halo
/// of a pressed button.
class Mission_CookingSoupYesNo : public PotGame {
public:
    static constexpr MissionType OwnType = MissionType::CookingSoupYesNo;

    Mission_CookingSoupYesNo();

    void Setup(bool restart) override;
    bool RequestStop() override { return true; }  ///< without ceremony

    PageIcons GetPageIcons() const override { return { .GaugeTop = 9, .FirstSegment = 10, .Frame = 16, .Halo = 17 }; }
    bool      HasLimit() const { return Limit > 0; }

private:
    int   GetMostIngredients() const override { return MaxStations; }
    float GetShownCompletion(const InGamePlayer_G& hud) const override;

    void Play(float dt) override;
    void DrawTurn() override;
    void BeginTurn() override;
    void AwaitAnswer(float dt) override;
    void Grab() override;
    bool IsThrownByAll() const override { return IsLastThrow(); }
    void PointAround();

    int   Pointed  = -1;  ///< the station that the cook pointed at last
    float Limit    = 0;   ///< seconds for all his answers; 0: none
    float Answered = 0;   ///< seconds used of them: none while she throws
    float Before   = 0;   ///< what had passed a frame ago
};
