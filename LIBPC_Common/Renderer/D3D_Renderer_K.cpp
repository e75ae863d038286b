/*
 * Sets up and tears down the device side of the renderer, and keeps it in step with the window.
 * Init reads the settings, opens the device over the window, and then builds screen textures,
 * cubes, shaders and the primitives that effects copy, each step needing the one before.
 * FollowWindow later rebuilds what depends on the screen's size, and Shutdown releases everything
 * with the device last. The buffer and cube helpers serve these steps and work straight on the
 * device, so they need a successful Init.
 */
#include "LIBPC_Common/Renderer/D3D_Renderer_K.h"

#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "LIBPC_Common/Renderer/DeviceBuffer_K.h"
#include "LIBPC_Common/WinGlobals.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace {

/// The normalised direction of a texel of a cube, as the device reads it.
Vec3f CubeDirection(int face, float u, float v)
{
    // One row per face, in the order +X, -X, +Y, -Y, +Z, -Z. With u and v at 0 only the face's own
    // axis remains: face 3 gives (0, -1, 0).
    const Vec3f directions[] = { { 1, -v, -u }, { -1, -v, u }, { u, 1, v }, { u, -1, -v }, { u, -v, 1 }, { -u, -v, -1 } };
    Vec3f       direction    = directions[face];
    return direction.Normalize();
}

constexpr int CubeSize = 256;

// Samples the colour at texel centres: x = 0 gives u = -0.996 and x = 255 gives 0.996, so no texel
// lies exactly on an edge that two faces share.
template <class ColorOf>
void WriteFace(platform::Texture& cube, int face, ColorOf colorOf)
{
    std::vector<uint32_t> texels(CubeSize * CubeSize);
    for (int y = 0; y < CubeSize; ++y)
        for (int x = 0; x < CubeSize; ++x)
            texels[y * CubeSize + x] =
                PackColor(colorOf(CubeDirection(face, (2 * x + 1.0f) / CubeSize - 1, (2 * y + 1.0f) / CubeSize - 1)));
    cube.WriteFace(face, reinterpret_cast<const std::byte*>(texels.data()));
}

template <class ColorOf>
std::unique_ptr<platform::Texture> MakeCube(platform::GraphicsDevice& device, ColorOf colorOf)
{
    auto cube = device.CreateCube(CubeSize, platform::TextureFormat::X8R8G8B8);
    // Without a cube the loop is skipped and the caller gets null.
    for (int face = 0; cube && face < 6; ++face)
        WriteFace(*cube, face, colorOf);
    return cube;
}

/// What water mirrors before a world brings its own sky.
Vec4f PlainSky(const Vec3f& direction)
{
    const float up = K_Clamp(direction.y, 0, 1);
    const Vec3f horizon{ 0.78f, 0.80f, 0.78f }, zenith{ 0.30f, 0.48f, 0.72f };
    // The root makes the colour change fastest near the horizon: at a height of 0.25 it is already
    // halfway to the zenith. Below the horizon there is one flat colour.
    const Vec3f color = direction.y < 0 ? Vec3f{ 0.30f, 0.32f, 0.30f } : Vec3f::Lerp(horizon, zenith, std::sqrt(up));
    return { color.x, color.y, color.z, 1 };
}

}  // namespace

// Batch2D gets a reference to a renderer that is still being built; its constructor must not touch
// members declared after it.
D3D_Renderer_K::D3D_Renderer_K() : Batch2D(*this)
{
    LightingType = 3;
}

D3D_Renderer_K::~D3D_Renderer_K() = default;

bool D3D_Renderer_K::Init(int width, int height)
{
    uint32_t  value = 0, quality = 0, filtering = 0, fullScreen = 0;
    // -1 tells the device that nothing was chosen. The limit is applied while the value is
    // unsigned, so 0xFFFFFFFF becomes 16 and can't turn into -1.
    const int samples = gWin.SettingsKey.ReadDword("VideoMultisample", value) ? static_cast<int>(std::min(value, 16u)) : -1;
    if (gWin.SettingsKey.ReadDword("VideoTextureQuality", quality))
        TextureQuality = static_cast<int>(std::min(quality, 16u));
    gWin.SettingsKey.ReadDword("VideoFullScreen", fullScreen);
    gData.EngineFlags.Put(EngineFlag::FullScreen, fullScreen != 0);

    // The size and the full screen flag must be set before InitWindowPos, which reads both.
    SetScreenSize(width, height);
    InitWindowPos();
    std::string error;
    Device = platform::GraphicsDevice::Create(*gWin.MainWindow, width, height, samples, error);
    if (!Device) {
        K_MessageBox("Error", "Cannot create the graphics device. ( %s )", error.c_str());
        return false;
    }
    const bool isChosen = gWin.SettingsKey.ReadDword("VideoTextureFiltering", filtering);
    // A stored choice is limited to 3; without one the default depends on the device, which is why
    // this waits until the device exists.
    TextureFilter       = isChosen ? static_cast<int>(std::min(filtering, 3u)) : Device->IsHardware() ? 2 : 1;
    ReportDevice();

    InitRenderStates();
    if (!InitRenderSurface())
        return false;
    // The table is built on the library, so the library comes first.
    Library = std::make_unique<ShaderLibrary_K>(*Device);
    Table   = std::make_unique<ShaderTable_K>(*Device, *Library);
    Console_K::Print("Renderer : %d VShaders %d PShaders", Library->GetVertexShaderCount(), Library->GetPixelShaderCount());
    InitData();
    return true;
}

