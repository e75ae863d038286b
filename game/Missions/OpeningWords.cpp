/*
 * Shows a story mission's opening text and tells whether it is still being read. Say stores the
 * text's number; AreBeingRead has to be asked for it to return to 0.
 */
#include "Missions/OpeningWords.h"

#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionSurroundings.h"
#include "Vocabulary/MissionRules.h"

int OpeningWords::GetText(const Node_K* volume)
{
    return static_cast<int>(GetDefineNumber(volume, Rule::OpeningWords, 0));
}

bool OpeningWords::AreThere(const Node_K* volume)
{
    return MissionManager_G::Get().GetPlayMode() == PlayMode::Story && GetText(volume) > 0;
}

void OpeningWords::Say(const Node_K* volume)
{
    Text = AreThere(volume) ? GetText(volume) : 0;
    if (Text > 0)
        ScriptMgr().Hud->ShowTask(Text, true);
}

bool OpeningWords::AreBeingRead()
{
    // Once cleared, it stays 0 until the next Say.
    if (!ScriptMgr().Hud->IsStillTold(Text))
        Text = 0;
    return Text > 0;
}
