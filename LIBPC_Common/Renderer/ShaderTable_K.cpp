/*
 * Fills a table that gives, for each kind of primitive, pass, type of material, set of textures
 * and light variant, the vertex layout and the shaders to draw with. The constructor creates the
 * layouts first, since the entries point to them, and then fills the lit kinds and the plain ones.
 * All shaders are registered through the library here, but none is compiled until it is needed.
 * Drawing then only calls Find, which answers with null for combinations that have no shaders.
 */
#include "LIBPC_Common/Renderer/ShaderTable_K.h"

#include "Rendering/Material_K.h"

#include <algorithm>
#include <array>
#include <span>

using platform::ElementType;
using platform::VertexElement;

namespace {

// Each row holds stream, byte offset, type and the shader's name for the input. The offsets have
// to match the vertices as they are stored: here the last element starts at 28 and takes 8, which
// makes 36 bytes.
constexpr VertexElement MeshLayout[] = {
    { 0, 0, ElementType::Float3, "POSITION0" },  { 0, 12, ElementType::Colour, "POSITION1" }, { 0, 16, ElementType::Colour, "NORMAL0" },
    { 0, 20, ElementType::Float2, "TEXCOORD0" }, { 0, 28, ElementType::Float2, "TEXCOORD1" },
};
// Like the layout above, plus one Float4 from a second stream. The vertices in stream 0 keep their
// 36 bytes, so the same buffer serves for both.
constexpr VertexElement MeshWaterLayout[] = {
    { 0, 0, ElementType::Float3, "POSITION0" },  { 0, 12, ElementType::Colour, "POSITION1" }, { 0, 16, ElementType::Colour, "NORMAL0" },
    { 0, 20, ElementType::Float2, "TEXCOORD0" }, { 0, 28, ElementType::Float2, "TEXCOORD1" }, { 1, 0, ElementType::Float4, "POSITION4" },
};
constexpr VertexElement SkinLayout[] = {
    { 0, 0, ElementType::Float3, "POSITION0" },      { 0, 12, ElementType::Colour, "POSITION1" },
    { 0, 16, ElementType::Colour, "NORMAL0" },       { 0, 20, ElementType::Float2, "TEXCOORD0" },
    { 0, 28, ElementType::Float4, "BLENDINDICES0" }, { 0, 44, ElementType::Float1, "POSITION2" },
};
// Differs from the one-bone layout only in the last element, which has four floats instead of one:
// 60 bytes against 48.
constexpr VertexElement Skin4Layout[] = {
    { 0, 0, ElementType::Float3, "POSITION0" },      { 0, 12, ElementType::Colour, "POSITION1" },
    { 0, 16, ElementType::Colour, "NORMAL0" },       { 0, 20, ElementType::Float2, "TEXCOORD0" },
    { 0, 28, ElementType::Float4, "BLENDINDICES0" }, { 0, 44, ElementType::Float4, "POSITION2" },
};
// Packed closer than the other skins, with short texture coordinates and byte indices, 32 bytes in
// all. Streams 1 to 4 each add one position.
constexpr VertexElement MorphSkinLayout[] = {
    { 0, 0, ElementType::Float3, "POSITION0" },      { 0, 12, ElementType::Colour, "POSITION1" },
    { 0, 16, ElementType::Colour, "NORMAL0" },       { 0, 20, ElementType::Short2N, "TEXCOORD0" },
    { 0, 24, ElementType::UByte4, "BLENDINDICES0" }, { 0, 28, ElementType::Float1, "POSITION2" },
    { 1, 0, ElementType::Float3, "POSITION3" },      { 2, 0, ElementType::Float3, "POSITION4" },
    { 3, 0, ElementType::Float3, "POSITION5" },      { 4, 0, ElementType::Float3, "POSITION6" },
};
// The added streams begin at POSITION4 here, but at POSITION3 in the layout for one bone; the
// vertex shaders depend on that numbering.
constexpr VertexElement MorphSkin4Layout[] = {
    { 0, 0, ElementType::Float3, "POSITION0" },      { 0, 12, ElementType::Colour, "POSITION1" },
    { 0, 16, ElementType::Colour, "NORMAL0" },       { 0, 20, ElementType::Short2N, "TEXCOORD0" },
    { 0, 24, ElementType::UByte4, "BLENDINDICES0" }, { 0, 28, ElementType::UByte4, "POSITION2" },
    { 1, 0, ElementType::Float3, "POSITION4" },      { 2, 0, ElementType::Float3, "POSITION5" },
    { 3, 0, ElementType::Float3, "POSITION6" },      { 4, 0, ElementType::Float3, "POSITION7" },
};
constexpr VertexElement MeshVolumeLayout[] = { { 0, 0, ElementType::Float3, "POSITION0" }, { 0, 12, ElementType::Float3, "NORMAL0" } };
constexpr VertexElement SkinVolumeLayout[] = {
    { 0, 0, ElementType::Float3, "POSITION0" },
    { 0, 12, ElementType::Float3, "POSITION1" },
    { 0, 24, ElementType::Float3, "POSITION2" },
    { 0, 36, ElementType::Float3, "POSITION3" },
};
constexpr VertexElement FlareLayout[] = { { 0, 0, ElementType::Float4, "POSITION0" },
                                          { 0, 16, ElementType::Float2, "POSITION1" },
                                          { 0, 24, ElementType::Float3, "POSITION2" } };
constexpr VertexElement PatchLayout[] = {
    { 0, 0, ElementType::Float4, "POSITION0" },
    { 0, 16, ElementType::Float4, "POSITION1" },
    { 0, 32, ElementType::Float4, "POSITION2" },
    { 0, 48, ElementType::Float2, "POSITION3" },
};
// The patch layout with the extra stream for water, as on meshes.
constexpr VertexElement PatchWaterLayout[] = {
    { 0, 0, ElementType::Float4, "POSITION0" },  { 0, 16, ElementType::Float4, "POSITION1" }, { 0, 32, ElementType::Float4, "POSITION2" },
    { 0, 48, ElementType::Float2, "POSITION3" }, { 1, 0, ElementType::Float4, "POSITION4" },
};
constexpr VertexElement HeatLayout[] = { { 0, 0, ElementType::Float4, "POSITION0" }, { 0, 16, ElementType::Float1, "POSITION1" } };
constexpr VertexElement Layout2D[]   = { { 0, 0, ElementType::Float4, "POSITION0" },
                                         { 0, 16, ElementType::Colour, "COLOR0" },
                                         { 0, 20, ElementType::Float2, "TEXCOORD0" } };
constexpr VertexElement Layout3D[]   = { { 0, 0, ElementType::Float3, "POSITION0" },
                                         { 0, 12, ElementType::Float1, "COLOR1" },
                                         { 0, 16, ElementType::Float4, "COLOR0" },
                                         { 0, 32, ElementType::Float2, "TEXCOORD0" } };

/// For each kind, then for water on meshes and on patches.
enum { MeshWater = ShaderTable_K::Kinds, PatchWater, LayoutCount };
// Indexed by ShaderKind, so the order must follow that enum. Warps share the mesh layout; turning
// shapes and visibility queries share the 3D one. FieldKind has an empty layout that only holds
// its place, and the two for water come last.
constexpr std::span<const VertexElement> KindLayouts[LayoutCount] = {
    MeshLayout,  MeshVolumeLayout, SkinLayout, SkinVolumeLayout, Skin4Layout,      MorphSkinLayout, MorphSkin4Layout,
    PatchLayout, MeshLayout,       Layout3D,   Layout3D,         HeatLayout,       FlareLayout,     Layout3D,
    Layout2D,    Layout3D,         {},         MeshWaterLayout,  PatchWaterLayout,
};

// Shadow volumes of skins don't count here: they are filled as plain kinds and never get words for
// light.
constexpr bool IsSkin(int kind)
{
    return kind == SkinKind || kind == Skin4Kind || kind == MorphSkinKind || kind == MorphSkin4Kind;
}

// The default covers Float1, Colour, Short2N and UByte4, which take 4 bytes each. A new type of
// another size needs its own case, or GetVertexSize comes out wrong.
constexpr int SizeOf(ElementType type)
{
    switch (type) {
    case ElementType::Float2: return 8;
    case ElementType::Float3: return 12;
    case ElementType::Float4: return 16;
    default: return 4;
    }
}

}  // namespace

