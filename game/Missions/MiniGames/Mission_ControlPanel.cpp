/*
 * Runs the panel as a chain of gates that Play passes in each frame: a waking sleeper holds up
 * everything behind him, then a shuffling pattern, then switches that don't stand right or haven't
 * stood so for long enough. The timers AwakeFor, ShuffleTime and SetFor say which gate is shut. A
 * pattern that gets through is counted, puts out lights and may start a machine, and the next one
 * is shuffled. After the last one the hero cheers, and then the mission succeeds. Setup must have
 * filled the lists and drawn a pattern before the first Play.
 */
#include "Missions/MiniGames/Mission_ControlPanel.h"

#include "Agents/AnimatedAgent_K.h"
#include "Animation/AnimFrame_K.h"
#include "Animation/Animation_K.h"
#include "Base/Random_K.h"
#include "Camera/CameraMove_G.h"
#include "Creatures/Player_G.h"
#include "Flow/Defines.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Missions/MissionSurroundings.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Objects/IT_Switch.h"
#include "Scene/World_K.h"
#include "Services/InputState.h"
#include "Vocabulary/Texts.h"

namespace {

// Sixteen lights fit the usual game: a row of four serves three patterns and one machine, so
// twelve patterns take four rows.
constexpr int   MaxLinks = 8, MaxLights = 16, UsualPatterns = 12, UsualRow = 4;
constexpr int   LeftButton = 4, RightButton = 5;
constexpr float Pause  = 0.5f;  // seconds, after each pattern
constexpr float ToBite = 0.5f;  // seconds for which the switches must stay as they are asked for: nobody hammers his way through

constexpr std::string_view SwitchList = "DEFINITION_SWITCH";
constexpr int              AllLinks   = 12;

// Null when the node has gone, is in no world or has no animation there.
AnimFrame_K* FindMotion(HandleTo<Node_K> node)
{
    const World_K* const world = node ? node->GetWorld() : nullptr;
    return world ? world->FindAnim(*node.Get()).Get() : nullptr;
}

IT_Switch* AsSwitch(HandleTo<Node_K> node)
{
    return node ? dynamic_cast<IT_Switch*>(node->AgentHdl.Get()) : nullptr;
}

}  // namespace

bool Mission_ControlPanel::HasWhatItNeeds() const
{
    const Nodes switches = FindLinksOf(SwitchList, AllLinks);
    // The test for none is needed, as all_of is true for an empty list.
    return Needs(!switches.empty() && std::ranges::all_of(switches, AsSwitch), "switches");
}

void Mission_ControlPanel::Setup(bool restart)
{
    // At least 1, whatever the define says: LightsInRow is a divisor later on.
    const auto tuned = [&](std::string_view key, int usual) {
        const std::optional<DefineLine> line = GetAgentDefine(GetVolumeNode(), key);
        return line ? std::max(line->Int(), 1) : usual;
    };

    MiniGame::Setup(restart);
    PatternCount = tuned("PATTERNS", UsualPatterns);
    LightsInRow  = tuned("LIGHTS_IN_ROW", UsualRow);
    Solved       = 0;
    NextLight = NextMachine = 0;
    ShuffleTime = SetFor = AskedFor = AwakeFor = 0;
    HasStirred                                 = false;
    const std::optional<DefineLine> patience   = GetAgentDefine(GetVolumeNode(), "PATIENCE");
    Patience                                   = patience ? patience->Float() : 0;
    Hurry                                      = patience ? patience->FloatOr(0, 1) : 0;
    EndDelay                                   = Pause;
    Frozen                                     = false;

    // Must come before DrawPattern, which needs the number of switches and PositionLimit.
    ReadSwitches();
    ReadStands();
    Machines = FindLinksOf("DEFINITION_ANIMNODE", MaxLinks);
    for (const HandleTo<Node_K> machine : Machines) {
        if (AnimFrame_K* const motion = FindMotion(machine))
            motion->Rewind();
    }
    Lights = FindSonsOf("DEFINITION_BOUTONS", MaxLights);
    // After a restart some are still hidden from the last try.
    std::ranges::for_each(Lights, ShowNode);
    DrawPattern();

    PutPlayerAtPanel();
    if (const Node_K* const stand = GetStandNode(Stand); stand && GetHeroNode())
        GetHeroNode()->SetWorldPositionRotation(stand->GetWorldPosition(), stand->WorldRot);
}

