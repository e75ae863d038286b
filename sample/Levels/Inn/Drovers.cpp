/*
 * Seats the same three badgers at the inn's long table, both in the level and in a scene.
 * Functions of a phase give the poses of their loops, and tracks of timed poses give what is
 * played once. SeatDrovers builds each guest twice on one seat, asleep and hungry, and ties both
 * figures to the conditions in Inn::AfterTheFeast, which show the one and hide the other.
 * BringDiners adds them to a scene's bundle as eaters instead. Plates, food and guests take their
 * seats from one table, so they stay in line with each other.
 */
#include "Levels/Inn/InnParts.h"

#include "Cast/Badgers/Badger.h"
#include "Cast/Cries.h"
#include "Craft/Attach.h"
#include "Craft/Scenery.h"
#include "Craft/Spray.h"
#include "Levels/Inn/Furniture.h"
#include "Levels/Inn/InnPlan.h"
#include "Pieces/Guidance.h"
#include "Pieces/KitchenGames.h"
#include "Pieces/Larder.h"
#include "Vocabulary/Anims.h"

namespace {

using Hat = BadgerLook::Headgear;

// The order of the rows counts: it gives the guests their numbers from 1 up, and SeatDrovers picks
// from each mood's Starts by the same index. Moving a row therefore gives that guest another
// reaction.
constexpr struct {
    float      Seat;  ///< along the table
    BadgerLook Look;
} Company[Inn::DroverCount] = {
    { -0.8f,
      { .Shirt = { 0.25f, 0.38f, 0.25f }, .Scarf = Vec3f{ 0.7f, 0.15f, 0.1f }, .Hat = Hat::FlatCap, .HatColor = { 0.3f, 0.25f, 0.2f } } },
    // Without a brim, which would hide all of him when he sleeps on the table.
    { 0, { .Shirt = { 0.55f, 0.25f, 0.15f }, .Hat = Hat::Nightcap, .HatColor = { 0.2f, 0.32f, 0.3f } } },
    { 0.8f, { .Shirt = { 0.25f, 0.32f, 0.5f }, .Scarf = Vec3f{ 0.85f, 0.7f, 0.25f } } },
};

// The common base of the poses below, which change only what differs from it. A change here moves
// the drovers in all their moods.
Pose Seated()
{
    Pose pose;
    pose.Hips           = { 0, -0.02f, -0.1f };
    pose.RightFoot.Ball = pose.LeftFoot.Ball = { 0, 0.03f, 0.12f };
    pose.RightArm = pose.LeftArm = { 0.75f, 0, 0.6f };
    return pose;
}

/// He drums on the table, and looks out for the cook.
Pose HungryAt(float phase)
{
    // Fades the drumming in and out, so that the paws rest for the remainder of the loop.
    const float drums  = Bump(0.3f, 0.3f, phase);
    Pose        pose   = Seated();
    pose.RightArm.Bend = pose.LeftArm.Bend = 0.15f;  // on the table
    // The two paws take opposite halves of one wave. With drums at 1 and the wave at 1, the right
    // arm bends to 1.15 while the left stays at 0.15; at -1 it is the other way round.
    pose.RightArm.Bend += drums * (0.5f + 0.5f * Wave(10 * phase));
    pose.LeftArm.Bend += drums * (0.5f - 0.5f * Wave(10 * phase));
    pose.Chest = { 0.04f * drums * Wave(20 * phase), 0, 0.06f * Wave(2 * phase) };
    pose.Head  = { 0.1f, -0.7f * Bump(0.78f, 0.2f, phase), 0 };
    pose.Blink = Bump(0.62f, 0.025f, phase);
    return pose;
}

/// Over his plate, with a spoon that goes to and fro.
Pose EatingAt(float phase)
{
    // Goes from 0 to 1 as the spoon rises and back to 0 as it sinks, so the loop ends as it began.
    // Chest, head and arm all hang on this one value: at 1 the chest has straightened from 0.5 to
    // 0.35, and the arm's last value has gone from 0.3 to 1.5.
    const float up   = Ease(0.25f, 0.45f, phase) - Ease(0.7f, 0.95f, phase);
    Pose        pose = Seated();
    pose.Chest       = { 0.5f - 0.15f * up, 0, 0 };
    pose.Head        = { 0.2f - 0.1f * up + 0.05f * up * Wave(6 * phase), 0, 0 };
    pose.RightArm    = { 1.0f + 0.25f * up, -0.1f, 0.3f + 1.2f * up };
    pose.Blink       = Bump(0.5f, 0.12f, phase);
    return pose;
}

/// His head lies on the table, between his paws.
Pose AsleepAt(float phase)
{
    Pose pose     = Seated();
    pose.Chest    = { 1.1f - 0.04f * Wave(phase), 0, 0.1f };
    // The head follows the breath of the chest a tenth of the loop later.
    pose.Head     = { 0.1f - 0.05f * Wave(phase - 0.1f), 0.5f, 0.35f };
    pose.RightArm = pose.LeftArm = { 0.5f, 0.15f, 0.9f };
    pose.Ears                    = 0.6f;
    pose.Blink                   = 1;
    return pose;
}

/// Struck from behind, they can't see by whom: he jumps on his bench, and looks down on either side of it.
PoseTrack StartHungry()
{
    Pose jumping     = Seated();
    jumping.Hips.y   = 0.03f;
    jumping.Chest.x  = -0.25f;
    jumping.RightArm = { 0.9f, 0.9f, 0.9f };
    jumping.LeftArm  = { 0.9f, 0.9f, 0.9f };
    jumping.Ears     = -0.5f;
    // All that is seen of him from under the table.
    jumping.RightFoot.Ball = { 0, 0.16f, 0.3f };
    jumping.LeftFoot.Ball  = { 0, 0.08f, 0.2f };

    // A side of 1 or -1 gives the same look mirrored, as only the sideways turns are multiplied by
    // it.
    const auto lookingDown = [](float side) {
        Pose pose    = Seated();
        pose.Chest   = { 0.1f, 0.7f * side, 0.15f * side };
        pose.Head    = { 0.45f, 0.8f * side, 0 };
        pose.LeftArm = pose.RightArm = { 0.3f, 0.3f, 0.7f };
        return pose;
    };
    PoseTrack start;
    // A pose given at two times is held between them, here from 0.12 to 0.4. The track leaves from
    // and returns to the first pose of the hungry loop.
    start.At(0, HungryAt(0)).At(0.12f, jumping).At(0.4f, jumping);
    start.At(0.8f, lookingDown(1)).At(1.5f, lookingDown(1)).At(1.9f, lookingDown(-1)).At(2.5f, lookingDown(-1)).At(3, HungryAt(0));
    return start;
}

/// That one has seen him: he throws himself back, and holds his belly.
PoseTrack StartLaughing()
{
    const auto laughing = [](float back, float shrug) {
        Pose pose     = Seated();
        pose.Chest    = { -0.3f - back, 0, 0.05f };
        pose.Head     = { -0.25f, 0, 0.1f };
        pose.RightArm = pose.LeftArm = { 0.35f + shrug, 0.25f, 1.3f };
        pose.Blink                   = 0.8f;
        return pose;
    };
    PoseTrack start;
    start.At(0, HungryAt(0)).At(0.25f, laughing(0, 0));
    // Six shakes, from 0.4 to 1.9, each thrown back and then let go 0.15 later. That is half a
    // step, so the times keep rising, and the last one, 2.05, still lies before the return at 2.6.
    for (float time = 0.4f; time < 2; time += 0.3f)
        start.At(time, laughing(0.12f, 0.2f)).At(time + 0.15f, laughing(0, 0));
    return start.At(2.6f, HungryAt(0));
}

/// His tankard is in danger: he hugs it, leans away, and empties it while he still has it.
PoseTrack StartSaving()
{
    Pose hugging     = Seated();
    hugging.Chest    = { -0.15f, 0.5f, 0 };
    hugging.Head     = { 0.3f, -0.75f, 0 };
    hugging.RightArm = { 0.55f, -0.35f, 1.7f };
    hugging.LeftArm  = { 0.75f, -0.45f, 1.5f };
    hugging.Ears     = -0.4f;

    // Starts from the hug, so the left arm keeps its hold and the ears stay back while the right
    // one lifts.
    Pose drinking     = hugging;
    drinking.Chest    = { -0.3f, 0.2f, 0 };
    drinking.Head     = { -0.45f, 0, 0 };
    drinking.RightArm = { 1.25f, -0.3f, 1.6f };
    drinking.Blink    = 1;

    PoseTrack start;
    start.At(0, HungryAt(0)).At(0.18f, hugging).At(1.1f, hugging);
    return start.At(1.5f, drinking).At(2.5f, drinking).At(3.1f, HungryAt(0));
}

/// He lifts his head in his sleep, smacks his lips, and snores on.
PoseTrack StartAsleep()
{
    Pose up     = Seated();
    up.Chest    = { 0.6f, 0, 0.1f };
    up.Head     = { 0.1f, 0.5f, 0.3f };
    up.RightArm = up.LeftArm = { 0.5f, 0.2f, 0.9f };
    up.Ears                  = 0.6f;
    up.Blink                 = 1;

    // Only the turn of the head differs, from 0.5 to -0.5, so he rolls it from one side to the
    // other.
    Pose drowsy   = up;
    drowsy.Head.y = -0.5f;

    PoseTrack start;
    start.At(0, AsleepAt(0)).At(0.2f, up).At(0.9f, up).At(1.3f, drowsy).At(1.9f, drowsy).At(2.9f, AsleepAt(0));
    return start;
}

/// In his sleep he puts a paw to his snout, hushes whoever that was, and nods over it.
PoseTrack StartHushing()
{
    Pose hushing     = Seated();
    hushing.Chest    = { 0.4f, 0, 0 };
    hushing.Head     = { 0.05f, -0.4f, -0.15f };
    hushing.RightArm = { 1.3f, -0.4f, 1.7f };
    hushing.LeftArm  = { 0.6f, 0.4f, 0.7f };
    hushing.Ears     = 0.6f;
    hushing.Blink    = 1;

    Pose nodding  = hushing;
    nodding.Chest = { 0.7f, 0, 0.1f };
    nodding.Head  = { 0.5f, -0.2f, 0.2f };

    PoseTrack start;
    return start.At(0, AsleepAt(0)).At(0.25f, hushing).At(1.3f, hushing).At(2.1f, nodding).At(2.4f, nodding).At(2.7f, AsleepAt(0));
}

}  // namespace

