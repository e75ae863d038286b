// What a mission ends with. Where the mission manager has opened one of these, it leaves the mission's continuation to it.

#include "Flow/LevelAgent_G.h"
#include "Flow/Lines.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Interface/Words.h"
#include "Kernel/Console_K.h"
#include "Menus/DialogLook.h"
#include "Menus/Dialog_G.h"
#include "Menus/Dialogs/Dialogs.h"
#include "Menus/Dialogs/Honours.h"
#include "Menus/MenuManager_G.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Missions/Mission_MultiTemplate_G.h"
#include "Missions/Mission_TimeCount.h"
#include "Objects/IT_COLLECT_G.h"
#include "Objects/SceneSearch.h"
#include "Progress/ChampionshipToBePlayed.h"
#include "Progress/GameDefinitions.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelAdvancement_G.h"
#include "Progress/LevelData_G.h"
#include "Progress/MissionRecord.h"
#include "Progress/MultiGameToBePlayed.h"
#include "Progress/SaveImage.h"

namespace {

// Base of the dialogs that end a mission. It keeps the record and, where there is a winner to
// show, the heroes. With heroes it runs in two phases: first they are alone under the title, then
// the panel appears beside them. Derived Open functions call this one first.
class Dialog_Result : public Dialog_G {
public:
    Dialog_Result(MenuManager_G& menus, std::string name, MissionRecord* record) : Dialog_G(menus, std::move(name)), Record(record)
    {
        AwaitsRunners = true;
    }

    void Open() override
    {
        // The retry button later calls RestartResultMission without naming a mission, so the
        // manager has to learn the record here.
        MissionManager_G::Get().SetResultRecord(Record);
        Menus.AwaitLongRest();  // who still hammers on his keys would begin anew
    }

    void Update(float dt, const MenuPresses& presses) override
    {
        // The heroes move on before the presses are handled. While they are alone the wait is
        // renewed with each update, so it really starts to run out when the panel appears.
        if (Heroes) {
            Heroes->Update(dt);
            if (Heroes->AreAlone())
                Menus.AwaitLongRestOfEach();  // what the panel tells is read before any key counts
        }
        Dialog_G::Update(dt, presses);
    }

    /// Their picture stays bright.
    void Draw(const Canvas& canvas) const override
    {
        // With heroes the ordinary drawing is bypassed: first just the title, then the panel
        // alone.
        if (!Heroes)
            Dialog_G::Draw(canvas);
        else if (Heroes->AreAlone())
            Heroes->DrawTitle(canvas, Title);
        else
            DrawPanel(canvas);
    }

protected:
    void ShowHeroes(int winner)
    {
        Menus.AwaitLongRestOfEach();  // nor would they see who has won
        // Emplacing replaces any earlier heroes, and Begin then starts the new ones. Callers pass
        // 0 for the end of the game, or what FindWinner gives, which is negative for a draw.
        Heroes.emplace(winner).Begin();
    }

    // The result may be null, as when the mission is already over, so callers test it before use.
    const MissionTemplate_G* GetMission() const { return MissionManager_G::Get().FindMission(Record); }

    void AddMissionTitle()
    {
        if (Record)
            AddText(GetMissionTitle(*Record));
    }

    /// The score where the run has one, else its time.
    void AddAchievement()
    {
        constexpr int howToDreamAgain = 1068;  // a text

        // A score hides the time, and zero values add no row at all.
        if (Record && Record->CurrentScore > 0)
            AddTableRow(GetWords(TextId::Score), FormatBestScore(Record->CurrentScore));
        else if (Record && Record->CurrentTime > 0)
            AddTableRow(GetWords(TextId::Time), FormatBestTime(Record->CurrentTime));
        if (Record && !Record->CurrentTally.empty())
            AddTableRow(GetWords(TextId::SheepCounted), Record->CurrentTally);
        // Only a dream that is over has such a text, and then the hint on how to return to it
        // follows.
        if (const std::string* const toBeat = FindTimeOfDream()) {
            AddTableRow(GetWords(TextId::TimeToBeat), *toBeat);
            AddText(GetWords(howToDreamAgain), Colors::Gold);
        }
    }

