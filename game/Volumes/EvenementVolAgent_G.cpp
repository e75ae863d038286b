/*
 * Runs the events, texts and signs that are tied to a volume. On entering, a player gets the text,
 * or OnStay weighs later whether he needs it; the event then fires directly or waits in
 * FacingBehavior until a listed player faces the node and presses the button. Fire plays the
 * movies and scenes from the defines, takes the node out of the world, notes it under SaveKey and
 * moves the lever. RestoreDone puts finished events back into that end state without playing them.
 * Waiting, IsDone and IsRead are what these paths share.
 */
#include "Volumes/EvenementVolAgent_G.h"

#include "Creatures/DorvauxMove.h"
#include "Creatures/Player_G.h"
#include "Flow/Calm.h"
#include "Flow/Defines.h"
#include "Flow/Lines.h"
#include "Flow/ScriptExternals_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/ActionHelper_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/KeptNotice.h"
#include "Interface/Words.h"
#include "Kernel/Console_K.h"
#include "Missions/MiniGames/MiniGame.h"
#include "Missions/MissionManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Objects/IT_Switch.h"
#include "Objects/SceneSearch.h"
#include "Progress/LevelAdvancement_G.h"
#include "Progress/LevelData_G.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Messages.h"
#include "Volumes/Visitors.h"

namespace {

// Indices into the volume's Params, read in OnRegisterInGame.
enum Param { TextParam, FacingParam, SpokenParam, KnownFromParam };

/// What a text can teach whoever carries something, or warn him of; the first: nothing. All else needs free hands.
constexpr State WithFullHands[] = { State::Init, State::Wait, State::Fly, State::FireRun, State::ImpactWater };

// About 78 degrees to either side.
constexpr float FacingCosine  = 0.2f;
constexpr float PlainTextTime = 1;
constexpr int   CompanionText = 165;  // heads the box once the companion has joined
// Up to 16777216 a float holds each whole number exactly; above that, neighbouring text numbers
// would merge.
constexpr float LargestTextId = 1 << 24;

// How often the game notes a text as told: once when it was, and once more when he has done what it says.
constexpr int Followed = 2;

Vec3f ForwardOf(const Node_K& node)
{
    return node.WorldRot.RotateVec3(K_ForwardAxis);
}

/// Also with a load.
bool IsStanding(const CreaturesMove_G& mover)
{
    return mover.GetState() == State::Wait || mover.GetState() == State::CarryWait;
}

bool IsFacing(const Node_K& viewer, const Vec3f& point)
{
    // Height counts too: for a viewer who looks level, a point 1 ahead and 1 up gives 0.71, and
    // one straight overhead gives 0 and fails.
    Vec3f way = point - viewer.GetWorldPosition();
    return ForwardOf(viewer).DotProduct(way.Normalize()) > FacingCosine;
}

bool IsOnSlide(const CreaturesMove_G& mover)
{
    return mover.IsGliding() || mover.GetGroundBehaviour() == GroundBehaviour::Slide;
}

void PlayCutScene(const DefineLine& line)
{
    const LevelData_G* const level = ScriptMgr().CurrentLevel.Get();
    // A scene that the current level doesn't have is passed over, and the hints stay.
    if (!level || level->FindCutScene(line.Name()) < 0)
        return;
    PlayRtcByName(line.Text(0), level->WorldName, line.Text(1));
    ScriptMgr().Hud->DropSeenHints();  // he has done what they said, and needn't read them when the scene is over
}

}  // namespace

void EvenementVolAgent_G::Reset()
{
    VolumeDelayedStart_G::Reset();
    // IsDone is not touched in this body; RestoreDone relies on it to take the node of a finished
    // event out again.
    if (Node && !GetAgentDefine(Node.Get(), "CONDITION_OBJECT"))  // else its conditions say whether it is there
        Node->InsertInWorld(false);
    Waiting.Clear();
    WaitedAgent = {};
}

