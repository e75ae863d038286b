#pragma once

#include "Missions/MiniGames/KitchenGame.h"

#include <array>
#include <limits>
#include <span>

/// A game of rhythm. Notes pass in phrases; each of the first phrases decorates one spot of the son CAKE, well (its part
/// HIDE_OK_n) or poorly (HIDE_KO_n), and the later ones mend what was botched. Meanwhile its part HIDE_DAB_n_m shows that note m was hit. A
/// cake that is all well done wins; the end of the music loses. With FORGIVING its rows are slower and of two buttons each, a note counts
/// wherever it is in the ring, and a row may have a slip and still be well done: the more of them, the more rows were botched. With
/// ANIMAL_MODE the two animals that DEF_ANIMALS links do the work.
class Mission_CookingCake : public KitchenGame {
public:
    static constexpr MissionType OwnType = MissionType::CookingCake;

    enum Icon { TrackMarker = 0, TrackLine, HitZone, OtherTrackMarker, GaugeTop, FirstSegment, OtherTrackLine = 11, OtherHitZone };

    struct Note {
        int   Phrase     = 0;
        int   Button     = 0;
        float Time       = 0;   ///< of the mission
        int   Decoration = -1;  ///< that its phrase mends
        bool  Missed     = false;
        bool  Hit        = false;
        float HitTime    = 0;  ///< of the mission
    };

    Mission_CookingCake();

    bool HasWhatItNeeds() const override;
    void Setup(bool restart) override;
    void Abandon() override { LeaveQuietly(); }
    bool IsMiniGame() const override { return Spinning || IsStopRequested(); }

    /// Of the first three icons, each may have a later one that counts instead.
    Handle_K GetTrackIcon(Icon icon) const;
    /// In the order of their times. Once the time is up, none of a row that wasn't on the track yet.
    std::span<const Note> GetNotesBetween(float from, float to) const;
    bool                  HasLastTurn() override;
    float                 GetCompletion() const { return Completion; }
    bool                  IsDecorated() const { return Spinning || Completion >= Full; }

    static constexpr float TrackAhead = 3.1f;  ///< seconds from the ring to the track's end

private:
    static constexpr float NeverEnds = std::numeric_limits<float>::infinity();

    enum class Grade { Open, Half, Full };
    struct Phrase {
        int   FirstNote = 0, NoteCount = 0;
        Grade Result    = Grade::Open;
        bool  IsPraised = false;  ///< without a slip
    };

    void Play(float dt) override;

    /// Times in seconds.
    struct Demands {
        float Window    = 0.1f;   ///< before and after its time a note can be hit
        float Late      = 0.05f;  ///< from then on the player is warned
        float FirstBeat = 0.8f, ShortestBeat = 0.3f;
        float Pause     = 2;            ///< from row to row, for which the cake turns on
        int   ShortRows = 3;            ///< of two notes, at first
        int   Buttons   = ButtonCount;  ///< in one row
    };

    void            FindDecorations();
    void            Compose();
    std::span<Note> GetNotes(int phrase) { return std::span(Notes).subspan(Phrases[phrase].FirstNote, Phrases[phrase].NoteCount); }
    int             FindSpotToMend() const;  ///< -1: none
    void            ShowDecorations();
    void            ShowDabs();

    float GetRestAngle() const;
    void  TurnCakeTo(int phrase);
    void  TurnCake(float dt);
    void  PlaceCake() const;
    void  Spin(float dt);

    void ListenTo(Note& note);
    void AnswerHit();
    void JudgePhrase(Note& note);
    void TellMiss() const;
    int  GetHitsForFull(int notes) const;
    void Decorate(int phrase, int spot, Grade grade);
    void LetAnimalsDecorate() const;
    void FollowPhrases();
    void TellGrade(const Phrase& row);
    void ExplainStandstill();
    void CheckEnd();

    HandleTo<Node_K>    Cake;
    Nodes               Animals;
    bool                AnimalMode  = false;
    bool                IsForgiving = false;
    Demands             Demanded;
    int                 BotchedRows = 0;
    std::vector<Note>   Notes;
    std::vector<Phrase> Phrases;  ///< the first ones are the decorations
    int                 DecorationCount = 0;
    int                 CurrentPhrase   = 0;          ///< the first that isn't past
    int                 LastTurnedTo    = -1;         ///< a phrase
    float               LastTurnEnds    = NeverEnds;  ///< when the last note that counts is past
    float               Completion      = 0;
    bool                WasExplained    = false;     ///< how the cake is finished
    float               Angle = 0, TargetAngle = 0;  ///< radians
    bool                Spinning = false;
    float               SpinTime = 0;  ///< seconds left
};
