// Every class of things, bodies and volumes, on objects that lack what it needs, with one bad value behind all keys; and
// things that leave with their sub-level while they are in use.

#include "Flow/ScriptManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Physics/PhysicWorld_G.h"
#include "Pieces/Bodies.h"
#include "Pieces/Hazards.h"
#include "Pieces/Pickups.h"
#include "Pieces/Waypoints.h"
#include "Vocabulary/Messages.h"
#include "game/Pilot/SubLevels.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

#include <sstream>

namespace {

// Split at blanks by WordsOf. Adjacent literals are joined without anything between them, so each
// piece but the last must end in a blank, or two names would merge into one. The same holds for
// the keys below.
constexpr const char* Classes =
    "IT_Break IT_COLLECT_G ObjectAgent_G IT_BREAKBASE_G IT_TIMED_PLATFORM_G PLTF02_GROUP IT_SOUND IT_FISH_G "
    "IT_DYNBASE_G IT_DYNOBJ_G IT_BALL IT_LinkObj IT_LinkHamecon V_RAFT V_Book V_RAFTM IT_WALLDEB_G IT_Stone_G IT_FUMIGENE_G IT_TETE_G "
    "VolumeDelayedStart_G CheckpointVolAgent_G EndMissionVolumeAgent_G EvenementVolAgent_G ChangeLevelVolumeAgent_G "
    "ConditionVolumeAgent_G DetectVolumeAgent_G HumanSeenVolumeAgent_G LightVolumeAgent_G FlyUpVolumeAgent_G FXVolumeAgent_G "
    "ImpactVolumeAgent_G SASVolumeAgent_G WakeUpDynVolAgent_G CameraFxVolumeAgent_G NodeVolumeAgent_G FallVolumeAgent_G "
    "SaveVolumeAgent_G RaftMoveJumpAgent_G RaftImmobileAgent_G RaftTourbillonAgent_G RaftHideAgent_G PlatformCameraAgent_G "
    "BehindCameraAgent_G";

constexpr const char* Keys =
    "NO_SUCH_KEY SPEEDFACTOR MASSEVOLUMIQUE HRDEPTH HIMMOBILE DELAY MINPOWER EXPLOFX REPLACE DAMAGE HIDESONS "
    "PUNCH JUMP ACTION STONE COEFRAYON NEEDSAVE BATON CHILI TT PLAYFX PLAYSOUND HIDE STARTANIM PLAYRTC FARCOLLECT NUMBER LIFETIME OBJECT "
    "NBPARTICULES NBFXCOLLIDE COLLIDABLE SPEED GRAVITY TIMEBETWEENSUB FROTTEMENT SIZESTART SIZEEND RAYONDISPERSION ANGLEDISPERSION "
    "RANDOMSPEED RANDOMSIZE TEXTURE WASHED VOLUMELIGHT SMELL CONDITION_OBJECT TELEP_P_DIED HIDE_L_OPEN HIDE_O_HIDDEN RESET_P_PLAYER "
    "ONLYWHENMISSION SWITCH_MODE ALWAYS_ACTIVE OK NOTOK RTC NRJLOST MINSPEED FX CHARACTER START_BASE";

std::vector<std::string> WordsOf(const char* text)
{
    std::istringstream words(text);
    return { std::istream_iterator<std::string>(words), {} };
}

/// The things stand in rows on a lawn, the last ones in a pond.
struct Junkyard : Course {
    // Gives each class five things: two odd shapes, each once on the lawn and once in the pond,
    // and one volume. All of them carry the same defines.
    explicit Junkyard(const std::string& value)
    {
        const Shape pebble = Shape().Use("STONE").Ball({}, { 0.03f, 0.03f, 0.03f }, 4);

        // Each key gets the value twice, for keys that read two numbers: with "-1" this yields
        // "DELAY -1 -1;". With an empty value only blanks follow the key.
        std::string defines;
        for (const std::string& key : WordsOf(Keys))
            defines += key + " " + value + " " + value + ";";
        PutLawn(*this);
        PutDeepWater(*this, { -3, 0.01f, 4 }, { 3, 0.3f, 6 });
        Mark("LIQUID_FLOW", { -2, 1, 0 }).Define(defines);

        // The step is added before anything is placed, so the 44 classes stand from x = -2.1 to x
        // = 2.2, within the width of the pond.
        for (float x = -2.2f; const std::string& kind : WordsOf(Classes)) {
            // The first shape has neither spheres nor boxes. The second has them, but empty ones,
            // apart from a -1 in the last place of ACTION.
            const Traits shapes[] = { { .Defines = defines, .CastsShadow = false },
                                      { .Spheres     = { { "DURL", {} }, { "ACTION", { 0, 0, 0, -1 } }, { "COLLECT", {} } },
                                        .Boxes       = { { { {}, {} } } },
                                        .Defines     = defines,
                                        .CastsShadow = false } };
            x += 0.1f;
            for (float z = 1; const Traits& traits : shapes) {
                const std::string object = MakeName("ODD");
                AddProp(object, pebble, traits);
                // The object gets its class through this line of the setup, so the test must hand
                // Start to the pilot along with the course.
                Start.Lines += "CloneClass " + object + " " + kind + "\n";
                // With z at 1 and 1.5, the shift of 3.5 puts the second copies at 4.5 and 5,
                // inside the pond that reaches from 4 to 6.
                for (const float shift : { 0.0f, 3.5f })
                    Put(object, { x, 0.2f, z + shift }).Named(Names.emplace_back(MakeName("THING"))).Define(defines);
                z += 0.5f;
            }
            PutVolume({ .Id = kind }, { x, 0, 2 }).Named(Names.emplace_back(MakeName("THING"))).Define(defines);
        }
    }

