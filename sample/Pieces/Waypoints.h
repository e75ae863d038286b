#pragma once

#include "Craft/Level.h"
#include "Vocabulary/States.h"

#include <optional>

// Places that notice the hero, and things that follow his progress. Sizes are those of a box that stands on the place.

/// A post whose pennant goes up. After a fall he comes back here, with that heading. One that stands ahead is for a race, and stops
/// nobody.
Spot            PutCheckpoint(Spot in, const Vec3f& place, float heading = 0, float width = 1, float postAhead = 0);
constexpr float SaveSlabRadius = 0.22f;
/// A round of stones with a lantern: who comes to stand on it is asked whether to save.
Spot                 PutSavePoint(Spot in, const Vec3f& place);
inline constexpr int AboutSaving = 1012;  ///< a text for a sign beside it
/// An arch that leads to another level, to the start there that has the name of the arrival.
/// Define "WITHMENU" on it to have him asked first.
Spot PutExit(Spot in, const Vec3f& place, float heading, const std::string& level, const std::string& arrival = "");
/// The same without an arch, before a door that is there.
Spot PutDoorOut(Spot in, const Vec3f& place, float heading, const std::string& level);

/// Unseen. Shows a text, unless that is 0, and starts animations; once, unless "ALWAYS_ACTIVE" is defined on it. Who has been in
/// the state knows what a text that is told once has to say.
Spot PutEvent(Spot in, const Vec3f& place, const Vec3f& size, int text, const std::vector<std::string>& anims = {},
              State knownFrom = State::Init);
/// Defines for an event: its text stands over the picture, and is told once, to who has never been in the state. It goes when he
/// has left.
inline const std::string ToldOnce = "INGAME_TEXT_NO_DORVAUX;TEXT_ONLY_HERE;TEXT_ONCE;ALWAYS_ACTIVE";
/// Also to who stops before the event's place, or strikes there.
inline const std::string ToldOnSign = ToldOnce + ";TEXT_ON_SIGN";
/// What a signpost says, and the icon on its board; without one it has writing.
struct Sign {
    Sign(int text) : Text(text) {}
    Sign(const char* icon, int text) : Icon(icon), Text(text) {}

    std::string Icon;
    int         Text;
};
/// A signpost: tells its text to who comes by for the first time and has never been in the state, in which he would know; and to
/// who stops before it, or strikes there. With a way, who comes by must head there, to have before him what it is about.
Spot PutHint(Spot in, const Vec3f& place, float heading, const Sign& sign, State knownFrom = State::Init, std::optional<float> way = {});

/// Beside a gate, which opens on a condition: what the sign says to who asks changes with it.
Spot PutGateHint(Spot in, const Vec3f& place, float heading, const Sign& shut, int openText, const std::string& opensWhen);

/// A field gate across z, gone while a condition holds: "M_WON #YARD#MISSION_TUTORIAL1", "L_OPEN MB".
Spot PutGate(Spot in, const Vec3f& place, float heading, const std::string& goneWhen, float width = 0.7f);
/// Of a gate that opens on a condition: its leaf swings open while that scene plays, by so many radians, and stands so from then on.
/// Answers the open one.
Spot PutOpeningLeaf(Spot in, const Vec3f& place, float heading, const std::string& opensWhen, float width, const std::string& scene,
                    float swing);
/// One that swings open towards whoever comes to it, and stands open from then on.
Spot PutSwingingGate(Spot in, const Vec3f& place, float heading, const std::string& opensWhen, float width);
/// A node is there only once something is unlocked: "ABILITY LONGJUMP".
void ShowWhenUnlocked(Spot thing, const std::string& unlock);

/// A door across z that slides up for enemies with "OPEN_SAS", and for nobody else. Answers what slides.
Spot PutAirlock(Spot in, const Vec3f& place, float heading = 0);
/// Characters in it are lit in that colour, whatever the ground is. They keep it until they enter another one: put a
/// large one around it, of which the smaller counts.
Spot PutLightVolume(Spot in, const Vec3f& place, const Vec3f& size, const Vec3f& color);
