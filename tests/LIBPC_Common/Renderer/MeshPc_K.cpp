/*
 * Draws meshes and level-of-detail objects from records written in memory and checks single pixels
 * for colour, fading, shadow and light. A drawing test adds its meshes to the fixture's file,
 * loads it, places nodes and draws them one by one, so a placed node stays out of the picture
 * until it is drawn. A side of a block is told by its colour, since each of the six has a material
 * of its own. Damaged records are read straight from a cursor instead, which then has to report
 * failure.
 */
#include "LIBPC_Common/Renderer/MeshPc_K.h"

#include "Collision/SurfaceFlag.h"
#include "LIBPC_Common/Renderer/LodPcData_K.h"
#include "LIBPC_Common/Renderer/LodPc_K.h"
#include "LIBPC_Common/Renderer/MeshPcData_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/Lights/HFogData_K.h"
#include "Scene/Lights/Omni_K.h"
#include "Scene/Node_K.h"
#include "TestRecords.h"
#include "TestScreen.h"
#include "Writer/Bitmap.h"
#include "Writer/Lod.h"
#include "Writer/Material.h"
#include "Writer/Mesh.h"

#include <gtest/gtest.h>

namespace {

/// A block around the origin, each side in a material of its own: "-X", "+X", "-Y" ...
writer::Mesh MakeBlock(const Vec3f& half)
{
    writer::Mesh mesh;
    const Vec3f  axes[] = { { 1, 0, 0 }, { 0, 1, 0 }, { 0, 0, 1 } };
    for (int axis = 0; axis < 3; ++axis)
        for (const float side : { -1.0f, 1.0f }) {
            // Because v changes sign with the side, u x v always gives the normal: for -X, u is +Y
            // and v is -Z, whose cross product is -X. All sides thus wind the same way when seen
            // from outside.
            const Vec3f normal = side * axes[axis], u = axes[(axis + 1) % 3], v = side * axes[(axis + 2) % 3];
            const auto  first = static_cast<uint32_t>(mesh.Vertices.size());
            const auto  size  = [&](const Vec3f& corner) { return Vec3f{ corner.x * half.x, corner.y * half.y, corner.z * half.z }; };
            for (const Vec3f& corner : { normal - u - v, normal + u - v, normal + u + v, normal - u + v })
                mesh.Vertices.push_back({ size(corner), normal, {} });
            mesh.Parts.push_back(
                { std::string(side < 0 ? "-" : "+") + "XYZ" [axis], { first, first + 1, first + 2, first, first + 2, first + 3 } });
        }
    return mesh;
}

class MeshPcTest : public testing::Test {
protected:
    MeshPcTest()
    {
        Screen.RegisterClass<Node_K>("Node_K", "Object_K");
        Screen.RegisterClass<Omni_K>("Omni_K", "Object_K");
        Screen.RegisterClass<MeshPc_K>("Mesh_K", "Points_K");
        Screen.RegisterClass<MeshPcData_K>("MeshData_K", "PointsData_K");
        Screen.RegisterClass<LodPc_K>("Lod_K", "Object_K");
        Screen.RegisterClass<LodPcData_K>("LodData_K", "ObjectData_K");
        Screen.Renderer->Flags.Clear(RenderFlag::Glow);
        LightData_K::GetDefault()->Ambient = { 1, 1, 1 };
        const Vec3f colors[]               = { { 1, 0, 0 }, { 0, 1, 0 }, { 0, 0, 1 }, { 1, 1, 0 }, { 1, 0, 1 }, { 0, 1, 1 } };
        int         color                  = 0;
        // The names go in step with the colours above: -X is red, +X green, -Y blue, +Y yellow, -Z
        // magenta and +Z cyan. The tests rely on this, for instance where a -Z side must hold no
        // green.
        for (const char* name : { "-X", "+X", "-Y", "+Y", "-Z", "+Z" }) {
            writer::Material material;
            material.Color       = colors[color++] * 0.5f;
            material.SecondColor = { 0.5f, 0.5f, 0.5f };
            writer::AddMaterial(File, name, material);
        }
    }

