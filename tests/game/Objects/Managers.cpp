// The managers of a level's sounds, effects and items.

#include "Agents/ParticlesAgent_K.h"
#include "Animation/Skel_K.h"
#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Movement/CreaturesMove_G.h"
#include "Objects/GameParticleMgr_G.h"
#include "Objects/IT_SOUND.h"
#include "Objects/ItemMgr_G.h"
#include "Vocabulary/Names.h"
#include "Vocabulary/Sounds.h"
#include "game/Playing.h"

using testing::SizeIs;

namespace {

// Must be the hash of the name that Beach gives its prop, or SpawnItem(Pebble) finds nothing.
constexpr Name_K Pebble = K_NameCrc("BaseAgent_G");

/// A lawn whose library has a pebble.
struct Beach : Course {
    Beach()
    {
        PutLawn(*this);
        AddProp("BaseAgent_G", Shape().Use("STONE").Ball({}, { 0.05f, 0.05f, 0.05f }));
        Offer("BaseAgent_G");
    }
};

// Walks the agents of the first game. The cast also accepts classes derived from Agent and skips
// empty handles, so the predicate only sees live agents of the wanted type. The pointers are raw
// and don't keep their agents alive.
template <class Agent>
std::vector<Agent*> FindAgents(const std::function<bool(Agent&)>& accepts)
{
    std::vector<Agent*> found;
    for (const HandleTo<Agent_K> handle : ScriptMgr().GetFirstGame()->GetAgents())
        if (auto* agent = dynamic_cast<Agent*>(handle.Get()); agent && accepts(*agent))
            found.push_back(agent);
    return found;
}

std::vector<IT_SOUND*> GetBusyEmitters()
{
    return FindAgents<IT_SOUND>([](IT_SOUND& emitter) { return !emitter.IsFree(); });
}

// Stopped agents may still exist and wait to be used again, so the effect's name alone isn't
// enough to call one running.
std::vector<ParticlesAgent_K*> GetRunning(Name_K effect)
{
    return FindAgents<ParticlesAgent_K>([&](ParticlesAgent_K& agent) { return agent.GetEffectName() == effect && !agent.IsStopped(); });
}

}  // namespace

TEST(LevelSounds, AnObjectKeepsItsEmitterUntilThePoolIsEmpty)
{
    Beach          beach;
    Pilot          pilot(beach);
    Game_SoundMgr& sounds = *ScriptMgr().LevelSounds.Get();
    Player_G*      hero   = &pilot.GetHero();

    sounds.PlaySoundOnObject(hero, { .Sound = Sound::Break });
    // The same sound on the same object with the same settings goes to the emitter it already has,
    // and an empty object gets none, so three requests leave one emitter busy. Another range needs
    // a second emitter.
    sounds.PlaySoundOnObject(hero, { .Sound = Sound::Break });
    sounds.PlaySoundOnObject({}, { .Sound = Sound::Break });
    ASSERT_THAT(GetBusyEmitters(), SizeIs(1));
    EXPECT_TRUE(GetBusyEmitters()[0]->IsSoundPlaying(Sound::Break));
    sounds.PlaySoundOnObject(hero, { .Sound = Sound::Break, .Range = 150 });
    EXPECT_THAT(GetBusyEmitters(), SizeIs(2));

    // Asks for more than the pool can give, so the number of busy emitters must stop at
    // EmitterCount.
    for (int i = 0; i < 40; ++i)
        sounds.PlaySoundAtPosition(hero, { 1, 0, 1 }, { .Sound = Sound::Break });
    EXPECT_THAT(GetBusyEmitters(), SizeIs(Game_SoundMgr::EmitterCount));
    // The sounds at a position were played in the hero's name too, so this one call frees the
    // whole pool.
    sounds.StopSoundOnObject(hero, Sound::Break);
    pilot.RunFrame();
    EXPECT_THAT(GetBusyEmitters(), IsEmpty());
}

TEST(LevelSounds, TravelWithTheirObjectAndFadeWhenNobodyAsks)
{
    Beach beach;
    Pilot pilot(beach);
    ScriptMgr().LevelSounds->PlaySoundOnObject(&pilot.GetHero(), { .Sound = Sound::Break });
    const IT_SOUND& emitter = *GetBusyEmitters().at(0);
    const auto      volume  = [&] { return emitter.GetChannels()[0].SentVolume; };
    const float     full    = volume();

    pilot.Steer(K_ForwardAxis);
    pilot.Wait(0.5f);
    // The sound was asked for once. It is still at full volume after 0.5 s, at half after 1 s, and
    // its emitter is free by 1.6 s.
    EXPECT_EQ(volume(), full);
    pilot.Wait(0.5f);
    EXPECT_NEAR(volume(), full / 2, 0.03f);
    // Shows that the hero has really moved. Had he stood still, the emitter would be near him
    // without following.
    EXPECT_GT(pilot.GetPosition().z, 0.5f);
    EXPECT_LT(pilot.GetDistanceTo(emitter.GetNode()->GetWorldPosition()), 0.05f);
    pilot.Wait(0.6f);
    EXPECT_TRUE(emitter.IsFree());
}

