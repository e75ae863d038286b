// What a level places is there to be seen: the same picture with and without it isn't the same.

#include "Cast/Critters/Critter.h"
#include "Collision/SurfaceFlag.h"
#include "Craft/Pictures.h"
#include "Craft/Scenery.h"
#include "Objects/IT_COLLECT_G.h"
#include "Pieces/Bodies.h"
#include "Pieces/Carriables.h"
#include "Pieces/Climbing.h"
#include "Pieces/Enemies.h"
#include "Pieces/Hazards.h"
#include "Pieces/Missions.h"
#include "Pieces/Pickups.h"
#include "Pieces/Spouts.h"
#include "Pieces/Springs.h"
#include "Pieces/Waypoints.h"
#include "Writer/MaterialAnim.h"
#include "game/Camera/Watching.h"
#include "game/Pilot/Missions.h"
#include "game/Pilot/Things.h"

namespace {

// The names have to link up: the picture feeds the material, the material feeds the animation, and
// the define at the end asks for OWN_WATER as its texture. Rename one of them here and the step
// after it must follow.
void PutJet(Course& course, const Vec3f& place)
{
    writer::AddBitmap(course.File, "OWN_WATER_PICTURE", PaintSpark());
    writer::AddMaterial(course.File, "OWN_WATER_MATERIAL", { .Diffuse = "OWN_WATER_PICTURE" });
    writer::AddMaterialAnim(course.File, "OWN_WATER", { .Material = "OWN_WATER_MATERIAL" });
    course.Mark("SPRING", place + Vec3f{ 0, 0.3f, -0.2f })
        .Mark("LIQUID_FLOW", {})
        .Define("NBPARTICULES 60;SPEED 1;GRAVITY 2;TEXTURE OWN_WATER");
}

// The index of a kind also decides its place, by GetPlace. The entry that puts nothing has to stay
// first: the test starts at index 1 when it looks for changes, then checks that place 0 has hardly
// any. The lambdas turn into plain function pointers, so they can't capture. The loops run to the
// size of the table, so a new entry is tested without further work, as long as LookDown has its
// place in view.
constexpr struct {
    const char* Name;
    void (*Put)(Course&, const Vec3f& place);
} Kinds[] = {
    { "nothing", [](Course&, const Vec3f&) {} },
    { "a jet", PutJet },
    { "a star", [](Course& course, const Vec3f& place) { PutStar(course, place); } },
    { "a fruit", [](Course& course, const Vec3f& place) { PutFruit(course, place); } },
    { "a cheese", [](Course& course, const Vec3f& place) { PutLife(course, place); } },
    { "a crate", [](Course& course, const Vec3f& place) { PutCrate(course, place); } },
    { "a sack", [](Course& course, const Vec3f& place) { PutCarriable(course, Carriable::Sack, place); } },
    { "a toadstool", [](Course& course, const Vec3f& place) { PutToadstool(course, place); } },
    { "a sunflower", [](Course& course, const Vec3f& place) { PutSunflower(course, place); } },
    { "a barrel", [](Course& course, const Vec3f& place) { PutBarrel(course, place); } },
    { "nettles", [](Course& course, const Vec3f& place) { PutNettles(course, place); } },
    { "a fire", [](Course& course, const Vec3f& place) { PutFire(course, place); } },
    { "a lantern", [](Course& course, const Vec3f& place) { PutSavePoint(course, place); } },
    // So far off that its own prompt doesn't cover it.
    { "a rope", [](Course& course, const Vec3f& place) { PutRope(course, place - K_SideAxis * 0.25f, place + K_SideAxis * 0.25f); } },
    { "a rope that hangs down",
      [](Course& course, const Vec3f& place) {
          course.PutSpline({ place, place + K_UpAxis * 0.5f }).Define("CLIMB;RADIUS 2;TEXTURE ROPE_ANIM");  // of the one before
      } },
};
constexpr size_t Columns = 4;

// Rows of four, centred on x 0: the columns stand at x -1.05, -0.35, 0.35 and 1.05, and each row
// is 0.7 further along z. Kind 5 is in column 1 of row 1, so it gets x -0.35 and z 1.25. The row
// is divided as whole numbers before the cast; a division of floats would shift the places within
// a row along z.
Vec3f GetPlace(size_t kind)
{
    constexpr float apart = 0.7f;
    return { apart * (static_cast<float>(kind % Columns) - 1.5f), 0, 0.55f + apart * static_cast<float>(kind / Columns) };
}

// Sends both orders and then runs one frame, so that the camera has had a frame to act on them
// before a picture is taken or a point is projected.
void PlaceEye(Pilot& pilot, const Vec3f& eye, const Vec3f& target)
{
    CameraOf(pilot).SendCommand(CameraOrder::EyeAt, { .Pos = eye });
    CameraOf(pilot).SendCommand(CameraOrder::LookAt, { .Pos = target });
    pilot.RunFrame();
}

/// From above, at a moment when all stands where it was put.
platform::Image LookDown(Pilot& pilot, const std::string& name)
{
    pilot.Wait(1);
    PlaceEye(pilot, { 0, 2, 0.6f }, { 0, 0, 1.8f });
    return pilot.Look(name);
}

// Compares the first three bytes of a four-byte pixel and ignores the fourth. One colour is
// enough, and it has to be off by more than 24: from 100 to 124 is no difference, from 100 to 125
// is one. The offset is worked out from the width of the first picture and isn't checked, so both
// pictures need the same size and the caller keeps x and y within it.
bool Differs(const platform::Image& a, const platform::Image& b, int x, int y)
{
    constexpr int clearly = 24;

    const auto differs = [&, pixel = static_cast<size_t>(4 * (y * a.Width + x))](size_t colour) {
        // A std::byte can't be subtracted, and the difference may be negative, hence the casts to
        // int before std::abs.
        return std::abs(static_cast<int>(a.Levels[0][pixel + colour]) - static_cast<int>(b.Levels[0][pixel + colour])) > clearly;
    };
    return differs(0) || differs(1) || differs(2);
}

/// Pixels around a place that clearly differ.
int CountChanges(const Pilot& pilot, const platform::Image& a, const platform::Image& b, const Vec3f& place)
{
    // Reaches 14 pixels to each side, which makes a window of 28 by 28, or 784 pixels. Tests below
    // that speak of an area of 28 * 28 mean this window, so change them together.
    constexpr int reach = 14;

    Vec2f screen;
    float depth;
    // Projects with the camera as it is now, not as it was for the pictures, so it must not have
    // moved since. The point is 0.1 above the place, to aim at the body of a thing and not at the
    // ground under it. The result is a fraction of the picture, which the next step turns into
    // pixels.
    CameraOf(pilot).GetViewport()->ProjectPoint(place + K_UpAxis * 0.1f, screen, depth);
    const int left = static_cast<int>(screen.x * static_cast<float>(a.Width)),
              top  = static_cast<int>(screen.y * static_cast<float>(a.Height));

    int changes = 0;
    // The window is cut off at the edges of the picture. A place well outside of it gives an empty
    // loop and a count of 0, which would satisfy a check for few changes without having looked at
    // anything.
    for (int y = std::max(top - reach, 0); y < std::min(top + reach, a.Height); ++y) {
        for (int x = std::max(left - reach, 0); x < std::min(left + reach, a.Width); ++x)
            changes += Differs(a, b, x, y);
    }
    return changes;
}

}  // namespace

