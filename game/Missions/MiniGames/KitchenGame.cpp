/*
 * What the cooking games share: they read their rules from the volume's defines, hold the clocks
 * while the rules are read, move the cook and an onlooker, and judge the time when a dish is done.
 * Setup clears all that a round remembers, and OnStarted shows the rules. Update looks at the
 * reader's buttons before the game's own step, and at the cheer after it. Many helpers here do
 * nothing, or answer with null or -1, when a node has no animated agent, and others build on that.
 */
#include "Missions/MiniGames/KitchenGame.h"

#include "Animation/AnimationNode_K.h"
#include "Animation/Animation_K.h"
#include "Animation/PlayAnim_K.h"
#include "Animation/Skel_K.h"
#include "Base/Sixtieths_K.h"
#include "Creatures/Player_G.h"
#include "Flow/Defines.h"
#include "Flow/LevelAgent_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Interface/Words.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Missions/Mission_MorventiMaking.h"
#include "Movement/CreaturesMove_G.h"
#include "Objects/GameParticleMgr_G.h"
#include "Progress/GameMgr_G.h"
#include "Progress/MissionRecord.h"
#include "Services/InputState.h"
#include "Vocabulary/Messages.h"
#include "Vocabulary/MissionRules.h"
#include "Vocabulary/Sounds.h"
#include "Vocabulary/Texts.h"

#include <ranges>

namespace {

constexpr float ToReadRules = 7;  // seconds

bool IsEasy()
{
    return ScriptMgr().GameMgr->GetDifficulty() < Difficulty::Normal;
}

const AnimLayer* GetBodyLayer(const AnimatedAgent_K* agent)
{
    return agent && agent->GetPlayAnim() ? &agent->GetPlayAnim()->GetLayer(0) : nullptr;
}

}  // namespace

void KitchenGame::Setup(bool restart)
{
    MiniGame::Setup(restart);
    SetTimersFrozen(false);
    InTrial       = HasDefine(Rule::InTrial);
    InHeist       = HasDefine("MODE_HEIST");
    HasPranks     = HasDefine(Rule::Pranks) && !IsEasy();
    IsPrankTold   = false;
    StopRequested = Stopped = CookKnows = false;
    TouchLag                            = 0;
    PraiseText = ReadPraise = Explanation = TextId::None;
    Deafness                              = 0;
    Unheard                               = 0;
    HasSlipped = HasLeapt = false;
    ReadingTime           = 0;
    const Nodes onlookers = FindLinksOf("DEF_ONLOOKER", 1);
    Onlooker              = onlookers.empty() ? nullptr : onlookers[0];
    LetAnimal(Onlooker, Anim::StaticWait);
    // A span of 0 empties the gauge.
    if (!IsPartOfAnother())
        ShowTimeOf(0);  // in the countdown nothing is lost yet
}

void KitchenGame::OnStarted()
{
    // The words are said in either case; only where the start tutorials are skipped do the clocks
    // wait for the reader, and is the text kept up.
    IsReading = SkipsStartTutorials();
    Words.Say(GetVolumeNode());
    if (IsReading)
        Explanation = OpeningWords::GetText(GetVolumeNode());
}

void KitchenGame::Update(float dt, bool paused)
{
    if (!paused && ScriptMgr().GetPlayer()) {
        // Before the game's own step, so that the button that ends the reading has set the clocks
        // going when the game looks at it.
        FollowReader(dt);
        FollowDeafness(dt);
    }
    MiniGame::Update(dt, paused);
    if (!paused && !IsWon() && GetHeroMover() && IsCookCheering())
        FollowCheer(dt);
}

void KitchenGame::OnFailure(bool ask)
{
    MiniGame::OnFailure(ask);
    if (auto* const trial = MissionManager_G::Get().FindRunning<Mission_MorventiMaking>(); trial && InTrial)
        trial->OnDishLost();
}

void KitchenGame::OpenSounds(std::string_view son)
{
    FindMissionNode(son);
    CreateSoundAgent(SoundObject);
}

void KitchenGame::ShowThings()
{
    if (Node_K* const node = GetVolumeNode())
        node->InsertInWorld(true);
}

void KitchenGame::LeaveQuietly()
{
    RemoveSoundAgent();
    // Reading and cheering both freeze the clocks, and he may leave in the middle of either.
    SetTimersFrozen(false);
}