void D3D_Renderer_K::ReportDevice() const
{
    constexpr char line[] = "--------------------------------------------------";
    Console_K::Print("%s", line);
    Console_K::Print("Renderer : %s (%s).", Device->GetDescription().c_str(), Device->IsHardware() ? "HW" : "SW");
    Console_K::Print("Shader Max Const : %d", platform::GraphicsDevice::RegisterCount);
    Console_K::Print("Renderer : 32 Bits Floating Point Pipeline");
    Console_K::Print("Renderer : VizQuery Available");
    Console_K::Print("%s", line);
}

void D3D_Renderer_K::InitRenderStates()
{
    Device->SetStencilReference(1);
    EndShadowVolumes();
    Device->SetAlphaTest(true);
    Device->SetDepthTest(false);
    Device->SetDepthWrite(false);
    Device->SetColourWrite(false, false);
    // Word 0 has no depth test and writes neither depth, colour nor alpha; as NoAlphaTest is clear
    // too, the alpha test is on. Change a state above and this word must change with it.
    AppliedFlags = 0;  // exactly these states
}

/// Those that are as large as the screen, or half as large.
bool D3D_Renderer_K::MakeScreenTextures()
{
    const auto make = [this](std::unique_ptr<platform::Texture>& texture, int width, int height, const char* name) {
        texture = Device->CreateTexture(width, height, 1, platform::TextureFormat::X8R8G8B8);
        if (!texture)
            K_MessageBox("Fatal error", "Can't create %s.", name);
        return texture != nullptr;
    };
    // Rounded down to a multiple of 8 before halving: 1366 gives 1360, then 680. Below 8 pixels
    // that would be 0, hence the minimum of 1.
    const int halfWidth = std::max(1, (ScreenWidth & ~7) / 2), halfHeight = std::max(1, (ScreenHeight & ~7) / 2);
    // Stops at the first texture that fails, so there is one message box at most.
    return make(Surface.ScreenCopy, ScreenWidth, ScreenHeight, "ScreenCopy texture")
        && make(Surface.Bloom[0], halfWidth, halfHeight, "Bloom texture") && make(Surface.Bloom[1], halfWidth, halfHeight, "Bloom texture");
}

bool D3D_Renderer_K::InitRenderSurface()
{
    if (!MakeScreenTextures())
        return false;

    Surface.SkyCube       = MakeCube(*Device, PlainSky);
    Surface.NormalizeCube = MakeCube(*Device, [](const Vec3f& direction) {
        // Moves each coordinate from -1..1 into the 0..1 that a colour can hold: -1 becomes 0, and
        // 0 becomes 0.5.
        return Vec4f{ direction.x * 0.5f + 0.5f, direction.y * 0.5f + 0.5f, direction.z * 0.5f + 0.5f, 0 };
    });

    // Gentle slopes for surfaces that distort what is behind them.
    constexpr int   bumpSize = 256;
    // Both waves of a column together reach at most 95 + 31.35 = 126.35, which still fits a signed
    // byte. A steepest above 95 would overflow.
    constexpr float steepest = 95;
    Surface.WaterBump        = Device->CreateTexture(bumpSize, bumpSize, 1, platform::TextureFormat::V8U8);
    std::vector<int8_t> slopes;
    for (int y = 0; y < bumpSize; ++y) {
        const float row   = static_cast<float>(y) * 6.28f;
        const float along = steepest * std::sin(row / 768) + 0.33f * steepest * std::sin(row / 256);
        for (int x = 0; x < bumpSize; ++x) {
            // Two bytes for each texel, the slope across first, then the slope along.
            slopes.push_back(static_cast<int8_t>(steepest * std::cos(static_cast<float>(x) * 6.28f / 512)));
            slopes.push_back(static_cast<int8_t>(along));
        }
    }
    if (Surface.WaterBump)
        Surface.WaterBump->Write(0, reinterpret_cast<const std::byte*>(slopes.data()));
    return true;
}

