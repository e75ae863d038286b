/*
 * Turns keyed curves, messages and whole skeleton animations into the bytes of a record. The track
 * functions write a single curve with its own key count. For a skeleton, the curves of all bones,
 * materials, parts and morphs are pooled by kind in shared lists, and each item's record keeps
 * only where its keys start and how many there are. So everything is collected in separate blocks
 * first, and the record is put together at the end, when the counts are known.
 */
#include "Writer/Animation.h"

#include "Writer/Tangents.h"

#include <algorithm>
#include <cmath>

namespace writer {

namespace {

constexpr uint16_t Held = 8;  ///< track flag: no values between keys

int16_t Fixed(float value, float scale)
{
    // Rounds, then clamps to 16 bits so that large values do not wrap. At scale 4096, -8 fits
    // exactly as -32768, while 8 would be 32768 and is stored as 32767.
    return static_cast<int16_t>(std::clamp(std::lround(value * scale), -32768l, 32767l));
}

void AddFixed(Block& block, float value)
{
    block.Add(Fixed(value, 4096));
}
void AddFixed(Block& block, const Vec3f& v)
{
    block.Add(Fixed(v.x, 4096)).Add(Fixed(v.y, 4096)).Add(Fixed(v.z, 4096));
}

template <class T>
void AddFixedKeys(Block& block, const Curve<T>& curve)
{
    for (size_t i = 0; i < curve.size(); ++i) {
        // Takes the whole curve and not just the key, as the tangents depend on the neighbours.
        const Tangents<T> tangents(curve, i);
        block.Add(curve[i].Time);
        AddFixed(block, curve[i].Value);
        AddFixed(block, tangents.In);
        AddFixed(block, tangents.Out);
        // Evens out the count of 16-bit numbers: three for a float become four, nine for a vector
        // become ten.
        block.Add(int16_t{ 0 });
    }
}

// Without tangents, unlike the other fixed keys. The parts of a unit quaternion lie between -1 and
// 1 and so become -2000 to 2000, far from the clamp.
void AddRotationKeys(Block& block, const Curve<Quat>& curve)
{
    for (const Key<Quat>& key : curve)
        block.Add(key.Time)
            .Add(Fixed(key.Value.x, 2000))
            .Add(Fixed(key.Value.y, 2000))
            .Add(Fixed(key.Value.z, 2000))
            .Add(Fixed(key.Value.w, 2000));
}

/// Curves of many nodes, one behind the other in one list.
struct SharedKeys {
    /// Where the keys went, as a node's record tells it.
    template <class T>
    void Append(const Curve<T>& curve, Block& record)
    {
        // The start has to be written before Count grows. Curves of 3 and then 2 keys are noted as
        // (0, 3) and (3, 2); an empty one gets a count of 0. Both numbers are narrowed to 16 bits,
        // which limits how many keys one list can serve.
        record.Add(static_cast<int16_t>(Count)).Add(static_cast<int16_t>(curve.size()));
        if constexpr (std::is_same_v<T, Quat>)
            AddRotationKeys(Keys, curve);
        else
            AddFixedKeys(Keys, curve);
        Count += static_cast<uint32_t>(curve.size());
    }
    void WriteTrack(Block& block, uint16_t flags = 2) const
    {
        block.Add(flags);
        WriteArray(block);
    }
    void WriteArray(Block& block) const { block.Add(Count).AddBytes(Keys.Bytes); }

