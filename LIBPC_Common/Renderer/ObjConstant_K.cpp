/*
 * Sends blocks of vertex shader constants to the device and works out which kinds of block
 * displace each other. One table gives each kind its registers, and the masks of neighbours are
 * derived from it at compile time. An upload takes its place from the kind it is given and its
 * values from the block, while morph targets and water waves go out as vertex streams.
 */
#include "LIBPC_Common/Renderer/ObjConstant_K.h"

#include "Base/Assert_K.h"
#include "LIBPC_Common/Renderer/DeviceBuffer_K.h"

namespace {

// Indexed by ConstantKind, so the rows must keep the order of that enum. The count decides how
// much is uploaded: a lamp's record holds eight registers, but only the first four go out.
constexpr ObjConstant_K::Range Registers[ConstantKindCount] = {
    { 0, 5 },                          // viewport
    { 5, 0 },                          // scattering
    { 5, 0 },                          // ground
    { 5, 4 },                          // view
    { 9, 4 },                          // projection
    { 13, 5 },                         // world
    { 18, 6 },                         // material
    { 24, 6 },                         // object lighting
    { 30, 2 },                         // fog
    { 32, 4 },  { 36, 4 }, { 40, 4 },  // lamps
    { 44, 3 },                         // defaults
    { 47, 3 },                         // shadow volume
    { 50, 5 },                         // particle
    { 50, 42 },                        // bones
    { 47, 1 },                         // morphing
    { -1, 0 },                         // water: a stream, no register
    { 47, 2 },                         // visibility query
    { 50, 28 },                        // patch
    { 50, 3 },                         // rotating shape
    { 51, 2 },  { 50, 1 },             // flare
    { 50, 1 },
};

constexpr std::array<uint32_t, ConstantKindCount> Neighbours = [] {
    std::array<uint32_t, ConstantKindCount> neighbours{};
    for (int kind = 0; kind < ConstantKindCount; ++kind)
        for (int other = 0; other < ConstantKindCount; ++other) {
            const ObjConstant_K::Range a = Registers[kind], b = Registers[other];
            // The ranges are half-open: FlareCst has register 50 and FieldCst 51 and 52, so they
            // don't clash, but RotShapeCst, with 50 to 52, clashes with both.
            if (other != kind && a.First < b.First + b.Count && b.First < a.First + a.Count)
                neighbours[kind] |= 1u << other;
        }
    // These two share a stream instead.
    neighbours[MorphCst] |= 1u << WaterCst;
    neighbours[WaterCst] |= 1u << MorphCst;
    return neighbours;
}();

}  // namespace

ObjConstant_K::Range ObjConstant_K::GetRegisters(int kind)
{
    return Registers[kind];
}

uint32_t ObjConstant_K::GetNeighbours(int kind)
{
    return Neighbours[kind];
}

void ObjConstant_K::Upload(platform::GraphicsDevice& device, int kind)
{
    const Range range = GetRegisters(kind);
    if (range.Count != 0)
        device.SetConstants(platform::ShaderStage::Vertex, range.First, &GetValues()->x, range.Count);
}

void ObjConstant_K::UploadByOwnKind(platform::GraphicsDevice& device)
{
    // Kind stays -1 in blocks whose type names no kind, such as those of lamps, and would index
    // before the table.
    K_Assert(Kind != -1, "GetType()!=-1L");
    Upload(device, Kind);
}

void MorphConstant_K::Upload(platform::GraphicsDevice& device, int kind)
{
    constexpr int targetBytes = 12;
    ConstantBlock::Upload(device, kind);
    // Sets all four streams, also for targets that are null.
    for (int target = 0; target < static_cast<int>(Targets.size()); ++target)
        device.SetStream(target + 1, DeviceBuffer_K<VertexBuffer_K>::Of(Targets[target]), 0, targetBytes);
}

void WaterHeightMapConstant_K::Upload(platform::GraphicsDevice& device, int kind)
{
    constexpr int sampleBytes = 16;
    // Stream 1 is also that of the first morph target.
    device.SetStream(1, DeviceBuffer_K<VertexBuffer_K>::Of(Waves), 0, sampleBytes);
}
