#pragma once

// What missions reach for again and again. Pointers are null while there is no such thing.

#include "Base/Name_K.h"

#include <string>

class Agent_K;
class CreaturesMove_G;
class Game_K;
class IT_COLLECT_G;
class MissionVolumeAgent_G;
class Node_K;
class PageCollect;
class RtcAgent_K;
struct CutSceneCue;
struct MissionPath;
struct MissionRecord;
struct Vec3f;

// The first player.
CreaturesMove_G* GetHeroMover();
Node_K*          GetHeroNode();
void             ResetHeroCamera();
/// He turns to where his way leads on, and is seen from behind.
void ShowHeroHisWay();
void OfferHeroTalk(Name_K event);
/// For a film of his arrival: his raft drifts on in the middle of the way, and not stern first, whatever has turned it before.
void SendHeroRaftAlong(const MissionPath& path);

/// Name of the object that a node shows; 0 for none.
Name_K GetObjectName(const Node_K* node);
/// An unknown one is printed: no line that names it would bring the picture back.
bool IsCharacter(const std::string& name);
/// The first value of that define of a node; empty without one.
std::string GetDefineText(const Node_K* node, std::string_view key);
/// The place is in a volume's first box.
bool IsInBoxOf(const Node_K& volume, const Vec3f& place);
/// How much wins a mission: what the "GOAL" of its volume says, else the usual number.
int GetGoal(const Node_K* volume, int usual);
/// The number behind a key of its.
float GetDefineNumber(const Node_K* volume, std::string_view key, float usual);
/// In a game that is played for its time: the first of those behind its volume's "TOBEAT" that he hasn't beaten yet, then his own best.
/// 0: none yet.
float GetTimeToBeat(const MissionRecord& game);
/// It is one of "TOBEAT".
bool AwaitsFirstFastRun(const MissionRecord& game);
/// Who is faster than one of "TOBEAT" for the first time gets points for it. To be asked before his time is entered.
bool EarnPointsForTime(const MissionRecord& game);
/// Of the world of the level that is played; empty without one.
std::string GetCurrentWorldName();

/// The console waits until the player has closed it.
void QueueTextBox(int text);
/// With a node, the page points at it.
void ShowCountOn(PageCollect& page, int count, int total, const Node_K* target = nullptr);
/// What such things are good for, or how to find more ("FIRSTFIND text" on the mission, or on the thing itself): once in a game, and not
/// to who races.
void TellAboutFirst(const Node_K* kind, const IT_COLLECT_G& item);
/// All are found.
void EndTellingAboutFirst(const Node_K* volume);
/// The first three icons of the volume.
void ShowIconsOn(PageCollect& page, const MissionVolumeAgent_G& volume);

/// Bands, darkness and a guard of the fade are only for a cut-scene that will come: it takes them away.
bool        WillBePlayed(const CutSceneCue& scene);
bool        PlayLevelScene(const CutSceneCue& scene);  ///< false: none will come
RtcAgent_K* FindCutSceneAgent(const Game_K* game, Name_K cutScene);

/// For who waits for a cut-scene that may never come: it isn't declared, its file is missing, or cut-scenes are off.
class SceneWatch {
public:
    /// True once neither a cut-scene nor the console has been at work for a while.
    bool IsInVain(float dt);

private:
    float IdleTime = 0;
};
