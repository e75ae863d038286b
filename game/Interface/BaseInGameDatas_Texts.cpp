// Texts over the picture that hold nothing up: subtitles, hints that pass by themselves, the countdown.

#include "Creatures/Player_G.h"
#include "Flow/GameInput.h"
#include "Flow/LevelAgent_G.h"
#include "Flow/ScriptExternals_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/BaseInGameDatas_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Interface/SkipHint.h"
#include "Interface/Words.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionManager_G.h"
#include "Rendering/Renderer_K.h"
#include "Vocabulary/HudSounds.h"

#include <algorithm>
#include <optional>

namespace {

constexpr Rect2D SubtitleBox{ 32, 424, 576, 50 };
constexpr Rect2D InGameTextBox{ 130, 384, 380, 82 };  // below the hero, who jumps; it fills from below

constexpr float MostOfText = 0.5f;  // of the time that it takes to read it in the middle of a game

constexpr HudSound CountdownSounds[] = { HudSound::Go, HudSound::One, HudSound::Two, HudSound::Three };

/// Seconds, for who has a game to play besides.
float GetReadingTime(std::string_view text)
{
    constexpr float toNotice = 1, lettersPerSecond = 18;
    return toNotice + static_cast<float>(text.size()) / lettersPerSecond;
}

/// Where a player's view lies; all of the canvas for who has none.
Rect2D GetViewOf(const Canvas& canvas, int player)
{
    const Player_G* const agent   = ScriptMgr().GetPlayer(player);
    const bool            hasView = agent && agent->GetViewportIndex() >= 0;
    return hasView ? canvas.GetBoxOf(gData.MainRdr->GetViewport(agent->GetViewportIndex())) : canvas.GetViewportBox();
}

/// Of a mini-game's time: he wants to see how much is left while he reads.
float GetHeightOfTimeBar()
{
    const InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer();
    return hud ? hud->MiniGameGauge.GetHeight() : 0;
}

}  // namespace

void BaseInGameDatas_G::DrawSubtitle(const Canvas& canvas) const
{
    if (Subtitle.Shown)
        canvas.DrawText({ .Text = NameButtons(Subtitle.Text), .Box = SubtitleBox, .Color = Colors::White });
}

void BaseInGameDatas_G::ShowSkipHint()
{
    constexpr float seconds = 3;

    SkipHintTime = seconds;
}

void BaseInGameDatas_G::DrawSkipHint(const Canvas& canvas) const
{
    if (IsSkipHintShown())
        ::DrawSkipHint(canvas);
}

// ---- In-game text ----------------------------------------------------------------------------------

BaseInGameDatas_G::TimedParts BaseInGameDatas_G::PrepareText(int textId, float seconds)
{
    const std::string text  = ScriptMgr().LevelAgent->ExpandText(GetWords(textId));
    const auto        parts = SplitStarList(text);
    return { .Parts = { parts.begin(), parts.end() }, .Duration = seconds, .Id = textId };
}

/// On a split screen, what concerns one player alone leaves the others' views as they are.
bool BaseInGameDatas_G::Hides(const TimedParts& text, const TimedParts& other)
{
    return text.Player < 0 || text.Player == other.Player || gData.MainRdr->GetSplitCount() < 2;
}

bool BaseInGameDatas_G::IsShown(const TimedParts& text) const
{
    return std::none_of(&text + 1, InGameTexts.data() + InGameTexts.size(), [&](const TimedParts& later) { return Hides(later, text); });
}

void BaseInGameDatas_G::ShowInGameText(int textId, float seconds)
{
    Tell(PrepareText(textId, seconds));
}

void BaseInGameDatas_G::Tell(TimedParts text)
{
    const auto isSame = [&](const TimedParts& other) { return other.Id == text.Id && other.Player == text.Player; };
    if (const auto same = std::ranges::find_if(InGameTexts, isSame); same != InGameTexts.end() && IsShown(*same))
        text.Age = same->Age;
    std::erase_if(InGameTexts, [&](const TimedParts& other) { return other.IsNotice && other.Age > 0 && Hides(text, other); });
    DropReadPart(text);
    std::erase_if(InGameTexts, [&](const TimedParts& other) { return (other.Id == text.Id || other.IsEnding) && Hides(text, other); });
    BeginPart(InGameTexts.emplace_back(std::move(text)));
}

void BaseInGameDatas_G::ShowInGameTextLater(int textId, float seconds)
{
    if (!IsBeingTold()) {
        ShowInGameText(textId, seconds);
        InGameTexts.back().CanWait = true;
        return;
    }
    const auto shown = std::ranges::find_if(InGameTexts, [&](const TimedParts& text) { return IsShown(text); });
    InGameTexts.insert(shown, PrepareText(textId, seconds))->CanWait = true;
}

