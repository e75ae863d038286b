/*
 * Looks up, by name, the registers from which a compiled pixel shader reads its textures and
 * constants. The results go into tables indexed by stage or by enum value, so that drawing needs
 * no string searches. BindNames runs again whenever the shader is made anew, and its tables then
 * describe the new code.
 */
#include "LIBPC_Common/Renderer/ShaderDecl_K.h"

#include "Base/Assert_K.h"
#include "Base/EnumTable.h"

#include <algorithm>
#include <iterator>

using platform::ShaderCode;

namespace {

// Each value of the enum needs a row here, else its entry is never refreshed by BindNames.
constexpr EnumTable<SpecialTexture, const char*> TextureNames{
    { SpecialTexture::SkyCubeMap, "sSkyCubeMap" },     { SpecialTexture::WaterBump, "sWaterBump" },
    { SpecialTexture::ScreenCopy, "sScreenCopy" },     { SpecialTexture::NormalizeCubeMap, "sNormalizeCubeMap" },
    { SpecialTexture::RadiosityMap, "sRadiosityMap" }, { SpecialTexture::Bloom, "sBloom" },
    { SpecialTexture::ProjSpotMap0, "sProjSpotMap0" }, { SpecialTexture::ProjSpotMap1, "sProjSpotMap1" },
    { SpecialTexture::ProjSpotMap2, "sProjSpotMap2" }, { SpecialTexture::BumpMap0, "sBumpMap0" },
    { SpecialTexture::BumpMap1, "sBumpMap1" },         { SpecialTexture::BumpMap2, "sBumpMap2" },
};
constexpr EnumTable<PixelConstant, const char*> ConstantNames{
    { PixelConstant::TerrainReflectance, "gTerrainReflectance" },
    { PixelConstant::Material, "gMaterial" },
    { PixelConstant::DLight, "gDLight" },
    { PixelConstant::Subject, "gSubject" },
    { PixelConstant::Wader, "gWader" },
    { PixelConstant::DSkyColor, "gDSkyColor" },
    { PixelConstant::Refraction, "gRefraction" },
    { PixelConstant::MaterialParams, "gMaterialParams" },
    { PixelConstant::DeltaTime, "gDeltaTime" },
    { PixelConstant::Omni0, "gOmni0" },
    { PixelConstant::Omni1, "gOmni1" },
    { PixelConstant::Omni2, "gOmni2" },
    { PixelConstant::ProjSpot0, "gProjSpot0" },
    { PixelConstant::ProjSpot1, "gProjSpot1" },
    { PixelConstant::ProjSpot2, "gProjSpot2" },
};

/// Textures of a material, in the order of its slots.
constexpr const char* MaterialNames[] = { "sDiffuse", "sEnvmap", "sNormal", "sSpecular" };

}  // namespace

// Register 0 is a valid one, so "not read" has to be -1, also before BindNames has run.
PShaderDecl_K::PShaderDecl_K()
{
    MaterialTexture.fill(-1);
    Textures.fill(-1);
    Constants.fill(-1);
}

void PShaderDecl_K::BindNames(const ShaderCode& code)
{
    // Cleared first, because new code may leave stages unused that the old code read.
    MaterialTexture.fill(-1);
    MaterialStageCount = 0;
    for (int slot = 0; slot < 4; ++slot) {
        if (const platform::ShaderName* name = code.Find(MaterialNames[slot])) {
            K_Assert(name->Register < MaterialStages, "constDesc.RegisterIndex<DEVICE_STAGE_NB", "Increase #define DEVICE_STAGE_NB");
            MaterialTexture[name->Register] = slot;
            // One more than the highest stage, gaps included. With sDiffuse in register 0 and
            // sNormal in register 2 the count is 3, and stage 1 stays -1.
            MaterialStageCount              = std::max(MaterialStageCount, name->Register + 1);
        }
    }
    const auto find = [&](const char* wanted) {
        const platform::ShaderName* name = code.Find(wanted);
        return name ? name->Register : -1;
    };
    for (const auto& [texture, wanted] : TextureNames)
        Textures[static_cast<size_t>(texture)] = find(wanted);
    for (const auto& [constant, wanted] : ConstantNames)
        Constants[static_cast<size_t>(constant)] = find(wanted);
    HasSpecialTextures = std::any_of(Textures.begin(), Textures.end(), [](int stage) { return stage >= 0; });
}
