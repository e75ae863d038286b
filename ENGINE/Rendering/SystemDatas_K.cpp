/*
 * Makes the materials, textures and lights that the engine needs of its own, and searches the
 * lists of libraries by name. The constructor makes the objects first and shapes the materials
 * only if they are all there, since a program may lack their classes. The searches walk a list
 * from its start and take the first hit, so the order of loading decides between equal names. Two
 * further objects are made only when first asked for. Handles kept here are reported in MarkUsed,
 * so a new member that holds one belongs there too.
 */
#include "Rendering/SystemDatas_K.h"

#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/Bitmap_K.h"
#include "Rendering/Fonts_K.h"
#include "Rendering/MaterialAnim_K.h"
#include "Rendering/MaterialManager_K.h"
#include "Rendering/MaterialObj_K.h"
#include "Rendering/Material_K.h"
#include "Scene/GameObj_K.h"
#include "Scene/Lights/LightData_K.h"

#include <algorithm>

namespace {

template <class T>
T* Get(Handle_K handle)
{
    // The cast isn't checked, so the caller must know that the list holds this class. A handle
    // without an object gives null, which callers test for.
    return static_cast<T*>(handle.GetObject());
}

/// Null when the program has no such class: an engine without a picture has no materials.
template <class T>
HandleTo<T> Make(const char* className, const char* name)
{
    return HandleTo<T>(gData.ClassMgr->NewResourceObject(K_NameCrc(className), K_NameCrc(name)));
}

HandleTo<Bitmap_K> MakeTexture(const char* name, int size, const Vec4f& color)
{
    const auto texture = Make<Bitmap_K>("Bitmap_K", name);
    // Without the class there is no texture to fill, and the null handle goes back to the caller
    // as it is.
    if (texture) {
        texture->Create(size, size, PixelFormat::A1R5G5B5);
        texture->Fill(color);
        texture->Flags = BitmapFlag::RunTime;
        texture->Kind  = Transparency::None;
    }
    return texture;
}

void Remove(DynArray_K<Handle_K>& library, Handle_K handle)
{
    // Takes out the first match only, and does nothing for a handle that isn't in the list.
    if (const auto found = std::find(library.begin(), library.end(), handle); found != library.end())
        library.Remove(static_cast<int>(found - library.begin()));
}

}  // namespace

// ---- Made by the engine itself -------------------------------------------------------------------

SystemDatas_K::SystemDatas_K()
{
    // The rows hold references to the members, so the loop below fills the members themselves and
    // the check further down reads them again.
    const struct {
        HandleTo<Material_K>& Material;
        const char*           Name;
    } materials[] = {
        { DefaultMaterial, "DefaultMaterial" },
        { BloomMaterial, "BloomMaterial" },
        { StencilMaterial, "StencilMaterial" },
        { SonarMaterial, "SonarMaterial" },
        { RadialMBlurMaterial, "RadialMBlurMaterial" },
        { FlashMaterial, "FlashMaterial" },
        { BlackMaterial, "BlackMaterial" },
        { OverdrawMaterial, "OverdrawMaterial" },
    };
    DefaultMaterialAnim = Make<MaterialAnim_K>("MaterialAnim_K", "DefaultMaterialAnim");
    for (const auto& row : materials)
        row.Material = Make<Material_K>("Material_K", row.Name);

    constexpr Vec4f white{ 1, 1, 1, 1 };
    WhiteTexture = MakeTexture("WhiteTexture", 64, white);
    BlackTexture = MakeTexture("BlackTexture", 64, { 0, 0, 0, 0 });
    BloomTexture = MakeTexture("BloomTexture", 32, white);

    // ShapeMaterials uses its materials without testing them, so a single missing one means that
    // none is shaped.
    if (std::all_of(std::begin(materials), std::end(materials), [](const auto& row) { return row.Material.IsValid(); }))
        ShapeMaterials();
    // The animation gets its material before it is registered. Both the animation and the manager
    // may be missing.
    if (DefaultMaterialAnim && gData.MaterialMgr) {
        DefaultMaterialAnim->Material = DefaultMaterial;
        gData.MaterialMgr->RegisterMaterialAnim(DefaultMaterialAnim);
    }

    DefaultLight    = Make<LightData_K>("LightData_K", "DefaultLight");
    SubDefaultLight = Make<LightData_K>("LightData_K", "SubDefaultLight");
    // The loop works on copies of the two handles, which is enough, since it changes the lights
    // they lead to and not the handles.
    for (const HandleTo<LightData_K> light : { DefaultLight, SubDefaultLight }) {
        if (!light)
            continue;
        light->Direction  = { 0, 0, 1 };
        light->LightColor = { 0, 0, 0 };
    }
    // With its light colour black, this ambient 0.3 is the only brightness the second light is
    // given here; the first is given none.
    if (SubDefaultLight)
        SubDefaultLight->Ambient = { 0.3f, 0.3f, 0.3f };
}

