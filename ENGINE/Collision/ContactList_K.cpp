/*
 * Collects the contacts of a sphere query, brings them to world space and reduces them to a few
 * pushes. Object queries add contacts in their node's space with Node still null, and ToWorld then
 * converts those from `first` on and sets Node. K_MergeSphereContacts works on the finished list
 * and writes to another one.
 */
#include "Collision/ContactList_K.h"

#include "Collision/HitKind.h"
#include "Scene/Node_K.h"

int ContactList_K::Add(const Contact_K& contact)
{
    const int index = Count < Capacity ? Count++ : Capacity - 1;
    Contacts[index] = contact;
    return index;
}

bool ContactList_K::ToWorld(int first, Node_K& node)
{
    // A list that was full already shows by its last contact whether the query wrote to it.
    if (first == Capacity && !Contacts.back().Node)
        first = Capacity - 1;
    // Contacts before `first` were converted already; a second pass would transform them twice.
    if (first >= Count)
        return false;

    const Mat4x4& world = node.GetWorldMatrix();
    for (Contact_K* contact = begin() + first; contact != end(); ++contact) {
        contact->Normal = node.WorldRotMatrix.TransformVector(contact->Normal);
        if (std::abs(1.0f - contact->Normal.GetNorm2()) > 0.0001f)
            contact->Normal.Normalize();
        contact->Point = world.TransformPoint(contact->Point);
        contact->Distance *= node.WorldScale;
        contact->Node = &node;
    }
    return true;
}

void K_MergeSphereContacts(const Vec4f& sphere, const ContactList_K& raw, ContactList_K& merged)
{
    constexpr uint32_t oneSided   = 0xC00;
    constexpr int      mostPushes = 10;

    // `merged` must not be the same list as `raw`, which is read only after this.
    merged.Clear();
    std::array<float, ContactList_K::Capacity> depths;
    for (int i = 0; i < raw.GetCount(); ++i) {
        const Contact_K& contact   = raw[i];
        // The normal should point to the centre; if it points away from it, the centre is behind
        // the primitive, and a contact with one of these flags then gives no push.
        const bool       facesAway = contact.Normal.DotProduct(contact.Point - sphere.ToVec3()) > 0.0f;
        depths[i]                  = (contact.Flags & oneSided) && facesAway ? 0.0f : sphere.w - contact.Distance;
    }

    // Each round resolves the deepest contact, and takes from the others what that push resolves of them.
    for (int round = 0; round < mostPushes; ++round) {
        float deepest = 0.0f;
        Vec3f direction;
        for (int i = 0; i < raw.GetCount(); ++i) {
            if (depths[i] > deepest) {
                deepest   = depths[i];
                direction = raw[i].Normal;
            }
        }
        if (!((direction * deepest).GetNorm() >= 0.0001f))
            return;
        direction.Normalize();

        Vec3f     points, normals;
        float     weights = 0.0f, heaviest = -1.0f;
        Contact_K push;
        for (int i = 0; i < raw.GetCount(); ++i) {
            // The part of this contact's depth that the push resolves. At a cosine of 0.6 a depth
            // of 0.5 gives 0.3 and leaves 0.2 for later rounds; a contact at a right angle keeps
            // all of its depth.
            const float weight = direction.DotProduct(raw[i].Normal) * depths[i];
            if (!(weight > 0.0f))
                continue;
            if (weight > heaviest) {
                heaviest   = weight;
                push.Node  = raw[i].Node;
                push.Flags = raw[i].Flags;
                push.Kind  = raw[i].Kind | HitKind::MergedPush;
            }
            points += raw[i].Point * weight;
            // Must come before the depth is lowered. Two equal normals at depth 0.5 sum to 0.5
            // over weights of 1, so the push is 0.5 and not their sum.
            normals += raw[i].Normal * (weight * depths[i]);
            weights += weight;
            depths[i] -= weight;
        }
        if (!(weights > 0.000001f))
            continue;
        push.Point        = points / weights;
        push.Normal       = normals / weights;
        const float depth = push.Normal.GetNorm();
        push.Normal.Normalize();
        // Keeps the meaning that Distance has in a raw contact: the radius minus it is the depth
        // to resolve.
        push.Distance = sphere.w - depth;
        merged.Add(push);
    }
}
