/*
 * Writes a cut-scene as one record made of sections, each a count followed by the actors it
 * concerns. An actor shows up in several sections, tied together by its index in the cast, so the
 * order of the cast must stay the same throughout. Movement, camera and lamp tracks come first,
 * then the description of the whole cast, replaced looks and animations, and last the names and
 * messages of the scene itself.
 */
#include "Writer/Rtc.h"

#include "Writer/Tangents.h"

#include <algorithm>
#include <cmath>
#include <functional>

namespace writer {

namespace {

/// Keys whose times are numbers of frames.
void AddFrameTrack(Block& block, const Curve<Vec3f>& curve, uint16_t flags)
{
    block.Add(flags).Add(static_cast<uint32_t>(curve.size()));
    for (size_t i = 0; i < curve.size(); ++i) {
        const Tangents<Vec3f> tangents(curve, i);
        // Half a second becomes 30. Sixteen signed bits end at 32767 frames, about 546 seconds.
        block.Add(static_cast<int16_t>(std::lround(curve[i].Time * 60))).Add(uint16_t{ 0 });
        block.AddRecord<12>(curve[i].Value).AddRecord<12>(tangents.In).AddRecord<12>(tangents.Out);
    }
}

/// One value in floats.
void AddFloatTrack(Block& block, float value)
{
    // Zero or less writes a track without keys; otherwise there's a single key at time 0.
    block.Add(uint16_t{ 2 }).Add(value > 0 ? 1u : 0u);
    if (value > 0)
        block.Add(0.0f).Add(value).Add(0.0f).Add(0.0f);
}

void AddNames(Block& block, const std::vector<std::string>& names)
{
    block.Add(static_cast<uint32_t>(names.size()));
    for (const std::string& name : names)
        block.AddName(name);
}

}  // namespace

Record& AddRtc(BigFile& file, std::string_view name, const Rtc& rtc)
{
    Record&     record = file.Add("Rtc_K", name);
    Block&      data   = record.Data;
    const auto& cast   = rtc.Cast;

    /// Each of the cast that the test accepts, behind their number.
    const auto addEach = [&](const std::function<bool(const Rtc::Actor&)>&         accepts,
                             const std::function<void(const Rtc::Actor&, size_t)>& add) {
        // The count goes first, so the test runs twice for each actor and must give the same
        // answer both times.
        data.Add(static_cast<uint32_t>(std::ranges::count_if(cast, accepts)));
        // The index handed on is the place in the whole cast, not among the accepted ones.
        for (size_t i = 0; i < cast.size(); ++i)
            if (accepts(cast[i]))
                add(cast[i], i);
    };
    const auto addHead = [&](const Rtc::Actor& actor, size_t index) { data.AddName(actor.Name).Add(static_cast<uint16_t>(index)); };

    data.Add(rtc.Duration);
    const auto isMoved = [](const Rtc::Actor& a) {
        // Messages alone are enough; the tracks are then written without keys.
        return !a.Position.empty() || !a.Rotation.empty() || !a.Scale.empty() || !a.Messages.empty();
    };
    addEach(isMoved, [&](const Rtc::Actor& actor, size_t i) {
        addHead(actor, i);
        AddRotations(data, actor.Rotation);
        AddFrameTrack(data, actor.Scale, 17);
        AddFrameTrack(data, actor.Position, 1);
        AddMessages(data, actor.Messages);
    });
    addEach([](const Rtc::Actor& a) { return a.IsCamera; },
            [&](const Rtc::Actor& actor, size_t i) {
                addHead(actor, i);
                AddFixedTrack(data, actor.Roll);
                AddFixedTrack(data, actor.FieldOfView);
                AddFloatTrack(data, actor.Far);
                AddFixedTrack(data, actor.Near);
            });
    // Either curve is enough, and all three tracks are written even when some are empty.
    addEach([](const Rtc::Actor& a) { return !a.Color.empty() || !a.Range.empty(); },
            [&](const Rtc::Actor& actor, size_t i) {
                addHead(actor, i);
                AddFixedTrack(data, actor.Color);
                AddFixedTrack(data, Curve<float>());
                AddFixedTrack(data, actor.Range);
            });

    // Nobody is left out here, so places in this section equal the indices used in the others.
    addEach([](const Rtc::Actor&) { return true; },
            [&](const Rtc::Actor& actor, size_t i) {
                // Only actors before this one are searched, so a parent must come earlier in the
                // cast. If B at place 1 has the parent A at place 0, an empty name and 0 are
                // written; a name not found there is written as it is, with -1.
                const auto parent =
                    std::ranges::find(cast.begin(), cast.begin() + static_cast<ptrdiff_t>(i), actor.Parent, &Rtc::Actor::Name);
                // Without the first test an empty parent would match an earlier actor that has no
                // name.
                const bool isInCast = !actor.Parent.empty() && parent != cast.begin() + static_cast<ptrdiff_t>(i);
                data.AddName(isInCast ? "" : actor.Parent).AddName(actor.Name).AddName(actor.MapName);
                data.Add(isInCast ? static_cast<int32_t>(parent - cast.begin()) : -1).Add(uint8_t{ actor.Node.empty() });
                data.AddName(actor.Node).Add(uint32_t{ 0 });
            });
    addEach([](const Rtc::Actor& a) { return !a.Geometry.empty() || !a.Anim.empty(); },
            [&](const Rtc::Actor& actor, size_t i) {
                // Unlike in addHead, the index comes before the name and takes 32 bits.
                data.Add(static_cast<int32_t>(i)).AddName(actor.Name).AddName(actor.Geometry).AddName(actor.Anim);
            });
    AddNames(data, rtc.ScriptAnims);
    AddNames(data, rtc.ScriptResources);
    AddMessages(data, rtc.Messages);
    return record;
}

}  // namespace writer
