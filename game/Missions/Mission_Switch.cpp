/*
 * Runs a mission with one goal, read from the defines of its volume. Setup turns them into Wanted
 * and puts the state back to its beginning. From then on Update looks each frame at what the hero
 * carries, where he is and what he does, and wins the goals that are reached in the end volume.
 * Killing enemies and dropping objects are won in the callbacks for a killed enemy and a settled
 * object instead. The volume callbacks keep IsInside and Lured for the later checks. The tally,
 * the nose's target and the texts are worked out anew from the same state whenever they are asked
 * for.
 */
#include "Missions/Mission_Switch.h"

#include "Camera/CameraMove_G.h"
#include "Creatures/Creatures_G.h"
#include "Creatures/DummyGen.h"
#include "Creatures/Enemies_G.h"
#include "Creatures/EnemyGenerator_G.h"
#include "Creatures/Player_G.h"
#include "Flow/Defines.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/ActionHelper_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/LostLoad.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Movement/MoveMaths.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/IT_Carrying.h"
#include "Objects/IT_CarryingMove.h"
#include "Progress/LevelAdvancement_G.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "Services/InputState.h"
#include "Vocabulary/MissionRules.h"
#include "Vocabulary/Texts.h"

using Goal = Mission_Switch::Goal;

namespace {

// The goal is a template argument, so each table row gets a plain function of its own. It
// overwrites the whole task: a later goal define also replaces the name that an earlier one has
// set.
template <Goal What>
void Ask(Mission_Switch::Task& task, const DefineLine& line)
{
    task = { What, line.Name() };
}

// clang-format off
constexpr DefineKey<Mission_Switch::Task> GoalKeys[] = {
    { "SWITCH_NOW",                   Ask<Goal::Now> },
    { "SWITCH_ENTER",                 Ask<Goal::Enter> },
    { "SWITCH_POINTJUMP",             Ask<Goal::StandOnJumpPoint> },
    { "SWITCH_LANDPOINTJUMP",         Ask<Goal::LandOnJumpPoint> },
    { "SWITCH_ACTION",                Ask<Goal::Action> },
    { "SWITCH_CARRYOBJECT",           Ask<Goal::CarryOwnObject> },
    { "SWITCH_CARRYOBJECTNAME",       Ask<Goal::CarryNamedObject> },
    { "SWITCH_CARRYOBJECTNAMEACTION", Ask<Goal::UseNamedObject> },
    { "SWITCH_DROPOBJECTS",           Ask<Goal::DropObjects> },
    { "SWITCH_KILLENEMIES",           Ask<Goal::KillEnemies> },
    { "SWITCH_ENEMYENTER",            Ask<Goal::LureFirstEnemy> },
    { "SWITCH_ENEMYNAMEENTER",        Ask<Goal::LureNamedEnemy> },
};
// clang-format on

DummyGen* GetGenerator(int index)
{
    // Null while the level has no enemies at all. Spawn points are kept as indices and looked up
    // through here each time.
    return ScriptMgr().Enemies ? ScriptMgr().Enemies->GetGenerator(index) : nullptr;
}

/// Where it is now; null when it is gone for good.
const Node_K* FindEnemy(int index)
{
    // A finished spawn point has no place any more. Otherwise the living agent's node goes first,
    // and the spawn point's own node stands in while there is no agent.
    const DummyGen* const spawnPoint = GetGenerator(index);
    if (!spawnPoint || spawnPoint->IsFinished())
        return nullptr;
    const Agent_K* const enemy = spawnPoint->GetAgent().Get();
    return (enemy ? enemy->GetNode() : spawnPoint->GetNode()).Get();
}

// The cast is unchecked: what is listed as carriable is taken to be an IT_Carrying. Null stays
// null.
const IT_Carrying* ThingOf(const MissionVolumeAgent_G::Carriable& object)
{
    return static_cast<const IT_Carrying*>(object.Agent.Get());
}

bool LiesInItsZone(const MissionVolumeAgent_G::Carriable& object)
{
    // A thing without a zone, or whose zone has no object to give it a box, counts as in place, so
    // it can't hold up the win.
    const Node_K* const zone = object.Zone.Get();
    if (!zone || !zone->Object)
        return true;
    const IT_Carrying* const thing = ThingOf(object);
    // A kept thing is judged by its keeper, not by its position: it is in place when the zone
    // itself keeps it, and not when a thief does.
    if (thing && thing->IsKept())
        return thing->FindWhereabouts() == zone;
    // What somebody still carries doesn't lie there, even if he stands in the middle of the zone.
    const Node_K* const node = thing && !thing->GetCarrier() ? thing->GetNode().Get() : nullptr;
    return node && IsInBoxOf(*zone, node->GetWorldPosition());
}

/// Who has snatched it and hidden it; null for none.
const DummyGen* FindThief(const IT_Carrying& thing)
{
    // For a kept thing the whereabouts are its keeper's node, which is looked up among the spawn
    // points. A thing that nobody keeps has no thief, wherever it lies.
    const EnemyGenerator_G* const enemies = ScriptMgr().Enemies.Get();
    return enemies && thing.IsKept() ? enemies->FindGeneratorById(thing.FindWhereabouts()) : nullptr;
}

/// Not one that would burst in his hands.
const IT_Carrying* FindNearestBomb(const Vec3f& position)
{
    const IT_Carrying* nearest = nullptr;
    float              least   = HUGE_VALF;
    for (const IT_Carrying* const thing : IT_Carrying::GetAll()) {
        // Whatever is no bomb, is being carried or has no place gets the least distance so far as
        // its own, and so drops out at the comparison below. With bombs at 7, 4 and 4, the second
        // one is the answer: an equal distance doesn't replace it.
        const Node_K* const node = thing->GetUses().Has(CarryKind::Chili) && !thing->GetCarrier() ? thing->FindWhereabouts() : nullptr;
        const float         away = node ? Vec3f::Distance(node->GetWorldPosition(), position) : least;
        if (away >= least || thing->IsDisposed() || static_cast<const IT_CarryingMove&>(*thing->GetMover().Get()).IsFuseBurning())
            continue;
        least   = away;
        nearest = thing;
    }
    return nearest;
}

/// A thief gives it back for a bomb: that one has to be fetched first, also while he still goes down with his loot.
const Node_K* FindWayTo(const IT_Carrying& thing)
{
    const CreaturesMove_G* const carrier = thing.GetCarrier();
    const bool                   isGone  = FindThief(thing) || (carrier && carrier->GetState() == State::HideAttack);
    // The hero is looked up only when a thief is involved. Without one, or without a hero, no bomb
    // is searched for and the way leads to the thing itself.
    const CreaturesMove_G* const hero    = isGone ? GetHeroMover() : nullptr;
    const IT_Carrying* const     load    = hero ? hero->GetLoad() : nullptr;
    const bool                   hasBomb = load && load->GetUses().Has(CarryKind::Chili);
    const IT_Carrying* const     bomb    = hero && !hasBomb ? FindNearestBomb(hero->GetPosition()) : nullptr;
    // If he holds a bomb already, or there is none to be found, this leads to the thing's
    // whereabouts, which is the thief's place while he keeps it.
    return (bomb ? *bomb : thing).FindWhereabouts();
}

/// The zone's animations answer each thing with a step. They may show the thing, too: then the zone keeps it.
void TakeIn(const MissionVolumeAgent_G::Carriable& object, bool keeps)
{
    // The agent must exist here: callers have to make sure of it. The thing counts as delivered
    // even if its zone turns out to have no volume agent; then it just gets no keeper, and nothing
    // is triggered.
    auto& thing = static_cast<IT_Carrying&>(*object.Agent.Get());
    thing.Deliver();
    auto* const zone = object.Zone ? dynamic_cast<VolumeAgent_K*>(object.Zone->AgentHdl.Get()) : nullptr;
    if (!zone)
        return;
    // The keeper is set before the animations are triggered, so the thing already belongs to the
    // zone when they begin.
    if (keeps)
        thing.SetKeeper(object.Zone);
    zone->Trigger();
}

// The key is built from the home position, not from where the thing is now, so it can be found
// again after the thing was moved. Dereferences the agent, which must exist.
Name_K GetSaveKey(const MissionVolumeAgent_G::Carriable& brought)
{
    return LevelAdvancement_G::GetKey("BROUGHT", ThingOf(brought)->GetHomePosition());
}

}  // namespace

