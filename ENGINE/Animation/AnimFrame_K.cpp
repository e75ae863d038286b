/*
 * Steps a key-frame animation through time and lets it start, stop or pause others. Starting and
 * stopping mostly change flags; Advance then moves Time, runs the link keys that the step passed,
 * and last the messages. Link keys call StartNow, Advance, Apply and Halt on their targets, so one
 * step can run through several animations, and IsAdvancing keeps it from entering the same one
 * twice. Advanced holds back a second step until it is cleared.
 */
#include "Animation/AnimFrame_K.h"

#include "Animation/AnimationManager_K.h"
#include "Kernel/Globals_K.h"
#include "Scene/Node_K.h"

#include <cmath>

using enum AnimFrameFlag;

// ---- Loading -------------------------------------------------------------------------------------------

void AnimFrame_K::Load(ReadCursor_K& cursor)
{
    Node.Load(cursor);
    Duration = cursor.Read<float>();
    Position.Load(cursor);
    Rotation.Load(cursor);
    Scale.Load(cursor);
    PathShare.Load(cursor);
    Color.Load(cursor);
    Ambient.Load(cursor);
    Messages.Load(cursor);

    Paths.LoadCount(cursor, 24);
    for (PathRecord& path : Paths) {
        path.Node.Load(cursor);
        path.Lock      = cursor.Read<Vec3f>();
        path.LookAhead = cursor.Read<float>();
        path.Turns     = cursor.Read<uint32_t>();
    }
    Links.LoadCount(cursor, 8);
    for (LinkKey& key : Links) {
        // The number of entries comes before the key's time and the entries after it, so these
        // reads can't be regrouped.
        key.Entries.LoadCount(cursor, 8);
        key.Time = cursor.Read<float>();
        for (LinkKey::Entry& entry : key.Entries) {
            entry.Target.Load(cursor);
            entry.Action = cursor.Read<uint32_t>();
        }
    }
    Time         = cursor.Read<float>();
    Delay        = cursor.Read<float>();
    PreviousTime = cursor.Read<float>();
    Flags        = FlagSet<AnimFrameFlag>::FromWord(cursor.Read<uint16_t>());
}

void AnimFrame_K::PostLoad1()
{
    ResolveLinks();
    Node.Resolve(*this);
    for (PathRecord& path : Paths)
        path.Node.Resolve(*this);
    for (LinkKey& key : Links)
        for (LinkKey::Entry& entry : key.Entries)
            entry.Target.Resolve(*this);
    Messages.ResolveHandles(*this);
}

bool AnimFrame_K::MarkUsed()
{
    if (!ResourceObject_K::MarkUsed())
        return false;
    Node.MarkUsed();
    for (const PathRecord& path : Paths)
        path.Node.MarkUsed();
    for (const LinkKey& key : Links)
        for (const LinkKey::Entry& entry : key.Entries)
            entry.Target.MarkUsed();
    Messages.MarkHandles();
    return true;
}

// ---- Start and stop ----------------------------------------------------------------------------------------

bool AnimFrame_K::MayStart() const
{
    // One that plays once still has Started set after it reached its end, so this case must come
    // before the plain check.
    if (Flags.HasAll({ Finished, PlaysOnce }))
        return !Flags.Has(NeverAgain);
    return !Flags.Has(Started);
}

void AnimFrame_K::Start(float delay, float startTime, float previousTime)
{
    if (!MayStart() || Delay > 0)
        return;
    Flags.Clear(Finished);
    Flags.Set({ Running, LinksActive });
    if (Flags.Has(Paused)) {
        Flags.Clear(Paused);
        Flags.Set(Started);
        return;
    }
    Time  = startTime;
    Delay = delay;
    if (previousTime >= 0)
        PreviousTime = previousTime;
    // While a delay runs, Started stays off; Advance counts down and then calls StartNow, which
    // sets it.
    Flags.Put(Started, !(delay > 0));
}

void AnimFrame_K::StartNow(float dt)
{
    if (!MayStart())
        return;
    const bool isResumed = Flags.Has(Paused);
    Flags.Clear({ Finished, Paused });
    Flags.Set({ Started, Running, LinksActive });
    if (isResumed)
        return;
    // Advance would only count down if a Delay were left, and would return at once with Advanced
    // set, so both are cleared before the step.
    Time = Delay = 0;
    Flags.Clear(Advanced);
    Advance(dt);
}

void AnimFrame_K::Stop(float dt)
{
    Delay = 0;
    if (!Flags.Has(Started))
        return;
    // Halt comes last because Advance does nothing once Started is off.
    Advance(dt);
    Apply();
    Halt(Finished);
}