    // Takes what the file holds at this moment, so the meshes and materials have to be added
    // before. A failed assertion leaves just this method, not the test that called it.
    void Load() { ASSERT_EQ(LoadRecords(Screen, File), ""); }
    template <class T>
    T& Find(const char* name)
    {
        return *dynamic_cast<T*>(Screen.FindResource(K_NameCrc(name)).GetObject());
    }

    // The order matters: the object is set before its instance data are made, and the transform is
    // worked out last, so the node can be drawn or serve as a light right away. A later change of
    // the rotation needs InvalidateTransform and UpdateTransform again.
    Node_K& Place(const char* object, const Vec3f& at, const Quat& turn = {})
    {
        Node_K& node = *Screen.New<Node_K>("Node_K").Get();
        Screen.Roots.push_back(node.GetHandle());
        node.SetPosition(at);
        node.SetRotation(turn);
        node.Object = &Find<Object_K>(object);
        node.InvalidateTransform();
        node.InstanceDatas(false, false);
        node.UpdateTransform();
        return node;
    }

    /// As the world does it, for a camera at the origin that looks along z: x lies on its left.
    void Draw(DrawContext_K& context, Node_K& node)
    {
        // A point at x, z lands on column Width * (0.5 - 0.5 * x / z) with the values set here: x
        // = 3 at z = 8 gives 5/16 of the width.
        Mat4x4 view;
        view.m[0][0] = -1;
        Screen.Renderer->SetView(view);
        context.Node       = &node;
        context.Alpha      = 1;
        context.InvDTang   = 1;
        context.FadeFactor = 1;
        context.ViewSphere = node.BSphere;
        node.Object->Prepare(context, node.ObjectDatas);
        if (node.ObjectDatas->Flags.Has(DataFlag::DrawsItself))
            node.ObjectDatas->Draw(context);
    }
    uint32_t Middle() { return Screen.PixelAt(TestScreen::Width / 2, TestScreen::Height / 2); }

    TestScreen      Screen;
    writer::BigFile File;
};

/// Which of red, green and blue are there.
uint32_t Hue(uint32_t pixel)
{
    uint32_t hue = 0;
    // Red ends up in the highest bit: 0x800080 gives 0b101. A channel of 40 or less counts as
    // absent, so faint leftovers of a blend are ignored.
    for (const int shift : { 16, 8, 0 })
        hue = hue << 1 | ((pixel >> shift & 0xFF) > 40);
    return hue;
}

}  // namespace

TEST_F(MeshPcTest, ShowsTheSideThatIsTurnedToTheCamera)
{
    writer::AddMesh(File, "BLOCK", MakeBlock({ 1, 1, 1 }));
    Load();
    const Vec3f up{ 0, 1, 0 }, right{ 1, 0, 0 };
    struct Case {
        Quat     Turn;
        uint32_t Hue;
    };
    // Unturned, the nearest side is -Z, hence magenta. A half turn about up brings +Z, the quarter
    // turns about up bring +X and -X, and those about right bring -Y and +Y.
    for (const Case& c : { Case{ {}, 0b101 }, Case{ Quat::SetAxisAngle(K_Pi, up), 0b011 }, Case{ Quat::SetAxisAngle(K_Pi / 2, up), 0b010 },
                           Case{ Quat::SetAxisAngle(-K_Pi / 2, up), 0b100 }, Case{ Quat::SetAxisAngle(K_Pi / 2, right), 0b001 },
                           Case{ Quat::SetAxisAngle(-K_Pi / 2, right), 0b110 } }) {
        Node_K& node = Place("BLOCK", { 0, 0, 5 }, c.Turn);
        Screen.DrawFrame([&](DrawContext_K& context) { Draw(context, node); });
        EXPECT_EQ(Hue(Middle()), c.Hue) << std::hex << Middle();
        EXPECT_EQ(Screen.PixelAt(2, 2), 0u);
    }
}

