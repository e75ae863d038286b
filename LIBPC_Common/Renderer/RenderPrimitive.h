#pragma once

#include <cstdint>

class IndexBuffer_K;
class ObjConstant_K;
class VertexBuffer_K;

/// What a primitive is to the shaders: its vertex layout and the entry points that draw it. Stored in mesh files.
enum ShaderKind : uint16_t {
    MeshKind,
    MeshVolumeKind,  ///< shadow volumes
    SkinKind,        ///< one bone for each vertex
    SkinVolumeKind,
    Skin4Kind,  ///< four bones
    MorphSkinKind,
    MorphSkin4Kind,
    PatchKind,
    WarpKind,
    RotShapeKind,  ///< upright and turned to the camera
    OrientedShapeKind,
    HeatKind,
    FlareKind,
    Primitive3DKind,
    Primitive2DKind,
    VizQueryKind,  ///< counts its visible pixels; what is chained behind it is drawn only when there are some
    FieldKind,     ///< no shaders
    NoKind,
};

/// As stored.
enum class PrimitiveType : uint16_t { LineList = 2, TriangleList = 4, TriangleStrip = 5 };

/// One draw call. Without vertices or with a count of 0 it draws nothing.
struct RenderPrimitive {
    VertexBuffer_K* Vertices  = nullptr;
    IndexBuffer_K*  Indices   = nullptr;
    ObjConstant_K*  Constants = nullptr;  ///< of its own; their kind must be set

    PrimitiveType Type           = PrimitiveType::TriangleList;
    ShaderKind    Kind           = NoKind;
    uint16_t      MinIndex       = 0;
    uint16_t      VertexCount    = 0;
    uint16_t      StartIndex     = 0;
    uint16_t      PrimitiveCount = 0;
    uint16_t      StartVertex    = 0;  ///< without indices
    uint16_t      Stride         = 0;  ///< bytes of a vertex
};
