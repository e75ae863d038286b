// An enemy that is lured: what bars its way, and how it charges into that, or only makes believe.

#include "Missions/Mission_Switch.h"

#include "Camera/CameraMove_G.h"
#include "Creatures/Enemies_G.h"
#include "Creatures/Player_G.h"
#include "Flow/Defines.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/Fade.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Movement/MoveMaths.h"
#include "Movement/OrderQueue.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/GameParticleMgr_G.h"
#include "Objects/IT_Break.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "Vocabulary/MissionRules.h"
#include "Vocabulary/Names.h"

namespace {

CreaturesMove_G* GetMoverOf(const Agent_K* enemy)
{
    return enemy ? static_cast<const Enemies_G*>(enemy)->GetCreatureMover() : nullptr;
}

}  // namespace

DynArray_K<const IT_Break*> Mission_Switch::FindBarriers() const
{
    DynArray_K<const IT_Break*> barriers;
    if (const Node_K* const links = FindSonNamed(K_NameCrc("BARRIER")))
        for (const Node_K* const node : MissionVolumeAgent_G::GetLinkedNodes(static_cast<const CollisionVol_K&>(*links->Object)))
            if (const auto* const barrier = dynamic_cast<const IT_Break*>(node->AgentHdl.Get()))
                barriers.Add(barrier);
    return barriers;
}

int Mission_Switch::CountBroken() const
{
    return static_cast<int>(std::ranges::count_if(FindBarriers(), &IT_Break::IsBroken));
}

/// Each time he comes from elsewhere.
void Mission_Switch::OnObjectBroken(IT_Break& object)
{
    const std::optional<int> words = GetWordsNow();
    if (!words || !IsStarted() || std::ranges::count(FindBarriers(), &object) == 0)
        return;
    Crash.HasBurst = true;
    ScriptMgr().Hud->ShowTask(*words);
    Node_K* const runUp = FindSonNamed(K_NameCrc("RUNUP"), CountBroken() - 1);
    if (CreaturesMove_G* const enemy = GetMoverOf(GetFirstEnemy()); enemy && runUp) {
        enemy->Orders->Run.AnchorNode = runUp;
        enemy->Orders->RestartOrders();
    }
}

void Mission_Switch::WatchCharge(CreaturesMove_G& hero, float dt)
{
    constexpr float seconds = 4;

    CreaturesMove_G* const enemy = Wanted.What == Goal::LureFirstEnemy ? GetMoverOf(GetFirstEnemy()) : nullptr;
    const bool             skids = enemy && enemy->AnimId == Anim::ChargeSlide;
    if (enemy && !HasFeinted)
        Feint(*enemy, hero);
    if (enemy)
        ShowCrash(*enemy, hero, dt);
    ReadsOn = K_MaxFloat(ReadsOn - dt, 0);
    // The way back to his place was time enough for the hero.
    if (enemy && ReadsOn <= 0 && enemy->GetState() == State::Wait && enemy->MoveFlags.Has(MoveFlag::Noticed)
        && !enemy->Orders->Run.NeedsRunUp)
        hero.AsPlayerMove()->EnemyGraceTime = 0;
    if (std::exchange(IsSkidding, skids) && !skids)
        if (const std::optional<DefineLine> missed = GetAgentDefine(GetVolumeNode(), Rule::MissedText))
            ScriptMgr().Hud->ShowNotice(missed->Int(), seconds);
}