TEST_F(MeshPcTest, FadesAndHides)
{
    writer::Mesh mesh = MakeBlock({ 1, 1, 1 });
    mesh.FarCut       = 20;
    writer::AddMesh(File, "BLOCK", mesh);
    Load();
    Node_K&    node = Place("BLOCK", { 0, 0, 5 });
    const auto red  = [&](float alpha) {
        node.ObjectDatas->SetAlpha(alpha);
        Screen.DrawFrame([&](DrawContext_K& context) { Draw(context, node); });
        return Middle() >> 16;
    };
    const uint32_t whole = red(1), half = red(0.5f);
    EXPECT_NEAR(half, whole / 2.0, 4);
    EXPECT_EQ(red(0), 0u);
    // The alpha of this second node was never touched, so it is the distance of 25, past FarCut,
    // that has to blacken it.
    Node_K& far = Place("BLOCK", { 0, 0, 25 });
    Screen.DrawFrame([&](DrawContext_K& context) { Draw(context, far); });
    EXPECT_EQ(Middle(), 0u);
}

TEST_F(MeshPcTest, WaterIsSeenThroughALongThingThatFadesBeforeIt)
{
    writer::Mesh pool = MakeBlock({ 1, 1, 1 });
    for (auto& part : pool.Parts)
        part.Material = "WATER";
    writer::Material green;
    green.Color   = { 0, 0.5f, 0 };
    green.Opacity = 0.9f;
    writer::AddMaterial(File, "WATER", green);
    writer::AddMesh(File, "POOL", pool);
    writer::AddMesh(File, "LOG", MakeBlock({ 6, 0.3f, 0.3f }));
    Load();
    // The log's centre is nearer, but a sphere around its length of 6 to each side reaches to
    // about 10, past the water at 7, so spheres alone don't tell which lies in front. The log
    // gives magenta and the water green. If the log kept the water out, green would be missing
    // below.
    Node_K &water = Place("POOL", { 0, 0, 7 }), &log = Place("LOG", { 0, 0, 4 });
    log.ObjectDatas->SetAlpha(0.3f);
    Screen.DrawFrame([&](DrawContext_K& context) {
        Draw(context, water);
        Draw(context, log);
    });
    EXPECT_EQ(Hue(Middle()), 0b111u) << std::hex << Middle();
}

TEST_F(MeshPcTest, TheSoftRimOfAFadingLeafHidesNoLeafBehindIt)
{
    // A block whose nearest side lies behind a pane of mere rim.
    writer::Mesh bush = MakeBlock({ 1, 1, 1 }), rim = MakeBlock({ 1, 1, 1.2f });
    const auto   near = std::ranges::find(rim.Parts, "-Z", &writer::Mesh::Part::Material);
    // The pane stands first in the list and at depth 3.8, before the block's own side at 4, so any
    // depth it left behind could hide that side.
    bush.Parts.insert(bush.Parts.begin(), { "RIM", near->Indices });
    // Shifted before the vertices are appended, while the size is still 24: the rim's corners 16
    // to 19 become 40 to 43, which is where they will stand.
    for (uint32_t& corner : bush.Parts.front().Indices)
        corner += static_cast<uint32_t>(bush.Vertices.size());
    bush.Vertices.insert(bush.Vertices.end(), rim.Vertices.begin(), rim.Vertices.end());

    writer::Bitmap picture(8, 8);
    picture.Kind = Transparency::Masked;
    std::ranges::fill(picture.Pixels, Vec4f{ 1, 1, 1, 0.4f });
    writer::AddBitmap(File, "RIM_PICTURE", picture);
    writer::Material material;
    material.Diffuse = "RIM_PICTURE";
    writer::AddMaterial(File, "RIM", material);
    writer::AddMesh(File, "BUSH", bush);
    writer::AddMesh(File, "BARE", MakeBlock({ 1, 1, 1 }));
    Load();
    const auto look = [&](const char* name) {
        Node_K& node = Place(name, { 0, 0, 5 });
        node.ObjectDatas->SetAlpha(0.9f);
        Screen.DrawFrame([&](DrawContext_K& context) { Draw(context, node); });
        return Middle();
    };
    EXPECT_EQ(look("BUSH"), look("BARE")) << std::hex << Middle();
}