void EvenementVolAgent_G::OnRegisterInGame(HandleTo<Game_K> game)
{
    using Self                              = EvenementVolAgent_G;
    static constexpr DefineKey<Self> keys[] = {
        { "ACTIVE_IF_PREVIOUS_DONE", &Self::NeedsPreviousDone },
        { "ACTION_DANS_VOLUME", &Self::NeedsAction },
        { "ALWAYS_ACTIVE", &Self::IsAlwaysActive },
        { "SWITCH_MODE", &Self::FlipsSwitch },
        { "INGAME_TEXT_NO_DORVAUX", &Self::IsPlainText },
        { "TEXT_ONLY_HERE", &Self::IsTextLocal },
        { "TEXT_ONCE", &Self::IsToldOnce },
        { "TEXT_AT_ONCE", &Self::IsOfMoment },
        { "TEXT_ON_SIGN", &Self::IsOnSign },
        { "UNLABELLED", &Self::IsUnlabelled },
        { "ONLYWHENMISSION",
          [](Self& self, const DefineLine& line) { self.Mission = ScriptMgr().IsMissionConditionMet(line.Text(0), line.Text(1)); } },
    };

    constexpr float handle = 0.15f, board = 0.2f;
    constexpr float spoken = 0.6f;  // seconds: it speaks first to who stops there

    VolumeDelayedStart_G::OnRegisterInGame(game);
    // Fire notes the finished event under this key, and RestoreDone looks it up by the same one.
    if (All.Add(*this) && Node)
        SaveKey = MakeSaveKey(Node->GetWorldPosition(), All, &EvenementVolAgent_G::SaveKey);
    ReadDefines(GetNodeDefines(Node.Get()), keys, *this);
    if (const CollisionVol_K* const volume = GetVolume()) {
        // The parameter is a float: adding a half before the cut turns 41.9 into 42, not 41.
        // Negative values end at 0, which ShowText takes as no text.
        TextId          = static_cast<int>(K_Clamp(volume->Params[TextParam] + 0.5f, 0, LargestTextId));
        TextNeedsFacing = volume->Params[FacingParam] > K_Epsilon;
        IsSpoken        = volume->Params[SpokenParam] == 1;
        // Held within the range of State because it is cast to one later. 0 means that no state
        // shows the text to be known.
        KnownFrom       = static_cast<int>(K_Clamp(volume->Params[KnownFromParam], 0, static_cast<float>(::State::Count) - 1));
    }
    ActionHelper_G* const hints = ScriptMgr().ActionHints.Get();
    // An unlabelled sign falls through to the second branch and gets a hint only if it needs an
    // action.
    if (hints && IsOnSign && !IsUnlabelled)
        hints->AddHint(
            { .Owner = Node, .Position = K_UpAxis * board, .Delay = spoken, .Gives = Reachable::Event, .Deed = TextId::ActionRead });
    else if (hints && NeedsAction)
        hints->AddHint({ .Owner = Node, .Position = K_UpAxis * handle, .Gives = Reachable::Event });
}

void EvenementVolAgent_G::OnUnRegisterFromGame(HandleTo<Game_K> game)
{
    All.Remove(*this);
    SaveKey = 0;
    VolumeDelayedStart_G::OnUnRegisterFromGame(game);
}

// ---- Entering ------------------------------------------------------------------------------------------

void EvenementVolAgent_G::DelayedStart(HandleTo<Agent_K> agent)
{
    OnEnter(agent);
}

void EvenementVolAgent_G::OnEnter(HandleTo<Agent_K> agent)
{
    // AddWaitingPlayer comes last because it changes the list: only who passes the other tests is
    // entered. It refuses a player who is already there, so he can't set the event off twice in
    // one visit.
    if (IsDone || !Node || !IsOfKind(agent, AgentKind::Player) || IsSilenced() || !AddWaitingPlayer(agent))
        return;
    // A text without TEXT_ONCE comes at each entry. With it, this is the place only for an event
    // that disappears when it fires; for one that stays, OnStay decides.
    if (!IsToldOnce || (!IsAlwaysActive && IsNewToPlayer(TextId)))  // it happens again in a game that is loaded
        ShowText(*agent.Get());

    if (NeedsAction) {
        RequestBehavior(K_Behavior<&EvenementVolAgent_G::FacingBehavior>);
        // FacingBehavior runs only on this message, so the first one has to be sent from here.
        SendMessage(MsgCheckFacing, *this);
        return;
    }
    // The brother before this one counts as done when it is out of the world. Turned away here,
    // the player remains in Waiting, so he must leave and come in again for another try.
    const Node_K* const previous = Node->PrevBrother;
    if (NeedsPreviousDone && previous && !previous->Flags.Has(NodeFlag::OutOfWorld))
        return;
    Fire(agent);
}

