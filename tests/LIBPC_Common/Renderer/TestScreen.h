/*
 * Sets up the globals, a window and a renderer for a test, builds shapes in vertex and index
 * buffers, draws them and reads pixels back. A test makes materials and primitives first, may
 * place the view with LookFrom, queues packets in the callback of DrawFrame and then asks PixelAt.
 * Objects made here are kept alive by Roots, while the gData pointers lead to members of the
 * screen itself. So the constructor and the destructor follow a strict order, and only one screen
 * can be in use at a time.
 */
#pragma once

#include "LIBPC_Common/Renderer/D3D_Renderer_K.h"
#include "LIBPC_Common/WinGlobals.h"
#include "Rendering/DrawContext_K.h"
#include "Rendering/Mat4x4Buffer_K.h"
#include "Rendering/MaterialAnim_K.h"
#include "Rendering/MaterialManager_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Rendering/VertexBuffer_K.h"
#include "Scene/Lights/LightData_K.h"
#include "Services/SoundManager_K.h"
#include "TestObjects.h"

#include <cmath>
#include <cstring>

/// A renderer over a small window, and shapes to draw with it. The camera stands at the origin and looks along z, with
/// a view as wide as it is deep.
class TestScreen : public TestObjects {
public:
    static constexpr int Width = 320, Height = 240;

    /// As stored in mesh files.
    struct MeshVertex {
        Vec3f    Position;
        uint32_t Color;
        uint32_t Normal;  ///< bytes z, y, x
        Vec2f    Uv, Uv2;
    };

    explicit TestScreen(int width = Width, int height = Height)
    {
        RegisterClass<Bitmap_K>("Bitmap_K", "Object_K");
        RegisterClass<Material_K>("Material_K", "BaseObject_K");
        RegisterClass<MaterialAnim_K>("MaterialAnim_K", "Material_K");
        RegisterClass<LightData_K>("LightData_K", "ObjectData_K");
        // The managers are members and exist before this body runs, so their addresses can be
        // handed out before the renderer is made and started.
        gData.SoundMgr       = &Sound;
        gData.MaterialMgr    = &Materials;
        gData.MatrixBuffer   = &Matrices;
        gData.MaterialStages = FlagSet<MaterialStage>::FromWord(15);
        gData.UserApplPath   = "C:\\USER\\";
        gWin.MainWindow      = platform::Window::Create("test");
        Renderer             = std::make_unique<D3D_Renderer_K>();
        gData.MainRdr        = Renderer.get();
        // A constructor cannot report a failed test, and whatever follows draws through the
        // renderer, so the program ends here.
        if (!Renderer->Init(width, height))
            std::abort();
        Renderer->SetSplitType(1);
        Datas             = std::make_unique<SystemDatas_K>();
        gData.SystemDatas = Datas.get();
        // Drops what starting up has written, so that a test finds only its own output.
        Console.TakeOutput();
    }
    // Takes down in the reverse order: objects go while the renderer still runs, the handles are
    // checked once Roots is empty, and the window outlives the renderer. MainRdr is cleared only
    // after the renderer is gone, so it can still be reached during its own destruction.
    ~TestScreen() override
    {
        gData.SystemDatas = nullptr;
        Datas.reset();
        Roots.clear();
        CheckHandles();
        Renderer->Shutdown();
        Renderer.reset();
        gData.MainRdr = nullptr;
        gWin.MainWindow.reset();
        gData.SoundMgr     = nullptr;
        gData.MaterialMgr  = nullptr;
        gData.MatrixBuffer = nullptr;
    }

    /// One frame. `scene` queues what is seen in the first viewport.
    template <class Scene>
    void DrawFrame(Scene scene)
    {
        const FlagSet<RenderFlag> flags = Renderer->Flags;
        Renderer->BeginRender();
        Renderer->Flags.Clear(RenderFlag::Glow);  // nothing is there yet that could glow
        Renderer->DrawViewport(0, 1.0f / 60);
        // Put back before the scene is queued, so that a glow the test has switched on applies to
        // the scene and its flush.
        Renderer->Flags = flags;
        DrawContext_K context;
        context.Viewport = &Renderer->GetViewport(0);
        context.Rect     = { 0, 0, static_cast<float>(Renderer->GetScreenWidth()), static_cast<float>(Renderer->GetScreenHeight()) };
        context.Pass     = DrawPass::Scene;
        scene(context);
        Renderer->FlushViewport(context);
        Renderer->EndRender(1.0f / 60);
    }

    // Copies the whole back buffer for a single pixel, with no check of the range. At (160, 120)
    // in a picture 320 wide the offset is (120 * 320 + 160) * 4 = 154240. The result is 0xRRGGBB,
    // with the top byte masked out.
    uint32_t PixelAt(int x, int y)
    {
        Renderer_K::Picture picture;
        Renderer->ReadBackBuffer(picture, false);
        uint32_t pixel = 0;
        std::memcpy(&pixel, &picture.Pixels[(static_cast<size_t>(y) * picture.Width + x) * 4], 4);
        return pixel & 0xFFFFFF;
    }