TEST_F(MeshPcTest, AWallIsSeenThroughWhatFadesRightBeforeTheEye)
{
    writer::AddMesh(File, "CASK", MakeBlock({ 0.3f, 0.3f, 0.3f }));
    writer::AddMesh(File, "WALL", MakeBlock({ 2, 2, 0.05f }));
    Load();
    // The wall is turned to show its cyan side, because both -Z sides are magenta and the green
    // bit could not tell the wall from the cask. The cask spans depths 0.2 to 0.8 and is drawn
    // first, so it must not keep the wall out.
    Node_K &cask = Place("CASK", { 0, 0, 0.5f }), &wall = Place("WALL", { 0, 0, 2 }, Quat::SetAxisAngle(K_Pi, K_UpAxis));
    cask.ObjectDatas->SetAlpha(0.1f);
    wall.ObjectDatas->SetAlpha(0.95f);
    Screen.DrawFrame([&](DrawContext_K& context) {
        Draw(context, cask);
        Draw(context, wall);
    });
    EXPECT_EQ(Hue(Middle()) & 0b010, 0b010u) << std::hex << Middle();
}

TEST_F(MeshPcTest, WhatFadesBelowTheSightKeepsMoreOfItselfThanWhatCoversTheSubject)
{
    writer::AddMesh(File, "BALE", MakeBlock({ 1, 0.5f, 1 }));
    Load();
    Screen.RegisterClass<Camera_K>("Camera_K", "Object_K");
    Camera_K&  camera  = *Screen.New<Camera_K>("Camera_K").Get();
    Node_K&    bale    = Place("BALE", { 0, 0, 5 });
    // Eye and subject share one height. At 0 the line between them runs through the bale, at 2 it
    // passes above its top at 0.5. The view itself stays at the origin, so the middle pixel shows
    // the bale both times.
    const auto measure = [&](float height, float share) {
        camera.Subject.Sphere   = { 0, height, 8, 0.5f };
        camera.Subject.Faded[0] = { HandleTo<Node_K>(&bale), share };
        Screen.DrawFrame([&](DrawContext_K& context) {
            context.Camera         = &camera;
            context.CameraPosition = { 0, height, 0, 1 };
            Draw(context, bale);
        });
        const uint32_t pixel = Middle();
        return static_cast<float>((pixel >> 16) + (pixel >> 8 & 0xFF) + (pixel & 0xFF));
    };
    // A share of 0 gives the unfaded brightness to measure against. A full share leaves half of it
    // when the bale covers the subject and 0.8 when the bale lies below the line of sight.
    const float whole = measure(0, 0);
    ASSERT_GT(whole, 0);
    EXPECT_NEAR(measure(0, 1) / whole, 0.5f, 0.05f);
    EXPECT_NEAR(measure(2, 1) / whole, 0.8f, 0.05f);
    camera.Subject.Hurting = { { 0, 0, 5, 1 } };
    EXPECT_NEAR(measure(0, 1) / whole, 0.5f, 0.05f) << "it may hurt him";
}

TEST_F(MeshPcTest, WhatCanBeTakenStaysInSightBeforeTheSubjectAndTheEyeHoweverItIsTurned)
{
    constexpr float clearlySeen = 0.7f;

    const writer::Mesh slice = MakeBlock({ 0.1f, 0.1f, 0.03f });
    writer::AddMesh(File, "SLICE", slice);
    writer::Lod pickup{ { "SLICE" }, "", slice.GetBounds() };
    pickup.Spheres = { { "TOUCH", { 0, 0, 0, 0.1f }, SurfaceFlag::Collectable } };
    writer::AddLod(File, "CHEESE", pickup);
    Load();
    Screen.RegisterClass<Camera_K>("Camera_K", "Object_K");
    Camera_K&  camera  = *Screen.New<Camera_K>("Camera_K").Get();
    Node_K&    him     = Place("SLICE", { 0, 0, 3 });
    const auto measure = [&](Node_K& cheese) {
        Screen.DrawFrame([&](DrawContext_K& context) {
            context.Camera         = &camera;
            context.CameraPosition = { 0, 0, 0, 1 };
            Draw(context, cheese);
        });
        const uint32_t pixel = Middle();
        return static_cast<float>((pixel >> 16) + (pixel >> 8 & 0xFF) + (pixel & 0xFF));
    };
    for (const float away : { 0.3f, 1.5f })
        for (const float turn : { 0.0f, K_Pi / 2 }) {
            SCOPED_TRACE(testing::Message() << away << " before the eye, turned by " << turn);
            Node_K& cheese        = Place("CHEESE", { 0, 0, away }, Quat::SetAxisAngle(turn, K_UpAxis));
            // The subject is cleared first, as the measurement needs a slice with nobody behind
            // it. The whole brightness is taken anew in each round, because a quarter turn shows
            // green, lit in one channel, instead of magenta, lit in two.
            camera.Subject        = {};
            const float whole     = measure(cheese);
            camera.Subject.Node   = HandleTo<Node_K>(&him);
            camera.Subject.Sphere = { 0, 0, 3, 0.2f };
            ASSERT_GT(whole, 0);
            EXPECT_GT(measure(cheese), clearlySeen * whole);
        }
}

