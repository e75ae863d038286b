#pragma once

#include "game/Pilot/Pilot.h"

/// From where he stands, jumps for the raft of that name and sits down on it.
void BoardRaft(Pilot& pilot, const Goal& raft = "V_RAFT");
/// Until he is near it; the stick is let go there. With hard he keeps stroking.
void PaddleTo(Pilot& pilot, const Goal& goal, bool hard = false, float within = 0.3f);
/// From place to place, until the condition holds.
void PaddleAlong(Pilot& pilot, const std::vector<Vec3f>& way, const Pilot::Condition& isEnough, bool hard = true);
/// Jumps off, steers there, and stands. Only near a jetty does the stick count.
void LeaveRaftFor(Pilot& pilot, const Goal& goal);

/// Walks up to the ball of that name, and jumps onto it.
void MountBall(Pilot& pilot, const Goal& ball = "IT_FLEECE");
/// Passes it, and lets go of the stick.
void RollTo(Pilot& pilot, const Goal& goal, float within = 0.15f);
/// Jumps off that way, and stands.
void LeaveBall(Pilot& pilot, const Vec3f& direction);
