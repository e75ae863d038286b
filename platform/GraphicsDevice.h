#pragma once

#include "platform/Image.h"
#include "platform/ShaderCompiler.h"

#include <array>
#include <memory>
#include <string>

namespace platform {

class GraphicsDevice;
class Window;

/// Pixels from the top left corner.
struct Rectangle {
    int X = 0, Y = 0, Width = 0, Height = 0;

    bool operator==(const Rectangle&) const = default;
};

enum class Topology : uint8_t { LineList, TriangleList, TriangleStrip };
enum class Compare : uint8_t { Never, Less, Equal, LessEqual, Greater, NotEqual, GreaterEqual, Always };
enum class Cull : uint8_t { None, Clockwise, CounterClockwise };  ///< which faces vanish, as seen on the screen
enum class BlendOperation : uint8_t { Add, ReverseSubtract };     ///< ReverseSubtract: what is there, less what comes
enum class BlendFactor : uint8_t { Zero, One, SourceAlpha, InverseSourceAlpha, DestinationAlpha };
enum class Filter : uint8_t { Point, Linear, Trilinear, Anisotropic };
enum class Address : uint8_t { Wrap, Clamp, Border };               ///< Border: transparent black outside
enum class StencilAction : uint8_t { Keep, Increment, Decrement };  ///< both wrap around

/// What happens to the stencil value under one side of the faces.
struct StencilFace {
    Compare       Function  = Compare::Always;  ///< reference value against the one that is there
    StencilAction Fail      = StencilAction::Keep;
    StencilAction DepthFail = StencilAction::Keep;
    StencilAction Pass      = StencilAction::Keep;

    bool operator==(const StencilFace&) const = default;
};

enum class ElementType : uint8_t {
    Float1,
    Float2,
    Float3,
    Float4,
    Colour,   ///< bytes B, G, R, A, read as 0 to 1
    UByte4,   ///< read as 0 to 255
    Short2N,  ///< read as -1 to 1
};

/// One value of a vertex.
struct VertexElement {
    int              Stream;
    int              Offset;
    ElementType      Type;
    std::string_view Semantic;  ///< as in the shader: "POSITION0"
};

/// How the streams feed a vertex shader. Inputs without an element read (0, 0, 0, 1).
class VertexLayout {
public:
    ~VertexLayout();

private:
    friend class GraphicsDevice;
    VertexLayout(GraphicsDevice& device, unsigned name) : Device(device), Name(name) {}

    GraphicsDevice& Device;
    unsigned        Name;
    unsigned        Streams = 0;  ///< a bit for each stream it reads
};

class Shader {
public:
    ~Shader();

private:
    friend class GraphicsDevice;
    Shader(GraphicsDevice& device, unsigned name, ShaderStage stage) : Device(device), Name(name), Stage(stage) {}

    GraphicsDevice& Device;
    unsigned        Name;
    ShaderStage     Stage;
    int             RegisterCount    = 0;  ///< how much of the register file it reads
    int             RegisterLocation = -1;
    int             AlphaLocation    = -1;
    float           AlphaReference   = 0;  ///< what its uniform holds
    int             CoversLocation   = -1;
    bool            Covers           = false;  ///< likewise
    uint64_t        RegisterVersion  = 0;      ///< the register file as last handed over
};

/// Vertices or 16-bit indices. Keeps a copy in memory, so that a lock finds the old contents and never waits.
class DeviceBuffer {
public:
    ~DeviceBuffer();

    size_t Size() const { return Memory.size(); }

    /// Opens bytes for writing; a size of 0 means "to the end". Null outside the buffer.
    std::byte* Lock(size_t offset = 0, size_t size = 0);
    /// Hands the locked bytes to the device.
    void Unlock();

private:
    friend class GraphicsDevice;
    DeviceBuffer(GraphicsDevice& device, unsigned name, size_t size) : Device(device), Name(name), Memory(size) {}

    GraphicsDevice&        Device;
    unsigned               Name;
    std::vector<std::byte> Memory;
    size_t                 LockedOffset = 0;
    size_t                 LockedSize   = 0;
};

class Texture {
public:
    ~Texture();

    int           GetWidth(int level = 0) const;
    int           GetHeight(int level = 0) const;
    int           GetLevelCount() const { return Levels; }
    TextureFormat GetFormat() const { return Format; }

    /// Replaces a level. `pitch` is the distance of two rows in memory; 0: they follow one another.
    void Write(int level, const std::byte* pixels, int pitch = 0);
    /// Replaces the top level of a 32-bit texture by rows of R, G, B, A bytes. That is how the device keeps them: no texel
    /// is turned round on the way, which costs a movie a third of what decoding it does.
    void WriteRgba(const std::byte* pixels);
    /// Replaces a face of a cube: +X, -X, +Y, -Y, +Z, -Z.
    void WriteFace(int face, const std::byte* pixels);
    /// The top level as A8R8G8B8.
    Image Read() const;

private:
    friend class GraphicsDevice;
    Texture(GraphicsDevice& device, unsigned name) : Device(device), Name(name) {}

    GraphicsDevice& Device;
    unsigned        Name;
    int             Width = 0, Height = 0, Levels = 1;
    TextureFormat   Format = TextureFormat::A8R8G8B8;
    bool            IsCube = false;
};

/// Draws, by the rules of the devices that the engine was made for:
///
/// - Pixels count from the top left corner, in windows and textures alike; pixel (x, y) covers x to x + 1 and y to y + 1.
/// - Clip space runs from -1 to 1 with y up, depth from 0 (near) to 1.
/// - Vertex and pixel shaders read two separate files of registers, four floats each, which keep their values when
///   shaders change.
/// - States are kept, and cost nothing when they don't change.
///
/// The picture grows in a back buffer and is shown by `Present`, scaled into the window.
/// One device at a time, on the thread that made it. Whatever it created must be gone before it is.
class GraphicsDevice {
public:
    static constexpr int StageCount    = 16;
    static constexpr int RegisterCount = 256;  ///< of each file
    static constexpr int StreamCount   = 8;

