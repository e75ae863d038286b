#pragma once

#include "Agents/Agent_K.h"
#include "Objects/ActionDefines.h"
#include "Vocabulary/InstanceList.h"

class CreaturesMove_G;
class IT_BreakMove;
class ThingMarks;

/// A crate, a pot, a panel. Its defines say what breaks it and what happens then; its sons stay hidden until it breaks,
/// and the collectables among them jump out. It glows while it is whole.
class IT_Break : public AgentClassOf<IT_Break, Agent_K> {
public:
    IT_Break() { AgentFlags.Set(AgentFlag::SoundSetOfNode); }
    ~IT_Break() override { Unregister(); }

    void Init() override;
    bool MarkUsed() override;
    void Reset() override;
    void OnRegisterInGame(HandleTo<Game_K> game) override;
    void OnUnRegisterFromGame(HandleTo<Game_K> game) override;

    /// True when the action, along that way, broke it. The mover is that of who acts, or null.
    bool TestBreak(ActionKind kind, const Segment& way, CreaturesMove_G* mover);
    /// Only once, until it is reset. To restore is to show it broken as a saved game has it: nothing plays, nobody hears of it.
    virtual void Break(bool restore);
    /// Asks the missions, when something thrown has hit it.
    virtual bool QueryBreakable();
    /// Only an active one breaks.
    void SetActive(bool active);

    bool IsBroken() const { return WasBroken; }
    bool IsGone() const;  ///< broken, and nothing is left of it

    FlagSet<ActionKind> GetConditions() const { return Defines.Actions; }
    bool                NeedsSave() const { return Defines.NeedsSave; }
    Name_K              GetSaveKey() const { return SaveKey; }  ///< see MakeSaveKey

    // ---- All breakables ----------------------------------------------------------------------------

    static const InstanceList<IT_Break>& GetAll() { return All; }
    static int                           GetCount() { return All.GetCount(); }
    static IT_Break&                     GetAt(int index) { return All[index]; }
    static int                           FindByNode(const Node_K* node);  ///< the index; -1: none

    /// An action of a player, from his chest along the vector. Others have none.
    static void BreakAround(ActionKind kind, const Vec3f& vector, CreaturesMove_G& mover);
    static void ResetAll();
    /// Those below the node; all without one.
    static void RestoreBroken(const ThingMarks& broken, const Node_K* root);

private:
    void Register();
    void Unregister();
    bool IsInSight(const Segment& way, CreaturesMove_G& mover) const;
    void ReleaseSons(bool restore);
    /// For what jumps out to there.
    Vec3f FindLanding(const Vec3f& home) const;

    static inline InstanceList<IT_Break> All;

    ActionDefines          Defines;
    bool                   IsActive  = false;
    bool                   WasBroken = false;
    Name_K                 SaveKey   = 0;
    HandleTo<IT_BreakMove> Glow;
};