TEST(LevelSounds, RiseAsTheirObjectComesNearer)
{
    Beach                   beach;
    Pilot                   pilot(beach);
    Game_SoundMgr&          sounds = *ScriptMgr().LevelSounds.Get();
    const HandleTo<Agent_K> pebble = ScriptMgr().Items->SpawnItem(Pebble);

    // Shared by all calls of pitchAt, so each run goes on from where the last one left the pebble.
    // A positive speed lowers z and brings it nearer to the hero, a negative one takes it away.
    float      z       = 90;
    const auto pitchAt = [&](float speed) {
        // The frame runs in the loop's step, after the body, so the pebble is moved and its sound
        // asked for before each frame. Asking without a restart keeps one sound going, whose pitch
        // can then follow the motion.
        for (int frame = 0; frame < 30; ++frame, pilot.RunFrame()) {
            pebble->GetNode()->SetWorldPosition({ 0, 1, z -= speed * pilot.GetStep() });
            pebble->GetNode()->UpdateTransform();
            sounds.PlaySoundOnObject(pebble, { .Sound = Sound::Break, .Restart = false });
        }
        return GetBusyEmitters().at(0)->GetChannels()[0].SentPitch;
    };
    // The pitch of a resting pebble is the measure for the others: approaching multiplies it by
    // 1.2, going away divides it by 1.2, and a speed of 120 leaves it as it is.
    const float atRest = pitchAt(0);
    EXPECT_NEAR(pitchAt(50) / atRest, 1.2f, 0.01f);
    EXPECT_NEAR(pitchAt(-60) / atRest, 1 / 1.2f, 0.01f);
    EXPECT_FLOAT_EQ(pitchAt(120), atRest) << "too fast to be motion";
}

TEST(LevelEffects, RunWhileTheyAreAskedForAndAreUsedAgain)
{
    Beach              beach;
    Pilot              pilot(beach);
    GameParticleMgr_G& effects = *ScriptMgr().Particles.Get();
    Node_K* const      hero    = pilot.GetHero().GetNode().Get();

    pilot.Steer(K_ForwardAxis);
    // Ninety requests, one a frame, must keep a single agent running, which also has to follow the
    // hero as he walks.
    for (int frame = 0; frame < 90; ++frame, pilot.RunFrame())
        ASSERT_TRUE(effects.PlayEffect(Fx::Burn, hero, false));
    pilot.TakePicture("burn");
    const std::vector flames = GetRunning(Fx::Burn);
    ASSERT_THAT(flames, SizeIs(1));
    EXPECT_LT(pilot.GetDistanceTo(flames[0]->GetNode()->GetWorldPosition()), 0.05f);

    pilot.Steer({});
    // Without further requests the effect runs on for three emission durations. The two waits look
    // 0.1 s before and 0.1 s after that moment.
    pilot.Wait(3 * flames[0]->GetEmissionDuration(0) - 0.1f);
    EXPECT_THAT(GetRunning(Fx::Burn), SizeIs(1));
    pilot.Wait(0.2f);
    EXPECT_THAT(GetRunning(Fx::Burn), IsEmpty());

    const Vec3f place{ 1, 0, 1 };
    EXPECT_TRUE(effects.PlayEffect(Fx::Burn, nullptr, false, &place));
    // Compares pointers: the stopped agent itself is taken again, now at a fixed place and without
    // a node.
    EXPECT_EQ(GetRunning(Fx::Burn), flames);
    EXPECT_TRUE(flames[0]->GetNode()->GetWorldPosition().IsEqual(place));

    const int entries = effects.GetEntryCount();
    EXPECT_FALSE(effects.PlayEffect(K_NameCrc("FX_NOTHING"), hero, true));
    // A failed request must not leave an entry behind, or repeated unknown names would fill the
    // list.
    EXPECT_EQ(effects.GetEntryCount(), entries);
}

