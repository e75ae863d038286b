/*
 * Loads a material from a fixed block and keeps what follows from its fields in step with them.
 * UpdateRenderFlags derives the texture bits, the transparency flags and the companion object;
 * UpdateUVMatrix derives the texture matrix from rotation, scale and offset. Code that writes the
 * public fields directly has to call the matching one afterwards, as the material animation does.
 */
#include "Rendering/Material_K.h"

#include "Base/ReadCursor_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/MaterialManager_K.h"

#include <cmath>

namespace {

// Has the stored layout, so neither order nor sizes may change: 28 floats up to EffectParams, 5
// for the texture placement and 3 words make 36 values of 4 bytes, 144 in all.
struct MaterialBlock {
    float    Color[4], SecondColor[3], Reserved, Matrix[3][4], EffectVector[3], EffectScalar, EffectParams[4];
    float    Rotation, Offset[2], Scale[2];
    uint32_t CollisionWord, Flags, WordB;
};
static_assert(sizeof(MaterialBlock) == 144);  // then one byte and the names of the textures

}  // namespace

void Material_K::Load(ReadCursor_K& cursor)
{
    const auto stored = cursor.Read<MaterialBlock>();
    // Read apart from the block: as a member of the struct it would be padded to four bytes and
    // the names after it would be read from the wrong place.
    TextureBits       = cursor.Read<uint8_t>();
    for (auto& texture : Textures)
        texture.Load(cursor);

    Color       = { stored.Color[0], stored.Color[1], stored.Color[2], stored.Color[3] };
    SecondColor = { stored.SecondColor[0], stored.SecondColor[1], stored.SecondColor[2] };
    Reserved    = stored.Reserved;
    for (int row = 0; row < 3; ++row)
        TextureMatrix[row] = { stored.Matrix[row][0], stored.Matrix[row][1], stored.Matrix[row][2], stored.Matrix[row][3] };
    EffectVector = { stored.EffectVector[0], stored.EffectVector[1], stored.EffectVector[2] };
    EffectScalar = stored.EffectScalar;
    std::copy(std::begin(stored.EffectParams), std::end(stored.EffectParams), EffectParams.begin());
    Rotation      = stored.Rotation;
    Offset        = { stored.Offset[0], stored.Offset[1] };
    Scale         = { stored.Scale[0], stored.Scale[1] };
    CollisionWord = stored.CollisionWord;
    Flags         = FlagSet<MaterialFlag>::FromWord(stored.Flags);
    WordB         = stored.WordB;
}

void Material_K::PostLoad1()
{
    ResolveLinks();
    for (auto& texture : Textures)
        texture.Resolve(*this);
    // Has to follow the resolving of the textures, since it looks at which are there and at the
    // transparency of the diffuse one.
    UpdateRenderFlags();
}

void Material_K::ReleaseData()
{
    User.reset();
    // With the type forgotten, the next UpdateRenderFlags makes a new companion if the type needs
    // one.
    UserType = 0;
}

bool Material_K::MarkUsed()
{
    if (!ResourceObject_K::MarkUsed())
        return false;
    for (const auto& texture : Textures)
        texture.MarkUsed();
    return true;
}

void Material_K::SetTexture(Slot slot, Bitmap_K* bitmap)
{
    Textures[slot] = bitmap;
    UpdateRenderFlags();
}

void Material_K::UpdateRenderFlags()
{
    // The low four bits are built anew and the upper ones kept, among them the 0x10 that
    // UpdateUVMatrix reads. Diffuse and normal map alone give 1 + 4 = 5.
    TextureBits &= 0xF0;
    for (int slot = 0; slot < SlotCount; ++slot)
        if (Textures[slot])
            TextureBits |= static_cast<uint8_t>(1 << slot);

    // At most one of the two is set again. Opacity and blend mode come before the picture: a
    // masked picture at opacity 0.5 counts as blended.
    Flags.Clear({ MaterialFlag::Blended, MaterialFlag::Masked });
    const Bitmap_K* const diffuse = Textures[Diffuse].Get();
    if (Color.w < 1 || Flags.Has({ MaterialFlag::Additive, MaterialFlag::Subtractive }))
        Flags.Set(MaterialFlag::Blended);
    else if (diffuse && diffuse->Kind == Transparency::Blended)
        Flags.Set(MaterialFlag::Blended);
    else if (diffuse && diffuse->Kind == Transparency::Masked)
        Flags.Set(MaterialFlag::Masked);

    const int type = GetType();
    // The companion is made once per type, not at each call, because animations may call this
    // every frame. A change to Standard leaves the old one in place.
    if (type == MaterialType::Standard || type == UserType)
        return;
    User.reset(gData.MaterialMgr ? gData.MaterialMgr->CreateTypeObject(type) : nullptr);
    // Noted even when no companion came back, so types without one aren't looked up again.
    UserType = type;
}

