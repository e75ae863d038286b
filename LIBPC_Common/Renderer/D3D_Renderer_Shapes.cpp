// Loose shapes: triangles in view space, and everything that is drawn in pixels of the screen.

#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "LIBPC_Common/Renderer/D3D_Renderer_K.h"
#include "LIBPC_Common/Renderer/DebugFont.h"
#include "Scene/Cameras/Camera_K.h"

#include <algorithm>

// ---- View space ------------------------------------------------------------------------------------

void D3D_Renderer_K::QueueStrip3D(std::span<const Vertex3D> vertices, bool isBlended, int opaqueLayer, float depth)
{
    const FlagSet<MaterialFlag> material  = CurrentMaterial ? CurrentMaterial->Flags : FlagSet<MaterialFlag>();
    const bool                  isVisible = !CurrentMaterial || CurrentMaterial->GetType() != MaterialType::Invisible;

    // An invisible material writes neither colour nor alpha. Its opaque strips still write depth,
    // so they can hide what is drawn behind them later.
    uint16_t flags = isVisible ? CullCounterClockwise | ColorWrite | AlphaWrite : CullCounterClockwise;
    if (material.Has(MaterialFlag::TwoSided))
        flags &= static_cast<uint16_t>(~CullCounterClockwise);
    // Blended strips test depth but don't write it, so that one doesn't block another behind it.
    flags |= isBlended ? DepthTest | AlphaBlend : DepthTest | DepthWrite;

    RenderPrimitive& primitive = NewPrimitive();
    // Fewer than three vertices make no triangle, and the unsigned subtraction below would wrap. A
    // strip that the stream can't take is dropped in the same way.
    if (vertices.size() < 3 || !Stream3D.Add(vertices, primitive))
        return;
    primitive.Type           = PrimitiveType::TriangleStrip;
    primitive.Kind           = Primitive3DKind;
    // After the first two vertices each further one adds a triangle: four vertices make two.
    primitive.PrimitiveCount = static_cast<uint16_t>(vertices.size() - 2);

    const auto* const fog   = Constants.Get<FogConstant_K>(FogCst);
    auto&             block = Constants.Acquire<FogConstant_K>(FogCst);
    block.Plane             = fog->Plane;
    // The colour comes from FogColour, but the switch in w is kept, so a strip with an additive
    // material stays free of fog.
    block.Color             = { FogColour.x, FogColour.y, FogColour.z, fog->Color.w };
    // Only opaque strips use the caller's layer. Blended ones go to one of the two blended layers,
    // as the material says.
    SetPacketLayer(!isBlended ? opaqueLayer : material.Has(MaterialFlag::FirstBlendLayer) ? BlendedLayer1 : BlendedLayer2);
    SetRenderFlags(flags);
    SetPacketDepth(depth);
    AddPacket(primitive, ShaderTable_K::NormalPass);
}

void D3D_Renderer_K::DrawTriangle3D(const Vertex3D& a, const Vertex3D& b, const Vertex3D& c)
{
    DrawStrip3D(std::array{ a, b, c });
}

void D3D_Renderer_K::DrawStrip3D(std::span<const Vertex3D> vertices)
{
    bool  isBlended = CurrentMaterial && CurrentMaterial->Flags.Has(MaterialFlag::Blended);
    float depth     = 0;
    for (const Vertex3D& vertex : vertices) {
        // A strip is queued as a single packet, so one vertex with alpha below 1 makes the whole
        // strip blended.
        isBlended |= vertex.Color.w < 1;
        depth += vertex.Position.z;
    }
    // The sort depth is the mean distance of the vertices. The lower bound of 1 avoids dividing by
    // zero for an empty strip, which QueueStrip3D then drops.
    QueueStrip3D(vertices, isBlended, MiddleLayer, depth / static_cast<float>(std::max<size_t>(vertices.size(), 1)));
}

void D3D_Renderer_K::DrawStrip3DFlat(std::span<const Vertex3D> vertices)
{
    // Only the material decides on blending here; the alphas of the vertices aren't looked at. The
    // depth is a fixed 1 rather than the strip's own distance.
    QueueStrip3D(vertices, CurrentMaterial && CurrentMaterial->Flags.Has(MaterialFlag::Blended), FrontLayer, 1);
}

