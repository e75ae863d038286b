#pragma once

// What tells the player where the story goes on.

#include "Craft/Scene.h"
#include "Pieces/Quest.h"
#include "Vocabulary/Anims.h"

#include <optional>

// A node is there, or gone, while a condition holds: "M_RUNNING MISSION_CHASE2", "M_WON #YARD#MISSION_TUTORIAL1".
Spot ShowWhile(Spot thing, const std::string& condition);
Spot HideWhile(Spot thing, const std::string& condition);

/// A hint that speaks of something is silent once that is taken, or has gone.
Spot TellUntilGone(Spot hint, const std::string& node);

/// Unseen: shows its text over the picture once, when he enters the box between one task's end and another's.
Spot PutReminder(Spot in, const Vec3f& place, const Vec3f& size, int text, const Quest& from, const Quest& until);

/// His nose leads there for as long as the node of that name is in the world.
Spot PutScentOf(Spot in, const Vec3f& place, const std::string& node);

/// A scene of one travelling shot and one line. Answers its name, for a mission's "RTCAFTERCLOSE".
/// An object that isn't in the world yet may be named: it is shown where the shot ends.
/// A figure needs an animation. The hero stays where he is, or stands where he is told. He looks there, or where his own way goes on.
std::string AddGlimpse(Level& level, const std::string& name, const Scene::View& from, const Scene::View& to, int text,
                       const std::string& object = "", const std::optional<Vec3f>& stands = {}, const std::optional<Vec3f>& faces = {},
                       std::optional<Anim::Id> animation = {});

/// A scene of one still shot without words, for an event's "PLAYRTC" or after a mission: what he has just set going out of his sight.
/// The object is shown where it looks. He has the same view after it as before.
std::string AddGlance(Level& level, const std::string& name, const Scene::View& view, float seconds, const std::string& object = "");
