/*
 * Watches over a running game frame by frame: movies that end, fades that hang, a closing question
 * that waits to open, handle checks and the leniency channels. Update does the first three even in
 * a pause and leaves the last two to unpaused play. Other code steers it through flags such as
 * RestartsMusic, through AwaitClosingQuestion and through pulses.
 */
#include "Flow/LevelManipulator_G.h"

#include "Flow/Calm.h"
#include "Flow/Lines.h"
#include "Flow/LogicAgent_G.h"
#include "Flow/MusicManager_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Kernel/Console_K.h"
#include "Menus/MenuManager_G.h"
#include "Progress/GameMgr_G.h"
#include "Rendering/Mat4x4Buffer_K.h"
#include "Scene/World_K.h"
#include "Services/Movie_K.h"

namespace {

constexpr size_t MaxPulses         = 64;
constexpr float  ChannelDamping    = 1.01f;
constexpr float  LongestFade       = 20;                               // seconds
constexpr float  HandleCheckPeriod = 30;                               // seconds
constexpr float  LongestLoad       = 20;                               // seconds; something hangs that takes longer
constexpr int    QuietMatrixCount  = 1500;                             // with more in use the frame has no time for a check ...
constexpr int    FullMatrixCount   = Mat4x4Buffer_K::Capacity - 2000;  // ... unless what has gone must make room

}  // namespace

void LevelManipulator_G::Init()
{
    Manipulator_K::Init();
    SetGroup(UpdateGroup::Menus);
}

void LevelManipulator_G::Reset()
{
    Outputs       = {};
    RestartsMusic = ExitsAfterMovie = false;
}

void LevelManipulator_G::Update(float dt)
{
    const bool moviePlays = gData.MovieMgr->IsPlaying();
    WatchMovie(moviePlays);
    // A restart asked for during a movie waits here until the movie is over.
    if (RestartsMusic && !moviePlays) {
        K_EndPause();
        ScriptMgr().MusicMgr->PlayLevelMusic();
        RestartsMusic = false;
    }
    WatchFade(dt, moviePlays);
    WatchClosing(dt);
    if (ScriptMgr().Paused)
        return;
    ScheduleHandleCheck(dt);
    UpdateChannels(dt);
}

void LevelManipulator_G::WatchMovie(bool moviePlays)
{
    const bool hasEnded = MovieWasPlaying && !moviePlays;
    // Stored before the early return, so the end of a movie is noticed in exactly one frame.
    MovieWasPlaying     = moviePlays;
    if (!hasEnded)
        return;

    if (ScriptMgr().GameMgr->Bonuses.FastGame)
        gData.Cons->InterpretLine(Lines::SetTimeFactor(true));
    if (ExitsAfterMovie)
        gData.Cons->Execute(Lines::Exit());
    if (const Game_K* game = ScriptMgr().GetFirstGame()) {
        if (const LogicAgent_G* logic = ScriptMgr().FindLogicAgentOfGame(game))
            logic->MenuManager->RestoreMusic();
        game->GetWorld()->SceneHidden = false;
    }
}

void LevelManipulator_G::WatchFade(float dt, bool moviePlays)
{
    // Counts one unbroken fade. A frame without a fade or with a movie puts it back to zero.
    FadeShownTime = Fade::IsRunning() && !moviePlays ? FadeShownTime + dt : 0;
    if (FadeShownTime > LongestFade)
        ScriptMgr().Hud->KillFade();
}

bool LevelManipulator_G::AwaitClosingQuestion()
{
    // Only the first call starts the clock; asking again doesn't prolong the wait, and past the
    // limit the answer turns false.
    SinceClosing = SinceClosing.value_or(0);
    return *SinceClosing < LongestLoad;
}

void LevelManipulator_G::WatchClosing(float dt)
{
    if (!SinceClosing)
        return;
    *SinceClosing += dt;
    // Tried anew each frame until the question does open.
    if (MenuManager_G::OpenClosingQuestion())
        SinceClosing.reset();
}

void LevelManipulator_G::ScheduleHandleCheck(float dt)
{
    SinceHandleCheck += dt;
    const int used = gData.MatrixBuffer->GetUsedCount();
    // However full the buffer is, the period must have passed and the queue be idle.
    if (SinceHandleCheck > HandleCheckPeriod && IsQueueIdle() && (used < QuietMatrixCount || used > FullMatrixCount)) {
        gData.Cons->InterpretLine(Lines::CheckHandles());
        SinceHandleCheck = 0;
    }
}

void LevelManipulator_G::AddChannelPulse(LeniencyChannel channel, float value, float duration)
{
    // Pulses beyond the limit are dropped.
    if (Pulses.size() < MaxPulses)
        Pulses.push_back({ channel, value, duration });
}

void LevelManipulator_G::UpdateChannels(float dt)
{
    for (Pulse& pulse : Pulses)
        pulse.Elapsed += dt;
    // Done before the summing, so an expired pulse no longer counts.
    std::erase_if(Pulses, [](const Pulse& pulse) { return pulse.Elapsed > pulse.Duration; });

    decltype(Outputs) sums{};
    // Pulses on one channel add up: 0.5 and 0.25 aim at 0.75. Without any the target is 0, and the
    // output glides there instead of jumping.
    for (const Pulse& pulse : Pulses)
        sums[static_cast<size_t>(pulse.Channel)] += pulse.Value;
    for (size_t channel = 0; channel < Outputs.size(); ++channel)
        Outputs[channel] = DampFloatLinear(Outputs[channel], sums[channel], ChannelDamping, dt);
}
