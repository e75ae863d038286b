#pragma once

#include "Craft/Level.h"

/// One hen won't leave her perch while the condition holds, but now and then she flutters up. Whoever jumps at her too early is chased down
/// to the foot of the first perch, and that costs no heart. She is gone before the film that his success begins.
void PutStubbornHen(Level& yard, const Vec3f& perch, const Vec3f& firstPerch, const std::string& staysWhile, const std::string& film);
