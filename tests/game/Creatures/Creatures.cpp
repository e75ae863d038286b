/*
 * Checks what the characters of the game share: what each class can do, how they are listed,
 * hidden, ranked by distance and put to sleep, what they hold and leave behind, and how the hero
 * comes back and loses energy. Most tests lay out a Meadow, start a Pilot on it and call SpawnAlly
 * for company, then let frames pass, because ranking, sleeping and held objects are brought up to
 * date as the game runs. The Meadow has to be there before the Pilot, which plays on it. The hero
 * counts as a creature too, so the totals are one higher than the allies spawned.
 */
#include "Animation/Skel_K.h"
#include "Creatures/CreaturesBoneManip.h"
#include "Creatures/PlayerCharacters.h"
#include "Flow/ScriptManager_G.h"
#include "Kernel/Parameters_K.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MainPlayer.h"
#include "Objects/FootPrints_G.h"
#include "Objects/ItemMgr_G.h"
#include "Rendering/Renderer_K.h"
#include "Vocabulary/Names.h"
#include "game/Camera/Watching.h"

namespace {

constexpr Name_K Ally = K_NameCrc("Friends_G");

/// A lawn whose library has an ally, and a stick to hold.
struct Meadow : Course {
    // Both props are offered under their names instead of being placed, because the tests ask for
    // them while the game runs, through SpawnItem and AttachObject.
    Meadow()
    {
        PutLawn(*this, 12);
        AddProp("Friends_G", Shape().Use("STONE").Ball({ 0, 0.1f, 0 }, { 0.1f, 0.1f, 0.1f }),
                { .Spheres = { { "DURL", { 0, 0.1f, 0, 0.1f } } } });
        Offer("Friends_G");
        AddProp("IT_XBOX_X", Shape().Use("PLANKS").Beam({}, { 0, 0.2f, 0 }, 0.005f));
        Offer("IT_XBOX_X");
    }
};

Friends_G& SpawnAlly(const Vec3f& place)
{
    // The cast is to a reference, so if the library ever gives something that is no Friends_G, it
    // throws here instead of handing on a null.
    auto& ally = dynamic_cast<Friends_G&>(*ScriptMgr().Items->SpawnItem(Ally).Get());
    ally.GetCreatureMover()->TeleportOriented(place, {});
    return ally;
}

bool IsInWorld(const Agent_K& agent)
{
    return !agent.GetNode()->Flags.Has(NodeFlag::OutOfWorld);
}

/// What a class of character answers, in letters: jumps, twice, bumpers, ropes, hero, cook, sticks, fishes, dashes,
/// has several runs, shows hints, is driven by the computer.
template <class Character>
std::pair<std::string, State> Describe()
{
    const Character who;
    // The order of these answers must match that of the letters below. A class that says yes to
    // IsHumanCook alone, the sixth, gets the sixth letter and gives "C".
    const bool      answers[] = { who.CanJump(),           who.CanDoubleJump(),  who.CanUseBumpers(),      who.CanCatchRopesAndPoints(),
                                  who.IsFreeRoamingHero(), who.IsHumanCook(),    who.CanStickToSurfaces(), who.IsFishing(),
                                  who.CanDash(),           who.HasRunVariants(), who.ShowsActionHints(),   who.IsComputerDriven() };
    std::string     letters;
    for (size_t i = 0; i < std::size(answers); ++i)
        if (answers[i])
            letters += "JDBRHCSFAVTM"[i];
    return { letters, who.GetInitialState() };
}

}  // namespace

TEST(PlayerCharacters, DifferInWhatTheyCanDo)
{
    using testing::Pair;
    // One letter is enough to tell two apart: P_PAKO_C has V where P_PAKO has T, and P_AIVESK adds
    // M to what P_PAKO has.
    EXPECT_THAT(Describe<P_PAKO>(), Pair("JDBRHSAT", State::Wait));
    EXPECT_THAT(Describe<P_PAKO_C>(), Pair("JDBRHSAV", State::Wait));
    EXPECT_THAT(Describe<P_AIVESK>(), Pair("JDBRHSATM", State::Wait));
    EXPECT_THAT(Describe<P_P_SOUP>(), Pair("A", State::StaticWait));
    EXPECT_THAT(Describe<P_M_PAKO>(), Pair("C", State::Wait));
    EXPECT_THAT(Describe<P_M_WASH2>(), Pair("C", State::StaticWait));
    EXPECT_THAT(Describe<P_FISH>(), Pair("FA", State::FishingWait));
}