// Plays two courses, the bare one first, and takes a picture of each at three moments. The bare
// pictures are kept by moment, so that each later one is compared with the lawn in the same state.
// This is why false has to come before true in the loop.
TEST(WhatIsThere, IsSeenAfterAHandleCheckAndAResetToo)
{
    constexpr int enough = 12;

    // An empty entry sends no command. The commands add up within a course: the third picture
    // comes after the handle check and the reset.
    const std::string moments[] = { "", "CheckHandles", "ResetGame 1" };

    std::vector<platform::Image> bare;
    for (const bool isPlaced : { false, true }) {
        Course course;
        PutLawn(course);
        // The condition on isPlaced keeps the bare course empty, while the rest of the setup stays
        // the same for both.
        for (size_t kind = 0; isPlaced && kind < std::size(Kinds); ++kind)
            Kinds[kind].Put(course, GetPlace(kind));
        Pilot pilot(course, { .PictureSize = "480x360" });
        WaitForPlay(pilot);

        for (size_t moment = 0; moment < std::size(moments); ++moment) {
            if (!moments[moment].empty())
                pilot.Command(moments[moment]);
            const platform::Image picture = LookDown(pilot, (isPlaced ? "there_" : "bare_") + std::to_string(moment));
            if (!isPlaced) {
                bare.push_back(picture);
                continue;
            }
            for (size_t kind = 1; kind < std::size(Kinds); ++kind)
                EXPECT_GE(CountChanges(pilot, bare[moment], picture, GetPlace(kind)), enough) << Kinds[kind].Name << " " << moments[moment];
            // The control: at the place of "nothing" fewer than 12 of the 784 pixels may change.
            // If the light or the camera differed between the two courses, the checks above could
            // pass for the wrong reason, and this one would tell.
            EXPECT_LT(CountChanges(pilot, bare[moment], picture, GetPlace(0)), enough) << moments[moment];
        }
    }
}