// Without a goal define among them the task stays as it was constructed: Goal::None and name 0.
Mission_Switch::Task Mission_Switch::Task::Of(const Node_K* node)
{
    Task task;
    ReadDefines(GetNodeDefines(node), GoalKeys, task);
    return task;
}

// Reads the task from the node instead of Wanted, so the answer doesn't depend on Setup having
// run. Spawn points are not asked for here: Setup does that once it has listed them.
bool Mission_Switch::HasWhatItNeeds() const
{
    switch (Task::Of(GetVolumeNode()).What) {
    case Goal::None:
    case Goal::Now:
    case Goal::KillEnemies: return true;
    case Goal::DropObjects: return Needs(!GetVolume()->GetSons().Carriables.IsEmpty(), "objects to carry");
    default: return HasEndVolume();
    }
}

void Mission_Switch::Setup(bool restart)
{
    MissionTemplate_G::Setup(restart);
    Wanted = Task::Of(GetVolumeNode());
    if (Node_K* const node = GetVolumeNode())
        node->InsertInWorld(true);
    StopsCarrying = !HasDefine("DONTSTOPCARRYINGWHENSUCCESS");
    HidesCarried  = HasDefine(Rule::HidesCarried);
    Held = Lured = {};
    Crash        = {};

    const std::optional<DefineLine> fall = GetAgentDefine(GetVolumeNode(), Rule::ReturnsAfterFall);
    // Without the define this is -1, which WatchLoad takes as leaving a fallen thing where it
    // lands. Any number from 0 on switches the return on and is the text as well.
    FallText                             = fall ? fall->Int() : -1;

    // Has to come after Wanted is read and before the spawn points are checked and revived. The
    // indices have just been found in the same list, so the loop below uses GetGenerator without a
    // null check.
    ListGenerators();
    if (Wanted.What == Goal::KillEnemies || Wanted.What == Goal::LureFirstEnemy)
        Needs(!Generators.IsEmpty(), "spawn points");
    for (const int index : Generators) {
        if (Wanted.What == Goal::KillEnemies && GetGenerator(index)->IsFinished())
            GetGenerator(index)->Revive();
    }
    // Needs Wanted and HidesCarried from above, as it does nothing for other goals or for things
    // that stay visible.
    TakeInWhatWasBrought();
    LightLamps(nullptr);
    IsInside = HasFeinted = MeansIt = HasButted = false;
    LiesFor                                     = 0;
    // No prey is chosen yet: the first Update with a hero picks one, and until then the nose
    // searches for itself.
    Prey                                        = -1;
    BoutsWon                                    = 0;
    IsUnbeaten                                  = true;
    HasStruck                                   = false;
}

