#pragma once

#include "Interface/BaseInGameDatas_G.h"
#include "Interface/Countdown.h"
#include "Interface/InGameSounds_G.h"
#include "Interface/Pages/PageCutScene.h"
#include "Interface/Teller.h"

/// The game's one HUD over the whole screen: it covers the picture, tells the players something, and has the pictures and sounds
/// that all pages share. It is there as long as the script manager, and runs in a pause and between levels, so that a black screen
/// outlasts both.
class GlobalInGameDatas_G : public BaseInGameDatas_G, public Teller {
public:
    void Init() override;
    bool MarkUsed() override;
    void Update(float dt) override;
    void Draw(Viewport_K& viewport) override;
    void LookUpMaterials() override;

    // Whatever covers the picture shows the HUD, also before the first game does.
    void StartFadeOut(float duration, EndMessage end = {}, FadeStyle style = {}) override;
    void StartFadeIn(float duration, EndMessage end = {}, FadeStyle style = {}) override;
    void StartStrips(float duration, float size, EndMessage end = {}) override;

    static constexpr int StockBitmapCount = 32;
    /// "HUD_00" to "HUD_31"; null for any other number.
    Handle_K GetStockBitmap(int index) const;

    /// The game plays itself, for tests: each mission that the radar leads to is started, then won.
    void SetCompletionDisplay(bool on);

    Handle_K       LogicAgent;  ///< of the level that is played
    InGameSounds_G Sounds;
    PageCutScene   CutScene;
    Countdown      Signal;

    // Materials or material animations.
    Handle_K SmellRibbon, SmellGlow, FootPrint;

    bool Overlay              = false;
    bool CompletionDisplay    = false;  ///< cut-scenes skip themselves
    bool AutoCompletionMarker = false;  ///< read by missions and their volumes
    int  OnlyLevel            = -1;     ///< index of the one level that plays itself; -1: all do

private:
    void CompleteNextMission();

    std::array<Handle_K, StockBitmapCount> StockBitmaps;
    float                                  CompletionTimer = 0;
};