TEST(WhatIsThere, IsntSeenWhileTheEyeIsInsideOfIt)
{
    Course lawn;
    PutLawn(lawn);
    // Without a shadow, since one on the lawn would count as a change even when the statue itself
    // isn't drawn.
    lawn.AddFigure("STATUE", MakeSheep(), { .CastsShadow = false });
    lawn.Put("STATUE", { 0, 0, -6 });
    Pilot pilot(lawn, { .PictureSize = "480x360" });
    WaitForPlay(pilot);
    pilot.Wait(2);

    const platform::Image bare = pilot.Look("bare");
    // Eye and line of sight are read once, along with the bare picture. The statue is set relative
    // to them, so the camera has to rest from here on; the wait before gives it time to settle.
    const Vec3f           eye = pilot.GetEye(), view = Vec3f(CameraOf(pilot).GetTarget() - eye).Normalize();
    // Moves the statue to a distance along the line of sight, 0.25 lower than the line itself, and
    // returns the share of the whole picture that changes. The transform is updated by hand
    // because the picture is taken right after the move.
    const auto            getShareThatHides = [&](float ahead) {
        Node_K* const statue = pilot.Find("STATUE");
        statue->SetWorldPosition(eye + view * ahead - K_UpAxis * 0.25f);
        statue->UpdateTransform();
        const platform::Image picture = pilot.Look("statue_" + std::to_string(ahead));

        int changes = 0;
        for (int y = 0; y < bare.Height; ++y)
            for (int x = 0; x < bare.Width; ++x)
                changes += Differs(bare, picture, x, y);
        return static_cast<float>(changes) / static_cast<float>(bare.Width * bare.Height);
    };
    // The first check shows that the statue is drawn at all: 0.7 ahead it has to change over 3% of
    // the picture, or 5184 of 172800 pixels. Only then does it mean something that at the eye it
    // changes less than 1%.
    EXPECT_GT(getShareThatHides(0.7f), 0.03f);
    EXPECT_LT(getShareThatHides(0), 0.01f);
}

