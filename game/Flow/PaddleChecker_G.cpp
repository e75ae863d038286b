/*
 * Keeps track of which pad each player holds and how long the pads have been idle. Update first
 * reads the pads and then goes through the players: one who waits may claim his pad again, and for
 * one who is watched a lost connection is noted. WaitForPad takes the pad away but leaves
 * ClaimedPad, by which TryToClaim finds it again.
 */
#include "Flow/PaddleChecker_G.h"

#include "Creatures/Player_G.h"
#include "Flow/LogicAgent_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Menus/MenuManager_G.h"
#include "Services/InputPlatForm_K.h"
#include "Services/Movie_K.h"
#include "Vocabulary/InputActions.h"

#include <algorithm>
#include <utility>

namespace {

bool IsConnected(int pad)
{
    return gData.InputMgr->GetPadStatus(pad) == 0;
}

}  // namespace

void PaddleChecker_G::Init()
{
    Manipulator_K::Init();
    SetGroup(UpdateGroup::Menus);
}

void PaddleChecker_G::ResetPadMapping()
{
    for (int pad = 0; pad < PadCount; ++pad) {
        PadWatch& watch = Watches[static_cast<size_t>(pad)];
        watch.Pad = watch.ClaimedPad = pad;
        watch.WaitsForPad            = false;
    }
}

void PaddleChecker_G::ResetPlayer(int player)
{
    if (player >= 0 && player < PlayerCount)
        Watches[static_cast<size_t>(player)] = { .Pad = player, .ClaimedPad = player };
}

void PaddleChecker_G::WaitForPad(int player, bool wasDisconnected)
{
    if (player < 0 || player >= PlayerCount)
        return;
    PadWatch& watch   = Watches[static_cast<size_t>(player)];
    watch.Pad         = -1;
    watch.WaitsForPad = watch.IsWatching = true;
    // Adds to the mark and never clears it: a loss noted in Update still counts when this call
    // says false.
    watch.WasDisconnected |= wasDisconnected;
}

int PaddleChecker_G::GetPad(int player) const
{
    return player >= 0 && player < PlayerCount ? Watches[static_cast<size_t>(player)].Pad : -1;
}

bool PaddleChecker_G::AnyPadDisconnected() const
{
    return std::ranges::any_of(Watches, &PadWatch::IsDisconnected);
}

int PaddleChecker_G::GetNbPadsConnected() const
{
    int count = 0;
    for (int pad = 0; pad < PadCount; ++pad)
        count += IsConnected(pad);
    return count;
}

int PaddleChecker_G::GetNbPadsNeeded() const
{
    return std::ranges::any_of(Friends_G::GetPlayers(), [](const Player_G* player) { return player->GetPadIndex() > 0; }) ? PadCount : 1;
}

bool PaddleChecker_G::IsHeld(int pad) const
{
    return std::ranges::find(Watches, pad, &PadWatch::Pad) != Watches.end();
}

void PaddleChecker_G::Update(float dt)
{
    constexpr float longest = 0.25f;  // after a stall he has to see it first

    // A stall of 3 seconds counts as 0.25, and a clock that steps back counts as 0.
    PictureTime = K_Clamp(static_cast<float>(gData.LastFrameTime - std::exchange(LastPicture, gData.LastFrameTime)), 0, longest);
    // Comes first, because the idle time and the claims below use what it stores in Pads.
    ReadPads(dt);
    // A movie stops the count without resetting it; input resets it even then.
    if (std::ranges::any_of(Pads, &PadActivity::IsActive))
        IdleTime = 0;
    else if (!gData.MovieMgr->IsPlaying())
        IdleTime += dt;

    for (int player = 0; player < PlayerCount; ++player) {
        PadWatch& watch = Watches[static_cast<size_t>(player)];
        if (watch.WaitsForPad)
            TryToClaim(player);
        else if (watch.IsWatching && watch.Pad >= 0)
            watch.WasDisconnected |= !IsConnected(watch.Pad);
        watch.IsDisconnected = false;  // a pad that is pulled stops nobody: the keyboard takes over
    }
}

void PaddleChecker_G::ReadPads(float dt)
{
    // Cleared first, so a pad that is pulled or has no device reads as inactive; its watch's idle
    // time stands still meanwhile.
    Pads = {};
    for (int pad = 0; pad < std::min(PadCount, gData.InputMgr->GetDeviceCount()); ++pad) {
        if (!IsConnected(pad))
            continue;
        const InputDevice& device   = gData.InputMgr->GetDevice(pad);
        const bool         isActive = device.Activity != 0;

        Pads[static_cast<size_t>(pad)] = { isActive, device.Actions[static_cast<size_t>(InputAction::MenuStart)].Value > 0 };
        for (PadWatch& watch : Watches) {
            // A negative idle time isn't counted up; it stays until the pad is used.
            if (watch.Pad == pad && isActive)
                watch.IdleTime = 0;
            else if (watch.Pad == pad && watch.IdleTime >= 0)
                watch.IdleTime += dt;
        }
    }
}

void PaddleChecker_G::TryToClaim(int player)
{
    PadWatch& watch = Watches[static_cast<size_t>(player)];
    const int pad   = watch.ClaimedPad;
    // Only the player's own earlier pad will do, and not while another player holds it or a movie
    // plays.
    if (pad < 0 || pad >= PadCount || IsHeld(pad) || gData.MovieMgr->IsPlaying())
        return;
    const PadActivity& activity = Pads[static_cast<size_t>(pad)];
    // After a lost connection it takes Start, while otherwise any activity on the pad is enough.
    if (!activity.IsActive || (watch.WasDisconnected && !activity.StartIsDown))
        return;

    watch.WaitsForPad = false;
    // Set before the menu and the player are told, so that GetPad already gives the new pad if
    // they ask.
    watch.Pad         = pad;
    if (const LogicAgent_G* logic = ScriptMgr().FindLogicAgentOfGame(ScriptMgr().GetFirstGame()))
        logic->MenuManager->OnPadClaimed(player);
    if (Player_G* agent = ScriptMgr().GetPlayer(player))
        agent->AcquireInputContext();
}
