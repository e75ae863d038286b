#pragma once

#include "Craft/Bundle.h"
#include "Writer/AnimFrame.h"
#include "Writer/Places.h"
#include "Writer/World.h"

#include <deque>

class Level;

/// A node of a level in the making. What is put there becomes its son, and its place counts from there.
/// A piece is a function `Spot PutThing(Spot in, const Vec3f& place, ...)`; a level is the spot of all that is lit.
///
/// Headings are radians: 0 looks along z, a quarter turn along x. Who looks along z has x to the left.
class Spot {
public:
    /// An empty node: a place with a name. Names may repeat.
    Spot Mark(const std::string& name, const Vec3f& place, float heading = 0) const;
    /// A node that shows an object of the level or the kit, and is named like it.
    Spot Put(const std::string& object, const Vec3f& place, float heading = 0) const;
    /// Scenery that stands only here. Its triangles are solid, unless its mesh says otherwise.
    Spot Build(const Shape& shape, const Vec3f& place = {}, float heading = 0) const;
    /// A trigger volume: its boxes count from `place`.
    Spot PutVolume(const writer::CollisionVolume& volume, const Vec3f& place, float heading = 0) const;
    /// A trigger volume of one box that stands on `place`.
    Spot PutVolume(const std::string& agentClass, const Vec3f& place, const Vec3f& size, float heading = 0) const;
    Spot PutSpline(const std::vector<Vec3f>& points) const;

    Spot Named(const std::string& name) const;
    /// Adds keys for the game to the node's text.
    Spot Define(const std::string& keys) const;
    /// Moves the node. Answers the animation's name, for volumes that start it.
    std::string Animate(writer::AnimFrame animation) const;

    /// Its Name is that of the resource, by which others link to it.
    writer::Node* operator->() const;
    Level&        GetLevel() const { return *Owner; }

protected:
    Spot(Level* owner, size_t index) : Owner(owner), Index(index) {}

private:
    friend class Level;
    Level* Owner;
    size_t Index;
};

/// A world with all that belongs to it. One unit is five times as high as the hero.
class Level : public Bundle, public Spot {
public:
    /// In the light of a fair morning, until it gets another sun.
    explicit Level(std::string name);
    Level(const Level&) = delete;

    /// Where up to four players appear, side by side. With a name, when they come by that way.
    void StartAt(const Vec3f& place, float heading = 0, const std::string& arrival = "");
    /// Lights all of it, and casts the shadows along its way.
    void SetSun(const Vec3f& way, const Vec3f& color, const Vec3f& ambient);
    /// A console line that tells the game of the level's missions, cut-scenes or music. "%" stands for the level's name.
    void Declare(std::string line);
    /// Another file that belongs to the level: a sub-level or a cut-scene, with its path below the data folder.
    Bundle& AddFile(const std::string& path) { return Files[path]; }

    /// Takes all that was put into the other level as a sub-level of that id, in a file of its own. It isn't there until it is
    /// asked for (Game_K::RequestSubData), and what it offers is never found.
    void AddSubLevel(Level& part, int id);

    /// What has been put anywhere in it under that name.
    Spot Find(const std::string& name);

    /// A name for a resource that nothing else has.
    std::string MakeName(const std::string& kind) { return Name + "_" + kind + std::to_string(++NameCount); }

    /// WORLD\name.DPC and WORLD\name.TSC below a data folder. False when a file can't be written.
    bool Save(const std::string& folder);

    const std::string Name;
    writer::World     World;  ///< but for its nodes and its library
    std::string       Haze;   ///< name of a fog; empty: none

private:
    friend class Spot;
    struct Entry {
        writer::Node        Node;
        std::vector<size_t> Sons{};
    };
    writer::Node GrowTree(size_t index) const;

    std::deque<Entry>             Entries;
    std::map<std::string, Bundle> Files;
    std::string                   Script;
    int                           NameCount = 0;
};
