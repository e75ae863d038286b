/*
 * Plays cut-scenes through numbered slots, each empty or holding one agent. SetRtcAgentCount must
 * make the slots before SetRtcAgent can fill them, and PlayRtc then starts what a slot holds.
 * Replacing an agent or shrinking the list goes through StopRtc, which ends a running scene and
 * takes its agent out of the game.
 */
#include "Agents/ABC_ScriptManager.h"
#include "Agents/Messages.h"
#include "Agents/RtcAgent_K.h"
#include "Animation/Rtc_K.h"
#include "Games/Game_K.h"
#include "Kernel/Globals_K.h"

#include <algorithm>

void Game_K::SetRtcAgentCount(int count)
{
    // Slots about to be cut off are stopped first, while their agents can still be reached.
    for (int i = count; i < RtcAgents.GetCount(); ++i)
        StopRtc(i);
    RtcAgents.SetSize(count);
}

void Game_K::SetRtcAgent(int slot, HandleTo<Rtc_K> rtc, Name_K agentClass)
{
    if (slot < 0 || slot >= RtcAgents.GetCount())
        return;
    const HandleTo<RtcAgent_K> agent(gData.ScriptMgr->NewAgent(agentClass));
    if (!dynamic_cast<RtcAgent_K*>(agent.GetObject()))
        return;
    // The old agent is stopped only once the new one is known to be an RtcAgent_K, so a wrong
    // class leaves the slot untouched.
    StopRtc(slot);
    RtcAgents[slot] = agent;
    agent->SetRtc(rtc);
    agent->OnRegisterInGame(this);
}

RtcAgent_K* Game_K::GetRtcAgent(int slot) const
{
    return slot >= 0 && slot < RtcAgents.GetCount() ? RtcAgents[slot].Get() : nullptr;
}

bool Game_K::PlayRtc(int slot, int viewportOffset)
{
    RtcAgent_K* const agent = GetRtcAgent(slot);
    if (!agent)
        return false;
    // A negative offset counts as 0, and the viewport itself never falls below 0.
    const int viewport = std::max(GetFirstViewport() + std::max(viewportOffset, 0), 0);
    agent->Start(viewport);
    agent->SendToGame(MsgCutSceneStarts, static_cast<float>(viewport));
    return true;
}

bool Game_K::IsRtcPlaying(int slot) const
{
    // A negative slot asks whether any cut-scene is playing.
    if (slot >= 0)
        return GetRtcAgent(slot) && GetRtcAgent(slot)->IsPlaying();
    return std::any_of(RtcAgents.begin(), RtcAgents.end(), [](HandleTo<RtcAgent_K> agent) { return agent && agent->IsPlaying(); });
}

void Game_K::StopRtc(int slot)
{
    // A negative slot stops them all. The slots stay in the list, so their numbers remain valid.
    for (int i = 0; i < RtcAgents.GetCount(); ++i) {
        RtcAgent_K* const agent = slot < 0 || slot == i ? RtcAgents[i].Get() : nullptr;
        if (!agent)
            continue;
        if (agent->IsPlaying())
            agent->EndCutScene();
        agent->Release();
        UnRegisterFromGame(agent);
        RtcAgents[i] = {};
    }
}

int Game_K::FindRtcAgent(Handle_K object) const
{
    const auto found = std::find_if(RtcAgents.begin(), RtcAgents.end(),
                                    [object](HandleTo<RtcAgent_K> agent) { return agent && agent->UsesMapObject(object); });
    return found == RtcAgents.end() ? -1 : static_cast<int>(found - RtcAgents.begin());
}
