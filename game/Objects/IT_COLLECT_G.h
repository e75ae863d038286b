#pragma once

#include "Base/Maths_K.h"
#include "Objects/ObjectAgent_G.h"
#include "Scene/Node_K.h"
#include "Vocabulary/InstanceList.h"

class Player_G;
class ThingMarks;

/// A pick-up: star, fruit, life. It rests at its home, flies to a player who comes near, or jumps out of what held it.
/// Taking it runs its break actions; what it is worth is up to the missions, which hear of it.
class IT_COLLECT_G : public AgentClassOf<IT_COLLECT_G, ObjectAgent_G> {
public:
    IT_COLLECT_G();
    ~IT_COLLECT_G() override { All.Remove(*this); }

    void Reset() override;
    void OnRegisterInGame(HandleTo<Game_K> game) override;
    void OnUnRegisterFromGame(HandleTo<Game_K> game) override;
    void Disable() override { All.Remove(*this); }
    void Enable() override { All.Add(*this); }

    // ---- Taking it. The collector may be null. ---------------------------------------------------------

    void Touch(Creatures_G* collector) override;
    /// Forced by a touch: it may be in flight to someone, and blinks and says why when it is of no use.
    bool CanCollect(Creatures_G* collector, bool forced);
    /// To restore is to show it taken as a saved game has it: nothing plays, nobody hears of it.
    void Collect(Creatures_G* collector, bool restore);
    /// Null: back home at once.
    void AttractTo(Creatures_G* creature);

    /// In a match it is for the others at first: he has it back only when he can be struck again.
    void DropFrom(const Player_G& loser);
    bool IsBarredTo(const Player_G& player) const;

    bool IsCollected() const { return WasCollected; }
    bool IsFar() const;  ///< from the camera: it stands still
    bool NeedsSave() const { return IsSaved; }
    /// See MakeSaveKey.
    Name_K GetSaveKey() const { return SaveKey; }
    bool   IsSavedAsCollected() const;  ///< in the level that is being played
    void   NoteCollected() const;       ///< for a task of the story, which goes on in a saved game: it isn't laid out again

    // ---- Showing it --------------------------------------------------------------------------------------

    void         SetHomePosition(const Vec3f& position);  ///< puts it there, too
    const Vec3f& GetHomePosition() const { return Home; }
    /// A disabled one is faint and can't be taken.
    void SetEnabled(bool enabled);
    void Show(bool noFade);
    bool HasIdleAnim() const { return IdleAnim; }
    void OnPopEnded() { IsReady = true; }

    // ---- All collectables ----------------------------------------------------------------------------------

    static const InstanceList<IT_COLLECT_G>& GetAll() { return All; }
    static IT_COLLECT_G*                     FindByNode(const Node_K* node) { return All.FindByNode(node); }
    static int                               IndexOfNode(const Node_K* node);  ///< among all of them; -1: none
    static void                              SetEnabledByNode(const Node_K* node, bool enabled);

    static constexpr float PopTime = 0.7f;  ///< seconds, out of a crate or an enemy
    /// The collectable of that node jumps from a place to its home, and can't be taken before it is there.
    static void Pop(const Node_K* node, float time, const Vec3f& start);
    /// Those within their far-collect radius of the creature begin to fly to it.
    static void AttractNear(Creatures_G& creature);
    static void DropAttractedBy(const Creatures_G* creature);
    /// Those that aren't saved come back.
    static void RegenerateAll();
    /// Those below the node; all without one.
    static void RestoreCollected(const ThingMarks& collected, const Node_K* root);

private:
    void ReadSettings();
    bool IsHeld() const;  ///< in a crate that is whole, or with an enemy that hasn't left it behind

    static inline InstanceList<IT_COLLECT_G> All;

    bool  IdleAnim         = true;   ///< "NOANIM" stops its turning and pulsing
    bool  IsSaved          = false;  ///< "NEEDSAVE"
    bool  WasCollected     = false;
    bool  IsEnabled        = true;
    bool  IsReady          = true;  ///< not in a jump
    float FarCollectRadius = -1;    ///< "FARCOLLECT"; below 0: it waits to be touched
    Vec3f Home;

    HandleTo<Node_K> Loser;  ///< whoever dropped it last, until it is laid out again

    Name_K SaveKey = 0;
};
