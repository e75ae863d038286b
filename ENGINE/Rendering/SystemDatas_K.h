#pragma once

#include "Base/DynArray_K.h"
#include "Kernel/Handle_K.h"
#include "Rendering/GeometryType.h"

#include <string_view>

class Bitmap_K;
class Fonts_K;
class GameObj_K;
class LightData_K;
class MaterialAnim_K;
class MaterialObj_K;
class Material_K;
class Node_K;

/// What the engine needs before and beside any level: default materials, textures and lights, and the libraries
/// through which objects, materials, fonts and cut-scenes are found by name. Console commands fill the libraries.
class SystemDatas_K : public EngineAllocated {
public:
    SystemDatas_K();

    // ---- Libraries. Those loaded by command come before those of the worlds. ---------------------

    /// The first object of that name, and of that type unless it is None.
    HandleTo<Node_K> FindGameObj(Name_K name, GeometryType type = GeometryType::None) const;
    /// The library that holds it.
    HandleTo<GameObj_K> FindGameObjLib(Name_K name, GeometryType type = GeometryType::None) const;
    bool                RemoveGameObj(Name_K name, GeometryType type = GeometryType::None);

    /// A material or a material animation; looks among all animations last.
    Handle_K    FindMaterial(Name_K name) const;
    Material_K* GetMaterial(Name_K name) const;  ///< of that name, or the one that an animation of that name changes
    bool        RemoveMaterial(Name_K name);

    int      GetFontIndex(Name_K name) const;  ///< -1: no such font
    Fonts_K* GetFont(int index) const;         ///< null for an index that isn't there
    Handle_K FindSysRtc(Name_K name) const;

    void AddWorldLib(HandleTo<GameObj_K> library);
    void RemoveWorldLib(HandleTo<GameObj_K> library);

    // ---- Made by the engine itself -----------------------------------------------------------------

    HandleTo<MaterialAnim_K> DefaultMaterialAnim;
    HandleTo<Material_K> DefaultMaterial, BloomMaterial, StencilMaterial, SonarMaterial, RadialMBlurMaterial, FlashMaterial, BlackMaterial,
        OverdrawMaterial;
    HandleTo<Bitmap_K>    WhiteTexture, BlackTexture, BloomTexture;
    HandleTo<LightData_K> DefaultLight;  ///< of whatever no light of its world lights
    HandleTo<LightData_K> SubDefaultLight;
    HandleTo<Material_K>  ShadowMaterial;  ///< of the library animation "SHADOW"; null without one

    // Made when they are first asked for.
    Material_K* GetTextureDebugMat();
    Bitmap_K*   GetMemDraw(int size);  ///< a square; later sizes change nothing

    void MarkUsed();  ///< the handle manager's mark pass
    void Compact();

    /// "LoadObjectLib", "LoadMaterialLib", "LoadFOnt", "LoadSysRtc" and their opposites.
    static void RegisterCommands();

private:
    using Library = DynArray_K<Handle_K>;
    struct LibraryKind;

    void ShapeMaterials();
    bool FindShadow();

    Library              WorldLibs;     ///< GameObj_K
    Library              ObjectLibs;    ///< GameObj_K
    Library              MaterialLibs;  ///< MaterialObj_K
    Library              Fonts;
    Library              SysRtcs;
    HandleTo<Material_K> TextureDebugMat;
    HandleTo<Bitmap_K>   MemDraw;
};