    /// What was asked of him there, if he has woken up elsewhere.
    const std::string* FindTimeOfDream() const
    {
        // A dream counts as over when no volume for its record is found where the hero is now. The
        // text may be missing even then, so the result can be null for two reasons.
        const bool isOver = Record && Record->Type == MissionType::Dream && !MissionVolumeAgent_G::FindByMission(Record);
        return isOver ? ScriptMgr().LevelAgent->FindTextValue(K_NameCrc("tobeat")) : nullptr;
    }

    /// The title says how it ended.
    void AddScores(const MultiGameToBePlayed& match)
    {
        // A negative winner means a draw. Otherwise it indexes the names, and the title reads like
        // "Winner: Ann".
        const int winner = match.FindWinner();
        Title            = winner < 0 ? GetWords(TextId::Draw)
                                      : std::string(GetWords(TextId::Winner)) + ": " + match.GetNames()[static_cast<size_t>(winner)];
        // Scores and names run in parallel, so there has to be a name for each score.
        for (size_t player = 0; player < match.Scores.size(); ++player)
            AddTableRow(match.GetNames()[player], std::to_string(match.Scores[player]));
        if (match.PrizeWinner >= 0)
            AddTableRow(GetWords(TextId::PrizeTaken), match.GetNames()[static_cast<size_t>(match.PrizeWinner)]);

        const std::optional<MissionTally> tally = GetMission() ? GetMission()->GetTally() : std::nullopt;
        // What nobody has taken is the total less the points of all players: 20 plums and 13
        // points leave 7. Nothing is shown without a tally or when the rest is not positive.
        if (const int left = tally ? tally->Total - match.CountPoints() : 0; left > 0)
            AddTableRow(GetWords(TextId::PlumsLeft), std::to_string(left));
        AddRoundsWon(match.Scores.size());
    }

    /// In the order in which the players stand above.
    void AddRoundsWon(size_t players)
    {
        std::string text;
        // Just as many entries are read as there are players in the match, so the count must not
        // exceed the size of RoundsWon. Three players give a text like "2 : 0 : 1".
        for (const int rounds : std::span(ScriptMgr().GameMgr->RoundsWon).first(players))
            text += (text.empty() ? "" : " : ") + std::to_string(rounds);
        AddTableRow(GetWords(TextId::RoundsWon), text);
    }

    Button_G& AddRetryButton()
    {
        // The label is settled when the button is built, but the match and the mission are looked
        // up again when it is pressed. A match is replayed, a mission still known is restarted,
        // and one that is gone is started through its volume by a console line. The button is
        // returned so that a caller can lock it.
        return AddButton(MultiGameToBePlayed::GetMatch() ? TextId::PlayAgain : TextId::TryAgain, [this] {
            if (MultiGameToBePlayed* const match = MultiGameToBePlayed::GetMatch())
                match->Play();  // from their places
            else if (GetMission())
                MissionManager_G::Get().RestartResultMission();
            else  // it is over, and the hero is back from it
                gData.Cons->InterpretLine(Lines::StartMissionVolume(Record));
            Menus.Finish();
        });
    }

    void AddQuitButton()
    {
        AddButton(TextId::QuitToMenu, [this] { AskToQuit(Menus, [this] { Menus.QuitToFrontEnd(); }); });
    }

    void GoOn()
    {
        // The honours end before the story continues, so that the heroes' show does not run on
        // into what follows.
        if (Heroes)
            Honours::End();
        AfterMission::GoOn(Record);
        Menus.Finish();
    }

