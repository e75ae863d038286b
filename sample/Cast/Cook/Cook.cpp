/*
 * Builds the animated badger figures for the cook and the cubs round her. Small functions turn a
 * phase or a time into a Pose, and the Teach functions string these into numbered animations in a
 * Repertoire, hang props on the Figure and add the tracks that show or hide them. WriteCooks goes
 * through the Trades table: each cook starts from a copy of the same basic repertoire, is taught
 * her trade, takes over the finished animations and is saved in a bundle of her own. The cubs are
 * made in the same way but returned to the caller; their poses are worked out at full size and
 * then shrunk by Resized. A prop is tied to its animations by part name alone, and its tracks need
 * the animation's duration, so they are added after the animation exists.
 */
#include "Cast/Cook/Cook.h"

#include "Animation/KeyMessages.h"
#include "Cast/Cries.h"
#include "Craft/Gait.h"
#include "Pieces/Larder.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Messages.h"

namespace {

// The cubs wear the same apron colour, taken from here, so a change shows on them too.
constexpr BadgerLook Dame{ .Shirt      = { 0.25f, 0.42f, 0.62f },
                           .Trousers   = { 0.50f, 0.14f, 0.14f },
                           .WearsSkirt = true,
                           .Apron      = Vec3f{ 0.80f, 0.78f, 0.72f },
                           .Hat        = BadgerLook::Headgear::Bonnet };

constexpr Gait Bustle{ .Speed = 1.65f, .Round = 0.45f, .Standing = 0.5f, .Lift = 0.06f, .PushOff = 0.5f };

// Counts on from the first id of a family, so the ids of that family have to follow one another in
// the enumeration without gaps.
uint32_t Number(Anim::Id first, int offset)
{
    return static_cast<uint32_t>(first + offset);
}

// ---- Poses -----------------------------------------------------------------------------------------------------------

/// Paws above the table, eyes on it.
Pose Ready()
{
    Pose pose     = BadgerStanding();
    pose.Head     = { 0.12f, 0, 0 };
    pose.RightArm = pose.LeftArm = { 0.75f, -0.1f, 0.75f };
    return pose;
}

// The chest is taken over whole, because Ready() sets none, while the head's idle movement is
// added, so that her look down at the table is kept.
Pose ReadyAt(float phase)
{
    const Pose idle = BadgerIdleAt(phase);
    Pose       pose = Ready();
    pose.Chest      = idle.Chest;
    pose.Head += idle.Head;
    pose.Ears  = idle.Ears;
    pose.Blink = idle.Blink;
    return pose;
}

/// Over the table, from her right (-1) to her left (1), with the nearer paw; `lift` raises it.
Pose ReachingTo(float side, float lift = 0)
{
    Pose pose                                 = Ready();
    // Side 0 counts as her right. The chest turns so that the shoulder of the reaching paw comes
    // forward: side 0.35 gives 0.245 - 0.65 = -0.405, side -0.35 gives 0.405. The turn therefore
    // jumps between sides just left and right of the middle.
    pose.Chest                                = { 0.45f - 0.3f * lift, side > 0 ? 0.7f * side - 0.65f : 0.7f * side + 0.65f, 0 };
    // Takes the chest's turn off again, so that together they come to 0.4 * side and she looks
    // where she reaches. For side 1 that is 0.05 from the chest and 0.35 from the head.
    pose.Head                                 = { -0.1f, 0.4f * side - pose.Chest.y, 0 };
    (side > 0 ? pose.LeftArm : pose.RightArm) = { 1.55f + lift, -0.1f, 0.1f };
    return pose;
}

Pose HoldingUp(float nod = 0)
{
    Pose pose     = Ready();
    pose.Chest    = { 0, 0.1f, 0 };
    pose.Head     = { nod, -0.35f, 0.12f };
    pose.RightArm = { 1.3f + nod, 0.2f, 0.7f };  // so that nothing long reaches into her face
    return pose;
}

Pose CheeringAt(float phase)
{
    // Rises over the first 15% and falls over the last 20%. At both ends it is 0 and every line
    // below then gives Ready(), so the cheer can be repeated or followed by Ready() without a
    // jump.
    const float up   = Ease(0, 0.15f, phase) - Ease(0.8f, 1, phase);
    Pose        pose = Ready();
    pose.Hips.y += 0.05f * up * std::abs(Wave(1.5f * phase));
    pose.Chest    = { -0.2f * up, 0, 0.18f * up * Wave(2 * phase) };
    pose.Head     = { 0.12f + 0.15f * up, 0, 0 };  // else one would see her chin
    pose.RightArm = pose.LeftArm = { 0.75f + 1.9f * up, -0.1f, 0.75f - 0.5f * up };
    return pose;
}

/// What flies round her she throws up with one paw after the other.
Pose JugglingAt(float phase)
{
    Pose pose = Ready();
    pose.Hips.y += 0.02f * std::abs(Wave(2 * phase));
    pose.Chest    = { -0.05f, 0.1f * Wave(phase), 0 };
    pose.Head     = { -0.1f, 0.3f * Wave(phase), 0.1f * Swell(phase) };
    // The paws swing by the same amount in opposite directions: when one is at 1.7, the other is
    // at 0.9.
    pose.RightArm = { 1.3f + 0.4f * Wave(2 * phase), 0.35f, 0.7f };
    pose.LeftArm  = { 1.3f - 0.4f * Wave(2 * phase), 0.35f, 0.7f };
    return pose;
}

/// With her face up: what she makes would hide it.
Pose DespairingAt(float phase)
{
    const float down = Ease(0, 0.2f, phase) - Ease(0.8f, 1, phase);
    Pose        pose = Ready();
    pose.Chest       = { -0.08f * down, 0, 0 };
    pose.Head        = { 0.12f - 0.2f * down, 0.4f * down * Wave(3 * phase), 0 };
    pose.RightArm = pose.LeftArm = { 0.75f + 0.6f * down, -0.1f - 0.3f * down, 0.75f + 0.8f * down };
    pose.Ears = pose.Blink = down;
    return pose;
}

/// "Not that one!": her head shakes, and a paw is raised.
Pose RefusingAt(float phase, Pose pose)
{
    // Fades the gesture in and out, so that head, chest and ears end as the given pose has them.
    const float up = Ease(0, 0.2f, phase) - Ease(0.75f, 1, phase);
    pose.Head += Vec3f{ -0.2f * up, 0.6f * up * Wave(2.5f * phase), 0 };
    pose.Chest += Vec3f{ -0.1f * up, 0, 0 };
    // Set rather than added: at both ends it is the left arm of Ready(), whatever came in. A pose
    // passed here should have that arm, as HoldingUp() does, or it jumps.
    pose.LeftArm = { 0.75f + 1.3f * up, -0.1f + 0.35f * up * Wave(2.5f * phase), 0.75f };
    pose.Ears += 0.6f * up;
    return pose;
}

/// There at a time, and back at the end.
PoseTrack ThereAndBack(const Pose& there, float time, float end, const Pose& from = Ready())
{
    // `from` changes the start only; the end is Ready() in any case.
    return PoseTrack().At(0, from).At(time, there).At(end, Ready());
}

void Touches(writer::Animation& animation, float time)
{
    AddKey(animation, { time, MsgActionTouches });
}

// Two equal keys hold the value over the whole animation, so its duration has to be set before.
// The track is appended without a look for an older one of the same part; call it once for each
// part and animation.
void Shows(writer::Animation& animation, const std::string& part, bool shown)
{
    const float value = shown ? 1 : 0;
    animation.Parts.push_back({ part, { { 0, value }, { animation.Duration, value } } });
}

constexpr float KnifeHandle = 0.014f, FoodInPaw = 0.05f, BagsNeck = 0.03f;  // what her paw closes round

/// Into her right paw, so that it is upright while she has that pose.
void GiveHer(Figure& cook, const std::string& name, const Shape& thing, float radius, const Pose& pose, float scale = 1)
{
    // Adds up how far arm and chest turn the paw in this pose and turns the thing by that much. It
    // is fixed to the paw once, so in other poses it leans along with it.
    const float tilt = pose.RightArm.Forward + 1.3f * pose.RightArm.Bend - pose.Chest.x;
    AddPart(cook, name, Placed(thing, GetPlaceInPaw(radius), scale, Quat::SetAxisAngle(tilt, { 1, 0, 0 })), "LINK");
}

/// However large it is, its side lies in her paw.
Shape WithSideInPaw(const Shape& thing, float scale)
{
    const auto [low, high] = thing.Mesh.GetBounds();
    // Centres the thing, then moves it sideways by half its width less the paw's radius. The
    // radius is divided by the scale because GiveHer enlarges the result afterwards. With a width
    // of 0.2 and a scale of 1.5 the shift is 0.1 - 0.033 = 0.067, enlarged 0.1; the half width is
    // then 0.15, so the near side lies 0.05 from the paw's centre, which is FoodInPaw.
    return Placed(thing, Vec3f{ (high.x - low.x) / 2 - FoodInPaw / scale, 0, 0 } - (low + high) / 2);
}

// ---- Her trades ------------------------------------------------------------------------------------------------------

void TeachWalking(Figure&, Repertoire& cook)
{
    cook.Loop(Anim::Run, Bustle.Round, [](float phase) {
        Pose pose      = BadgerWalkAt(phase);
        // The body comes from the common badger walk, but the feet follow her own gait, the left
        // one half a round behind the right. The loop lasts Bustle.Round, so that one phase from 0
        // to 1 is one round of that gait.
        pose.RightFoot = Bustle.FootAt(phase);
        pose.LeftFoot  = Bustle.FootAt(phase + 0.5f);
        return pose;
    });
    cook.Reuse(Anim::Run, { Anim::Walk });
    cook.Once(Anim::RunEnd, PoseTrack().At(0, BadgerWalkAt(0.25f)).At(0.25f, BadgerStanding()));
    cook.Reuse(Anim::RunEnd, { Anim::RunUTurnStart, Anim::RunUTurnEnd });
    cook.Reuse(Anim::Wait, { Anim::WaitFidget0, Anim::WaitFidget1, Anim::Fall });
}

constexpr float Refusal = 0.8f;  // seconds

void TeachRefusal(Repertoire& cook)
{
    AddCry(cook.Once(Anim::Refuse0, Refusal, [](float time) { return RefusingAt(time / Refusal, Ready()); }), Cry::Oi);
}

void TeachSoup(Figure&, Repertoire& cook)
{
    constexpr float sides[] = { -1, -0.35f, 0.35f, 1 };
    constexpr float grab    = 0.12f;

    // One toss for each station, from her right to her left, under both its StaticAction and its
    // Accept number. The touch is keyed at `grab`, the moment the paw arrives; by 0.28 it has been
    // lifted away again.
    for (int station = 0; station < std::ssize(sides); ++station) {
        const PoseTrack toss =
            PoseTrack().At(0, Ready()).At(grab, ReachingTo(sides[station])).At(0.28f, ReachingTo(sides[station], 0.8f)).At(0.55f, Ready());
        Touches(cook.Once(Number(Anim::StaticAction0, station), toss), grab);
        cook.Reuse(Number(Anim::StaticAction0, station), { Number(Anim::Accept0, station) });
    }
    TeachRefusal(cook);
    cook.Once(Anim::Present1, 2, [](float time) {  // she can't make up her mind
        // The two seconds make one phase, so the swaying comes back to the middle at the end.
        Pose pose = ReadyAt(time / 2);
        pose.Head.y += 0.35f * Wave(time / 2);
        pose.Chest.y += 0.15f * Wave(time / 2);
        pose.RightArm.Bend += 0.6f * Bump(1, 1, time);
        return pose;
    });
}

constexpr int Slices = 8;

// GivePotato names the parts with this and WithPotato finds them by it, so both must use the same
// kinds.
std::string SlicePart(const char* kind, int slice)
{
    return kind + std::to_string(slice);
}

constexpr char  PotatoBone[] = "POTATO";
constexpr Vec3f PotatoPlace{ 0, TableTop + 0.025f, TableDistance - 0.05f };  ///< on her board

/// The potato lies on the board, but belongs to her, so that her strokes can change it.
void GivePotato(Figure& cook)
{
    constexpr Vec3f peel{ 0.54f, 0.42f, 0.23f }, flesh{ 0.76f, 0.65f, 0.32f }, shade{ 0.3f, 0.2f, 0.11f };  // she is in full light
    constexpr float board = PotatoPlace.y, near = PotatoPlace.z;
    // Peel and flesh hang on this bone and move and grow with it. The chopped slices hang on SOL
    // instead, so they stay on the board while the next potato hops in.
    cook.Skeleton.Bones.push_back({ PotatoBone, "SOL", PotatoPlace });  // a large one grows from there

    for (int slice = 0; slice < Slices; ++slice) {
        // `along` runs from -0.875 to 0.875 in steps of 0.25. The girth follows an ellipse: about
        // 0.062 for the two middle slices and 0.040 for the outermost.
        const float along = (static_cast<float>(slice) - 3.5f) / 4, girth = 0.062f * std::sqrt(1 - 0.75f * along * along);
        const Vec3f centre{ 0.075f * along, board + 0.055f, near };
        // The fallen slices are 0.015 apart but 0.045 in radius, so they overlap; each lies 0.0015
        // higher than the one before, so no two share a height.
        const Vec3f fallen{ -0.17f + 0.06f * along, board + 0.012f + 0.006f * along, TableDistance + 0.03f * Wave(along) };
        // One smooth skin: of balls it would look like a bread roll.
        const auto skin = [&](float u, float v) {
            // `end` goes from -1 at the start of slice 0 to 1 at the end of slice 7. Slice 3 ends
            // at 0, where slice 4 begins, so neighbouring pieces of peel meet at the same radius.
            // The maximum keeps rounding at the tips from putting a negative number under the
            // root.
            const float end = (static_cast<float>(slice) + v) / (Slices / 2) - 1, out = 0.064f * std::sqrt(K_MaxFloat(1 - end * end, 0));
            return Vec3f{ 0.1f * end, centre.y + out * Wave(u + 0.25f), near + out * Wave(u) };
        };
        AddPart(cook, SlicePart("PEEL", slice), Painted(peel).Sheet(16, 3, { 1, 1 }, skin), PotatoBone);
        // Nothing else casts a shadow on her board.
        const Vec3f below{ centre.x + 0.01f, board + 0.0005f, centre.z };
        // The flat dark disc is part of the flesh, so a slice's shadow goes when the slice is
        // chopped off.
        AddPart(cook, SlicePart("FLESH", slice),
                Painted(flesh)
                    .Ball(centre, { 0.03f, girth - 0.005f, girth - 0.005f }, 12)
                    .Tint(shade, 1)
                    .Ball(below, { 0.03f, 0.001f, girth }, 12),
                PotatoBone);
        AddPart(cook, SlicePart("SLICE", slice), Painted(flesh).Ball(fallen, { 0.045f, 0.008f, 0.04f }), "SOL");
    }
}

// Slices below `peeled` have lost their peel; those below `chopped` have changed from the potato
// to the board. With (3, 0) the peel of 3 to 7 is left and all the flesh; with (8, 2) flesh 2 to 7
// remains and slices 0 and 1 lie beside it. `chopped` mustn't exceed `peeled`, or peel would hang
// there without flesh.
writer::Animation& WithPotato(writer::Animation& stroke, int peeled, int chopped)
{
    for (int slice = 0; slice < Slices; ++slice) {
        Shows(stroke, SlicePart("PEEL", slice), slice >= peeled);
        Shows(stroke, SlicePart("FLESH", slice), slice >= chopped);
        Shows(stroke, SlicePart("SLICE", slice), slice < chopped);
    }
    return stroke;
}

/// Over the potato, which lies near her, with her knife across the board: from its point it would look like a ball.
Pose Steadying()
{
    Pose pose     = Ready();
    pose.Chest    = { 0.25f, 0.2f, 0 };
    pose.Head     = { 0.1f, -0.2f, 0 };
    pose.RightArm = { 1.45f, 0.05f, 0.2f };
    pose.LeftArm  = { 1.3f, -0.3f, 0.15f };
    return pose;
}

/// With its size, to which the game adds that of a large one.
void LiesOnBoard(writer::Animation& animation, const writer::Curve<Vec3f>& place)
{
    animation.Bones.push_back(
        { .Name = PotatoBone, .Position = place, .Scale = { { 0, { 1, 1, 1 } }, { animation.Duration, { 1, 1, 1 } } } });
}

/// From the heap onto the board, by itself: there is no end to what she can do with potatoes.
void HopsOntoBoard(writer::Animation& animation)
{
    // It lands at 0.26, bounces once and lies still from 0.42 on. The animation has to last longer
    // than that, or the last key would come before the others; the two that use it last 1 and 0.8
    // seconds.
    LiesOnBoard(animation, { { 0, PotatoPlace + Vec3f{ -0.3f, 0.03f, 0 } },
                             { 0.12f, PotatoPlace + Vec3f{ -0.16f, 0.17f, 0 } },
                             { 0.26f, PotatoPlace },
                             { 0.34f, PotatoPlace + Vec3f{ 0, 0.05f, 0 } },
                             { 0.42f, PotatoPlace },
                             { animation.Duration, PotatoPlace } });
}

void TeachPotatoes(Figure& body, Repertoire& cook)
{
    // A side just below 0 picks the right paw, which is the one with the knife.
    const Pose down = ReachingTo(-0.1f), raised = ReachingTo(-0.1f, 0.5f), steady = Steadying();

    Shape knife = Painted({ 0.3f, 0.18f, 0.1f });
    knife.Beam({ 0, 0, -0.04f }, { 0, 0, 0.06f }, 0.012f)
        .Tint({ 0.82f, 0.85f, 0.9f }, 1)
        .Ball({ 0, -0.01f, 0.12f }, { 0.004f, 0.028f, 0.085f });
    GiveHer(body, "KNIFE", knife, KnifeHandle, down);
    GivePotato(body);

    cook.Loop(Anim::StaticWait, 5, [=](float phase) {
        const Pose idle = ReadyAt(phase);
        Pose       pose = steady;
        // Only the idle head movement is taken, by subtracting Ready() again. Chest and arms stay
        // as in Steadying(), so knife and potato don't drift apart.
        pose.Head += idle.Head - Ready().Head;
        pose.Ears  = idle.Ears;
        pose.Blink = idle.Blink;
        return pose;
    });
    AddCry(cook.Once(Anim::Refuse0, Refusal,
                     [](float time) {  // her paws stay with the potato
                         const float phase = time / Refusal;
                         Pose        pose  = Steadying();
                         pose.Head.y += 0.6f * Bump(0.5f, 0.5f, phase) * Wave(2.5f * phase);
                         return pose;
                     }),
           Cry::Oi);
    WithPotato(cook.Once(Anim::PotatoStart, PoseTrack().At(0, Ready()).At(0.4f, HoldingUp()).At(1, steady)), 0, 0);
    const PoseTrack peeling  = PoseTrack().At(0, steady).At(0.15f, ReachingTo(-0.5f, 0.1f)).At(0.5f, ReachingTo(0, 0.1f)).At(0.9f, steady);
    const PoseTrack chopping = PoseTrack().At(0, raised).At(0.08f, down).At(0.25f, raised).At(0.8f, steady);
    // The state after a stroke holds from its first moment: cut 0 already shows one slice peeled,
    // and press 0 shows all eight peeled and one chopped.
    for (int stroke = 0; stroke < Slices; ++stroke) {
        WithPotato(cook.Once(Number(Anim::PotatoCut0, stroke), peeling), stroke + 1, 0).TimeUnit         = 0.4f;
        WithPotato(cook.Once(Number(Anim::PotatoPress0, stroke), chopping), Slices, stroke + 1).TimeUnit = 0.2f;
    }
    // At this point PotatoPress7 is still the stroke with all eight slices chopped, and that is
    // what the last press should show. Just below, PotatoPress7 is defined anew with a whole
    // potato, so the order matters.
    cook.Reuse(Anim::PotatoPress7, { Anim::PotatoLastPress });
    Touches(WithPotato(cook.Once(Anim::PotatoPress7, chopping), 0, 0), 0.08f);  // and the next one lies ready
    // Goes over the whole repertoire, the basic animations included, and so has to stay last: an
    // animation added after it would have no track for the potato. PotatoLastPress gets the still
    // one, since no new potato follows it.
    for (auto& [number, animation] : cook.Animations)
        if (number == Anim::PotatoStart || number == Anim::PotatoPress7)
            HopsOntoBoard(animation);
        else
            LiesOnBoard(animation, { { 0, PotatoPlace }, { animation.Duration, PotatoPlace } });  // who peels at once finds it there
}

/// In her paw, until then at most. Whoever interrupts the animation finds its parts as they are at its end.
writer::Animation& WithFood(writer::Animation& animation, int held, float until = 10)
{
    // A `held` of -1 matches no food and so hides them all. The default `until` is longer than the
    // animations here, which leaves the food in her paw throughout.
    for (int food = 0; food < FoodCount; ++food) {
        Shows(animation, "FOOD" + std::to_string(food), food == held);
        // back() is the track that Shows has just added. Two keys 0.001 seconds apart make the
        // food vanish at once instead of fading.
        if (food == held && until < animation.Duration)
            animation.Parts.back().Keys = { { 0, 1 }, { until, 1 }, { until + 0.001f, 0 }, { animation.Duration, 0 } };
    }
    return animation;
}

void TeachPlates(Figure& body, Repertoire& cook)
{
    constexpr float up = 0.3f, end = 1.5f, handOver = 0.3f;
    constexpr float quick = 0.4f, atOnce = 0.01f;  // as she goes over into it
    constexpr float cross  = 1.2f;                 // seconds
    constexpr float larger = 1.5f;

    for (int food = 0; food < FoodCount; ++food) {
        GiveHer(body, "FOOD" + std::to_string(food), WithSideInPaw(MakeFood(food), larger), FoodInPaw, HoldingUp(), larger);

        const PoseTrack showing =
            PoseTrack().At(0, Ready()).At(up, HoldingUp()).At(0.9f, HoldingUp(0.1f)).At(end - 0.05f, HoldingUp()).At(end, HoldingUp());
        // The food is shown until just after the loop's end at 1.45 and hidden in the very last
        // moment, so that an interrupted presentation leaves nothing in her paw.
        writer::Animation& present = WithFood(cook.Once(Number(Anim::Present0, food), showing), food, end - 0.01f);
        present.TimeUnit           = quick;
        AddKey(present, { up, MsgLoopStart });
        AddKey(present, { end - 0.05f, MsgLoopEnd });
        // Starts from HoldingUp(), the pose in which Present leaves her. The food disappears at
        // the same moment as the touch is sent, when her paw is over the table.
        writer::Animation& accept = cook.Once(Number(Anim::Accept0, food), ThereAndBack(ReachingTo(-0.1f), handOver, 0.7f, HoldingUp()));
        Touches(WithFood(accept, food, handOver), handOver);
        accept.TimeUnit = atOnce;
        writer::Animation& refuse =
            cook.Once(Number(Anim::Refuse0, food), cross, [](float time) { return RefusingAt(time / cross, HoldingUp()); });
        AddCry(WithFood(refuse, food, cross - 0.01f), Cry::Oi);
        refuse.TimeUnit = atOnce;
    }
    AddCry(cook.Once(Anim::Won, 2.8f, [](float time) { return JugglingAt(time / 1.8f); }), Cry::Cheer);
    // The full plate away from her.
    cook.Once(Anim::StaticAction0, ThereAndBack(ReachingTo(0), 0.3f, 0.5f));
    // Has to come after StaticAction0 and Won are taught above, because the tracks are added to
    // the animations as they stand now.
    for (const Anim::Id emptyHanded : { Anim::StaticAction0, Anim::Default, Anim::Wait, Anim::StaticWait, Anim::Won, Anim::CookStopped })
        WithFood(cook.Animations[emptyHanded], -1);
}

void TeachCake(Figure& body, Repertoire& cook)
{
    constexpr float cheers = 3;       // seconds, while the cake turns
    constexpr float beside = -0.65f;  // so that the bag hides none of her face

    Shape bag = Painted({ 0.98f, 0.8f, 0.85f });
    bag.At({ 0, -0.13f, 0 }).Cylinder(0.004f, 0.045f, 0.14f).Ball({ 0, 0.14f, 0 }, { 0.046f, 0.035f, 0.046f });
    GiveHer(body, "BAG", Placed(bag, { 0, 0, 0.04f }, 1, Quat::SetAxisAngle(-0.7f, { 1, 0, 0 })), BagsNeck, Ready());
    // Two cheers of 1.5 seconds each. The wrap from phase 1 to 0 isn't seen, as both are Ready().
    AddCry(cook.Once(Anim::Won, cheers, [](float time) { return CheeringAt(std::fmod(2 * time / cheers, 1.0f)); }), Cry::Cheer);

    for (int height = 0; height < 3; ++height) {
        // The three heights give lifts of 0.25, 0.5 and 0.75. The sides used are below 0
        // throughout, so it is the right paw with the bag that moves along the cake.
        const float lift = 0.25f * static_cast<float>(height + 1);
        cook.Once(Number(Anim::StaticAction0, height), PoseTrack()
                                                           .At(0, Ready())
                                                           .At(0.25f, ReachingTo(beside, lift))
                                                           .At(0.55f, ReachingTo(beside - 0.3f, lift + 0.1f))
                                                           .At(0.8f, ReachingTo(beside, lift))
                                                           .At(1.2f, Ready()));
        cook.Once(Number(Anim::CakeStroke0, height), 1.2f, [](float time) { return DespairingAt(time / 1.2f); });
    }
}

constexpr struct {
    const char* Name;
    void (*Teach)(Figure& body, Repertoire& cook);
    // How wide her paw stays open, 0 if it is empty. It should be the radius that her Teach
    // function passes to GiveHer, or the paw won't fit round the thing.
    float Holds = 0;
} Trades[] = {
    { "P_MORVEN", TeachWalking },           { "P_SOUP01", TeachSoup },           { "P_M_POTA", TeachPotatoes, KnifeHandle },
    { "P_PLAT01", TeachPlates, FoodInPaw }, { "P_M_CAKE", TeachCake, BagsNeck },
};

}  // namespace