void KitchenGame::ShowEffect(Name_K effect, HandleTo<Node_K> place)
{
    if (GameParticleMgr_G* const particles = ScriptMgr().Particles.Get())
        particles->PlayEffect(effect, place.Get(), true);
}

// ---- Time ------------------------------------------------------------------------------------------------------------

void KitchenGame::GiveTimeToParents(float seconds)
{
    GiveTimeToTrial(seconds);
    GiveTimeToHeist(seconds);
}

/// Who loses again and again is given more time, as ever.
float KitchenGame::GetLimitOf(const MissionTemplate_G& task)
{
    const MissionVolumeAgent_G* const volume = task.GetVolume();
    const float                       usual  = volume ? volume->GetTimeByDifficulty() : 0;
    const float                       most   = volume ? GetDefineNumber(volume->GetNode().Get(), Rule::MostTime, 0) : 0;
    // The allowance shrinks in proportion, so what was added to it still counts: with 60 as usual,
    // 45 at most and an allowance of 80, he gets 80 * 45 / 60 = 60. Asking for most > 0 also keeps
    // usual from being zero in the division.
    return most > 0 && usual > most && !IsEasy() ? task.GetTimeAllowance() * most / usual : task.GetTimeAllowance();
}

void KitchenGame::ShowTimeOf(float span, float used) const
{
    // 10 used of 40 shows a quarter; more than the span stays at a full gauge.
    if (InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer())
        hud->MiniGameGauge.Value = span > 0 ? K_MinFloat(used / span, 1) : 0;
}

KitchenGame::TurnTime KitchenGame::ReadTurnTime(float least) const
{
    const std::optional<DefineLine> line  = GetAgentDefine(GetVolumeNode(), Rule::TurnTime);
    const float                     first = line ? K_MaxFloat(line->Float(), least) : least;
    // First is raised to least above, so the bounds of the clamp are in order. Numbers of 3 and 1
    // with a least of 1.5 give 3 and 1.5; without a line both are least.
    return { first, line ? K_Clamp(line->FloatOr(first, 1), least, first) : first };
}

bool KitchenGame::IsAnyPressed(int buttons)
{
    return std::ranges::any_of(std::views::iota(0, buttons), IsPressed);
}

/// Whatever he presses begins the game, and counts in it. Its clock doesn't wait for who does nothing.
void KitchenGame::FollowReader(float dt)
{
    const bool plays = IsAnyPressed(AllButtons);
    // Also when he isn't reading any more: ForgivesSlip sets an explanation in the middle of the
    // game.
    KeepExplaining(plays);
    if (!IsReading)
        return;
    ReadingTime += dt;
    IsReading = Words.AreBeingRead() && !plays && ReadingTime < ToReadRules;
    // In the frame in which the reading ends this sets the clocks going again. Later frames return
    // above and leave them alone, or they would undo the freeze of LetCookCheer.
    SetTimersFrozen(IsReading);
}

/// What tells him how it goes stays until he plays on, and for as long as it takes to read it.
void KitchenGame::KeepExplaining(bool plays)
{
    GlobalInGameDatas_G& hud     = *ScriptMgr().Hud.Get();
    const bool           isShown = hud.IsStillTold(Explanation) && !hud.IsBeingTold(Explanation);
    if (plays && isShown)
        hud.EndInGameText(Explanation, ToReadRules);
    // Once forgotten, it isn't shown again. Until then it is renewed each frame, in the form in
    // which it first came: the forgiven slip as a notice, the rules as a task.
    if (plays || !isShown)
        Explanation = TextId::None;
    else if (Explanation == TextId::OnTheHouse)
        hud.ShowNotice(Explanation, 0);
    else
        hud.ShowTask(Explanation, true);
}

int KitchenGame::GetAdvice() const
{
    return TextId::LookFirst;
}

void KitchenGame::FollowDeafness(float dt)
{
    constexpr int hammering = 7;

    if (Deafness <= 0)
        return;
    Deafness -= dt;
    // One press a frame at most is counted, and the count starts afresh when the deafness ends.
    Unheard = Deafness > 0 ? Unheard + IsAnyPressed() : 0;
    // Equal, not at least: the advice comes at the seventh press and not again at the eighth.
    if (Unheard == hammering && !IsSettled())
        ScriptMgr().Hud->ShowNotice(GetAdvice(), 0);
}