void D3D_Renderer_K::DrawQuads3D(std::span<const Vertex3D> corners)
{
    // A draw call for each would take longer than the drawing: the strips are joined by triangles without area.
    constexpr size_t      joinedSize = 6, most = Primitive3D_K::BufferVertices / joinedSize;
    std::vector<Vertex3D> strip;
    // No batch holds more than the vertex buffer can take, counted at six vertices for each quad.
    // Clearing the vector between batches keeps this memory.
    strip.reserve(std::min(corners.size() / 4, most) * joinedSize);
    while (corners.size() >= 4) {
        strip.clear();
        for (size_t i = 0; i < most && corners.size() >= 4; ++i) {
            // Repeating the last corner and the next first one adds triangles without area. Two
            // quads make 4 + 6 = 10 vertices, and the second quad's first triangle is number 6
            // counted from 0, an even place like the first quad's, so its faces keep their
            // winding.
            if (i != 0) {
                strip.push_back(strip.back());
                strip.push_back(corners[0]);
            }
            strip.insert(strip.end(), corners.begin(), corners.begin() + 4);
            // Each quad uses up four corners, given in strip order. One to three left over at the
            // end are ignored.
            corners = corners.subspan(4);
        }
        // The quads count as blended whatever their colours, and every batch is sorted by the
        // PacketDepth set beforehand, not by its own distance.
        QueueStrip3D(strip, true, BlendedLayer2, PacketDepth);
    }
}

/// Where a point in view space appears. It must lie in front of the camera.
Vec2f D3D_Renderer_K::ProjectToPixel(const Vec3f& point) const
{
    const Viewport_K& view  = Viewports[CurrentViewport];
    const auto        width = static_cast<float>(view.Width), height = static_cast<float>(view.Height);
    // Dividing by distance and ratio gives -1 to 1 across the view, and half the width turns that
    // into pixels. For x = 1, z = 2, ratio 1 and width 640 the point lies 160 pixels right of the
    // centre. Height is subtracted because screen rows count downwards.
    return { view.GetHCenter() + point.x / (point.z * view.GetHRatio()) * width / 2,
             view.GetVCenter() - point.y / (point.z * view.GetVRatio()) * height / 2 };
}

void D3D_Renderer_K::DrawLine3D(const Vec3f& from, const Vec3f& to, const Vec4f& color, bool depthTest, bool halfBright)
{
    if (!Viewports[CurrentViewport].GetCamera() || (from.z < NearDistance && to.z < NearDistance))
        return;
    // The part behind the camera can't be projected.
    Vec3f start = from, end = to;
    // At most one end is too near here, so the divisor can't be zero. If the limit were 1, a line
    // from z = -1 to z = 3 would be cut at 2 / 4 = 0.5 of its length, just where z is 1.
    if (start.z < NearDistance)
        start = Vec3f::Lerp(start, end, (NearDistance - start.z) / (end.z - start.z));
    if (end.z < NearDistance)
        end = Vec3f::Lerp(end, start, (NearDistance - end.z) / (start.z - end.z));

    const float    bright = halfBright ? 0.5f : 1.0f;
    // Halving affects the three colours only; alpha stays as given.
    const uint32_t packed = PackColor({ color.x * bright, color.y * bright, color.z * bright, color.w });
    const auto     vertex = [&](const Vec3f& point) {
        const Vec2f pixel = ProjectToPixel(point);
        // The depth is the projection's value before the division, with the distance stored beside
        // it, so the line can be compared with the scene's depths.
        return Vertex2D{ pixel.x, pixel.y, DepthScale * point.z - DepthOffset, point.z, packed };
    };
    const Vertex2D line[] = { vertex(start), vertex(end) };
    // The default material is bound before the flags, because binding may change the culling bits.
    // The caller's material isn't put back.
    SetDefaultMaterial();
    // Without the depth test, depth writing goes off too, so a line shown through walls leaves no
    // trace in the depth buffer.
    ApplyRenderFlags(depthTest ? OpaqueState : OpaqueState & ~(DepthTest | DepthWrite));
    DrawUserPrimitive(PrimitiveType::LineList, 1, line, sizeof(Vertex2D), Primitive2DKind, 0);
}

