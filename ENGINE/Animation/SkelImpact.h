#pragma once

#include "Base/Name_K.h"
#include "Kernel/Handle_K.h"

class Agent_K;
class PlayAnim_K;

/// A bone of one character hits a bone of another one. Told to the one that is hit; all of it can be gone by then.
struct SkelImpact {
    struct Side {
        int                  Sphere = 0;  ///< in the skeleton's list
        Name_K               Name   = 0;  ///< of the sphere
        int                  Bone   = -1;
        bool                 Hits   = false;
        HandleTo<PlayAnim_K> Player;
    };
    int               Next = 0;  ///< number of the next impact of the same message; 0: the last
    Side              Receiver, Sender;
    HandleTo<Agent_K> SenderAgent;
    Name_K            SenderObject = 0;  ///< what the sender's node shows
};
