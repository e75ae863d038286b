/*
 * Runs a rhythm game in which rows of notes decorate a cake. Setup counts the cake's decorations
 * and lays out the notes beforehand in one list sorted by time. In each frame Play takes the note
 * that is in reach of Elapsed, listens for its button, judges its row and closes the rows that are
 * past. The first entries of Phrases double as the state of the spots on the cake, and later rows
 * write their grade back to one of these. ShowDecorations turns the grades into visible parts and
 * Completion, by which CheckEnd knows a finished cake.
 */
#include "Missions/MiniGames/Mission_CookingCake.h"

#include "Animation/Skel_K.h"
#include "Base/Random_K.h"
#include "Creatures/Player_G.h"
#include "Flow/Lines.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Services/InputState.h"
#include "Vocabulary/MissionRules.h"
#include "Vocabulary/Sounds.h"
#include "Vocabulary/Texts.h"

namespace {

// MostNotes must not be less than the longest row of DrawRhythm, which has four notes, or ShowDabs
// would leave out hits. MendingPhrases only caps the rows after the decorations; a time limit may
// end them sooner.
constexpr int MaxAnimals = 2, MaxDecorations = 32, MendingPhrases = 292, MostNotes = 4;

// Seconds.
constexpr float FreshHold = 0.1f;  // a button that is held longer hits nothing
constexpr float Flash     = 0.1f;
constexpr float WholeSpin = 3;

// A quarter is 1.57 radians. With a pause of 2 seconds the cake turns at 0.9 radians a second and
// needs 1.74 seconds for it; two quarters take 3.5 seconds and run on into the next row.
constexpr float QuartersTurn = 1.8f;  // radians in a pause: a quarter and a little more
constexpr float SpinSpeed    = 0.6f;  // radians a second

/// Where a decoration lies: so many quarters around the cake, and how high the cook must reach. Any further one lies
/// in front, at the top.
struct Spot {
    int Quarters = 0;
    int Pose     = 2;
};
// The index is the number of the decoration and of its row. Rows 3 and 4 share a side and differ
// only in height, so the cake stands still between them.
constexpr Spot Spots[] = { { 0, 0 }, { 1, 0 }, { 2, 0 }, { 3, 1 }, { 3, 0 }, { 1, 0 }, { 0, 1 }, { 1, 1 }, { 2, 1 } };

Spot GetSpot(int index)
{
    return index >= 0 && index < std::ssize(Spots) ? Spots[index] : Spot();
}

Name_K GoodPart(int spot)
{
    return K_NameCrc("HIDE_OK_" + std::to_string(spot));
}

Name_K PoorPart(int spot)
{
    return K_NameCrc("HIDE_KO_" + std::to_string(spot));
}

/// What one hit has left there.
Name_K DabPart(int spot, int note)
{
    return K_NameCrc("HIDE_DAB_" + std::to_string(spot) + "_" + std::to_string(note));
}

/// Beats from each note to the next. The first phrases are short, and have rests.
std::vector<int> DrawRhythm(int phrase, int shortPhrases)
{
    constexpr int firstOfFourNotes = 6;

    // Two notes, the second one to three beats after the first. The last number of each rhythm is
    // the beat after its last note, to which Compose adds the pause.
    if (phrase < shortPhrases)
        return { K_RandRange(0, 2) + 1, 1 };
    if (phrase >= firstOfFourNotes)
        return { 1, 1, 1, 1 };
    // A row of three has at most one rest: drawing 1 gives { 2, 1, 1 }, drawing 0 gives { 1, 1, 1
    // } or { 1, 2, 1 }.
    const int rest = K_RandRange(0, 1);
    return { rest + 1, K_RandRange(0, 1 - rest) + 1, 1 };
}

}  // namespace

Mission_CookingCake::Mission_CookingCake() : KitchenGame(TextId::CakeStopped) {}

bool Mission_CookingCake::HasWhatItNeeds() const
{
    return Needs(GetSkeleton(FindNode("CAKE")), "cake");
}

