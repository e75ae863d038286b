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
#include "Services/InputState.h"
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
    HasButted      = false;
    ScriptMgr().Hud->ShowTask(*words);
    Node_K* const runUp = FindSonNamed(K_NameCrc("RUNUP"), CountBroken() - 1);
    if (CreaturesMove_G* const enemy = GetMoverOf(GetFirstEnemy()); enemy && runUp) {
        enemy->Orders->Run.AnchorNode = runUp;
        enemy->Orders->RestartOrders();
    }
}

void Mission_Switch::WatchCharge(CreaturesMove_G& hero, float dt)
{
    CreaturesMove_G* const enemy = Wanted.What == Goal::LureFirstEnemy ? GetMoverOf(GetFirstEnemy()) : nullptr;
    const bool             skids = enemy && enemy->AnimId == Anim::ChargeSlide;
    ReadsOn                      = K_MaxFloat(ReadsOn - dt, 0);
    if (enemy) {
        WatchBait(*enemy, hero);
        Feint(*enemy, hero);
        RunOn(*enemy, hero);
        ShowCrash(*enemy, hero, dt);
        ComeAtOnce(*enemy, hero, dt);
        GiveTime(*enemy, hero, dt);
    }
    if (std::exchange(IsSkidding, skids) && !skids && LiesFor <= 0)
        TellWhyNot(HasWaited ? Missed::LeftTooSoon : Missed::WasElsewhere);
    const bool butts = enemy && enemy->GetState() == State::AttackChargeImpact && enemy->AttackHitTime > 0;
    if (std::exchange(IsButting, butts) && !butts && ReadsOn <= 0) {
        const bool isScared = !std::exchange(HasButted, true) && CountBroken() < FindBarriers().GetCount();
        TellWhyNot(IsAtBait ? Missed::WasTooLate : HasWaited ? Missed::LeftTooSoon : Missed::WasStruckElsewhere, isScared);
    }
}

/// To get to the bait before the next charge. The first ones are the easiest: until something has burst it rears up for longer, and once
/// nothing is left, for less. Before that, whoever is too late for the first time, or since something has burst, is thrown back unhurt.
void Mission_Switch::GiveTime(CreaturesMove_G& enemy, CreaturesMove_G& hero, float dt)
{
    constexpr float moment = 0.1f, longer = 1, shorter = 0.2f;  // seconds

    const int  broken   = CountBroken();
    const bool isBarred = broken < FindBarriers().GetCount(), isFirst = isBarred && broken == 0, isLast = !isBarred && broken > 0;
    enemy.Orders->Run.RearsLonger = isFirst ? longer : isLast ? -shorter : 0;
    enemy.Orders->Run.IsHarmless  = isBarred && !HasButted && GetAgentDefine(GetVolumeNode(), Rule::MissedText);
    if (enemy.GetState() == State::AttackCharge || Crash.Lasts > 0)
        TimeToGetThere = WayToBait;
    float& grace = hero.AsPlayerMove()->EnemyGraceTime;
    if (enemy.IsInStates(State::AttackCharge, State::AttackChargeImpact)) {
        grace = 0;  // he has been warned, and it doesn't stop before him
        return;
    }
    const bool hasBait = FindSonNamed(K_NameCrc("BAIT"));
    const bool isReady =
        ReadsOn <= 0 && enemy.GetState() == State::Wait && enemy.MoveFlags.Has(MoveFlag::Noticed) && !enemy.Orders->Run.NeedsRunUp;
    if (isReady && (!hasBait || (TimeToGetThere -= dt) <= 0))
        grace = 0;
    else if (hasBait)
        grace = K_MaxFloat(grace, moment);
}

void Mission_Switch::TellWhyNot(Missed how, bool isScared) const
{
    constexpr float seconds = 4;

    const int                       text  = static_cast<int>(how);
    const std::optional<DefineLine> scare = GetAgentDefine(GetVolumeNode(), Rule::ScareText);
    if (scare && isScared && how == Missed::WasTooLate)
        ScriptMgr().Hud->ShowNotice(scare->Int(), seconds);
    else if (const std::optional<DefineLine> missed = GetAgentDefine(GetVolumeNode(), Rule::MissedText); missed && missed->Has(text))
        ScriptMgr().Hud->ShowNotice(missed->Int(text), seconds);
}

/// There, or between it and what bars the way.
bool Mission_Switch::IsByBait(const CreaturesMove_G& enemy, const CreaturesMove_G& hero, float there) const
{
    const Node_K* const bait = FindSonNamed(K_NameCrc("BAIT"));
    if (!bait)
        return false;
    const Vec3f place = bait->GetWorldPosition(), toGoal = Flat(FindGoalOfCharge(enemy).value_or(place) - place);
    const float along = (hero.GetPosition() - place).DotProduct(toGoal) * K_InverseOrZero(toGoal.GetNorm2());
    return (hero.GetPosition() - place - toGoal * K_Clamp(along, 0, 1)).GetNormXZ() < there;
}

