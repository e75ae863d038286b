#include "Levels/Title/Title.h"

#include "Cast/Hero/Hero.h"
#include "Craft/Bearings.h"
#include "Craft/Pictures.h"
#include "Craft/Scenery.h"
#include "Craft/Synth.h"
#include "Craft/Tune.h"
#include "Levels/FarInn.h"
#include "Levels/Title/TitlePictures.h"
#include "Levels/Yard/Yard.h"
#include "Levels/Yard/YardPlan.h"
#include "Pieces/Daylight.h"
#include "Writer/Effects.h"
#include "platform/Image.h"

#include <algorithm>
#include <array>

namespace {

constexpr Daylight Dusk{
    .SunWay  = { 0.62f, -0.13f, -0.78f },  // it has all but set behind the house
    .Sun     = { 0.42f, 0.22f, 0.16f },
    .Ambient = { 0.21f, 0.21f, 0.37f },
    .Heaven  = { .Horizon = { 0.62f, 0.36f, 0.42f },
                 .Zenith  = { 0.03f, 0.05f, 0.22f },
                 .Clouds  = { 0.27f, 0.19f, 0.38f },
                 .Glow    = { 0.85f, 0.42f, 0.12f },
                 .Ground  = { 0.12f, 0.11f, 0.2f } },
    .Haze    = { 0.36f, 0.25f, 0.40f },
};

/// Low in the grass by the path. The house fills the left of the picture; the menu's board hides what lies to its right.
constexpr Vec3f Eye{ 0.05f, 0.2f, -4.5f }, Sight{ 0.45f, 0.66f, 3.2f };
/// A camera that follows nobody looks at this point of the world: the yard is moved to suit it.
constexpr Vec3f RestingTarget{ 0, 0, 3 };

void PutGlow(Level& level, const Vec3f& place, float range, float glareSize)
{
    const std::string glare = level.MakeName("GLARE");
    const std::string star  = level.AddSprite("GLARE_STAR", PaintGlare(), MaterialFlag::Additive);
    PutLight(level, place, { .Color = { 0.62f, 0.38f, 0.15f }, .FadeStart = 0.2f, .Range = range });
    writer::AddFlare(level.File, glare, { .Spots = { { star, { 0.50f, 0.36f, 0.16f, 0.9f }, glareSize, 0 } } });
    level.Put(glare, place, K_Pi);
}

/// The lamp by the path, and one window of the house.
void PutLights(Level& level)
{
    constexpr Vec3f window{ HouseWindows[0], WindowSill + 0.255f, HouseFront - 0.03f };

    Shape pane;
    AddLitPane(pane.Use("GLOW"), { -0.24f, -0.265f, -0.005f }, { 0.24f, 0.265f, 0 });
    pane.Use("TIMBER", 0.5f)
        .Box({ -0.015f, -0.27f, -0.015f }, { 0.015f, 0.27f, 0 })
        .Box({ -0.245f, -0.015f, -0.015f }, { 0.245f, 0.015f, 0 });
    level.Build(pane, window);
    PutGlow(level, window - Vec3f{ 0, 0, 0.3f }, 1.3f, 0.06f);
    PutGlow(level, OnGround(LampPlace.x, LampPlace.y) + Vec3f{ 0, 1.27f, 0 }, 2.6f, 0.16f);
}

/// He breathes, and now and then he hops for joy.
Pose WelcomeAt(float time)
{
    const float air = Wave(time / 2), hop = Bump(1, 0.2f, time) + Bump(1.42f, 0.2f, time);

    Pose pose     = Standing();
    pose.Hips.y   = 0.035f * hop - 0.006f * (Bump(0.72f, 0.12f, time) + Bump(1.7f, 0.14f, time));
    pose.InAir    = K_Clamp(4 * hop, 0, 1);
    pose.Chest.x  = 0.03f - 0.05f * air;
    pose.Head     = { -0.05f, 0, 0.14f * (Ease(2.6f, 3.2f, time) - Ease(5.6f, 6.2f, time)) };
    pose.RightArm = { 0.12f, 0.1f + 0.04f * air + 0.5f * hop, 0.38f };
    pose.LeftArm  = { 0.1f, 0.1f + 0.04f * air + 0.5f * hop, 0.42f };
    pose.Ears     = 0.3f * hop + 0.25f * Bump(4.4f, 0.1f, time) + 0.2f * Bump(4.7f, 0.1f, time);
    pose.TailSide = 0.4f * Wave(time / 2);
    pose.Blink    = Bump(0.4f, 0.09f, time) + Bump(3.4f, 0.09f, time) + Bump(5.9f, 0.08f, time);
    return pose;
}

/// He stands before the house, in the light of the lamp, and is glad that somebody comes to play.
void PutHero(Level& level)
{
    constexpr float round = 8;
    constexpr Vec2f place{ 0.31f, -3.66f };

    Figure hero        = MakeHeroBody({ 0.80f, 0.10f, 0.09f });
    hero.Animations[0] = Repertoire(hero.Skeleton).Loop(0, round, [](float phase) { return WelcomeAt(phase * round); });
    level.AddFigure("TITLE_HERO", hero);

    const Vec3f foot = OnGround(place.x, place.y);
    level.Put("TITLE_HERO", foot, HeadingOf(Eye - foot) + 0.2f);
    PutLight(level, foot + Vec3f{ 0.35f, 0.4f, -0.35f }, { .Color = { 0.95f, 0.7f, 0.45f }, .FadeStart = 0.35f, .Range = 1.1f });
}

/// A dark shape against the last light, between the house and the tree, where it is in every window: what he will set out for.
void PutFarBeacon(Level& level)
{
    constexpr Vec3f place{ -17.1f, 10.8f, 43.5f }, dusk{ 0.1f, 0.08f, 0.16f };  // the trees hide what it stands on

    PutFarInn(level, place, HeadingOf(place - Eye), 6.5f, dusk);
    level.World.Room.Max = { level.World.Room.Max.x, place.y + 8, place.z + 1 };
}

/// A slow air in three-four time, on a music box over long low notes.
writer::Sound MakeTune()
{
    constexpr float beat      = 0.62f;
    constexpr int   rest      = 0;
    constexpr int   bars[][4] = {
          // the low note, and three of the air
        { 50, 74, rest, 77 }, { 50, 81, rest, 79 }, { 48, 76, rest, 72 },   { 48, 76, rest, rest },
        { 46, 74, rest, 77 }, { 53, 81, 84, 81 },   { 48, 79, rest, 76 },   { 45, 81, rest, rest },
        { 46, 86, rest, 84 }, { 53, 81, rest, 77 }, { 48, 79, 81, 79 },     { 45, 76, rest, 72 },
        { 46, 74, 77, 79 },   { 48, 76, rest, 72 }, { 50, 74, rest, rest }, { 50, rest, rest, rest },
    };

    Synth synth;
    float time = 0;
    for (const auto& [low, first, second, third] : bars) {
        synth.At(time).Tone(4 * beat, PitchOf(low), PitchOf(low), 0.2f, 0.1f);
        synth.At(time + beat).Tone(3 * beat, PitchOf(low + 7), PitchOf(low + 7), 0.1f);
        synth.At(time + 2 * beat).Tone(2 * beat, PitchOf(low + 12), PitchOf(low + 12), 0.08f);
        for (const int key : { first, second, third }) {
            if (key != rest)
                synth.At(time).Bell(3.5f * beat, PitchOf(key), 0.24f);
            time += beat;
        }
    }
    return synth.Loop(time);
}

/// Each level's shows where he is going; that of the start, which lies in a folder of its own, what one sees then.
bool WriteLoadingPages(const std::string& folder)
{
    const auto write = [&](const std::string& page, const std::string& place) {
        const std::string name = page + "_L";
        Bundle            bundle;
        const std::string picture = bundle.AddSprite("LOADING_" + page, PaintLoadingPage(folder + "/LOADING/" + page + ".JPG"));
        writer::AddMaterialLibrary(bundle.File, "DB:>LEVELS>" + place + name + ".TBITMAP", { picture }).SetObjectName(name);
        return bundle.File.Save(folder + "/DATAS/" + name + ".DPC");
    };
    return write("LEG_1", "LOADING>")
        && std::ranges::all_of(std::array<std::string, 5>{ "YARD", "MB", "SW", "DREAM", "KN" },
                               [&](const std::string& level) { return write(level, ""); });
}

bool WriteThumbnail(const std::string& path)
{
    const writer::Bitmap   picture = PaintThumbnail();
    std::vector<std::byte> bytes;
    for (const Vec4f& pixel : picture.Pixels)
        for (const float value : { pixel.z, pixel.y, pixel.x, pixel.w })
            bytes.push_back(static_cast<std::byte>(K_Clamp(value, 0, 1) * 255));
    return writer::SaveFile(path,
                            platform::WriteImage({ platform::TextureFormat::X8R8G8B8, picture.Width, picture.Height, { bytes } }, path));
}

}  // namespace

bool WriteTitle(const std::string& folder)
{
    Level level("MENU02");
    BuildYardScenery(level);
    LightLevel(level, Dusk);
    PutLights(level);
    PutHero(level);
    PutFarBeacon(level);
    level.World.Extras.push_back(level.AddSprite("TITLE", PaintName()));
    level.Mark("Start_Base", Eye);
    level->Position = RestingTarget - Sight;
    return level.Save(folder) && SaveTune(folder, "TITLE", MakeTune()) && WriteLoadingPages(folder)
        && WriteThumbnail(folder + "/thumb.png");
}
