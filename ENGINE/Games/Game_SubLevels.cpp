// Parts of a world that come and go while it is played. Asking for one queues the console lines that load its bigfile;
// the last of them hangs it into the world.

#include "Agents/ABC_ScriptManager.h"
#include "Agents/Messages.h"
#include "Games/GameManager_K.h"
#include "Games/Game_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/CommandRow.h"
#include "Scene/SubWorld_K.h"
#include "Scene/World_K.h"

#include <string>

using Type = SubLevelRecord::Type;

namespace {

// To everybody but the cut-scenes.
constexpr unsigned Listeners = GamePlayers | GameCameras | GameAgents;

/// A name from a file that goes into a console line must stay one word of it.
bool IsPlainName(const std::string& name)
{
    constexpr size_t longest = 255;  // two of them fit into a line
    // Blanks, semicolons, quotes and line ends could split the name or start another command, and
    // two dots in a row are refused as well. A single dot passes: part.1 is accepted, part..1 is
    // not.
    return !name.empty() && name.size() <= longest && name.find_first_of(" \t;\"\r\n") == std::string::npos
        && name.find("..") == std::string::npos;
}

bool CheckNames(const std::string& world, const std::string& name)
{
    if (IsPlainName(world) && IsPlainName(name))
        return true;
    Console_K::PrintError("> SubLevel name refused: %s %s", world.c_str(), name.c_str());
    return false;
}

/// Of a sub-level's record; -1 when there is none.
int IndexOf(const World_K* world, int id, Type kind)
{
    // Kind and id must both match, so a sub-level and a sub-data may share an id. The loop
    // condition also covers a null world.
    for (int i = 0; world && i < world->SubLevels.GetCount(); ++i)
        if (world->SubLevels[i].Kind == kind && world->SubLevels[i].Id == id)
            return i;
    return -1;
}

}  // namespace

// Turns an id into an index into the world's SubLevels, which is what the records refer to each
// other by. A miss prints an error and gives -1; IndexOf alone is silent.
int Game_K::FindSubLevel(int id, Type kind) const
{
    const int index = IndexOf(GetWorld(), id, kind);
    if (index < 0)
        Console_K::PrintError(">? Invalid SubData %d", id);
    return index;
}

// ---- Loading -----------------------------------------------------------------------------------------

bool Game_K::RequestSubData(int id)
{
    if (gData.ClassMgr->IsBigFileWrite)
        return false;
    const int index = FindSubLevel(id, Type::SubData);
    if (index < 0)
        return false;
    auto&           records = GetWorld()->SubLevels;
    SubLevelRecord& record  = records[index];
    // A second request is refused while the first is under way or its data is loaded.
    if (record.State.Has({ SubLevelState::Requested, SubLevelState::Loaded }))
        return false;
    // Includer is an index into the same list, negative for none. What includes this data has to
    // be loaded before it.
    if (record.Includer >= 0 && !records[record.Includer].State.Has(SubLevelState::Loaded)) {
        const SubLevelRecord& includer = records[record.Includer];
        Console_K::PrintError("> RequestSubData Failed as SUBDATA_%d", id);
        Console_K::PrintError("> is include in %s_%d", includer.Kind == Type::SubLevel ? "SUBLEVEL" : "SUBDATA", includer.Id);
        return false;
    }
    if (!CheckNames(WorldName, record.Name))
        return false;

    // The mark is set before the lines are queued, so a repeated request is refused in the
    // meantime; LoadSubLevel clears it.
    record.State.Set(SubLevelState::Requested);
    gData.Cons->InterpretLine("OpenBF " + record.Name);
    // For a world Isle, a record Isle_Cave and id 4 this reads LoadSubData Isle Isle_Cave 4, which
    // LoadCommand takes apart. It stands between opening and closing the bigfile that it needs.
    gData.Cons->InterpretLine("LoadSubData " + WorldName + " " + record.Name + " " + std::to_string(id));
    gData.Cons->InterpretLine("CloseBF");
    ++SubLevelRequests;
    return true;
}

