#pragma once

#include "Base/DynArray_K.h"
#include "Base/Maths_K.h"
#include "Games/ObjectGame_K.h"

class IT_SOUND;

/// A sound of the level's own set, that of the library object "IT_SOUND".
struct LevelSound {
    Name_K Sound   = 0;
    float  Volume  = 1;
    float  Pitch   = 1;
    bool   FadeIn  = false;
    bool   Restart = true;  ///< from its beginning, when it plays already
    float  Range   = 100;   ///< not heard beyond it
};

/// Plays sounds that travel with an object or stay at a point, through a fixed pool of unseen emitters.
///
/// A sound lives as long as somebody keeps asking for it: half a second after the last call it begins to fade.
/// With no emitter free it isn't heard.
class Game_SoundMgr : public ObjectGame_K {
public:
    static constexpr int EmitterCount = 32;

    void SetOwnerHandle(HandleTo<Game_K> game) override;
    void Reset() override;
    void Update(float dt) override;

    void PlaySoundOnObject(HandleTo<Agent_K> object, const LevelSound& sound);
    void PlaySoundAtPosition(HandleTo<Agent_K> owner, const Vec3f& position, const LevelSound& sound);
    void StopSoundOnObject(HandleTo<Agent_K> object, Name_K sound);
    /// Once a frame by whoever moves the object.
    void FollowObject(HandleTo<Agent_K> object);

private:
    template <class Accepts>
    IT_SOUND* FindEmitter(Accepts accepts) const;

    DynArray_K<HandleTo<IT_SOUND>, 8> Emitters;
};