    // Roots owns the material, so the reference holds until Roots is cleared.
    Material_K& MakeMaterial(const Vec3f& color, int type = 0)
    {
        const HandleTo<Material_K> material = New<Material_K>("Material_K");
        Roots.push_back(material);
        material->Color = { color.x, color.y, color.z, 1 };
        material->SetType(type);
        return *material.Get();
    }

    Bitmap_K& MakeBitmap(int size, PixelFormat format = PixelFormat::BGRA)
    {
        const HandleTo<Bitmap_K> bitmap = New<Bitmap_K>("Bitmap_K");
        Roots.push_back(bitmap);
        bitmap->Create(size, size, format);
        return *bitmap.Get();
    }

    static uint32_t PackNormal(const Vec3f& n)
    {
        // Maps -1, 0 and 1 to 1, 128 and 255, so the normal (0, 0, -1) becomes 0x808001.
        // Components have to stay within -1 to 1: anything larger would spill into the
        // neighbouring byte.
        const auto byte = [](float v) { return static_cast<uint32_t>(std::lround(v * 127 + 128)); };
        return byte(n.z) | byte(n.y) << 8 | byte(n.x) << 16;
    }

    /// A grid of points over (u, v) from 0 to 1, as one strip. Seen from where u runs to the right and v downwards.
    template <class PointAt>
    RenderPrimitive MakeSurface(int cells, PointAt pointAt, uint16_t kind = MeshKind)
    {
        std::vector<MeshVertex> vertices;
        std::vector<uint16_t>   strip;
        for (int y = 0; y <= cells; ++y) {
            for (int x = 0; x <= cells; ++x) {
                const float u = static_cast<float>(x) / static_cast<float>(cells), v = static_cast<float>(y) / static_cast<float>(cells);
                Vec3f       normal;
                const Vec3f place = pointAt(u, v, normal);
                vertices.push_back({ place, 0, PackNormal(normal), { u, v }, { u, v } });
                // The last row only supplies points, since the cells above it have already used
                // them as their lower edge.
                if (y == cells)
                    continue;
                const auto index = static_cast<uint16_t>(y * (cells + 1) + x);
                const auto below = static_cast<uint16_t>(index + cells + 1);
                if (x == 0 && y != 0)
                    strip.push_back(below);  // joined to the row before by triangles without area
                strip.push_back(below);
                strip.push_back(index);
                // Together with the repeated first index of the next row this adds two indices, an
                // even number, so the winding stays the same from row to row. With 2 cells the
                // strip is 3 0 4 1 5 2 2 6 6 3 7 4 8 5: 12 triangles, 4 of them without area.
                if (x == cells && y + 1 != cells)
                    strip.push_back(index);
            }
        }
        RenderPrimitive primitive;
        primitive.Type           = PrimitiveType::TriangleStrip;
        primitive.Kind           = static_cast<ShaderKind>(kind);
        primitive.Vertices       = Renderer->CreateVertexBuffer(vertices.size() * sizeof(MeshVertex));
        primitive.Indices        = Renderer->CreateIndexBuffer(strip.size());
        primitive.Stride         = sizeof(MeshVertex);
        // A strip of n indices has n - 2 triangles, here 2 * cells * (cells + 2) - 4. That fits 16
        // bits up to 180 cells, and at least one cell is needed.
        primitive.PrimitiveCount = static_cast<uint16_t>(strip.size() - 2);
        std::memcpy(primitive.Vertices->Lock(), vertices.data(), vertices.size() * sizeof(MeshVertex));
        primitive.Vertices->Unlock();
        std::memcpy(primitive.Indices->Lock(), strip.data(), strip.size() * 2);
        primitive.Indices->Unlock();
        return primitive;
    }

    RenderPrimitive MakeSphere(int cells = 24)
    {
        return MakeSurface(cells, [](float u, float v, Vec3f& normal) {
            const float turn = u * 2 * K_Pi, tilt = v * K_Pi;
            // On a sphere of radius 1 around the origin the normal is also the place. The first
            // row gathers at the top, y = 1, the last at the bottom, and the columns at u 0 and 1
            // coincide but keep their own texture coordinates.
            normal = { std::sin(tilt) * std::cos(turn), std::cos(tilt), std::sin(tilt) * std::sin(turn) };
            return normal;
        });
    }