bool KitchenGame::RequestStop()
{
    // The caller asks again and again: the first call tells her to stop, and the later ones only
    // report whether FollowStop has seen her finish.
    if (!std::exchange(StopRequested, true)) {
        CookKnows = true;
        ScriptMgr().Hud->ShowNotice(StopText, 0);
        LetCook(Anim::CookStopped);
    }
    return Stopped;
}

bool KitchenGame::CanBeLeft() const
{
    return IsUndecided() && !IsMiniGame();
}

bool KitchenGame::FollowStop()
{
    // Both are asked, since she may have left the action while its animation is still the current
    // one. Once set, it stays set until Setup.
    Stopped |= StopRequested && !IsCookBusy() && !IsCookAt(Anim::CookStopped);
    return StopRequested;
}

// ---- The cook --------------------------------------------------------------------------------------------------------

void KitchenGame::LetCook(Anim::Id action)
{
    if (CreaturesMove_G* const cook = GetHeroMover()) {
        cook->StaticActionAnim = action;
        // No animation of hers has run yet, so nothing has hidden the parts that this one begins
        // without.
        if (cook->AnimId == Anim::Default)
            ShowStartOf(action);
    }
    PutPlayerIn(State::StaticAction);
}

/// Of all that belongs to her, what is seen as she begins: a dialog may stop her before she does.
void KitchenGame::ShowStartOf(Anim::Id action)
{
    Skel_K* const            skeleton = GetSkeleton(GetHeroNode());
    // Without a skeleton the animation isn't looked up, and the loop below ends at once on null.
    const Animation_K* const anim     = skeleton ? GetAnimal(GetHeroNode())->GetAnim(static_cast<Name_K>(action)).Get() : nullptr;
    for (int i = 0; anim && i < anim->VisibilityFrames.GetCount(); ++i) {
        const AnimValueFrame& part = anim->VisibilityFrames[i];
        int                   hint = 1;
        // Parts whose value is 0 at time 0 are hidden; a part without keys stays as it is.
        if (part.Keys.Count != 0 && AnimationNode_K::EvaluateValue(0, part, anim->VisibilityKeys, hint) == 0)
            skeleton->HidePart(part.Name, false);
    }
}

void KitchenGame::LetCookCheer(int praiseText)
{
    constexpr float untilPawsAreUp = 0.3f;

    praiseText = static_cast<int>(GetDefineNumber(GetVolumeNode(), "PRAISE", static_cast<float>(praiseText)));  // of this dish alone

    const bool isCup       = GetPlayMode() == PlayMode::Championship;  // there the next player waits
    const bool isToldByBox = GetVolume() && GetVolume()->GetSettings().AskForSaveAfter;

    // The cheer must not cost time. Setup and LeaveQuietly let the clocks go again.
    SetTimersFrozen(true);
    LetCook(Anim::Won);
    LetAnimal(Onlooker, Anim::Won);
    if (isCup)
        AfterMission::TellTimeOfTurn(*this);
    // Judged even if no notice will come of it, because this also records the result and sets the
    // texts with the times.
    const int verdict = GetRecord() ? JudgeTime(*GetRecord(), praiseText) : TextId::None;

    CookKnows   = true;
    // A cup or a box tells it elsewhere, so no notice; otherwise the verdict on his time goes
    // before the plain praise.
    PraiseText  = isCup || isToldByBox ? TextId::None : verdict != TextId::None ? verdict : praiseText;
    PraiseDelay = untilPawsAreUp;
    CheerTime   = 0;
}

/// Stars rain on who has beaten the time of this dish. In the story everybody is told his time and the cook's, but for who took very long.
int KitchenGame::JudgeTime(MissionRecord& record, int praiseText) const
{
    constexpr float messy          = 1.6f;  // times as long
    constexpr int   praiseAndTimes = 3644;  // a text

    const float toBeat = GetTimeToBeat(record), time = record.CurrentTime;
    if (time < toBeat)
        ShowEffect(K_NameCrc("FX_MASTERLY"), GetVolumeNode());
    if (GetPlayMode() != PlayMode::Story)
        return TextId::None;
    // Only in the story: this earns points and records the result, which a cup or a single game
    // doesn't do here.
    const bool        isBeaten = CompareWithCook(record);
    const std::string praise(GetWords(isBeaten ? TextId::FasterThanCook : praiseText));
    ScriptMgr().LevelAgent->SetTextValue(K_NameCrc("praise"), isBeaten ? praise : praise + " ");
    // With 40 to beat, 50 gets praise and both times, while 70 is over 1.6 * 40 = 64 and is told
    // that he was slower. With nothing to beat there is no verdict, and the caller falls back on
    // its own praise.
    return toBeat <= 0 ? TextId::None : time > messy * toBeat ? TextId::SlowerThanCook : praiseAndTimes;
}