// A row of the tables in the constructor. The defaults give the common lit pixel shader, so most
// rows need only name their vertex shader.
struct ShaderTable_K::KindShaders {
    ShaderKind  Kind;
    const char* VertexFile;
    const char* VertexEntry;
    const char* PixelFile  = "base.phl";
    const char* PixelEntry = "ph_base";
    const char* PixelWords = "bVLight";
    const char* GlowEntry  = nullptr;  ///< of the vertex shader in the glow pass
};

// The furthest end of any element in stream 0; other streams have their own buffers and don't
// count. For PatchKind that is 48 + 8 = 56, and for FieldKind 0. The kind isn't checked.
int ShaderTable_K::GetVertexSize(int kind)
{
    int size = 0;
    for (const VertexElement& element : KindLayouts[kind])
        if (element.Stream == 0)
            size = std::max(size, element.Offset + SizeOf(element.Type));
    return size;
}

ShaderTable_K::ShaderTable_K(platform::GraphicsDevice& device, ShaderLibrary_K& shaders)
    : Shaders(shaders), Entries(static_cast<size_t>(LightVariant::Count) * Kinds * PassKinds * MaterialTypes * TextureMasks)
{
    // Pushed in the order of KindLayouts, so the same index finds the made layout.
    for (const auto& layout : KindLayouts)
        Layouts.push_back(device.CreateVertexLayout(layout));

    static constexpr KindShaders lit[] = {
        { MeshKind, "mesh.vhl", "vh_base" },
        { SkinKind, "skin.vhl", "vh_blend1" },
        { MorphSkinKind, "skin.vhl", "vh_blend1_morph" },
        { Skin4Kind, "skin.vhl", "vh_blend4" },
        { MorphSkin4Kind, "skin.vhl", "vh_blend4_morph" },
        { PatchKind, "patch.vhl", "vh_base" },
    };
    for (const KindShaders& kind : lit)
        for (const LightVariant variant : { LightVariant::VertexLight, LightVariant::RadiosityAndVertexLight })
            FillLitKind(kind, variant);

    // FieldKind is in neither list, so its entries stay empty and Find gives null for it.
    static constexpr KindShaders plain[] = {
        { WarpKind, "warp.vhl", "vh_warp" },
        { HeatKind, "particle.vhl", "vh_heat", "base.phl", "ph_base", "bScreenCopy+bVLight" },
        { MeshVolumeKind, "mesh_volume.vhl", "vh_volume", "shadow_volume.phl", "ph_shadow_volume", "" },
        { SkinVolumeKind, "skin_volume.vhl", "vh_volume", "shadow_volume.phl", "ph_shadow_volume", "" },
        { RotShapeKind, "rotshape.vhl", "vh_upright", "base.phl", "ph_base", "bVLight", "vh_upright_glow" },
        { OrientedShapeKind, "rotshape.vhl", "vh_oriented", "base.phl", "ph_base", "bVLight", "vh_oriented_glow" },
        { FlareKind, "flare.vhl", "vh_flare" },
        { VizQueryKind, "vizquery.vhl", "vh_vizquery" },
        { Primitive3DKind, "base.vhl", "vh_3d", "base.vhl", "ph_3d", "" },
        { Primitive2DKind, "base.vhl", "vh_2d", "base.vhl", "ph_2d", "" },
    };
    for (const KindShaders& kind : plain)
        FillPlainKind(kind);
}

