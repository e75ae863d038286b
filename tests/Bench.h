#pragma once

#include <cstdio>

/// The standard output of a benchmark, for its results alone: what the game and its libraries print there goes to
/// standard error instead.
extern std::FILE* const Results;
