#include "LIBPC_Common/Renderer/ShaderDecl_K.h"

#include "Base/Assert_K.h"

#include <algorithm>
#include <iterator>

using platform::ShaderCode;

namespace {

/// Names of the textures and constants, in the order of their enumerations.
constexpr const char* TextureNames[]  = { "sSkyCubeMap",   "sWaterBump", "sScreenCopy",   "sNormalizeCubeMap",
                                          "sRadiosityMap", "sBloom",     "sProjSpotMap0", "sProjSpotMap1",
                                          "sProjSpotMap2", "sBumpMap0",  "sBumpMap1",     "sBumpMap2" };
constexpr const char* ConstantNames[] = { "gTerrainReflectance", "gMaterial",  "gDLight", "gSubject", "gDSkyColor", "gRefraction",
                                          "gMaterialParams",     "gDeltaTime", "gOmni0",  "gOmni1",   "gOmni2" };
static_assert(std::size(TextureNames) == static_cast<size_t>(SpecialTexture::Count));
static_assert(std::size(ConstantNames) == static_cast<size_t>(PixelConstant::Count));

/// Textures of a material, in the order of its slots.
constexpr const char* MaterialNames[] = { "sDiffuse", "sEnvmap", "sNormal", "sSpecular" };

}  // namespace

PShaderDecl_K::PShaderDecl_K()
{
    MaterialTexture.fill(-1);
    Textures.fill(-1);
    Constants.fill(-1);
}

void PShaderDecl_K::BindNames(const ShaderCode& code)
{
    MaterialTexture.fill(-1);
    MaterialStageCount = 0;
    for (int slot = 0; slot < 4; ++slot) {
        if (const platform::ShaderName* name = code.Find(MaterialNames[slot])) {
            K_Assert(name->Register < MaterialStages, "constDesc.RegisterIndex<DEVICE_STAGE_NB", "Increase #define DEVICE_STAGE_NB");
            MaterialTexture[name->Register] = slot;
            MaterialStageCount              = std::max(MaterialStageCount, name->Register + 1);
        }
    }
    const auto find = [&](const char* wanted) {
        const platform::ShaderName* name = code.Find(wanted);
        return name ? name->Register : -1;
    };
    std::transform(std::begin(TextureNames), std::end(TextureNames), Textures.begin(), find);
    std::transform(std::begin(ConstantNames), std::end(ConstantNames), Constants.begin(), find);
    HasSpecialTextures = std::any_of(Textures.begin(), Textures.end(), [](int stage) { return stage >= 0; });
}
