// Rigid bodies against what physics says.

#include "Physics/IT_DYNBASE_G.h"
#include "Physics/PhysicObj_G.h"
#include "Pieces/Hazards.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

#include <ranges>

namespace {

constexpr float G      = 9.81f;
constexpr float Radius = 0.1f;
constexpr Vec3f Half{ 0.15f, 0.05f, 0.2f }, HalfCube{ Radius, Radius, Radius };

/// Spheres, cubes and slabs that meet no air.
struct Laboratory : Course {
    // Solids of known size: a sphere of radius 0.1, a cube of side 0.2 and a slab 0.3 wide, 0.1
    // thick and 0.4 long. The tests derive their expected heights from the same constants, so
    // shape and sums change together.
    Laboratory()
    {
        PutLawn(*this, 20);
        AddProp("SPHERE", Shape().Use("STONE").Ball({}, { Radius, Radius, Radius }), { .Spheres = { { "DURL", { 0, 0, 0, Radius } } } });
        AddProp("CUBE", Shape().Use("STONE").Box(-HalfCube, HalfCube), { .Boxes = { { { -HalfCube, HalfCube } } } });
        AddProp("SLAB", Shape().Use("STONE").Box(-Half, Half), { .Boxes = { { { -Half, Half } } } });
    }

    // Bodies are named BODY0, BODY1 and so on in the order of the calls, and that number is also
    // their index in Places. Tests lean on this to match body i with row i of their tables. The
    // rotation is only remembered here, since Put takes just a place; Begin applies it.
    Spot Add(const std::string& object, const Vec3f& place, const Quat& rotation = {})
    {
        const Spot body = Put(object, place).Named("BODY" + std::to_string(Count++));
        Places.emplace_back(place, rotation);
        return body;
    }

    /// It falls along z, and is 3 high in its middle. Answers the turn of what lies on it.
    Quat AddSlope(float x, float degrees)
    {
        const Quat turn = Quat::SetAxisAngle(K_DegToRad(degrees), { 1, 0, 0 });
        // The sheet is 2 wide and 6 long, from 2 behind the middle to 4 beyond it down the slope.
        // The point { x, 3, 5 } itself lies at u = 0.5, v = 1/3.
        PutBodyFloor(*this, 1, 1, [&](float u, float v) { return Vec3f{ x, 3, 5 } + turn.RotateVec3({ 2 * u - 1, 0, 6 * v - 2 }); });
        return turn;
    }

    /// All are let go from their places.
    void Begin()
    {
        // The pilot is built from the finished course, so all props, slopes and bodies must be
        // added before. Until then Player is empty and neither GetBody nor Motion may be called.
        Player.emplace(*this,
                       ::Setup{ .Lines = "CloneClass SPHERE IT_DYNOBJ_G\nCloneClass CUBE IT_DYNOBJ_G\nCloneClass SLAB IT_DYNOBJ_G" });
        for (int i = 0; i < Count; ++i) {
            GetBody(i).PlaceAtRotation(Places[static_cast<size_t>(i)].first, Places[static_cast<size_t>(i)].second);
            // The laws tested here are those of a vacuum. A test that needs another setting must
            // change it after Begin, or this loop overwrites it.
            GetBody(i).Settings.DragScale = 0;
            GetBody(i).StillTime          = 0;
            GetBody(i).IsSettled          = true;
        }
    }

    // Looks the agent up by its name at each call.
    PhysicObj_G& GetBody(int index) const { return *GetAgent<IT_DYNBASE_G>(*Player, "BODY" + std::to_string(index)).GetBody(); }
    PhysicState& Motion(int index = 0) const { return GetBody(index).Motion; }