// The order matters: FindDecorations finds the count for which Compose lays out the rows, and
// ShowDecorations reads the grades of these rows. AnimalMode has to be known before GetRestAngle
// is asked. CheckEnd calls this again for a new round.
void Mission_CookingCake::Setup(bool restart)
{
    KitchenGame::Setup(restart);
    OpenSounds("CAMERA_POS");
    ShowThings();

    IsForgiving = HasDefine(Rule::Forgiving);
    Demanded    = IsForgiving ? Demands{ .Window       = 0.19f,
                                         .Late         = 0.12f,
                                         .FirstBeat    = 0.7f,
                                         .ShortestBeat = 0.55f,
                                         .Pause        = 1.1f,
                                         .ShortRows    = 1,
                                         .Buttons      = 2 }
                              : Demands();
    BotchedRows = 0;
    FindDecorations();
    Compose();
    CurrentPhrase = 0;
    LastTurnedTo  = -1;
    // Else GetNotesBetween would cut off the new notes where the last round ended.
    LastTurnEnds  = NeverEnds;
    Spinning      = false;
    WasExplained  = false;
    ShowDecorations();

    AnimalMode = HasDefine("ANIMAL_MODE");
    Animals    = AnimalMode ? FindLinksOf("DEF_ANIMALS", MaxAnimals) : Nodes();
    for (const HandleTo<Node_K> animal : Animals)
        LetAnimal(animal, Anim::StaticWait);
    Angle = TargetAngle = GetRestAngle();
    PlaceCake();

    PutPlayerIn(State::StaticWait);
    gData.Cons->Execute(Lines::StartFadeFromBlack());
}

// Counts from 0 up to the first number that lacks one of its two parts: with pairs 0, 1 and 3 the
// count is 2. Without a cake or its skeleton it is 0.
void Mission_CookingCake::FindDecorations()
{
    Cake = FindNode("CAKE");

    const Skel_K* const cake = GetSkeleton(Cake);
    const auto hasPair       = [&](int spot) { return cake && cake->FindPart(PoorPart(spot)) >= 0 && cake->FindPart(GoodPart(spot)) >= 0; };
    for (DecorationCount = 0; DecorationCount < MaxDecorations && hasPair(DecorationCount);)
        ++DecorationCount;
}

// Times only grow, and the binary searches in GetNotesBetween rely on that. With a first beat of
// 0.8 and the rhythm { 2, 1 }, row 0 has its notes at 2.5 and 4.1; time runs on to 4.9, and after
// a pause of 2 the next row begins at 6.9 with a beat of 0.75.
void Mission_CookingCake::Compose()
{
    constexpr float leadIn     = 2.5f;
    constexpr float quickening = 0.05f;

    Notes.clear();
    Phrases.clear();
    const float limit = GetVolume() && GetVolume()->HasTimeLimit() && !IsPartOfAnother() ? GetLimit() : 0;
    float       time = leadIn, beat = Demanded.FirstBeat;
    // The rows of the decorations are made even beyond the limit, since FindSpotToMend and
    // ShowDecorations read Phrases[spot] for each of them. A mending row only has to begin before
    // the limit.
    const auto  isToCome = [&](int phrase) {
        return phrase < DecorationCount || (phrase < DecorationCount + MendingPhrases && (limit <= 0 || time < limit));
    };
    for (int phrase = 0; isToCome(phrase); ++phrase) {
        const std::vector<int> rhythm = DrawRhythm(phrase, Demanded.ShortRows);
        Phrases.push_back({ static_cast<int>(Notes.size()), static_cast<int>(rhythm.size()) });
        for (const int beats : rhythm) {
            // The buttons a row may draw from move on by one with each row: with two allowed, row
            // 0 draws from 0 and 1, row 1 from 1 and 2, each taken modulo ButtonCount.
            Notes.push_back({ phrase, (phrase + K_RandRange(0, Demanded.Buttons - 1)) % ButtonCount, time });
            time += beat * static_cast<float>(beats);
        }
        // From 0.8 the beat is down to 0.3 after ten rows, the forgiving one from 0.7 to 0.55
        // after three.
        beat = K_MaxFloat(beat - quickening, Demanded.ShortestBeat);
        time += Demanded.Pause;
    }
}

