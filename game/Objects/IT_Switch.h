#pragma once

#include "Agents/AnimatedAgent_K.h"
#include "Vocabulary/InstanceList.h"

class CreaturesMove_G;

/// A switch of several positions, each shown by an animation of its own. The hero steps it by landing on it; volumes,
/// panels and missions step it directly.
class IT_Switch : public AgentClassOf<IT_Switch, AnimatedAgent_K> {
public:
    /// Ways to work a switch.
    enum class Mode : uint32_t { Automatic = 0x1, Action = 0x2 };

    ~IT_Switch() override { All.Remove(*this); }

    void Reset() override {}  ///< it stays as it was left
    void OnRegisterInGame(HandleTo<Game_K> game) override;
    void OnUnRegisterFromGame(HandleTo<Game_K> game) override;

    int  GetPosition() const { return Position; }
    int  GetLastPosition() const { return LastPosition; }
    void SetPosition(int position);  ///< at most the last one
    void NextPosition();             ///< after the last comes the first

    /// Steps every switch that lies on the way from a player to the offset from him. Others step none.
    static void ActivateAround(Mode kind, const Vec3f& offset, const CreaturesMove_G& mover);
    static void ResetAll();

private:
    static inline InstanceList<IT_Switch> All;

    FlagSet<Mode> Modes;
    int           LastPosition = 0;
    int           Position     = 0;
};
