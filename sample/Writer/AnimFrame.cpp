/*
 * Writes an animation of a world node as one record. The tracks go out one after another in a
 * fixed order, then an optional path block, the links to other animations and the flags.
 */
#include "Writer/AnimFrame.h"

namespace writer {

Record& AddAnimFrame(BigFile& file, std::string_view name, const AnimFrame& animation)
{
    Record& record = file.Add("AnimFrame_K", name);
    Block&  data   = record.Data;
    data.AddName(animation.Node).Add(animation.Duration);
    AddFloatTrack(data, animation.Position);
    AddRotations(data, animation.Rotation);
    AddFixedTrack(data, animation.Scale);
    AddFixedTrack(data, animation.PathShare);
    AddLinearTrack(data, animation.Color);
    AddLinearTrack(data, animation.Ambient);
    AddMessages(data, animation.Messages);

    data.Add(animation.Path.empty() ? 0u : 1u);
    // The zero vector and the two look-ahead values exist only behind a 1 written above; without a
    // path the links follow at once.
    if (!animation.Path.empty())
        data.AddName(animation.Path).AddRecord<12>(Vec3f{}).Add(animation.LookAhead).Add(animation.LookAhead > 0 ? 1u : 0u);
    data.Add(static_cast<uint32_t>(animation.Links.size()));
    for (const AnimFrame::Link& link : animation.Links)
        data.Add(1u).Add(link.Time).AddName(link.Target.empty() ? name : link.Target).Add(uint32_t{ link.Does });

    // By default this gives 0x47; with PlaysOnce as well, 0x4F.
    const int flags = (animation.AutoStart ? 0x47 : 0) | (animation.PlaysOnce ? 0x8 : 0) | (animation.NeverAgain ? 0x10 : 0);
    data.Add(0.0f).Add(0.0f).Add(0.0f).Add(static_cast<uint16_t>(flags));
    return record;
}

}  // namespace writer
