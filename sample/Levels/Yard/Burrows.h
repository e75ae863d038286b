#pragma once

#include "Craft/Level.h"

/// Holes in the lawn, between which the stoat runs with the wick; and its family, which looks out of others beside the way home, and
/// cheers whoever comes by.
void PutBurrows(Level& yard, const std::string& runs);
