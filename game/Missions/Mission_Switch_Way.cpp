// What happens on the way of who brings something: wind, foes, lamps and warnings.

#include "Missions/Mission_Switch.h"

#include "Animation/AnimFrame_K.h"
#include "Creatures/Player_G.h"
#include "Flow/Defines.h"
#include "Flow/ScriptManager_G.h"
#include "Flow/VibrationManager_C.h"
#include "Interface/ActionHelper_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Movement/MoveMaths.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/IT_Carrying.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelAdvancement_G.h"
#include "Rendering/Renderer_K.h"
#include "Rendering/Viewport_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "Vocabulary/HudSounds.h"
#include "Vocabulary/MissionRules.h"
#include "Vocabulary/Texts.h"

namespace {

constexpr float SwingReach = 0.55f;  // of what burns in his paws, at a foe

/// The animations of a foe.
enum { FoeIsStruck, FoeStrikes, FoeIsDue };

bool IsBeside(const Node_K& node, const CreaturesMove_G& bearer)
{
    constexpr float reach = 0.7f;
    return Vec3f::Distance(node.GetWorldPosition(), bearer.GetPosition()) < reach;
}

/// His view leads there.
bool IsSeenBeyond(const Node_K& node, const CreaturesMove_G& bearer)
{
    constexpr float ahead = 0.5f;  // cosine

    const Camera_K* const camera = gData.MainRdr->GetViewport(0).GetCamera();
    return camera
        && FlatDirection(node.GetWorldPosition() - bearer.GetPosition()).DotProduct(FlatDirection(camera->GetDirection())) > ahead;
}

bool AreAnimsRunning(const CollisionVol_K& volume)
{
    return std::ranges::any_of(volume.Anims, [](const auto& anim) { return anim && anim->IsRunning(); });
}

/// He is struck, or has just beaten out what burns.
bool HasMetBearer(const CollisionVol_K& foe)
{
    const auto isRunning = [&](int i) { return i < foe.Anims.GetCount() && foe.Anims[i] && foe.Anims[i]->IsRunning(); };
    return isRunning(FoeIsStruck) || isRunning(FoeStrikes);
}

bool IsBout(const Node_K& alarm)
{
    return GetAgentDefine(&alarm, "BOUT").has_value();
}

bool IsOfWind(const Node_K& alarm)
{
    return !GetAgentDefine(&alarm, "PEACE");
}

}  // namespace

// ---- For who brings something --------------------------------------------------------------------------------------------

/// Those that come in a bout are below another son.
DynArray_K<Node_K*> Mission_Switch::FindGusts() const
{
    DynArray_K<Node_K*> gusts;
    const Node_K* const bouts = FindSonNamed(K_NameCrc("BOUTS"));
    for (Node_K* son : { GetFirstSon(), bouts ? bouts->FirstSon : nullptr })
        for (; son; son = son->NextBrother)
            if (son->GetNameId() == K_NameCrc("GUST"))
                gusts.Add(son);
    return gusts;
}

/// In a bout no other foe comes.
bool Mission_Switch::MayCome(const Node_K& foe) const
{
    return !(IsInBout && foe.Father == GetVolumeNode()) && !HasMetBearer(static_cast<const CollisionVol_K&>(*foe.Object));
}

/// They rise from what he brings, wherever he swings it.
void Mission_Switch::KeepFlamesOn(const Node_K* load) const
{
    constexpr Vec3f gone{ 0, -60, 0 };

    if (Node_K* const flames = FindSonNamed(K_NameCrc("FLAMES"))) {
        const Vec3f tip = K_UpAxis * GetDefineNumber(flames, "TIP", 0);
        flames->SetWorldPosition(load ? load->GetWorldPosition() + load->WorldRot.RotateVec3(tip) : gone);
        flames->UpdateTransform();
    }
}

