/*
 * Runs console lines over several updates, from a queue of single lines and a stack of scripts of
 * which the top one runs. The queue is taken from its back. Each script notes in QueueBase how
 * many lines were waiting when it was added; those stay untouched until it is gone. Update runs
 * one queued line or, when none is due, goes on with the script. It deactivates itself once both
 * are empty, and a new line or script activates it again.
 */
#include "Kernel/ConsoleInterp_K.h"

#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"

#include <algorithm>
#include <utility>

ConsoleInterp_K::~ConsoleInterp_K()
{
    // Another interpreter may have taken this place, and its pointer has to stay.
    if (gData.Cons && gData.Cons->Interp == this)
        gData.Cons->Interp = nullptr;
}

void ConsoleInterp_K::Init()
{
    Manipulator_K::Init();
    SetGroup(UpdateGroup::Console);
}

// ---- Queue -------------------------------------------------------------------------------------

bool ConsoleInterp_K::PushCommand(std::string_view line, bool runsNext)
{
    if (line.size() > MaxLine || Queue.size() >= MaxQueued) {
        Console_K::PrintError("? %s: %.60s", line.size() > MaxLine ? "Line too long to wait" : "Too many lines wait",
                              std::string(line.substr(0, 60)).c_str());
        return false;
    }
    const size_t base = Scripts.empty() ? 0 : Scripts.back()->QueueBase;
    // The back runs next. Otherwise the line goes in at the script's base, to run after all that
    // is queued above it: with base 2 and five lines it lands at index 2, and three lines run
    // before it.
    Queue.emplace(runsNext ? Queue.end() : Queue.begin() + std::min(base, Queue.size()), line);
    Activate();
    return true;
}

bool ConsoleInterp_K::PushLast(std::string_view line)
{
    if (!PushCommand(line, true))
        return false;
    // Moves the new line from the back to the front: A, B, L becomes L, A, B. It now lies beneath
    // the lines of every script, so each base goes up by one to keep covering the same lines.
    std::rotate(Queue.begin(), Queue.end() - 1, Queue.end());
    for (const auto& script : Scripts)
        ++script->QueueBase;
    return true;
}

bool ConsoleInterp_K::IsQueued(std::string_view line) const
{
    return std::any_of(Queue.begin(), Queue.end(), [line](const auto& queued) { return K_StrICmp(queued, line) == 0; });
}

bool ConsoleInterp_K::RunQueuedLine()
{
    const size_t base = Scripts.empty() ? 0 : Scripts.back()->QueueBase;
    if (Queue.size() <= base)
        return false;

    // Taken off before it runs, as the command may itself change the queue.
    std::string line = std::move(Queue.back());
    Queue.pop_back();
    int depth = 0;
    K_StripComments(line, depth);
    if (!line.empty() && !gData.Cons->ExecuteLine(line, LineEcho::Queued))
        Console_K::PrintError("? StackCommand %s", line.c_str());
    // True for an empty or failed line as well: it was used up, and the script waits for the next
    // update.
    return true;
}

// ---- Scripts -----------------------------------------------------------------------------------

bool ConsoleInterp_K::StartScript(std::string_view name, std::vector<std::string> parameters, bool runsWhole)
{
    auto script       = std::make_unique<FileInterp_K>(name, std::move(parameters));
    script->RunsWhole = runsWhole;
    if (!AddScript(std::move(script)))
        return false;
    // Opened only once it is on the stack, so a refused script never starts to read its file.
    Scripts.back()->Open();
    return true;
}

bool ConsoleInterp_K::StartMemoryScript(std::string_view text)
{
    auto script       = std::make_unique<FileInterp_K>("", std::vector<std::string>());
    script->RunsWhole = true;
    script->SetText(text);
    return AddScript(std::move(script));
}

bool ConsoleInterp_K::AddScript(std::unique_ptr<FileInterp_K> script)
{
    if (Scripts.size() >= MaxScripts) {
        Console_K::PrintError("? Too many scripts inside one another: %s", script->GetName().c_str());
        return false;
    }
    script->QueueBase = Queue.size();
    Scripts.push_back(std::move(script));
    Activate();
    return true;
}

void ConsoleInterp_K::StopAll()
{
    Scripts.clear();
    Queue.clear();
}

void ConsoleInterp_K::Update(float dt)
{
    if (const FileInterp_K* script = GetScript()) {
        if (script->GetState() == FileInterp_K::State::Waiting)
            return;
        if (script->GetState() == FileInterp_K::State::Failed) {
            Console_K::PrintError("? Script %s can't be read", script->GetName().c_str());
            // The same update then goes on with what lies beneath.
            Scripts.pop_back();
        }
    }

    // A script that runs whole passes by both the hold of the console and the queued lines.
    if (Scripts.empty() || !Scripts.back()->RunsWhole) {
        if (gData.Cons->IsHeld())
            return;
        if (!RunQueuedLine())
            RunScriptLines(dt == 0);
    } else {
        RunScriptLines(true);
    }
    if (Scripts.empty() && Queue.empty())
        Deactivate();
}

void ConsoleInterp_K::RunScriptLines(bool allAtOnce)
{
    FlagSet<ConsoleFlag>& flags = gData.Cons->Flags;
    if (Scripts.empty() || flags.Has(ConsoleFlag::PauseScripts))
        return;
    if (flags.Has(ConsoleFlag::SkipUpdate)) {
        // Holds for a single call: the flag is used up, and the script goes on at the next one.
        flags.Clear(ConsoleFlag::SkipUpdate);
        return;
    }

    // Stays valid when a line adds a script, since the stack holds pointers and not the scripts
    // themselves.
    FileInterp_K& script = *Scripts.back();
    std::string   line;
    bool          goesOn = true;
    while (goesOn && script.ReadLine(line)) {
        // Empty lines cost no update; reading goes on to the next one with text.
        if (line.empty())
            continue;
        if (!gData.Cons->ExecuteLine(line, LineEcho::Script))
            Console_K::PrintError("? Line %d In %s", script.GetLineNumber(), script.GetName().c_str());

        const bool mustWait = gData.Cons->IsHeld() || flags.Has(ConsoleFlag::PauseScripts);
        if (Scripts.back().get() != &script) {  // the line started another script, which comes first
            // A script that is ready runs within this call if all lines are to run at once. One
            // still waiting for its file is left to a later update.
            if (allAtOnce && !mustWait && Scripts.back()->GetState() == FileInterp_K::State::Ready)
                RunScriptLines(true);
            return;
        }
        // A script that runs whole isn't kept here but loses that right: it goes on later as an
        // ordinary one, or is removed below if this was its last line.
        if (mustWait && !std::exchange(script.RunsWhole, false))
            return;  // even after its last line: what is queued meanwhile belongs to it
        goesOn = allAtOnce && !mustWait;
    }
    if (script.IsAtEnd())
        Scripts.pop_back();
}
