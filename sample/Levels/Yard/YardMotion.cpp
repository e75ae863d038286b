#include "Levels/Yard/YardParts.h"

#include "Levels/Yard/Hill.h"
#include "Levels/Yard/YardPlan.h"
#include "Writer/AnimFrame.h"
#include "Writer/Places.h"

#include <cmath>

namespace {

constexpr int StartSound = 33, HeardWhereItIs = 3;

writer::Message Play(float time, const char* sound, float volume)
{
    return { time, StartSound, std::string_view(sound), HeardWhereItIs, volume };
}

/// Floats around the pond, a little askew with each wave.
writer::AnimFrame FloatOnPond()
{
    constexpr int     keys = 17;
    constexpr float   turn = 24;  // seconds
    writer::AnimFrame raft{ .Node = "Raft", .Duration = turn };
    for (int i = 0; i < keys; ++i) {
        const float share = static_cast<float>(i) / (keys - 1), angle = 2 * K_Pi * share, time = turn * share;
        const Vec3f place{ PondPlace.x + 0.5f * std::sin(angle), WaterLevel + 0.008f * std::sin(angle * 4),
                           PondPlace.z + 0.5f * std::cos(angle) };
        raft.Position.push_back({ time, place });
        const Quat heading = Quat::SetAxisAngle(angle + 0.4f * std::sin(angle), K_UpAxis);
        raft.Rotation.push_back({ time, heading * Quat::SetAxisAngle(0.05f * std::sin(angle * 4 + 1), K_ForwardAxis) });
    }
    raft.Messages = { Play(0, "YARD_LAPPING", 0.6f) };
    return raft;
}

writer::AnimFrame SwingInTheWind()
{
    constexpr float   period = 2.3f, reach = 0.22f;
    writer::AnimFrame swing{ .Node = "Swing", .Duration = period };
    for (int i = 0; i <= 8; ++i) {
        const float share = static_cast<float>(i) / 8;
        swing.Rotation.push_back({ period * share, Quat::SetAxisAngle(reach * std::sin(2 * K_Pi * share), { 1, 0, 0 }) });
    }
    swing.Messages = { Play(period * 0.25f, "YARD_CREAK", 0.15f) };
    return swing;
}

/// Opens outwards and comes to rest there.
writer::AnimFrame OpenGate(const char* node, float closed, float open)
{
    writer::AnimFrame wing{ .Node = node, .Duration = 2.2f, .AutoStart = false, .PlaysOnce = true, .NeverAgain = true };
    for (const auto& [time, share] : { std::pair{ 0.0f, 0.0f }, { 0.5f, 0.15f }, { 1.4f, 0.9f }, { 1.7f, 1.03f }, { 2.2f, 1.0f } })
        wing.Rotation.push_back({ time, Quat::SetAxisAngle(std::lerp(closed, open, share), K_UpAxis) });
    wing.Messages = { Play(0.05f, "YARD_CREAK", 1) };
    return wing;
}

}  // namespace

std::vector<std::string> AddYardMotion(writer::BigFile& file)
{
    writer::AddAnimFrame(file, "YARD_RAFT_ANIM", FloatOnPond());
    writer::AddAnimFrame(file, "YARD_SWING_ANIM", SwingInTheWind());

    constexpr float                wide = 1.75f;
    const std::vector<std::string> gate{ "YARD_GATE_LEFT_ANIM", "YARD_GATE_RIGHT_ANIM" };
    writer::AddAnimFrame(file, gate[0], OpenGate("GateLeft", 0, wide));
    writer::AddAnimFrame(file, gate[1], OpenGate("GateRight", K_Pi, K_Pi - wide));
    writer::AddCollisionVolume(file, "YARD_GATE_VOLUME", { .Boxes = { { {}, { GateHalf, 0.5f, 0.8f } } }, .Anims = gate });

    writer::CollisionVolume hill{ .Boxes = { { {}, { 17, 12, 9 } } }, .Id = "NearbyPart_G" };
    hill.Parameters[0] = HillId;
    writer::AddCollisionVolume(file, "YARD_HILL_VOLUME", hill);
    return { "YARD_RAFT_ANIM", "YARD_SWING_ANIM", gate[0], gate[1] };
}
