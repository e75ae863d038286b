#include "Writer/Effects.h"

namespace writer {

namespace {

// Kinds of geometry, and what nodes that show them need to know.
enum : uint16_t { FogType = 13, SectorType = 15, ParticlesType = 18, FlareType = 19, TreeType = 21 };
enum : uint32_t { NotInCollision = 0x8, Drawn = 0x20, DrawsItself = 0x100 };

Record& AddThing(BigFile& file, std::string_view className, std::string_view name, uint16_t type, uint32_t flags, const std::string& datas,
                 float farFadeStart = 0)
{
    Record& record = file.Add(className, name);
    AddObjectHead(
        record,
        { .Datas = K_NameCrc(datas), .Room = { { -1, -1, -1 }, { 1, 1, 1 } }, .FarFadeStart = farFadeStart, .Flags = flags, .Type = type });
    return record;
}

Block& AddDatas(BigFile& file, std::string_view className, const std::string& name, uint32_t flags = 0)
{
    Record& record = file.Add(className, name);
    AddObjectDatas(record, flags);
    return record.Data;
}

std::string DataName(std::string_view name)
{
    return std::string(name) + "_DATA";
}

/// Colours of particles run from 0 to 255.
Keys ToBytes(Keys colors)
{
    for (TimedValue& key : colors)
        key.Value = key.Value * 255;
    return colors;
}

void AddEmitter(Block& block, const Particles::Emitter& emitter)
{
    constexpr uint32_t shapeFlags[] = { 0, 0x40, 0x80 };
    block.Add(emitter.MaxParticles).Add(emitter.Rate).Add(uint32_t{ 0 }).Add(emitter.Speed).Add(emitter.Spin);
    block.AddRecord<16>(emitter.Form);
    block.Add(emitter.Duration).Add(emitter.Lifetime).Add(emitter.Width).Add(emitter.Height);
    block.Add(emitter.WobbleAmplitude).Add(emitter.WobblePeriod).Add(emitter.WobbleVariation);
    block.Add(emitter.Gravity).Add(emitter.Bounce).Add(emitter.Friction);
    block.Add(emitter.Flags | shapeFlags[static_cast<int>(emitter.From)]);

    AddFixedTrack(block, emitter.LifeFactors, 2);
    AddFixedTrack(block, emitter.EmissionFactors, 4);
    AddFixedTrack(block, emitter.Factors, 4);
    AddFixedTrack(block, emitter.HeightFactor.empty() ? emitter.Factors : emitter.HeightFactor, 1);
    AddFloatTrack(block, ToBytes(emitter.Color), 3);
    AddFloatTrack(block, ToBytes(emitter.ColorFactors), 3);
    AddFixedTrack(block, emitter.GravityFactor, 1);
    block.AddName(emitter.MaterialAnim);
}

}  // namespace

void AddParticles(BigFile& file, std::string_view name, const Particles& particles)
{
    Block& data = AddThing(file, "Particles_K", name, ParticlesType, NotInCollision, DataName(name), particles.FarFadeStart).Data;
    data.Add(static_cast<uint32_t>(particles.Emitters.size()));
    for (const Particles::Emitter& emitter : particles.Emitters)
        AddEmitter(data, emitter);
    data.AddArray(std::span<const Mat4x4>(particles.Planes)).Add(uint32_t{ 0 });

    Block& datas = AddDatas(file, "ParticlesData_K", DataName(name), DrawsItself);
    datas.AddRecord<16>(Vec4f{ 0, 0, 0, 1 }).Add(particles.FarFadeStart).Add(particles.NearFade);
    datas.Add(static_cast<uint32_t>(particles.Emitters.size()));
    for (const Particles::Emitter& emitter : particles.Emitters)
        datas.Add(emitter.MaxParticles);
    datas.Add(uint32_t{ 0 });
}

void AddFlare(BigFile& file, std::string_view name, const Flare& flare)
{
    Block& data = AddThing(file, "Flare_K", name, FlareType, NotInCollision | Drawn, DataName(name)).Data;
    data.Add(uint8_t{ 1 }).Add(static_cast<uint32_t>(flare.Spots.size()));
    for (const Flare::Spot& spot : flare.Spots) {
        data.AddRecord<16>(spot.Color).Add(spot.HalfSize).Add(spot.Place);
        for (const Vec2f& corner : { Vec2f{ 0, 0 }, Vec2f{ 1, 0 }, Vec2f{ 0, 1 }, Vec2f{ 1, 1 } })
            data.AddRecord<8>(corner);
        data.AddName(spot.MaterialAnim);
    }
    AddDatas(file, "FlareData_K", DataName(name));
}

void AddFog(BigFile& file, std::string_view name, const Fog& fog)
{
    const Vec3f  scale  = Vec3f{ 1, 1, 1 } * fog.Height;
    const Mat4x4 matrix = Mat4x4::FromTRS(fog.Position, fog.Rotation, scale);
    Block&       data   = AddThing(file, "HFog_K", name, FogType, NotInCollision, DataName(name)).Data;
    data.AddRecord<64>(matrix).AddRecord<16>(fog.Rotation).AddRecord<12>(fog.Color).AddRecord<12>(fog.Position).AddRecord<12>(scale);
    data.Add(uint8_t{ fog.Enabled });
    Block& datas = AddDatas(file, "HFogData_K", DataName(name));
    datas.AddRecord<64>(matrix).AddRecord<12>(fog.Color).Add(uint8_t{ fog.Enabled });
}

void AddSectorVolume(BigFile& file, std::string_view name, const SectorVolume& volume)
{
    Block& data = AddThing(file, "Emiter_K", name, SectorType, NotInCollision, "").Data;
    data.Add(volume.Width).Add(volume.Height).Add(volume.Radius).Add(volume.Angle);
}

void AddTree(BigFile& file, std::string_view name, const Tree& tree)
{
    Block& data = AddThing(file, "Tree_K", name, TreeType, NotInCollision, "").Data;
    data.Add(static_cast<uint32_t>(tree.Parts.size()));
    for (const std::string& part : tree.Parts)
        data.AddName(part);
    data.Add(uint32_t{ 0 }).AddRecord<20>(std::array<std::byte, 20>{}).AddArray(std::span<const Tree::Level>(tree.Levels));
}

}  // namespace writer
