#include "Missions/Mission_CollectTrigger.h"

#include "Base/Random_K.h"
#include "Camera/CameraMove_G.h"
#include "Creatures/Player_G.h"
#include "Creatures/Sight.h"
#include "Flow/ScriptManager_G.h"
#include "Guidance/SmellWays.h"
#include "Guidance/Smell_G.h"
#include "Interface/Fade.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionSurroundings.h"
#include "Movement/MoveMaths.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/IT_COLLECT_G.h"
#include "Objects/IT_Carrying.h"
#include "Objects/SceneSearch.h"
#include "Progress/MultiGameToBePlayed.h"
#include "Rendering/Renderer_K.h"
#include "Rendering/Viewport_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/Node_K.h"
#include "Vocabulary/HudSounds.h"
#include "Vocabulary/Texts.h"

namespace {

/// Comes into each match before it is decided, and lies there alone: so who is behind may still win.
constexpr Name_K PrizeName     = K_NameCrc("PRIZE");
constexpr int    PrizeWorth    = 3;
constexpr int    BetweenPrizes = 2;  ///< points: nobody wins by two in a row
constexpr int    InRain        = 7;  ///< so many of the others fall from the sky at once, halfway

/// Where the finds of the last round lay: the next one has them elsewhere, as far as there are other places.
std::vector<Vec3f> gPlacesBefore;

bool IsTaken(const IT_COLLECT_G* item)
{
    return item->GetNode()->Flags.Has(NodeFlag::OutOfWorld);
}

bool IsPrize(const IT_COLLECT_G* item)
{
    return item->GetNode()->GetNameId() == PrizeName;
}

int GetWorth(const IT_COLLECT_G* item)
{
    return IsPrize(item) ? PrizeWorth : 1;
}

/// Of those, where they race best for the next one: all players have the same way there, and one of a few seconds, so that they meet on it,
/// and nobody only runs. Who is behind has the shorter one.
Vec3f FindFairPlace(const std::vector<Vec3f>& places)
{
    constexpr float goodWay = 4;
    constexpr float start   = 0.25f;  // a share of the way, for each point that he is behind
    constexpr float leaders = 0.3f;   // so much is a place worth that is nearer to who leads
    constexpr Vec3f nose{ 0, 0.1f, 0 };

    const MultiGameToBePlayed* const match = MultiGameToBePlayed::GetMatch();
    std::vector<float>               nearest(places.size(), std::numeric_limits<float>::max()), farthest(places.size(), K_Epsilon);
    std::vector<float>               leadersWay(nearest), othersWay(nearest);
    for (const Player_G* const player : Friends_G::GetPlayers()) {
        const int           lead = match ? match->GetLead(player->GetPlayerIndex()) : 0, lag = std::max(-lead, 0);
        std::vector<float>& shortest = lead > 0 ? leadersWay : othersWay;
        SmellWays           ways(*player->GetNode()->GetWorld(), player->GetNode()->GetWorldPosition() + nose);
        for (size_t i = 0; i < places.size(); ++i) {
            const float own = ways.Measure(places[i]), way = own * (1 + start * static_cast<float>(lag));
            shortest[i] = std::min(shortest[i], own);
            nearest[i]  = std::min(nearest[i], way);
            farthest[i] = std::max(farthest[i], way);
        }
    }
    std::vector<float> races;
    for (size_t i = 0; i < places.size(); ++i)
        races.push_back(nearest[i] / farthest[i] * std::min(nearest[i] / goodWay, 1.0f) * std::min(goodWay / farthest[i], 1.0f)
                        * (leadersWay[i] < othersWay[i] ? leaders : 1));
    return places[static_cast<size_t>(std::ranges::max_element(races) - races.begin())];
}

void PopUp(IT_COLLECT_G& item, const Vec3f& place, float flight = 0.9f, float height = 1)
{
    gPlacesBefore.push_back(place);
    item.SetHomePosition(place);
    item.Reset();
    IT_COLLECT_G::Pop(item.GetNode().Get(), flight, place + K_UpAxis * height);
}

/// Nobody always begins nearer to the first find.
void DrawStarts()
{
    const Player_G* const first = ScriptMgr().GetPlayer(0);
    const Player_G* const last  = ScriptMgr().GetPlayer(ScriptMgr().GetNbPlayers() - 1);
    if (!MultiGameToBePlayed::GetMatch() || !first || !last || K_RandRange(0, 1) == 0)
        return;
    const Vec3f from = first->GetNode()->GetWorldPosition(), to = last->GetNode()->GetWorldPosition();
    first->GetCreatureMover()->TeleportOriented(to, first->GetNode()->WorldRot);
    last->GetCreatureMover()->TeleportOriented(from, last->GetNode()->WorldRot);
}

/// How far it is to each place, for each player. What something stands before is farther than it is for who knows the way round.
using Starts = std::vector<std::pair<Vec3f, std::vector<float>>>;

Starts MeasureStarts(const std::vector<Vec3f>& places)
{
    constexpr Vec3f nose{ 0, 0.1f, 0 };

    Starts starts;
    for (const Vec3f& place : places)
        starts.push_back({ place, {} });
    for (const Player_G* const player : Friends_G::GetPlayers()) {
        const Vec3f from = player->GetNode()->GetWorldPosition() + nose;
        SmellWays   ways(*player->GetNode()->GetWorld(), from);
        for (auto& [place, fromEach] : starts) {
            const float way = ways.Measure(place);
            fromEach.push_back(way * way / K_MaxFloat(Vec3f::Distance(from, place), K_Epsilon));
        }
    }
    return starts;
}

/// Up to 1, when all players have the same way to the place that each runs to first, and not a long one: each to one of his own, as long as
/// there are enough.
float MeasureStart(const Starts& starts, const std::vector<Vec3f>& places)
{
    constexpr float longWay = 2.5f;
    constexpr float inVain  = 4;  // so many times does it count that another one has the shorter way

    float              nearest = std::numeric_limits<float>::max(), farthest = K_Epsilon;
    std::vector<Vec3f> goals;
    for (size_t player = 0; player < starts.front().second.size(); ++player) {
        float way = 0, least = std::numeric_limits<float>::max();
        Vec3f goal;
        for (const auto& [place, fromEach] : starts) {
            const float own = fromEach[player], hunt = own + inVain * (own - std::ranges::min(fromEach));
            if (hunt >= least || std::ranges::none_of(places, [&](const Vec3f& drawn) { return drawn.IsEqual(place); }))
                continue;
            least = hunt;
            way   = own;
            goal  = place;
        }
        if (places.size() > goals.size() && std::ranges::any_of(goals, [&](const Vec3f& other) { return other.IsEqual(goal); }))
            return 0;
        goals.push_back(goal);
        nearest  = std::min(nearest, way);
        farthest = std::max(farthest, way);
    }
    return nearest / farthest * std::min(longWay / farthest, 1.0f);
}

/// Nobody begins with a run into the camera: he looks where his arrow will lead.
void ShowNearest(const Player_G& player, const std::vector<Vec3f>& places)
{
    constexpr Vec3f nose{ 0, 0.1f, 0 };

    const Vec3f              from    = player.GetNode()->GetWorldPosition();
    const std::vector<float> ways    = MeasureHunt(*player.GetNode()->GetWorld(), from + nose, player.GetPlayerIndex(), places);
    const Vec3f              nearest = places[static_cast<size_t>(std::ranges::min_element(ways) - ways.begin())];
    player.GetCreatureMover()->TurnToward({ nearest.x, from.y, nearest.z });
    if (CameraMove_G* const camera = player.GetCamera())
        camera->SendCommand(CameraOrder::FollowPlayer, { .Snap = true });
}

/// So many of them, at first those where nothing lay in the last round.
std::vector<Vec3f> Draw(std::vector<Vec3f> places, size_t count)
{
    for (int last = static_cast<int>(places.size()) - 1; last > 0; --last)
        std::swap(places[static_cast<size_t>(last)], places[static_cast<size_t>(K_RandRange(0, last))]);
    std::ranges::stable_partition(places, [](const Vec3f& place) {
        return std::ranges::none_of(gPlacesBefore, [&](const Vec3f& before) { return before.IsEqual(place); });
    });
    places.resize(count);
    return places;
}

}  // namespace

