/*
 * Collects screen-space strips and draws them in the order they were added. AddStrip lengthens the
 * last batch when material and flags match and starts a new one otherwise; Flush draws each batch
 * with one call and empties both lists.
 */
#include "LIBPC_Common/Renderer/Batch2D_K.h"

#include "LIBPC_Common/Renderer/D3D_Renderer_K.h"

uint32_t PackColor(const Vec4f& color)
{
    // Cuts the fraction off: 0.5 becomes 127. Opaque red packs to 0xFFFF0000.
    const auto byte = [](float value) { return static_cast<uint32_t>(K_Clamp(value, 0, 1) * 255); };
    return byte(color.z) | byte(color.y) << 8 | byte(color.x) << 16 | byte(color.w) << 24;
}

void Batch2D_K::AddStrip(std::span<const Vertex2D> strip, Material_K* material, bool isBlended)
{
    constexpr int mostVertices = 16384;

    auto flags = static_cast<uint16_t>(isBlended ? DepthTest | AlphaBlend : DepthTest | DepthWrite);
    // An invisible material leaves the colours alone, but unblended strips still write depth.
    if (!material || material->GetType() != MaterialType::Invisible)
        flags |= ColorWrite | AlphaWrite;

    const bool joins =
        !Batches.empty() && Batches.back().Material == material && Batches.back().Flags == flags && Batches.back().Count < mostVertices;
    // Two strips of 4 points make 10, so the second starts at an even place and keeps its winding.
    // The strip must not be empty.
    if (joins) {
        Vertices.push_back(Vertices.back());
        Vertices.push_back(strip.front());
    } else {
        Batches.push_back({ material, flags, static_cast<int>(Vertices.size()), 0 });
    }
    Vertices.insert(Vertices.end(), strip.begin(), strip.end());
    Batches.back().Count = static_cast<int>(Vertices.size()) - Batches.back().First;
}

void Batch2D_K::Flush()
{
    if (Batches.empty())
        return;
    Renderer.ApplyRenderFlags(OpaqueState);
    for (const Batch& batch : Batches) {
        Renderer.BindMaterial(batch.Material);
        Renderer.ApplyRenderFlags(batch.Flags);
        // A strip of n points has n - 2 triangles, those without area included.
        Renderer.DrawUserPrimitive(PrimitiveType::TriangleStrip, batch.Count - 2, &Vertices[batch.First], sizeof(Vertex2D), Primitive2DKind,
                                   0);
    }
    Batches.clear();
    Vertices.clear();
}
