/*
 * Shared helpers that start a cut-scene by name and check afterwards that nothing of it is left
 * over the game.
 */
#pragma once

// What the tests of cut-scenes begin with.

#include "Craft/Scene.h"
#include "CutScenes/RtcScriptAgent_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Kernel/Console_K.h"
#include "Movement/CreaturesMove_G.h"
#include "game/Pilot/Missions.h"
#include "game/Pilot/Scenes.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

inline GlobalInGameDatas_G& GetHud()
{
    return *ScriptMgr().Hud.Get();
}

inline void StartScene(Pilot& pilot, const std::string& name)
{
    // The command is given only once the game is in play, and the call returns only when the scene
    // runs.
    WaitForPlay(pilot);
    pilot.Command("StackPlayRtc COURSE " + name);
    WaitForScene(pilot, name);
}

/// Picture, console and pad.
inline void ExpectGameIsBack(Pilot& pilot)
{
    // Gives closing fades and bands a second to finish before they are checked.
    pilot.Wait(1);
    EXPECT_FALSE(GetHud().IsFadeRunning());
    EXPECT_EQ(GetHud().GetBandState(), BandState::Off);
    EXPECT_FALSE(GetHud().CutScene.Subtitle.Shown);
    EXPECT_FALSE(gData.Cons->IsHeld());
    EXPECT_TRUE(HasControl(pilot));
}