bool Mission_CollectTrigger::HasWhatItNeeds() const
{
    return Needs(!FindCollectables(false).IsEmpty(), "collectables");
}

void Mission_CollectTrigger::Setup(bool restart)
{
    MultiGameToBePlayed* const match = MultiGameToBePlayed::GetCurrent();
    if (!match || match->Rounds == 0)
        gPlacesBefore.clear();  // they were another match's
    LayOut(FindCollectables(false));
    ToCome     = 0;
    RainedAt   = {};
    HasSeenWay = {};
    IsInLoft   = {};
    LastLoss   = {};
    if (const int total = GetTally()->Total; total > 0)
        PrizeAfter = K_RandRange(total / 4, total * 2 / 3);
    Scatter();
    if (match) {
        std::ranges::fill(match->Scores, 0);
        match->PrizeWinner = -1;
    }
}

/// Several have no hearts to lose: what mends them would only lie in the way.
void Mission_CollectTrigger::OnStarted()
{
    if (!MultiGameToBePlayed::GetMatch()) {
        if (CountLeft() == 0)  // he had them all before
            OnSuccess();
        return;
    }
    const DynArray_K<IT_COLLECT_G*> items = FindCollectables(false);
    for (int i = CountAtOnce(); i < items.GetCount(); ++i) {
        items[i]->Collect(nullptr, true);
        ToCome += GetWorth(items[i]);
    }
    for (IT_COLLECT_G* const item : IT_COLLECT_G::GetAll())
        if (Player_G::IsLifePickup(gData.ClassMgr->GetClassRecord(item->GetHandle())->Class))
            item->Collect(nullptr, true);
}

