#pragma once

#include "Kernel/FlagSet.h"
#include "Resources/LinkTo.h"
#include "Resources/ResourceObject_K.h"

class Material_K;

enum class MaterialAnimFlag : uint8_t {
    Playing    = 0x1,
    Finished   = 0x2,
    StopsAtEnd = 0x4,   ///< else it begins again
    PlaysOnce  = 0x8,   ///< Play doesn't start it again when it has finished
    AutoStart  = 0x10,  ///< Restart plays it
    NotUpdated = 0x20,  ///< the material manager knows it but doesn't advance it
};

/// Changes the colours, textures and texture placement of one material over time.
class MaterialAnim_K : public ResourceObject_K {
public:
    /// From the beginning, unless it is playing already.
    FlagSet<MaterialAnimFlag> Play();
    void Stop() { Flags.Clear(MaterialAnimFlag::Playing); }
    /// Back to the beginning; it plays again only when it starts by itself.
    void Restart();
    void Advance(float dt);
    virtual void Apply(float time) {}

    LinkTo<Material_K>        Material;    ///< that it changes
    FlagSet<MaterialAnimFlag> Flags;
    float                     Time   = 0;  ///< seconds
    float                     Length = 0;
};
