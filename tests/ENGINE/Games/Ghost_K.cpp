/*
 * Records the path of a node frame by frame, saves it, and plays it back through the GHOST node,
 * then does the same with the frames of a demo. A recorder has to be stopped before its run is
 * saved or played, and one object saves what another loads, so the file format is tested along
 * with the playing. The fixture's world advances time by RunFrame and RunSeconds at 60 frames a
 * second.
 */
#include "Games/Ghost_K.h"

#include "Games/SelfRunning_K.h"
#include "Kernel/File_K.h"
#include "TestGame.h"

#include <gtest/gtest.h>

namespace {

class RecordedRuns : public testing::Test {
protected:
    RecordedRuns()
    {
        // The library must hold GHOST before the game starts; the tests look it up by that name
        // and watch whether a player hangs it under the world's root.
        World.AddToLibrary("GHOST");
        World.Play();
        K_BuildDir("C:\\TEMP");
    }

    template <class T>
    T& Make(const char* className)
    {
        T& object = *World.New<T>(className).Get();
        World.Roots.push_back(object.GetHandle());
        return object;
    }

    static constexpr char Path[] = "C:\\TEMP\\Run.gho";
    TestGame              World;
};

TEST_F(RecordedRuns, AreRepeatedByAGhost)
{
    Node_K* const runner   = World.AddNode({});
    Node_K* const ghost    = gData.SystemDatas->FindGameObj(K_NameCrc("GHOST")).Get();
    Ghost_K&      recorder = Make<Ghost_K>("Ghost_K");
    recorder.Play(*World.World);
    EXPECT_FALSE(recorder.IsPlaying());  // nothing was recorded yet

    const auto placeAt = [](int frame) { return Vec3f{ 0.1f * static_cast<float>(frame), 0, std::sin(0.2f * static_cast<float>(frame)) }; };
    ASSERT_TRUE(recorder.StartRecording(runner));
    constexpr int frames = 100;
    for (int i = 0; i < frames; ++i) {
        // The runner is moved before the frame runs, so record i holds placeAt(i).
        runner->SetWorldPositionRotation(placeAt(i), Quat::SetAxisAngle(0.01f * static_cast<float>(i), K_UpAxis));
        runner->UpdateTransform();
        World.RunFrame();
    }
    recorder.Stop();
    EXPECT_TRUE(recorder.SaveGhost(Path));

    Ghost_K& player = Make<Ghost_K>("Ghost_K");
    ASSERT_TRUE(player.LoadGhost(Path));
    player.Play(*World.World);
    EXPECT_EQ(ghost->Father, World.World->GetRoot());
    World.RunSeconds(0.5f);
    World.World->GetRoot()->UpdateTransform();
    // Half a second is 30 frames, and counting from 0 the last of them is 29, where x is 2.9. The
    // root is updated first because the world position is read.
    EXPECT_LT(Vec3f::Distance(ghost->GetWorldPosition(), placeAt(29)), 0.01f);

    World.RunSeconds(3);  // it stays where the runner stopped
    World.World->GetRoot()->UpdateTransform();
    EXPECT_TRUE(ghost->GetWorldPosition().IsEqual(runner->GetWorldPosition()));
    // A quaternion and its negative are the same rotation, so the sign is left out.
    EXPECT_NEAR(std::abs(ghost->WorldRot.y), std::abs(runner->WorldRot.y), 1e-6f);
    recorder.StartRecording(runner);
    World.RunFrame();
    recorder.Stop();
    recorder.SaveGhost(Path);
    // The player's time is about 3.5 seconds by now, far past the end of a run of one frame. It
    // must hold the new last place and not read beyond the records.
    ASSERT_TRUE(player.LoadGhost(Path)) << "a shorter run, while it plays";
    World.RunFrame();
    EXPECT_TRUE(ghost->LocalPos.IsEqual(runner->GetWorldPosition()));

    player.Stop();
    EXPECT_EQ(ghost->Father, nullptr);
}

TEST_F(RecordedRuns, AreRefusedWhenTheirFileIsCut)
{
    // The file promises a million records and ends after eight bytes. Both loaders have to notice
    // this and return false, as for a file that does not exist.
    const uint32_t count = 1000000;
    File_K         file;
    ASSERT_TRUE(file.Open(Path, FileWriteNew));
    file.Write(&count, sizeof count);
    file.Write(&count, sizeof count);
    file.Close();
    EXPECT_FALSE(Make<Ghost_K>("Ghost_K").LoadGhost(Path));
    EXPECT_FALSE(Make<SelfRunning_K>("SelfRunning_K").Load(Path));
    EXPECT_FALSE(Make<Ghost_K>("Ghost_K").LoadGhost("C:\\TEMP\\Nothing.gho"));
}

TEST_F(RecordedRuns, OfDemosBeginAgainAtTheirEnd)
{
    auto& demo = Make<SelfRunning_K>("SelfRunning_K");
    // With nothing recorded, playing does not start.
    demo.Play(0);
    EXPECT_EQ(demo.GetState(), SelfRunning_K::State::Idle);
    demo.Record(0);
    for (int i = 0; i < 5; ++i)
        World.RunFrame();
    demo.Stop();
    ASSERT_EQ(demo.GetFrames().GetCount(), 5);
    // A frame is stamped with the time after its step, so the fifth has 5/60 and not 4/60.
    EXPECT_NEAR(demo.GetFrames()[4].Time, 5 / 60.0f, 1e-5f);
    EXPECT_TRUE(demo.Save(Path));

    auto& again = Make<SelfRunning_K>("SelfRunning_K");
    ASSERT_TRUE(again.Load(Path));
    again.Play(0);
    std::vector<int> shown;
    for (int i = 0; i < 7; ++i) {
        World.RunFrame();
        shown.push_back(again.GetFrameIndex());
    }
    // The index is read after each frame, when it has moved on already. The fifth frame brings it
    // from 4 back to 0, and the run repeats.
    EXPECT_EQ(shown, (std::vector{ 1, 2, 3, 4, 0, 1, 2 }));
}

TEST_F(RecordedRuns, MayBeTakenOutOfSightAndBack)
{
    struct Racer : Ghost_K {
        // Lets the test decide the answer, whatever time is passed in.
        bool IsLate(float) override { return Late; }
        bool Late = false;
    };
    World.RegisterClass<Racer>("Racer", "Manipulator_K");
    Node_K* const runner = World.AddNode({});
    Node_K* const ghost  = gData.SystemDatas->FindGameObj(K_NameCrc("GHOST")).Get();
    Racer&        racer  = Make<Racer>("Racer");
    racer.StartRecording(runner);
    World.RunSeconds(1);
    racer.Stop();

    racer.Play(*World.World);
    racer.Hide();
    EXPECT_FALSE(racer.IsPlaying() || ghost->Father);
    racer.Show(*World.World);
    EXPECT_TRUE(racer.IsPlaying());
    EXPECT_EQ(ghost->Father, World.World->GetRoot());

    // Empties the console, so that the next read shows what this frame wrote.
    World.Console.TakeOutput();
    World.RunFrame();
    EXPECT_EQ(World.Console.TakeOutput(), "") << "in time, as before";
    racer.Late = true;
    World.RunFrame();
    EXPECT_EQ(World.Console.TakeOutput(), "You are late|");
    // A message is written when the answer differs from the last one. Setting the last answer to
    // false by hand makes the change back from late to in time go unannounced.
    racer.SetLastAnswer(false);
    racer.Late = false;
    World.RunFrame();
    EXPECT_EQ(World.Console.TakeOutput(), "") << "known already";
}

}  // namespace
