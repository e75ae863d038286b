#pragma once

#include "Base/FlagSet.h"
#include "Rendering/Material_K.h"
#include "Rendering/TextureTrack.h"
#include "Resources/KeyTracks.h"
#include "Resources/LinkTo.h"
#include "Resources/ResourceObject_K.h"

enum class MaterialAnimFlag : uint8_t {
    Playing    = 0x1,
    Finished   = 0x2,
    StopsAtEnd = 0x4,   ///< else it begins again
    PlaysOnce  = 0x8,   ///< Play doesn't start it again when it has finished
    AutoStart  = 0x10,  ///< Restart plays it
    NotUpdated = 0x20,  ///< the material manager knows it but doesn't advance it
};

/// Changes the colours, textures and texture placement of one material over time.
/// A track without keys leaves its part of the material alone.
class MaterialAnim_K : public ResourceObject_K {
public:
    void Load(ReadCursor_K& cursor) override;
    void PostLoad1() override;
    void PostLoad2() override;
    bool MarkUsed() override;

    /// An animation like this one for a material of its own. It changes no textures.
    HandleTo<MaterialAnim_K> Clone();

    /// From the beginning, unless it is playing already.
    FlagSet<MaterialAnimFlag> Play();
    void                      Stop() { Flags.Clear(MaterialAnimFlag::Playing); }
    /// Back to the beginning; it plays again only when it starts by itself.
    void Restart();
    void Advance(float dt);
    void Apply(float time);

    // What the material is now or ever becomes by this animation: A is its collision word, B its flags, C its word B.
    bool                  UsesFlagsA(uint32_t mask) const;
    bool                  UsesFlagsB(FlagSet<MaterialFlag> mask) const { return AllFlagsB().Has(mask); }
    bool                  UsesFlagsC(uint32_t mask) const { return (AllFlagsC() & mask) != 0; }
    FlagSet<MaterialFlag> AllFlagsB() const;
    uint32_t              AllFlagsC() const;
    /// True while the texture is neither scaled nor turned.
    bool IsUVIdentity() const;

    /// Takes the material out of the picture for good, with all that changed its looks.
    void StripTracks();

    LinkTo<Material_K>        Material;  ///< that it changes
    FlagSet<MaterialAnimFlag> Flags;
    float                     Time   = 0;  ///< seconds
    float                     Length = 0;

    HandleStepArray   TextureTrack;  ///< the diffuse one
    Vec2LinearTrack   UVOffsetTrack, UVScaleTrack;
    ScalarLinearTrack UVRotationTrack;
    Vec3LinearTrack   ColorTrack, SecondColorTrack;
    ScalarLinearTrack AlphaTrack;
    Vec4Track         BlockATrack;  ///< effect vector, and the scalar in w
    Vec4Track         BlockBTrack;  ///< effect parameters, the first one in hundredths
    StepTrack         FlagsATrack, FlagsBTrack, FlagsCTrack;
};
