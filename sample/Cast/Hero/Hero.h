#pragma once

#include "Craft/Repertoire.h"

// The hero: a small desert jumper with big ears, a tufted tail and a neckerchief. He is 0.2 units high, looks along z
// and stands on the ground at the origin.

/// DATAS\P_PAKO, and a file for each of those who share his body. False when one can't be written.
bool WriteHeroes(const std::string& folder);

writer::Skeleton MakeHeroSkeleton();
/// Without movements.
Figure MakeHeroBody(const Vec3f& neckerchief, bool isGrey = false);

// Poses that many movements begin or end with.
Pose Standing();
Pose WalkAt(float phase);
Pose RunAt(float phase);
Pose FallAt(float phase);
Pose Tucked();    ///< in the air, legs pulled up below the body
Pose Reaching();  ///< in the air, legs stretched out to meet the ground
Pose Squatting();
Pose Stooping(float shake);  ///< half-way up; he shakes himself from the head to the tail, from -1 to 1
/// By both hands from a bar that lies across in front of him; turned about the upright, and swung forward around the bar.
Pose HangingFrom(const Vec3f& bar, float turn = 0, float swing = 0);
/// The same pose in another place, feet and all.
Pose Shifted(Pose pose, const Vec3f& way);

/// A blend leads straight to the pose that the animation has at its end. So it is kept short for his gaits,
/// and for all that he does only once.
writer::Animation& Briskly(writer::Animation& animation);

/// Yawns, lies down, and sleeps for so many breaths. On a raft he hasn't much time, and is in the middle of his yawn.
writer::Animation DozeOff(int breaths, bool isOnRaft = false);

/// Between his feet: it carries nothing, and the camera follows it.
inline constexpr char GroundBone[] = "SOL";
/// A sound that his animations ask for by name.
inline constexpr char LungeSound[] = "HERO_LUNGES";
writer::Sound         MakeLunge();

// What he can do and what it sounds like, family by family.
void TeachOnFoot(Repertoire& hero);
void TeachDash(Repertoire& hero);
void TeachCarrying(Repertoire& hero);
void TeachSniffing(Repertoire& hero);
void TeachSteps(Repertoire& hero);
void TeachHurt(Repertoire& hero);
void TeachBeingCaught(Repertoire& hero);
void TeachPunch(Repertoire& hero);
void TeachBalancing(Repertoire& hero);
void TeachClimbing(Repertoire& hero);
void TeachSliding(Repertoire& hero);
void TeachRiding(Repertoire& hero);
void TeachPanel(Repertoire& hero);