// Puts things that were brought before back into their zones. Those already there are skipped, so
// a second call, as after a reset of the level, doesn't trigger a zone again for a thing that it
// keeps.
void Mission_Switch::TakeInWhatWasBrought() const
{
    if (Wanted.What != Goal::DropObjects || !HidesCarried || !GetVolume())
        return;
    for (const MissionVolumeAgent_G::Carriable& thing : GetVolume()->GetSons().Carriables)
        if (WasDone(GetSaveKey(thing)) && !LiesInItsZone(thing))
            TakeIn(thing, true);
}

/// The level was reset.
void Mission_Switch::OnGameLogicStarted()
{
    if (!IsStarted())
        return;
    TakeInWhatWasBrought();
    LightLamps(nullptr);
}

/// Who has beaten some of them when he was last here finds them all back: he is told, and can look round first.
void Mission_Switch::OnStarted()
{
    constexpr float told = 4, spared = 5;  // seconds

    // There are words only if a barrier is broken already or a thief has the thing. They take the
    // place of the volume's start text, which is ended at once so that both don't show together.
    if (const std::optional<int> words = GetWordsNow()) {
        ScriptMgr().Hud->EndInGameText(GetVolume()->GetSettings().TextAfterStart, 0);
        ScriptMgr().Hud->ShowTask(*words);
    }
    if (Wanted.What != Goal::KillEnemies || !WasDone(GetFightKey()))
        return;
    ScriptMgr().Hud->ShowNotice(TextId::FightAnew, told);
    // The larger value counts: with 2 seconds left he gets 5, with 8 left he keeps his 8.
    if (PlayerMove_G* const hero = ScriptMgr().GetPlayer() ? ScriptMgr().GetPlayer()->GetPlayerMover() : nullptr)
        hero->EnemyGraceTime = K_MaxFloat(hero->EnemyGraceTime, spared);
}

// Built from where the volume stands, so moving it in the level makes a different key, and a fight
// noted under the old one is no longer found.
Name_K Mission_Switch::GetFightKey() const
{
    return LevelAdvancement_G::GetKey("FOUGHT", GetVolumeNode()->GetWorldPosition());
}

// Takes the direct sons first and the linked nodes after them. That order matters: GetFirstEnemy
// goes by the first entry. Nodes that are no spawn points drop out in AddGenerator, and the list
// is cut at MaxGenerators.
void Mission_Switch::ListGenerators()
{
    Generators.Clear();
    for (const Node_K* son = GetFirstSon(); son; son = son->NextBrother)
        AddGenerator(*son);
    if (const VolumeAgent_K* const links = FindSonVolumeOfClass(0, K_NameCrc("NodeVolumeAgent_G"))) {
        for (const Node_K* const node : MissionVolumeAgent_G::GetLinkedNodes(*links->GetVolume()))
            AddGenerator(*node);
    }
    Generators.SetSize(LimitCount(Generators.GetCount(), MaxGenerators, "spawn points"));
}

void Mission_Switch::AddGenerator(const Node_K& node)
{
    EnemyGenerator_G* const enemies = ScriptMgr().Enemies.Get();
    if (const DummyGen* const spawnPoint = enemies ? enemies->FindGeneratorById(&node) : nullptr)
        Generators.Add(enemies->IndexOfGenerator(spawnPoint));
}

// Goes by IsFinished, not IsBeaten: one that is beaten but not finished yet is still returned.
// Null means that none is left, which wins the mission in OnEnemyKilled.
DummyGen* Mission_Switch::FindUnbeatenGenerator() const
{
    for (const int index : Generators) {
        if (DummyGen* const spawnPoint = GetGenerator(index); spawnPoint && !spawnPoint->IsFinished())
            return spawnPoint;
    }
    return nullptr;
}

