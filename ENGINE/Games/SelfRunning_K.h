#pragma once

#include "Base/DynArray_K.h"
#include "Kernel/Manipulator_K.h"

#include <array>
#include <cstddef>

/// Records a demo of one player, a frame for each update, and goes through it again and again. What the frames make the
/// player do is up to whoever drives the demo.
class SelfRunning_K final : public Manipulator_K {
public:
    enum class State { Idle, Playing, Recording };

    void Reset() override;
    void Update(float dt) override;

    // Nothing starts for a player below 0; nor without frames to play.
    void Play(int player);
    void Record(int player);
    void Stop();

    // False when the file can't be opened, or isn't complete.
    bool Save(std::string_view path) const;
    bool Load(std::string_view path);

    /// As it is stored.
    struct Frame {
        float                     Time = 0;  ///< seconds since the recording began
        std::array<std::byte, 28> Reserved{};
    };
    static_assert(sizeof(Frame) == 32);

    State                        GetState() const { return Mode; }
    int                          GetPlayer() const { return Player; }  ///< -1: none
    int                          GetFrameIndex() const { return Index; }
    const DynArray_K<Frame, 64>& GetFrames() const { return Frames; }

private:
    void Begin(State state);

    DynArray_K<Frame, 64> Frames;
    State                 Mode   = State::Idle;
    int                   Player = -1;
    int                   Index  = 0;
    float                 Clock  = 0;
};
