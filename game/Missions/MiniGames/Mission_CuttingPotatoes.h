#pragma once

#include "Missions/MiniGames/KitchenGame.h"

#include <array>

/// Potatoes against the clock. Each is peeled in eight turns of a stick, then chopped in eight presses of the first
/// button; or in as many as STROKES says, if those are fewer. There are as many as DEF_POTA has sons, which show those that are done;
/// without any, eight. While she works on one, the others lie in a heap, DEF_HEAP. With a LASTPOTATO of 1.7 and 5 the last one is so many
/// times as large, and takes so many strokes of each kind.
class Mission_CuttingPotatoes : public KitchenGame {
public:
    static constexpr MissionType OwnType      = MissionType::CuttingPotatoes;
    static constexpr int         MostPotatoes = 8;

    enum Icon { CuttingPrompt, PressingPrompt, EmptySlot, FinishedPotato, CurrentPotato };

    /// Tells a stick that goes round from one that goes to and fro.
    class CircleWatch {
    public:
        /// From -1 to 1. True when a circle is full.
        bool Follow(float down, float right);

    private:
        enum class Way { Up, Right, Down, Left, None };

        Way Last = Way::None, BeforeLast = Way::None;
        int Changes = 0;
    };

    Mission_CuttingPotatoes();

    void Setup(bool restart) override;
    void Start() override;
    bool RequestStop() override;
    bool IsMiniGame() const override { return Stage == Stages::Closing || IsStopRequested(); }

    int  GetPotatoCount() const { return Potatoes.empty() ? MostPotatoes : static_cast<int>(Potatoes.size()); }
    int  GetPotatoesDone() const { return PotatoesDone; }
    bool IsPressing() const { return Stage == Stages::Pressing; }

private:
    enum class Stages { Cutting, Pressing, Fanfare, Closing };

    void Play(float dt) override;
    int  GetAdvice() const override;  ///< how to peel and to chop: he may still peel what is bare

    bool     HasCircled();
    Anim::Id GetStrokeAnim(Anim::Id first) const;
    void     Cut();
    void     AwaitKnife();
    void     Press();
    void     Refuse();  ///< a wrong button
    bool     IsAtLast() const { return PotatoesDone == GetPotatoCount() - 1; }
    int      GetStrokes() const { return IsAtLast() ? StrokesOfLast : StrokesInStage; }
    void     SizePotato() const;  ///< the one on her board
    /// True after the last one of its stage.
    bool Strike(Anim::Id anim, Name_K sound);
    void GlideCameraTo(int index);
    void ShowLastPotato();
    void TakeNextPotato();
    void CheckEnd();
    void Close();

    Nodes                      Potatoes, Heap;
    std::array<CircleWatch, 2> Sticks;
    Stages                     Stage          = Stages::Cutting;
    int                        StrokesInStage = 0, StrokesOfLast = 0;
    float                      SizeOfLast   = 1;  ///< times that of the others
    int                        Stroke       = 0;
    int                        PotatoesDone = 0;
    int                        Taps         = 0;  ///< on the knife, that it still owes him: he may have been turning
    float                      BareSince    = 0;  ///< when the last stroke of peeling was made
    float                      EndTime      = 0;  ///< seconds; 0: no limit
};