Handle_K Mission_CookingCake::GetTrackIcon(Icon icon) const
{
    // Meant for TrackMarker, TrackLine and HitZone alone: whatever isn't one of the first two is
    // looked up as OtherHitZone.
    const Handle_K later = GetIcon(icon == TrackMarker ? OtherTrackMarker : icon == TrackLine ? OtherTrackLine : OtherHitZone);
    return later.IsValid() ? later : GetIcon(icon);
}

std::span<const Mission_CookingCake::Note> Mission_CookingCake::GetNotesBetween(float from, float to) const
{
    // Both ends are included. The upper end is found first and bounds the second search, so a
    // start behind LastTurnEnds gives an empty span and not a reversed one.
    const auto end = std::ranges::upper_bound(Notes, K_MinFloat(to, LastTurnEnds), {}, &Note::Time);
    return { std::ranges::lower_bound(Notes.begin(), end, from, {}, &Note::Time), end };
}

void Mission_CookingCake::Play(float dt)
{
    if (FollowStop())
        return;
    if (!IsPartOfAnother())
        ShowTimeOf(Notes.back().Time);
    if (Spinning)
        return Spin(dt);

    TurnCake(dt);
    // Two notes are never in reach at once: the window spans 0.2 seconds where beats last at least
    // 0.3, and 0.38 where they last at least 0.55.
    if (const std::span<const Note> due = GetNotesBetween(Elapsed - Demanded.Window, Elapsed + Demanded.Window); !due.empty()) {
        Note& note = Notes[due.data() - Notes.data()];
        ListenTo(note);
        JudgePhrase(note);
    } else if (IsForgiving && IsAnyPressed()) {
        // Has to come before TurnDeaf, since TellMiss says nothing to a player who is already
        // deaf.
        TellMiss();
        TurnDeaf();
    }
    FollowPhrases();
    if (InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer())
        hud->JudgeGauge.SetValue(Completion);
    ShowDecorations();
    CheckEnd();
}

// ---- The cake --------------------------------------------------------------------------------------------------------

int Mission_CookingCake::FindSpotToMend() const
{
    // Open spots come before half done ones, and lower numbers first: with the grades Full, Half,
    // Open the third spot is mended before the second.
    for (const Grade grade : { Grade::Open, Grade::Half }) {
        for (int spot = 0; spot < DecorationCount; ++spot) {
            if (Phrases[spot].Result == grade)
                return spot;
        }
    }
    return -1;
}

void Mission_CookingCake::ShowDecorations()
{
    // Summed afresh in each call: of nine spots, four whole and one half done give 4.5 / 9 = 0.5.
    // An open spot shows neither of its parts.
    Completion = 0;
    for (int spot = 0; spot < DecorationCount; ++spot) {
        const Grade grade = Phrases[spot].Result;
        ShowPart(Cake, PoorPart(spot), grade == Grade::Half);
        ShowPart(Cake, GoodPart(spot), grade == Grade::Full);
        Completion += (grade == Grade::Full ? 1 : grade == Grade::Half ? 0.5f : 0) / static_cast<float>(DecorationCount);
    }
    ShowDabs();
}

/// Of the row that passes now, until it is judged.
void Mission_CookingCake::ShowDabs()
{
    // Once JudgePhrase has given the row a grade, its dabs vanish and the good or poor part stands
    // there instead. A due of -1 matches no spot, so all dabs are hidden.
    const bool isOpen = CurrentPhrase < std::ssize(Phrases) && Phrases[CurrentPhrase].Result == Grade::Open;
    const int  due    = !isOpen ? -1 : CurrentPhrase < DecorationCount ? CurrentPhrase : FindSpotToMend();
    for (int spot = 0; spot < DecorationCount; ++spot)
        for (int note = 0; note < MostNotes; ++note)
            ShowPart(Cake, DabPart(spot, note),
                     spot == due && note < Phrases[CurrentPhrase].NoteCount && GetNotes(CurrentPhrase)[note].Hit);
}

float Mission_CookingCake::GetRestAngle() const
{
    constexpr float towardsAnimals = 1.5561945f, towardsCook = 4.6977873f;
    return AnimalMode ? towardsAnimals : towardsCook;
}