bool WriteCooks(const std::string& folder)
{
    constexpr float gesture = 1.4f;  // seconds

    Repertoire basics = MakeBadgerRepertoire();
    basics.Loop(Anim::StaticWait, 5, ReadyAt);
    // Twice: meanwhile the player reads his time.
    AddCry(basics.Once(Anim::Won, 2 * gesture, [](float time) { return CheeringAt(std::fmod(time / gesture, 1.0f)); }), Cry::Cheer);
    basics.Once(Anim::CookStopped, gesture, [](float time) { return DespairingAt(time / gesture); });

    // Stops at the first cook that can't be saved and returns false; those after her in the table
    // are then not written.
    return std::ranges::all_of(Trades, [&](const auto& trade) {
        BadgerLook dame       = Dame;
        dame.Holds            = trade.Holds;
        Figure     figure     = MakeBadger(dame);
        // A copy for each trade, so that what one cook learns, or replaces among the basics,
        // doesn't reach the next.
        Repertoire repertoire = basics;
        trade.Teach(figure, repertoire);
        figure.Animations = repertoire.Animations;

        Bundle bundle;
        AddFigureWithCries(bundle, trade.Name, figure,
                           { .Spheres = { { "DURL", { 0, 0.22f, 0, 0.2f } }, { "COLLECT", { 0, 0.2f, 0, 0.12f } } } });
        bundle.Offer(trade.Name);
        bundle.AddLibraries(trade.Name);
        return bundle.File.Save(folder + "/DATAS/" + trade.Name + ".DPC");
    });
}

