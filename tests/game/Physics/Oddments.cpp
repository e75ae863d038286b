// The bodies that no level of the sample has: debris, chains, wheels and fish.

#include "Craft/Spray.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Physics/IT_FISH_G.h"
#include "Scene/ObjectDatas_K.h"
#include "game/Pilot/Bodies.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

namespace {

constexpr float Radius = 0.05f;

/// A ball whose agent is of the class of that name, to be placed or taken from the pools.
void AddBall(Course& course, const std::string& name)
{
    // The visible ball and both of its collision spheres share one radius, so a ball at rest on
    // the lawn has its centre at 0.05.
    course.AddProp(name, Shape().Use("STONE").Ball({}, { Radius, Radius, Radius }),
                   { .Spheres = { { "DURL", { 0, 0, 0, Radius } }, { "COLLECT", { 0, 0, 0, Radius }, 0 } } });
    course.Offer(name);
}

// Takes the body from its pool, throws it and answers the agent that owns it, by which tests find
// its node.
Agent_K& Launch(const std::string& name, const Vec3f& from, const Vec3f& velocity)
{
    ThrownMove_G& body = TakeMissile(name);
    body.Launch(from, velocity, {});
    return *body.GetOwner();
}

// Launches one piece of each kind at once, then looks at each lifetime three times: 1.1 s before
// its end, half a second before it and just after.
TEST(Debris, FadesInItsLastSecondAndGoesBackToItsPool)
{
    const std::pair<std::string, float> lifetimes[] = {
        { "IT_DOUILLE_G", 1.5f }, { "IT_WALLDEB_G", 6 }, { "IT_BIGWALLDEB_G", 6 },  { "IT_Stone_G", 6 }, { "IT_AK47", 10 },
        { "IT_ROQUETER", 10 },    { "IT_CASQUE", 10 },   { "IT_CASQUE_CHIEF", 10 }, { "IT_TETE_G", 10 },
    };
    Course course;
    PutLawn(course, 1);
    for (const auto& [name, lifetime] : lifetimes)
        AddBall(course, name);
    Pilot pilot(course);

    std::vector<HandleTo<Agent_K>> pieces;
    for (float x = 3; const auto& [name, lifetime] : lifetimes)
        pieces.emplace_back(&Launch(name, { x++, 0, 0 }, {}));  // into the void
    const float start = pilot.GetTime();

    // Ascending order matters, as the clock only runs forward: the checks fall at 0.4, 1 and 1.55
    // s, then around 6 s and last around 10 s.
    for (const float lifetime : { 1.5f, 6.0f, 10.0f }) {
        const auto expectAt = [&](float time, float alpha) {
            // Waits for a moment counted from the launch, so the small overrun of one wait doesn't
            // add to the next.
            pilot.Wait(start + lifetime + time - pilot.GetTime());
            for (size_t i = 0; i < pieces.size(); ++i) {
                const auto& [name, own] = lifetimes[i];
                if (own != lifetime)
                    continue;
                const Node_K& node = *pieces[i]->GetNode().Get();
                EXPECT_EQ(node.Flags.Has(NodeFlag::OutOfWorld), time > 0) << name;
                EXPECT_NEAR(node.ObjectDatas->Color.w, alpha, 0.01f) << name;
                EXPECT_EQ(node.Flags.Has(NodeFlag::InQueries), name == "IT_TETE_G") << name;
                // Spawning takes a piece out of the pool, so it is asked only after the end, when
                // the pool must hand out the very same agent. Before that the first half of the
                // condition keeps SpawnItem from being called.
                EXPECT_TRUE(time < 0 || ScriptMgr().Items->SpawnItem(K_NameCrc(name)).Get() == pieces[i].Get()) << name;
            }
        };
        expectAt(-1.1f, 1);
        expectAt(-0.5f, 0.5f);
        expectAt(0.05f, 0);
    }
}

// Taken from the pool but never launched, the piece must still return after its 1.5 s; otherwise
// the next spawn would answer a different agent.
TEST(Debris, ThatIsNeverThrownGoesBackAllTheSame)
{
    Course course;
    PutLawn(course);
    AddBall(course, "IT_DOUILLE_G");
    Pilot pilot(course);

    const HandleTo<Agent_K> forgotten = ScriptMgr().Items->SpawnItem(K_NameCrc("IT_DOUILLE_G"));
    pilot.Wait(1.6f);

    EXPECT_EQ(ScriptMgr().Items->SpawnItem(K_NameCrc("IT_DOUILLE_G")), forgotten);
}

// Thrown at 3 per second, it would be 6 away after 2 s if nothing slowed it, and would have
// fallen. It must have moved between 0.1 and 1 instead.
TEST(Debris, ASmokeGrenadeHangsInTheAirAndSmokes)
{
    Course course;
    PutLawn(course);
    AddBall(course, "IT_FUMIGENE_G");
    OfferEffect(course, "FX_GRENAD01_FUMI02", { Spray{}.Burst(course) });
    Pilot pilot(course);

    Agent_K& grenade = Launch("IT_FUMIGENE_G", { 0, 2, 2 }, { 0, 0, 3 });
    pilot.Wait(2);

    EXPECT_THAT(Vec3f::Distance(grenade.GetNode()->GetWorldPosition(), { 0, 2, 2 }), testing::AllOf(testing::Gt(0.1f), testing::Lt(1.0f)));
    EXPECT_TRUE(IsEffectOn(grenade.GetNode().Get(), "FX_GRENAD01_FUMI02"));
}

// Five pieces are laid out level from the nail and left to swing down. Once the middle one is
// removed, the two above must stay and the two below must fall, still joined.
TEST(Chain, HangsTogetherUntilAPieceOfItGoes)
{
    constexpr int   pieces = 5;
    constexpr float apart  = 0.12f;
    constexpr Vec3f nail{ 0, 2, 2 };
    const auto      nameOf = [](int i) { return "PIECE" + std::to_string(i); };
    const auto      along  = [&](float count) { return nail + Vec3f{ apart * count, 0, 0 }; };

    Course course;
    PutLawn(course);
    AddBall(course, "IT_LinkObj");
    AddBall(course, "IT_LinkHamecon");
    for (int i = 0; i < pieces; ++i)
        course.Put(i + 1 < pieces ? "IT_LinkObj" : "IT_LinkHamecon", {}).Named(nameOf(i));
    Pilot pilot(course);
    for (int i = 0; i < pieces; ++i)
        GetBody(pilot, nameOf(i)).PlaceBody(along(static_cast<float>(i) + 0.5f));
    // A second loop, because a link joins two bodies that must both be in place. The centres lie
    // at half steps and the links at whole ones, so link 2 at 0.24 is midway between the pieces at
    // 0.18 and 0.30. The first is tied to the nail.
    for (int i = 0; i < pieces; ++i)
        GetBody(pilot, nameOf(i)).AddLink(i > 0 ? &GetBody(pilot, nameOf(i - 1)) : nullptr, along(static_cast<float>(i)));

    pilot.Wait(12);
    // Hanging straight, piece i is 0.12 * (i + 0.5) under the nail: the hook at 2 - 0.54 = 1.46.
    for (int i = 0; i < pieces; ++i)
        EXPECT_LT(Vec3f::Distance(pilot.Locate(nameOf(i)), nail - K_UpAxis * (apart * (static_cast<float>(i) + 0.5f))), 0.04f) << i;

    auto& middle = GetAgent<IT_DYNBASE_G>(pilot, nameOf(2));
    middle.GetGame()->RemoveAgent(&middle);
    // Run right after the removal, while the neighbours were still linked to the piece that went.
    pilot.Command("CheckHandles");
    pilot.Until(
        "see the hook come down", [&] { return pilot.Locate(nameOf(pieces - 1)).y < 1.2f * Radius; }, 15);
    EXPECT_NEAR(pilot.Locate(nameOf(1)).y, nail.y - 1.5f * apart, 0.04f);
    EXPECT_NEAR(Vec3f::Distance(pilot.Locate(nameOf(3)), pilot.Locate(nameOf(4))), apart, 0.02f);
}

/// Fits a part to a body, as its own class would.
struct Wheelwright : PhysicObj_G {
    // The pointer is formed through the derived class, which has access to Parts, but its type is
    // that of a member of PhysicObj_G. It therefore works on any body without a cast.
    static void Fit(PhysicObj_G& body, const PhysicPart& part) { (body.*&Wheelwright::Parts).Add(part); }
};

// A simple part bears like a ball whichever way it is turned, so the hub stays 0.2 up. One that
// isn't simple bears at its rim when upright, but turned by 90 degrees its axle points down and
// the hub sinks to its own radius of 0.05.
TEST(BodyParts, ARollingOneBearsAtItsRimAndGivesWayAlongItsAxle)
{
    constexpr float wheel = 0.2f;
    const struct {
        bool  IsSimple;
        float Tilt, Height;
    } cases[] = { { true, 0, wheel }, { true, K_Pi / 2, wheel }, { false, 0, wheel }, { false, K_Pi / 2, Radius } };

    Course course;
    PutLawn(course);
    AddBall(course, "IT_DYNOBJ_G");
    for (size_t i = 0; i < std::size(cases); ++i)
        course.Put("IT_DYNOBJ_G", {}).Named("HUB" + std::to_string(i));
    Pilot pilot(course);
    for (size_t i = 0; i < std::size(cases); ++i) {
        PhysicObj_G& hub = GetBody(pilot, "HUB" + std::to_string(i));
        hub.PlaceAtRotation({ static_cast<float>(i), 0.25f, 2 }, Quat::SetAxisAngle(cases[i].Tilt, K_ForwardAxis));
        hub.StillTime = 0;
        Wheelwright::Fit(hub, { .LocalSphere = { 0, 0, 0, wheel }, .IsEnabled = true, .IsSimple = cases[i].IsSimple });
    }

    pilot.Wait(1.5f);

    for (size_t i = 0; i < std::size(cases); ++i)
        EXPECT_NEAR(pilot.Locate("HUB" + std::to_string(i)).y, cases[i].Height, 0.015f) << i;
}

// The fish must neither fall nor drift. The volume lies half a metre further on, and its
// animation, which doesn't start by itself, shows whether the fish has been noticed.
TEST(Fish, StaysWhereItIsPutAndIsNoticedByVolumes)
{
    Course course;
    PutLawn(course);
    AddBall(course, "IT_FISH_G");
    course.Put("IT_FISH_G", { 0, 0.3f, 1 });
    const std::string bobs =
        course.Mark("FLOAT", {}).Animate({ .Position = { { 0, {} }, { 1, K_UpAxis } }, .AutoStart = false, .PlaysOnce = true });
    course.PutVolume({ .Boxes = { { {}, { 0.1f, 0.1f, 0.1f } } }, .Anims = { bobs } }, { 0, 0.3f, 1.5f });
    Pilot pilot(course);
    pilot.Wait(0.5f);
    ASSERT_EQ(IT_FISH_G::GetAll().GetCount(), 1);
    EXPECT_TRUE(pilot.Locate("IT_FISH_G").IsEqual({ 0, 0.3f, 1 }));
    // Still at 0 before the fish moves, or the rise checked at the end would prove nothing.
    EXPECT_EQ(pilot.Locate("FLOAT").y, 0);

    IT_FISH_G::GetAll()[0].GetMover()->SetPosition({ 0, 0.3f, 1.5f });
    pilot.Wait(0.5f);

    EXPECT_GT(pilot.Locate("FLOAT").y, 0.2f);
}

}  // namespace