    /// Answers null, with the reason, when there is no usable driver. `samples` above 1 smooths edges;
    /// below 0, that is left to the device: a graphics card does it, the processor would take far too long.
    static std::unique_ptr<GraphicsDevice> Create(const Window& window, int width, int height, int samples, std::string& error);
    ~GraphicsDevice();

    /// Name of the adapter, for people.
    const std::string& GetDescription() const { return Description; }
    /// False when the processor does the drawing.
    bool IsHardware() const;
    /// Changes with adapter and driver: compiled shaders are kept under it.
    std::string GetIdentity() const;

    // Frame

    /// Shows the back buffer, which keeps its contents. Its pixels may be shown wider than high.
    void Present(float pixelAspect = 1);
    /// Of another size, and empty. False: the driver has no such buffer, and the old one stays.
    bool SetSize(int width, int height);
    /// Whether `Present` waits until the screen has shown the picture before; some drivers never do.
    void SetVerticalSync(bool on);
    /// Brightness curve of what the window shows, one for all three colours. The back buffer stays as it is.
    void SetGammaRamp(std::span<const uint16_t, 256> ramp);
    /// The back buffer as A8R8G8B8.
    Image ReadBackBuffer();

    enum ClearFlags : unsigned { ClearColour = 1, ClearDepth = 2, ClearStencil = 4 };
    /// Clears the target, or a rectangle of it, whatever the write masks say. Depth becomes 1 and stencil 0.
    void Clear(unsigned flags, const std::array<float, 4>& colour = {}, const Rectangle* area = nullptr);

    void SetViewport(const Rectangle& area);

    /// Draws into a texture made as a render target; null: the back buffer. Depth and stencil have the size of the back
    /// buffer and serve textures of that size or smaller; with smoothed edges they serve the back buffer alone.
    void SetRenderTarget(Texture* texture);

    /// Copies with a linear filter. Source null: the back buffer. Areas null: all of it.
    void Copy(const Texture* source, const Rectangle* sourceArea, Texture& target, const Rectangle* targetArea = nullptr);

    // Things to draw with; null when the driver refuses

    std::unique_ptr<Texture>      CreateTexture(int width, int height, int levels, TextureFormat format);
    std::unique_ptr<Texture>      CreateTexture(const Image& image);
    std::unique_ptr<Texture>      CreateCube(int size, TextureFormat format);
    std::unique_ptr<DeviceBuffer> CreateBuffer(size_t size);
    std::unique_ptr<VertexLayout> CreateVertexLayout(std::span<const VertexElement> elements);
    std::unique_ptr<Shader>       CreateShader(const ShaderCode& code, std::string& error);

    // States

    void SetDepthTest(bool on);
    void SetDepthWrite(bool on);
    void SetDepthFunction(Compare function);
    void SetDepthBias(float constant, float slope);  ///< constant in units of depth
    void SetColourWrite(bool colour, bool alpha);
    void SetBlend(bool on);
    void SetBlendMode(BlendOperation operation, BlendFactor source, BlendFactor destination);
    void SetAlphaTest(bool on);
    /// 0 to 255; a pixel must have more. With several samples a pixel, one above 0 gives what isn't blended smooth edges.
    void SetAlphaReference(int reference);
    void SetCull(Cull cull);
    void SetWireframe(bool on);
    void SetStencilTest(bool on);
    void SetStencilReference(int reference);
    void SetStencil(const StencilFace& clockwise, const StencilFace& counterClockwise);
    void SetSampler(int stage, Filter filter, Address u, Address v);
    void SetTexture(int stage, const Texture* texture);  ///< without one the stage reads white

    void SetVertexLayout(const VertexLayout* layout);
    void SetShader(ShaderStage stage, const Shader* shader);
    void SetConstants(ShaderStage stage, int firstRegister, const float* values, int count);
    void SetStream(int stream, const DeviceBuffer* buffer, int offset, int stride);  ///< without a buffer it reads zeros
    void SetIndices(const DeviceBuffer* buffer);

    // Drawing

    void Draw(Topology topology, int firstVertex, int primitiveCount);
    void DrawIndexed(Topology topology, int firstIndex, int primitiveCount);
    /// Takes the vertices of stream 0 straight from memory; stream 0 is empty afterwards.
    void DrawFromMemory(Topology topology, int primitiveCount, const void* vertices, int stride);

    /// Counts the pixels that pass the tests between the two.
    void BeginPixelCount();
    void EndPixelCount();
    /// Waits for the drawing to end.
    int GetPixelCount();

private:
    friend class Texture;
    friend class DeviceBuffer;
    friend class VertexLayout;
    friend class Shader;
    struct State;

    explicit GraphicsDevice(const Window& window);
    bool Open(int width, int height, int samples, std::string& error);
    bool MakeBackBuffer(std::string& error);
    void DeleteBackBuffer();
    bool MakePresenter(std::string& error);
    void BindTarget();
    void Resolve();
    void PrepareDraw();
    void HandOverConstants(ShaderStage stage);

    const Window&          Shown;
    std::string            Description;
    std::unique_ptr<State> Now;
};

}  // namespace platform
