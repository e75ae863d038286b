// An enemy that lies hidden snatches what the player carries past it, and keeps that until a bomb ends it.
//
//   HideWait <-> HideRattle -> HideAttack -> HideAttackEnd -> HideWait
//       '------------'-------------'--> HideDeathAnim -> HideDeath        a blast, or a bomb that it has swallowed
//
// And a trap snaps: TapetteAttack -> Wait.

#include "Movement/CreatureStates_G.h"

#include "Creatures/Enemies_G.h"
#include "Creatures/EnemyDummyGen.h"
#include "Flow/Defines.h"
#include "Flow/Lines.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/LostLoad.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionManager_G.h"
#include "Movement/MoveMaths.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/IT_Break.h"
#include "Objects/IT_Carrying.h"
#include "Progress/MultiGameToBePlayed.h"
#include "Rendering/Renderer_K.h"
#include "Rendering/Viewport_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/Node_K.h"
#include "Scene/ObjectDatas_K.h"
#include "Vocabulary/Names.h"

namespace {

bool IsBomb(const IT_Carrying& object)
{
    // What it is used for decides, not its type: whatever can be carried as Chili counts as a bomb
    // in all the states here.
    return object.GetUses().Has(CarryKind::Chili);
}

void BlastBreakablesAround(const Vec3f& position)
{
    constexpr float reach = 0.3f;

    IT_Break::GetAll().ForEach([&](IT_Break& breakable) {
        const Node_K* const node = breakable.GetNode().Get();
        // The node is tested first because the tests behind it read from it. Breakables that are
        // out of the world, or that a bomb doesn't break, are passed over.
        if (node && !node->Flags.Has(NodeFlag::OutOfWorld) && breakable.GetConditions().Has(ActionKind::Bomb)
            && Vec3f::Distance(node->GetWorldPosition(), position) < reach)
            breakable.Break(false);
    });
}

void SetOpacity(const Node_K& node, float opacity)
{
    if (node.ObjectDatas)
        node.ObjectDatas->SetColor({ 1, 1, 1, opacity });
}

/// How to get it back.
void TellWhoHasIt(const Node_K* thief)
{
    // Without this define on the thief nothing is said.
    const std::optional<DefineLine> text = GetAgentDefine(thief, "TT");
    if (text && MultiGameToBePlayed::GetMatch())
        ScriptMgr().Hud->ShowNotice(text->Int(), 0);  // the others run on
    else if (text)
        gData.Cons->InterpretLine(Lines::AddTextInfos(-1, text->Int()));
}

/// False: he has nothing.
bool SnatchFromHero(CreaturesMove_G& mover)
{
    // The mover lets go of its own load before it takes another.
    mover.ThrowCarriedObject(false);
    IT_Carrying* const load = mover.GetHero() ? mover.GetHero()->GetLoad() : nullptr;
    if (!load)
        return false;
    // Told while the hero still has the load. It is then thrown before it is picked up, so that it
    // leaves one carrier before it gets the next.
    MissionManager_G::Get().NotifyObjectDropped(*load, mover);
    load->Throw(false, false);
    load->PickUp(mover);
    return true;
}

}  // namespace

// ---- Lying in wait -------------------------------------------------------------------------------------------------

void CreatureStates_G::StateHideWait(float dt, const CreatureInput& input)
{
    if (StateLeaving || LeaveIf(!GetEnemy(), State::Wait))
        return;
    if (StateEntered) {
        ResetStateDefaults();
        PlayAnim(Anim::Wait);
        if (Enemies_G* const enemy = GetEnemy())
            enemy->SetGravity(0);
        SetFlag({ MoverFlag::SweepsWorld, MoverFlag::SweepsWallCurves }, false);
    }
    // Engagement is tested before the bomb. If both come in one frame it rattles first, and
    // HideRattle then looks for the bomb itself.
    if (!LeaveIf(MoveFlags.Has(MoveFlag::Engaged), State::HideRattle) && !LeaveIfBombed())
        StopOnGround(dt);
}

