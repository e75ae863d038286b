/*
 * Draws through OpenGL into a picture off the screen, which Present scales into the window. The
 * setters record their values in State and call the driver when something changed; streams,
 * indices, constants and the alpha test wait for the next drawing, where PrepareDraw hands most of
 * them over. Clear and Present go past the record and put it back afterwards. Textures, buffers,
 * layouts and shaders unhook themselves from the state when they are destroyed, so the device must
 * outlive them.
 */
#include "platform/GraphicsDevice.h"

#include "platform/Window.h"

#include <SDL.h>
#include <epoxy/gl.h>

#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/lsan_interface.h>
#endif

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <utility>

namespace platform {

namespace {

#ifdef KUVON_CHECKED
constexpr bool IsChecked = true;
#else
constexpr bool IsChecked = false;
#endif

/// Wrong use of the device ends the checked build; the fast one leaves the drawing out.
void ReportMisuse(const char* what)
{
    // The unchecked build comes back from here, so callers must leave or skip the step themselves.
    if (IsChecked) {
        std::fprintf(stderr, "Graphics device: %s\n", what);
        std::abort();
    }
}

#ifdef __SANITIZE_ADDRESS__
/// Drivers keep some memory to the end of the process: not ours to free.
struct UncheckedAllocations {
    UncheckedAllocations() { __lsan_disable(); }
    ~UncheckedAllocations() { __lsan_enable(); }
};
#else
struct UncheckedAllocations {
    // A destructor of its own keeps an object that is merely declared from counting as an unused
    // variable.
    ~UncheckedAllocations() {}
};
#endif

void APIENTRY OnDriverMessage(GLenum source, GLenum type, GLuint, GLenum, GLsizei, const GLchar* message, const void*)
{
    if (type == GL_DEBUG_TYPE_ERROR && source != GL_DEBUG_SOURCE_SHADER_COMPILER)  // those go to who wrote the shader
        ReportMisuse(message);
}

// Stored is the format inside the driver; Format and Type describe the pixels handed over. The
// block formats leave these two at 0, as they are uploaded compressed.
struct TexelKind {
    GLenum Stored = 0, Format = 0, Type = 0;
};

constexpr TexelKind GetTexelKind(TextureFormat format)
{
    switch (format) {
    // A little-endian word with alpha on top lies in memory as blue, green, red, alpha, hence
    // GL_BGRA.
    case TextureFormat::A8R8G8B8: return { GL_RGBA8, GL_BGRA, GL_UNSIGNED_BYTE };
    case TextureFormat::X8R8G8B8: return { GL_RGBA8, GL_BGRA, GL_UNSIGNED_BYTE };
    case TextureFormat::A1R5G5B5: return { GL_RGB5_A1, GL_BGRA, GL_UNSIGNED_SHORT_1_5_5_5_REV };
    case TextureFormat::R5G6B5: return { GL_RGB565, GL_RGB, GL_UNSIGNED_SHORT_5_6_5 };
    case TextureFormat::A4R4G4B4: return { GL_RGBA4, GL_BGRA, GL_UNSIGNED_SHORT_4_4_4_4_REV };
    case TextureFormat::V8U8: return { GL_RG8_SNORM, GL_RG, GL_BYTE };
    case TextureFormat::Dxt1: return { GL_COMPRESSED_RGBA_S3TC_DXT1_EXT, 0, 0 };
    case TextureFormat::Dxt3: return { GL_COMPRESSED_RGBA_S3TC_DXT3_EXT, 0, 0 };
    case TextureFormat::Dxt5: return { GL_COMPRESSED_RGBA_S3TC_DXT5_EXT, 0, 0 };
    }
    return {};
}

struct ElementKind {
    GLint     Count        = 0;
    GLenum    Type         = 0;
    GLboolean IsNormalised = GL_FALSE;
};

constexpr ElementKind GetElementKind(ElementType type)
{
    switch (type) {
    case ElementType::Float1: return { 1, GL_FLOAT, GL_FALSE };
    case ElementType::Float2: return { 2, GL_FLOAT, GL_FALSE };
    case ElementType::Float3: return { 3, GL_FLOAT, GL_FALSE };
    case ElementType::Float4: return { 4, GL_FLOAT, GL_FALSE };
    // GL takes GL_BGRA in place of the count 4. It then demands normalised values, so a byte of
    // 255 arrives in the shader as 1.0.
    case ElementType::Colour: return { GL_BGRA, GL_UNSIGNED_BYTE, GL_TRUE };
    case ElementType::UByte4: return { 4, GL_UNSIGNED_BYTE, GL_FALSE };
    case ElementType::Short2N: return { 2, GL_SHORT, GL_TRUE };
    }
    return {};
}

// Indexed by the values of Compare, so the order must be that of the enum; the tables below depend
// on theirs in the same way.
constexpr GLenum Functions[] = { GL_NEVER, GL_LESS, GL_EQUAL, GL_LEQUAL, GL_GREATER, GL_NOTEQUAL, GL_GEQUAL, GL_ALWAYS };
constexpr GLenum Factors[]   = { GL_ZERO, GL_ONE, GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_DST_ALPHA };
constexpr GLenum Actions[]   = { GL_KEEP, GL_INCR_WRAP, GL_DECR_WRAP };
constexpr GLenum Addresses[] = { GL_REPEAT, GL_CLAMP_TO_EDGE, GL_CLAMP_TO_BORDER };
constexpr GLenum Shapes[]    = { GL_LINES, GL_TRIANGLES, GL_TRIANGLE_STRIP };

template <typename E>
constexpr size_t Index(E value)
{
    return static_cast<size_t>(value);
}

int VertexCount(Topology topology, int primitives)
{
    switch (topology) {
    case Topology::LineList: return primitives * 2;
    case Topology::TriangleList: return primitives * 3;
    // A strip needs two vertices to begin with and one more for each triangle: 2 triangles take 4.
    default: return primitives + 2;
    }
}

void Enable(GLenum what, bool on)
{
    (on ? glEnable : glDisable)(what);
}

// One triangle that covers the whole window, made from the vertex numbers: 0, 1 and 2 give the
// corners (-1, -1), (3, -1) and (-1, 3). Within the window, place runs from 0 to 1.
constexpr char PresentVertex[] = R"(#version 450
out gl_PerVertex { vec4 gl_Position; };
layout(location = 0) out vec2 place;
void main()
{
    vec2 corner = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 4.0 - 1.0;
    gl_Position = vec4(corner, 0.0, 1.0);
    place = corner * 0.5 + 0.5;  // the window's rows count from below, the picture's from the top
}
)";

// Bend reads the ramp at the middle of one of its 256 texels, so neighbours don't mix in: a value
// of 1 gives 255.5 / 256, the middle of the last one.
constexpr char PresentPixel[] = R"(#version 450
layout(location = 0) in vec2 place;
layout(location = 0) out vec4 colour;
layout(binding = 0) uniform sampler2D picture;
layout(binding = 1) uniform sampler2D ramp;
uniform bool isBent;
float Bend(float value) { return texture(ramp, vec2((value * 255.0 + 0.5) / 256.0, 0.5)).r; }
void main()
{
    vec3 c = texture(picture, place).rgb;
    colour = vec4(isBent ? vec3(Bend(c.r), Bend(c.g), Bend(c.b)) : c, 1.0);
}
)";

