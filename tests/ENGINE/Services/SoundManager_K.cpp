/*
 * Measures how loud a voice would be and from which side it would come. The fixture sets up a
 * world with one camera as the listener and one sound; tests add nodes as sources, start voices on
 * them and ask Listen for volume and pan. Time passes for a voice through Listen, so in tests with
 * fades the number of calls and their dt count. The manager and the renderer are reached through
 * gData, which the fixture sets and clears.
 */
#include "Services/SoundManager_K.h"

#include "Rendering/Renderer_K.h"
#include "Resources/Sound_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/Occluder_K.h"
#include "TestGame.h"
#include "TestScene.h"
#include "Writer/Zone.h"

#include <gtest/gtest.h>

namespace {

/// Says how loud a voice would be, without a loudspeaker.
class TestSounds : public SoundManager_K {
public:
    using SoundManager_K::Loudness;
    using SoundManager_K::PickFrequency;
    Loudness Listen(int voice, float dt = 0) { return ComputeVoiceVolume(voice, dt); }
    void     SetFlags(int voice, FlagSet<VoiceFlag> flags) { Voices[static_cast<size_t>(voice)].Flags = flags; }
};

/// One listener at the origin who looks along z.
class SoundManager : public testing::Test {
protected:
    SoundManager()
    {
        gData.MainRdr  = &Renderer;
        gData.SoundMgr = &Sounds;
        Renderer.SetScreenSize(800, 600);
        Renderer.SetSplitType(1);
        Scene.RegisterClass<Camera_K>("Camera_K", "Object_K");
        Scene.RegisterClass<Sound_K>("Sound_K", "ResourceObject_K");
        Node_K* camera = Scene.AddNode({});
        camera->Object = Scene.New<Camera_K>("Camera_K").Get();
        static_cast<Camera_K*>(camera->Object)->SetTarget({ 0, 0, 10 });
        Renderer.GetViewport(0).SetWorld(Scene.World);
        Renderer.GetViewport(0).SetCamera(HandleTo<Node_K>(camera));
        Sound = Scene.New<Sound_K>("Sound_K");
        Scene.Roots.push_back(Sound);
    }
    ~SoundManager() override
    {
        // The body of the destructor runs before the members go, so gData never points to a
        // destroyed renderer or manager.
        gData.SoundMgr = nullptr;
        gData.MainRdr  = nullptr;
    }

    Node_K* AddSource(const Vec3f& place)
    {
        Node_K* source = Scene.AddNode(place);
        Scene.World->Update(0);
        return source;
    }

    TestScene         Scene;
    Renderer_K        Renderer;
    TestSounds        Sounds;
    HandleTo<Sound_K> Sound;
};

}  // namespace

TEST_F(SoundManager, FadesWithTheDistanceAndComesFromItsSide)
{
    struct Case {
        Vec3f Place;
        float Volume, Pan;
    };
    // The volumes fit min(1.2, 24 - d) / d, cut to 0 to 1, for a distance d: 1.2 / 10 = 0.12, 1.2
    // / 2 = 0.6 and (24 - 23) / 23. At 0.5 the result is above 1, at 25 below 0. Positive x is on
    // the left here and gives a negative pan.
    const Case cases[] = {
        { { 0, 0, 0.5f }, 1, 0 },     { { 10, 0, 0 }, 0.12f, -0.9f },  // on the left of the picture
        { { -2, 0, 0 }, 0.6f, 0.9f }, { { 0, 0, 23 }, 1.0f / 23, 0 }, { { 0, 0, 25 }, 0, 0 },
    };
    for (const Case& c : cases) {
        const int voice = Sounds.StartVoice(AddSource(c.Place), {}, Sound);
        ASSERT_NE(voice, SoundManager_K::NoVoice);
        const TestSounds::Loudness loudness = Sounds.Listen(voice);
        EXPECT_NEAR(loudness.Volume, c.Volume, 1e-3f) << c.Place.x << " " << c.Place.z;
        EXPECT_NEAR(loudness.Pan, c.Pan, 1e-3f) << c.Place.x << " " << c.Place.z;
    }
    // At 25 a voice still started, though silent; at 37 the start itself is refused unless the
    // flag asks for it.
    EXPECT_EQ(Sounds.StartVoice(AddSource({ 0, 0, 37 }), {}, Sound), SoundManager_K::NoVoice);
    EXPECT_NE(Sounds.StartVoice(AddSource({ 0, 0, 37 }), StartFlag::Always, Sound), SoundManager_K::NoVoice);

    Node_K* loud    = AddSource({ 0, 0, 80 });
    // A node's own distances replace the usual ones: 80 is nearer than 100, so the volume is full.
    loud->SoundNear = 100;
    loud->SoundFar  = 200;
    EXPECT_EQ(Sounds.Listen(Sounds.StartVoice(loud, {}, Sound)).Volume, 1);
}

