#pragma once

#include "Creatures/Friends_G.h"

#include <string>

class CameraMove_G;
class InGamePlayer_G;
class PlayerMove_G;

/// The character in one of a game's player slots, steered by a pad or by the computer in a player's place.
/// The characters themselves are in PlayerCharacters.h.
class Player_G : public AgentClassOf<Player_G, Friends_G> {
public:
    Player_G();
    ~Player_G() override;

    void Init() override;
    bool MarkUsed() override;
    void Reset() override;
    void Activate() override;
    void Deactivate() override;
    void OnRegisterInGame(HandleTo<Game_K> game) override;
    void OnUnRegisterFromGame(HandleTo<Game_K> game) override;

    std::optional<int> GetEnterReplyMsg() const override { return MsgPlayerEnters; }
    std::optional<int> GetLeaveReplyMsg() const override { return MsgPlayerLeaves; }

    bool  IsPlayer() const override { return true; }
    bool  HasBoneManip() const override { return true; }
    float GetRunSpeedScale() const override { return GetParam(Tuning::RunAnimSpeed); }
    float GetMotionScale() const override { return GetParam(Tuning::MoveSpeed); }
    float GetJumpHeight() const override { return GetParam(Tuning::BodyHeight); }

    virtual std::string GetDisplayName() const { return "NAME"; }
    virtual bool        IsComputerDriven() const { return false; }

    // Null when he has none.
    PlayerMove_G*   GetPlayerMover() const;
    InGamePlayer_G* GetHud() const;
    CameraMove_G*   GetCamera() const;

    // ---- His slot in the game --------------------------------------------------------------------------------------

    void SetPlayerWordA(int playerIndex) override { PlayerIndex = playerIndex; }
    void SetPlayerWordC(int viewport) override;
    int  GetPlayerWord() const override { return ViewportIndex; }

    int GetPlayerIndex() const { return PlayerIndex; }  ///< 0 to 3
    int GetViewportIndex() const { return ViewportIndex; }
    int GetPadIndex() const;  ///< below 0: none
    /// Anew, after the pads were given out.
    void AcquireInputContext();
    /// Back behind him at once.
    void ResetCamera();

    // ---- Places ----------------------------------------------------------------------------------------------------

    void SetCheckpoint(const Vec3f& position, const Quat& rotation);

    /// As it is stored.
    struct Placement {
        Vec3f Position;
        Quat  Rotation;
    };
    static_assert(sizeof(Placement) == 28);
    Placement SavePlacement() const;
    void      LoadPlacement(const Placement& placement);

    // ---- HUD and sounds --------------------------------------------------------------------------------------------

    void ShowHud();
    void HideHud();
    /// Shown in his viewport while he is in the world.
    void UpdateHudViewport();
    /// All that would drone on under a menu.
    void StopLoopSounds();

    /// True for an item that only gives life, while none is missing.
    static bool IsLifePickup(Name_K item);

    // ---- What the level does to him --------------------------------------------------------------------------------

    /// While he follows a smell, the camera looks along its trail.
    void SetSmellDirection(bool on, const Vec3f& direction) { SmellDirection = on ? std::optional(direction) : std::nullopt; }
    const std::optional<Vec3f>& GetSmellDirection() const { return SmellDirection; }

    /// Seconds left of each.
    struct RaftBonuses {
        float Speed  = 0;
        float Magnet = 0;
        float Invert = 0;  ///< his stick steers the wrong way
    };
    RaftBonuses RaftBonus;
    bool        RaceFinished = false;

    // ---- What he does on messages ----------------------------------------------------------------------------------

    int  RunRelay(int code, BehaviorEntry& entry);
    void OnActionTouches();
    void OnImpact();

    static constexpr BehaviorList OwnBehaviors{
        &K_Behavior<&Player_G::RunRelay>,
        &K_OnMessage<MsgActionTouches, &Player_G::OnActionTouches>,
        &K_OnMessage<MsgImpact, &Player_G::OnImpact>,
    };

private:
    void StartRaceIfComputerDriven();
    void CreateHud();
    void MoveHudsTo(int viewport);  ///< below 0: out of sight
    void RelayToLogicAgent();

    HandleTo<InGamePlayer_G> Hud;
    std::optional<Vec3f>     SmellDirection;
    int                      PlayerIndex   = 0;
    int                      ViewportIndex = 0;
};

/// Opens the text box for the first player. The value is not used.
void ShowTextBox(int value, int textId);
