// The processor's time for a frame with 2000 visible meshes in 40 materials, against a bare loop that makes the same
// calls to the graphics device. Nothing is drawn in either: the software driver would take all the time there is. Once
// the driver prepares each draw, as any driver must, and once it doesn't even do that: what is left is nearly our own.
// Then four views of that world against one, while the meshes move: where things are is worked out once for all views.

#include "Bench.h"
#include "tests/LIBPC_Common/Renderer/TestStage.h"

#include "LIBPC_Common/Renderer/DeviceBuffer_K.h"
#include "LIBPC_Common/Renderer/MeshPc_K.h"
#include "LIBPC_Common/Renderer/ShaderLibrary_K.h"
#include "Writer/Bitmap.h"
#include "Writer/Material.h"
#include "Writer/Mesh.h"
#include "platform/Clock.h"
#include "tests/TestRecords.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cstdio>

namespace {

// Compares the engine's frame with a hand-written loop over the same 2000 tiles. A few frames are
// drawn first, then the driver's entry points are replaced by stubs, and the draws for one view
// and for four are counted before anything is timed. After that the engine's frame and the bare
// loop are timed in turns, once for each setting of the stub, and finally moving meshes are drawn
// in one view and in four. The stub shares its counter and its corner count with main, so every
// measurement depends on what was last set there. The exit code is 0 only if the first ratio and
// the one for the views keep their limits.
constexpr int   MeshCount = 2000, MaterialCount = 40;
constexpr float Step = 1 / 60.0f;

// Raised by the stub for indexed draws, whether the engine or the bare loop makes them, so it
// means something only between a reset and the next read.
int DrawCount = 0;
int Corners   = 0;  ///< that the driver gets of each mesh: with 2 it prepares the draw and finds no triangle, with 0 it returns
PFNGLDRAWELEMENTSPROC DrawElements = nullptr;

/// The driver's functions are reached through pointers, so that one can stand in between.
void SilenceDriver()
{
    // Epoxy looks a function up on its first call and then writes the address over this same
    // pointer. That must have happened before the stub goes in, or the first draw through the
    // saved pointer could replace the stub.
    DrawElements         = epoxy_glDrawElements;
    epoxy_glDrawElements = [](GLenum shape, GLsizei, GLenum type, const void* first) {
        ++DrawCount;
        DrawElements(shape, Corners, type, first);
    };
    // These do nothing and count nothing, so DrawCount holds indexed draws alone.
    epoxy_glDrawArrays = [](GLenum, GLint, GLsizei) {};
    epoxy_glClear      = [](GLbitfield) {};
}

writer::Mesh MakeTile(const std::string& material)
{
    writer::Mesh mesh;
    mesh.IsSolid = false;
    // Each corner is both the place in the plane and the last value of its vertex, so that value
    // runs from -1 to 1, not from 0 to 1.
    for (const Vec2f corner : { Vec2f{ -1, -1 }, Vec2f{ -1, 1 }, Vec2f{ 1, 1 }, Vec2f{ 1, -1 } })
        mesh.Vertices.push_back({ { corner.x, corner.y, 0 }, { 0, 0, -1 }, corner });
    // Two triangles that share the diagonal from corner 0 to corner 2. One part means one material
    // and one draw for each tile, which the count in main and BareLoop rely on.
    mesh.Parts = { { material, { 0, 1, 2, 0, 2, 3 } } };
    return mesh;
}

/// All in view, neighbours in different materials.
std::vector<Node_K*> AddMeshes(TestStage& stage)
{
    writer::BigFile file;
    for (int i = 0; i < MaterialCount; ++i) {
        const std::string name = std::to_string(i);
        writer::AddBitmap(file, "PICTURE" + name, writer::Bitmap(4, 4));
        writer::Material material;
        // The red runs from 0 to 39 / 40 = 0.975, so no two materials have the same colour; each
        // has a picture of its own as well.
        material.Color.x = static_cast<float>(i) / MaterialCount;
        material.Diffuse = "PICTURE" + name;
        writer::AddMaterial(file, "MATERIAL" + name, material);
        writer::AddMesh(file, "MESH" + name, MakeTile("MATERIAL" + name));
    }
    if (const std::string faults = LoadRecords(stage, file); !faults.empty()) {
        std::fprintf(Results, "%s\n", faults.c_str());
        std::exit(1);
    }
    // The last row of meshes lies at z = 60 + 39 * 1.6 = 122.4, and the far distance has to reach
    // beyond it.
    stage.Camera->SetFar(200);
    const auto refine = [&](SeadHandle_K& grid, CellRect& cells) {
        // The node is taken out by the cells it noted under the old division; after Init those
        // numbers would mean other places.
        grid.Remove(*stage.CameraNode, cells);
        // 256 units in 64 cells make 4 units a cell.
        grid.Init(64, 64, { -128, -128 }, { 128, 128 });  // as a world of this size has them
    };
    refine(stage.World->DisplayGrid, stage.CameraNode->DisplayCells);
    refine(stage.World->CollisionGrid, stage.CameraNode->CollisionCells);
    std::vector<Node_K*> nodes;
    for (int i = 0; i < MeshCount; ++i) {
        // 7 and 40 have no common divisor, so 40 meshes in a row get 40 different materials: 0, 7,
        // 14, 21, 28, 35, 2 and so on. The mesh one row behind is 50 * 7 % 40 = 30 further on, so
        // it differs too.
        const Name_K mesh = K_NameCrc("MESH" + std::to_string(i * 7 % MaterialCount));
        // 50 in a row, x from -20 to 19.2, and 40 rows; i / 50 has to stay a division of whole
        // numbers, as it gives the row.
        nodes.push_back(stage.AddNode({ static_cast<float>(i % 50 - 25) * 0.8f, 0, 60 + static_cast<float>(i / 50) * 1.6f },
                                      dynamic_cast<Object_K*>(stage.FindResource(mesh).GetObject())));
        nodes.back()->InstanceDatas(false, false);
    }
    return nodes;
}

/// A frame, but for showing it.
void DrawFrame(TestStage& stage)
{
    stage.Renderer->BeginRender();
    // This counts as the engine's time; the bare loop does nothing of the kind.
    stage.World->Update(Step);
    stage.Renderer->Draw(Step);
}

/// The calls that draw these meshes, with every value at hand.
class BareLoop {
public:
    // Collects everything that Run needs, so that its time holds only the calls to the device. The
    // buffers and textures are borrowed and must outlive the loop, while the world matrices are
    // copied and don't follow a node that moves later.
    BareLoop(D3D_Renderer_K& renderer, const std::vector<Node_K*>& nodes) : Device(renderer.GetDevice()), Shaders(Device)
    {
        Shaders.EnsureShader(Vertex, platform::ShaderStage::Vertex);
        Shaders.EnsureShader(Pixel, platform::ShaderStage::Pixel);
        for (Node_K* const node : nodes) {
            // The cast isn't checked: it relies on AddMeshes having given each node a mesh.
            auto&                  mesh     = static_cast<MeshPc_K&>(*node->Object);
            const RenderPrimitive& shape    = mesh.GetPrimitives()[0];
            const Material_K&      material = *mesh.GetPrimitiveMaterial(0);
            Draw&                  draw     = Draws.emplace_back();
            draw.Vertices                   = DeviceBuffer_K<VertexBuffer_K>::Of(shape.Vertices);
            draw.Indices                    = DeviceBuffer_K<IndexBuffer_K>::Of(shape.Indices);
            draw.Stride                     = shape.Stride;
            draw.Count                      = shape.PrimitiveCount;
            draw.Texture                    = renderer.GetBitmapTexture(*material.Textures[Material_K::Diffuse].Get());
            draw.World.Set(node->GetWorldMatrix());
            // Only the first of the three pixel registers gets the colour, though Run sends all
            // three.
            draw.Material.Color = draw.PixelMaterial[0] = { material.Color.x, material.Color.y, material.Color.z, 1 };
        }
    }

