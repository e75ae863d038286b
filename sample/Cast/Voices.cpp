/*
 * Gathers two built-in calls and the babble made from marked script lines into one sorted list of
 * dialogues and saves it.
 */
#include "Cast/Voices.h"

#include "Craft/Voice.h"

#include <filesystem>
#include <fstream>
#include <iomanip>
#include <map>
#include <sstream>

namespace {

enum : int { HeroGreets = 1, HeroSqueaks };

const std::map<std::string, Throat> Throats = {
    { "teller", { .Tone = 135, .Size = 1, .Singing = 0.08f } },
    { "wisp", { .Tone = 520, .Size = 0.6f, .Singing = 0.16f } },
    { "cook", { .Tone = 200, .Size = 1.1f, .Singing = 0.14f } },
    { "cousin", { .Tone = 340, .Size = 0.7f, .Singing = 0.12f } },
};

void AddSpokenLines(const std::filesystem::path& script, std::vector<writer::Dialogue>& dialogues)
{
    std::ifstream lines(script);
    for (std::string line; std::getline(lines, line);) {
        std::string command, text, comment, label, voice;
        int         number = 0;
        // A line such as `Say 7 "Hello there" // voice: cook` passes; any other shape is skipped.
        // The name must be in Throats, as `at` throws for an unknown one.
        if (std::istringstream(line) >> command >> number >> std::quoted(text) >> comment >> label >> voice && label == "voice:")
            dialogues.push_back({ number, MakeBabble(text, Throats.at(voice)) });
    }
}

}  // namespace

bool WriteVoices(const std::string& folder)
{
    std::vector<writer::Dialogue> dialogues{ { HeroGreets, MakeGreeting() }, { HeroSqueaks, MakeSqueak() } };
    std::error_code               failure;
    // If the folder can't be opened, `failure` is set and the loop runs zero times; the function
    // then returns false without saving.
    for (const auto& script : std::filesystem::directory_iterator(folder + "/TRTEXT", failure))
        AddSpokenLines(script, dialogues);
    std::ranges::sort(dialogues, {}, &writer::Dialogue::Id);
    return !failure && writer::SaveDialogues(folder + "/MUSIC/DIALOG/01.SDX", dialogues);
}
