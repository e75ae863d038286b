/*
 * Ranks creatures twice, by distance from the first player and by the time spent in their state,
 * and writes the ranks into their movers. Both rankings fill the same candidate list, which Rank
 * empties again. Between rankings the movers still update their visibility each frame, from the
 * ranks they last got.
 */
#include "Creatures/CreaturesMgr_G.h"

#include "Camera/CameraMove_G.h"
#include "Creatures/Player_G.h"
#include "Creatures/Sight.h"
#include "Flow/ScriptManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Rendering/Viewport_K.h"

namespace {

constexpr float RankPeriod    = 0.1f;
constexpr float UnseenPenalty = 25;  ///< out of the view a creature counts as that much farther away
constexpr float SeenRadius    = 1;

}  // namespace

void CreaturesMgr_G::Update(float dt)
{
    if (!ScriptMgr().FindLogicAgentOfGame(Game) || ScriptMgr().IsCutSceneRunning)
        return;
    // Reset leaves the timer at 0, so the first update after it ranks at once.
    if ((RankTimer -= dt) < 0) {
        RankTimer = RankPeriod;
        RankCreatures();
        RankByStateTime();
    }
    Creatures_G::GetCreatures().ForEach([dt](const Creatures_G& creature) {
        if (CreaturesMove_G* mover = creature.GetCreatureMover())
            mover->UpdateVisibility(dt);
    });
}

void CreaturesMgr_G::RankCreatures()
{
    const Player_G* const     player = Friends_G::GetPlayer(0);
    const CameraMove_G* const follow = player && player->GetNode() ? player->GetCamera() : nullptr;
    // Without an active camera the movers keep their earlier camera ranks.
    if (!follow || !follow->IsActive())
        return;
    const Vec3f           centre = player->GetNode()->GetWorldPosition();
    const Camera_K* const camera = follow->GetViewport() ? follow->GetViewport()->GetCamera() : nullptr;

    for (const Creatures_G* const creature : Creatures_G::GetCreatures()) {
        CreaturesMove_G* const mover = creature->GetCreatureMover();
        const Node_K* const    node  = creature->GetNode().Get();
        if (creature->IsPlayer() || !mover || !node || node->Flags.Has(NodeFlag::OutOfWorld) || mover->GetState() == State::Inactive)
            continue;
        const Vec3f position = node->GetWorldPosition();
        const bool  isUnseen = camera && !IsBallInView(*camera, position, SeenRadius);
        // An unseen creature 10 away counts as 35 and ranks behind a seen one at 30. Without a
        // camera nobody gets the penalty.
        Candidates.Add({ Vec3f::Distance(position, centre) + (isUnseen ? UnseenPenalty : 0), mover });
    }
    Rank(&CreaturesMove_G::CameraRank);
}

void CreaturesMgr_G::RankByStateTime()
{
    // Inactive creatures and those out of the world take part here, unlike above. The one that
    // changed its state last gets rank 1.
    for (const Creatures_G* const creature : Creatures_G::GetCreatures())
        if (CreaturesMove_G* mover = creature->GetCreatureMover(); mover && !creature->IsPlayer())
            Candidates.Add({ mover->GetStateTime(), mover });
    Rank(&CreaturesMove_G::TimeRank);
}

void CreaturesMgr_G::Rank(int CreaturesMove_G::*rank)
{
    // Equal keys still get different ranks, in no fixed order.
    std::ranges::sort(Candidates, {}, &Candidate::Key);
    int next = 1;
    for (const Candidate& candidate : Candidates)
        candidate.Mover->*rank = next++;
    Candidates.Clear(true);
}
