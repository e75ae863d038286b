/*
 * Builds the inn's scenes as timed scripts, from the waking on the landing to the lit beacon and
 * the closing card. AddInnScenes is the way in: it gives the level the wisp and then calls one
 * function per scene. Such a function opens a Scene under a name, brings actors of its own or
 * casts what the level already has, and strings together shots, moves, sounds and lines. Wait and
 * Say carry the scene's clock on, so steps with neither between them begin together. BEACON is
 * split into functions that share one Scene and must run in their order.
 */
#include "Levels/Inn/InnParts.h"

#include "Cast/Beasts/Moor.h"
#include "Cast/Critters/Critter.h"
#include "Cast/Critters/Wisp.h"
#include "Cast/Gander/Gander.h"
#include "Cast/Hero/Hero.h"
#include "Cast/Wagon/Wagon.h"
#include "Craft/Attach.h"
#include "Craft/Bearings.h"
#include "Craft/Scene.h"
#include "Craft/Scenery.h"
#include "Craft/Spray.h"
#include "Craft/Synth.h"
#include "Levels/Inn/InnPlan.h"
#include "Levels/Title/TitlePictures.h"
#include "Pieces/Carriables.h"
#include "Pieces/Guidance.h"
#include "Pieces/KitchenGames.h"
#include "Vocabulary/Anims.h"

using namespace Inn;

