#include "LIBPC_Common/Renderer/HFieldPc_K.h"

#include "Kernel/Globals_K.h"
#include "Rendering/Renderer_K.h"
#include "Rendering/VertexBuffer_K.h"

#include <cstring>

HFieldPc_K::~HFieldPc_K()
{
    if (!gData.MainRdr)
        return;
    gData.MainRdr->DeleteVertexBuffer(Quad.Vertices);
    gData.MainRdr->DeleteIndexBuffer(Quad.Indices);
}

void HFieldPc_K::Init()
{
    constexpr uint16_t corners = 4, stride = 32;
    constexpr uint16_t indices[] = { 0, 2, 1, 3, 3, 2 };

    HField_K::Init();
    Mirror.m[1][1] = -1;
    Quad.Vertices  = gData.MainRdr->CreateVertexBuffer(corners * stride);
    Quad.Indices   = gData.MainRdr->CreateIndexBuffer(std::size(indices));
    if (std::byte* const target = Quad.Indices ? Quad.Indices->Lock() : nullptr) {
        std::memcpy(target, indices, sizeof indices);
        Quad.Indices->Unlock();
    }
    Quad.Type           = PrimitiveType::TriangleStrip;
    Quad.Kind           = FieldKind;
    Quad.VertexCount    = corners;
    Quad.PrimitiveCount = 2;
    Quad.Stride         = stride;
}

void HFieldPc_K::PostLoad2()
{
    HField_K::PostLoad2();
    LayerConstants.SetSize(Grids.GetCount());
}