// The constructor must have made the textures before this runs, because four of the materials take
// one of them. FlashMaterial is left as it was created.
void SystemDatas_K::ShapeMaterials()
{
    DefaultMaterial->SetTexture(Material_K::Diffuse, WhiteTexture.Get());
    BlackMaterial->SetTexture(Material_K::Diffuse, BlackTexture.Get());

    StencilMaterial->SetType(MaterialType::Stencil);
    StencilMaterial->Flags.Set(MaterialFlag::Additive);
    // Comes after the type and the flag, so that the update finds both in place; the bloom
    // material below keeps the same order.
    StencilMaterial->UpdateRenderFlags();

    BloomMaterial->SetType(MaterialType::Bloom);
    BloomMaterial->Color = { 0.35f, 0.35f, 0.35f, 1 };
    BloomMaterial->UpdateRenderFlags();

    SonarMaterial->SetType(MaterialType::Sonar);
    // Only red, green and blue change: the material's own alpha is read back into the fourth
    // place. The two materials below do the same.
    SonarMaterial->Color        = { 0.5f, 0.5f, 0.5f, SonarMaterial->Color.w };
    SonarMaterial->SecondColor  = { 0.75f, 0.75f, 1 };
    SonarMaterial->EffectParams = { 96, 80, 50, 30 };
    SonarMaterial->SetTexture(Material_K::Diffuse, BloomTexture.Get());

    RadialMBlurMaterial->Color        = { 0.5f, 0.5f, 0.5f, RadialMBlurMaterial->Color.w };
    RadialMBlurMaterial->SecondColor  = { 1, 0.75f, 0.75f };
    RadialMBlurMaterial->EffectParams = { 64, 64, 64, 64 };

    OverdrawMaterial->Color       = { 0, 0, 0, OverdrawMaterial->Color.w };
    OverdrawMaterial->SecondColor = { 0.05f, 0, 0.05f };
    OverdrawMaterial->Flags.Set({ MaterialFlag::Blended, MaterialFlag::Additive });
    OverdrawMaterial->SetTexture(Material_K::Diffuse, WhiteTexture.Get());
}

Material_K* SystemDatas_K::GetTextureDebugMat()
{
    // If the object can't be made, the handle stays null, so this returns null and the next call
    // tries again.
    if (!TextureDebugMat)
        TextureDebugMat = HandleTo<Material_K>(gData.ClassMgr->NewObjectNamed(K_NameCrc("Material_K"), K_NameCrc("TextureDebugMat")));
    return TextureDebugMat.Get();
}

Bitmap_K* SystemDatas_K::GetMemDraw(int size)
{
    // The size counts only in the call that makes the bitmap: after GetMemDraw(256),
    // GetMemDraw(512) still returns the one of 256 by 256.
    if (!MemDraw) {
        MemDraw = HandleTo<Bitmap_K>(gData.ClassMgr->NewObjectNamed(K_NameCrc("Bitmap_K"), K_NameCrc("MemDraw")));
        if (MemDraw) {
            MemDraw->Create(size, size, PixelFormat::BGRA);
            MemDraw->Flags = BitmapFlag::RunTime;
            MemDraw->Kind  = Transparency::Masked;
        }
    }
    return MemDraw.Get();
}

// ---- Libraries -----------------------------------------------------------------------------------

HandleTo<Node_K> SystemDatas_K::FindGameObj(Name_K name, GeometryType type) const
{
    // The node is looked up twice: FindGameObjLib finds the library by asking it for the node, and
    // the same question is then put to that library to get the node itself.
    const HandleTo<GameObj_K> library = FindGameObjLib(name, type);
    return library ? library->FindNode(name, type) : HandleTo<Node_K>();
}

HandleTo<GameObj_K> SystemDatas_K::FindGameObjLib(Name_K name, GeometryType type) const
{
    for (const Library* libraries : { &ObjectLibs, &WorldLibs })
        for (const Handle_K handle : *libraries)
            if (const GameObj_K* library = Get<GameObj_K>(handle); library && library->FindNode(name, type))
                return HandleTo<GameObj_K>(handle);
    return {};
}