    ::Setup                  Start;
    std::vector<std::string> Names;
};

class BadDefines : public testing::TestWithParam<const char*> {};

TEST_P(BadDefines, HarmNoThing)
{
    Junkyard     yard(GetParam());
    Pilot        pilot(yard, yard.Start);
    std::mt19937 dice(1);
    // Things may have left the world by now, so a missing one is accepted. For the others a NaN or
    // an infinity in the position or the rotation spreads to the sum and fails the check.
    const auto   expectNumbers = [&] {
        EXPECT_TRUE(std::isfinite(pilot.GetPosition().GetNorm()));
        for (const std::string& name : yard.Names)
            EXPECT_TRUE(!pilot.Find(name) || std::isfinite(pilot.Locate(name).GetNorm() + pilot.Find(name)->WorldRot.w)) << name;
    };

    // Nothing has to touch the things for this: each one is told that it explodes and that the
    // player enters, with itself as the sender.
    for (const std::string& name : yard.Names) {
        Agent_K& agent = GetAgent<Agent_K>(pilot, name);
        agent.SendMessage(MsgExplode, agent);
        agent.SendMessage(MsgPlayerEnters, agent);
    }
    // Goes off between the things on the lawn and those in the pond.
    GetPhysicWorld()->AddBlast(nullptr, { 0, 0, 3 }, 0.01f, 5);
    pilot.Steer(K_ForwardAxis);
    pilot.Wait(1);
    pilot.Fumble(2, dice);
    expectNumbers();

    // The same check follows a reset, so that starting again with the bad values is covered as
    // well as running with them.
    pilot.Command("ResetGame 1");
    pilot.Command("CheckHandles");
    pilot.Wait(0.5f);
    expectNumbers();
}
// 3e38 still fits a float, but twice that overflows to infinity; 2147483648 is one more than a
// signed 32-bit integer holds; 1e-44 is so small that dividing 1 by it overflows.
INSTANTIATE_TEST_SUITE_P(Things, BadDefines, testing::Values("", "0", "-1", "3e38", "-3e38", "2147483648", "1e-44", "nan"));

TEST(SubLevel, MayTakeThingsAndVolumesAlongWhileHeUsesThem)
{
    constexpr int id = 1;

    Course course;
    Level  part("PART");
    PutLawn(course);
    // These volumes lie around the start, so the hero is inside them as soon as the sub-level is
    // loaded.
    for (const char* kind : { "PlatformCameraAgent_G", "BehindCameraAgent_G", "RaftMoveJumpAgent_G", "CheckpointVolAgent_G" })
        part.PutVolume(kind, {}, { 3, 1, 3 });
    PutEvent(part, {}, { 3, 1, 3 }, 0).Define("ACTION_DANS_VOLUME");
    PutLightVolume(part, {}, { 3, 1, 3 }, { 1, 0, 0 });
    PutReeds(part, { 0, 0, 0.5f });
    PutStar(part, { 0.3f, 0, 0.6f });
    PutStar(PutCrate(part, { 1, 0, 1 }), {});
    PutBurstingVat(part, { -0.6f, 0, 0.6f });
    PutBarrel(part, { -1, 0, 1 });
    PutFootball(part, { 0, 0, 0.5f });
    course.AddSubLevel(part, id);
    Pilot      pilot(course);
    // Reads the mover's flags afresh at each call, so the same lambda serves before and after the
    // removal.
    const auto requests = [&] {
        const CreaturesMove_G& mover = pilot.GetMover();
        return std::array{ mover.InPlatformCameraVolume, mover.InBehindCameraVolume, mover.Raft.InJumpZone };
    };

    // The sub-level leaves once early and once after its things have been in use for longer. The
    // second round also shows that it can be loaded again after a removal.
    for (const float usedFor : { 0.3f, 1.2f }) {
        LoadSubLevel(pilot, id);
        pilot.Steer(K_ForwardAxis * 0.8f);
        pilot.Wait(usedFor);
        EXPECT_THAT(requests(), testing::Each(true));

        RemoveSubLevel(pilot, id);
        pilot.Command("CheckHandles");
        // He returns to where the volumes were. The flags must be false there because the volumes
        // are gone, not because he walked out of them.
        pilot.WalkTo({ 0, 0, 0 });
        EXPECT_THAT(requests(), testing::Each(false));
        EXPECT_FALSE(pilot.Find("IT_BARREL"));
    }
}

}  // namespace
