#pragma once

#include "LIBPC_Common/Renderer/ShaderDecl_K.h"

#include <string_view>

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
    Decl& Register(std::vector<std::unique_ptr<Decl>>& pool, platform::ShaderStage stage, std::string_view file, std::string_view entry,
                   std::string_view words);
    bool  Make(ShaderDecl_K& shader, platform::ShaderStage stage);
    bool  Use(const platform::ShaderCode& code, ShaderDecl_K& shader, std::string& errors);

    platform::GraphicsDevice&                   Device;
    uint32_t                                    AdapterKey;
    std::vector<std::unique_ptr<VShaderDecl_K>> Vertex;
    std::vector<std::unique_ptr<PShaderDecl_K>> Pixel;
    std::vector<std::string>                    Missing;  ///< sources that were reported
};
