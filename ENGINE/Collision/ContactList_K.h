#pragma once

#include "Base/Maths_K.h"

#include <array>

class Node_K;

/// Where a sphere at rest touches a primitive.
struct Contact_K {
    Vec3f    Point;            ///< on the primitive
    float    Distance = 0;     ///< to the sphere's centre; below 0: the centre is inside or behind
    Vec3f    Normal;           ///< unit, towards the sphere's centre
    Node_K*  Node  = nullptr;  ///< set when the contact is brought to world space
    uint32_t Flags = 0;        ///< the primitive's surface flags
    uint32_t Kind  = 0;        ///< see HitKind; a height field gives the query's own mask in both words
    int      Index = -1;       ///< of a bone's shape in its list
    uint32_t Mark  = 0;        ///< for the caller
};

/// The contacts of one sphere query.
class ContactList_K {
public:
    static constexpr int Capacity = 256;

    /// The contact's index. A full list gives up its last contact.
    int  Add(const Contact_K& contact);
    void Clear() { Count = 0; }

    int              GetCount() const { return Count; }
    bool             IsEmpty() const { return Count == 0; }
    Contact_K&       operator[](int index) { return Contacts[index]; }
    const Contact_K& operator[](int index) const { return Contacts[index]; }
    Contact_K*       begin() { return Contacts.data(); }
    Contact_K*       end() { return Contacts.data() + Count; }
    const Contact_K* begin() const { return Contacts.data(); }
    const Contact_K* end() const { return Contacts.data() + Count; }

    /// Last step of every object's sphere query: brings the contacts that it added from the node's space to the
    /// world. `first` is the count from before the query. Answers whether there are any.
    bool ToWorld(int first, Node_K& node);

private:
    std::array<Contact_K, Capacity> Contacts;
    int                             Count = 0;
};

/// Turns the contacts of a sphere into at most ten, each a direction to push the sphere out and how far.
void K_MergeSphereContacts(const Vec4f& sphere, const ContactList_K& raw, ContactList_K& merged);