TEST_F(MeshPcTest, TheGroundBeforeTheSubjectHidesNoShadowThatLiesOnIt)
{
    constexpr float top = -1;
    writer::AddMesh(File, "GROUND", MakeBlock({ 2, 0.5f, 2 }));
    Load();
    Screen.RegisterClass<Camera_K>("Camera_K", "Object_K");
    Camera_K& camera      = *Screen.New<Camera_K>("Camera_K").Get();
    // The block's top lies at -1, and the sphere, centred 0.5 above it with a radius of 0.5, just
    // touches it: he stands on the ground.
    Node_K&   ground      = Place("GROUND", { 0, top - 0.5f, 5 });
    camera.Subject.Sphere = { 0, top + 0.5f, 6, 0.5f };
    Screen.DrawFrame([&](DrawContext_K& context) {
        context.Camera         = &camera;
        context.CameraPosition = { 0, 0, 0, 1 };
        Draw(context, ground);
        const auto corner = [&](float x, float z) { return Vertex3D{ { x, top + 0.01f, z }, 0, { 1, 1, 1, 0.9f }, {} }; };
        Screen.Renderer->SetDefaultMaterial();
        Screen.Renderer->DrawStrip3D(std::array{ corner(-1, 5.5f), corner(-1, 6.5f), corner(1, 5.5f), corner(1, 6.5f) });
    });
    // The ground is yellow on top and magenta in front. Neither has all three channels, so a row
    // with 0b111 shows the strip.
    int white = 0;
    for (int y = 0; y < TestScreen::Height; ++y)
        white += Hue(Screen.PixelAt(TestScreen::Width / 2, y)) == 0b111;
    EXPECT_GT(white, 0);
}

TEST_F(MeshPcTest, WhatTouchesAFadedThingGoesWithIt)
{
    writer::AddMesh(File, "BALE", MakeBlock({ 1, 0.5f, 1 }));
    writer::AddMesh(File, "POST", MakeBlock({ 0.1f, 1, 0.1f }));
    writer::AddMesh(File, "CAP", MakeBlock({ 0.15f, 0.05f, 0.15f }));
    Load();
    Screen.RegisterClass<Camera_K>("Camera_K", "Object_K");
    Camera_K& camera      = *Screen.New<Camera_K>("Camera_K").Get();
    camera.Subject.Sphere = { 0, 0, 8, 0.5f };
    const auto measure    = [&](Node_K& seen, Node_K& faded, float share) {
        camera.Subject.Faded[0] = { HandleTo<Node_K>(&faded), share };
        Screen.DrawFrame([&](DrawContext_K& context) {
            context.Camera         = &camera;
            context.CameraPosition = { 0, 0, 0, 1 };
            // The faded node itself isn't drawn, so a change in brightness can't come from its
            // covering the other one.
            Draw(context, seen);
        });
        const uint32_t pixel = Middle();
        return static_cast<float>((pixel >> 16) + (pixel >> 8 & 0xFF) + (pixel & 0xFF));
    };
    // Along z the bales reach from -1 to 1, from 1 to 3 and from 3 to 5. The second touches the
    // faded first one, which holds the eye. The third touches just the second, and the fading is
    // not passed on to it.
    Node_K &entered = Place("BALE", {}), &next = Place("BALE", { 0, 0, 2 }), &apart = Place("BALE", { 0, 0, 4 });
    EXPECT_LT(measure(next, entered, 1), measure(next, entered, 0)) << "the eye is in its stack";
    EXPECT_EQ(measure(apart, entered, 1), measure(apart, entered, 0));
    // The sphere's lower end is now at 0.6, right above the bale's top at 0.5. The old sphere is
    // kept because the last check needs it again.
    const Vec4f below = std::exchange(camera.Subject.Sphere, { 0, 1.1f, 2, 0.5f });
    EXPECT_GT(measure(next, entered, 1), 0) << "he stands on it";
    camera.Subject.Sphere = below;

    Node_K &post = Place("POST", { 0, -1.05f, 5 }), &cap = Place("CAP", { 0, 0, 5 });
    EXPECT_NEAR(measure(cap, post, 1) / measure(cap, post, 0), 0.5f, 0.05f);
}

