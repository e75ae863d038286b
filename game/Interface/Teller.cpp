#include "Interface/Teller.h"

#include "Creatures/Player_G.h"
#include "Flow/Calm.h"
#include "Flow/GameInput.h"
#include "Flow/LevelAgent_G.h"
#include "Flow/ScriptExternals_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Interface/Words.h"
#include "Kernel/Console_K.h"
#include "Missions/AfterMission.h"
#include "Rendering/Renderer_K.h"

#include <algorithm>

namespace {

// Below the hero, who jumps: so wide that two lines hold nearly all that is told, which leaves his feet free. It fills from below.
constexpr Rect2D InGameTextBox{ 30, 388, 470, 82 };
constexpr Vec2f  TextMargin{ 20, 8 };  // within its panel
constexpr float  FromEdge = 10;

constexpr float Breath = 4;  // seconds in which he plays before he is taught the next move

constexpr float MostOfText = 0.5f;  // of the time that it takes to read it in the middle of a game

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

/// He would stand behind a text at its foot.
bool IsLow(const Canvas& canvas, const Rect2D& view)
{
    return view.Height <= canvas.GetViewportBox().Height / 2;
}

/// Of a mini-game's time: he wants to see how much is left while he reads.
float GetHeightOfTimeBar()
{
    const InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer();
    return hud ? hud->MiniGameGauge.GetHeight() : 0;
}

/// The panel of a text whose lines are at most so wide: at the foot of a view, or in the corner of a low one, beside the scores.
Rect2D GetPanelFor(const Canvas& canvas, std::string_view text, const Rect2D& view, float widest)
{
    float      width = 0;
    const auto lines = canvas.BreakLines(text, widest);
    for (const std::string_view line : lines)
        width = std::max(width, canvas.GetTextWidth(line));
    const float height = std::min(InGameTextBox.Height, static_cast<float>(lines.size()) * Canvas::LineHeight);
    const Vec2f size   = Vec2f{ width, height } + TextMargin * 2;
    // A long one ends before the radar.
    const float last = gData.MainRdr->GetSplitCount() < 2 ? InGameTextBox.X + InGameTextBox.Width + TextMargin.x - size.x : HUGE_VALF;
    const Vec2f foot{ std::min(view.GetCentre().x - size.x / 2, last),
                      InGameTextBox.GetBottom() + TextMargin.y - size.y - GetHeightOfTimeBar() };
    const Vec2f place = IsLow(canvas, view) ? Vec2f{ view.X + FromEdge, view.Y + FromEdge } : foot;
    return { place.x, place.y, size.x, size.y };
}

/// The same where it hides nothing that he watches: then most of the places are above, and some are narrow.
Rect2D FindRoomFor(const Canvas& canvas, std::string_view text, const Rect2D& view, float widest)
{
    constexpr float belowBar = 46, narrow = 0.5f;

    const Rect2D                usual = GetPanelFor(canvas, text, view, widest);
    const InGamePlayer_G* const hud   = gData.MainRdr->GetSplitCount() < 2 ? InGamePlayer_G::OfFirstPlayer() : nullptr;
    if (!hud || !hud->IsWatched(usual))
        return usual;
    for (const float share : { 1.0f, narrow }) {
        Rect2D panel = GetPanelFor(canvas, text, view, share * widest);
        for (const Vec2f& place : { Vec2f{ panel.X, FromEdge }, { FromEdge, FromEdge }, { panel.X, belowBar } }) {
            panel.X = place.x;
            panel.Y = place.y;
            if (!hud->IsWatched(panel))
                return panel;
        }
    }
    return usual;
}

Rect2D GetTextPanel(const Canvas& canvas, std::string_view text, int player)
{
    const Rect2D view = GetViewOf(canvas, player);
    const float  room = view.Width * (IsLow(canvas, view) ? 0.5f : 1) - 2 * (FromEdge + TextMargin.x);
    return FindRoomFor(canvas, text, view, K_MinFloat(InGameTextBox.Width, room));
}

void DrawTextBox(const Canvas& canvas, std::string_view text, int player)
{
    constexpr float opacity = 0.85f, slack = 1;

    const Rect2D panel = GetTextPanel(canvas, text, player);
    ScriptMgr().Hud->DrawPanel(canvas, panel, opacity);
    canvas.DrawText({ .Text = text, .Box = panel.Grown(slack - TextMargin.x, -TextMargin.y), .Color = Colors::White });
}

/// Above him, who cheers.
void DrawResult(const Canvas& canvas, std::string_view text)
{
    constexpr float scale = 2, marginAcross = 30, marginDown = 8;
    constexpr Vec2f above{ VirtualScreen.Width / 2, 90 };  // and below the clock, whose time he wants to read now

    const Rect2D box = Rect2D::Around(above, canvas.GetTextWidth(text, scale), scale * Canvas::LineHeight).Grown(marginAcross, marginDown);
    ScriptMgr().Hud->DrawPanel(canvas, box);
    canvas.DrawText({ .Text = text, .Box = box, .Color = Colors::Gold, .Scale = scale });
}

}  // namespace