void D3D_Renderer_K::DrawPoint3D(const Vec3f& point, const Vec4f& color, float size)
{
    if (point.z < NearDistance || !Viewports[CurrentViewport].GetCamera())
        return;
    const Vec2f pixel = ProjectToPixel(point);
    // The cross is two lines, each 2 * size + 1 pixels long: size 2 reaches from 2 left of the
    // point to 3 right of it.
    DrawLine2DDepth({ pixel.x - size, pixel.y }, { pixel.x + size + 1, pixel.y }, color, point.z);
    DrawLine2DDepth({ pixel.x, pixel.y - size }, { pixel.x, pixel.y + size + 1 }, color, point.z);
}

void D3D_Renderer_K::DrawText3D(const Vec3f& point, std::string_view text, const Vec4f& color, bool centred)
{
    const Camera_K* const camera = Viewports[CurrentViewport].GetCamera();
    // Points at or behind the camera can't be projected, and text past the far plane is left out
    // like the scene there.
    if (!camera || point.z <= 0 || point.z > camera->GetFar())
        return;
    Vec2f pixel = ProjectToPixel(point);
    // Half the width is taken from the count of all characters, so a line break in the text counts
    // as a glyph too and the centring suits a single line.
    if (centred)
        pixel.x -= static_cast<float>(text.size() * DebugGlyphSize) / 2;
    // The distance is kept slightly beyond the near plane, however close the point is.
    DrawText2D(pixel, text, color, std::max(point.z, camera->GetNear() + 0.01f));
}

// ---- Pixels of the screen --------------------------------------------------------------------------

namespace {

float OpacityOf(const Material_K* material)
{
    // Values above 1 are capped, and a missing material counts as opaque.
    return material ? std::min(material->Color.w, 1.0f) : 1;
}

bool IsSeenThrough(const Material_K* material, float opacity)
{
    // Either cause is enough: a material marked as blended is blended even at full opacity.
    return opacity < 1 || (material && material->Flags.Has(MaterialFlag::Blended));
}

}  // namespace

/// The two last coordinates of a vertex. What is nearest lies in front of all that the camera sees.
Vec2f D3D_Renderer_K::PlaceInDepth(float depth) const
{
    // Distances up to NearDistance, among them 0, land at depth 0, the very front. Greater ones
    // get the same depth formula as the scene, so the shape can be hidden by it.
    return depth > NearDistance ? Vec2f{ DepthScale * depth - DepthOffset, depth } : Vec2f{ 0, NearDistance };
}

void D3D_Renderer_K::DrawPolygon2D(std::span<const Vec2f> strip, const Vec4f& color, float depth)
{
    if (strip.size() < 3)
        return;
    const auto [z, away] = PlaceInDepth(depth);
    std::vector<Vertex2D> vertices;
    for (const Vec2f& point : strip)
        vertices.push_back({ point.x, point.y, z, away, PackColor(color) });
    // Opacity only decides whether the strip is blended; the vertices carry the colour's own
    // alpha. The strip goes to the batch with the current material, which must be bound
    // beforehand.
    Batch2D.AddStrip(vertices, CurrentMaterial, IsSeenThrough(CurrentMaterial, std::min(color.w, OpacityOf(CurrentMaterial))));
}

void D3D_Renderer_K::DrawTriangle2D(const Vec2f& a, const Vec2f& b, const Vec2f& c, const Vec4f& color, float depth)
{
    DrawPolygon2D(std::array{ a, b, c }, color, depth);
}

void D3D_Renderer_K::DrawPolygonList2D(std::span<const Vec2f> fan, const Vec4f& color, float depth)
{
    if (fan.size() < 3)
        return;
    // The batch takes strips, so the fan is rewritten as one. Each corner after the third adds
    // five entries, whose repeats make triangles without area: corners 0 1 2 3 become 0 1 2 2 0 0
    // 2 3, and only 0 1 2 and 0 2 3 cover pixels.
    std::vector<Vec2f> strip{ fan[0], fan[1], fan[2] };
    for (size_t i = 3; i < fan.size(); ++i)
        strip.insert(strip.end(), { fan[i - 1], fan[0], fan[0], fan[i - 1], fan[i] });
    DrawPolygon2D(strip, color, depth);
}

