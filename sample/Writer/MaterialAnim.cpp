/*
 * Writes an animation of a material as one record: pictures, tracks of keys, lists of timed words
 * and the material's name. A key has room for four numbers whatever it changes, so each call for a
 * track says how many of them go into the file. A track without keys still writes its flags and a
 * count of 0.
 */
#include "Writer/MaterialAnim.h"

#include <algorithm>
#include <cmath>

namespace writer {

namespace {

constexpr uint16_t TrackFlags = 2;

// Lets the tracks pick a component by number; i must lie between 0 and 3.
float NumberOf(const TimedValue& key, int i)
{
    const float numbers[] = { key.Value.x, key.Value.y, key.Value.z, key.Value.w };
    return numbers[i];
}

void AddWords(Block& block, const std::vector<MaterialAnim::Word>& words)
{
    block.Add(static_cast<uint32_t>(words.size()));
    for (const MaterialAnim::Word& word : words)
        block.Add(word.Time).Add(word.Value);
}

}  // namespace

void AddFixedTrack(Block& block, const Keys& keys, int numbers)
{
    block.Add(TrackFlags).Add(static_cast<uint32_t>(keys.size()));
    for (const TimedValue& key : keys) {
        block.Add(key.Time);
        // Fixed point with 4096 steps to one: 1.5 becomes 6144. A value of 8 would give 32768,
        // which doesn't fit 16 bits, so it is held at 32767 instead of turning negative.
        for (int i = 0; i < numbers; ++i)
            block.Add(static_cast<int16_t>(std::clamp(std::lround(NumberOf(key, i) * 4096), -32768l, 32767l)));
        // Fills up the key to a multiple of four bytes: 4 for the time, 2 for the number and 2 of
        // padding.
        if (numbers == 1)
            block.Add(int16_t{ 0 });
    }
}

void AddFloatTrack(Block& block, const Keys& keys, int numbers)
{
    block.Add(TrackFlags).Add(static_cast<uint32_t>(keys.size()));
    for (const TimedValue& key : keys) {
        block.Add(key.Time);
        for (int i = 0; i < numbers; ++i)
            block.Add(NumberOf(key, i));
    }
}

Record& AddMaterialAnim(BigFile& file, std::string_view name, const MaterialAnim& anim)
{
    Record& record = file.Add("MaterialAnim_K", name);
    Block&  data   = record.Data;
    data.Add(anim.Flags).Add(anim.Length);
    data.Add(static_cast<uint32_t>(anim.Pictures.size()));
    for (const MaterialAnim::Picture& picture : anim.Pictures)
        data.AddName(picture.Bitmap).Add(picture.Time);
    // Nothing in the record names a track, so this order and these numbers of components are the
    // layout.
    AddFloatTrack(data, anim.Offset, 2);
    AddFloatTrack(data, anim.Scale, 2);
    AddFixedTrack(data, anim.Rotation, 1);
    AddFloatTrack(data, anim.Color, 3);
    AddFloatTrack(data, anim.SecondColor, 3);
    AddFixedTrack(data, anim.Opacity, 1);
    AddFloatTrack(data, anim.Effect, 4);
    AddFloatTrack(data, anim.EffectParams, 4);
    AddWords(data, anim.CollisionWords);
    AddWords(data, anim.MaterialFlags);
    AddWords(data, anim.WordsB);
    data.AddName(anim.Material);
    return record;
}

}  // namespace writer