namespace {

/// "Mine, take mine!" What it has between its paws doesn't move: they keep still, too.
Pose HoldingOutAt(float phase)
{
    // All swaying is in whole waves and so 0 at phase 0 and 1. That makes the loop seamless and
    // lets a throw begin and end in HoldingOutAt(0).
    Pose pose     = BadgerStanding();
    pose.Head     = { -0.1f + 0.08f * Wave(2 * phase), 0.2f * Wave(phase), 0.15f * Wave(phase) };
    pose.RightArm = pose.LeftArm = { 0.7f, -1, 0.35f };
    pose.Ears                    = 0.5f * Bump(0.45f, 0.03f, phase);
    pose.Blink                   = Bump(0.2f, 0.025f, phase) + Bump(0.75f, 0.025f, phase);
    return pose;
}

Pose ThrowingAt(float time)
{
    Pose low      = HoldingOutAt(0);
    low.Hips.y    = -0.04f;
    Pose high     = HoldingOutAt(0);
    high.Hips.y   = 0.05f;
    high.Chest.x  = -0.15f;
    high.RightArm = high.LeftArm = { 2.6f, -0.1f, 0.1f };
    // The times go with the constants in TeachThrowing: the fruit leaves at 0.1, at the lowest
    // point of the crouch, and the last key at 0.7 is where the holding out takes over.
    return PoseTrack().At(0, HoldingOutAt(0)).At(0.1f, low).At(0.22f, high).At(0.45f, high).At(0.7f, HoldingOutAt(0)).Evaluate(time);
}

/// Afterwards it holds out the next one.
void TeachThrowing(Repertoire& cub, float size)
{
    constexpr float round = 1.8f, letsGo = 0.1f, done = 0.7f;
    constexpr float quick = 0.3f;  // from a throw that the next fruit cuts short

    cub.Loop(Anim::Wait, round, [=](float phase) { return Resized(HoldingOutAt(phase), size); }).TimeUnit = quick;
    // First 0.7 seconds of throwing, then one round of holding out: at 1.6 the phase is 0.9 / 1.8
    // = 0.5. The loop keys enclose this second part only, so the throw isn't repeated.
    writer::Animation& toss = cub.Once(Anim::Accept0, done + round, [=](float time) {
        return Resized(time < done ? ThrowingAt(time) : HoldingOutAt((time - done) / round), size);
    });
    Touches(toss, letsGo);
    AddKey(toss, { done, MsgLoopStart });
    AddKey(toss, { done + round - 0.02f, MsgLoopEnd });
}

/// It holds its belly, and hops.
Pose LaughingAt(float phase)
{
    const float up = Ease(0, 0.15f, phase) - Ease(0.85f, 1, phase), shakes = Wave(7 * phase);
    Pose        pose = BadgerStanding();
    // The absolute value turns each of the seven shakes into two hops and keeps the hips from
    // sinking below their standing height.
    pose.Hips.y += 0.06f * up * std::abs(shakes);
    pose.Chest    = { up * (0.08f * shakes - 0.15f), 0, 0 };
    pose.Head     = { -0.3f * up, 0, 0.15f * up * shakes };
    pose.RightArm = pose.LeftArm = { 0.05f + 0.6f * up, -0.4f * up, 0.25f + 1.2f * up };
    pose.Blink                   = up;
    return pose;
}

/// Head over heels, right in and under; then it looks out, very pleased.
Pose LeapingAt(float time, const Vec3f& leap)
{
    constexpr float takesOff = 0.12f, isIn = 0.62f, comesUp = 0.95f, high = 0.45f, deep = 0.22f;

    // Stands still at 0 until the take-off and at 1 once it is in, so the flight neither starts
    // early nor overshoots.
    const float share = K_Clamp((time - takesOff) / (isIn - takesOff), 0, 1);
    const float under = Ease(isIn, isIn + 0.1f, time) - Ease(comesUp, comesUp + 0.2f, time), out = Ease(comesUp, comesUp + 0.25f, time);
    Pose        pose = BadgerStanding();
    pose.InAir       = Ease(0, takesOff, time);
    pose.Body        = { Tau * share, 0, 0 };
    // The arc 4 * high * share * (1 - share) is 0 at both ends and reaches `high` halfway, at 0.37
    // seconds. Over the same share the body makes one full turn, so it arrives upright before it
    // sinks by `deep`.
    pose.Hips += leap * share + K_UpAxis * (4 * high * share * (1 - share) - deep * under + 0.02f * out * Wave(2 * time));
    pose.Head     = { -0.1f * out - 1.1f * under, 0.3f * out * Wave(time), 0.15f * out * Wave(2 * time) };
    pose.RightArm = pose.LeftArm = { 2.6f, -0.1f, 0.1f + 0.3f * out * std::abs(Wave(2 * time)) };
    return pose;
}

}  // namespace

