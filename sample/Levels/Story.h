#pragma once

#include "Pieces/Quest.h"

/// What there is to do, in the order of the story: each names what it comes after. Without that, it is open as soon as its level is.
namespace Story {

inline constexpr Quest Breakfast{ "YARD", MissionType::Tutorial, 1 };
inline constexpr Quest NewWick{ "YARD", MissionType::Container, 1, &Breakfast };
inline constexpr Quest Race{ "YARD", MissionType::TimeCount, 1, &Breakfast };
inline constexpr Quest StrayChicks{ "YARD", MissionType::Colony, 1 };

inline constexpr Quest ClearNose{ "MB", MissionType::Tutorial, 5 };
inline constexpr Quest Vermin{ "MB", MissionType::Switch, 1, &ClearNose };
inline constexpr Quest Ram{ "MB", MissionType::Switch, 2, &Vermin };
inline constexpr Quest Sacks{ "MB", MissionType::Switch, 3, &Ram };
inline constexpr Quest OilPress{ "MB", MissionType::ControlPanel, 1, &Sacks };
inline constexpr Quest LampOil{ "MB", MissionType::Switch, 4, &OilPress };

inline constexpr Quest Cairns{ "SW", MissionType::Goto, 1 };
inline constexpr Quest PeatSlide{ "SW", MissionType::Glissade, 1, &Cairns };
inline constexpr Quest Panes{ "SW", MissionType::CollectTrigger, 1, &PeatSlide };
inline constexpr Quest Raft{ "SW", MissionType::Raft, 1, &Panes };
inline constexpr Quest Dream{ "DREAM", MissionType::Dream, 1 };

inline constexpr Quest Lessons{ "KN", MissionType::PreMorventiMaking, 1 };
inline constexpr Quest Soup{ "KN", MissionType::CookingSoupYesNo, 1 };  ///< the lessons open it
inline constexpr Quest Orders{ "KN", MissionType::CookingMorventi, 1, &Soup };
inline constexpr Quest Feast{ "KN", MissionType::MorventiMaking, 1, &Orders };
inline constexpr Quest Gander{ "KN", MissionType::Chase, 2, &Feast };
inline constexpr Quest Beacon{ "KN", MissionType::Switch, 1, &Gander };

// For several players: while they run, no way leads out.
inline constexpr Quest YardPlums{ "YARD", MissionType::CollectTrigger, 2 };
inline constexpr Quest BarnPlums{ "MB", MissionType::CollectTrigger, 1 };

// Games of the shop.
inline constexpr Quest Potatoes{ "KN", MissionType::CuttingPotatoes, 1 };
inline constexpr Quest Dishes{ "KN", MissionType::CookingPlate, 1 };
inline constexpr Quest CubsCake{ "KN", MissionType::CookingCake, 2 };

/// The text that "What to do" says before a task, and who comes back to a saved game reads at once. A reminder on the way has the same
/// one, and is no news then.
int GetBriefing(const Quest& until);

}  // namespace Story

/// The console script that tells the game of all this: what opens a level, what counts as progress, what "What to do" says.
bool WriteStory(const std::string& folder);
