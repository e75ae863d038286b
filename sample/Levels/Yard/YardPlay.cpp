// What there is to do in the yard: running, jumping, things to push and break.

#include "Levels/Yard/YardParts.h"

#include "Animation/KeyMessages.h"
#include "Cast/Critters/Critter.h"
#include "Collision/SurfaceFlag.h"
#include "Craft/Attach.h"
#include "Craft/Bearings.h"
#include "Craft/Noise.h"
#include "Craft/Repertoire.h"
#include "Craft/Scenery.h"
#include "Craft/Synth.h"
#include "Levels/Story.h"
#include "Levels/Yard/Bellflowers.h"
#include "Levels/Yard/Burrows.h"
#include "Levels/Yard/Chicks.h"
#include "Levels/Yard/Frogs.h"
#include "Levels/Yard/Hill.h"
#include "Levels/Yard/PondScene.h"
#include "Levels/Yard/StubbornHen.h"
#include "Levels/Yard/Weathercock.h"
#include "Levels/Yard/YardPlan.h"
#include "Levels/Yard/YardThings.h"
#include "Pieces/Bodies.h"
#include "Pieces/Carriables.h"
#include "Pieces/Climbing.h"
#include "Pieces/DeathStage.h"
#include "Pieces/Enemies.h"
#include "Pieces/Flocks.h"
#include "Pieces/Greenery.h"
#include "Pieces/Ground.h"
#include "Pieces/GroundCover.h"
#include "Pieces/Guidance.h"
#include "Pieces/Hazards.h"
#include "Pieces/Leaps.h"
#include "Pieces/Missions.h"
#include "Pieces/Pickups.h"
#include "Pieces/Rides.h"
#include "Pieces/Rocks.h"
#include "Pieces/Springs.h"
#include "Pieces/Struck.h"
#include "Pieces/Trails.h"
#include "Pieces/Waypoints.h"
#include "Vocabulary/Texts.h"
#include "Writer/Effects.h"