Figure MakeCubThatLooksOn(const Vec3f& shirt, const std::optional<Vec3f>& leap)
{
    constexpr float size = 0.5f, laughs = 1.1f, looksOut = 1.2f, end = looksOut + 2;

    Repertoire cub = MakeBadgerRepertoire(size);
    cub.Reuse(Anim::Wait, { Anim::StaticWait });
    AddCry(cub.Once(Anim::Refuse0, laughs, [=](float time) { return Resized(LaughingAt(time / laughs), size); }), Cry::Chuckle);
    if (leap) {
        // Resized halves the pose, so the leap is doubled first and ends at the place the caller
        // asked for; the height of the arc isn't corrected and comes out halved. `leap` is
        // captured by reference, so the function may only be called while this one runs.
        writer::Animation& won = cub.Once(Anim::Won, end, [&](float time) { return Resized(LeapingAt(time, *leap * (1 / size)), size); });
        won.TimeUnit           = 0.1f;
        Touches(won, 0.6f);
        // By now LeapingAt has finished its eases and only waves that repeat every second are
        // left. The two seconds to the end hold whole waves, which lets the loop close smoothly;
        // another length should be whole seconds, too.
        AddKey(won, { looksOut, MsgLoopStart });
        AddKey(won, { end - 0.02f, MsgLoopEnd });
    } else {
        // Without a place to leap to it laughs when the game is won, which needs Refuse0 to be
        // there already.
        cub.Reuse(Anim::Refuse0, { Anim::Won });
    }
    Figure figure     = MakeBadger({ .Size = size, .Shirt = shirt, .Apron = Dame.Apron });
    figure.Animations = cub.Animations;
    return figure;
}

