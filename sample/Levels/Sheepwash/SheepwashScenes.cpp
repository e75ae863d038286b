/*
 * Scripts four cutscenes: the wisp's offer on the tops, the leap onto the raft, the wisp's search,
 * and the arrival at the quay. Each function opens a Scene, gathers its actors and chains shots,
 * moves, sounds and lines until Finish. HopAboard and Landing record the hero's path as offsets
 * from where the scene places him. The scenes time their rafts and waits by the same constants, so
 * whoever changes one of these moves both the hero and what is under him.
 */
#include "Levels/Sheepwash/Sheepwash.h"

#include "Cast/Hero/Hero.h"
#include "Craft/Scene.h"
#include "Craft/Scenery.h"
#include "Craft/Spray.h"
#include "Craft/Synth.h"
#include "Levels/Sheepwash/SheepwashPlan.h"
#include "Pieces/Rides.h"
#include "Vocabulary/Anims.h"

namespace sheepwash {

namespace {

// Numbers of the texts for Say and SayOver. They count up from 1520, which makes Adrift 1525;
// Arrived is set by itself, as it doesn't follow on.
enum Line { Greeting = 1520, Offer, FirstCairn, OtherCairns, Downhill, Adrift, Arrived = 1529 };

constexpr const char* Flicker = "GUIDING_WISP_ANIM0";

writer::Sound Tinkle()
{
    return Synth().Bell(0.9f, PitchOf(88), 0.25f).At(0.12f).Bell(0.9f, PitchOf(93), 0.25f).At(0.24f).Bell(1.2f, PitchOf(100), 0.2f).Once();
}

/// The wisp offers to be the flame, and shows the way.
void AddWispScene(Level& level)
{
    constexpr Vec3f start{ 0, Tops, -9.3f }, hover = start + Vec3f{ 0, 0.22f, 0.45f };
    const auto      above = [](float x, float height, float z) { return Vec3f{ x, Tops + height, z }; };

    Scene       scene(level, "WISP");
    const Actor hero = scene.CastHero(), wisp = scene.Bring("GUIDING_WISP", above(-1.5f, 0.6f, -6), 0.85f * K_Pi, Flicker);
    scene.Place(hero, start).Shot({ above(0.5f, 0.5f, -10.4f), above(-0.5f, 0.4f, -6) }, { above(0.35f, 0.25f, -9.85f), hover }, 3);
    // Move lets the script run on, so the greeting begins after 2 seconds, while the wisp still
    // has half a second of its 2.5 to fly.
    scene.Sound(Tinkle()).Move(wisp, hover, 2.5f, 0.3f).Wait(2).Say(Greeting, 3.5f);
    // From here on each shot is as long as the line said over it: 4, 3.5, 3.5 and 4 seconds.
    // Change them in pairs.
    scene.Shot({ above(0.62f, 0.2f, -9.2f), above(0, 0.18f, -9.05f) }, { above(0.52f, 0.18f, -9.1f), above(0, 0.18f, -9.05f) }, 4);
    scene.Move(wisp, hover, 1, 0.08f).Say(Offer, 4);
    scene.Shot({ above(1, 1.3f, -8.5f), above(TorsX, 0.9f, -6.5f) }, { above(1.6f, 1.8f, -4.4f), above(TorsX, 1.4f, -2.4f) }, 3.5f)
        .Say(FirstCairn, 3.5f);
    scene.Shot({ above(-1.6f, 1.2f, -9), Stack }, { above(-2.4f, 1.6f, -5.4f), above(-7, 0, -4.5f) }, 3.5f).Say(OtherCairns, 3.5f);
    scene.Shot({ above(0, 0.9f, -3), OnSlide(8) }, { above(0, 1.2f, 1), OnSlide(20) }, 4).Say(Downhill, 4).Finish();
}

/// At a run off a jetty so high above the raft, and so far from where he will sit on it. It dips under him.
struct HopAboard {
    // Lands and Ends count from the start, Dips and Turns from the landing, Rises from the bottom
    // of the dip: he is lowest at 0.6, level again at 1 and turned at 1.4.
    static constexpr float Lands = 0.5f, Dips = 0.1f, Rises = 0.3f, Turns = 0.9f, Ends = 2.5f;  // seconds
    static constexpr float Dip = 0.018f;

