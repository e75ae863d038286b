#include "Pieces/Guidance.h"

#include "Craft/Synth.h"
#include "Pieces/Trails.h"
#include "Pieces/Waypoints.h"
#include "Scene/Node_K.h"

Spot ShowWhile(Spot thing, const std::string& condition)
{
    thing->Flags |= static_cast<uint32_t>(NodeFlag::OutOfWorld);  // the hero may stand in it before conditions are asked
    return thing.Define("CONDITION_OBJECT;DEFAULTHIDE;UNHIDE_" + condition);
}

Spot HideWhile(Spot thing, const std::string& condition)
{
    return thing.Define("CONDITION_OBJECT;HIDE_" + condition);
}

Spot TellUntilGone(Spot hint, const std::string& node)
{
    return HideWhile(hint, "O_HIDDEN " + node);
}

Spot PutReminder(Spot in, const Vec3f& place, const Vec3f& size, int text, const Quest& from, const Quest& until)
{
    const Spot reminder = PutEvent(in, place, size, text).Define("ALWAYS_ACTIVE;INGAME_TEXT_NO_DORVAUX;TEXT_ONCE");
    return HideWhile(ShowWhile(reminder, from.IsWon()), until.IsWon());
}

Spot PutScentOf(Spot in, const Vec3f& place, const std::string& node)
{
    return PutScent(in, place, "O_HIDDEN " + node);  // whatever its verb, such a rule makes the two come and go together
}

std::string AddGlimpse(Level& level, const std::string& name, const Scene::View& from, const Scene::View& to, int text,
                       const std::string& object, const std::optional<Vec3f>& stands, const std::optional<Vec3f>& faces,
                       std::optional<Anim::Id> animation)
{
    constexpr float travel = 3.4f, rest = 1.2f;  // he looks at what the shot leads to, and has read the line then

    const writer::Sound chime = Synth().Bell(0.9f, PitchOf(79), 0.2f).At(0.14f).Bell(1.2f, PitchOf(84), 0.2f).Once();
    Scene               scene(level, name);
    if (!object.empty())
        scene.Bring(object, to.Aim, 0, animation ? object + "_ANIM" + std::to_string(*animation) : "");
    const Actor hero = scene.Cast("P_PAKO");
    if (stands)
        scene.Place(hero, *stands);
    scene.Face(hero, faces.value_or(to.Aim));  // his own view shows the way then
    scene.Shot(from, to, travel).Sound(chime).Say(text, travel + rest);
    if (!object.empty())
        scene.FadeOut();  // nobody sees it go, before the level has its own
    scene.Finish();
    return name;
}

std::string AddGlance(Level& level, const std::string& name, const Scene::View& view, float seconds, const std::string& object)
{
    Scene scene(level, name);
    if (!object.empty())
        scene.Bring(object, view.Aim);
    scene.Shot(view).Wait(seconds).Finish();
    return name;
}
