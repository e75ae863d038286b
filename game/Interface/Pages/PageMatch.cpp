/*
 * Draws, for one player of a split screen, the scores, the news of the match and the marks that
 * lead to the find, to rivals and away from dangers. Draw sets Prize and Top before it draws
 * marks: Prize picks colours and silences the rivals' arrows, and Top is the edge under which
 * marks are kept. Marks and EdgeMarks are emptied for each drawing and then filled, so that later
 * arrows make way for earlier ones; the find comes before the rivals and so has the first choice
 * of place.
 */
#include "Interface/Pages/PageMatch.h"

#include "Creatures/Enemies_G.h"
#include "Creatures/Player_G.h"
#include "Creatures/Sight.h"
#include "Flow/ScriptManager_G.h"
#include "Guidance/SmellWays.h"
#include "Guidance/Smell_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Interface/ScarfColors.h"
#include "Interface/Words.h"
#include "Missions/MissionManager_G.h"
#include "Missions/Mission_CollectTrigger.h"
#include "Movement/MoveMaths.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/IT_COLLECT_G.h"
#include "Objects/SceneSearch.h"
#include "Progress/GameMgr_G.h"
#include "Progress/MultiGameToBePlayed.h"
#include "Rendering/Renderer_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Rendering/Viewport_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/Node_K.h"

namespace {

/// Of the finds.
constexpr Color4f Purple{ 0.8f, 0.45f, 1, 1 };

}  // namespace

bool PageMatch::IsToBeDrawn() const
{
    const bool hasOwnViews = gData.MainRdr->GetSplitCount() > 1;  // not when they have met at its end
    // The scores come from the match and the number of finds left from the counted mission, so
    // both must exist.
    return hasOwnViews && !IsOnePlayerGame() && MultiGameToBePlayed::GetCurrent() && MissionManager_G::Get().FindCountedMission();
}

Rect2D PageMatch::GetPanel(const Canvas& canvas)
{
    constexpr Rect2D corner{ 0.08f, 0.03f, 0.9f, 0.13f };  // a split screen is small

    const Rect2D place = VirtualScreen.Part(corner);
    Rect2D       panel = canvas.KeepShape(place);
    // The shape kept by the canvas may be narrower than the corner, so the panel is put back
    // against its right and upper edge.
    panel.X            = place.GetRight() - panel.Width;
    panel.Y            = place.Y;
    return panel;
}

