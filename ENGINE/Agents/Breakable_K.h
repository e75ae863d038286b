#pragma once

#include "Agents/Throwable_K.h"

class ObjectsBreak_K;

/// Something that breaks into pieces. Its model holds both: the whole thing in parts named "SHOW_" and the pieces in
/// parts named "HIDE_", "HIDE_01" and so on.
class Breakable_K : public AgentClassOf<Breakable_K, Throwable_K> {
public:
    Breakable_K() { AgentFlags.Set(AgentFlag::CanBreak); }

    void Init() override;
    bool MarkUsed() override;
    void SetNode(HandleTo<Node_K> node) override;
    void OnRegisterInGame(HandleTo<Game_K> game) override;
    void OnUnRegisterFromGame(HandleTo<Game_K> game) override;
    void Activate() override;
    void Deactivate() override;
    void Reset() override;  ///< whole again

    /// The pieces fly apart; the thing itself moves no more.
    void Break();
    bool IsBroken() const { return AgentFlags.Has(AgentFlag::Broken); }

private:
    void RunPieces();

    HandleTo<ObjectsBreak_K> Pieces;
};
