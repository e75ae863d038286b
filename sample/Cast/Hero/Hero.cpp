#include "Cast/Hero/Hero.h"

namespace {

constexpr void (*Lessons[])(Repertoire&) = {
    TeachOnFoot,    TeachDash,     TeachSteps,   TeachSniffing, TeachHurt,  TeachBeingCaught, TeachPunch,
    TeachBalancing, TeachClimbing, TeachSliding, TeachRiding,   TeachPanel, TeachCarrying,
};

constexpr struct {
    const char* Name;
    Vec3f       Neckerchief;
} Heroes[] = {
    { "P_PAKO", { 0.80f, 0.10f, 0.09f } },
    { "P_PAKO_C", { 0.80f, 0.10f, 0.09f } },  // on the run
    { "P_VESK_M", { 0.10f, 0.35f, 0.80f } },  // his cousin
};

}  // namespace

bool WriteHeroes(const std::string& folder)
{
    Repertoire repertoire(MakeHeroSkeleton());
    for (const auto teach : Lessons)
        teach(repertoire);

    const Traits traits{ .Spheres = { { "DURL", { 0, 0.1f, 0, 0.08f } }, { "COLLECT", { 0, 0.1f, 0, 0.12f } } },
                         .Sounds  = repertoire.Sounds };
    return std::ranges::all_of(Heroes, [&](const auto& hero) {
        Figure figure     = MakeHeroBody(hero.Neckerchief);
        figure.Animations = repertoire.Animations;
        Bundle bundle;
        bundle.AddFigure(hero.Name, figure, traits);
        bundle.Offer(hero.Name);
        bundle.AddLibraries(hero.Name);
        return bundle.File.Save(folder + "/DATAS/" + hero.Name + ".DPC");
    });
}
