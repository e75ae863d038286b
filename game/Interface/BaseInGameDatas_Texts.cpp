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

void BaseInGameDatas_G::ShowInGameText(int textId, float seconds)
{
    TimedParts text = PrepareText(textId, seconds);
    text.Age        = !InGameTexts.empty() && InGameTexts.back().Id == textId ? InGameTexts.back().Age : 0;
    DropSeenNotices();
    DropReadPart();
    std::erase_if(InGameTexts, [&](const TimedParts& other) { return other.Id == textId || other.IsEnding; });
    InGameTexts.push_back(std::move(text));
    BeginPart();
}

void BaseInGameDatas_G::ShowInGameTextLater(int textId, float seconds)
{
    if (!IsBeingTold()) {
        ShowInGameText(textId, seconds);
        InGameTexts.back().CanWait = true;
        return;
    }
    InGameTexts.insert(InGameTexts.end() - 1, PrepareText(textId, seconds))->CanWait = true;
}

void BaseInGameDatas_G::ShowNotice(int textId, float seconds, int player)
{
    ShowInGameText(textId, seconds);
    InGameTexts.back().IsNotice = true;
    InGameTexts.back().Player   = player;
}

void BaseInGameDatas_G::ShowResult(int textId)
{
    constexpr float longerThanAnyCheer = 20;

    ShowNotice(textId, longerThanAnyCheer);
    InGameTexts.back().IsResult = true;
}

void BaseInGameDatas_G::DropSeenNotices()
{
    std::erase_if(InGameTexts, [](const TimedParts& text) { return text.IsNotice && text.Age > 0; });
}

void BaseInGameDatas_G::DropSeenHints()
{
    if (InGameTexts.empty())
        return;
    const int shown = InGameTexts.back().Id;
    std::erase_if(InGameTexts, [](const TimedParts& text) { return !text.IsNotice && text.Age > 0; });
    if (!InGameTexts.empty() && InGameTexts.back().Id != shown)
        BeginPart();
}

/// What another text is about to hide comes back later, unless there was time to read most of it, or to know it again: he would look
/// for what has happened now.
void BaseInGameDatas_G::DropReadPart()
{
    constexpr float knownAgain = 1.5f;

    if (InGameTexts.empty() || InGameTexts.back().Age == 0)  // one that has waited below a notice
        return;
    const TimedParts& text    = InGameTexts.back();
    const float       reading = GetReadingTime(GetInGameText()), most = MostOfText * reading;
    const float       shown = std::max(text.Duration, reading) - text.TimeLeft;
    if (shown >= (text.CanWait ? most : std::min(most, knownAgain)))
        EndPart();
}

void BaseInGameDatas_G::EndPart()
{
    TimedParts& text = InGameTexts.back();
    text.Age         = 0;
    text.Parts.erase(text.Parts.begin());
    if (text.Parts.empty())
        InGameTexts.pop_back();
}

void BaseInGameDatas_G::EndInGameText(int textId, float seconds)
{
    constexpr float atLeast = 0.5f;

    const auto text = std::ranges::find(InGameTexts, textId, &TimedParts::Id);
    if (text == InGameTexts.end())
        return;
    if (const bool isShown = &*text == &InGameTexts.back(); !isShown || IsHudHidden()) {
        InGameTexts.erase(text);
        if (isShown)
            BeginPart();
        return;
    }
    text->Parts.resize(1);
    text->TimeLeft = std::min(text->TimeLeft, std::max(seconds - text->Age, atLeast));
    text->IsEnding = true;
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

void BaseInGameDatas_G::BeginPart()
{
    if (!InGameTexts.empty())
        InGameTexts.back().TimeLeft = std::max(InGameTexts.back().Duration, GetReadingTime(GetInGameText()));
}

std::string BaseInGameDatas_G::GetInGameText() const
{
    return InGameTexts.empty() ? std::string() : GetInGameTextOf(std::max(InGameTexts.back().Player, 0));
}

std::string BaseInGameDatas_G::GetInGameTextOf(int player) const
{
    const bool concernsHim = !InGameTexts.empty() && (InGameTexts.back().Player < 0 || InGameTexts.back().Player == player);
    return concernsHim ? NameButtons(InGameTexts.back().Parts.front(), player) : std::string();
}

void BaseInGameDatas_G::UpdateInGameText(float dt)
{
    if (IsHudHidden())
        DropSeenNotices();
    if (InGameTexts.empty() || IsHudHidden() || IsFadeRunning())
        return;
    TimedParts& text = InGameTexts.back();
    if (text.Age == 0 && (MissionManager_G::Get().IsMenuDue() || gData.Cons->GetPendingCommandCount() > 0))
        return;  // else it would flash up before the dialog that comes
    text.Age += dt;
    text.TimeLeft -= dt;
    if (text.TimeLeft > 0)
        return;
    EndPart();
    BeginPart();
}

void BaseInGameDatas_G::DrawInGameText(Canvas canvas)
{
    constexpr float coming = 0.3f;

    const std::string text = GetInGameText();
    if (text.empty())
        return;
    if (InGameTexts.back().IsResult)
        return DrawResult(canvas, text);
    canvas.Opacity *= K_MinFloat(InGameTexts.back().Age / coming, 1);
    const int views = gData.MainRdr->GetSplitCount();
    if (views < 2)
        return DrawInGameText(canvas, text, std::max(InGameTexts.back().Player, 0));
    for (int player = 0; player < views; ++player)
        if (const std::string own = GetInGameTextOf(player); !own.empty())
            DrawInGameText(canvas, own, player);
}

void BaseInGameDatas_G::DrawInGameText(const Canvas& canvas, std::string_view text, int player)
{
    constexpr float marginAcross = 20, marginDown = 12, opacity = 0.85f, fromEdge = 10;

    const Rect2D view = GetViewOf(canvas, player);
    Rect2D       box  = InGameTextBox;
    box.Width         = K_MinFloat(box.Width, view.Width - 2 * (fromEdge + marginAcross));
    box.X             = view.GetCentre().x - box.Width / 2;
    float      width  = 0;
    const auto lines  = canvas.BreakLines(text, box.Width);
    for (const std::string_view line : lines)
        width = std::max(width, canvas.GetTextWidth(line));
    const float height = std::min(box.Height, static_cast<float>(lines.size()) * Canvas::LineHeight);
    if (view.Height <= canvas.GetViewportBox().Height / 2)  // there he would stand behind a text at its foot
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