    MissionRecord* const   Record;  ///< may be null
    std::optional<Honours> Heroes;  ///< dance beside the panel
};

// Success in the story, a level, a hunt or the whole game. Mode selects what AddWhatWasWon tells,
// while the play mode and the race decide which buttons follow.
class Dialog_MISSIONSUCCESS : public Dialog_Result {
public:
    Dialog_MISSIONSUCCESS(MenuManager_G& menus, MissionRecord* record, MenuMode mode)
        : Dialog_Result(menus, "MISSIONSUCCESS", record), Mode(mode)
    {
        Top = DialogLook::ScreenMargin;  // the hero stands below it, with what he won
    }

    void Open() override
    {
        Dialog_Result::Open();
        // Marked on opening, before any button can save or continue, so that the saved game holds
        // it. Winning the game completes its level as well.
        if (Record && (Mode == MenuMode::LevelSuccess || Mode == MenuMode::GameWon))
            Record->LevelSuccess = 1;
        if (Mode == MenuMode::GameWon)
            ShowHeroes(0);
        // With an invitation Build puts the retry button first, at index 0, so 1 is the next way
        // on. After a run that was too slow the selection is left alone.
        if (InvitesAgain() && !IsTooSlow())
            Selected = 1;  // who only wants to go on needs no arrow
    }

private:
    void Build() override
    {
        AddWhatWasWon();

        // The retry button is added either here or at the very end. The same flag guards both
        // places, so it cannot appear twice.
        const bool invites = InvitesAgain();  // right below the time that is to be beaten
        if (invites)
            AddRetryButton();
        const bool isStory = !IsReplayMode();      // nothing else goes on from here
        if (isStory && Mode == MenuMode::GameWon)  // back to the title, where stories end; what is left to find awaits him
            AddButton(TextId::SaveAndQuit, [this] { SaveGame(Menus, [this] { Menus.QuitToFrontEnd(); }); });
        // Exactly one of the two ways on answers to the back key: saving if a slot is in use, else
        // going on without it. In a replay there is no save button, and Continue takes the key.
        const bool hasSlot = isStory && ScriptMgr().GameMgr->GetCurrentSaveSlot();  // else a hasty press would be asked for one
        if (isStory)
            AddButton(TextId::SaveAndContinue, [this] { SaveGame(Menus, [this] { GoOn(); }); }).IsBack = hasSlot;
        AddButton(isStory ? TextId::PlayUnsaved : TextId::Continue, [this] { GoOn(); }).IsBack = !hasSlot;
        // Needs a mission that can still be found and that does not rule out the choice.
        if (GetMission() && !GetMission()->DisablesSuccessChoice() && !invites)
            AddRetryButton();
    }

    // Null if the mission is gone or is not run against a clock, so each use tests it first.
    const Mission_TimeCount* GetRace() const { return dynamic_cast<const Mission_TimeCount*>(GetMission()); }
    bool                     IsTooSlow() const { return GetRace() && GetRace()->IsTooSlow(); }
    /// A time is still asked of him.
    bool InvitesAgain() const { return IsTooSlow() || (GetRace() && GetRace()->GetLead() > 0 && AwaitsFirstFastRun(*Record)); }

    void AddWhatWasWon()
    {
        if (Mode == MenuMode::GameWon) {
            SetTitle(TextId::GameWon);
            AddText(GetWords(TextId::Farewell));
            AddHunts();  // saved games show a share of everything, and he wonders what is left
            AddTableRow(GetWords(TextId::Time), FormatPlayTime(ScriptMgr().GameMgr->Play));
            StandAside();
        } else if (Mode == MenuMode::LevelSuccess) {
            SetTitle(TextId::LevelCompleted);
            AddText(GetLevelTitle(ScriptMgr().FindLevelOfMission(Record)));
            if (Record && Record->SecondParameter > 0)
                AddMissionTitle();
            AddHunts();
            AddWayOn();
        } else {
            SetTitle(TextId::MissionWon);
            AddMissionTitle();
            // A tutorial is treated like a collection: it reports a count rather than a time.
            const bool isHarvest = Record && Record->Type == MissionType::Tutorial;
            if (Mode == MenuMode::CollectSuccess || isHarvest) {
                AddCount();
            } else {
                AddAchievement();
                AddBestTime();
            }
            if (const MultiGameToBePlayed* const match = MultiGameToBePlayed::GetMatch())
                AddScores(*match);
        }
    }

