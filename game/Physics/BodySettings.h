#pragma once

#include "Base/Name_K.h"
#include "Physics/PhysicContact.h"

class Node_K;

/// What a rigid body is made of and how it ends. It outlasts a reset; most of it comes from the item's defines.
struct BodySettings {
    /// The text of the node's object, then the node's own.
    void ReadDefines(const Node_K* node);

    float           Density = 2000;  ///< kilograms a cubic metre; water has 1000
    ContactMaterial Material;
    float           SpeedFactor = 1;
    float           MaxSpeed    = -1;  ///< for the spin as well; not above 0: none
    float           DragScale   = 200;
    float           BaseMargin  = 0.1f;  ///< how far around it things are looked for while it lies still

    bool IgnoresMagnets    = false;
    bool HasSilentContacts = false;
    bool TakesFineSteps    = false;  ///< when it is very fast
    /// It ends when it touches a body or a creature, and pushes no body.
    bool ExpiresOnTouch = false;

    float Buoyancy     = 1;
    bool  DetectsWater = false;  ///< follows the slope and the current of the surface
    bool  IsAnchored   = false;  ///< afloat, it is pulled back to where it began

    float  InitialLife     = -1;  ///< newton seconds of blast that it stands; below 0: any
    float  ExpiryDelay     = -1;  ///< seconds from the end of its life to its own
    float  ExplosionPower  = 0;
    Name_K ExplosionEffect = 0;
    Name_K Replacement     = 0;  ///< the item that takes its place
};
