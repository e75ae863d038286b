// The barn's ways up and over, with the hands of somebody who is in a hurry: keys instead of a stick, a take-off that is too early or too
// late, and a start that is a little beside the way. PILOT_SEED=7 tries other mistakes, PILOT_ROUNDS=5 more of them.

#include "Levels/Barn/BarnPlan.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "game/Camera/Watching.h"
#include "game/Pilot/Missions.h"
#include "game/Pilot/Wishes.h"
#include "game/Playing.h"

using namespace barn;

namespace {

class HastyHands {
public:
    HastyHands(Pilot& pilot, int seed) : Hero(pilot), Dice(static_cast<unsigned>(seed)) {}

    float Roll(float from, float to) { return from + (to - from) * static_cast<float>(Dice() % 1001) / 1000; }

    /// With the one of eight keys that fits best as the view stands now.
    void Push(const Vec3f& way)
    {
        constexpr float eighth = K_Pi / 4;

        const Vec3f ahead = FlatDirection(LensOf(Hero).GetDirection());
        const float turn  = eighth * std::round(std::atan2(way.DotProduct(ahead.Cross(K_UpAxis)), way.DotProduct(ahead)) / eighth);
        Hero.GetPad().SetStick(std::sin(turn), std::cos(turn));
    }

    void PushTo(const Vec3f& place) { Push(FlatDirection(place - Hero.GetPosition())); }

    /// He stands there, and the view is behind him.
    void Start(const Vec3f& place, const Vec3f& way)
    {
        Hero.GetPad().Rest();
        Hero.GetMover().TeleportOriented(place, {});
        CameraOf(Hero).BeginFrom(way);
        CameraOf(Hero).SendCommand(CameraOrder::FollowPlayer, CameraCommand{ .Snap = true });
        WaitForControl(Hero);
    }

private:
    Pilot&       Hero;
    std::mt19937 Dice;
};

}  // namespace

TEST(BarnFumbling, TheSpoonThrowsWhoJumpsAtItRoughly)
{
    constexpr float bestTakeOff = 0.42f, early = 0.2f, askew = 0.7f;  // the last in radians

    Pilot pilot({ .Play = "PlayLevel MB P_PAKO", .Lines = "CheatNoRtc ON", .AwaitsHero = false });
    WaitForControl(pilot, 40);
    HastyHands hands(pilot, GetWishedSeed(1));
    for (int i = 0; i < 5 * GetWishedRounds(); ++i) {
        const float turn = hands.Roll(-askew, askew), takeOff = bestTakeOff + hands.Roll(-early, early);
        const Vec3f way{ std::sin(turn), 0, std::cos(turn) };
        hands.Start(Spoon - way, way);
        pilot.Until(
            "run at it", [&] { return pilot.GetDistanceTo(Spoon) < takeOff; }, 3, [&] { hands.PushTo(Spoon); });
        pilot.Hold(Key::Jump);
        pilot.Until(
            "be thrown from " + std::to_string(takeOff), [&] { return pilot.GetMover().IsOnBumper(); }, 2,
            [&] { pilot.GetDistanceTo(Spoon) > 0.1f ? hands.PushTo(Spoon) : pilot.GetPad().SetStick(0, 0); });
        pilot.GetPad().Rest();
        pilot.Until("land", [&] { return !pilot.GetMover().IsOnBumper() && pilot.IsOnGround(); });
        EXPECT_NEAR(pilot.GetPosition().y, LoftHeight, 0.05f);
    }
}

TEST(BarnFumbling, TheBeamLeadsWhoRunsOnBesideIt)
{
    constexpr float aside = 0.2f, beforeSack = BeamHook.x - 0.25f;

    Pilot pilot({ .Play = "PlayLevel MB P_PAKO", .Lines = "CheatNoRtc ON", .AwaitsHero = false });
    WaitForControl(pilot, 40);
    HastyHands hands(pilot, GetWishedSeed(1));
    for (int i = 0; i < 4 * GetWishedRounds(); ++i) {
        const float off = hands.Roll(-aside, aside);
        hands.Start({ WestLoft.x - 0.7f, LoftHeight, BeamZ + off }, K_SideAxis);
        pilot.Until(
            "be on it, who began " + std::to_string(off) + " beside it", [&] { return pilot.GetPosition().x > beforeSack; }, 8,
            [&] { hands.Push(K_SideAxis); });
        EXPECT_NEAR(pilot.GetPosition().y, LoftHeight, 0.05f);
    }
}