TEST(PlayerCharacters, HaveNames)
{
    Meadow meadow;
    Pilot  pilot(meadow);
    EXPECT_THAT((std::vector{ P_PAKO().GetDisplayName(), P_PAKO_R().GetDisplayName(), P_BORIN().GetDisplayName(),
                              P_VESK_M().GetDisplayName(), P_AIVESK().GetDisplayName(), P_AIBROM().GetDisplayName() }),
                testing::ElementsAre("Pako", "Pako", "Borin", "Vesk", "Vesk", "Brom"));
}

TEST(Creatures, TurnTowardsAnyDirection)
{
    // Long, short and tilted directions, and one that points almost straight back, where the axis
    // of a half turn is hard to find. Their length mustn't matter, so the result is compared with
    // the unit vector.
    for (const Vec3f& direction : { Vec3f{ 3, 0, 0 }, Vec3f{ 0, 0, -0.2f }, Vec3f{ -1, 2, -1 }, Vec3f{ 1e-4f, -1, -7 } })
        EXPECT_THAT(Creatures_G::DirectionToOrientation(direction).RotateVec3(K_ForwardAxis), IsAt(Unit(direction), 0.001f));
    // Straight up has no heading. The answer is then no turn at all, exactly.
    EXPECT_THAT(Creatures_G::DirectionToOrientation(K_UpAxis).RotateVec3(K_ForwardAxis), IsAt(K_ForwardAxis, 0));
}

TEST(Creatures, AreListedWhileInPlayAndComeBackAsNew)
{
    Meadow     meadow;
    Pilot      pilot(meadow);
    Friends_G& ally = SpawnAlly({ 1, 0, 1 });
    EXPECT_EQ(Creatures_G::GetCreatureCount(), 2);
    EXPECT_EQ(Friends_G::GetPlayer(0), &pilot.GetHero());
    // The ally is a creature but no player, so the hero is alone in that list.
    EXPECT_EQ(Friends_G::GetPlayer(1), nullptr);

    // This takes nothing, as the next line shows: 0.75 off leaves 0.25, so there was still a whole
    // life. ApplyDamage returns what is left and stops at 0 instead of going down to -0.5.
    EXPECT_FALSE(ally.Damage(1));
    EXPECT_EQ(ally.ApplyDamage(0.75f), 0.25f);
    EXPECT_EQ(ally.ApplyDamage(0.75f), 0);
    ally.Disable();
    pilot.Wait(0.3f);
    EXPECT_EQ(Creatures_G::GetCreatureCount(), 1);
    EXPECT_FALSE(IsInWorld(ally) || ally.GetMover()->IsActive());

    // It was disabled with no life left. Enabling gives it the full point back and puts it in the
    // list and the world at once, without a frame in between.
    ally.Enable();
    EXPECT_EQ(Creatures_G::GetCreatureAt(1), &ally);
    EXPECT_TRUE(IsInWorld(ally) && ally.GetMover()->IsActive());
    EXPECT_EQ(ally.LifePoints, 1);
    EXPECT_EQ(ally.LifeFactor, 1);
}

TEST(Creatures, HidingAllSparesThePlayerAndKeepsTheHiddenHidden)
{
    Meadow     meadow;
    Pilot      pilot(meadow);
    Friends_G &seen = SpawnAlly({ 1, 0, 1 }), &hidden = SpawnAlly({ -1, 0, 1 });
    // Hidden on its own account before HideAll, so the end of HideAll mustn't bring it back.
    hidden.Hide();

    Creatures_G::HideAll(true);
    EXPECT_FALSE(IsInWorld(seen));
    EXPECT_TRUE(IsInWorld(pilot.GetHero()));
    Creatures_G::HideAll(false);
    EXPECT_TRUE(IsInWorld(seen));
    EXPECT_FALSE(IsInWorld(hidden));

    // Now the order is turned round: HideAll hides it first, then it is renewed and hidden by its
    // own call. HideAll must not take that for its own doing when it shows the others again.
    Creatures_G::HideAll(true);
    seen.Disable();
    seen.Enable();
    seen.Hide();
    Creatures_G::HideAll(false);
    EXPECT_FALSE(IsInWorld(seen)) << "he was hidden by somebody else since";
}