void Mission_ControlPanel::ShowWon()
{
    // Looks its nodes up anew instead of using the lists, so it works without a Setup before it.
    std::ranges::for_each(FindSonsOf("DEFINITION_BOUTONS", MaxLights), HideNode);
    for (const HandleTo<Node_K> machine : FindLinksOf("DEFINITION_ANIMNODE", MaxLinks)) {
        if (AnimFrame_K* const motion = FindMotion(machine))
            motion->SetTime(motion->Duration);
    }
}

void Mission_ControlPanel::ReadSwitches()
{
    Switches = FindLinksOf(SwitchList, MaxLinks);
    Asked    = FindLinksOf("DEFINITION_ASKED", AllLinks);
    std::ranges::for_each(Switches, ShowNode);
    std::ranges::for_each(Asked, ShowNode);
    for (int i = 0; i < GetSwitchCount(); ++i) {
        const int last = GetSwitch(i) ? GetSwitch(i)->GetLastPosition() : 0;
        // The lowest last position counts, so that a pattern suits all of them: last positions of
        // 2, 1 and 3 give 1. A switch that is missing counts as 0.
        PositionLimit  = i == 0 ? last : std::min(PositionLimit, last);
    }
}

void Mission_ControlPanel::ReadStands()
{
    const std::optional<DefineLine> name  = GetAgentDefine(GetVolumeNode(), "START_AT_DUMMY");
    const Node_K* const             first = name ? FindNode(name->Text()) : nullptr;

    // The order of the links matters: FollowPad takes the stand before his as the left one, and
    // GetSwitchInReach gives stand 0 the first two switches. A start that is found but isn't
    // linked leaves him at stand 0.
    Stands           = FindLinksOf("DEFINITION_DUMMYPOS", MaxLinks);
    const auto found = std::ranges::find_if(Stands, [&](HandleTo<Node_K> stand) { return stand.Get() == first; });
    Stand            = found != Stands.end() ? static_cast<int>(found - Stands.begin()) : 0;
}

void Mission_ControlPanel::Start()
{
    MiniGame::Start();
    // Before the sound agent is made, which is put where he stands.
    TakePlayerToStand();
    CreateSoundAgentAtPlayer(SoundObject);
}

void Mission_ControlPanel::TakePlayerToStand()
{
    PutPlayerAtPanel();

    CreaturesMove_G* const hero = GetHeroMover();
    if (const Node_K* const stand = hero ? GetStandNode(Stand) : nullptr) {
        const Vec3f place = stand->GetWorldPosition();
        hero->TeleportAndHold(place);
        // He looks the way the camera does, not at its target: the step from eye to target is
        // added to his own place. With the eye at 0, the target at 5 and his stand at 2 along an
        // axis, he faces 7.
        if (const Node_K* eye = FindNode("CAMERA_POS"), *target = FindNode("CAMERA_TARGET"); eye && target)
            hero->FaceTowards(place + target->GetWorldPosition() - eye->GetWorldPosition());
    }
}

void Mission_ControlPanel::PutPlayerAtPanel()
{
    PutPlayerIn(State::ControlPanelWait);
    SetMissionCamera(0, 0, 0);
}

void Mission_ControlPanel::OnPlayerAdded(Creatures_G& player)
{
    // IsMiniGame() is true here once the game is won or its success is on the way; until then a
    // player who comes in belongs at the panel.
    if (IsStarted() && !IsMiniGame())
        PutPlayerAtPanel();
}

// ---- Stands and switches ---------------------------------------------------------------------------------------------

