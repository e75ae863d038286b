#pragma once

// What the tests of the camera ask about a view.

#include "Camera/CameraMaths.h"
#include "Camera/CameraMove_G.h"
#include "Creatures/Player_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Rendering/Viewport_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/Lights/HFogData_K.h"
#include "Scene/Lights/HFog_K.h"
#include "Scene/World_K.h"
#include "game/Playing.h"

#include <gtest/gtest.h>

inline CameraMove_G& CameraOf(const Pilot& pilot)
{
    return *pilot.GetHero().GetCamera();
}

inline const Camera_K& LensOf(const Pilot& pilot)
{
    return *CameraOf(pilot).GetViewport()->GetCamera();
}

/// The cosine between a level direction and the one in which the camera looks.
inline float LooksAlong(const Pilot& pilot, const Vec3f& direction)
{
    return FlatDirection(LensOf(pilot).GetDirection()).DotProduct(Unit(direction));
}

inline bool IsOnScreen(const Pilot& pilot, const Vec3f& point)
{
    Vec2f screen;
    float depth;
    return CameraOf(pilot).GetViewport()->ProjectPoint(point, screen, depth) && screen.x > 0 && screen.x < 1 && screen.y > 0
        && screen.y < 1;
}

/// From there he runs at the camera until something stops him, and pushes on. Soon he is seen whole, and not from right above.
inline void ExpectSightAgainstWall(Pilot& pilot, const Vec3f& place, float heading)
{
    constexpr float stopped = 3, steep = 0.5f;  // seconds, and the sine of its look down

    SCOPED_TRACE(testing::Message() << place.x << " " << place.z);
    pilot.GetPad().Rest();
    pilot.GetMover().TeleportOriented(place, TurnAbout(K_UpAxis, heading));
    pilot.GetHero().ResetCamera();
    pilot.Wait(0.3f);
    pilot.GetPad().SetStick(0, -1);
    pilot.Wait(stopped);
    for (const float end = pilot.GetTime() + 1; pilot.GetTime() < end; pilot.RunFrame()) {
        ASSERT_GT(LensOf(pilot).GetDirection().y, -steep);
        ASSERT_TRUE(IsOnScreen(pilot, pilot.GetPosition()));
    }
}

/// From there he runs at the camera until something stops him, and lets go. Soon he is seen from the side.
inline void ExpectSightAfterLettingGo(Pilot& pilot, const Vec3f& place, float heading)
{
    constexpr float running = 1.4f, resting = 1.5f, steep = 0.5f;  // seconds, and the sine of its look down

    pilot.GetPad().Rest();
    pilot.GetMover().TeleportOriented(place, TurnAbout(K_UpAxis, heading));
    pilot.GetHero().ResetCamera();
    pilot.Wait(0.3f);
    pilot.GetPad().SetStick(0, -1);
    pilot.Wait(running);
    pilot.GetPad().Rest();
    pilot.Wait(resting);
    EXPECT_GT(LensOf(pilot).GetDirection().y, -steep);
    EXPECT_TRUE(IsOnScreen(pilot, pilot.GetPosition()));
}

/// He may take a step aside and strike; then he stands. The view doesn't turn by itself.
inline void ExpectViewToStay(Pilot& pilot, bool acts)
{
    constexpr float little = 0.3f;  // radians

    SCOPED_TRACE(acts ? "steps and strikes" : "only stands");
    const Vec3f view = LensOf(pilot).GetDirection();
    if (acts) {
        pilot.Wait(0.2f);
        pilot.GetPad().SetStick(1, 0);
        pilot.Wait(0.2f);
        pilot.GetPad().Rest();
        pilot.Press(Key::Context);
    }
    for (const float end = pilot.GetTime() + 3; pilot.GetTime() < end; pilot.RunFrame())
        ASSERT_GT(LooksAlong(pilot, Flat(view)), std::cos(little)) << "after " << 3 - end + pilot.GetTime() << " s";
}

inline Node_K& FindHaze(const Pilot& pilot)
{
    Node_K* node = CameraOf(pilot).GetViewportWorld()->GetRoot()->FirstSon;
    while (!dynamic_cast<HFog_K*>(node->Object))
        node = node->NextBrother;
    return *node;
}

/// Of the fog, so far ahead of the eye: 0 is clear, 1 is thick.
inline float GetThicknessAt(const Pilot& pilot, float distance)
{
    const Mat4x4& matrix = static_cast<HFogData_K*>(FindHaze(pilot).ObjectDatas)->WorldMatrix;
    return 1 - matrix.InvertAffine().TransformPoint(pilot.GetEye() + LensOf(pilot).GetDirection() * distance).y;
}

MATCHER_P2(IsAt, place, tolerance, "")
{
    *result_listener << "which is at " << arg.x << ", " << arg.y << ", " << arg.z;
    return Vec3f::Distance(arg, place) <= tolerance;
}