void Mission_CollectTrigger::Update(float dt, bool paused)
{
    constexpr float lookingRound = 1.5f;  // seconds: nobody is struck before he has seen the other

    const bool begins = GetElapsed() == 0;
    MissionTemplate_G::Update(dt, paused);
    MultiGameToBePlayed* const match = MultiGameToBePlayed::GetMatch();
    if (!match || paused || !IsStarted() || IsWon())
        return;
    if (begins)
        for (const Player_G* const player : Friends_G::GetPlayers())
            player->GetPlayerMover()->EnemyGraceTime = lookingRound;
    RewardClimbers(*match);
    TeachHunters(*match);
    if (GetPrize() || match->IsMatchPoint(CountLeft()))
        ScriptMgr().PlayHudSoundOnce(HudSound::Tick);
}

/// What the opening words don't say, each when it is of use.
void Mission_CollectTrigger::TeachHunters(MultiGameToBePlayed& match)
{
    constexpr float atFirst = 1, reading = 4;  // seconds
    constexpr float beside = 1.2f, step = 0.15f;
    constexpr int   stops = 3;  // until he knows

    for (const Player_G* const hunter : Friends_G::GetPlayers()) {
        const int player = hunter->GetPlayerIndex(), rival = match.FindRival(player);
        if (GetElapsed() < atFirst || rival < 0 || !ScriptMgr().Hud->GetInGameTextOf(player).empty())
            continue;
        const Player_G* const other  = ScriptMgr().GetPlayer(rival);
        const bool            canRob = other && match.GetRoundEntry(rival) > 0 && MayBeStruckByOthers(*other->GetPlayerMover())
                         && Vec3f::Distance(other->GetNode()->GetWorldPosition(), hunter->GetNode()->GetWorldPosition()) < beside;
        const IT_Carrying* const load      = hunter->GetPlayerMover()->GetLoad();
        const bool               hasFlail  = load && load->GetUses().Has(CarryKind::Stick);  // that is what it is good for
        const bool               isPerched = hunter->GetPlayerMover()->GetState() == State::WaitPointJump;
        const bool isStopped = hunter->GetPlayerMover()->HasFlag(MoverFlag::TouchedWall) && ScriptMgr().Smells->GetRise(player) > step;
        const bool isAway    = other && match.GetRoundEntry(rival) > 0 && !IsInPictureOf(*hunter, other->GetNode()->GetWorldPosition());
        bool&      seesWay   = HasSeenWay[static_cast<size_t>(player)];
        int        lesson    = IsHuntedUnseen(*hunter) ? TextId::DodgeHorns
                             : canRob || hasFlail      ? TextId::StrikeRival
                             : isPerched               ? TextId::LeavePerch
                             : isStopped               ? TextId::JumpToPlum
                             : isAway                  ? TextId::FindRival
                                                       : TextId::FollowArrow;
        if (!match.IsNewTo(player, lesson, lesson == TextId::JumpToPlum ? stops : 1))
            lesson = !seesWay && !match.IsShownFinds(player) ? TextId::LookToPlum : TextId::None;
        seesWay |= lesson == TextId::LookToPlum;
        if (lesson != TextId::None)
            ScriptMgr().Hud->ShowNotice(lesson, reading, player);
    }
}

