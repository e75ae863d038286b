/*
 * Finds the scripted scene that is playing and waits for it to begin or to end. Watching and
 * skipping remember the scene that plays at the start and only compare pointers afterwards, so
 * they also end when another scene takes its place, and at once when none plays.
 */
#include "game/Pilot/Scenes.h"

#include "CutScenes/RtcScriptAgent_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"

RtcScriptAgent_G* GetScene()
{
    const Game_K* const game = ScriptMgr().GetFirstGame();
    // Without a game the loop isn't entered, and slots with other agents or idle scenes are passed
    // over.
    for (int slot = 0; game && slot < game->GetRtcAgentCount(); ++slot)
        if (auto* const scene = dynamic_cast<RtcScriptAgent_G*>(game->GetRtcAgent(slot)); scene && scene->IsScriptPlaying())
            return scene;
    return nullptr;
}

void WaitForScene(Pilot& pilot, const std::string& name, float patience)
{
    pilot.Until(
        "see the scene " + name, [&] { return GetScene() && GetScene()->GetRtcName() == K_NameCrc(name); }, patience);
}

void WatchScene(Pilot& pilot, float patience)
{
    pilot.GetPad().Rest();
    pilot.Until(
        "watch the scene", [scene = GetScene()] { return !scene || GetScene() != scene; }, patience);
}

void SkipScene(Pilot& pilot)
{
    constexpr float patience = 2;  // the first second can't be skipped

    bool down = false;
    pilot.GetPad().Rest();
    // The button flips with each frame, so a press that comes too early to count is soon followed
    // by a new one.
    pilot.Until(
        "skip the scene", [scene = GetScene()] { return !scene || GetScene() != scene; }, patience,
        [&] { pilot.GetPad().Hold(Key::A, down = !down); });
    pilot.Release(Key::A);
}