TEST(WhatIsThere, BecomesAGhostWhereItHidesTheHeroAndShowsNothingHiddenInIt)
{
    // CountChanges looks 0.1 above what it is given, so the lid leads it to y 0.2, the top of the
    // box. The box covers z -0.3 to -0.1, and z -0.15 lies within that.
    constexpr Vec3f place{ 0, 0, -0.2f }, lid{ 0, 0.1f, -0.15f };
    constexpr int   area = 28 * 28;

    Course lawn;
    PutLawn(lawn);
    lawn.AddProp("BOX", Shape().Use("PAINT").Box({ -0.1f, 0, -0.1f }, { 0.1f, 0.2f, 0.1f }),
                 { .Spheres = { { "HEAP", { 0, 0.1f, 0, 0.1f }, SurfaceFlag::Solid } }, .CastsShadow = false });
    // Smaller than the box on each side and 0.05 lower, so it is wholly inside. It is red, to
    // stand out if it shows through.
    lawn.AddProp("SECRET", Shape().Use("PAINT").Tint({ 1, 0, 0 }, 1).Box({ -0.05f, 0, -0.05f }, { 0.05f, 0.15f, 0.05f }),
                 { .CastsShadow = false });
    lawn.Put("BOX", place);
    lawn.Put("SECRET", place);
    Pilot pilot(lawn, { .PictureSize = "480x360" });
    WaitForPlay(pilot);
    pilot.Wait(2);

    const platform::Image picture = pilot.Look("before_him");
    // The order matters. The secret goes first, while the box still covers it, so the first two
    // pictures differ only by what shows through the box. Then the box goes, and the last two
    // differ by the box itself.
    pilot.Find("SECRET")->RemoveFromWorld(true);
    const platform::Image empty = pilot.Look("empty");
    pilot.Find("BOX")->RemoveFromWorld(true);
    const platform::Image bare = pilot.Look("bare");
    EXPECT_LT(CountChanges(pilot, picture, empty, lid), area / 50);  // he moves his ears
    // More than 588 of 784 pixels have to change, so the box may turn into a ghost but not
    // disappear.
    EXPECT_GT(CountChanges(pilot, empty, bare, lid), area * 3 / 4);
}

TEST(WhatIsThere, ASignShowsWhatItSpeaksOfAlsoToWhoStandsBesideIt)
{
    constexpr Vec3f beside{ -0.2f, 0, 0.2f };
    constexpr int   enough = 60;

    std::vector<platform::Image> pictures;
    // The two courses are the same but for the icon, so what changes between the pictures is the
    // icon on the sign. The comparison is made inside the loop because it needs a living pilot for
    // the projection, and waits until there are two pictures.
    for (const char* const icon : { "TOADSTOOL", "LANTERN" }) {
        Course lawn;
        PutLawn(lawn);
        PutHint(lawn, beside, 0, { icon, 0 });
        Pilot pilot(lawn, { .PictureSize = "480x360" });
        WaitForPlay(pilot);
        pilot.Wait(1);
        pictures.push_back(pilot.Look(icon));
        if (pictures.size() > 1) {
            EXPECT_GT(CountChanges(pilot, pictures[0], pictures[1], beside + K_UpAxis * 0.05f), enough);
        }
    }
}