/// When he misses the hero, his run into what bars his way is seen from behind him, on the side where the hero isn't. There he lies for a
/// while. Once nothing is left of it, one sees him run in.
void Mission_Switch::ShowCrash(CreaturesMove_G& enemy, CreaturesMove_G& hero, float dt)
{
    constexpr float longest = 1.5f, lies = 1.2f, opening = 0.1f, closing = 0.2f;  // seconds
    constexpr float lens = 1.2f, shake = 0.25f, struck = 0.2f, horns = 0.35f;
    constexpr Vec3f chest{ 0, 0.15f, 0 };

    CameraMove_G* const camera = CameraMove_G::OfPlayer(ScriptMgr().GetFirstGame(), 0);
    if (!camera)
        return;
    if (Crash.Lasts <= 0) {
        const Vec3f ahead = enemy.GetForwardXZ(), right = ahead.Cross(K_UpAxis), toHero = hero.GetPosition() - enemy.GetPosition();
        const bool  isHeroStruck           = toHero.DotProduct(ahead) > 0 && std::abs(toHero.DotProduct(right)) < struck;
        const std::optional<Vec3f> barrier = Crash.HasBurst ? enemy.GetPosition() + ahead * horns : FindBarrierBefore(enemy);
        if (!barrier || (isHeroStruck && !Crash.HasBurst))
            return;
        const float side = std::copysign(1.0f, -toHero.DotProduct(right));
        Crash.Lasts      = longest;
        Crash.Eye        = *barrier - ahead * 1.1f + right * (side * 0.95f) + K_UpAxis * 0.5f;
        Fade::OpenBands(opening);
    }
    if (std::exchange(Crash.HasBurst, false)) {
        Crash.Lasts = lies;
        enemy.ForceState(State::Dazed);
        camera->SendCommand(CameraOrder::Shake, { .ShakeStrength = shake });
        if (GameParticleMgr_G* const particles = ScriptMgr().Particles.Get())
            particles->PlayEffect(Fx::Cheer, hero.GetCreatureNode(), true, nullptr, Bone::Head, hero.GetSkeleton());
    }
    camera->ShowFrom(Crash.Eye, enemy.GetPosition() + chest, lens);
    hero.TurnToward(enemy.GetPosition());
    if ((Crash.Lasts -= dt) > 0)
        return;
    camera->SendCommand(CameraOrder::FollowPlayer, { .Snap = true });
    Fade::CloseBands(closing);
}

/// Where he is about to run into it, or through where it was.
std::optional<Vec3f> Mission_Switch::FindBarrierBefore(const CreaturesMove_G& enemy) const
{
    constexpr float near = 0.85f, broad = 0.62f;

    if (enemy.GetState() != State::AttackCharge || enemy.AnimId != Anim::Charge)
        return {};
    const DynArray_K<const IT_Break*> barriers = FindBarriers();
    const bool                        isOpen   = CountBroken() == barriers.GetCount();
    for (const IT_Break* const barrier : barriers) {
        const Vec3f way   = Flat(barrier->GetNode()->GetWorldPosition() - enemy.GetPosition());
        const float ahead = way.DotProduct(enemy.GetForwardXZ());
        if (barrier->IsBroken() == isOpen && ahead > 0 && ahead < near && (way - enemy.GetForwardXZ() * ahead).GetNorm() < broad)
            return enemy.GetPosition() + enemy.GetForwardXZ() * ahead;
    }
    return {};
}

/// He rears up as always, and laughs at whoever stood there to lure him, and who may read in peace that he only pretended.
void Mission_Switch::Feint(CreaturesMove_G& enemy, CreaturesMove_G& hero)
{
    constexpr float rearedUp = 1.1f, seconds = 3;
    constexpr float there = 0.4f;

    const std::optional<DefineLine> text = GetAgentDefine(GetVolumeNode(), Rule::FeintText);
    if (!text || CountBroken() < FindBarriers().GetCount())
        return;
    if (const Node_K* const bait = FindSonNamed(K_NameCrc("BAIT")); bait && enemy.GetState() != State::AttackCharge)
        IsAtBait = (hero.GetPosition() - bait->GetWorldPosition()).GetNormXZ() < there;
    if (!IsAtBait || enemy.GetState() != State::AttackCharge || enemy.GetStateTime() < rearedUp)
        return;
    HasFeinted = true;
    ReadsOn = hero.AsPlayerMove()->EnemyGraceTime = seconds;
    enemy.ForceState(State::AttackSuccess);
    ScriptMgr().Hud->ShowNotice(text->Int(), seconds);
}
