#include "Bench.h"

#include "OwnFolders.h"

#include <unistd.h>

/// Benchmarks play, save and write data: from their start on it isn't where a person's games are.
static const OwnFolders Folders;

static std::FILE* TakeStandardOutput()
{
    std::FILE* const results = fdopen(dup(STDOUT_FILENO), "w");
    std::setvbuf(results, nullptr, _IOLBF, BUFSIZ);
    dup2(STDERR_FILENO, STDOUT_FILENO);
    return results;
}

std::FILE* const Results = TakeStandardOutput();
