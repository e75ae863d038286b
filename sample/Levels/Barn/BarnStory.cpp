#include "Levels/Barn/BarnParts.h"

#include "Cast/Hero/Hero.h"
#include "Collision/SurfaceFlag.h"
#include "Craft/Attach.h"
#include "Craft/Bearings.h"
#include "Craft/Pictures.h"
#include "Craft/Repertoire.h"
#include "Craft/Scenery.h"
#include "Craft/Spray.h"
#include "Craft/Synth.h"
#include "Levels/Story.h"
#include "Pieces/Carriables.h"
#include "Pieces/Enemies.h"
#include "Pieces/Guards.h"
#include "Pieces/Guidance.h"
#include "Pieces/Missions.h"
#include "Pieces/OilPress.h"
#include "Pieces/Pickups.h"
#include "Pieces/Trails.h"
#include "Pieces/Waypoints.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Anims.h"

namespace barn {
namespace {

/// One of the chores, each after the one before. What is put into its spots is placed as in the barn with `At`.
struct Chore : ErrandSpots {
    Chore(Level& level, const Quest& task, Errand what, const Vec3f& goal, Text text, const Rules& rules = {},
          std::optional<Vec3f> flag = {})
        : ErrandSpots(PutErrand(level, goal + Below, what, goal,
                                { .Task    = task,
                                  .Defines = Rules{ SavesByItself, Rule::AutoStartIfNotWon, Rule::OnlyInStoryMode, Rule::IntroducedOnce,
                                                    Rule::KillsEnemiesIfWon, rules },
                                  .Text    = text,
                                  .Title   = CleanFloor + task.Number - 1,
                                  .Flag    = flag })),
          Origin(goal + Below)
    {
    }

    Vec3f At(const Vec3f& place) const { return place - Origin; }