// ---- In the end volume -----------------------------------------------------------------------------------------------

void Mission_Switch::Update(float dt, bool paused)
{
    MissionTemplate_G::Update(dt, paused);
    CreaturesMove_G* const hero = GetHeroMover();
    if (!hero || IsWon())
        return;
    // Comes first because it brings Peace up to date, which MayUseLoad reads further down for the
    // button and for the win.
    WatchLoad(*hero, dt);
    WatchGusts(*hero, dt);
    if (GetWantedLoad()) {
        LightLamps(hero);
        RaiseAlarms(*hero, dt);
    } else {
        // Without the wanted thing in his hands a warning that was still to come is dropped, and
        // the bout is over.
        WarnsIn  = -1;
        IsInBout = false;
    }
    if (IsShutIn(*hero, dt))
        return OnSuccess();
    WatchCharge(*hero, dt);
    // The prey is chosen anew only when it is gone or beaten. Choosing the nearest in each frame
    // would make the nose jump between two enemies that are about equally far away.
    if (const DummyGen* const prey = GetGenerator(Prey); Wanted.What == Goal::KillEnemies && (!prey || prey->IsBeaten()))
        Prey = FindNearestEnemy();
    // Exactly 0 while he could put it down in its zone, and above 0 otherwise. The button,
    // FindPlaceFor and IsWantedElsewhere all go by this.
    SincePlace = HoldsOverZone(*hero) ? 0 : SincePlace + dt;
    ShowButton(Wanted.What == Goal::DropObjects
                   ? SincePlace == 0
                   : CanShutIn(*hero)
                         || (IsInside && (Wanted.What == Goal::Action || (Wanted.What == Goal::UseNamedObject && MayUseLoad()))));
    // Goal::Now passes in the first frame that gets here; the others need him inside the end
    // volume. Goals that IsDoneInEndVolume doesn't know stop here and are won elsewhere.
    if (Wanted.What != Goal::Now && !(IsInside && IsDoneInEndVolume(*hero)))
        return;

    if (const Node_K* const goal = GetEndNode(); goal && Wanted.What == Goal::UseNamedObject)
        hero->FaceTowards(goal->GetWorldPosition());  // he strikes at what he uses it on
    // Must happen before OnSuccess, while he still holds the thing and it can be found through
    // him.
    if (Agent_K* const load = GetWantedLoad())
        HandOver(*load);
    OnSuccess();
}

/// Lost in a fall he would hardly find it down there: it flies on, and over the next railing.
void Mission_Switch::WatchLoad(const CreaturesMove_G& player, float dt)
{
    constexpr float seconds = 3, startled = 0.3f, step = 0.25f;  // the last one a distance

    // Held is what he had in the last frame. Comparing the two tells all cases apart: equal means
    // he still has it, only load means he has just taken it, only fallen means he has just lost
    // it.
    Agent_K* const load   = GetWantedLoad();
    Agent_K* const fallen = std::exchange(Held, load).Get();
    // While he lifts it: often he has come back for it, and looks the wrong way.
    if (load && load == fallen && !HasSeenWay && player.GetState() == State::CarryPickUp)
        ShowHeroHisWay();
    LooksForIt &= !load;
    const bool isStartled = player.GetState() == State::DashBump && player.GetStateTime() < startled;
    if (LooksForIt && !isStartled && player.RawStick.IsEqual({})) {  // it lies behind him
        LooksForIt = false;
        ShowHeroHisWay();
    }
    HasSeenWay = load && load == fallen;
    // Counts up while the same thing stays in his hands. Any change, to another thing or to none,
    // starts it at 0 again.
    Peace      = load && load == fallen ? Peace + dt : 0;
    // Both points start where he stands now, so the trail never leads back to where he was before
    // he had this load.
    if (load != fallen)
        Trail.fill(player.GetPosition());
    // The newest point moves on once he is more than a step away from it, and the old one slides
    // to the back. Starting at 0 and running straight, at 0.3 the trail is 0.3 and 0; at 0.4 it
    // stays so, as 0.1 is less than a step.
    if (Vec3f::Distance(Trail.front(), player.GetPosition()) > step) {
        std::shift_right(Trail.begin(), Trail.end(), 1);
        Trail.front() = player.GetPosition();
    }
    // Passes only in the very frame in which the thing has left his hands during a fall, since
    // Held is already empty in the next one. The kind is checked before the cast below relies on
    // it.
    if (FallText < 0 || load || !fallen || !fallen->Kind.Has(AgentKind::Carriable) || player.GetState() != State::Fall)
        return;
    static_cast<IT_Carrying*>(fallen)->Reset();
    ForgetLostLoad();
    ScriptMgr().Hud->ShowNotice(FallText, seconds);
}