TEST(Creatures, FindTheirOwnTuningByName)
{
    Meadow meadow;
    Pilot  pilot(meadow);
    // Nothing is set for the ally's name yet, so it shares the hero's value.
    EXPECT_EQ(SpawnAlly({ 1, 0, 1 }).GetTuningValue(), pilot.GetHero().GetTuningValue());

    // The block of parameters that starts at 16000 is given the ally's name, and its gravity lies
    // at that start plus the index of the tuning. A new ally is spawned afterwards to look it up.
    K_SetParameterName(16000, Ally);
    K_SetParameter(16000 + static_cast<int>(Tuning::Gravity), 1.62f);
    EXPECT_EQ(SpawnAlly({ -1, 0, 1 }).GetTuningValue(), 1.62f);
}

TEST(Creatures, AreRankedByDistanceAndSight)
{
    Meadow     meadow;
    Pilot      pilot(meadow);
    Friends_G &behind = SpawnAlly({ 0, 0, -5 }), &far = SpawnAlly({ 0, 0, 10 }), &hidden = SpawnAlly({ 0, 0, 1 });
    hidden.Hide();
    // It would be the nearest of all. The odd rank shows whether the ranking passes over the
    // hidden, since nothing here could be given 99.
    hidden.GetCreatureMover()->CameraRank = 99;
    pilot.Wait(0.5f);
    Friends_G& near = SpawnAlly({ 1, 0, 2 });
    pilot.Wait(0.2f);

    // What he can see goes first, then distance: near is about 2.2 away, far is 10, and behind
    // comes last though it is only 5 away.
    EXPECT_EQ(near.GetCreatureMover()->CameraRank, 1);
    EXPECT_EQ(far.GetCreatureMover()->CameraRank, 2);
    EXPECT_EQ(behind.GetCreatureMover()->CameraRank, 3);
    EXPECT_EQ(hidden.GetCreatureMover()->CameraRank, 99);
    // The near one was spawned half a second later than the far one, and has the lower rank in
    // time.
    EXPECT_LT(near.GetCreatureMover()->TimeRank, far.GetCreatureMover()->TimeRank);
}

TEST(Creatures, AreRankedHoweverManyThereAre)
{
    constexpr int count = 1100, columns = 40;
    Meadow        meadow;
    Pilot         pilot(meadow);
    // From 1 to 1099, in rows of 40 that begin at z 3. The last one at z 1 makes 1100 and is
    // nearer than the whole grid; with the hero there are 1101.
    for (int i = 1; i < count; ++i)
        SpawnAlly({ 0.25f * static_cast<float>(i % columns) - 5, 0, 0.25f * static_cast<float>(i / columns) + 3 });
    const Friends_G& last               = SpawnAlly({ 0, 0, 1 });
    // It starts with the worst rank, so that a 1 can only come from the ranking and not from a
    // value left standing.
    last.GetCreatureMover()->CameraRank = count;

    pilot.Wait(0.15f);
    EXPECT_EQ(Creatures_G::GetCreatureCount(), count + 1);
    EXPECT_EQ(last.GetCreatureMover()->CameraRank, 1);
}

