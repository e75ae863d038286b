#include "Craft/Scene.h"

#include "Craft/Bearings.h"
#include "Craft/Noise.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Messages.h"

#include <cmath>
#include <iterator>
#include <sstream>
#include <utility>

namespace {

// Seconds.
constexpr float Frame        = 1 / 60.0f;
constexpr float BesideScript = 0.002f;  // a key from here on acts by itself, and holds nothing up
constexpr float KeyStep      = 2 * Frame;
constexpr float TurnTime     = 0.25f;
constexpr float FadeOutTime = 0.2f, FadeInTime = 0.3f;
constexpr float Slack = 1;  // of the tracks, for a script that is late

constexpr float StopsShortBy = 0.5f;  // a creature that is sent somewhere
constexpr int   MarkSlot     = RtcActorSlots - 1;

}  // namespace

Scene::Scene(Level& level, std::string name, Mode mode)
    : Stage(&level), Own(level.AddFile("RTC/" + name + ".DPC")), Name(std::move(name)), Kind(mode)
{
}

Scene::Scene(Bundle& file, std::string name) : Own(file), Name(std::move(name)) {}

// ---- Who takes part ------------------------------------------------------------------------------------------------

Actor Scene::AddRole(const Role& role)
{
    Roles.push_back(role);
    return { Roles.size() - 1 };
}

Actor Scene::CastHero(const std::string& character)
{
    return AddRole({ .Track = { .Name = character }, .Idle = character + "_ANIM" + std::to_string(Anim::Wait) });
}

Actor Scene::Cast(const std::string& name)
{
    return AddRole({ .Track = { .Name = name } });
}

Actor Scene::Cast(Spot thing)
{
    return AddRole({ .Track        = { .Name = thing->OwnName, .MapName = thing->Name },
                     .IsTracked    = true,
                     .Start        = thing->Position,
                     .StartHeading = HeadingOf(thing->Rotation.RotateVec3(K_ForwardAxis)) });
}

Actor Scene::Bring(const std::string& object, const Vec3f& place, float heading, const std::string& animation)
{
    const std::string node = MakeName(object);
    writer::AddNodes(Own.File,
                     { .Name = node, .Object = object, .Flags = Own.GetNodeFlags(object) | (Stage ? Stage->GetNodeFlags(object) : 0) });
    return AddRole({ .Track     = { .Name = node, .Node = node, .Parent = Stage ? "SUB_ROOT" : "", .Geometry = object, .Anim = animation },
                     .IsTracked = true,
                     .Start     = place,
                     .StartHeading = heading });
}

// ---- What they do --------------------------------------------------------------------------------------------------

Vec3f Scene::Role::GetPlace(float time) const
{
    Vec3f place = Start;
    for (const Step& step : Steps) {
        if (time < step.Begin)
            break;
        const float share = time >= step.End ? 1 : (time - step.Begin) / (step.End - step.Begin);
        place             = Vec3f::Lerp(place, step.To, share) + K_UpAxis * (4 * step.Leap * share * (1 - share));
    }
    return place;
}

float Scene::Role::GetHeading(float time) const
{
    float heading = StartHeading;
    for (const Turn& turn : Turns)
        if (time >= turn.Begin)
            heading += std::remainder(turn.To - heading, 2 * K_Pi) * (time >= turn.End ? 1 : Smooth(turn.Begin, turn.End, time));
    return heading;
}

std::string Scene::AddMark(const Vec3f& place, float heading)
{
    const std::string mark = MakeName("MARK");
    writer::AddNodes(Own.File, { .Name = mark, .Position = place, .Rotation = TurnedTo(heading) });
    Film.Cast.push_back({ .Name = mark, .Node = mark });
    Script("DEFINE " + mark + " " + std::to_string(MarkSlot));
    return mark;
}

void Scene::TellPlace(Actor who, const Vec3f& place, float heading)
{
    Lines.push_back({ Now, "POSPERSO_B " + Roles[who.Index].Track.Name + " " + AddMark(place, heading), static_cast<int>(who.Index) });
}

/// Who walks is the game's: it would go on to move him, and to play the animations of his walk.
void Scene::EndWalk(Actor who)
{
    if (std::exchange(Roles[who.Index].IsWalking, false))
        Lines.push_back({ Now, "WAITGOTO_B " + Roles[who.Index].Track.Name, static_cast<int>(who.Index) });
}

void Scene::Turn(Role& role, const Vec3f& way)
{
    if (way.x != 0 || way.z != 0)
        role.Turns.push_back({ Now, Now + TurnTime, HeadingOf(way) });
}