// The indices nest, with the texture mask running fastest. Variant 0, kind 1, pass 0, type 0 and
// mask 3 give PassKinds * MaterialTypes * TextureMasks + 3. Nothing is checked: an index that is
// too large lands in the entry of another combination or behind the end.
ShaderComboEntry& ShaderTable_K::At(int kind, int passKind, int materialType, int textureMask, LightVariant variant)
{
    size_t index = static_cast<size_t>(variant) * Kinds + kind;
    index        = (index * PassKinds + passKind) * MaterialTypes + materialType;
    return Entries[index * TextureMasks + textureMask];
}

const ShaderComboEntry* ShaderTable_K::Find(int kind, int passKind, int materialType, int textureMask, LightVariant variant) const
{
    // NoKind ends here. The texture mask and the variant aren't checked, so callers must keep them
    // in range.
    if (kind < 0 || kind >= Kinds || passKind < 0 || passKind >= PassKinds)
        return nullptr;
    // Lets one At serve for filling and for reading; nothing is written through it here.
    auto&                   self  = const_cast<ShaderTable_K&>(*this);
    // A type of material beyond the table is drawn like type 0.
    const ShaderComboEntry& entry = self.At(kind, passKind, materialType < MaterialTypes ? materialType : 0, textureMask, variant);
    return entry.Vertex && entry.Pixel ? &entry : nullptr;
}