/// Nobody reads it where pressing does nothing.
void Mission_Switch::ShowButton(bool works) const
{
    constexpr int putDown = 1058, light = 1063, shutGate = 1080;  // texts

    ActionHelper_G* const hints = ScriptMgr().ActionHints.Get();
    ActionHint* const     hint  = hints ? hints->FindHint(FindSonNamed(K_NameCrc("ACTIONHELPER"))) : nullptr;
    if (!hint)
        return;
    // Runs each frame, so the hint follows at once when he steps in or out. Goals without a text
    // of their own here set the deed to 0.
    hint->Disabled = !works;
    hint->Deed     = Wanted.What == Goal::DropObjects    ? putDown
                   : Wanted.What == Goal::UseNamedObject ? light
                   : Wanted.What == Goal::LureFirstEnemy ? shutGate
                                                         : 0;
    if (Wanted.What == Goal::DropObjects)  // the one button that puts down everything, everywhere
        hint->Actions.front() = static_cast<int>(InputAction::Fight);
}

// Null while the first spawn point has no agent, so callers must be ready for an enemy that isn't
// there.
const Agent_K* Mission_Switch::GetFirstEnemy() const
{
    const DummyGen* const first = Generators.IsEmpty() ? nullptr : GetGenerator(Generators[0]);
    return first ? first->GetAgent().Get() : nullptr;
}

// Update asks this only while he is inside. Landing on the point counts from the end of the jump
// on, whereas standing there needs the waiting state itself.
bool Mission_Switch::IsDoneInEndVolume(const CreaturesMove_G& player) const
{
    switch (Wanted.What) {
    case Goal::Enter: return true;
    case Goal::StandOnJumpPoint: return player.GetState() == State::WaitPointJump;
    case Goal::LandOnJumpPoint: return player.GetState() == State::WaitPointJump || player.GetState() == State::LandPointJumpJumpEnd;
    case Goal::Action: return player.GetCreature()->GetInputAction(InputAction::Context).Down;
    case Goal::CarryOwnObject:
    case Goal::CarryNamedObject: return GetWantedLoad();
    case Goal::UseNamedObject: return player.HasStateFlags(StateFlag::UsesCarried) && MayUseLoad();
    default: return false;
    }
}

/// A swing at a foe isn't meant for the goal, too: first he sees what comes of it.
bool Mission_Switch::MayUseLoad() const
{
    constexpr float seconds = 0.8f;
    // All four must hold: he has the thing, has had it for more than 0.8 seconds without a change,
    // no foe is after it, and every bout is won. The button and the win both ask here, so the one
    // isn't shown while the other is refused.
    return GetWantedLoad() && Peace > seconds && !FindFoe() && BoutsWon == CountBouts();
}

/// What the player carries, when the goal asks for that.
Agent_K* Mission_Switch::GetWantedLoad() const
{
    // For dropping objects this is null even with one of them in his hands; FindZoneOfLoad answers
    // for those. So lamps and alarms in Update are left to the goals that carry something to the
    // end volume.
    const CreaturesMove_G* const hero    = GetHeroMover();
    const ObjectThrow_K* const   carried = hero ? hero->GetCarried() : nullptr;
    const Node_K* const          node    = carried ? carried->GetNode() : nullptr;
    if (!node)
        return nullptr;

    switch (Wanted.What) {
    case Goal::CarryOwnObject: return GetVolume() && GetVolume()->IsMissionCarriable(node->AgentHdl.Get()) ? node->AgentHdl.Get() : nullptr;
    case Goal::CarryNamedObject:
    case Goal::UseNamedObject: return GetObjectName(node) == Wanted.Name ? node->AgentHdl.Get() : nullptr;
    default: return nullptr;
    }
}

void Mission_Switch::HandOver(Agent_K& load) const
{
    // Leaves the thing in his hands unless it is to be hidden, or is one of the volume's own and
    // he is to stop carrying.
    if (!load.Kind.Has(AgentKind::Carriable) || !(HidesCarried || (Wanted.What == Goal::CarryOwnObject && StopsCarrying)))
        return;
    auto& thing = static_cast<IT_Carrying&>(load);
    // A hidden thing isn't thrown: it goes to AfterMission as the trophy, and the lines below are
    // for one that is laid down.
    if (HidesCarried)
        return AfterMission::Get().SetTrophy(thing);
    thing.Throw(false, false);
    thing.Deliver();
    // Taken by reference, so the assignment changes the mover itself. It turns the throw a quarter
    // round and keeps its speed: (0, 1, 3) becomes (3, 1, 0).
    Vec3f& velocity = thing.GetMover()->GetVelocity();
    velocity        = { velocity.z, velocity.y, -velocity.x };  // beside him: he would hide it when he turns round to cheer
}

// ---- What happens in the game ------------------------------------------------------------------------------------------

void Mission_Switch::OnVolumeEntered(VolumeAgent_K& volume, HandleTo<Agent_K> agent)
{
    // Entering some other volume leaves the flag as it is; a plain assignment would clear it while
    // he still stands in the end volume.
    IsInside |= IsFirstEndVolume(volume);
}

