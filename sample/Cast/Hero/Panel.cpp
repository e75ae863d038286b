// At a row of levers: a paw near each of two, and a hop to the side for the next pair.

#include "Cast/Hero/Hero.h"

#include "Vocabulary/Anims.h"

namespace {

Pose AtTheLevers()
{
    Pose pose     = Standing();
    pose.RightArm = pose.LeftArm = { 1.2f, 0.5f, 0.4f };
    pose.Head.x                  = -0.2f;
    return pose;
}

/// The side is 1 for his left; the way 1 for a push, -1 for a pull.
PoseTrack Working(float side, float way)
{
    Pose heaving                                    = AtTheLevers();
    heaving.Hips                                    = { 0.012f * side, -0.008f, 0.012f * way };
    heaving.Body                                    = { 0.25f * way, -0.5f * side * way, 0 };
    heaving.Ears                                    = 0.6f;
    (side > 0 ? heaving.LeftArm : heaving.RightArm) = { 1.4f + 0.6f * way, 0.7f, 0.5f - 0.5f * way };
    return PoseTrack().At(0, AtTheLevers()).At(0.12f, heaving).At(0.4f, AtTheLevers());
}

PoseTrack Hopping(float side)
{
    Pose flying   = AtTheLevers();
    flying.InAir  = 1;
    flying.Hips.y = 0.03f;
    flying.Body.z = -0.25f * side;
    return PoseTrack().At(0, AtTheLevers()).At(0.15f, flying).At(0.3f, AtTheLevers());
}

}  // namespace

void TeachPanel(Repertoire& hero)
{
    hero.Loop(Anim::PanelWait, 2, [](float phase) {
        Pose pose     = AtTheLevers();
        pose.Head.y   = 0.3f * Wave(phase);
        pose.TailSide = 0.4f * Wave(2 * phase);
        return pose;
    });
    hero.Once(Anim::PanelStepLeft, Hopping(1));
    hero.Once(Anim::PanelStepRight, Hopping(-1));
    hero.Once(Anim::PanelLeftFlip, Working(1, 1));
    hero.Once(Anim::PanelLeftBack, Working(1, -1));
    hero.Once(Anim::PanelRightFlip, Working(-1, 1));
    hero.Once(Anim::PanelRightBack, Working(-1, -1));
}
