#pragma once

/// What the hero gets hold of: with his hands on the ground, or out of a jump.
enum class Reachable { None, Load, Event, Rope, Perch, Pole, Wall, Bumper, Ball, Count };