void Mission_CookingCake::TurnCakeTo(int phrase)
{
    const Spot spot = GetSpot(phrase < DecorationCount ? phrase : FindSpotToMend());
    // The angle isn't wrapped: from quarter 3 to quarter 0 the cake turns back through all three.
    // With nothing left to mend, GetSpot(-1) gives quarter 0.
    TargetAngle     = GetRestAngle() - static_cast<float>(spot.Quarters) * K_Pi / 2;
    LastTurnedTo    = phrase;
}

void Mission_CookingCake::TurnCake(float dt)
{
    // The step is clamped on both sides, so the cake stops at its target and doesn't swing past
    // it.
    const float most = QuartersTurn / Demanded.Pause * dt;
    Angle += K_Clamp(TargetAngle - Angle, -most, most);
    PlaceCake();
}

void Mission_CookingCake::PlaceCake() const
{
    if (!Cake)
        return;
    Cake->SetWorldRotation(Quat::SetAxisAngle(K_Pi / 2 - Angle, K_UpAxis));  // its front looks along (cos, 0, sin)
    Cake->UpdateTransform();
}

// ---- The notes -------------------------------------------------------------------------------------------------------

void Mission_CookingCake::ListenTo(Note& note)
{
    InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer();
    if (!hud)
        return;
    PageCookingCake& track = hud->CakeTrack;

    // The warning comes between Late and Window after the note: from 0.05 to 0.1 seconds, when
    // forgiving from 0.12 to 0.19. As ErrorFlash must have run out, the sound isn't started in
    // every frame.
    if (note.Time + Demanded.Late < Elapsed && !note.Hit && track.ErrorFlash <= 0) {
        track.ErrorFlash = Flash;
        PlayMissionSound(Sound::GameWrong);
    }
    // Only forwards: JudgePhrase turns the cake to the next row while the last note of this one is
    // still in reach, and this must not turn it back.
    if (note.Phrase > LastTurnedTo)
        TurnCakeTo(note.Phrase);

    bool isWrong = false;
    // Being down is enough, however long: a wrong button that is held blocks the right one too.
    for (int button = 0; button < ButtonCount; ++button)
        isWrong |= button != note.Button && GetAction(MiniGameAction(button)).Down;

    const InputState& right = GetAction(MiniGameAction(note.Button));
    if (isWrong) {
        track.ErrorFlash = Flash;
        KeepSounding(Sound::GameWrong);
        if (IsForgiving)  // else a cake that takes half a row would be iced by any hammering
            TurnDeaf();
    } else if (right.Down && right.HeldTime < FreshHold && !IsDeaf()) {
        track.HitFlash   = Flash;
        track.ErrorFlash = -1;
        if (!std::exchange(note.Hit, true)) {
            // A press stays fresh for several frames, but only the first of them sets the time and
            // is answered.
            note.HitTime = Elapsed;
            AnswerHit();
        }
    }
}

/// Heard, read, and seen on the cake: the column waits for the whole row.
void Mission_CookingCake::AnswerHit()
{
    constexpr int rightOnTime = 3629;  // a text

    PlayMissionSound(Sound::GameRight);
    ShowEffect(K_NameCrc("FX_CAKEDAB"), Cake);
    if (InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer())
        hud->CakeTrack.ShowVerdict(rightOnTime);
}

/// Whoever presses once beside a note is told on which side of it; who hammers has other words.
void Mission_CookingCake::TellMiss() const
{
    constexpr float near = 0.5f;  // seconds

    InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer();
    if (!hud || IsDeaf())
        return;
    hud->CakeTrack.ErrorFlash = Flash;
    // What lies ahead goes first: with 0.7 seconds between two notes, a press 0.4 after the one
    // and 0.3 before the other is called too early.
    if (!GetNotesBetween(Elapsed, Elapsed + near).empty())
        hud->CakeTrack.ShowVerdict(TextId::NoteTooEarly);
    else if (const std::span<const Note> past = GetNotesBetween(Elapsed - near, Elapsed); !past.empty() && !past.back().Hit)
        hud->CakeTrack.ShowVerdict(TextId::NoteTooLate);
}