void BaseInGameDatas_G::ShowNotice(int textId, float seconds, int player)
{
    TimedParts text = PrepareText(textId, seconds);
    text.IsNotice   = true;
    text.Player     = player;
    Tell(std::move(text));
}

void BaseInGameDatas_G::ShowResult(int textId)
{
    constexpr float longerThanAnyCheer = 20;

    ShowNotice(textId, longerThanAnyCheer);
    InGameTexts.back().IsResult = true;
}

void BaseInGameDatas_G::DropSeenHints()
{
    if (InGameTexts.empty())
        return;
    const int shown = InGameTexts.back().Id;
    std::erase_if(InGameTexts, [](const TimedParts& text) { return !text.IsNotice && text.Age > 0; });
    if (!InGameTexts.empty() && InGameTexts.back().Id != shown)
        BeginPart(InGameTexts.back());
}

/// What another text is about to hide comes back later, unless there was time to read most of it, or to know it again: he would look
/// for what has happened now.
void BaseInGameDatas_G::DropReadPart(const TimedParts& next)
{
    constexpr float knownAgain = 1.5f;

    const auto found = std::find_if(InGameTexts.rbegin(), InGameTexts.rend(), [&](const TimedParts& other) { return Hides(next, other); });
    if (found == InGameTexts.rend() || found->Age == 0)  // one that has waited below a notice
        return;
    const float reading = GetReadingTime(ReadPart(*found)), most = MostOfText * reading;
    const float shown = std::max(found->Duration, reading) - found->TimeLeft;
    if (shown >= (found->CanWait ? most : std::min(most, knownAgain)))
        EndPart(*found);
}

void BaseInGameDatas_G::EndPart(TimedParts& text)
{
    text.Age = 0;
    text.Parts.erase(text.Parts.begin());
    if (text.Parts.empty())
        Remove(text);
    else
        BeginPart(text);
}

/// What it has hidden is to be read from its beginning.
void BaseInGameDatas_G::Remove(const TimedParts& text)
{
    const auto place = InGameTexts.begin() + (&text - InGameTexts.data());
    const auto hidden =
        std::find_if(std::reverse_iterator(place), InGameTexts.rend(), [&](const TimedParts& other) { return Hides(text, other); });
    if (hidden != InGameTexts.rend() && IsShown(text))
        BeginPart(*hidden);
    InGameTexts.erase(place);
}

void BaseInGameDatas_G::EndInGameText(int textId, float seconds, int player)
{
    constexpr float atLeast = 0.5f;

    for (size_t i = InGameTexts.size(); i-- > 0;) {
        TimedParts& text = InGameTexts[i];
        if (text.Id != textId || (player >= 0 && text.Player != player))
            continue;
        if (!IsShown(text) || IsHudHidden()) {
            Remove(text);
            continue;
        }
        text.Parts.resize(1);
        text.TimeLeft = std::min(text.TimeLeft, std::max(seconds - text.Age, atLeast));
        text.IsEnding = true;
    }
}

bool BaseInGameDatas_G::IsBeingTold(int waitingText) const
{
    if (InGameTexts.empty() || InGameTexts.back().Id == waitingText)
        return false;
    const TimedParts& text = InGameTexts.back();
    if (text.IsEnding)
        return text.Age < MostOfText * GetReadingTime(GetInGameText());
    return !text.CanWait || text.Age > 0;
}

void BaseInGameDatas_G::BeginPart(TimedParts& text)
{
    text.TimeLeft = std::max(text.Duration, GetReadingTime(ReadPart(text)));
}

std::string BaseInGameDatas_G::ReadPart(const TimedParts& text)
{
    return NameButtons(text.Parts.front(), std::max(text.Player, 0));
}

std::string BaseInGameDatas_G::GetInGameText() const
{
    return InGameTexts.empty() ? std::string() : ReadPart(InGameTexts.back());
}

const BaseInGameDatas_G::TimedParts* BaseInGameDatas_G::FindTextOf(int player) const
{
    const auto isHis = [&](const TimedParts& text) { return (text.Player < 0 || text.Player == player) && IsShown(text); };
    const auto found = std::find_if(InGameTexts.rbegin(), InGameTexts.rend(), isHis);
    return found == InGameTexts.rend() ? nullptr : &*found;
}

std::string BaseInGameDatas_G::GetInGameTextOf(int player) const
{
    const TimedParts* const text = FindTextOf(player);
    return text ? NameButtons(text->Parts.front(), player) : std::string();
}

void BaseInGameDatas_G::UpdateInGameText(float dt)
{
    if (IsHudHidden())
        std::erase_if(InGameTexts, [](const TimedParts& text) { return text.IsNotice && text.Age > 0; });
    if (IsHudHidden() || IsFadeRunning())
        return;
    const bool isDialogDue = MissionManager_G::Get().IsMenuDue() || gData.Cons->GetPendingCommandCount() > 0;
    for (size_t i = InGameTexts.size(); i-- > 0;) {
        TimedParts& text = InGameTexts[i];
        if (!IsShown(text) || (text.Age == 0 && isDialogDue))  // else it would flash up before the dialog that comes
            continue;
        text.Age += dt;
        text.TimeLeft -= dt;
        if (text.TimeLeft <= 0)
            return EndPart(text);
    }
}