void Mission_Switch::OnVolumeLeft(VolumeAgent_K& volume, HandleTo<Agent_K> agent)
{
    // The counterpart: leaving another volume doesn't change it, leaving the first end volume
    // clears it.
    IsInside &= !IsFirstEndVolume(volume);
}

void Mission_Switch::OnVolumeEnteredByEnemy(VolumeAgent_K& volume, HandleTo<Agent_K> agent)
{
    if (!agent || !IsFirstEndVolume(volume))
        return;

    // Only remembers which enemy came in. Whether that is enough is judged by IsTrapped, from
    // where the enemy is at that time.
    if ((Wanted.What == Goal::LureFirstEnemy && GetFirstEnemy() == agent.Get())
        || (Wanted.What == Goal::LureNamedEnemy && GetObjectName(agent->GetNode().Get()) == Wanted.Name))
        Lured = agent;
}

/// It is in there. One that charges must have run past the hero: neither is it enough to stand there, nor to shove it in. He sees it skid
/// to the far end first.
bool Mission_Switch::IsTrapped(const Agent_K* lured, const CreaturesMove_G& hero) const
{
    constexpr float ahead = 0.7f;   // cosine
    constexpr float skids = 0.45f;  // seconds

    const CreaturesMove_G* const mover = lured ? static_cast<const Enemies_G*>(lured)->GetCreatureMover() : nullptr;
    // The enemy must be in the box at this moment, not just have been there once, and everything
    // that bars the way must be broken.
    if (!mover || !GetEndNode() || !IsInBoxOf(*GetEndNode(), mover->GetPosition()) || CountBroken() < FindBarriers().GetCount())
        return false;
    // One that doesn't charge is trapped as soon as it is inside; the rest is for chargers.
    if (!mover->GetEnemy()->ChargeAttack)
        return true;
    const Vec3f toHero = FlatDirection(hero.GetPosition() - mover->GetPosition());
    // The hero must not be in front of it, within some 45 degrees of where it looks. Straight
    // ahead the product is 1 and it doesn't count; beside it 0 and behind it -1, and it does.
    return mover->AnimId == Anim::ChargeSlide && mover->GetStateTime() > skids && toHero.DotProduct(mover->GetForward()) < ahead;
}

void Mission_Switch::OnEnemyKilled(DummyGen& spawnPoint)
{
    const auto isHis = [&](int index) { return GetGenerator(index) == &spawnPoint; };
    if (Wanted.What != Goal::KillEnemies || !GetVolumeNode())
        return;
    // Noted from the first kill on, not just at the end, so that OnStarted knows of a fight that
    // was left halfway. Enemies of other places don't set it.
    if (std::ranges::any_of(Generators, isHis))
        LevelAdvancement_G::NoteDone(GetFightKey());
    if (!FindUnbeatenGenerator())
        OnSuccess();
}

void Mission_Switch::OnObjectSettled(Agent_K& object)
{
    if (Wanted.What != Goal::DropObjects || !GetVolume())
        return;
    const auto& things = GetVolume()->GetSons().Carriables;
    // Compares agents by address. Things that aren't on the volume's list, or came to rest outside
    // their zone, are ignored.
    const auto  own    = std::ranges::find(things, &object, [](const auto& thing) { return thing.Agent.Get(); });
    if (own == things.end() || !LiesInItsZone(*own))
        return;
    // Comes before the check of all things below: a thing that the zone now keeps is then counted
    // by its keeper, even if it has been hidden.
    TakeIn(*own, HidesCarried);
    const Node_K* const place  = FindPlaceInZone();
    CameraMove_G* const camera = place ? CameraMove_G::OfPlayer(ScriptMgr().GetFirstGame(), 0) : nullptr;
    // The view moves only while the stick is at rest, so it isn't taken from a player who is
    // already running on.
    if (CreaturesMove_G* const hero = camera ? GetHeroMover() : nullptr; hero && hero->RawStick.IsEqual({}))
        static_cast<void>(camera->GoWhereHeIsSeenWhole(place->GetWorldPosition()));  // beside what becomes of it
    // Each thing is noted by itself as a step, so those brought so far count even if the mission
    // is left before the last one.
    LevelAdvancement_G::NoteDone(GetSaveKey(*own), LevelAdvancement_G::Deed::Step);
    if (std::ranges::all_of(things, LiesInItsZone))
        OnSuccess();
}

/// Where the button is shown, if the zone then shows what is brought instead; else null.
const Node_K* Mission_Switch::FindPlaceInZone() const
{
    return HidesCarried ? FindSonNamed(K_NameCrc("ACTIONHELPER")) : nullptr;
}

