#pragma once

#include "Base/DynArray_K.h"
#include "Games/ObjectGame_K.h"

class CreaturesMove_G;

/// Level of detail for the creatures of a level: ten times a second it ranks them by how near and how visible they
/// are to the first player. Their movers keep only the best ranks awake.
class CreaturesMgr_G : public ObjectGame_K {
public:
    void Reset() override { RankTimer = 0; }
    void Update(float dt) override;

    // Rank 1 is the best. Players get none.
    void RankCreatures();
    void RankByStateTime();

private:
    struct Candidate {
        float            Key;
        CreaturesMove_G* Mover;
    };
    /// Gives the candidates their ranks by ascending key, and forgets them.
    void Rank(int CreaturesMove_G::*rank);

    DynArray_K<Candidate, 256> Candidates;     ///< keeps its storage, and grows with the level
    float                      RankTimer = 0;  ///< seconds until the next ranking
};
