/*
 * Copies one shape's vertices, triangles and solid spheres into another, turned about the part's
 * own origin first and then moved, and joins triangles of like materials.
 */
#include "Craft/Attach.h"

Shape& Attach(Shape& whole, const Shape& part, const Vec3f& place, const Quat& turn)
{
    writer::Mesh& mesh  = whole.Mesh;
    // Taken before vertices are added: with 100 there already, the part's index 5 becomes 105.
    const auto    first = static_cast<uint32_t>(mesh.Vertices.size());
    for (writer::MeshVertex vertex : part.Mesh.Vertices) {
        vertex.Position = place + turn.RotateVec3(vertex.Position);
        vertex.Normal   = turn.RotateVec3(vertex.Normal);
        mesh.Vertices.push_back(vertex);
    }
    for (const auto& [material, indices] : part.Mesh.Parts) {
        auto alike = std::ranges::find(mesh.Parts, material, &writer::Mesh::Part::Material);
        if (alike == mesh.Parts.end())
            alike = mesh.Parts.insert(alike, { material, {} });
        for (const uint32_t index : indices)
            alike->Indices.push_back(first + index);
    }
    for (writer::Mesh::Sphere sphere : part.Mesh.Spheres) {
        const Vec3f middle = place + turn.RotateVec3(sphere.Place.ToVec3());
        // The fourth component passes unchanged, since turning and moving don't scale.
        sphere.Place       = { middle.x, middle.y, middle.z, sphere.Place.w };
        mesh.Spheres.push_back(sphere);
    }
    return whole;
}
