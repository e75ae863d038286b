#pragma once

#include "LIBPC_Common/Renderer/RenderPrimitive.h"
#include "LIBPC_Common/Renderer/ShaderLibrary_K.h"

#include <string>

/// What one draw binds.
struct ShaderComboEntry {
    const platform::VertexLayout* Layout     = nullptr;
    VShaderDecl_K*                Vertex     = nullptr;
    PShaderDecl_K*                Pixel      = nullptr;
    PShaderDecl_K*                Projecting = nullptr;  ///< in its place while a spot projects a picture
};

/// How a draw is lit. Without a radiosity map lights and vertex colours do it alone.
enum class LightVariant { VertexLight, RadiosityAndVertexLight, Count };

/// Chooses the shaders of each draw: by what is drawn, in which pass, with which type of material and which textures.
class ShaderTable_K {
public:
    static constexpr int Kinds         = 17;
    static constexpr int PassKinds     = 8;
    static constexpr int MaterialTypes = 18;
    static constexpr int TextureMasks  = 16;

    // Passes. The others draw like the normal one.
    static constexpr int NormalPass   = 0;
    static constexpr int DepthPass    = 2;
    static constexpr int OmniPass     = 3;  ///< the normal pass, with lamps
    static constexpr int DistortPass  = 4;
    static constexpr int OmniOnlyPass = 5;
    static constexpr int HeatPass     = 6;
    static constexpr int GlowPass     = 7;  ///< of rotating shapes

    ShaderTable_K(platform::GraphicsDevice& device, ShaderLibrary_K& shaders);

    /// Null when nothing is drawn. Types that have no shaders of their own look like type 0.
    const ShaderComboEntry* Find(int kind, int passKind, int materialType, int textureMask, LightVariant variant) const;
    /// Bytes of a vertex that the kind's shaders read.
    static int GetVertexSize(int kind);

private:
    /// Layout and entry point of a kind.
    struct KindShaders;

    ShaderComboEntry& At(int kind, int passKind, int materialType, int textureMask, LightVariant variant);
    void              FillPlainKind(const KindShaders& kind);
    void              FillLitKind(const KindShaders& kind, LightVariant variant);

    ShaderLibrary_K&                                     Shaders;
    std::vector<std::unique_ptr<platform::VertexLayout>> Layouts;
    std::vector<ShaderComboEntry>                        Entries;
};
