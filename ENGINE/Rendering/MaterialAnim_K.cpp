/*
 * Plays key tracks into one material. Loading reads the tracks, the post-load steps resolve the
 * links and then register the animation with the material manager. Advance moves the time, deals
 * with the end, and lets Apply write the values of that moment into the material. Apply also
 * brings the material's derived flags and texture matrix up to date, so whoever calls it directly
 * needs no further step.
 */
#include "Rendering/MaterialAnim_K.h"

#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/MaterialManager_K.h"

#include <algorithm>
#include <cmath>

using enum MaterialAnimFlag;

namespace {

constexpr uint32_t Stripped = 0x800;  ///< in the material's collision word

// Joins the starting word with the words of the keys by OR: a bit in the result is set at some
// time, though perhaps not together with the others.
uint32_t AllWords(const StepTrack& track, uint32_t words)
{
    for (const WordKey& key : track)
        words |= key.Value;
    return words;
}

}  // namespace

// The reads follow the stored order; moving one would shift what comes after it.
void MaterialAnim_K::Load(ReadCursor_K& cursor)
{
    Flags  = FlagSet<MaterialAnimFlag>::FromWord(cursor.Read<uint8_t>());
    Length = cursor.Read<float>();
    TextureTrack.Load(cursor);
    UVOffsetTrack.Load(cursor);
    UVScaleTrack.Load(cursor);
    UVRotationTrack.Load(cursor);
    ColorTrack.Load(cursor);
    SecondColorTrack.Load(cursor);
    AlphaTrack.Load(cursor);
    BlockATrack.Load(cursor);
    BlockBTrack.Load(cursor);
    FlagsATrack.Load(cursor);
    FlagsBTrack.Load(cursor);
    FlagsCTrack.Load(cursor);
    Material.Load(cursor);
}

void MaterialAnim_K::PostLoad1()
{
    ResolveLinks();
    TextureTrack.Resolve(*this);
    Material.Resolve(*this);
}

void MaterialAnim_K::PostLoad2()
{
    gData.MaterialMgr->RegisterMaterialAnim(this);
}

bool MaterialAnim_K::MarkUsed()
{
    if (!ResourceObject_K::MarkUsed())
        return false;
    TextureTrack.MarkHandles();
    Material.MarkUsed();
    return true;
}

// The material is cloned too, so that the two animations don't write into the same one. Gives the
// null handle when no object could be made.
HandleTo<MaterialAnim_K> MaterialAnim_K::Clone()
{
    const HandleTo<MaterialAnim_K> handle(gData.ClassMgr->NewObjectNamed(K_NameCrc("MaterialAnim_K"), GetNameId()));
    MaterialAnim_K* const          clone = handle.Get();
    if (!clone)
        return {};
    clone->SetName(GetNameId(), false);
    if (Material)
        clone->Material = Material->Clone();

    clone->UVOffsetTrack    = UVOffsetTrack;
    clone->UVScaleTrack     = UVScaleTrack;
    clone->UVRotationTrack  = UVRotationTrack;
    clone->ColorTrack       = ColorTrack;
    clone->SecondColorTrack = SecondColorTrack;
    clone->AlphaTrack       = AlphaTrack;
    clone->BlockATrack      = BlockATrack;
    clone->BlockBTrack      = BlockBTrack;
    clone->FlagsATrack      = FlagsATrack;
    clone->FlagsBTrack      = FlagsBTrack;
    clone->FlagsCTrack      = FlagsCTrack;
    clone->Flags            = Flags;
    // With the flags and the time copied, the clone goes on from the moment the source has
    // reached.
    clone->Time             = Time;
    clone->Length           = Length;
    return handle;
}

FlagSet<MaterialAnimFlag> MaterialAnim_K::Play()
{
    // Finished counts only together with StopsAtEnd. An animation that ended so begins again
    // unless PlaysOnce is set; any other begins unless it is playing. After Stop, Play therefore
    // starts from 0 and doesn't resume.
    const bool ended    = Flags.HasAll({ Finished, StopsAtEnd });
    const bool mayBegin = ended ? !Flags.Has(PlaysOnce) : !Flags.Has(Playing);
    if (mayBegin) {
        Time = 0;
        Flags.Clear(Finished);
        Flags.Set(Playing);
    }
    return Flags;
}

void MaterialAnim_K::Restart()
{
    Apply(0);
    Time  = 0;
    // Playing and Finished go, and so does NotUpdated, which the manager reads only when it
    // registers the animation.
    Flags = Flags & FlagSet(StopsAtEnd, PlaysOnce, AutoStart);
    if (Flags.Has(AutoStart) && Length != 0)
        Flags.Set(Playing);
}

