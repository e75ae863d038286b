#pragma once

#include "Craft/Level.h"

/// One hen won't leave her perch while the condition holds. Once the motions begin that this answers, she flutters up for long enough to
/// jump; a second time for longer, and then she flies off for good. Whoever jumps at her too early is back on the perch before hers at
/// once, and that costs no heart.
std::vector<std::string> PutStubbornHen(Level& yard, const Vec3f& perch, const Vec3f& lastBefore, const std::string& staysWhile,
                                        const std::string& goneOnce);