TEST(Creatures, BeyondTheTwentyNearestSleepUnseenUntilHeComes)
{
    constexpr int count = 24, shown = 20;
    Meadow        meadow;
    Pilot         pilot(meadow);
    // Awake takes both: its movement is running and it is drawn. A sleeper that still showed, or
    // one that ran unseen, would not be counted.
    const auto    isAwake = [](const Friends_G* ally) {
        return ally->GetMover()->IsActive() && !ally->GetNode()->ObjectDatas->Flags.Has(DataFlag::Hidden);
    };
    std::vector<Friends_G*> row;
    // They stand from z 1 to 10.2. From the start the last four are too many; from 11.5, where he
    // is put next, the order is reversed and the first ones drop out.
    for (int i = 0; i < count; ++i)
        row.push_back(&SpawnAlly({ 0, 0, 1 + 0.4f * static_cast<float>(i) }));

    pilot.Wait(2.5f);
    EXPECT_EQ(std::ranges::count_if(row, isAwake), shown);
    EXPECT_TRUE(isAwake(row.front()));
    EXPECT_FALSE(isAwake(row.back()));

    pilot.GetMover().TeleportAndHold({ 0, 0, 11.5f });
    pilot.Wait(2.5f);
    EXPECT_TRUE(isAwake(row.back()));
    EXPECT_FALSE(isAwake(row.front()));
}

TEST(Creatures, CarryObjectsOnTheirBones)
{
    constexpr Name_K stick = K_NameCrc("IT_XBOX_X");
    Meadow           meadow;
    Pilot            pilot(meadow);
    Player_G&        hero = pilot.GetHero();

    // Neither a bone that doesn't exist nor an object that nobody offers may leave anything in his
    // hand.
    hero.AttachObject(999, stick);
    hero.AttachObject(Bone::RightHand, K_NameCrc("NOTHING"));
    EXPECT_FALSE(hero.GetAttachedAgent(stick) || hero.IsShowingXBoxItem());

    hero.AttachObject(Bone::RightHand, stick);
    pilot.WalkTo({ 1, 0, 1 });
    const HandleTo<Agent_K> held = hero.GetAttachedAgent(stick);
    EXPECT_TRUE(hero.IsShowingXBoxItem());
    EXPECT_THAT(held->GetNode()->GetWorldPosition(), IsAt(pilot.GetMover().GetBoneWorldPosition(Bone::RightHand), 0.005f));

    hero.DetachObject(stick);
    pilot.RunFrame();
    EXPECT_FALSE(hero.IsShowingXBoxItem());
    hero.AttachObject(Bone::RightHand, stick);
    // The same agent comes back when it is attached again; no second one is made.
    EXPECT_EQ(hero.GetAttachedAgent(stick), held);

    hero.Hide();
    hero.Show();
    // Hiding him takes the stick away for good: showing him doesn't bring it back.
    EXPECT_FALSE(hero.IsShowingXBoxItem());
    hero.DetachAll();
    // After DetachAll the agent can still be reached through the handle, but it no longer belongs
    // to a game.
    EXPECT_FALSE(hero.GetAttachedAgent(stick) || held->GetGame());
}

TEST(Creatures, HoldObjectsAsTheyAreTold)
{
    constexpr Name_K stick = K_NameCrc("IT_XBOX_X");
    Meadow           meadow;
    Pilot            pilot(meadow);
    Player_G&        hero = pilot.GetHero();
    hero.AttachObject(Bone::RightHand, stick);
    pilot.RunFrame();
    const Node_K& held    = *hero.GetAttachedAgent(stick)->GetNode().Get();
    // Taken before the offset and the turn are set, as the rotation from which the 2 radians are
    // measured.
    const Quat    upright = held.WorldRot;

    hero.SetAttachmentOffset(stick, { 0, 0.5f, 0 });
    hero.SetAttachmentRotation(stick, Quat::SetAxisAngle(2, K_UpAxis));
    pilot.RunFrame();
    EXPECT_NEAR(Vec3f::Distance(held.GetWorldPosition(), pilot.GetMover().GetBoneWorldPosition(Bone::RightHand)), 0.5f, 0.02f);
    EXPECT_NEAR(held.WorldRot.AngleTo(upright), 2, 0.1f);

    // From here on the stick no longer follows the hand. He walks off and it must not move by the
    // least bit.
    hero.SetAttachmentActive(stick, false);
    const Vec3f left = held.GetWorldPosition();
    pilot.WalkTo({ 1, 0, 1 });
    EXPECT_THAT(held.GetWorldPosition(), IsAt(left, 0)) << "it stays where he has let go of it";
}

