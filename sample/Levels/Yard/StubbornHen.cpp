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

constexpr float Sits = 1.3f, Rises = 0.2f, Flutters = 1.5f, Round = Sits + Rises + Flutters + 0.25f;  // seconds
constexpr float Moment = 0.01f;

void AddHensVoice(Level& yard)
{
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

/// Up over her perch, and down again.
writer::AnimFrame FlutterUp(const Vec3f& perch)
{
    constexpr float high = 0.47f, bobs = 0.04f;
    constexpr int   beats = 6;

    writer::AnimFrame way{ .Duration  = Round,
                           .Position  = { { 0, perch }, { Moment, perch }, { Sits - Moment, perch }, { Sits, perch } },
                           .Messages  = { SoundKey(0.3f, "HEN_CLUCKS"), SoundKey(Sits, "HEN_FLUTTERS") },
                           .AutoStart = false,
                           .PlaysOnce = true };
    for (int beat = 0; beat <= beats; ++beat)
        way.Position.push_back(
            { Sits + Rises + Flutters * static_cast<float>(beat) / beats, perch + K_UpAxis * (beat % 2 ? high + bobs : high) });
    way.Position.push_back({ Round - Moment, perch });
    way.Position.push_back({ Round, perch });
    return way;
}

/// Of one of two figures that take turns.
writer::AnimFrame BeSeen(bool inTheAir)
{
    constexpr float fat = 1.4f, none = 0.001f;

    const auto size = [](bool isSeen) { return isSeen ? Vec3f{ fat, fat, fat } : Vec3f{ none, none, none }; };
    return { .Duration  = Round,
             .Scale     = { { 0, size(!inTheAir) },
                            { Sits, size(!inTheAir) },
                            { Sits + Moment, size(inTheAir) },
                            { Round - Moment, size(inTheAir) },
                            { Round, size(!inTheAir) } },
             .AutoStart = false,
             .PlaysOnce = true };
}

}  // namespace

void PutStubbornHen(Level& yard, const Vec3f& perch, const Vec3f& firstPerch, const std::string& staysWhile, const std::string& film)
{
    constexpr Vec3f reach{ 0.17f, 0.15f, 0.17f }, middle{ 0, 0.1f, 0 }, body{ 0.05f, 0.05f, 0.05f };

    AddHensVoice(yard);
    Figure flying                    = MakeHen();
    flying.Animations[Anim::Default] = flying.Animations[Anim::Run];
    yard.AddFigure("PERCHED_HEN", MakeHen());
    yard.AddFigure("FLUTTERING_HEN", flying);

    // They begin anew as long as it holds: then she is silent, too.
    const std::string goesOn = "CONDITION_OBJECT;STARTANIM_" + staysWhile;
    const Spot        hen    = yard.Mark("STUBBORN_HEN", perch).Define(goesOn);
    hen.Animate(FlutterUp(perch));
    std::vector<Spot> parts;
    for (const bool inTheAir : { false, true }) {
        parts.push_back(hen.Put(inTheAir ? "FLUTTERING_HEN" : "PERCHED_HEN", {}, HeadingOf(firstPerch - perch)).Define(goesOn));
        parts.back().Animate(BeSeen(inTheAir));
    }

    Shape solid;  // past which nobody catches hold of the post
    solid.Use(OfferUnseen(yard)).Mesh.Boxes.push_back({ { -body, body }, SurfaceFlag::Solid });
    parts.push_back(hen.Build(solid));

    const std::string scolds = hen.Put("HEN_FEATHERS", middle)
                                   .Animate({ .Duration  = 0.1f,
                                              .Position  = { { 0, middle } },
                                              .Messages  = { { Moment, MsgRestartEmitter }, SoundKey(Moment, "HEN_SCOLDS") },
                                              .AutoStart = false,
                                              .PlaysOnce = true });
    const Spot beak = hen.PutVolume({ .Boxes = { { {}, reach } }, .Anims = { scolds }, .Id = "ImpactVolumeAgent_G" }, middle);
    beak.Define("NRJLOST 0").Mark("LANDING", OnGround(firstPerch.x - 0.3f, firstPerch.z + 0.25f) - perch - middle);
    parts.push_back(beak);
    for (const Spot& part : parts)  // not after the film either: she would come down on him
        HideWhile(ShowWhile(part, staysWhile), "R_RUNNING " + film);
}
