/*
 * Builds a harmless duck: clay for body, neck, bill and legs, rigid wings and eyes, and feathers
 * over the skin. WaddleAt adds a sway to the common walk, and the run adds flapping wings and an
 * open bill to that waddle. Unlike the enemies it learns no enmity and is completed by
 * FinishBeast.
 */
#include "Cast/Beasts/Moor.h"

#include "Vocabulary/Anims.h"

namespace {

constexpr Vec3f Down{ 0.97f, 0.96f, 0.92f }, Orange{ 1, 0.56f, 0.08f };

constexpr BeastBuild Build{ .Body     = { 0, 0.085f, -0.005f },
                            .Neck     = { 0, 0.105f, 0.04f },
                            .Jaw      = { 0, 0.176f, 0.072f },
                            .Mouth    = { 0, 0.176f, 0.12f },
                            .Tail     = { 0, 0.095f, -0.06f },
                            .Wing     = { 0.025f, 0.105f, 0 },  // below its feathers: wherever they rise, they come out of it
                            .Hip      = { 0.022f, 0.055f, -0.005f },
                            .HindFoot = { 0.025f, 0, 0 },
                            .Height   = 0.21f,
                            .Stride   = 0.2f };

Figure Model()
{
    const writer::Skeleton skeleton = MakeBeastSkeleton(Build);
    Clay                   clay(skeleton);
    clay.Tint(Down).Blend(0.015f).On("HIPS").Ball(Build.Body, { 0.047f, 0.042f, 0.066f });
    clay.On("TAIL1").Limb(Build.Tail, 0.022f, { 0, 0.125f, -0.095f }, 0.006f);
    // The neck belongs to two bones, so that it bends with the head instead of breaking off.
    clay.On("SPINE", "HEAD").Limb(Build.Neck, 0.022f, { 0, 0.165f, 0.048f }, 0.015f);
    clay.On("HEAD").Ball({ 0, 0.185f, 0.055f }, { 0.024f, 0.025f, 0.028f });
    clay.Tint(Orange).Blend(0.003f).Ball({ 0, 0.181f, 0.095f }, { 0.016f, 0.0065f, 0.027f });
    clay.On("JawDown").Ball({ 0, 0.172f, 0.09f }, { 0.013f, 0.005f, 0.023f });
    ModelLegs(clay, Build, BeastPose::Hind, 0.007f, 0.0055f);
    for (const float side : BothSides)
        clay.On(OnSide(side, "HINDSHIN")).Ball(OnSide(side, { 0.026f, 0.005f, 0.016f }), { 0.018f, 0.005f, 0.022f });

    Figure figure = FireBeast(skeleton, clay, 0.005f);
    for (const float side : BothSides)
        figure.AddRigid(
            Shape().Use("PAINT").Tint(Down * 0.88f, 1).Ball(OnSide(side, { 0.043f, 0.092f, -0.016f }), { 0.012f, 0.028f, 0.052f }),
            OnSide(side, "WING"));
    AddBeastEyes(figure, { 0.016f, 0.193f, 0.068f }, 0.0075f);
    // Covers the fired skin alone; the wings and eyes added above remain smooth.
    Cover(figure.Skin.Parts.front(), "PLUMAGE", 5);
    return figure;
}

BeastPose WaddleAt(float phase)
{
    BeastPose pose = BeastWalkAt(Build, phase);
    pose.Body.z    = 0.2f * Wave(phase);
    // The head leans back by as much as the body sways, up to 0.2, and so stays level.
    pose.Head.z    = -pose.Body.z;
    return pose;
}

}  // namespace

Beast MakeDuck()
{
    BeastMoves moves(Build);
    moves.Loop(Anim::Walk, Build.Stride, WaddleAt);
    moves.Loop(Anim::Run, 1.3f * Build.Stride, [](float phase) {
        BeastPose pose = WaddleAt(phase);
        // Set after WaddleAt, whose own values for head and jaw they replace. The wings beat
        // between 0.6 and 2.0, so they are never folded while it runs.
        pose.Head.x = pose.Jaw = 0.4f;
        pose.Wings             = 1.3f + 0.7f * Wave(phase);
        return pose;
    });
    // Wait is one of the movements that BeastMoves begins with, so there is something to add the
    // sound to.
    AddWarning(moves.Animations[Anim::Wait], "E_DUCK", 1.6f);
    return FinishBeast(Model(), moves, 0.065f, 420, "SHY 0.2;STIRRED_FX FX_FEATHERS");
}
