#pragma once

#include "Base/Maths_K.h"

#include <optional>

class Node_K;
class Player_G;

/// Who runs away looks ahead, and his pursuer is behind his back. So every few moments the pursuer's body comes up beside him, snaps
/// with a cry, and falls back: the farther ahead, and the sooner again, the nearer it is; and not at all while it is far behind.
/// That way it catches nobody, and its father, who does, stays behind. Where that leaps, from stage to stage, its body runs there.
class Lunge {
public:
    static constexpr float FarBehind = 2.3f;  ///< from there it doesn't

    /// On the side that is farther from the goal, unless that lies straight on: it never hides where he must go.
    void Step(Node_K& body, Player_G& prey, const Vec3f& goal, float dt);
    /// It has fallen over something, and comes past him head over heels: that harms nobody, and he sees it.
    void Tumble() { Tumbling = Time; }
    bool Tumbles() const { return Tumbling.has_value(); }
    /// Over who is caught, for as long as that is seen: it pecks at him, jumps up and down on him, or dances on him.
    void                 Gloat(Node_K& body, Player_G& prey, int way, float dt);
    static constexpr int WaysToGloat = 3;
    /// It runs home from where it is.
    void ComeFrom(const Node_K& body);
    /// The body is where its father is, at once.
    void BreakOff(Node_K& body);

private:
    void Follow(const Node_K& father, float dt);
    void Begin(float side, float lead);
    void Snap(const Node_K& body, Player_G& prey) const;
    void Place(Node_K& body, const Vec3f& prey, const Vec3f& ahead) const;

    float Rest  = 0;  ///< seconds until the next one may begin
    float Time  = 0;  ///< seconds since this one began
    float Reach = 0;  ///< how far ahead of his prey it snaps
    float Side  = 0;  ///< 1 or -1; 0 between two lunges
    float Span  = 0;  ///< the room that its wings need on that side

    std::optional<float> Tumbling;  ///< since that time of this one, or the next

    std::optional<Vec3f> Home;    ///< of its father, a moment ago
    Vec3f                Behind;  ///< so far from there it still is
};