void Material_K::UpdateUVMatrix()
{
    const float c = std::cos(Rotation), s = std::sin(Rotation);
    const Vec2f u{ c * Scale.x, s * Scale.x };  // the first column
    const Vec2f v{ -s * Scale.y, c * Scale.y };
    const bool  isCentred = TextureBits & 0x10;
    // When centred, the middle of the texture stays put: at scale 2 without rotation or shift, sum
    // is 2 and the offset -0.5, so 0.5 goes to 2 * 0.5 - 0.5 = 0.5. Otherwise the shift is
    // multiplied by the scale and counts the other way: at scale 2, a shift of 0.25 gives -(2 *
    // 0.75) - 0.5 = -2.
    const auto  offset    = [&](const Vec2f& column, float shift) {
        const float sum = column.x + column.y;
        return isCentred ? shift - 0.5f * sum + 0.5f : -(sum * (shift + 0.5f)) - 0.5f;
    };
    // Only the first two columns are written; z and w keep what was loaded.
    TextureMatrix[0].x = u.x;
    TextureMatrix[1].x = u.y;
    TextureMatrix[2].x = offset(u, Offset.x);
    TextureMatrix[0].y = v.x;
    TextureMatrix[1].y = v.y;
    TextureMatrix[2].y = offset(v, Offset.y);
}

HandleTo<Material_K> Material_K::Clone()
{
    const Name_K               own = K_NameCrc(GetName() + "_CL");
    const HandleTo<Material_K> handle(gData.ClassMgr->NewObjectNamed(K_NameCrc("Material_K"), own));
    Material_K* const          clone = handle.Get();
    if (!clone)
        return {};
    clone->SetName(GetNameId(), false);  // found under its own name, answers to the source's

    clone->Offset        = Offset;
    clone->Scale         = Scale;
    clone->Rotation      = Rotation;
    clone->Color         = Color;
    clone->SecondColor   = SecondColor;
    clone->EffectParams  = EffectParams;
    clone->EffectScalar  = EffectScalar;
    clone->EffectVector  = EffectVector;
    clone->CollisionWord = CollisionWord;
    clone->WordB         = WordB;
    clone->TextureBits   = TextureBits;
    clone->Flags         = Flags;
    clone->Textures      = Textures;
    // The companion isn't copied, since a material owns its own; this call makes one for the
    // clone. The texture matrix is likewise worked out from the copied fields.
    clone->UpdateRenderFlags();
    clone->UpdateUVMatrix();
    return handle;
}

// Textures are compared by handle, so two bitmaps with equal contents still differ. A clone has
// its source's name, so the name doesn't set the two apart.
bool Material_K::IsSame(const Material_K& other) const
{
    for (int slot = 0; slot < SlotCount; ++slot)
        if (Textures[slot].GetHandle() != other.Textures[slot].GetHandle())
            return false;
    return GetNameId() == other.GetNameId() && CollisionWord == other.CollisionWord && Flags == other.Flags && WordB == other.WordB
        && Rotation == other.Rotation && Offset.IsEqual(other.Offset) && Scale.IsEqual(other.Scale) && Color.w == other.Color.w
        && SecondColor.IsEqual(other.SecondColor) && Color.ToVec3().IsEqual(other.Color.ToVec3())
        && EffectVector.IsEqual(other.EffectVector) && EffectScalar == other.EffectScalar;
}
