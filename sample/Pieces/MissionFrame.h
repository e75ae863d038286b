#pragma once

// What the pieces of all missions are made of.

#include "Craft/Bearings.h"
#include "Craft/Level.h"
#include "Pieces/Quest.h"
#include "Vocabulary/MissionRules.h"

#include <optional>
#include <sstream>

/// What holds for a mission: one rule with its words and numbers, { Rule::Goal, 6 }, or several of them.
class Rules {
public:
    Rules() = default;
    Rules(std::initializer_list<Rules> several)
    {
        for (const Rules& rules : several)
            Text += (Text.empty() || rules.Text.empty() ? "" : ";") + rules.Text;
    }
    template <class... Words>
    Rules(MissionRule rule, const Words&... words)
    {
        std::ostringstream line;
        line << static_cast<const char*>(rule);
        ((line << ' ' << words), ...);
        Text = line.str();
    }

    operator const std::string&() const { return Text; }

private:
    std::string Text;
};

/// Once it is won, the game is saved without a question. Who has no place for it yet is asked as ever.
inline const Rules SavesByItself{ Rule::SavesByItself, 7119 };

/// What a level says about one of its missions.
struct Terms {
    std::optional<Quest> Task{};       ///< of the story: it has its number, and what it comes after
    int                  Number = 1;   ///< else: among the level's missions of the type
    std::string          After{};      ///< opens when that is won: "MISSION_GOTO1", or with its level, "YARD MISSION_GOTO1"; empty: always
    std::string          Defines{};    ///< its Rules, beside those of its piece
    int                  Text  = 0;    ///< tells what to do, in place of the piece's own words; below 0: nothing does
    int                  Title = 0;    ///< a text that names it, in place of its type's
    std::optional<float> Time{};       ///< seconds of its limit in the hardest game, in place of the piece's own
    int                  Price  = -1;  ///< in the shop; 0: it is everybody's
    bool                 IsPart = false;  ///< of another mission, which opens it and has the result menu
    /// More of the goal at a flag, as seen from there: who runs past the flag through a door is there, too.
    std::vector<writer::CollisionVolume::Box> Beyond{};
    std::optional<Vec3f>                      Flag{};  ///< where it stands, from the goal: beside it unless told

    /// Where it begins, too, as seen from its ring: at what it is about.
    std::vector<writer::CollisionVolume::Box> AlsoAt{};

    int GetNumber() const { return Task ? Task->Number : Number; }
};

/// As good as round, for who touches it only from within that reach: he feels it with his girth, all around.
std::vector<writer::CollisionVolume::Box> MakeRoundBoxes(float reach, const Vec3f& place = {});

/// What a piece says about its mission.
struct MissionKind {
    MissionType              Type;
    std::string              Defines{};
    int                      Text = -1;
    std::vector<std::string> Icons{};  ///< the first one stands beside the text
    std::array<float, 12>    Parameters{};
    float                    Heading = 0;  ///< of its node
    Vec3f                    Offset{};     ///< of its node from the ring, as its sons count
    float                    RingRadius = 0.22f;
};

/// The volume, declared to the game and named "MISSION_<type><number>". Unless the mission starts by itself, a marker
/// turns above a ring on the ground, and the hero starts it by walking in. Its sons count from the place, unturned.
Spot PutMission(Spot in, const Vec3f& place, const MissionKind& kind, const Terms& terms);

/// Its words stand on a page of rules, not in a text box: a game that is bought or played for a cup shows only those.
Spot PutMissionWithRules(Spot in, const Vec3f& place, const MissionKind& kind, Terms terms, const std::string& picture);

/// A node comes and goes with the mission's marker; but it stays for one that can be played again.
Spot ShowWhileOffered(Spot thing, Spot mission);

/// Where the hero is put when it starts, looking to another place.
Spot PutStartPoint(Spot mission, const Vec3f& place, const Vec3f& towards);
/// An unseen end volume, named "GOAL". Who steps into a narrow one stands at the place itself.
inline constexpr float NarrowGoal = 0.14f, WideGoal = 0.5f, UseGoal = 1.3f;  ///< the last around what he can't walk into
Spot                   PutGoal(Spot mission, const Vec3f& place, float width = WideGoal);
/// One around a flag: he has come to it, from whichever side.
Spot PutGoalAtFlag(Spot mission, const Vec3f& place, float reach, const Terms& terms = {});
/// A son that does nothing but link the nodes, at most twelve.
Spot PutLinks(Spot mission, const std::string& name, const std::vector<Spot>& nodes);
/// Stops nobody. Its pole may begin below the place.
Shape MakeFlag(const Vec3f& color, float below = 0);
Spot  PutFlag(Spot in, const Vec3f& place, const Vec3f& color, float below = 0);

inline constexpr Vec3f GoalColor{ 1, 0.8f, 0.15f }, WaypointColor{ 0.25f, 0.5f, 0.95f };

/// Where a mission lies that nobody is to walk into: so far below what the radar is to point at.
inline constexpr Vec3f Below{ 0, -10, 0 };

/// Numbers of the missions' words.
namespace MissionText {
enum : int {
    Colony = 1000,
    Harvest,
    Sweep = 1004,
    Cairns,
    Lap,
    Match,
    HowToFollow,
    FirstStar,
    FirstChick,
    AskToRace,
    StopToRace = 1013,
    AllHome,

    FirstErrand = 1020,  ///< one for each kind, in their order

    Glide = 1040,
    Chase,
    Raft,
    Dream,
    Lessons,
    Rush,
    Trial,
    AboutClock,
    RaftKeys,
    RaftOnceMore,
    CookKeys,
    GlideKeys,
    CaughtInFlight,
    FirstGoldenPlum = 1056,
    CaughtForFree,
    MatchKeys       = 1071,
    CaughtUnderfoot = 1074,
    CaughtInADance,
    GanderAhead,
    GanderTrips,
    ScramblesOver,
    OutOfHearts,
};
}
