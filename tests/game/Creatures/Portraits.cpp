// Every member of the cast from close by, standing and at its telling moments. Look at them with PILOT_PICTURES.

#include "Agents/AnimatedAgent_K.h"
#include "Camera/CameraMove_G.h"
#include "Cast/Cook/Cook.h"
#include "Cast/Critters/Wisp.h"
#include "Cast/Gander/Gander.h"
#include "Cast/Wagon/Wagon.h"
#include "Creatures/Player_G.h"
#include "Pieces/Daylight.h"
#include "Pieces/Enemies.h"
#include "Pieces/Flocks.h"
#include "Pieces/Guards.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

namespace {

// Every sitter is put at Stage. Speck serves as the extent for those whose piece wants an area, so
// small that they hardly leave the spot.
constexpr Vec3f Stage{ 2, 0, 0 }, Speck{ 0.01f, 0.3f, 0.01f };
// The ground that the guards are given to mind. Stage lies outside it.
constexpr Ward  Nowhere{ { 5, 0, 5 }, { 6, 1, 6 } };

// One picture: the animation Shows is started from its beginning and runs for Time seconds of play
// before the picture is taken.
struct Moment {
    Anim::Id Shows;
    float    Time;
};

// One row of the cast. Name finds the agent, begins the names of the pictures and names the test,
// so it must be unique and hold only letters, digits and underscores, as GoogleTest demands.
struct Sitter {
    const char*                  Name;  ///< of its node
    // Roughly the height in world units. FrameUp scales the camera's distance by it, so a tick of
    // 0.1 fills about as much of the picture as a wagon of 2.1.
    float                        Size;
    std::function<void(Course&)> Put;
    // Their order gives the pictures their numbers.
    std::vector<Moment>          Moments;
};

// Keeps an enemy in the world and idle, so that it doesn't wander off or start an attack while its
// picture is being arranged.
void Pin(Spot spawnPoint)
{
    spawnPoint.Define("FORCED;DONOTHING");
}

/// One who is no piece, but only plays in scenes and missions.
void PutActor(Course& course, const std::string& name, const Figure& figure, float height = 0)
{
    // A figure whose caster has no parts has nothing to throw a shadow with, so the shadow is
    // asked for only where there are some.
    course.AddFigure(name, figure, { .CastsShadow = !figure.Caster.Parts.empty() });
    // The height lifts the node off the ground, as for the wisp, which is put 0.1 up.
    course.Put(name, Stage + K_UpAxis * height);
}

using namespace Anim;

// clang-format off
const Sitter Sitters[] = {
    { "E_BEETLE",   0.2f,  [](Course& in) { Pin(PutBeetle(in, Stage)); },             { { Wait, 0.1f }, { Notice, 0.2f }, { NearAttack, 0.45f }, { Dazed, 0.3f }, { EnemyDeath, 0.6f } } },
    { "E_FROG",     0.2f,  [](Course& in) { Pin(PutFrog(in, Stage)); },               { { Wait, 0.1f }, { AttackBounce, 0.3f }, { AttackBounce, 0.53f }, { ImpactEnemy, 0.1f }, { EnemyDeath, 0.6f } } },
    { "E_TOAD",     0.24f, [](Course& in) { Pin(PutToad(in, Stage)); },               { { Wait, 0.1f }, { AttackThrow, 0.7f }, { Dazed, 0.3f }, { EnemyDeath, 0.6f } } },
    { "E_TUP",      0.42f, [](Course& in) { Pin(PutTup(in, Stage)); },                { { Wait, 0.1f }, { ChargeStart, 0.7f }, { Charge, 0.1f }, { ChargeSlide, 0.3f }, { EnemyDeath, 0.6f } } },
    { "E_STOAT",    0.26f, [](Course& in) { Pin(PutStoat(in, Stage, Speck)); },       { { Wait, 0.1f }, { Steal, 0.3f }, { CarryPlainWalk, 0.1f }, { ImpactEnemy, 0.1f }, { Eject, 0.1f }, { EnemyDeath, 0.6f } } },
    { "E_MOLE",     0.26f, [](Course& in) { Pin(PutMole(in, Stage)); },               { { Wait, 1.2f }, { Notice, 0.3f }, { HideAttack, 0.2f }, { HideAttack, 0.4f }, { EnemyDeath, 0.6f } } },
    { "E_SUNDEW",   0.3f,  [](Course& in) { Pin(PutSundew(in, Stage)); },             { { Wait, 0.1f }, { NearAttack, 0.3f } } },
    { "E_DUCK",     0.23f, [](Course& in) { PutDuck(in, Stage, 0, "FORCED"); },        { { Wait, 0.1f }, { Run, 0.07f } } },
    { "E_SHEEP",    0.5f,  [](Course& in) { PutGrazingSheep(in, Stage); },             { { Walk, 0.1f }, { Run, 0.1f }, { Run, 0.3f } } },
    { "E_MALTSTER", 1.3f,  [](Course& in) { PutMaltster(in, Stage, 0, Nowhere); },     { { Default, 1 }, { Default, 5.9f }, { GuardReact0, 0.3f }, { GuardReact2, 1 }, { GuardLook0, 0.5f } } },
    { "E_WATCHMAN", 1.4f,  [](Course& in) { Pin(PutWatchman(in, { Stage, Stage + K_ForwardAxis }, Nowhere)); }, { { Walk, 0.4f }, { StaticAction0, 1.2f }, { GuardCatch, 0.6f } } },
    { "E_THROWER",  1.3f,  [](Course& in) { Pin(PutClodThrower(in, Stage, 0, Nowhere)); }, { { Wait, 0.1f }, { Alarm, 0.2f }, { AttackThrow, 0.3f }, { Taunt, 0.3f } } },
    { "E_COLLIE",   0.7f,  [](Course& in) { Pin(PutCollie(in, { Stage, Stage + K_ForwardAxis }, Nowhere)); }, { { Wait, 0.1f }, { GuardReact0, 0.14f }, { StaticAction0, 1 } } },
    { "E_DROVER0",  1.3f,  [](Course& in) { PutDrover(in, Stage); },                   { { GangIdle1, 1.7f }, { GangIdle2, 3 }, { GangAgitated0, 0.3f } } },
    { "F_SHEEP",    0.5f,  [](Course& in) { PutSheep(in, Stage); },                    { { Default, 0.1f }, { Default, 2.5f } } },
    { "G_GROUSE",   0.22f, [](Course& in) { PutGrouse(in, Stage, Speck, { {} }); },    { { Wait, 0.1f }, { Walk, 0.05f } } },
    { "G_BEE",      0.12f, [](Course& in) { PutBees(in, Stage, Speck, { {} }, 1); },   { { Walk, 0.1f } } },
    { "G_MUSSEL",   0.13f, [](Course& in) { PutMussels(in, Stage, Speck, 1); },        { { Walk, 0.1f }, { React, 0.4f } } },
    { "G_ANT",      0.11f, [](Course& in) { PutAnts(in, Stage, Speck, 1); },           { { Walk, 0.1f } } },
    { "G_TICK",     0.1f,  [](Course& in) { PutTicks(in, Stage, Speck, 1); },          { { Walk, 0.1f } } },
    { "CUB",        0.65f, [](Course& in) { PutActor(in, "CUB", MakeCub({ 0.3f, 0.5f, 0.8f })); },       { { Wait, 0.1f }, { StaticAction0, 0.3f } } },
    { "SLEEPER",    0.6f,  [](Course& in) { PutActor(in, "SLEEPER", MakeGander(GanderMood::Asleep)); },  { { Default, 0.1f } } },
    { "GANDER",     0.9f,  [](Course& in) { PutActor(in, "GANDER", MakeGander(GanderMood::Furious)); },  { { Default, 0.1f } } },
    { "WAGON",      2.1f,  [](Course& in) { PutActor(in, "WAGON", MakeWagon()); },                       { { Default, 0.1f }, { Wait, 0.15f } } },
    { "WISP",       0.16f, [](Course& in) { PutActor(in, "WISP", MakeWisp(), 0.1f); },                   { { Default, 0.1f } } },
};
// clang-format on

/// From its front, a little to its left and above.
void FrameUp(const Pilot& pilot, const Node_K& sitter, float size)
{
    // About 1.43 long. Multiplied by 1.5 times the size, it puts the camera some 2.1 sizes away:
    // 0.43 for a beetle of 0.2, 4.5 for the wagon.
    constexpr Vec3f away{ 0.75f, 0.4f, 1.15f };
    constexpr float fov = 1;

    // The camera looks at a point just below half the sitter's height, measured up from its node.
    const Vec3f middle = sitter.GetWorldPosition() + K_UpAxis * (0.48f * size);
    // The offset is turned with the sitter, so its front is seen whichever way it faces.
    pilot.GetHero().GetCamera()->ShowFrom(middle + sitter.WorldRot.RotateVec3(away) * (1.5f * size), middle, fov);
}

// Runs its test once for each row of Sitters, each time with a course and a pilot of its own.
class Portraits : public testing::TestWithParam<Sitter> {};

}  // namespace