void EvenementVolAgent_G::OnStay(HandleTo<Agent_K> agent)
{
    // Who plays one stands before a sign, perhaps, but watches a pot.
    const bool        isMiniGame  = dynamic_cast<const MiniGame*>(MissionManager_G::Get().GetTopMission());
    const auto* const mover       = MoverOfVisitor<CreaturesMove_G>(agent, AgentKind::Player);
    const bool        awaitsScene = gData.Cons->GetPendingCommandCount() > 0;  // after which it may be out of date
    if (!IsToldOnce || !mover || isMiniGame || IsSilenced() || ScriptMgr().IsGameplayBlocked() || awaitsScene || ScriptMgr().Life.IsDead()
        || (!IsOfMoment && IsInFight(mover->GetPosition())))
        return;
    if (IsOnSlide(*mover))  // whether he rushes past or is held up there
        return KeepNotice(TextId, mover->GetPlayerIndex());
    // Striking the sign is a way to ask for its text, so when the text is about Punch that strike
    // must not close the box.
    if (KnownFrom > 0 && mover->GetState() == static_cast<::State>(KnownFrom) && !mover->HasStateFlags(StateFlag::FollowsSlope)
        && !(IsReadBy(*mover) && mover->GetState() == ::State::Punch))
        ScriptMgr().Hud->EndInGameText(TextId, 0);  // he has done it, and didn't strike or stop to read
    // Called for the note it makes; the answer isn't needed. IsKnownTo finds the higher count in
    // TextsTold later.
    if (IsKnownTo(*mover))
        IsNewToPlayer(TextId, Followed);  // nor is it told in a game that is loaded
    if (StopsGame() && !mover->HasStateFlags(StateFlag::FollowsSlope))
        return;  // he has his feet on the ground first
    const bool walks = mover->HasStateFlags(StateFlag::FollowsSlope) && !IsStanding(*mover);
    // The time for which no text has been on the screen; any text sets it back to 0.
    QuietTime        = ScriptMgr().Hud->GetInGameText().empty() ? QuietTime + gData.FrameStep : 0;
    // Walking on without having done what it says makes the text available again at his next stop,
    // through IsAskedForText.
    if (QuietTime > 0 && walks && SaysWhatToDo() && !IsKnownTo(*mover))
        IsRead = false;  // he tries anew
    const bool isAskedFor = IsAskedForText(*mover);
    if (!isAskedFor && !IsTextNeeded(*mover))
        return;
    // IsNewToPlayer notes the text as it asks, so it comes after the tests that may hold the text
    // back; noted too early, it would never be told. It stands before isAskedFor so that a text he
    // asks for is noted as well.
    if (!IsNewToPlayer(TextId) && !isAskedFor)
        return;
    IsRead = HasSpoken = true;
    // A notice goes to this player alone, by his index; other texts take the common way through
    // ShowText.
    if (IsOfMoment)
        ScriptMgr().Hud->ShowNotice(TextId, 0, mover->GetPlayerIndex());
    else
        ShowText(*agent.Get());
}

void EvenementVolAgent_G::OnButton(HandleTo<Agent_K> agent)
{
    // Away from a sign the button sets off the event. At a sign it only shows the text, even one
    // he has read, and notes it as told.
    if (!IsOnSign)
        return Fire(agent);
    IsRead = HasSpoken = true;
    IsNewToPlayer(TextId);
    ShowText(*agent.Get());
}

bool EvenementVolAgent_G::IsKnownTo(const CreaturesMove_G& reader) const
{
    // The time is negative as long as he hasn't been in that state. The count covers what was done
    // before: told once gives 1 and is not enough, followed gives 2.
    return KnownFrom > 0
        && (reader.GetTimeSinceState(static_cast<::State>(KnownFrom)) >= 0
            || std::ranges::count(ScriptMgr().TextsTold, TextId) >= Followed);
}

bool EvenementVolAgent_G::SaysWhatToDo() const
{
    // Everybody waits at some time, so a text tied to Wait teaches nothing and is treated as a
    // remark.
    return KnownFrom != static_cast<int>(::State::Wait);
}

