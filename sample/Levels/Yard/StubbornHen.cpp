/*
 * Puts a hen on a perch as two figures, one sitting and one fluttering, which hang on the same
 * moving spot and are shown in turn by their scale. FlutterUp moves the spot and BeSeen changes
 * the figures; both step through Patience with GetEnd, so they agree as long as their motions
 * start together. That is why PutStubbornHen returns the names of all three motions, for the
 * caller to start at once. A solid box and a volume that answers a touch hang on the same spot and
 * move with her.
 */
#include "Levels/Yard/StubbornHen.h"

#include "Animation/KeyMessages.h"
#include "Cast/Critters/Critter.h"
#include "Collision/SurfaceFlag.h"
#include "Craft/Bearings.h"
#include "Craft/Repertoire.h"
#include "Craft/Spray.h"
#include "Craft/Synth.h"
#include "Levels/Yard/YardPlan.h"
#include "Pieces/Ground.h"
#include "Pieces/Guidance.h"
#include "Vocabulary/Anims.h"
#include "Writer/Effects.h"

namespace {

constexpr float Rises = 0.2f, Sinks = 0.25f, FliesOff = 1.4f, Moment = 0.01f;  // seconds

struct Round {
    float Sits, Flutters;
};
/// After these she has had enough. In each there is time to look, and to jump; in the second for whoever needs longer.
constexpr Round Patience[] = { { 1.8f, 4.5f }, { 1.2f, 7 } };

// The first round takes 1.8 + 0.2 + 4.5 + 0.25 = 6.75 seconds, the second 8.65, so she leaves for
// good at 15.4 and the motion ends at 16.8.
float GetEnd(const Round& round)
{
    return round.Sits + Rises + round.Flutters + Sinks;
}

void AddHensVoice(Level& yard)
{
    // Two short falling notes. The time is left at 0.2, so what a caller adds comes after them.
    const auto cackle = [](Synth synth, float pitch) {
        return synth.Tone(0.07f, pitch, 0.65f * pitch, 0.45f, 0.6f).At(0.1f).Tone(0.07f, pitch, 0.65f * pitch, 0.45f, 0.6f).At(0.2f);
    };
    writer::AddSound(yard.File, "HEN_CLUCKS", cackle({}, 500).Once());
    writer::AddSound(yard.File, "HEN_FLUTTERS", cackle({}, 560).Tone(0.35f, 620, 1150, 0.4f, 0.6f).Whoosh(0.9f, 500, 900, 0.3f).Once());
    writer::AddSound(yard.File, "HEN_SCOLDS", cackle({}, 1100).Tone(0.4f, 1200, 600, 0.5f, 0.6f).Once());

    const Spray feathers{ .Looks    = Spray::Look::Leaf,
                          .Color    = { 0.62f, 0.34f, 0.18f },
                          .Count    = 22,
                          .Size     = 0.03f,
                          .Speed    = 1,
                          .Spread   = 1,
                          .Lifetime = 1.8f,
                          .Gravity  = 0.8f };
    writer::AddParticles(yard.File, "HEN_FEATHERS", { .Emitters = { feathers.Burst(yard) } });
}

/// Up over her perch and down again, and at last away over the wall.
writer::AnimFrame FlutterUp(const Vec3f& perch)
{
    constexpr float high = 0.55f, bob = 0.04f, beat = 0.25f;
    constexpr Vec3f overWall{ 4, 1.2f, 1 };

    writer::AnimFrame way{ .Position = { { 0, perch } }, .AutoStart = false, .PlaysOnce = true, .NeverAgain = true };
    float             begins = 0;
    for (const Round& round : Patience) {
        const float rises = begins + round.Sits, hovers = rises + Rises, sinks = hovers + round.Flutters;
        way.Messages.push_back(SoundKey(begins + 0.3f, "HEN_CLUCKS"));
        way.Messages.push_back(SoundKey(rises, "HEN_FLUTTERS"));
        // A moment late, because a key already stands at the begin: the one at 0, or the last of
        // the round before.
        way.Position.push_back({ begins + Moment, perch });
        way.Position.push_back({ rises, perch });
        int beats = 0;
        // The keys change between 0.55 and 0.59 above the perch. Flutters should be a multiple of
        // beat, as 4.5 is 18 beats: otherwise the last key falls before sinks, and she starts down
        // too early.
        for (float time = hovers; time <= sinks; time += beat)
            way.Position.push_back({ time, perch + K_UpAxis * (beats++ % 2 ? high + bob : high) });
        // From here begins is the end of this round, and after the last round the time at which
        // she flies off.
        begins += GetEnd(round);
        way.Position.push_back({ begins, perch });
    }
    way.Messages.push_back(SoundKey(begins, "HEN_SCOLDS"));
    way.Duration = begins + FliesOff;
    way.Position.push_back({ way.Duration, perch + overWall });
    return way;
}

/// Of one of two figures that take turns.
writer::AnimFrame BeSeen(bool inTheAir)
{
    // A scale of 0 would leave a matrix without an inverse, so the hidden figure is only made
    // tiny.
    constexpr float fat = 1.4f, none = 0.001f;

    const auto        size = [](bool isSeen) { return isSeen ? Vec3f{ fat, fat, fat } : Vec3f{ none, none, none }; };
    writer::AnimFrame turns{ .Scale = { { 0, size(!inTheAir) } }, .AutoStart = false, .PlaysOnce = true, .NeverAgain = true };
    float             begins = 0;
    // The old size is held until a moment before the time, then comes the new one; with a single
    // key the figure would slowly grow or shrink between changes.
    const auto        change = [&](float time, bool isUp) {
        turns.Scale.push_back({ time - Moment, size(isUp != inTheAir) });
        turns.Scale.push_back({ time, size(isUp == inTheAir) });
    };
    for (const Round& round : Patience) {
        change(begins + round.Sits, true);
        begins += GetEnd(round);
        change(begins, false);
    }
    // Two moments later, because the change in the loop has just put a key at begins, and this one
    // writes its first key a moment before its time. The keys so stay in order.
    change(begins + 2 * Moment, true);
    turns.Duration = begins + FliesOff;
    // At the end both figures are tiny, so nothing is left hanging in the air beyond the wall.
    turns.Scale.push_back({ turns.Duration - Moment, size(inTheAir) });
    turns.Scale.push_back({ turns.Duration, size(false) });
    return turns;
}

}  // namespace