/// Whether he has beaten her time.
bool KitchenGame::CompareWithCook(MissionRecord& record)
{
    LevelAgent_G& level    = *ScriptMgr().LevelAgent.Get();
    const float   toBeat   = GetTimeToBeat(record);
    const bool    isBeaten = EarnPointsForTime(record);
    // A dish without a time to beat leaves no result in the record; its texts are set all the
    // same.
    if (toBeat > 0)
        record.RecordResult();
    level.SetTextValue(K_NameCrc("cookstime"), FormatBestTime(toBeat));
    level.SetTextValue(K_NameCrc("runtime"), FormatBestTime(record.CurrentTime));
    return isBeaten;
}

void KitchenGame::FollowCheer(float dt)
{
    constexpr float       stillPlaying = 0.6f;  // seconds: what he presses until then was meant for the game
    constexpr int         lockedFrames = 2;     // else the key of the pause, still down, would open it now
    constexpr InputAction ofMenus[]    = { InputAction::MenuValid, InputAction::MenuCancel, InputAction::MenuStart };

    FollowLeap();
    CheerTime += dt;
    GlobalInGameDatas_G& hud = *ScriptMgr().Hud.Get();
    // The delay runs only while a praise is waiting, and the exchange below lets it be shown once.
    if (PraiseText >= 0 && (PraiseDelay -= dt) <= 0) {
        hud.ShowNotice(PraiseText, 0);  // below her: a card would hide her joy, and wait
        const int shown = std::exchange(PraiseText, TextId::None);
        // Remembered only if the notice really stands there: one that never came would otherwise
        // count as read, and cut the cheer short.
        ReadPraise      = hud.IsStillTold(shown) ? shown : TextId::None;
    }

    const bool hasRead = ReadPraise >= 0 && !hud.IsStillTold(ReadPraise);
    const bool presses = IsAnyPressed(AllButtons) || std::ranges::any_of(ofMenus, [](InputAction key) { return GetAction(key).Pressed; });
    // He goes on by a press or when the notice has gone, but not in the first 0.6 seconds. With
    // neither notice nor press she keeps cheering.
    if (CheerTime < stillPlaying || !(presses || hasRead))
        return;
    ReadPraise                         = TextId::None;
    ScriptMgr().GetPlayer()->InputLock = lockedFrames;
    PutPlayerIn(State::StaticWait);
}

/// What he leaps into splashes, or flies about.
void KitchenGame::FollowLeap()
{
    // A touch time of 0 or more proves that the onlooker has a layer, so it may be followed
    // without another check.
    if (HasLeapt || GetTouchTime(Onlooker) < 0 || GetBodyLayer(GetAnimal(Onlooker))->Time < GetTouchTime(Onlooker))
        return;
    HasLeapt = true;
    PlayMissionSound(Sound::CookSplash);
    ShowEffect(K_NameCrc("FX_LEAPTIN"), GetVolumeNode());
}

void KitchenGame::LetOnlookerLaugh() const
{
    LetAnimal(Onlooker, Anim::Refuse0);
    if (AnimatedAgent_K* const onlooker = GetAnimal(Onlooker))
        onlooker->AppendAnim(Anim::StaticWait);
}

void KitchenGame::TellOfPrank(int text)
{
    if (std::exchange(IsPrankTold, true))
        return;
    LetOnlookerLaugh();
    ScriptMgr().Hud->ShowNotice(text, 0);
}

bool KitchenGame::ForgivesSlip()
{
    // The first slip of a round is forgiven, and the next one isn't. The rule is put into the
    // texts before the notice comes, and KeepExplaining holds that until he plays on.
    if (std::exchange(HasSlipped, true))
        return false;
    ScriptMgr().LevelAgent->SetTextValue(K_NameCrc("rule"), GetWords(OpeningWords::GetText(GetVolumeNode())));
    ScriptMgr().Hud->ShowNotice(Explanation = TextId::OnTheHouse, 0);
    return true;
}

