// Contacts and links correct velocities, one impulse after the other, until the corrections are small.

#include "Physics/PhysicObj_G.h"

#include "Agents/Agent_K.h"

#include <algorithm>

namespace {

// A negative absorption rules a contact out, whatever its depth.
bool IsLive(const PhysicContact& contact)
{
    return contact.Depth > 0 && contact.Material.Absorption >= 0;
}

// Without another body, the far side counts as standing still.
inline Vec3f GetRelativeVelocity(const PhysicState& motion, const PhysicContact& contact)
{
    const Vec3f own = motion.GetPointVelocity(contact.Point);
    return contact.Other ? own - contact.Other->Motion.GetPointVelocity(contact.Point) : own;
}

// This goes one way, so NoteImpact asks it twice with the bodies swapped. Both need an Owner.
bool Scrapes(const PhysicObj_G& scraper, const PhysicObj_G& scraped)
{
    return scraper.Owner->Kind.Has(AgentKind::Scraper) && scraped.Owner->Kind.Has(AgentKind::Scraped);
}

}  // namespace

// ---- Impulses: inline, since they run up to forty times for each contact -------------------------------------------

inline PhysicContact::Lever PhysicObj_G::GetLever(const Vec3f& arm, const Vec3f& direction) const
{
    // Turn is the spin that a unit impulse along the direction would add. It depends on the world
    // inertia, so UpdateWorldInertia must have run for the present orientation.
    return { arm, InverseInertia.Transform(arm.Cross(direction)) };
}

// The speed that a unit impulse gives the point along the direction. With a mass of 2 and an arm
// parallel to the direction, nothing turns and the answer is 0.5.
inline float PhysicObj_G::GetMobility(const PhysicContact::Lever& lever, const Vec3f& direction) const
{
    return InverseMass + lever.Arm.Cross(direction).DotProduct(lever.Turn);
}

inline void PhysicObj_G::ApplyImpulse(const PhysicContact::Lever& lever, const Vec3f& direction, float impulse)
{
    Motion.Velocity += direction * (impulse * InverseMass);
    Motion.Spin += lever.Turn * impulse;
}

// The change is in the relative speed of the two along the direction, and the impulse is shared by
// mobility. With masses 1 and 3, arms parallel to the direction and a change of 2, the impulse is
// 2 / (1 + 1/3) = 1.5: one body gains 1.5, the other loses 0.5.
inline void PhysicObj_G::PushApart(PhysicObj_G* other, const Vec3f& arm, const Vec3f& otherArm, const Vec3f& direction, float change)
{
    const PhysicContact::Lever lever = GetLever(arm, direction);
    if (!other)
        return ApplyImpulse(lever, direction, change / GetMobility(lever, direction));

    const PhysicContact::Lever otherLever = other->GetLever(otherArm, direction);
    const float                impulse    = change / (GetMobility(lever, direction) + other->GetMobility(otherLever, direction));
    ApplyImpulse(lever, direction, impulse);
    other->ApplyImpulse(otherLever, direction, -impulse);
}

// ---- Contacts ------------------------------------------------------------------------------------------------------

void PhysicObj_G::SolveContacts()
{
    constexpr int   mostPasses = 20;
    constexpr float enough     = 0.01f;  // metres a second

    // The live contacts are packed to the front, but the list keeps its count. What lies behind
    // the span is left over and must not be read as contacts.
    const std::span live(Contacts.begin(), std::remove_if(Contacts.begin(), Contacts.end(), std::not_fn(IsLive)));
    for (PhysicContact& contact : live)
        PrepareContact(contact);
    // Each impulse upsets contacts solved before it, so the passes repeat until the largest
    // correction is small or the passes run out.
    for (int pass = 0; pass < mostPasses; ++pass) {
        float change = 0;
        for (const PhysicContact& contact : live) {
            // Friction goes first, because its grip comes from the speed of approach, which
            // ResolveContact takes away.
            change = K_MaxFloat(change, ResolveFriction(contact));
            change = K_MaxFloat(change, ResolveContact(contact));
        }
        if (change < enough)
            break;
    }
}

// Levers and effective mass are worked out once, as the passes change velocities but no positions
// or orientations.
void PhysicObj_G::PrepareContact(PhysicContact& contact)
{
    Touched.Anything = true;
    contact.OwnLever = GetLever(contact.Point - Motion.Position, contact.Normal);
    float mobility   = GetMobility(contact.OwnLever, contact.Normal);
    if (const PhysicObj_G* const other = contact.Other) {
        contact.OtherLever = other->GetLever(contact.Point - other->Motion.Position, contact.Normal);
        mobility += other->GetMobility(contact.OtherLever, contact.Normal);
    }
    contact.EffectiveMass = 1 / mobility;
}

