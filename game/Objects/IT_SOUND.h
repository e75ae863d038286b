#pragma once

#include "Agents/Agent_K.h"
#include "Objects/Game_SoundMgr.h"

/// One sound of an emitter.
struct SoundChannel {
    static constexpr float NotSent = -1;

    Name_K Sound      = 0;
    float  Volume     = 1;
    float  Pitch      = 1;
    float  Age        = 0;  ///< seconds since it was last asked for
    float  Fade       = 1;  ///< rises to 1 within a second
    float  SentVolume = NotSent;
    float  SentPitch  = NotSent;
};

/// An emitter of the level's sound manager: carries the sounds of one object or one point, each time a little
/// different in pitch and volume, and shifts them as the object passes the first player.
class IT_SOUND : public AgentClassOf<IT_SOUND, Agent_K> {
public:
    void Init() override;
    void Reset() override;  ///< its channels stay
    void SetNode(HandleTo<Node_K> node) override;

    void PlayOnObject(HandleTo<Agent_K> object, const LevelSound& sound);
    void PlayAtPosition(HandleTo<Agent_K> owner, const Vec3f& position, const LevelSound& sound);
    void ExpireSound(Name_K sound);  ///< the next update stops it
    void RefreshFromObject();
    /// False in the frame in which its last sound ends.
    bool Update(float dt);

    void  SetRange(float range);
    float GetRange() const { return Range; }
    bool  IsFree() const { return Channels.IsEmpty(); }
    bool  IsFixed() const { return Fixed; }
    bool  IsBoundTo(HandleTo<Agent_K> object) const { return object && object == BoundObject; }

    const DynArray_K<SoundChannel, 8>& GetChannels() const { return Channels; }

private:
    void Unbind();
    void DrawVariations();
    void Play(HandleTo<Agent_K> object, const Vec3f& position, bool fixed, const LevelSound& sound);
    void ApplyChannel(SoundChannel& channel);
    void UpdateChannels(float dt);
    void UpdateDoppler(float dt);
    void MoveNode();

    DynArray_K<SoundChannel, 8> Channels;
    HandleTo<Agent_K>           BoundObject;
    float                       Range = 0;
    bool                        Fixed = false;  ///< stays at its point, wherever the object goes

    Vec3f Position;
    Vec3f PreviousPosition;
    Vec3f Velocity;             ///< guessed from its moves
    float MoveTime    = 0;      ///< seconds since the object last told its place
    bool  Moved       = false;  ///< it did in this frame
    bool  HasPrevious = false;

    float Doppler         = 1;
    float PitchVariation  = 1;
    float VolumeVariation = 1;
};