    Vec3f Origin;
};

constexpr float SneezeAt = 1.4f;  ///< seconds

constexpr Vec3f Raised{ 0, 0.8f, 0 };  ///< the hurdle above the ram's gateway

/// With the cord by which it is let down: then that is below the floor. Only the film shows it, for it would hang before the eye.
Shape MakeHurdleWithCord()
{
    Shape           hurdle = MakeHurdle(2 * PenHalf);
    constexpr Vec3f end{ 0, -0.4f, 0 };
    hurdle.Use(Sacking.Material, Sacking.Repeat)
        .Tint({ 0.5f, 0.3f, 0.2f }, 1)
        .Beam({}, end, 0.004f)
        .Ball(end, { 0.014f, 0.02f, 0.014f }, 8);
    return hurdle;
}

/// It hangs there until the hero lets it down.
Spot HangHurdle(Level& level, const Vec3f& gate)
{
    constexpr float post = 0.03f, top = Raised.y + HurdlePost + 0.08f;

    const Vec3f end{ PenHalf + post, 0, 0 };
    Shape       frame;
    frame.Use("TIMBER", 0.4f).Beam(-end + K_UpAxis * top, end + K_UpAxis * top, post);
    for (const Vec3f& foot : { -end, end })
        frame.Beam(foot, foot + K_UpAxis * (top + post), post);
    level.Build(frame, gate, QuarterTurn);
    return HideWhile(level.Build(Unsolid(MakeHurdle(2 * PenHalf)), gate + Raised, QuarterTurn).Named("PEN_GATE_UP"), Story::Ram.IsOver());
}

/// "PENNED": the hero pulls at the cord, and the hurdle falls right before the ram, who is on his way out. He looks through it at the hero,
/// who cheers.
void AddPenning(Level& level, const Vec3f& gate, Spot hurdle, Spot hanging)
{
    constexpr float pulling = 0.2f, falling = 0.5f, bouncing = 0.2f, staring = 0.9f, cheering = 1.5f, frame = 1 / 60.0f;  // seconds
    constexpr float runs = 2.2f;  // so many times as fast as he walks: he is there before `staring` is over, or all that follows is late

    const Vec3f       eye = gate + Vec3f{ 1.1f, 0.6f, -0.5f }, bars = gate + Vec3f{ -0.5f, 0, 0 };
    const Vec3f       trough = gate - Vec3f{ 0.85f, 0, 0 };
    const Vec3f       after  = gate + Vec3f{ 1.3f, 0, 0 };  // where the eye behind him has room before the hurdle
    const Scene::View wide{ gate + Vec3f{ 0.95f, 0.7f, -0.4f }, bars + K_UpAxis * 0.1f }, nearer{ eye, bars + K_UpAxis * 0.2f };

    Scene       scene(level, "PENNED");
    const Actor ram = scene.Cast("E_TUP"), bar = scene.Cast(hurdle), hero = scene.CastHero();
    scene.Place(hero, gate + Vec3f{ 0.16f, 0, -0.3f }, -QuarterTurn);  // he may have run in with the ram
    scene.Hide(scene.Cast(hanging)).Show(bar).Place(bar, gate + Raised, QuarterTurn).Place(ram, trough, QuarterTurn);
    scene.Shot(wide).Play(hero, "P_PAKO_ANIM" + std::to_string(Anim::Punch)).Walk(ram, bars, runs).Wait(pulling);
    scene.Move(bar, gate, falling, Raised.y / 4).Wait(falling);  // faster and faster
    scene.Sound(Synth().Tone(0.12f, 170, 80, 0.7f).Hiss(0.1f, 900, 300, 0.4f).Once()).Move(bar, gate, bouncing, 0.04f);
    scene.Wait(staring);
    scene.Shot(nearer).Face(ram, eye).Face(hero, eye).Play(hero, "P_PAKO_ANIM" + std::to_string(Anim::Won)).Wait(cheering);
    scene.Place(hero, after, QuarterTurn).Wait(frame);  // until he is there
    scene.Shot({ after + Vec3f{ -0.75f, 0.35f, 0 }, after + K_UpAxis * 0.2f }).Finish();
}

/// He laughs at the hero, and behind him one sees his pen, and the straw in its gateway. Answers its name.
std::string AddRamIsOut(Level& level)
{
    constexpr char  name[]  = "RAMISOUT";
    constexpr float seconds = 2.3f;
    constexpr Vec3f head    = RamGrazes + Vec3f{ 0, 0.2f, 0 };

    Scene       scene(level, name);
    const Actor hero = scene.Cast("P_PAKO");
    scene.Bring("E_TUP", RamGrazes, QuarterTurn, "E_TUP_ANIM" + std::to_string(Anim::Taunt));
    scene.Place(hero, RamGrazes + Vec3f{ 1.3f, 0, -0.1f }).Face(hero, RamGrazes);  // his own view shows the way then
    scene.Shot({ head + Vec3f{ 0.6f, 0.05f, 0.25f }, head }, { head + Vec3f{ 1.1f, 0.25f, 0.45f }, head }, seconds);
    scene.Sound(Synth().Tone(0.3f, 210, 150, 0.5f).At(0.35f).Tone(0.5f, 230, 140, 0.6f).Once()).Say(RamIsOut, seconds);
    scene.FadeOut().Finish();  // nobody sees him go, before the level has its own
    return name;
}

/// Draws breath twice, and nearly falls over when it comes.
Pose Sneezing(float time)
{
    Pose pose = Standing();
    pose.Head = { 1.1f * Bump(SneezeAt + 0.12f, 0.2f, time) - 0.5f * Bump(0.5f, 0.3f, time) - 0.75f * Bump(SneezeAt - 0.3f, 0.36f, time), 0,
                  0 };
    pose.Chest    = { 0.8f * Bump(SneezeAt + 0.14f, 0.26f, time) - 0.25f * Bump(SneezeAt - 0.3f, 0.36f, time), 0, 0 };
    pose.Ears     = 0.9f * Bump(SneezeAt + 0.1f, 0.3f, time) - 0.2f;
    pose.Blink    = Bump(SneezeAt - 0.05f, 0.4f, time);
    pose.RightArm = pose.LeftArm = { 0.3f + 0.9f * Bump(SneezeAt - 0.3f, 0.4f, time), 0.3f, 0.4f };
    return pose;
}

/// It blows the hay about, and clears his nose.
void AddSneeze(Level& level)
{
    constexpr Spray chaff{ .Looks    = Spray::Look::Leaf,
                           .Color    = { 0.95f, 0.8f, 0.4f },
                           .Count    = 160,
                           .Size     = 0.03f,
                           .Speed    = 1.6f,
                           .Spread   = 1.2f,
                           .Lifetime = 1.1f,
                           .Gravity  = 1.8f };
    constexpr Spray dust{ .Looks    = Spray::Look::Puff,
                          .Color    = { 0.85f, 0.7f, 0.45f },
                          .Count    = 60,
                          .Size     = 0.1f,
                          .Growth   = 3,
                          .Speed    = 0.7f,
                          .Spread   = 1.3f,
                          .Lifetime = 0.9f,
                          .Opacity  = 0.5f };
    constexpr float blowing = 0.25f, after = 1.2f;  // seconds
    const Vec3f     stands = Hay + K_UpAxis * HayHeight, cloud = stands + Vec3f{ 0, 0.1f, -0.12f };

    OfferEffect(level, "FX_ATISHOO", { chaff.Steady(level), dust.Steady(level) });
    const Spot effect = ShowWhile(level.Put("FX_ATISHOO", cloud + Below).Named("ATISHOO_CLOUD"), "R_RUNNING ATISHOO");

    Scene       scene(level, "ATISHOO");
    const Actor hero = scene.CastHero(), burst = scene.Cast(effect);
    scene.Place(hero, stands, K_Pi).Play(hero, Puppet(MakeHeroSkeleton()).Record(SneezeAt + blowing + after, false, Sneezing));
    scene.Shot({ stands + Vec3f{ -0.2f, 0.2f, -0.5f }, stands + K_UpAxis * 0.14f },
               { stands + Vec3f{ -0.35f, 0.3f, -0.8f }, stands + K_UpAxis * 0.16f }, SneezeAt + blowing + after);
    scene.Sound(Synth().Whoosh(0.35f, 900, 2200, 0.25f).At(0.75f).Whoosh(0.45f, 1100, 3000, 0.35f).Once()).Wait(SneezeAt);
    scene.Place(burst, cloud).Sound(Synth().Tone(0.16f, 900, 380, 0.5f).Hiss(0.4f, 5200, 900, 0.8f).Once()).Wait(blowing);
    scene.Place(burst, cloud + Below).Wait(after).Face(hero, ThreshingFloor).Finish();
}

/// Several hunt for them, behind a shut door.
void PutPlums(Level& level)
{
    const Spot hunt = PutPlumHunt(level, {}, { std::begin(Plums), std::end(Plums) },
                                  { .Task = Story::BarnPlums, .Defines = Rules{ Rule::AutoStartForReplay } });
    hunt.Define("AT_ONCE 2");  // round the stacks the ways are long
    PutPerches(hunt, { std::begin(PlumPerches), std::end(PlumPerches) });
    for (const Vec3f& plum : LoftPlums)
        hunt.Mark("LOFT", plum - hunt->Position + K_UpAxis * FloatHeight);
    PutMischief(level, hunt, ThreshingFloor, { { 4.8f, 0, 3.2f }, { 8.3f, 0, 3.4f }, { 6, 0, 5.6f } });
    PutGate(level, { DoorX, 0, 0 }, 0, "LAUNCHED_FROM_STORY", 2 * DoorHalf);
}

/// A part of the threshing floor.
struct Stretch {
    float West, East, South = ThreshingFloor.z - ThreshingHalf.z;