namespace {

enum Text {
    Apples = 2010,
    LookOut,
    FetchWick,
    ToBarn,
    ToSheepwash,
    ToInn,
    AboutCrates,
    AboutPond,
    FrogsRace = 2018,
    AboutLedges,
    Breakfast = 2021,
    NewWick,
    AboutSpoon,
    AboutLog,
    AboutDash,
    AboutHeight,
    AboutPostHen,
    BarnGateIsOpen,
    MoorGateIsOpen,
    AboutBeetle,
    AboutHen,
    AboutStoat,
    AboutStars,
    WhatIsLeft,
    AboutHill,
    AboutRace,
    BroughtHome,
    BlueFrog = 2039
};
/// Of an enemy before the fight and in its beginning, and of how to get on.
const std::string ToldAtOnce = ToldOnce + ";TEXT_AT_ONCE";

enum Line { WickIsSeen = 1530, BarnIsOpen, MoorIsOpen, HensThanks, WickIsStolen = 1537 };

constexpr char TheftScene[] = "WICKSEEN";
/// After the thief, or on his way home: what else there is to know can wait.
constexpr char HuntsForWick[] = "M_RUNNING MISSION_SWITCH2";

Vec3f Above(float x, float z, float height)
{
    return OnGround(x, z) + K_UpAxis * height;
}

constexpr int LastPost = 3;

/// The top of a perch, from 0 to the last: each is higher than the one before.
Vec3f PostTop(int post)
{
    constexpr Vec2f apart{ 0.52f, -0.2f };
    constexpr float lowest = 0.3f, rise = 0.14f;

    const float step = static_cast<float>(post);
    return Above(FirstPost.x + apart.x * step, FirstPost.y + apart.y * step, lowest + rise * step);
}

/// Open once that is done; but not to who hunts for plums, or runs a race. With a scene, one sees it swing out of the yard.
void PutWayOut(Level& yard, const Vec3f& place, float heading, const Quest& task, float width, const std::string& scene = "")
{
    const Spot gate = PutGate(yard, place, heading, task.IsWon(), width);
    const Spot leaf =
        scene.empty() ? gate : PutOpeningLeaf(yard, place, heading, task.IsWon(), width, scene, std::copysign(1.5f, -place.x));
    for (const Quest& game : { Story::YardPlums, Story::Race }) {
        gate.Define("UNHIDE_" + game.IsRunning());
        if (!scene.empty())
            leaf.Define("HIDE_" + game.IsRunning());
    }
}

void PutWaysInAndOut(Level& yard)
{
    constexpr float inside = HalfYard - 0.9f, gate = HalfYard + 0.12f, exit = HalfYard + 0.7f;
    const Vec3f     flag = OnGround(0.2f, 0.2f);  // its cloth isn't before the eye of who climbs the posts

    yard.StartAt(OnGround(0, -3));
    yard.StartAt(OnGround(inside, BarnLane), -QuarterTurn, "MB");
    yard.StartAt(OnGround(-inside, MoorLane), QuarterTurn, "SW");
    const Vec3f fromInn = OnGround(0.1f, 1.2f);
    yard.StartAt(fromInn, K_Pi, "KN");
    ShowWhile(PutEvent(yard, fromInn, { 0.8f, 0.6f, 0.8f }, BroughtHome).Define(ToldOnce), Story::Beacon.IsWon());

    PutWayOut(yard, OnGround(gate, BarnLane), QuarterTurn, Story::NewWick, 2 * LaneHalf, "BARNOPEN");
    PutExit(yard, OnGround(exit, BarnLane), QuarterTurn, "MB");
    PutGateHint(yard, OnGround(HalfYard - 0.3f, BarnLane + 0.65f), -QuarterTurn, { "FLASK", ToBarn }, BarnGateIsOpen,
                Story::NewWick.IsWon());

    PutWayOut(yard, OnGround(-gate, MoorLane), QuarterTurn, Story::LampOil, 2 * LaneHalf, "MOOROPEN");
    PutExit(yard, OnGround(-exit, MoorLane), -QuarterTurn, "SW");
    PutGateHint(yard, OnGround(0.3f - HalfYard, MoorLane - 0.65f), QuarterTurn, { "SHEEP", ToSheepwash }, MoorGateIsOpen,
                Story::LampOil.IsWon());

    // Through the house, and on to the inn.
    ShowWhile(PutDoorOut(yard, { HouseDoor.x, TerraceHeight, HouseDoor.y - 0.1f }, 0, "KN").Define("WITHMENU"), Story::Raft.IsWon())
        .Define("HIDE_" + Story::YardPlums.IsRunning() + ";HIDE_" + Story::Race.IsRunning());
    PutHint(yard, { HouseDoor.x - 0.75f, TerraceHeight, HouseDoor.y - 0.3f }, K_Pi, { "LAMP3", ToInn },
            State::Wait);  // it stops nobody who runs by

    PutSavePoint(yard, OnGround(Lantern.x, Lantern.y));
    PutHint(yard, OnGround(-1.65f, -1.9f), K_Pi, { "LANTERN", AboutSaving });
    PutCheckpoint(yard, flag, 0, 1, 0.1f);  // on the way of the race
    // Before breakfast he has enough to read.
    ShowWhile(PutEvent(yard, flag, { 1, 0.6f, 0.3f }, AboutDash, {}, State::Dash).Define(ToldOnce), Story::NewWick.IsRunning());
    PutDeathStage(yard);
}

/// Whoever runs along there slides past, to the left of that line, and isn't caught behind it. Who falls in walks out.
void CloseNook(Level& yard, const Places& line, float height)
{
    const Vec3f up = K_UpAxis * height;
    for (size_t i = 1; i < line.size(); ++i) {
        const Vec3f way = line[i] - line[i - 1];
        yard.Build(Shape().Use(OfferUnseen(yard)).Quad({}, way, way + up, up), line[i - 1]);
    }
}

/// Behind them the eye would have no room, and the ball would be lost.
void CloseOffHives(Level& yard)
{
    constexpr float besideBench = 0.4f, half = 0.05f, left = Hives.x - HivesBenchHalf, right = Hives.x + HivesBenchHalf;

    CloseNook(yard,
              { OnGround(left - besideBench, -HalfYard), OnGround(left, Hives.y), OnGround(right, Hives.y),
                OnGround(right + besideBench, -HalfYard) },
              WallHeight);
    Shape filling;
    for (float x = left - besideBench + 3 * half; x < right + besideBench - 2 * half; x += 2 * half) {
        const float beside = K_MaxFloat(K_MaxFloat(left - x, x - right) + half, 0);
        const float depth  = (Hives.y + HalfYard) * (1 - beside / besideBench);
        filling.At({ x, 0, -HalfYard }).Core({ -half, 0, 0 }, { half, WallHeight, depth });
    }
    yard.Build(filling);
}

constexpr Vec3f LogSign{ -1.35f, 0, 1.76f };

/// The tightest line around them in which nobody is caught. It runs by growing headings.
Places WrapAround(Places points)
{
    const auto bendsIn = [](const Vec3f& a, const Vec3f& b, const Vec3f& c) {
        return (b.x - a.x) * (c.z - b.z) - (b.z - a.z) * (c.x - b.x) >= 0;
    };
    std::ranges::sort(points, {}, [](const Vec3f& point) { return std::pair(point.x, point.z); });
    Places line;
    for (int there = 0; there < 2; ++there) {  // and back on the other side
        const size_t start = line.size();
        for (const Vec3f& point : points) {
            while (line.size() > start + 1 && bendsIn(line.end()[-2], line.back(), point))
                line.pop_back();
            line.push_back(point);
        }
        line.pop_back();
        std::ranges::reverse(points);
    }
    line.push_back(line.front());
    return line;
}

/// He can't jump with the wick in his paws: between two stones, or beside the steps, he would be held.
void LeadPastStones(Level& yard)
{
    constexpr float height = 0.12f, board = 0.1f, clear = 0.015f;

    Places shore{ LogSign + Vec3f{ 0, 0, board }, LogSign - Vec3f{ 0, 0, board } };
    for (const Shape& stones : MakeShore())
        for (const writer::MeshVertex& vertex : stones.Mesh.Vertices)
            shore.push_back(vertex.Position);
    Places round = WrapAround(shore);
    for (Vec3f& place : round) {
        const Vec3f out = place + Around(HeadingOf(place - PondPlace), clear);
        place           = OnGround(out.x, out.z);
    }
    PutFender(yard, round, height);
    PutFender(yard, { OnGround(StepsWidth.x, 1.74f), OnGround(MountingStone.x + 0.06f, StepsEdge) }, height);
}

/// Up onto the terrace, below the apple: who comes from the pond sees where it goes up.
void PutMountingStone(Level& yard)
{
    // As far as the bucket, so that nobody is caught between the two; and no lower, or his nose would lead him up here before he has been
    // on the log.
    constexpr Vec3f half{ 0.26f, 0.21f, 0.09f };

    Shape stone;
    AddRock(stone, {}, half, 0.8f, 5, 0.5f);
    yard.Build(stone.Core(half * -0.85f, half * 0.85f), OnGround(MountingStone.x, MountingStone.y));
}

/// Whoever slips off the log, or jumps past it, is back in the air.
void PutLilyPads(Level& yard)
{
    for (const Vec2f& pad : LilyPads)
        PutLilyPad(yard, { pad.x, WaterLevel, pad.y }, 5 * pad.x);
}

void PutBreakfast(Level& yard)
{
    const std::vector<Vec3f> apples  = GetApplePlaces();
    const Vec3f              guarded = OnGround(BeetlePlace.x, BeetlePlace.y);

    const Spot breakfast = PutHarvest(
        yard, Below, Find::Apple, apples, OnGround(AppleBasket.x, AppleBasket.y),
        { .Task = Story::Breakfast,
          .Defines =
              Rules{ SavesByItself, Rule::AutoStartIfNotWon, Rule::OnlyInStoryMode, Rule::KillsEnemiesIfWon, { Rule::VisibleFinds, 5 } },
          .Text  = Apples,
          .Title = Breakfast });
    constexpr Vec3f toSpoon{ -0.3f, 0, 0 };  // there it notices him, and not as far as where he gets up
    // The first foe that he meets: it is slow, and lies on its back for long, right before him.
    LimitSight(PutBeetle(breakfast, guarded - Below).Define("DONTSAVE;SPEED 0.4;DAZED 6;PUNCH_EJECT 0.15 0.1"), toSpoon, { 1.5f, 0.6f, 1 });
    // Not to who is at the spoon already.
    constexpr Vec3f beforeSpoon{ -0.3f, 0, -0.15f };
    TellUntilGone(ShowWhile(PutEvent(yard, guarded + beforeSpoon, { 1.5f, 0.6f, 0.8f }, AboutBeetle).Define(ToldAtOnce),
                            Story::Breakfast.IsRunning()),
                  "HARVEST3");
    PutFrogs(yard, breakfast);
    // She has found the first one before him.
    ShowWhile(PutHen(yard, apples.front() + Vec3f{ 0.15f, 0, 0 }, QuarterTurn).Named("EARLY_HEN"), Story::Breakfast.IsRunning());
    PutLife(yard, OnGround(1.6f, -2.9f));  // the sixth thing to find, as ever: old saved games know those after it by their number
    for (const auto& [x, z] : { Trampoline, SecondTrampoline })  // who races would dash against them
        HideWhile(PutToadstool(yard, OnGround(x, z)), Story::Race.IsRunning());
    PutTrunk(yard, LogFrom, LogTo, LogRadius).Named("Log");
    PutLilyPads(yard);
    // Two who begin their hunt there run up and down between the gate and the house.
    PutCatapult(yard, OnGround(PondSpoon.x, PondSpoon.y), { LilyPads[1].x, WaterLevel, LilyPads[1].y }, 1.6f, "LAUNCHED_FROM_STORY")
        .Named("POND_SPOON");
    PutMountingStone(yard);
    const Vec3f rim = OnGround(LogSign.x, LogSign.z);  // he runs past it, and sees the log
    HideWhile(PutHint(yard, rim, K_Pi / 2, { "LOG", AboutLog }, State::WaitBeamRun), Story::Breakfast.IsRunning());
    ShowWhile(PutEvent(yard, rim, { 0.6f, 0.6f, 0.6f }, AboutLog, {}, State::WaitBeamRun).Define(ToldAtOnce + ";TEXT_ON_SIGN"),
              Story::Breakfast.IsRunning());
}

/// The thief is quicker than he who has just caught sight of it: from behind the tree, and off along the shore.
void AddTheft(Level& yard, const Vec3f& wick)
{
    constexpr float look = 2.3f, rush = 0.45f, snatch = 0.25f, flight = 1.1f, after = 0.4f;  // seconds
    constexpr Vec3f mouth{ 0, 0.06f, -0.135f }, away{ 0, 0, -1.5f };

    Scene       scene(yard, TheftScene);
    const Vec3f beside = wick - K_ForwardAxis * mouth.z;
    const Actor coil   = scene.Bring("IT_WICK", wick);
    const Actor thief  = scene.Bring("E_STOAT", Below, 0, "E_STOAT_ANIM" + std::to_string(Anim::Run));
    scene.Face(scene.Cast("P_PAKO"), OnGround(Spoon.x, Spoon.y));  // that throws him there: with the key ahead he jumps into it
    scene.Shot({ wick + Vec3f{ 2.2f, 0.9f, 0.1f }, wick }, { wick + Vec3f{ 0.55f, 0.2f, 0.1f }, wick + K_UpAxis * 0.05f }, look);
    scene.Sound(Synth().Bell(0.9f, PitchOf(79), 0.2f).At(0.14f).Bell(1.2f, PitchOf(84), 0.2f).Once()).SayOver(WickIsSeen, look);
    scene.Wait(look).Place(thief, wick + K_ForwardAxis * 0.9f, K_Pi).Move(thief, beside, rush).Wait(rush);
    scene.Sound(Synth().Tone(0.12f, 900, 1500, 0.4f).At(0.14f).Tone(0.16f, 1200, 700, 0.35f).Once());
    scene.SayOver(WickIsStolen, snatch + flight + after).Move(coil, beside + mouth, snatch).Wait(snatch);
    scene.Shot({ wick + Vec3f{ 0.05f, 0.45f, 0.5f }, beside + away / 2 });
    scene.Move(thief, beside + away, flight).Move(coil, beside + away + mouth, flight).Wait(flight + after).Finish();
}

/// Petals and bells over the flag, when he is home with the wick.
void PutWelcome(Level& yard, const std::string& won)
{
    constexpr float high = 0.45f;

    Spray petals{ .Looks    = Spray::Look::Leaf,
                  .Color    = { 1, 0.8f, 0.2f },
                  .Count    = 45,
                  .Size     = 0.035f,
                  .Speed    = 1.5f,
                  .Spread   = 1,
                  .Lifetime = 2.2f,
                  .Gravity  = 0.9f };
    Spray others = petals;
    others.Color = { 0.95f, 0.35f, 0.5f };
    writer::AddParticles(yard.File, "WELCOME", { .Emitters = { petals.Burst(yard), others.Burst(yard) } });
    Synth bells;
    for (float time = 0; const int key : { 72, 76, 79, 84, 88 })
        bells.At(std::exchange(time, time + 0.09f)).Bell(1.4f, PitchOf(key), 0.25f);
    writer::AddSound(yard.File, "WELCOME_BELLS", bells.Once());
    for (const float aside : { -0.35f, 0.35f }) {
        const Vec3f place = Above(WickGoal.x + aside, WickGoal.y, high);
        const Spot  burst = yard.Put("WELCOME", place);
        burst.Animate({ .Duration   = 0.1f,
                        .Position   = { { 0, place } },
                        .Messages   = { { 0.01f, MsgRestartEmitter }, SoundKey(0.01f, "WELCOME_BELLS") },
                        .AutoStart  = false,
                        .PlaysOnce  = true,
                        .NeverAgain = true });
        burst.Define("CONDITION_OBJECT;STARTANIM_" + won);
    }
}

/// Then hens flutter down onto the terrace, and dance in a row: they are clear of him, from whichever side he has come.
void LetHensCheer(Level& yard, const std::string& won)
{
    constexpr int   hens = 5, hops = 16;
    constexpr float height = 0.08f, hop = 0.34f, fall = 0.55f;
    constexpr float apart = 0.3f, forward = 0.015f, aside = 0.008f;
    constexpr Vec3f sky{ 0, 2.4f, 0 };

    yard.AddFigure("CHEERING_HEN", MakeHen());
    writer::AddSound(yard.File, "HENS_CHEER",
                     Synth()
                         .Tone(0.07f, 620, 520, 0.35f, 0.6f)
                         .At(0.1f)
                         .Tone(0.07f, 640, 540, 0.35f, 0.6f)
                         .At(0.2f)
                         .Tone(0.3f, 600, 1100, 0.4f, 0.6f)
                         .Once());
    for (int hen = 0; hen < hens; ++hen) {
        // Towards him, and a little to and fro: they look where they hop.
        const auto at = [&](int step) {
            const float row = apart * (static_cast<float>(hen) - 0.5f * (hens - 1));
            return Vec3f{ WickGoal.x + row + ((step + hen) % 2 ? aside : -aside), TerraceHeight,
                          StepsEdge + forward * static_cast<float>(hops + 3 - step) };
        };
        std::vector<Leap> dance{ { at(0) + sky, 0, 0.02f }, { at(0), 0, fall, 0, 0.12f * static_cast<float>(hen), "HENS_CHEER" } };
        for (int step = 1; step <= hops; ++step)
            dance.push_back({ at(step), height, hop, 0, 0, step % 6 == hen ? "HENS_CHEER" : "" });
        dance.push_back({ at(hops) + sky, 0, fall });
        dance.push_back({ at(0) + Gone, 0, 0.02f });
        const Spot dancer = yard.Put("CHEERING_HEN", at(0) + Gone);
        dancer.Animate(Hop(at(0) + Gone, dance));
        dancer.Define("HIDEBYRTC;CONDITION_OBJECT;STARTANIM_" + won);
    }
}

/// Hens leave him their perches, and watch him from the swing. While he is to jump from the highest into the spoon, no other one catches
/// him.
void PutPosts(Level& yard, const std::string& toSpoon)
{
    constexpr Vec2f amongPosts{ 2.5f, 0 };

    const Vec3f        flock = OnGround(amongPosts.x, amongPosts.y);
    std::vector<Roost> hens;
    for (int post = 0; post <= LastPost; ++post) {
        const float step  = static_cast<float>(post);
        const Vec3f perch = PostTop(post), foot = OnGround(perch.x, perch.z);
        PutPerchPost(yard, foot, perch.y - foot.y, post < LastPost ? toSpoon : "", post == LastPost)
            .Named("Post" + std::to_string(post + 1));
        if (post < LastPost)
            hens.push_back(
                { perch - flock, OnGround(SwingPlace.x - 0.3f + 0.2f * step, SwingPlace.y) + K_UpAxis * (SwingHeight + 0.036f) - flock });
    }
    PutHint(yard, OnGround(FirstPost.x + 0.3f, FirstPost.y + 0.3f), K_Pi - 0.9f, { "LEAP", AboutHeight }, State::DoubleJump);
    PutGrouse(yard, flock, { 2.6f, 1.2f, 2.6f }, hens);
}

void PutStory(Level& yard)
{
    AddPondScene(yard);
    PutCheck(yard, Below, { 0.1f, 0.1f, 0.1f }, 1,
             Rules{ Rule::AutoStart, Rule::OnlyInStoryMode, { Rule::StartMovie, "INTRO" }, { Rule::StartScene, "POND" } });

    PutBreakfast(yard);

    const Vec3f       wick       = OnGround(WickPlace.x, WickPlace.y), barnGate{ HalfYard, 0.4f, BarnLane };
    const std::string barnIsOpen = AddGlimpse(yard, "BARNOPEN", { { 3.05f, 0.95f, -2.95f }, barnGate },
                                              { { 3.3f, 0.4f, BarnLane }, barnGate }, BarnIsOpen);  // past the swing

    const Spot errands = PutErrands(
        yard, Below,
        { .Task    = Story::NewWick,
          .Defines = Rules{ Rule::AutoStartIfNotWon, Rule::OnlyInStoryMode, Rule::LevelSuccess, { Rule::SceneAfterClose, barnIsOpen } },
          .Title   = NewWick });
    const Spot lookOut =
        PutErrand(errands, {}, Errand::Perch, PostTop(LastPost) - Below, { .Number = 1, .Text = LookOut, .IsPart = true }).Mission;
    const std::string              looksOut = "M_RUNNING " + lookOut->OwnName;
    const std::vector<std::string> flutters =
        PutStubbornHen(yard, PostTop(LastPost), PostTop(LastPost - 1), looksOut, "M_WON " + lookOut->OwnName);
    ShowWhile(PutEvent(yard, PostTop(LastPost - 1) - K_UpAxis * 0.1f, { 0.7f, 0.6f, 0.5f }, AboutPostHen, flutters).Define(ToldAtOnce),
              looksOut);
    const Spot fetch = PutErrand(errands, {}, Errand::CarryOwn, OnGround(WickGoal.x, WickGoal.y) - Below,
                                 { .Number  = 2,
                                   .Defines = Rules{ Rule::HidesCarried, Rule::KillsEnemiesIfWon, { Rule::StartScene, TheftScene } },
                                   .Text    = FetchWick,
                                   .IsPart  = true,
                                   .Beyond  = MakeRoundBoxes(0.5f) })  // also for who runs close past it
                           .Mission;
    ShowWhile(PutCarriable(fetch, Carriable::Wick, wick - Below), "M_RUNNING " + fetch->OwnName);
    PutPosts(yard, "M_RUNNING " + fetch->OwnName);
    // Out of reach of who comes flying over the pond, along its shore, right through the ducks and the hens, and back.
    std::vector<Vec3f> dens, holes;
    for (const auto& [x, z] : StoatsWay)
        dens.push_back(OnGround(x, z) - Below);
    for (const auto& [x, z] : StoatsHoles)
        holes.push_back(OnGround(x, z) - Below);
    PutBurrows(yard, "M_RUNNING " + fetch->OwnName);
    // Two blows: one for each theft.
    PutRunawayStoat(fetch, wick - Below + Vec3f{ 0, 0, -0.2f }, "IT_WICK", dens, holes)
        .Define("DONTSAVE;FORCED;SPEED 2.5;DAZED 5;PUNCH_IMPACT 0.5;THIEF_ATTACK 0.45;TT " + std::to_string(AboutStoat));
    AddTheft(yard, wick);
    PutWelcome(yard, "M_WON " + fetch->OwnName);
    LetHensCheer(yard, "M_WON " + fetch->OwnName);

    PutCatapult(yard, OnGround(Spoon.x, Spoon.y), OnGround(BeyondPond.x, BeyondPond.y), 1.8f).Named("Spoon");
    PutHint(yard, OnGround(Spoon.x + 0.75f, Spoon.y + 0.3f), K_Pi, { "SPOON", AboutSpoon }, State::Wait);  // who passes has just read it
}

/// Once, as soon as he is back from the barn with the oil.
void PutWayOn(Level& yard)
{
    constexpr Vec3f gate{ -HalfYard, 0.4f, MoorLane };

    const std::string scene =
        AddGlimpse(yard, "MOOROPEN", { { 2, 0.7f, BarnLane }, gate }, { { -3.2f, 0.4f, MoorLane + 0.3f }, gate }, MoorIsOpen);
    const Spot check = PutCheck(yard, { 3.9f, -0.2f, BarnLane }, { 1.2f, 1.5f, 2 * (HalfYard + BarnLane) }, 2,
                                Rules{ Rule::StartEvenIfBlocked, Rule::OnlyInStoryMode, { Rule::StartScene, scene } });
    ShowWhile(check, Story::LampOil.IsWon());
}

/// The promised toadstool shoots up, and the chicks hop round it.
std::string AddThanks(Level& yard, Spot toadstool)
{
    constexpr int   chicks = 5, hops = 10;
    constexpr float stillness = 1, growth = 0.35f, hop = 0.45f;  // seconds
    constexpr float around = 0.32f, below = 0.25f;

    const Vec3f place = toadstool->Position;
    Scene       scene(yard, "THANKS");
    const Actor cap   = scene.Cast(toadstool);
    const auto  stand = [&](float chick) { return place + Around(2 * K_Pi * chick / chicks, around); };
    const Actor hen   = scene.Cast("E_HEN");
    scene.Place(cap, place - K_UpAxis * below).Face(scene.Cast("P_PAKO"), place);
    scene.Place(hen, place + Vec3f{ 0.05f, 0, 0.5f }, K_Pi);  // else she might stand where it grows
    scene.Shot({ place + Vec3f{ -0.98f, 0.5f, -0.76f }, place }, { place + Vec3f{ -0.75f, 0.4f, -0.6f }, place + K_UpAxis * 0.08f }, 3);
    std::vector<Actor> dancers;
    for (int chick = 0; chick < chicks; ++chick)
        dancers.push_back(scene.Bring("IT_CHICK", stand(static_cast<float>(chick))));
    scene.Wait(stillness);
    scene.Sound(
        Synth().Tone(0.35f, 160, 620, 0.5f, 0.35f).At(0.25f).Bell(0.9f, PitchOf(79), 0.2f).At(0.4f).Bell(1.2f, PitchOf(84), 0.2f).Once());
    scene.Move(cap, place, growth, 0.06f).Wait(growth).SayOver(HensThanks, hops * hop);
    for (float step = 0.5f; step <= 0.5f * hops; step += 0.5f) {
        for (float chick = 0; const Actor dancer : dancers)
            scene.Move(dancer, stand(chick++ + step), hop, 0.07f);
        scene.Wait(hop);
    }
    scene.Finish();
    return "THANKS";
}

void PutAsides(Level& yard)
{
    const Spot colony = PutColony(yard, OnGround(HenHouse.x, HenHouse.y), GetChickPlaces());
    // Between the coop and the wall there is only a bush.
    constexpr float half = 0.15f, coop = HenHouse.x + half;
    CloseNook(yard, { OnGround(HalfYard, HenHouse.y - half), OnGround(coop, HenHouse.y - half) }, WallHeight);
    CloseNook(yard, { OnGround(coop, HenHouse.y + half), OnGround(HalfYard, HenHouse.y + half) }, WallHeight);
    CloseOffHives(yard);
    yard.Declare("UnlockNeed ABILITY LONGJUMP MISSION " + Story::StrayChicks.GetLine());
    const Spot toadstool = PutToadstool(yard, OnGround(HensToadstool.x, HensToadstool.y), Toadstool::Amber).Named("HENS_TOADSTOOL");
    ShowWhile(toadstool, Story::StrayChicks.IsOver());  // it grows before his eyes, and not while he still cheers
    colony.Define(Rules{ SavesByItself, { Rule::SceneAfterClose, AddThanks(yard, toadstool) } });
    PutChicksAtHome(yard);

    constexpr float timeToBeat = 8.75f, mastersTime = 7.75f;
    const Spot      race =
        PutLap(yard, OnGround(RaceRing.x, RaceRing.y), GetRaceFlags(),
               { .Task    = Story::Race,
                 .Defines = Rules{ Rule::OnlyInStoryMode, { Rule::TimeToBeat, timeToBeat, mastersTime }, { Rule::Rival, BlueFrog } },
                 .Text    = AboutRace,
                 .Title   = FrogsRace });
    PutCatapult(yard, OnGround(RaceSpoon.x, RaceSpoon.y), OnGround(BeyondPond.x, BeyondPond.y), 1.3f, "M_RUNNING " + race->OwnName)
        .Named("RACE_SPOON");
    // Whoever doesn't trust himself to hit it runs round the vegetables.
    PutCatapult(yard, OnGround(DaringSpoon.x, DaringSpoon.y), GetRaceFlags().back(), 0.5f, "M_RUNNING " + race->OwnName)
        .Named("DARING_SPOON");
    // It is the way on: nobody squeezes through between the pond and the terrace.
    const Places fence{ OnGround(-1.27f, 2.52f), OnGround(-1.75f, 2.02f) };
    for (const Spot part : { PutFender(yard, fence, 1.2f), yard.Build(MakeRails(fence[0], fence[1])) })
        ShowWhile(part, "M_RUNNING " + race->OwnName);
    PutRival(yard, race, timeToBeat);
    constexpr float aboveGrass = 0.02f;
    const auto      chalk      = [&](std::initializer_list<Vec2f> way) {
        Places places;
        for (const auto& [x, z] : way)
            places.push_back(OnGround(x, z) + K_UpAxis * aboveGrass - race->Position);
        PutArrows(race, places);
    };
    chalk({ { 0.87f, -3.2f }, { 0.95f, -1.75f }, { -0.2f, 0.47f } });
    chalk({ { -4.1f, 2 }, { -4.35f, 1 }, { -4.3f, -0.3f }, { -3.9f, -0.95f }, { -1.55f, -3.2f } });
    chalk({ { -4.3f, -0.35f }, { DaringSpoon.x, DaringSpoon.y + 0.3f } });
    // Before the wall that he is thrown towards: the way turns there.
    const Vec3f atWall = OnGround(-4.55f, 2.65f);
    PutArrowBoard(race, atWall, K_Pi);
    const Spot hunt    = PutMatch(yard, {}, GetPlumPlaces()).Define("AT_ONCE 2");
    Places     perches = GetPlumPerches();
    for (int post = 0; post < LastPost; ++post)
        perches.push_back({ PostTop(post).x, PostTop(LastPost).y, PostTop(post).z });  // nobody reaches them from the ground
    PutPerches(hunt, perches);
    PutMischief(yard, hunt, OnGround(2.5f, -2.8f), { OnGround(0.1f, -1.9f), OnGround(1.1f, 1), OnGround(-2.6f, -1.7f) });
}

/// Out through the gate, with a star at each corner.
Places GetWayUpTheHill()
{
    return { OnGround(-0.2f, -5.9f), OnGround(0.9f, -10), OnGround(1.9f, -13.8f) };
}

/// Between a block and the corner, as high as that: who runs on from it doesn't fall behind it. It fades before the eye.
void PutHedge(Level& yard, const Vec3f& min, const Vec3f& max)
{
    constexpr float clump = 0.15f, apart = 0.2f, sinksIn = 0.03f;
    constexpr Vec3f shade{ 0.25f, 0.4f, 0.15f };

    const Vec3f size = max - min;
    Shape       hedge;
    hedge.Use("LEAVES", 0.25f).Tint(shade, 0.5f).Box({}, { size.x, size.y - clump, size.z });
    Attach(hedge, MakeIvy(size.x, size.y, 4, true), { size.x / 2, 0, size.z });
    uint32_t seed = 0;
    for (float x = clump; x < size.x; x += apart)
        for (float z = clump; z < size.z; z += apart)
            Attach(hedge, MakeBush(clump, ++seed), { x, size.y - clump, z });
    hedge.Mesh.Spheres.clear();
    hedge.Mesh.Boxes = { { { {}, size - K_UpAxis * sinksIn }, SurfaceFlag::Solid } };
    yard.Build(Unsolid(hedge), min);
}

/// A block before the wall, with coping, moss on its top and ivy at its sides: from afar, too, one sees that it is no part of that.
void PutPlatform(Level& yard, const Vec3f& foot)
{
    constexpr Vec3f size{ 0.7f, 0.5f, 0.85f };  // so low that also a second jump that comes late brings him up
    constexpr float course = 0.05f, over = 0.012f, hair = 0.002f, half = size.x / 2;
    constexpr float leaf = 0.08f;  // none hangs past an edge

    PutLedge(yard, foot, size, K_Pi);
    const Vec3f top{ 0, size.y, 0 };
    Shape       dress;
    dress.Use("STONE", 0.3f)
        .Tint({ 0.9f, 0.85f, 0.7f }, 0.5f)
        .Box({ -half - over, top.y - course, -over }, { half + over, top.y + hair, size.z });
    dress.Use("LAWN").Tint({}, 0).Box({ 0.08f - half, top.y, 0.08f }, { half - 0.08f, top.y + 2 * hair, size.z });
    for (const float side : { -1.0f, 1.0f })
        Attach(dress, MakeIvy(size.z - 2 * leaf, size.y - course - leaf, side < 0 ? 3 : 5), { side * (half + hair), 0, size.z / 2 },
               TurnedTo(-side * QuarterTurn));
    dress.Mesh.Boxes.push_back({ { { -half, 0, 0 }, { half, size.y, size.z } }, SurfaceFlag::StopsCamera });  // it is too large to fade
    yard.Build(Unsolid(dress), foot, K_Pi);
}

void PutStarsAndToys(Level& yard)
{
    Places stars = GetWayUpTheHill();
    for (const float x : { 1.2f, 1.8f, 2.4f })
        stars.push_back({ x, TerraceHeight, 2.8f });
    for (const float around : { 3.6f, 4.2f, 4.8f })  // along the shore
        stars.push_back(OnGround(PondPlace.x + 1.7f * std::sin(around), PondPlace.z + 1.7f * std::cos(around)));
    for (const Vec3f& high : { Above(LastSunflower.x, LastSunflower.y, SunflowerHeight), Above(2.9f, -3.2f, 0.8f), Above(4.3f, 0.4f, 0.8f),
                               Above(WoodPile.x - 0.6f, WoodPile.y, 0.6f), Above(-3.9f, -4.4f, 0.58f),
                               Above(SwingPlace.x, SwingPlace.y, 0.35f), Vec3f{ PondPlace.x, 0.05f, PondPlace.z - 0.5f } })
        stars.push_back(high);
    const Spot        hunt      = PutStarHunt(yard, stars);
    const std::string isHuntWon = "M_WON " + hunt->OwnName;
    // Below the terrace, where three of them lie in a row with a chick behind. That there is the chick comes first: it overrules all
    // before.
    const Spot told = TellUntilGone(PutEvent(yard, OnGround(1.1f, 1.3f), { 1.6f, 0.6f, 1.4f }, AboutStars).Define(ToldAtOnce), "CHICK4");
    for (const std::string& otherwise : { Story::Breakfast.IsRunning(), std::string(HuntsForWick), Story::NewWick.IsWon(), isHuntWon })
        HideWhile(told, otherwise);
    // On the way to the barn.
    HideWhile(PutReminder(yard, OnGround(1.6f, -0.6f), { 3, 0.6f, 3 }, WhatIsLeft, Story::NewWick, Story::LampOil).Define("TEXT_AT_ONCE"),
              isHuntWon);
    HideWhile(PutEvent(yard, OnGround(0, GateLine), { 2 * GateHalf, 0.6f, 2 * GateReach }, AboutHill).Define(ToldOnce),
              Story::YardPlums.IsRunning());

    for (const Stash& stash : GetStashes())
        PutStash(hunt, stash);
    PutLife(PutPot(yard, OnGround(-1.75f, 4.2f)), { -0.3f, 0, 0 });
    PutHint(yard, OnGround(1.9f, 1.8f), K_Pi, { "CRATE", AboutCrates }, State::Punch);

    yard.Build(MakeWoodPile(), OnGround(WoodPile.x, WoodPile.y));
    for (const float before : { 1.2f, 0.6f, 0.0f })
        PutSunflower(yard, OnGround(LastSunflower.x, LastSunflower.y - before),
                     Story::YardPlums.IsRunning());  // each would hold who runs there
    PutPlatform(yard, OnGround(-3.9f, -4.1f));
    PutHedge(yard, { -HalfYard, 0, -HalfYard }, { -4.25f, 0.5f, -4.25f });
    // Who jumps at the terrace a little too low catches its edge, too; but nobody on its steps.
    for (const auto& [left, right] : { std::pair{ HouseLeft - TerraceBeside, StepsWidth.x }, { StepsWidth.y, HouseRight + TerraceBeside } })
        PutRim(yard, { (left + right) / 2, TerraceHeight, (StepsEdge + HouseFront) / 2 }, right - left, HouseFront - StepsEdge);
    PutHint(yard, OnGround(-3.35f, -3.85f), 0, { "LEAP", AboutLedges }, State::Grab);
    PutToadstool(yard, OnGround(TreeToadstool.x, TreeToadstool.y));
    PutNettles(yard, OnGround(-3.3f, 4.4f), 0.3f);
    PutHint(yard, OnGround(-2.85f, 4.1f), K_Pi, { "NETTLE", TextId::HurtByNettles });
    constexpr Vec2f inCorner{ 3.98f, 4.38f };  // beyond the chick: who runs out, towards the eye, doesn't see what is before him
    PutNettles(yard, OnGround(inCorner.x, inCorner.y));
    // To who comes near, and not only to who has stopped at their signs, or been stung.
    for (const auto& [x, z] : { Vec2f{ -3.3f, 4.4f }, inCorner })
        PutEvent(yard, OnGround(x, z), { 2.4f, 0.6f, 2.4f }, TextId::HurtByNettles).Define(ToldAtOnce);
    PutHint(yard, OnGround(4.6f, 3.4f), K_Pi, { "NETTLE", TextId::HurtByNettles });
    PutReeds(yard, OnGround(-4, 1.9f), 0.3f);
    LeadPastStones(yard);
    // Whoever wants to read it may. It warns who comes by, until he has been over the log.
    constexpr Vec2f pondSign{ -1, 0.1f };
    PutHint(yard, OnGround(pondSign.x, pondSign.y), K_Pi / 2, { "DROP", AboutPond }, State::Wait);
    HideWhile(PutEvent(yard, OnGround(pondSign.x, pondSign.y), { 0.9f, 0.6f, 0.9f }, AboutPond, {}, State::ImpactWater).Define(ToldOnce),
              "O_HIDDEN HARVEST4");
    HideWhile(PutLife(yard, OnGround(-4.5f, 0.8f)), Story::Race.IsRunning());  // it would come before the eye of who runs past
    AddGroundCover(yard);
}

/// What stands there answers whoever strikes it.
void PutAnswers(Level& yard)
{
    const Answer rustles{ Synth().Tone(0.08f, 130, 80, 0.4f).Whoosh(0.9f, 2400, 4200, 0.35f),
                          { .Looks    = Spray::Look::Leaf,
                            .Color    = { 0.35f, 0.55f, 0.15f },
                            .Count    = 18,
                            .Size     = 0.04f,
                            .Speed    = 1.3f,
                            .Spread   = 0.7f,
                            .Lifetime = 2,
                            .Gravity  = 1.2f } };
    for (const auto& [x, z] : { Vec2f{ -3.8f, 3.4f }, { 4.2f, -3.9f } })
        PutStruck(yard, "TREE_TRUNK", OnGround(x, z), { 0.2f, 0.3f, 0.2f }, rustles);
    PutStruck(yard, "LAMP_POST", OnGround(LampPlace.x, LampPlace.y), { 0.15f, 0.3f, 0.15f },
              { Synth().Bell(1.6f, 523, 0.4f).Bell(1.1f, 1318, 0.15f), { .Count = 5, .Size = 0.02f } });
    PutStruck(yard, "FULL_BUCKET", OnGround(StepsWidth.x - 0.11f, StepsEdge - 0.11f), { 0.15f, 0.15f, 0.15f },
              { Synth().Bell(0.5f, 880, 0.35f).At(0.05f).Hiss(0.25f, 1700, 700, 0.25f),
                { .Looks = Spray::Look::Chip, .Color = { 0.75f, 0.9f, 1 }, .Size = 0.014f, .Speed = 0.9f, .Gravity = 3 } });
    // Somebody sleeps late.
    PutStruck(yard, "HOUSE_DOOR", { HouseDoor.x, TerraceHeight, HouseDoor.y - 0.1f }, { 0.5f, 0.3f, 0.3f },
              { Synth()
                    .Tone(0.08f, 180, 120, 0.5f, 0.3f)
                    .At(0.17f)
                    .Tone(0.08f, 180, 120, 0.5f, 0.3f)
                    .At(0.9f)
                    .Whoosh(1.2f, 160, 420, 0.5f)
                    .At(2.2f)
                    .Whoosh(0.9f, 700, 300, 0.25f),
                { .Looks = Spray::Look::Puff, .Count = 3, .Size = 0.03f, .Opacity = 0.4f } });
}

/// In the middle of the flight over the pond; on the bar of the swing, which is a leap from the last perch; on the scarecrow's hat; on the
/// back of the bench on the hill; and in each tree. Whoever knocks at the door too early gets the cheese thrown at him.
void PutGoldenPlums(Level& yard)
{
    constexpr float bar = SwingHeight + 0.036f, hat = 0.86f;
    constexpr Vec3f benchBack{ 0, 0.42f, -0.16f };
    constexpr char  isMatch[] = "LAUNCHED_FROM_MENU";  // other plums count there

    for (const auto& [x, z, aside] : { Vec3f{ -3.8f, 3.4f, 0.4f }, { 4.2f, -3.9f, -0.4f } })
        PutGoldenPlum(HideWhile(PutSecret(yard, OnGround(x, z)), isMatch), { aside, -SecretHeight, 0 });
    PutLife(PutSecret(yard, { HouseDoor.x, TerraceHeight, HouseDoor.y - 0.1f }), { 0.35f, -SecretHeight, -0.3f });

    const Vec3f swing = OnGround(SwingPlace.x, SwingPlace.y);
    PutRim(yard, swing + K_UpAxis * bar, 0.85f, 0.1f);
    for (const Vec3f& place :
         { Vec3f{ -0.36f, 1.9f, 1.44f }, swing + Vec3f{ 0.32f, bar, 0 }, Above(Scarecrow.x, Scarecrow.y, hat), GetHillBench() + benchBack })
        HideWhile(PutGoldenPlum(yard, place), isMatch);
}

void PutLivestock(Level& yard)
{
    // The stoat runs right through them.
    const Vec3f mother = OnGround(HensLawn.x, HensLawn.y);
    PutAngryHen(yard, mother, { 0.45f, 0.6f, 0.45f });  // and lets pass who goes to the barn
    HideWhile(PutEvent(yard, mother, { 1.7f, 0.6f, 1.7f }, AboutHen).Define(ToldOnce), HuntsForWick);
    for (const auto& [x, z, heading] : { Vec3f{ -0.55f, 0.35f, 1 }, { 0.5f, 0.5f, 2.4f }, { 0.15f, -0.55f, 4 } })
        PutHen(yard, OnGround(HensLawn.x + x, HensLawn.y + z), heading);

    constexpr int corners = 12;
    Places        round;
    for (int corner = 0; corner < corners; ++corner) {
        const float around = 2 * K_Pi * static_cast<float>(corner) / corners;
        round.push_back({ -1.9f + 0.9f * std::sin(around), 0.03f, -1.45f + 0.55f * std::cos(around) });
    }
    // Behind the walls.
    for (const auto& [x, z, heading] : { Vec3f{ 6.5f, 2.5f, 0.6f },
                                         { 7.5f, 1.9f, 4 },
                                         { 6.1f, -4.6f, 2 },
                                         { 1.6f, 6.7f, 5 },
                                         { 2.4f, 7.3f, 2.2f },
                                         { -2, 6.3f, 1 },
                                         { -6.3f, 1.9f, 3.6f },
                                         { -7.1f, 0.9f, 0.4f },
                                         { -6.4f, -3.4f, 5.4f } })
        PutSheep(yard, OnGround(x, z), heading);
    PutDucks(yard, round);
    PutShyDuck(yard, OnGround(-2.6f, 3), K_Pi);

    constexpr Vec3f toHives{ 0, HiveBench, -0.45f };
    PutBees(yard, OnGround(Hives.x, Hives.y + 0.6f), { 1.6f, 0.6f, 1 },
            { toHives, toHives + Vec3f{ HivesApart, 0, 0 }, toHives - Vec3f{ HivesApart, 0, 0 } });
}

/// A fence that only they meet runs along the walls, and across the ways out.
void PutThingsThatRoll(Level& yard)
{
    constexpr int   patches = 30;
    constexpr float foot = -0.5f, height = 4;
    constexpr Vec3f corners[] = {
        { -HalfYard, foot, HalfYard }, { HalfYard, foot, HalfYard }, { HalfYard, foot, -HalfYard }, { -HalfYard, foot, -HalfYard }
    };

    PutBodyFloor(yard, patches, patches,
                 [](float across, float along) { return OnGround((2 * across - 1) * HalfYard, (2 * along - 1) * HalfYard); });
    for (size_t i = 0; i < std::size(corners); ++i)
        PutBodyFloor(yard, 1, 1, [&](float along, float up) {
            return Vec3f::Lerp(corners[i], corners[(i + 1) % std::size(corners)], along) + K_UpAxis * (height * up);
        });
    PutFootball(yard, OnGround(1.4f, -0.6f));
    PutBarrel(yard, OnGround(3.5f, 1.7f));
    PutCask(yard, OnGround(3.6f, 0.9f), 1);
}

/// The lawn, without what one has to go round.
std::optional<Vec3f> FindLawn(float x, float z)
{
    constexpr float room = 0.25f, wall = HalfYard - room;
    constexpr struct {
        Vec2f Middle;
        float Radius;
    } obstacles[] = {
        { { PondPlace.x, PondPlace.z }, PondRadius },
        { { -3.8f, 3.4f }, 0.15f },
        { { 4.2f, -3.9f }, 0.15f },
        { { WoodPile.x, WoodPile.y }, 0.4f },
        { { -1.8f, -4.5f }, 0.3f },
        { { -3.9f, -4.1f }, 0.4f },
        { { -4.6f, -4.4f }, 0.45f },
        { { BehindPond.x, BehindPond.y }, 0.1f },
        { { 4.1f, 4.8f }, 0.4f },
        { { -1.52f, 4.8f }, 0.3f },
        { { SwingPlace.x, SwingPlace.y }, 0.45f },
        { { LampPlace.x, LampPlace.y }, 0.05f },
        { { Trampoline.x, Trampoline.y }, 0.1f },
        { { SecondTrampoline.x, SecondTrampoline.y }, 0.1f },
        { { Spoon.x, Spoon.y }, 0.3f },
        { { PondSpoon.x, PondSpoon.y }, 0.3f },
        { { Hives.x, Hives.y }, 0.4f },
        { { VegetableBed.x, VegetableBed.y + 0.25f }, 0.4f },
        { { HenHouse.x, HenHouse.y }, 0.3f },
    };
    const bool isBesideHouse = z < 1.7f || x < HouseLeft - 0.5f || x > HouseRight + 0.35f;
    const bool isFree        = std::ranges::none_of(
               obstacles, [&](const auto& obstacle) { return std::hypot(x - obstacle.Middle.x, z - obstacle.Middle.y) < obstacle.Radius + room; });
    const bool isInCorner = std::abs(x) + std::abs(z) > 2 * HalfYard - 1.15f;
    return std::abs(x) < wall && std::abs(z) < wall && isBesideHouse && isFree && !isInCorner ? std::optional(OnGround(x, z))
                                                                                              : std::nullopt;
}

/// For his nose: across the lawn, and out to all that it may lead to.
void LayTrails(Level& yard)
{
    constexpr float terrace = HouseFront - 0.4f, besideHens = HenHouse.x - 0.35f;

    const Vec3f middle = OnGround(0, -0.6f), gate = OnGround(0, -3), shore = OnGround(-4.3f, -0.6f), crossing = OnGround(1.6f, -1.4f);
    std::vector<Vec3f> upTheHill{ gate };
    std::ranges::copy(GetWayUpTheHill(), std::back_inserter(upTheHill));
    AddWays(yard,
            { upTheHill,
              { gate, middle, OnGround(WickGoal.x, WickGoal.y), OnGround(-0.75f, 1.65f), OnGround(-1.15f, 2), OnGround(-1.55f, 2.5f),
                OnGround(-2.4f, 3.1f) },
              { OnGround(LogFrom.x + 0.35f, LogFrom.z), LogFrom, (LogFrom + LogTo) / 2 },
              { middle, shore, OnGround(-4.4f, 2.4f) },
              { shore, OnGround(-4.3f, MoorLane), OnGround(-HalfYard - 0.5f, MoorLane) },
              { middle, crossing, gate, OnGround(WoodPile.x + 1, WoodPile.y + 0.3f) },
              { crossing, OnGround(2.6f, BarnLane), OnGround(HalfYard + 0.5f, BarnLane) },
              { OnGround(besideHens, HenHouse.y - 0.8f), OnGround(besideHens, HenHouse.y + 0.8f) },
              { OnGround(WickGoal.x, WickGoal.y), { WickGoal.x, TerraceHeight, terrace } },
              { { HouseLeft + 0.1f, TerraceHeight, terrace }, { HouseRight, TerraceHeight, terrace } } },
            { { { -HalfYard, -HalfYard }, { HalfYard, HalfYard }, FindLawn } },
            { { OnGround(FirstPost.x - 0.2f, FirstPost.y + 0.15f), PostTop(0), PostTop(1), PostTop(2), PostTop(3) },
              { OnGround(Spoon.x + 0.6f, Spoon.y), OnGround(Spoon.x, Spoon.y), OnGround(BeyondPond.x, BeyondPond.y) },
              { OnGround(PondSpoon.x + 0.25f, PondSpoon.y + 0.3f), OnGround(PondSpoon.x, PondSpoon.y), GetApplePlaces()[2] } });
}

void PutFence(Level& yard, const Places& way)
{
    const Places posts = SetPosts(way);
    for (size_t i = 1; i < posts.size(); ++i)
        BuildInPlace(yard, MakeRails(OnGround(posts[i - 1].x, posts[i - 1].z), OnGround(posts[i].x, posts[i].z)));
}

/// With rails outside, and along the outer edge of the walls. Those turn in beside each gate: nobody gets past it from up there.
void FenceIn(Level& yard)
{
    constexpr float edge = HalfYard + 0.25f, lane = HalfYard + 1.3f, front = -HalfYard - 0.3f;
    constexpr float gate = GateHalf + 0.3f, inner = HalfYard, wallEnd = LaneHalf + 0.12f;

    Places outline{ OnGround(-gate, front), OnGround(-1.9f, -8), OnGround(-1.5f, -15.3f),
                    OnGround(4.5f, -15.3f), OnGround(4.5f, -9),  OnGround(gate, front) };
    PutFence(yard, outline);

    const std::vector<Vec2f> walls[] = {
        { { gate, -inner }, { gate, -edge }, { edge, -edge }, { edge, BarnLane - wallEnd }, { inner, BarnLane - wallEnd } },
        { { inner, BarnLane + wallEnd },
          { edge, BarnLane + wallEnd },
          { edge, edge },
          { -edge, edge },
          { -edge, MoorLane + wallEnd },
          { -inner, MoorLane + wallEnd } },
        { { -inner, MoorLane - wallEnd }, { -edge, MoorLane - wallEnd }, { -edge, -edge }, { -gate, -edge }, { -gate, -inner } },
    };
    const std::vector<Vec2f> lanes[] = { { { lane, BarnLane - LaneHalf }, { lane, BarnLane + LaneHalf } },
                                         { { -lane, MoorLane + LaneHalf }, { -lane, MoorLane - LaneHalf } },
                                         {} };
    for (size_t i = 0; i < std::size(walls); ++i) {
        Places rail;
        for (const auto& [x, z] : walls[i])
            rail.push_back({ x, WallHeight + 0.08f, z });
        PutRails(yard, SetPosts(rail), { .Heights = { 0.09f, 0.18f, 0.27f }, .PostHeight = 0.3f });  // he looks up to it
        for (const std::vector<Vec2f>& way : { walls[i], lanes[i] })
            for (const auto& [x, z] : way)
                outline.push_back(OnGround(x, z));
    }
    PutBounds(yard, outline);

    // Nobody leaps over the bushes into a corner.
    constexpr float across = 0.45f;
    for (const float x : { -inner, inner })
        for (const float z : { -inner, inner })
            PutRailing(yard, { { x - std::copysign(across, x), 0, z }, { x, 0, z - std::copysign(across, z) } }, WallHeight);
}

/// Before the corner's bed, for who has come so far for the chick.
void PutPrizeBehindPond(Level& yard)
{
    const Spot pot = HideWhile(PutPot(yard, OnGround(BehindPond.x, BehindPond.y)), Story::YardPlums.IsRunning());
    PutGoldenPlum(pot, { -0.25f, 0, -0.15f });
}

}  // namespace

void FurnishYard(Level& yard)
{
    PutWaysInAndOut(yard);
    PutStory(yard);
    PutWayOn(yard);
    PutAsides(yard);
    PutStarsAndToys(yard);
    PutAnswers(yard);
    PutGoldenPlums(yard);
    PutLivestock(yard);
    PutBellflowers(yard);
    PutThingsThatRoll(yard);
    LayTrails(yard);
    FenceIn(yard);
    PutWeathercock(yard);
    PutHermit(yard);
    PutPrizeBehindPond(yard);  // the last thing to find: old saved games know those by their number
}
