#pragma once

#include "Kernel/Name_K.h"
#include "platform/GraphicsDevice.h"

#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

/// One shader that the renderer may use: an entry point of a source with some macro words. Compiled when it is first
/// drawn with.
struct ShaderDecl_K {
    virtual ~ShaderDecl_K() = default;

    /// Finds where the shader reads what the renderer gives it by name.
    virtual void BindNames(const platform::ShaderCode& code) {}

    std::string              Entry;
    std::string              Source;     ///< path of the file
    std::vector<std::string> Words;      ///< in alphabetical order, each defined as "true"
    std::string              CacheName;  ///< without folder and extension
    Name_K                   Key = 0;    ///< the same for the same source, entry point and words
    int32_t                  SourceTime = -1;   ///< of the source and all that it includes
    bool                     Failed     = false;  ///< until its source changes
    uint32_t                 UseCount   = 0;
    std::unique_ptr<platform::Shader> Shader;
};

struct VShaderDecl_K : ShaderDecl_K {};

/// Textures of the renderer that pixel shaders read, by the names in the sources.
enum class SpecialTexture { SkyCubeMap, WaterBump, ScreenCopy, NormalizeCubeMap, RadiosityMap, Bloom,
                            ProjSpotMap0, ProjSpotMap1, ProjSpotMap2, BumpMap0, BumpMap1, BumpMap2, Count };

/// Constants of pixel shaders, by the names in the sources.
enum class PixelConstant { TerrainReflectance, Material, DLight, DSkyColor, Refraction, MaterialParams, DeltaTime,
                           SampleOffset, SampleWeight, Omni0, Omni1, Omni2, Count };

struct PShaderDecl_K : ShaderDecl_K {
    static constexpr int MaterialStages = 8;

    PShaderDecl_K();
    void BindNames(const platform::ShaderCode& code) override;

    int GetStage(SpecialTexture texture) const { return Textures[static_cast<size_t>(texture)]; }
    int GetRegister(PixelConstant constant) const { return Constants[static_cast<size_t>(constant)]; }

    // -1: the shader doesn't read it.
    std::array<int, MaterialStages> MaterialTexture;  ///< for each stage, which texture of the material it shows
    std::array<int, static_cast<size_t>(SpecialTexture::Count)> Textures;   ///< stages
    std::array<int, static_cast<size_t>(PixelConstant::Count)>  Constants;  ///< first registers
};

/// Every shader of the renderer, made from the HLSL sources when it is needed. Compiled shaders are kept in the user's
/// "cache" folder, for the same source text and the same adapter and driver.
class ShaderLibrary_K {
public:
    explicit ShaderLibrary_K(platform::GraphicsDevice& device);

    /// The shader of a source, an entry point and words joined by "+"; order and repeats of the words don't matter.
    /// The same request gets the same shader.
    VShaderDecl_K& GetVertexShader(std::string_view file, std::string_view entry, std::string_view words = {});
    PShaderDecl_K& GetPixelShader(std::string_view file, std::string_view entry, std::string_view words = {});

    /// Makes a shader usable; false when it can't be.
    bool EnsureShader(ShaderDecl_K& shader, platform::ShaderStage stage);

    /// Compiles those again whose sources changed. A shader that fails keeps what it had.
    void ReloadShaders();

    int GetVertexShaderCount() const { return static_cast<int>(Vertex.size()); }
    int GetPixelShaderCount() const { return static_cast<int>(Pixel.size()); }

private:
    template <class Decl>
    Decl& Register(std::vector<std::unique_ptr<Decl>>& pool, platform::ShaderStage stage, std::string_view file,
                   std::string_view entry, std::string_view words);
    bool Make(ShaderDecl_K& shader, platform::ShaderStage stage);
    bool Use(const platform::ShaderCode& code, ShaderDecl_K& shader, std::string& errors);

    platform::GraphicsDevice& Device;
    uint32_t AdapterKey;
    std::vector<std::unique_ptr<VShaderDecl_K>> Vertex;
    std::vector<std::unique_ptr<PShaderDecl_K>> Pixel;
    std::vector<std::string> Missing;  ///< sources that were reported
};