// The end of a load. An empty subWorld leaves the record marked as neither requested nor loaded,
// yet still counts as an answered request.
void Game_K::LoadSubLevel(HandleTo<SubWorld_K> subWorld, int id, Type kind)
{
    const int index = FindSubLevel(id, kind);
    if (index < 0)
        return;
    SubLevelRecord& record = GetWorld()->SubLevels[index];
    record.Resource        = subWorld;
    record.State.Clear({ SubLevelState::Requested, SubLevelState::Loaded });
    if (subWorld) {
        record.State.Set(SubLevelState::Loaded);
        // The part goes into the world before anybody hears of it, so listeners find it in place.
        subWorld->InsertInWorld(*this);
        if (kind == Type::SubLevel) {
            gData.ScriptMgr->OnSubLevelLoaded(*this, index);
            // Mind the difference: this message carries the index of the record, the one for
            // sub-data below carries the id.
            SendMessageToAll(Listeners, MsgSubLevelLoaded, static_cast<float>(index));
        } else {
            SendMessageToAll(Listeners, MsgSubDataLoaded, static_cast<float>(id));
        }
    }
    // The console command can also be given without RequestSubData, so the counter is kept from
    // going below 0.
    if (SubLevelRequests > 0)
        --SubLevelRequests;
}

// Only stores the wait; the message is sent by CheckEndOfStream. Ids become indices here, and
// unknown ones are dropped without an error.
void Game_K::WaitForSubLevels(std::span<const int> ids, HandleTo<Agent_K> agent, int message)
{
    PendingSubLevels.Clear(true);
    for (const int id : ids)
        if (const int index = IndexOf(GetWorld(), id, Type::SubLevel); index >= 0)
            PendingSubLevels.Add(index);
    Waiting.Agent   = agent;
    Waiting.Message = message;
}

// ---- Removal -----------------------------------------------------------------------------------------

void Game_K::RemoveSubLevel(int id, Type kind, bool checkHandles)
{
    const int index = FindSubLevel(id, kind);
    if (index < 0)
        return;
    SubLevelRecord& record = GetWorld()->SubLevels[index];
    record.State.Clear({ SubLevelState::Loaded, SubLevelState::Removing });
    // A sub-level forgets its whole state, while a sub-data loses just the two flags above.
    if (kind == Type::SubLevel)
        record.State = {};
    // The part is taken out while the record still holds it; handles are checked last, after the
    // record has let go.
    if (SubWorld_K* const subWorld = record.Resource.Get())
        subWorld->RemoveFromWorld(*this);
    record.Resource = {};
    if (checkHandles)
        gData.ClassMgr->CheckHandles();
}

// Announces a removal once: it gives true only on the call that sets Removing, so callers do not
// queue the same removal twice.
bool Game_K::PrepareSubLevelRemoval(SubLevelRecord& record)
{
    SubWorld_K* const subWorld = record.Resource.Get();
    if (!subWorld || record.State.Has(SubLevelState::Removing))
        return false;
    record.State.Set(SubLevelState::Removing);
    subWorld->PrepareRemoval(*this);
    return true;
}

bool Game_K::QueueRemoveLoaded(Type kind, bool checkHandles)
{
    // The lines below contain just the world's name and a number, so the one name is checked,
    // passed twice.
    if (gData.ClassMgr->IsBigFileWrite || !CheckNames(WorldName, WorldName))
        return false;
    // An empty line takes one step of the queue: whoever still uses the nodes has a frame to let go.
    const char* const        command = kind == Type::SubLevel ? "RemoveSubLevel " : "RemoveSubData ";
    std::vector<std::string> lines;
    for (SubLevelRecord& record : GetWorld()->SubLevels)
        if (record.Kind == kind && PrepareSubLevelRemoval(record) && (kind == Type::SubData || lines.empty()))
            lines.push_back(command + WorldName + " " + std::to_string(record.Id));
    if (lines.empty())
        return false;
    // Only the last line asks for the check, so it runs once, after the others: for ids 3 and 5
    // just the line for 5 ends in 1.
    if (checkHandles && kind == Type::SubData)
        lines.back() += " 1";
    gData.Cons->InterpretLine("");
    for (const std::string& line : lines)
        gData.Cons->InterpretLine(line);
    return true;
}