// Light, material and textures make no difference to these kinds; each combination gets the same
// pixel shader. Only the glow pass may differ, by its vertex shader: RotShapeKind takes
// vh_upright_glow there and vh_upright everywhere else.
void ShaderTable_K::FillPlainKind(const KindShaders& kind)
{
    PShaderDecl_K& pixel  = Shaders.GetPixelShader(kind.PixelFile, kind.PixelEntry, kind.PixelWords);
    VShaderDecl_K& vertex = Shaders.GetVertexShader(kind.VertexFile, kind.VertexEntry);
    VShaderDecl_K& glow   = kind.GlowEntry ? Shaders.GetVertexShader(kind.VertexFile, kind.GlowEntry) : vertex;
    for (const LightVariant variant : { LightVariant::VertexLight, LightVariant::RadiosityAndVertexLight })
        for (int pass = 0; pass < PassKinds; ++pass)
            for (int type = 0; type < MaterialTypes; ++type)
                for (int mask = 0; mask < TextureMasks; ++mask)
                    At(kind.Kind, pass, type, mask, variant) = { Layouts[kind.Kind].get(), pass == GlowPass ? &glow : &vertex, &pixel };
}

/// Vertex shaders hand over everything; the words only tell the pixel shader what to make of it.
void ShaderTable_K::FillLitKind(const KindShaders& kind, LightVariant variant)
{
    const bool                          isSkin = IsSkin(kind.Kind);
    const bool                          isMesh = !isSkin;  // or a patch: what can have a radiosity map, shiny textures and water
    // Skins get the same words in both variants, and so the library hands them the same pixel
    // shaders twice.
    const std::string                   light  = variant == LightVariant::VertexLight || isSkin ? "bVLight" : "bRadiosity+bVLight";
    const platform::VertexLayout* const layout = Layouts[kind.Kind].get();
    VShaderDecl_K&                      vertex = Shaders.GetVertexShader(kind.VertexFile, kind.VertexEntry);
    const auto getPixelShader = [&](const std::string& words) { return &Shaders.GetPixelShader("base.phl", "ph_base", words); };
    // Any words with bOmni also get a second pixel shader that adds bProjSpot; without lamps that
    // pointer is null.
    const auto set            = [&](int pass, int type, int mask, const std::string& words) {
        const bool hasLamps                      = words.find("bOmni") != std::string::npos;
        At(kind.Kind, pass, type, mask, variant) = { layout, &vertex, getPixelShader(words),
                                                     hasLamps ? getPixelShader(words + "+bProjSpot") : nullptr };
    };

    // For every texture and type of material, until something below says more.
    for (int pass = 0; pass < PassKinds; ++pass)
        for (int type = 0; type < MaterialTypes; ++type)
            for (int mask = 0; mask < TextureMasks; ++mask)
                set(pass, type, mask, pass == OmniPass ? light + "+bOmni" : light);

    // Steps through odd masks only, those with the first texture; even ones keep the simple
    // entries from above. The calls for type 0 leave the other types simple too, apart from the
    // two cases further down.
    for (int mask = 1; mask < TextureMasks; mask += 2) {
        const bool        hasEnvmap = mask & 2;
        const std::string normal    = mask & 4 ? "+bNormal" : "";
        // For a mesh with vertex light, mask 7 gives "bVLight+bEnvmap+bNormal", and the lamp pass
        // adds "+bOmni". The pass for lamps alone leaves out the environment map but keeps the
        // normal map. The longest list, with bRadiosity and bProjSpot, has 8 words, below the
        // library's limit of 10.
        const std::string textures  = light + (hasEnvmap ? "+bEnvmap" : "") + normal;
        set(NormalPass, 0, mask, textures);
        set(OmniPass, 0, mask, textures + "+bOmni");
        set(OmniOnlyPass, 0, mask, light + normal + "+bNoDLight+bNoFog+bOmni+bNoDiffuse");
        if (isMesh && hasEnvmap) {
            set(NormalPass, MaterialType::AlphaShine, mask, textures + "+bEnvmapAlpha");
            set(OmniPass, MaterialType::AlphaShine, mask, textures + "+bOmni+bEnvmapAlpha");
        }
        // Water needs exactly the first two textures and no normal map. It is written past set
        // because layout and vertex shader differ as well, and it gets no second pixel shader, not
        // even in OmniPass. Its layout reads a second stream, which must be bound when it is
        // drawn.
        if (isMesh && mask == 3) {
            const auto* const waterLayout = Layouts[kind.Kind == MeshKind ? MeshWater : PatchWater].get();
            for (const int pass : { NormalPass, OmniPass })
                At(kind.Kind, pass, MaterialType::Water, mask, variant) = { waterLayout,
                                                                            &Shaders.GetVertexShader(kind.VertexFile, "vh_water"),
                                                                            &Shaders.GetPixelShader("water.phl", "ph_water") };
        }
    }
}