    /// Against the clock, or a rival: by how much one of them was faster, and which time is asked of him next.
    void AddRace(const Mission_TimeCount& race)
    {
        constexpr int fasterBy = 1061;  // a text

        // Counted in hundredths: negative if he was too slow, 0 for a tie, positive if he was
        // faster.
        const int lead = race.GetLead();
        if (lead < 0)
            SetTitle(TextId::GoodRun);
        AddTableRow(GetWords(race.GetRival()), FormatBestTime(race.GetTimeToBeat()));
        // The added half puts the value in the middle of its hundredth, so that a rounding error
        // of the float cannot drop it into the one before. A lead of -150 becomes 1.505 seconds.
        if (lead != 0)
            AddTableRow(GetWords(lead < 0 ? static_cast<int>(TextId::TooSlowBy) : fasterBy),
                        FormatBestTime((static_cast<float>(std::abs(lead)) + 0.5f) / 100));
        // Points outrank a new best time, so just one of the two lines appears.
        if (race.HasEarnedPoints())
            AddText(ScriptMgr().LevelAgent->ExpandText(GetWords(TextId::NewBestRun)), Colors::Green);
        else if (lead > 0)
            AddText(GetWords(TextId::NewBestTime), Colors::Green);
        // He has won, but a faster time is still asked for the points, and this row names it.
        if (lead >= 0 && AwaitsFirstFastRun(*Record))
            AddTableRow(GetWords(TextId::BeatForPoints), FormatBestTime(GetTimeToBeat(*Record)));
    }

    /// Of a run that is timed: among those that were entered, or what is asked of him.
    void AddBestTime()
    {
        // A race that has a time to beat tells everything itself, and the rest of the function is
        // skipped.
        if (const auto* const race = dynamic_cast<const Mission_TimeCount*>(GetMission()); race && race->GetTimeToBeat() > 0)
            return AddRace(*race);
        // Both are texts, and their order agrees with that of the times only while they are
        // written in the same format. If he was slower than the dream asked, AddAchievement has
        // already named the time to beat.
        if (const std::string* const asked = FindTimeOfDream(); asked && *asked < FormatBestTime(Record->CurrentTime))
            return;
        // Runs with a score have no time to beat here; best stays 0 and no row is added.
        const float best = Record && Record->CurrentScore <= 0 ? GetTimeToBeat(*Record) : 0;
        // Whole hundredths are compared, as the player sees them. With 60.00 to beat, a run of
        // 61.25 gives 6125 - 6000 = 125, shown as 1.25 too slow.
        const int   late = best > 0 ? GetHundredths(Record->CurrentTime) - GetHundredths(best) : 0;
        if (late > 0) {
            AddTableRow(GetWords(TextId::TimeToBeat), FormatBestTime(best));
            AddTableRow(GetWords(TextId::TooSlowBy), FormatBestTime((static_cast<float>(late) + 0.5f) / 100));
        } else if (best > 0 && best == Record->CurrentTime) {
            // Reached when the time to beat is exactly the time of this run, so the run itself has
            // set it.
            AddText(GetWords(TextId::NewBestTime), Colors::Green);
        }
    }

    /// In all levels together, as he was there last.
    static std::string CountStars()
    {
        // Sums the collecting hunts of each level from its stored advancement, not from the
        // display. Levels with 3 of 10 and 4 of 5 give "7/15".
        int found = 0, hidden = 0;
        for (const HandleTo<LevelData_G>& level : ScriptMgr().Levels)
            for (const MissionRecord& hunt : level->GetAdvancement().Missions)
                if (hunt.Type == MissionType::Collect) {
                    found += hunt.Found;
                    hidden += hunt.Hidden;
                }
        return std::to_string(found) + "/" + std::to_string(hidden);
    }