std::vector<std::string> PutStubbornHen(Level& yard, const Vec3f& perch, const Vec3f& lastBefore, const std::string& staysWhile,
                                        const std::string& goneOnce)
{
    constexpr Vec3f reach{ 0.17f, 0.15f, 0.17f }, middle{ 0, 0.1f, 0 }, body{ 0.08f, 0.08f, 0.08f };

    AddHensVoice(yard);
    Figure flying                    = MakeHen();
    // The running motion becomes the one she plays by default, so she flutters without being told
    // to.
    flying.Animations[Anim::Default] = flying.Animations[Anim::Run];
    yard.AddFigure("PERCHED_HEN", MakeHen());
    yard.AddFigure("FLUTTERING_HEN", flying);

    const Spot               hen = yard.Mark("STUBBORN_HEN", perch);
    std::vector<std::string> begins{ hen.Animate(FlutterUp(perch)) };
    std::vector<Spot>        parts;
    for (const bool inTheAir : { false, true }) {
        parts.push_back(hen.Put(inTheAir ? "FLUTTERING_HEN" : "PERCHED_HEN", {}, HeadingOf(lastBefore - perch)));
        begins.push_back(parts.back().Animate(BeSeen(inTheAir)));
    }

    Shape solid;  // past which nobody catches hold of the post
    // Reaches from 0.02 to 0.18 above the spot, and rises and sinks with her.
    solid.Use(OfferUnseen(yard)).Mesh.Boxes.push_back({ { middle - body, middle + body }, SurfaceFlag::Solid });
    parts.push_back(hen.Build(solid));

    // Goes nowhere: it is there for its messages, which set off the feathers and the scolding.
    // Unlike her other motions it isn't marked NeverAgain.
    const std::string flaps = hen.Put("HEN_FEATHERS", middle)
                                  .Animate({ .Duration  = 0.1f,
                                             .Position  = { { 0, middle } },
                                             .Messages  = { { Moment, MsgRestartEmitter }, SoundKey(Moment, "HEN_SCOLDS") },
                                             .AutoStart = false,
                                             .PlaysOnce = true });
    parts.push_back(hen.PutVolume({ .Boxes = { { {}, reach } }, .Anims = { flaps }, .Id = "ImpactVolumeAgent_G" }, middle));
    // The mark is counted from the volume, which sits at perch + middle. With both taken off, it
    // comes out at lastBefore while she is on her perch.
    parts.back().Define("NRJLOST 0").Mark("LANDING", lastBefore - perch - middle);

    // The conditions go to figures, box and volume alike; a part left out would stay behind, such
    // as a box that nobody sees.
    for (const Spot& part : parts)
        HideWhile(ShowWhile(part, staysWhile), goneOnce);
    return begins;
}
