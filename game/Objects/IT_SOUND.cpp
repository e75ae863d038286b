/*
 * Keeps the sounds of one object or one point going for as long as they are asked for, then fades
 * and stops them. A request ends in Play, which binds the object, moves the node and renews a
 * channel; Update ages the channels and drops the expired ones. Update also guesses a velocity
 * from the changes of position and turns it into a Doppler factor, which ApplyChannel multiplies
 * into the pitch. RefreshFromObject belongs before Update in a frame, as Update clears the Moved
 * mark that it and Play set.
 */
#include "Objects/IT_SOUND.h"

#include "Base/Random_K.h"
#include "Creatures/Player_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Scene/Node_K.h"
#include "Scene/Object_K.h"

namespace {

// Seconds after a sound was last asked for.
constexpr float FadesAfter = 0.5f;
constexpr float EndsAfter  = 1.5f;

// Units a second.
constexpr float SpeedOfSound = 300;
constexpr float LeapSpeed    = 100;  ///< what is faster was put elsewhere

}  // namespace

void IT_SOUND::Init()
{
    Agent_K::Init();
    DrawVariations();
    AgentFlags.Set(AgentFlag::SoundSetOfNode);
}

void IT_SOUND::Reset()
{
    Agent_K::Reset();
    Unbind();
    DrawVariations();
}

void IT_SOUND::SetNode(HandleTo<Node_K> node)
{
    Agent_K::SetNode(node);
    if (node && node->Object)
        node->Object->Flags.Set({ ObjectFlag::NotInDisplay, ObjectFlag::NotInCollision });
}

void IT_SOUND::Unbind()
{
    BoundObject = {};
    Fixed = Moved = HasPrevious = false;
    Velocity                    = {};
    MoveTime                    = 0;
    Doppler                     = 1;
}

void IT_SOUND::DrawVariations()
{
    constexpr float lowestPitch = 0.9f, leastVolume = 0.8f, spread = 0.2f;

    // With K_Rand between 0 and 1, the pitch factor lies between 0.9 and 1.1 and the volume factor
    // between 0.8 and 1.
    PitchVariation  = lowestPitch + spread * K_Rand();
    VolumeVariation = leastVolume + spread * K_Rand();
}

void IT_SOUND::SetRange(float range)
{
    Range = range;
    if (Node)
        Node->SoundFar = range;
}

// ---- Playing -------------------------------------------------------------------------------------------------------

void IT_SOUND::PlayOnObject(HandleTo<Agent_K> object, const LevelSound& sound)
{
    if (object && object->GetNode())
        Play(object, object->GetNode()->GetWorldPosition(), false, sound);
}

void IT_SOUND::PlayAtPosition(HandleTo<Agent_K> owner, const Vec3f& position, const LevelSound& sound)
{
    if (owner)
        Play(owner, position, true, sound);
}

void IT_SOUND::Play(HandleTo<Agent_K> object, const Vec3f& position, bool fixed, const LevelSound& sound)
{
    // A new object must not inherit the velocity and previous position of the last one, or the
    // change would look like a very fast move.
    if (object != BoundObject)
        Unbind();
    BoundObject = object;
    Fixed       = fixed;
    Position    = position;
    Moved       = true;
    MoveNode();
    SetRange(sound.Range);

    SoundChannel* channel = std::ranges::find(Channels, sound.Sound, &SoundChannel::Sound);
    const bool    isNew   = channel == Channels.end();
    // Add can move the array, so the pointer is taken from the returned index afterwards.
    if (isNew)
        channel = &Channels[Channels.Add({})];
    // Read before the channel is overwritten: a sound that has faded in to 0.4 goes on from there
    // when it is asked for again.
    float fade = channel->Fade;
    if (isNew || sound.Restart) {
        if (IsSoundPlaying(sound.Sound))
            StopSound(sound.Sound);
        PlaySound(sound.Sound, SoundInWorld);
        fade = sound.FadeIn ? 0 : 1;
    }
    *channel = { .Sound = sound.Sound, .Volume = sound.Volume, .Pitch = sound.Pitch, .Fade = fade };
    // The renewed channel has age 0 and its sent values are NotSent, so volume and pitch are sent
    // again here even if they are the same as before.
    ApplyChannel(*channel);
}