TEST_F(MeshPcTest, TheScalesOfTheLightLeaveADimRoomReadable)
{
    constexpr float half = 0.5f, day = 1.1f, dusk = 0.5f;

    writer::AddMesh(File, "BLOCK", MakeBlock({ 1, 1, 1 }));
    Load();
    Node_K&    node    = Place("BLOCK", { 0, 0, 5 });
    const auto measure = [&](float light, float scale) {
        LightData_K::GetDefault()->LightColor = {};
        LightData_K::GetDefault()->Ambient    = { light, light, light };
        Screen.Renderer->SetLightScales(scale, scale);
        Screen.DrawFrame([&](DrawContext_K& context) { Draw(context, node); });
        return static_cast<float>(Middle() >> 16 & 0xFF);
    };
    // A plain factor of 0.5 would halve both. Bright light has to lose more than 30 percent, dim
    // light less than 15.
    EXPECT_LT(measure(day, half), 0.7f * measure(day, 1));
    EXPECT_GT(measure(dusk, half), 0.85f * measure(dusk, 1));
}

TEST_F(MeshPcTest, ASpotProjectsItsPicture)
{
    writer::AddMesh(File, "WALL", MakeBlock({ 3, 3, 0.1f }));
    Load();
    LightData_K::GetDefault()->Ambient = {};
    Node_K& wall                       = Place("WALL", { 0, 0, 6 });
    wall.Color                         = { 1, 1, 1, 1 };
    // Place needs the name of a loaded object, so WALL merely fills the slot until the lamp takes
    // it over. This node is not drawn.
    Node_K&         spot               = Place("WALL", { 0.5f, 0, 0 });
    Omni_K&         lamp               = *Screen.New<Omni_K>("Omni_K").Get();
    MaterialAnim_K& slide              = *Screen.New<MaterialAnim_K>("MaterialAnim_K").Get();
    lamp.SetSpot(24, 25);
    lamp.SetRange(30);
    spot.Object = &lamp;
    spot.SetRotation(Quat::SetAxisAngle(K_Pi, K_UpAxis));  // it shines along its own backward axis
    // Place has already worked out the transform, so the new rotation needs these two calls before
    // the light record is filled from the node.
    spot.InvalidateTransform();
    spot.UpdateTransform();
    Bitmap_K& picture = Screen.MakeBitmap(64);
    picture.Fill({ 1, 1, 1, 1 });
    picture.FillRect({ 0, 0 }, { 32, 64 }, { 0, 0, 0, 1 });
    slide.Material = &Screen.MakeMaterial({ 0.5f, 0.5f, 0.5f });
    slide.Material->SetTexture(Material_K::Diffuse, &picture);

    // The wall's front lies at depth 5.9. Green is masked out, which leaves red, in the higher
    // bits, to decide.
    const auto isLit = [&](float x) {
        const auto column = static_cast<int>(TestScreen::Width * (0.5f - 0.5f * x / 5.9f));
        return (Screen.PixelAt(column, TestScreen::Height / 2) & 0xFF00FF) > 0x400000;
    };
    const auto draw = [&] {
        Screen.DrawFrame([&](DrawContext_K& context) {
            // The context keeps a pointer to this local record, so the wall has to be drawn before
            // the lambda ends. The sphere repeats the lamp's place and range.
            const OmniLightRecord light = K_FillOmniLightRecord(nullptr, { 0.5f, 0, 0, 30 }, spot, 0);
            context.Lights[0]           = &light;
            context.LightCount          = 1;
            Draw(context, wall);
        });
    };
    lamp.SetMaterialAnim(nullptr);
    draw();
    // Both points lie 1.5 from the axis at x = 0.5, about 14 degrees off it. The point at -2.8
    // lies 3.3 away, about 29 degrees, and so outside the cone.
    EXPECT_TRUE(isLit(2) && isLit(-1)) << "all of the cone";
    EXPECT_FALSE(isLit(-2.8f));

    lamp.SetMaterialAnim(&slide);
    draw();
    EXPECT_TRUE(isLit(2)) << "the white half, beyond the lamp's own x";
    EXPECT_FALSE(isLit(-1));
}