/// In a match all run for the same one, and get in each other's way. Once it is taken the next one comes, until all have. Where the ways
/// are long the hunt may say that more lie about: who is behind then has another one to run to.
int Mission_CollectTrigger::CountAtOnce() const
{
    const int count = FindCollectables(false).GetCount();
    if (!MultiGameToBePlayed::GetMatch() || ListPlaces().empty())
        return count;
    return std::clamp(static_cast<int>(GetDefineNumber(GetVolumeNode(), "AT_ONCE", 1)), 1, count);
}

std::vector<Vec3f> Mission_CollectTrigger::ListPlaces() const
{
    return ListSonsNamed(K_NameCrc("PLACE"));
}

std::vector<Vec3f> Mission_CollectTrigger::ListPerches() const
{
    return ListSonsNamed(K_NameCrc("PERCH"));
}

std::vector<Vec3f> Mission_CollectTrigger::ListLofts() const
{
    return ListSonsNamed(K_NameCrc("LOFT"));
}

std::vector<Vec3f> Mission_CollectTrigger::ListSonsNamed(Name_K name) const
{
    std::vector<Vec3f> places;
    for (int i = 0; i < CountSonsNamed(name); ++i)
        places.push_back(FindSonNamed(name, i)->GetWorldPosition());
    return places;
}

int Mission_CollectTrigger::CountInLofts() const
{
    return static_cast<int>(std::ranges::count_if(ListLofts(), [&](const Vec3f& place) { return !IsFree(place); }));
}

/// Nobody is led up there, and nothing lies there until he comes: those below stay a race.
void Mission_CollectTrigger::RewardClimbers(const MultiGameToBePlayed& match)
{
    constexpr float hover = 0.3f;  // at most, over the floor there

    const std::vector<Vec3f> lofts = ListLofts();
    for (const Player_G* const player : Friends_G::GetPlayers()) {
        const CreaturesMove_G& mover = *player->GetCreatureMover();
        bool&                  isUp  = IsInLoft[static_cast<size_t>(player->GetPlayerIndex())];
        const bool isThere = std::ranges::any_of(lofts, [&](const Vec3f& loft) { return mover.GetPosition().y > loft.y - hover; });
        if (isUp || !isThere || !mover.IsLanded()) {
            isUp = isUp && isThere;
            continue;
        }
        isUp = true;
        for (const Vec3f& loft : lofts)
            if (IT_COLLECT_G* const next = FindTaken(nullptr);
                next && IsFree(loft) && ToCome > PrizeWorth && !GetPrize() && !match.IsMatchPoint(CountLeft())) {
                --ToCome;
                PopUp(*next, loft);
            }
    }
}