    Block    Keys;
    uint32_t Count = 0;
};

// Adds to keyCount and does not reset it, so that several calls can fill one list. Takes a copy of
// the messages because it sorts them.
void AddMessageKeys(Block& block, std::vector<Message> messages, uint32_t& keyCount)
{
    // Stable, so messages of the same time keep the order in which they were given.
    std::stable_sort(messages.begin(), messages.end(), [](const Message& a, const Message& b) { return a.Time < b.Time; });
    for (size_t first = 0, end; first < messages.size(); first = end) {
        // Finds the end of a run of equal times. Messages at 0.5, 0 and 0.5 make two keys: 0 with
        // one message, 0.5 with two. Times must match exactly to share a key.
        for (end = first; end < messages.size() && messages[end].Time == messages[first].Time; ++end)
            ;
        ++keyCount;
        block.Add(messages[first].Time).Add(static_cast<uint32_t>(end - first));
        for (size_t i = first; i < end; ++i) {
            const Message& m = messages[i];
            block.Add(int32_t{ m.Id }).Add(m.Param1).Add(m.Param2).Add(m.Param3).AddName(m.Name);
        }
    }
}

void AddRecords(Block& block, size_t count, const Block& records)
{
    block.Add(static_cast<uint32_t>(count)).AddBytes(records.Bytes);
}

// Returns the records by name, while the keys themselves go to the shared list; the caller has to
// write both.
Block ValueRecords(const std::vector<Animation::Value>& values, SharedKeys& keys)
{
    Block records;
    for (const Animation::Value& value : values) {
        records.AddName(value.Name).Add(int16_t{ -1 }).Add(uint16_t{ 0 });
        keys.Append(value.Keys, records);
    }
    return records;
}

}  // namespace

Message::Message(float time, int id, uint32_t param1, uint32_t param2, float param3, std::string name)
    : Time(time), Id(id), Param1(param1), Param2(param2), Param3(param3), Name(std::move(name))
{
}

Message::Message(float time, int id, std::string_view resource, uint32_t param2, float param3)
    : Message(time, id, K_NameCrc(resource), param2, param3)
{
}

void AddMessages(Block& block, std::vector<Message> messages)
{
    uint32_t count = 0;
    Block    keys;
    // Fills count, which has to stand before the keys; hence the block in between.
    AddMessageKeys(keys, std::move(messages), count);
    AddRecords(block, count, keys);
}

void AddFixedTrack(Block& block, const Curve<float>& curve, uint16_t flags)
{
    block.Add(flags).Add(static_cast<uint32_t>(curve.size()));
    AddFixedKeys(block, curve);
}

void AddFixedTrack(Block& block, const Curve<Vec3f>& curve, uint16_t flags)
{
    block.Add(flags).Add(static_cast<uint32_t>(curve.size()));
    AddFixedKeys(block, curve);
}

// Full floats, for values that may leave the range of the fixed tracks.
void AddFloatTrack(Block& block, const Curve<Vec3f>& curve, uint16_t flags)
{
    block.Add(flags).Add(static_cast<uint32_t>(curve.size()));
    for (size_t i = 0; i < curve.size(); ++i) {
        const Tangents<Vec3f> tangents(curve, i);
        block.Add(curve[i].Time).AddRecord<12>(curve[i].Value).AddRecord<12>(tangents.In).AddRecord<12>(tangents.Out);
    }
}

void AddLinearTrack(Block& block, const Curve<Vec3f>& curve, uint16_t flags)
{
    block.Add(flags).Add(static_cast<uint32_t>(curve.size()));
    for (const Key<Vec3f>& key : curve)
        block.Add(key.Time).AddRecord<12>(key.Value);
}

// Has no flags in front, unlike the other tracks.
void AddRotations(Block& block, const Curve<Quat>& curve)
{
    block.Add(static_cast<uint32_t>(curve.size()));
    AddRotationKeys(block, curve);
}

Record& AddAnimation(BigFile& file, std::string_view name, const Animation& animation)
{
    Record& record = file.Add("Animation_K", name);

    SharedKeys position, rotation, scale;
    uint32_t   messageCount = 0;
    Block      messages, bones;
    for (const Animation::Bone& bone : animation.Bones) {
        bones.AddName(bone.Name).Add(int16_t{ -1 }).Add(bone.Flags);
        position.Append(bone.Position, bones);
        rotation.Append(bone.Rotation, bones);
        bones.Add(uint32_t{ 0 });  // no rotations as angles
        scale.Append(bone.Scale, bones);
        // Remembered before the bone's keys are added, so that the difference below is its number
        // of keys. Three messages at two times count as 2.
        const uint32_t first = messageCount;
        AddMessageKeys(messages, bone.Messages, messageCount);
        bones.Add(static_cast<int16_t>(first)).Add(static_cast<int16_t>(messageCount - first));
    }

    SharedKeys offsetU, offsetV, turn, color, secondColor, visibility, morphs;
    Block      materials;
    for (const Animation::Material& material : animation.Materials) {
        materials.AddName(material.Name).Add(int16_t{ -1 }).Add(uint16_t{ 0 });
        // The order of these calls is the order of the fields in a material's record. It differs
        // from the order in which the lists themselves are written below.
        offsetU.Append(material.OffsetU, materials);
        secondColor.Append(material.SecondColor, materials);
        color.Append(material.Color, materials);
        turn.Append(material.Rotation, materials);
        offsetV.Append(material.OffsetV, materials);
    }
    // These calls also fill the visibility and morph lists, so they must come before those are
    // written.
    const Block parts   = ValueRecords(animation.Parts, visibility);
    const Block targets = ValueRecords(animation.Morphs, morphs);

    Block& data = record.Data;
    data.Add(animation.Duration).Add(animation.TimeUnit);
    // Bit 1 is set for looping, bit 2 for not blending: the defaults give 1, an animation with
    // neither gives 2.
    data.Add(static_cast<uint16_t>((animation.Loops ? 1 : 0) | (animation.Blends ? 0 : 2)));
    data.Add(uint16_t{ 0 });
    rotation.WriteArray(data);
    data.Add(uint32_t{ 0 });
    scale.WriteTrack(data);
    position.WriteTrack(data);
    // Counts keys, not single messages, in step with the ranges in the bone records.
    AddRecords(data, messageCount, messages);
    offsetU.WriteTrack(data);
    offsetV.WriteTrack(data);
    color.WriteTrack(data);
    secondColor.WriteTrack(data);
    turn.WriteTrack(data);
    // A part is shown or hidden, so its values hold from key to key; the other lists keep the
    // default flags.
    visibility.WriteTrack(data, Held);
    morphs.WriteTrack(data);
    AddRecords(data, animation.Bones.size(), bones);
    AddRecords(data, animation.Materials.size(), materials);
    AddRecords(data, animation.Parts.size(), parts);
    AddRecords(data, animation.Morphs.size(), targets);
    return record;
}

}  // namespace writer
