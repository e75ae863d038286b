/*
 * Turns tables of quests into the console script that the game reads: what opens a level, what
 * counts as progress, which briefing shows when, and which games make up a cup. WriteStory goes
 * through the tables and saves the text. GetBriefing finds a briefing's number by its place in the
 * same table, so the order of Briefings decides both the numbers in the script and those handed to
 * callers.
 */
#include "Levels/Story.h"

#include "Writer/BigFile.h"

#include <sstream>
#include <vector>

using namespace Story;

namespace {

constexpr struct {
    const char*  Level;
    const Quest* After;  ///< null: open from the start
} Levels[] = { { "YARD", nullptr }, { "MB", &NewWick }, { "SW", &LampOil }, { "KN", &Raft } };

/// What counts as progress, under the picture that stands for it.
constexpr struct {
    const char* Picture;
    Quest       Task;
} Progress[] = {
    { "TUTORIAL", Breakfast }, { "TUTORIAL", NewWick }, { "NONE", Race },         { "PREHEIST", ClearNose }, { "PREHEIST", Vermin },
    { "PREHEIST", Ram },       { "PREHEIST", Sacks },   { "PREHEIST", OilPress }, { "HEIST", LampOil },      { "NONE", Cairns },
    { "SLIDE", PeatSlide },    { "NONE", Panes },       { "DREAM", Raft },        { "COOKING", Soup },       { "COOKING", Orders },
    { "COOKING", Feast },      { "CHASE", Gander },     { "NONE", Beacon },
};

/// What "What to do" says between two tasks: after the one, until the other is done. Of several the first counts.
constexpr struct {
    // PRESS has to stand before OIL: once Sacks is done and OilPress isn't, both apply, and the
    // first wins.
    const char*  Name;
    const Quest* After;
    const Quest* Until;  ///< null: from then on
} Briefings[] = {
    { "PRESS", &Sacks, &OilPress },  { "OIL", &NewWick, &LampOil }, { "CAIRNS", &LampOil, &Cairns }, { "SLIDE", &Cairns, &PeatSlide },
    { "PANES", &PeatSlide, &Panes }, { "RAFT", &Panes, &Raft },     { "BELL", &Raft, &Soup },        { "ORDERS", &Soup, &Orders },
    { "FEAST", &Orders, &Feast },    { "GANDER", &Feast, &Gander }, { "BEACON", &Gander, &Beacon },  { "REST", &Beacon, nullptr },
};
constexpr int FirstBriefing = 2400;  ///< a text for each, in their order

const struct {
    const char*        Name;
    std::vector<Quest> Games;
} Cups[] = {
    { "COOKINGSESSIONCHAMPIONSHIP", { Soup, Potatoes, Dishes, CubsCake } },
    { "SLIDECHAMPIONSHIP", { PeatSlide } },
    { "DREAMCHAMPIONSHIP", { Dream } },
};

}  // namespace

int Story::GetBriefing(const Quest& until)
{
    int text = FirstBriefing;
    for (const auto& briefing : Briefings) {
        // Compares addresses, so a copy of a quest isn't found; pass the one from Story. Cairns is
        // the third entry and gives 2402. A quest that ends no briefing gives 2412, one past the
        // last text.
        if (briefing.Until == &until)
            break;
        ++text;
    }
    return text;
}

bool WriteStory(const std::string& folder)
{
    std::ostringstream script;
    script << "AddLevelMenu \"Flight from the Gander\" KN P_PAKO MISSION " << Gander.GetLine() << "\n";
    for (const auto& [name, games] : Cups) {
        script << "AddChampionShip " << name << " 0 0 0";
        for (const Quest& game : games)
            script << " " << game.GetWare();
        script << "\n";
    }
    for (const auto& [level, after] : Levels)
        script << "UnlockNeed LEVEL " << level << (after ? " MISSION " + after->GetLine() : " ALWAYS") << "\n";
    script << "AddLogicLevel STORY 1";
    for (const auto& [level, after] : Levels)
        script << " " << level;
    script << "\n";
    for (const auto& [picture, task] : Progress)
        script << "ADDLogicMission STORY " << picture << " " << task.GetLine() << " 0\n";
    // Counts just as GetBriefing does, one text for each entry. The last has no end, so it gets a
    // star instead of a level's lamp, and no UNTIL line.
    for (int text = FirstBriefing; const auto& [name, after, until] : Briefings) {
        script << "AddBriefingINFOS " << name << " " << text++ << " " << (until ? GetLampIcon(until->Level) : "ICON_STAR") << "\n";
        script << "AddBriefingINFOS " << name << " WON " << after->GetLine() << "\n";
        if (until)
            script << "AddBriefingINFOS " << name << " UNTIL " << until->GetLine() << "\n";
    }
    // Kept in a variable because the span only points into it while the file is saved.
    const std::string text = script.str();
    return writer::SaveFile(folder + "/WORLD/STORY.TSC", std::as_bytes(std::span(text)));
}
