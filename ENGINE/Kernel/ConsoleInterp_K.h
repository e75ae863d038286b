#pragma once

#include "Kernel/FileInterp_K.h"
#include "Kernel/Manipulator_K.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

/// Runs queued console lines and console scripts, one line each frame.
///
/// A script that is started by a line of another one runs to its end before the other goes on; lines that it queues
/// run before its own next line, and lines queued before it started wait for its end.
class ConsoleInterp_K : public Manipulator_K {
public:
    static constexpr size_t MaxLine    = 1023;
    static constexpr size_t MaxQueued  = 2048;
    static constexpr size_t MaxScripts = 64;  ///< inside one another

    ~ConsoleInterp_K() override;
    void Init() override;
    void Update(float dt) override;

    // False, and a printed line, when there is no room.
    bool PushCommand(std::string_view line, bool runsNext);
    bool PushLast(std::string_view line);  ///< also waits for the scripts that run
    bool StartScript(std::string_view name, std::vector<std::string> parameters, bool runsWhole);
    bool StartMemoryScript(std::string_view text);

    void StopAll();  ///< forgets scripts and waiting lines

    int  GetQueuedCount() const { return static_cast<int>(Queue.size()); }
    bool IsQueued(std::string_view line) const;
    /// The innermost script, or null.
    const FileInterp_K* GetScript() const { return Scripts.empty() ? nullptr : Scripts.back().get(); }

private:
    bool AddScript(std::unique_ptr<FileInterp_K> script);
    bool RunQueuedLine();
    void RunScriptLines(bool allAtOnce);

    std::vector<std::string>                   Queue;    ///< the last one runs next
    std::vector<std::unique_ptr<FileInterp_K>> Scripts;  ///< the innermost is the last
};
