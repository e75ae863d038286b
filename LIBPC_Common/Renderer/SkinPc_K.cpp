/*
 * Loads and draws skinned characters whose meshes come with one group each and one record for each
 * primitive, naming its material, bones and morph targets. Normal drawing and shadow volumes share
 * one walk, which pairs primitives with records, fills the bone constants and then calls a visitor
 * that draws or queues. A record may take bones over from the one before it, so the order of
 * records matters. The skeleton has to be drawn first in both paths, because that updates the
 * matrices from which the walk copies.
 */
#include "LIBPC_Common/Renderer/SkinPc_K.h"

#include "Animation/AnimationManager_K.h"
#include "Base/ReadCursor_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "LIBPC_Common/Renderer/D3D_Renderer_K.h"
#include "LIBPC_Common/Renderer/MeshPc_K.h"
#include "LIBPC_Common/Renderer/SkelPc_K.h"
#include "Rendering/DrawContext_K.h"
#include "Scene/Node_K.h"

#include <algorithm>

// ---- Loading -------------------------------------------------------------------------------------------

void SkinPc_K::Load(ReadCursor_K& cursor)
{
    // A record without morph targets: 4 bytes of material name, 7 * 4 of bones, 8 that are skipped
    // and 4 for the count of targets.
    constexpr size_t smallestRecord = 44;

    Skin_K::Load(cursor);
    // LoadRecord reads exactly this many bones for each record, so data written with another
    // number would shift everything after the first one. The message is left out when the read
    // itself failed, as the value then means nothing.
    if (cursor.Read<uint32_t>() != BlendRegisters::Bones) {
        if (!cursor.Failed())
            Console_K::PrintError("Bigfile CACHE_MATRIX_SIZE differs from current #define");
        cursor.Fail();
        return;
    }
    Groups.LoadCount(cursor, sizeof(uint32_t));
    for (Group& group : Groups) {
        group.LoadCount(cursor, smallestRecord);
        for (MatrixRecord& record : group)
            LoadRecord(cursor, record);
    }
}

void SkinPc_K::LoadRecord(ReadCursor_K& cursor, MatrixRecord& record)
{
    constexpr size_t arrayInMemory = 8;  // of the program that wrote it

    AnimationManager_K& names = *gData.AnimationMgr;
    record.Material           = names.GetNodeNameIndex(cursor.Read<Name_K>());
    for (int& bone : record.Bones) {
        // The two markers -1 and -2 pass through unchanged. Any other value is a bone's name and
        // becomes the index that GetBoneMove is asked for later.
        const auto stored = cursor.Read<int32_t>();
        bone              = stored == MatrixRecord::SameBone || stored == MatrixRecord::SameBones ? stored
                                                                                                  : names.GetBoneNameIndex(static_cast<Name_K>(stored));
    }
    cursor.Skip(arrayInMemory);
    record.Morphs.Load(cursor);
}

void SkinPc_K::ReleaseData()
{
    Skin_K::ReleaseData();
    Groups.Clear(true);
}

// ---- Bones of a primitive --------------------------------------------------------------------------------

/// The bones of one primitive as shader constants. Bones that the last primitive had as well are taken over.
const BlendMatPacket_K& SkinPc_K::FillMatrixBlock(D3D_Renderer_K& renderer, const SkelPc_K& skeleton, const MatrixRecord& record,
                                                  const BlendMatPacket_K* previous)
{
    // The marker in the first place means that all bones are the same, so the last block is
    // returned itself and no new constants are acquired.
    if (previous && record.Bones[0] == MatrixRecord::SameBones)
        return *previous;
    auto& block     = renderer.Acquire<BlendMatPacket_K>(BlendCst);
    bool  takesRest = false;
    for (size_t i = 0; i < record.Bones.size(); ++i) {
        // Once set, this stays set for the rest of the places. With bones 5, -1, -2 and a previous
        // block, place 0 gets bone 5, while place 1 and all from place 2 on are copied from that
        // block.
        takesRest = takesRest || record.Bones[i] == MatrixRecord::SameBones;
        if (previous && (takesRest || record.Bones[i] == MatrixRecord::SameBone)) {
            std::ranges::copy(previous->Rows[i], block.Rows[i]);
            continue;
        }
        // Without a previous block a marker has nothing to copy. Either one then arrives here as
        // -1, for which GetBoneMove returns the identity, so the points stay where they are.
        const SkelPc_K::BoneMove& place = skeleton.GetBoneMove(takesRest ? -1 : record.Bones[i]);
        std::ranges::copy(place.Point, block.Rows[i]);
        // Each bone takes six rows: three for points, followed by three for normals.
        std::ranges::copy(place.Normal, block.Rows[i] + place.Point.size());
    }
    return block;
}

