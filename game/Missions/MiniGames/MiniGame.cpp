/*
 * Puts a common frame around games played at one place: Setup, Update, Abandon and ReleasePlayer
 * let MissionTemplate_G do its part first and then add their own. Control reaches the game through
 * Update, which hands the frame to Play while nothing is decided and the hero has a mover. The
 * finders search below the volume's node and give out handles, so a list may outlive its nodes;
 * what is missing gives null or an empty list. Time that a win earns goes to the trial or the
 * heist, if that one is running.
 */
#include "Missions/MiniGames/MiniGame.h"

#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Missions/Mission_MorventiMaking.h"
#include "Missions/UnavailableMissions.h"
#include "Movement/CreaturesMove_G.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "Services/InputPlatForm_K.h"

void MiniGame::Setup(bool restart)
{
    MissionTemplate_G::Setup(restart);
    // Ends a rumble that would otherwise go on into the game. An index below 0 isn't passed on.
    if (const Player_G* const player = ScriptMgr().GetPlayer(); player && player->GetPadIndex() >= 0)
        gData.InputMgr->SetVibration(player->GetPadIndex(), 0, false);
}

void MiniGame::Update(float dt, bool paused)
{
    MissionTemplate_G::Update(dt, paused);
    // Asked after the base's update, which may have decided the game in this very frame. Play can
    // use GetHeroMover() without testing it.
    if (!paused && GetHeroMover() && !IsWon() && !IsLost() && !SuccessDelayArmed)
        Play(dt);
}

void MiniGame::Abandon()
{
    MissionTemplate_G::Abandon();
    RemoveSoundAgent();
}

void MiniGame::ReleasePlayer()
{
    using enum State;
    // The states in which a mini-game holds him. In another one somebody else has taken him over,
    // and Wait would break that off.
    constexpr State atWork[] = {
        ControlPanelWait, ControlPanelStrafLeft, ControlPanelStrafRight, ControlPanelActionLeft, ControlPanelActionRight,
        StaticWait,       StaticAction
    };

    MissionTemplate_G::ReleasePlayer();
    const CreaturesMove_G* const player = IsStarted() ? GetHeroMover() : nullptr;
    if (player && std::ranges::count(atWork, player->GetState()) > 0)
        PutPlayerIn(State::Wait);
}

Handle_K MiniGame::GetIcon(int index) const
{
    return GetVolume() ? GetVolume()->GetIcon(index) : Handle_K();
}

// ---- Its things ------------------------------------------------------------------------------------------------------

Node_K* MiniGame::FindNode(std::string_view name) const
{
    return GetFirstSon() ? GetFirstSon()->FindByName(name).Get() : nullptr;
}

MiniGame::Nodes MiniGame::FindSonsOf(std::string_view name, int most) const
{
    Nodes               sons;
    const Node_K* const father = FindNode(name);
    for (Node_K* son = father ? father->FirstSon : nullptr; son; son = son->NextBrother)
        sons.emplace_back(son);
    return Limited(std::move(sons), most, name);
}

MiniGame::Nodes MiniGame::FindLinksOf(std::string_view name, int most) const
{
    Nodes               links;
    const Node_K* const node = FindNode(name);
    // A node whose object is no collision volume gives an empty list.
    if (const auto* const volume = node ? dynamic_cast<const CollisionVol_K*>(node->Object) : nullptr) {
        for (Node_K* const linked : MissionVolumeAgent_G::GetLinkedNodes(*volume))
            links.emplace_back(linked);
    }
    return Limited(std::move(links), most, name);
}

MiniGame::Nodes MiniGame::Limited(Nodes nodes, int most, std::string_view name) const
{
    const std::string what = "things in " + std::string(name);
    // Cuts at the end, so what stays keeps its index.
    nodes.resize(static_cast<size_t>(LimitCount(static_cast<int>(nodes.size()), most, what.c_str())));
    return nodes;
}

void MiniGame::ShowNode(HandleTo<Node_K> node)
{
    if (node)
        node->InsertInWorld(false);
}

void MiniGame::HideNode(HandleTo<Node_K> node)
{
    if (node)
        node->RemoveFromWorld(false);
}

// ---- The player ------------------------------------------------------------------------------------------------------

const InputState& MiniGame::GetAction(InputAction action)
{
    // There must be a player: he isn't tested here.
    return ScriptMgr().GetPlayer()->GetInputAction(action);
}

bool MiniGame::IsPressed(int button)
{
    return GetAction(MiniGameAction(button)).Pressed;
}

void MiniGame::PutPlayerIn(State state)
{
    CreaturesMove_G* const player = GetHeroMover();
    if (!player)
        return;
    // Otherwise a state that runs already wouldn't begin anew.
    if (player->GetRunState() == state)
        player->ForgetRunState();
    player->SetState(state);
}

void MiniGame::KeepSounding(Name_K sound)
{
    if (!IsMissionSoundPlaying(sound))
        PlayMissionSound(sound);
}

// ---- The missions around it ------------------------------------------------------------------------------------------

float MiniGame::GetBonusTime() const
{
    return GetVolume() ? GetVolume()->GetParam1() : 0;
}

void MiniGame::GiveTimeToTrial(float seconds)
{
    // Without a running trial the seconds are dropped.
    if (auto* const trial = MissionManager_G::Get().FindRunning<Mission_MorventiMaking>())
        trial->AddTime(seconds);
}

void MiniGame::GiveTimeToHeist(float seconds)
{
    if (auto* const heist = MissionManager_G::Get().FindRunning<Mission_Heist>())
        heist->TimeLimit += seconds;
}