    void Run()
    {
        using platform::ShaderStage;
        // Asked for once, outside the loop, so that the search for registers isn't counted for
        // each mesh.
        const int world = ObjConstant_K::GetRegisters(WorldCst).First, material = ObjConstant_K::GetRegisters(MaterialCst).First;
        const int pixelMaterial = Pixel.GetRegister(PixelConstant::Material);
        for (const Draw& draw : Draws) {
            // All state is set again for each mesh, even where it equals that of the mesh before.
            Device.SetVertexLayout(Layout.get());
            Device.SetShader(ShaderStage::Vertex, Vertex.Shader.get());
            Device.SetShader(ShaderStage::Pixel, Pixel.Shader.get());
            // Constants are counted in registers of four floats, hence the division by the size of
            // a Vec4f.
            Device.SetConstants(ShaderStage::Vertex, world, &draw.World.Columns[0].x, sizeof draw.World / sizeof(Vec4f));
            Device.SetConstants(ShaderStage::Vertex, material, &draw.Material.TextureU.x, sizeof draw.Material / sizeof(Vec4f));
            Device.SetConstants(ShaderStage::Pixel, pixelMaterial, &draw.PixelMaterial[0].x, 3);
            Device.SetTexture(0, draw.Texture);
            Device.SetSampler(0, platform::Filter::Linear, platform::Address::Wrap, platform::Address::Wrap);
            Device.SetStream(0, draw.Vertices, 0, draw.Stride);
            Device.SetIndices(draw.Indices);
            Device.DrawIndexed(platform::Topology::TriangleList, 0, draw.Count);
        }
    }

private:
    struct Draw {
        const platform::DeviceBuffer* Vertices;
        const platform::DeviceBuffer* Indices;
        const platform::Texture*      Texture;
        int                           Stride, Count;
        WorldRegisters                World;
        MaterialRegisters             Material;
        Vec4f                         PixelMaterial[3];
    };