/// Of some draws, one that gives nobody a start: the first that is fair enough, so that rounds differ.
void Mission_CollectTrigger::Scatter()
{
    constexpr int   draws      = 300;
    constexpr float fairEnough = 0.93f;

    const DynArray_K<IT_COLLECT_G*> items  = FindCollectables(false);
    const std::vector<Vec3f>        places = ListPlaces();
    const size_t                    count  = std::min(places.size(), static_cast<size_t>(CountAtOnce()));
    if (places.empty())
        return;

    DrawStarts();
    const Starts       starts = MeasureStarts(places);
    std::vector<Vec3f> fairest;
    float              best = -1;
    for (int draw = 0; draw < draws && best < fairEnough; ++draw) {
        const std::vector<Vec3f> drawn    = Draw(places, count);
        const float              fairness = MeasureStart(starts, drawn);
        if (fairness > best)
            fairest = drawn;
        best = std::max(best, fairness);
    }
    for (size_t i = 0; i < count; ++i)
        items[static_cast<int>(i)]->SetHomePosition(fairest[i]);
    gPlacesBefore = fairest;
    if (!MultiGameToBePlayed::GetMatch())
        return;
    Fade::Out(0);  // it may just have come, and would show them turn round
    for (const Player_G* const player : Friends_G::GetPlayers())
        ShowNearest(*player, fairest);
    Fade::In(Fade::UsualTime);
}

void Mission_CollectTrigger::OnItemCollected(IT_COLLECT_G& item, Creatures_G* collector)
{
    if (!IsStarted())
        return;  // they are all out of the world, too
    MultiGameToBePlayed* const match = MultiGameToBePlayed::GetMatch();
    if (match && collector && collector->IsPlayer() && std::ranges::count(FindCollectables(false), &item) > 0)  // cheese is found, too
        Score(*match, static_cast<Player_G*>(collector)->GetPlayerIndex(), item);
    if (CountLeft() == 0)
        OnSuccess();
}

void Mission_CollectTrigger::OnSuccess()
{
    if (MultiGameToBePlayed* const match = MultiGameToBePlayed::GetMatch(); match && !IsWon())
        match->RecordRound();
    MissionTemplate_G::OnSuccess();
}

void Mission_CollectTrigger::Score(MultiGameToBePlayed& match, int player, const IT_COLLECT_G& item)
{
    for (int point = 0; point < GetWorth(&item); ++point)
        match.AddPoint(player);
    if (IsPrize(&item)) {
        match.PrizeWinner = player;
        PrizeAfter        = match.CountPoints() + BetweenPrizes;
    }
    for (const int text : { TextId::PlumDropped, TextId::PlumsDropped, TextId::StungInMatch, TextId::PlumForGrabs })
        ScriptMgr().Hud->EndInGameText(text, 0, player);  // he has run there
    if (match.IsDecided(CountLeft()))
        return TakeRestAway();
    if (CountLeft() == 0)  // and nobody leads
        return BringForAll(FindTaken(&item), TextId::LastPlum);
    IT_COLLECT_G* const prize  = ComesWithPrize(match) ? FindPrize() : nullptr;
    const bool          awaits = prize && IsTaken(prize), isMatchPoint = match.IsMatchPoint(CountLeft());
    if (awaits && (match.CountPoints() >= PrizeAfter || isMatchPoint)) {
        TakeBack();
        ToCome -= PrizeWorth;
        return BringForAll(prize, TextId::PrizePlum);
    }
    if (isMatchPoint && !ListPlaces().empty()) {  // from now on they race for each
        TakeBack();
        --ToCome;
        return BringForAll(FindTaken(&item), TextId::None);  // a banner tells of it
    }
    if (!RainedAt && match.CountPoints() >= GetTally()->Total * 2 / 5 && ToCome >= InRain + (awaits ? PrizeWorth : 0))
        Rain(match, item);
    for (int lying = CountLeft() - ToCome - CountInLofts(); lying < CountAtOnce() && ToCome > (awaits ? PrizeWorth : 0); ++lying)
        BringNext(match, item);
    if (match.WinsNext(player, CountLeft()))
        ScriptMgr().PlayHudSound(HudSound::Ring);
}

/// It comes once; but whoever took it and is far ahead soon has to win it anew, in place of as many others.
bool Mission_CollectTrigger::ComesWithPrize(const MultiGameToBePlayed& match) const
{
    const int winner = match.PrizeWinner;
    return winner < 0
        || (match.GetLead(winner) >= MultiGameToBePlayed::FarAhead && CountLeft() >= PrizeWorth && match.CountPoints() >= PrizeAfter);
}