bool EvenementVolAgent_G::IsTextNeeded(const CreaturesMove_G& reader) const
{
    const MissionManager_G& missions  = MissionManager_G::Get();
    const bool              isRacing  = missions.IsMissionTypeRunning(MissionType::TimeCount);
    const bool              isTooSoon = KnownFrom > 0 ? !ScriptMgr().Hud->IsLessonWelcome() : ScriptMgr().Hud->IsBeingTold();
    // A text that stops the game never waits. Of the others, a race holds back each one, while
    // TEXT_AT_ONCE only overrides the test for another text being told.
    const bool              waits     = !StopsGame() && (isRacing || (!IsOfMoment && isTooSoon));
    // With a load in his hands he gets only texts tied to a state from WithFullHands.
    const bool              isBusy    = reader.GetLoad() && std::ranges::count(WithFullHands, static_cast<::State>(KnownFrom)) == 0;
    return !IsKnownTo(reader) && !waits && !isBusy && IsLookingAhead(reader) && IsDue();
}

bool EvenementVolAgent_G::IsDue() const
{
    return !Mission || MissionManager_G::Get().FindMissionIndex(Mission) >= 0;
}

bool EvenementVolAgent_G::IsLookingAhead(const CreaturesMove_G& reader) const
{
    constexpr float roughly = 0.5f;  // cosine: what lies there is in his picture

    // Within 60 degrees of the node's own forward axis: the node points the way he should look,
    // not at him.
    return !TextNeedsFacing || ForwardOf(*Node.Get()).DotProduct(reader.GetForwardXZ()) > roughly;
}

bool EvenementVolAgent_G::IsReadBy(const CreaturesMove_G& reader) const
{
    constexpr float near = 0.6f, beside = 0.35f;

    const Vec3f place    = Node->GetWorldPosition();
    const float distance = (place - reader.GetPosition()).GetNormXZ();
    // Measured on the ground plane. At 0.3 he may look anywhere, at 0.5 he must face the sign, and
    // at 0.7 he doesn't read it.
    return IsOnSign && (distance < beside || (distance < near && IsFacing(*reader.GetNode(), place)));
}

bool EvenementVolAgent_G::IsAskedForText(const CreaturesMove_G& reader) const
{
    constexpr float rest = 0.4f;

    // A strike works even when IsRead is set, but only while no text is on the screen.
    const bool strikes = reader.GetState() == ::State::Punch && ScriptMgr().Hud->GetInGameText().empty();  // what it tells of
    const bool isFree  = !ScriptMgr().Hud->IsBeingTold(TextId);  // he may have stopped to read that
    const bool stops   = !IsRead && isFree && IsStanding(reader) && reader.GetStateTime() > rest;
    // An instruction can be had again until he has followed it; a remark is spent once HasSpoken
    // is set, which leaving doesn't clear.
    const bool isOld   = SaysWhatToDo() ? IsKnownTo(reader) : HasSpoken;  // a jest, by itself: once
    return IsReadBy(reader) && (strikes || (stops && !isOld));
}

void EvenementVolAgent_G::OnLeave(HandleTo<Agent_K> agent)
{
    constexpr float longEnough = 3;  // seconds in all, for who reads it while he runs past

    VolumeDelayedStart_G::OnLeave(agent);
    if (IsTextLocal && IsOfKind(agent, AgentKind::Player))
        ScriptMgr().Hud->EndInGameText(TextId, longEnough);
    // The next visit starts afresh. Taking him off the list below is what lets AddWaitingPlayer
    // accept him again.
    IsRead = false;
    if (const auto* const place = std::ranges::find(Waiting, agent); place != Waiting.end())
        Waiting.Remove(static_cast<int>(place - Waiting.begin()));
}

bool EvenementVolAgent_G::IsSilenced() const
{
    const MissionManager_G& missions      = MissionManager_G::Get();
    const bool              isSignOfStory = IsTextLocal && !missions.IsToldAsStory();  // a match has its own words
    // A TEXT_ONCE event isn't silenced by its mission. IsDue tests that instead, and a player who
    // asks at the sign gets the text all the same.
    const bool              isOutOfTime   = Mission && !IsToldOnce && missions.FindMissionIndex(Mission) < 0;
    return !IsEnabled || isSignOfStory || isOutOfTime || missions.BlocksEventVolume(*this);
}

bool EvenementVolAgent_G::AddWaitingPlayer(HandleTo<Agent_K> player)
{
    // Backwards, so that removing an entry doesn't make the loop skip another. Handles that have
    // become empty are dropped here.
    for (int i = Waiting.GetCount() - 1; i >= 0; --i)
        if (!Waiting[i])
            Waiting.Remove(i);
    if (std::ranges::find(Waiting, player) != Waiting.end())
        return false;
    Waiting.Add(player);
    return true;
}