void AnimFrame_K::Halt(AnimFrameFlag how)
{
    Flags.Clear({ Started, LinksActive });
    Flags.Set(how);
}

void AnimFrame_K::SetTime(float time)
{
    if (!GetNode())
        return;
    gData.AnimationMgr->Seek = { true, true };
    Time                     = time;
    Flags.Set({ Started, Running });
    ApplyNow();

    Time = PreviousTime = Delay = 0;
    // Winds from 0 to the wanted time in one step. Without LinksActive no other animation is
    // started or stopped on the way; Advanced or Paused would keep the step from happening.
    Flags.Clear({ LinksActive, Finished, Advanced, Paused });
    Flags.Set(Running);
    Advance(time);
    Flags.Clear(Advanced);
    gData.AnimationMgr->Seek = {};
}

// ---- Time --------------------------------------------------------------------------------------------------

void AnimFrame_K::Advance(float dt)
{
    const Node_K* const node = GetNode();
    if (!node || node->Flags.Has(NodeFlag::MovesItself) || IsAdvancing)
        return;
    if (Delay > 0) {
        Delay -= dt;
        if (Delay <= 0) {
            // With 0.02 s left and a step of 0.05, the animation starts 0.03 s late and makes up
            // for that in its first step. Started is cleared since MayStart could refuse
            // otherwise.
            const float late = -Delay;
            Delay            = 0;
            Flags.Clear(Started);
            StartNow(late);
        }
        return;
    }
    if (!IsRunning() || Flags.Has({ Paused, Advanced }))
        return;

    IsAdvancing = true;  // the others that it starts or stops may want to do the same with this one
    // Time can lie past the end, for instance after a stop of its own at a key on Duration, which
    // adds 0.001.
    if (Time > Duration)
        Time = 0;
    PreviousTime = Time;
    Time += dt;
    if (!(Duration > 0)) {
        Time = 0;
        Flags.Set(Finished);
    } else if (Time > Duration) {
        if (Flags.Has(PlaysOnce)) {
            Time = Duration;
            Flags.Set(Finished);
        } else {
            // With a Duration of 2, a Time of 2.3 becomes 0.3, while 4 leaves no rest and becomes
            // 2.
            const float rest = std::fmod(Time, Duration);
            Time             = rest > 0 ? rest : Duration;  // its last moment belongs to the round that ends
        }
    }
    if (Flags.Has(LinksActive) && !Links.IsEmpty() && !RunLinks(PreviousTime, Time))
        ApplyNow();
    Flags.Set(Advanced);
    RunMessages();
    IsAdvancing = false;
}

/// False when the animation stopped or paused itself: it stands at that time then.
bool AnimFrame_K::RunLinks(float from, float to)
{
    if (from <= to)
        return RunLinksBetween(from, to);
    // The step went over the end: from 1.9 to 0.3 with a Duration of 2 it covers 1.9 to 2, then 0
    // to 0.3. The second part is left out when the first one stopped this animation.
    return RunLinksBetween(from, Duration) && RunLinksBetween(0, to);
}

bool AnimFrame_K::RunLinksBetween(float from, float to)
{
    // RunEntry stands before the && below so that the remaining entries still run after one has
    // stopped this animation.
    bool goesOn = true;
    for (const LinkKey& key : Links)
        if (from <= key.Time && key.Time <= to)
            for (const LinkKey::Entry& entry : key.Entries)
                goesOn = RunEntry(entry, key.Time, from, to) && goesOn;
    return goesOn;
}

bool AnimFrame_K::RunEntry(const LinkKey::Entry& entry, float keyTime, float from, float to)
{
    AnimFrame_K* const target = entry.Target.Get();
    if (!target)
        return true;
    if (entry.Action == LinkKey::StartIt) {
        // The target gets the time since the key: a key at 1.0 in a step to 1.05 starts it 0.05 s
        // in.
        target->StartNow(to - keyTime);
        return true;
    }
    // A little further, so that a paused one doesn't meet the same key when it goes on.
    const bool          pauses = entry.Action == LinkKey::PauseIt;
    const AnimFrameFlag how    = pauses ? Paused : Finished;
    if (target == this) {
        Time = keyTime + 0.001f;
        Flags.Clear(Started);
        Flags.Set(how);
        return false;
    }
    if (target->Flags.Has(Started)) {
        // The target goes only as far as the key, is shown there and then halted. If it has
        // already advanced in this frame, the step does nothing.
        target->Advance(keyTime - from + (pauses ? 1e-6f : 0));
        target->Apply();
        target->Halt(how);
    }
    return true;
}
