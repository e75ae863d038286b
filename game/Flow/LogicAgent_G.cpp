/*
 * Connects a game with its menus: Init creates the menu manager, SetGame then hands the game to
 * both, and leaving the game closes a dialog that is still open. The activation behaviour tests
 * with HearsActivation and acts with OnActivation; both are virtual, so derived agents change the
 * reaction without a new behaviour. Init must come before SetGame, which already uses the menu
 * manager.
 */
#include "Flow/LogicAgent_G.h"

#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Kernel/ClassManager_K.h"
#include "Menus/MenuManager_G.h"
#include "Rendering/Material_K.h"
#include "Rendering/Renderer_K.h"
#include "Rendering/SystemDatas_K.h"

void LogicAgent_G::Init()
{
    Agent_K::Init();
    AgentFlags.Set(AgentFlag::RunsWhilePaused);
    MenuManager             = gData.ClassMgr->New<MenuManager_G>("MenuManager_G");
    MenuManager->LogicAgent = this;
    MenuManager->LookUpMaterials();
}

bool LogicAgent_G::MarkUsed()
{
    if (!Agent_K::MarkUsed())
        return false;
    MenuManager->MarkUsed();
    return true;
}

void LogicAgent_G::SetGame(HandleTo<Game_K> game)
{
    Game = game;
    ScriptMgr().Hud->LookUpMaterials();
    MenuManager->Game = game;
}

void LogicAgent_G::OnUnRegisterFromGame(HandleTo<Game_K> game)
{
    // A level may be left under an open dialog: the next one must find neither its pause nor its hold on the console.
    if (MenuManager && MenuManager->IsOpen()) {
        CloseGameMenu();
        MenuManager->CloseAllDialogs();
    }
    Agent_K::OnUnRegisterFromGame(game);
}

int LogicAgent_G::ActivationBehavior(int code, BehaviorEntry& entry)
{
    switch (code) {
    case BehaviorCode::Create:
    case BehaviorCode::ListEvents: entry.AddStartEvent(EventDefault); return 1;
    case BehaviorCode::Test: return HearsActivation();
    case BehaviorCode::Action: OnActivation(); return 1;
    default: return NotHandled;
    }
}

bool LogicAgent_G::HearsActivation()
{
    return GetMessage(MsgHidden) || GetMessage(MsgShown);
}

void LogicAgent_G::OnActivation()
{
    // Without MsgShown it was MsgHidden that woke the agent; when both have come, showing wins.
    if (!GetMessage(MsgShown)) {
        StopLevel();
        gData.MainRdr->Flags.Clear(RenderFlag::DepthOfField);
        return;
    }
    if (!ScriptMgr().IsCutSceneRunning)
        Fade::In(Fade::UsualTime);
}

void LogicAgent_G::FadeReleaseBehavior()
{
    ScriptMgr().Hud->BlockFade(false);
    CancelBehavior(FadeRelease);
}

void LogicAgent_G::SetUpBloom()
{
    constexpr Vec4f usual{ 0.35f, 0.35f, 0.35f, 1 };  // the fourth value is the intensity

    Material_K* const bloom = gData.SystemDatas->BloomMaterial.Get();
    if (!bloom)
        return;
    // The level's own colour wins over the usual one. The shared material is overwritten in either
    // case, so an earlier level's colour doesn't linger.
    const Material_K* own = gData.SystemDatas->GetMaterial(K_NameCrc("BLOOM"));
    bloom->Color          = own ? own->Color : usual;
    // An own material whose fourth value is 0 switches the glow off; the usual 1 keeps it on.
    gData.MainRdr->Flags.Put(RenderFlag::Glow, bloom->Color.w > 0);
}