/// Until he rears up, he follows the hero with his eyes.
void Mission_Switch::WatchBait(const CreaturesMove_G& enemy, const CreaturesMove_G& hero)
{
    constexpr float there = 0.4f, begins = 0.1f, rearsUp = 0.65f;

    if (!FindSonNamed(K_NameCrc("BAIT")) || enemy.GetState() != State::AttackCharge || enemy.GetStateTime() > rearsUp)
        return;
    IsAtBait = MeansIt || IsByBait(enemy, hero, there);
    if (enemy.GetStateTime() < begins)
        HasWaited = IsAtBait;
}

/// Who stood at the bait and stepped aside has won this charge, wherever it came from.
void Mission_Switch::RunOn(CreaturesMove_G& enemy, const CreaturesMove_G& hero) const
{
    constexpr float horns = 0.1f, near = 0.4f, broad = 0.3f;

    if (!IsAtBait || enemy.GetState() != State::AttackCharge || enemy.AnimId != Anim::Charge)
        return;
    const Vec3f ahead = enemy.GetForwardXZ(), way = Flat(hero.GetPosition() - enemy.GetPosition());
    const float along = way.DotProduct(ahead);
    auto&       run   = enemy.Orders->Run;
    run.HasMissed |= along < horns || (along < near && (way - ahead * along).GetNorm() > broad);
    run.ChargesOnTo = run.HasMissed ? FindGoalOfCharge(enemy) : enemy.GetPosition() + ahead;
}

/// The next thing that bars his way, or where that leads to, until he is there.
std::optional<Vec3f> Mission_Switch::FindGoalOfCharge(const CreaturesMove_G& enemy) const
{
    for (const IT_Break* const barrier : FindBarriers())
        if (!barrier->IsBroken())
            return barrier->GetNode()->GetWorldPosition();
    const Node_K* const end = GetEndNode();
    return end && !IsInBoxOf(*end, enemy.GetPosition()) ? std::optional(end->GetWorldPosition()) : std::nullopt;
}

/// Who stands at the bait needn't wait until it has bellowed, or is back in its place: only for room to run.
void Mission_Switch::ComeAtOnce(CreaturesMove_G& enemy, const CreaturesMove_G& hero, float dt)
{
    constexpr float there = 0.32f, room = 0.9f, patience = 0.4f;  // the last one in seconds

    const std::optional<Vec3f> goal = FindGoalOfCharge(enemy);
    const bool stands               = hero.RawStick.IsEqual({}) && IsByBait(enemy, hero, there);  // who only runs through has it behind him
    AwaitsIt                        = stands && Crash.Lasts <= 0 ? AwaitsIt + dt : 0;
    if (AwaitsIt < patience || ReadsOn > 0 || !goal || !(enemy.IsInStates(State::Wait, State::Run) || enemy.GetState() == State::Notice))
        return;
    const Vec3f way = Flat(hero.GetPosition() - enemy.GetPosition());
    if (way.GetNorm() < room || way.DotProduct(*goal - hero.GetPosition()) < 0)
        return;
    enemy.MoveFlags.Set(MoveFlag::Noticed);
    enemy.ForceState(State::AttackCharge);
}