bool Game_K::QueueRemoveSubData(int id, bool checkHandles)
{
    if (gData.ClassMgr->IsBigFileWrite)
        return false;
    const int index = FindSubLevel(id, Type::SubData);
    if (index < 0)
        return false;
    SubLevelRecord& record = GetWorld()->SubLevels[index];
    if (!record.Resource || !CheckNames(WorldName, WorldName))
        return false;
    // If the removal is already under way nothing more is queued, but the result is still true.
    if (PrepareSubLevelRemoval(record)) {
        gData.Cons->InterpretLine("");
        gData.Cons->InterpretLine("RemoveSubData " + WorldName + " " + std::to_string(id) + (checkHandles ? " 1" : ""));
    }
    return true;
}

// ---- Console commands --------------------------------------------------------------------------------

namespace {

/// The game that plays the world named by the first word.
Game_K* FindGame()
{
    // Word 0 is the command itself, so the world's name is word 1 and the counts tested by the
    // commands include the command.
    const Handle_K world = gData.ClassMgr->FindObject(K_NameCrc(gData.Cons->GetText(1)), K_NameCrc("World_K"));
    return world.IsValid() ? gData.GameMgr->GetGame(gData.GameMgr->FindGameOfWorld(HandleTo<World_K>(world))) : nullptr;
}

template <Type Kind>
bool LoadCommand()
{
    Game_K* const              game = gData.Cons->GetCount() == 4 ? FindGame() : nullptr;
    const HandleTo<SubWorld_K> subWorld(gData.ClassMgr->FindObject(K_NameCrc(gData.Cons->GetText(2)), K_NameCrc("SubWorld_K")));
    // A sub-data must have its sub-world. For a sub-level an empty one is passed on, and
    // LoadSubLevel then records it as not loaded.
    if (!game || (Kind == Type::SubData && !subWorld))
        return false;
    game->LoadSubLevel(subWorld, gData.Cons->GetInt(3), Kind);
    return true;
}

bool RemoveSubLevelCommand()
{
    Game_K* const game = gData.Cons->GetCount() == 3 ? FindGame() : nullptr;
    if (game)
        game->RemoveSubLevel(gData.Cons->GetInt(2), Type::SubLevel, false);
    return game != nullptr;
}

bool RemoveSubDataCommand()
{
    Game_K* const game = gData.Cons->GetCount() >= 3 ? FindGame() : nullptr;
    // The last word is optional; when it is left out or 0, handles are not checked.
    if (game)
        game->RemoveSubLevel(gData.Cons->GetInt(2), Type::SubData, gData.Cons->GetCount() > 3 && gData.Cons->GetValue(3) != 0);
    return game != nullptr;
}

}  // namespace

// Must run before sub-levels are requested or removed, since those methods queue lines that name
// these commands.
void K_RegisterSubLevelCommands()
{
    gData.Cons->AddCommand("LoadSubLevel", LoadCommand<Type::SubLevel>, " WorldName SubWorldName SubLevelId");
    gData.Cons->AddCommand("LoadSubData", LoadCommand<Type::SubData>, " WorldName SubWorldName SubDataId");
    gData.Cons->AddCommand("RemoveSubData", RemoveSubDataCommand, " WorldName SubDataId [CheckHandles=0=FALSE]");
    gData.Cons->AddCommand("RemoveSubLevel", RemoveSubLevelCommand, " WorldName SubLevelId");
}