    // The offsets follow from the sizes: 12 bytes of position, two colours of 4, two pairs of 8,
    // 36 in all. They have to match the vertices in the engine's buffers, which Run binds as they
    // are.
    static constexpr platform::VertexElement Elements[] = {
        { 0, 0, platform::ElementType::Float3, "POSITION0" },  { 0, 12, platform::ElementType::Colour, "POSITION1" },
        { 0, 16, platform::ElementType::Colour, "NORMAL0" },   { 0, 20, platform::ElementType::Float2, "TEXCOORD0" },
        { 0, 28, platform::ElementType::Float2, "TEXCOORD1" },
    };

    // The order of these members matters: the library is built from the device, both shaders come
    // out of the library, and the layout needs the device again.
    platform::GraphicsDevice&               Device;
    ShaderLibrary_K                         Shaders;
    VShaderDecl_K&                          Vertex = Shaders.GetVertexShader("mesh.vhl", "vh_base");
    PShaderDecl_K&                          Pixel  = Shaders.GetPixelShader("base.phl", "ph_base", "bVLight");
    std::unique_ptr<platform::VertexLayout> Layout = Device.CreateVertexLayout(Elements);
    std::vector<Draw>                       Draws;
};

/// Seconds; the best of several runs.
template <class Work>
void KeepBest(double& best, Work&& work)
{
    const double start = platform::ApplicationTime();
    work();
    // Other work on the machine can only add time, so the smallest value is the nearest to the
    // real cost; the caller starts with a huge one.
    best = std::min(best, platform::ApplicationTime() - start);
}

}  // namespace

int main()
{
    TestStage                  stage;
    const std::vector<Node_K*> nodes = AddMeshes(stage);
    for (int i = 0; i < 3; ++i)
        stage.Draw();  // shaders and textures are there now
    SilenceDriver();
    BareLoop loop(*stage.Renderer, nodes);

    // The other three viewports look at the same world through the same camera, so each view
    // should draw every mesh.
    for (int i = 1; i < 4; ++i) {
        Viewport_K& view = stage.Renderer->GetViewport(i);
        view.SetWorld(HandleTo<World_K>(stage.World));
        view.SetCamera(HandleTo<Node_K>(stage.CameraNode));
    }
    const auto drawViews = [&](int count) {
        stage.Renderer->SetSplitType(count);
        DrawFrame(stage);
    };
    for (const int views : { 1, 4 }) {
        DrawCount = 0;
        drawViews(views);
        // Expects 2000 draws, then 8000. Had meshes been left out, the frame would look cheaper
        // than it is.
        if (DrawCount != views * MeshCount)
            return std::fprintf(Results, "%d draws in %d views\n", DrawCount, views), 1;
    }

    float      step       = 0.1f;
    const auto drawMoving = [&](int count) {
        // The sign changes with each call, so the meshes swing between two places 0.1 apart and
        // never drift out of view.
        step = -step;
        for (Node_K* const node : nodes) {
            node->LocalPos.x += step;
            // The position is written directly, so the node has to be told that its transform is
            // out of date.
            node->InvalidateTransform();
        }
        drawViews(count);
    };

    // In turns, so that all meet the same disturbances.
    const auto compareWithLoop = [&](int corners, const char* draws, const char* mark) {
        Corners      = corners;
        double frame = 1e9, bare = 1e9;
        for (int round = 0; round < 300; ++round) {
            KeepBest(frame, [&] { drawViews(1); });
            KeepBest(bare, [&] { loop.Run(); });
        }
        std::fprintf(Results, "%d meshes, draws %s: %.2f ms a frame, a bare loop %.2f ms, ratio %.2f%s\n", MeshCount, draws, frame * 1e3,
                     bare * 1e3, frame / bare, mark);
        return frame / bare;
    };
    // Only this ratio counts for the exit code; the second comparison is just printed.
    const double ratio = compareWithLoop(2, "prepared by the driver", " (at most 1.5)");
    compareWithLoop(0, "ignored by the driver", "");

    // Corners is still 0 from the last comparison, so the driver returns at once here too.
    double fourFrames = 1e9, fourViews = 1e9;
    for (int round = 0; round < 300; ++round) {
        KeepBest(fourFrames, [&] {
            for (int i = 0; i < 4; ++i)
                drawMoving(1);
        });
        KeepBest(fourViews, [&] { drawMoving(4); });
    }
    // The cost of a frame with four views, in frames with one. If four frames take 8 ms and the
    // four views 6 ms, that is 6 / 8 * 4 = 3; at 4, sharing the work between views would gain
    // nothing.
    const double views = fourViews / fourFrames * 4;
    std::fprintf(Results, "moving, in four views: %.2f ms, in one %.2f ms, ratio %.2f (at most 4)\n", fourViews * 1e3, fourFrames / 4 * 1e3,
                 views);
    return ratio <= 1.5 && views <= 4 ? 0 : 1;
}