TEST(Creatures, LeavePrintsThatFadeAsTheirFeetDry)
{
    Meadow meadow;
    Pilot  pilot(meadow);
    pilot.WalkTo({ 0, 0, 1 });
    // With dry feet he leaves nothing, so the prints below come from the time set next.
    EXPECT_THAT(ScriptMgr().FootPrints->GetPrints(), IsEmpty());

    pilot.GetMover().FootprintTime = 2.5f;
    pilot.WalkTo({ 0, 0, 2 });
    const std::span prints = ScriptMgr().FootPrints->GetPrints();
    // Front and back are read below, and with fewer than two prints they would be the same one or
    // none.
    ASSERT_GE(prints.size(), 2u);
    EXPECT_LE(prints.front().MaxAlpha, 0.5f);
    // The later print is the fainter one, because the time left had run down between the two
    // steps.
    EXPECT_LT(prints.back().MaxAlpha, prints.front().MaxAlpha);
    EXPECT_NEAR(prints.back().Position.y, 0.01f, 0.025f);
}

TEST(BoneManip, TurnsABoneForOneFrame)
{
    Meadow              meadow;
    Pilot               pilot(meadow);
    CreaturesBoneManip& bones    = *pilot.GetHero().GetBoneManip();
    const Skel_K&       skeleton = *pilot.GetHero().GetSkeleton();
    BoneNode_K &        neck = *skeleton.GetBone(Bone::Neck), &hand = *skeleton.GetBone(Bone::LeftHand);
    // Pose and world rotations are brought up to date before they are noted, or the comparisons
    // below would start from an older frame.
    bones.Update(0);
    skeleton.GetRoot()->UpdateSubtree(false);
    const Quat posed = neck.Rotation, facing = neck.WorldRotation, handPosed = hand.Rotation;
    const Quat turn = Quat::SetAxisAngle(1, K_UpAxis);

    bones.SetBoneRotation(Bone::LeftHand, turn, 1);
    EXPECT_EQ(hand.Rotation.w, handPosed.w) << "nobody has allowed that one";
    bones.SetBoneRotation(Bone::Neck, turn, 0);
    EXPECT_LT(neck.WorldRotation.AngleTo(facing), 0.002f);
    bones.SetBoneRotation(Bone::Neck, turn, 0.5f);
    // The last argument weighs the turn: half of one radian is 0.5, and 0 leaves the neck as it
    // was.
    EXPECT_NEAR(neck.WorldRotation.AngleTo(facing), 0.5f, 0.002f);
    bones.SetBoneRotation(Bone::Neck, turn, 1);
    // The next update sets the neck back to its pose, so whoever wants it turned has to ask again
    // each frame.
    bones.Update(0);
    EXPECT_LT(neck.Rotation.AngleTo(posed), 0.002f);
}

TEST(Player, ComesBackWhereAMessageSendsHim)
{
    Meadow    meadow;
    Pilot     pilot(meadow);
    Player_G& hero = pilot.GetHero();

    pilot.WalkTo({ 1, 0, 1 });
    hero.PostMessage(MsgToCheckpoint, {});
    pilot.Wait(1);
    EXPECT_LT(pilot.GetDistanceTo({ 0, 0, 0 }), 0.01f);
    EXPECT_GT(LooksAlong(pilot, K_ForwardAxis), 0.99f);

    Friends_G& sender = SpawnAlly({ -3, 0, 2 });
    sender.SendMessage(MsgRespawnAtSender, hero);
    pilot.WaitFor(State::Checkpoint);
    // The sender goes away while he is still on his way. He must arrive where it stood all the
    // same.
    sender.Disable();
    pilot.WaitForHero();
    EXPECT_LT(pilot.GetDistanceTo({ -3, 0, 2 }), 0.01f);
    EXPECT_FALSE(hero.RespawnPending);
}