/// A program of one stage; 0 with the driver's text when it doesn't compile.
GLuint MakeProgram(GLenum stage, const char* text, std::string& error)
{
    // Compiles and links in one go, into a separable program such as pipelines need. A compile
    // error shows as a failed link, with its text in the program's log.
    const GLuint program  = glCreateShaderProgramv(stage, 1, &text);
    GLint        isLinked = 0;
    if (program)
        glGetProgramiv(program, GL_LINK_STATUS, &isLinked);
    if (isLinked)
        return program;
    char log[2048] = "";
    if (program)
        glGetProgramInfoLog(program, sizeof log, nullptr, log);
    error = log;
    // Deleting 0 does nothing, so this also serves when no program was made.
    glDeleteProgram(program);
    return 0;
}

/// Whoever reads a picture must call this first: Mesa's software rasteriser (22.3) answers with what is there by then.
void WaitForDrawing()
{
    glFinish();
}

}  // namespace

/// What the driver was told last, so that it hears only of changes.
struct GraphicsDevice::State {
    SDL_GLContext Context = nullptr;
    int           Width = 0, Height = 0, Samples = 0;

    // DepthStencil belongs to the back buffer; BindTarget lends it to a texture target that fits.
    GLuint BackFrame = 0, BackColour = 0, DepthStencil = 0;
    GLuint Picture = 0, PictureFrame = 0;  ///< the back buffer as a texture; BackFrame itself without smoothing
    GLuint TextureFrame = 0;               ///< draws into a texture
    GLuint ReadFrame = 0, WriteFrame = 0;  ///< for copies
    // Pipeline holds the shaders set from outside. Present has a pipeline of its own and so leaves
    // that choice alone.
    GLuint Pipeline = 0, PresentPipeline = 0, PresentPrograms[2]{};
    GLuint EmptyVertices = 0, Ramp = 0, Query = 0;
    GLuint Samplers[StageCount]{}, PlainSampler = 0;
    GLuint Scratch = 0;           ///< vertices drawn straight from memory
    GLuint White = 0, Zeros = 0;  ///< what stages and streams read that have nothing
    // Next free byte of Scratch; 0 makes DrawFromMemory ask for new storage.
    size_t ScratchNext = 0;

    bool           VerticalSync = false;
    // Null stands for the back buffer.
    const Texture* Target       = nullptr;
    Rectangle      Viewport;

    // These values and those below are what Open sends through ApplyAll. A setter given the same
    // value does nothing, so the driver has to agree with them from the start.
    bool           DepthTest = false, DepthWrite = true, Blend = false, AlphaTest = false, Wireframe = false, StencilTest = false;
    bool           ColourWrite = true, AlphaWrite = true;
    bool           AlphaCovers   = false;  ///< alpha says how many samples of a pixel are drawn
    Compare        DepthFunction = Compare::LessEqual;
    float          DepthBias = 0, DepthSlope = 0;
    BlendOperation Operation = BlendOperation::Add;
    BlendFactor    Source = BlendFactor::SourceAlpha, Destination = BlendFactor::InverseSourceAlpha;
    int            AlphaReference = 0, StencilReference = 0;
    Cull           Faces = Cull::None;
    StencilFace    Stencil[2];  ///< clockwise, counter-clockwise

    struct StageSampling {
        Filter  Kind = Filter::Linear;
        Address U = Address::Wrap, V = Address::Wrap;

        bool operator==(const StageSampling&) const = default;
    };
    StageSampling  Sampling[StageCount];
    const Texture* Textures[StageCount]{};

    const VertexLayout* Layout = nullptr;
    // By stage: the vertex shader first, then the pixel shader.
    const Shader*       Shaders[2]{};
    struct Stream {
        const DeviceBuffer* Buffer = nullptr;
        int                 Offset = 0, Stride = 0;

        bool operator==(const Stream&) const = default;
    };
    Stream              Streams[StreamCount];
    // One bit for each stream; all are set whenever another layout is bound.
    unsigned            StaleStreams = ~0u;  ///< the vertex layout doesn't know them yet
    const DeviceBuffer* Indices      = nullptr;
    bool                StaleIndices = true;

    /// A register file, and which part of it changed since a shader took it over.
    struct Registers {
        // Four floats make one register.
        float    Values[RegisterCount * 4]{};
        // Version rises with each real change; HandedOver is the version that a shader took last.
        uint64_t Version = 1, HandedOver = 0;
        // The changed registers run from First up to, but not including, End. These start values
        // mean none.
        int      First = RegisterCount, End = 0;
    };
    Registers Files[2];

    // Also brings back the masks that Clear overrides for a moment.
    void ApplyMasks() const
    {
        glColorMask(ColourWrite, ColourWrite, ColourWrite, AlphaWrite);
        glDepthMask(DepthWrite);
    }
    void ApplyStencil() const
    {
        // Clockwise faces are the front ones.
        for (int side = 0; side < 2; ++side) {
            const GLenum face = side ? GL_BACK : GL_FRONT;
            glStencilFuncSeparate(face, Functions[Index(Stencil[side].Function)], StencilReference, 0xFF);
            glStencilOpSeparate(face, Actions[Index(Stencil[side].Fail)], Actions[Index(Stencil[side].DepthFail)],
                                Actions[Index(Stencil[side].Pass)]);
        }
    }
    void ApplyCull() const
    {
        Enable(GL_CULL_FACE, Faces != Cull::None);
        // Faces names the winding that is left out. Open makes clockwise the front, so leaving out
        // clockwise faces means culling GL_FRONT.
        glCullFace(Faces == Cull::Clockwise ? GL_FRONT : GL_BACK);
    }
    void ApplyBlendMode() const
    {
        // The other operation takes the weighted source away from the weighted destination, not
        // the reverse.
        glBlendEquation(Operation == BlendOperation::Add ? GL_FUNC_ADD : GL_FUNC_REVERSE_SUBTRACT);
        glBlendFunc(Factors[Index(Source)], Factors[Index(Destination)]);
    }
    void ApplyBias() const
    {
        // glPolygonOffset counts in the smallest steps of the depth buffer, while DepthBias is a
        // share of the whole range. With 24 bits, 0.00001 becomes about 168 steps.
        constexpr float DepthSteps = 1 << 24;
        const bool      isOn       = DepthBias != 0 || DepthSlope != 0;
        Enable(GL_POLYGON_OFFSET_FILL, isOn);
        if (isOn)
            glPolygonOffset(DepthSlope, DepthBias * DepthSteps);
    }
    void ApplyViewport() const { glViewport(Viewport.X, Viewport.Y, Viewport.Width, Viewport.Height); }
    // A stage without a texture reads White, so a shader that multiplies by it changes nothing.
    void ApplyTexture(int stage) const { glBindTextureUnit(stage, Textures[stage] ? Textures[stage]->Name : White); }
    void ApplySampler(int stage) const
    {
        const Filter kind      = Sampling[stage].Kind;
        const GLuint sampler   = Samplers[stage];
        // Indexed by Filter. Each entry uses mipmaps; a texture with a single level just reads
        // that one.
        const GLenum smaller[] = { GL_NEAREST_MIPMAP_NEAREST, GL_LINEAR_MIPMAP_NEAREST, GL_LINEAR_MIPMAP_LINEAR, GL_LINEAR_MIPMAP_LINEAR };
        glSamplerParameteri(sampler, GL_TEXTURE_MIN_FILTER, static_cast<GLint>(smaller[Index(kind)]));
        glSamplerParameteri(sampler, GL_TEXTURE_MAG_FILTER, kind == Filter::Point ? GL_NEAREST : GL_LINEAR);
        glSamplerParameterf(sampler, GL_TEXTURE_MAX_ANISOTROPY_EXT, kind == Filter::Anisotropic ? 8.0f : 1.0f);
        glSamplerParameterf(sampler, GL_TEXTURE_LOD_BIAS, kind == Filter::Trilinear ? -0.7f : 0.0f);  // else floors blur into the distance
        glSamplerParameteri(sampler, GL_TEXTURE_WRAP_S, static_cast<GLint>(Addresses[Index(Sampling[stage].U)]));
        glSamplerParameteri(sampler, GL_TEXTURE_WRAP_T, static_cast<GLint>(Addresses[Index(Sampling[stage].V)]));
    }
    // Sends the record without comparing, for when the driver's settings are unknown or were
    // changed past it. The framebuffer isn't part of it, so callers follow up with BindTarget.
    void ApplyAll() const
    {
        Enable(GL_DEPTH_TEST, DepthTest);
        glDepthFunc(Functions[Index(DepthFunction)]);
        Enable(GL_BLEND, Blend);
        Enable(GL_STENCIL_TEST, StencilTest);
        glPolygonMode(GL_FRONT_AND_BACK, Wireframe ? GL_LINE : GL_FILL);
        ApplyMasks();
        ApplyStencil();
        ApplyCull();
        ApplyBlendMode();
        ApplyBias();
        ApplyViewport();
        glBindProgramPipeline(Pipeline);
        glBindVertexArray(Layout ? Layout->Name : EmptyVertices);
        for (int stage = 0; stage < StageCount; ++stage) {
            ApplyTexture(stage);
            glBindSampler(stage, Samplers[stage]);
        }
    }
};