bool KitchenGame::LetCookRefuse(int ingredient) const
{
    LetOnlookerLaugh();

    const CreaturesMove_G* const cook    = GetHeroMover();
    const Anim::Id               refusal = AnimAfter(Anim::Refuse0, ingredient);
    // She may have no refusal for this ingredient: then she does nothing, though the onlooker has
    // laughed, and the caller learns it from the false.
    if (!cook || cook->GetAnimDuration(refusal) <= 0)
        return false;
    LetCook(refusal);
    return true;
}

bool KitchenGame::IsCookBusy()
{
    const CreaturesMove_G* const cook = GetHeroMover();
    return cook && cook->GetState() == State::StaticAction;
}

bool KitchenGame::IsCookAt(Anim::Id action)
{
    const CreaturesMove_G* const cook = GetHeroMover();
    // While she is busy, what she was told counts, since her current animation may follow a frame
    // later.
    return cook && (IsCookBusy() ? cook->StaticActionAnim : cook->AnimId) == action;
}

// ---- Animals and dishes ----------------------------------------------------------------------------------------------

AnimatedAgent_K* KitchenGame::GetAnimal(HandleTo<Node_K> node)
{
    return node ? dynamic_cast<AnimatedAgent_K*>(node->AgentHdl.Get()) : nullptr;
}

void KitchenGame::LetAnimal(HandleTo<Node_K> node, Anim::Id anim)
{
    if (AnimatedAgent_K* const animal = GetAnimal(node))
        animal->PlayAnim(static_cast<Name_K>(anim));
}

bool KitchenGame::IsAnimalAt(HandleTo<Node_K> node, Anim::Id anim)
{
    const AnimLayer* const layer = GetBodyLayer(GetAnimal(node));
    // Layer->Anim is checked first: if nothing plays and the animal lacks this animation, two
    // nulls would be equal.
    return layer && layer->Anim && layer->Anim.Get() == GetAnimal(node)->GetAnim(static_cast<Name_K>(anim)).Get();
}

bool KitchenGame::HasBegun(HandleTo<Node_K> node, Anim::Id anim)
{
    // While it is still blending in, it doesn't count as begun.
    return IsAnimalAt(node, anim) && !GetBodyLayer(GetAnimal(node))->Flags.Has(LayerFlag::Blends);
}

float KitchenGame::GetTouchTime(HandleTo<Node_K> node)
{
    constexpr int anyBone = -1;

    const AnimLayer* const layer = GetBodyLayer(GetAnimal(node));
    return layer && layer->Anim ? layer->Anim->FindMessageTime(MsgActionTouches, anyBone, 0) : -1;
}

bool KitchenGame::HasTouched(HandleTo<Node_K> node, float dt)
{
    constexpr float usualLag = K_Sixtieth / 2;  // until a frame shows it

    const float touch = GetTouchTime(node);
    // Only a touch of 0 or more leads to the dereference, and that needs an animal that is
    // playing. The lag of the last touch is added, so lateness doesn't pile up from one touch to
    // the next.
    const float since = touch < 0 ? -1 : GetAnimal(node)->GetPlayAnim()->GetLayerTime(0) - touch + TouchLag;
    if (since <= 0)
        return false;
    const float start = node.Get() == GetHeroNode() ? dt - K_Sixtieth : 0;  // the cook begins a frame after she was told
    // At 60 frames a second, a touch at 0.500 that is seen at 0.510 is 0.010 late; less the usual
    // 0.0083, the next one comes 0.0017 sooner. The cap keeps a long frame from bringing it
    // forward by more than two frames. The answer stays true while the animation runs on, and each
    // call reckons the lag anew, so a caller should act on the first.
    TouchLag          = K_MinFloat(since + start - usualLag, 2 * dt);
    return true;
}

Skel_K* KitchenGame::GetSkeleton(HandleTo<Node_K> node)
{
    // The node is dereferenced only after GetAnimal has found an agent on it.
    return GetAnimal(node) ? PlayAnim_K::FindSkeleton(*node.Get()) : nullptr;
}

void KitchenGame::ShowPart(HandleTo<Node_K> node, Name_K part, bool show)
{
    if (Skel_K* const skeleton = GetSkeleton(node))
        show ? skeleton->ShowPart(part, true) : skeleton->HidePart(part, true);
}
