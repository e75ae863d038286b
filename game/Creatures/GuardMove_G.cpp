/*
 * Plays a guard's reaction to the player step by step, with its state in Now. React, LookAround
 * and OnPlayerCaught set that state, and Update carries it on: a catch goes before letting go,
 * that before the way back to the post, and that before looking around. The end of a look around
 * deactivates the mover and lets the idle animation go on. IsReacting goes by Elapsed, which grows
 * from the first Update after React.
 */
#include "Creatures/GuardMove_G.h"

#include "Animation/PlayAnim_K.h"
#include "Creatures/GuardAgent_G.h"
#include "Movement/MoveMaths.h"
#include "Movement/PlayerMove_G.h"
#include "Scene/Node_K.h"

#include <ranges>

namespace {

constexpr float ShortestReaction = 0.7f;  // seconds
constexpr float LookDelay        = 0.3f;

std::optional<int> FindVariantBefore(std::span<const MessageTrack::Key> keys, float time)
{
    // Goes backwards, so the latest key before the time wins, given keys in order of time: with
    // variant messages at 0, 1 and 3 seconds, time 2 takes the one at 1.
    for (const MessageTrack::Key& key : keys | std::views::reverse) {
        for (const TrackMessage& message : key.Messages) {
            if (key.Time < time && message.Id >= MsgGuardVariant0 && message.Id <= MsgGuardVariant3)
                return message.Id - MsgGuardVariant0;
        }
    }
    return {};
}

void Stand(Node_K& node, const Vec3f& place, const Quat& facing)
{
    node.SetWorldPositionRotation(place, facing);
    node.UpdateTransform();
}

}  // namespace

void GuardMove_G::Reset()
{
    Now               = {};
    Node_K* const own = Owner ? Owner->GetNode().Get() : nullptr;
    if (const auto post = std::exchange(Post, {}); post && own)
        Stand(*own, post->Place, post->Facing);
}

void GuardMove_G::React()
{
    if (IsReacting() || !Owner)
        return;
    Activate();
    const PlayAnim_K* const animPlayer = Owner->GetPlayAnim();
    Now.ReleaseTime                    = 0;
    Now.Looking = Now.Catching = false;
    // Idle time and variant are both read from the animation on layer 0, so they must be taken
    // before PlayAnim replaces it.
    Now.IdleTime               = animPlayer ? animPlayer->GetLayerTime(0) : 0;
    Now.Variant                = PickReactionVariant();
    Owner->PlayAnim(Anim::GuardReact0 + Now.Variant);
}

int GuardMove_G::PickReactionVariant() const
{
    const PlayAnim_K* const  animPlayer = Owner->GetPlayAnim();
    const Animation_K* const anim       = animPlayer ? animPlayer->GetLayer(0).Anim.Get() : nullptr;
    if (!anim)
        return 0;
    const std::span<const MessageTrack::Key> keys(anim->Bones.Keys.Messages.Keys.begin(), anim->Bones.Keys.Messages.Keys.end());
    for (const AnimNodeFrame& track : anim->Bones.Frames) {
        if (!track.Messages.IsWithin(static_cast<int>(keys.size())))
            continue;
        if (const auto variant = FindVariantBefore(keys.subspan(track.Messages.First, track.Messages.Count), animPlayer->GetLayerTime(0)))
            return *variant;
    }
    return 0;
}

float GuardMove_G::GetAnimLength(int anim) const
{
    const Animation_K* const found = Owner ? Owner->GetAnim(anim).Get() : nullptr;
    return found ? found->Duration : 0;
}

void GuardMove_G::LookAround()
{
    // Elapsed is 0 while no reaction runs, so the first test also keeps an idle guard from looking
    // around.
    if (Now.Elapsed < ShortestReaction || Now.Looking || Now.Catching)
        return;
    Now.Looking     = true;
    Now.LookStarted = false;
    Now.LookTime    = 0;
    Now.LookLeft    = GetAnimLength(Anim::GuardLook0 + Now.Variant);
}

void GuardMove_G::OnPlayerCaught(PlayerMove_G& player)
{
    Caught          = &player;
    Now.ReleaseTime = 0;
    Now.Looking = Now.Holding = false;
    Now.Catching              = true;
    Now.Variant               = 0;
    Now.GoesBack              = false;
    Now.RunsUp                = true;
    if (!Owner)
        return;
    // If it catches him again on its way back, the post it first left is kept, and not the spot
    // where it happens to be.
    if (const Node_K* const node = Owner->GetNode().Get(); node && !Post)
        Post = Stance{ node->GetWorldPosition(), node->WorldRot };
    Owner->PlayAnimNoBlend(Anim::Run);
}

