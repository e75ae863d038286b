/*
 * Builds a level as a flat list of nodes and writes it out as a world. A Spot is just an owner and
 * an index into Entries, and each node placed from it appends an entry and notes its index with
 * the parent. Meshes, volumes, splines and animations go into File as soon as they are placed, but
 * nodes stay in Entries. GrowTree nests them only when AddSubLevel or Save needs the tree, so a
 * sub-level must be complete before it is handed over.
 */
#include "Craft/Level.h"

#include "Scene/Node_K.h"
#include "Writer/Light.h"

namespace {

constexpr char SubRoot[] = "SUB_ROOT";  ///< what the game adds hangs there, and is lit as that node is

}  // namespace

Spot Spot::Mark(const std::string& name, const Vec3f& place, float heading) const
{
    // Taken before the push, the count of entries is the index that the new one will have.
    const Spot son(Owner, Owner->Entries.size());
    Owner->Entries[Index].Sons.push_back(son.Index);
    Owner->Entries.push_back(
        { { .Name = Owner->MakeName("NODE"), .Position = place, .Rotation = Quat::SetAxisAngle(heading, K_UpAxis), .OwnName = name } });
    return son;
}

Spot Spot::Put(const std::string& object, const Vec3f& place, float heading) const
{
    const Spot son = Mark(object, place, heading);
    son->Object    = object;
    son->Flags     = Owner->GetNodeFlags(object);
    return son;
}

Spot Spot::Build(const Shape& shape, const Vec3f& place, float heading) const
{
    const std::string name = Owner->MakeName("MESH");
    writer::AddMesh(Owner->File, name, shape.Mesh);
    return Put(name, place, heading);
}

Spot Spot::PutVolume(const writer::CollisionVolume& volume, const Vec3f& place, float heading) const
{
    const std::string name = Owner->MakeName("VOLUME");
    writer::AddCollisionVolume(Owner->File, name, volume);
    return Put(name, place, heading);
}

Spot Spot::PutVolume(const std::string& agentClass, const Vec3f& place, const Vec3f& size, float heading) const
{
    // The box is raised by half its height to stand on the place: a size of 2, 4, 2 gives a middle
    // at height 2 and half sizes of 1, 2, 1.
    return PutVolume({ .Boxes = { { { 0, size.y / 2, 0 }, size / 2 } }, .Id = agentClass }, place, heading);
}

Spot Spot::PutSpline(const std::vector<Vec3f>& points) const
{
    const std::string name = Owner->MakeName("SPLINE");
    // The engine walks a single curve by its parameter. Made smooth, it would creep at its ends, and who follows it
    // would find the point that leads him behind his back.
    if (points.size() == 2)
        writer::AddHangingSpline(Owner->File, name, points[0], points[1], 0);
    else
        writer::AddSpline(Owner->File, name, points);
    return Put(name, {});
}

Spot Spot::Named(const std::string& name) const
{
    (*this)->OwnName = name;
    return *this;
}

Spot Spot::Define(const std::string& keys) const
{
    std::string& text = (*this)->UserDefine;
    // A semicolon goes only between two texts that aren't empty: "a", then "", then "b" give
    // "a;b".
    text += (text.empty() || keys.empty() ? "" : ";") + keys;
    return *this;
}

std::string Spot::Animate(writer::AnimFrame animation) const
{
    animation.Node = (*this)->Name;
    Owner->World.Anims.push_back(Owner->MakeName("MOTION"));
    writer::AddAnimFrame(Owner->File, Owner->World.Anims.back(), animation);
    return Owner->World.Anims.back();
}

writer::Node* Spot::operator->() const
{
    // Entries is a deque, so nodes added at its end later don't move this one.
    return &Owner->Entries[Index].Node;
}