void PageMatch::Draw(Viewport_K& viewport)
{
    constexpr Rect2D own{ 0.05f, 0, 0.27f, 1 }, others{ 0.36f, 0, 0.24f, 1 }, left{ 0.6f, 0, 0.35f, 1 };
    constexpr Rect2D below{ 0.57f, 1.15f, 0.43f, 1 };  // beside the countdown
    constexpr Rect2D banner{ 0.1f, 1.12f, 0.8f, 1.15f };
    constexpr float  textScale = 1.7f;

    const MultiGameToBePlayed* const match   = MultiGameToBePlayed::GetCurrent();
    const MissionTemplate_G* const   mission = MissionManager_G::Get().FindCountedMission();
    const int                        player  = Owner->PlayerIndex;
    // Names and scores are looked up by this index further down, so a player without a score in
    // the match gets no panel.
    if (!match || !mission || player >= std::ssize(match->Scores))
        return;
    const int          rival     = match->FindRival(player);
    const MissionTally tally     = *mission->GetTally();
    // The smaller of the two counts is taken off. With 20 in all, 12 done and 10 points, 10 are
    // left and not 8.
    const int          countLeft = tally.Total - std::min(tally.Done, match->CountPoints());  // what nobody took counts to the end

    const Canvas canvas = Owner->GetCanvas();
    const Rect2D panel  = GetPanel(canvas);
    Owner->DrawPanel(canvas, panel, PanelOpacity);
    const auto drawText = [&](const std::string& text, const Rect2D& part, TextAlign align, const Color4f& color) {
        canvas.DrawText({ .Text = text, .Box = panel.Part(part), .Align = align, .Color = color, .Scale = textScale });
    };
    // The name's measured width, as a share of the panel, is cut off the left of the part. So the
    // number follows the colon directly, however long the name is.
    const auto drawScore = [&](int index, Rect2D part, const Color4f& color) {
        const std::string name  = match->GetNames()[static_cast<size_t>(index)] + ": ";
        const float       width = canvas.GetTextWidth(name, textScale) / panel.Width;
        drawText(name, part, TextAlign::Left, ScarfColors[static_cast<size_t>(index) % ScarfColors.size()]);
        part.X += width;
        part.Width -= width;
        drawText(std::to_string(match->GetRoundEntry(index)), part, TextAlign::Left, color);
    };
    const auto getColor = [&](int index) { return index == match->FindWinner() ? Colors::Gold : Colors::White; };
    drawScore(player, own, getColor(player));
    // A rival index below 0 means that there is none. Red goes before the gold of the leader.
    if (rival >= 0)
        drawScore(rival, others, match->WinsNext(rival, countLeft) ? Colors::Red : getColor(rival));
    const auto* const hunt = dynamic_cast<const Mission_CollectTrigger*>(mission);
    // Null in a mission of another kind. Set here because the arrows drawn further down ask for
    // it.
    Prize                  = hunt ? hunt->GetPrize() : nullptr;
    drawText(std::string(GetWords(TextId::PlumsLeft)) + ": " + std::to_string(countLeft), left, TextAlign::Right,
             Prize ? Colors::Gold : Colors::White);
    const std::string news = GetNews(*match, countLeft, mission->IsWon());
    if (!news.empty())
        DrawNews(canvas, panel.Part(banner), news);
    // The banner ends lower than the panel, at 2.27 of the panel's height. In a low view Top is
    // also moved down to BelowTexts at least.
    Top = news.empty() ? panel.GetBottom() : panel.Part(banner).GetBottom();
    if (viewport.IsLow())
        Top = K_MaxFloat(Top, BelowTexts);
    // Arrows left in the lists from the last drawing would push the new ones aside.
    Marks.clear();
    EdgeMarks.clear();
    if (!mission->IsWon()) {  // his nose then leads him elsewhere, and nobody charges
        DrawCharges(viewport);
        DrawArrowToFind(viewport);
    }
    DrawArrowsToOthers(viewport);
    if (hunt) {
        DrawRain(*hunt, viewport);
        DrawLoss(*hunt);
    }

    const std::array<int, 4>& won = ScriptMgr().GameMgr->RoundsWon;
    // Seen only while the signal holds the game and once somebody has won a round. It needs a
    // rival, whose number is the second one.
    if (std::ranges::max(won) > 0 && rival >= 0 && ScriptMgr().Hud->Signal.IsHoldingGame()) {
        const auto        getWon = [&](int index) { return std::to_string(won[static_cast<size_t>(index)]); };
        const std::string text   = std::string(GetWords(TextId::RoundsWon)) + " " + getWon(player) + " : " + getWon(rival);
        Owner->DrawPanel(canvas, panel.Part(below), PanelOpacity);
        drawText(text, below, TextAlign::Centre, Colors::Gold);
    }
}

/// All read it, and for whom it holds.
std::string PageMatch::GetNews(const MultiGameToBePlayed& match, int countLeft, bool isOver)
{
    // Below 0 when nobody leads. At the end that makes a draw, and before it the match point is
    // announced without a name. An empty result means that no banner is drawn.
    const int         leader = match.FindWinner();
    const std::string name   = leader < 0 ? "" : match.GetNames()[static_cast<size_t>(leader)];
    if (isOver)
        return leader < 0 ? std::string(GetWords(TextId::Draw)) : std::string(GetWords(TextId::Winner)) + ": " + name;
    if (!match.IsMatchPoint(countLeft))
        return "";
    return (leader < 0 ? "" : name + ": ") + std::string(GetWords(TextId::MatchPoint));
}