/// Those that lie about come again later.
void Mission_CollectTrigger::TakeBack()
{
    for (IT_COLLECT_G* const item : FindCollectables(false))
        if (!IsTaken(item)) {
            ++ToCome;
            item->Collect(nullptr, true);
        }
}

IT_COLLECT_G* Mission_CollectTrigger::FindPrize() const
{
    const DynArray_K<IT_COLLECT_G*> items = FindCollectables(false);
    const auto                      found = std::ranges::find_if(items, IsPrize);
    return found == items.end() ? nullptr : *found;
}

const IT_COLLECT_G* Mission_CollectTrigger::GetPrize() const
{
    const IT_COLLECT_G* const prize = IsStarted() && MultiGameToBePlayed::GetMatch() ? FindPrize() : nullptr;
    return prize && !IsTaken(prize) ? prize : nullptr;
}

/// Those on open ground.
std::vector<Vec3f> Mission_CollectTrigger::ListLowPlaces() const
{
    constexpr float jump = 0.3f;

    std::vector<Vec3f> places = ListPlaces();
    if (!places.empty())
        std::erase_if(places, [lowest = std::ranges::min(places, {}, &Vec3f::y).y](const Vec3f& place) { return place.y > lowest + jump; });
    return places;
}

void Mission_CollectTrigger::TellAll(int text) const
{
    constexpr float seconds = 3;

    for (const Player_G* const player : Friends_G::GetPlayers())
        if (text != TextId::None)
            ScriptMgr().Hud->ShowNotice(text, seconds, player->GetPlayerIndex());
    ScriptMgr().PlayHudSound(HudSound::Ring);
}

void Mission_CollectTrigger::BringForAll(IT_COLLECT_G* item, int text)
{
    const std::vector<Vec3f> perches = item && IsPrize(item) ? ListPerches() : std::vector<Vec3f>();
    const std::vector<Vec3f> places  = perches.empty() ? ListLowPlaces() : perches;
    if (!item || places.empty())
        return;
    PopUp(*item, FindFairPlace(places));
    TellAll(text);
}

/// Around each player in turn, where he sees them fall, and one after the other. It begins with who is behind.
void Mission_CollectTrigger::Rain(const MultiGameToBePlayed& match, const IT_COLLECT_G& last)
{
    constexpr float leastWay = 0.7f;
    constexpr float flight = 1, later = 0.3f, height = 2;

    std::vector<const Player_G*> players;
    for (const Player_G* const player : Friends_G::GetPlayers())
        players.push_back(player);
    std::ranges::stable_sort(players, {}, [&](const Player_G* player) { return match.GetLead(player->GetPlayerIndex()); });
    for (int drop = 0; drop < InRain; ++drop) {
        std::vector<Vec3f> places = ListLowPlaces();
        std::erase_if(places, [&](const Vec3f& place) { return !IsFree(place); });
        IT_COLLECT_G* const next = FindTaken(&last);
        if (!next || places.empty())
            return;
        const Player_G& player = *players[static_cast<size_t>(drop) % players.size()];
        const auto      getWay = [&](const Vec3f& place) {
            const float way = Vec3f::Distance(place, player.GetNode()->GetWorldPosition());
            return std::tuple(way < leastWay, !IsInPictureOf(player, place), way);
        };
        --ToCome;
        PopUp(*next, std::ranges::min(places, {}, getWay), flight + later * static_cast<float>(drop), height);
        RainedAt = GetElapsed();
    }
    PrizeAfter = std::max(PrizeAfter, match.CountPoints() + InRain);  // it would take back what has just fallen
    TellAll(TextId::PlumRain);
}

/// Where nothing lies: the first ones on open ground.
void Mission_CollectTrigger::BringNext(const MultiGameToBePlayed& match, const IT_COLLECT_G& last)
{
    constexpr size_t draws   = 10;
    constexpr int    atFirst = 3;  // points of all players

    const auto listFree = [&](std::vector<Vec3f> places) {
        std::erase_if(places, [&](const Vec3f& place) { return !IsFree(place); });
        return places;
    };
    IT_COLLECT_G* const next   = FindTaken(&last);
    std::vector<Vec3f>  places = match.CountPoints() > atFirst && ToCome % 2 == 0 ? listFree(ListPerches()) : std::vector<Vec3f>();
    if (places.empty())
        places = listFree(ListPlaces());
    --ToCome;
    if (!next || places.empty())
        return;
    PopUp(*next, FindFairPlace(Draw(places, std::min(draws, places.size()))));
}

