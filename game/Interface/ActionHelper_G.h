#pragma once

#include "Base/Maths_K.h"
#include "Kernel/Manipulator_K.h"
#include "Vocabulary/Reachable.h"
#include "Vocabulary/SceneManager_G.h"

#include <array>
#include <optional>
#include <vector>

class Viewport_K;
enum class InputAction : int;

/// A place where a button does something: a rope's end, a jump point, the start of a mission.
struct ActionHint {
    void  Init() { *this = {}; }
    Vec3f GetPlace() const;  ///< in the world, while its owner is there
    bool  IsWorthTelling(int player) const;

    /// What it is to one player.
    struct Reading {
        bool        Used     = false;  ///< he is at it
        bool        WasUsed  = false;  ///< he has been at it
        float       NearTime = 0;      ///< seconds
        InputAction Button{};          ///< while he is near
    };
    static constexpr int MaxReaders = 4;

    std::array<int, 4>   Actions{ -1, -1, -1, -1 };  ///< without any: the button for what is at hand
    HandleTo<Node_K>     Owner{};
    int                  Bone = -1;        ///< of the owner's skeleton
    std::optional<Vec3f> Position{};       ///< in the owner's space
    float                Delay    = 0.1f;  ///< seconds that the player must be near
    int                  State    = 0;
    Reachable            Gives    = Reachable::None;  ///< what can be got hold of there: his mover tells by which button
    int                  Deed     = 0;                ///< the text that says what it does there; 0: as for all that gives the same
    bool                 Disabled = false;

    std::array<Reading, MaxReaders> Readers{};  ///< by player index
};

/// Shows each player in his view which button to press, at the nearest hint where it does something for him now.
class ActionHelper_G : public ManipulatorSceneDraw_K, public SceneManager_G {
public:
    void Reset() override;  ///< nobody is at any of them
    void Update(float dt) override;
    void OnNodesAdded(Node_K& root) override;
    void OnNodesRemoved(Node_K& root) override;
    void Clear() override { Hints.clear(); }

    /// Over the rest of his HUD: no arrow hides a button.
    void DrawFor(int player, const Viewport_K& view) const;

    /// One that is known by its owner and its place only takes the new state.
    void AddHint(const ActionHint& hint);
    /// Valid until a hint is added or the frame ends.
    ActionHint* FindHint(HandleTo<Node_K> owner);
    /// The one whose button that player can read now; null for none.
    const ActionHint* GetShownHint(int player = 0) const;
    /// The one whose button he presses now, though he may not have had the time to read it.
    const ActionHint* GetNearHint(int player) const;
    bool              HasLeftPerch(int player) const;
    bool              HasBouncedOften(int player) const;
    /// For all hints of the node, and of the second one when there is one.
    void SetHintUsed(HandleTo<Node_K> node, HandleTo<Node_K> secondNode, bool used, int player);

private:
    const ActionHint* FindDueHint(int player);
    void              DrawHint(const ActionHint& hint, int player, const Viewport_K& view) const;

    std::vector<ActionHint> Hints;
};
