/*
 * Collects triangle strips that callers write vertex by vertex into locked vertex buffers, then
 * hands them to the renderer as packets. Init picks the material, Begin reserves room and records
 * a strip, the setters fill the vertex under the cursor, and Flush unlocks, submits and turns to
 * the other half. Init must have found a material before Begin, and Begin must have returned true
 * before a vertex is set.
 */
#include "LIBPC_Common/Renderer/UserObject3DPc_K.h"

#include "Base/Assert_K.h"
#include "Kernel/Globals_K.h"
#include "LIBPC_Common/Renderer/D3D_Renderer_K.h"
#include "Rendering/Material_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Rendering/VertexBuffer_K.h"

namespace {

constexpr uint16_t Colors = ColorWrite | AlphaWrite;

// The caller's bits are 1 depth test, 2 depth write, 4 colours and 8 blending, so 5 gives
// DepthTest | Colors. Begin never passes 0 here: there it means DefaultFlags.
uint16_t TranslateFlags(int flags)
{
    return static_cast<uint16_t>((flags & 1 ? DepthTest : 0) | (flags & 2 ? DepthWrite : 0) | (flags & 4 ? Colors : 0)
                                 | (flags & 8 ? AlphaBlend : 0));
}

}  // namespace

UserObject3DPc_K::~UserObject3DPc_K()
{
    if (!gData.MainRdr)
        return;
    for (const Half& half : Halves)
        for (VertexBuffer_K* buffer : half.Buffers)
            gData.MainRdr->DeleteVertexBuffer(buffer);
}

void UserObject3DPc_K::Init(Material_K* material)
{
    constexpr int depthOnly = 11;  // the type of materials that leave no colour
    Material                = material ? material : gData.SystemDatas->DefaultMaterial.Get();
    if (!Material)
        return;
    // Blended materials test depth without writing it, so they don't hide what is drawn behind
    // them later.
    const bool blended = Material->Flags.Has(MaterialFlag::Blended);
    DefaultFlags       = static_cast<uint16_t>((Material->GetType() == depthOnly ? 0 : Colors)
                                         | (blended ? DepthTest | AlphaBlend : DepthTest | DepthWrite));
}

bool UserObject3DPc_K::Begin(int triangles, int flags, float depth)
{
    // A strip of n triangles has n + 2 vertices, so 510 triangles fill a whole buffer.
    const int vertices = triangles + 2;
    K_Assert(vertices <= BufferVertices, "NbVtx<=USER3D_VTXBUFFER_NB", "UserObject3DPc_K define USER3D_VTXBUFFER_NB");
    K_Assert(Material != nullptr, "ActiveMaterialPtr");
    // A strip never spans two buffers: with 500 vertices used and 20 wanted, the last 12 places
    // stay empty and the next buffer is locked.
    if ((!Locked || Used + vertices > BufferVertices) && !LockNext())
        return false;

    RenderPrimitive primitive;
    primitive.Vertices       = Halves[Frame].Buffers[Buffer];
    primitive.Type           = PrimitiveType::TriangleStrip;
    primitive.Kind           = Primitive3DKind;
    primitive.PrimitiveCount = static_cast<uint16_t>(triangles);
    primitive.StartVertex    = static_cast<uint16_t>(Used);
    primitive.Stride         = sizeof(Vertex3D);
    Halves[Frame].Strips.push_back({ depth, flags ? TranslateFlags(flags) : DefaultFlags, Material, primitive });

    First = Cursor = Used;
    End            = Used += vertices;
    return true;
}

bool UserObject3DPc_K::LockNext()
{
    Unlock();
    auto& buffers = Halves[Frame].Buffers;
    // Buffer is -1 after a Flush, so a half first reuses the buffers it already has and creates
    // one only when they run out.
    if (Buffer + 1 == static_cast<int>(buffers.size())) {
        VertexBuffer_K* const buffer = gData.MainRdr->CreateVertexBuffer(BufferVertices * sizeof(Vertex3D));
        if (!buffer)
            return false;
        buffers.push_back(buffer);
    }
    Locked = reinterpret_cast<Vertex3D*>(buffers[++Buffer]->Lock());
    Used   = 0;
    return Locked != nullptr;
}

void UserObject3DPc_K::Unlock()
{
    if (Locked)
        Halves[Frame].Buffers[Buffer]->Unlock();
    Locked = nullptr;
    // An empty range makes Current's assertion catch a vertex set before the next Begin.
    First = End = Cursor = 0;
}

// ---- Vertices ------------------------------------------------------------------------------------------

Vertex3D& UserObject3DPc_K::Current()
{
    K_Assert(Locked && Cursor >= First && Cursor < End, "ReqStartVtx && ReqCurVtx<ReqEndVtx");
    return Locked[Cursor];
}

void UserObject3DPc_K::SetVertex(int index)
{
    // The index counts from the start of the strip; Current is called only for its range check.
    Cursor = First + index;
    Current();
}

void UserObject3DPc_K::NextVertex()
{
    ++Cursor;
    // After the last vertex the cursor may rest on End, where only a further write is an error.
    K_Assert(Locked && Cursor <= End, "ReqStartVtx && ReqCurVtx<=ReqEndVtx");
}

void UserObject3DPc_K::SetPosition(float x, float y, float z)
{
    Current().Position = { x, y, z };
}
void UserObject3DPc_K::SetUV(float u, float v)
{
    Current().Texture = { u, v };
}
void UserObject3DPc_K::SetFog(float fog)
{
    Current().Fog = fog;
}
void UserObject3DPc_K::SetColor(float r, float g, float b, float a)
{
    Current().Color = { r, g, b, a };
}

void UserObject3DPc_K::Flush()
{
    Unlock();
    for (Strip& strip : Halves[Frame].Strips) {
        gData.MainRdr->BindMaterial(strip.Material);
        gData.MainRdr->SetPacketLayer(FirstLayer);
        gData.MainRdr->SetRenderFlags(strip.Flags);
        gData.MainRdr->SetPacketDepth(strip.Depth);
        gData.MainRdr->AddPacket(strip.Primitive, ShaderTable_K::NormalPass);
    }
    Frame ^= 1;
    // The strips of the half now being reused date from two flushes ago.
    Halves[Frame].Strips.clear();
    Buffer = -1;
}