    /// How far the level's own are, which go on beside the story; at its end, all stars.
    void AddHunts()
    {
        constexpr int goldenPlums = 1055, staysOpen = 1060;  // texts

        // The running counts are texts of the first player's display, so without it neither hunt
        // gets a row.
        const InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer();
        for (const MissionType type : { MissionType::Collect, MissionType::Colony }) {
            const MissionTemplate_G* const hunt = MissionManager_G::Get().FindRunning(type);
            // A hunt that is not running is left out. The colony always takes the display's text;
            // the stars do so too, except at the end of the game, when the sum over all levels
            // replaces it.
            if (hud && hunt && hunt->GetRecord())
                AddTableRow(GetMissionTitle(*hunt->GetRecord()), type == MissionType::Colony ? hud->Colony.Text
                                                                 : Mode == MenuMode::GameWon ? CountStars()
                                                                                             : hud->Collect.Text);
        }
        // A completed level lists its own plums and races. The other caller, the won game, gets
        // one total, and only if at least one plum is done.
        if (Mode == MenuMode::LevelSuccess)
            AddPlumsAndRaces(*this);
        else if (const MissionTally plums = PagePlums::Count(); plums.Done > 0)
            AddTableRow(GetWords(goldenPlums), plums.GetText());
        if (Mode == MenuMode::LevelSuccess && MissionManager_G::Get().FindRunning(MissionType::Collect))
            AddText(GetWords(staysOpen));
    }

    /// What "What to do" will say when this is closed, unless a scene is about to show it.
    void AddWayOn()
    {
        const MissionVolumeAgent_G* const volume = MissionVolumeAgent_G::FindByMission(Record);
        // A scene that will play after closing takes over the telling, so the panel adds nothing.
        // Without a volume there is no such scene.
        if (volume && WillBePlayed(volume->GetSettings().SceneAfterClose))
            return;
        if (const BriefingInfo* const next = BriefingInfo::FindActive(ScriptMgr().Definitions->Briefings)) {
            AddText(GetWords(next->TextId), Colors::Gold);
            StandAside();  // so tall a panel would hide him
            Width = NarrowWidth;
        }
    }

    void AddCount()
    {
        const InGamePlayer_G* const       hud   = InGamePlayer_G::OfFirstPlayer();
        const std::optional<MissionTally> tally = GetMission() ? GetMission()->GetTally() : std::nullopt;
        // The mission's own tally comes first. The display's counter stands in where the mission
        // keeps none or is gone, and with neither no row appears.
        if (tally)
            AddTableRow(GetWords(TextId::Collected), tally->GetText());
        else if (hud && Record)
            AddTableRow(GetWords(TextId::Collected), Record->Type == MissionType::Colony ? hud->Colony.Text : hud->Collect.Text);
    }

    MenuMode Mode;
};

class Dialog_MISSIONFAILED : public Dialog_Result {
public:
    Dialog_MISSIONFAILED(MenuManager_G& menus, MissionRecord* record) : Dialog_Result(menus, "MISSIONFAILED", record) {}

private:
    void Build() override
    {
        SetTitle(TextId::MissionFailed);
        AddMissionTitle();
        // The texts must follow the order of MissionType, as the type is added to the first text's
        // number.
        if (Record)
            AddText(GetWords(TextId::FirstMissionLoss + static_cast<int>(Record->Type)));
        if (ChampionshipToBePlayed::GetInTurns() && Record)
            AddTableRow(GetWords(TextId::NewTry), FormatTime(Record->CurrentTime));
        ChampionshipToBePlayed::AddLostRound(*this);
        // Mirrors the ways of the retry button: a mission still known decides for itself, while
        // one that is over can be started again only through its volume.
        AddRetryButton().Selectable = GetMission() ? GetMission()->CanRetry() : MissionVolumeAgent_G::FindByMission(Record) != nullptr;
        if (const PlayMode mode = MissionManager_G::Get().GetPlayMode();
            mode != PlayMode::Extra)  // after a game of the shop nothing goes on
            AddBackButton(mode == PlayMode::Championship ? TextId::LeaveGame : TextId::LeaveForNow, [this] { Leave(); });
        AddQuitButton();
    }