TEST_F(MeshPcTest, DrawsTheLevelForTheDistanceAndItsShadow)
{
    writer::Mesh fine = MakeBlock({ 0.5f, 0.5f, 0.5f }), coarse = fine;
    for (auto& part : coarse.Parts)
        part.Material = "+X";
    writer::AddMesh(File, "FINE", fine);
    writer::AddMesh(File, "COARSE", coarse);
    writer::AddShadowMesh(File, "SHADOW", fine);
    writer::AddLod(File, "CRATE", { { "FINE", "COARSE" }, "SHADOW", fine.GetBounds(), 0, 0, 0, 2 });
    writer::AddMesh(File, "WALL", MakeBlock({ 8, 8, 0.1f }));
    Load();

    Node_K& wall  = Place("WALL", { 0, 0, 12 });
    Node_K& crate = Place("CRATE", { -1.5f, 0, 8 });
    Node_K& lamp  = Place("WALL", { -3, 0, 5 });
    lamp.Object   = Screen.New<Omni_K>("Omni_K").Get();
    lamp.Object->Flags.Set(FlagSet<ObjectFlag>::FromWord(LightMask::Shadows.Include));
    const auto draw = [&] {
        Screen.DrawFrame([&](DrawContext_K& context) {
            context.LodFactor = 8;
            // The wall is drawn before the lamp enters the context, so the lamp is given to the
            // crate alone and the wall is there for the shadow to darken.
            Draw(context, wall);
            const OmniLightRecord light = K_FillOmniLightRecord(nullptr, { -3, 0, 5, 20 }, lamp, 0);
            context.Lights[0]           = &light;
            context.LightCount          = 1;
            Draw(context, crate);
        });
    };
    const auto column = [&](float x, float z) { return static_cast<int>(TestScreen::Width * (0.5f - 0.5f * x / z)); };
    const int  row    = TestScreen::Height / 2;

    draw();
    EXPECT_EQ(Hue(Screen.PixelAt(column(-1.5f, 8), row)), 0b101u) << "the near level shows its own colours";
    // A ray from the lamp at x = -3, z = 5 through the crate's centre at -1.5, 8 moves half as far
    // in x as in z and meets the wall's front, at 11.9, at x = 0.45. The point at 3 lies clear of
    // the shadow. Blue is read because the wall's magenta side holds it.
    const uint32_t dark = Screen.PixelAt(column(0.45f, 12), row) & 0xFF, lit = Screen.PixelAt(column(3, 12), row) & 0xFF;
    EXPECT_LT(dark, lit - 40) << "the shadow falls away from the lamp";

    crate.ObjectDatas->Flags.Set(DataFlag::NoShadow);
    // The crate stays where it was, so this smaller distance alone brings the second level. With
    // the shadow off, both points of the wall must be equally bright.
    static_cast<Lod_K*>(crate.Object)->LevelDistance = 0.5f;
    draw();
    EXPECT_EQ(Hue(Screen.PixelAt(column(-1.5f, 8), row)), 0b010u) << "the far level is green";
    EXPECT_EQ(Screen.PixelAt(column(0.45f, 12), row) & 0xFF, lit);
}