    /// The shadow volume of a box: each triangle has vertices of its own, and every edge is closed by two without area.
    RenderPrimitive MakeBoxVolume(const Vec3f& half)
    {
        struct VolumeVertex {
            Vec3f Position, Normal;
        };
        constexpr int faces[6][4] = { { 0, 1, 2, 3 }, { 5, 4, 7, 6 }, { 4, 0, 6, 2 }, { 1, 5, 3, 7 }, { 4, 5, 0, 1 }, { 2, 3, 6, 7 } };
        const Vec3f   normals[]   = { { 0, 0, -1 }, { 0, 0, 1 }, { -1, 0, 0 }, { 1, 0, 0 }, { 0, 1, 0 }, { 0, -1, 0 } };
        std::vector<VolumeVertex> vertices;
        std::vector<uint16_t>     indices;
        struct Edge {
            int      From, To;
            uint16_t FromVertex, ToVertex;
        };
        std::vector<Edge> edges;
        for (int face = 0; face < 6; ++face) {
            const auto first = static_cast<uint16_t>(vertices.size());
            // The bits of a corner's number choose its signs: 1 is right in x, 2 is down in y, 4
            // is far in z. Corner 5 is therefore (half.x, half.y, half.z).
            for (const int corner : faces[face])
                vertices.push_back(
                    { { corner & 1 ? half.x : -half.x, corner & 2 ? -half.y : half.y, corner & 4 ? half.z : -half.z }, normals[face] });
            const uint16_t own[] = { first, static_cast<uint16_t>(first + 1), static_cast<uint16_t>(first + 2),
                                     static_cast<uint16_t>(first + 3) };
            indices.insert(indices.end(), { own[0], own[1], own[2], own[2], own[1], own[3] });
            // The corners of a face are listed in zigzag for its two triangles; this order walks
            // around its border instead.
            constexpr int around[] = { 0, 1, 3, 2 };
            for (int i = 0; i < 4; ++i) {
                const int a = around[i], b = around[(i + 1) % 4];
                edges.push_back({ faces[face][a], faces[face][b], own[a], own[b] });
            }
        }
        // Neighbouring faces walk their common edge in opposite directions, and From < To takes
        // only one of the two, so the 12 edges are closed once each. Edge 0 to 1 of the first face
        // meets 1 to 0 of the fifth and adds 1 0 18 and 1 18 19, where 0 and 18 are the same
        // corner, as are 1 and 19. These triangles open up only when the two faces move apart.
        for (const Edge& edge : edges)
            for (const Edge& other : edges)
                if (edge.From < edge.To && other.From == edge.To && other.To == edge.From)
                    indices.insert(indices.end(),
                                   { edge.ToVertex, edge.FromVertex, other.ToVertex, edge.ToVertex, other.ToVertex, other.FromVertex });
        RenderPrimitive primitive;
        primitive.Kind           = MeshVolumeKind;
        primitive.Vertices       = Renderer->CreateVertexBuffer(vertices.size() * sizeof(VolumeVertex));
        primitive.Indices        = Renderer->CreateIndexBuffer(indices.size());
        primitive.Stride         = sizeof(VolumeVertex);
        // The indices form separate triangles: 12 for the faces and 24 for the edges make 36.
        primitive.PrimitiveCount = static_cast<uint16_t>(indices.size() / 3);
        std::memcpy(primitive.Vertices->Lock(), vertices.data(), vertices.size() * sizeof(VolumeVertex));
        primitive.Vertices->Unlock();
        std::memcpy(primitive.Indices->Lock(), indices.data(), indices.size() * 2);
        primitive.Indices->Unlock();
        return primitive;
    }

    /// The world as a camera sees it that looks from one point at another.
    void LookFrom(const Vec3f& eye, const Vec3f& at)
    {
        Renderer->SetView(Mat4x4::LookAtLH(eye, at, K_UpAxis));
        Mat4x4 projection;
        projection.m[0][0] = 1.4f;
        // Scaled by the aspect ratio so that a square stays square: at 320 x 240 this is about
        // 1.87.
        projection.m[1][1] = 1.4f * static_cast<float>(Renderer->GetScreenWidth()) / static_cast<float>(Renderer->GetScreenHeight());
        // With the -0.1001 below, depth is 0 at a distance of 0.1 and reaches 1 at about 100.
        projection.m[2][2] = 1.001f;
        projection.m[2][3] = 1;
        projection.m[3][2] = -0.1001f;
        projection.m[3][3] = 0;
        Renderer->SetProjection(projection);
        // The eye is written to the viewport constants separately from the view matrix, and both
        // have to name the same point.
        static_cast<ViewportConstant_K*>(Renderer->GetCurrentConstant(ViewportCst))->Eye = Vec4f::FromVec3(eye);
    }

    SoundManager_K                  Sound;
    MaterialManager_K               Materials;
    Mat4x4Buffer_K                  Matrices;
    std::unique_ptr<SystemDatas_K>  Datas;
    std::unique_ptr<D3D_Renderer_K> Renderer;
};
