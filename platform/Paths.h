#pragma once

#include <string>
#include <string_view>

namespace platform {

/// The real path of a path in the engine's form; empty when it leads to none of the places that the engine knows:
///
///     C:\GAME\ and relative names    the working folder, where the game data lie
///     C:\USER\                       the user's data folder (saved games, caches)
///     C:\TEMP\                       a temporary folder of this user
///     ...\LIBPC_COMMON\SHADERS\      the shader sources that come with the program
///
/// '\', '/' and '>' separate; letter case doesn't matter for what exists, and is kept for what doesn't.
/// ".." stops at the top of its place.
std::string RealPath(std::string_view path);

/// The whole real path of a file that the user has named, in the system's form or in the engine's; empty when there is none.
std::string FindNamedFile(std::string_view name);

// The folders behind the places, as real paths without a separator at the end.
std::string UserFolder();
std::string ConfigFolder();
std::string TempFolder();
std::string ProgramFolder();  ///< where the running program and what comes with it lie

}  // namespace platform