Scene& Scene::Place(Actor who, const Vec3f& place, float heading)
{
    EndWalk(who);
    Role& role    = Roles[who.Index];
    role.IsPlaced = true;
    role.Steps.push_back({ Now, Now, place, 0 });
    role.Turns.push_back({ Now, Now, heading });
    TellPlace(who, place, heading);
    return *this;
}

Scene& Scene::Walk(Actor who, const Vec3f& to, float speed)
{
    Role& role = Roles[who.Index];
    Vec3f way  = to - role.GetPlace(Now);
    way.y      = 0;
    way.SafeNormalize();
    Turn(role, way);
    role.Steps.push_back({ Now, Now, to, 0 });
    role.IsTracked = false;
    role.IsPlaced = role.IsWalking = true;
    return Script("GOTO " + role.Track.Name + " " + AddMark(to + way * StopsShortBy) + " " + std::to_string(std::lround(speed * 100)));
}

Scene& Scene::Move(Actor who, const Vec3f& to, float seconds, float leap)
{
    Role& role = Roles[who.Index];
    Turn(role, to - role.GetPlace(Now));
    role.Steps.push_back({ Now, Now + seconds, to, leap });
    return *this;
}

Scene& Scene::Face(Actor who, const Vec3f& place)
{
    Role& role = Roles[who.Index];
    Turn(role, place - role.GetPlace(Now));
    return Script("ORIENTCHAR " + role.Track.Name + " " + AddMark(place));
}

Scene& Scene::Play(Actor who, const writer::Animation& animation)
{
    const std::string name = MakeName("ANIM");
    writer::AddAnimation(Own.File, name, animation);
    return Play(who, name);
}

Scene& Scene::Play(Actor who, const std::string& animation)
{
    EndWalk(who);
    Role& role = Roles[who.Index];
    if (Now == 0)
        role.Idle.clear();
    Film.ScriptAnims.push_back(animation);
    return Script("PLAYANIM " + role.Track.Name + " " + std::to_string(Film.ScriptAnims.size()));
}

Scene& Scene::Hide(Actor who)
{
    writer::Rtc::Actor& track = Roles[who.Index].Track;
    if (track.Node.empty())
        return Script("HIDE " + track.Name);
    track.Messages.push_back({ Now, MsgLeaveWorld });
    return *this;
}

Scene& Scene::Show(Actor who)
{
    writer::Rtc::Actor& track = Roles[who.Index].Track;
    if (track.Node.empty())
        return Script("UNHIDE " + track.Name);
    track.Messages.push_back({ Now, MsgEnterWorld });
    return *this;
}

Scene& Scene::StartMotion(Actor node)
{
    return Script("STARTKEYFRAME " + Roles[node.Index].Track.Name);
}

// ---- What is seen and heard ----------------------------------------------------------------------------------------

Scene& Scene::Shot(const std::vector<View>& way, float seconds)
{
    constexpr float nearest = 0.03f;

    const auto follow = [&](Vec3f View::*point) {
        const int            last = static_cast<int>(way.size()) - 1, steps = last > 1 ? 8 : 1;
        const auto           at = [&](int view) { return way[static_cast<size_t>(std::clamp(view, 0, last))].*point; };
        writer::Curve<Vec3f> curve;
        for (int key = 0; key <= last * steps; ++key) {
            const int   view  = std::min(key / steps, last - 1);
            const float share = static_cast<float>(key - view * steps) / static_cast<float>(steps);
            // Past each view along the line between its neighbours.
            const Vec3f a = at(view), b = at(view + 1), out = (b - at(view - 1)) * 0.5f, in = (at(view + 2) - a) * 0.5f;
            const float bend = last > 1 ? share * (1 - share) : 0, ease = last > 1 ? share * share * (3 - 2 * share) : share;
            curve.push_back({ Now + seconds * static_cast<float>(key) / static_cast<float>(last * steps),
                              Vec3f::Lerp(a, b, ease) + (out * (1 - share) - in * share) * bend });
        }
        return curve;
    };

    const std::string camera = MakeName("CAMERA"), lens = camera + "_LENS", aim = camera + "_AIM";
    writer::AddNodes(Own.File, { .Name = aim });
    writer::AddNodes(Own.File, { .Name = camera, .Object = lens });
    writer::AddCamera(Own.File, lens, { .Target = aim });
    Film.Cast.push_back({ .Name = aim, .Node = aim, .Position = follow(&View::Aim) });
    Film.Cast.push_back({ .Name = camera, .Node = camera, .Position = follow(&View::Eye), .IsCamera = true, .Near = { { 0, nearest } } });
    Film.Messages.push_back({ Now, MsgCamera, 0u, 0, 0, camera });
    return *this;
}