void D3D_Renderer_K::WritePlainSky(int face)
{
    WriteFace(*Surface.SkyCube, face, PlainSky);
}

void D3D_Renderer_K::InitData()
{
    Stream3D.Init(*this);
    InitExtPrimitive();
}

/// The primitives that effects copy: a disc of 10 x 10 points, the square of a visibility query, a shape's quad.
void D3D_Renderer_K::InitExtPrimitive()
{
    constexpr int side = 10;
    struct DiscVertex {
        float X, Y, DirectionX, DirectionY, Falloff;
    };
    std::vector<DiscVertex> disc;
    std::vector<uint16_t>   strip;
    for (int row = 0; row < side; ++row) {
        for (int column = 0; column < side; ++column) {
            const float x = static_cast<float>(column) / (side - 1) - 0.5f, y = 0.5f - static_cast<float>(row) / (side - 1);
            // The falloff is 1 at the centre and 0 from radius 0.5 outwards: radius 0.25 gives
            // 0.75, and the corners of the square, at 0.71, are held at 0.
            const float radius = std::sqrt(x * x + y * y), inside = 2 * std::min(radius, 0.5f);
            // With 10 points a side the centre lies between points; an odd side would put one on
            // it, and its direction is then zero instead of a division by zero.
            const float inverse = radius < K_Epsilon ? 0 : 1 / radius;
            disc.push_back({ x, y, x * inverse, -y * inverse, 1 - inside * inside });
            if (row + 1 == side)
                continue;
            const auto index = static_cast<uint16_t>(row * side + column);
            // Rows are joined by triangles without area: 9, 19, 19, then 10, 10, 20. Two extra
            // indices at each seam keep the count even, so the triangles of every row face the
            // same way.
            if (column == 0 && row != 0)
                strip.push_back(index);  // and the row before ended with its last point twice
            strip.push_back(index);
            strip.push_back(static_cast<uint16_t>(index + side));
            if (column + 1 == side && row + 2 != side)
                strip.push_back(static_cast<uint16_t>(index + side));
        }
    }
    struct Corner {
        float X, Y, Z, Spare[5], U, V;
    };
    const Corner square[] = { { -1, 1, 0, {}, 0, 0 }, { 1, 1, 0, {}, 1, 0 }, { -1, -1, 0, {}, 0, 1 }, { 1, -1, 0, {}, 1, 1 } };
    // Each coordinate of a shape's vertex says which of two opposite corners it takes that coordinate from.
    const Corner quad[] = {
        { 0, 1, 0, { 0, 0, 0 }, 0, 0 }, { 1, 1, 0, { 0, 1, 0 }, 1, 0 }, { 0, 0, 0, { 0, 0, 1 }, 0, 1 }, { 1, 0, 0, { 0, 1, 1 }, 1, 1 }
    };

    const auto make = [this](RenderPrimitive& primitive, ShaderKind kind, const void* vertices, size_t count, size_t stride) {
        primitive.Type           = PrimitiveType::TriangleStrip;
        primitive.Kind           = kind;
        primitive.Vertices       = CreateVertexBuffer(count * stride);
        primitive.VertexCount    = static_cast<uint16_t>(count);
        primitive.Stride         = static_cast<uint16_t>(stride);
        // A strip of n points makes n - 2 triangles. This holds for the two quads; the disc is
        // indexed and gets its own count below.
        primitive.PrimitiveCount = static_cast<uint16_t>(count - 2);
        if (std::byte* place = primitive.Vertices ? primitive.Vertices->Lock(0, 0) : nullptr) {
            std::memcpy(place, vertices, count * stride);
            primitive.Vertices->Unlock();
        }
    };
    make(FlareQuery, VizQueryKind, square, 4, sizeof(Corner));
    make(ShapeQuad, RotShapeKind, quad, 4, sizeof(Corner));
    make(HeatDisc, HeatKind, disc.data(), disc.size(), sizeof(DiscVertex));
    // Nine rows of 20 indices and eight seams of 2 make 196 indices, so 194 triangles.
    HeatDisc.PrimitiveCount = static_cast<uint16_t>(strip.size() - 2);
    HeatDisc.Indices        = CreateIndexBuffer(strip.size());
    if (std::byte* place = HeatDisc.Indices ? HeatDisc.Indices->Lock(0, 0) : nullptr) {
        std::memcpy(place, strip.data(), strip.size() * sizeof(uint16_t));
        HeatDisc.Indices->Unlock();
    }
}

