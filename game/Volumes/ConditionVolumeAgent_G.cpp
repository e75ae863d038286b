/*
 * Shows, hides or animates parts of a level according to unlock conditions. Apply evaluates the
 * node's defines, picks one of two sets of names, and compares each son volume with that set. It
 * runs when the agent registers, and ApplyAll repeats it for all registered ones.
 */
#include "Volumes/ConditionVolumeAgent_G.h"

#include "Flow/Defines.h"
#include "Progress/UnLock_G.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "Scene/Node_K.h"

namespace {

/// The names of the sons that act on one of the two results.
struct EffectNames {
    Name_K Hide, Show, Start;
};
constexpr EffectNames WhenMet{ K_NameCrc("OK_HIDE"), K_NameCrc("OK_UNHIDE"), K_NameCrc("OK_START") };
constexpr EffectNames WhenNotMet{ K_NameCrc("NOTOK_HIDE"), K_NameCrc("NOTOK_UNHIDE"), K_NameCrc("NOTOK_START") };

bool Holds(const DefineLine& line)
{
    UnlockCondition condition;
    condition.Parse(line.Text(0), line.Text(1), line.Text(2));
    return condition.IsMet();
}

/// Up to the first link that is no node.
void ShowLinkedNodes(const CollisionVol_K& volume, bool shown)
{
    for (const LinkTo<BaseObject_K>& link : volume.VolumeLinks) {
        auto* const node = dynamic_cast<Node_K*>(link.Get());
        if (!node)
            return;
        shown ? node->InsertInWorld(false) : node->RemoveFromWorld(false);
    }
}

void ApplyEffect(Name_K name, CollisionVol_K& volume, const EffectNames& names)
{
    // When the conditions hold, "NOTOK_HIDE" matches none of the names, and its links stay as they
    // are.
    if (name == names.Hide || name == names.Show)
        ShowLinkedNodes(volume, name == names.Show);
    // Done for each son volume, whatever its name, so an animation whose result no longer holds
    // goes back to its start.
    volume.RewindAnims();
    if (name == names.Start)
        volume.StartAnims();
}

}  // namespace

void ConditionVolumeAgent_G::OnRegisterInGame(HandleTo<Game_K> game)
{
    VolumeAgent_K::OnRegisterInGame(game);
    All.Add(*this);
    Apply();
}

void ConditionVolumeAgent_G::OnUnRegisterFromGame(HandleTo<Game_K> game)
{
    All.Remove(*this);
    VolumeAgent_K::OnUnRegisterFromGame(game);
}

bool ConditionVolumeAgent_G::Evaluate() const
{
    bool isMet = true;
    // One failing "OK" or one "NOTOK" that holds decides against the whole; other defines are
    // passed over.
    for (const DefineLine& line : GetNodeDefines(Node.Get()))
        if ((line.Is("OK") && !Holds(line)) || (line.Is("NOTOK") && Holds(line)))
            isMet = false;
    return isMet;
}

void ConditionVolumeAgent_G::Apply()
{
    if (!Node)
        return;
    // The other set is not undone: what "OK_HIDE" took away returns only through a son such as
    // "NOTOK_UNHIDE" that links it too.
    const EffectNames& names = Evaluate() ? WhenMet : WhenNotMet;
    for (Node_K* son = Node->FirstSon; son; son = son->NextBrother)
        if (auto* const volume = dynamic_cast<CollisionVol_K*>(son->Object))
            ApplyEffect(son->GetNameId(), *volume, names);
}

void ConditionVolumeAgent_G::ApplyAll()
{
    All.ForEach([](ConditionVolumeAgent_G& volume) { volume.Apply(); });
}
