#pragma once

#include <string>

/// All that is spoken: the hero's calls, and every line in the folder's TRTEXT that ends in "// voice: NAME".
bool WriteVoices(const std::string& folder);
