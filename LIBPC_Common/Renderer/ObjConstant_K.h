#pragma once

#include "Base/Maths_K.h"
#include "Base/Memory_K.h"

#include <array>
#include <cstdint>

class VertexBuffer_K;

namespace platform {
class GraphicsDevice;
}

/// What a block of shader constants is about. The kind fixes the registers that it fills.
/// Kinds that begin at the same register take each other's place: claim them first.
enum ConstantKind : int {
    ViewportCst,
    ScatterCst,
    GroundCst,
    ViewCst,
    ProjectionCst,
    WorldCst,
    MaterialCst,
    LightCst,
    FogCst,
    OmniCst,
    OmniCst2,
    OmniCst3,
    DefaultCst,
    VolumeCst,
    ParticleCst,
    BlendCst,
    MorphCst,
    WaterCst,
    VizQueryCst,
    PatchCst,
    RotShapeCst,
    FieldCst,
    FlareCst,
    LayerCst,
    ConstantKindCount
};

/// Vertex shader constants that change together, as registers of four floats. Drawing code fills a block and makes it
/// current; the renderer hands over only those kinds whose current block changed.
///
/// Matrices lie transposed: a register holds a column.
class ObjConstant_K : public EngineAllocated {
public:
    virtual ~ObjConstant_K() = default;

    /// Fills the kind's registers.
    virtual void Upload(platform::GraphicsDevice& device, int kind);
    void         UploadByOwnKind(platform::GraphicsDevice& device);

    struct Range {
        int First, Count;
    };
    static Range GetRegisters(int kind);
    /// The other kinds that have registers in common with this one, a bit for each.
    static uint32_t GetNeighbours(int kind);

    int Kind = -1;

protected:
    virtual const Vec4f* GetValues() const = 0;
};

/// A block whose registers are the members of a record, in their order.
template <class Registers, int OwnKind = -1>
class ConstantBlock : public ObjConstant_K, public Registers {
public:
    using Contents = Registers;

    ConstantBlock() { Kind = OwnKind; }

protected:
    static_assert(sizeof(Registers) % sizeof(Vec4f) == 0);
    const Vec4f* GetValues() const override { return reinterpret_cast<const Vec4f*>(static_cast<const Registers*>(this)); }
};

struct ViewportRegisters {
    Vec4f Scale;   ///< half the width, minus half the height, 1 / screen width, 1 / screen height
    Vec4f Centre;  ///< in pixels; 0.25
    Vec4f Eye;     ///< position of the camera
    Vec4f Up;
    Vec4f Left;
    // Scale and Centre take a point of clip space to its pixel.
};
using ViewportConstant_K = ConstantBlock<ViewportRegisters>;

/// What pixel shaders let through, so that the view's subject is seen, and where water reaches up to him.
struct SubjectRegisters {
    Vec4f Disc;   ///< around him: its middle, as shares of the screen, and 1 / its radii
    Vec4f Depth;  ///< nearer things hide him; 1 / the way in which they vanish, 0 without a subject; his distance
    Vec4f Feet;   ///< from the eye to them, in the world; w: half his height
};

/// The sky's scattering of light. No shader reads it yet.
struct ScatterRegisters {
    Vec4f Terms, Heights, Factors;
    Vec4f Rayleigh1, Rayleigh2, Mie1, Mie2;
    Vec4f Sum, InverseSum, Phase;
};
using ScatterConstant_K = ConstantBlock<ScatterRegisters>;

struct GroundRegisters {
    Vec4f Values[4];
};
using GroundConstant_K = ConstantBlock<GroundRegisters>;

struct MatrixRegisters {
    Vec4f Columns[4]{ { 1, 0, 0, 0 }, { 0, 1, 0, 0 }, { 0, 0, 1, 0 }, { 0, 0, 0, 1 } };

    void Set(const Mat4x4& matrix)
    {
        for (int c = 0; c < 4; ++c)
            Columns[c] = { matrix.m[0][c], matrix.m[1][c], matrix.m[2][c], matrix.m[3][c] };
    }
};
using MatConstant_K = ConstantBlock<MatrixRegisters>;

struct WorldRegisters : MatrixRegisters {
    Vec4f Eye{ 0, 0, 0, 1 };  ///< the camera, in the object's space
};
using WorldConstant_K = ConstantBlock<WorldRegisters>;

