#pragma once

#include "Craft/Shape.h"
#include "Rendering/Material_K.h"
#include "Writer/Animation.h"
#include "Writer/Bitmap.h"
#include "Writer/Lod.h"
#include "Writer/Skin.h"
#include "Writer/Sound.h"

#include <map>
#include <set>

/// Sounds, and movements of a skeleton, by the game's numbers.
using SoundSet     = std::map<uint32_t, writer::Sound>;
using AnimationSet = std::map<uint32_t, writer::Animation>;

/// What an object that gets an agent brings along, whatever its body is.
struct Traits {
    std::vector<writer::Lod::Sphere> Spheres{};
    std::vector<writer::Lod::Box>    Boxes{};
    std::string                      Defines{};  ///< for all its nodes; ';' parts them
    SoundSet                         Sounds{};
    writer::Bounds                   Room{};  ///< of a figure that never spreads its limbs as it was modelled; empty: the shape's
    bool                             CastsShadow = true;
    float                            FadesFrom   = 0;  ///< distance, in a view of 90 degrees; 0: never
};

/// A body that a skeleton moves.
struct Figure {
    /// All of the shape goes with one bone of the skeleton.
    void AddRigid(const Shape& shape, const std::string& bone);

    writer::Skeleton Skeleton{};
    writer::Skin     Skin{};
    writer::Skin     Caster{};  ///< coarse and closed, for the shadow; empty: the skin itself
    AnimationSet     Animations{};
};

/// A round thing would throw a stepped shadow on itself. A slimmer one in it casts it where the light has left it anyway.
Shape MakeCaster(Shape shape);

/// A bigfile in the making: the kit, a character or a level. Resources of the kit may be named by all the others.
class Bundle {
public:
    Bundle() { File.Packed = true; }

    /// True when it is asked for the first time: a piece adds its resources once, however often it is placed.
    bool IsFirst(const std::string& name) { return Known.insert(name).second; }

    // Objects for nodes to show. An agent's class is the one that is named like its node's object.
    void AddProp(const std::string& name, const Shape& shape, const Traits& traits = {})
    {
        AddProp(name, shape, traits, MakeCaster(shape));
    }
    void AddProp(const std::string& name, const Shape& shape, const Traits& traits, const Shape& caster);
    void AddFigure(const std::string& name, const Figure& figure, const Traits& traits = {});

    /// A picture for particles, icons and ropes: bitmap, material and, under `name`, the material's animation.
    std::string AddSprite(const std::string& name, const writer::Bitmap& picture, FlagSet<MaterialFlag> flags = {});

    /// Puts an object into the bundle's library, where the game finds it by that name and takes copies.
    void Offer(const std::string& object, const std::string& defines = "");
    /// The same for a material or its animation. What the kit offers stays loaded for good.
    void OfferMaterial(const std::string& name) { Materials.push_back(name); }
    /// Ends the bundle: its libraries, as "LoadObjectLib GAMEOBJ\name" and "LoadMaterialLib name" find them.
    /// Answers the name of the first.
    std::string AddLibraries(const std::string& name);

    /// The flags of a node that shows the object.
    uint32_t GetNodeFlags(const std::string& object) const;

    writer::BigFile File;

private:
    void AddLod(const std::string& name, writer::Lod lod, const Traits& traits);

    std::set<std::string>    Known, Figures;
    std::vector<std::string> Objects, Materials;
};