Node_K* Mission_ControlPanel::GetStandNode(int stand) const
{
    // Takes indices outside the list, so FollowPad can ask for a neighbour at either end.
    return stand >= 0 && stand < std::ssize(Stands) ? Stands[stand].Get() : nullptr;
}

Vec3f Mission_ControlPanel::GetStepVelocity(int stand, float duration) const
{
    const Node_K *from = GetStandNode(Stand), *to = GetStandNode(stand);
    // A way of 3 in half a second gives a speed of 6. The test of the duration keeps it from
    // dividing by 0.
    return from && to && duration > 0 ? Flat(to->GetWorldPosition() - from->GetWorldPosition()) / duration : Vec3f();
}

IT_Switch* Mission_ControlPanel::GetSwitch(int index) const
{
    // Tests the upper end alone: the index must not be below 0.
    return index < GetSwitchCount() ? AsSwitch(Switches[index]) : nullptr;
}

void Mission_ControlPanel::FlipSwitch(bool right)
{
    if (IT_Switch* const lever = GetSwitchInReach(right))
        lever->NextPosition();
}

// ---- Playing ---------------------------------------------------------------------------------------------------------

void Mission_ControlPanel::Play(float dt)
{
    const State state = GetHeroMover()->GetState();
    // HasCheered puts him into Wait too, but sets Frozen first, or he would be fetched back to the
    // panel in the middle of his cheer.
    if (state == State::Wait && !Frozen)  // a guard has plucked him away, and the game can't be left or lost
        TakePlayerToStand();
    else if (state == State::ControlPanelWait && Solved < PatternCount)
        FollowPad();
    if (AwakeFor > 0)
        return AwaitSleep(dt);
    if (IsShuffling())
        return Shuffle(dt);
    // SetFor still tells of the frame before, so this runs when the switches come to stand right
    // or cease to.
    if (const bool isSet = IsPatternSet(); isSet != (SetFor > 0))
        ShowAsSet(isSet);
    // One frame with a wrong switch begins the half second anew.
    SetFor = IsPatternSet() ? SetFor + dt : 0;
    if (SetFor < ToBite)
        return LosePatience(dt);

    if (Solved < PatternCount)
        CountPattern();
    // Asked again because CountPattern has raised Solved. After the last pattern the pad is no
    // longer followed, so the switches stay right and EndDelay runs down here.
    if (Solved < PatternCount) {
        // It ended at 0 or a little below: from -0.02 it goes to 0.48, so the pauses don't grow
        // with the length of the frames.
        ShuffleTime += Pause;  // less what the last one took too long
        SetFor = 0;
        DrawPattern();
    } else if ((EndDelay -= dt) <= 0 && HasCheered()) {
        GiveTimeToHeist(GetBonusTime());
        OnSuccess();
    }
}

/// Before the picture fades.
bool Mission_ControlPanel::HasCheered()
{
    CreaturesMove_G& hero = *GetHeroMover();
    // The first call starts the cheer, later ones merely ask whether it is over. If it doesn't
    // begin, he isn't in StaticAction, and the game ends without waiting.
    if (!std::exchange(Frozen, true)) {
        if (AnimatedAgent_K* const sleeper = FindSleeper())
            sleeper->PlayAnim(Anim::GangAgitated1);
        PutPlayerIn(State::Wait);
        hero.TryCheer();
    }
    return hero.GetState() != State::StaticAction;
}

void Mission_ControlPanel::FollowPad()
{
    constexpr float pushed = 0.8f;

    if (GetAction(InputAction::Left).Value > pushed && GetStandNode(Stand - 1))
        PutPlayerIn(State::ControlPanelStrafLeft);
    // Two switches belong to a stand: with eight of them he gets no further than stand 3, even if
    // more stands are linked.
    if (GetAction(InputAction::Right).Value > pushed && GetStandNode(Stand + 1) && Stand < GetSwitchCount() / 2 - 1)
        PutPlayerIn(State::ControlPanelStrafRight);
    if (IsPressed(RightButton))
        Flip(true, Anim::PanelRightFlip, Anim::PanelRightBack);
    if (IsPressed(LeftButton))
        Flip(false, Anim::PanelLeftFlip, Anim::PanelLeftBack);
}