/// A rectangle, its colours at the top and at the bottom.
void D3D_Renderer_K::AddQuad2D(const Area& area, const Area& texture, const Vec4f& top, const Vec4f& bottom, float depth,
                               Material_K* material, bool isBlended)
{
    const auto [z, away] = PlaceInDepth(depth);
    const uint32_t upper = PackColor(top), lower = PackColor(bottom);
    // The corners run top left, top right, bottom left, bottom right, the order in which a strip
    // of two triangles fills a rectangle. The upper two share one colour and the lower two the
    // other, which gives a vertical gradient.
    const Vertex2D corners[] = { { area.From.x, area.From.y, z, away, upper, texture.From.x, texture.From.y },
                                 { area.To.x, area.From.y, z, away, upper, texture.To.x, texture.From.y },
                                 { area.From.x, area.To.y, z, away, lower, texture.From.x, texture.To.y },
                                 { area.To.x, area.To.y, z, away, lower, texture.To.x, texture.To.y } };
    Batch2D.AddStrip(corners, material, isBlended);
}

void D3D_Renderer_K::Draw2DPrimitiveA(const std::array<Vec2f, 4>& corners, const std::array<Vec3f, 4>& colors,
                                      const std::array<Vec2f, 4>& texture, float depth, float alpha)
{
    const Viewport_K& view = Viewports[CurrentViewport];
    const auto [z, away]   = PlaceInDepth(depth);
    std::array<Vertex2D, 4> vertices;
    for (int i = 0; i < 4; ++i)
        vertices[i] = { corners[i].x + static_cast<float>(view.X),
                        corners[i].y + static_cast<float>(view.Y),
                        z,
                        away,
                        PackColor({ colors[i].x, colors[i].y, colors[i].z, alpha }),
                        texture[i].x,
                        texture[i].y };
    Batch2D.AddStrip(vertices, CurrentMaterial, IsSeenThrough(CurrentMaterial, std::min(alpha, OpacityOf(CurrentMaterial))));
}

void D3D_Renderer_K::Draw2DPrimitiveB(const Vec2f& topLeft, const Vec2f& bottomRight, const Vec2f& textureTopLeft,
                                      const Vec2f& textureBottomRight, const Vec3f& color, float depth)
{
    // The colour has no alpha of its own here, so only the material can make this rectangle
    // blended.
    const Vec4f opaque{ color.x, color.y, color.z, 1 };
    AddQuad2D({ topLeft, bottomRight }, { textureTopLeft, textureBottomRight }, opaque, opaque, depth, CurrentMaterial,
              IsSeenThrough(CurrentMaterial, OpacityOf(CurrentMaterial)));
}

void D3D_Renderer_K::DrawTexturedQuad2D(const Vec2f& topLeft, const Vec2f& bottomRight, const Vec2f& textureTopLeft,
                                        const Vec2f& textureBottomRight, const Vec4f& topColor, const Vec4f& bottomColor, float depth)
{
    const Viewport_K& view = Viewports[CurrentViewport];
    const Vec2f       origin{ static_cast<float>(view.X), static_cast<float>(view.Y) };
    // The lowest of the three alphas decides, so a rectangle that fades out at one edge only is
    // blended as well.
    const float       opacity = std::min({ topColor.w, bottomColor.w, OpacityOf(CurrentMaterial) });
    const Vec4f       top{ topColor.x, topColor.y, topColor.z, topColor.w * opacity };
    const Vec4f       bottom{ bottomColor.x, bottomColor.y, bottomColor.z, bottomColor.w * opacity };
    AddQuad2D({ topLeft + origin, bottomRight + origin }, { textureTopLeft, textureBottomRight }, top, bottom, depth, CurrentMaterial,
              IsSeenThrough(CurrentMaterial, opacity));
}

void D3D_Renderer_K::DrawGradientRect2D(const Vec2f& topLeft, const Vec2f& bottomRight, const Vec4f& topColor, const Vec4f& bottomColor,
                                        float depth)
{
    const float opacity = std::min({ topColor.w, bottomColor.w, OpacityOf(CurrentMaterial) });
    // Both colours keep their own alphas, and the texture area is empty, so all corners read the
    // same texture point.
    AddQuad2D({ topLeft, bottomRight }, {}, topColor, bottomColor, depth, CurrentMaterial, IsSeenThrough(CurrentMaterial, opacity));
}