/// Calls visit(mesh, primitive, record) for each primitive that this view shows, with its bones set.
template <class Visitor>
void SkinPc_K::VisitPrimitives(D3D_Renderer_K& renderer, const DrawContext_K& context, const SkelPc_K& skeleton, Visitor&& visit)
{
    FlagSet<DataFlag> hiding = DataFlag::Hidden;
    if (context.ViewportIndex < 4)
        hiding.Set(K_HiddenInViewport(context.ViewportIndex));

    // Carried across meshes, not only across primitives, so the first record of a mesh can refer
    // to the last one visited in the mesh before.
    const BlendMatPacket_K* block = nullptr;
    // Parts and groups are loaded separately and may differ in number; the smaller count keeps
    // both indices in range. The loop over primitives does the same with its records.
    for (int i = 0; i < std::min(Parts.GetCount(), Groups.GetCount()); ++i) {
        const Group&               group = Groups[i];
        const ObjectDatas_K* const part  = skeleton.GetPart(i);
        auto* const                mesh  = dynamic_cast<MeshPc_K*>(Parts[i].Get());
        if (part && part->Flags.Has(hiding)) {
            if (i == 0 && !group.IsEmpty())  // the next ones may take over its bones
                block = &FillMatrixBlock(renderer, skeleton, group[0], block);
            continue;
        }
        // Skipped meshes leave the block as it is, so the next mesh takes over from the last
        // record that was filled.
        if (!mesh || !gData.ClassMgr->GetLoadedObject(mesh->GetHandle(), renderer.GetPacketDepth()))
            continue;
        const std::span<RenderPrimitive> primitives = mesh->GetPrimitives();
        for (int j = 0; j < std::min(static_cast<int>(primitives.size()), group.GetCount()); ++j) {
            // The constants have to be filled before the visit, because the visitor draws or
            // queues the primitive with what is set at that moment.
            block = &FillMatrixBlock(renderer, skeleton, group[j], block);
            visit(*mesh, primitives[static_cast<size_t>(j)], group[j]);
        }
    }
}

/// The targets of one primitive that are at work. The shader always adds four: those that aren't at work weigh nothing.
void SkinPc_K::SetMorphs(D3D_Renderer_K& renderer, const MeshPc_K& mesh, const MatrixRecord& record, const ActiveMorphs& active)
{
    // Cleared first, so that a primitive without targets doesn't keep the morphs of the one before
    // it.
    renderer.ClearCurrentConstant(MorphCst);
    if (record.Morphs.IsEmpty())
        return;
    auto& block = renderer.Acquire<MorphConstant_K>(MorphCst);
    // Each slot starts with the buffer of the first target, so that slots left at weight 0 still
    // have a buffer for the shader to read.
    block.Targets.fill(mesh.GetVertexBuffer(record.Morphs[0].Buffer));
    std::array<float, 4> weights{};
    for (size_t i = 0; i < active.Targets.size(); ++i) {
        const auto            target = std::ranges::find(record.Morphs, active.Targets[i], &MorphTarget::Name);
        // A target counts only if its weight isn't zero, this primitive has a target of that name
        // and the mesh has its buffer. It keeps the slot number it has among the active ones, so
        // buffer and weight stay paired.
        VertexBuffer_K* const buffer =
            active.Weights[i] != 0.0f && target != record.Morphs.end() ? mesh.GetVertexBuffer(target->Buffer) : nullptr;
        if (!buffer)
            continue;
        block.Targets[i] = buffer;
        weights[i]       = active.Weights[i];
    }
    block.Weights = { weights[0], weights[1], weights[2], weights[3] };
}

// ---- Drawing ---------------------------------------------------------------------------------------------

void SkinPc_K::Prepare(DrawContext_K& context, ObjectDatas_K* datas)
{
    D3D_Renderer_K* const renderer = D3D_Renderer_K::Get();
    auto* const           skeleton = dynamic_cast<SkelPc_K*>(datas);
    if (!renderer || !skeleton)
        return;

    const bool isTranslucent = renderer->SetObjectLighting(context, skeleton->Color);
    K_GatherObjectLights(Box, context, false, LightMask::Objects);
    renderer->SetOmniLights(context);
    // Brings the bone matrices up to date and sets the node's world matrix; VisitPrimitives copies
    // from those matrices.
    skeleton->Draw(context);
    renderer->ClaimRegisters(BlendCst);
    renderer->ClaimRegisters(MorphCst);
    // Set before the walk, since VisitPrimitives passes the packet depth on when it asks for the
    // loaded mesh.
    renderer->SetPacketDepth(K_GetPacketDepth(context, isTranslucent));
    renderer->ApplyRenderFlags(OpaqueState);

    Material_K* const highlight = renderer->GetHighlight(*context.Node);
    const MeshPc_K*   lastMesh  = nullptr;
    // No index yet, so that a first record with material 0 is still bound.
    int               material  = -1;
    ActiveMorphs      morphs;
    VisitPrimitives(*renderer, context, *skeleton, [&](const MeshPc_K& mesh, RenderPrimitive& primitive, const MatrixRecord& record) {
        // Weights belong to a mesh, and its primitives come one after another, so they are fetched
        // once for each run of the same mesh.
        if (&mesh != lastMesh)
            skeleton->GetMorphWeights(mesh, morphs);
        lastMesh = &mesh;
        if (record.Material != material)
            renderer->BindMaterial(highlight ? highlight : skeleton->GetMaterial(record.Material));
        material = record.Material;
        SetMorphs(*renderer, mesh, record, morphs);
        QueuePrimitive(*renderer, context, primitive, isTranslucent);
    });
    // What is drawn next must not inherit the targets of the last primitive.
    renderer->ClearCurrentConstant(MorphCst);
}