void PageMatch::DrawNews(const Canvas& canvas, const Rect2D& box, const std::string& news) const
{
    constexpr float corner = 11, textScale = 2.2f;

    canvas.DrawFrame(Owner->GetPicture(HudPicture::Plate), box, corner);
    canvas.DrawText({ .Text = news, .Box = box, .Color = Colors::White, .Scale = textScale });
}

/// Above who was hit, for all to see: so who has struck knows that it counted.
void PageMatch::DrawLoss(const Mission_CollectTrigger& hunt) const
{
    constexpr float seconds = 1.4f, fading = 0.4f;
    constexpr float aboveHim = 0.32f, rise = 0.12f;  // units; the second in a second
    constexpr float width = 160, height = 60, scale = 5;

    const Mission_CollectTrigger::Loss& loss = hunt.GetLastLoss();
    const float                         age  = hunt.GetElapsed() - loss.Time;
    // The age alone decides what is seen, so nothing has to be remembered between two drawings:
    // after 1.4 seconds the number is gone.
    if (loss.Count == 0 || !loss.Whose || age > seconds)
        return;
    const Canvas canvas = Owner->GetCanvas();
    // It climbs from 0.32 to 0.44 above him within the first second, but is kept under Top on the
    // screen. It fades in the last 0.4 seconds: at an age of 1.2 it is half gone.
    if (const std::optional<Vec2f> place = canvas.Project(loss.Whose->GetWorldPosition() + K_UpAxis * (aboveHim + rise * age))) {
        const std::string text = "-" + std::to_string(loss.Count);
        canvas.DrawText({ .Text  = text,
                          .Box   = Rect2D::Around({ place->x, K_MaxFloat(place->y, Top + height / 2) }, width, height),
                          .Color = Faded(Colors::Red, K_MinFloat((seconds - age) / fading, 1)),
                          .Scale = scale });
    }
}

/// The sky is full of small ones for a moment. They burst: the large ones that lie there afterwards count.
void PageMatch::DrawRain(const Mission_CollectTrigger& hunt, const Viewport_K& viewport) const
{
    constexpr float falling = 1, bursting = 0.15f, lasts = 2.6f;  // seconds
    constexpr float apart = 0.3f, height = 1.5f, radius = 0.04f;
    constexpr int   around = 9;  // drops to each side of him

    const Player_G* const player = Owner->Owner.Get();
    const float           age    = hunt.GetRainAge();
    if (!player || !viewport.GetCamera() || age < 0 || age > lasts)
        return;
    const Canvas      canvas = Owner->GetCanvas();
    const Vec3f       own = player->GetNode()->GetWorldPosition(), eye = viewport.GetCamera()->GetPosition();
    const float       nearest = Vec3f::Distance(eye, own);  // before him they would hide what he runs to
    const Rect2D      him     = FindHim(canvas);
    Material_K* const plum    = gData.SystemDatas->GetMaterial(K_NameCrc("ICON_PLUM"));
    // A square of 19 by 19 cells around his own, 361 drops in all, which reaches nine cells or 2.7
    // units to each side. The remainder of i gives the column and the quotient the row, so i = 0
    // is the corner at -9, -9.
    for (int i = 0; i < (2 * around + 1) * (2 * around + 1); ++i) {
        // Each has its own place in the world, and its own moment: they don't run along with him.
        const float x      = std::floor(own.x / apart) + static_cast<float>(i % (2 * around + 1) - around);
        const float z      = std::floor(own.z / apart) + static_cast<float>(i / (2 * around + 1) - around);
        // A number from 0 to 1 that depends on the cell alone. The drop thus keeps its place and
        // its moment from one drawing to the next without being stored.
        const float chance = std::abs(std::fmod(std::sin(x * 12.9f + z * 78.2f) * 1000, 1.0f));
        // The start is delayed by 1.45 seconds at most, so that the last drop has burst when the
        // rain ends. With a chance of 0.5 a drop starts at 0.725, lands at 1.725 and is gone at
        // 1.875.
        const float since = age - chance * (lasts - falling - bursting), fallen = since / falling;
        const float burst = K_MaxFloat((since - falling) / bursting, 0);
        if (fallen < 0 || burst >= 1)
            continue;
        // The square lets it fall faster and faster: after half its time it has come down only
        // from 1.5 to 1.125. It lands at the height of the player's own position, since the ground
        // under each drop isn't looked up.
        const Vec3f                place{ (x + chance) * apart, own.y + radius + height * K_MaxFloat(1 - fallen * fallen, 0), z * apart };
        // The distance on the screen between centre and upper rim gives the size at this depth.
        // Bursting lets the drop grow to twice its radius while it fades.
        const std::optional<Vec2f> seen = canvas.Project(place), above = canvas.Project(place + K_UpAxis * (radius * (1 + burst)));
        // The search through the scenery stands last, so it is made only for drops that have
        // passed all other tests.
        if (!seen || !above || !VirtualScreen.Contains(*seen) || seen->y < Top || him.Contains(*seen)
            || Vec3f::Distance(eye, place) < nearest || IsSceneryBetween(player->GetNode()->GetWorld(), eye, place))
            continue;
        const float size = 2 * std::abs(seen->y - above->y);
        canvas.DrawPicture(plum, Rect2D::Around(*seen, size * canvas.GetSquareWidth(), size), Faded(Colors::Neutral, 1 - burst));
    }
}