TEST(WhatIsThere, StaysSolidBesideTheHeroWhereItIsACreatureAndFadesBeforeHim)
{
    constexpr int area = 28 * 28;

    // Puts something red 0.12 behind a creature, takes it away again and counts the pixels that
    // change around the place. Few changes mean that the creature covers it and is solid; many
    // mean that one sees through it. The creature is put by a plain function pointer, so the
    // lambdas can't capture and have to repeat its position.
    const auto countSeenThrough = [](const Vec3f& red, const Vec3f& place, void (*put)(Course&)) {
        Course lawn;
        PutLawn(lawn);
        lawn.AddProp("RED", Shape().Use("PAINT").Tint({ 1, 0, 0 }, 1).Box(-red, red), { .CastsShadow = false });
        lawn.Put("RED", { 0, 0, place.z + 0.12f });
        put(lawn);
        Pilot pilot(lawn, { .PictureSize = "480x360" });
        WaitForPlay(pilot);
        pilot.Wait(1);

        const platform::Image whole = pilot.Look("whole");
        pilot.Find("RED")->RemoveFromWorld(true);
        return CountChanges(pilot, whole, pilot.Look("open"), place);
    };
    // Beside him: the red is a wall that fills the view behind the toad, yet fewer than 98 of 784
    // pixels may give it away.
    EXPECT_LT(countSeenThrough({ 1, 1, 0.05f }, { 0.14f, -0.03f, 0.15f },
                               [](Course& lawn) {
                                   PutToad(lawn, { 0.14f, 0, 0.15f }, K_Pi).Define("FORCED;DONTMOVE;SEE_DIST 0");
                               }),
              area / 8);
    // In line with him: the red is now a flat plate, and more than 392 pixels have to show it
    // through the duck. The beetle and the frog below are held to the same limit.
    EXPECT_GT(countSeenThrough({ 0.05f, 0.01f, 0.1f }, { 0, -0.04f, -0.18f },
                               [](Course& lawn) {
                                   PutDuck(lawn, { 0, 0, -0.18f }, 0, "FORCED;DONTMOVE");
                               }),
              area / 2);
    EXPECT_GT(countSeenThrough({ 0.05f, 0.01f, 0.1f }, { 0, -0.04f, -0.18f },
                               [](Course& lawn) {
                                   PutBeetle(lawn, { 0, 0, -0.18f }).Define("FORCED;DONTMOVE");  // it may bite him
                               }),
              area / 2);
    EXPECT_GT(countSeenThrough({ 0.1f, 0.01f, 0.1f }, { 0, 0.07f, -0.3f },
                               [](Course& lawn) {
                                   PutFrog(lawn, { 0, 0, -0.3f }).Define("FORCED;DONTMOVE;SEE_DIST 0");  // below him, but large
                               }),
              area / 2);
}

TEST(WhatIsThere, GivesWayBeforeTheEyeOfALowPictureWhereItIsAsTallAsATrunk)
{
    constexpr float near = 0.3f, far = 0.9f;  // he is in between

    // The post grows with its distance, so both look equally large: 0.06 to each side at 0.3 ahead
    // is the same angle as 0.18 at 0.9. What differs in the count then comes from fading and not
    // from size.
    const auto makePost = [](float size) {
        return Shape().Use("PAINT").Tint({ 1, 0, 0 }, 1).Box(Vec3f{ -0.2f, -2, -0.2f } * size, Vec3f{ 0.2f, 2, 0.2f } * size);
    };
    Course lawn;
    PutLawn(lawn);
    for (const auto& [name, size] : { std::pair{ "NEAR", near }, { "FAR", far } }) {  // of the same size in the picture
        lawn.AddProp(name, makePost(size), { .CastsShadow = false });
        lawn.Put(name, { 0, 0, -6 });
    }
    Pilot pilot(lawn, { .Play = "PlayLevelMulti COURSE P_PAKO P_VESK_M", .PictureSize = "480x360" });
    pilot.Command("SwitchGameToMUlti COURSE 2");
    pilot.Wait(2);

    const platform::Image bare = pilot.Look("bare");
    const Vec3f           eye = pilot.GetEye(), view = LensOf(pilot).GetDirection(), side = K_UpAxis.Cross(view).Normalize();
    // Sets a post as far to the side as it is ahead, so that he doesn't stand in front of it, and
    // counts what it hides. It is taken out of the world afterwards, or it would still be there
    // when the other one is measured.
    const auto            countHidden = [&](const char* name, float ahead) {
        Node_K* const post = pilot.Find(name);
        post->SetWorldPosition(eye + (view + side) * ahead);
        post->UpdateTransform();
        const platform::Image picture = pilot.Look(name);
        post->RemoveFromWorld(true);

        int hidden = 0;
        // A sixth of the height is 60 rows of 360, the upper third of the first view, which has
        // the upper 180.
        for (int y = 0; y < bare.Height / 6; ++y)  // of the first view, above the ground
            for (int x = 0; x < bare.Width; ++x)
                hidden += Differs(bare, picture, x, y);
        return hidden;
    };
    const int whole = countHidden("FAR", far);
    // Makes sure that the far post is really seen. With a count near 0 the comparison below would
    // say nothing.
    EXPECT_GT(whole, 2000);
    EXPECT_LT(countHidden("NEAR", near), whole / 2);
}

