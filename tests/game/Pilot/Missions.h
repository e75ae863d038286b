#pragma once

#include "Progress/MissionRecord.h"
#include "game/Pilot/Menus.h"

class MissionTemplate_G;

// Missions of the level that is played, by names like "MISSION_GOTO1".
MissionRecord&     GetRecord(const std::string& mission);
MissionTemplate_G* FindMission(const std::string& mission);  ///< null unless it is started

/// How often the console has said so lately; with a second text, since it last said that.
int CountPrinted(std::string_view text, std::string_view since = {});

/// Leads along places in straight lines, and puts text boxes and tutorials away. It can be left and taken up again.
class Route {
public:
    explicit Route(std::vector<Goal> places) : Places(std::move(places)) {}

    /// The hands for the next frame.
    void Step(Pilot& pilot);
    bool IsDone() const { return Next == Places.size(); }

private:
    std::vector<Goal> Places;
    size_t            Next = 0;
};

/// To the route's end, or until the condition holds.
void Follow(Pilot& pilot, std::vector<Goal> places, const Pilot::Condition& isEnough = {});
/// Walks into its volume, and reads what it has to say.
void BeginMission(Pilot& pilot, const std::string& mission);
/// Follows the route, and waits for the win.
void WinMission(Pilot& pilot, const std::string& mission, std::vector<Goal> places);

/// Hands off until a dialog of that title is open, then chooses a button there. Both are numbers of texts.
void AnswerDialog(Pilot& pilot, int title, int button, float patience = 10);
/// Takes the way back out of every dialog, until it stays so.
void WaitForControl(Pilot& pilot, float patience = 15);
/// The hero goes where the stick says, and the camera with him.
bool HasControl(Pilot& pilot);