/// Who reads the button while he runs presses it a stride later.
std::optional<Vec3f> Mission_Switch::FindPlaceFor(const IT_Carrying& load) const
{
    constexpr float stride = 0.35f;  // seconds

    const CreaturesMove_G* const hero  = GetHeroMover();
    const Node_K* const          place = FindPlaceInZone();
    // A zone that he has left 0.2 seconds ago still takes the thing, one left 0.5 seconds ago
    // doesn't. The load must be the very one in his hands and have a zone in this mission.
    return place && hero && hero->GetLoad() == &load && FindZoneOfLoad() && SincePlace < stride ? std::optional(place->GetWorldPosition())
                                                                                                : std::nullopt;
}

// ---- For pages and the nose ------------------------------------------------------------------------------------------

std::optional<MissionTally> Mission_Switch::GetTally() const
{
    const auto isBeaten = [](int index) { return GetGenerator(index) && GetGenerator(index)->IsBeaten(); };
    // Counts the beaten ones, finished or not, so the number can be full a little before
    // FindUnbeatenGenerator finds nobody.
    if (Wanted.What == Goal::KillEnemies)
        return { { static_cast<int>(std::ranges::count_if(Generators, isBeaten)), Generators.GetCount() } };
    if (Wanted.What == Goal::DropObjects && GetVolume()) {
        const auto& things = GetVolume()->GetSons().Carriables;
        return { { static_cast<int>(std::ranges::count_if(things, LiesInItsZone)), things.GetCount() } };
    }
    // Getting in counts as one more step. With 3 barriers of which 2 are broken it is 2 of 4, with
    // all broken 3 of 4, and 4 of 4 once it is won.
    if (const int barriers = FindBarriers().GetCount(); barriers > 0)
        return { { CountBroken() + IsWon(), barriers + 1 } };  // and then he has to get in
    return {};
}

bool Mission_Switch::GetSmellTarget(Vec3f& position) const
{
    // When there is nothing to lead to, position stays untouched and the answer is false.
    const Node_K* const node = GetVolume() ? FindSmellNode() : nullptr;
    if (!node)
        return false;
    const CreaturesMove_G* const hero = GetHeroMover();
    const std::optional<Vec3f>   over = hero && hero->GetLoad() ? FindPlaceFor(*hero->GetLoad()) : std::nullopt;
    position                          = node->GetWorldPosition();
    if (over)  // he is there, and has it before him
        position = { over->x, position.y, over->z };
    return true;
}

const Node_K* Mission_Switch::FindSmellNode() const
{
    // With the wanted thing in hand there is nothing left to fetch, whatever the goal: the way
    // leads to the end volume.
    if (GetWantedLoad())
        return GetEndNode();

    switch (Wanted.What) {
    case Goal::None:
    case Goal::Now: return nullptr;
    case Goal::DropObjects:
    case Goal::CarryOwnObject:
    case Goal::CarryNamedObject:
    case Goal::UseNamedObject: {
        // If he carries one of the things to drop, its zone is the target and nothing is searched
        // for. With neither a zone nor a thing to fetch this is null, and the nose has no target.
        const Node_K* const      zone  = FindZoneOfLoad();
        const IT_Carrying* const thing = zone ? nullptr : FindThingToFetch();
        return thing ? FindWayTo(*thing) : zone;
    }
    // Prey is below 0 until Update has chosen one, so the nearest is looked up here for that time
    // without storing it.
    case Goal::KillEnemies: return FindEnemy(Prey >= 0 ? Prey : FindNearestEnemy());
    case Goal::LureFirstEnemy: {
        const Node_K* const bait = FindSonNamed(K_NameCrc("BAIT"));
        return bait ? bait : GetEndNode();
    }
    default: return GetEndNode();
    }
}

/// Answers a place in the level's list. One that is beaten counts only until it is gone, when no other is left.
int Mission_Switch::FindNearestEnemy() const
{
    constexpr float beyondAll = 1000;

    const CreaturesMove_G* const hero    = GetHeroMover();
    int                          nearest = -1;
    float                        range   = std::numeric_limits<float>::max();
    for (const int index : Generators) {
        const Node_K* const node = FindEnemy(index);
        const float         way  = hero && node ? Vec3f::Distance(hero->GetPosition(), node->GetWorldPosition()) : 0;
        // A beaten one at 5 weighs 1005 and loses to an unbeaten one at 60. Without a hero all
        // ways are 0, and the first unbeaten one in the list is taken. Those without a node are
        // skipped; if none has one, the answer is -1.
        if (const float weighed = way + (node && GetGenerator(index)->IsBeaten() ? beyondAll : 0); node && weighed < range) {
            nearest = index;
            range   = weighed;
        }
    }
    return nearest;
}

/// What he puts down now comes to lie where it belongs. What has a place there gets to it from wherever he stands in the zone.
bool Mission_Switch::HoldsOverZone(const CreaturesMove_G& player) const
{
    constexpr float ahead = 0.17f, aboveGround = 0.05f;  // it comes to lie before his feet, and slides on a little

    const Node_K* const zone = FindZoneOfLoad();
    // Raised a little off the ground, so that a box which begins at floor level surely contains
    // the point.
    const Vec3f         feet = player.GetPosition() + K_UpAxis * aboveGround;
    // Usually the spot before him decides, as the thing lands there. If the zone shows the thing
    // itself, standing in it is enough, even when he faces outwards at its edge.
    return zone && zone->Object
        && (IsInBoxOf(*zone, feet + player.GetForwardXZ() * ahead) || (FindPlaceInZone() && IsInBoxOf(*zone, feet)));
}