void PageMatch::DrawCharges(const Viewport_K& viewport) const
{
    constexpr float first = 0.3f, last = 2.3f;
    constexpr float aims = 0.65f, faint = 0.3f;  // seconds, until it rears up: from then on the line stays where it is

    for (const Creatures_G* const creature : Creatures_G::GetCreatures()) {
        const CreaturesMove_G* const mover = creature->GetCreatureMover();
        // The condition also sorts out the creatures: one without a mover, or in another state,
        // gets no dot at all. The line begins 0.3 in front of the creature and follows the way it
        // faces.
        for (float way = first; mover && mover->GetState() == State::AttackCharge && way < last; way += DotsApart)
            DrawDot(mover->GetPosition() + mover->GetForwardXZ() * way, viewport,
                    Faded(Colors::Red, mover->GetStateTime() < aims ? faint : 1));
    }
}

void PageMatch::DrawDot(const Vec3f& ground, const Viewport_K& viewport, const Color4f& color) const
{
    constexpr float size = 0.05f, hover = 0.03f;
    constexpr float flat = 0.4f;  // it lies there

    const Player_G* const player = Owner->Owner.Get();
    const Camera_K* const camera = viewport.GetCamera();
    if (!player || !camera)
        return;
    const Canvas               canvas = Owner->GetCanvas();
    const Vec3f                place = ground + K_UpAxis * hover, eye = camera->GetPosition();
    // The second point only serves to measure: twice its distance from the first is the dot's
    // size, so dots shrink with distance. The lift above the ground keeps the ground itself from
    // counting as scenery before the dot.
    const std::optional<Vec2f> seen = canvas.Project(place), above = canvas.Project(place + K_UpAxis * size);
    if (!seen || !above || IsSceneryBetween(player->GetNode()->GetWorld(), eye, place))
        return;
    // Without this test a dot behind him would be painted over his back. One that lies nearer to
    // the camera than he does may cover him.
    if (FindHim(canvas).Contains(*seen) && Vec3f::Distance(eye, place) > Vec3f::Distance(eye, player->GetNode()->GetWorldPosition()))
        return;  // he stands before it
    const float  height = 2 * std::abs(seen->y - above->y);
    const Rect2D box    = Rect2D::Around(*seen, height * canvas.GetSquareWidth(), height * flat);
    canvas.DrawPicture(Owner->GetPicture(HudPicture::Dot), box, color);
}