/// The wind can't be struck. In easy games nothing puts out what he brings.
void Mission_Switch::WatchGusts(const CreaturesMove_G& player, float dt)
{
    constexpr float seconds = 4, chest = 0.1f, touch = 0.35f, near = 5;
    const float     late  = HasStruck ? 0.15f : 0.3f;  // seconds: so long he may still strike who has reached him; the sign has just gone
    constexpr float early = 0.4f;                      // likewise, before the sign, which comes later to who stands still to swing
    constexpr float calm  = 1.8f;
    const auto      recovers = [this] { return Misjudged > 1 ? 0.6f : 0; };  // too soon: once he may fall for a feint

    Agent_K* const load   = GetWantedLoad();
    const bool     brings = load && load->Kind.Has(AgentKind::Carriable);
    TouchedFor            = brings ? TouchedFor : 0;
    KeepFlamesOn(brings ? load->GetNode().Get() : nullptr);
    const bool  isEasy      = ScriptMgr().GameMgr->GetDifficulty() < Difficulty::Normal;
    const bool  isAnew      = player.GetStateTime() < std::exchange(SwungFor, player.GetStateTime());  // one swing right after the other
    const bool  swings      = player.HasStateFlags(StateFlag::UsesCarried) && !(IsSwinging && isAnew);
    const bool  wasSwinging = std::exchange(IsSwinging, swings);
    const bool  hasSwung    = wasSwinging && !swings;
    const Vec3f body        = player.GetPosition() + K_UpAxis * chest;
    if (swings && !wasSwinging) {
        IsTooSoon  = Winded > 0;
        IsAtNobody = !FindFoe();
        if (IsAtNobody && BoutsWon < CountBouts() && IsArriving())
            ScriptMgr().Hud->ShowNotice(static_cast<int>(GetDefineNumber(FindSonNamed(K_NameCrc("BOUTS")), "TEXT", TextId::None)),
                                        seconds / 2);
    }
    Winded = swings && IsTooSoon ? recovers() : Winded - dt;
    for (Node_K* const gust : FindGusts()) {
        const auto& volume   = static_cast<const CollisionVol_K&>(*gust->Object);
        const bool  isFoe    = !volume.Anims.IsEmpty();
        const float away     = Vec3f::Distance(gust->GetWorldPosition(), body);
        bool        isStruck = false;
        if (isFoe) {
            const bool comes = brings && away < near && MayCome(*gust);
            const bool isDue = ShowWhenToSwing(*gust, comes, away, dt);
            if (!comes)
                continue;
            TouchedFor = away < touch || TouchedFor > 0 ? TouchedFor + dt : 0;
            if (!isDue && !IsAtNobody && (hasSwung || (swings && player.GetStateTime() > early))) {
                Misjudged += !std::exchange(IsTooSoon, true);
                Winded = recovers();
            }
            isStruck = isDue && !IsTooSoon && (hasSwung || (swings && away < SwingReach));
            if (isDue && swings)
                GetHeroMover()->FaceTowards(gust->GetWorldPosition());  // he is seen to hit him
            const bool isForgiven = IsInBout && Misjudged == 1;         // there he may have meant to use it
            if (hasSwung && !isStruck && !IsAtNobody && !isForgiven)
                ScriptMgr().Hud->ShowNotice(static_cast<int>(GetDefineNumber(gust, "TEXTMISSED", TextId::None)), seconds / 2);
        }
        if (!brings || HasMetBearer(volume) || !(isStruck || (isFoe ? TouchedFor > late : IsInBoxOf(*gust, body))))
            continue;
        const bool isHarmless = isStruck || isEasy;
        if (isFoe) {
            TouchedFor = 0;
            Misjudged  = 0;
            ScriptMgr().Hud->EndInGameText(static_cast<int>(GetDefineNumber(gust, "TEXTMISSED", TextId::None)), 0);
            volume.Anims[isHarmless ? FoeIsStruck : FoeStrikes]->Start();
            Peace = 0;
            ScriptMgr().Hud->EndInGameText(WarningText, 0);  // that he comes
            WarnsIn = -1;
            IsUnbeaten &= isStruck;
            HasStruck |= isStruck;
            if (isStruck)
                Calm = calm;
            const bool hasWonBout = std::exchange(IsInBout, false) && isHarmless;
            if (hasWonBout && ++BoutsWon == CountBouts() && IsUnbeaten) {
                ScriptMgr().Hud->ShowNotice(static_cast<int>(GetDefineNumber(gust, "TEXTUNBEATEN", TextId::None)), seconds);
                ScriptMgr().PlayHudSound(HudSound::Go);
            } else if (isStruck) {
                ScriptMgr().Hud->ShowNotice(static_cast<int>(GetDefineNumber(gust, "TEXTSTRUCK", TextId::None)), seconds / 2);
            }
        }
        if (isHarmless)
            continue;
        static_cast<IT_Carrying*>(load)->Reset();
        load->GetNode()->SetWorldPosition(FindPlaceInLee());
        load->GetNode()->UpdateTransform();
        DropSpent(*GetHeroMover());
        LooksForIt = true;
        ScriptMgr().Vibrate(ScriptMgr().GetPlayer(), Vibration::Hit, 0);
        return ScriptMgr().Hud->ShowNotice(static_cast<int>(GetDefineNumber(gust, "TEXT", TextId::None)), seconds);
    }
}

