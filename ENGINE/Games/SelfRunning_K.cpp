/*
 * Records a demo as one time-stamped frame for each update and plays it by moving an index through
 * the same frames, starting over at the end. Play and Record both start through Begin, which
 * restarts index and clock and activates the manipulator; Stop goes back to idle and deactivates
 * it.
 */
#include "Games/SelfRunning_K.h"

#include "Games/RecordedRun.h"
#include "Kernel/Console_K.h"

void SelfRunning_K::Reset()
{
    Mode   = State::Idle;
    Player = -1;
}

void SelfRunning_K::Update(float dt)
{
    Clock += dt;
    if (Mode == State::Recording) {
        Frames.Add({ Clock });
    } else if (Mode == State::Playing && ++Index >= Frames.GetCount()) {
        // With 3 frames the index runs 0, 1, 2 and then 0 again, and the clock restarts with it.
        Index = 0;
        Clock = 0;
    }
}

void SelfRunning_K::Begin(State state)
{
    Mode  = state;
    Index = 0;
    Clock = 0;
    Activate();
}

void SelfRunning_K::Play(int player)
{
    Player = player;
    if (player < 0 || Frames.IsEmpty())
        return;
    Begin(State::Playing);
    Console_K::Print("Playing Self-Running Demo");
}

void SelfRunning_K::Record(int player)
{
    Player = player;
    if (player < 0)
        return;
    Frames.Clear();
    Begin(State::Recording);
    Console_K::Print("Saving Self-Running");
}

void SelfRunning_K::Stop()
{
    Reset();
    Deactivate();
    Console_K::Print("Self-Running Stopped");
}

bool SelfRunning_K::Save(std::string_view path) const
{
    return RecordedRun::Save(path, Frames);
}

bool SelfRunning_K::Load(std::string_view path)
{
    return RecordedRun::Load(path, Frames);
}
