/*
 * Turns a character's parts, skeleton and morphs into the records of a BigFile. Triangles are
 * first grouped into draws that share at most seven bones, then each draw gets its own vertices,
 * whose bone numbers count within that draw. AddSkin writes the skeleton first, then draws the
 * parts and hands them to AddSkinBody, which writes a mesh for each part and the skin record that
 * ties them together. AddShadowSkin takes the same road with closed triangles and a smaller
 * vertex, but writes no skeleton. The list of drawn parts runs in step with the skin's parts:
 * entry i of one belongs to entry i of the other.
 */
#include "Writer/Skin.h"

#include "Base/Assert_K.h"
#include "Writer/Drawing.h"

#include <algorithm>
#include <map>

namespace writer {

namespace {

constexpr uint32_t SkinFlags = 0x1FFE30;
constexpr uint16_t SkinType  = 3;
constexpr size_t   DrawBones = 7;   ///< that one draw call knows
constexpr int      NoMore    = -1;  ///< in its list: as before

/// Triangles that are drawn together, and the bones that they need.
struct BoneDraw {
    // Places in Skeleton::Bones, each once and at most DrawBones of them. A bone's position in
    // this list is the number that the drawn vertices carry, so the order must not change once
    // vertices are made.
    std::vector<int>      Bones;
    std::vector<uint32_t> Corners;  ///< vertices of the skin
};

// Only slots with a share above 0 count, so the bone number in an unused slot doesn't matter here.
// Corners that follow {0, 1}, {1, 2} and {2} give 0, 1, 2.
std::vector<int> GetBonesOf(const std::vector<SkinVertex>& vertices, std::span<const uint32_t> corners)
{
    std::vector<int> bones;
    for (const uint32_t corner : corners)
        for (size_t i = 0; i < 4; ++i) {
            const int bone = vertices[corner].Bones[i];
            if (vertices[corner].Shares[i] > 0 && std::ranges::find(bones, bone) == bones.end())
                bones.push_back(bone);
        }
    // Three corners with four slots each could name twelve bones. A triangle can't be divided, and
    // SplitByBones puts one that fits nowhere into a new draw without counting again, so the limit
    // has to hold here.
    K_Assert(bones.size() <= DrawBones, "a triangle follows more bones than a draw call knows");
    return bones;
}

/// Each triangle goes where it brings the fewest new bones.
std::vector<BoneDraw> SplitByBones(const std::vector<SkinVertex>& vertices, const std::vector<uint32_t>& indices)
{
    std::vector<BoneDraw> draws;
    // One or two indices left over at the end make no triangle and are passed over.
    for (size_t i = 0; i + 2 < indices.size(); i += 3) {
        const std::span<const uint32_t> corners  = std::span(indices).subspan(i, 3);
        const std::vector<int>          bones    = GetBonesOf(vertices, corners);
        const auto                      countNew = [&](const BoneDraw& draw) {
            return static_cast<size_t>(
                std::ranges::count_if(bones, [&](int bone) { return std::ranges::find(draw.Bones, bone) == draw.Bones.end(); }));
        };
        BoneDraw* best = nullptr;
        for (BoneDraw& draw : draws) {
            // With the bones 2, 3 and 4, a draw that has {0, 1, 2, 3, 5, 6} would grow to seven
            // and still fits. One that has {2, 3} also needs a single new bone; on such a tie the
            // earlier draw wins, as the comparison is strict.
            if (draw.Bones.size() + countNew(draw) <= DrawBones && (!best || countNew(draw) < countNew(*best)))
                best = &draw;
        }
        // There is no draw yet, or each one would pass the limit.
        if (!best)
            best = &draws.emplace_back();
        for (const int bone : bones) {
            if (std::ranges::find(best->Bones, bone) == best->Bones.end())
                best->Bones.push_back(bone);
        }
        best->Corners.insert(best->Corners.end(), corners.begin(), corners.end());
    }
    return draws;
}

/// A vertex's bones as numbers within a draw call.
std::array<float, 4> GetPlacesOf(const SkinVertex& vertex, const BoneDraw& draw)
{
    // For a draw with the bones {4, 9, 2}, a vertex that follows bone 2 gets place 2. Unused slots
    // stay at 0; their bone may be absent from the draw, and searching for it would give a number
    // past the end of the list.
    std::array<float, 4> places{};
    for (size_t i = 0; i < 4; ++i) {
        if (vertex.Shares[i] > 0)
            places[i] = static_cast<float>(std::ranges::find(draw.Bones, vertex.Bones[i]) - draw.Bones.begin());
    }
    return places;
}

// Draws[k] holds the bones for Drawn.Primitives[k], since MakeDrawing adds one primitive for each
// draw in the same order.
struct DrawnPart {
    Drawing               Drawn;
    std::vector<BoneDraw> Draws;  ///< one for each primitive
};

/// Each draw call has its own vertices, since they number the bones that it knows.
template <class AddVertex>
DrawnPart MakeDrawing(uint16_t kind, uint16_t stride, const std::vector<SkinVertex>& vertices, const std::vector<uint32_t>& indices,
                      AddVertex&& addVertex)
{
    DrawnPart part{ { kind, stride, {}, {}, {} }, SplitByBones(vertices, indices) };
    for (const BoneDraw& draw : part.Draws) {
        Drawing::Primitive&          primitive = part.Drawn.Primitives.emplace_back();
        // From a vertex of the skin to its place in the buffer. It starts empty for each draw: a
        // vertex that two draws share is stored twice, because its bones may have other numbers in
        // each.
        std::map<uint32_t, uint16_t> added;
        for (const uint32_t corner : draw.Corners) {
            // The place is worked out from the buffer's size before the vertex is added: 120 bytes
            // at a stride of 60 make it number 2. So addVertex must append exactly one stride, or
            // all later indices are off.
            const auto [place, isNew] = added.try_emplace(corner, static_cast<uint16_t>(part.Drawn.Vertices.GetSize() / stride));
            if (isNew)
                addVertex(part.Drawn, corner, GetPlacesOf(vertices[corner], draw));
            primitive.Indices.push_back(place->second);
        }
    }
    // All draws of a part share one buffer, so the limit is for their sum, copies included. Beyond
    // it the 16-bit indices above would have wrapped around.
    K_Assert(part.Drawn.Vertices.GetSize() / stride <= 0xFFFF, "too many vertices for one part");
    return part;
}

// Chooses between two vertex layouts. Without morphs, texture coordinates, bones and shares are
// floats and take 8 + 16 + 16 bytes; with morphs they are packed into 4 + 4 + 4. Both strides
// leave 20 bytes for the head. A change to what is added here needs the same change to the stride.
DrawnPart DrawPart(const Skin::Part& part)
{
    constexpr uint16_t plainStride = 60, morphStride = 32;
    const bool         morphs = !part.Morphs.empty();
    return MakeDrawing(morphs ? MorphSkin4Kind : Skin4Kind, morphs ? morphStride : plainStride, part.Vertices, part.Indices,
                       [&](Drawing& drawn, uint32_t corner, const std::array<float, 4>& bones) {
                           const SkinVertex&           vertex = part.Vertices[corner];
                           const std::array<float, 4>& shares = vertex.Shares;
                           AddVertexHead(drawn.Vertices, vertex);
                           if (!morphs) {
                               drawn.Vertices.AddRecord<8>(vertex.Uv).AddRecord<16>(bones).AddRecord<16>(shares);
                               return;
                           }
                           // Maps -1..1 to -32767..32767, so 0.5 becomes 16384. Coordinates
                           // outside that range are cut off at its ends, which the plain layout
                           // doesn't do.
                           const auto fixed = [](float value) { return static_cast<int16_t>(std::lround(K_Clamp(value, -1, 1) * 32767)); };
                           drawn.Vertices.Add(fixed(vertex.Uv.x)).Add(fixed(vertex.Uv.y));
                           drawn.Vertices.Add(PackBytes(bones[0], bones[1], bones[2], bones[3]));
                           // Shares become bytes, where a whole share of 1 is 255.
                           drawn.Vertices.Add(PackBytes(shares[0] * 255, shares[1] * 255, shares[2] * 255, shares[3] * 255));
                           // Does something only at the first vertex; after that the size is right
                           // already. Each target then gets one offset for each vertex added, so
                           // it stays in step with the vertex buffer, copies included. Offsets
                           // must be as long as the part's vertices.
                           drawn.Targets.resize(part.Morphs.size());
                           for (size_t i = 0; i < part.Morphs.size(); ++i)
                               drawn.Targets[i].AddRecord<12>(part.Morphs[i].Offsets[corner]);
                       });
}

/// How each bone moves the vertices of each part.
void AddInfluences(Block& data, const Skin& skin, const Skeleton& skeleton)
{
    // Goes into the file as it lies in memory, so its fields, their order and their sizes are part
    // of the format.
    struct Influence {
        uint32_t Vertex;
        float    Share;
    };
    data.Add(static_cast<uint32_t>(skeleton.Bones.size()));
    // Each bone gets an entry for each part, even if it moves nothing there and the list is empty.
    for (size_t bone = 0; bone < skeleton.Bones.size(); ++bone) {
        data.AddName(skeleton.Bones[bone].Name).Add(static_cast<uint32_t>(skin.Parts.size()));
        for (size_t part = 0; part < skin.Parts.size(); ++part) {
            std::vector<Influence> influences;
            const auto&            vertices = skin.Parts[part].Vertices;
            // These are the numbers of the part's own vertices, not places in the drawn buffer,
            // where a vertex may occur more than once.
            for (uint32_t i = 0; i < vertices.size(); ++i)
                for (size_t place = 0; place < 4; ++place) {
                    if (vertices[i].Bones[place] == static_cast<int>(bone) && vertices[i].Shares[place] > 0)
                        influences.push_back({ i, vertices[i].Shares[place] });
                }
            data.Add(static_cast<uint16_t>(part)).AddArray(std::span<const Influence>(influences)).Add(uint32_t{ 0 });
        }
    }
}

/// Names of the resources of a skin's parts.
std::string MeshNameOf(std::string_view skin, const Skin::Part& part)
{
    // "HERO" with the part "HEAD" gives "HERO_HEAD". The skeleton refers to the parts' data by
    // this name with "_DATA", so both sides must build it here.
    return std::string(skin) + "_" + part.Name;
}

// Name is the skeleton's own, skinName that of the skin whose parts it lists. The skin also gives
// the bounds, the materials and the morphs. The order of the calls that add data is the layout of
// the record.
void AddSkeleton(BigFile& file, std::string_view name, std::string_view skinName, const Skin& skin, const Skeleton& skeleton)
{
    const auto& bones  = skeleton.Bones;
    const auto  textOf = [&](const Skeleton::Bone& bone) { return std::string(name) + "_" + bone.Name + "_DEFINE"; };
    for (const Skeleton::Bone& bone : bones) {
        if (!bone.Text.empty())
            file.Add("UserDefine_K", textOf(bone)).Data.AddText(bone.Text);
    }
    Record& record = file.Add("Skel_K", name);
    AddObjectDatas(record);
    Block&       data   = record.Data;
    const Bounds room   = skin.GetBounds();
    const Vec3f  centre = room.GetCentre();
    // A sphere around the box of all vertices: half sizes of 3, 4 and 0 give a radius of 5.
    data.AddRecord<16>(Vec4f{ centre.x, centre.y, centre.z, room.GetHalfSize().GetNorm() });

    data.Add(static_cast<uint32_t>(bones.size()));
    // The root has no parent and is measured from the origin.
    const auto placeOf = [&](size_t bone) {
        return bones[bone].Parent.empty() ? Vec3f() : bones[static_cast<size_t>(skeleton.FindBone(bones[bone].Parent))].Place;
    };
    // Goes from one bone up or down the list, by the sign of step, and gives the first with that
    // parent, or -1 when it runs off either end.
    const auto findSon = [&](const std::string& parent, size_t from, int step) {
        for (auto i = static_cast<int>(from); i >= 0 && i < static_cast<int>(bones.size()); i += step) {
            if (bones[static_cast<size_t>(i)].Parent == parent)
                return i;
        }
        return -1;
    };
    for (size_t i = 0; i < bones.size(); ++i) {
        const Skeleton::Bone& bone = bones[i];
        Mat4x4                world;
        // No bone is turned, so a translation is the whole matrix, and the offset from the parent
        // is a plain difference: a bone at height 1.5 under one at 1.0 gets 0.5.
        world.SetTranslation(bone.Place);
        // Must be 0 for a bone without text, as no UserDefine_K record was added for it above.
        data.Add(bone.Text.empty() ? Name_K{ 0 } : K_NameCrc(textOf(bone)));
        data.AddRecord<16>(Quat()).AddRecord<12>(Vec3f{ 1, 1, 1 }).Add(uint32_t{ 0 }).AddRecord<12>(bone.Place - placeOf(i));
        data.AddBytes(std::array<std::byte, 116>{}).AddRecord<64>(world);  // links and values that are computed
        const bool isRoot = bone.Parent.empty();
        // First son, parent, next brother and previous brother, as places in the list or -1. For
        // A, B under A, C under B and D under A, the bone B gets 2, 0, 3 and -1.
        data.Add(findSon(bone.Name, 0, 1)).Add(isRoot ? -1 : skeleton.FindBone(bone.Parent));
        // The root is kept out of both searches: it has no brothers, and for the first bone i - 1
        // would lie before the list.
        data.Add(isRoot ? -1 : findSon(bone.Parent, i + 1, 1)).Add(isRoot ? -1 : findSon(bone.Parent, i - 1, -1));
        data.AddName(bone.Name);
    }

    // Each material once, in the order in which the parts first use it.
    std::vector<std::string> materials;
    for (const Skin::Part& part : skin.Parts) {
        if (std::ranges::find(materials, part.Material) == materials.end())
            materials.push_back(part.Material);
    }
    data.Add(static_cast<uint32_t>(materials.size()));
    for (const std::string& material : materials)
        data.AddName(material);
    data.Add(static_cast<uint32_t>(skin.Parts.size()));
    for (const Skin::Part& part : skin.Parts)
        data.AddName(MeshNameOf(skinName, part) + "_DATA");
    data.Add(static_cast<uint32_t>(skin.Parts.size()));
    for (const Skin::Part& part : skin.Parts) {
        // Goes by the slots alone, whatever their shares: a slot left at its default counts as
        // following bone 0.
        std::vector<Name_K> used;
        for (size_t i = 0; i < bones.size(); ++i) {
            if (std::ranges::any_of(part.Vertices, [&](const SkinVertex& vertex) {
                    return std::ranges::find(vertex.Bones, static_cast<int>(i)) != vertex.Bones.end();
                }))
                used.push_back(K_NameCrc(bones[i].Name));
        }
        data.AddArray(std::span<const Name_K>(used));
    }

    // Parts that have a morph of the same name share one entry.
    std::vector<Name_K> morphs;
    for (const Skin::Part& part : skin.Parts)
        for (const Skin::Morph& morph : part.Morphs) {
            if (std::ranges::find(morphs, K_NameCrc(morph.Name)) == morphs.end())
                morphs.push_back(K_NameCrc(morph.Name));
        }
    data.AddArray(std::span<const Name_K>(morphs));

    // Spheres, points and boxes are given in the figure's space and stored relative to the bone
    // that carries them. That bone must exist, or FindBone stops at its assertion.
    const auto boneAt = [&](const std::string& bone) { return bones[static_cast<size_t>(skeleton.FindBone(bone))].Place; };
    // Both lists have the same layout, the spheres first.
    for (const auto* const spheres : { &skeleton.Spheres, &skeleton.Points }) {
        data.Add(static_cast<uint32_t>(spheres->size()));
        for (const Skeleton::Sphere& sphere : *spheres) {
            data.AddRecord<12>(sphere.Place.ToVec3() - boneAt(sphere.Bone)).Add(sphere.Place.w);
            data.Add(sphere.Flags).AddName(sphere.Name).AddName(sphere.Bone);
        }
    }
    data.Add(static_cast<uint32_t>(skeleton.Boxes.size()));
    for (const Skeleton::Box& box : skeleton.Boxes) {
        AddBox(data, { box.Room.Min - boneAt(box.Bone), box.Room.Max - boneAt(box.Bone) });
        // Moving a box doesn't change its size, so the radius can come from the box as given.
        data.Add(box.Room.GetHalfSize().GetNorm()).Add(box.Flags).AddName(box.Name).AddName(box.Bone);
    }
}

/// A skin without its skeleton. Drawn: one entry for each part.
Record& AddSkinBody(BigFile& file, std::string_view name, const Skin& skin, const Skeleton& skeleton, const std::vector<DrawnPart>& drawn)
{
    for (size_t i = 0; i < skin.Parts.size(); ++i) {
        const Skin::Part& part = skin.Parts[i];
        Mesh              mesh;
        // Copies only the MeshVertex half of each vertex. Bones and shares reach the file through
        // the drawn part and the influences instead.
        mesh.Vertices.assign(part.Vertices.begin(), part.Vertices.end());
        mesh.Parts = { { part.Material, {} } };
        std::vector<std::string> morphs;
        for (const Skin::Morph& morph : part.Morphs)
            morphs.push_back(morph.Name);
        AddDrawing(AddMeshBody(file, MeshNameOf(name, part), mesh, false, morphs).Data, drawn[i].Drawn);
        // Has to come after AddMeshBody, which must have put this record into the file: the result
        // of the search is used without a check.
        const auto datas = std::ranges::find(file.Records, K_NameCrc(MeshNameOf(name, part) + "_DATA"), &Record::Name);
        datas->SetObjectName(part.Name);  // animations and the game hide parts by it
    }

    Record& record = file.Add("Skin_K", name);
    // Points to the skeleton by name only, which is why AddSkin and this function must both append
    // "_DATA" to the same name.
    AddObjectHead(record, { K_NameCrc(std::string(name) + "_DATA"), skin.GetBounds(), 0, SkinFlags, SkinType });
    Block& data = record.Data;
    data.Add(static_cast<uint32_t>(skin.Parts.size()));
    for (const Skin::Part& part : skin.Parts)
        data.AddName(MeshNameOf(name, part));
    data.Add(uint32_t{ 0 });
    AddInfluences(data, skin, skeleton);
    data.Add(uint8_t{ 0 });  // animations and sounds belong to the thing that wears the skin

    data.Add(static_cast<uint32_t>(DrawBones)).Add(static_cast<uint32_t>(skin.Parts.size()));
    for (size_t i = 0; i < skin.Parts.size(); ++i) {
        const Skin::Part& part = skin.Parts[i];
        data.Add(static_cast<uint32_t>(drawn[i].Draws.size()));
        for (const BoneDraw& draw : drawn[i].Draws) {
            data.AddName(part.Material);
            // The list has a fixed length: a draw with three bones writes three names and then
            // NoMore four times. The order is that of draw.Bones, which the numbers in the
            // vertices refer to.
            for (size_t bone = 0; bone < DrawBones; ++bone)
                bone < draw.Bones.size() ? data.AddName(skeleton.Bones[static_cast<size_t>(draw.Bones[bone])].Name) : data.Add(NoMore);
            data.Add(uint64_t{ 0 }).Add(static_cast<uint32_t>(part.Morphs.size()));
            for (uint32_t morph = 0; morph < part.Morphs.size(); ++morph)
                data.Add(morph + 1).AddName(part.Morphs[morph].Name);  // buffer 0 holds the vertices
        }
    }
    return record;
}

}  // namespace

// Gives the first bone of that name. The result is the same number that SkinVertex::Bones uses.
int Skeleton::FindBone(std::string_view name) const
{
    const auto found = std::ranges::find(Bones, name, &Bone::Name);
    K_Assert(found != Bones.end(), "the skeleton has no bone of that name");
    return static_cast<int>(found - Bones.begin());
}

// Covers the vertices as they were made. What morphs or moving bones add is not included.
Bounds Skin::GetBounds() const
{
    Bounds room;
    for (const Part& part : Parts)
        for (const SkinVertex& vertex : part.Vertices)
            room.Add(vertex.Position);
    return room;
}

// Drawn must get one entry for each part, in the order of skin.Parts, as AddSkinBody pairs them by
// index.
Record& AddSkin(BigFile& file, std::string_view name, const Skin& skin, const Skeleton& skeleton)
{
    AddSkeleton(file, std::string(name) + "_DATA", name, skin, skeleton);
    std::vector<DrawnPart> drawn;
    for (const Skin::Part& part : skin.Parts)
        drawn.push_back(DrawPart(part));
    return AddSkinBody(file, name, skin, skeleton, drawn);
}

Record& AddShadowSkin(BigFile& file, std::string_view name, const Skin& caster, const Skeleton& skeleton)
{
    // Four vectors of 12 bytes each: position, normal, bone numbers and shares.
    constexpr uint16_t     stride = 48;
    Skin                   shadow;
    std::vector<DrawnPart> drawn;
    for (const Skin::Part& part : caster.Parts) {
        // The normal of each triangle's own vertices is the triangle's.
        std::vector<SkinVertex>     vertices;
        // CloseForShadow reads positions through the first function and asks for new vertices
        // through the second. Each new one is a copy, so it keeps its bones and shares, but takes
        // the normal it is handed. The indices that come back refer to this new list, not to
        // part.Vertices.
        const std::vector<uint32_t> indices = CloseForShadow(
            part.Indices, [&](uint32_t vertex) { return part.Vertices[vertex].Position; },
            [&](uint32_t vertex, const Vec3f& normal) {
                vertices.push_back(part.Vertices[vertex]);
                vertices.back().Normal = normal;
                return static_cast<uint32_t>(vertices.size() - 1);
            });
        drawn.push_back(MakeDrawing(SkinVolumeKind, stride, vertices, indices,
                                    [&](Drawing& drawing, uint32_t corner, const std::array<float, 4>& bones) {
                                        // Three bones are enough for a shadow.
                                        const SkinVertex& vertex = vertices[corner];
                                        // Dividing by the sum makes the three shares add up to 1
                                        // again: 0.4, 0.3, 0.2 and a dropped 0.1 become about
                                        // 0.44, 0.33 and 0.22. One of the first three must be
                                        // above 0.
                                        const float       sum    = vertex.Shares[0] + vertex.Shares[1] + vertex.Shares[2];
                                        drawing.Vertices.AddRecord<12>(vertex.Position).AddRecord<12>(vertex.Normal);
                                        drawing.Vertices.AddRecord<12>(Vec3f{ bones[0], bones[1], bones[2] });
                                        drawing.Vertices.AddRecord<12>(Vec3f{ vertex.Shares[0], vertex.Shares[1], vertex.Shares[2] } / sum);
                                    }));
        // Keeps the caster's own vertices, so bounds and influences are computed from those and
        // not from the closed copy.
        shadow.Parts.push_back(part);
        // The shadow's vertices are drawn without targets, so the records must not announce any
        // morphs.
        shadow.Parts.back().Morphs.clear();
    }
    return AddSkinBody(file, name, shadow, skeleton, drawn);
}

}  // namespace writer