void SkinPc_K::QueuePrimitive(D3D_Renderer_K& renderer, const DrawContext_K& context, RenderPrimitive& primitive, bool isTranslucent) const
{
    // The bound material decides, not the one the record names: a highlight may have taken its
    // place.
    const Material_K& material = *renderer.GetCurrentMaterial();
    const uint16_t    culled   = material.Flags.Has(MaterialFlag::TwoSided) ? 0 : CullCounterClockwise;
    // OpaqueState with its culling bit replaced by what the material asks for, so two-sided
    // materials show their back faces.
    const uint16_t    opaque   = (OpaqueState & ~CullCounterClockwise) | culled;
    // Two packets: the first writes only depth, as it lacks ColorWrite, and the second draws the
    // distortion pass into its own layer.
    if (material.GetType() == MaterialType::Distorting) {
        renderer.SetPacketLayer(BlendedLayer2);
        renderer.SetRenderFlags(DepthTest | DepthWrite);
        renderer.AddPacket(primitive, ShaderTable_K::NormalPass);
        renderer.SetPacketLayer(DistortionLayer1);
        renderer.SetRenderFlags(DepthTest | DepthWrite | ColorWrite | AlphaWrite);
        renderer.AddPacket(primitive, ShaderTable_K::DistortPass);
    } else if (material.Flags.Has(MaterialFlag::Blended) || isTranslucent) {
        renderer.SetPacketLayer(material.Flags.Has(MaterialFlag::FirstBlendLayer) ? BlendedLayer1 : BlendedLayer2);
        // A faded body lays down its depth first, so that its own farther faces don't show through
        // the nearer ones. Materials that add or subtract go without this.
        if (isTranslucent && !material.Flags.Has({ MaterialFlag::Additive, MaterialFlag::Subtractive }))
            renderer.AddDepthPacket(primitive, culled);
        // Blended materials are drawn without culling; a material that blends only because the
        // object is faded keeps its own culling.
        renderer.SetRenderFlags((material.Flags.Has(MaterialFlag::Blended) ? 0 : culled) | DepthTest | ColorWrite | AlphaWrite
                                | AlphaBlend);
        renderer.AddPacket(primitive, ShaderTable_K::NormalPass);
    } else if (Flags.Has(ObjectFlag::MiddleLayer) || context.Pass.Has(DrawPass::Mirror)) {  // only packets know faces that are turned over
        renderer.SetPacketLayer(Flags.Has(ObjectFlag::MiddleLayer) ? MiddleLayer : OpaqueLayer);
        renderer.SetRenderFlags(opaque);
        renderer.AddPacket(primitive, ShaderTable_K::NormalPass);
    } else {
        // Drawn at once instead of queued. The flags are applied for each primitive because the
        // culling can change with its material.
        renderer.ApplyRenderFlags(opaque);
        renderer.DrawRenderPrimitive(primitive, ShaderTable_K::NormalPass);
    }
}

void SkinPc_K::Hook12(DrawContext_K& context, ObjectDatas_K* datas)
{
    D3D_Renderer_K* const renderer = D3D_Renderer_K::Get();
    auto* const           skeleton = dynamic_cast<SkelPc_K*>(datas);
    if (!renderer || !skeleton)
        return;
    skeleton->Draw(context);
    K_BeginShadowVolume(*renderer, context, Box);
    renderer->ClaimRegisters(BlendCst);
    // Starts the chain: each packet is given the index of the one before it, and -1 stands for
    // none. The bones still change from packet to packet, but materials and morphs are not set
    // here.
    int previous = -1;
    VisitPrimitives(*renderer, context, *skeleton, [&](const MeshPc_K&, RenderPrimitive& primitive, const MatrixRecord&) {
        previous = renderer->AddChainedPacket(previous, primitive, ShaderTable_K::NormalPass);
    });
}
