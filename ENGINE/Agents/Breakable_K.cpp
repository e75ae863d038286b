/*
 * Switches an agent between its whole form, run by the inherited classes, and its pieces, run by
 * an object that Init makes for CanBreak agents. The Broken flag decides which of the two Activate
 * and Deactivate serve: Break sets it, Reset clears it.
 */
#include "Agents/Breakable_K.h"

#include "Games/Game_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Movers/ObjectsBreak_K.h"

void Breakable_K::Init()
{
    Throwable_K::Init();
    if (AgentFlags.Has(AgentFlag::CanBreak))
        Pieces = gData.ClassMgr->New<ObjectsBreak_K>("ObjectsBreak_K");
}

bool Breakable_K::MarkUsed()
{
    if (!Throwable_K::MarkUsed())
        return false;
    gData.ClassMgr->MarkUsedIfUnmarked(Pieces);
    return true;
}

void Breakable_K::SetNode(HandleTo<Node_K> node)
{
    Throwable_K::SetNode(node);
    if (Pieces)
        Pieces->SetTarget(GetMover());
}

void Breakable_K::OnRegisterInGame(HandleTo<Game_K> game)
{
    Throwable_K::OnRegisterInGame(game);
    if (!Pieces)
        return;
    Pieces->Owner = this;
    Pieces->Game  = game;
    if (game)
        game->AddObjectToGames(Pieces);
}

void Breakable_K::OnUnRegisterFromGame(HandleTo<Game_K> game)
{
    Throwable_K::OnUnRegisterFromGame(game);
    if (game && Pieces)
        game->RemoveObjectFromGames(Pieces);
}

void Breakable_K::RunPieces()
{
    // HasPieces alone decides, so even a call from Deactivate can leave the pieces running.
    if (Pieces)
        Pieces->HasPieces() ? Pieces->Activate() : Pieces->Deactivate();
}

void Breakable_K::Activate()
{
    if (!IsBroken()) {
        Throwable_K::Activate();
        return;
    }
    Throwable_K::Deactivate();
    RunPieces();
}

void Breakable_K::Deactivate()
{
    // Without this return a broken agent in flight would still reach RunPieces.
    if (AgentFlags.Has(AgentFlag::Thrown))
        return;
    Throwable_K::Deactivate();
    if (IsBroken())
        RunPieces();
}

void Breakable_K::Reset()
{
    Throwable_K::Reset();
    AgentFlags.Clear(AgentFlag::Broken);
    if (Pieces) {
        Pieces->Reset();
        Pieces->Deactivate();
    }
}

void Breakable_K::Break()
{
    if (IsBroken() || !Pieces)
        return;
    // Set before the pieces start, so that a second Break returns early and a later Activate no
    // longer wakes the whole thing.
    AgentFlags.Set(AgentFlag::Broken);
    if (GetMover())
        GetMover()->Deactivate();
    Pieces->Break();
    RunPieces();
}
