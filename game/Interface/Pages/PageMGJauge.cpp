/*
 * Draws a bar for the time of a mini-game, or for the lead in a chase or on a raft. Value is the
 * share that is used up, so the bar is 1 - Value long. FindPursuit decides in Update whether Value
 * is turned into a stage of danger, and in Draw whether DrawLead takes over. The bar moves to the
 * top wherever IsBubbleAtTheBottom says that its usual place is needed.
 */
#include "Interface/Pages/PageMGJauge.h"

#include "Flow/ScriptManager_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Missions/MiniGames/Mission_CookingPlate.h"
#include "Missions/MiniGames/Mission_CookingSoup.h"
#include "Missions/MiniGames/Mission_CookingSoupYesNo.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Missions/Mission_MorventiMaking.h"
#include "Vocabulary/HudSounds.h"

#include <algorithm>
#include <utility>

namespace {

constexpr Rect2D AtTheBottom{ 0.3f, 0.95f, 0.4f, 0.02f }, AtTheTop{ 0.3f, 0.06f, 0.4f, 0.02f };
// In shares of the bar below: the same size, with half a bar's height free between the two.
constexpr Rect2D AboveIt{ 0, -1.5f, 1, 1 };
constexpr float  FlashTime = 0.4f;
constexpr int    OtherIcon = 1, HimselfIcon = 2;

/// Where animals cook, what is wanted is shown below them.
bool IsBubbleAtTheBottom()
{
    const auto* const soup   = MissionManager_G::Get().FindRunning<Mission_CookingSoup>();
    const auto* const plates = MissionManager_G::Get().FindRunning<Mission_CookingPlate>();
    return (soup && soup->HasAnimals()) || (plates && plates->HasAnimals());
}

/// Null when the bar shows no lead.
const MissionTemplate_G* FindPursuit()
{
    const MissionTemplate_G* const flight = MissionManager_G::Get().FindRunning(MissionType::Chase);
    return flight ? flight : MissionManager_G::Get().FindRunning(MissionType::Raft);
}

bool HasSoupGauge()
{
    const auto* const soup = MissionManager_G::Get().FindRunning<Mission_CookingSoup>();
    return soup && soup->GetIcon(soup->GetPageIcons().FirstSegment).IsValid();
}

}  // namespace

bool PageMGJauge::IsToBeDrawn() const
{
    using enum MissionType;
    constexpr MissionType timed[] = { CookingCake, CookingSoup, CuttingPotatoes, CookingPlate, Raft, Chase };
    const auto* const     game    = FindMiniGame();
    const auto* const     trial   = MissionManager_G::Get().FindRunning<Mission_MorventiMaking>();
    const auto* const     soup    = MissionManager_G::Get().FindRunning<Mission_CookingSoupYesNo>();
    // A settled game hides the bar whatever else runs. The listed types only have to run, while
    // the trial must still be one that can be left and the soup must have a limit.
    return !(game && game->IsSettled())
        && ((trial && trial->CanBeLeft()) || (soup && soup->HasLimit()) || std::ranges::any_of(timed, IsRunning));
}

float PageMGJauge::GetHeight() const
{
    const Rect2D timeBar = VirtualScreen.Part(AtTheBottom);
    // Measured to the top of the upper bar, whether or not that is drawn: 0.95 less 1.5 times 0.02
    // is 0.92, which leaves 0.08 of the screen's height. It is 0 when nothing stands at the
    // bottom.
    return IsToBeDrawn() && !IsBubbleAtTheBottom() ? VirtualScreen.Height - timeBar.Part(AboveIt).Y : 0;
}

void PageMGJauge::Update(float dt)
{
    // Indexed by the lower of two neighbouring stages. With the slack, gold begins above 0.56 and
    // ends below 0.44; red begins above 0.86 and ends below 0.74.
    constexpr float worseFrom[]{ 0.5f, 0.8f }, slack = 0.06f;  // the second: it doesn't flicker between two colours

    InterfacePage::Update(dt);
    Stage                = IsBubbleAtTheBottom() ? AtTheTop : Rect2D();
    Flash                = K_MaxFloat(Flash - dt, 0);
    const int lastDanger = Danger;
    // One step at most in each update, and the conditions keep both indices within the two limits.
    // A Value that leaps from 0 to 0.9 needs two updates to reach red.
    if (!IsOpen() || !FindPursuit())
        Danger = 0;
    else if (Danger < 2 && Value > worseFrom[Danger] + slack)
        ++Danger;
    else if (Danger > 0 && Value < worseFrom[Danger - 1] - slack)
        --Danger;
    // A change while the page isn't open resets the stage without flash or sound.
    if (Danger == lastDanger || !IsOpen())
        return;
    Flash = FlashTime;
    ScriptMgr().PlayHudSoundOnce(Danger > lastDanger ? HudSound::Tick : HudSound::Shift);
}

void PageMGJauge::Draw(Viewport_K& viewport)
{
    constexpr float nearlyOver = 0.8f;

    const Rect2D timeBar = VirtualScreen.Part(IsBubbleAtTheBottom() ? AtTheTop : AtTheBottom);
    const Canvas canvas  = Owner->GetCanvas();
    if (FindPursuit())
        return DrawLead(canvas, timeBar);
    Owner->DrawBar(canvas, timeBar, 1 - Value, Value > nearlyOver ? Colors::Red : Colors::Gold);
    if (SecondValue > 0 && !HasSoupGauge())
        Owner->DrawBar(canvas, timeBar.Part(AboveIt), SecondValue, Colors::Green);
}

void PageMGJauge::DrawLead(const Canvas& canvas, const Rect2D& bar)
{
    constexpr Color4f colors[]{ Colors::Green, Colors::Gold, Colors::Red };
    constexpr float   size = 36, swelling = 3;

    const float flash = Flash / FlashTime;
    Owner->DrawBar(canvas, bar.Grown(0, swelling * flash), 1 - Value, Vec4f::Lerp(colors[Danger], Colors::White, flash));

    const MissionVolumeAgent_G* const volume = FindPursuit()->GetVolume();
    if (!volume || !volume->GetIcon(HimselfIcon).IsValid())
        return;
    const float width = size * canvas.GetSquareWidth(), middle = bar.Y + bar.Height / 2;
    const float end = bar.X + bar.Width * (1 - Value);
    // Who pursues him is where the bar begins; whom he follows, where it ends.
    const bool  follows = FindPursuit()->GetType() == MissionType::Raft;
    // The other's picture stands just outside the bar, and the player's touches the bar's moving
    // end. So the two meet when the bar is empty in a chase, and when it is full on a raft.
    const float other   = follows ? bar.X + bar.Width + width / 2 : bar.X - width / 2;
    for (const auto& [icon, x] : { std::pair{ OtherIcon, other }, { HimselfIcon, follows ? end - width / 2 : end + width / 2 } })
        Owner->DrawSprite({ .Icon = volume->GetIcon(icon), .Box = Rect2D::Around({ x, middle }, width, size) });
}
