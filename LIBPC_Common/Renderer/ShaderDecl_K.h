#pragma once

#include "Base/Name_K.h"
#include "platform/GraphicsDevice.h"

#include <array>
#include <memory>
#include <string>
#include <vector>

/// One shader that the renderer may use: an entry point of a source with some macro words. Compiled when it is first
/// drawn with.
struct ShaderDecl_K {
    virtual ~ShaderDecl_K() = default;

    /// Finds where the shader reads what the renderer gives it by name.
    virtual void BindNames(const platform::ShaderCode& code) {}

    std::string                       Entry;
    std::string                       Source;              ///< path of the file
    std::vector<std::string>          Words;               ///< in alphabetical order, each defined as "true"
    std::string                       CacheName;           ///< without folder and extension
    Name_K                            Key        = 0;      ///< made of source, entry point and words
    int32_t                           SourceTime = -1;     ///< of the source and all that it includes
    bool                              Failed     = false;  ///< until its source changes
    uint32_t                          UseCount   = 0;
    std::unique_ptr<platform::Shader> Shader;
};

struct VShaderDecl_K : ShaderDecl_K {};

/// Textures of the renderer that pixel shaders read, by the names in the sources.
enum class SpecialTexture {
    SkyCubeMap,
    WaterBump,
    ScreenCopy,
    NormalizeCubeMap,
    RadiosityMap,
    Bloom,
    ProjSpotMap0,
    ProjSpotMap1,
    ProjSpotMap2,
    BumpMap0,
    BumpMap1,
    BumpMap2,
    Count
};

/// Constants of pixel shaders, by the names in the sources.
enum class PixelConstant {
    TerrainReflectance,
    Material,
    DLight,
    Subject,
    Wader,
    DSkyColor,
    Refraction,
    MaterialParams,
    DeltaTime,
    Omni0,
    Omni1,
    Omni2,
    ProjSpot0,
    ProjSpot1,
    ProjSpot2,
    Count
};

struct PShaderDecl_K : ShaderDecl_K {
    static constexpr int MaterialStages = 8;

    PShaderDecl_K();
    void BindNames(const platform::ShaderCode& code) override;

    int GetStage(SpecialTexture texture) const { return Textures[static_cast<size_t>(texture)]; }
    int GetRegister(PixelConstant constant) const { return Constants[static_cast<size_t>(constant)]; }

    // -1: the shader doesn't read it.
    int                             MaterialStageCount = 0;  ///< behind the last stage that shows a texture of the material
    bool                            HasSpecialTextures = false;
    std::array<int, MaterialStages> MaterialTexture;                        ///< for each stage, which texture of the material it shows
    std::array<int, static_cast<size_t>(SpecialTexture::Count)> Textures;   ///< stages
    std::array<int, static_cast<size_t>(PixelConstant::Count)>  Constants;  ///< first registers
};