    writer::Animation Record() const;

    float Height, Reach;
};

writer::Animation HopAboard::Record() const
{
    constexpr float leaps = 0.08f, leap = 0.16f;

    Pose ducks     = Squatting();
    ducks.Body.x   = 0.4f;
    Pose downriver = Squatting();  // as the raft lies
    // The scene places him facing across the beck, a quarter turn short of the raft's heading.
    // This makes up for it.
    downriver.Body.y += K_Pi / 2;
    const PoseTrack track = PoseTrack()
                                .At(0, Reaching())
                                .At(leaps + 0.12f, Tucked())
                                .At(Lands - 0.05f, Reaching())
                                .At(Lands + Dips, ducks)
                                .At(Lands + Dips + Rises, Squatting())
                                .At(Lands + Turns, downriver);
    return Puppet(MakeHeroSkeleton()).Record(Ends, false, [=, *this](float time) {
        // share stays 0 until he takes off and 1 once he has landed, so the arc below is nothing
        // at both ends and 0.16 half-way, where he has also dropped by half of Height.
        const float share = K_Clamp((time - leaps) / (Lands - leaps), 0, 1), since = time - Lands;
        // The first term climbs within Dips, the second falls within Rises, and the smaller
        // counts: 0 up to the landing, the full 0.018 after 0.1 seconds, half of it after 0.25,
        // and 0 again from 0.4 on.
        const float sinks = Dip * K_Clamp(std::min(since / Dips, 1 - (since - Dips) / Rises), 0, 1);
        return Shifted(track.Evaluate(std::min(time, Lands + Turns)),
                       { 0, 4 * leap * share * (1 - share) - Height * share - sinks, Reach * share });
    });
}

/// He runs down the jetty and leaps onto the raft.
void AddBoardingScene(Level& level)
{
    constexpr float edge = 0.68f, from = 1.35f, runs = 0.8f, looks = 1.1f;

    const BeckLine line  = Beck.GetLine();
    const auto     above = [&](float down, float left, float height) { return line.At(JettyAt + down, left) + K_UpAxis * height; };
    const float    way   = line.HeadingAt(JettyAt);
    const Vec3f    deck  = above(0, 0, DeckHeight);

    Scene scene(level, "ABOARD");
    // The scene moves a raft of its own, and the moored one stays hidden until the fade, so that
    // the two aren't seen together.
    writer::AddMesh(scene.GetBundle().File, "BOARDED_RAFT", Unsolid(MakeLogRaft()).Mesh);
    const Actor hero = scene.CastHero(), moored = scene.Cast("V_RAFT"), raft = scene.Bring("BOARDED_RAFT", deck, way);
    scene.Hide(moored).Place(hero, above(0, from, 0.2f), way - K_Pi / 2);
    scene.Shot({ above(1.1f, -0.3f, 0.36f), above(0, 0.65f, 0.14f) }, { above(0.85f, -0.2f, 0.27f), above(0, 0.05f, 0.11f) },
               runs + HopAboard::Lands);
    scene.Sound(Tinkle()).Walk(hero, above(0, edge, 0.15f), 1).Wait(runs);
    // The recording counts from this spot, so he is set on it exactly, wherever the walk has
    // brought him. Reach is edge, too, which lands him at left 0, over the middle of the raft.
    scene.Place(hero, above(0, edge, 0.15f), way - K_Pi / 2)
        .Play(hero, HopAboard{ BeckLine::BankHeight + 0.015f - DeckHeight, edge }.Record())
        .Wait(HopAboard::Lands);
    scene.Sound(Synth().Tone(0.15f, 150, 75, 0.6f).Hiss(0.3f, 1500, 700, 0.3f).Once());
    // The same depth and times as in HopAboard::Record, begun as he lands; otherwise his feet
    // would part from the logs.
    scene.Move(raft, deck - K_UpAxis * HopAboard::Dip, HopAboard::Dips).Wait(HopAboard::Dips);
    // By the fade 0.5 + 0.1 + 1.1 = 1.7 seconds of the recording have passed: he has turned
    // downriver at 1.4, and it lasts until 2.5.
    scene.Move(raft, deck, HopAboard::Rises).Wait(looks).FadeOut().Show(moored).Finish();
}

/// The wisp has lost sight of him, and comes back to look.
void AddAdriftScene(Level& level)
{
    const BeckLine line  = Beck.GetLine();
    const auto     above = [&](float along, float left, float height) { return line.At(along, left) + K_UpAxis * height; };

    Scene       scene(level, "ADRIFT");
    const Actor wisp = scene.Bring("GUIDING_WISP", above(29.6f, 0, 0.4f), line.HeadingAt(27.6f) + K_Pi, Flicker);
    const Actor hero = scene.CastHero(), raft = scene.Cast("V_RAFT");  // he may be right there, and isn't to be seen
    scene.Hide(hero).Hide(raft);
    // Hero and raft come back only after the fade, and must come back, since the ride goes on with
    // them.
    scene
        .Shot({ above(26.9f, 0, 0.35f), above(29.9f, 0, 0.3f) })  // past the last green arrow
        .Sound(Tinkle())
        .Move(wisp, above(27.5f, 0, 0.3f), 2, 0.2f)
        .Say(Adrift, 3)
        .FadeOut()
        .Show(hero)
        .Show(raft)
        .Finish();
}

/// On a raft that glides up to a quay and bumps against it; ashore with a leap, and the beck out of his fur. Places count from where he
/// lands.
struct Landing {
    static constexpr float Bumps = 1.5f, Leaps = 1.7f, Lands = 2.1f, Shakes = 2.3f, IsDry = 3, Ends = 3.5f;  // seconds

