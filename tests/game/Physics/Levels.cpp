// Rigid bodies pass through the triangles of a mesh: do our levels give them something else wherever there is a wall?

#include "Collision/ContactList_K.h"
#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Levels/Barn/BarnPlan.h"
#include "Levels/Yard/YardPlan.h"
#include "Physics/PhysicWorld_G.h"
#include "Scene/World_K.h"
#include "game/Pilot/Bodies.h"
#include "game/Pilot/Missions.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

namespace {

/// Throws one body about in a level, with nothing but the physics running.
class Range : public Pilot {
public:
    // Once the level has given control, the pilot runs no more frames in these tests: Watch steps
    // the physics itself.
    explicit Range(const std::string& level) : Pilot({ .Play = "PlayLevel " + level + " P_PAKO", .AwaitsHero = false })
    {
        WaitForControl(*this, 60);
    }

    /// Somewhere on the ground between two corners, in the open.
    Vec3f DrawPlace(const Vec2f& min, const Vec2f& max)
    {
        constexpr float high = 0.9f, highestGround = 0.15f, lift = 0.15f;

        // Tries until a place fits, without limit, so the corners must enclose some open ground.
        for (;;) {
            // Braces evaluate their contents from left to right, so x is drawn before z and the
            // seeded sequence gives the same places.
            const Vec3f    above{ Draw(min.x, max.x), high, Draw(min.y, max.y) };
            CollisionHit_K ground;
            ContactList_K  around;
            // Ground higher than 0.15 is the top of some object, not a floor to start from.
            if (!Meets(above, above - K_UpAxis * (2 * high), ground) || ground.Point.y > highestGround)
                continue;
            const Vec3f place = ground.Point.ToVec3() + K_UpAxis * lift;
            // The sphere tested has a radius of 0.135 while its centre is 0.15 up, so level ground
            // below doesn't count as an obstacle.
            if (!GetWorld().QuerySphere(SphereAt(place, 0.9f * lift), around, Scenery, {}) && !IsEnclosed(place))
                return place;
        }
    }

    // The speed is that along the ground, in a random direction; the upward part comes on top.
    // DrawVelocity(5, 5) can thus reach about 7.1 in all.
    Vec3f DrawVelocity(float speed, float mostUpwards)
    {
        const Vec2f way = K_SinCos(Draw(0, 2 * K_Pi));
        return { way.x * speed, Draw(0, mostUpwards), way.y * speed };
    }

    /// Fails when it sinks into the ground, or its centre crosses a wall.
    void Watch(PhysicObj_G& body, float seconds)
    {
        constexpr float lowestGround = -0.6f;

        // Follows the centre step by step: the segment from the last place to the new one must
        // cross no wall. Checking only the end would miss a body that went through and came back.
        // A failed ASSERT leaves just this method, so the caller goes on with its next throw.
        for (float time = 0; time < seconds && !body.IsDisabled(); time += GetStep()) {
            const Vec3f from = body.Motion.Position;
            GetPhysicWorld()->Update(GetStep());
            const Vec3f    to = body.Motion.Position;
            CollisionHit_K hit;
            // The update may have disabled the body, and then its place says nothing about a
            // crossing.
            const bool     crosses = !body.IsDisabled() && Meets(from, to, hit) && IsWall(hit.Point.ToVec3(), hit.Normal.ToVec3());
            ASSERT_FALSE(crosses || to.y < lowestGround) << "it went through at " << to.x << " " << to.y << " " << to.z;
        }
    }

private:
    static constexpr CollisionMask Scenery{ SurfaceFlag::Solid, HitKind::Patch | HitKind::MeshShapes };

    World_K& GetWorld() const { return *GetHero().GetNode()->GetWorld(); }
    float    Draw(float least, float most) { return std::uniform_real_distribution(least, most)(Dice); }

    bool Meets(const Vec3f& from, const Vec3f& to, CollisionHit_K& hit) const
    {
        // A body that lies still gives a segment of no length, for which no ray is cast.
        Segment way;
        way.Set(from, to);
        return way.Length > 0 && GetWorld().QueryRay(way, hit, Scenery, {});
    }