TEST(Player, StandsAgainWhereHeStoodAndShowsHisHudThere)
{
    Meadow    meadow;
    Pilot     pilot(meadow);
    Player_G& hero = pilot.GetHero();
    pilot.WalkTo({ 1, 0, 1 });
    const Player_G::Placement place = hero.SavePlacement();
    const Quat                turn  = pilot.GetMover().GetRotation();
    pilot.WalkTo({ 0, 0, 0 });
    hero.LoadPlacement(place);
    EXPECT_THAT(pilot.GetPosition(), IsAt(place.Position, 0.001f));
    EXPECT_LT(pilot.GetMover().GetRotation().AngleTo(turn), 0.01f);
    // Sides of 3 and 4 give a distance of 5.
    EXPECT_NEAR(GetDistanceToMainPlayer(place.Position + Vec3f{ 3, 0, 4 }), 5, 0.001f);

    const Viewport_K& view  = gData.MainRdr->GetViewport(0);
    const int         drawn = view.GetDrawCount();
    hero.GetNode()->RemoveFromWorld(true);
    hero.UpdateHudViewport();
    // Out of the world he leaves the HUD with less to draw; back in it, the count has to be just
    // what it was.
    EXPECT_LT(view.GetDrawCount(), drawn);
    hero.GetNode()->InsertInWorld(true);
    hero.UpdateHudViewport();
    EXPECT_EQ(view.GetDrawCount(), drawn);
}

TEST(MainPlayer, KnowsWhetherAPartOfTheWorldIsStillToCome)
{
    Meadow   meadow;
    Pilot    pilot(meadow);
    World_K& world = *pilot.GetHero().GetNode()->GetWorld();
    EXPECT_FALSE(IsSubLevelPending());
    // Only a record that is both a sublevel and still requested counts as pending; each of the
    // other two lacks one half of that.
    const struct {
        SubLevelRecord::Type Kind;
        SubLevelState        State;
        bool                 IsPending;
    } cases[] = {
        { SubLevelRecord::Type::SubLevel, SubLevelState::Loaded, false },
        { SubLevelRecord::Type::SubData, SubLevelState::Requested, false },
        { SubLevelRecord::Type::SubLevel, SubLevelState::Requested, true },
    };
    for (const auto& c : cases) {
        world.SubLevels.SetSize(1);
        world.SubLevels[0].Kind  = c.Kind;
        world.SubLevels[0].State = c.State;
        EXPECT_EQ(IsSubLevelPending(), c.IsPending);
    }
    // The made-up record mustn't stay behind for the world to act on.
    world.SubLevels.Clear();
}

TEST(Creatures, StandOnSteeperGroundThanThrownThings)
{
    Meadow                 meadow;
    Pilot                  pilot(meadow);
    const CreaturesMove_G& mover = pilot.GetMover();
    // As cosines, 0.5 stands for 60 degrees and 0.707 for about 45.
    EXPECT_EQ((std::array{ mover.GetGroundCosine(), mover.GetSlopeCosine(), mover.GetBlockCosine(), mover.GetWallCosine() }),
              (std::array{ 0.5f, 0.5f, 0.707f, 0.5f }));
}

TEST(Player, LosesEnergyOnlyAloneAndWhenNotProtected)
{
    constexpr Name_K fruit = K_NameCrc("IT_LIFE");
    for (const int players : { 1, 2 }) {
        Meadow meadow;
        Pilot  pilot(meadow, { .Play = players == 1 ? "" : "PlayLevelMulti COURSE P_PAKO P_VESK_M" });
        pilot.Until("play", [] { return !ScriptMgr().IsGameplayBlocked(); });
        EXPECT_TRUE(Player_G::IsLifePickup(fruit));
        EXPECT_FALSE(Player_G::IsLifePickup(Ally));

        // Alone he loses the point, with a second player he doesn't. After the command neither
        // loses any, so the total stays at 1 and 0.
        EXPECT_EQ(pilot.GetHero().LoseEnergy(1), players == 1);
        pilot.Command("PlayerInvincible");
        EXPECT_FALSE(pilot.GetHero().LoseEnergy(1));
        EXPECT_EQ(pilot.GetLifeLost(), players == 1 ? 1 : 0);
        // The same fruit counted for both at the start. Now it does so only in the game of two.
        EXPECT_EQ(Player_G::IsLifePickup(fruit), players == 2);
    }
}