Teller::Text Teller::Prepare(int textId, float seconds, For purpose, int player)
{
    const std::string text  = ScriptMgr().LevelAgent->ExpandText(GetWords(textId));
    const auto        parts = SplitStarList(text);
    return { .Parts = { parts.begin(), parts.end() }, .Duration = seconds, .Id = textId, .Purpose = purpose, .Player = player };
}

/// On a split screen, what concerns one player alone leaves the others' views as they are.
bool Teller::Hides(const Text& text, const Text& other)
{
    return text.Player < 0 || text.Player == other.Player || gData.MainRdr->GetSplitCount() < 2;
}

bool Teller::IsShown(const Text& text) const
{
    return std::none_of(&text + 1, Texts.data() + Texts.size(), [&](const Text& later) { return Hides(later, text); });
}

void Teller::ShowInGameText(int textId, float seconds)
{
    Tell(Prepare(textId, seconds, For::Place));
}

void Teller::ShowTask(int textId, bool isAwaited)
{
    Tell(Prepare(textId, 0, For::Task), isAwaited);
}

void Teller::Tell(Text text, bool isAwaited)
{
    const auto isSame = [&](const Text& other) { return other.Id == text.Id && other.Player == text.Player; };
    if (const auto same = std::ranges::find_if(Texts, isSame); same != Texts.end() && IsShown(*same))
        text.Age = same->Age;
    std::erase_if(Texts, [&](const Text& other) { return other.IsNotice() && other.Age > 0 && Hides(text, other); });
    DropReadPart(text);
    std::erase_if(Texts, [&](const Text& other) {
        const bool isOver = (other.Id == text.Id || other.IsEnding) && Hides(text, other);
        if (isOver && other.Id != text.Id)
            TellAgainIfUnread(other);
        return isOver;
    });
    if (!Texts.empty() && Hides(text, Texts.back()))
        KeepHintForLater();
    // None that he has seen is left.
    const bool isNewsFirst = text.Purpose == For::Task && !isAwaited && !Texts.empty() && Texts.back().Purpose == For::Moment;
    BeginPart(*Texts.insert(Texts.end() - isNewsFirst, std::move(text)));
}

bool Teller::IsStillTold(int textId) const
{
    return std::ranges::count(Texts, textId, &Text::Id) > 0;
}

void Teller::KeepHintForLater()
{
    if (Texts.empty() || Texts.back().Purpose != For::Hint)
        return;
    Waiting.insert(Waiting.begin(), std::move(Texts.back()));
    Texts.pop_back();
}

void Teller::ShowNews(int textId, float seconds)
{
    Waiting.push_back(Prepare(textId, seconds, For::Hint));
    Waiting.back().IsNews = true;
    BeginPart(Waiting.back());
}

void Teller::DropOldNews(float dt)
{
    constexpr float longest = 5;  // seconds: then he has forgotten what it is about

    std::erase_if(Waiting, [&](Text& text) {
        text.Waited += dt;
        const bool isOld = text.IsNews && text.Waited > longest;
        if (isOld)
            TellAgainIfUnread(text);
        return isOld;
    });
}