void EvenementVolAgent_G::ShowText(const Agent_K& player) const
{
    const Node_K* const body        = player.GetNode().Get();
    const bool          needsFacing = TextNeedsFacing && !IsOnSign;  // that is read from both sides
    // Without TEXT_ON_SIGN, a text that needs facing requires player and node to look the same
    // way, within 90 degrees.
    if (TextId <= 0 || !body || (needsFacing && !(ForwardOf(*Node.Get()).DotProduct(ForwardOf(*body)) > 0)))
        return;
    if (IsSpoken)
        SpeakText();
    else if (IsPlainText)
        gData.Cons->InterpretLine(Lines::AddInGameTextInfos(TextId, PlainTextTime));
    else
        gData.Cons->InterpretLine(Lines::AddTextInfos(ScriptMgr().IsLevelSWOpen() ? CompanionText : -1, TextId));
}

void EvenementVolAgent_G::SpeakText() const
{
    DorvauxMove* const    companion = ScriptMgr().IsLevelSWOpen() ? ScriptMgr().GetDorvauxMove() : nullptr;
    const Player_G* const listener  = ScriptMgr().GetPlayer();
    // While the companion is still out for an earlier line, the new one is dropped, not queued.
    if (!companion || companion->IsTimed() || !listener)
        return;
    const std::string line = GetVoiceName(TextId);
    Console_K::Print("Dialog : TT%d", TextId);
    gData.SoundMgr->PlayDialog(line, SoundInWorld, listener->GetNode().Get());
    // The companion stays as long as the recording lasts.
    companion->ShowFor(gData.SoundMgr->GetDialogDuration(line));
}

// ---- Waiting -------------------------------------------------------------------------------------------

int EvenementVolAgent_G::FacingBehavior(int code, BehaviorEntry& entry)
{
    switch (code) {
    case BehaviorCode::Test: return GetMessage(MsgCheckFacing);
    case BehaviorCode::Action:
        // The message is used up by each run, so sending it again keeps the wait alive. It ends
        // when the event has fired or nobody is left in the list.
        if (FireForFacingPlayer() || Waiting.IsEmpty())
            CancelBehavior(*entry.Handler);
        else
            SendMessage(MsgCheckFacing, *this);
        return 1;
    default: return NotHandled;
    }
}

bool EvenementVolAgent_G::FireForFacingPlayer()
{
    // If two press at once, the one who came in first is taken.
    const auto* const actor = std::ranges::find_if(Waiting, [&](HandleTo<Agent_K> agent) {
        const auto* const mover = MoverOfVisitor<CreaturesMove_G>(agent, AgentKind::Player);
        return mover && IsFacedBy(*mover) && mover->Input[Button::Context].Pressed;
    });
    if (actor == Waiting.end())
        return false;
    // Fire takes the handle by value, and has to: it clears Waiting, which actor points into.
    Fire(*actor);
    return true;
}

/// He has stopped at the sign, his hands are free, nothing is to be read, and no lever awaits him: it may be what the sign speaks of.
bool EvenementVolAgent_G::MayBeReadAgain(const CreaturesMove_G& reader) const
{
    if (reader.GetState() != ::State::Wait || !IsReadBy(reader) || IsSilenced() || !ScriptMgr().Hud->GetInGameText().empty())
        return false;
    bool isAwaited = false;
    // Signs are left out of the question. AwaitsButtonOf calls back into this method, and two
    // signs side by side would call each other without end; for anything else IsReadBy is false
    // and the call returns at once.
    All.ForEach([&](const EvenementVolAgent_G& other) { isAwaited |= !other.IsOnSign && other.AwaitsButtonOf(reader); });
    return !isAwaited;
}

bool EvenementVolAgent_G::AwaitsButtonOf(const CreaturesMove_G& mover) const
{
    if (MayBeReadAgain(mover))
        return true;
    // Facing the node isn't enough: he must also be in Waiting, that is, have entered and not
    // left.
    const auto isHis = [&](HandleTo<Agent_K> agent) { return MoverOfVisitor<CreaturesMove_G>(agent, AgentKind::Player) == &mover; };
    return NeedsAction && IsFacedBy(mover) && std::ranges::any_of(Waiting, isHis);
}