Shape MakeSupper(bool isEaten)
{
    // The food lies 0.014 above the table, as the empty plates from MakeEmptyPlates already stand
    // on it at the same places.
    constexpr float smaller = 0.9f, onPlate = Inn::TableHeight + 0.014f;

    Shape supper;
    // When all is eaten no plate is attached, and what remains is the cake in its eaten form.
    // Otherwise the plates are numbered 0, 1 and 2 along the table.
    for (int plate = 0; const auto& guest : Company)
        if (!isEaten)
            Attach(supper, Placed(MakeFullPlate(plate++), {}, smaller), { guest.Seat, onPlate, 0.02f });
    return Unsolid(Attach(supper, MakeServedCake(isEaten), { 0.4f, Inn::TableHeight, -0.06f }));
}

namespace {

/// Their supper comes onto them.
Shape MakeEmptyPlates()
{
    const Shape plate = MakeEmptyPlate();
    Shape       plates;
    for (const auto& guest : Company)
        Attach(plates, plate, { guest.Seat, Inn::TableHeight, 0.02f });
    return Unsolid(plates);
}

// Expects a thing modelled with its grip at the origin. The same handle goes to the look and to
// the place in the paw, so that the paw closes around what is put there. The look is a copy, and
// the guest's own stays as it is.
Figure MakeDroverWith(BadgerLook look, const std::string& name, const Shape& thing, float handle)
{
    look.Holds    = handle;
    Figure drover = MakeBadger(look);
    AddPart(drover, name, Placed(thing, GetPlaceInPaw(handle)), "LINK");
    return drover;
}

/// What he holds before him stands upright, with its handle in his paw.
const Quat      LaidAlongPaw = Quat::SetAxisAngle(K_Pi / 2, { 1, 0, 0 }) * Quat::SetAxisAngle(K_Pi, K_UpAxis);
// Moves the tankard so that its handle, and not its middle, comes to lie at the origin.
constexpr Vec3f ByItsHandle{ 0.072f, 0, -0.055f };
// The spoon's value matches the thickness of the beam in MakeSpoon; change them together.
constexpr float TankardHandle = 0.01f, SpoonHandle = 0.006f;

/// Held by its end.
Shape MakeSpoon()
{
    constexpr float length = 0.13f;
    // The stem starts at the origin, where the paw grips it, and the bowl reaches back over its
    // far end, so no gap shows between them.
    return Painted({ 0.82f, 0.66f, 0.44f }).Beam({}, { 0, 0, length }, 0.006f).Ball({ 0, 0, length + 0.02f }, { 0.02f, 0.008f, 0.026f });
}

}  // namespace

