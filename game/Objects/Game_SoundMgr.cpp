/*
 * Shares a pool of at most 32 emitters among all sound requests. SetOwnerHandle fills the pool
 * once, the play calls choose an emitter through FindEmitter, and Update runs each one and resets
 * those that report they are done. The pool holds handles, so each loop checks that the emitter
 * still exists.
 */
#include "Objects/Game_SoundMgr.h"

#include "Games/Game_K.h"
#include "Objects/IT_SOUND.h"
#include "Objects/Running.h"

void Game_SoundMgr::SetOwnerHandle(HandleTo<Game_K> game)
{
    constexpr Name_K emitterName = K_NameCrc("IT_SOUND");

    ObjectGame_K::SetOwnerHandle(game);
    // With a filled pool or no game there is nothing to make, only to silence.
    if (!Emitters.IsEmpty() || !game)
        return Reset();

    while (Emitters.GetCount() < EmitterCount) {
        // The first object that can't be made as an IT_SOUND ends the filling, and the pool stays
        // smaller.
        auto* const emitter = dynamic_cast<IT_SOUND*>(game->AddObject(emitterName, emitterName, nullptr, NodeFlag::InQueries, {}).Get());
        if (!emitter)
            return;
        Emitters.Add(emitter);
        // Update below calls the emitters itself, so they neither run by themselves nor stay in
        // the world.
        SetRunning(*emitter, false);
        emitter->GetNode()->RemoveFromWorld(false);
        emitter->GetNode()->SoundNear = 0;
        emitter->SetRange(LevelSound().Range);
    }
}

void Game_SoundMgr::Reset()
{
    for (const HandleTo<IT_SOUND> emitter : Emitters)
        if (emitter)
            emitter->Reset();
}

void Game_SoundMgr::Update(float dt)
{
    for (const HandleTo<IT_SOUND> emitter : Emitters)
        if (emitter && !emitter->Update(dt))
            emitter->Reset();
}

template <class Accepts>
IT_SOUND* Game_SoundMgr::FindEmitter(Accepts accepts) const
{
    // The first match in pool order wins. The invoke lets callers pass a lambda or a member
    // function such as IsFree.
    for (const HandleTo<IT_SOUND> emitter : Emitters)
        if (emitter && std::invoke(accepts, *emitter.Get()))
            return emitter.Get();
    return nullptr;
}

void Game_SoundMgr::PlaySoundOnObject(HandleTo<Agent_K> object, const LevelSound& sound)
{
    // The range belongs to the emitter, so sounds of range 50 and 100 on one object need two.
    IT_SOUND* emitter =
        FindEmitter([&](const IT_SOUND& own) { return own.IsBoundTo(object) && !own.IsFixed() && own.GetRange() == sound.Range; });
    if (!emitter)
        emitter = FindEmitter(&IT_SOUND::IsFree);
    if (emitter)
        emitter->PlayOnObject(object, sound);
}

void Game_SoundMgr::PlaySoundAtPosition(HandleTo<Agent_K> owner, const Vec3f& position, const LevelSound& sound)
{
    // Takes a free emitter on each call, even for the same point.
    if (IT_SOUND* emitter = FindEmitter(&IT_SOUND::IsFree))
        emitter->PlayAtPosition(owner, position, sound);
}

void Game_SoundMgr::StopSoundOnObject(HandleTo<Agent_K> object, Name_K sound)
{
    // Goes through the whole pool, since one object can hold several emitters.
    for (const HandleTo<IT_SOUND> emitter : Emitters)
        if (emitter && emitter->IsBoundTo(object))
            emitter->ExpireSound(sound);
}

void Game_SoundMgr::FollowObject(HandleTo<Agent_K> object)
{
    for (const HandleTo<IT_SOUND> emitter : Emitters)
        if (emitter && emitter->IsBoundTo(object))
            emitter->RefreshFromObject();
}