/// In every frame in which its last note can be hit: what is half done at first may still become whole.
void Mission_CookingCake::JudgePhrase(Note& note)
{
    const int             phrase = note.Phrase;
    const std::span<Note> notes  = GetNotes(phrase);
    // Holds only once the window of the row's last note has opened, as that note can be neither
    // hit nor missed before.
    const auto isSettled         = [&](const Note& other) { return other.Hit || other.Missed || other.Time < Elapsed + Demanded.Window; };
    if (!std::ranges::all_of(notes, isSettled))
        return;
    // Chosen once and kept on the note. If the row first makes a spot half done and its last hit
    // then makes it whole, both grades must go to the same spot, though FindSpotToMend might name
    // another by then.
    if (phrase >= DecorationCount && note.Decoration < 0)
        note.Decoration = FindSpotToMend();

    // Unless forgiving, a row of four needs four hits to be whole; two or three make it half done,
    // one or none changes nothing. In a row of two or three a single hit is already half.
    const auto hits = std::ranges::count(notes, true, &Note::Hit);
    if (hits >= GetHitsForFull(static_cast<int>(notes.size()))) {
        // With all notes hit nothing can improve, so the praise comes at once. A row with a slip
        // is told of by FollowPhrases when it is past.
        if (hits == std::ssize(notes) && !std::exchange(Phrases[phrase].IsPraised, true))
            TellGrade(Phrases[phrase]);
        Decorate(phrase, note.Decoration, Grade::Full);
        KeepSounding(Sound::GameWon);
        AnimalMode ? LetAnimalsDecorate() : LetCook(AnimAfter(Anim::StaticAction0, GetSpot(phrase).Pose));
    } else if (hits < std::ssize(notes) / 2) {
        if (!IsCookBusy())
            LetCook(AnimAfter(Anim::CakeStroke0, GetSpot(phrase).Pose));
    } else {
        Decorate(phrase, note.Decoration, Grade::Half);
        if (AnimalMode)
            LetAnimalsDecorate();
        else if (!IsCookBusy())
            LetCook(AnimAfter(Anim::StaticAction0, GetSpot(note.Decoration >= 0 ? note.Decoration : phrase).Pose));
    }
    // Comes after Decorate, so that FindSpotToMend already knows what this row has achieved.
    TurnCakeTo(phrase + 1);
}

int Mission_CookingCake::GetHitsForFull(int notes) const
{
    // A forgiving row of four needs 3 hits, and 2 after three botched rows, but never fewer. A row
    // of three needs 2, then 1; a row of two needs 1 from the start.
    constexpr int rowsToLearn = 3;
    return IsForgiving ? std::max(notes - 1 - BotchedRows / rowsToLearn, notes / 2) : notes;
}

void Mission_CookingCake::Decorate(int phrase, int spot, Grade grade)
{
    // The row keeps the grade for itself too, as ShowDabs, TellGrade and BotchedRows go by it. The
    // first rows come with a spot of -1, being their own spots. FindSpotToMend names no whole
    // spot, so a half done row can't make one worse.
    Phrases[phrase].Result = grade;
    if (spot >= 0)
        Phrases[spot].Result = grade;
}

void Mission_CookingCake::LetAnimalsDecorate() const
{
    for (int i = 0; i < std::ssize(Animals); ++i) {
        LetAnimal(Animals[i], AnimAfter(Anim::StaticAction0, i));
        if (AnimatedAgent_K* const animal = GetAnimal(Animals[i]))
            animal->AppendAnim(Anim::StaticWait);
    }
}

void Mission_CookingCake::FollowPhrases()
{
    const int before = CurrentPhrase;
    // The same border as in Play: a row is closed only when its last note is out of reach. A long
    // frame may close several.
    while (CurrentPhrase < std::ssize(Phrases) && GetNotes(CurrentPhrase).back().Time < Elapsed - Demanded.Window) {
        const Phrase& row = Phrases[CurrentPhrase];
        if (!row.IsPraised)  // at its last note
            TellGrade(row);
        BotchedRows += row.Result != Grade::Full;
        for (Note& note : GetNotes(CurrentPhrase++))
            note.Missed = !note.Hit;
    }
    if (CurrentPhrase == before)
        return;
    TurnCakeTo(CurrentPhrase);
    ExplainStandstill();
}

