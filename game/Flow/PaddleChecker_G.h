#pragma once

#include "Kernel/Manipulator_K.h"

#include <array>

/// Which pad a player holds, and how it fares.
struct PadWatch {
    int   Pad             = -1;  ///< -1: none
    bool  IsDisconnected  = false;
    float IdleTime        = -1;  ///< seconds; below 0: not counting
    bool  IsWatching      = false;
    bool  WaitsForPad     = false;
    int   ClaimedPad      = -1;  ///< the one that he held last
    bool  WasDisconnected = false;
};

/// Watches the pads, and gives a player who waits for his pad that pad when it is touched.
class PaddleChecker_G : public Manipulator_K {
public:
    static constexpr int PadCount    = 2;
    static constexpr int PlayerCount = 4;

    PaddleChecker_G() { ResetPadMapping(); }

    void Init() override;
    void Update(float dt) override;

    /// The first two players get the first two pads.
    void ResetPadMapping();
    /// The player gets the pad of his own number.
    void ResetPlayer(int player);
    /// After a disconnection the pad must also press Start.
    void WaitForPad(int player, bool wasDisconnected);

    int   GetPad(int player) const;  ///< -1: none
    bool  AnyPadDisconnected() const;
    int   GetNbPadsConnected() const;
    int   GetNbPadsNeeded() const;  ///< 2 when a player of the level asks for a second one, else 1
    float GetIdleTime() const { return IdleTime; }
    /// Seconds since the picture before, for who reads or answers: slow pictures make the game slower, but not him.
    float GetPictureTime() const { return PictureTime; }

    std::array<PadWatch, PlayerCount> Watches;

private:
    struct PadActivity {
        bool IsActive    = false;
        bool StartIsDown = false;
    };

    void ReadPads(float dt);
    void TryToClaim(int player);
    bool IsHeld(int pad) const;

    std::array<PadActivity, PadCount> Pads;
    float                             IdleTime    = 0;  ///< of all pads; movies don't count
    float                             PictureTime = 0;
    double                            LastPicture = 0;  ///< when it came
};
