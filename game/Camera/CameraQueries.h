#pragma once

#include "Base/Maths_K.h"

#include <optional>
#include <span>

class ContactList_K;
class Node_K;
class ObjectMove_K;
class SeadZone_K;
class World_K;
struct CollisionHit_K;
struct Contact_K;

// What the camera asks of the world.

/// As long as it lives, no query finds him.
class Unseen {
public:
    explicit Unseen(ObjectMove_K& him);
    ~Unseen();
    Unseen(const Unseen&)            = delete;
    Unseen& operator=(const Unseen&) = delete;

private:
    ObjectMove_K& Him;
};

// ---- Lines of sight. Only surfaces that stop cameras count, and water never does. ----------------------------------

/// True when something is in the way.
bool TestSegment(SeadZone_K& zone, const Segment& segment, CollisionHit_K& hit);
bool TestSegment(SeadZone_K& zone, const Vec3f& from, const Vec3f& to);
/// True when the way is free, and a little to either side of it too.
bool TestSegmentFan(SeadZone_K& zone, const Vec3f& from, const Vec3f& to);
/// The end of the way, or a point just in front of what blocks it.
Vec3f ClipSegment(SeadZone_K& zone, const Vec3f& from, const Vec3f& to);
/// How far one can go that way, up to its end, and keep a margin to what blocks it.
float MeasureRoom(SeadZone_K& zone, const Segment& way, float margin);
/// A point that far from the centre, in the middle of the widest free arc; with none free, where there is the most
/// room. It is higher than the centre by `lift` for each unit of the radius.
Vec3f FindFreeDirection(SeadZone_K& zone, const Vec3f& centre, float radius, float lift);
/// Turns a way about the up axis by one angle after the other, until from its end somebody is seen whole: no wall and no
/// small thing stands before any of the points. He himself hides nothing. None: he can't be seen so from there.
std::optional<Vec3f> FindClearView(ObjectMove_K& subject, std::span<const Vec3f> points, const Vec3f& centre, const Vec3f& way,
                                   std::span<const float> turns);
/// What a sphere touches, merged into a few pushes.
bool TestSphere(SeadZone_K& zone, const Vec3f& centre, float radius, ContactList_K& contacts);
/// How a contact moves a sphere out of itself; none for one that it doesn't face or doesn't reach.
std::optional<Vec3f> GetPush(const Contact_K& contact, const Vec3f& centre, float radius);
/// What all contacts of that sphere do together.
Vec3f GetPushOut(SeadZone_K& zone, const Vec3f& centre, float radius);

// ---- Probes that found nothing rest for a twentieth of a second ----------------------------------------------------

constexpr float ProbePeriod = 0.05f;
constexpr float ProbeAtOnce = 10;  ///< a timer at this value lets its probe run in the next frame

/// True, and the timer begins again, when the probe is due.
bool IsDue(float& timer, float dt);

// ---- Camera zones --------------------------------------------------------------------------------------------------

/// What the level designer wants of a camera at some place.
struct ZoneCamera {
    Vec3f                Eye;
    float                ClearDistance = 0;  ///< how far it sees
    bool                 FixesEye      = false;
    std::optional<Vec3f> Point;  ///< to look away from
};

std::optional<ZoneCamera> QueryZoneCamera(const World_K& world, const Vec3f& position);
std::optional<Vec3f>      QueryZoneFixedEye(const World_K& world, const Vec3f& position);
float                     QueryZoneClearDistance(const World_K& world, const Vec3f& position);  ///< outside all zones: 100

// ---- Characters ----------------------------------------------------------------------------------------------------

/// The head of a character; the place of anything else.
Vec3f GetAgentLookPoint(const Node_K& node);
