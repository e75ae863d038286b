/*
 * Connects the console to the object that queues lines and runs scripts. Calls that add work go
 * through MakeInterpreter, which creates this object on demand and fails while there is no class
 * manager. The queries create nothing and answer zero, false or an empty text without it. Interp
 * is a plain pointer to an object that the class manager made, so it has to be marked as used and
 * is dropped when the scripts stop.
 */
#include "Kernel/Console_K.h"

#include "Kernel/ClassManager_K.h"
#include "Kernel/ConsoleInterp_K.h"
#include "Kernel/Globals_K.h"

#include <cstdio>

namespace {

/// One character more than a line may have, so that a longer one is refused and not cut.
using LineBuffer = char[ConsoleInterp_K::MaxLine + 2];

}  // namespace

bool Console_K::MakeInterpreter()
{
    if (!Interp && gData.ClassMgr) {
        const Handle_K made = gData.ClassMgr->NewObjectNamed(K_NameCrc("ConsoleInterp_K"), K_NameCrc("ConsoleInterp"));
        Interp              = static_cast<ConsoleInterp_K*>(made.GetObject());
    }
    if (!Interp)
        PrintError("? Lines can't wait before the engine runs");
    return Interp != nullptr;
}

bool Console_K::Interpret(const char* format, ...)
{
    LineBuffer line;
    va_list    arguments;
    va_start(arguments, format);
    // Cuts at 1024 characters, one above MaxLine, so a text of 1500 can still be told from one
    // that fits.
    std::vsnprintf(line, sizeof line, format, arguments);
    va_end(arguments);
    return InterpretLine(line);
}

bool Console_K::InterpretLine(std::string_view line, bool runsNext)
{
    return MakeInterpreter() && Interp->PushCommand(line, runsNext);
}

bool Console_K::InterpretLast(std::string_view line)
{
    return MakeInterpreter() && Interp->PushLast(line);
}

bool Console_K::IsCommandPending(std::string_view line) const
{
    return Interp && Interp->IsQueued(line);
}

int Console_K::GetPendingCommandCount() const
{
    return Interp ? Interp->GetQueuedCount() : 0;
}

bool Console_K::StartInterp()
{
    Console_K& console   = *gData.Cons;
    const bool runsWhole = console.Flags.Has(ConsoleFlag::RunWhole);
    // Cleared before the parameters are checked, so a failed call uses the flag up too and it
    // can't reach a later script.
    console.Flags.Clear(ConsoleFlag::RunWhole);

    if (console.GetText(1).empty()) {
        PrintError("Invalid Parameters");
        return false;
    }
    std::vector<std::string> parameters;
    // Word 0 is the command and word 1 the script. The rest are passed as text, even where they
    // are numbers.
    for (int word = 2; word < console.GetCount(); ++word)
        parameters.push_back(console.GetText(word));
    return console.MakeInterpreter() && console.Interp->StartScript(console.GetText(1), std::move(parameters), runsWhole);
}

bool Console_K::StartMemoryScript(std::string_view text)
{
    return MakeInterpreter() && Interp->StartMemoryScript(text);
}

void Console_K::StopScripts()
{
    if (Interp)
        Interp->StopAll();
    Interp = nullptr;  // the last handle check deletes it
}

std::string_view Console_K::GetCurrentScriptText() const
{
    const FileInterp_K* script = Interp ? Interp->GetScript() : nullptr;
    return script ? script->GetText() : std::string_view();
}

void Console_K::MarkInterpreterUsed()
{
    if (Interp)
        Interp->MarkUsed();
}