    void Leave()
    {
        // Outside a cup leaving is just going on. In a cup it costs the turn, so he is asked
        // first, and the turn ends and the menus close only on his consent.
        if (MissionManager_G::Get().GetPlayMode() != PlayMode::Championship)
            return GoOn();
        AskToGiveUp(Menus, [this] {
            MissionManager_G::EndLostTurn(Record);
            Menus.Finish();
        });
    }
};

/// A game of the shop was won. No continuation follows that would enter its result.
class Dialog_MINIGAMESUCCESS : public Dialog_Result {
public:
    Dialog_MINIGAMESUCCESS(MenuManager_G& menus, MissionRecord* record) : Dialog_Result(menus, "MINIGAMESUCCESS", record) {}

    void Open() override
    {
        Dialog_Result::Open();
        if (!Record)
            return;
        // The points are settled before this run is recorded, so that the check does not already
        // find the run among the results.
        HasEarned = EarnPointsForTime(*Record);
        Record->RecordResult();
        // What is saved depends on the outcome: earned points touch more than the table of
        // results, so another part is written.
        SavePartOfGame(Menus, HasEarned ? SavePart::FrontEnd : SavePart::Results);
    }

private:
    void Build() override
    {
        SetTitle(TextId::MissionWon);
        AddAchievement();
        if (HasEarned)
            AddText(GetWords(TextId::TimeBeaten), Colors::Green);
        else if (Record && GetTimeToBeat(*Record) > 0 && GetTimeToBeat(*Record) < Record->Best[0].Time)
            AddTableRow(GetWords(TextId::BeatForPoints), FormatBestTime(GetTimeToBeat(*Record)));
        if (Record) {
            AddText(GetWords(TextId::BestResults), Colors::Gold);
            int place = 0;
            // Each entry decides for itself whether it shows a score or a time, and places count
            // from 1.
            for (const MissionResult& result : Record->Best)
                AddTableRow(std::to_string(++place) + ". " + FormatBestName(result.Name),
                            result.Score > 0 ? FormatBestScore(result.Score) : FormatBestTime(result.Time));
        }
        AddRetryButton();
        AddQuitButton();
    }

    bool HasEarned = false;  ///< points, by his time
};

/// A hunt of several is over. As at the end of a cup, they stand together beside the panel.
class Dialog_MATCHSUCCESS : public Dialog_Result {
public:
    Dialog_MATCHSUCCESS(MenuManager_G& menus, MissionRecord* record, const MultiGameToBePlayed& match)
        : Dialog_Result(menus, "MINIGAMESUCCESS", record), Match(match)
    {
    }

    void Open() override
    {
        Dialog_Result::Open();
        // The players are put in their places before the heroes begin, as these are shown standing
        // together.
        Match.PlacePlayers();
        ShowHeroes(Match.FindWinner());
    }

private:
    void Build() override
    {
        // In a draw nobody gets the cup.
        if (Match.FindWinner() >= 0)
            AddPicture(K_NameCrc("ICON_CUP"));
        AddAchievement();
        AddScores(Match);
        AddRetryButton();
        AddOtherPlaces();
        AddQuitButton();
        StandAside();
    }