void D3D_Renderer_K::DrawRect2D(const Vec2f& topLeft, const Vec2f& bottomRight, const Vec4f& color, float depth)
{
    // No material is passed, so whatever is bound has no influence and alpha alone decides on
    // blending.
    AddQuad2D({ topLeft, bottomRight }, {}, color, color, depth, nullptr, color.w < 1);
}

void D3D_Renderer_K::DrawLine2DDepth(const Vec2f& from, const Vec2f& to, const Vec4f& color, float depth)
{
    const auto [z, away]  = PlaceInDepth(depth);
    const Vertex2D line[] = { { from.x, from.y, z, away, PackColor(color) }, { to.x, to.y, z, away, PackColor(color) } };
    SetDefaultMaterial();
    // The line is drawn at once, not batched, with the depth test of the opaque state.
    // CurrentMaterial is the default one afterwards.
    ApplyRenderFlags(OpaqueState);
    DrawUserPrimitive(PrimitiveType::LineList, 1, line, sizeof(Vertex2D), Primitive2DKind, 0);
}

Material_K* D3D_Renderer_K::MakeDebugFont()
{
    // The font is made once, on first use. Before the class manager exists the result is null, and
    // a later call tries again.
    if (DebugFont || !gData.ClassMgr)
        return DebugFont.Get();
    const HandleTo<Bitmap_K>   bitmap(gData.ClassMgr->NewResourceObject(K_NameCrc("Bitmap_K"), K_NameCrc("DebugFontTexture")));
    const HandleTo<Material_K> material(gData.ClassMgr->NewResourceObject(K_NameCrc("Material_K"), K_NameCrc("DebugFontMaterial")));
    if (!bitmap || !material)
        return nullptr;
    bitmap->Create(DebugFontSize, DebugFontSize, PixelFormat::A4R4G4B4);
    // Assigning the flags leaves Filtered unset, so BindMaterialTextures chooses point filtering
    // and the small glyphs keep sharp edges.
    bitmap->Flags = BitmapFlag::RunTime;
    DrawDebugFont(bitmap->GetPixels());
    material->Flags.Set({ MaterialFlag::ClampU, MaterialFlag::ClampV });
    material->SetTexture(Material_K::Diffuse, bitmap.Get());
    // The font is kept only once texture and material are complete; a failure above leaves the
    // member empty, so the next call starts over.
    DebugFont = material;
    return material.Get();
}

void D3D_Renderer_K::DrawText2D(const Vec2f& position, std::string_view text, const Vec4f& color, float depth)
{
    constexpr float   size = DebugGlyphSize, cell = 1.0f / 16, lineHeight = 10;
    Material_K* const kept = CurrentMaterial;
    Material_K* const font = MakeDebugFont();
    // This check comes before any material is bound, so without a font the caller's material is
    // still current.
    if (!font)
        return;
    BindMaterial(font);
    Vec2f at = position;
    for (const char c : text) {
        const auto character = static_cast<unsigned char>(c);
        // A tilde breaks the line just as a newline does: back to the starting column and ten
        // pixels down.
        if (c == '\n' || c == '~') {
            at = { position.x, at.y + lineHeight };
            continue;
        }
        if (HasDebugGlyph(character)) {
            // The texture is a grid of 16 by 16 cells, indexed by the character's code. 'A' is 65,
            // so column 1 and row 4, starting at 0.0625 and 0.25. The unsigned conversion above
            // keeps codes from 128 up from becoming negative.
            const Vec2f from{ static_cast<float>(character % 16) * cell, static_cast<float>(character / 16) * cell };
            Draw2DPrimitiveB(at, at + Vec2f{ size, size }, from, from + Vec2f{ cell, cell }, color.ToVec3(), depth);
        }
        // A character without a glyph, such as one the font lacks, still takes up its width, so
        // columns stay aligned.
        at.x += size;
    }
    // The caller's material is bound again. If there was none, BindMaterial puts the default in
    // its place, so CurrentMaterial isn't null afterwards.
    BindMaterial(kept);
}