struct MaterialRegisters {
    Vec4f TextureU{ 1, 0, 0, 0 };  ///< times (u, v, 1)
    Vec4f TextureV{ 0, 1, 0, 0 };
    Vec4f Color;        ///< w: 1 when its picture is cut out, 0 when it is whole or blended
    Vec4f SecondColor;  ///< w: opacity
    Vec4f Params[2];
};
using MtlConstant_K = ConstantBlock<MaterialRegisters>;

struct LightRegisters {
    Vec4f Color;      ///< of the object; w: its opacity
    Vec4f Direction;  ///< of the light, in the object's space; w: 1 when it is a ghost, which vanishes right before the lens
    Vec4f Ambient;    ///< w: 1 when the light shines on the surfaces that have a radiosity map
    Vec4f Light;      ///< w: 1 when the object may hide the view's subject, 2 for a plant; 4 more for a veil; below 0 for a trunk
    Vec4f Ground;     ///< light from below and from the sky, black when there is no sky
    Vec4f Sky;
};
using LightConstant_K = ConstantBlock<LightRegisters>;

struct FogRegisters {
    Vec4f Plane;  ///< times a point of the object: 1 outside the fog, 0 deep in it
    Vec4f Color;  ///< w: 0 switches the fog off
};
using FogConstant_K = ConstantBlock<FogRegisters, FogCst>;

struct OmniRegisters {
    Vec4f Position;   ///< in the object's space; w: 1 / (reach squared - start squared)
    Vec4f Direction;  ///< against the way a spot shines; w: 1 when it lights the surfaces that have a radiosity map
    Vec4f Color;      ///< w: the same for its shine
    Vec4f Shape;      ///< squared distance where it begins to fade; a spot's scale and offset
    // For pixel shaders alone:
    MatrixRegisters Projector;  ///< from the object's space to the picture that a spot projects
};
using OmniConstant_K = ConstantBlock<OmniRegisters>;

struct DefaultRegisters {
    Vec4f Values[3];
};
using DefaultConstant_K = ConstantBlock<DefaultRegisters>;

struct VolumeRegisters {
    Vec4f Up;
    Vec4f Light;  ///< direction of the light that casts the shadow
    Vec4f Plane;  ///< w: the height at which it ends
};
using VolumeConstant_K = ConstantBlock<VolumeRegisters>;

struct ParticleRegisters {
    Vec4f Values[5];
};
using ParticleConstant_K = ConstantBlock<ParticleRegisters>;

/// Seven bones: three rows of the skinning matrix, then three of the one for normals.
struct BlendRegisters {
    static constexpr int Bones = 7;
    Vec4f                Rows[Bones][6];
};
using BlendMatPacket_K = ConstantBlock<BlendRegisters>;

struct VizQueryRegisters {
    Vec4f Point;    ///< pixel position of what is looked for; w: half the size of the patch that is tested
    Vec4f Visible;  ///< x: share of the patch that was seen
};
using VizQueryConstant_K = ConstantBlock<VizQueryRegisters, VizQueryCst>;

/// A curved patch: two bilinear texture positions, a bilinear position and colour, and four boundary curves.
struct PatchRegisters {
    Vec4f Texture[4], Corner[4], Color[4];
    Vec4f Curves[4][4];
};
using PatchConstant_K = ConstantBlock<PatchRegisters, PatchCst>;

struct RotShapeRegisters {
    Vec4f Position{ 0, 0, 0, 1 };
    Vec4f Corner1;  ///< two opposite corners of the shape around its position; w: scale of the node
    Vec4f Corner2;
};
using RotShapeConstant_K = ConstantBlock<RotShapeRegisters, RotShapeCst>;

struct FlareRegisters {
    Vec4f Values{ 0, 0, 1, 1 };  ///< place on the screen, then two factors
};
using FlareConstant_K = ConstantBlock<FlareRegisters, FlareCst>;

struct MorphRegisters {
    Vec4f Weights;
};
/// Weights of up to four morph targets, whose vertices come as streams 1 to 4.
class MorphConstant_K : public ConstantBlock<MorphRegisters> {
public:
    void Upload(platform::GraphicsDevice& device, int kind) override;

    std::array<VertexBuffer_K*, 4> Targets{};
};

/// The moving surface of the water: 9 x 9 normals with heights, as stream 1.
class WaterHeightMapConstant_K : public ConstantBlock<MorphRegisters> {
public:
    void Upload(platform::GraphicsDevice& device, int kind) override;

    VertexBuffer_K* Waves = nullptr;
};
