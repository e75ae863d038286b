#pragma once

#include "LIBPC_Common/WinMain.h"
#include "Run/EngineClasses_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/Particles/ParticlesManager_K.h"
#include "Scene/WorldManager_K.h"
#include "Scene/World_K.h"
#include "TestScreen.h"
#include "platform/Image.h"

#include <cstdlib>
#include <fstream>

/// A square that faces a camera that looks along z, lit by nothing.
class TestWall : public Object_K {
public:
    TestWall() : Object_K(GeometryType::Mesh) { Flags.Clear(ObjectFlag::CulledByBox); }
    void Prepare(DrawContext_K& context, ObjectDatas_K*) override
    {
        auto& renderer = static_cast<D3D_Renderer_K&>(*gData.MainRdr);
        if (TakesLight)
            renderer.SetObjectLighting(context, { Color.x, Color.y, Color.z, 1 });
        else
            renderer.SetObjectLight({ .Ambient = { 1, 1, 1 }, .Color = { Color.x * 2, Color.y * 2, Color.z * 2, 1 }, .Hides = Hides });
        renderer.SetWorld(context.Node->GetWorldMatrix(), &context.Node->GetInvWorldMatrix());
        renderer.SetPacketLayer(OpaqueLayer);
        renderer.SetRenderFlags(OpaqueState);
        renderer.SetDefaultMaterial();
        renderer.AddPacket(Shape, ShaderTable_K::NormalPass);
    }
    Vec3f           Color;
    RenderPrimitive Shape;
    float           Hides      = 0;      ///< the camera's subject
    bool            TakesLight = false;  ///< that of its place, as things from files do
};

/// A world on the screen. The camera stands at the origin and looks along z, as far as 50 units; x lies to its left.
class TestStage : public TestScreen {
public:
    explicit TestStage(int width = Width, int height = Height) : TestScreen(width, height)
    {
        gData.WorldMgr     = &Worlds;
        gData.ParticlesMgr = &Particles;
        K_RegisterEngineClasses();
        WinRegisterPcClasses();
        RegisterClass<TestWall>("TestWall", "Object_K");
        Renderer->Flags.Clear(RenderFlag::Glow);

        World = Keep<World_K>("World_K");
        World->DisplayGrid.Init(16, 16, { -128, -128 }, { 128, 128 });
        World->CollisionGrid.Init(16, 16, { -128, -128 }, { 128, 128 });
        World->Root = New<Node_K>("Node_K").Get();
        Worlds.AddWorld(*World);

        CameraNode = AddNode({});
        Camera     = New<Camera_K>("Camera_K").Get();
        Camera->SetTarget({ 0, 0, 10 });
        Camera->SetFar(50);
        CameraNode->Object = Camera;
        Viewport_K& view   = Renderer->GetViewport(0);
        view.SetWorld(HandleTo<World_K>(World));
        view.SetCamera(HandleTo<Node_K>(CameraNode));
    }
    ~TestStage() override
    {
        Renderer->GetViewport(0).SetCamera({});
        gData.WorldMgr = nullptr;  // holds the worlds
        Roots.clear();
        CheckHandles();
        gData.ParticlesMgr = nullptr;
    }

    template <class T>
    T* Keep(const char* className)
    {
        const HandleTo<T> object = New<T>(className);
        Roots.push_back(object);
        return object.Get();
    }

    Node_K* AddNode(const Vec3f& place, Object_K* object = nullptr)
    {
        Node_K* const node = New<Node_K>("Node_K").Get();
        node->SetPosition(place);
        node->Object = object;
        World->GetRoot()->AddSon(*node, false, true);
        return node;
    }

    Node_K* AddWall(const Vec3f& place, float halfSize, const Vec3f& color)
    {
        auto* const wall = Keep<TestWall>("TestWall");
        wall->BSphere    = { 0, 0, 0, halfSize * 1.5f };
        wall->Color      = color;
        wall->Shape      = MakeSurface(1, [=](float u, float v, Vec3f& normal) {
            normal = { 0, 0, -1 };
            return Vec3f{ 1 - 2 * u, 1 - 2 * v, 0 } * halfSize;  // x runs to the left, seen from here
        });
        return AddNode(place, wall);
    }

    /// A frame of the world.
    void Draw(float dt = 1 / 60.0f)
    {
        Renderer->BeginRender();
        World->Update(dt);
        Renderer->GetViewport(0).UpdateProjection();
        Renderer->Draw(dt);
        Renderer->EndRender(dt);
    }
    /// Writes the last frame as a picture into the folder that SHOW names, for people who want to see what a test draws.
    void Show(const std::string& name)
    {
        const char* const folder = std::getenv("SHOW");
        if (!folder)
            return;
        Renderer_K::Picture picture;
        Renderer->ReadBackBuffer(picture, false);
        const platform::Image image{
            platform::TextureFormat::X8R8G8B8, picture.Width, picture.Height, { { picture.Pixels.begin(), picture.Pixels.end() } }
        };
        const std::vector<std::byte> file = platform::WriteImage(image, ".png");
        std::ofstream(folder + ("/" + name + ".png"), std::ios::binary)
            .write(reinterpret_cast<const char*>(file.data()), static_cast<std::streamsize>(file.size()));
    }

    /// A material of that colour, as things from files have it.
    MaterialAnim_K* MakePaint(const Vec3f& color, int type = 0)
    {
        auto* const anim      = Keep<MaterialAnim_K>("MaterialAnim_K");
        anim->Material        = &MakeMaterial(color, type);
        anim->Material->Scale = { 1, 1 };
        return anim;
    }

    WorldManager_K     Worlds;
    ParticlesManager_K Particles;
    World_K*           World      = nullptr;
    Node_K*            CameraNode = nullptr;
    Camera_K*          Camera     = nullptr;
};