/// When he misses the hero, his run into what bars his way is seen from behind him, on the side where the hero isn't. There he lies for a
/// while. Once nothing is left of it, one sees him run in.
void Mission_Switch::ShowCrash(CreaturesMove_G& enemy, CreaturesMove_G& hero, float dt)
{
    constexpr float longest = 1.5f, untilIn = 2.5f, lies = 1.2f, looksRound = 0.5f, opening = 0.1f, closing = 0.2f;  // seconds
    constexpr float lens = 1.2f, shake = 0.25f, horns = 0.35f, away = 0.8f;
    constexpr Vec3f chest{ 0, 0.15f, 0 };

    CameraMove_G* const camera = CameraMove_G::OfPlayer(ScriptMgr().GetFirstGame(), 0);
    if (!camera)
        return;
    if (Crash.Lasts <= 0) {
        if (!Crash.HasBurst && !(enemy.Orders->Run.HasMissed && enemy.Orders->Run.ChargesOnTo))
            return;
        const Vec3f ahead   = Crash.HasBurst ? enemy.GetForwardXZ() : FlatDirection(*enemy.Orders->Run.ChargesOnTo - enemy.GetPosition());
        const Vec3f right   = ahead.Cross(K_UpAxis);
        const Vec3f barrier = enemy.GetPosition() + ahead * (Crash.HasBurst ? horns : away);
        const float side    = std::copysign(1.0f, (enemy.GetPosition() - hero.GetPosition()).DotProduct(right));
        Crash.Lasts         = CountBroken() < FindBarriers().GetCount() ? longest : untilIn;
        Crash.Eye           = barrier - ahead * 1.1f + right * (side * 0.95f) + K_UpAxis * 0.5f;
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
    const Node_K* const bait   = FindSonNamed(K_NameCrc("BAIT"));  // there he is to wait again
    const Node_K* const runUp  = enemy.GetState() == State::Dazed && LiesFor <= 0 ? enemy.Orders->Run.AnchorNode.Get() : nullptr;
    Vec3f               sights = bait && LiesFor <= 0 ? bait->GetWorldPosition() : enemy.GetPosition();
    if (runUp) {  // nobody has to wait until he has got up and gone there
        enemy.TeleportOriented(runUp->GetWorldPosition(), Quat::FromTo(K_ForwardAxis, FlatDirection(sights - runUp->GetWorldPosition())));
        enemy.ForceState(State::Wait);
        enemy.Orders->Run.NeedsRunUp = false;
        ReadsOn = hero.AsPlayerMove()->EnemyGraceTime = looksRound;
        sights                                        = (sights + enemy.GetPosition()) / 2;
    }
    camera->BeginFrom(FlatDirection(sights - hero.GetPosition()));
    camera->SendCommand(CameraOrder::FollowPlayer, { .Snap = true });
    Fade::CloseBands(closing);
}

/// He rears up as always, and laughs at whoever stood there to lure him. And then, at once, he means it, and charges at where that one
/// stood as he laughed, wherever it was, or later stands at the bait: who runs aside again has won, and who stays hasn't.
void Mission_Switch::Feint(CreaturesMove_G& enemy, CreaturesMove_G& hero)
{
    constexpr float rearedUp = 1.1f, seconds = 3, laughs = 1, marksHim = 0.3f;
    constexpr float there = 0.15f;

    if (MeansIt) {
        const bool laughsNow = enemy.GetState() == State::AttackSuccess;
        const bool isBack    = hero.RawStick.IsEqual({}) && IsByBait(enemy, hero, there);
        if ((laughsNow && enemy.GetStateTime() < marksHim) || isBack)
            enemy.Orders->Run.ChargesAt = hero.GetPosition();
        if (laughsNow && enemy.GetStateTime() > laughs)
            enemy.ForceState(State::AttackCharge);
        MeansIt = enemy.IsInStates(State::AttackSuccess, State::AttackCharge);
        return;
    }
    const std::optional<DefineLine> text = HasFeinted ? std::nullopt : GetAgentDefine(GetVolumeNode(), Rule::FeintText);
    if (!text || CountBroken() != FindBarriers().GetCount() - 1)
        return;
    if (!IsAtBait || enemy.GetState() != State::AttackCharge || enemy.GetStateTime() < rearedUp)
        return;
    HasFeinted = MeansIt = true;
    ReadsOn              = laughs;
    enemy.ForceState(State::AttackSuccess);
    ScriptMgr().Hud->ShowNotice(text->Int(), seconds);
}

bool Mission_Switch::CanShutIn(const CreaturesMove_G& hero) const
{
    constexpr float reach = 0.8f;

    const Node_K* const button = LiesFor > 0 && Crash.Lasts <= 0 ? FindSonNamed(K_NameCrc("ACTIONHELPER")) : nullptr;
    return button && Flat(button->GetWorldPosition() - hero.GetPosition()).GetNorm() < reach;
}

/// He has to be quick: it lies there with its hooves up, and then it is out again.
bool Mission_Switch::IsShutIn(const CreaturesMove_G& hero, float dt)
{
    constexpr float lies = 4.5f, seen = 0.8f;  // seconds; the second one before he sees himself again

    const bool                      isIn  = IsTrapped(Lured.Get(), hero);
    const std::optional<DefineLine> texts = GetAgentDefine(GetVolumeNode(), Rule::ShutInTexts);
    CreaturesMove_G* const          enemy = texts ? GetMoverOf(Lured.Get()) : nullptr;
    if (!enemy) {
        LiesFor = 0;
        return isIn;
    }
    if (isIn) {
        LiesFor                       = lies;
        enemy->Orders->Run.LiesLonger = lies - enemy->GetEnemy()->DazedTime;
        enemy->ForceState(State::Dazed);
        Crash.Lasts = K_MinFloat(Crash.Lasts, seen);
        ScriptMgr().Hud->ShowTask(texts->Int());
    }
    if (LiesFor <= 0)
        return false;
    if (CanShutIn(hero) && hero.GetCreature()->GetInputAction(InputAction::Context).Down)
        return true;
    LiesFor = enemy->GetState() == State::Dazed ? LiesFor - dt : 0;
    if (LiesFor <= 0) {
        enemy->Orders->Run.LiesLonger = 0;
        enemy->Orders->AskForRunUp();
        ScriptMgr().Hud->ShowTask(texts->Int(1));
    }
    return false;
}