    Vec3f GetMiddle() const { return { (West + East) / 2, 0, (South + North) / 2 }; }
    Vec3f GetSize() const { return { East - West, 0.6f, North - South }; }

    static constexpr float North = ThreshingFloor.z + ThreshingHalf.z;
};
constexpr Stretch BeetlesGround{ 6.7f, 8.3f }, FrogsGround{ 5.3f, 6.7f }, ToadsGround{ 3, 6 };
constexpr Stretch BelowBales{ 3, 5.3f, LaneBalesZ - 0.5f };  ///< whoever would strike him up there, too

/// Whoever crosses the planks meets them one by one: a beetle that only runs, a frog that leaps, and at last two at once, a toad that
/// spits and a frog from up on the bales. Struck, they fly off, but not into the next one's ground, and are soon back.
void PutVermin(const Chore& vermin, const char* defines)
{
    constexpr Vec3f beetle{ 7.5f, 0, 3.9f }, frog{ 5.9f, 0, 4.2f }, toad{ 3.7f, 0, 3.6f }, onBales{ 3.85f, BaleSize.y, LaneBalesZ };

    const auto guard = [&](const Spot& pest, const Vec3f& place, const Stretch& ground, const std::string& temper) {
        LimitSight(pest, ground.GetMiddle() - place, ground.GetSize());
        return pest.Define(defines).Define("DAZED 1;" + temper);
    };
    guard(PutBeetle(vermin.Mission, vermin.At(beetle)), beetle, BeetlesGround, "SPEED 0.8;PUNCH_EJECT 0.2 0.4 0.9");
    guard(PutFrog(vermin.Mission, vermin.At(frog), 0, 0.5f), frog, FrogsGround, "SPEED 0.9;PUNCH_EJECT 0.25 0.4 0.9");
    guard(PutFrog(vermin.Mission, vermin.At(onBales)).Named("BALE_FROG"), onBales, BelowBales,
          "DONTMOVE;SPEED 1.4;PUNCH_EJECT 0.25 0.4 0.9");
    // Near by it leaps, too.
    PutLife(guard(PutToad(vermin.Mission, vermin.At(toad)), toad, ToadsGround,
                  "THROW 2;BOUNCE_ATTACK 0.6;PUNCH_IMPACT 0.34;PUNCH_EJECT 0.15 0.4 0.8"),
            {});
}

/// Where to wait for the ram.
Shape MakeChalkRing()
{
    constexpr float radius = 0.24f, half = 0.018f, above = 0.004f;

    Shape ring;
    ring.Use("PAINT").Tint(GoalColor, 1).Sheet(48, 1, { 1, 1 }, [](float u, float v) {
        const float turn = 2 * K_Pi * u, reach = radius + half * (2 * v - 1) * (1 + 0.15f * std::sin(9 * turn));
        return Vec3f{ -reach * std::sin(turn), above, reach * std::cos(turn) };
    });
    return ring;
}

/// Where the ram charges from: once a row of bales is gone, from beside the threshing floor, and at last from the other side.
constexpr Vec3f RunUps[] = { { 3.6f, 0, Pen.z + 0.9f }, { 3.5f, 0, Pen.z - 0.8f } };

/// They fill the ram's gateway, two rows of them, and nobody but he can burst them: each time he misses the hero, there is one row less,
/// and in the end a way in. Answers the rows.
std::vector<Spot> PutBalesInGateway(Level& level, const Joinery& joinery, const Vec3f& gate)
{
    constexpr char  name[] = "IT_BALE", effect[] = "FX_BALE";
    constexpr float behind = 2.5f,
                    reach  = 2.5f;  // the ball that he bursts them by, at his horns: nearly flat, it is as wide as the gateway
    constexpr Vec3f bale{ BaleSize.z, 0.22f, 0.3f };
    constexpr float toRow = bale.z / 2 + 0.03f, apart = bale.z + 0.02f;

    const Spray stalks{ .Looks    = Spray::Look::Leaf,
                        .Color    = { 0.95f, 0.8f, 0.4f },
                        .Count    = 500,
                        .Size     = 0.035f,
                        .Speed    = 1.7f,
                        .Lifetime = 1.2f,
                        .Gravity  = 2,
                        .Radius   = PenHalf,
                        .IsWreck  = true };
    const Spray dust{ .Looks    = Spray::Look::Puff,
                      .Color    = { 0.85f, 0.75f, 0.5f },
                      .Count    = 40,
                      .Size     = 0.16f,
                      .Growth   = 2.2f,
                      .Speed    = 0.4f,
                      .Lifetime = 0.9f,
                      .Opacity  = 0.4f,
                      .Radius   = PenHalf,
                      .IsWreck  = true };
    OfferEffect(level, effect, { dust.Burst(level), stalks.Burst(level) });

    Joinery built;
    for (const float along : { -bale.x, 0.0f, bale.x })
        LayBale(built, { along, 0, 0 }, bale);
    const Quat  turned = Quat::SetAxisAngle(QuarterTurn, K_UpAxis);
    const Vec3f first  = gate - Vec3f{ toRow, 0, 0 };
    const Shape row    = built.Take([&](const Vec3f& place, const Vec3f& normal) {
        return GetLightAt(joinery, first + turned.RotateVec3(place), turned.RotateVec3(normal))
             * (0.4f + 0.6f * built.GetOpenness(place, normal));
    });
    level.AddProp(name, row,
                  { .Spheres = { { "ACTION", { 0, bale.y / 2, -behind, reach }, 0 } },
                    .Boxes   = { { row.Mesh.GetBounds(), SurfaceFlag::Solid } },  // the eye may pass
                    .Defines = std::string("CHARGE;NEEDSAVE;PLAYSOUND;HIDE;PLAYFX ") + effect,
                    .Sounds  = { { 0, Synth().Tone(0.16f, 130, 60, 0.8f).Hiss(0.5f, 3600, 900, 0.7f).Once() } } });

    std::vector<Spot> rows;
    for (const float back : { 0.0f, apart })
        rows.push_back(
            HideWhile(HideWhile(level.Put(name, first - Vec3f{ back, 0, 0 }, QuarterTurn), "LAUNCHED_FROM_MENU"), Story::Ram.IsWon()));
    return rows;
}

void PutChores(Level& level, const Joinery& joinery)
{
    constexpr const char* always = "DONTSAVE;FORCED";  // who leaves a chore half done begins it anew

    const std::string wayUp = AddGlimpse(level, "WAYUP", { { 5.8f, 0.7f, 4 }, StairStep(2) },
                                         { { 8, LoftHeight + 0.65f, 5 }, Press + Vec3f{ 0.8f, 0.3f, 0 } }, ChoresDone);
    PutPlums(level);  // in the place of what the chores once were: saved games know missions by their order

    const Chore vermin(level, Story::Vermin, Errand::Defeat, ThreshingFloor, Vermin);
    PutVermin(vermin, always);
    constexpr Stretch beforeToad{ ToadsGround.West, ToadsGround.East + 0.35f };  // he spits at whoever is in his ground
    for (const auto& [ground, text] : { std::pair{ FrogsGround, AboutFrog }, { beforeToad, AboutToad } })
        PutReminder(level, ground.GetMiddle(), ground.GetSize(), text, Story::ClearNose, Story::Vermin);

    const Vec3f gate{ Pen.x + PenHalf, 0, Pen.z };
    const Spot  hurdle = ShowWhile(level.Build(MakeHurdleWithCord(), gate, QuarterTurn).Named("PEN_GATE"), Story::Ram.IsOver());
    AddPenning(level, gate, hurdle, HangHurdle(level, gate));
    const std::vector<Spot> bales = PutBalesInGateway(level, joinery, gate);
    // A flag is tied to either post of his gate, so low that it is in the picture: between them is the place to stand.
    constexpr float tied = HurdlePost - 0.3f;
    // The game is saved once he stands before the pen again.
    const Chore tup(level, Story::Ram, Errand::Lure, Pen, LooseTup,
                    Rules{ Rule::AskForSaveAfter,
                           { Rule::SceneBeforeClose, "PENNED" },
                           { Rule::StartScene, AddRamIsOut(level) },
                           { Rule::MissedText, NotInRing, TooSoon, TooLate, StruckOutside },
                           { Rule::ScareText, OnlyScared },
                           { Rule::OnwardTexts, OneRowLeft, PenIsOpen },
                           { Rule::FeintText, OnlyFeigned },
                           { Rule::ShutInTexts, ShutHimIn, OutAgain } },
                    Vec3f{ PenHalf, tied, PenHalf });
    PutLinks(tup.Mission, "BARRIER", bales);
    const Vec3f bait = gate + Vec3f{ 0.6f, 0, 0 };
    tup.Mission.Mark("BAIT", tup.At(bait));
    tup.Mission.Mark("ACTIONHELPER", tup.At(gate + K_UpAxis * 0.3f));
    for (const Vec3f& runUp : RunUps)
        tup.Mission.Mark("RUNUP", tup.At(runUp));
    HideWhile(ShowWhile(level.Build(Unsolid(MakeChalkRing()), bait), Story::Vermin.IsWon()), Story::Ram.IsWon());
    const Spot loose = PutTup(tup.Mission, tup.At(RamGrazes), 0, 0.2f)
                           .Define(always)
                           .Define("NB 255;RESPAWNTIME 2;ALARM;SPEED 1.1;SLIDE_DIST 1");  // he bellows first: there is time to see him
    HideWhile(ShowWhile(PutFlag(level, gate + Vec3f{ 0, tied, -PenHalf }, GoalColor), Story::Vermin.IsWon()), Story::Ram.IsWon());
    ShowWhile(PutFlag(level, gate + Vec3f{ 0, tied, PenHalf }, GoalColor), "R_RUNNING RAMISOUT");  // the chore's own comes after it
    // Only as broad as the ring: who stands beside it would lead him past the gateway. Who comes up behind him gets round him.
    LimitSight(loose, Vec3f{ 1.5f, 0, Pen.z } - RamGrazes, { 3, 0.6f, 0.8f });
    // Who has driven off the vermin starts again by the flag there, and not from the hay.
    ShowWhile(level
                  .PutVolume({ .Boxes = { { ThreshingFloor - FlagByPen, { ThreshingHalf.x, 0.6f, ThreshingHalf.z } } },
                               .Id    = "CheckpointVolAgent_G" },
                             FlagByPen)
                  .Named("CHECKPOINT"),
              Story::Ram.IsRunning());
    ShowWhile(PutTup(level, Pen - Vec3f{ 0, 0, 0.3f }, 0, 0.2f).Named("PENNED_TUP").Define("SEE_DIST 0;NB 255;PUNCH_IMPACT 0;DAZED 0"),
              Story::Ram.IsWon());

    const Chore         sacks(level, Story::Sacks, Errand::Deliver, Scales, SacksOfSeed,
                              Rules{ Rule::HidesCarried, { Rule::SceneAfterClose, wayUp } },
                              Vec3f{ 0.15f, 0, -0.42f });  // on the slab below the pan: that is meant
    const ScalesMotions scales = HangScales(level);
    constexpr Vec3f     underPan{ 0, 0.4f, -0.37f };  // from all around it, and from beyond the post
    const Spot          aroundPan = sacks.Mission.PutVolume(
                 { .Boxes = { { underPan, { 0.55f, 0.4f, 0.69f } } }, .Anims = scales.Steps, .Id = "EndMissionVolumeAgent_G" }, sacks.At(Scales));
    sacks.Mission.PutVolume({ .Boxes = { { {}, {} } }, .Anims = scales.End }, {}).Named("WIN");
    ShowWhile(sacks.Mission.Mark("ACTIONHELPER", sacks.At(OverPan)), Story::Sacks.IsRunning());  // the button
    for (const Vec3f& sack : Sacks)
        HideWhile(PutCarriable(aroundPan, Carriable::Sack, sack - Scales).Named("Sack" + std::to_string(&sack - Sacks + 1)),
                  Story::Sacks.IsWon());
    // He is after what is brought into his ground: so the sacks lie outside it, and the scales inside. The mole has his own.
    constexpr Vec3f lair{ 10, 0, 4.35f }, aroundScales{ 0.6f, 0.3f, 0.4f };
    PutStoat(sacks.Mission, sacks.At(lair), { 2.4f, 0.6f, 1.35f }, {}, { { Scales - lair + K_UpAxis * aroundScales.y, aroundScales } })
        .Define(always)
        .Define("SPEED 1.7;PUNCH_EJECT 0.2 0.5 0.9;DAZED 2");  // he catches up with who carries, and not with who runs after him
    PutMole(sacks.Mission, sacks.At(Molehill)).Define(always);
    PutReminder(level, Sacks[1], { 1.2f, 0.6f, 1.2f }, PastMole, Story::Ram, Story::Sacks);
    PutHint(level, { Molehill.x - 0.3f, 0, LaneBalesZ + BaleSize.z / 2 + 0.01f }, K_Pi, { "SACK", AboutMole })
        .Define(Story::Sacks.OnlyMeanwhile());
}

void PutPress(Level& level)
{
    constexpr float awake = 1.7f, seconds = 2.2f;

    // The sleeper first, nose to nose; then from the pipe's end down to the flask.
    constexpr Vec3f sleeps = Press + Vec3f{ 1.5f, 0, -0.42f }, face = sleeps + Vec3f{ -0.1f, 0.6f, 0 };
    Scene           oilRuns(level, "OILRUNS");
    oilRuns.Bring("IT_FLASK", OilTap);
    oilRuns.Bring("DOZING_BADGER", sleeps, -QuarterTurn, "DOZING_BADGER_ANIM" + std::to_string(Anim::GangAgitated1));
    oilRuns.Shot({ face + Vec3f{ -0.9f, 0.1f, -0.2f }, face }, { face + Vec3f{ -0.6f, 0.05f, -0.1f }, face }, awake).Wait(awake);
    oilRuns.Shot({ OilTap + Vec3f{ -0.45f, 0.3f, 0.4f }, OilTap + K_UpAxis * 0.28f },
                 { OilTap + Vec3f{ -0.28f, 0.16f, 0.25f }, OilTap + K_UpAxis * 0.09f }, seconds);
    oilRuns.Wait(seconds).Finish();
    const Spot press =
        PutOilPress(level, Press, K_Pi / 2,
                    { .Task    = Story::OilPress,
                      .Defines = Rules{ SavesByItself, Rule::OnlyInStoryMode, Rule::InSmell, { Rule::SceneAfterClose, "OILRUNS" } },
                      .Text    = AboutLevers });
    // Over the press's board he is seen from its levers.
    const Spot dozer = PutDozer(level, sleeps, -QuarterTurn).Define("TEXT " + std::to_string(Hush) + " " + std::to_string(Woken));
    PutLinks(press, "DEFINITION_SLEEPER", { HideWhile(dozer, Story::OilPress.IsOver()) });
}

/// They keep clear of the tap and of the door.
void PutBadgers(Level& level, const std::string& awake)
{
    constexpr float height = 0.8f, behindBales = LaneBalesZ + 0.8f;

    for (const Spot& guard :
         { PutMaltster(level, { Kiln.x, 0, 6.2f }, K_Pi, { { 3.5f, 0, 3.2f }, { 8.5f, height, Width } }),
           PutWatchman(level, { { 4, 0, LaneZ }, { 9.4f, 0, LaneZ } }, { { 3.2f, 0, 0 }, { 10.8f, height, 2.7f } })
               .Define("SEARCHES 2;HEARS 1.3"),  // who runs right behind him
           PutCollie(level, { { 7.6f, 0, behindBales }, { 4.6f, 0, behindBales } }, { { 3.6f, 0, LaneBalesZ }, { 8.8f, height, 4 } }),
           PutClodThrower(level, { 2.3f, 0, 5.2f }, 2.6f, { { 1.9f, 0, 2.6f }, { 4, height, 5.6f } }) })
        ShowWhile(guard, awake).Define("HIDEBYRTC");  // their likes act in the last film
    // Only who asks is told: nobody has come near one yet.
    PutHint(level, { 9.9f, 0, 5.75f }, K_Pi, { "BADGER", AboutBadgers }, State::Wait).Define(Story::LampOil.OnlyMeanwhile());
}

/// As the inn will have it back, without its panes: an open bowl for the oil, a wick, four posts and a roof.
Shape MakeEmptyLamp()
{
    constexpr float rim = 0.055f, bowl = 0.035f, roof = 0.17f, post = 0.004f;
    constexpr Vec3f brass{ 0.85f, 0.6f, 0.25f };

    Shape lamp;
    lamp.Use("METAL").Tint(brass, 0.9f).Cylinder(0.05f, 0.04f, 0.012f, 16);
    for (float side = 0; side < 16; ++side) {  // its wall
        const float from = 2 * K_Pi * side / 16, to = 2 * K_Pi * (side + 1) / 16;
        lamp.Beam(Around(from, rim, bowl), Around(to, rim, bowl), post).Beam(Around(from, 0.04f, 0.012f), Around(from, rim, bowl), 0.009f);
    }
    for (float corner = 0; corner < 4; ++corner)
        lamp.Beam(Around((corner + 0.5f) * QuarterTurn, rim, bowl), Around((corner + 0.5f) * QuarterTurn, rim, roof), post);
    lamp.At({ 0, roof, 0 }).Cylinder(rim + 0.012f, 0.01f, 0.04f, 16);
    return Unsolid(lamp.At({}).Use("PAINT").Tint({ 0.96f, 0.94f, 0.86f }, 1).Beam({ 0, 0.01f, 0 }, { 0, 0.075f, 0 }, 0.004f));
}

/// Uncorked: one sees how much is in it.
Shape MakeEmptyFlask(Level& level)
{
    constexpr char  name[] = "FLASK_GLASS";
    constexpr Vec3f tint{ 0.62f, 0.74f, 0.66f };

    writer::Bitmap clear = PaintPicture(16, [&](float, float) { return tint; });
    for (Vec4f& pixel : clear.Pixels)
        pixel.w = 0.35f;
    clear.Kind = Transparency::Blended;
    AddPainted(level, name, clear, { .CollisionWord = 0, .EnvMap = "SURROUNDINGS" });
    return Shape().Use(name).Ball({ 0, 0.028f, 0 }, { 0.03f, 0.029f, 0.03f }, 14).At({ 0, 0.05f, 0 }).Cylinder(0.011f, 0.009f, 0.022f);
}

/// The badgers who were after the flask. First they tower above him, stamping, and then they cheer with him.
class Revellers {
public:
    explicit Revellers(Scene& scene) : Stage(scene)
    {
        for (size_t i = 0; i < std::size(Kinds); ++i) {
            const std::string animation = std::string(Kinds[i]) + "_ANIM";
            Angry[i]                    = scene.Bring(Kinds[i], Hidden, K_Pi, animation + std::to_string(Anim::GangAgitated1));
            Glad[i]                     = scene.Bring(Kinds[i], Hidden, K_Pi, animation + std::to_string(Anim::GangAgitated0));
        }
    }