/// Of a whole row, at once: seen on the track and at the cake, and heard.
void Mission_CookingCake::TellGrade(const Phrase& row)
{
    if (InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer()) {
        hud->CakeTrack.ShowVerdict(row.IsPraised               ? TextId::RowPerfect
                                   : row.Result == Grade::Full ? TextId::RowForgiven
                                   : row.Result == Grade::Half ? TextId::RowHalfDone
                                                               : TextId::RowMissed);
        if (row.Result == Grade::Full)
            hud->CakeTrack.HitFlash = Flash;  // after a slip at its last note the ring would be red
    }
    if (row.IsPraised)
        ShowEffect(K_NameCrc("FX_CAKEROW"), Cake);
    else if (row.Result != Grade::Open)
        PlayMissionSound(Sound::CookServe);
    else
        LetOnlookerLaugh();
}

/// Once nothing is missing, what is half done stays so after a row with a slip.
void Mission_CookingCake::ExplainStandstill()
{
    // Open spots are named first, so a half done one here means that none is open any more.
    const int spot = FindSpotToMend();
    if (WasExplained || CurrentPhrase < DecorationCount || spot < 0 || Phrases[spot].Result == Grade::Open)
        return;
    WasExplained = true;
    ScriptMgr().Hud->ShowNotice(TextId::CakeHalfDone, 0);
}

// ---- The end ---------------------------------------------------------------------------------------------------------

/// Whatever is on the track when the time is up still counts, to the end of its row.
bool Mission_CookingCake::HasLastTurn()
{
    // Fixed at the first call. If that comes at 60 while a note at 62.8 is on the track, whose row
    // ends at 64, the end is 64.1 with a window of 0.1, and GetNotesBetween gives nothing later.
    if (LastTurnEnds == NeverEnds) {
        const std::span<const Note> shown = GetNotesBetween(0, Elapsed + TrackAhead);
        LastTurnEnds                      = (shown.empty() ? Elapsed : GetNotes(shown.back().Phrase).back().Time) + Demanded.Window;
        if (!shown.empty() && shown.back().Time > Elapsed && !IsDecorated())
            ScriptMgr().Hud->ShowNotice(TextId::LastChance, 0);
    }
    return Elapsed < LastTurnEnds || IsDecorated();
}

void Mission_CookingCake::CheckEnd()
{
    const bool isPast = Elapsed > Notes.back().Time + Demanded.Window && !IsDecorated();
    if (IsDecorated())
        ScriptMgr().Hud->EndInGameText(TextId::CakeHalfDone, 0);  // no row will follow
    // Waits until the gauge on the screen has reached Full as well; without a HUD Completion alone
    // decides.
    if (const InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer(); Completion > Full && (!hud || hud->CakeGauge.Value >= Full)) {
        if (IsMissionSoundPlaying(Sound::GameWon))
            return;
        Spinning = true;
        SpinTime = WholeSpin;
        LetCookCheer(TextId::CakeDone);
    } else if (isPast && GetPlayMode() != PlayMode::Story) {
        gData.Cons->Execute(Lines::StartFadeToBlack(0));
        gData.Cons->Execute(Lines::ResetGame(1));
        // The times of the notes count from 0, so the new round needs Elapsed back there. Outside
        // the story a lost game thus begins again instead of failing.
        Elapsed = 0;
        Setup(false);
    } else if (isPast && !IsPartOfAnother()) {
        OnFailure(true);
    }
}

void Mission_CookingCake::Spin(float dt)
{
    Angle += SpinSpeed * dt;
    PlaceCake();
    SpinTime -= dt;
    // The spin lasts 3 seconds, about 1.8 radians, or less if the cook stops cheering before.
    if (SpinTime > 0 && IsCookCheering())
        return;

    if (InTrial)
        GiveTimeToTrial(GetBonusTime());
    if (InHeist)
        GiveTimeToHeist(GetBonusTime());
    OnSuccess();
}
