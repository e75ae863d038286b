/*
 * Breaks an object when the explode message comes and carries out what its node's defines ask for.
 * Explode first gives up its own behavior, then reads the spawn defines, plays the effect and adds
 * the blast. When ticks are asked for, each one posts the next until the count runs out. An item
 * that took the object's place is held in Replacement, and goes back to the item manager on a
 * reset or when the object leaves the game.
 */
#include "Objects/IT_BREAKBASE_G.h"

#include "Flow/Defines.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Objects/GameParticleMgr_G.h"
#include "Objects/ItemMgr_G.h"
#include "Physics/PhysicWorld_G.h"
#include "Scene/Geometry/LodData_K.h"
#include "Scene/World_K.h"

void IT_BREAKBASE_G::Init()
{
    Agent_K::Init();
    RequestBehavior(ExplodeBehavior);
}

void IT_BREAKBASE_G::Reset()
{
    Agent_K::Reset();
    RequestBehavior(ExplodeBehavior);
    // Replace takes the node out of the world, so a reset has to put it back.
    if (Node)
        Node->InsertInWorld(true);
    ReleaseReplacement(Game);
}

void IT_BREAKBASE_G::OnRegisterInGame(HandleTo<Game_K> game)
{
    All.Add(*this);
    Agent_K::OnRegisterInGame(game);
}

void IT_BREAKBASE_G::OnUnRegisterFromGame(HandleTo<Game_K> game)
{
    All.Remove(*this);
    ReleaseReplacement(game);
    Agent_K::OnUnRegisterFromGame(game);
}

void IT_BREAKBASE_G::Explode()
{
    // Given up before anything else, so that a second message finds no handler.
    CancelBehavior(ExplodeBehavior);
    Node_K* const node = Node.Get();
    if (!node)
        return;
    ReadSpawnDefines();
    if (const auto effect = GetAgentDefine(node, "EXPLOFX"); effect && ScriptMgr().Particles)
        ScriptMgr().Particles->PlayEffect(effect->Name(), node, true);
    // A DAMAGE line without a number counts as 1. The blast still uses the node's position when
    // REPLACE has just taken it out of the world.
    if (const auto damage = GetAgentDefine(node, "DAMAGE"); damage && GetPhysicWorld())
        GetPhysicWorld()->AddBlast(node, node->GetWorldPosition(), damage->FloatOr(1), PhysicWorld_G::UsualBlastRadius);
}

void IT_BREAKBASE_G::Tick()
{
    // With a count of 3, the first two ticks leave 2 and 1 and post another, and the third leaves
    // 0 and ends it. A count of 0 or less ends at the first tick.
    if (Count > 0 && --Count > 0)
        ScriptMgr().PostDelayedMessage(MsgSpawnTick, *this, Delay);
    else
        CancelBehavior(SpawnBehavior);
}

void IT_BREAKBASE_G::ReadSpawnDefines()
{
    // In the order in which they act.
    static constexpr DefineKey<IT_BREAKBASE_G> keys[] = {
        { "HIDESONS", [](IT_BREAKBASE_G& spawner, const DefineLine&) { spawner.Node->RemoveSonsFromWorld(); } },
        { "NUMBER", &IT_BREAKBASE_G::Count },
        { "DELAY", &IT_BREAKBASE_G::Delay },
        { "REPLACE", &IT_BREAKBASE_G::Replace },
        { "OBJECT", &IT_BREAKBASE_G::StartTicking },
    };

    StartWorldAnims();
    // Back to the defaults first, or a define that is absent would leave the values of the last
    // explosion.
    Count = 1;
    Delay = DefaultDelay;
    ReadAgentDefines(Node.Get(), keys, *this);
}

void IT_BREAKBASE_G::StartWorldAnims()
{
    World_K* const world = Game ? Game->GetWorld() : nullptr;
    if (!world)
        return;
    // Stops at the first index without a line; a name that the world doesn't know is passed over.
    for (int i = 0; const auto line = GetAgentDefine(Node.Get(), "STARTANIM", i); ++i)
        if (const Node_K* const animated = world->FindNodeByName(line->Name()).Get())
            world->StartAnim(*animated);
}

void IT_BREAKBASE_G::StartTicking(const DefineLine&)
{
    // The handler must be in place before the first tick is sent. DELAY stands before OBJECT in
    // the keys because it is used here.
    RequestBehavior(SpawnBehavior);
    SendMessage(MsgSpawnTick, *this, Delay);
}

void IT_BREAKBASE_G::Replace(const DefineLine& line)
{
    Node_K& node = *Node.Get();
    // An item still held is used again, not spawned twice.
    if (!Replacement && ScriptMgr().Items)
        Replacement = ScriptMgr().Items->SpawnItem(line.Name());

    if (Node_K* const item = Replacement ? Replacement->GetNode().Get() : nullptr) {
        Replacement->Reset();
        // The item leaves its old parent before it becomes a son of this node, and only then takes
        // over the node's place in the world.
        item->Remove(true, true);
        node.AddSon(*item, true, true);
        if (node.UserDefine)
            item->UserDefine = node.UserDefine;
        item->SetWorldTransform(node.GetWorldPosition(), node.WorldRot, &node.WorldScale);
        item->UpdateTransform();
        item->InsertInWorld(false);
        item->LightEnv = node.LightEnv;
        item->FogEnv   = node.FogEnv;
        LodData_K::CopyGroundLightTo(node, *item);
    }
    // Happens without an item too: when none could be spawned, the object just disappears.
    node.RemoveFromWorld(false);
}

void IT_BREAKBASE_G::ReleaseReplacement(HandleTo<Game_K> game)
{
    // Emptied first, so that a later call finds nothing to give back.
    const HandleTo<Agent_K> replacement = std::exchange(Replacement, {});
    if (!replacement)
        return;
    const World_K* const world = game ? game->GetWorld() : nullptr;
    if (Node_K* const item = replacement->GetNode().Get(); item && world) {
        // Hung under the world's root again, or the returned item would remain a son of this node.
        item->Remove(true, true);
        world->GetRoot()->AddSon(*item, true, true);
    }
    if (ScriptMgr().Items)
        ScriptMgr().Items->ReleaseItemAnyKey(replacement);
}
