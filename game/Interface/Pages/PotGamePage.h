#pragma once

#include "Interface/Pages/MiniGamePage.h"

class PotGame;

/// The page of a game at the soup pot: what is wanted in its frame, a button at each station, and how full the pot is.
/// A pressed button lights up, green or red.
class PotGamePage : public MiniGamePage {
public:
    enum Id { Frame = 0, Wanted = 1, GaugeTop = 3, GaugeLabel = 4 };

    void SetOwner(InGamePlayer_G& owner) override;
    void Update(float dt) override;
    void Draw(Viewport_K& viewport) override;
    bool IsToBeDrawn() const override { return IsRunning(Type); }

protected:
    /// The gauge rises by at most so much a second.
    PotGamePage(MissionType type, float gaugeSpeed) : Type(type), GaugeSpeed(gaugeSpeed) {}

    const PotGame* FindGame() const;

private:
    void DrawAnswer(const PotGame& game) const;

    const MissionType Type;
    const float       GaugeSpeed;
};