    void AddOtherPlaces()
    {
        // One button for each other game that has a level; the one just played is passed over,
        // since the retry button above repeats it.
        for (const MultiGameDef& game : ScriptMgr().Definitions->MultiGames) {
            const LevelData_G* const level = game.Levels.empty() ? nullptr : game.Levels.front().Get();
            if (!level || game.Id == Match.GetDefinition()->Id)
                continue;
            // The id is copied for the later press. The match is fetched again because this dialog
            // holds it as const, and MoveTo changes it.
            AddButton(std::string(GetWords(TextId::PlayAgain)) + ": " + std::string(GetLevelTitle(level)), [this, id = game.Id] {
                MultiGameToBePlayed::GetMatch()->MoveTo(id);
                Menus.Finish();
            });
        }
    }

    // Only a reference, so the match must not be replaced while the dialog is open.
    const MultiGameToBePlayed& Match;
};

// Shows the ranking after one game of a series and leads to the next stage while there is one.
class Dialog_SUCCESSMULTI : public Dialog_Result {
public:
    Dialog_SUCCESSMULTI(MenuManager_G& menus, MissionRecord* record) : Dialog_Result(menus, "SUCCESSMULTI", record) {}

private:
    void Build() override
    {
        auto* const       game    = MultiGameToBePlayed::GetCurrent();
        const auto* const mission = dynamic_cast<const Mission_MultiTemplate_G*>(GetMission());

        SetTitle(TextId::MissionWon);
        // Without both the game and a mission of the right kind there is no ranking, and the title
        // stands alone.
        if (game && mission) {
            AddRanking(*game, mission->GetRanking());
            if (mission->HasSecondRanking())
                AddRanking(*game, mission->GetSecondRanking());
        }
        // After the last stage there is no further level, and only the way out remains.
        if (game && game->GetLevel(game->Stage + 1)) {
            AddButton(TextId::NextGame, [this, game] {
                // The stage moves on before Play, which would otherwise start the same level
                // again.
                ++game->Stage;
                game->Play();
                Menus.Finish();
            });
        }
        AddQuitButton();
    }

    void AddRanking(const MultiGameToBePlayed& game, const Mission_MultiTemplate_G::Ranking& ranking)
    {
        const std::vector<std::string>& names = game.GetNames();
        // Each entry of the ranking is a player's index, listed from first place down: 2, 0 puts
        // names[2] at "1." and names[0] at "2.". A negative entry becomes a huge unsigned number,
        // fails the test against the size and is skipped.
        for (size_t place = 0; place < std::min(ranking.size(), names.size()); ++place)
            if (const auto player = static_cast<size_t>(ranking[place]); player < names.size())
                AddTableRow(FormatBestName(names[player]), std::to_string(place + 1) + ".");
    }
};

}  // namespace

// Opens the dialog that fits the mode. False means that none was opened, which leaves the mode to
// the caller.
bool OpenResultDialog(MenuManager_G& menus, MenuMode mode, const MenuParams& params)
{
    MissionRecord* const           record  = MissionRecord::FromReference(params.Words[0]);
    const MissionTemplate_G* const mission = MissionManager_G::Get().FindMission(record);

    using enum MenuMode;
    // The order of the tests decides. A mission with its own ranking comes before the general
    // success, and a match before the single player's result, as they share their modes.
    if ((mode == MissionSuccess || mode == MiniGameSuccess) && mission && mission->UsesMultiplayerResult())
        menus.Open<Dialog_SUCCESSMULTI>(record);
    else if (mode == MissionSuccess || mode == LevelSuccess || mode == GameWon || mode == CollectSuccess)
        menus.Open<Dialog_MISSIONSUCCESS>(record, mode);
    else if (const auto* const match = MultiGameToBePlayed::GetMatch(); mode == MiniGameSuccess && match)
        menus.Open<Dialog_MATCHSUCCESS>(record, *match);
    else if (mode == MiniGameSuccess)
        menus.Open<Dialog_MINIGAMESUCCESS>(record);
    else if (mode == MissionFailed)
        menus.Open<Dialog_MISSIONFAILED>(record);
    else
        return false;
    return true;
}