// Set-up

GraphicsDevice::GraphicsDevice(const Window& window) : Shown(window), Now(std::make_unique<State>()) {}

std::unique_ptr<GraphicsDevice> GraphicsDevice::Create(const Window& window, int width, int height, int samples, std::string& error)
{
    std::unique_ptr<GraphicsDevice> device(new GraphicsDevice(window));
    // A device that fails to open is destroyed here, and what went wrong stays in error.
    return device->Open(width, height, samples, error) ? std::move(device) : nullptr;
}

bool GraphicsDevice::Open(int width, int height, int samples, std::string& error)
{
    // Version 4.5 brought the calls that change objects by name without binding them, which the
    // code below uses throughout.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 4);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 5);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_FLAGS, IsChecked ? SDL_GL_CONTEXT_DEBUG_FLAG : 0);
    {
        const UncheckedAllocations driver;
        Now->Context = SDL_GL_CreateContext(Shown.GetSystemWindow());
    }
    if (!Now->Context) {
        error = SDL_GetError();
        return false;
    }
    // Told even though it is off, because a driver may start with it on; SetVerticalSync compares
    // with this value later.
    SDL_GL_SetSwapInterval(Now->VerticalSync);
    if (IsChecked) {
        glEnable(GL_DEBUG_OUTPUT);
        // Makes OnDriverMessage run inside the call that caused the message, so an abort shows
        // that call on the stack.
        glEnable(GL_DEBUG_OUTPUT_SYNCHRONOUS);
        glDebugMessageCallback(OnDriverMessage, nullptr);
    }
    // Must be known before the samples are chosen, as IsHardware looks into it.
    Description = reinterpret_cast<const char*>(glGetString(GL_RENDERER));

    GLint mostSamples = 0;
    glGetIntegerv(GL_MAX_SAMPLES, &mostSamples);
    Now->Width  = width;
    Now->Height = height;
    // A negative number leaves the choice to the device. Afterwards 0 and 1 both mean no
    // smoothing, and more than the driver offers is cut down: 16 wanted with at most 8 gives 8.
    if (samples < 0)
        samples = IsHardware() ? 4 : 0;
    Now->Samples  = samples > 1 ? std::min(samples, mostSamples) : 0;
    Now->Viewport = { 0, 0, width, height };

    // Row 0 becomes the top one, also in textures that are drawn into, and depth runs from 0 to 1
    // instead of -1 to 1.
    glClipControl(GL_UPPER_LEFT, GL_ZERO_TO_ONE);
    glFrontFace(GL_CW);
    glEnable(GL_TEXTURE_CUBE_MAP_SEAMLESS);
    // Rows lie close together in memory. With GL's default of 4, a row of three 16-bit texels
    // would be taken for 8 bytes instead of 6.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    if (!MakeBackBuffer(error) || !MakePresenter(error))
        return false;

    glCreateProgramPipelines(1, &Now->Pipeline);
    glCreateQueries(GL_SAMPLES_PASSED, 1, &Now->Query);
    for (GLuint* const frame : { &Now->TextureFrame, &Now->ReadFrame, &Now->WriteFrame })
        glCreateFramebuffers(1, frame);
    glCreateSamplers(StageCount, Now->Samplers);
    // The samplers get their first settings here, because ApplyAll just binds them.
    for (int stage = 0; stage < StageCount; ++stage)
        Now->ApplySampler(stage);
    glCreateBuffers(1, &Now->Scratch);

    constexpr uint32_t white    = 0xFFFFFFFF;
    constexpr float    zeros[4] = {};
    glCreateTextures(GL_TEXTURE_2D, 1, &Now->White);
    glTextureStorage2D(Now->White, 1, GL_RGBA8, 1, 1);
    glTextureSubImage2D(Now->White, 0, 0, 0, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, &white);
    glCreateBuffers(1, &Now->Zeros);
    glNamedBufferData(Now->Zeros, sizeof zeros, zeros, GL_STATIC_DRAW);
    Now->ApplyAll();
    // Must come before Clear, which works on whatever framebuffer is bound.
    BindTarget();
    Clear(ClearColour | ClearDepth | ClearStencil, { 0, 0, 0, 1 });
    return true;
}

