#pragma once

#include "Vocabulary/Anims.h"
#include "Vocabulary/BaseAgent_G.h"
#include "Vocabulary/InputActions.h"
#include "Vocabulary/InstanceList.h"
#include "Vocabulary/MenuMode.h"
#include "Vocabulary/States.h"
#include "Vocabulary/Texts.h"
#include "Vocabulary/Tuning.h"

#include <algorithm>

class CreaturesBoneManip;
class CreaturesMove_G;
class InGameCreatures_G;
class Skel_K;
struct InputState;

/// Every character that walks through a level: players, allies, enemies.
///
/// Its mover does the moving, and asks the creature what it is and what it can do. The creature itself answers the
/// messages of its animations and of the game, and carries objects on its bones.
class Creatures_G : public AgentClassOf<Creatures_G, BaseAgent_G> {
public:
    Creatures_G();
    ~Creatures_G() override;

    void Init() override;
    bool MarkUsed() override;
    void Reset() override;
    void SetNode(HandleTo<Node_K> node) override;
    void OnRegisterInGame(HandleTo<Game_K> game) override;
    void OnUnRegisterFromGame(HandleTo<Game_K> game) override;
    int  QueryContact(Handle_K other, int kind, float value) override { return 0; }

    bool IsCreature() const override { return true; }
    void Disable() override;
    void Enable() override;

    // Null when it has none.
    CreaturesMove_G*    GetCreatureMover() const;
    CreaturesBoneManip* GetBoneManip() const;
    Skel_K*             GetSkeleton() const;

    // ---- All creatures that are in play, in the order in which they came -------------------------------------------

    static const InstanceList<Creatures_G>& GetCreatures() { return Creatures; }
    static int                              GetCreatureCount() { return Creatures.GetCount(); }
    static Creatures_G*                     GetCreatureAt(int index) { return &Creatures[index]; }
    void                                    AddToList() { Creatures.Add(*this); }
    void                                    RemoveFromList() { Creatures.Remove(*this); }

    // ---- What it is ------------------------------------------------------------------------------------------------

    virtual bool IsPlayer() const { return false; }
    virtual bool IsEnemy() const { return false; }
    virtual bool IsHostile() const { return false; }          ///< a rolling ball hurts it and pushes it away
    virtual bool IsFreeRoamingHero() const { return false; }  ///< one of the small heroes: they talk, skid, and jostle
    virtual bool IsHumanCook() const { return false; }        ///< tall; enemies ignore him and he loses no energy
    virtual bool IsFishing() const { return false; }

    virtual ::State  GetInitialState() const { return State::Wait; }
    virtual Anim::Id GetInitialAnim() const { return Anim::Wait; }
    virtual float    GetJumpHeight() const { return 0.7f; }                        ///< the height of its body: scales jumps, rays and sight
    virtual float    GetMotionScale() const { return 1.4f; }                       ///< its base speed, units a second
    virtual float    GetTuningValue() const { return GetParam(Tuning::Gravity); }  ///< the gravity that pulls at it
    // The speeds at which these animations play as they were made.
    virtual float GetRunSpeedScale() const { return 1; }
    virtual float GetWalkSpeedScale() const { return 1; }
    virtual float GetDashSpeedScale() const { return 1; }

    float GetParam(Tuning value) const;
    int   GetParameterBase() const { return ParameterBase; }

    // ---- What it can do --------------------------------------------------------------------------------------------

    virtual bool CanJump() const { return false; }
    virtual bool CanDoubleJump() const { return false; }
    virtual bool CanUseBumpers() const { return false; }
    virtual bool CanCatchRopesAndPoints() const { return false; }
    virtual bool CanStickToSurfaces() const { return false; }
    virtual bool CanDash() const { return true; }
    virtual bool HasRunVariants() const { return false; }  ///< four runs to choose from, and turns in eight ways
    virtual bool ShowsActionHints() const { return false; }
    virtual bool HasBoneManip() const { return false; }

    // ---- What its mover and its spawn point tell it ----------------------------------------------------------------

    virtual void OnActiveFrame() {}    ///< after each motion step
    virtual void OnInactiveFrame() {}  ///< after each motion step while its state is INACTIVE
    virtual void OnTextOrdersRead() {}

    // ---- Life ------------------------------------------------------------------------------------------------------

    /// Takes life points. True while some are left.
    virtual bool Damage(int points);
    /// Takes a share of the life factor. What is left of it.
    float ApplyDamage(float amount);
    /// Takes from the life of the only player, and tells him the first times why. False when nothing may be taken now.
    bool LoseEnergy(int points, int reasonText = TextId::None);
    void PlayImpactSounds();
    /// A player makes this place his checkpoint and is sent there. Any other creature is put back where it restarts.
    void RespawnAt(const Vec3f& position, const Quat& rotation);

    int   LifePoints = 1;
    float LifeFactor = 1;   ///< 0 to 1: what is left of an enemy
    Vec3f RestartPosition;  ///< a player's checkpoint
    Quat  RestartRotation;
    bool  RespawnPending = false;  ///< a player was sent back to his checkpoint

    // ---- Pad and menus ---------------------------------------------------------------------------------------------

    /// Reads as released for a creature without a pad.
    const InputState& GetInputAction(InputAction action) const;
    int               GetInputContext() const { return InputContext; }  ///< -1: none