/// On a shared screen the bottom of a hut beside him used to vanish while its roof stayed, and glass hid what is in it.
TEST(WhatIsThere, StaysWholeBesideHimAndBehindGlass)
{
    constexpr Vec3f place{ 0.35f, 0, -0.15f };
    constexpr float half = 0.12f, pane = 0.13f, top = 0.3f;

    Course lawn;
    PutLawn(lawn);
    lawn.Build(Shape().Use("PAINT").Tint({ 1, 0, 0 }, 1).Box({ -half, 0, -half }, { half, top, half }), place);
    // The glass is 0.01 wider than the red hut on each side, so one looks through a pane to see
    // its walls.
    lawn.Build(Unsolid(Shape().Use("GLASS").Box({ -pane, 0, -pane }, { pane, top, pane })), place);
    Pilot pilot(lawn, { .Play = "PlayLevelMulti COURSE P_PAKO P_VESK_M", .PictureSize = "480x360" });
    pilot.Command("SwitchGameToMUlti COURSE 2");
    pilot.Wait(2);

    const platform::Image picture = pilot.Look("hut");
    int                   red     = 0;
    // Rows are stored from the top, so half of the bytes are the upper view. Byte 2 of a pixel is
    // red and byte 1 green; a strong red with little green is the hut, and 4000 such pixels are
    // asked of 86400.
    for (size_t pixel = 0; pixel < picture.Levels[0].size() / 2; pixel += 4)  // of the first view
        red += picture.Levels[0][pixel + 2] > std::byte{ 200 } && picture.Levels[0][pixel + 1] < std::byte{ 50 };
    EXPECT_GT(red, 4000);
}

TEST(WhatIsThere, StaysWholeBesideHimAndRightBelowTheEye)
{
    constexpr Vec3f half{ 0.14f, 0.12f, 0.45f };
    constexpr float gap = 0.075f;

    Course lawn;
    PutLawn(lawn);
    lawn.Build(Shape().Use("PAINT").Tint({ 1, 0, 0 }, 1).Box(-half, half), { 0, 0, -6 }).Named("BENCH");
    Pilot pilot(lawn, { .PictureSize = "480x360" });
    WaitForPlay(pilot);
    pilot.Wait(2);

    Node_K* const bench = pilot.Find("BENCH");
    // Puts the near side of the bench 0.03 beside the eye and its top 0.075 below it. Along z it
    // reaches from 0.09 behind the eye to 0.81 before it, so the eye is right above a part of it.
    bench->SetWorldPosition(pilot.GetEye() + Vec3f{ half.x + 0.03f, -half.y - gap, 0.8f * half.z });
    bench->UpdateTransform();
    const platform::Image picture = pilot.Look("bench");
    int                   red     = 0;
    // Green has to be below 15 here, stricter than for the hut behind glass, so a bench that has
    // become pale or mixed with what is behind it doesn't count.
    for (size_t pixel = 0; pixel < picture.Levels[0].size(); pixel += 4)
        red += picture.Levels[0][pixel + 2] > std::byte{ 200 } && picture.Levels[0][pixel + 1] < std::byte{ 15 };
    EXPECT_GT(red, 3000);
}

TEST(WhatIsThere, BurstsIntoSplintersWithoutAGap)
{
    constexpr Vec3f place{ 0, 0, 0.25f };

    Course lawn;
    PutLawn(lawn);
    PutCrate(lawn, place);
    Pilot pilot(lawn, { .PictureSize = "480x360" });
    WaitForPlay(pilot);
    // The eye is set to the side before he strikes, so it already rests when the crate breaks.
    PlaceEye(pilot, { 1, 0.3f, 0.25f }, place);

    pilot.Press(Key::Context);
    // The crate has left the world at this point, so what the picture one frame later shows in its
    // place are the splinters. Two pictures are compared, this one and one after they are gone,
    // and over 200 pixels have to differ.
    pilot.Until("break it", [&] { return pilot.Find("IT_CRATE")->Flags.Has(NodeFlag::OutOfWorld); });
    pilot.RunFrame();
    const platform::Image splinters = pilot.Look("splinters");
    pilot.Wait(2);
    EXPECT_GT(CountChanges(pilot, splinters, pilot.Look("gone"), place), 200);
}

