/*
 * Checks two duties of the material manager inside a full test engine: advancing registered
 * animations, and creating the object behind a material's effect type, here a water surface. The
 * first test registers animations and watches their Time through updates, pause, reset and
 * collection. The second has the water write its samples to a vertex buffer and reads them back.
 */
#include "Rendering/MaterialManager_K.h"

#include "Kernel/ClassManager_K.h"
#include "Rendering/MaterialAnim_K.h"
#include "Rendering/Renderer_K.h"
#include "Rendering/VertexBuffer_K.h"
#include "Rendering/WaterHeightMap_K.h"
#include "TestEngine.h"

#include <gtest/gtest.h>

TEST(MaterialManager_K, AdvancesWhatRunsByItself)
{
    TestEngine         engine;
    MaterialManager_K& manager = *gData.MaterialMgr;
    const auto         add     = [&](FlagSet<MaterialAnimFlag> flags) {
        MaterialAnim_K* const anim = gData.ClassMgr->New<MaterialAnim_K>("MaterialAnim_K").Get();
        anim->Length               = 10;
        anim->Flags                = flags | MaterialAnimFlag::AutoStart;
        // Registered twice on purpose: the second call must not make the animation run at double
        // speed.
        manager.RegisterMaterialAnim(HandleTo<MaterialAnim_K>(anim));
        manager.RegisterMaterialAnim(HandleTo<MaterialAnim_K>(anim));
        anim->Play();
        return anim;
    };
    MaterialAnim_K* const runs = add({});
    // Enough to show that the manager has no small fixed limit, and that runs, registered before
    // them, is still advanced.
    MaterialAnim_K*       many[1100];
    for (MaterialAnim_K*& anim : many)
        anim = add({});
    MaterialAnim_K* const driven = add(MaterialAnimFlag::NotUpdated);
    manager.UpdateMaterialAnims(1);
    EXPECT_FLOAT_EQ(runs->Time, 1);  // once, though registered twice
    // It is registered and playing, but this flag keeps the manager from advancing it.
    EXPECT_FLOAT_EQ(driven->Time, 0);
    EXPECT_TRUE(std::ranges::all_of(many, [](const MaterialAnim_K* anim) { return anim->Time == 1; }));
    manager.Paused = true;
    manager.UpdateMaterialAnims(1);
    EXPECT_FLOAT_EQ(runs->Time, 1);
    // A reset works even while the manager is paused.
    manager.ResetMaterialAnims();
    EXPECT_FLOAT_EQ(runs->Time, 0);
    manager.Paused = false;

    const Handle_K handle = runs->GetHandle();
    // Collects the animations, so the raw pointers above must not be used from here on.
    gData.ClassMgr->CheckHandles();  // nobody holds it, the manager neither
    EXPECT_FALSE(handle.IsValid());
    // Nothing is checked after this call; it has to get past entries whose animations are gone.
    // Paused was cleared above so that it does go through them.
    manager.UpdateMaterialAnims(1);
}

TEST(WaterHeightMap_K, RepeatsWithoutASeam)
{
    TestEngine engine;
    EXPECT_EQ(gData.MaterialMgr->CreateTypeObject(6), nullptr);
    const std::unique_ptr<MaterialUser_K> user(gData.MaterialMgr->CreateTypeObject(7));
    auto* const                           water = dynamic_cast<WaterHeightMap_K*>(user.get());
    ASSERT_NE(water, nullptr);

    Material_K material;
    material.EffectParams = { 2, 1, 0, 0 };
    material.EffectVector = { 0, 0, 0.1f };
    water->Update(material);
    VertexBuffer_K* const written = water->GetCurrentBuffer();
    water->Update(material);
    // The second call in the same frame keeps the buffer. Only a new FrameCounter, as below, makes
    // the water move on to another one.
    EXPECT_EQ(water->GetCurrentBuffer(), written);  // once a frame

    constexpr int     side    = WaterHeightMap_K::Side;
    const auto* const samples = reinterpret_cast<const WaterHeightMap_K::Sample*>(written->Lock());
    float             highest = 0;
    for (int i = 0; i < side; ++i) {
        // The first and last sample of each row must agree, and likewise the first and last row,
        // so that copies laid side by side meet.
        EXPECT_EQ(samples[i * side].Height, samples[i * side + side - 1].Height);
        EXPECT_TRUE(samples[i].Normal.IsEqual(samples[(side - 1) * side + i].Normal));
        highest = std::max(highest, std::abs(samples[i].Height));
    }
    // Without this, a flat surface would pass the checks above.
    EXPECT_GT(highest, 0);

    ++gData.FrameCounter;
    // With 0 here the waves vanish, so the normal points straight up.
    material.EffectParams[0] = 0;
    water->Update(material);
    EXPECT_NE(water->GetCurrentBuffer(), written);
    const auto* const flat = reinterpret_cast<const WaterHeightMap_K::Sample*>(water->GetCurrentBuffer()->Lock());
    EXPECT_TRUE(flat[40].Normal.IsEqual(K_UpAxis));
}