TEST_F(MeshPcTest, RefusesPrimitivesThatReadBeyondTheirBuffers)
{
    const writer::Record& sound     = writer::AddMesh(File, "BLOCK", MakeBlock({ 1, 1, 1 }));
    constexpr size_t      primitive = 36;
    const size_t          last      = sound.Data.GetSize() - primitive;
    struct Case {
        const char* What;
        size_t      Place;
        uint16_t    Value;
    };
    // Places count from the last primitive, which ends the record. A side has six indices for two
    // triangles, so starting at 1 or drawing a third triangle would read past them.
    for (const Case& c : { Case{ "vertex buffer", last, 1 }, Case{ "index buffer", last + 4, 6 }, Case{ "kind", last + 14, 99 },
                           Case{ "start", last + 22, 1 }, Case{ "count", last + 24, 3 }, Case{ "stride", last + 30, 72 } }) {
        std::vector<std::byte> bytes = sound.Data.Bytes;
        std::memcpy(&bytes[c.Place], &c.Value, 2);
        MeshPc_K     mesh;
        ReadCursor_K cursor(bytes);
        mesh.Load(cursor);
        EXPECT_TRUE(cursor.Failed()) << c.What;
    }
}

TEST_F(MeshPcTest, LooseTrianglesAreSeenAfterAMirrorImage)
{
    const writer::Mesh block = MakeBlock({ 0.5f, 0.5f, 0.5f });
    writer::AddMesh(File, "BLOCK", block);
    writer::AddLod(File, "CRATE", { { "BLOCK" }, "", block.GetBounds() });
    Load();
    Node_K& crate            = Place("CRATE", { 3, 2, 8 });
    auto&   datas            = static_cast<LodData_K&>(*crate.ObjectDatas);
    // Puts the ground at y = 0, 2 below the crate's centre, so the image of the crate at 3, 2, 8
    // lies at 3, -2, 8.
    datas.Ground->LocalPoint = { 0, -2, 0 };
    HFogData_K fog;

    for (const bool isMirrored : { false, true }) {
        datas.Flags.Put(DataFlag::GroundLit, isMirrored);
        Screen.DrawFrame([&](DrawContext_K& context) {
            context.FogEnv = &fog;
            Draw(context, crate);
            std::array<Vertex3D, 3> corners;
            corners[0].Position = { -1, -1, 5 };
            corners[1].Position = { 0, 1, 5 };
            corners[2].Position = { 1, -1, 5 };
            Screen.Renderer->SetDefaultMaterial();
            // A mirror image reverses the winding of its triangles. If the renderer went on
            // culling as for the image, this triangle would be missing in the second round.
            Screen.Renderer->DrawStrip3D(corners);
        });
        EXPECT_NE(Middle(), 0u) << isMirrored;
        // The image's centre lands on 0.5 - 0.5 * 3 / 8 = 5/16 of the width and 0.5 + 0.5 * 2 / 8
        // = 5/8 of the height, where neither the crate nor the triangle reaches.
        EXPECT_EQ(Screen.PixelAt(TestScreen::Width * 5 / 16, TestScreen::Height * 5 / 8) != 0, isMirrored) << "the image";
    }
}

TEST_F(MeshPcTest, NeedsNoMaterialsButAllThatItsVerticesAreReadFor)
{
    writer::AddMesh(File, "BLOCK", MakeBlock({ 1, 1, 1 }));
    Load();
    Find<MeshPc_K>("BLOCK").Materials.Clear();
    Node_K& node = Place("BLOCK", { 0, 0, 5 });
    Screen.DrawFrame([&](DrawContext_K& context) { Draw(context, node); });
    EXPECT_EQ(Hue(Middle()), 0b111u) << "the default material";

    writer::BigFile        file;
    std::vector<std::byte> stored      = writer::AddShadowMesh(file, "SHADOW", MakeBlock({ 1, 1, 1 })).Data.Bytes;
    // The kind stands at byte 14 of the last primitive of 36 bytes, hence 22 from the end. The
    // assertion below fails if the format ever moves it.
    constexpr size_t       kindFromEnd = 22;
    ASSERT_EQ(stored[stored.size() - kindFromEnd], std::byte{ MeshVolumeKind });
    // The buffer was written for the smaller vertices, so loading has to fail instead of letting
    // the primitive reach past its end.
    stored[stored.size() - kindFromEnd] = std::byte{ MeshKind };  // whose vertices are larger
    ReadCursor_K cursor(stored);
    MeshPc_K().Load(cursor);
    EXPECT_TRUE(cursor.Failed());
}
