/*
 * Plays small courses with liquid jets and measures what the jets do. A test builds its Course
 * first, hands it to a Pilot that plays it, and lets time pass before it checks. PutJet passes a
 * jet's settings as defines, and GetHeads reads the resulting particles back through the liquid
 * manager. The lever test looks at the effect on a mud heap instead.
 */
#include "Objects/LiquidFlow_G.h"

#include "Flow/ScriptManager_G.h"
#include "Pieces/Spouts.h"
#include "Scene/ObjectDatas_K.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

namespace {

std::vector<Vec3f> GetHeads(const Pilot& pilot, const std::string& site)
{
    std::vector<Vec3f> heads;
    // The jet is looked up by the LIQUID_FLOW mark, which PutJet makes a son of the site, and not
    // by the site itself. The result is used unchecked, so the site must have a jet.
    for (const LiquidParticle& particle : ScriptMgr().Liquids->FindJet(pilot.Find(site)->FirstSon)->GetParticles()) {
        if (particle.IsAlive)
            heads.push_back(particle.Drops[0].Position);
    }
    return heads;
}

void PutJet(Course& course, const std::string& site, const std::string& defines)
{
    course.Mark(site, { 1, 1, 0 }).Mark("LIQUID_FLOW", {}).Define(defines);
}

}  // namespace

TEST(Jets, ALeverTurnsTheSpoutOntoTheMudWhichFadesAndGoes)
{
    Course course;
    PutLawn(course);
    const Spot spout = PutSpout(course, { 0.6f, 0, 1.3f }, 0.5f, 0.9f, K_Pi);
    PutMudHeap(course, { -0.2f, 0, 1.3f });
    PutSpoutLever(course, { 0, 0, 0.5f }, spout, -K_Pi / 2);
    Pilot pilot(course);
    WaitForPlay(pilot);
    // Reads through the node, so it must not be called once the heap is gone. The last wait asks
    // IsThere instead.
    const auto alpha = [&] { return pilot.Find("MUD_HEAP")->ObjectDatas->Color.w; };

    pilot.Wait(2);
    pilot.TakePicture("spout");
    EXPECT_EQ(alpha(), 1);

    pilot.RunThrough({ 0.3f, 0, 0.5f });
    pilot.WalkTo({ 0, 0, 1 });
    pilot.Wait(2);
    EXPECT_EQ(alpha(), 1) << "he has only run past the lever";

    pilot.WalkTo({ 0, 0, 0.88f }, 0.03f);
    pilot.Press(Key::Context);
    pilot.Until(
        "see the mud fade", [&] { return alpha() < 0.6f; }, 4);
    pilot.TakePicture("spout_washes");
    EXPECT_TRUE(IsThere(pilot, "MUD_HEAP"));
    pilot.Until(
        "see it go", [&] { return !IsThere(pilot, "MUD_HEAP"); }, 1.6f);
}

TEST(Jets, FlyInAParabolaAndEndOnTheGroundUnlessTheyPassThroughIt)
{
    const std::string plain =
        "NBPARTICULES 120;LIFETIME 2;SPEED 2;GRAVITY 2;FROTTEMENT 0;RANDOMSPEED 0;RAYONDISPERSION 0;ANGLEDISPERSION 0";
    Course course;
    PutLawn(course);
    PutJet(course, "STOPPED", plain);
    PutJet(course, "PASSING", plain + ";COLLIDABLE 0");
    Pilot pilot(course);
    ScriptMgr().Liquids->OnNodesAdded(*pilot.Find("STOPPED"));  // known already: nothing is doubled

    pilot.Wait(2.5f);

    EXPECT_EQ(GetHeads(pilot, "PASSING").size(), 120u);
    // With speed 2 and gravity 2, z = 2t and y = 1 - t * t, which gives 1 - z * z / 4. At z = 2 a
    // drop is back at height 0.
    for (const Vec3f& head : GetHeads(pilot, "PASSING"))
        EXPECT_NEAR(head.y, 1 - head.z * head.z / 4, 0.04f);
    // Falling from height 1 takes 1 s, half the lifetime, which accounts for about 60 of the 120.
    EXPECT_NEAR(static_cast<float>(GetHeads(pilot, "STOPPED").size()), 71, 3);  // a second's fall, and the wait for the first follower
    for (const Vec3f& head : GetHeads(pilot, "STOPPED"))
        EXPECT_GE(head.y, 0);

    ScriptMgr().Liquids->OnNodesRemoved(*pilot.Find("STOPPED"));
    EXPECT_FALSE(ScriptMgr().Liquids->FindJet(pilot.Find("STOPPED")->FirstSon));
}

TEST(Jets, SurviveWildDefines)
{
    const std::string dry[] = { "", "NBPARTICULES -5;NBFXCOLLIDE -1", "NBPARTICULES 10;LIFETIME 0", "NBPARTICULES 10;LIFETIME -1",
                                "NBPARTICULES 10;SPEED 1e38;RANDOMSPEED 1e38" };
    Course            course;
    PutLawn(course);
    for (const std::string& defines : dry)
        PutJet(course, "DRY " + defines, defines);
    // Two billion particles that live 1e-30 s each must neither stall the course nor leave the jet
    // without live heads.
    PutJet(course, "FLOOD", "NBPARTICULES 2000000000;NBFXCOLLIDE 2000000000;LIFETIME 1e-30;COLLIDABLE 0;TEXTURE NONE");
    Pilot pilot(course);

    pilot.Wait(0.2f);

    for (const std::string& defines : dry)
        EXPECT_THAT(GetHeads(pilot, "DRY " + defines), IsEmpty()) << defines;
    EXPECT_FALSE(GetHeads(pilot, "FLOOD").empty());
}
