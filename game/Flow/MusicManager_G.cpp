/*
 * Chooses the music one step a frame. Requests set the phase or the zone, and some stop or start
 * music at once; Update then moves the phase on according to whether the sound manager still
 * plays. Zone music, cut-scene music and jingles share the one phase, so a new cut-scene or jingle
 * takes over from what ran before. Both end in BecomeIdle, from where the zone's music returns
 * after a pause. A zone set meanwhile is remembered and used then.
 */
#include "Flow/MusicManager_G.h"

#include "Flow/ScriptManager_G.h"
#include "Kernel/Console_K.h"
#include "Progress/LevelData_G.h"
#include "Services/Movie_K.h"
#include "Services/SoundManager_K.h"

#include <algorithm>
#include <utility>

namespace {

constexpr const char* JingleNames[] = { "", "SUCCESS", "FAILED", "MISSOPEN", "MISSBEGI", "INTERM" };

// Seconds.
constexpr float PauseBeforeZone = 2;
constexpr float ZoneFade        = 0.8f;
constexpr float JingleSkipFade  = 0.4f;
constexpr float RtcSkipFade     = 0.2f;

void Trace(const char* step)
{
    Console_K::Print("[MUSIC_MANAGER] %s", step);
}

}  // namespace

void MusicManager_G::Init()
{
    Manipulator_K::Init();
    SetGroup(UpdateGroup::Menus);
}

// ---- Requests ----------------------------------------------------------------------------------------

int MusicManager_G::FindOrAddMusicName(std::string_view name)
{
    const auto known = std::ranges::find_if(Names, [&](const std::string& other) { return K_StrICmp(other, name) == 0; });
    // For an unknown name this is the size before the append, which is the new entry's index: with
    // two names known, the third gets 2. It is taken first because the append may invalidate the
    // iterator.
    const auto zone  = static_cast<int>(known - Names.begin());
    if (known == Names.end())
        Names.emplace_back(name);
    return zone;
}

void MusicManager_G::SetMusicZone(int zone)
{
    // The cast turns a negative zone into a huge number, so one comparison rejects both ends.
    if (gData.MovieMgr->IsPlaying() || zone == Zone || static_cast<size_t>(zone) >= Names.size())
        return;
    ZoneChanged = true;
    Zone        = zone;
    Console_K::Print("[MUSIC_MANAGER] Set MusicZone=%d", zone);
}

void MusicManager_G::PlayLevelMusic()
{
    if (const LevelData_G* level = ScriptMgr().CurrentLevel.Get())
        SetMusicZone(level->GetMusicZone());
}

void MusicManager_G::PlayJingle(Jingle jingle, HandleTo<ABC_Agent> notified, int message)
{
    // Skipping keeps the agent and message of the running jingle, so that agent is still told at
    // the end; those passed with the skip are ignored.
    if (jingle == Jingle::None && Now == Phase::JinglePlaying) {
        gData.SoundMgr->StopMusic(JingleSkipFade);
        Now = Phase::JingleSkipped;
        Console_K::Print("[MUSIC_MANAGER] Skip Jingle=%d", static_cast<int>(jingle));
        return;
    }
    if (Now == Phase::JinglePlaying && jingle == CurrentJingle && !notified)
        return;  // the last part of a mission wins that, too: one jingle is for both
    CurrentJingle = jingle;
    Notified      = notified;
    NotifyMessage = message;
    Now           = Phase::JingleRequested;
    Console_K::Print("[MUSIC_MANAGER] Play Jingle=%d", static_cast<int>(jingle));
}

void MusicManager_G::PlayRtcMusic(std::string_view name)
{
    RtcMusic = name;
    gData.SoundMgr->StopMusic();
    Now = Phase::RtcRequested;
    Console_K::Print("Play rtc music: %s", RtcMusic.c_str());
}

void MusicManager_G::StartRtcMusic()
{
    if (Now != Phase::RtcReady)
        return;
    Play(RtcMusic, false);
    Now = Phase::RtcPlaying;
    Console_K::Print("Start rtc music");
}