// Puts one sitter on a lawn, stops its behaviors, then plays its moments in turn and takes a
// picture at the end of each. The test itself checks only that every animation exists and that the
// game reported no errors; how the figure looks is left to whoever views the pictures.
TEST_P(Portraits, ShowWhatItIsAboutToDo)
{
    const Sitter& sitter = GetParam();
    Course        course;
    PutLawn(course);
    LightLevel(course, { .SunWay = { 0.5f, -0.7f, -0.5f } });
    sitter.Put(course);
    Pilot pilot(course);
    // The camera and the agent are used only once play has begun.
    WaitForPlay(pilot);
    auto& agent = GetAgent<AnimatedAgent_K>(pilot, sitter.Name);
    agent.CancelAllBehaviors();  // they would play animations of their own

    for (int picture = 0; const auto& [anim, time] : sitter.Moments) {
        // Without blending, the pose at the chosen time comes from this animation alone and not
        // partly from the one before. If the animation is missing the test ends here, and the
        // sitter's later pictures are not taken.
        ASSERT_TRUE(agent.PlayAnimNoBlend(anim)) << "it lacks animation " << anim;
        // Time is the game's, not the clock's. The camera is set anew before every frame, since
        // the sitter may move or turn while it plays. The loop ends with the first frame at or
        // past the end, so the pose can be up to one frame late.
        for (const float end = pilot.GetTime() + time; pilot.GetTime() < end; pilot.RunFrame())
            FrameUp(pilot, *agent.GetNode().Get(), sitter.Size);
        // Counted from 1: the beetle's five moments become E_BEETLE_1 to E_BEETLE_5.
        pilot.TakePicture(sitter.Name + ("_" + std::to_string(++picture)));
    }
    EXPECT_THAT(pilot.GetErrors(), IsEmpty());
}
// The last argument names each test after its sitter instead of its index, so that one of them can
// be run alone with a filter such as *E_TOAD.
INSTANTIATE_TEST_SUITE_P(Cast, Portraits, testing::ValuesIn(Sitters), [](const auto& each) { return each.param.Name; });