/// He sees it burn again there, and takes it up where no wind blows it out.
Vec3f Mission_Switch::FindPlaceInLee() const
{
    constexpr float windy = 0.9f;  // so far from where one waits for its end

    const Vec3f& behind = Trail.back();
    for (int i = 0; const Node_K* const alarm = FindSonNamed(K_NameCrc("ALARM"), i); ++i) {
        const Vec3f lee = alarm->GetWorldPosition();
        if (IsOfWind(*alarm) && behind.y > lee.y && Vec3f::Distance(behind, lee) < windy)
            return lee;
    }
    return behind;
}

/// What burnt in his paws lies black beside him, and he starts back.
void Mission_Switch::DropSpent(CreaturesMove_G& bearer) const
{
    constexpr Vec3f beside{ -0.17f, 0, 0 };

    if (Node_K* const spent = FindSonNamed(K_NameCrc("SPENT"))) {
        spent->SetWorldPositionRotation(bearer.GetPosition() + bearer.GetRotation().RotateVec3(beside), bearer.GetRotation());
        spent->UpdateTransform();
    }
    bearer.ChangeState(State::DashBump);
}

/// From when a swing that begins meets the foe until they have met, or he is past. He shows it, too, when that time comes, and the sign
/// goes as he reaches him: whoever still presses then is in time.
bool Mission_Switch::ShowWhenToSwing(Node_K& foe, bool comes, float away, float dt)
{
    constexpr int   swing   = 1062;                       // a text
    const float     seconds = HasStruck ? 0.28f : 0.42f;  // in which one sees the sign, and swings
    constexpr float fastest = 3, past = 1.6f;             // he may have leapt here from where he was last seen; and a distance
    constexpr Vec3f before{ 0, -0.1f, 0.3f };             // below his face

    ActionHelper_G* const hints = ScriptMgr().ActionHints.Get();
    if (hints && !hints->FindHint(&foe))
        hints->AddHint({ .Owner = &foe, .Position = before, .Delay = 0, .Deed = swing, .Disabled = true });
    const float nears = comes ? (std::exchange(FoeAway, away) - away) * K_InverseOrZero(dt) : 0;
    if (!hints)
        return false;
    const bool  wasDue = !hints->FindHint(&foe)->Disabled || (comes && TouchedFor > 0);
    const bool  isDue  = comes && away < (wasDue ? past : SwingReach + seconds * K_Clamp(nears, 0, fastest));
    const auto& anims  = static_cast<const CollisionVol_K&>(*foe.Object).Anims;
    if (isDue && !wasDue && anims.GetCount() > FoeIsDue && anims[FoeIsDue])
        anims[FoeIsDue]->Start();
    hints->FindHint(&foe)->Disabled = !isDue || TouchedFor > 0;
    return isDue;
}

/// Without a bearer those that were lit when he was last here.
void Mission_Switch::LightLamps(const CreaturesMove_G* bearer)
{
    uint32_t bit = 1;
    if (!bearer)
        LitLamps = 0;
    for (int i = 0; const Node_K* const lamp = FindSonNamed(K_NameCrc("LAMP"), i); ++i, bit <<= 1) {
        const Name_K key = LevelAdvancement_G::GetKey("LIT", lamp->GetWorldPosition());
        if ((LitLamps & bit) || !(bearer ? IsBeside(*lamp, *bearer) : WasDone(key)))
            continue;
        LitLamps |= bit;
        auto& volume = static_cast<CollisionVol_K&>(*lamp->Object);
        bearer ? volume.StartAnims() : volume.EndAnims();
        LevelAdvancement_G::NoteDone(key, LevelAdvancement_G::Deed::Step);
    }
}

int Mission_Switch::CountBouts() const
{
    int bouts = 0;
    for (int i = 0; const Node_K* const alarm = FindSonNamed(K_NameCrc("ALARM"), i); ++i)
        bouts += IsBout(*alarm);
    return bouts;
}