IT_COLLECT_G* Mission_CollectTrigger::FindTaken(const IT_COLLECT_G* last) const
{
    const DynArray_K<IT_COLLECT_G*> items = FindCollectables(false);
    const auto                      found =
        std::ranges::find_if(items, [&](const IT_COLLECT_G* item) { return item != last && IsTaken(item) && !IsPrize(item); });
    return found == items.end() ? nullptr : *found;
}

bool Mission_CollectTrigger::IsFree(const Vec3f& place) const
{
    constexpr float room = 0.2f;

    return std::ranges::none_of(FindCollectables(false), [&](const IT_COLLECT_G* item) {
        return !IsTaken(item) && Vec3f::Distance(item->GetHomePosition(), place) < room;
    });
}

/// It jumps out of his paws, and as long as he is spared it is for the others. Who is far ahead loses two, or nobody would catch up with
/// him.
void Mission_CollectTrigger::OnPlayerHurt(Creatures_G& creature)
{
    constexpr float flight = 0.9f, seconds = 2;
    constexpr int   lessons = 2;  // later he knows, and the words would stand before his feet
    constexpr float spared  = 5;  // seconds; also by who pushed him into the water

    constexpr FlagSet<MoveFlag> hitsOfPlayers{ MoveFlag::PunchHit, MoveFlag::StickHit,
                                               MoveFlag::BombHit };  // a puffball bursts only at the others

    MultiGameToBePlayed* const match = MultiGameToBePlayed::GetMatch();
    if (!match || !IsStarted() || IsWon() || !creature.IsPlayer())
        return;
    if (GetElapsed() > match->LongestFight && !creature.GetCreatureMover()->MoveFlags.Has(hitsOfPlayers))
        return;  // but what players take from each other is theirs to the end
    const int   player = static_cast<Player_G&>(creature).GetPlayerIndex();
    const Vec3f from   = creature.GetNode()->GetWorldPosition();
    const int   toDrop = match->GetLead(player) < MultiGameToBePlayed::FarAhead ? 1 : 2;
    int         lost   = 0;
    for (IT_COLLECT_G* const item : FindCollectables(false)) {
        if (lost == toDrop || !IsTaken(item) || IsPrize(item) || !match->TakePoint(player))
            continue;
        item->SetHomePosition(FindPlaceNear(*creature.GetCreatureMover()).value_or(FindFreePlace(from)));
        item->Reset();
        item->DropFrom(static_cast<Player_G&>(creature));
        IT_COLLECT_G::Pop(item->GetNode().Get(), flight, from);
        ++lost;
    }
    if (lost == 0)
        return;
    LastLoss = { creature.GetNode(), lost, GetElapsed() };
    ScriptMgr().Smells->ChooseAnew();  // the others' arrows lead there
    // Whoever doesn't see what he has thrown hit somebody reads it each time.
    for (const Player_G* const each : Friends_G::GetPlayers())
        if (each != &creature && (match->IsNewTo(each->GetPlayerIndex(), TextId::PlumForGrabs, lessons) || !IsInPictureOf(*each, from)))
            ScriptMgr().Hud->ShowNotice(TextId::PlumForGrabs, seconds, each->GetPlayerIndex());
    for (const Player_G* const each : Friends_G::GetPlayers())
        if (CameraMove_G* const camera = creature.GetCreatureMover()->MoveFlags.Has(hitsOfPlayers) ? each->GetCamera() : nullptr)
            camera->SendCommand(CameraOrder::Shake);  // who has struck feels it, too
    PlayerMove_G& mover  = *static_cast<Player_G&>(creature).GetPlayerMover();
    mover.EnemyGraceTime = K_MaxFloat(mover.EnemyGraceTime, spared);
    const bool isStung   = mover.MoveFlags.Has(MoveFlag::VolumeHit) && mover.VolumeText == TextId::HurtByNettles;
    const int  text      = isStung ? TextId::StungInMatch : lost == 1 ? TextId::PlumDropped : TextId::PlumsDropped;
    if (match->IsNewTo(player, isStung ? text : TextId::PlumDropped, lessons))
        ScriptMgr().Hud->ShowNotice(text, seconds, player);
}