void BaseInGameDatas_G::DrawInGameText(const Canvas& canvas)
{
    constexpr float coming = 0.3f;

    if (InGameTexts.empty())
        return;
    if (InGameTexts.back().IsResult)
        return DrawResult(canvas, GetInGameText());
    const auto draw = [&](const TimedParts& text, int player) {
        Canvas faded = canvas;
        faded.Opacity *= K_MinFloat(text.Age / coming, 1);
        DrawInGameText(faded, NameButtons(text.Parts.front(), player), player);
    };
    const int views = gData.MainRdr->GetSplitCount();
    if (views < 2)
        return draw(InGameTexts.back(), std::max(InGameTexts.back().Player, 0));
    for (int player = 0; player < views; ++player)
        if (const TimedParts* const text = FindTextOf(player))
            draw(*text, player);
}

void BaseInGameDatas_G::DrawInGameText(const Canvas& canvas, std::string_view text, int player)
{
    constexpr float marginAcross = 20, marginDown = 12, opacity = 0.85f, fromEdge = 10;

    const Rect2D view  = GetViewOf(canvas, player);
    const bool   isLow = view.Height <= canvas.GetViewportBox().Height / 2;  // he would stand behind a text at its foot
    Rect2D       box   = InGameTextBox;
    box.Width          = K_MinFloat(box.Width, view.Width * (isLow ? 0.5f : 1) - 2 * (fromEdge + marginAcross));  // beside the scores
    box.X              = view.GetCentre().x - box.Width / 2;
    float      width   = 0;
    const auto lines   = canvas.BreakLines(text, box.Width);
    for (const std::string_view line : lines)
        width = std::max(width, canvas.GetTextWidth(line));
    const float height = std::min(box.Height, static_cast<float>(lines.size()) * Canvas::LineHeight);
    if (isLow)
        box = { view.X + fromEdge + marginAcross, view.Y + fromEdge + marginDown, width, height };
    else
        box = { box.X, box.Y + box.Height - height - GetHeightOfTimeBar(), box.Width, height };

    DrawPanel(canvas, Rect2D::Around(box.GetCentre(), width, box.Height).Grown(marginAcross, marginDown), opacity);
    canvas.DrawText({ .Text = text, .Box = box, .Color = Colors::White });
}

/// Above him, who cheers.
void BaseInGameDatas_G::DrawResult(const Canvas& canvas, std::string_view text)
{
    constexpr float scale = 2, marginAcross = 30, marginDown = 8;
    constexpr Vec2f above{ VirtualScreen.Width / 2, 60 };

    const Rect2D box = Rect2D::Around(above, canvas.GetTextWidth(text, scale), scale * Canvas::LineHeight).Grown(marginAcross, marginDown);
    DrawPanel(canvas, box);
    canvas.DrawText({ .Text = text, .Box = box, .Color = Colors::Gold, .Scale = scale });
}

// ---- Countdown -------------------------------------------------------------------------------------

void BaseInGameDatas_G::StartCountdown(int from, bool holdsGame)
{
    if (!Countdown.Running || Countdown.Time >= Countdown.Start)  // its last word is only read
        Countdown = { .Running = true, .HoldsGame = holdsGame, .Start = static_cast<float>(from), .End = static_cast<float>(from) + 1 };
}

void BaseInGameDatas_G::UpdateCountdown(float dt)
{
    if (!Countdown.Running)
        return;
    Countdown.Time += dt;
    Countdown.Running = Countdown.Time < Countdown.End;

    const int number = static_cast<int>(std::ceil(std::max(Countdown.Start - Countdown.Time, 0.0f)));
    if (number != Countdown.Number && number < std::ssize(CountdownSounds))
        ScriptMgr().PlayHudSound(CountdownSounds[number]);
    Countdown.Number = number;
}

/// Once in each player's view: between two it would belong to nobody.
void BaseInGameDatas_G::DrawCountdown(const Canvas& canvas) const
{
    constexpr float  scale = 3;
    constexpr Rect2D overHisHead{ 0.4f, 0.1f, 0.2f, 0.4f };

    if (!Countdown.Running || Countdown.Number < 0)
        return;
    const std::string text = Countdown.Number > 0 ? std::to_string(Countdown.Number) : std::string(GetWords(TextId::Go));
    for (int player = 0; player < std::max(gData.MainRdr->GetSplitCount(), 1); ++player) {
        const Rect2D view = canvas.GetBoxOf(gData.MainRdr->GetViewport(player));
        canvas.DrawText({ .Text = text, .Box = view.Part(overHisHead), .Color = Colors::Gold, .Scale = scale });
    }
}