/// Whoever comes flies past the goal, on that side of it to which the hero looks.
void Mission_Switch::TurnBouts(const CreaturesMove_G& bearer) const
{
    constexpr float past = 1.75f;  // radians from the goal

    const Camera_K* const camera = gData.MainRdr->GetViewport(0).GetCamera();
    Node_K* const         bouts  = FindSonNamed(K_NameCrc("BOUTS"));
    if (!camera || !bouts || !GetEndNode())
        return;
    const Vec3f toGoal = FlatDirection(GetEndNode()->GetWorldPosition() - bearer.GetPosition());
    const float turn   = YawBetween(K_ForwardAxis, toGoal) + std::copysign(past, YawBetween(toGoal, camera->GetDirection()));
    bouts->SetWorldPositionRotation(bearer.GetPosition(), Quat::SetAxisAngle(turn, K_UpAxis));
    bouts->UpdateTransform();
}

void Mission_Switch::RaiseAlarms(const CreaturesMove_G& bearer, float dt)
{
    constexpr float seconds = 4, whileItBlows = 0.5f;  // the second: of the peace before a foe, so much has passed when the wind begins

    if (Node_K* const bouts = IsInBout ? FindSonNamed(K_NameCrc("BOUTS")) : nullptr) {
        bouts->SetWorldPosition(bearer.GetPosition());  // nobody evades who comes
        bouts->UpdateTransform();
    }
    if (WarnsIn >= 0 && (WarnsIn -= dt) < 0)
        ScriptMgr().Hud->ShowNotice(WarningText, seconds);
    // One danger after the other: nobody can wait for the wind and face a foe.
    const bool comesFoe = FindFoe();
    Calm -= dt;
    for (int i = 0, bout = 0; const Node_K *const alarm = FindSonNamed(K_NameCrc("ALARM"), i); ++i) {
        auto&       volume = static_cast<CollisionVol_K&>(*alarm->Object);
        const float peace  = GetDefineNumber(alarm, "PEACE", 0);
        const bool  isBout = IsBout(*alarm);
        const bool  isWind = IsOfWind(*alarm);
        const bool  isDue  = isBout ? bout++ == BoutsWon : isWind || IsSeenBeyond(*alarm, bearer);
        if (!isDue || !IsBeside(*alarm, bearer) || AreAnimsRunning(volume) || Peace < peace || (isWind && (comesFoe || Calm > 0)))
            continue;
        volume.StartAnims();
        IsInBout = isBout;
        if (isBout)
            TurnBouts(bearer);
        Peace = isWind ? K_MinFloat(Peace, whileItBlows) : 0;
        if (isWind && std::exchange(IsWindTold, true))
            continue;
        if (const std::optional<DefineLine> text = GetAgentDefine(alarm, "TEXT")) {
            WarningText = text->Int();
            WarnsIn     = text->Float(1);
        }
    }
}

const Node_K* Mission_Switch::FindFoe() const
{
    constexpr float near = 4;

    const CreaturesMove_G* const hero = GetWantedLoad() ? GetHeroMover() : nullptr;
    if (!hero)
        return nullptr;
    for (const Node_K* const gust : FindGusts()) {
        const auto& volume = static_cast<const CollisionVol_K&>(*gust->Object);
        if (!volume.Anims.IsEmpty() && MayCome(*gust) && Vec3f::Distance(gust->GetWorldPosition(), hero->GetPosition()) < near)
            return gust;
    }
    return nullptr;
}

const Node_K* Mission_Switch::FindWhatHeAwaits() const
{
    if (const Agent_K* const enemy = AwaitsIt > 0 ? GetFirstEnemy() : nullptr)
        return enemy->GetNode().Get();
    if (IsInBout)
        return FindFoe();
    return CountBouts() > 0 && (IsInside ? MayUseLoad() : IsArriving()) ? GetEndNode() : nullptr;
}

/// Up there with what he brings, and a few steps from where it belongs.
bool Mission_Switch::IsArriving() const
{
    constexpr float level = 0.05f, near = 1.8f;

    const CreaturesMove_G* const hero = GetWantedLoad() ? GetHeroMover() : nullptr;
    if (!hero || !GetEndNode())
        return false;
    const Vec3f way = GetEndNode()->GetWorldPosition() - hero->GetPosition();
    return std::abs(way.y) < level && way.GetNormXZ() < near;
}
