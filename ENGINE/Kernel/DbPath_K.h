#pragma once

#include <string>
#include <string_view>

// Names of game data. All data lies below one folder, the data base. The engine and the data name a file in a form
// that doesn't depend on where that folder is: "DB:>MENU>FONT.TFONT" is C:\GAME\DATA\MENU\FONT.TFONT when the data
// base is C:\GAME\DATA. Other names are disk paths; '>' stands for a backslash there as well.
// Main thread only.

/// The disk path of a name. Warns of characters that not every file system has.
std::string K_ResolveDbPath(std::string_view name);

/// The data-base name of a disk path. One outside the data base is printed, and kept with '>' for its backslashes.
std::string K_PathToDbName(std::string_view path);

/// Joins a relative name to a folder, each leading "..\" climbing out of one. What isn't relative stays as it is.
std::string K_MakeDbPath(std::string_view name, std::string_view folder);

struct PathParts {
    std::string Drive;      ///< "C:"
    std::string Folder;     ///< "\GAME\DATA\"
    std::string Name;       ///< "X"
    std::string Extension;  ///< ".BIK"
};
PathParts K_SplitPath(std::string_view path);

/// The path to open for a large streamed file: a copy in the user's folder, which is made here when it is missing or
/// older, or else the file itself (false).
bool K_MirrorFile(std::string_view name, std::string& path);

/// "SetDBPath", "SetDFPath", "SetBFPath" and "EnableBF".
void K_RegisterPathCommands();
