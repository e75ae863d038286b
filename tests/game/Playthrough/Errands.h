#pragma once

// What the walkthroughs of all levels do on their way.

#include "Pieces/Stash.h"
#include "Progress/SaveImage.h"
#include "game/Pilot/Missions.h"

bool IsIn(std::string_view level);
bool IsWon(const std::string& mission);
/// One that starts by itself; reads what it has to say.
void AwaitMission(Pilot& pilot, const std::string& mission);
/// With a picture every few seconds.
void Watch(Pilot& pilot, const std::string& scene);
/// Puts the result away, and watches the scene that follows a mission.
void WatchWhatFollows(Pilot& pilot, const std::string& scene);

/// Where to? The radar's mark must lead to what he does next, and "What to do" must speak of it in those words.
void AskTheWay(Pilot& pilot, const Goal& goal, const std::string& task);
void ReadWhatToDo(Pilot& pilot, const std::string& task);
/// His nose must lead there, too. Answers places along its trail.
std::vector<Goal> SniffOut(Pilot& pilot, const Goal& goal, const std::string& task);
/// Walks along that trail, until the goal is a few steps away.
void FollowNose(Pilot& pilot, const Goal& goal, const std::string& task);

/// From a place, up one top after the other.
void Hop(Pilot& pilot, const Goal& from, std::initializer_list<Goal> tops);
/// Breaks it, and takes the star that jumps out.
void Smash(Pilot& pilot, const Stash& stash);
/// Along the way, and wins the level's hunt; else he tells where stars are left.
void TakeLastStar(Pilot& pilot, std::vector<Goal> way);

/// For the next frame: down the peat slide on one of its ways, past what stands there and over what he can jump.
void  SlideAlong(Pilot& pilot, Vec3f (*way)(float z));
void  JumpInTime(Pilot& pilot);
Vec3f OnBoldWay(float z);  ///< the one that leaps over the bog

/// Steps into the round of stones, and answers yes.
void SaveAt(Pilot& pilot, const Vec3f& lantern);
/// A mission was won: waits for its dialog, and chooses to save there. A game that wasn't begun at the title has no place for that.
void SaveAndGoOn(Pilot& pilot);

/// As from the title.
void GoOnWith(Pilot& pilot, const SaveImage& saved);

/// For the set-up of a test: the story is so far, and he stands there.
void SkipTo(Pilot& pilot, const Vec3f& place, const std::vector<const char*>& won = {});
