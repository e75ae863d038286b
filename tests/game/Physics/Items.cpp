// Things with bodies, in a level with the hero.

#include "Craft/Spray.h"
#include "Flow/ScriptManager_G.h"
#include "Physics/PhysicWorld_G.h"
#include "Pieces/Bodies.h"
#include "Pieces/Hazards.h"
#include "Pieces/Pickups.h"
#include "Pieces/Waypoints.h"
#include "Scene/Geometry/LodData_K.h"
#include "Vocabulary/Sounds.h"
#include "Volumes/CheckpointVolAgent_G.h"
#include "game/Pilot/Bodies.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

namespace {

// Pushes bodies away from a place. The power can be left out where a test just needs a strong
// push.
void Blast(const Vec3f& place, float power = 500)
{
    GetPhysicWorld()->AddForceSource(nullptr, place, {}, power, 0.1f, 1, ForceFlag::Blast);
}

// Takes a missile from the game's own supply, so the course has to offer a clod first. The same
// object may come back from a later call, once its flight has ended.
ThrownMove_G& ThrowClod(const Vec3f& from, const Vec3f& velocity)
{
    ThrownMove_G& clod = TakeMissile();
    clod.Throw(from, velocity, { 5, 0, 0 });
    return clod;
}

TEST(DynamicItems, TheFootballIsDribbledAndComesBackOutOfAPit)
{
    constexpr Vec3f checkpoint{ 0, 0, 1.5f };

    Course course;
    PutBlock(course, { -2, -1, -2 }, { 2, 0, 2.5f }, "GRASS");
    PutPit(course, { 0, -1, 4.5f }, { 4, 0.5f, 4 });
    PutCheckpoint(course, checkpoint);
    PutFootball(course, { 0, 0, 0.6f });
    Pilot pilot(course);
    WaitForPlay(pilot);
    pilot.TakePicture("football");

    const auto ball = [&] { return pilot.Locate("IT_FOOTBALL"); };
    // He dribbles towards the edge at z 2.5, but from z 2.4 on the steering is 0, so the ball
    // rolls on into the pit and he stays above. A ball below y -0.1 has fallen.
    pilot.Until(
        "dribble", [&] { return ball().y < -0.1f; }, 20, [&] { pilot.SteerTo("IT_FOOTBALL", pilot.GetPosition().z < 2.4f ? 0.8f : 0); });
    pilot.Steer({});
    pilot.Until("see it come back", [&] { return ball().y > -0.1f; });
    pilot.Wait(1);
    // It returns to the checkpoint at z 1.5, which he passed on his way, and not to z 0.6 where it
    // was first put. The height above 0.04 shows that it lies on the grass and not in it.
    EXPECT_LT(Vec3f::Distance(ball(), CheckpointVolAgent_G::GetCheckpoint(0).GetNode()->GetWorldPosition()), 0.2f);
    EXPECT_GT(ball().y, 0.04f);
    EXPECT_THAT(pilot.GetErrors(), IsEmpty());
}

TEST(DynamicItems, ACaskWaitsOnItsRampForTheTripwire)
{
    Course course;
    PutLawn(course);
    PutRamp(course, { 1, 0, 2 }, { 1, 0.5f, 4 }, 1);
    // The cask is made within the call, so that the tripwire gets it as the thing to set off.
    PutTripwire(course, { 0, 0, 1 }, { 1, 0.5f, 0.2f }, { PutCask(course, { 1, 0.38f, 3.5f }) });
    Pilot pilot(course);
    pilot.Wait(2);
    // The slope alone must not start it: after 2 it is still where it was put.
    EXPECT_NEAR(pilot.Locate("IT_CASK").z, 3.5f, 0.01f);

    pilot.WalkTo("TRIPWIRE");
    const auto isHeard   = [&](Sound::Id sound) { return pilot.Find("IT_CASK")->AgentHdl->IsSoundPlaying(sound); };
    bool       hasRolled = false, hasHit = false;
    // Runs while the pilot waits. A sound may begin and end between two checks of the test, so
    // what was heard once is kept with |=.
    const auto listen = [&] {
        hasRolled |= isHeard(Sound::Rolling);
        hasHit |= isHeard(Sound::BodyImpact);
    };
    pilot.Until(
        "see it roll", [&] { return pilot.Locate("IT_CASK").z < 2; }, 10, listen);
    pilot.TakePicture("cask");
    pilot.Until(
        "see it rest", [&] { return GetBody(pilot, "IT_CASK").IsResting(); }, 60, listen);
    EXPECT_TRUE(hasRolled && hasHit);
    // The rolling sound has to end with the rolling, now that the body rests.
    EXPECT_FALSE(isHeard(Sound::Rolling));
    EXPECT_NEAR(pilot.Locate("IT_CASK").y, 0.09f, 0.01f);
}

TEST(DynamicItems, HeStandsOnABarrel)
{
    Course course;
    PutLawn(course);
    PutBarrel(course, { 0, 0, 0.45f });
    Pilot pilot(course);

    // The target is the top of the barrel, 0.2 above the lawn. Waiting 2 shows that he doesn't
    // sink in or slide off.
    pilot.JumpTo({ 0, 0.2f, 0.45f });
    pilot.Wait(2);
    pilot.TakePicture("barrel");
    EXPECT_NEAR(pilot.GetPosition().y, 0.2f, 0.02f);
    EXPECT_EQ(pilot.GetState(), State::Wait);
}

TEST(DynamicItems, ABurstingVatSetsOffAKegThatThrowsABarrel)
{
    Course course;
    PutLawn(course);
    PutBurstingVat(course, { 0, 0, 2 });
    PutPowderKeg(course, { 0.4f, 0, 2 });
    PutBarrel(course, { 0.9f, 0, 2.3f });
    Pilot pilot(course);

    // He only comes near the vat. The vat then has to reach the keg 0.4 beside it, and the keg the
    // barrel, which is further off.
    pilot.WalkTo({ 0, 0, 1.5f });
    pilot.TakePicture("keg");
    pilot.Until("see the keg go off", [&] { return !IsThere(pilot, "IT_KEG"); });
    // The keg isn't there any more for the player, but its agent can still be asked and knows that
    // it has expired.
    EXPECT_TRUE(GetAgent<IT_DYNBASE_G>(pilot, "IT_KEG").IsExpired());
    pilot.Wait(0.2f);
    pilot.TakePicture("blast");
    pilot.Wait(2);
    // The barrel is put at y 0 and its position reads 0.1 higher, hence the 0.1 here. The same
    // point serves below to show that a reset brings it back.
    EXPECT_GT(Vec3f::Distance(pilot.Locate("IT_BARREL"), { 0.9f, 0.1f, 2.3f }), 0.3f);

    pilot.Command("ResetGame 1");
    pilot.Wait(1);
    EXPECT_TRUE(IsThere(pilot, "IT_KEG"));
    EXPECT_LT(Vec3f::Distance(pilot.Locate("IT_BARREL"), { 0.9f, 0.1f, 2.3f }), 0.01f);
}

TEST(DynamicItems, AReplacementFadesInAndGoesWithAReset)
{
    Course course;
    PutLawn(course);
    PutPowderKeg(course, { 5, 0, 0 });
    course.AddProp("WRECK", Shape().Use("STONE").Box({}, { 0.1f, 0.1f, 0.1f }));
    course.Offer("WRECK");
    PutBarrel(course, { 0, 0, 2 }).Define("MINPOWER 80;REPLACE WRECK;HIDESONS").Mark("BUNG", { 0, 0.1f, 0 });
    Pilot pilot(course, { .Lines = "CloneClass WRECK Agent_K" });

    // The first blast is meant to push the barrel without breaking it, the second one, 0.1 below
    // it, to break it. The place is looked up again because the barrel has moved in between.
    Blast({ 0, 0, 1.8f });
    pilot.Wait(3);
    EXPECT_FALSE(GetBody(pilot, "IT_BARREL").HasExpired());
    Blast(pilot.Locate("IT_BARREL") - K_UpAxis * 0.1f);
    pilot.Wait(1);
    ASSERT_TRUE(GetBody(pilot, "IT_BARREL").HasExpired());
    // The barrel isn't removed but made fully transparent, so its position can still be compared
    // with that of the wreck. The bung that was marked on it goes too.
    EXPECT_EQ(pilot.Find("IT_BARREL")->ObjectDatas->Color.w, 0);
    EXPECT_LT(Vec3f::Distance(pilot.Locate("WRECK"), pilot.Locate("IT_BARREL")), 0.001f);
    EXPECT_FALSE(IsThere(pilot, "BUNG"));

    // A reset undoes each part of it: the barrel is opaque again, the bung is back and the wreck
    // is gone.
    pilot.Command("ResetGame 1");
    pilot.Wait(0.5f);
    EXPECT_EQ(pilot.Find("IT_BARREL")->ObjectDatas->Color.w, 1);
    EXPECT_TRUE(IsThere(pilot, "BUNG"));
    EXPECT_FALSE(IsThere(pilot, "WRECK"));
}

TEST(DynamicItems, AClodEndsAtTheHeroACrateOrAWallAndIsUsedAgain)
{
    Course course;
    PutLawn(course);
    OfferClod(course);
    PutCrate(course, { 2, 0, 2 });
    PutBlock(course, { -3, 0, 2 }, { -1, 1, 2.05f });
    Pilot pilot(course);
    WaitForPlay(pilot);
    // Lets one frame pass and checks that the clod is in flight, so that its end can't be mistaken
    // for a throw that never began. It returns the address, by which the next throw can be
    // compared.
    const auto watch = [&](ThrownMove_G& clod) {
        pilot.RunFrame();
        EXPECT_FALSE(clod.IsDisabled());
        pilot.Until(
            "see it end", [&] { return clod.IsDisabled(); }, 1);
        return &clod;
    };

    // The wall begins at z 2 and the clod flies at 10 along z, so it has to end near z 2.
    const ThrownMove_G* const first = watch(ThrowClod({ -2, 0.5f, 0 }, { 0, 1, 10 }));
    EXPECT_NEAR(first->Motion.Position.z, 2, 0.15f);
    // The same address as before means that the first clod was taken again instead of a new one.
    // It also breaks the crate, and he hasn't been hurt by either throw.
    EXPECT_EQ(watch(ThrowClod({ 2, 0.15f, 1 }, { 0, 1, 4 })), first);
    EXPECT_FALSE(IsThere(pilot, "IT_CRATE"));
    EXPECT_EQ(pilot.GetLifeLost(), 0);

    // Now it flies back from z 1 towards him, which costs him one life.
    watch(ThrowClod({ 0, 0.25f, 1 }, { 0, 1, -4 }));
    pilot.WaitFor(State::Impact, 0.1f);
    pilot.WaitFor(State::Wait);
    EXPECT_EQ(pilot.GetLifeLost(), 1);
}

TEST(DynamicItems, AFastStoneDrawsATrailUntilItIsTold)
{
    const std::string trails[] = { "FX_LANCPIERRE_N01", "FX_LANCPIERRE_N02" };
    Course            course;
    PutLawn(course);
    OfferClod(course);
    for (const std::string& trail : trails)
        OfferEffect(course, trail, { Spray().Steady(course) });
    Pilot pilot(course);
    // The missile belongs to a stone, whose effects are called directly here, without a flight.
    // The cast to a reference throws if the owner is of another type.
    auto& stone = dynamic_cast<IT_Stone_G&>(*TakeMissile().GetOwner());

    const auto expectTrails = [&](bool drawn) {
        for (const std::string& trail : trails)
            EXPECT_EQ(IsEffectOn(stone.GetNode().Get(), trail), drawn) << trail;
    };
    // A speed of 30 has to show both trails, and they stay until they are stopped.
    stone.UpdateFlightEffects(30);
    expectTrails(true);
    stone.StopFlightEffects();
    expectTrails(false);
}

TEST(DynamicItems, WhatIsThrownAtARunningHeroMovesAlongWithHim)
{
    Course course;
    PutLawn(course);
    OfferClod(course);
    Pilot pilot(course);
    WaitForPlay(pilot);

    pilot.Steer(K_SideAxis);
    pilot.Wait(1);
    // Thrown straight back along z at 4 from 1 away, it needs about 0.25, and he has run on to the
    // side by then. It can hit him only if it shares his movement.
    ThrowClod(pilot.GetPosition() + Vec3f{ 0, 0.25f, 1 }, { 0, 1, -4 });
    pilot.Until(
        "be hit", [&] { return pilot.GetLifeLost() == 1; }, 1);
}

TEST(DynamicItems, PausedDynamicsMoveNothing)
{
    Course course;
    PutLawn(course);
    PutBarrel(course, { 0, 0, 2 });
    Pilot pilot(course);
    // The command switches back and forth, so the same words later let the bodies move again. The
    // blast comes during the pause: the barrel stays at z 2 until then and is pushed past 2.1
    // afterwards.
    pilot.Command("PauseTheDynamics");
    Blast({ 0, 0, 1.8f });
    pilot.Wait(1);
    EXPECT_NEAR(pilot.Locate("IT_BARREL").z, 2, 0.001f);

    pilot.Command("PauseTheDynamics");
    pilot.Wait(1);
    EXPECT_GT(pilot.Locate("IT_BARREL").z, 2.1f);
}

TEST(DynamicItems, BadShapesAndDefinesLeaveNumbers)
{
    // Values that are zero, negative, huge, missing or unknown. Each is combined with each shape
    // below, which makes 32 things.
    const std::string defines[] = {
        "MASSEVOLUMIQUE 0",    "MASSEVOLUMIQUE -5;WHAT 3",        "MASSEVOLUMIQUE 1e30;SPEEDFACTOR",     "DELAY -9;DAMAGE -4",
        "DELAY 0;DAMAGE 3e38", "REPLACE NOTHING;EXPLOFX NOTHING", "REPLACE;EXPLOFX;MINPOWER;EXPLOTOUCH", "HRDEPTH;HIMMOBILE;MINPOWER -1e30",
    };
    // No body at all, a sphere without size, a box without height, and a sphere that is 1 away
    // from its object.
    const Traits shapes[] = { {},
                              { .Spheres = { { "DURL", {} } } },
                              { .Boxes = { { { {}, { 0.2f, 0, 0.2f } } } } },
                              { .Spheres = { { "DURL", { 1, 0, 0, 0.05f } } } } };

    Course course;
    PutLawn(course);
    PutDeepWater(course, { -1, 0.1f, 2 }, { 1, 0.6f, 4 });
    ::Setup                  setup;
    std::vector<std::string> names;
    for (const Traits& shape : shapes) {
        const std::string object = course.MakeName("ODD");
        course.AddProp(object, Shape().Use("STONE").Box({}, { 0.1f, 0.1f, 0.1f }), shape);
        setup.Lines += "CloneClass " + object + " IT_DYNOBJ_G\n";
        for (const std::string& text : defines)
            course.Put(object, { 0, 0.5f, 3 }).Named(names.emplace_back(course.MakeName("THING"))).Define(text);
    }
    Pilot pilot(course, setup);
    // The first three names are the first shape with the first three defines: a density of 0
    // becomes 500, -5 becomes 10 and 1e30 becomes 4000. A new define at the front would shift
    // these.
    EXPECT_EQ(GetBody(pilot, names[0]).Settings.Density, 500);
    EXPECT_EQ(GetBody(pilot, names[1]).Settings.Density, 10);
    EXPECT_EQ(GetBody(pilot, names[2]).Settings.Density, 4000);

    GetPhysicWorld()->AddForceSource(nullptr, { 0, 0.5f, 3 }, {}, -1e30f, 1, 0, ForceFlag::Magnet);
    Blast({ 0, 0.5f, 3 });
    pilot.Wait(3);
    // A position that isn't a number fails this too, because a comparison with it is false.
    for (const std::string& name : names)
        EXPECT_LT(pilot.Locate(name).GetNorm(), 500) << name;
}

/// A skeleton with so many bones, each one a unit above the last.
class Bones : public ObjectDatas_K {
public:
    // Bones from Count on give null, which stands for a skeleton without them. Count mustn't
    // exceed 3, the size of the array.
    const Mat4x4* GetBoneMatrix(int bone) const override { return bone < Count ? &Matrices[static_cast<size_t>(bone)] : nullptr; }