bool GraphicsDevice::MakeBackBuffer(std::string& error)
{
    // Picture is a texture so that Present can sample it. With smoothing, drawing goes into a
    // multisampled buffer instead, and Resolve brings it over.
    State& s = *Now;
    glCreateTextures(GL_TEXTURE_2D, 1, &s.Picture);
    glTextureStorage2D(s.Picture, 1, GL_RGBA8, s.Width, s.Height);
    glCreateFramebuffers(1, &s.PictureFrame);
    glNamedFramebufferTexture(s.PictureFrame, GL_COLOR_ATTACHMENT0, s.Picture, 0);

    glCreateRenderbuffers(1, &s.DepthStencil);
    // Colour and depth must have the same number of samples, or the framebuffer is incomplete; 0
    // makes an ordinary buffer.
    glNamedRenderbufferStorageMultisample(s.DepthStencil, s.Samples, GL_DEPTH24_STENCIL8, s.Width, s.Height);
    // Without smoothing both names mean one framebuffer, which DeleteBackBuffer has to know.
    s.BackFrame = s.PictureFrame;
    if (s.Samples) {
        glCreateFramebuffers(1, &s.BackFrame);
        glCreateRenderbuffers(1, &s.BackColour);
        glNamedRenderbufferStorageMultisample(s.BackColour, s.Samples, GL_RGBA8, s.Width, s.Height);
        glNamedFramebufferRenderbuffer(s.BackFrame, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, s.BackColour);
    }
    glNamedFramebufferRenderbuffer(s.BackFrame, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, s.DepthStencil);
    // A size for which the driver gave no storage leaves an attachment empty and shows up here.
    if (glCheckNamedFramebufferStatus(s.BackFrame, GL_DRAW_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE)
        return true;
    error = "no back buffer of this size";
    return false;
}

void GraphicsDevice::DeleteBackBuffer()
{
    State& s = *Now;
    glDeleteTextures(1, &s.Picture);
    // GL ignores the name 0, so BackColour needs no test when there is no smoothing.
    for (GLuint* const buffer : { &s.DepthStencil, &s.BackColour })
        glDeleteRenderbuffers(1, buffer);
    // When both names are the same framebuffer, it is deleted once, below.
    if (s.BackFrame != s.PictureFrame)
        glDeleteFramebuffers(1, &s.BackFrame);
    glDeleteFramebuffers(1, &s.PictureFrame);
    s.BackColour = 0;
}

bool GraphicsDevice::SetSize(int width, int height)
{
    // MakeBackBuffer takes its size from the state, so the new one is entered first and the old
    // one kept for the way back.
    const int   widthBefore = std::exchange(Now->Width, width), heightBefore = std::exchange(Now->Height, height);
    std::string error;
    DeleteBackBuffer();
    const bool fits = MakeBackBuffer(error);
    if (!fits) {
        // Clears away what the failed attempt made before the old size is built again. The
        // picture's contents are lost either way.
        DeleteBackBuffer();
        Now->Width  = widthBefore;
        Now->Height = heightBefore;
        MakeBackBuffer(error);
    }
    // The framebuffer that was bound is gone, and a texture target may have borrowed the old depth
    // buffer.
    BindTarget();
    return fits;
}

bool GraphicsDevice::MakePresenter(std::string& error)
{
    State& s             = *Now;
    s.PresentPrograms[0] = MakeProgram(GL_VERTEX_SHADER, PresentVertex, error);
    s.PresentPrograms[1] = MakeProgram(GL_FRAGMENT_SHADER, PresentPixel, error);
    if (!s.PresentPrograms[0] || !s.PresentPrograms[1])
        return false;
    glCreateProgramPipelines(1, &s.PresentPipeline);
    glUseProgramStages(s.PresentPipeline, GL_VERTEX_SHADER_BIT, s.PresentPrograms[0]);
    glUseProgramStages(s.PresentPipeline, GL_FRAGMENT_SHADER_BIT, s.PresentPrograms[1]);
    // Present draws without vertex data, but a core profile still demands a bound vertex array. It
    // also stands in while no layout is set.
    glCreateVertexArrays(1, &s.EmptyVertices);
    glCreateSamplers(1, &s.PlainSampler);
    // GL's own choice for shrinking wants mipmaps, which Picture hasn't got. Enlarging is linear
    // by default.
    glSamplerParameteri(s.PlainSampler, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glSamplerParameteri(s.PlainSampler, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glSamplerParameteri(s.PlainSampler, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);

    glCreateTextures(GL_TEXTURE_2D, 1, &s.Ramp);
    // isBent starts out false, so the ramp's undefined contents don't show before SetGammaRamp
    // fills it.
    glTextureStorage2D(s.Ramp, 1, GL_R16, 256, 1);
    return true;
}

GraphicsDevice::~GraphicsDevice()
{
    State& s = *Now;
    // Without a context no GL object exists, and no GL call may be made.
    if (!s.Context)
        return;
    glDeleteProgram(s.PresentPrograms[0]);
    glDeleteProgram(s.PresentPrograms[1]);
    SDL_GL_DeleteContext(s.Context);  // takes everything else along
}

bool GraphicsDevice::IsHardware() const
{
    // The names under which Mesa's software rasterisers report themselves.
    return Description.find("llvmpipe") == std::string::npos && Description.find("softpipe") == std::string::npos;
}

std::string GraphicsDevice::GetIdentity() const
{
    std::string identity;
    // The version is included, so another release of the same driver gives another identity.
    for (const GLenum part : { GL_VENDOR, GL_RENDERER, GL_VERSION }) {
        identity += reinterpret_cast<const char*>(glGetString(part));
        identity += '\n';
    }
    return identity;
}

// Frame

void GraphicsDevice::Resolve()
{
    // Averages the samples of each pixel into Picture. Both rectangles must have the same size,
    // since GL can't scale samples while it does so. Without smoothing Picture was drawn into
    // directly.
    if (Now->Samples)
        glBlitNamedFramebuffer(Now->BackFrame, Now->PictureFrame, 0, 0, Now->Width, Now->Height, 0, 0, Now->Width, Now->Height,
                               GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

void GraphicsDevice::Present(float pixelAspect)
{
    Resolve();
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(Shown.GetSystemWindow(), &width, &height);
    // Fits the picture into the window and keeps its proportions: 640 x 480 with an aspect of 1 in
    // 1920 x 1080 is scaled by the smaller of 3 and 2.25, giving 1440 x 1080 with 240 pixels free
    // at each side.
    const double wide       = double(Now->Width) * pixelAspect;
    const double scale      = std::min(width / wide, height / double(Now->Height));
    const int    shownWidth = static_cast<int>(std::lround(wide * scale)), shownHeight = static_cast<int>(std::lround(Now->Height * scale));

    // From here to the swap the driver is set past the record, which keeps what was asked for from
    // outside.
    for (const GLenum test : { GL_DEPTH_TEST, GL_BLEND, GL_STENCIL_TEST, GL_CULL_FACE })
        glDisable(test);
    glPolygonMode(GL_FRONT_AND_BACK, GL_FILL);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    // Clears the whole window, so the borders around the picture are black.
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    glViewport((width - shownWidth) / 2, (height - shownHeight) / 2, shownWidth, shownHeight);
    glBindProgramPipeline(Now->PresentPipeline);
    glBindVertexArray(Now->EmptyVertices);
    glBindTextureUnit(0, Now->Picture);
    glBindTextureUnit(1, Now->Ramp);
    glBindSampler(0, Now->PlainSampler);
    glBindSampler(1, Now->PlainSampler);
    glDrawArrays(GL_TRIANGLES, 0, 3);
    SDL_GL_SwapWindow(Shown.GetSystemWindow());

    // Brings the record back to the driver; without it the setters would take the settings made
    // above for their own.
    Now->ApplyAll();
    BindTarget();
}

void GraphicsDevice::SetVerticalSync(bool on)
{
    if (std::exchange(Now->VerticalSync, on) != on)
        SDL_GL_SetSwapInterval(on);
}

void GraphicsDevice::SetGammaRamp(std::span<const uint16_t, 256> ramp)
{
    // The ramp is bent once the upper byte of an entry differs from its index. A straight one,
    // with i * 257 at i, has 32896 at 128 and 128 in its upper byte; then the shader leaves the
    // ramp out.
    bool isBent = false;
    for (int i = 0; i < 256; ++i)
        isBent |= ramp[i] >> 8 != i;
    glTextureSubImage2D(Now->Ramp, 0, 0, 0, 256, 1, GL_RED, GL_UNSIGNED_SHORT, ramp.data());
    const GLuint pixel = Now->PresentPrograms[1];
    glProgramUniform1i(pixel, glGetUniformLocation(pixel, "isBent"), isBent);
}

Image GraphicsDevice::ReadBackBuffer()
{
    // Gives the picture as it was drawn: gamma ramp and pixel aspect come in with Present.
    Resolve();
    WaitForDrawing();
    Image image{ TextureFormat::A8R8G8B8, Now->Width, Now->Height, {} };
    image.Levels.emplace_back(LevelBytes(image.Format, image.Width, image.Height));
    glGetTextureImage(Now->Picture, 0, GL_BGRA, GL_UNSIGNED_BYTE, static_cast<GLsizei>(image.Levels[0].size()), image.Levels[0].data());
    return image;
}

void GraphicsDevice::Clear(unsigned flags, const std::array<float, 4>& colour, const Rectangle* area)
{
    if (area) {
        // The scissor test is on just within this function, so drawings and copies elsewhere
        // aren't cut.
        glEnable(GL_SCISSOR_TEST);
        // GL refuses negative sizes; as 0 they clear nothing.
        glScissor(area->X, area->Y, std::max(0, area->Width), std::max(0, area->Height));
    }
    // glClear obeys the write masks, so with depth writing off the depth would stay as it was.
    // They are opened past the record, and ApplyMasks restores them.
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glDepthMask(GL_TRUE);
    glClearColor(colour[0], colour[1], colour[2], colour[3]);
    glClear((flags & ClearColour ? GL_COLOR_BUFFER_BIT : 0) | (flags & ClearDepth ? GL_DEPTH_BUFFER_BIT : 0)
            | (flags & ClearStencil ? GL_STENCIL_BUFFER_BIT : 0));
    Now->ApplyMasks();
    if (area)
        glDisable(GL_SCISSOR_TEST);
}

void GraphicsDevice::SetViewport(const Rectangle& area)
{
    // The exchange stores the new value and yields the old one to compare, as in many of the
    // setters below.
    if (std::exchange(Now->Viewport, area) != area)
        Now->ApplyViewport();
}

void GraphicsDevice::BindTarget()
{
    State& s = *Now;
    if (!s.Target) {
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, s.BackFrame);
        return;
    }
    // A texture has no samples, so a smoothed depth buffer can't go with it, and a smaller one
    // would cut the drawing off: with a back buffer of 800 x 600, a target of 1024 x 1024 gets
    // none. Without depth buffer the depth test passes everywhere.
    const bool fits = !s.Samples && s.Target->Width <= s.Width && s.Target->Height <= s.Height;
    glNamedFramebufferTexture(s.TextureFrame, GL_COLOR_ATTACHMENT0, s.Target->Name, 0);
    glNamedFramebufferRenderbuffer(s.TextureFrame, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, fits ? s.DepthStencil : 0);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, s.TextureFrame);
}

void GraphicsDevice::SetRenderTarget(Texture* texture)
{
    // After a refusal the target set before stays in force.
    if (texture && (texture->IsCube || IsBlockFormat(texture->Format)))
        return ReportMisuse("this texture can't be drawn into");
    if (std::exchange(Now->Target, texture) != texture)
        BindTarget();
}

void GraphicsDevice::Copy(const Texture* source, const Rectangle* sourceArea, Texture& target, const Rectangle* targetArea)
{
    GLuint    from = Now->PictureFrame;
    Rectangle all{ 0, 0, Now->Width, Now->Height };
    if (source) {
        from = Now->ReadFrame;
        all  = { 0, 0, source->Width, source->Height };
        glNamedFramebufferTexture(from, GL_COLOR_ATTACHMENT0, source->Name, 0);
    } else {
        // Without a source the back buffer is read, which with smoothing must first be brought up
        // to date in Picture.
        Resolve();
    }
    const Rectangle& a = sourceArea ? *sourceArea : all;
    const Rectangle  b = targetArea ? *targetArea : Rectangle{ 0, 0, target.Width, target.Height };
    // The copy names both its framebuffers, so the one bound for drawing stays bound.
    glNamedFramebufferTexture(Now->WriteFrame, GL_COLOR_ATTACHMENT0, target.Name, 0);
    // Areas of different size are scaled, with a linear filter.
    glBlitNamedFramebuffer(from, Now->WriteFrame, a.X, a.Y, a.X + a.Width, a.Y + a.Height, b.X, b.Y, b.X + b.Width, b.Y + b.Height,
                           GL_COLOR_BUFFER_BIT, GL_LINEAR);
}

// Textures

std::unique_ptr<Texture> GraphicsDevice::CreateTexture(int width, int height, int levels, TextureFormat format)
{
    GLint largest = 0;
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &largest);
    if (width <= 0 || height <= 0 || width > largest || height > largest)
        return nullptr;
    // Counts the levels down to a single texel: a width of 256 and a height of 64 give 9.
    int most = 1;
    while ((std::max(width, height) >> most) > 0)
        ++most;

    GLuint name = 0;
    glCreateTextures(GL_TEXTURE_2D, 1, &name);
    std::unique_ptr<Texture> texture(new Texture(*this, name));
    texture->Width  = width;
    texture->Height = height;
    // GL refuses storage with more levels than the size allows, and 0 levels as well.
    texture->Levels = std::clamp(levels, 1, most);
    texture->Format = format;
    glTextureStorage2D(name, texture->Levels, GetTexelKind(format).Stored, width, height);
    // The fourth byte is mere filler; shaders read an alpha of 1 whatever it holds.
    if (format == TextureFormat::X8R8G8B8)
        glTextureParameteri(name, GL_TEXTURE_SWIZZLE_A, GL_ONE);
    // This format stores two parts. Blue would read as 0 and is made 1.
    if (format == TextureFormat::V8U8)
        glTextureParameteri(name, GL_TEXTURE_SWIZZLE_B, GL_ONE);
    return texture;
}

std::unique_ptr<Texture> GraphicsDevice::CreateTexture(const Image& image)
{
    auto texture = CreateTexture(image.Width, image.Height, static_cast<int>(image.Levels.size()), image.Format);
    // Levels of the image beyond what the size allows are left out, and a null texture is passed
    // on as it is.
    for (int level = 0; texture && level < texture->Levels; ++level)
        texture->Write(level, image.Levels[level].data());
    return texture;
}

std::unique_ptr<Texture> GraphicsDevice::CreateCube(int size, TextureFormat format)
{
    GLuint name = 0;
    glCreateTextures(GL_TEXTURE_CUBE_MAP, 1, &name);
    // One level for six faces, still undefined; WriteFace fills them one by one.
    glTextureStorage2D(name, 1, GetTexelKind(format).Stored, size, size);
    if (format == TextureFormat::X8R8G8B8)
        glTextureParameteri(name, GL_TEXTURE_SWIZZLE_A, GL_ONE);
    std::unique_ptr<Texture> texture(new Texture(*this, name));
    texture->Width = texture->Height = size;
    texture->Format                  = format;
    texture->IsCube                  = true;
    return texture;
}

Texture::~Texture()
{
    // A later texture may get the same address. Were this one still recorded, the setters would
    // take the new one for already set and not bind it.
    GraphicsDevice::State& now = *Device.Now;
    for (int stage = 0; stage < GraphicsDevice::StageCount; ++stage)
        if (now.Textures[stage] == this)
            Device.SetTexture(stage, nullptr);
    if (now.Target == this)
        Device.SetRenderTarget(nullptr);
    glDeleteTextures(1, &Name);
}

int Texture::GetWidth(int level) const
{
    // The shorter side stops at 1 while the longer one goes on shrinking: 256 x 64 at level 7 is 2
    // x 1.
    return std::max(1, Width >> level);
}

int Texture::GetHeight(int level) const
{
    return std::max(1, Height >> level);
}

void Texture::Write(int level, const std::byte* pixels, int pitch)
{
    if (level < 0 || level >= Levels || IsCube)
        return ReportMisuse("a texture hasn't got this level");
    const int              width = GetWidth(level), height = GetHeight(level), row = RowBytes(Format, width);
    // Blocks cover 4 x 4 texels and count in full even when part of one is used: a height of 6
    // takes 2 rows of blocks.
    const int              rows = IsBlockFormat(Format) ? (height + 3) / 4 : height;
    std::vector<std::byte> close;
    // A pitch of 0 means that the rows lie close together already. Otherwise they are gathered in
    // close, which must live until the upload below.
    if (pitch && pitch != row) {
        for (int y = 0; y < rows; ++y)
            close.insert(close.end(), pixels + static_cast<ptrdiff_t>(y) * pitch, pixels + static_cast<ptrdiff_t>(y) * pitch + row);
        pixels = close.data();
    }
    const TexelKind texel = GetTexelKind(Format);
    if (IsBlockFormat(Format))
        glCompressedTextureSubImage2D(Name, level, 0, 0, width, height, texel.Stored, row * rows, pixels);
    else
        glTextureSubImage2D(Name, level, 0, 0, width, height, texel.Format, texel.Type, pixels);
}

void Texture::WriteRgba(const std::byte* pixels)
{
    // Takes red, green, blue, alpha, where Write expects blue first for the same storage; GL swaps
    // them. The first level alone is written.
    if (IsCube || GetTexelKind(Format).Stored != GL_RGBA8)
        return ReportMisuse("a texture hasn't got four bytes a texel");
    glTextureSubImage2D(Name, 0, 0, 0, Width, Height, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
}

void Texture::WriteFace(int face, const std::byte* pixels)
{
    if (!IsCube || face < 0 || face > 5)
        return ReportMisuse("a texture hasn't got this face");
    const TexelKind texel = GetTexelKind(Format);
    // GL addresses the faces of a cube as layers, so the face is the offset in the third
    // dimension.
    glTextureSubImage3D(Name, 0, 0, 0, face, Width, Height, 1, texel.Format, texel.Type, pixels);
}

Image Texture::Read() const
{
    WaitForDrawing();
    Image image{ TextureFormat::A8R8G8B8, Width, Height, {} };
    image.Levels.emplace_back(LevelBytes(image.Format, Width, Height));
    // GL converts from the stored format, so the result has four bytes a texel even for a
    // compressed texture.
    glGetTextureImage(Name, 0, GL_BGRA, GL_UNSIGNED_BYTE, static_cast<GLsizei>(image.Levels[0].size()), image.Levels[0].data());
    return image;
}

// Buffers

std::unique_ptr<DeviceBuffer> GraphicsDevice::CreateBuffer(size_t size)
{
    GLuint name = 0;
    glCreateBuffers(1, &name);
    std::unique_ptr<DeviceBuffer> buffer(new DeviceBuffer(*this, name, size));
    // The driver starts with a copy of Memory. Lock hands out Memory itself, and Unlock sends the
    // changed part over.
    glNamedBufferData(name, static_cast<GLsizeiptr>(size), buffer->Memory.data(), GL_DYNAMIC_DRAW);
    return buffer;
}

DeviceBuffer::~DeviceBuffer()
{
    // Streams and indices let go of the buffer first, because PrepareDraw and DrawIndexed read
    // names and sizes through these pointers.
    GraphicsDevice::State& now = *Device.Now;
    for (int stream = 0; stream < GraphicsDevice::StreamCount; ++stream)
        if (now.Streams[stream].Buffer == this)
            Device.SetStream(stream, nullptr, 0, 0);
    if (now.Indices == this)
        Device.SetIndices(nullptr);
    glDeleteBuffers(1, &Name);
}

std::byte* DeviceBuffer::Lock(size_t offset, size_t size)
{
    // Subtracting instead of adding keeps huge values from wrapping round and passing the test.
    if (offset > Memory.size() || size > Memory.size() - offset) {
        ReportMisuse("a lock reaches past the end of its buffer");
        return nullptr;
    }
    LockedOffset = offset;
    // A size of 0 means the rest: in a buffer of 100 bytes, offset 40 locks 60.
    LockedSize   = size ? size : Memory.size() - offset;
    return Memory.data() + offset;
}

void DeviceBuffer::Unlock()
{
    // 0 means that nothing is locked, so a second Unlock does nothing. A lock of the full size
    // can't begin anywhere but at 0, so its offset needs no test below.
    if (!LockedSize)
        return;
    // A whole new buffer doesn't wait for the drawings that still read the old one.
    if (LockedSize == Memory.size())
        glNamedBufferData(Name, static_cast<GLsizeiptr>(Memory.size()), Memory.data(), GL_DYNAMIC_DRAW);
    else
        glNamedBufferSubData(Name, static_cast<GLintptr>(LockedOffset), static_cast<GLsizeiptr>(LockedSize), Memory.data() + LockedOffset);
    LockedSize = 0;
}

std::unique_ptr<VertexLayout> GraphicsDevice::CreateVertexLayout(std::span<const VertexElement> elements)
{
    GLuint name = 0;
    glCreateVertexArrays(1, &name);
    std::unique_ptr<VertexLayout> layout(new VertexLayout(*this, name));
    for (const VertexElement& element : elements) {
        const int slot = VertexInputSlot(element.Semantic);
        // The stream becomes a bit and a binding number below, so it has to be in range; the other
        // elements are still taken.
        if (slot < 0 || element.Stream < 0 || element.Stream >= StreamCount) {
            ReportMisuse("a vertex element has no place");
            continue;
        }
        const ElementKind kind = GetElementKind(element.Type);
        glEnableVertexArrayAttrib(name, slot);
        glVertexArrayAttribFormat(name, slot, kind.Count, kind.Type, kind.IsNormalised, element.Offset);
        // The attribute is tied to the number of its stream, not to a buffer, so a layout can be
        // made first and be used with changing buffers.
        glVertexArrayAttribBinding(name, slot, element.Stream);
        // Remembers which streams are read, so PrepareDraw hands over no others.
        layout->Streams |= 1u << element.Stream;
    }
    return layout;
}

VertexLayout::~VertexLayout()
{
    // Goes through the setter, which binds EmptyVertices in its place.
    if (Device.Now->Layout == this)
        Device.SetVertexLayout(nullptr);
    glDeleteVertexArrays(1, &Name);
}

// Shaders

std::unique_ptr<Shader> GraphicsDevice::CreateShader(const ShaderCode& code, std::string& error)
{
    const bool   isVertex = code.Stage == ShaderStage::Vertex;
    const GLuint name     = MakeProgram(isVertex ? GL_VERTEX_SHADER : GL_FRAGMENT_SHADER, code.Text.c_str(), error);
    if (!name)
        return nullptr;
    std::unique_ptr<Shader> shader(new Shader(*this, name, code.Stage));
    // GL lists an array of uniforms under the name of its first element. A shader without it gets
    // no constants.
    const char*             registers = "Registers[0]";
    GLuint                  index     = glGetProgramResourceIndex(name, GL_UNIFORM, registers);
    if (index != GL_INVALID_INDEX) {
        const GLenum wanted[] = { GL_ARRAY_SIZE, GL_LOCATION };
        GLint        found[2] = {};
        glGetProgramResourceiv(name, GL_UNIFORM, index, 2, wanted, 2, nullptr, found);
        // The driver may report fewer elements than were declared when the last ones aren't used;
        // no more than these are sent.
        shader->RegisterCount    = std::min(found[0], RegisterCount);
        shader->RegisterLocation = found[1];
    }
    // -1 when the shader doesn't use it; PrepareDraw tests for that.
    shader->AlphaLocation  = glGetUniformLocation(name, "AlphaReference");
    shader->CoversLocation = glGetUniformLocation(name, "AlphaCovers");
    return shader;
}

Shader::~Shader()
{
    // Its stage becomes empty, and drawing is refused until another shader is set.
    if (Device.Now->Shaders[Index(Stage)] == this)
        Device.SetShader(Stage, nullptr);
    glDeleteProgram(Name);
}

void GraphicsDevice::SetShader(ShaderStage stage, const Shader* shader)
{
    if (std::exchange(Now->Shaders[Index(stage)], shader) == shader)
        return;
    const GLenum bit = stage == ShaderStage::Vertex ? GL_VERTEX_SHADER_BIT : GL_FRAGMENT_SHADER_BIT;
    // The program 0 empties this stage of the pipeline and leaves the other one alone.
    glUseProgramStages(Now->Pipeline, bit, shader ? shader->Name : 0);
}

void GraphicsDevice::SetConstants(ShaderStage stage, int firstRegister, const float* values, int count)
{
    if (firstRegister < 0 || count < 0 || firstRegister + count > RegisterCount)
        return ReportMisuse("constants outside the register file");
    State::Registers& file  = Now->Files[Index(stage)];
    float*            place = file.Values + firstRegister * 4;
    // Float by float: values that were written a moment ago can't be read in larger pieces without a wait.
    const float* const end = values + static_cast<ptrdiff_t>(count) * 4;
    // Equal values leave the version as it is, so drawing again with the same constants sends
    // nothing.
    if (std::equal(values, end, place))
        return;
    std::copy(values, end, place);
    ++file.Version;
    // One range covers all changes, with the gaps between them: writing register 2 and then 10
    // gives First 2 and End 11.
    file.First = std::min(file.First, firstRegister);
    file.End   = std::max(file.End, firstRegister + count);
}

void GraphicsDevice::HandOverConstants(ShaderStage stage)
{
    State::Registers& file   = Now->Files[Index(stage)];
    auto*             shader = const_cast<Shader*>(Now->Shaders[Index(stage)]);  // only what it remembers changes
    // GL keeps uniforms in the program, so each shader remembers the version it holds. Suppose the
    // last one took version 5 and register 3 then changes: at version 6 it gets register 3 alone,
    // while a shader still at version 4 gets everything from 0.
    if (shader->RegisterVersion == file.Version || !shader->RegisterCount)
        return;
    // The shader that took over last only misses what changed since; any other takes all it reads.
    const bool isLast = shader->RegisterVersion == file.HandedOver;
    const int  first  = isLast ? file.First : 0;
    const int  end    = std::min(isLast ? file.End : RegisterCount, shader->RegisterCount);
    if (first < end)
        glProgramUniform4fv(shader->Name, shader->RegisterLocation + first, end - first, file.Values + first * 4);
    // The range may be emptied now: a shader that missed these changes has a version other than
    // HandedOver and will take all its registers.
    shader->RegisterVersion = file.HandedOver = file.Version;
    file.First                                = RegisterCount;
    file.End                                  = 0;
}

// States

void GraphicsDevice::SetDepthTest(bool on)
{
    if (std::exchange(Now->DepthTest, on) != on)
        Enable(GL_DEPTH_TEST, on);
}

void GraphicsDevice::SetDepthWrite(bool on)
{
    if (std::exchange(Now->DepthWrite, on) != on)
        glDepthMask(on);
}

void GraphicsDevice::SetDepthFunction(Compare function)
{
    if (std::exchange(Now->DepthFunction, function) != function)
        glDepthFunc(Functions[Index(function)]);
}

void GraphicsDevice::SetDepthBias(float constant, float slope)
{
    // Compared before storing, as ApplyBias then reads both values from the record.
    const bool isNew = constant != Now->DepthBias || slope != Now->DepthSlope;
    Now->DepthBias   = constant;
    Now->DepthSlope  = slope;
    if (isNew)
        Now->ApplyBias();
}

void GraphicsDevice::SetColourWrite(bool colour, bool alpha)
{
    const bool isNew = colour != Now->ColourWrite || alpha != Now->AlphaWrite;
    Now->ColourWrite = colour;
    Now->AlphaWrite  = alpha;
    if (isNew)
        Now->ApplyMasks();
}

void GraphicsDevice::SetBlend(bool on)
{
    if (std::exchange(Now->Blend, on) != on)
        Enable(GL_BLEND, on);
}

void GraphicsDevice::SetBlendMode(BlendOperation operation, BlendFactor source, BlendFactor destination)
{
    const bool isNew = operation != Now->Operation || source != Now->Source || destination != Now->Destination;
    Now->Operation   = operation;
    Now->Source      = source;
    Now->Destination = destination;
    if (isNew)
        Now->ApplyBlendMode();
}

void GraphicsDevice::SetAlphaTest(bool on)
{
    Now->AlphaTest = on;  // the pixel shader hears of it when it draws
}

void GraphicsDevice::SetAlphaReference(int reference)
{
    // Counted up to 255; PrepareDraw turns it into a share of 1.
    Now->AlphaReference = reference;
}

void GraphicsDevice::SetCull(Cull cull)
{
    if (std::exchange(Now->Faces, cull) != cull)
        Now->ApplyCull();
}

void GraphicsDevice::SetWireframe(bool on)
{
    if (std::exchange(Now->Wireframe, on) != on)
        glPolygonMode(GL_FRONT_AND_BACK, on ? GL_LINE : GL_FILL);
}

void GraphicsDevice::SetStencilTest(bool on)
{
    if (std::exchange(Now->StencilTest, on) != on)
        Enable(GL_STENCIL_TEST, on);
}

void GraphicsDevice::SetStencilReference(int reference)
{
    // GL takes the reference together with the comparison, so both faces are sent again.
    if (std::exchange(Now->StencilReference, reference) != reference)
        Now->ApplyStencil();
}

void GraphicsDevice::SetStencil(const StencilFace& clockwise, const StencilFace& counterClockwise)
{
    if (Now->Stencil[0] == clockwise && Now->Stencil[1] == counterClockwise)
        return;
    Now->Stencil[0] = clockwise;
    Now->Stencil[1] = counterClockwise;
    Now->ApplyStencil();
}

void GraphicsDevice::SetSampler(int stage, Filter filter, Address u, Address v)
{
    // Filter and wrapping belong to the stage, so the next texture set there is read in the same
    // way.
    const State::StageSampling wanted{ filter, u, v };
    if (std::exchange(Now->Sampling[stage], wanted) != wanted)
        Now->ApplySampler(stage);
}

void GraphicsDevice::SetTexture(int stage, const Texture* texture)
{
    // Null is a valid choice and binds White.
    if (std::exchange(Now->Textures[stage], texture) != texture)
        Now->ApplyTexture(stage);
}

void GraphicsDevice::SetVertexLayout(const VertexLayout* layout)
{
    if (std::exchange(Now->Layout, layout) == layout)
        return;
    glBindVertexArray(layout ? layout->Name : Now->EmptyVertices);
    // Buffers are remembered by the vertex array, and this one may still hold those of its last
    // use; so all count as not handed over.
    Now->StaleStreams = ~0u;
    Now->StaleIndices = true;
}

void GraphicsDevice::SetStream(int stream, const DeviceBuffer* buffer, int offset, int stride)
{
    const State::Stream wanted{ buffer, offset, stride };
    // Merely noted: the driver hears of it when a layout that reads this stream draws.
    if (std::exchange(Now->Streams[stream], wanted) != wanted)
        Now->StaleStreams |= 1u << stream;
}

void GraphicsDevice::SetIndices(const DeviceBuffer* buffer)
{
    if (std::exchange(Now->Indices, buffer) != buffer)
        Now->StaleIndices = true;
}

// Drawing

void GraphicsDevice::PrepareDraw()
{
    // Layout and both shaders are used without a test, so callers must have checked them.
    State& s = *Now;
    for (int stream = 0; stream < StreamCount; ++stream) {
        // A stream is handed over when the layout reads it and it is stale: with streams 0 and 1
        // read, and 1 and 2 stale, just stream 1.
        if (!(s.Layout->Streams & s.StaleStreams & 1u << stream))
            continue;
        const State::Stream& source = s.Streams[stream];
        // A stride of 0 makes each vertex read the same bytes, so a missing stream supplies zeros
        // for any number of vertices.
        glVertexArrayVertexBuffer(s.Layout->Name, stream, source.Buffer ? source.Buffer->Name : s.Zeros, source.Offset,
                                  source.Buffer ? source.Stride : 0);
    }
    // Streams that this layout doesn't read stay stale.
    s.StaleStreams &= ~s.Layout->Streams;

    HandOverConstants(ShaderStage::Vertex);
    HandOverConstants(ShaderStage::Pixel);
    auto*       pixel     = const_cast<Shader*>(s.Shaders[1]);
    // A reference of 128 becomes 0.502. With the test off it is so low that no alpha falls below
    // it, and the shader needs no second switch.
    const float reference = s.AlphaTest ? static_cast<float>(s.AlphaReference) / 255.0f : -1e30f;
    if (pixel->AlphaLocation >= 0 && std::exchange(pixel->AlphaReference, reference) != reference)
        glProgramUniform1f(pixel->Name, pixel->AlphaLocation, reference);
    // Smooths the edges of cut-outs, which have alpha test and no blending. It needs the samples
    // of the back buffer, so texture targets go without.
    const bool covers = s.Samples && !s.Target && s.AlphaTest && s.AlphaReference > 0 && !s.Blend;
    if (std::exchange(s.AlphaCovers, covers) != covers)
        Enable(GL_SAMPLE_ALPHA_TO_COVERAGE, covers);
    // Kept in the shader like the reference above, because the uniform belongs to its program and
    // outlasts a change of shaders.
    if (pixel->CoversLocation >= 0 && std::exchange(pixel->Covers, covers) != covers)
        glProgramUniform1f(pixel->Name, pixel->CoversLocation, covers ? 1.0f : 0.0f);
}

void GraphicsDevice::Draw(Topology topology, int firstVertex, int primitiveCount)
{
    const State& s = *Now;
    // A refused call leaves the driver untouched, as PrepareDraw comes after all the checks.
    if (!s.Layout || !s.Shaders[0] || !s.Shaders[1] || !s.Streams[0].Buffer)
        return ReportMisuse("drawing without vertex layout, shaders or vertices");
    if (primitiveCount <= 0)
        return;
    const int    count = VertexCount(topology, primitiveCount);
    // The end of the last vertex in bytes: 6 vertices from number 10 with a stride of 32 and no
    // offset need 512. Stream 0 alone is measured.
    const size_t end   = static_cast<size_t>(s.Streams[0].Offset) + static_cast<size_t>(firstVertex + count) * s.Streams[0].Stride;
    if (firstVertex < 0 || end > s.Streams[0].Buffer->Size())
        return ReportMisuse("drawing past the end of a vertex buffer");
    PrepareDraw();
    glDrawArrays(Shapes[Index(topology)], firstVertex, count);
}

/// The caller has checked their range. Checked again for each index, this was a quarter of what the checked tests took.
[[gnu::no_sanitize("address", "undefined")]] static uint16_t FindHighestIndex(const std::byte* indices, int count)
{
    uint16_t highest = 0;
    for (int i = 0; i < count; ++i) {
        uint16_t index;
        // Copying the bytes works for any alignment and doesn't read memory as a type it wasn't
        // written as.
        std::memcpy(&index, indices + i * sizeof index, sizeof index);
        highest = index > highest ? index : highest;
    }
    return highest;
}

void GraphicsDevice::DrawIndexed(Topology topology, int firstIndex, int primitiveCount)
{
    State& s = *Now;
    if (!s.Layout || !s.Shaders[0] || !s.Shaders[1] || !s.Streams[0].Buffer || !s.Indices)
        return ReportMisuse("drawing without vertex layout, shaders, vertices or indices");
    if (primitiveCount <= 0)
        return;
    const int count = VertexCount(topology, primitiveCount);
    // Indices have 16 bits, hence two bytes each.
    if (firstIndex < 0 || static_cast<size_t>(firstIndex + count) * 2 > s.Indices->Size())
        return ReportMisuse("drawing past the end of an index buffer");
    if (IsChecked) {
        // Reads the buffer's own memory instead of asking the driver, but still walks all indices,
        // so it is left to the checked build.
        const uint16_t highest = FindHighestIndex(s.Indices->Memory.data() + static_cast<size_t>(firstIndex) * 2, count);
        // The highest index needs its whole vertex: 99 with a stride of 32 and no offset takes
        // 3200 bytes.
        if (s.Streams[0].Offset + (highest + size_t{ 1 }) * s.Streams[0].Stride > s.Streams[0].Buffer->Size())
            return ReportMisuse("an index points past the end of the vertex buffer");
    }
    PrepareDraw();
    // The vertex array remembers its index buffer, so this is needed after a change of layout or
    // indices and not for each drawing.
    if (std::exchange(s.StaleIndices, false))
        glVertexArrayElementBuffer(s.Layout->Name, s.Indices->Name);
    // With an index buffer attached, GL reads this pointer as an offset in bytes: index 6 becomes
    // 12.
    glDrawElements(Shapes[Index(topology)], count, GL_UNSIGNED_SHORT,
                   reinterpret_cast<const void*>(static_cast<uintptr_t>(firstIndex) * 2));
}

void GraphicsDevice::DrawFromMemory(Topology topology, int primitiveCount, const void* vertices, int stride)
{
    constexpr size_t ScratchSize = 1 << 20;
    State&           s           = *Now;
    if (!s.Layout || !s.Shaders[0] || !s.Shaders[1])
        return ReportMisuse("drawing without vertex layout or shaders");
    const size_t size = static_cast<size_t>(VertexCount(topology, primitiveCount)) * stride;
    // One call can draw up to 1 MiB of vertices, the size of Scratch; larger ones are left out.
    if (primitiveCount <= 0 || size > ScratchSize)
        return;
    // Storage without data gives the buffer fresh memory, while drawings under way keep the old.
    // Between two such calls new vertices go behind those already used, so there is no waiting.
    if (s.ScratchNext == 0 || s.ScratchNext + size > ScratchSize) {
        glNamedBufferData(s.Scratch, ScratchSize, nullptr, GL_STREAM_DRAW);
        s.ScratchNext = 0;
    }
    glNamedBufferSubData(s.Scratch, static_cast<GLintptr>(s.ScratchNext), static_cast<GLsizeiptr>(size), vertices);

    // Draw and DrawIndexed will refuse to run until a buffer is set for stream 0 again.
    SetStream(0, nullptr, 0, 0);
    PrepareDraw();
    // Must follow PrepareDraw, which has just attached Zeros to this stream.
    glVertexArrayVertexBuffer(s.Layout->Name, 0, s.Scratch, static_cast<GLintptr>(s.ScratchNext), stride);
    // The scratch buffer was attached past the record, so the next drawing has to replace it.
    s.StaleStreams |= 1;
    glDrawArrays(Shapes[Index(topology)], 0, VertexCount(topology, primitiveCount));
    // Rounded up to a multiple of 16: 100 bytes from 0 put the next vertices at 112.
    s.ScratchNext = (s.ScratchNext + size + 15) & ~size_t{ 15 };
}

void GraphicsDevice::BeginPixelCount()
{
    // There is a single query, so one count has to end before another begins.
    glBeginQuery(GL_SAMPLES_PASSED, Now->Query);
}

void GraphicsDevice::EndPixelCount()
{
    glEndQuery(GL_SAMPLES_PASSED);
}

int GraphicsDevice::GetPixelCount()
{
    GLint count = 0;
    // Waits until the driver has finished the drawings that were counted.
    glGetQueryObjectiv(Now->Query, GL_QUERY_RESULT, &count);
    // With smoothing GL counts samples: 400 at 4 a pixel make 100. Pixels covered in part add up,
    // and the rest is rounded down.
    return Now->Samples ? count / Now->Samples : count;
}

}  // namespace platform