void IT_SOUND::ExpireSound(Name_K sound)
{
    for (SoundChannel& channel : Channels)
        if (channel.Sound == sound)
            channel.Age = 2 * EndsAfter;
}

void IT_SOUND::ApplyChannel(SoundChannel& channel)
{
    // Full volume up to an age of 0.5, then down to silence at 1.5: an age of 1 gives (1.5 - 1) /
    // (1.5 - 0.5) = 0.5.
    const float fadeOut = K_Clamp((EndsAfter - channel.Age) / (EndsAfter - FadesAfter), 0, 1);
    const float volume  = channel.Fade * fadeOut * channel.Volume * VolumeVariation;
    const float pitch   = channel.Pitch * Doppler * PitchVariation;
    if (std::exchange(channel.SentVolume, volume) != volume)
        SetSoundVolume(channel.Sound, volume);
    if (std::exchange(channel.SentPitch, pitch) != pitch)
        SetSoundPitch(channel.Sound, pitch);
}

// ---- The frame -----------------------------------------------------------------------------------------------------

void IT_SOUND::RefreshFromObject()
{
    // A position that Play gave since the last update stands and isn't read again.
    if (std::exchange(Moved, true))
        return;
    if (!Fixed && BoundObject && BoundObject->GetNode())
        Position = BoundObject->GetNode()->GetWorldPosition();
}

bool IT_SOUND::Update(float dt)
{
    if (Channels.IsEmpty())
        return true;
    UpdateChannels(dt);
    if (Channels.IsEmpty()) {
        // Reported once: the next call finds no channels at the top and returns true.
        Unbind();
        return false;
    }

    MoveTime += dt;
    if (Moved && HasPrevious) {
        Velocity = (Position - PreviousPosition) * K_InverseOrZero(MoveTime);
        UpdateDoppler(dt);
    } else {
        // Without news from its object the emitter glides on at the last velocity.
        if (BoundObject)
            Position += Velocity * dt;
        Doppler = 1;
    }
    if (!HasPrevious || Position.IsNotEqual(PreviousPosition)) {
        PreviousPosition = Position;
        MoveNode();
    }
    if (std::exchange(Moved, false))
        MoveTime = 0;
    HasPrevious = true;
    return true;
}

void IT_SOUND::UpdateChannels(float dt)
{
    for (int i = 0; i < Channels.GetCount();) {
        SoundChannel& channel = Channels[i];
        // Unless ExpireSound has raised the age, the volume has already faded to 0 by now. After
        // the removal another channel may stand at this index, so i stays.
        if (channel.Age > EndsAfter) {
            StopSound(channel.Sound);
            Channels.Remove(i);
            continue;
        }
        ApplyChannel(channel);
        channel.Age += dt;
        channel.Fade = K_MinFloat(channel.Fade + dt, 1);
        ++i;
    }
}

void IT_SOUND::UpdateDoppler(float dt)
{
    constexpr float smoothing = 1.5f;

    // A leap says nothing about speed, so the factor returns to 1 at once instead of being damped.
    if (Velocity.GetNorm() > LeapSpeed) {
        Doppler = 1;
        return;
    }
    float                 wanted = 1;
    const Player_G* const player = Friends_G::GetPlayer(0);
    if (const CreaturesMove_G* listener = player ? player->GetCreatureMover() : nullptr) {
        const float approach = (Velocity - listener->Heading).DotProduct((listener->GetPosition() - Position).Normalize());
        // Coming closer is positive: at 30 units a second the factor is 300 / 270 = 1.11, and
        // going away at 30 it is 300 / 330 = 0.91. The bound keeps the divisor above 0.
        if (std::abs(approach) < SpeedOfSound)
            wanted = SpeedOfSound / (SpeedOfSound - approach);
    }
    Doppler = DampFloatLinear(Doppler, wanted, smoothing, dt);
}

void IT_SOUND::MoveNode()
{
    if (!Node)
        return;
    Node->SetWorldPosition(Position);
    Node->UpdateTransform();
}
