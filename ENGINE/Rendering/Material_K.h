#pragma once

#include "Base/FlagSet.h"
#include "Base/Maths_K.h"
#include "Rendering/Bitmap_K.h"
#include "Resources/LinkTo.h"
#include "Resources/ResourceObject_K.h"

#include <array>
#include <memory>

class Material_K;

/// What a type of material needs beside its fields, such as the waves of water.
class MaterialUser_K : public EngineAllocated {
public:
    virtual ~MaterialUser_K()                       = default;
    virtual void Update(const Material_K& material) = 0;
};

/// What a material is made of. Numbers without a name look like the standard one.
namespace MaterialType {
enum Type : int {
    Standard   = 0,
    AlphaShine = 1,  ///< the picture's alpha says how much it mirrors
    Halo       = 4,  ///< of a lamp: as strong as what is seen of it
    Water      = 7,
    Heat       = 8,   ///< surfaces over which the air shimmers
    HotAir     = 10,  ///< particles over which the air shimmers
    Invisible  = 11,  ///< hides what lies behind it
    Bloom      = 12,
    Distorting = 13,  ///< glass and the like
    Sonar      = 15,
    Stencil    = 16,
};
}  // namespace MaterialType

/// The flag word of a material; its low five bits are the type.
enum class MaterialFlag : uint32_t {
    Blended          = 0x20,  ///< derived, see UpdateRenderFlags
    Masked           = 0x40,  ///< derived
    NotDrawn         = 0x80,
    BorderU          = 0x400,
    BorderV          = 0x800,
    ClampU           = 0x100,
    ClampV           = 0x200,
    Additive         = 0x1000,
    Subtractive      = 0x2000,
    DestinationAlpha = 0x4000,  ///< additive, as far as the picture's alpha allows
    TwoSided         = 0x20000,
    FirstBlendLayer  = 0x100000,  ///< drawn before the other blended ones
    Default          = 0x800000,  ///< the tools set it on every material; only kept
};

/// How a surface looks. A colour of 0.5 leaves the texture as it is.
class Material_K : public ResourceObject_K {
public:
    static constexpr uint32_t DefaultCollisionWord = 7;

    enum Slot { Diffuse, EnvMap, NormalMap, SpecularMap, SlotCount };

    void Load(ReadCursor_K& cursor) override;
    void PostLoad1() override;
    void ReleaseData() override;
    bool MarkUsed() override;

    /// A material of its own with the same looks.
    virtual HandleTo<Material_K> Clone();
    /// After a change of rotation, scale or offset.
    virtual void UpdateUVMatrix();
    /// After a change of textures, opacity, blending or type: which textures there are, and whether it is seen through.
    virtual void UpdateRenderFlags();
    bool         IsSame(const Material_K& other) const;

    /// Of surfaces with this material. One that isn't loaded is drawn plain, and is as solid.
    static uint32_t GetCollisionWord(const Material_K* material) { return material ? material->CollisionWord : DefaultCollisionWord; }

    int  GetType() const { return static_cast<int>(Flags.ToWord() & 0x1F); }
    void SetType(int type) { Flags = FlagSet<MaterialFlag>::FromWord((Flags.ToWord() & ~0x1Fu) | static_cast<uint32_t>(type)); }
    void SetTexture(Slot slot, Bitmap_K* bitmap);

    Vec4f                Color{ 0.5f, 0.5f, 0.5f, 1 };     ///< how it answers to light; w: opacity
    Vec3f                SecondColor{ 0.5f, 0.5f, 0.5f };  ///< on lit surfaces what lies above 0.5 glows
    float                Reserved = 0;
    std::array<Vec4f, 3> TextureMatrix{
        { { 1, 0, 0, 0 }, { 0, 1, 0, 0 }, { 0, 0, 1, 0 } }
    };  ///< rows; (u, v, 1) times the first two columns

    // For the shaders and effects of some types.
    Vec3f                EffectVector;
    float                EffectScalar = 0;
    std::array<float, 4> EffectParams{};

    float                 Rotation = -1;  ///< of the texture; radians
    Vec2f                 Offset;
    Vec2f                 Scale{ 1, 1 };
    uint32_t              CollisionWord = DefaultCollisionWord;  ///< what surfaces with this material are to movers
    FlagSet<MaterialFlag> Flags         = MaterialFlag::Default;
    uint32_t              WordB         = 0;
    uint8_t               TextureBits   = 0;  ///< low four: which textures there are; 0x10: rotation and scale about the centre
    std::array<LinkTo<Bitmap_K>, SlotCount> Textures;

    std::unique_ptr<MaterialUser_K> User;

private:
    int UserType = 0;  ///< type for which User was made
};