/// There is no room for a radar, and only for one arrow besides that to the find: who is hunted looks at nothing else, and while the prize
/// lies there, both run to it.
void PageMatch::DrawArrowsToOthers(const Viewport_K& viewport)
{
    constexpr float size = 0.2f, gap = 0.15f;
    constexpr float lost = 4;  // who is further off is easily overlooked

    const Camera_K* const camera = viewport.GetCamera();
    const Player_G* const player = Owner->Owner.Get();
    if (!camera || !player)
        return;
    // Not null here, since Draw has returned already when there is no match.
    const MultiGameToBePlayed* const match    = MultiGameToBePlayed::GetCurrent();
    const Vec3f                      own      = player->GetNode()->GetWorldPosition();
    const bool                       isHunted = IsHuntedUnseen(*player);
    for (const Creatures_G* const creature : Creatures_G::GetCreatures()) {
        const Vec3f place = creature->GetNode()->GetWorldPosition(), middle = place + K_UpAxis * size;
        const bool  isRival =
            creature->IsPlayer() && creature != player
            && match->GetRoundEntry(static_cast<const Player_G*>(creature)->GetPlayerIndex()) > 0;  // else he has nothing to lose
        // A rival gets his arrow when he is out of view or more than 4 units away, unless a prize
        // lies there or this player is hunted unseen. Whoever gets none here can still be marked
        // red at the edge, if he comes unseen.
        if (isRival && !Prize && !isHunted && (!IsBallInView(*camera, middle, size) || Vec3f::Distance(place, own) > lost))
            DrawMark(middle, size + gap, viewport, Colors::White, IsRivalAtTop);
        else if (ComesUnseen(*creature, own, *camera))
            DrawMarkAtEdge(middle, viewport, Colors::Red);
    }
}

/// The arrow stays with the find, wherever he runs; but if only the way there is in view, like the first step of a climb, it stands over
/// that. Where the way leads round something, dots lie on it.
void PageMatch::DrawArrowToFind(const Viewport_K& viewport)
{
    constexpr float radius = 0.2f, there = 0.1f;
    constexpr float first = 0.3f, last = 1.5f, knee = 0.1f;

    const std::optional<Vec3f> find   = Smell_G::FindTarget(Owner->PlayerIndex);
    const std::optional<Vec3f> bend   = ScriptMgr().Smells->FindNextBend(Owner->PlayerIndex);
    const Player_G* const      player = Owner->Owner.Get();
    // Without a find, or a way to it, there is neither spot nor arrow nor dots.
    if (!find || !bend || !player)
        return;
    const Color4f color = Prize ? Colors::Gold : Purple;
    DrawSpot(*find, color);
    const auto isSeen = [&](const Vec3f& place) { return viewport.GetCamera() && IsBallInView(*viewport.GetCamera(), place, 0); };
    // The bend takes the arrow only if it is in view and the find isn't. If neither is, the arrow
    // stays with the find and DrawMark can put it at the edge.
    DrawMark(!isSeen(*find) && isSeen(*bend) ? *bend : *find, radius, viewport, color, IsFindAtTop);
    // The next bend is then the find itself: the way there is straight, and the arrow is enough.
    if (Vec3f::Distance(*bend, *find) < there)
        return;
    const Vec3f from = player->GetNode()->GetWorldPosition() + K_UpAxis * knee, toBend = Flat(*bend - from);
    // Dots go from 0.3 up to the bend, but no further than 1.5. The way is flat, and the ground is
    // looked up anew for each dot, so they follow steps and slopes; where none is found, that dot
    // is left out and the next is tried.
    for (float way = first; way < std::min(toBend.GetNorm(), last); way += DotsApart)
        if (const std::optional<Vec3f> ground = FindGroundAhead(*player->GetNode()->GetWorld(), from, FlatDirection(toBend) * way))
            DrawDot(*ground, viewport, color);
}

