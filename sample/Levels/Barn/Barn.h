#pragma once

#include <string>

/// MB, the Malt Barn, and its music. False when a file can't be written.
bool WriteBarn(const std::string& folder);