namespace {

// Numbers of the lines, as Say and SayOver take them. The first is written out and the others
// count on from it, so WhoIsInTheWay is 1561 and AllLookUp 1576. A new name put in between would
// shift those after it.
enum Line {
    WhereWeAre = 1560,
    WhoIsInTheWay,
    WhatToDo,
    SupperIsServed,
    AllAsleep,
    ButTheGander,
    Burnt,
    WispTakesLeave,
    BeaconBurns,
    WagonComes,
    VeskGreets,
    HomeAgain,
    StillAsleep,
    RoomForMore,
    NothingHoldsHim,
    GanderIsWarm,
    AllLookUp,
};

// Twenty units under the origin, where actors are parked out of the picture. One that waits here
// needs no Show to come back, just the next Place.
constexpr Vec3f Nowhere{ 0, -20, 0 };
constexpr Vec3f Neckerchief{ 0.80f, 0.10f, 0.09f };

Actor BringWisp(Scene& scene, const Vec3f& place, float heading)
{
    return scene.Bring("INN_WISP", place, heading, "INN_WISP_ANIM0");
}

/// Bells, one after the other.
writer::Sound Chime(std::initializer_list<int> keys, float beat)
{
    Synth bells;
    // std::exchange hands At the old time and then adds the beat, so the first bell rings at 0.
    // Three keys with a beat of 0.15 ring at 0, 0.15 and 0.3 s.
    float time = 0;
    for (const int key : keys)
        bells.At(std::exchange(time, time + beat)).Bell(1.4f, PitchOf(key), 0.25f);
    return bells.Once();
}

// Three lines, with a picture for each. Most points hang on Landing, ChuteHead or LongTable and
// follow them if the plan changes; the eye of the second shot is given in the level's coordinates
// and has to be moved by hand.
void AddWake(Level& inn)
{
    const Vec3f face = Landing + K_UpAxis * 0.16f, hover = Landing + Vec3f{ 0.3f, 0.24f, 0.15f }, door = ChuteHead + Vec3f{ 0, 0.4f, 0.6f };

    Scene       scene(inn, "WAKE");
    const Actor hero = scene.CastHero(), wisp = BringWisp(scene, Landing + Vec3f{ -0.8f, 0.3f, 1.6f }, K_Pi);
    scene.Place(hero, Landing, K_Pi / 2);
    scene.Shot({ face + Vec3f{ 1.3f, 0.5f, -1 }, face + Vec3f{ -0.3f, 0.2f, 0.8f } },
               { face + Vec3f{ 0.45f, 0.06f, -0.5f }, face + Vec3f{ 0.1f, 0.04f, 0.1f } }, 4);
    // The wait is as long as the wisp's flight, so that it turns to the point before his face when
    // it hovers there and not on the way.
    scene.FadeIn().Sound(Chime({ 79, 84, 88 }, 0.15f)).Move(wisp, hover, 1.2f, 0.15f).Wait(1.2f).Face(wisp, face + Vec3f{ 0, 0, -0.4f });
    scene.Say(WhereWeAre, 3);
    scene.Shot({ { 0.2f, 0.35f, 1.2f }, LongTable + K_UpAxis * 0.7f }, { { 2.6f, 0.7f, 1.1f }, LongTable + K_UpAxis * 0.7f }, 5)
        .Say(WhoIsInTheWay, 5);
    // The wisp needs 3.5 s to the head of the chute and the line lasts 4, so it is there before
    // the scene finishes.
    scene.Shot({ face + Vec3f{ -0.6f, 0.15f, -0.75f }, Vec3f::Lerp(face, door, 0.3f) })
        .Move(wisp, door, 3.5f, 0.2f)
        .Say(WhatToDo, 4)
        .Finish();
}

/// He dives through the hole that he smells the soup through.
void AddKnotHole(Level& inn)
{
    // Seconds for each part of the dive, used by the animation and by the scene's waits alike,
    // which keeps pose and path in step. He is gone at 0.5 + 0.45 + 0.2 = 1.15 s and the scene
    // ends at 1.4. The whole is longer than that, so the loop doesn't make him crouch anew.
    constexpr float crouches = 0.5f, leaps = 0.45f, slips = 0.2f, whole = 1.6f;

    Figure diver        = MakeHeroBody({ 0.80f, 0.10f, 0.09f });
    diver.Animations[0] = Repertoire(diver.Skeleton).Loop(0, whole, [=](float phase) {
        // The phase runs from 0 to 1, so this is the time since the loop began. The crouch falls
        // into the first half second; flat then goes from 0 at 0.5 s to 1 at 0.95 s.
        const float time = phase * whole, low = Bump(crouches / 2, crouches / 2, time), flat = Ease(crouches, crouches + leaps, time);
        Pose        pose = Standing();
        pose.Hips.y -= 0.03f * low;
        pose.Chest.x  = 0.4f * low;
        pose.Body.x   = 1.4f * flat;
        // While flat is 0 the arms follow the crouch with -0.5 * low, and from there they pass
        // over to 2.8, without a jump where the leap begins.
        pose.RightArm = pose.LeftArm = { std::lerp(-0.5f * low, 2.8f, flat), 0.1f, 0.2f };
        pose.InAir                   = flat;
        pose.Ears                    = flat;
        return pose;
    });

    const Vec3f hole{ KnotHole.x, 0.24f, Passage.Max.z }, foot{ KnotHole.x, 0, KnotHole.z - 0.2f };
    Scene       scene(inn, "KNOTHOLE");
    // The bundle must hold the figure before Bring asks for it by name. Its animation 0 is then
    // found under the same name with _ANIM0 behind it.
    scene.GetBundle().AddFigure("DIVING_PAKO", diver);
    const Actor pako = scene.Bring("DIVING_PAKO", foot, 0, "DIVING_PAKO_ANIM0");
    scene.Hide(scene.CastHero());
    scene.Shot({ foot + Vec3f{ -0.55f, 0.4f, -0.6f }, hole + Vec3f{ 0.05f, 0, -0.1f } }).Wait(crouches);
    // It starts with the leap, at 0.5 s, so the tone that comes 0.65 s later is heard at 1.15 s,
    // just when he is hidden behind the wall.
    scene.Sound(Synth().Whoosh(leaps + slips, 400, 1500, 0.5f).At(leaps + slips).Tone(0.12f, 300, 900, 0.6f).Once());
    // An arc to just before the hole, and then a second move without any lift, so that he slips
    // through level.
    scene.Move(pako, hole - K_ForwardAxis * 0.1f, leaps, 0.06f).Wait(leaps);
    // Behind the wall he would still throw his shadow on it.
    scene.Move(pako, hole + K_ForwardAxis * 0.3f, slips).Wait(slips).Hide(pako).Wait(0.25f).Finish();
}

/// Between the lessons and the orders: who it is that wants more.
void AddHungry(Level& inn)
{
    // ShowSleepers and AddFeast look at the same point. If the table or its seats change, the
    // three belong together.
    const Vec3f faces = LongTable + Vec3f{ 0, 0.75f, 0.3f };

    Synth drumming;
    // The drumming stops after about 2.8 s, the line after 3.2, and the camera would travel for
    // 3.7, so the picture is still moving when the scene finishes.
    for (float time = 0; time < 2.8f; time += 0.2f)
        drumming.At(time).Tone(0.07f, 170, 90, 0.35f, 0.4f);
    Scene scene(inn, "HUNGRY");
    scene.Shot({ faces + Vec3f{ 1.5f, 0.35f, -1.5f }, faces }, { faces + Vec3f{ -0.5f, 0.15f, -1.3f }, faces }, 3.7f);
    scene.FadeIn().Sound(drumming.Once(), 0.3f).Say(RoomForMore, 3.2f).Finish();
}

// Sets the picture and the snoring but doesn't wait: the caller's next line decides how long they
// last, 4 s in the feast and 3 s once the wagon has gone.
void ShowSleepers(Scene& scene)
{
    const Vec3f faces = LongTable + Vec3f{ 0, 0.75f, 0.3f };

    // One snore is a low tone from 0 to 0.8 s and a breath from 0.9 to 1.7. The second begins at
    // 1.9 and is over at 3.6, within the 4.5 s of the camera's travel.
    Synth snores;
    for (const float time : { 0.0f, 1.9f })
        snores.At(time).Tone(0.8f, 60, 75, 0.4f, 1).At(time + 0.9f).Whoosh(0.8f, 900, 500, 0.2f);
    scene.Shot({ faces + Vec3f{ 1.2f, 0.1f, -1.5f }, faces }, { faces + Vec3f{ 0.2f, 0.1f, -1.4f }, faces }, 4.5f).Sound(snores.Once());
}

// Before and after supper in one scene. Full plates give way to leftovers, and diners to sleepers,
// between FadeOut and FadeIn, where the exchange isn't seen.
void AddFeast(Level& inn)
{
    const Vec3f faces = LongTable + Vec3f{ 0, 0.75f, 0.3f }, gander = GanderBed + K_UpAxis * 0.22f;

    Scene scene(inn, "FEAST");
    scene.Shot({ faces + Vec3f{ -1.6f, 0.3f, -1.3f }, faces }, { faces + Vec3f{ 0.9f, 0.3f, -1.7f }, faces }, 2.7f);
    scene.GetBundle().AddProp("SUPPER", MakeSupper(), { .CastsShadow = false });
    const Actor              supper = scene.Bring("SUPPER", LongTable);
    const std::vector<Actor> diners = BringDiners(scene);
    // The names count from 1. Left in view, the hungry ones would be at the table together with
    // the diners that the scene brings.
    for (int seat = 1; seat <= DroverCount; ++seat)
        scene.Hide(scene.Cast("HUNGRY_DROVER" + std::to_string(seat)));
    scene.FadeIn().Sound(Chime({ 72, 76, 79, 84 }, 0.12f), 0.6f).Say(SupperIsServed, 2.2f).FadeOut();
    scene.Place(supper, Nowhere).Show(scene.Cast("LEFTOVERS"));
    // The first diner gives way to SLEEPING_DROVER1 and SNORES1, the second to those with a 2. The
    // number comes from the order of the list, so there must be a sleeper and a snore in the level
    // for every diner in it.
    for (int seat = 1; const Actor& diner : diners) {
        const std::string number = std::to_string(seat++);
        scene.Place(diner, Nowhere).Show(scene.Cast("SLEEPING_DROVER" + number)).Show(scene.Cast("SNORES" + number));
    }

    // The wait is carried out first and gives back the same scene, so the cut to the sleepers
    // comes 0.1 s after the exchange.
    ShowSleepers(scene.Wait(0.1f));
    scene.FadeIn().Say(AllAsleep, 4);
    scene.Shot({ gander + Vec3f{ 1.3f, 0.3f, -0.7f }, gander }, { gander + Vec3f{ 0.75f, 0.12f, -0.4f }, gander }, 4);
    scene.Sound(MakeHonk(), 0.3f).Say(ButTheGander, 4).Finish();
}

/// Before the flight: who it is that he flees from.
void AddRoused(Level& inn)
{
    // Directions for the whole scene: way leads from the gander's bed to the mark, side is level
    // and at right angles to it. Cameras and paths are built from them and hold wherever the two
    // places are, as long as they differ.
    const Vec3f way = Vec3f(Roused - GanderBed).Normalize(), side = K_UpAxis.Cross(way), breast = K_UpAxis * 0.35f;
    const float heading = HeadingOf(way);

    Scene       scene(inn, "ROUSED");
    const Actor hero = scene.CastHero(), gander = scene.Bring("CHASING_GANDER", GanderBed + way * 0.3f, heading, "CHASING_GANDER_ANIM0");
    // Half a turn from the gander's heading, so the two face each other until he is placed anew
    // for the run.
    scene.Place(hero, Roused, heading + K_Pi);
    scene.Shot({ GanderBed + way * 1.1f + side * 0.3f + K_UpAxis * 0.2f, GanderBed + breast },
               { GanderBed + way * 1.3f + side * 0.4f + K_UpAxis * 0.2f, GanderBed + way * 0.2f + breast }, 1.5f);
    // The gander covers 0.3 units in 0.8 s; for the other 0.7 s of the wait the camera alone
    // moves.
    scene.Sound(MakeHonk()).Move(gander, GanderBed + way * 0.6f, 0.8f, 0.2f).Wait(1.5f);
    // Past the cheese on the bench. Whether he has woken it from the mark or from beside its nest: he runs.
    scene.Place(hero, Roused - way * 0.9f, heading).Walk(hero, Roused, 1);
    // The eye is 0.8 beyond the mark and looks back, so both run towards it. He stops on the mark
    // and the gander 0.2 short of it, without touching him.
    scene.Shot({ Roused + way * 0.8f - side * 0.1f + K_UpAxis * 0.35f, Roused + K_UpAxis * 0.2f });
    scene.Sound(MakeHonk()).Move(gander, Roused - way * 0.2f, 1).Wait(1).Finish();
}

/// For who would be grey by the moon alone. It shines from when the scene shows it.
Actor CastLamp(Level& inn, Scene& scene, const Vec3f& place, const writer::Omni& light)
{
    // The light becomes a node of the level, not a part of the scene's bundle, and the flag is
    // added to those it already has. Once shown, it also lights the pictures that follow, until
    // the scene hides it.
    const Spot lamp = PutLight(inn, place, light);
    lamp->Flags |= static_cast<uint32_t>(NodeFlag::OutOfWorld);
    return scene.Cast(lamp);
}

constexpr Vec3f BesideCask{ -0.16f, 0, -0.6f };  ///< from there he sees what becomes of the gander

/// After the flight: the gander can't stop.
void SticksInCask(Scene& scene, Actor hero, Actor gander, Actor stuck)
{
    constexpr float running = 0.9f, stunned = 0.8f, cheering = 1.2f;

    // From the last point of the second flight path to the cask. That path must not be empty, and
    // its end must not be the cask itself, or there is no direction to take.
    const Vec3f finish = Flight[1].back(), way = Vec3f(StrayCask - finish).Normalize();
    const Vec3f eye = StrayCask + Vec3f{ 0.2f, 0.28f, -1.2f };

    // The chase is taken up near its end: he is 0.4 past the last point and the gander 1 before
    // it, which puts it 1.4 behind him.
    scene.Place(gander, finish - way, HeadingOf(way)).Place(hero, finish + way * 0.4f, HeadingOf(way));
    scene.Shot({ StrayCask + Vec3f{ 0.05f, 0.4f, -1.25f }, StrayCask + Vec3f{ 0.15f, 0.2f, 0 } });  // past the arch
    scene.Sound(MakeHonk()).Walk(hero, StrayCask + BesideCask, 1).Move(gander, StrayCask + way * 0.1f, running).Wait(running);
    // At the moment its run ends, the moving gander is exchanged for the stuck one. It is parked
    // and not hidden, so that TearsItselfFree gets it back with a Place.
    scene.Place(gander, Nowhere).Show(stuck);
    scene.Sound(Synth().Tone(0.25f, 140, 60, 0.9f).Hiss(0.15f, 900, 300, 0.5f).Once()).Wait(stunned);
    // The eye is both the camera's place and what he turns to, so he cheers at the viewer.
    scene.Shot({ eye, StrayCask + Vec3f{ 0.05f, 0.17f, -0.3f } }).Sound(MakeHonk(), 0.25f).Face(hero, eye);
    // The name is made of the figure's name and the animation's number, so the hero has to be cast
    // as P_PAKO_C, as AddStuck does.
    scene.Play(hero, "P_PAKO_C_ANIM" + std::to_string(Anim::Won)).Wait(cheering);
}

/// But not for long: from now on it is in the air.
void TearsItselfFree(Scene& scene, Actor hero, Actor gander, Actor stuck)
{
    // The line is laid over the first four parts, 1 + 0.4 + 0.5 + 1 = 2.9 s, and the waits up to
    // the end of the flight add up to the same. looksAfter follows when the line is over.
    constexpr float tugs = 1, tumbles = 0.4f, glares = 0.5f, soars = 1, looksAfter = 0.6f;
    constexpr float clear = 0.45f;  // all of him is out of the cask

    const Vec3f out = Vec3f(Flight[1].back() - StrayCask).Normalize(), landed = StrayCask + out * 0.55f;
    const Vec3f beholder = StrayCask + BesideCask;

    scene.Play(stuck, "STUCK_GANDER_ANIM" + std::to_string(Anim::GangAgitated0)).Face(hero, StrayCask);
    scene.Shot({ StrayCask + Vec3f{ 0.12f, 0.4f, -1.35f }, StrayCask + Vec3f{ 0.22f, 0.22f, -0.15f } });
    scene.Sound(MakeHonk(), 0.3f).SayOver(NothingHoldsHim, tugs + tumbles + glares + soars).Wait(tugs);
    scene.Sound(Synth().Tone(0.09f, 180, 700, 0.9f).At(0.05f).Tone(0.3f, 140, 60, 0.7f).Hiss(0.15f, 900, 300, 0.4f).Once());
    // Both are seen whole, from the side, face to face.
    scene.Shot({ StrayCask + Vec3f{ -0.35f, 0.38f, -1.4f }, StrayCask + Vec3f{ 0.25f, 0.25f, -0.25f } });
    // It appears 0.45 from the cask, still facing it, and is moved to 0.55 in an arc: it comes out
    // backwards. After the landing it turns to the hero.
    scene.Hide(stuck).Place(gander, StrayCask + out * clear, HeadingOf(-out)).Move(gander, landed, tumbles, 0.3f).Wait(tumbles);
    scene.Face(hero, landed).Face(gander, beholder).Sound(MakeHonk()).Wait(glares);
    // Up to the tower, where he is from now on.
    const Vec3f eye = beholder + Vec3f{ -0.35f, 0.15f, 0.3f }, above = beholder + Vec3f{ 0.75f, 0.7f, -1 };
    const Vec3f aloft = Tower + Vec3f{ 1.7f, 1.3f, 1.25f };
    scene.Face(hero, aloft).Shot({ eye, eye + Vec3f{ 0.34f, 0.45f, -0.94f } }).Sound(MakeWingbeat());
    // No time passes between the new shot and this Place, so the leap from the ground to a point
    // over his head falls on the cut.
    scene.Place(gander, above, HeadingOf(aloft - above)).Move(gander, aloft, soars).Wait(soars);
    // This picture stays until he is back in the court.
    const Vec3f ahead = Vec3f(Tower - beholder).Normalize(), face = beholder + K_UpAxis * 0.15f;
    // The eye stands 0.55 from his face on the side of the tower and looks back, while he looks at
    // the tower, so he is seen from before.
    scene.Face(hero, Tower).Shot({ face + ahead * 0.55f + K_UpAxis.Cross(ahead) * 0.2f, face }).Wait(looksAfter);
}

// Casts the actors once and lends them to both halves. The second half starts from what the first
// leaves behind: the stuck gander shown, the running one parked, and the hero beside the cask.
void AddStuck(Level& inn)
{
    const Vec3f out = Vec3f(Flight[1].back() - StrayCask).Normalize();

    Scene       scene(inn, "STUCK");
    const Actor hero = scene.CastHero("P_PAKO_C"), stuck = scene.Cast("STUCK_GANDER");
    const Actor gander  = scene.Bring("CHASING_GANDER", Nowhere, 0, "CHASING_GANDER_ANIM0");
    const Actor lantern = CastLamp(inn, scene, StrayCask + out * 0.9f + K_UpAxis * 0.8f,
                                   { .Color = { 0.45f, 0.33f, 0.2f }, .FadeStart = 0.6f, .Range = 2.4f, .OutshinesAll = true });
    // The chasing gander that the level has is hidden, as the scene moves one of its own. The
    // lantern burns through both halves and is put out at the end.
    scene.Show(lantern).Hide(scene.Cast("CHASING_GANDER")).Hide(scene.Cast("WAY_ARROWS"));
    SticksInCask(scene, hero, gander, stuck);
    TearsItselfFree(scene, hero, gander, stuck);
    scene.Hide(lantern).Finish();
}

/// Its stand is as clean as ever.
Shape MakeBurntCake()
{
    constexpr Vec4f soot{ 0.05f, 0.035f, 0.03f, 1 };
    constexpr float burnt = 0.85f;

    Shape cake = MakeBareCake();
    // Goes 85 per cent of the way to soot. A white vertex ends with a red of 0.15 + 0.85 * 0.05 =
    // 0.1925; differences between colours shrink but remain, so the cake's painting can still be
    // made out.
    for (writer::MeshVertex& vertex : cake.Mesh.Vertices)
        vertex.Color = Vec4f::Lerp(vertex.Color, soot, burnt);
    return cake;
}

void AddBurnt(Level& inn)
{
    constexpr Spray smoke{ .Looks    = Spray::Look::Puff,
                           .Color    = { 0.12f, 0.11f, 0.1f },
                           .Count    = 24,
                           .Size     = 0.16f,
                           .Growth   = 5,
                           .Speed    = 0.45f,
                           .Spread   = 0.4f,
                           .Lifetime = 2.2f,
                           .Opacity  = 0.7f };
    const Vec3f     stand = CakeTable + Vec3f{ 0, 0.6f, -0.06f }, cake = stand + K_UpAxis * 0.2f;

    OfferEffect(inn, "FX_BURNT_SUPPER", { smoke.Steady(inn) });
    // Smoke and burnt cake are put into the level itself, and this condition shows them. It
    // contains the name of the scene below, so the two have to be changed together.
    ShowWhile(inn.Put("FX_BURNT_SUPPER", cake), "R_RUNNING BURNT");
    ShowWhile(inn.Build(Unsolid(MakeBurntCake()), stand), "R_RUNNING BURNT");
    Scene scene(inn, "BURNT");
    scene.Hide(scene.Cast("CAKE"));  // that she was icing
    scene.Shot({ cake + Vec3f{ 0.3f, 0.2f, -0.55f }, cake }, { cake + Vec3f{ 0.45f, 0.3f, -0.8f }, cake + K_UpAxis * 0.2f }, 4);
    scene.Sound(Synth().Whoosh(3, 3000, 1500, 0.3f).Once()).Say(Burnt, 4).Finish();
}

// ---- The end ---------------------------------------------------------------------------------------------------------

Vec3f OnMoor(const Vec3f& place)
{
    // The height that comes in is dropped and the ground's is taken, so callers may pass a point
    // reckoned with any y.
    return { place.x, GetMoorHeight(place.x, place.z), place.z };
}

// Chooses the pose in AddRider. Waits stands and waves with the right arm; Drives sits, is grey
// and waves with the left; HoldsOn sits, leans over and doesn't wave.
enum class Rider { Waits, Drives, HoldsOn };

/// The hero's likeness, or his cousin's. They wave, until he holds on to her, who is to his left.
std::string AddRider(Bundle& bundle, const std::string& name, const Vec3f& neckerchief, Rider is)
{
    const bool isGrey = is == Rider::Drives;

    Figure rider        = MakeHeroBody(neckerchief, isGrey);
    rider.Animations[0] = Repertoire(rider.Skeleton).Loop(0, 1.2f, [is](float phase) {
        Pose pose = Standing();
        if (is != Rider::Waits) {
            pose.Hips      = { 0, -0.028f, -0.016f };
            pose.RightFoot = { { 0.008f, 0, 0.018f }, -0.7f, 0 };
            pose.LeftFoot  = { { -0.008f, 0, 0.014f }, -0.6f, 0 };
        }
        if (is == Rider::HoldsOn) {
            pose.Body.z   = -0.2f;
            pose.LeftArm  = { 0.3f, 1.45f, 0.1f };
            pose.RightArm = { 0.3f, 0.15f, 0.6f };
        } else {
            (is == Rider::Drives ? pose.LeftArm : pose.RightArm) = { 0.4f, 2 + 0.4f * Wave(2 * phase), 0.4f };
        }
        // The chest sways at the same rate as the waving arm, the tail at half of it. This holds
        // for the one who doesn't wave, too, so that he isn't stiff.
        pose.Chest.z  = 0.08f * Wave(2 * phase);
        pose.TailSide = 0.5f * Wave(phase);
        return pose;
    });
    bundle.AddFigure(name, rider);
    // Given back so that the call can stand as the first argument of Bring, with the figure
    // already in the bundle.
    return name;
}

writer::Sound MakeHoofbeats(float seconds)
{
    Synth sound;
    // Six seconds give 20 beats, the last at 5.89 s; 4.5 s give 15. The pitch wanders with the
    // time, so that the hooves don't all sound alike.
    for (float time = 0; time < seconds; time += 0.31f)
        sound.At(time).Tone(0.05f, 520 + 90 * Wave(time * 1.6f), 380, 0.25f).At(time).Bell(0.2f, 2400, 0.04f);
    return sound.Once();
}

/// He looks out over the moor, and farm after farm lights its windows: with each a bell of the song that the game begins with.
void LetMoorAnswer(Scene& scene, Actor hero)
{
    // One entry for each farm, in the order of GetFarmLight's numbers. With fewer farms than the
    // eleven entries this would not compile; any further farm would get a beat and a key of 0.
    constexpr struct {
        float Beat;  ///< until the next one
        int   Key;
    } answers[FarmCount]   = { { 0.9f, 74 },  { 0.8f, 77 }, { 0.7f, 81 }, { 0.6f, 79 }, { 0.55f, 76 }, { 0.5f, 72 },
                               { 0.45f, 74 }, { 0.4f, 77 }, { 0.4f, 81 }, { 0.4f, 84 }, { 0.4f, 86 } };
    constexpr float before = 1.6f, after = 1.8f;

    const Vec3f flame = Lamp + K_UpAxis * FlameHeight;
    Synth       bells;
    float       time = 0;
    // A second, softer bell rings twelve keys lower with each note. The time grows to 6.1 s, where
    // the closing chord is struck, and makes the shot 1.6 + 6.1 + 1.8 = 9.5 s long.
    for (const auto& [beat, key] : answers) {
        bells.At(time).Bell(2.6f, PitchOf(key), 0.2f).At(time).Bell(2, PitchOf(key - 12), 0.08f);
        time += beat;
    }
    for (const int key : { 50, 62, 69, 74, 78 })
        bells.At(time).Bell(4, PitchOf(key), 0.12f);

    scene.Face(hero, flame + Vec3f{ 5, 0, 6 });
    scene.Shot({ flame + Vec3f{ -0.75f, 0.12f, -1.5f }, flame + Vec3f{ 0.3f, -0.02f, 0.8f } },
               { flame + Vec3f{ -2.9f, 2, -4.6f }, flame + Vec3f{ 1, 0.5f, 1.6f } }, before + time + after);
    scene.Wait(before).SayOver(BeaconBurns, 5).Sound(bells.Once(), 0.8f);
    // These waits are the beats by which the bells were set, and the sound has started just before
    // the first, so window and bell come together: 1.6, 2.5 and 3.3 s into this part, and so on.
    // The chord falls on the end of the loop.
    for (int farm = 0; farm < FarmCount; ++farm)
        scene.Show(scene.Cast(GetFarmLight(farm))).Wait(answers[farm].Beat);
    scene.Wait(after);
}

/// It lands by the lamp, looks at the flame and at who has lit it, waddles up, and settles down for the night.
void WarmTheGander(Scene& scene, Actor hero, const Vec3f& stand)
{
    // It reaches its seat after 1.1 + 2 * 0.7 + 1.3 = 3.8 s. isDown lies within sits: from then on
    // the line runs over the rest of the sitting down and over the sleep, 2 + 2 = 4 s.
    constexpr float lands = 1.1f, looks = 0.7f, waddles = 1.3f, sits = 3.4f, isDown = 1.4f, sleeps = 2;

    const Vec3f seat = WarmPlace, landed = Lamp + Vec3f{ 0.66f, 0, -0.46f }, bill = landed + Around(-K_Pi / 2, 0.52f);
    // Its animation begins with the scene, and must begin anew when it sits down.
    const float downAt = scene.GetTime() + lands + 2 * looks + waddles, round = downAt / std::floor(downAt / sits);
    Figure      peaceful   = MakeGander(GanderMood::Peaceful);
    // The round is stretched until a whole number of them ends just when the gander is put on its
    // seat. If this part begins at 30 s, downAt is 33.8; nine times 3.4 fit in, and a round takes
    // 33.8 / 9, about 3.76 s. It can't be shorter than sits, and since downAt is at least 3.8, the
    // divisor is at least 1.
    peaceful.Animations[1] = MakeGanderSitDown(round);
    scene.GetBundle().AddFigure("PEACEFUL_GANDER", peaceful);
    // Four actors play one gander. Whenever one is sent to Nowhere below, the next is placed in
    // the same instant, so there is neither a gap nor a second gander in the picture.
    const Actor gander = scene.Bring("CHASING_GANDER", Nowhere, 0, "CHASING_GANDER_ANIM0"),
                calm   = scene.Bring("PEACEFUL_GANDER", Nowhere, 0, "PEACEFUL_GANDER_ANIM0"),
                seated = scene.Bring("PEACEFUL_GANDER", Nowhere, 0, "PEACEFUL_GANDER_ANIM1"),
                asleep = scene.Bring("SLEEPING_GANDER", Nowhere, WarmHeading, "SLEEPING_GANDER_ANIM0");

    const Vec3f middle = Lamp + Vec3f{ 0.34f, 0.24f, 0 }, eye = Lamp + Vec3f{ 1, 0.45f, -1.9f };
    // 3.8 + 3.4 = 7.2 s, the sum of the waits up to the next shot.
    scene.Shot({ eye, middle }, { eye + Vec3f{ -0.1f, -0.08f, 0.35f }, middle }, downAt - scene.GetTime() + sits);
    scene.Place(gander, bill + Vec3f{ 2.6f, 1.5f, 0 }, -K_Pi / 2).Sound(MakeHonk()).Sound(MakeWingbeat());
    scene.Move(gander, bill, lands, 0.15f).Wait(lands);
    scene.Place(gander, Nowhere).Place(calm, landed, -K_Pi / 2).Sound(MakeHonk(), 0.4f).Face(calm, stand).Wait(looks);
    scene.Face(calm, Lamp).Wait(looks).Move(calm, seat, waddles).Wait(waddles);
    // The hero comes nearer, too.
    scene.Place(calm, Nowhere).Place(seated, seat, WarmHeading).Walk(hero, Lamp + Vec3f{ 0.2f, 0, -0.42f }, 1).Wait(isDown);
    scene.Face(hero, seat).SayOver(GanderIsWarm, sits - isDown + sleeps).Wait(sits - isDown);
    scene.Place(seated, Nowhere).Place(asleep, seat, WarmHeading);
    scene.Shot({ seat + Vec3f{ 0.35f, 0.35f, -1.05f }, seat + Vec3f{ -0.2f, 0.17f, 0 } },
               { seat + Vec3f{ 0.3f, 0.3f, -0.9f }, seat + Vec3f{ -0.2f, 0.17f, 0 } }, sleeps);
    scene.Wait(sleeps);
}

/// Who is still about on the moor.
void WakeTheBeasts(Level& inn, Scene& scene)
{
    // A group gets 0.35 + 4 * 0.4 = 1.95 s, and three groups 5.85. Line, shots and waits are all
    // reckoned from these, so they end together.
    constexpr float until = 0.35f, beat = 0.4f;  // they move
    constexpr int   beats = 4;
    constexpr float each  = until + beats * beat;

    Bundle& own = scene.GetBundle();
    own.AddFigure("LIT_FROG", MakeFrog().Body);
    own.AddFigure("LIT_TOAD", MakeToad().Body);
    own.AddFigure("LIT_TUP", MakeTup().Body);
    own.AddFigure("LIT_SHEEP", MakeSheep());
    own.AddFigure("LIT_STOAT", MakeStoat().Body);
    own.AddFigure("LIT_MOLE", MakeMole().Body);

    // Paired with Lookouts by index: whoever changes the order there moves the beasts to another
    // place.
    const struct {
        float Away;  ///< of the eye
        int   Key;
        struct {
            const char* Name;
            float       Aside, Behind;
            uint32_t    Does;
            float       Leap   = 0;  ///< at every other beat, in turn
            float       Stride = 0;  ///< at each
            float       Turn   = 0;  ///< from the beacon
        } Beasts[3];
    } groups[std::size(Lookouts)] = {
        { 0.75f,
          74,
          { { "LIT_FROG", -0.2f, 0, Anim::Taunt, 0.12f },
            { "LIT_TOAD", 0.05f, 0.1f, Anim::Taunt, 0.05f },
            { "LIT_FROG", 0.28f, 0.02f, Anim::Taunt, 0.15f } } },
        // The ram is seen from the side: from before, his horns could be arms.
        { 1.2f,
          77,
          { { "LIT_SHEEP", -0.62f, 0.75f, Anim::Walk, 0, 0.08f },
            { "LIT_TUP", -0.05f, -0.1f, Anim::Taunt, 0, 0, 0.95f },
            { "LIT_SHEEP", 0.75f, 0.9f, Anim::Walk, 0, 0.1f } } },
        { 0.65f, 81, { { "LIT_STOAT", -0.14f, 0, Anim::Taunt }, { "LIT_MOLE", 0.16f, 0.02f, Anim::Notice }, {} } },
    };
    scene.SayOver(AllLookUp, each * std::size(groups));
    for (size_t group = 0; const auto& [away, key, beasts] : groups) {
        const Vec3f middle = Lookouts[group++], place = OnMoor(middle),
                    way = Vec3f{ Tower.x - middle.x, 0, Tower.z - middle.z }.Normalize(), side = K_UpAxis.Cross(way);
        // The light stands on the side of the beacon, which the beasts face apart from their own
        // Turn. The camera is on that side, too, and sees them lit from before.
        const Actor        light = CastLamp(inn, scene, place + way * 0.8f + K_UpAxis * 0.7f,
                                            { .Color = { 0.75f, 0.52f, 0.26f }, .FadeStart = 0.8f, .Range = 3, .OutshinesAll = true });
        std::vector<Actor> actors;
        // An empty place has no name and is passed over. Empty places must come last in a group,
        // because the loop below uses one number for both the actors and the beasts.
        for (const auto& beast : beasts)
            if (beast.Name)
                actors.push_back(scene.Bring(beast.Name, OnMoor(middle + side * beast.Aside - way * beast.Behind),
                                             HeadingOf(way) + beast.Turn, std::string(beast.Name) + "_ANIM" + std::to_string(beast.Does)));
        // Raised in proportion to the distance: 0.1125 for 0.75 and 0.18 for 1.2. The eye is at
        // the same height, so the view is level.
        const Vec3f faces = place + K_UpAxis * (0.15f * away);  // against the sky
        scene.Show(light).Shot({ faces + way * away + side * 0.2f, faces }, { faces + way * (0.8f * away), faces }, each);
        scene.Sound(Synth().Bell(2.6f, PitchOf(key), 0.25f).Bell(2, PitchOf(key - 12), 0.1f).Once()).Wait(until);
        for (int now = 0; now < beats; ++now) {
            for (size_t number = 0; number < actors.size(); ++number) {
                const auto& [name, aside, behind, does, leap, stride, turn] = beasts[number];
                // Counted from where the beast began, not from its last stop. A sheep with a
                // stride of 0.08 that starts 0.75 behind is 0.43 behind after the fourth beat.
                const float walked                                          = stride * static_cast<float>(now + 1);
                // Leapers have no stride and come down where they stood. The first and third of
                // the group leap at beats 0 and 2, the second at 1 and 3. Beasts with neither leap
                // nor stride are left to their animation.
                if (stride > 0 || (leap > 0 && (static_cast<size_t>(now) + number) % 2 == 0))
                    scene.Move(actors[number], OnMoor(middle + side * aside - way * (behind - walked)), beat, leap);
            }
            scene.Wait(beat);
        }
        scene.Hide(light);
    }
}

/// With the rush in his fist, which points where it is turned.
Pose HoldingRush(Pose pose, const Pose::Arm& arm, float forward)
{
    // The pose is a copy, so the caller's stays as it is; whatever its right arm did is replaced.
    pose.RightArm = arm;
    pose.Load     = { {}, { forward, 0, 0 }, 1, 1, 0.03f };
    return pose;
}

/// It burns where the scene puts it.
Actor CastFlame(Level& inn, Scene& scene)
{
    constexpr Spray flames{ .Color    = { 1, 0.42f, 0.1f },
                            .Count    = 30,
                            .Size     = 0.035f,
                            .Growth   = 0.25f,
                            .Speed    = 0.16f,
                            .Spread   = 0.05f,
                            .Lifetime = 0.4f,
                            .Opacity  = 0.6f,
                            .Radius   = 0.008f };
    constexpr Spray embers{ .Color = { 1, 0.7f, 0.3f }, .Count = 5, .Size = 0.008f, .Speed = 0.3f, .Spread = 0.35f, .Lifetime = 0.8f };

    OfferEffect(inn, "FX_WICK", { flames.Steady(inn), embers.Steady(inn) });
    // Parked until TouchTheWick places it on the wick; the condition ties it to the scene named
    // BEACON.
    return scene.Cast(ShowWhile(inn.Put("FX_WICK", Nowhere), "R_RUNNING BEACON"));
}

/// Where a pane is left out he leaps onto the lamp's rim, and reaches in until the wick catches.
void TouchTheWick(Level& inn, Scene& scene, Actor spark)
{
    constexpr float     looks = 1, leaps = 0.4f, lands = 0.2f, reaches = 0.5f, waits = 0.5f, burns = 1.2f;
    constexpr Pose::Arm upright{ 2, -0.9f, 0 }, stretched{ 1.25f, 1, 0 };

    const Vec3f way = Around(OpenPane), below = Lamp + way * 0.5f, rim = Lamp + way * LampRim + K_UpAxis * LampBowl;
    const Vec3f wick = Lamp + K_UpAxis * WickHeight, side = way.Cross(K_UpAxis);
    Pose        looksUp = Standing(), reachesIn = Standing();
    looksUp.Head        = { -0.35f, 0, 0 };
    reachesIn.Body      = { 0.35f, 0, 0 };
    reachesIn.Head      = { 0.15f, 0, 0 };  // he looks at the wick
    reachesIn.RightFoot = { {}, 0.5f, 0 };
    reachesIn.LeftArm   = { -0.5f, 0.7f, 0.2f };
    reachesIn.Tail      = 0.5f;
    const Pose before = HoldingRush(looksUp, upright, 0), crouches = HoldingRush(Squatting(), upright, 0),
               inTheAir = HoldingRush(Tucked(), upright, 0), there = HoldingRush(reachesIn, stretched, 1.1f);
    // Times on the animation's track: on the rim at 1.4 s, at the wick at 2.1, off again at 3.8
    // and down at 4.2. The scene's waits below arrive at the same 3.8 and 4.2. The track runs from
    // the scene's beginning, so they agree because nothing in BEACON waits before this function.
    const float up = looks + leaps, touches = up + lands + reaches, down = touches + waits + burns;
    PoseTrack   track;
    // The same pose at two times holds it. Without the second key he would begin to crouch at
    // once, and would draw back from the wick as soon as he had touched it.
    track.At(0, before).At(looks - 0.3f, before).At(looks - 0.05f, crouches).At(looks + leaps / 2, inTheAir).At(up, crouches);
    track.At(touches, there).At(down - 0.25f, there).At(down, crouches).At(down + leaps / 2, inTheAir).At(down + leaps, crouches);

    Figure lighter = MakeHeroBody(Neckerchief);
    Shape  held;
    // The skeleton needs a bone named LINK, as the result of FindBone serves as an index right
    // away.
    lighter.AddRigid(Attach(held, MakeRush(), lighter.Skeleton.Bones[static_cast<size_t>(lighter.Skeleton.FindBone("LINK"))].Place),
                     "LINK");
    lighter.Animations[0] = Repertoire(lighter.Skeleton).Once(0, track);
    scene.GetBundle().AddFigure("LIGHTING_PAKO", lighter);
    const Actor pako = scene.Bring("LIGHTING_PAKO", Nowhere, 0, "LIGHTING_PAKO_ANIM0");
    scene.Place(pako, below, OpenPane + K_Pi);

    // From beside him; then past the wick into his face.
    const Vec3f face = below + K_UpAxis * 0.17f, lit = rim + K_UpAxis * 0.12f;
    scene.Shot({ face + side * 0.75f + way * 0.25f + K_UpAxis * 0.1f, Vec3f::Lerp(face, wick, 0.4f) }).Wait(looks);
    scene.Move(pako, rim, leaps, 0.08f).Wait(leaps + lands);
    scene.Shot({ wick - way * 0.25f + side * 0.1f + K_UpAxis * 0.06f, lit }, { wick - way * 0.18f + side * 0.11f + K_UpAxis * 0.05f, lit },
               reaches + waits + burns);
    // He touches the wick at 2.1 s, but light and flame appear at 2.6: for half a second it
    // doesn't catch.
    scene.Wait(reaches + waits)
        .Show(CastLamp(inn, scene, wick + K_UpAxis * 0.1f,
                       { .Color = { 0.5f, 0.33f, 0.15f }, .FadeStart = 0.3f, .Range = 1, .OutshinesAll = true }));
    scene.Sound(Synth().Whoosh(0.9f, 500, 1500, 0.4f).Bell(2, PitchOf(72), 0.2f).Once()).Place(spark, wick).Wait(burns);
    scene.Move(pako, below, leaps, 0.08f).Wait(leaps).Hide(pako);
}

/// First over his face, then over the stones, and then the beacon looks out over the moor.
void LetTheLightGrow(Level& inn, Scene& scene, const Vec3f& face)
{
    constexpr float dawns = 1.9f, spreads = 1.3f, shines = 3;

    const Vec3f flame = Lamp + K_UpAxis * FlameHeight, way = Vec3f(flame - face).Normalize(), side = way.Cross(K_UpAxis);
    // What comes nearer grows brighter.
    const Actor glow  = CastLamp(inn, scene, face + way * 1.6f,
                                 { .Color = { 0.75f, 0.52f, 0.27f }, .FadeStart = 0.3f, .Range = 1.5f, .OutshinesAll = true }),
                blaze = CastLamp(inn, scene, face + Vec3f{ -0.3f, 6, -0.9f },
                                 { .Color = { 0.55f, 0.4f, 0.22f }, .FadeStart = 1, .Range = 6, .OutshinesAll = true });
    scene.Shot({ face + way * 0.28f + side * 0.12f, face }, { face + way * 0.22f + side * 0.09f, face }, dawns);
    scene.Show(glow).Sound(Synth().Whoosh(dawns, 200, 900, 0.7f).Bell(3, PitchOf(60)).Once(), 0.7f);
    // The glow starts 1.6 from his face, beyond its range of 1.5, and ends at 0.4. So the light on
    // him grows from nothing, though its colour stays the same.
    scene.Move(glow, face + way * 0.4f, dawns).Wait(dawns).Hide(glow);

    const Vec3f above = Lamp + Vec3f{ 0.7f, 0.95f, -1.5f }, stones = Lamp + Vec3f{ 0, 0.05f, -0.2f };
    const Vec3f end = face + Vec3f{ 0.8f, 0.1f, -1.9f };
    // One travel through three views in 1.3 + 3 = 4.3 s, so the beacon's parts light up while the
    // camera is on its way from the stones to the flame.
    scene.Shot(std::vector<Scene::View>{ { above, stones }, { Vec3f::Lerp(above, end, 0.3f), Lamp + K_UpAxis * 0.15f }, { end, flame } },
               spreads + shines);
    for (const char* part : { "BEACON_FLAME", "BEACON_GLARE", "BEACON_POOL" })
        scene.Show(scene.Cast(part));
    // The same means on a larger scale: it begins about 6.07 from his face, just out of its range
    // of 6, and sinks to about 1.18.
    scene.Show(blaze).Move(blaze, face + Vec3f{ -0.3f, 0.7f, -0.9f }, spreads).Wait(spreads);
    scene.Sound(Synth().Whoosh(1.5f, 150, 700, 0.8f).Bell(3, PitchOf(60)).Bell(3, PitchOf(67)).Bell(3, PitchOf(76)).Once(), 0.8f);
    // Its own light would leave him dark from behind, as long as he is seen from there.
    scene.Show(scene.Cast("BEACON_RAYS")).Wait(shines).Hide(blaze).Show(scene.Cast("BEACON_LIGHT"));
}

void LightTheLamp(Level& inn, Scene& scene)
{
    const Vec3f flame = Lamp + K_UpAxis * FlameHeight, stand = Lamp + Vec3f{ -0.1f, 0, -0.55f }, face = stand + K_UpAxis * 0.17f;

    // On the side that is seen.
    const Actor rush = CastLamp(inn, scene, face + Vec3f{ 0.25f, 0.18f, -0.4f },
                                { .Color = { 0.3f, 0.2f, 0.1f }, .FadeStart = 0.4f, .Range = 1.1f, .OutshinesAll = true });
    scene.Show(rush);

    // The rush lights the wick; but that alone is a candle, and no beacon. He holds one that leans towards the lamp.
    const Vec3f paw  = stand + Vec3f{ 0.05f, 0.05f, -0.01f };
    const Quat  lean = Quat::SetAxisAngle(0.5f, { 1, 0, 0 });
    Shape       held;
    scene.GetBundle().AddProp("HELD_RUSH", Unsolid(Attach(held, MakeRush(), {}, lean)), { .CastsShadow = false });
    const Actor hero = scene.CastHero(), wisp = BringWisp(scene, Nowhere, -K_Pi / 2), torch = scene.Bring("HELD_RUSH", paw),
                spark = CastFlame(inn, scene);
    // Both are out of sight while LIGHTING_PAKO climbs with a rush of his own. That one is hidden
    // at the end of TouchTheWick, and these are shown in the same instant.
    scene.Hide(hero).Hide(torch);
    TouchTheWick(inn, scene, spark);
    scene.Show(hero).Show(torch).Place(hero, stand, K_Pi / 2);
    scene.Shot({ face + Vec3f{ 0.3f, 0.02f, -0.62f }, face + Vec3f{ 0.12f, 0.07f, 0 } });
    scene.Place(wisp, face + Vec3f{ 1.1f, 0.35f, 0 }, -K_Pi / 2);
    scene.Move(wisp, face + Vec3f{ 0.28f, 0.06f, 0 }, 1.2f).Wait(1.2f).Face(wisp, face + Vec3f{ 0, 0, -0.3f }).Say(WispTakesLeave, 4);
    const Vec3f near = face + Vec3f{ 0.3f, 0.02f, -0.62f };
    scene.Shot({ near, face + Vec3f{ 0.12f, 0.07f, 0 } }, { near + Vec3f{ 0, -0.05f, -0.1f }, flame - K_UpAxis * 0.08f }, 1.5f);
    // The six bells are 0.22 s apart, so the last rings at 1.1 s, before the wisp reaches the
    // flame at 1.5.
    scene.Sound(Chime({ 72, 76, 79, 84, 88, 91 }, 0.22f)).Face(hero, Lamp).Move(wisp, flame, 1.5f, 0.25f).Wait(1.5f);
    scene.Hide(wisp).Hide(spark).Hide(rush).Hide(torch);  // the rush burns with it
    LetTheLightGrow(inn, scene, face);
    WarmTheGander(scene, hero, stand);
    // WarmTheGander has walked him nearer to the bird; he has to be back here for LetMoorAnswer,
    // which turns him but doesn't place him.
    scene.Place(hero, stand, K_Pi / 2);
    WakeTheBeasts(inn, scene);
    LetMoorAnswer(scene, hero);
}

Vec3f OnRoad(float x)
{
    return { x, GetMoorHeight(x, RoadZ) + 0.02f, RoadZ };
}

/// It comes from the higher x, stops at the gate, and goes on.
void BringTheWagon(Level& inn, Scene& scene)
{
    // The far ends of the road are reckoned as pace times seconds, so the wagon keeps WagonPace
    // along x both ways, even if coming or going is changed.
    constexpr float heading = -K_Pi / 2, coming = 6, looksUp = 0.5f, hop = 0.8f, together = 2.9f, going = 4.5f;
    constexpr int   leapsForJoy = 8;
    // The seat's z becomes -x because the wagon heads for lower x; another heading would need
    // other offsets. The riders are actors of their own, so both moves of the wagon are repeated
    // for them with these offsets and the same seconds.
    constexpr Vec3f driver{ -WagonSeat.z, WagonSeat.y, 0.04f }, passenger = driver + Vec3f{ 0, 0, -0.095f };
    const Vec3f     halt = OnRoad(GateX + 1.2f), far = OnRoad(halt.x + WagonPace * coming), away = OnRoad(halt.x - WagonPace * going);
    const Vec3f     wayside = halt + Vec3f{ driver.x - 0.4f, 0, -1.1f }, flame = Lamp + K_UpAxis * FlameHeight;

    Bundle& own = scene.GetBundle();
    own.AddFigure("WAGON", MakeWagon(), { .CastsShadow = false });
    const auto bringRider = [&](const std::string& name, const Vec3f& neckerchief, const Vec3f& place, Rider is) {
        const Actor rider = scene.Bring(AddRider(own, name, neckerchief, is), Nowhere, K_Pi, name + "_ANIM0");
        scene.Place(rider, place, K_Pi);
        return rider;
    };
    // Nowhere before they come: the beacon has shown all of the road.
    const Actor rolling  = scene.Bring("WAGON", Nowhere, heading, "WAGON_ANIM1"),
                standing = scene.Bring("WAGON", Nowhere, heading, "WAGON_ANIM0");
    scene.Place(rolling, far, heading);
    const Actor vesk   = bringRider("RIDING_VESK", { 0.10f, 0.35f, 0.80f }, far + driver, Rider::Drives);
    const Actor pako   = bringRider("WAITING_PAKO", Neckerchief, wayside, Rider::Waits),
                seated = bringRider("RIDING_PAKO", Neckerchief, Nowhere, Rider::HoldsOn);
    scene.Hide(scene.Cast("P_PAKO"));  // by the lamp, which is still to be seen

    scene.Shot({ halt + Vec3f{ 0.5f, 0.5f, -2 }, far + K_UpAxis * 0.8f },
               { halt + Vec3f{ -1.5f, 0.7f, -3.6f }, halt + Vec3f{ -0.6f, 0.85f, 0 } }, coming);
    scene.Sound(MakeHoofbeats(coming)).Move(rolling, halt, coming).Move(vesk, halt + driver, coming).Face(pako, far).Wait(1);
    scene.SayOver(WagonComes, coming - 1);
    // He is moved to where he already stands, so just the lift of 0.08 shows. Eight leaps of 5 / 8
    // = 0.625 s fill the five seconds left of the wagon's coming and end as it halts.
    for (int leap = 0; leap < leapsForJoy; ++leap)
        scene.Move(pako, wayside, (coming - 1) / leapsForJoy, 0.08f).Wait((coming - 1) / leapsForJoy);
    // The rolling wagon is hidden where it has stopped and stays there, so that a Show is enough
    // when they set off.
    scene.Hide(rolling).Place(standing, halt, heading).Face(vesk, wayside);
    // Her, with the beacon behind her; then him in the light of the wagon's lamps, with the wagon behind him.
    const Vec3f cousin = halt + driver + K_UpAxis * 0.12f, greeted = wayside + Vec3f{ -0.38f, 0.12f, -0.2f };
    const Vec3f beside = cousin + Vec3f{ -0.06f, 0.01f, 0 };
    const Actor lamps  = CastLamp(inn, scene, greeted + Vec3f{ 0, 0.2f, 0.1f },
                                  { .Color = { 0.6f, 0.4f, 0.2f }, .FadeStart = 0.5f, .Range = 1.6f, .OutshinesAll = true });
    // The four seconds of the line cover two pictures, 2.5 s of her and 1.5 of him.
    scene.Face(pako, Vec3f::Lerp(greeted, cousin, 0.3f)).SayOver(VeskGreets, 4);
    scene.Shot({ beside + Vec3f{ -0.06f, 0.02f, -0.36f }, beside }, { beside + Vec3f{ -0.05f, 0.02f, -0.31f }, beside }, 2.5f).Wait(2.5f);
    scene.Show(lamps).Shot({ greeted, wayside + K_UpAxis * 0.16f }).Sound(Chime({ 79, 84 }, 0.1f)).Wait(1.5f);

    // His last hop, from the road up to her: the eye goes along. Then side by side on the bench, seen over the pony's back.
    const Vec3f faces = halt + Vec3f::Lerp(driver, passenger, 0.5f) + K_UpAxis * 0.11f, eye = faces + Vec3f{ -0.55f, 0.14f, -0.13f };
    const Vec3f below = wayside + Vec3f{ -0.6f, 0.16f, -0.3f }, face = wayside + K_UpAxis * 0.16f;
    scene.Face(pako, halt + passenger).SayOver(HomeAgain, looksUp + hop + together).Shot({ below, face }).Wait(looksUp);
    const Vec3f highest = Vec3f::Lerp(wayside, halt + passenger, 0.5f) + K_UpAxis * 0.35f, along = highest + Vec3f{ -0.95f, -0.1f, -0.45f };
    // One move of 0.8 s under two shots of 0.4: the eye follows him to the top of the arc, and
    // then down to the seat.
    scene.Move(pako, halt + passenger, hop, 0.25f).Shot({ below, face }, { along, highest }, hop / 2).Wait(hop / 2);
    scene.Shot({ along, highest }, { along, halt + passenger + K_UpAxis * 0.1f }, hop / 2).Wait(hop / 2);
    scene.Shot({ eye, faces }, { faces + Vec3f{ -0.42f, 0.12f, -0.1f }, faces }, together);
    // The one who waves gives way to the one who holds on just as the picture changes.
    scene.Hide(lamps).Hide(pako).Place(seated, halt + passenger, K_Pi);
    scene.Face(vesk, Vec3f::Lerp(eye, halt + passenger, 0.4f)).Face(seated, Vec3f::Lerp(eye, halt + driver, 0.4f)).Wait(together);

    scene.Hide(standing).Show(rolling).Sound(MakeHoofbeats(going));
    // The fair's barrel organ, below what is said.
    scene.Sound(Chime({ 67, 72, 76, 72, 74, 77, 76, 72, 74, 71, 72, 76, 79, 84 }, 0.27f), 0.45f);
    scene.Move(rolling, away, going).Move(vesk, away + driver, going).Move(seated, away + passenger, going);
    scene.Shot({ halt + Vec3f{ -2.5f, 0.7f, -3 }, halt + Vec3f{ -1, 1.2f, 0 } },
               { halt + Vec3f{ -2, 1.5f, -7.5f }, flame + Vec3f{ -5, -1.2f, 0 } }, going);
    scene.Wait(going).Hide(rolling).Hide(vesk).Hide(seated);
    ShowSleepers(scene);
    scene.Say(StillAsleep, 3);
}

/// Large letters in the sky over the beacon and the farms, beside the moon, with the night drawn over all of it.
void ShowTheEnd(Scene& scene)
{
    constexpr float near = 0.5f, halfWidth = 0.23f, overHorizon = 0.075f, veil = 0.05f, seconds = 4;

    Bundle&          own   = scene.GetBundle();
    // The veil's material is a copy taken before the letters get their white, so it stays dark and
    // differs by its opacity.
    writer::Material unlit = Cutout(), night = unlit;
    unlit.Color = night.Color = {};
    unlit.SecondColor         = { 1, 1, 1 };
    night.Opacity             = 0.12f;
    AddPainted(own, "THE_END", PaintTheEnd(), unlit);
    writer::AddMaterial(own.File, "NIGHT_VEIL", night);

    const Vec3f flame = Lamp + K_UpAxis * FlameHeight, eye = flame + Vec3f{ -0.7f, 1.55f, -4.7f };
    const Vec3f way = Vec3f(flame + Vec3f{ 0, 1.3f, 0 } - eye).Normalize(), left = K_UpAxis.Cross(way).Normalize(), up = way.Cross(left);
    // Makes a function from sheet coordinates to points relative to the eye: u from 0 to 1 runs
    // from left to right, v from top to bottom. For the letters half the height is 0.23 / 4 =
    // 0.0575 and they are raised by 0.075, so they reach from 0.0175 to 0.1325 above the middle of
    // the view.
    const auto  card = [&](float halfAcross, float halfDown, float away, float above = 0) {
        return [=](float u, float v) { return left * (halfAcross * (1 - 2 * u)) + up * (above + halfDown * (1 - 2 * v)) + way * away; };
    };
    Shape sheets;
    // The veil hangs at 0.55 and the letters at 0.5, so it darkens the landscape behind them and
    // not the letters.
    sheets.Use("NIGHT_VEIL").Sheet(1, 1, { 1, 1 }, card(2, 2, near + veil));
    sheets.Use("THE_END").Sheet(1, 1, { 1, 1 }, card(halfWidth, halfWidth / 4, near, overHorizon));
    own.AddProp("END_CARD", Unsolid(sheets), { .CastsShadow = false });

    const Actor end = scene.Bring("END_CARD", Nowhere);
    // The card was built around the eye as its origin, so it must be placed exactly there and seen
    // along way.
    scene.FadeOut().Place(end, eye).Shot({ eye, eye + way });
    scene.FadeIn().Sound(Chime({ 60, 67, 72, 76, 79, 84 }, 0.2f)).Wait(seconds);
}

// The parts lean on one another: the wagon's pictures show the beacon that LightTheLamp has lit,
// and ShowTheEnd begins by fading out the last picture before it.
void AddBeacon(Level& inn)
{
    Scene scene(inn, "BEACON");
    LightTheLamp(inn, scene);
    BringTheWagon(inn, scene);
    ShowTheEnd(scene);
    scene.Finish();
}

}  // namespace

void AddInnScenes(Level& inn)
{
    // AddWake and AddBeacon both bring the wisp by this name, so it belongs to the level and is
    // added before either of them runs.
    inn.AddFigure("INN_WISP", MakeWisp(), { .CastsShadow = false });
    inn.Offer("INN_WISP");  // else nothing holds it until a scene is loaded
    AddWake(inn);
    AddFeast(inn);
    AddBurnt(inn);
    AddBeacon(inn);
    AddKnotHole(inn);
    AddHungry(inn);
    AddRoused(inn);
    AddStuck(inn);
}