TEST(LevelEffects, StayOnTheirBone)
{
    Beach     beach;
    Pilot     pilot(beach);
    Player_G& hero = pilot.GetHero();
    // The first request starts the effect and the next two only prolong it, so one agent must be
    // left at the end.
    for (const bool restart : { true, false, false }) {
        ASSERT_TRUE(ScriptMgr().Particles->PlayEffectOnBone(Fx::Burn, hero.GetNode().Get(), hero.GetSkeleton(), Bone::Head, restart));
        pilot.RunFrame();
    }
    const std::vector flames = GetRunning(Fx::Burn);
    ASSERT_THAT(flames, SizeIs(1));
    EXPECT_LT(Vec3f::Distance(flames[0]->GetNode()->GetWorldPosition(), pilot.GetMover().GetBoneWorldPosition(Bone::Head)), 0.03f);
}

TEST(LevelEffects, AreStoppedByTheirPlaceWhateverTheirKey)
{
    Beach              beach;
    Pilot              pilot(beach);
    GameParticleMgr_G& effects  = *ScriptMgr().Particles.Get();
    Node_K* const      hero     = pilot.GetHero().GetNode().Get();
    Skel_K* const      skeleton = pilot.GetHero().GetSkeleton();

    // The effect and the node are the same in all four requests, but each must get an agent of its
    // own. They are then stopped in widening steps: by bone, by node, and at last everything that
    // the hero has.
    effects.PlayEffect(Fx::Burn, hero, false, nullptr, Bone::Head, skeleton);
    effects.PlayEffectKeyed(Fx::Burn, hero, 7, nullptr, false);
    effects.PlayEffectByText("FX_Burn", hero, 0, nullptr, skeleton, Bone::Head, false);
    effects.PlayEffectOnRandomBone(Fx::Burn, hero, skeleton, 0, false);
    pilot.RunFrame();
    EXPECT_THAT(GetRunning(Fx::Burn), SizeIs(4));

    effects.StopEffect(Fx::Burn, hero, skeleton, Bone::Head);
    EXPECT_THAT(GetRunning(Fx::Burn), SizeIs(3));
    effects.StopEffect(Fx::Burn, hero);
    EXPECT_THAT(GetRunning(Fx::Burn), SizeIs(1));
    effects.KillAllEffectsOf(hero);
    EXPECT_THAT(GetRunning(Fx::Burn), IsEmpty());
}

TEST(LevelEffects, EndWithTheirNode)
{
    Beach beach;
    Pilot pilot(beach);
    // The handle to the pebble isn't kept, so Reset takes away the node under a running effect.
    ScriptMgr().Particles->PlayEffect(Fx::Burn, ScriptMgr().Items->SpawnItem(Pebble)->GetNode().Get(), true);

    ScriptMgr().Items->Reset();
    pilot.Wait(0.05f);

    EXPECT_THAT(GetRunning(Fx::Burn), IsEmpty());
}

TEST(LevelItems, WaitForTheNextRequestAndAreDestroyedTwoAFrame)
{
    Beach      beach;
    Pilot      pilot(beach);
    ItemMgr_G& items = *ScriptMgr().Items.Get();
    items.Reset();
    // The cast in FindAgents lets derived classes through, so creatures have to be left out here.
    const auto countPebbles = [] { return FindAgents<BaseAgent_G>([](BaseAgent_G& agent) { return !agent.IsCreature(); }).size(); };

    const HandleTo<Agent_K> first = items.SpawnItem(Pebble);
    items.ReleaseItem(first, Pebble);
    // A second release of the same item must count for nothing. Were it entered twice, a later
    // SpawnItem would hand out the pebble while it is in use, and the count below would be 3
    // instead of 4.
    items.ReleaseItemAnyKey(first);
    EXPECT_TRUE(first->GetNode()->Flags.Has(NodeFlag::OutOfWorld));
    EXPECT_EQ(items.SpawnItem(Pebble), first);
    EXPECT_FALSE(first->GetNode()->Flags.Has(NodeFlag::OutOfWorld));
    EXPECT_FALSE(items.SpawnItem(K_NameCrc("NOTHING")));

    // The list is complete before the loop releases anything, so these are three different
    // pebbles. Spawned and released in turn, they would be one pebble used three times.
    for (const HandleTo<Agent_K> item : { items.SpawnItem(Pebble), items.SpawnItem(Pebble), items.SpawnItem(Pebble) })
        items.ReleaseItemAnyKey(item);
    pilot.Wait(3.9f);
    EXPECT_EQ(countPebbles(), 4);
    pilot.Until(
        "see the first ones go", [&] { return countPebbles() < 4; }, 0.2f);
    // Until ends on the frame in which two of the three waiting pebbles go, which leaves 2. The
    // next frame takes the third, and the last 1 is the pebble still in use.
    for (const size_t left : { 2u, 1u, 1u }) {
        EXPECT_EQ(countPebbles(), left);
        pilot.RunFrame();
    }

    items.Reset();
    // Reset also destroys items that are in use, and their handles become empty.
    EXPECT_FALSE(first);
}