bool SystemDatas_K::RemoveGameObj(Name_K name, GeometryType type)
{
    // Stops at the first library that removes an entry, so a later one may still hold the same
    // name and be found from then on. Libraries of worlds aren't searched.
    return std::any_of(ObjectLibs.begin(), ObjectLibs.end(), [&](Handle_K handle) {
        GameObj_K* library = Get<GameObj_K>(handle);
        return library && library->RemoveEntry(name, type);
    });
}

Handle_K SystemDatas_K::FindMaterial(Name_K name) const
{
    for (const Handle_K handle : MaterialLibs)
        if (const MaterialObj_K* library = Get<MaterialObj_K>(handle))
            if (const Handle_K material = library->FindMaterial(name); !material.IsNull())
                return material;
    // Reached only when no library has the name, so a library's material hides one of the same
    // name in the manager. Without a manager the result is null.
    return gData.MaterialMgr ? gData.MaterialMgr->FindMaterial(name) : Handle_K();
}

Material_K* SystemDatas_K::GetMaterial(Name_K name) const
{
    // The name may belong to a material or to an animation, so the object is fetched untyped and
    // its class decides. An animation leads on to its material; any other class, or no object,
    // ends as null.
    BaseObject_K* const found = HandleTo<BaseObject_K>(FindMaterial(name)).Get();
    if (const auto* animation = dynamic_cast<MaterialAnim_K*>(found))
        return animation->Material.Get();
    return dynamic_cast<Material_K*>(found);
}

bool SystemDatas_K::RemoveMaterial(Name_K name)
{
    // As with objects, only the first library that has the entry loses it. What the material
    // manager knows by this name isn't touched.
    return std::any_of(MaterialLibs.begin(), MaterialLibs.end(), [name](Handle_K handle) {
        MaterialObj_K* library = Get<MaterialObj_K>(handle);
        return library && library->RemoveEntry(name);
    });
}

int SystemDatas_K::GetFontIndex(Name_K name) const
{
    for (int i = 0; i < Fonts.GetCount(); ++i)
        if (const Fonts_K* font = GetFont(i); font && font->GetNameId() == name)
            return i;
    return -1;
}

Fonts_K* SystemDatas_K::GetFont(int index) const
{
    // The range is checked before the list is read, so the -1 of GetFontIndex can be passed
    // straight in and gives null.
    return index >= 0 && index < Fonts.GetCount() ? Get<Fonts_K>(Fonts[index]) : nullptr;
}

Handle_K SystemDatas_K::FindSysRtc(Name_K name) const
{
    const auto found = std::find_if(SysRtcs.begin(), SysRtcs.end(), [name](Handle_K handle) {
        const BaseObject_K* cutScene = handle.GetObject();
        // The name is read from the object itself, so an entry without an object can't match.
        return cutScene && cutScene->GetNameId() == name;
    });
    return found != SysRtcs.end() ? *found : Handle_K();
}

void SystemDatas_K::AddWorldLib(HandleTo<GameObj_K> library)
{
    // Nothing here looks for an earlier entry, and RemoveWorldLib takes out one entry a call, so
    // each addition needs its own removal.
    WorldLibs.Add(library);
}

void SystemDatas_K::RemoveWorldLib(HandleTo<GameObj_K> library)
{
    Remove(WorldLibs, library);
}

// ---- Handle checks -------------------------------------------------------------------------------

void SystemDatas_K::MarkUsed()
{
    for (const Library* library : { &WorldLibs, &ObjectLibs, &MaterialLibs, &Fonts, &SysRtcs })
        for (const Handle_K handle : *library)
            gData.ClassMgr->MarkUsedIfUnmarked(handle);
    for (const Handle_K handle :
         std::initializer_list<Handle_K>{ DefaultMaterialAnim, DefaultMaterial, BloomMaterial, StencilMaterial, SonarMaterial,
                                          RadialMBlurMaterial, FlashMaterial, BlackMaterial, OverdrawMaterial, WhiteTexture, BlackTexture,
                                          BloomTexture, DefaultLight, SubDefaultLight, ShadowMaterial, TextureDebugMat, MemDraw })
        gData.ClassMgr->MarkUsedIfUnmarked(handle);
}

void SystemDatas_K::Compact()
{
    // Fonts and SysRtcs are left alone, so font indices handed out earlier aren't moved by this.
    for (Library* library : { &WorldLibs, &ObjectLibs, &MaterialLibs })
        library->Compact();
}