void MusicManager_G::SkipRtcMusic()
{
    RtcMusic = "##SKIP##";
    Now      = Phase::RtcSkipped;
    Console_K::Print("Skip rtc music");
}

// ---- One step a frame ----------------------------------------------------------------------------------

void MusicManager_G::Update(float dt)
{
    const bool playing = gData.SoundMgr->IsMusicPlaying();
    // Relies on the order of the phases: zone music first, then cut-scenes, then jingles. A new
    // phase has to stand within its own group.
    if (Now < Phase::RtcRequested)
        UpdateZoneMusic(dt, playing);
    else if (Now < Phase::JingleRequested)
        UpdateRtcMusic(playing);
    else
        UpdateJingle(playing);
}

void MusicManager_G::UpdateZoneMusic(float dt, bool playing)
{
    switch (Now) {
    case Phase::Idle:
        IdleTime += dt;
        // The pause counts from BecomeIdle on. After a long silence it is already over, so a newly
        // set zone starts without waiting for it.
        if (IdleTime > PauseBeforeZone && Zone != Silence && !playing)
            Now = Phase::LeavingZone;
        break;
    case Phase::LeavingZone:
        gData.SoundMgr->StopMusic(ZoneFade);
        ZoneChanged = false;
        Now         = Phase::AwaitingSilence;
        break;
    case Phase::AwaitingSilence:
        if (playing)
            break;
        if (Zone == Silence)
            return BecomeIdle();
        // Zone is read only now, so the last change during the fade wins and must not count as
        // another one.
        ZoneChanged = false;
        Play(Names[static_cast<size_t>(Zone)], true);
        Now = Phase::PlayingZone;
        break;
    default:
        if (ZoneChanged)
            Now = Phase::LeavingZone;
    }
}

void MusicManager_G::UpdateRtcMusic(bool playing)
{
    // Tested before playing, since the music to be skipped would otherwise hold up the skip until
    // its end.
    if (Now == Phase::RtcSkipped) {
        Trace("mm_state_rtc_exit");
        if (playing)
            gData.SoundMgr->StopMusic(RtcSkipFade);
        Now = Phase::RtcEnding;
    } else if (playing) {
        return;
    } else if (Now == Phase::RtcRequested) {
        Trace("mm_state_rtc_enter");
        Now = Phase::RtcReady;
    } else if (Now == Phase::RtcPlaying) {
        Now = Phase::RtcEnding;
    } else if (Now == Phase::RtcEnding) {
        Trace("mm_state_rtc_exit");
        BecomeIdle();
    }
}

void MusicManager_G::UpdateJingle(bool playing)
{
    switch (Now) {
    case Phase::JingleRequested:
        Trace("mm_state_jingle_enter");
        gData.SoundMgr->StopMusic();
        HasStarted = false;
        Now        = Phase::JinglePlaying;
        break;
    case Phase::JinglePlaying:
        // The first pass starts the jingle and the following ones wait for its end; without
        // HasStarted the silence before the start would look like the end.
        if (!HasStarted) {
            Trace("mm_state_jingle_play");
            Play(JingleNames[static_cast<size_t>(CurrentJingle)], false);
        } else if (!playing) {
            Now = Phase::JingleOver;
        }
        break;
    case Phase::JingleSkipped:
        Trace("mm_state_jingle_skip");
        Now = Phase::JingleOver;
        break;
    default:
        Trace("mm_state_jingle_exit");
        if (ABC_Agent* agent = std::exchange(Notified, {}).Get())
            ScriptMgr().SendMessage(NotifyMessage, *agent, 0);
        CurrentJingle = Jingle::None;
        BecomeIdle();
    }
}

void MusicManager_G::Play(std::string_view name, bool loops)
{
    if (!name.empty())
        gData.SoundMgr->PlayMusic(std::string("\\MUSIC\\").append(name), loops);
    // Set even when the name is empty, so that a jingle without music moves on at the next silent
    // frame.
    HasStarted = true;
}

void MusicManager_G::BecomeIdle()
{
    Now        = Phase::Idle;
    IdleTime   = 0;
    HasStarted = false;
}
