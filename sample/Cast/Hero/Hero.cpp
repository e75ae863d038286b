/*
 * Teaches one repertoire of animations and sounds on the hero's skeleton, then writes it out for
 * each entry of Heroes. WriteHeroes runs the lessons first, because its pass over the animations
 * can only retime and lift what has been taught by then. Each figure gets its own copy of the
 * finished movements, on a body that differs by the table's neckerchief and IsGrey.
 */
#include "Cast/Hero/Hero.h"

#include "Vocabulary/Anims.h"

namespace {

constexpr void (*Lessons[])(Repertoire&) = {
    TeachOnFoot,    TeachDash,     TeachSteps,   TeachSniffing, TeachHurt,  TeachBeingCaught, TeachPunch,
    TeachBalancing, TeachClimbing, TeachSliding, TeachRiding,   TeachPanel, TeachCarrying,
};

constexpr struct {
    const char* Name;
    Vec3f       Neckerchief;
    bool        IsGrey = false;
} Heroes[] = {
    { "P_PAKO", { 0.80f, 0.10f, 0.09f } },
    { "P_PAKO_C", { 0.80f, 0.10f, 0.09f } },        // on the run
    { "P_VESK_M", { 0.10f, 0.35f, 0.80f }, true },  // his cousin: told apart from behind, too
};

/// The camera doesn't rise with a jump, and these would take him out of the picture. It is slow: the first jump gives it a start.
constexpr struct HighLeap {
    Anim::Id Animation;
    float    Lift;
} HighLeaps[] = { { Anim::Jump, 0.08f }, { Anim::DoubleJump, 0.2f }, { Anim::SkidDoubleJump, 0.2f }, { Anim::ImpactWater, 0.12f } };

/// Unless the bone that it follows is lifted, it comes back to the ground.
void LeadCamera(writer::Animation& animation, float lift)
{
    constexpr int keys = 10;

    auto anchor = std::ranges::find(animation.Bones, GroundBone, &writer::Animation::Bone::Name);
    if (anchor == animation.Bones.end())
        anchor = animation.Bones.insert(anchor, { .Name = GroundBone });
    // Without a lift no keys are added, but the bone is there all the same.
    for (int key = 0; lift > 0 && key <= keys; ++key) {
        const float phase = static_cast<float>(key) / keys;
        // A loop stays lifted throughout, so nothing jumps where it starts again. Anything else
        // rises in its first fifth and sinks from 0.4 to 0.9 of its length: in 0.6 seconds, up by
        // 0.12 and down between 0.24 and 0.54.
        const float share = animation.Loops ? 1 : Ease(0, 0.2f, phase) - Ease(0.4f, 0.9f, phase);
        anchor->Position.push_back({ phase * animation.Duration, K_UpAxis * (lift * share) });
    }
}

}  // namespace

writer::Animation& Briskly(writer::Animation& animation)
{
    animation.TimeUnit = 0.3f;
    return animation;
}

bool WriteHeroes(const std::string& folder)
{
    Repertoire repertoire(MakeHeroSkeleton());
    for (const auto teach : Lessons)
        teach(repertoire);
    for (auto& [number, animation] : repertoire.Animations) {
        // A loop that needs this calls Briskly in its own lesson, as the walk and the run do.
        if (!animation.Loops)
            Briskly(animation);
        const auto* const leap = std::ranges::find(HighLeaps, static_cast<Anim::Id>(number), &HighLeap::Animation);
        LeadCamera(animation, leap != std::end(HighLeaps) ? leap->Lift : 0);
    }

    const Traits traits{ .Spheres = { { "DURL", { 0, 0.1f, 0, 0.08f } }, { "COLLECT", { 0, 0.1f, 0, 0.12f } } },
                         .Sounds  = repertoire.Sounds };
    // Stops at the first file that can't be saved, so the heroes after it aren't written.
    return std::ranges::all_of(Heroes, [&](const auto& hero) {
        Figure figure     = MakeHeroBody(hero.Neckerchief, hero.IsGrey);
        figure.Animations = repertoire.Animations;
        Bundle bundle;
        writer::AddSound(bundle.File, LungeSound, MakeLunge());
        bundle.AddFigure(hero.Name, figure, traits);
        bundle.Offer(hero.Name);
        bundle.AddLibraries(hero.Name);
        return bundle.File.Save(folder + "/DATAS/" + hero.Name + ".DPC");
    });
}