    /// Steep, wider than a post and higher than a stone.
    bool IsWall(const Vec3f& point, const Vec3f& normal) const
    {
        constexpr float steep = 0.5f, widestPost = 0.16f, highestStone = 0.12f, flatWithin = 0.02f;

        // Looks for the same surface a step further on either side, with a ray from 0.02 before it
        // to 0.02 behind. One side is enough, since the hit may be near the edge of a real wall.
        const auto goesOn = [&](const Vec3f& way) {
            CollisionHit_K hit;
            return Meets(point + way + normal * flatWithin, point + way - normal * flatWithin, hit)
                || Meets(point - way + normal * flatWithin, point - way - normal * flatWithin, hit);
        };
        // A surface is steep when it leans less than 30 degrees from upright. A post 0.16 wide or
        // less fails the sideways probe, whichever point was hit, and a stone up to 0.12 high
        // fails the one up and down.
        return std::abs(normal.y) < steep && goesOn(K_UpAxis.Cross(normal) * widestPost) && goesOn(K_UpAxis * highestStone);
    }

    /// In something so high that the search for the ground began inside it.
    bool IsEnclosed(const Vec3f& place) const
    {
        // DrawPlace casts its ray from 0.9, which may be inside a tall object whose top it then
        // never meets. This ray starts 2.3 above the place and finds such a top.
        CollisionHit_K hit;
        return Meets(place + K_UpAxis * 2.3f, place, hit) && hit.Point.y > 1.3f;
    }

    // A fixed seed, so each run draws the same throws and a failure can be repeated.
    std::mt19937 Dice{ 1 };
};

// Besides what Watch checks in each step, the ball must end inside the yard, in case it left
// through a gap or over the top.
TEST(BodiesInLevels, TheFootballStaysInTheYard)
{
    Range        yard("YARD");
    PhysicObj_G& ball = GetBody(yard, "IT_FOOTBALL");

    for (int kick = 0; kick < 300; ++kick) {
        ball.PlaceBody(yard.DrawPlace({ -HalfYard + 0.2f, -HalfYard + 0.2f }, { HalfYard - 0.2f, HalfYard - 0.2f }));
        ball.Settings.DragScale = 0;  // or it would hardly reach anything
        ball.Motion.Velocity    = yard.DrawVelocity(3, 2);
        yard.Watch(ball, 1);
        const Vec3f end = ball.Motion.Position;
        EXPECT_LT(std::max(std::abs(end.x), std::abs(end.z)), HalfYard + 0.1f) << end.x << " " << end.z;
    }
}

// Clods are thrown one after another from fresh missiles, while the one barrel is placed anew each
// time.
TEST(BodiesInLevels, TheBarnStopsClodsAndBarrels)
{
    constexpr float beforeWalls = ViewsRoom + 0.1f;
    constexpr Vec2f low{ beforeWalls, beforeWalls }, high{ barn::Length - beforeWalls, barn::Width - beforeWalls };

    Range        barn("MB");
    PhysicObj_G& barrel = GetBody(barn, "IT_BARREL");

    for (int i = 0; i < 300; ++i) {
        ThrownMove_G& clod  = TakeMissile();
        const Vec3f   place = barn.DrawPlace(low, high);
        clod.Launch(place, barn.DrawVelocity(5, 5), {});
        barn.Watch(clod, 2);
        // Within 2 s a clod must have struck something and been disabled by it; one that is still
        // going has met nothing.
        EXPECT_TRUE(clod.IsDisabled());
    }
    for (int i = 0; i < 100; ++i) {
        barrel.PlaceBody(barn.DrawPlace(low, high));
        // Reset before each throw, since the same barrel has lain or rolled about in the throw
        // before.
        barrel.StillTime       = 0;
        barrel.Motion.Velocity = barn.DrawVelocity(6, 4);
        barn.Watch(barrel, 0.7f);
    }
}

}  // namespace
