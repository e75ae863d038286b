/*
 * Writes a material as one record: colours, a texture matrix worked out from rotation, scale and
 * offset, then those three values themselves, the flags, and the CRCs of the bitmaps' names.
 */
#include "Writer/Material.h"

#include <cmath>

namespace writer {

Record& AddMaterial(BigFile& file, std::string_view name, const Material& material)
{
    constexpr uint8_t aboutCentre = 0x10;  // the texture turns and grows about its middle

    Record& record = file.Add("Material_K", name);
    Block&  data   = record.Data;
    data.AddRecord<12>(material.Color).Add(material.Opacity);
    data.AddRecord<12>(material.SecondColor).Add(0.0f);

    const float c = std::cos(material.Rotation), s = std::sin(material.Rotation);
    const Vec2f u = Vec2f{ c, s } * material.Scale.x, v = Vec2f{ -s, c } * material.Scale.y;
    data.AddRecord<16>(Vec4f{ u.x, v.x, 0, 0 });
    data.AddRecord<16>(Vec4f{ u.y, v.y, 0, 0 });
    // This row keeps the middle fixed before the offset is added: with a scale of 2 and no
    // rotation it holds -0.5, and 0.5 * 2 - 0.5 is 0.5 again.
    data.AddRecord<16>(Vec4f{ material.Offset.x - 0.5f * (u.x + u.y) + 0.5f, material.Offset.y - 0.5f * (v.x + v.y) + 0.5f, 1, 0 });

    data.AddRecord<12>(material.EffectVector).Add(material.EffectScalar).AddBytes(std::as_bytes(std::span(material.EffectParams)));
    data.Add(material.Rotation).AddRecord<8>(material.Offset).AddRecord<8>(material.Scale);
    // The type takes the low five bits, cleared from the flags first; above 31 it would spill into
    // them. Type 3 with flags 0x800000 gives 0x800003.
    data.Add(material.CollisionWord).Add((material.Flags & ~0x1Fu) | static_cast<uint32_t>(material.Type)).Add(uint32_t{ 0 });
    data.Add(aboutCentre);
    for (const std::string& texture : { material.Diffuse, material.EnvMap, material.NormalMap, material.SpecularMap })
        data.Add(texture.empty() ? Name_K{ 0 } : K_NameCrc(texture));
    return record;
}

}  // namespace writer