/// It takes no more from the sliding than its share of the speed at which the two meet. Answers the change.
float PhysicObj_G::ResolveFriction(const PhysicContact& contact)
{
    const Vec3f velocity = GetRelativeVelocity(Motion, contact);
    const float grip     = contact.Material.Friction * -contact.Normal.DotProduct(velocity);
    // Bodies that already part have no grip, so friction acts just while they approach.
    if (contact.Material.Friction <= 0 || grip <= 0)
        return 0;
    // The surface term bends the direction of the sliding, while the amount is still taken from
    // the real velocity.
    const Vec3f seen  = velocity + contact.SurfaceTerm;
    const Vec3f along = seen - contact.Normal * contact.Normal.DotProduct(seen);
    // Without any sliding there is no direction to divide out. The negated test also turns away a
    // value that isn't a number.
    if (!(along.GetNorm2() > K_Epsilon))
        return 0;
    const Vec3f sliding = along * (1 / std::sqrt(along.GetNorm2()));
    // With friction 0.5 and an approach of 2, the grip is 1. A slide of 3 is then slowed by 1 and
    // goes on at 2.
    const float change  = K_Clamp(-sliding.DotProduct(velocity), -grip, grip);
    // The prepared levers are for the normal, so just their arms are of use here.
    PushApart(contact.Other, contact.OwnLever.Arm, contact.OtherLever.Arm, sliding, change);
    return std::abs(change);
}

/// Along the normal: the bounce, and a speed that takes them out of each other. Answers the change.
float PhysicObj_G::ResolveContact(const PhysicContact& contact)
{
    constexpr float allowedDepth = 0.001f;
    constexpr float mostPull     = 0.02f;  // what parts slower than this is held back, which keeps a pile quiet

    const float parting = contact.Normal.DotProduct(GetRelativeVelocity(Motion, contact));
    // The sign is turned, so that an approach counts as a positive speed.
    NoteImpact(contact.Other, -parting - contact.Normal.DotProduct(contact.SurfaceTerm));

    // Absorption 1 stops the approach and 0 returns all of it. For an approach of 2 at a depth of
    // 0.011, the change is 2.01 or 4.01.
    const float change = -(2 - contact.Material.Absorption) * parting + K_MaxFloat(contact.Depth - allowedDepth, 0);
    // This also protects a bounce from the next pass. With absorption 0, an approach of 2 becomes
    // a parting of 2, for which the formula then asks -4; that is refused.
    if (change <= -mostPull)
        return 0;
    const float impulse = change * contact.EffectiveMass;
    ApplyImpulse(contact.OwnLever, contact.Normal, impulse);
    if (contact.Other)
        contact.Other->ApplyImpulse(contact.OtherLever, contact.Normal, -impulse);
    return std::abs(change);
}

// One silent body silences the contact for both. At most one of the two notes a scrape, and the
// other then notes an impact.
void PhysicObj_G::NoteImpact(PhysicObj_G* other, float speed)
{
    if (Settings.HasSilentContacts || (other && other->Settings.HasSilentContacts))
        return;
    const bool scrapes = other && Scrapes(*this, *other);
    const auto note    = [&](BodyTouches& touched, bool asScrape) {
        float& strongest = asScrape ? touched.Scrape : touched.Impact;
        strongest        = K_MaxFloat(strongest, speed);
    };
    note(Touched, scrapes);
    if (other)
        note(other->Touched, !scrapes && Scrapes(*other, *this));
}

// ---- Links ---------------------------------------------------------------------------------------------------------

void PhysicObj_G::AddLink(PhysicObj_G* other, const Vec3f& point)
{
    // The anchors are worked out from Motion, so a body that isn't valid takes its place from its
    // node first.
    for (PhysicObj_G* const body : { this, other }) {
        if (body && !body->Status.IsValid)
            body->SyncFromNode();
    }
    // Each anchor is kept in its own body's frame and travels with it. Without another body the
    // point stays in the world, and SolveLink reads it that way.
    Links.Add({ Motion.ToBody(point), other ? other->Motion.ToBody(point) : point, other });
}

// Called on the body itself, it drops all of its links. It runs backwards, so that a removal
// doesn't skip the next link.
void PhysicObj_G::DropLinksTo(const PhysicObj_G& other)
{
    for (int i = Links.GetCount() - 1; i >= 0; --i) {
        if (Links[i].Other == &other || this == &other)
            Links.Remove(i);
    }
}

void PhysicObj_G::SolveLinks()
{
    for (const PhysicLink& link : Links) {
        // SolveLink changes the velocity of both bodies, so a link into another island is left
        // out.
        if (!link.Other || link.Other->Island == Island)
            SolveLink(link);
    }
}

void PhysicObj_G::SolveLink(const PhysicLink& link)
{
    constexpr float closingRate = 50;  // of the gap, a second
    constexpr Vec3f axes[]      = { { 0, 1, 0 }, { -1, 0, 0 }, { 0, 0, 1 } };

    PhysicObj_G* const other       = link.Other;
    const Vec3f        anchor      = Motion.ToWorld(link.Anchor);
    const Vec3f        otherAnchor = other ? other->Motion.ToWorld(link.OtherAnchor) : link.OtherAnchor;
    const Vec3f        middle      = (anchor + otherAnchor) / 2;

    // The velocity to remove: how fast the two sides move apart at the middle, plus a share of the
    // gap. A gap of 0.01 metres asks for 0.5 metres a second.
    Vec3f error = Motion.GetPointVelocity(middle) + (anchor - otherAnchor) * closingRate;
    if (other)
        error -= other->Motion.GetPointVelocity(middle);
    // One impulse along each axis, all from the same error. The minus in an axis does no harm, as
    // the direction and the change turn over together.
    for (const Vec3f& axis : axes)
        PushApart(other, middle - Motion.Position, other ? middle - other->Motion.Position : Vec3f{}, axis, -axis.DotProduct(error));
}