void SeatDrovers(Level& inn)
{
    constexpr Spray snores{ .Looks    = Spray::Look::Snore,
                            .Color    = { 0.9f, 0.95f, 1 },
                            .Count    = 1,
                            .Size     = 0.05f,
                            .Growth   = 2.2f,
                            .Speed    = 0.14f,
                            .Spread   = 0.7f,
                            .Lifetime = 2,
                            .Opacity  = 0.85f };
    OfferEffect(inn, "FX_SNORES", { snores.Steady(inn) });
    // On the bench they have their trunks, and before it their legs.
    const std::vector<writer::Lod::Sphere> body = { { "DURL", { 0, 0.14f, 0.1f, 0.16f } }, { "DURL", { 0, 0.46f, -0.1f, 0.18f } } };
    // What he does when disturbed, with the cry that goes with it.
    struct Start {
        PoseTrack (*Make)();
        Cry Says;
    };
    constexpr Start asleep{ StartAsleep, Cry::Hmm }, hushing{ StartHushing, Cry::Hush };
    // One row for each mood. At also tells the moods apart further down, and AfterTheFeast is the
    // function applied to every condition in the list of the same name in Inn.
    constexpr struct {
        const char* Name;
        Pose (*At)(float phase);
        Start Starts[Inn::DroverCount];
        Spot (*AfterTheFeast)(Spot, const std::string&);
    } moods[] = {
        { "SLEEPING_DROVER", AsleepAt, { asleep, hushing, asleep }, ShowWhile },
        { "HUNGRY_DROVER", HungryAt, { { StartHungry, Cry::Oi }, { StartLaughing, Cry::Chuckle }, { StartSaving, Cry::Gulp } }, HideWhile },
    };

    for (size_t number = 0; const auto& [seat, look] : Company) {
        for (const auto& mood : moods) {
            const std::string  name   = mood.Name + std::to_string(number + 1);
            const Start&       start  = mood.Starts[number];
            // The tankard goes with the reaction that needs it, so only the third guest has one,
            // and only while he is hungry.
            Figure             drover = start.Make == StartSaving
                                          ? MakeDroverWith(look, "TANKARD", Placed(MakeTankard(), ByItsHandle, 1, LaidAlongPaw), TankardHandle)
                                          : MakeBadger(look);
            Repertoire         repertoire(drover.Skeleton);
            // The length depends on the seat, 3.84, 4.4 and 4.96, so that neighbours don't move in
            // step.
            writer::Animation& stays = repertoire.Loop(0, 4.4f + seat * 0.7f, mood.At);
            if (mood.At == AsleepAt)
                AddCry(stays, Cry::Snore, 0.4f);
            AddCry(repertoire.Once(Anim::GangAgitated0, start.Make()), start.Says);
            // Taken over only now, when both animations have their cries; what is added to the
            // repertoire later would not reach the figure.
            drover.Animations = repertoire.Animations;
            AddFigureWithCries(inn, name, drover, { .Spheres = body, .Defines = "HEARS 0.45" });
            // Gathers all that belongs to this mood, so that the snores come and go with their
            // sleeper.
            std::vector<Spot> parts{ inn.Put(name, Inn::LongTable + Vec3f{ seat, 0, 0.54f }, K_Pi) };
            if (mood.At == AsleepAt)
                parts.push_back(
                    parts[0].Put("FX_SNORES", Vec3f{ 0, Inn::TableHeight + 0.25f, 0.4f }).Named("SNORES" + std::to_string(number + 1)));
            for (const Spot& part : parts)
                for (const std::string& fed : Inn::AfterTheFeast)
                    mood.AfterTheFeast(part, fed);
        }
        ++number;
    }
    // Built without a condition: the empty plates stay on the table before and after the feast,
    // and only the leftovers wait for it.
    inn.Build(MakeEmptyPlates(), Inn::LongTable);
    const Spot leftovers = inn.Build(MakeSupper(true), Inn::LongTable).Named("LEFTOVERS");
    for (const std::string& fed : Inn::AfterTheFeast)
        ShowWhile(leftovers, fed);
}

// Gives back the actors in the order of the seats. They sit exactly where SeatDrovers puts the
// others, so a change of the place or the turn belongs in both.
std::vector<Scene::Actor> BringDiners(Scene& scene)
{
    std::vector<Scene::Actor> diners;
    for (const auto& [seat, look] : Company) {
        // Counts those already brought, so it must be read before the new one is added: the first
        // is EATING_DROVER1.
        const std::string name   = "EATING_DROVER" + std::to_string(diners.size() + 1);
        Figure            drover = MakeDroverWith(look, "SPOON", MakeSpoon(), SpoonHandle);
        // One loop is all he has, again with a length of its own for each seat: 1.46, 1.7 and
        // 1.94. Its number 0 returns at the end of the name given to Bring.
        drover.Animations        = { { 0, Repertoire(drover.Skeleton).Loop(0, 1.7f + 0.3f * seat, EatingAt) } };
        // The figure enters the bundle first, as the scene then brings it by its name.
        scene.GetBundle().AddFigure(name, drover);
        diners.push_back(scene.Bring(name, Inn::LongTable + Vec3f{ seat, 0, 0.54f }, K_Pi, name + "_ANIM0"));
    }
    return diners;
}
