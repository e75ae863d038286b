#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

enum class ShaderStage : uint8_t { Vertex, Pixel };

/// Where a shader reads a name: the texture stage of a sampler, or the first register of a constant.
struct ShaderName {
    std::string Name;
    bool        IsSampler = false;
    int         Register  = 0;
    int         Count     = 1;  ///< registers of four floats; 1 for a sampler
};

/// A compiled shader: all that the graphics device needs, and all that a cache has to keep.
struct ShaderCode {
    ShaderStage             Stage = ShaderStage::Vertex;
    std::string             Text;   ///< GLSL, the alpha test included
    std::vector<ShaderName> Names;  ///< what the shader really uses

    const ShaderName* Find(std::string_view name) const;

    std::vector<std::byte> Pack() const;
    /// Empty when the bytes are cut short or damaged.
    static std::optional<ShaderCode> Unpack(std::span<const std::byte> bytes);
};

/// Compiles one entry point of an HLSL source, each of `words` defined as "true".
///
/// - Constants are globals: `float4x4 gView : register(c5)` of a vertex shader lies in registers 5 to 8, a column each.
///   Constants without a register get one, which `Names` tells.
/// - Samplers are `sampler2D` and `samplerCUBE`, read with `tex2D` and `texCUBE`; stages count from 0 in source order.
/// - Vertex inputs and what goes from vertex to pixel shader meet by semantic (POSITION0 to 7, NORMAL0, COLOR0 and 1,
///   TEXCOORD0 to 7, BLENDINDICES0). A vertex shader writes its position to SV_POSITION, a pixel shader its colour to
///   SV_TARGET0.
/// - `#include` is the caller's business: the source comes complete.
///
/// Fails with the compiler's text in `errors`.
std::optional<ShaderCode> CompileShader(const std::string& source, const std::string& entryPoint, std::span<const std::string> words,
                                        ShaderStage stage, std::string& errors);

/// Slot of a vertex input, the same for every shader and vertex layout; -1 when there is no such semantic.
int VertexInputSlot(std::string_view semantic);

}  // namespace platform