void Teller::ShowLesson(int textId)
{
    Tell(Prepare(textId, 0, For::Hint));
}

void Teller::ShowNotice(int textId, float seconds, int player)
{
    if (!GetWords(textId).empty())  // the game's texts may leave one out
        Tell(Prepare(textId, seconds, For::Moment, player));
}

void Teller::ShowResult(int textId)
{
    constexpr float longerThanAnyCheer = 20;

    Tell(Prepare(textId, longerThanAnyCheer, For::Result));
}

void Teller::DropSeenHints()
{
    if (!HasTimeToRead())
        KeepHintForLater();
    if (Texts.empty())
        return;
    const int shown = Texts.back().Id;
    std::erase_if(Texts, [](const Text& text) { return text.Purpose == For::Place && text.Age > 0; });
    if (!Texts.empty() && Texts.back().Id != shown)
        BeginPart(Texts.back());
}

/// What another text is about to hide comes back later, unless there was time to read most of it, or to know it again: he would look
/// for what has happened now.
void Teller::DropReadPart(const Text& next)
{
    constexpr float knownAgain = 1.5f;

    const auto found = std::find_if(Texts.rbegin(), Texts.rend(), [&](const Text& other) { return Hides(next, other); });
    if (found == Texts.rend() || found->Age == 0)  // one that has waited below a notice
        return;
    if (HasBeenRead(*found) || (!found->MustBeRead() && GetTimeShown(*found) >= knownAgain))
        EndPart(*found);
}

float Teller::GetTimeShown(const Text& text)
{
    return std::max(text.Duration, GetReadingTime(ReadPart(text))) - text.TimeLeft;
}

bool Teller::HasBeenRead(const Text& text)
{
    return GetTimeShown(text) >= MostOfText * GetReadingTime(ReadPart(text));
}

/// A place that tells it once does so again when he comes back, and so does the next thing of that kind: unless only its further parts
/// are left.
void Teller::TellAgainIfUnread(const Text& text)
{
    std::vector<int>& told      = ScriptMgr().TextsTold;
    const bool        isOldNews = text.IsNews && text.Parts.size() < Prepare(text.Id, 0, text.Purpose).Parts.size();
    if (const auto last = std::ranges::find(told, text.Id);
        (text.Purpose == For::Place || text.IsNews) && !isOldNews && !HasBeenRead(text) && last != told.end())
        told.erase(last);
}

void Teller::DropSeenNotices()
{
    for (size_t i = Texts.size(); i-- > 0;)
        if (Texts[i].IsNotice() && Texts[i].Age > 0)
            Remove(Texts[i]);
}

void Teller::EndPart(Text& text)
{
    text.Age = 0;
    text.Parts.erase(text.Parts.begin());
    if (text.Parts.empty())
        Remove(text);
    else
        BeginPart(text);
}

/// What it has hidden is to be read from its beginning.
void Teller::Remove(const Text& text)
{
    const auto place  = Texts.begin() + (&text - Texts.data());
    const auto hidden = std::find_if(std::reverse_iterator(place), Texts.rend(), [&](const Text& other) { return Hides(text, other); });
    if (hidden != Texts.rend() && IsShown(text))
        BeginPart(*hidden);
    Texts.erase(place);
}

void Teller::EndInGameText(int textId, float seconds, int player)
{
    constexpr float atLeast = 0.5f;

    std::erase_if(Waiting, [&](const Text& text) { return text.Id == textId; });
    for (size_t i = Texts.size(); i-- > 0;) {
        Text& text = Texts[i];
        if (text.Id != textId || (player >= 0 && text.Player != player))
            continue;
        if (!IsShown(text) || ScriptMgr().Hud->IsHudHidden()) {
            TellAgainIfUnread(text);
            Remove(text);
            continue;
        }
        text.Parts.resize(1);
        text.TimeLeft = std::min(text.TimeLeft, std::max(seconds - text.Age, atLeast));
        text.IsEnding = true;
    }
}