void Mission_ControlPanel::Flip(bool right, Anim::Id away, Anim::Id back)
{
    // Before the switch moves, as its old position chooses the animation.
    if (const IT_Switch* const lever = GetSwitchInReach(right))
        GetHeroMover()->PlayAnim(lever->GetPosition() == 0 ? away : back);
    // The right one adds 1: at stand 1 he has switches 2 and 3. This too must be asked before the
    // flip, since it matters whether the switch stood right until now. While patterns shuffle,
    // none is asked for and he can't spoil it.
    const int own = 2 * Stand + right;
    if (own < GetSwitchCount() && GetSwitch(own) && GetSwitch(own)->GetPosition() == Pattern[own] && !IsShuffling())
        DisturbSleeper();
    FlipSwitch(right);
}

// ---- The sleeper -----------------------------------------------------------------------------------------------------

AnimatedAgent_K* Mission_ControlPanel::FindSleeper() const
{
    const Nodes   links = FindLinksOf("DEFINITION_SLEEPER", 1);
    Node_K* const node  = links.empty() ? nullptr : links[0].Get();
    // One that has been taken out of the world counts as none.
    return node && !node->Flags.Has(NodeFlag::OutOfWorld) ? dynamic_cast<AnimatedAgent_K*>(node->AgentHdl.Get()) : nullptr;
}

void Mission_ControlPanel::DisturbSleeper()
{
    constexpr float told = 3;  // seconds

    AnimatedAgent_K* const sleeper = AwakeFor > 0 ? nullptr : FindSleeper();
    if (!sleeper)
        return;
    // The first disturbance finds HasStirred false: he stirs, with the first text. The next one
    // finds it true: he wakes, with the second text, and the flag falls back, so that it begins
    // with stirring again.
    const Anim::Id what = HasStirred ? Anim::GangAgitated1 : Anim::GangAgitated0;
    if (const HandleTo<Animation_K> waking = sleeper->GetAnim(what); waking && HasStirred) {
        // He is awake for as long as the animation lasts. Without that animation no pattern is
        // lost.
        AwakeFor = waking->Duration;
        std::ranges::for_each(Asked, HideNode);
        LoseLastPattern();
    }
    sleeper->PlayAnim(what);
    sleeper->SetNextAnim(Anim::Default);
    if (const std::optional<DefineLine> texts = GetAgentDefine(sleeper->GetNode().Get(), "TEXT"))
        ScriptMgr().Hud->ShowNotice(texts->Int(HasStirred), told);
    HasStirred = !HasStirred;
}

/// What it has moved stays so.
void Mission_ControlPanel::LoseLastPattern()
{
    if (Solved == 0 || NextLight == 0)
        return;
    --Solved;
    // Undoes what CountPattern put out. In rows of four, NextLight at 4 means that the third
    // pattern took two lights, so it goes back to 2; from 2 it goes back to 1. NextMachine stays,
    // as the part is running already.
    for (int lights = NextLight % LightsInRow == 0 ? 2 : 1; lights > 0 && NextLight > 0; --lights)
        ShowNode(Lights[--NextLight]);
}

void Mission_ControlPanel::AwaitSleep(float dt)
{
    AwakeFor -= dt;
    // The pattern is still the one from before he woke. If a shuffle is waiting, the signs stay
    // hidden until it is through.
    if (AwakeFor <= 0 && !IsShuffling())
        std::ranges::for_each(Asked, ShowNode);
}

// ---- Patterns --------------------------------------------------------------------------------------------------------

void Mission_ControlPanel::DrawPattern()
{
    Pattern.resize(Switches.size());
    for (int& position : Pattern)
        position = K_RandRange(0, PositionLimit);
    // With fewer signs than switches, the rest of the pattern goes unshown.
    for (size_t i = 0; i < std::min(Pattern.size(), Asked.size()); ++i) {
        if (IT_Switch* const sign = AsSwitch(Asked[i]))
            sign->SetPosition(Pattern[i]);
    }
}