Scene& Scene::Sound(const writer::Sound& sound, float loudness)
{
    const std::string name   = MakeName("SOUND");
    writer::Sound     scaled = sound;
    for (float& sample : scaled.Samples)
        sample *= loudness;
    writer::AddSound(Own.File, name, scaled);
    Film.Messages.push_back({ Now, MsgStartSound, name });
    return *this;
}

Scene& Scene::Script(const std::string& line)
{
    Lines.push_back({ Now, line });
    return *this;
}

// ---- Time ----------------------------------------------------------------------------------------------------------

void Scene::AddKey(float time, int id, uint32_t argument)
{
    Film.Messages.push_back({ std::max(time, BesideScript), id, argument });
}

Scene& Scene::Wait(float seconds)
{
    Now += seconds;
    return *this;
}

Scene& Scene::Say(int text, float seconds)
{
    return SayOver(text, seconds).Wait(seconds);
}

Scene& Scene::SayOver(int text, float seconds)
{
    AddKey(Now, MsgDialogue, static_cast<uint32_t>(text));
    AddKey(Now + seconds - Frame, MsgRtcClearText);
    return *this;
}

Scene& Scene::FadeOut()
{
    AddKey(Now, MsgRtcFade, static_cast<uint32_t>(RtcFade::ToBlack));
    return Wait(FadeOutTime);
}

Scene& Scene::FadeIn()
{
    AddKey(Now, MsgRtcFade, static_cast<uint32_t>(RtcFade::FromBlack));
    return Wait(FadeInTime);
}

// ---- The file ------------------------------------------------------------------------------------------------------

void Scene::Compile(const std::string& line, float time)
{
    std::istringstream             text(line);
    const std::vector<std::string> words{ std::istream_iterator<std::string>(text), {} };
    TrackMessage                   instruction;
    Compiler.CompileRtcLine(words, instruction);

    writer::Message key(time, instruction.Id, instruction.Param1, instruction.Param2, instruction.GetFloat());
    for (const std::string& word : words)
        if (K_NameCrc(word) == instruction.Name)
            key.Name = word;
    Film.Messages.push_back(key);
}

/// It keeps in step with the tracks by waiting. Each command that waits costs about a frame more.
void Scene::CompileScript()
{
    for (int slot = 1; const Role& role : Roles)
        Compile("DEFINE " + role.Track.Name + " " + std::to_string(slot++));
    Compile("CHANGESMOOTHANIM 0.15");
    for (const Role& role : Roles) {
        if (role.Idle.empty() || Kind != Mode::Watched)
            continue;
        Film.ScriptAnims.push_back(role.Idle);
        Compile("PLAYANIM " + role.Track.Name + " " + std::to_string(Film.ScriptAnims.size()));
    }

    float clock = 0;
    for (const Line& line : Lines) {
        if (line.About >= 0 && Roles[static_cast<size_t>(line.About)].IsTracked)
            continue;
        if (line.Time > clock + Frame) {
            Compile("WAIT_B " + std::to_string(line.Time - clock - Frame / 2));
            clock = line.Time;
        }
        Compile(line.Text);
        clock += line.About >= 0 ? Frame : 0;
    }
}

void Scene::AddTracks(const Role& role)
{
    writer::Rtc::Actor track = role.Track;
    if (track.Node.empty() && role.Steps.empty() && role.Turns.empty())
        return;
    for (int key = 0; static_cast<float>(key - 1) * KeyStep < Film.Duration; ++key) {
        const float time = static_cast<float>(key) * KeyStep;
        track.Position.push_back({ time, role.GetPlace(time) });
        track.Rotation.push_back({ time, TurnedTo(role.GetHeading(time)) });
    }
    Film.Cast.push_back(track);
}

void Scene::Finish()
{
    const bool isWatched = Kind == Mode::Watched;
    Film.Duration        = isWatched ? Now + Slack : Now;

    // Whether it was watched or skipped, those who walked or turned end in the same place.
    for (size_t index = 0; index < Roles.size(); ++index) {
        const Role& role = Roles[index];
        if (role.IsTracked)
            AddTracks(role);
        else if (isWatched && role.IsPlaced && role.Steps.size() + role.Turns.size() > 2)
            TellPlace({ index }, role.GetPlace(Now), role.GetHeading(Film.Duration));
    }
    if (isWatched) {
        Compile("STRIP ON");
        Script("STRIP OFF").Script("ENDOFRTC");
    }
    CompileScript();
    if (isWatched)
        Compile("SKIP", Film.Duration);

    writer::AddRtc(Own.File, "DB:>RTC>" + Name + "_RTC.TRTC", Film).SetObjectName(Name);
    if (Stage)
        Stage->Declare("AddRTC % " + Name + (isWatched ? " INGAME NONE" : " INGAMEACTIVPLAYER NONE"));
}