/// In the find's place, while it is hidden or tiny: no arrow points at nothing.
void PageMatch::DrawSpot(const Vec3f& find, const Color4f& color) const
{
    constexpr float radius = 0.05f;

    const Canvas               canvas = Owner->GetCanvas();
    const std::optional<Vec2f> seen = canvas.Project(find), above = canvas.Project(find + K_UpAxis * radius);
    if (!seen || !above || seen->y < Top || FindHim(canvas).Contains(*seen))
        return;
    // Never smaller than two SpotRadius, so a find far away still shows as a dot.
    const float height = 2 * K_MaxFloat(std::abs(seen->y - above->y), SpotRadius);
    // Above the least size the find is near enough to be seen itself, and a dot would hide it if
    // it is in the picture. At the least size the dot stays in any case.
    if (height > 2 * SpotRadius && IsInPictureOf(*Owner->Owner.Get(), find))
        return;
    canvas.DrawPicture(Owner->GetPicture(HudPicture::Dot), Rect2D::Around(*seen, height * canvas.GetSquareWidth(), height), color);
}

Rect2D PageMatch::GetBody(const Vec2f& tip, const Vec2f& ahead) const
{
    // The middle half of an arrow whose tip is given, and just as wide. Tip and tail reach out of
    // it, so arrows may come a little closer than their full length: one of length 40 that points
    // down to 100 counts from 70 to 90.
    return Rect2D::Around(tip - ahead * (ArrowLength / 2), ArrowLength * Owner->GetCanvas().GetSquareWidth() / 2, ArrowLength / 2);
}

Rect2D PageMatch::FindHim(const Canvas& canvas) const
{
    constexpr float tall = 0.24f, wide = 0.7f;  // the second of his height

    const Vec3f                own  = Owner->Owner ? Owner->Owner->GetNode()->GetWorldPosition() : Vec3f();
    const std::optional<Vec2f> feet = canvas.Project(own), ears = canvas.Project(own + K_UpAxis * tall);
    // Half of him can't be measured: if feet or ears have no place on the canvas, the outline is
    // empty.
    if (!feet || !ears)
        return {};
    const float height = std::abs(feet->y - ears->y);
    return Rect2D::Around((*feet + *ears) / 2, wide * height * canvas.GetSquareWidth(), height);
}

// Sets an arrow above a place that is in view, or below it, pointing up, where there is no room
// under Top. A place outside the screen is handed to DrawMarkAtEdge. The caller keeps isAtTop from
// one drawing to the next, with a flag of its own for the find and one for rivals.
void PageMatch::DrawMark(const Vec3f& place, float radius, const Viewport_K& viewport, const Color4f& color, bool& isAtTop)
{
    constexpr Vec2f down{ 0, 1 }, up{ 0, -1 };
    constexpr float wellDown = 40;
    constexpr float least    = ArrowLength / 2;  // where there is little room

    const Canvas               canvas = Owner->GetCanvas();
    const std::optional<Vec2f> seen   = canvas.Project(place);
    if (!seen || !VirtualScreen.Contains(*seen))
        return DrawMarkAtEdge(place, viewport, color);
    // Half the height of the thing on the screen. If its upper point can't be projected this is 0,
    // and the least gap below takes its place.
    const float  high = std::abs(seen->y - canvas.Project(place + K_UpAxis * radius).value_or(*seen).y);
    const float  gap  = K_MaxFloat(high, 2 * SpotRadius);
    const Rect2D him  = FindHim(canvas);
    // The arrow goes below when the place is less than half an arrow under Top, and comes back
    // above only when it is 40 further down. With a single limit it would flip to and fro there.
    isAtTop           = seen->y < Top + least + (isAtTop ? wellDown : 0);
    if (isAtTop) {
        const Vec2f tip{ seen->x, K_MaxFloat(seen->y + gap, Top) };
        Marks.push_back(GetBody(tip, up));
        // An arrow from below could cover the player himself, so it is left out then. Its box
        // stays in the list all the same.
        if (!Marks.back().Overlaps(him))
            DrawArrow(tip, 0, ArrowLength, color);
        return;
    }
    Vec2f      tip      = *seen - down * gap;
    const auto isBefore = [&](const Rect2D& thing) { return thing.Overlaps(GetBody(tip, down)); };
    // His outline stands in the list for a moment, so that the search also lifts the arrow over
    // him. Afterwards the arrow's own box takes this last place.
    Marks.push_back(him);
    // Lifting the arrow over one thing can bring it before another, so the search starts again
    // from the first until nothing is in its way.
    for (auto thing = std::ranges::find_if(Marks, isBefore); thing != Marks.end(); thing = std::ranges::find_if(Marks, isBefore))
        tip.y = thing->Y - Clear;
    // Lifting may have brought the tip too near to Top. It is held half an arrow below, and the
    // arrow is shortened to the room that is left, so it has at least half its length.
    tip.y        = K_MaxFloat(tip.y, Top + least);
    Marks.back() = GetBody(tip, down);
    DrawArrow(tip, K_Pi, K_MinFloat(tip.y - Top, ArrowLength), color);
}