bool EvenementVolAgent_G::IsFacedBy(const CreaturesMove_G& mover) const
{
    constexpr float touch = 0.22f;  // whoever stands so near means it, wherever he looks

    if (!Node || !mover.GetNode())
        return false;
    const Vec3f place = Node->GetWorldPosition();
    // At 0.2 he counts even with his back to it; at 0.3 he has to face it.
    return IsFacing(*mover.GetNode(), place) || (place - mover.GetPosition()).GetNormXZ() < touch;
}

int EvenementVolAgent_G::WaitBehavior(int code, BehaviorEntry& entry)
{
    switch (code) {
    case BehaviorCode::Test: return GetMessage(MsgWaitForAgent);
    case BehaviorCode::Action:
        // Goes on while the awaited agent is in the world. When he is hidden, has lost his node or
        // no longer exists, the event fires, so Fire may be given an empty handle.
        if (WaitedAgent && WaitedAgent->GetNode() && !WaitedAgent->GetNode()->Flags.Has(NodeFlag::OutOfWorld)) {
            SendMessage(MsgWaitForAgent, *this);
        } else {
            Fire(WaitedAgent);
            CancelBehavior(*entry.Handler);
        }
        return 1;
    default: return NotHandled;
    }
}

// ---- The event -------------------------------------------------------------------------------------------

void EvenementVolAgent_G::Fire(HandleTo<Agent_K> agent)
{
    if (!Node)
        return;
    // The qualified name calls the version in VolumeAgent_K itself, past the overrides further
    // down.
    VolumeAgent_K::ActivateVolume(agent);
    RunActionLines();
    // An event that is always active stays in the world, is not noted as done and can fire again.
    if (!IsAlwaysActive) {
        Node->RemoveFromWorld(false);
        IsDone = true;
        LevelAdvancement_G::NoteDone(SaveKey);
    }
    // Lets FacingBehavior end, and lets an event that remains accept the same player at his next
    // entry.
    Waiting.Clear();
    if (IT_Switch* const lever = FindSwitch()) {
        lever->NextPosition();
        // Only who stands still turns and strikes; the lever moves in either case.
        if (auto* const pusher = MoverOfVisitor<CreaturesMove_G>(agent, AgentKind::Player); pusher && IsStanding(*pusher)) {
            pusher->TurnToward(pusher->GetPosition() + Flat(Node->GetWorldPosition() - pusher->GetPosition()));
            pusher->SetState(::State::Punch);
        }
    }
}

void EvenementVolAgent_G::RestoreDone(const ThingMarks& done, const Node_K* root)
{
    All.ForEach([&](EvenementVolAgent_G& event) {
        // Without a root this goes for the whole list, otherwise only for nodes in that tree.
        const bool isHere = event.Node && (!root || IsInTree(event.Node.Get(), *root));
        // IsDone covers what has fired since the level was set up, the marks what was noted
        // before.
        if (isHere && !event.IsAlwaysActive && (event.IsDone || done.Has(event.SaveKey)))
            event.ShowDone();
    });
}

void EvenementVolAgent_G::ShowDone()
{
    Node->RemoveFromWorld(false);
    // Straight to the last picture, as if the animations had already run.
    if (CollisionVol_K* const volume = GetVolume())
        volume->EndAnims();
    // The exchange sets IsDone and yields its old value. An event known only from the marks moves
    // its lever on by one, from 0 to 1; a second call finds IsDone set and leaves it at 1.
    if (IT_Switch* const lever = std::exchange(IsDone, true) ? nullptr : FindSwitch())  // else it has stayed as it was left
        lever->SetPosition(lever->GetPosition() + 1);
}

void EvenementVolAgent_G::RunActionLines() const
{
    // In the order of the defines, and a key may occur more than once; other keys are passed over.
    for (const DefineLine& line : GetNodeDefines(Node.Get())) {
        if (line.Is("PLAYMPEG"))
            gData.Cons->Execute(Lines::ChoosePlayMovie(line.Text()));
        else if (line.Is("PLAYRTC"))
            PlayCutScene(line);
    }
}

/// That it flips; null for none.
IT_Switch* EvenementVolAgent_G::FindSwitch() const
{
    // The search starts at the first son, so without sons there is no switch.
    const Node_K* const node = FlipsSwitch && Node->FirstSon ? Node->FirstSon->FindByName("SWITCH").Get() : nullptr;
    return node ? dynamic_cast<IT_Switch*>(node->AgentHdl.Get()) : nullptr;
}
