#pragma once

#include "Base/BnkDynArray_K.h"
#include "LIBPC_Common/Renderer/ObjConstant_K.h"

#include <algorithm>
#include <array>

class Material_K;
struct PShaderDecl_K;

/// The blocks that the next draw uses, one for each kind. Packets keep a copy.
struct CurrentBlocks {
    std::array<ObjConstant_K*, ConstantKindCount> Blocks{};
    int                                           LightCount = 0;  ///< lamps that reach the object
};

/// All constants of the renderer: pools of blocks that live for one view, the current ones, and what pixel shaders
/// derive from them.
class ConstantSet_K {
public:
    /// Begins a view: the blocks of the last one are gone, and light, fog and defaults have plain ones.
    void ResetViewConstants(float dt);

    /// A new block of a pooled kind (up to VizQueryCst), good until the view ends. It becomes the current one.
    ObjConstant_K& AcquireConstant(int kind);
    template <class T>
    T& Acquire(ConstantKind kind)
    {
        return static_cast<T&>(AcquireConstant(kind));
    }

    /// Makes these values current. A current block that holds them already stays, and costs nothing more.
    template <class T>
    void Use(ConstantKind kind, const typename T::Contents& values)
    {
        using Contents = typename T::Contents;
        // Float by float: values that were written a moment ago can't be read in larger pieces without a wait.
        const auto* const wanted = reinterpret_cast<const float*>(&values);
        const T* const    now    = Get<T>(kind);
        if (!now
            || !std::equal(wanted, wanted + sizeof values / sizeof(float),
                           reinterpret_cast<const float*>(static_cast<const Contents*>(now))))
            static_cast<Contents&>(Acquire<T>(kind)) = values;
    }

    /// Makes the block of a material current. Materials change between frames only: a view fills one block for each.
    void UseMaterial(const Material_K& material);

    void SetCurrentConstant(int kind, ObjConstant_K* block) { Current.Blocks[kind] = block; }
    template <class T>
    T* Get(ConstantKind kind) const
    {
        return static_cast<T*>(Current.Blocks[kind]);
    }
    /// Leaves the kind's registers to it: no other kind that begins there stays current.
    void ClaimRegisters(int kind);

    void UploadChangedConstants(platform::GraphicsDevice& device);
    /// A primitive's own block, which is current for nobody.
    void UploadOwn(platform::GraphicsDevice& device, ObjConstant_K& block);
    /// Before each draw: what the pixel shader reads, then what changed for the vertex shader.
    void UploadPixelConstants(platform::GraphicsDevice& device, const PShaderDecl_K& shader);

    CurrentBlocks    Current;
    OmniConstant_K   NoLight;  ///< shines on nothing
    SubjectRegisters Subject;  ///< of the view

private:
    void  Forget(int kind);
    Vec4f GetFeetInObject() const;

    /// Materials of this view with their blocks, those that were used last. A material's place follows from its address.
    struct KnownMaterial {
        const Material_K* Material = nullptr;
        MtlConstant_K*    Block    = nullptr;
    };
    std::array<KnownMaterial, 256> KnownMaterials{};

    std::array<ObjConstant_K*, ConstantKindCount> Uploaded{};
    Vec4f                                         Clock;  ///< seconds that the view began at, and those since the last frame

    BnkDynArray_K<ViewportConstant_K>       Viewports;
    BnkDynArray_K<ScatterConstant_K>        Scatters;
    BnkDynArray_K<GroundConstant_K>         Grounds;
    BnkDynArray_K<MatConstant_K>            Matrices;
    BnkDynArray_K<WorldConstant_K>          Worlds;
    BnkDynArray_K<MtlConstant_K>            Materials;
    BnkDynArray_K<LightConstant_K>          Lights;
    BnkDynArray_K<FogConstant_K>            Fogs;
    BnkDynArray_K<OmniConstant_K>           Omnis;
    BnkDynArray_K<DefaultConstant_K>        Defaults;
    BnkDynArray_K<VolumeConstant_K>         Volumes;
    BnkDynArray_K<ParticleConstant_K>       Particles;
    BnkDynArray_K<BlendMatPacket_K>         Palettes;
    BnkDynArray_K<MorphConstant_K>          Morphs;
    BnkDynArray_K<WaterHeightMapConstant_K> Waters;
    BnkDynArray_K<VizQueryConstant_K>       Queries;
};