void D3D_Renderer_K::Shutdown()
{
    StopAviCapture();
    Stream3D.Shutdown();
    Renderer_K::Shutdown();  // the buffers
    for (TextureEntry& entry : Textures)
        if (Bitmap_K* const owner = entry.Owner.Get())
            owner->Texture = -1;
    Textures.clear();
    Surface = {};
    // The reverse of the order in Init: the table refers to the library, and both refer to the
    // device.
    Table.reset();
    Library.reset();
    Device.reset();
}

void D3D_Renderer_K::ReloadShaders()
{
    Library->ReloadShaders();
    ResetShaderState();
}

bool D3D_Renderer_K::Compact()
{
    // Only free entries at the end can go, because a texture's number is its index: a gap before a
    // used entry has to stay.
    while (!Textures.empty() && !Textures.back().Texture)
        Textures.pop_back();
    Textures.shrink_to_fit();
    Packets.shrink_to_fit();
    return false;
}

void D3D_Renderer_K::Flush()
{
    if (DebugFont)
        DebugFont->MarkUsed();
}

// ---- Window ----------------------------------------------------------------------------------------

void D3D_Renderer_K::InitWindowPos()
{
    gWin.MainWindow->SetSize({ ScreenWidth, ScreenHeight }, gData.EngineFlags.Has(EngineFlag::FullScreen));
}

/// The window has whatever size its user gives it, and the picture is as sharp.
void D3D_Renderer_K::FollowWindow()
{
    const platform::Size size = gWin.MainWindow ? gWin.MainWindow->GetSize() : platform::Size{};
    // A window without area, an unchanged size or a running capture leaves everything as it is.
    // The device is asked last, so it is resized only when the rest will follow.
    if (size.Width < 1 || size.Height < 1 || (size.Width == ScreenWidth && size.Height == ScreenHeight) || Flags.Has(RenderFlag::Capturing)
        || !Device->SetSize(size.Width, size.Height))
        return;

    // Kept across SetScreenSize, so that resizing the window doesn't change the chosen aspect.
    const float aspect = gData.ScreenAspect;
    SetScreenSize(size.Width, size.Height);
    gData.ScreenAspect = aspect;
    SetSplitType(SplitCount);
    for (int view = 0; view < SplitCount; ++view)
        Viewports[view].UpdateProjection();
    MakeScreenTextures();
}

bool D3D_Renderer_K::SetFullScreen()
{
    gData.EngineFlags.Set(EngineFlag::FullScreen);
    gWin.MainWindow->SetFullScreen(true);
    return true;
}

bool D3D_Renderer_K::SetWindowed()
{
    gData.EngineFlags.Clear(EngineFlag::FullScreen);
    gWin.MainWindow->SetFullScreen(false);
    return true;
}

bool D3D_Renderer_K::ToggleFullScreen()
{
    // Goes by the engine's flag and not by the window, so the two must be changed together, as
    // both setters do.
    return gData.EngineFlags.Has(EngineFlag::FullScreen) ? SetWindowed() : SetFullScreen();
}

void D3D_Renderer_K::SetGammaRamp(float brightness, float contrast, float gamma)
{
    // Kept as given, before any limits, so the getters return what was set and changing one value
    // passes the other two on unaltered.
    Brightness = brightness;
    Contrast   = contrast;
    Gamma      = gamma;

    const float               power  = 1 / K_Clamp(gamma, 0.5f, 6);
    const float               spread = K_Clamp(contrast, 0.5f, 2), shift = K_Clamp(brightness, 0, 0.5f);
    std::array<uint16_t, 256> ramp;
    for (int i = 0; i < 256; ++i) {
        // Contrast spreads values around the middle: at 2, 0.75 becomes 1 and 0.25 becomes 0.
        // Brightness is added afterwards. With gamma 1, contrast 1 and brightness 0, entry 128 is
        // 0.5 and is stored as 32767.
        const float value = (std::pow(static_cast<float>(i) / 256, power) - 0.5f) * spread + 0.5f + shift;
        ramp[i]           = static_cast<uint16_t>(K_Clamp(value, 0, 1) * 65535);
    }
    if (Device)
        Device->SetGammaRamp(ramp);
}

// ---- Buffers ---------------------------------------------------------------------------------------

VertexBuffer_K* D3D_Renderer_K::CreateVertexBuffer(size_t bytes)
{
    // The list holds the buffer and the caller only borrows the pointer; it must not delete it.
    return VertexBuffers[VertexBuffers.Add(new DeviceBuffer_K<VertexBuffer_K>(Device->CreateBuffer(bytes)))];
}

IndexBuffer_K* D3D_Renderer_K::CreateIndexBuffer(size_t indices)
{
    // Takes a number of indices, not bytes: the disc's 196 indices need 392 bytes.
    return IndexBuffers[IndexBuffers.Add(new DeviceBuffer_K<IndexBuffer_K>(Device->CreateBuffer(indices * sizeof(uint16_t))))];
}