bool Teller::IsBeingTold(int waitingText) const
{
    if (Texts.empty() || Texts.back().Id == waitingText)
        return false;
    const Text& text = Texts.back();
    if (text.IsEnding)
        return text.Age < MostOfText * GetReadingTime(GetInGameText());
    return text.Purpose != For::Hint || text.Age > 0;
}

bool Teller::IsLessonWelcome() const
{
    return Texts.empty() && Quiet >= Breath;
}

void Teller::BeginPart(Text& text)
{
    text.TimeLeft = std::max(text.Duration, GetReadingTime(ReadPart(text)));
}

std::string Teller::ReadPart(const Text& text)
{
    return NameButtons(text.Parts.front(), std::max(text.Player, 0));
}

std::string Teller::GetInGameText() const
{
    return Texts.empty() ? std::string() : ReadPart(Texts.back());
}

const Teller::Text* Teller::FindTextOf(int player) const
{
    const auto isHis = [&](const Text& text) { return (text.Player < 0 || text.Player == player) && IsShown(text); };
    const auto found = std::find_if(Texts.rbegin(), Texts.rend(), isHis);
    return found == Texts.rend() ? nullptr : &*found;
}

std::string Teller::GetInGameTextOf(int player) const
{
    const Text* const text = FindTextOf(player);
    return text ? NameButtons(text->Parts.front(), player) : std::string();
}

std::optional<Rect2D> Teller::FindTextPanel(int player) const
{
    const Text* const text = FindTextOf(player);
    if (!text || text->Purpose == For::Result)
        return {};
    const Canvas screen(gData.MainRdr->GetViewport(Renderer_K::ScreenLayer));
    const Rect2D view = GetViewOf(screen, player), panel = GetTextPanel(screen, NameButtons(text->Parts.front(), player), player);
    return VirtualScreen.Part(
        { (panel.X - view.X) / view.Width, (panel.Y - view.Y) / view.Height, panel.Width / view.Width, panel.Height / view.Height });
}

void Teller::UpdateTexts(float dt)
{
    DropOldNews(dt);
    Quiet = Texts.empty() ? Quiet + dt : 0;
    if (ScriptMgr().Hud->IsHudHidden())
        return DropSeenNotices();
    if (Fade::IsRunning())
        return;
    if (!Texts.empty() && Texts.back().IsNews && !HasTimeToRead())
        KeepHintForLater();
    const bool isDialogDue = AfterMission::Get().IsCardDue() || gData.Cons->GetPendingCommandCount() > 0;
    if (Texts.empty() && !Waiting.empty() && !isDialogDue && HasTimeToRead()) {
        Text next = std::move(Waiting.front());
        Waiting.erase(Waiting.begin());
        next.Age = 0;
        Tell(std::move(next));
    }
    for (size_t i = Texts.size(); i-- > 0;) {
        Text& text = Texts[i];
        if (!IsShown(text) || (text.Age == 0 && isDialogDue))  // else it would flash up before the dialog that comes
            continue;
        text.Age += dt;
        text.TimeLeft -= dt;
        if (text.TimeLeft <= 0)
            return EndPart(text);
    }
}

void Teller::DrawTexts(const Canvas& canvas) const
{
    constexpr float coming = 0.3f;

    if (Texts.empty())
        return;
    if (Texts.back().Purpose == For::Result)
        return DrawResult(canvas, GetInGameText());
    const auto draw = [&](const Text& text, int player) {
        Canvas faded = canvas;
        faded.Opacity *= K_MinFloat(text.Age / coming, 1);
        DrawTextBox(faded, NameButtons(text.Parts.front(), player), player);
    };
    const int views = gData.MainRdr->GetSplitCount();
    if (views < 2)
        return draw(Texts.back(), std::max(Texts.back().Player, 0));
    for (int player = 0; player < views; ++player)
        if (const Text* const text = FindTextOf(player))
            draw(*text, player);
}
