// From level to level, and from one character to another.
#include "Creatures/Player_G.h"
#include "Flow/Commands/CommandWords.h"
#include "Flow/Commands/GameCommands.h"
#include "Flow/LevelAgent_G.h"
#include "Flow/LogicAgent_G.h"
#include "Flow/PaddleChecker_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Kernel/ClassManager_K.h"
#include "Movement/CreaturesMove_G.h"
#include "Progress/LevelData_G.h"

#include <algorithm>

namespace {

constexpr int AllTries = 1000;

/// World, class.
bool SetGameLogicAgent(const CommandWords& words)
{
    // Arguments count from 1 and the command's own name is not counted, so a world and a class
    // make exactly 2.
    if (words.GetCount() != 2)
        return Refuse();
    Game_K* const game = words.Game(1);
    if (!game)
        return false;
    // LogicAgent_G itself passes by its name, other classes only if the class manager knows them
    // as its kind. Anything else is refused before an agent is made.
    if (!words.Is(2, "LogicAgent_G") && !gData.ClassMgr->IsKindOf(words.Name(2), K_NameCrc("LogicAgent_G")))
        return Refuse();
    // The cast gives null when the new agent is missing or is no LogicAgent_G; then nothing is
    // registered and the command returns false.
    auto* const agent = dynamic_cast<LogicAgent_G*>(ScriptMgr().NewAgent(words.Name(2)).Get());
    if (agent)
        ScriptMgr().RegisterLogicAgent(*agent, *game);
    return agent != nullptr;
}

/// Level [, character [, start base [, cut-scene]]].
bool PlayLevel(const CommandWords& words)
{
    // Too many words start no level, yet the result is true and nothing is refused.
    if (words.GetCount() > 4)
        return true;
    if (!words.Has(2)) {
        ScriptMgr().PlayLevel(words[1]);
        return true;
    }
    // A negative index means that the character was not found: the level is then not started and
    // the command returns false.
    const int character = ScriptMgr().FindCharacterIndex(words[2]);
    if (character >= 0)
        ScriptMgr().PlayLevel(words[1], { &character, 1 }, words[3], words[4]);
    return character >= 0;
}

/// Level, characters.
bool PlayLevelMulti(const CommandWords& words)
{
    // While big files are written one character is enough; otherwise there is one for each player
    // at most.
    const size_t     most = gData.ClassMgr->IsBigFileWrite ? 1 : PaddleChecker_G::PlayerCount;
    std::vector<int> characters;
    // The size is tested first, so names beyond the limit are neither looked up nor checked. With
    // a limit of 1, the names A and B look up A alone, and B may be unknown. An unknown name
    // within the limit ends the command before the level starts.
    for (const std::string& name : words.From(2)) {
        if (characters.size() < most && characters.emplace_back(ScriptMgr().FindCharacterIndex(name)) < 0)
            return false;
    }
    ScriptMgr().PlayLevel(words[1], characters);
    return true;
}

void BackToMenu()
{
    ScriptMgr().LevelAgent->BackToMenu();
}

/// Character [, start base].
void ChangeCurrentPerso(const CommandWords& words)
{
    // With no word, or with more than two, the player stays as he is.
    if (words.GetCount() == 1 || words.GetCount() == 2)
        ScriptMgr().ReplacePlayer(words.Capitals(1), words.Capitals(2));
}

void ChangeStartBase(const CommandWords& words)
{
    // Exactly one word sets the start point; any other count empties it.
    gStartPoint = words.GetCount() == 1 ? words[1] : std::string();
}

// Mover and player are reset first, then the node is moved and its transform updated, and only
// then is the player woken and the mover activated. The fade is unblocked before Fade::In, since
// BlocFader may have left it blocked.
void PutBackAtStart(Player_G& player)
{
    CreaturesMove_G& mover = *player.GetCreatureMover();
    mover.Reset();
    player.Reset();
    player.GetNode()->SetWorldPosition(ScriptMgr().LevelAgent->StartPosition);
    player.GetNode()->UpdateTransform();
    player.WakeUp();
    mover.Activate();
    player.ResetCamera();
    ScriptMgr().Hud->BlockFade(false);
    Fade::In(Fade::UsualTime);
}

bool ReplacePlayers(const CommandWords& words)
{
    if (!words.Has(1))
        return Refuse();
    const Game_K* const game = words.Game(1);
    // A null game skips the loop and makes the result false. Slots that are empty or hold
    // something other than a Player_G are passed over; all the players found go to the same start
    // position.
    for (int slot = 0; game && slot < game->GetPlayerSlotCount(); ++slot) {
        if (auto* player = dynamic_cast<Player_G*>(game->GetCharacter(slot)))
            PutBackAtStart(*player);
    }
    return game != nullptr;
}

void KillPlayer()
{
    ScriptMgr().Life.Respawn(AllTries);
}

// ---- For the makers of the data --------------------------------------------------------------------------

void MakeRtcBigFiles(const CommandWords& words)
{
    ScriptMgr().LoadLevelCutScenes(words[1]);
}

/// [NOPERSO or ONLYPERSO [, first level]].
bool MakeAllBigFiles(const CommandWords& words)
{
    // Without a second word the work begins at level 0. A negative index makes no files and
    // returns false. If the first word is neither ONLYPERSO nor NOPERSO, both switches are false.
    const int first = words.Has(2) ? ScriptMgr().FindLevelIndex(ScriptMgr().FindLevelByName(words[2])) : 0;
    if (first >= 0)
        ScriptMgr().MakeAllLevelsBigFile(words.Is(1, "ONLYPERSO"), words.Is(1, "NOPERSO"), first);
    return first >= 0;
}

// The strings are the words that scripts and testers write, so a changed spelling here is a
// changed command.
constexpr CommandRow Commands[] = {
    { "SetGameLogicAgent", &Command<SetGameLogicAgent> },
    { "PlayLevel", &Command<PlayLevel> },
    { "PlayLevelMulti", &Command<PlayLevelMulti> },
    { "BackToMenu", &Command<BackToMenu> },
    { "ChangeCurrentPerso", &Command<ChangeCurrentPerso> },
    { "ChangeStartBase", &Command<ChangeStartBase> },
    { "ReplacePLayer", &Command<ReplacePlayers> },
    { "KillPlayer", &Command<KillPlayer> },
    { "MakeRTCBF", &Command<MakeRtcBigFiles> },
    { "MakeAllBF", &Command<MakeAllBigFiles> },
};

}  // namespace

void RegisterLevelCommands()
{
    K_RegisterCommands(Commands);
}