Figure MakeCubInCake(const Vec3f& shirt)
{
    constexpr float size = 0.5f, peeps = 1.2f, bursts = 0.25f, looksOut = 1.1f, end = looksOut + 2;
    constexpr float upToEyes = 0.7f, upToBelt = 1.15f;  // of a grown one

    const auto risen = [](float height, float arms) {
        Pose pose     = BadgerStanding();
        pose.InAir    = 1;
        pose.Hips.y   = height;
        pose.RightArm = pose.LeftArm = { 2.8f, 0.35f * arms, 0.1f };
        return pose;
    };
    Repertoire cub = MakeBadgerRepertoire(size);
    cub.Reuse(Anim::Wait, { Anim::StaticWait });
    AddCry(cub.Once(Anim::Refuse0, peeps,
                    [=](float time) {
                        // Up within 0.25 seconds and down again in the last 0.25, so it starts and
                        // ends hidden.
                        const float up   = Ease(0, 0.25f, time) - Ease(peeps - 0.25f, peeps, time);
                        Pose        pose = risen(upToEyes * up + 0.02f * up * std::abs(Wave(4 * time)), 0);
                        // risen() stretches the arms up; for a mere peep they are put down again.
                        pose.RightArm = pose.LeftArm = BadgerStanding().RightArm;
                        pose.Head                    = { -1.1f * (1 - up) - 0.2f, 0.4f * up * Wave(time), 0 };
                        return Resized(pose, size);
                    }),
           Cry::Chuckle);
    writer::Animation& won = cub.Once(Anim::Won, end, [=](float time) {
        // It shoots up between 0.1 and 0.35, and cry and touch come at 0.25, in the middle of
        // that. From 0.8 it sinks from belt to eye height and has settled at `looksOut`, just as
        // the loop begins.
        const float up = Ease(0.1f, bursts + 0.1f, time), sways = up * Wave(time), settles = Ease(0.8f, looksOut, time);
        const float height = std::lerp(upToBelt, upToEyes, settles);  // else the cook's joy would be hidden
        Pose        pose   = risen(up * (height + 0.05f * std::abs(Wave(2 * time))), std::abs(Wave(2 * time)));
        pose.Chest         = { 0, 0, 0.2f * sways };
        pose.Head          = { -0.1f * up - 1.1f * (1 - Ease(bursts, bursts + 0.15f, time)), 0, 0.15f * sways };  // its nose first
        return Resized(pose, size);
    });
    won.TimeUnit           = 0.1f;
    AddCry(won, Cry::Cheer, bursts);
    Touches(won, bursts);
    AddKey(won, { looksOut, MsgLoopStart });
    AddKey(won, { end - 0.02f, MsgLoopEnd });
    Figure figure     = MakeBadger({ .Size = size, .Shirt = shirt, .Apron = Dame.Apron });
    figure.Animations = cub.Animations;
    return figure;
}

Figure MakeCub(const Vec3f& shirt)
{
    constexpr float size = 0.5f, reach = 1;

    Repertoire cub = MakeBadgerRepertoire(size);
    cub.Reuse(Anim::Wait, { Anim::StaticWait });
    for (const int second : { 0, 1 }) {
        // The first dab, at -0.3, is made with the right paw, the second with the left. `dab`
        // lives for one turn of this loop only and is captured by reference, so it has to be
        // evaluated within that turn.
        const PoseTrack dab = ThereAndBack(ReachingTo(second ? 0.3f : -0.3f), reach / 2, reach, BadgerStanding());
        cub.Once(Number(Anim::StaticAction0, second), reach, [&](float time) { return Resized(dab.Evaluate(time), size); });
    }
    // Defines Wait anew as holding out a fruit. The reuse of Wait for StaticWait stands before it,
    // while Wait is still the plain one.
    TeachThrowing(cub, size);
    Figure figure     = MakeBadger({ .Size = size, .Shirt = shirt, .Apron = Dame.Apron });
    figure.Animations = cub.Animations;
    return figure;
}