void GuardMove_G::Update(float dt)
{
    Node_K* const node = Owner ? Owner->GetNode().Get() : nullptr;
    if (!node)
        return Deactivate();

    Now.Elapsed += dt;
    if (Now.Catching) {
        FollowCatch(dt);
    } else if (Now.ReleaseTime > 0) {
        Now.LookTime    = 0;
        Now.LookStarted = false;
        Now.ReleaseTime -= dt;
    } else if (Post && !ReturnToPost(dt)) {
        return;
    } else if (Now.Looking) {
        Now.LookTime += dt;
        if (Now.LookTime > LookDelay)
            return PlayLookAround(dt);
    }
    // ReleaseTime usually ends below 0, say at 0.01 less a step of 0.016, and stays there until a
    // new reaction, catch or reset. Until then the head is left alone.
    if (!Now.Holding && Now.ReleaseTime == 0)
        Now.Head.UpdateHeadLook(dt, *node, Now.Looking);
}

bool GuardMove_G::GoTo(const Vec3f& place, float distance, float speed, float dt)
{
    constexpr float turn = 12;  // of what is left of it, in a second

    Node_K&     node = *Owner->GetNode().Get();
    const Vec3f here = node.GetWorldPosition(), way{ place.x - here.x, 0, place.z - here.z };
    const float left = way.GetNorm() - distance;
    if (left <= 0)
        return true;
    // The step never exceeds what is left: from 1.55 away, with a distance of 0.55, speed 3.5 and
    // dt 0.02, it is 0.07 of 1. The height is kept.
    Stand(node, here + FlatDirection(way) * K_MinFloat(speed * dt, left),
          Quat::Slerp(node.WorldRot, Quat::FromTo(K_ForwardAxis, FlatDirection(way)), K_MinFloat(turn * dt, 1)));
    return left <= speed * dt;
}

bool GuardMove_G::ReturnToPost(float dt)
{
    constexpr float pace = 0.9f;

    if (!std::exchange(Now.GoesBack, true))
        Owner->PlayAnim(Anim::Run);
    if (!GoTo(Post->Place, 0, pace, dt))
        return false;
    // GoTo leaves the height alone and faces the guard along its way, so the exact stance is
    // restored here.
    Stand(*Owner->GetNode().Get(), Post->Place, Post->Facing);
    Owner->PlayAnim(Anim::Default);
    Post         = {};
    Now.GoesBack = false;
    return true;
}

void GuardMove_G::FollowCatch(float dt)
{
    constexpr float reach = 0.55f, haste = 3.5f;

    const PlayerMove_G* const player = Caught.Get();
    const State               state  = player ? player->GetState() : State::InvalidState;
    if (state == State::SeenByHuman) {
        if (Now.RunsUp && GoTo(player->GetPosition(), reach, haste, dt)) {
            Now.RunsUp = false;
            Owner->PlayAnim(Anim::GuardCatch);
        }
        return;
    }
    // Reached once he is no longer in SeenByHuman, which includes a player who is gone. His state
    // alone decides how long the guard holds him.
    if (!std::exchange(Now.Holding, true))
        Owner->PlayAnimNoBlend(Anim::Hold);
    if (state == State::CaughtByHuman || state == State::DeathBlur)
        return;

    Now.Holding = Now.Catching = false;
    Now.ReleaseTime            = GetAnimLength(Anim::GuardRelease);
    Now.IdleTime               = 0;
    Owner->PlayAnim(Anim::GuardRelease);
}

void GuardMove_G::PlayLookAround(float dt)
{
    // Back to 0 in each frame, so that IsReacting is false and React can break off the look around
    // if he is caught sight of again.
    Now.Elapsed       = 0;
    Now.Head.Restarts = true;
    if (std::exchange(Now.LookStarted, true))
        Now.LookLeft -= dt;
    else
        Owner->PlayAnim(Anim::GuardLook0 + Now.Variant);
    if (Now.LookLeft >= 0)
        return;

    Now.Looking = false;
    // Takes up the idle animation where React broke it off, or from its start after a catch, since
    // FollowCatch sets IdleTime to 0.
    Owner->PlaySequence({ .Anim = Owner->GetAnim(Anim::Default), .StartTime = Now.IdleTime }, 0);
    Deactivate();
}
