/*
 * Turns shapes and figures into named resources of one bigfile. Props and figures each write their
 * mesh or skin and, if wanted, a shadow, then meet in AddLod, which adds the traits and sounds and
 * ties the parts together by name. Offers collect until AddLibraries writes them out, so what is
 * offered after that call is left out. A figure has to be added before it is offered, because the
 * flags of its node depend on it.
 */
#include "Craft/Bundle.h"

#include "Scene/Node_K.h"
#include "Writer/Material.h"
#include "Writer/MaterialAnim.h"
#include "Writer/World.h"

void Figure::AddRigid(const Shape& shape, const std::string& bone)
{
    for (const writer::Mesh::Part& solid : shape.Mesh.Parts) {
        // The count of parts so far keeps names apart, also across calls: with two parts there,
        // the next one ends in "_2". Each part gets all vertices of the shape, so its indices hold
        // as they are.
        writer::Skin::Part part{ bone + "_" + std::to_string(Skin.Parts.size()), solid.Material, {}, solid.Indices };
        for (const writer::MeshVertex& vertex : shape.Mesh.Vertices)
            part.Vertices.push_back({ vertex, { Skeleton.FindBone(bone) } });
        Skin.Parts.push_back(part);
    }
}

Shape MakeCaster(Shape shape)
{
    constexpr float slimness = 0.9f, lowness = 0.96f;

    for (writer::MeshVertex& vertex : shape.Mesh.Vertices) {
        const Vec3f& whole = vertex.Position;
        // Shrinks towards the origin, so a foot at height 0 stays on the ground: (0.5, 1, 0)
        // becomes (0.45, 0.96, 0).
        vertex.Position    = { slimness * whole.x, lowness * whole.y, slimness * whole.z };
    }
    return shape;
}

void Bundle::AddProp(const std::string& name, const Shape& shape, const Traits& traits, const Shape& caster)
{
    writer::Lod lod{ .Levels = { name + "_MESH" }, .Room = shape.Mesh.GetBounds() };
    writer::AddMesh(File, lod.Levels[0], shape.Mesh);
    if (traits.CastsShadow) {
        lod.Shadow = name + "_SHADOW";
        writer::AddShadowMesh(File, lod.Shadow, caster.Mesh);
    }
    AddLod(name, lod, traits);
}

void Bundle::AddFigure(const std::string& name, const Figure& figure, const Traits& traits)
{
    writer::Lod lod{ .Levels = { name + "_SKIN" }, .Room = figure.Skin.GetBounds(), .Skeleton = name + "_SKIN_DATA" };
    writer::AddSkin(File, lod.Levels[0], figure.Skin, figure.Skeleton);
    if (traits.CastsShadow) {
        lod.Shadow = name + "_SHADOW";
        writer::AddShadowSkin(File, lod.Shadow, figure.Caster.Parts.empty() ? figure.Skin : figure.Caster, figure.Skeleton);
    }
    // The assignment yields the name that is passed on, so the LOD and the resource can't
    // disagree.
    for (const auto& [number, animation] : figure.Animations)
        writer::AddAnimation(File, lod.Animations[number] = name + "_ANIM" + std::to_string(number), animation);
    Figures.insert(name);
    AddLod(name, lod, traits);
}

void Bundle::AddLod(const std::string& name, writer::Lod lod, const Traits& traits)
{
    lod.Spheres    = traits.Spheres;
    lod.Boxes      = traits.Boxes;
    lod.UserDefine = traits.Defines;
    if (!traits.Room.IsEmpty())
        lod.Room = traits.Room;
    lod.FarFadeStart = traits.FadesFrom;
    for (const auto& [number, sound] : traits.Sounds)
        writer::AddSound(File, lod.Sounds[number] = name + "_SOUND" + std::to_string(number), sound);
    writer::AddLod(File, name, lod);
}

std::string Bundle::AddSprite(const std::string& name, const writer::Bitmap& picture, FlagSet<MaterialFlag> flags)
{
    // A name that is known already leaves the first picture and flags in place; the new ones are
    // ignored.
    if (IsFirst(name)) {
        flags.Set({ MaterialFlag::Default, MaterialFlag::ClampU, MaterialFlag::ClampV });
        writer::AddBitmap(File, name + "_PICTURE", picture);
        writer::AddMaterial(File, name + "_MATERIAL", { .Flags = flags.ToWord(), .Diffuse = name + "_PICTURE" });
        writer::AddMaterialAnim(File, name, { .Material = name + "_MATERIAL" });
    }
    return name;
}

void Bundle::Offer(const std::string& object, const std::string& defines)
{
    const std::string entry = object + "_ENTRY";
    // A second offer is dropped, even with other defines.
    if (!IsFirst(entry))
        return;
    writer::AddNodes(File, { .Name = entry, .Object = object, .UserDefine = defines, .Flags = GetNodeFlags(object), .OwnName = object });
    Objects.push_back(entry);
}

std::string Bundle::AddLibraries(const std::string& name)
{
    const std::string objects = "DB:>GAMEOBJ>" + name + ".TGAMEOBJ";
    writer::AddLibrary(File, objects, Objects).SetObjectName(name);
    if (!Materials.empty())
        writer::AddMaterialLibrary(File, "DB:>" + name + ".TBITMAP", Materials);
    return objects;
}

uint32_t Bundle::GetNodeFlags(const std::string& object) const
{
    FlagSet<NodeFlag> flags = NodeFlag::InQueries;
    flags.Put(NodeFlag::Animated, Figures.contains(object));
    return flags.ToWord();
}