/// Where he has to put down what he carries; null when that isn't asked of him.
const Node_K* Mission_Switch::FindZoneOfLoad() const
{
    const CreaturesMove_G* const hero = GetHeroMover();
    const IT_Carrying* const     load = hero && Wanted.What == Goal::DropObjects ? hero->GetLoad() : nullptr;
    if (!load || !GetVolume())
        return nullptr;
    const auto& things = GetVolume()->GetSons().Carriables;
    // Finds the load among the volume's things by address. One that isn't listed gives null, just
    // as one that is listed without a zone does.
    const auto  own    = std::ranges::find(things, load, ThingOf);
    return own != things.end() ? own->Zone.Get() : nullptr;
}

/// One that isn't where it belongs: what a thief keeps before the others, for he has just been told how to get that back.
const IT_Carrying* Mission_Switch::FindThingToFetch() const
{
    // Goes by the model's name alone, so the thing may come from anywhere in the level and not
    // just from below the volume.
    if (Wanted.What == Goal::CarryNamedObject || Wanted.What == Goal::UseNamedObject)
        return IT_Carrying::FindByModelName(Wanted.Name);
    if (!GetVolume() || (Wanted.What != Goal::CarryOwnObject && Wanted.What != Goal::DropObjects))
        return nullptr;
    const IT_Carrying* next = nullptr;
    for (const MissionVolumeAgent_G::Carriable& object : GetVolume()->GetSons().Carriables) {
        const IT_Carrying* const thing = ThingOf(object);
        // Passes over things that are nowhere to be found, and when dropping also those in place.
        // Lying in a zone means nothing for the goal of carrying one's own object.
        if (!thing || !thing->FindWhereabouts() || (Wanted.What == Goal::DropObjects && LiesInItsZone(object)))
            continue;
        if (FindThief(*thing))
            return thing;
        // Keeps the first one in the list but goes on searching, since a stolen one further down
        // still takes precedence.
        next = next ? next : thing;
    }
    return next;
}

// For named goals each thing with that name counts. For the volume's own, a thing to drop stops
// counting once it lies in its zone.
bool Mission_Switch::IsToBring(const IT_Carrying& thing) const
{
    if (Wanted.What == Goal::CarryNamedObject || Wanted.What == Goal::UseNamedObject)
        return GetObjectName(thing.GetNode().Get()) == Wanted.Name;
    if (!GetVolume() || (Wanted.What != Goal::CarryOwnObject && Wanted.What != Goal::DropObjects))
        return false;
    return std::ranges::any_of(GetVolume()->GetSons().Carriables, [&](const MissionVolumeAgent_G::Carriable& object) {
        return ThingOf(object) == &thing && !(Wanted.What == Goal::DropObjects && LiesInItsZone(object));
    });
}

bool Mission_Switch::IsWantedElsewhere(const IT_Carrying& load)
{
    const auto* const errand = MissionManager_G::Get().FindRunning<Mission_Switch>();
    // SincePlace above 0 means that he isn't over the right zone, as of the last Update. If he is,
    // or if no such mission runs, putting it down is fine and this is false.
    return errand && errand->SincePlace > 0 && errand->IsToBring(load);
}

std::optional<int> Mission_Switch::GetWordsNow() const
{
    const std::optional<DefineLine> onward = GetAgentDefine(GetVolumeNode(), Rule::OnwardTexts);
    const int                       broken = onward ? CountBroken() : 0;
    // The first text belongs to one broken barrier, so 2 broken ones read entry 1. With none
    // broken, or no entry for that number, the thief's words are used if there are any.
    return broken > 0 && onward->Has(broken - 1) ? std::optional(onward->Int(broken - 1)) : GetWordsOfThief();
}

std::optional<int> Mission_Switch::GetWordsOfThief() const
{
    // Nothing is said about a thief while he has the wanted thing in hand or carries another one
    // to its zone.
    const IT_Carrying* const     thing = GetWantedLoad() || FindZoneOfLoad() ? nullptr : FindThingToFetch();
    const DummyGen* const        hides = thing ? FindThief(*thing) : nullptr;
    const CreaturesMove_G* const runs  = thing ? thing->GetCarrier() : nullptr;
    // A thief who has hidden it goes before one who still runs with it. The text is a define on
    // his own node; without it there are no words.
    const Agent_K* const         thief = hides ? hides->GetAgent().Get() : runs ? runs->GetOwner() : nullptr;
    const auto                   text  = thief ? GetAgentDefine(thief->GetNode().Get(), "TT") : std::nullopt;
    return text ? std::optional(text->Int()) : std::nullopt;
}
