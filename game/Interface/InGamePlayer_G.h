#pragma once

#include "Interface/BaseInGameDatas_G.h"
#include "Interface/Pages/PageCollect.h"
#include "Interface/Pages/PageColony.h"
#include "Interface/Pages/PageContainer.h"
#include "Interface/Pages/PageCookingCake.h"
#include "Interface/Pages/PageCookingCakeJauge.h"
#include "Interface/Pages/PageCookingMorventi.h"
#include "Interface/Pages/PageCookingPlate.h"
#include "Interface/Pages/PageCookingSoup.h"
#include "Interface/Pages/PageCookingSoupYesNo.h"
#include "Interface/Pages/PageCuttingPotatoes.h"
#include "Interface/Pages/PageDrawRadar.h"
#include "Interface/Pages/PageDrawTimer.h"
#include "Interface/Pages/PageEnergy.h"
#include "Interface/Pages/PageGlissade.h"
#include "Interface/Pages/PageHumanDanger.h"
#include "Interface/Pages/PageHumanSight.h"
#include "Interface/Pages/PageJaugeVandrok.h"
#include "Interface/Pages/PageMGJauge.h"
#include "Interface/Pages/PageMatch.h"
#include "Interface/Pages/PageMorventiMaking.h"
#include "Interface/Pages/PagePlums.h"
#include "Interface/Pages/PageShakePad.h"
#include "Interface/Pages/PageTask.h"
#include "Interface/Pages/PageTimeCount.h"
#include "Interface/Pages/PageWrongWay.h"

class Game_K;
class Player_G;
struct MissionRecord;

/// The HUD of one player, over that player's view. Missions and movement write its pages directly.
class InGamePlayer_G : public BaseInGameDatas_G {
public:
    /// Null while there is no player.
    static InGamePlayer_G* OfFirstPlayer();

    void Init() override;
    void Reset() override;
    void Update(float dt) override;
    void Draw(Viewport_K& viewport) override;

    /// Once, when it knows its player.
    void Start();
    /// Moves it to a viewport; below 0 it is hidden.
    void AttachToViewport(int index);
    /// Asks each page whether it is wanted, and looks for a mission to lead the player to.
    void UpdateInterfacesToBeDrawn();
    /// At once, when it is seen again: a gauge whose end a dialog has told doesn't come back to fade.
    void CloseWhatIsOver();

    /// Whether a text there would hide what he watches.
    bool IsWatched(const Rect2D& box) const;

    /// The mission that the player should play next; null when there is none.
    MissionRecord* GetGuideRecord() const;

    HandleTo<Player_G> Owner;
    int                PlayerIndex = 0;
    HandleTo<Game_K>   Game;

    PageEnergy           Energy;
    PageCollect          Collect;
    PageColony           Colony;
    PagePlums            Plums;
    PageContainer        Container;
    PageTask             Task;
    PageMatch            Match;
    PageDrawTimer        Timer;
    PageTimeCount        TimeCount;
    PageGlissade         Stopwatch;
    PageCookingMorventi  Orders;
    PageMorventiMaking   Trial;
    PageCookingCake      CakeTrack;
    PageCookingCakeJauge CakeGauge;
    PageCookingPlate     Plates;
    PageCookingSoup      Soup;
    PageCookingSoupYesNo SoupChoice;
    PageCuttingPotatoes  Potatoes;
    PageMGJauge          MiniGameGauge;
    PageJaugeVandrok     JudgeGauge;
    PageWrongWay         WrongWay;
    PageDrawRadar        Radar;
    PageHumanSight       Sight;
    PageHumanDanger      Danger;
    PageShakePad         ShakePad;
    InterfacePage        Pause;  ///< while it opens, no menu does

private:
    void DrawPages(Viewport_K& viewport);
    void ChooseGuide();

    std::vector<InterfacePage*> Pages;  ///< in the order in which they are drawn
    int                         GuideReference = 0;
};
