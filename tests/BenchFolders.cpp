#include "OwnFolders.h"

/// Benchmarks play, save and write data: from their start on it isn't where a person's games are.
static const OwnFolders Folders;