    std::vector<std::pair<Vec3f, Quat>> Places;
    // Being a member, it is destroyed before the Course base from which it was built.
    std::optional<Pilot>                Player;
    int                                 Count = 0;
};

// From a centre at 5 the sphere falls 4.9 until it touches, which takes sqrt(2 * 4.9 / 9.81), or
// about 1 s. The landing is seen only at the end of a frame, hence the tolerance of 1/60 s.
TEST(PhysicLaws, AFallTakesTheRootOfTwiceItsHeightOverG)
{
    Laboratory lab;
    lab.Add("SPHERE", { 0, 5, 3 });
    lab.Begin();
    const float height = lab.Motion().Position.y - Radius, start = lab.Player->GetTime();
    // Guards the premise: the sphere must not have fallen any noticeable way while the level
    // started.
    ASSERT_GT(height, 4.8f);

    lab.Player->Until("see it land", [&] { return lab.Motion().Position.y <= Radius; });
    EXPECT_NEAR(lab.Player->GetTime() - start, std::sqrt(2 * height / G), 1.0f / 60);
}

// A bounce returns the speed times the restitution, and height goes with the square of speed: from
// 2 high, 0.8 gives 1.28, 0.5 gives 0.5 and 0 gives nothing.
TEST(PhysicLaws, ABounceKeepsTheSquareOfItsRestitution)
{
    constexpr float restitutions[] = { 0, 0.5f, 0.8f }, height = 2;

    Laboratory lab;
    for (const float restitution : restitutions)
        lab.Add("SPHERE", { 5 * restitution, height + Radius, 3 });
    lab.Begin();
    for (int i = 0; i < lab.Count; ++i)
        lab.GetBody(i).Settings.Material.Absorption = 1 - restitutions[i];
    // The drop of 2 takes 0.64 s, so at 0.7 s all three have struck once. Recording any earlier
    // would take the drop itself for the top of the bounce.
    lab.Player->Wait(0.7f);

    float tops[3] = {};
    for (int frame = 0; frame < 60; ++frame) {
        lab.Player->RunFrame();
        for (int i = 0; i < lab.Count; ++i)
            tops[i] = std::max(tops[i], lab.Motion(i).Position.y - Radius);
    }
    for (int i = 0; i < lab.Count; ++i)
        EXPECT_NEAR(tops[i], restitutions[i] * restitutions[i] * height, 0.07f) << restitutions[i];
}

// A body slides where the tangent of the slope exceeds its friction. Friction 0.3 holds at 12
// degrees (tangent 0.21) but not at 22 (0.40). Of the seven cases three rest and four slide.
TEST(PhysicLaws, ACubeSlidesWhereTheSlopeIsSteeperThanItsFriction)
{
    constexpr struct {
        float Friction, Degrees;
    } cases[] = { { 0.3f, 12 }, { 0.3f, 22 }, { 0.6f, 25 }, { 0.6f, 37 }, { 0.15f, 14 }, { 1, 38 }, { 0, 10 } };

    Laboratory lab;
    // The slopes stand 3 apart, from -9 to 9, and are 2 wide, so no cube meets its neighbour's.
    // The exchange hands out the old x and moves on for the next case.
    for (float x = -9; const auto& [friction, degrees] : cases) {
        const Quat turn = lab.AddSlope(x, degrees);
        // Lifted by its half side along the slope's normal and turned with it, the cube starts
        // with its face flush on the surface and doesn't drop or tumble first.
        lab.Add("CUBE", Vec3f{ std::exchange(x, x + 3), 3, 5 } + turn.RotateVec3({ 0.3f, Radius, 0 }), turn);
    }
    lab.Begin();
    for (int i = 0; i < lab.Count; ++i)
        lab.GetBody(i).Settings.Material.Friction = cases[i].Friction;
    lab.Player->Wait(1);

    for (int i = 0; i < lab.Count; ++i) {
        // After exactly one second from rest the speed equals the acceleration in number. For 0.3
        // at 22 degrees that is 9.81 * (0.375 - 0.278), about 0.95; a negative pull means that
        // friction holds, and counts as 0.
        const float angle = K_DegToRad(cases[i].Degrees), pull = G * (std::sin(angle) - cases[i].Friction * std::cos(angle));
        EXPECT_NEAR(lab.Motion(i).Velocity.GetNorm(), std::max(pull, 0.0f), 0.05f + 0.3f * std::max(pull, 0.0f))
            << cases[i].Friction << " at " << cases[i].Degrees;
    }
}

// A solid sphere has an inertia of 2/5 m r², so rolling takes up part of the pull and leaves 1 /
// (1 + 2/5) = 5/7 of a slide's acceleration: about 2.4 after one second at 20 degrees.
TEST(PhysicLaws, ASphereRollsDownAtFiveSeventhsOfASlide)
{
    constexpr float degrees = 20;

    Laboratory lab;
    lab.Add("SPHERE", Vec3f{ 0, 3, 5 } + lab.AddSlope(0, degrees).RotateVec3({ 0.3f, Radius, 0 }));
    lab.Begin();
    lab.Player->Wait(1);

    // The slight drag that every body has takes some of it.
    const float speed = 5.0f / 7 * G * std::sin(K_DegToRad(degrees));
    EXPECT_NEAR(lab.Motion().Velocity.GetNorm(), speed, 0.07f * speed);
    // Rolling without slipping means that the rim moves as fast as the centre.
    EXPECT_NEAR(lab.Motion().Spin.x * Radius, speed, 0.07f * speed);
}

// A floating slab displaces its own weight, so the share of its 0.1 thickness under water is its
// density over 1000: 0.025, 0.05 and 0.075 for the first three.
TEST(PhysicLaws, ASlabFloatsAsDeepAsItsDensitySays)
{
    constexpr float surface     = 0.5f;
    constexpr int   densities[] = { 250, 500, 750, 3000 };

    Laboratory lab;
    PutDeepWater(lab, { -4, 0.1f, 2 }, { 4, surface, 6 });
    for (float x = -3; const int density : densities)
        lab.Add("SLAB", { std::exchange(x, x + 2), surface + 0.2f, 4 }).Define("MASSEVOLUMIQUE " + std::to_string(density));
    lab.Begin();
    lab.Player->Wait(4);

    for (int i = 0; i < 3; ++i)
        EXPECT_NEAR(surface - (lab.Motion(i).Position.y - Half.y), 2 * Half.y * static_cast<float>(densities[i]) / 1000, 0.01f);
    // At 3000 it sinks and lies on the bed, which is at 0.1.
    EXPECT_NEAR(lab.Motion(3).Position.y, 0.1f + Half.y, 0.01f);
}

// With masses of 1 to 3 and a fully elastic hit, 2 becomes -1 and 1: the momentum stays 1 * 2 = -1
// + 3 * 1.
TEST(PhysicLaws, ACollisionKeepsTheMomentum)
{
    Laboratory lab;
    // Both fall alike from 9 high, so they meet level after 0.15 s, and in half a second they drop
    // only 1.2 and touch no ground.
    lab.Add("SPHERE", { -0.5f, 9, 3 }).Define("MASSEVOLUMIQUE 1000");
    lab.Add("SPHERE", { 0, 9, 3 }).Define("MASSEVOLUMIQUE 3000");
    lab.Begin();
    lab.GetBody(0).Settings.Material.Absorption = 0;
    lab.Motion(0).Velocity.x                    = 2;
    lab.Player->Wait(0.5f);

    EXPECT_NEAR(lab.Motion(0).Velocity.x, -1, 0.03f);
    EXPECT_NEAR(lab.Motion(1).Velocity.x, 1, 0.03f);
}

// Between two passes through the lowest point lies half a period, pi * sqrt(1 / 9.81), about 1 s.
// Timing starts at the first pass, so the release doesn't count.
TEST(PhysicLaws, APendulumSwingsInItsPeriod)
{
    constexpr float length = 1, angle = 0.3f;
    constexpr Vec3f hook{ 0, 3, 3 };

    Laboratory lab;
    lab.Add("SPHERE", hook + Vec3f{ std::sin(angle), -std::cos(angle), 0 } * length);
    lab.Begin();
    // Without a second body the link ties the sphere to a fixed point in the world.
    lab.GetBody(0).AddLink(nullptr, hook);
    lab.Player->Until("see it pass", [&] { return lab.Motion().Position.x < 0; });
    const float start = lab.Player->GetTime();
    lab.Player->Until("see it come back", [&] { return lab.Motion().Position.x > 0; });

    EXPECT_NEAR(lab.Player->GetTime() - start, K_Pi * std::sqrt(length / G), 0.04f);
    EXPECT_NEAR(Vec3f::Distance(lab.Motion().Position, hook), length, 0.02f);
}

TEST(PhysicLaws, APileComesToRestAndGainsNoEnergy)
{
    Laboratory lab;
    // Four blocks form a pit, 1 by 1 inside and 2 high, which keeps the pile together.
    for (const float side : { -0.6f, 0.5f }) {
        PutBlock(lab, { side, 0, 2.4f }, { side + 0.1f, 2, 3.6f });
        PutBlock(lab, { -0.6f, 0, 3 + side }, { 0.6f, 2, 3.1f + side });
    }
    for (int i = 0; i < 10; ++i) {
        const auto level = static_cast<float>(i);
        lab.Add(i % 3 == 2 ? "SPHERE" : "SLAB", { 0.1f * std::sin(3 * level), 0.3f + 0.3f * level, 3 },
                Quat::SetAxisAngle(level, K_UpAxis));
    }
    lab.Begin();
    // Besides measuring, this gives each body its usual drag back, which Begin had taken away. The
    // energy of spin is left out.
    const auto getEnergy = [&] {
        float energy = 0;
        for (int i = 0; i < lab.Count; ++i) {
            lab.GetBody(i).Settings.DragScale = BodySettings().DragScale;  // or a sphere rolls for ever
            energy += lab.GetBody(i).GetMass() * (G * lab.Motion(i).Position.y + lab.Motion(i).Velocity.GetNorm2() / 2);
        }
        return energy;
    };
    const auto rests = [&] {
        return std::ranges::all_of(std::views::iota(0, lab.Count), [&](int i) { return lab.GetBody(i).IsResting(); });
    };

    lab.Player->RunFrame();  // they get their masses
    const float atFirst = getEnergy();
    float       least   = atFirst;
    // After each frame the energy may lie at most 2 % of the first value above the lowest yet
    // seen. Comparing with the lowest also catches a pile that loses energy and later gains some.
    lab.Player->Until("see it rest", rests, 60, [&] {
        least = std::min(least, getEnergy());
        ASSERT_LT(getEnergy(), least + 0.02f * atFirst);
    });
    for (int i = 0; i < lab.Count; ++i) {
        EXPECT_GT(lab.Motion(i).Position.y, Half.y - 0.02f);
        EXPECT_LT(std::abs(lab.Motion(i).Position.x), 0.5f);
    }
}

// Left of x = 0 stands a solid block, 0.2 thick, and right of it a sheet without thickness. At
// speed 12 a body covers 0.2 in 1/60 s, as much as the block is thick.
TEST(PhysicLaws, NothingPassesAWall)
{
    constexpr float wall = 4, speeds[] = { 2, 6, 12 };

    Laboratory lab;
    PutBlock(lab, { -8, 0, wall }, { 0, 3, wall + 0.2f });
    PutBodyFloor(lab, 4, 2, [](float u, float v) { return Vec3f{ 8 * u, 3 * v, wall }; });
    // Six bodies face each kind of wall. Shapes alternate and the speed changes with each pair, so
    // both walls meet both shapes at all three speeds.
    for (int i = 0; i < 12; ++i)
        lab.Add(i % 2 == 0 ? "SPHERE" : "SLAB", { static_cast<float>(i) - 5.5f, 1.5f, wall - 0.77f });
    lab.Begin();
    for (int i = 0; i < lab.Count; ++i)
        lab.Motion(i).Velocity.z = speeds[i / 2 % 3];
    lab.Player->Wait(2);

    for (int i = 0; i < lab.Count; ++i)
        EXPECT_LT(lab.Motion(i).Position.z, wall) << i;
}

}  // namespace