Level::Level(std::string name) : Spot(this, 0), Name(std::move(name))
{
    // The level is itself the Spot of index 0, so this entry has to be the first one.
    Entries.push_back({ { .Name = MakeName("DAY") } });
    Mark("", {})->Name = SubRoot;
    World.Room         = { { -32, -32, -32 }, { 32, 32, 32 } };
}

Spot Level::Find(const std::string& name)
{
    // Names may repeat; the one placed first is found.
    const auto found = std::ranges::find(Entries, name, [](const Entry& entry) { return entry.Node.OwnName; });
    return { this, static_cast<size_t>(found - Entries.begin()) };
}

void Level::StartAt(const Vec3f& place, float heading, const std::string& arrival)
{
    const std::string suffix = arrival.empty() ? "" : "_" + arrival;
    // The other places are sons of this one, so they turn with its heading.
    const Spot        start  = Mark("Plot1" + suffix, place, heading);
    start.Mark("Plot2" + suffix, { -0.4f, 0, 0 });  // to the right, as his view is
    start.Mark("Plot3" + suffix, { 0.4f, 0, 0 });
    start.Mark("Plot4" + suffix, { 0.8f, 0, 0 });
    start.Mark("Start_Base" + suffix, { 0, 0.3f, 3 });
}

void Level::SetSun(const Vec3f& way, const Vec3f& color, const Vec3f& ambient)
{
    const std::string shadows = MakeName("SHADOWS");
    writer::AddLight(File, (*this)->Object = MakeName("SUN"), { Quat::FromTo(K_ForwardAxis, way), color, 1, ambient });
    // Black, it adds no light of its own and is there for the shadows. It is placed 40 units back
    // against the sun's way.
    writer::AddOmni(File, shadows, { .Color = {}, .FadeStart = 80, .Range = 90, .CastsShadows = true });
    Put(shadows, way * -40);
}

void Level::Declare(std::string line)
{
    for (size_t at; (at = line.find('%')) != std::string::npos;)
        line.replace(at, 1, Name);
    Script += line + "\n";
}

writer::Node Level::GrowTree(size_t index) const
{
    writer::Node node = Entries[index].Node;
    for (const size_t son : Entries[index].Sons)
        node.Sons.push_back(GrowTree(son));
    return node;
}

void Level::AddSubLevel(Level& part, int id)
{
    constexpr int loadedOnRequest = 2;

    writer::Node tree = part.GrowTree(0);
    // Save and AddSubLevel start from the same root, but this level has a node of that name
    // already, so the part's own is dropped.
    std::erase_if(tree.Sons, [](const writer::Node& son) { return son.Name == SubRoot; });
    const std::string name = "WORLD\\" + part.Name;
    // This has to precede the next line, which hands over the part's file with the sub-world in
    // it.
    writer::AddSubWorld(part.File, name, { .Items = { { (*this)->Name, tree } }, .Anims = part.World.Anims });
    AddFile("WORLD/" + part.Name + ".DPC").File = part.File;
    World.SubLevels.push_back({ .Name = name, .Id = id, .Kind = loadedOnRequest });
}

bool Level::Save(const std::string& folder)
{
    // A root without an object means that SetSun wasn't called. It must happen before the tree is
    // grown, or the shadows' node would be left out.
    if ((*this)->Object.empty())
        SetSun({ 0.45f, -0.75f, 0.55f }, { 0.80f, 0.73f, 0.60f }, { 0.35f, 0.39f, 0.46f });
    World.Nodes   = { { .Name = MakeName("AIR"), .Object = Haze, .Sons = { GrowTree(0) } } };
    World.Library = AddLibraries(Name);
    writer::AddWorld(File, Name, World);

    const std::string path = folder + "/WORLD/" + Name;
    // The first write that fails ends the chain, and the files after it aren't written.
    return File.Save(path + ".DPC") && writer::SaveFile(path + ".TSC", std::as_bytes(std::span(Script)))
        && std::ranges::all_of(Files, [&](const auto& file) { return file.second.File.Save(folder + "/" + file.first); });
}
