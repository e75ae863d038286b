// The renderer's console commands.

#include "Kernel/ClassManager_K.h"
#include "Kernel/CommandRow.h"
#include "Rendering/Bitmap_K.h"
#include "Rendering/Renderer_K.h"
#include "Scene/World_K.h"

#include <algorithm>
#include <string>

namespace {

// Always answers false, so a check can print its message and fail in one expression, as
// HasOneNumber does. The message goes through "%s", so a percent sign in it is printed as it is.
bool Refuse(const char* message)
{
    Console_K::Print("%s", message);
    return false;
}

/// True when the line has exactly one number; else it says what is wrong.
bool HasOneNumber(const char* notANumber = "Parameter 1 is Invalid")
{
    // The command's own name is word 0, so one argument makes a count of 2.
    if (gData.Cons->GetCount() != 2)
        return Refuse("Invalid Parameter");
    return gData.Cons->IsNumber(1) || Refuse(notANumber);
}

// Viewports count from 0: with two splits, 0 and 1 pass and 2 is refused.
bool HasSplit(int viewport)
{
    if (viewport >= 0 && viewport < gData.MainRdr->GetSplitCount())
        return true;
    Console_K::Print("Split %d does not exists...", viewport);
    return false;
}

// Answers true even after a refusal, as do SetWorldToSplit and SetLodRender; SetLimited and
// SetFree answer false then.
bool SetSplitType()
{
    if (HasOneNumber("Parameter 1 Invalid"))
        gData.MainRdr->SetSplitType(gData.Cons->GetInt(1));
    return true;
}

bool SetWorldToSplit()
{
    const std::string& name     = gData.Cons->GetText(1);
    const int          viewport = gData.Cons->GetInt(2);
    // The first check that fails ends the chain, so there is one message at most.
    if (gData.Cons->GetCount() != 3) {
        Refuse("Invalid Parameter");
    } else if (!gData.Cons->IsNumber(2)) {
        Refuse("Parameter 2 is Invalid");
    } else if (auto* world = dynamic_cast<World_K*>(gData.ClassMgr->FindObjectByNameId(K_NameCrc(name)).GetObject()); !world) {
        // Reached for an unknown name and also for an object of another class, as the cast gives
        // null for both.
        Console_K::Print("World %s does not exists...", name.c_str());
    } else if (HasSplit(viewport)) {
        gData.MainRdr->GetViewport(viewport).SetWorld(world);
    }
    return true;
}

bool SetLodRender()
{
    constexpr int highest = 8;
    if (!HasOneNumber())
        return true;
    const int level = gData.Cons->GetInt(1);
    // A level out of range leaves MaxLod as it was, where SetLimited would take its highest value.
    if (level >= 1 && level <= highest)
        gData.MainRdr->MaxLod = level;
    else
        Console_K::Print("Invalid Lod (1,%d)", highest);
    return true;
}

/// Anything that isn't between 0 and the highest value is the highest.
template <int Renderer_K::*Setting, int Highest>
bool SetLimited()
{
    if (!HasOneNumber())
        return false;
    const int value         = gData.Cons->GetInt(1);
    // For LightingType, whose highest value is 4, both -1 and 7 give 4, while 2 stays 2.
    gData.MainRdr->*Setting = value < 0 ? Highest : std::min(value, Highest);
    return true;
}

// Stores the number as it is, without limits.
template <int Renderer_K::*Setting>
bool SetFree()
{
    if (!HasOneNumber())
        return false;
    gData.MainRdr->*Setting = gData.Cons->GetInt(1);
    return true;
}

bool FitOnObject()
{
    if (gData.Cons->GetCount() < 2)
        return Refuse("Invalid Parameter");
    const int viewport = gData.Cons->GetInt(2);
    if (!HasSplit(viewport))
        return false;
    // Passes on the CRC of the name; whether such an object exists isn't checked here.
    gData.MainRdr->GetViewport(viewport).FitOnObject(K_NameCrc(gData.Cons->GetText(1)));
    return true;
}

bool DisplayImage()
{
    if (gData.Cons->GetCount() < 2)
        return Refuse("Invalid Parameter");
    // "DisplayImage LOGO" looks for "DB:>LOGO.TGA".
    const std::string path  = "DB:>" + gData.Cons->GetText(1) + ".TGA";
    auto* const       image = dynamic_cast<Bitmap_K*>(gData.ClassMgr->FindResource(ClassManager_K::GetNameId(path)).GetObject());
    if (!image)
        return false;
    // Cleared once the image is found, so a wrong name leaves the rendering as it was.
    gData.MainRdr->Flags.Clear(RenderFlag::ClearColor);
    gData.MainRdr->ShowImage(*image);
    return true;
}

bool MakeAvi()
{
    constexpr int usual = 30;
    // "MakeAVI 25" starts the capture with 25 and 30; without arguments both are 30.
    const auto    given = [](int word) { return gData.Cons->GetCount() > word ? gData.Cons->GetInt(word) : usual; };
    gData.MainRdr->StartAviCapture(given(1), given(2));
    return true;
}

bool CloseAvi()
{
    gData.MainRdr->StopAviCapture();
    return true;
}

constexpr CommandRow Commands[] = {
    { "SetSplitType", &SetSplitType },
    { "SetWorldToSplit", &SetWorldToSplit },
    { "SetLodRender", &SetLodRender },
    { "SetLIghtingType", &SetLimited<&Renderer_K::LightingType, 4> },
    { "SetLodTexture", &SetFree<&Renderer_K::LodTextureBias> },
    { "SetMaxAnisotropy", &SetFree<&Renderer_K::MaxAnisotropy> },
    { "SetTExtureFiltering", &SetLimited<&Renderer_K::TextureFilter, 3> },
    { "FitOnObject", &FitOnObject },
    { "DisplayImage", &DisplayImage },
    { "MakeAVI", &MakeAvi },
    { "CloseAVI", &CloseAvi },
    { "StartRenderBench", [] { return true; } },
};

}  // namespace

void Renderer_K::RegisterCommands()
{
    // Without a console there is nowhere to register, and the renderer goes on without commands.
    if (gData.Cons)
        K_RegisterCommands(Commands);
}
