/*
 * Moves the cake's notes along a track from right to left by comparing each note's time with the
 * game's elapsed time, so the page stores no positions of notes. Draw asks the running game for
 * notes and pictures each time. Flashes and verdicts come in from outside as seconds left, which
 * Update counts down.
 */
#include "Interface/Pages/PageCookingCake.h"

#include "Missions/MiniGames/Mission_CookingCake.h"
#include "Missions/MissionManager_G.h"
#include "Vocabulary/Texts.h"

using Cake = Mission_CookingCake;

namespace {

enum Id { Zone = 1, Line, Marker };

constexpr Rect2D  MarkerBox{ 0.012f, 0.11f, 0.2f, 0.75f };
constexpr Color4f HitColor{ 0, 0.5f, 0, 1 }, ErrorColor{ 0.5f, 0, 0, 1 };

// Seconds that the track shows behind and ahead of the zone.
constexpr float Past = 0.4f, Ahead = Cake::TrackAhead;

constexpr float VerdictDuration = 1.1f;  // shorter than the pause between two rows

}  // namespace

bool PageCookingCake::IsToBeDrawn() const
{
    return IsRunning(Cake::OwnType);
}

void PageCookingCake::SetOwner(InGamePlayer_G& owner)
{
    MiniGamePage::SetOwner(owner);
    Box      = { 0.15f, 0, 0.7f, 0.2f };
    OpenTime = CloseTime = FadeTime;
    AddPicture(Marker, MarkerBox, PlainBitmap);
    AddPicture(Line, { 0, 0.45f, 1, 0.1f }, PlainBitmap);
    AddPicture(Zone, { 0.0642857f, 0.28f, 0.1f, 0.44f }, PlainBitmap).Color = Faded(Colors::White, 0.5f);
}

void PageCookingCake::Update(float dt)
{
    MiniGamePage::Update(dt);
    // Green wins over red, and the red time doesn't run while green is shown, so an error flash
    // set meanwhile comes after it.
    Item(Zone).Color = HitFlash > 0 ? HitColor : ErrorFlash > 0 ? ErrorColor : Colors::Neutral;
    if (HitFlash > 0)
        HitFlash -= dt;
    else if (ErrorFlash > 0)
        ErrorFlash -= dt;

    // Built from the constant box each time, so the sway can't add up; the width stays between
    // 0.18 and 0.22.
    Item(Marker).Box = Rect2D::Around(MarkerBox.GetCentre(), MarkerBox.Width + 0.02f * std::sin(1.1f * PulseTime),
                                      MarkerBox.Height + 0.04f * std::sin(1.3f * PulseTime));
    PulseTime += dt;
    VerdictTime -= dt;
}

void PageCookingCake::ShowVerdict(int textId)
{
    Verdict     = textId;
    VerdictTime = VerdictDuration;
}

void PageCookingCake::DrawVerdict() const
{
    constexpr Vec2f place{ 165, 122 };  // below the zone
    constexpr float scale = 1.6f, growth = 0.6f, growing = 0.15f;

    if (VerdictTime <= 0)
        return;
    // Runs from 1 to 0 over the first 0.15 seconds, so the word starts at scale 2.2 and settles at
    // 1.6.
    const float   shrink = K_MaxFloat(1 - (VerdictDuration - VerdictTime) / growing, 0);
    const bool    isBad  = Verdict == TextId::RowMissed || Verdict == TextId::NoteTooEarly || Verdict == TextId::NoteTooLate;
    const Color4f color  = isBad ? Colors::Red : Verdict == TextId::RowHalfDone ? Colors::Gold : Colors::Green;
    DrawCall(place, Verdict, color, scale + growth * shrink);
}

void PageCookingCake::Draw(Viewport_K& viewport)
{
    constexpr float noteScale = 1.5f, halfNote = 0.025f;
    constexpr float bursting = 0.15f, burst = 1;  // seconds, and how much it has grown then

    const Cake* const cake = MissionManager_G::Get().FindRunning<Cake>();
    if (!cake)
        return;
    // Stands before the test below, so that a last verdict is still seen when the cake is
    // decorated.
    DrawVerdict();
    if (cake->IsDecorated())
        return;
    Item(Marker).Icon = cake->GetTrackIcon(Cake::TrackMarker);
    Item(Line).Icon   = cake->GetTrackIcon(Cake::TrackLine);
    Item(Zone).Icon   = cake->GetTrackIcon(Cake::HitZone);
    MiniGamePage::Draw(viewport);

    const float now = cake->GetElapsed();
    for (const Cake::Note& note : cake->GetNotesBetween(now - Past, now + Ahead)) {
        // A note due now stands at Past / (Past + Ahead); one that was due Past seconds ago has
        // reached 0, the left end.
        const float share = (note.Time - now + Past) / (Past + Ahead);
        // Leaving the loop here relies on the notes coming in order of time.
        if (share + halfNote > 1)
            break;
        // A hit note bursts: after 0.075 seconds age is 0.5 and the scale 2.25, and from 0.15 on
        // it is gone.
        const float age = note.Hit ? (now - note.HitTime) / bursting : 0;
        if (age < 1)
            DrawButton(note.Button, GetRect().Part({ share, 0, 0, 1 }).GetCentre(), noteScale * (1 + burst * age));
    }
}