void CreatureStates_G::StateHideRattle(float dt, const CreatureInput& input)
{
    constexpr float ducks = 0.8f;

    if (StateLeaving || LeaveIf(!GetEnemy(), State::Wait))
        return;
    if (StateEntered) {
        BeginAttack(Anim::Notice);
        // This is compared with StateTime, which starts again with the state, so a value from an
        // earlier rattle would keep it ducked for no reason.
        Hiding.DucksUntil = 0;
    }
    // A blow makes it duck for 0.8 seconds, and another one prolongs that: hit at 2.0 and again at
    // 2.5, it stays down until 3.3. It cries when the ducking animation starts, not at blows that
    // find it already ducked.
    if (MoveFlags.Has({ MoveFlag::PunchHit, MoveFlag::StickHit })) {
        if (PlayAnimIfNew(Anim::Wait))
            PlaySound(Sound::Cry);
        Hiding.DucksUntil = StateTime + ducks;
    } else if (StateTime > Hiding.DucksUntil) {
        PlayAnimIfNew(Anim::Notice);
    }
    // A bomb goes before all else. It calms down after the first animation has had its time, even
    // if the player has gone earlier.
    if (LeaveIfBombed() || LeaveIf(StateTime > AnimEnd && !MoveFlags.Has(MoveFlag::Engaged), State::HideWait)
        || LeaveIf(CanSnatch(), State::HideAttack))
        return;
    StopOnGround(dt);
}

bool CreatureStates_G::CanSnatch() const
{
    constexpr float sameFloor = 0.3f;

    const PlayerMove_G* const hero = GetHero();
    const IT_Carrying* const  load = hero ? hero->GetLoad() : nullptr;
    // A load of the Fly kind is left to the hero, and without an enemy there is no attack distance
    // to compare with.
    if (!load || load->GetUses().Has(CarryKind::Fly) || !GetEnemy())
        return false;
    const Vec3f toHero = hero->GetPosition() - Position;
    // The height counts in both directions: a hero 0.4 above or below is on another floor, however
    // near he is.
    return std::abs(toHero.y) < sameFloor && toHero.GetNorm2() < GetEnemy()->AttackDistance;
}

// ---- Snatching -----------------------------------------------------------------------------------------------------

void CreatureStates_G::StateHideAttack(float dt, const CreatureInput& input)
{
    // Loot is stowed on leaving, so this happens whether the animation has ended or a bomb has cut
    // it short.
    if (StateLeaving) {
        RequestAttackBehavior(false);
        return StowLoot();
    }
    if (LeaveIf(!GetEnemy(), State::Wait))
        return;
    if (StateEntered) {
        BeginAttack(Anim::HideAttack);
        Hiding.HasTakenBomb = false;
        FaceHero();
        RequestAttackBehavior(true);
    }
    // Tested before the snatch, so nothing more is taken once the animation is over. A swallowed
    // bomb leads to its death instead of back to hiding.
    if (LeaveIfBombed() || LeaveIf(StateTime > AnimEnd, Hiding.HasTakenBomb ? State::HideDeathAnim : State::HideAttackEnd))
        return;
    if (MoveFlags.Has(MoveFlag::ActionTouches) && SnatchFromHero(*this)) {
        // Once set, this stays set for the whole attack: a harmless piece taken after a bomb
        // doesn't cancel the bomb.
        Hiding.HasTakenBomb = Hiding.HasTakenBomb || IsBomb(*GetLoad());
        const Vec3f place   = GetLoad()->GetNode()->GetWorldPosition();
        PlayEffect(IsBomb(*GetLoad()) ? Fx::Cheer : Fx::Impact, &place);  // that is what he wanted
        GetLoad()->PlaySound(Sound::Vanish, SoundInWorld);
    }
    // These words stop the game: by then it has it in its paws, and hasn't gone down with it yet.
    if (const float isSeen = AnimEnd / 2; StateTime >= isSeen && StateTime - dt < isSeen && GetLoad() && !IsBomb(*GetLoad()))
        TellWhoHasIt(GetCreatureNode());
    StopOnGround(dt);
    CreatureNode->Flags.Clear(NodeFlag::InQueries);
    SetFlag(MoverFlag::SweepsLodShapes, false);
}

void CreatureStates_G::StowLoot()
{
    // Fetched before the throw, since the piece is still needed once it is no longer carried. A
    // bomb isn't handed to the spawn point, so it won't be among the loot that GiveLootBack
    // returns.
    IT_Carrying* const loot = GetLoad();
    if (!loot)
        return;
    loot->Throw(false, IsBomb(*loot));
    EnemyDummyGen* const spawnPoint = GetSpawnPoint();
    if (spawnPoint && !IsBomb(*loot))
        spawnPoint->Keep(*loot);
}

void CreatureStates_G::StateHideAttackEnd(float dt, const CreatureInput& input)
{
    if (StateLeaving || LeaveIf(!GetEnemy(), State::Wait))
        return;
    if (StateEntered)
        BeginAttack(Anim::Notice);
    if (!LeaveIf(StateTime > AnimEnd, State::HideWait))
        StopOnGround(dt);
}

// ---- Its end -------------------------------------------------------------------------------------------------------