/// Whoever was too slow has more time for the next one.
void Mission_ControlPanel::LosePatience(float dt)
{
    constexpr float rattles = 1.5f, longer = 2;  // seconds

    // While the switches stand right, the clock rests: a pattern can't slip away in the half
    // second before it counts.
    if (Patience <= 0 || SetFor > 0)
        return;
    AskedFor += dt;
    if (AskedFor > Patience - rattles) {
        KeepSounding(Sound::GameLoop);
        // Once is enough: this runs in each frame of the rattling, and a second call would wake
        // him.
        if (!HasStirred)
            DisturbSleeper();
    }
    if (AskedFor < Patience)
        return;
    // With a patience of 10 the rattling begins after 8.5 seconds. At 10 a sleeper who has stirred
    // wakes, the next pattern gets 12, and the shuffle begins.
    DisturbSleeper();
    Patience += longer;
    ShuffleTime = Pause;
}

void Mission_ControlPanel::Shuffle(float dt)
{
    AskedFor = 0;
    DrawPattern();
    ShuffleTime -= dt;
    std::ranges::for_each(Asked, IsShuffling() ? HideNode : ShowNode);  // nobody sets his like one that only passes by
    if (IsShuffling())
        return KeepSounding(Sound::GameLoop);
    // The number of tries is limited because switches with a single position match whatever is
    // drawn, and the loop would not end.
    for (int tries = 0; IsPatternSet() && tries < 20; ++tries)  // it must ask for something
        DrawPattern();
    PlayMissionSound(Sound::GameTurn);
}

int Mission_ControlPanel::FindWrongSwitch() const
{
    int i = 0;
    // A switch that has gone counts as right, so it can't block the game. Pattern must be as long
    // as Switches, which DrawPattern sees to.
    while (i < GetSwitchCount() && !(GetSwitch(i) && GetSwitch(i)->GetPosition() != Pattern[i]))
        ++i;
    return i;
}

/// The last light of a row goes out with the one before it.
void Mission_ControlPanel::CountPattern()
{
    ++Solved;
    Patience -= Hurry;
    HasStirred = false;
    PutOutLight();
    // In rows of four, the third pattern moves NextLight from 2 to 3, the last light of the row:
    // its machine starts, and that light goes out too, which leaves 4.
    if (NextLight % LightsInRow != LightsInRow - 1)
        return;
    // After the sleeper has cost him the last pattern of a row, he comes by here again: NextLight
    // is 3 and its row 0, but NextMachine is already 1, so the part isn't started twice.
    const bool isNew = NextLight / LightsInRow == NextMachine;
    if (AnimFrame_K* const motion = isNew && NextMachine < Machines.size() ? FindMotion(Machines[NextMachine++]) : nullptr)
        motion->Start();
    PlayMissionSound(Sound::GameWon);
    PutOutLight();
}

/// At once, for who wonders whether that was right. The pattern counts only when they stay so.
void Mission_ControlPanel::ShowAsSet(bool isSet)
{
    const bool   isLastOfRow = (NextLight + 1) % LightsInRow == LightsInRow - 1;
    // Hides ahead what CountPattern will put out, without moving NextLight. In rows of four, from
    // 0 one light goes, from 2 both 2 and 3. When a switch is moved away again, they come back.
    const size_t shown       = NextLight + (!isSet ? 0 : isLastOfRow ? 2 : 1);
    for (size_t i = NextLight; i < Lights.size(); ++i)
        (i < shown ? HideNode : ShowNode)(Lights[i]);
    if (isSet)
        PlayMissionSound(Sound::GameRight);
}

void Mission_ControlPanel::PutOutLight()
{
    // With fewer lights than patterns NextLight stops at the end, and Solved alone carries the
    // game on.
    if (NextLight < Lights.size())
        HideNode(Lights[NextLight++]);
}
