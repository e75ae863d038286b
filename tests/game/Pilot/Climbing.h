#pragma once

#include "game/Pilot/Pilot.h"

// How the pilot balances, swings, climbs and slides. Each goes in a straight line from where he is.

/// Jumps towards the goal, and catches the rope, beam, pole, wall or perch that lies that way. Ends when he has it.
void JumpOnto(Pilot& pilot, const Goal& goal);
/// Along a rope or a beam, keeping his balance, until he is at the goal or has stepped off the end and stands.
void BalanceTo(Pilot& pilot, const Goal& goal, float within = 0.06f);
/// Lets go of a pole, turning first when the goal is behind him. Ends on the next pole, or on the ground.
void SwingTo(Pilot& pilot, const Goal& goal);

/// What is left on him of things that he held, rode or slid down. Empty when he is on his own feet, as he began.
std::string GetLeftovers(const Pilot& pilot);

/// Runs at the ledge that lies towards the goal, jumps twice, and ends standing on it.
void ClimbLedgeTo(Pilot& pilot, const Goal& goal);
/// The same for a wall that can be climbed.
void ClimbWallTo(Pilot& pilot, const Goal& goal);

/// Jumps onto the spring or catapult nearby, works it, and steers through the air until he is on the ground.
void SpringTo(Pilot& pilot, const Goal& spring, const Goal& goal);
/// Onto a slide and down it, steering towards the goal, until he is near that or the slide has ended.
void GlideTo(Pilot& pilot, const Goal& goal, float within = 0.5f);