    void Tower(const Vec3f& behind) { Put(Angry, behind); }
    void Cheer(const Vec3f& behind)
    {
        Put(Angry, Hidden);
        Put(Glad, behind);
    }

private:
    static constexpr const char* Kinds[] = { "E_WATCHMAN", "E_MALTSTER", "E_THROWER" };
    static constexpr Vec3f       Hidden  = Doorstep + Below;
    using Trio                           = std::array<Actor, std::size(Kinds)>;

    void Put(const Trio& who, const Vec3f& place)
    {
        constexpr float apart = 0.6f;

        for (size_t i = 0; i < who.size(); ++i)
            Stage.Place(who[i], place + Vec3f{ apart * (static_cast<float>(i) - 1), 0, i == 1 ? 0.2f : 0 }, K_Pi);
    }

    Scene& Stage;
    Trio   Angry{}, Glad{};
};

/// He empties the flask, which he holds in his paws, into the lamp. Its bowl fills, it burns, and he cheers in its light, and not alone.
/// Answers its name.
std::string AddPouring(Level& level)
{
    constexpr char  name[] = "POURING";
    constexpr float lifts = 0.4f, pours = 0.7f, ends = 2.2f, done = 2.7f, burns = 0.7f, cheers = 1.3f;  // seconds
    constexpr float towering = 1.8f, feast                       = 3;
    constexpr Vec3f lamp{ DoorX - 0.13f, 0, Doorstep.z }, stands = lamp + Vec3f{ 0.15f, 0, 0 };
    constexpr Vec3f held   = lamp + Vec3f{ 0.09f, 0.08f, 0 }, gold{ 1, 0.72f, 0.12f }, hidden{ 0.01f, 0, 0 }, whole{ 1, 0, 0 };
    constexpr Vec3f middle = K_UpAxis * 0.028f;  // of the flask: around it he tips it
    constexpr float tipped = 2;                  // radians

    const auto onlyThen = [&](Spot thing) { return ShowWhile(thing, std::string("R_RUNNING ") + name); };
    const auto moving   = [&](Spot thing, writer::AnimFrame motion) {
        motion.Duration  = done + burns;
        motion.AutoStart = false;
        motion.PlaysOnce = true;
        thing.Animate(motion);
        return onlyThen(thing);
    };
    const auto later = [](Spot thing) {
        thing->Flags |= static_cast<uint32_t>(NodeFlag::OutOfWorld);
        return thing;
    };
    const Quat upright = Quat::SetAxisAngle(0, K_ForwardAxis), over = Quat::SetAxisAngle(tipped, K_ForwardAxis);
    onlyThen(level.Build(MakeEmptyLamp(), lamp).Named("LAMP_TO_FILL"));
    const writer::Curve<Quat> tipping{ { 0, upright }, { lifts, upright }, { pours, over }, { ends, over }, { done, upright } };
    const Shape               glass = MakeEmptyFlask(level);
    Shape                     aroundMiddle;
    Attach(aroundMiddle, glass, -middle);
    const Spot flask =
        moving(level.Build(Unsolid(aroundMiddle), held).Named("FLASK_POURED"),
               { .Rotation = tipping, .Scale = { { 0, whole }, { done + burns - 0.02f, whole }, { done + burns, hidden } } });
    const Spot oil = moving(
        level.Build(Unsolid(Shape().Use("PAINT").Tint(gold, 1).Ball({}, { 0.027f, 0.026f, 0.027f }, 14)), held).Named("OIL_IN_FLASK"),
        { .Scale = { { 0, whole }, { pours, whole }, { ends, hidden }, { done, hidden } } });
    const Spot jet = moving(
        level
            .Build(Unsolid(Shape().Use("PAINT").Tint(gold, 1).Beam({}, { -0.004f, -0.03f, 0 }, 0.005f)), held + Vec3f{ -0.05f, -0.022f, 0 })
            .Named("OIL_POURED"),
        { .Scale = { { 0, hidden }, { pours, hidden }, { pours + 0.1f, whole }, { ends - 0.1f, whole }, { ends, hidden } } });
    const Spot pool =
        moving(level.Build(Unsolid(Shape().Use("PAINT").Tint(gold, 1).Ball({}, { 0.05f, 0.008f, 0.05f }, 16)), lamp + Vec3f{ 0, 0.028f, 0 })
                   .Named("OIL_IN_LAMP"),
               { .Scale = { { 0, hidden }, { pours + 0.1f, hidden }, { ends, whole }, { done, whole } } });
    const Spot flame = later(level.Build(Unsolid(MakeFlame()), lamp + K_UpAxis * 0.07f).Named("LAMP_FLAME"));
    const Spot glow  = later(PutLight(level, lamp + Vec3f{ 0.05f, 0.25f, 0.12f },
                                      { .Color = { 0.42f, 0.25f, 0.09f }, .FadeStart = 0.3f, .Range = 1.8f, .OutshinesAll = true }));
    const Spot empty = later(level.Build(Unsolid(glass), stands + Vec3f{ 0.12f, 0, 0.03f }).Named("FLASK_EMPTIED"));

    const auto pouring = [](float time) {
        const float up   = Ease(lifts, pours, time) - Ease(ends, done, time);
        Pose        pose = Standing();
        pose.RightArm = pose.LeftArm = { 1.1f + 0.2f * up, 0.15f, 0.3f };
        pose.Chest                   = { 0.15f * up, 0, 0 };
        pose.Head                    = { 0.1f * up - 0.2f, 0, 0 };
        pose.Ears                    = 0.2f * up;
        return pose;
    };
    Scene       scene(level, name);
    const Actor hero = scene.CastHero(), fire = scene.Cast(flame), light = scene.Cast(glow), inPaws = scene.Cast(flask->OwnName);
    const Actor putDown = scene.Cast(empty);
    Revellers   badgers(scene);
    scene.Place(hero, stands, -QuarterTurn).Play(hero, Puppet(MakeHeroSkeleton()).Record(done + burns, false, pouring));
    scene.StartMotion(inPaws);
    for (const Spot& thing : { oil, jet, pool })
        scene.StartMotion(scene.Cast(thing->OwnName));
    const Vec3f       aim = lamp + Vec3f{ 0.06f, 0.1f, 0 };
    const Scene::View near{ aim + Vec3f{ -0.05f, 0.12f, 0.36f }, aim };
    scene.Shot({ aim + Vec3f{ 0.05f, 0.16f, 0.5f }, aim }, near, done).Wait(pours);
    scene.Sound(Synth().Tone(0.5f, 300, 640, 0.2f).Whoosh(1.4f, 700, 1300, 0.35f).Once()).Wait(done - pours);
    scene.Show(fire).Show(light).Sound(Synth().Whoosh(0.5f, 500, 1800, 0.6f).At(0.1f).Bell(0.9f, 880, 0.3f).Once()).Wait(burns);

    const Vec3f eye = aim + Vec3f{ 0.08f, 0.08f, 0.42f };
    scene.Show(putDown).Place(hero, stands, HeadingOf(eye - stands));
    scene.Shot({ eye, aim }, { eye + Vec3f{ 0, 0.02f, 0.12f }, aim + K_UpAxis * 0.02f }, cheers);
    scene.Play(hero, "P_PAKO_ANIM" + std::to_string(Anim::Won)).Wait(cheers);

    const auto caught = [](float time) {
        const float looks = Ease(0.5f, 1, time);
        Pose        pose  = Standing();
        pose.Chest        = { -0.15f * looks, 0.4f * looks, 0 };
        pose.Head         = { -0.5f * looks, 0.9f * looks, 0 };  // up at them, over his shoulder
        pose.Ears         = 0.9f * Ease(0.1f, 0.3f, time);
        return pose;
    };
    constexpr Vec3f   behind = stands + Vec3f{ 0, 0, 0.95f };
    const Scene::View fromDoor{ { DoorX + 0.1f, 0.13f, -0.3f }, behind + K_UpAxis * 0.48f };
    badgers.Tower(behind);
    scene.Shot(fromDoor).Place(hero, stands, K_Pi).Play(hero, Puppet(MakeHeroSkeleton()).Record(towering, false, caught)).Wait(towering);
    badgers.Cheer(behind);
    scene.Shot(fromDoor, { fromDoor.Eye + Vec3f{ 0, 0.03f, -0.25f }, fromDoor.Aim }, feast);
    scene.Play(hero, "P_PAKO_ANIM" + std::to_string(Anim::Won)).Wait(feast / 2);
    scene.Play(hero, "P_PAKO_ANIM" + std::to_string(Anim::Won)).Wait(feast / 2);
    for (const Actor thing : { fire, light, putDown })
        scene.Hide(thing);
    scene.Place(hero, Doorstep, K_Pi).Finish();
    return name;
}

void PutFlask(Level& level)
{
    const std::string runs      = Story::LampOil.IsRunning();
    const std::string isBrought = Story::LampOil.IsWon();
    constexpr Vec3f   door{ DoorX, 0.4f, -PorchDepth }, threshold{ 0, 0.5f, -0.2f - Doorstep.z };

    const std::string wayOut =
        AddGlimpse(level, "WAYOUT", { { DoorX + 1, 0.5f, 2 }, door }, { { DoorX + 0.5f, 0.45f, 1.6f }, door }, OilWon);
    HideWhile(ShowWhile(PutCarriable(level, Carriable::Flask, OilTap), runs), isBrought);
    PutErrand(level, OilTap + Below, Errand::CarryNamed, Doorstep,
              { .Task    = Story::LampOil,
                .Defines = Rules{ Rule::AutoStartIfNotWon,
                                  Rule::OnlyInStoryMode,
                                  Rule::LevelSuccess,
                                  Rule::HidesCarried,
                                  { Rule::SceneBeforeClose, AddPouring(level) },
                                  { Rule::SceneAfterClose, wayOut } },
                .Text    = FullFlask,
                .Title   = LampOil,
                .Beyond  = { { threshold, { DoorHalf, 0.5f, 0.2f } } } },
              "IT_FLASK");
    PutBadgers(level, runs);
    HideWhile(PutScent(level, { DoorX, 0, -PorchDepth / 2 }, isBrought), Story::Beacon.IsWon());
}

}  // namespace

void TellStory(Level& level, const Joinery& joinery)
{
    AddSneeze(level);
    PutTrail(level, Hay + Below, Find::Sneezewort, { std::begin(Sneezeworts), std::end(Sneezeworts) },
             { .Task    = Story::ClearNose,
               .Defines = Rules{ SavesByItself,
                                 Rule::AutoStartIfNotWon,
                                 Rule::OnlyInStoryMode,
                                 { Rule::SceneBeforeClose, "ATISHOO" },
                                 { Rule::OnwardTexts, OverBeam, OnPlank, InHay } },
               .Text    = StoppedNose,
               .Title   = ClearNose });
    PutChores(level, joinery);
    PutPress(level);
    PutFlask(level);
}

}  // namespace barn
