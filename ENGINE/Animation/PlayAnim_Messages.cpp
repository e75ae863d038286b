#include "Agents/Agent_K.h"
#include "Animation/AnimationManager_K.h"
#include "Animation/PlayAnim_K.h"
#include "Animation/Skel_K.h"
#include "Animation/TrackSound.h"
#include "Kernel/Globals_K.h"
#include "Scene/Node_K.h"

void PlayAnim_K::HandleMessages(int first, int bone, bool isInterrupted)
{
    MessageList&     messages = gData.AnimationMgr->GetRegWriteBuffer();
    ABC_Agent* const agent    = Node ? Node->AgentHdl.Get() : nullptr;
    for (int i = first; i < messages.GetCount(); ++i) {
        CollectedMessage& message = messages[i];
        for (size_t k = 0; k < Layers.size(); ++k)
            message.Anims[k] = Layers[k].Anim;
        message.Skeleton = Skeleton;
        message.Bone     = bone;
        message.Node     = Node;
        if (ActOn(message, isInterrupted) && agent)
            SendMessage(message.Id, *agent, static_cast<float>(i));
    }
}

/// False for a message that nobody is to hear of.
bool PlayAnim_K::ActOn(CollectedMessage& message, bool isInterrupted)
{
    Skel_K&     skeleton = *Skeleton.Get();
    BoneNode_K& bone     = *skeleton.GetBone(message.Bone);

    switch (message.Id) {
    case MsgSetHitting: bone.Flags.Set(BoneFlag::Marked); break;
    case MsgClearHitting: bone.Flags.Clear(BoneFlag::Marked); break;
    case MsgClearBoneTree: bone.ClearFlagsTree(BoneFlag::SwingsNow, true); break;
    case MsgSetBoneTree: bone.SetFlagsTree(BoneFlag::SwingsNow, true); break;
    case MsgColor:
        if (Material_K* material = skeleton.FindObject(message.Name)) {
            const auto part = [&](int shift) { return static_cast<float>(message.Param1 >> shift & 0xFF) / 255; };
            material->Color = { part(16), part(8), part(0), material->Color.w };
        }
        break;
    case MsgStartSound: return isInterrupted || K_StartTrackSound(message, Node.Get(), { Skeleton, message.Bone });
    case MsgStopSound: K_StopTrackSound(message, Node.Get(), isInterrupted); break;
    }
    return true;
}
