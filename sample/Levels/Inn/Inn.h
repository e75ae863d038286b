#pragma once

#include <string>

/// KN, the Knowe Inn: the last level, with its scenes and its music. False when a file can't be written.
bool WriteInn(const std::string& folder);