    writer::Animation Record() const;

    Vec3f From, To;  ///< of the raft's deck
};

writer::Animation Landing::Record() const
{
    constexpr float leap = 0.13f, rate = 5;

    Pose jolted     = Squatting();
    jolted.Body.x   = 0.75f;
    jolted.Ears     = -0.6f;
    jolted.Blink    = 1;
    Pose looksAtHer = Standing();
    looksAtHer.Head = { -0.3f, -0.45f, -0.1f };
    PoseTrack track;
    track.At(0, Squatting()).At(Bumps, Squatting()).At(Bumps + 0.12f, jolted).At(Leaps - 0.02f, Squatting()).At(Leaps + 0.12f, Tucked());
    track.At(Lands - 0.05f, Reaching()).At(Lands + 0.08f, Squatting()).At(Shakes, Stooping(0)).At(IsDry, Stooping(0));
    track.At(IsDry + 0.3f, looksAtHer).At(Ends, looksAtHer);
    return Puppet(MakeHeroSkeleton()).Record(Ends, false, [=, *this](float time) {
        const float share  = K_Clamp((time - Leaps) / (Lands - Leaps), 0, 1);
        const Vec3f deck   = Vec3f::Lerp(From, To, std::min(time / Bumps, 1.0f));
        const bool  shakes = time > Shakes && time < IsDry;
        // While he shakes, the sway is computed instead of read from the track. It is strongest at
        // 2.65 seconds, and the track holds Stooping(0) at both ends for it to start from and
        // return to.
        const Pose  pose =
            shakes ? Stooping(Wave(rate * (time - Shakes)) * Bump((Shakes + IsDry) / 2, (IsDry - Shakes) / 2, time)) : track.Evaluate(time);
        // The deck's offset shrinks as he leaps: all of it counts until 1.7 seconds, half at 1.9
        // with 0.13 of arc on top, and none from 2.1 on, when he stands where the scene has placed
        // him.
        return Shifted(pose, deck * (1 - share) + K_UpAxis * (4 * leap * share * (1 - share)));
    });
}

/// Seen from the quay in the tunnel: he glides in out of the light, hops ashore, and dozes off. The beck goes on in a dream. However he
/// has come to the arch, the raft that is seen here runs straight.
void AddArrivalScene(Level& level)
{
    // The raft stops 0.05 short of the quay, and he lands 0.27 beyond its edge. deck is measured
    // from the top of the quay, because his recording is.
    constexpr float from = -0.5f, to = QuayFrom - RaftHalfLength - 0.05f, ashore = QuayFrom + 0.27f, deck = DeckHeight - QuayHeight;
    constexpr Spray drops{
        .Color = { 0.7f, 0.88f, 1 }, .Count = 90, .Size = 0.012f, .Speed = 0.7f, .Spread = 1.5f, .Lifetime = 0.4f, .Gravity = 3
    };

    const BeckLine line = Beck.GetLine();
    const float    arch = line.GetLength() - BeckLine::BehindArch, way = line.HeadingAt(arch);
    const Quat     heading = Quat::SetAxisAngle(way, K_UpAxis);  // the tunnel doesn't bend with the beck
    const auto     within  = [&](float beyond, float left, float height) {
        return line.At(arch) + heading.RotateVec3({ left, height, beyond });
    };
    // He is placed at ashore, so his offset from - ashore puts him at from to begin with, just
    // where the raft is brought in.
    const Landing landing{ { 0, deck, from - ashore }, { 0, deck, to - ashore } };

    Scene       scene(level, "ARRIVED");
    const Actor hero = scene.CastHero(), wisp = scene.Bring("GUIDING_WISP", within(from - 0.5f, -0.3f, 0.4f), way, Flicker);
    writer::AddMesh(scene.GetBundle().File, "ARRIVING_RAFT", Unsolid(MakeLogRaft()).Mesh);
    const Actor raft = scene.Bring("ARRIVING_RAFT", within(from, 0, DeckHeight), way);
    OfferEffect(level, "FX_SHAKEN_DROPS", { drops.Steady(level) });
    const Actor wet = scene.Bring("FX_SHAKEN_DROPS", within(ashore, 0, QuayHeight + 0.12f));
    scene.Hide(wet);
    scene.Hide(scene.Cast(RaftGuide));  // it has flown on
    scene.Hide(scene.Cast("V_RAFT"));
    scene.Place(hero, within(ashore, 0, QuayHeight), way).Play(hero, landing.Record());
    scene.Shot({ within(2.08f, -0.1f, 0.41f), within(0.4f, 0, 0.12f) }, { within(2.06f, -0.08f, 0.38f), within(ashore, -0.05f, 0.19f) },
               2.8f);
    scene.Move(raft, within(to, 0, DeckHeight), Landing::Bumps).Move(wisp, within(0.9f, -0.35f, 0.3f), Landing::Lands, 0.05f);
    // These waits last until a moment of the recording, which began with Play, rather than from
    // cue to cue: time that a step in between takes up doesn't delay the later ones. It must not
    // take up more than is left.
    scene.FadeIn().Sound(Tinkle()).Wait(Landing::Bumps - scene.GetTime());
    scene.Sound(Synth().Tone(0.15f, 150, 75, 0.6f).Hiss(0.3f, 1500, 700, 0.3f).Once()).Wait(Landing::Lands - scene.GetTime());
    scene.Move(wisp, within(ashore, -0.28f, QuayHeight + 0.2f), 1.2f, 0.06f).Wait(Landing::Shakes - scene.GetTime());
    scene.Show(wet).SayOver(Arrived, 2.8f).Wait(Landing::IsDry - Landing::Shakes - 0.2f).Hide(wet).Wait(Landing::Ends - scene.GetTime());
    scene.Shot({ within(ashore + 0.38f, 0.34f, QuayHeight + 0.2f), within(ashore, 0, QuayHeight + 0.07f) });
    scene.Play(hero, DozeOff(2)).Wait(2.2f).FadeOut().Finish();
}

}  // namespace

void AddScenes(Level& level)
{
    AddWispScene(level);
    AddBoardingScene(level);
    AddAdriftScene(level);
    AddArrivalScene(level);
}

}  // namespace sheepwash
