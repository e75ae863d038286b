/*
 * Checks that the fog of the camera takes on the colour and depth of the ground that the hero
 * stands on. For each set of defines he walks from a lawn in the grey haze onto one with green fog
 * and back again, with waits long enough for the blend to finish.
 */
#include "Writer/Effects.h"
#include "game/Camera/Watching.h"

namespace {

constexpr Vec3f Grey{ 0.7f, 0.7f, 0.7f }, Green{ 0.3f, 0.6f, 0.3f };

// The cast isn't checked, so the object of the haze node has to be an HFog_K.
Vec3f GetFogColor(const Pilot& pilot)
{
    return static_cast<HFog_K*>(FindHaze(pilot).Object)->Color;
}

}  // namespace

TEST(CameraFog, LiesAheadOfTheViewAndBlendsToThatOfTheGround)
{
    // Distances expected over the swamp, whose fog has height 4: a DELTAFOG of 0.5 shifts the
    // clear end by half of that, to -2, while -0.5 leaves it at 0.
    const struct {
        const char* Defines;
        float       ClearUpTo, ThickFrom;
    } swamps[] = {
        { "", 0, 4 },
        { "DELTAFOG 0.5", -2, 4 },
        { "DELTAFOG -0.5", 0, 4 },
        { "LINKTOCAMERA", 0, 100 },
    };
    for (const auto& swamp : swamps) {
        SCOPED_TRACE(swamp.Defines);
        Course course;
        writer::AddFog(course.File, course.Haze = "HAZE", { .Color = Grey, .Height = 20 });
        writer::AddFog(course.File, "SWAMP", { .Color = Green, .Height = 4 });
        PutLawn(course, 1);
        PutLawn(course.Put("SWAMP", { 2, 0, 0 }).Define(swamp.Defines), 1);
        Pilot pilot(course, { .FramesPerSecond = 30 });
        EXPECT_NEAR(GetThicknessAt(pilot, 0), 0, 0.01f) << "looking along z";
        EXPECT_NEAR(GetThicknessAt(pilot, 20), 1, 0.01f);

        pilot.WalkTo({ 2.5f, 0, 0 });
        pilot.Wait(4);
        pilot.TakePicture("fog");
        EXPECT_THAT(GetFogColor(pilot), IsAt(Green, 0.01f));
        EXPECT_NEAR(GetThicknessAt(pilot, swamp.ClearUpTo), 0, 0.01f);
        EXPECT_NEAR(GetThicknessAt(pilot, swamp.ThickFrom), 1, 0.01f);

        pilot.WalkTo({ -0.5f, 0, 0 });
        pilot.Wait(4);
        EXPECT_THAT(GetFogColor(pilot), IsAt(Grey, 0.01f));
        EXPECT_NEAR(GetThicknessAt(pilot, 20), 1, 0.01f);
    }
}