    /// For a player. False when his game isn't on screen, or menus are locked.
    bool OpenGameMenu(MenuMode mode, const MenuParams& params = {});

    int InputLock = 0;  ///< frames in which buttons don't count

    // ---- Out of sight, for cut-scenes ------------------------------------------------------------------------------

    void Hide();
    void Show();
    /// Until HideAll(false), if he is to be seen at all.
    void HideForCutScene();
    /// All but the players. Back come those that were hidden for a cut-scene, and nobody else.
    static void HideAll(bool hide);

    // ---- Objects of the libraries that it carries on its bones, known by their names -------------------------------

    void              AttachObject(int bone, Name_K object);
    void              DetachObject(Name_K object);  ///< keeps it at hand for the next time
    void              DetachAll();                  ///< for good
    void              UpdateAttachments();
    void              SetAttachmentActive(Name_K object, bool active);
    void              SetAttachmentOffset(Name_K object, const Vec3f& offset);
    void              SetAttachmentRotation(Name_K object, const Quat& rotation);
    HandleTo<Agent_K> GetAttachedAgent(Name_K object) const;
    bool              IsShowingXBoxItem() const;

    float AttachmentScale = 1;  ///< of their offsets

    /// Turns the forward axis towards a direction of any length: heading first, then pitch.
    static Quat DirectionToOrientation(const Vec3f& direction);

    // ---- What it does on messages: Creatures_Behaviors.cpp ---------------------------------------------------------

    /// The next MsgContinueScript that it gets lets the script of the cut-scene go on.
    void ContinueCutSceneOnMessage();

    void OnAnimEnded();
    void OnFootprint();
    void OnUnlockMission();
    void OnStartEffect();
    void DropCurrentMessages() { RemoveMessages(CurrentMessageId); }
    int  RunCheckpoint(int code, BehaviorEntry& entry);
    int  RunCarryRespawn(int code, BehaviorEntry& entry);
    int  RunGauges(int code, BehaviorEntry& entry);
    int  RunFootsteps(int code, BehaviorEntry& entry);

    static constexpr BehaviorList OwnBehaviors{
        &K_OnMessage<MsgAnimEnded, &Creatures_G::OnAnimEnded>,
        &K_Behavior<&Creatures_G::RunCheckpoint>,
        &K_Behavior<&Creatures_G::RunCarryRespawn>,
        &K_Behavior<&Creatures_G::RunGauges>,
        &K_Behavior<&Creatures_G::RunFootsteps>,
        &K_OnMessage<MsgFootprint, &Creatures_G::OnFootprint>,
        &K_OnMessage<MsgUnlockMission, &Creatures_G::OnUnlockMission>,
        &K_OnMessage<MsgStartEffect, &Creatures_G::OnStartEffect>,
        &K_OnMessage<MsgStopEffect, &Creatures_G::DropCurrentMessages>,
        &K_OnMessage<MsgPlaceEffect, &Creatures_G::DropCurrentMessages>,
    };

protected:
    /// The whole of a behaviour that runs from the start, and reacts once in each update that brings any of the messages.
    template <class Self>
    int ReactToAny(std::initializer_list<int> messages, void (Self::*react)(), int code, BehaviorEntry& entry)
    {
        switch (code) {
        case BehaviorCode::Create:
        case BehaviorCode::ListEvents: entry.AddStartEvent(EventDefault); return 1;
        case BehaviorCode::Test: return std::ranges::any_of(messages, [this](int message) { return GetMessage(message); });
        case BehaviorCode::Action: (static_cast<Self*>(this)->*react)(); return 1;
        default: return NotHandled;
        }
    }

    void HideAttachments();
    void StoreRestartPlace();  ///< where it stands now

    HandleTo<InGameCreatures_G> Gauges;  ///< made when an animation first asks for them
    int                         InputContext = -1;

private:
    struct Attachment {
        HandleTo<Agent_K> Agent;
        HandleTo<Node_K>  Node;
        int               Bone = -1;
        Name_K            Name = 0;
        Vec3f             Offset;  ///< in the bone's space
        Quat              Rotation;
        bool              Active = true;

        void PutInWorld(bool inWorld) const;
    };

    static constexpr int FirstParameterBase = 10000;

    void RequestIntro();
    void SetPlayerSoundRange();
    void FindParameterBase();
    void PlaceAttachment(const Attachment& attachment, const Node_K& carrier, const Skel_K& skeleton) const;

    template <class Change>
    void ChangeAttachments(Name_K object, Change change);

    int  RunIntroAnim(int code, BehaviorEntry& entry);
    int  RunIntroSound(int code, BehaviorEntry& entry);
    int  RunCutSceneWait(int code, BehaviorEntry& entry);
    void ReturnToCheckpoint();
    void DropLoadAndRespawn();
    void UpdateGauges();
    void PlayFootsteps();
    void PlayFootstep(const CreaturesMove_G& mover, bool atBone);
    void LeaveFootprint(const CreaturesMove_G& mover);

    static inline InstanceList<Creatures_G> Creatures;

    DynArray_K<Attachment, 8>    Attachments;
    HandleTo<CreaturesBoneManip> BoneManip;
    int                          ParameterBase     = FirstParameterBase;  ///< where its tuning values begin in the engine's table
    bool                         HiddenForCutScene = false;
};