void CreatureStates_G::StateHideDeathAnim(float dt, const CreatureInput& input)
{
    if (StateLeaving || LeaveIf(!GetEnemy(), State::Wait))
        return;
    if (StateEntered) {
        BeginAttack(Anim::EnemyDeath);
        // From here on the end runs its course through HideDeath, and what it carries is dropped
        // first.
        SetOrdersOff(true);
        ThrowCarriedObject(false);
    }
    if (!LeaveIf(StateTime > AnimEnd, State::HideDeath))
        StopOnGround(dt);
}

void CreatureStates_G::StateHideDeath(float dt, const CreatureInput& input)
{
    // Seconds between two pieces of loot, and the least time before the enemy is finished off.
    constexpr float lootPause = 0.1f, shortest = 0.5f;

    if (StateLeaving || LeaveIf(!GetEnemy(), State::Wait))
        return;
    if (StateEntered) {
        ResetStateDefaults();
        BurstHidingPlace();
        // The first subtraction makes this negative, so the first piece comes out without a pause.
        Hiding.NextLoot = 0;
    }
    if ((Hiding.NextLoot -= dt) < 0) {
        Hiding.NextLoot = lootPause;
        // GiveLootBack is called first, and death waits until it finds nothing left. Three pieces
        // leave at about 0, 0.1 and 0.2 seconds; the calls after that return false, and the first
        // one past 0.5 seconds ends the enemy.
        if (Enemies_G* const enemy = GetEnemy(); !GiveLootBack() && StateTime > shortest && enemy) {
            enemy->PlayDeathEffect();
            enemy->OnDeath();
            // Takes back the zero opacity that BurstHidingPlace has set.
            return SetOpacity(*CreatureNode, 1);
        }
    }
    StopOnGround(dt);
}

void CreatureStates_G::BurstHidingPlace()
{
    constexpr float middle = 0.07f;  // above the ground

    const Vec3f above = Position + K_UpAxis * middle;
    if (const std::optional<DefineLine> effect = GetAgentDefine(CreatureNode, "IMPACT_FX"))
        PlayEffect(effect->Name(), &above);
    if (const EnemyDummyGen* const spawnPoint = GetSpawnPoint())
        spawnPoint->DropReward(Position, Position);
    PlaySound(Sound::Break);
    // It is hidden but goes on running, because HideDeath still has to throw the loot out from
    // this place.
    SetOpacity(*CreatureNode, 0);
    BlastBreakablesAround(Position);
}

/// The last piece, to where the player looks: one straight on, the next ones beside it. False when none is left.
bool CreatureStates_G::GiveLootBack()
{
    constexpr float hardThrow = 1;
    constexpr float aside[]   = { 0.6f, 0, -0.6f };  // radians

    EnemyDummyGen* const spawnPoint = GetSpawnPoint();
    if (!spawnPoint || spawnPoint->Loot.empty())
        return false;
    // Read before the piece is removed. With three left, 3 % 3 gives 0.6; with two, -0.6; with
    // one, 0. So the last piece goes straight on.
    const float        turn = aside[spawnPoint->Loot.size() % std::size(aside)];
    IT_Carrying* const loot = spawnPoint->Loot.back().Get();
    spawnPoint->Loot.pop_back();
    // True although nothing was thrown: the entry is used up, and the caller should come back for
    // the next one.
    if (!loot || !loot->IsKept())
        return true;  // the level has put it back

    // The keeper is cleared before the creature picks the piece up, so that it doesn't count as
    // kept while it is thrown.
    loot->SetKeeper({});
    loot->PickUp(*this);
    const Camera_K* const view = gData.MainRdr->GetViewport(0).GetCamera();
    // The creature itself is turned before the throw. The right-hand rotation comes first and aims
    // it along the camera's flat direction, or its own without a camera; the turn aside is then
    // added about the upright axis.
    TeleportOriented(Position, Quat::SetAxisAngle(turn, K_UpAxis)
                                   * Quat::FromTo(K_ForwardAxis, view ? FlatDirection(view->GetDirection()) : GetForwardXZ()));
    loot->Throw(true, false, hardThrow);
    TellOfReturnedLoad();
    return true;
}

// ---- A trap --------------------------------------------------------------------------------------------------------

void CreatureStates_G::StateTapetteAttack(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return;
    if (StateEntered)
        BeginAttack(Anim::NearAttack);
    if (LeaveIf(StateTime > AnimEnd, State::Wait))
        return;
    UpdateGroundEffects(dt);
    // Repeated in each frame, so the trap stays in place while it snaps. Unlike the hiding states
    // it asks for neither an enemy nor a hero.
    SetVelocity({});
    SetHeading({});
    SetMoveVector({});
}
