#pragma once

// What the tests of missions build their courses with.

#include "Craft/Scene.h"
#include "game/Pilot/Missions.h"
#include "game/Playing.h"

/// Where missions start, and places on their way.
inline constexpr Vec3f Ring{ 0, 0, 1 }, First{ 0, 0, 2.2f }, Second{ 1, 0, 2.8f }, Third{ 1, 0, 4 }, Last{ 0, 0, 5 };

/// One shot with a line, just long enough to be skipped.
inline void AddShortScene(Level& level, const std::string& name)
{
    constexpr int someText = 1515;

    Scene scene(level, name);
    scene.Shot({ { 1, 1, -1 }, Ring }).FadeIn().Say(someText, 1.2f).Finish();
}

/// A second level beside the course: a lawn with what is put on it.
inline void AddLevel(Pilot& pilot, const std::string& name, const std::function<void(Level&)>& put)
{
    Level level(name);
    PutLawn(level);
    level.StartAt({});
    put(level);
    ASSERT_TRUE(level.Save("."));
    pilot.Command("AddLevel " + name + " " + name + " 0 2");
    pilot.Command("SouRCe WORLD\\" + name + ".TSC");
    WaitForControl(pilot);
}