    int                   Count = 0;
    std::array<Mat4x4, 3> Matrices;
};

TEST(DynamicItems, AreGrippedAtTheirBones)
{
    Course course;
    PutLawn(course);
    PutBarrel(course, { 2, 0, 0 });
    Pilot pilot(course);
    gData.ClassMgr->RegisterClass<Bones>("Bones", "ObjectData_K");
    const HandleTo<Bones> bones = gData.ClassMgr->New<Bones>("Bones");
    for (size_t i = 0; i < 3; ++i)
        bones->Matrices[i].SetTranslation({ 0, static_cast<float>(i), 0 });
    Node_K& node = *pilot.Find("IT_BARREL");
    auto&   data = dynamic_cast<LodData_K&>(*node.ObjectDatas);
    // The barrel's own data are replaced by the bones, so that its grips are worked out from them
    // alone.
    data.SubDatas.Clear();
    data.SubDatas.Add(LinkTo<ObjectDatas_K>(bones.Get()));

    const auto& barrel = GetAgent<IT_DYNBASE_G>(pilot, "IT_BARREL");
    const auto  at     = [&](const Vec3f& point) { return node.GetWorldMatrix().TransformPoint(point); };
    // Equal means both without a value, or both with one at the same point.
    const auto  is     = [](std::optional<Vec3f> grip, std::optional<Vec3f> point) {
        return grip.has_value() == point.has_value() && (!grip || grip->IsEqual(*point));
    };
    // What is expected for each count: no bone gives no grip, one bone gives a point 1 ahead of
    // it, from two on the second bone is the grip, and the third bone adds the second grip. All
    // are turned into world positions first.
    const std::optional<Vec3f> none, ahead = at({ 0, 0, 1 }), second = at({ 0, 1, 0 }), third = at({ 0, 2, 0 });
    for (const auto& [count, first, other] :
         { std::tuple{ 0, none, none }, { 1, ahead, none }, { 2, second, none }, { 3, second, third } }) {
        bones->Count = count;
        node.Object->Flags.Set(ObjectFlag::Enabled);
        EXPECT_TRUE(is(barrel.GetGripPosition(), first) && is(barrel.GetSecondGripPosition(), other)) << count;
        // The same bones have to give no grip at all once the object isn't enabled, so the flag is
        // checked with each count.
        node.Object->Flags.Clear(ObjectFlag::Enabled);
        EXPECT_FALSE(barrel.GetGripPosition() || barrel.GetSecondGripPosition()) << "it isn't meant to be held";
    }
}

}  // namespace