TEST_F(SoundManager, WallsMakeTheWayLonger)
{
    // The listener's room and the source's, both open to a corridor.
    writer::BigFile file;
    writer::Zone    house;
    house.Rooms.push_back({ .Corners = { { -2, 5, -2 }, { 2, 5, -2 }, { 2, 5, 2 }, { -2, 5, 2 } } });
    house.Rooms.push_back({ .Corners = { { 3, 5, -2 }, { 7, 5, -2 }, { 7, 5, 2 }, { 3, 5, 2 } } });
    // The long side at z = 2 is split at the corners of both rooms: -2 to 2 is shared with the
    // first, 3 to 7 with the second, and the piece between them opens to neither.
    house.Rooms.push_back({ .Corners = { { -2, 5, 2 }, { 2, 5, 2 }, { 3, 5, 2 }, { 7, 5, 2 }, { 7, 5, 6 }, { -2, 5, 6 } } });
    writer::AddOccluder(file, "HOUSE", house);
    Occluder_K* const walls = Scene.New<Occluder_K>("Occluder_K").Get();
    ReadCursor_K      cursor(file.Records[0].Data.Bytes);
    walls->Load(cursor);
    Scene.World->Occluders.Add(LinkTo<Occluder_K>(walls));

    Node_K* const source = AddSource({ 5, 0, 0 });
    const int     voice  = Sounds.StartVoice(source, {}, Sound);
    // Without the flag the walls do not count and the straight distance of 5 is used.
    EXPECT_FLOAT_EQ(Sounds.Listen(voice).Volume, 0.05f * 24 / 5);
    Sounds.SetFlags(voice, VoiceFlag::Occluded);
    // The way leads through the middles of the two openings: 2 to (0, 2), 5 along the corridor to
    // (5, 2) and 2 into the other room, which makes 9.
    EXPECT_FLOAT_EQ(Sounds.Listen(voice).Volume, 0.05f * 24 / 9);
}

TEST_F(SoundManager, VolumesAndFades)
{
    Node_K*   source = AddSource({ 0.5f, 0, 0 });
    const int voice  = Sounds.StartVoice(source, {}, Sound);
    Sounds.SetFxVolume(1.3f);
    EXPECT_EQ(Sounds.GetFxVolume(), 1);
    Sounds.SetFxVolume(0.5f);
    Sounds.SetVoiceVolume(0.5f, Sound, source);
    // At 0.5 the distance takes nothing away, so what is left is 0.5 for the effects times 0.5 for
    // the voice.
    EXPECT_EQ(Sounds.Listen(voice).Volume, 0.25f);
    Sounds.OutputMode = SoundManager_K::Mono;
    EXPECT_EQ(Sounds.Listen(voice).Pan, 0);

    Sounds.Stop(Sound, source, 1);
    // Loudness is taken before the fade moves on by dt. This call brings the fade of one second to
    // its half; the next returns 0.25 * 0.5 = 0.125 and then passes the end, which stops the
    // voice.
    Sounds.Listen(voice, 0.5f);
    EXPECT_NEAR(Sounds.Listen(voice, 0.6f).Volume, 0.125f, 1e-6f);
    EXPECT_FALSE(Sounds.IsPlaying(Sound, source));
}

TEST_F(SoundManager, ALoopEndsWithItsOwner)
{
    Node_K*   source = AddSource({});
    const int loop   = Sounds.StartVoice(source, {}, Sound);
    Sounds.SetFlags(loop, VoiceFlag::Loop);
    // Nobody stops the voice: losing its source is enough to silence the loop and give back its
    // track.
    source->Remove(true, true);
    Scene.CheckHandles();
    EXPECT_EQ(Sounds.Listen(loop).Volume, 0);
    EXPECT_EQ(Sounds.GetTrackStats(), "Snd Tracks: 0/32 (0)");
}

TEST_F(SoundManager, ASoundComesFromItsBone)
{
    Scene.RegisterClass<TestBones>("TestBones", "ObjectData_K");
    const HandleTo<TestBones> bones = Scene.New<TestBones>("TestBones");
    // The node at 50 would be too far away to start a voice. The bone is 49.5 nearer, at 0.5 from
    // the listener, so the start and the full volume both show that its place is used.
    bones->Matrix.SetTranslation({ 0, 0, -49.5f });

    const int voice = Sounds.StartVoice(AddSource({ 0, 0, 50 }), {}, Sound, { bones, 3 });
    ASSERT_NE(voice, SoundManager_K::NoVoice);
    EXPECT_FLOAT_EQ(Sounds.Listen(voice).Volume, 1);
}

TEST_F(SoundManager, RandomPitchesLieWhereTheyAreAllowed)
{
    Sound->Rate = 1000;
    // Allowed are 1000 * (1 - 0.2) = 800 to 1000 * (1 + 0.5) = 1500. A thousand draws should come
    // within 20 of both ends without passing them; without variation the rate stays exact.
    Sounds.SetPitchVariation(0.2f, 0.5f);
    float lowest = 1000, highest = 1000;
    for (int i = 0; i < 1000; ++i) {
        lowest  = std::min(lowest, Sounds.PickFrequency(*Sound.Get(), true));
        highest = std::max(highest, Sounds.PickFrequency(*Sound.Get(), true));
        ASSERT_EQ(Sounds.PickFrequency(*Sound.Get(), false), 1000);
    }
    EXPECT_NEAR(lowest, 800, 20);
    EXPECT_GE(lowest, 800);
    EXPECT_NEAR(highest, 1500, 20);
    EXPECT_LE(highest, 1500);
}