/// A few steps from where he is thrown to, on open ground before the eyes of all: they race for it. He is back on his feet later, and
/// so has the shorter way.
std::optional<Vec3f> Mission_CollectTrigger::FindPlaceNear(CreaturesMove_G& victim) const
{
    constexpr int   bearings = 16;
    constexpr float ways[]{ 0.75f, 1, 1.25f }, start = 0.5f;
    constexpr float head = 0.2f, hover = 0.12f;

    const Vec3f          from   = victim.GetPosition() + K_UpAxis * head;
    const Vec3f          thrown = from - FlatDirection(victim.HitVector) * victim.GetParam(Tuning::HitJumpLength);
    std::optional<Vec3f> best;
    std::pair            least(std::numeric_limits<int>::max(), 0.0f);
    for (int i = 0; i < bearings * std::ssize(ways); ++i) {
        const Vec2f                turn = K_SinCos(2 * K_Pi * static_cast<float>(i) / bearings);
        const std::optional<Vec3f> ground =
            FindGroundAhead(*victim.GetNode()->GetWorld(), from, Vec3f{ turn.x, 0, turn.y } * ways[i / bearings]);
        if (!ground || !IsFree(*ground + K_UpAxis * hover))
            continue;
        const Vec3f place  = *ground + K_UpAxis * hover;
        int         unseen = 0;
        float       unfair = 0;
        for (const Player_G* const player : Friends_G::GetPlayers()) {
            const bool  isVictim = player->GetCreatureMover() == &victim;
            const Vec3f own      = isVictim ? thrown : player->GetNode()->GetWorldPosition() + K_UpAxis * head;
            unseen += !IsInPictureOf(*player, place);
            unfair += (Vec3f::Distance(own, place) + (isVictim ? start : 0)) * (isVictim ? 1 : -1);
        }
        if (const std::pair cost(unseen, std::abs(unfair)); cost < least) {
            least = cost;
            best  = place;
        }
    }
    return best;
}

/// The nearest one where nothing lies; but he has to run for it, too. And he must see it from where he is: it is on the ground, and not
/// high up.
Vec3f Mission_CollectTrigger::FindFreePlace(const Vec3f& from) const
{
    constexpr float leastWay = 0.7f;
    constexpr float hover = 0.25f, jump = 0.4f;

    const DynArray_K<IT_COLLECT_G*> items  = FindCollectables(false);
    World_K* const                  world  = ScriptMgr().GetPlayer()->GetNode()->GetWorld();
    std::vector<Vec3f>              places = ListPlaces();
    if (places.empty())
        for (const IT_COLLECT_G* const item : items)
            places.push_back(item->GetHomePosition());
    return std::ranges::min(places, {}, [&](const Vec3f& place) {
        const float way    = Vec3f::Distance(place, from);
        const bool  isSeen = place.y - from.y < jump && IsSceneryBetween(world, place, place - K_UpAxis * hover);
        return std::pair(!IsFree(place) || !isSeen || way < leastWay, way);
    });
}

void Mission_CollectTrigger::TakeRestAway()
{
    ToCome = 0;
    for (IT_COLLECT_G* const item : FindCollectables(false))
        item->Collect(nullptr, true);
}

int Mission_CollectTrigger::CountLeft() const
{
    const MissionTally tally = *GetTally();
    return tally.Total - tally.Done;
}

std::optional<MissionTally> Mission_CollectTrigger::GetTally() const
{
    MissionTally tally{ .Done = -ToCome };
    for (const IT_COLLECT_G* const item : FindCollectables(false)) {
        tally.Total += GetWorth(item);
        tally.Done += IsTaken(item) ? GetWorth(item) : 0;
    }
    return tally;
}