void PageMatch::DrawMarkAtEdge(const Vec3f& place, const Viewport_K& viewport, const Color4f& color)
{
    constexpr float length = ArrowLength, margin = 20;

    const Canvas               canvas  = Owner->GetCanvas();
    const std::optional<float> bearing = FindBearing(place, viewport);
    if (!bearing)
        return;
    // Room is kept at the foot for this player's text while he has one, except in a low view.
    const bool   hasText = !viewport.IsLow() && !ScriptMgr().Hud->GetInGameTextOf(Owner->PlayerIndex).empty();
    const float  foot    = hasText ? AboveTexts : margin / 2;
    const float  top     = K_MaxFloat(Top, BelowTexts);
    const Rect2D frame{ margin, top, VirtualScreen.Width - 2 * margin, VirtualScreen.Height - top - foot };
    const Vec2f  turn = K_SinCos(*bearing);
    // Stretches the direction until its larger part reaches half the frame, which puts the tip on
    // the rim. A turn of 0.5 and 0.87 gives a part of about 0.57, so the tip lies 0.29 of the
    // width to the right of the centre and half the height above it.
    const float  part = 0.5f / K_MaxFloat(std::abs(turn.x), std::abs(turn.y));
    Vec2f        tip  = frame.GetCentre() + Vec2f{ turn.x * frame.Width, -turn.y * frame.Height } * part;
    const float  wide = canvas.GetSquareWidth();
    const Rect2D him  = FindHim(canvas).Grown(length * wide / 3, length / 6);
    // The point that is tested is the arrow's tail. If it falls within his outline and some
    // margin, the tip moves sideways to the side that the arrow points to; one that points
    // straight down goes to the right.
    if (him.Contains(tip - Vec2f{ turn.x * wide, -turn.y } * length))  // below his feet there is no room for it
        tip.x = turn.x < 0 ? him.X : him.GetRight();
    // The width is divided by that of a square, so that the distance counts alike in both
    // directions.
    const auto  covers  = [&](const Vec2f& other) { return std::hypot((other.x - tip.x) / wide, other.y - tip.y) < length; };
    const Vec2f inwards = frame.GetCentre() - tip;
    const bool  isAside = std::abs(turn.x) > std::abs(turn.y);  // at the left or right edge
    // One arrow's length along the edge, towards its middle, so that arrows don't get pushed out
    // at a corner.
    const Vec2f along   = isAside ? Vec2f{ 0, std::copysign(length, inwards.y) } : Vec2f{ std::copysign(length * wide, inwards.x), 0 };
    // Each step goes the same way and is a whole length, so it gets past all arrows in the list in
    // the end.
    while (std::ranges::any_of(EdgeMarks, covers))  // beside the one that points there already: before it, it would lie on him
        tip = tip + along;
    EdgeMarks.push_back(tip);
    DrawArrow(tip, *bearing, length, color);
}