void MaterialAnim_K::Advance(float dt)
{
    if (!Flags.Has(Playing))
        return;

    Time += dt;
    // Reaching Length exactly isn't the end yet; only going past it is.
    if (Time > Length) {
        if (Flags.Has(StopsAtEnd)) {
            // The time is set back to the end before Apply below, so the material is left with the
            // values of the last moment, however large the step was.
            Time = Length;
            Flags.Clear(Playing);
            Flags.Set(Finished);
        } else if (Length > 0) {
            // With a Length of 2, a time of 5 goes on at 1. A time of 4 leaves no rest and becomes
            // 2, not 0.
            const float rest = std::fmod(Time, Length);
            Time             = rest > 0 ? rest : Length;  // its last moment belongs to the round that ends
        } else {
            // Without a length there is nothing to divide by, so a repeating animation stays at
            // its first moment.
            Time = 0;
        }
    }
    Apply(Time);
    // Comes after Apply, because the companion is handed the material and should see this frame's
    // values.
    if (Material && Material->User)
        Material->User->Update(*Material.Get());
}

void MaterialAnim_K::Apply(float time)
{
    Material_K* const material = Material.Get();
    if (!material)
        return;

    const auto apply = [time](const auto& track, auto& target) {
        if (!track.IsEmpty())
            target = track.Evaluate(time);
    };
    apply(UVOffsetTrack, material->Offset);
    apply(UVScaleTrack, material->Scale);
    apply(UVRotationTrack, material->Rotation);
    // Colour keys have no opacity: w is kept here and belongs to AlphaTrack.
    if (!ColorTrack.IsEmpty()) {
        const Vec3f color = ColorTrack.Evaluate(time);
        material->Color   = { color.x, color.y, color.z, material->Color.w };
    }
    apply(SecondColorTrack, material->SecondColor);
    if (!BlockATrack.IsEmpty()) {
        const Vec4f effect     = BlockATrack.Evaluate(time);
        material->EffectVector = effect.ToVec3();
        material->EffectScalar = effect.w;
    }
    if (!BlockBTrack.IsEmpty()) {
        const Vec4f params     = BlockBTrack.Evaluate(time);
        // The first parameter is stored in hundredths: a key of 50 gives 0.5.
        material->EffectParams = { params.x / 100, params.y, params.z, params.w };
    }
    apply(FlagsATrack, material->CollisionWord);
    apply(FlagsCTrack, material->WordB);
    apply(TextureTrack, material->Textures[Material_K::Diffuse]);
    apply(AlphaTrack, material->Color.w);
    if (!FlagsBTrack.IsEmpty())
        material->Flags = FlagSet<MaterialFlag>::FromWord(FlagsBTrack.Find(time));

    // The keys of FlagsBTrack replace the whole flag word, derived bits included, and texture and
    // opacity decide those bits. They are worked out again once all three tracks have been
    // applied.
    if (!FlagsBTrack.IsEmpty() || !TextureTrack.IsEmpty() || !AlphaTrack.IsEmpty())
        material->UpdateRenderFlags();
    material->UpdateUVMatrix();
}

bool MaterialAnim_K::UsesFlagsA(uint32_t mask) const
{
    // The material's present word counts as well as the keys; without a material the keys stand
    // alone.
    return (AllWords(FlagsATrack, Material ? Material->CollisionWord : 0) & mask) != 0;
}

FlagSet<MaterialFlag> MaterialAnim_K::AllFlagsB() const
{
    return FlagSet<MaterialFlag>::FromWord(AllWords(FlagsBTrack, Material ? Material->Flags.ToWord() : 0));
}

uint32_t MaterialAnim_K::AllFlagsC() const
{
    return AllWords(FlagsCTrack, Material ? Material->WordB : 0);
}

bool MaterialAnim_K::IsUVIdentity() const
{
    const auto isOne = [](const Vec2f& scale) { return scale.x == 1 && scale.y == 1; };
    // The offset isn't looked at, so a texture that merely slides still passes. Without a material
    // the answer is false.
    return Material && isOne(Material->Scale) && Material->Rotation == 0
        && std::all_of(UVScaleTrack.begin(), UVScaleTrack.end(), [&](const Vec2LinearKey& key) { return isOne(key.Value); })
        && std::all_of(UVRotationTrack.begin(), UVRotationTrack.end(), [](const ScalarLinearKey& key) { return key.Value == 0; });
}

// The tracks of the flag words stay, since they also say how the surface behaves; they are changed
// below so that they keep it hidden.
void MaterialAnim_K::StripTracks()
{
    UVOffsetTrack.Clear();
    UVScaleTrack.Clear();
    UVRotationTrack.Clear();
    ColorTrack.Clear();
    SecondColorTrack.Clear();
    AlphaTrack.Clear();
    BlockATrack.Clear();
    if (Material) {
        Material->Flags.Set(MaterialFlag::NotDrawn);
        Material->UpdateRenderFlags();
        Material->CollisionWord |= Stripped;
    }
    // Apply overwrites the material's words with those of the keys, so the bits set above would be
    // lost at the next step if the keys didn't carry them too.
    for (WordKey& key : FlagsATrack)
        key.Value |= Stripped;
    for (WordKey& key : FlagsBTrack)
        key.Value |= static_cast<uint32_t>(MaterialFlag::NotDrawn);
}