TEST(WhatIsThere, IsNeverAnArrowOnWhomItLeadsInAHunt)
{
    constexpr Vec3f ears{ 0, 0.24f, 0 }, rival{ 1.2f, 0, 2.5f };
    constexpr float wall = -0.35f;  // the eye sees him from near, and from above

    Course course;
    PutLawn(course);
    PutBlock(course, { -3, 0, wall - 0.3f }, { 3, 1.5f, wall }, "BRICKS");
    PutMatch(course, {}, { { 0, 0, 4 }, { 9, 0, 9 } });
    course.Declare("AddMultiGame PLUMS 0 0 0 %");
    auto setup        = AtTheTitle;
    setup.PictureSize = "1280x720";
    Pilot pilot(course, setup);
    WaitForDialog(pilot, "MAIN");
    for (const char* const button : { "Multiplayer", "Play together", "Start" })
        Choose(pilot, button);
    WaitForControl(pilot, 30);
    pilot.TakePad(1);
    // The rival is placed and held while pad 1 is taken; then pad 0 is taken back, since the rest
    // of the test looks through the eyes of the first player.
    pilot.GetMover().TeleportAndHold(rival);  // before his eyes: no arrow leads there
    pilot.TakePad(0);
    pilot.GetMover().TeleportOriented({}, {});
    pilot.Wait(2);

    // Counts pixels in a part of the picture given in fractions from 0 to 1. Blue is byte 0 and
    // red byte 2: both have to be strong and green weak.
    const auto countPurple = [](const platform::Image& picture, const Vec2f& from, const Vec2f& to) {
        const float wide = static_cast<float>(picture.Width), high = static_cast<float>(picture.Height);
        int         count = 0;
        for (int y = static_cast<int>(from.y * high); y < static_cast<int>(to.y * high); ++y)
            for (int x = static_cast<int>(from.x * wide); x < static_cast<int>(to.x * wide); ++x) {
                const std::byte* const pixel = &picture.Levels[0][4 * static_cast<size_t>(y * picture.Width + x)];
                count += pixel[0] > std::byte{ 240 } && pixel[1] < std::byte{ 140 } && pixel[2] > std::byte{ 180 };
            }
        return count;
    };
    Vec2f feet, head;
    float depth;
    ASSERT_TRUE(CameraOf(pilot).GetViewport()->ProjectPoint(pilot.GetPosition(), feet, depth));
    ASSERT_TRUE(CameraOf(pilot).GetViewport()->ProjectPoint(pilot.GetPosition() + ears, head, depth));
    // A strip around his middle, a tenth of his height to each side. If he takes up 0.5 of the
    // height, the strip is 0.1 of the width. It is measured once, so he and the camera have to
    // stay still during the loop.
    const float half = (feet.y - head.y) / 10, middle = feet.x / 2;  // the first view is half of the picture
    for (const float away : { 0.8f, 1.2f, 1.6f, 2.0f, 3.0f }) {
        SCOPED_TRACE(away);
        (*IT_COLLECT_G::GetAll().begin())->SetHomePosition({ 0, 0.12f, away });
        pilot.Wait(0.1f);
        const platform::Image picture = pilot.Look("arrow" + std::to_string(away));
        // An arrow has to be there in the first view, or the check for none on him would pass
        // without one.
        EXPECT_GT(countPurple(picture, {}, { 0.5f, 1 }), 100);
        EXPECT_EQ(countPurple(picture, { middle - half, head.y }, { middle + half, feet.y }), 0);
    }
}
