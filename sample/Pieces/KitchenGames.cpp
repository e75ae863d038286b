/*
 * Sets the cooking games up in a level: each function that puts one lets a Workplace place the
 * mission's node, marks and rules, then furnishes the table and adds ingredients, onlookers and
 * effects. Places are given as seen from the table, and Workplace turns them into the frame of the
 * mission's node, so it has to be made before any of that. What a game brings out later, such as
 * slices, meals and juice, is built beforehand and put away. The lists of recipes, tiers and
 * decorations serve the games and the finished dishes alike, so that both look the same.
 */
#include "Pieces/KitchenGames.h"

#include "Cast/Cook/Cook.h"
#include "Cast/Cries.h"
#include "Craft/Attach.h"
#include "Craft/Repertoire.h"
#include "Craft/Scenery.h"
#include "Craft/Spray.h"
#include "Pieces/Guidance.h"
#include "Pieces/Larder.h"
#include "Pieces/MiniGameKit.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Messages.h"

namespace {

// From the middle of the table, on the floor.
constexpr Vec3f UsualRing{ 0, 0, -0.7f }, WayBack{ 0, 0, -1.25f };

constexpr float TimeForNext = 20;  ///< seconds that a dish of the trial brings when it is done

/// Each dish is seen in its own way.
struct Outlook {
    Vec3f Eye{ 0, 1.15f, -1.15f }, Sight{ 0, 0.9f, 0.3f };
};
constexpr Vec3f Top{ 0, TableTop, 0 }, Splash{ 0, TableTop + 0.1f, 0.07f };

constexpr Vec3f China{ 0.78f, 0.77f, 0.72f }, Delft{ 0.2f, 0.35f, 0.7f }, Beech{ 0.82f, 0.66f, 0.44f }, Cream{ 1, 0.96f, 0.86f };
constexpr Vec3f Linen{ 0.62f, 0.52f, 0.38f };  ///< under the kitchen's lanterns; white plates stand out from it
constexpr int   Round = 24;                    // sides

constexpr char  CookAtLarge[] = "P_MORVEN";  ///< she walks from table to table
constexpr float AroundCook    = 0.36f;       ///< seen on all sides of her skirt

Quat TurnOf(float heading)
{
    return Quat::SetAxisAngle(heading, K_UpAxis);
}

/// A dresser with two doors, under a scrubbed top and a cloth.
Shape MakeTable(const Vec3f& cloth)
{
    Shape table;
    // The body is narrower than the worktop, which ends 0.002 below TableTop: only the cloth
    // reaches that height, so the two faces don't lie in the same plane.
    table.Use("PLANKS", 0.5f).Tint({ 0.36f, 0.22f, 0.12f }, 0.5f).Box({ -0.47f, 0, -0.27f }, { 0.47f, TableTop - 0.04f, 0.22f });
    table.Tint({}, 0).Box({ -0.5f, TableTop - 0.04f, -0.3f }, { 0.5f, TableTop - 0.002f, 0.25f });
    for (const float side : { -1.0f, 1.0f }) {
        table.Use("PLANKS", 0.5f).Tint({}, 0).Box({ 0.23f * side - 0.2f, 0.07f, -0.28f }, { 0.23f * side + 0.2f, 0.44f, -0.27f });
        table.Use("METAL").Tint({ 1, 0.75f, 0.25f }, 0.8f).Ball({ 0.06f * side, 0.3f, -0.29f }, { 0.014f, 0.014f, 0.014f }, 8);
    }
    constexpr int stripes = 9;
    for (int stripe = 0; stripe < stripes; ++stripe) {
        // Nine stripes of 0.06 lie side by side from -0.27 to 0.27. The number is odd, so both
        // outer ones have the cloth's own colour.
        const float left = 0.06f * (static_cast<float>(stripe) - stripes / 2.0f);
        table.Use("PAINT").Tint(stripe % 2 ? Linen : cloth, 1).Box({ left, TableTop - 0.11f, -0.304f }, { left + 0.06f, TableTop, 0.254f });
    }
    return table;
}

/// Stands on the origin; open above.
Shape& AddBowl(Shape& shape, float radius, float height, float foot)
{
    // `u` goes round and `v` from foot to rim. The inset fades to 0 at the rim, so that the inner
    // wall closes against the outer one there: for a foot of 0.11 and a radius of 0.155 they lie
    // at 0.142 and 0.132 halfway up, and both at 0.155 on top. The inner one goes round the other
    // way, to turn its faces inwards.
    const auto wall = [=](float inset) {
        return [=](float u, float v) {
            const float out = std::lerp(foot, radius, std::sin(v * K_Pi / 2)) - inset * (1 - v * v * v * v), way = inset > 0 ? -u : u;
            return Vec3f{ out * Wave(way), height * v, out * Swell(way) };
        };
    };
    // Place and paint are those that the caller has set, and they stay set: MakeSoupThings goes on
    // from there with the handles.
    return shape.Sheet(Round, 5, { 1, 1 }, wall(0)).Sheet(Round, 5, { 1, 1 }, wall(0.01f)).Cylinder(foot, foot, 0.004f, Round);
}

/// Its icon on a plate that points at the mark: two orders at a time have marks that look alike. It hangs so high that the
/// cook doesn't hide it when she stands before it.
Shape MakeDishSign(Level& level, const std::string& dish)
{
    constexpr float radius = 0.15f, rim = 0.014f, half = 0.125f, thick = 0.008f, height = 1.15f, foot = 0.56f;
    constexpr Vec3f night{ 0.07f, 0.08f, 0.2f }, gold{ 1, 0.82f, 0.22f };

    const std::string picture = "SIGN_" + dish;
    // Several tables may offer the same dish, but its material goes into the level's file only
    // once.
    if (level.IsFirst(picture)) {
        writer::Material paper = Cutout();
        paper.Color            = { 0.7f, 0.7f, 0.7f };
        paper.SecondColor      = { 0.7f, 0.7f, 0.7f };
        paper.Diffuse          = "ICON_" + dish + "_PICTURE";
        writer::AddMaterial(level.File, picture, paper);
    }
    Shape sign = Painted(gold);
    sign.At(K_UpAxis * foot).Cylinder(0, 0.035f, height - radius - foot);
    // Three layers on each side, each a little further out so that none hides the next: the gold
    // rim to 0.008, the night disc to 0.012, the picture at 0.016.
    sign.At(K_UpAxis * height).Ball({}, { radius + rim, radius + rim, thick }, Round).Tint(night, 1);
    sign.Ball({}, { radius, radius, thick * 1.5f }, Round).Use(picture).Tint({}, 0);
    // One sheet for each side. `side` mirrors its x as well, so that the picture reads the right
    // way round from behind, too.
    for (const float side : { -1.0f, 1.0f })
        sign.Sheet(1, 1, { 1, 1 }, [&](float u, float v) {
            return Vec3f{ -side * half * (1 - 2 * u), half * (1 - 2 * v), side * 2 * thick };
        });
    return Unsolid(sign);
}

/// Over a table at which somebody was faster than the cook.
constexpr Spray Gold{ .Looks    = Spray::Look::Star,
                      .Color    = { 1, 0.82f, 0.25f },
                      .Count    = 60,
                      .Size     = 0.06f,
                      .Growth   = 0.4f,
                      .Speed    = 1.9f,
                      .Spread   = 0.9f,
                      .Lifetime = 1.7f,
                      .Gravity  = 1.8f };

Shape MakeStandingCask(float height, float radius)
{
    Shape cask;
    cask.Use("PLANKS", 0.4f).Tint({ 0.36f, 0.22f, 0.12f }, 0.5f);
    return cask.Barrel(height, [=](float up) { return radius + 0.025f * std::sin(K_Pi * up); });
}

/// From what is hot, and has just come to where it belongs.
constexpr Spray Steam{ .Looks    = Spray::Look::Puff,
                       .Count    = 7,
                       .Size     = 0.07f,
                       .Growth   = 3,
                       .Speed    = 0.3f,
                       .Spread   = 0.35f,
                       .Lifetime = 1.3f,
                       .Opacity  = 0.3f,
                       .Radius   = 0.08f };

/// A game in the making. The mission's node is turned like the table.
class Workplace {
public:
    // `kind` is taken by value because its heading, offset, ring and defines are completed here
    // before the mission is put. The marks come after that, as Mark and Put need both Mission and
    // Origin.
    Workplace(Spot in, const Station& station, const std::string& cook, const std::string& dish, MissionKind kind, const Terms& terms,
              const Outlook& view = {})
        : Mission(in), In(in), Where(station)
    {
        constexpr float nearby = 1.5f;

        const Quat  turn = TurnOf(station.Heading);
        // Without a ring of its own a station gets one 0.7 before the table, turned with it.
        // Origin is the way from the ring back to the table with the heading taken out, so in that
        // case (0, 0, 0.7).
        const Vec3f ring = station.Ring.value_or(station.Table + turn.RotateVec3(UsualRing));
        Origin           = turn.Conjugate().RotateVec3(station.Table - ring);
        kind.Heading     = station.Heading;
        if (Origin.GetNorm() < nearby)  // effects are played at the mission's node, but the nose leads there, too
            kind.Offset = Origin + Splash;
        // The mission's node is moved by the offset, so what is counted from it has to be moved
        // back. With the usual ring the offset is (0, 0, 0.7) + Splash, and Origin becomes
        // -Splash.
        Origin -= kind.Offset;
        if (station.Player == CookAtLarge)
            kind.RingRadius = AroundCook;

        // A station that names no place to come back to gets one made for it: the name goes into
        // the defines here, and the mark itself follows once the mission is there.
        const std::string arrival = station.Arrival.empty() ? GetLevel().MakeName("TABLE") : station.Arrival;
        kind.Defines += ";" + std::string(Rule::OpeningWords) + " " + std::to_string(kind.Text + MiniGameText::InShort);
        kind.Defines +=
            ";DONTASKFORSAVE;CAM_FOCAL 70;CHANGEPERSO " + cook + ";ORIGINLEVEL " + GetLevel().Name + " " + station.Player + " " + arrival;
        Mission = PutMissionWithRules(in, ring, kind, terms, "ICON_" + dish);
        if (station.Arrival.empty())
            Mark("Plot1_" + arrival, WayBack);
        // Only the cook who walks about gets a sign. It is built on `In` and not on the mission's
        // node, so it needs the ring and the heading in full.
        if (station.Player == CookAtLarge)
            ShowWhileOffered(In.Build(MakeDishSign(GetLevel(), dish), ring, station.Heading), Mission);

        Mark("START", { 0, 0, TableDistance }, K_Pi);
        Mark("CAMERA_POS", view.Eye);
        Mark("CAMERA_TARGET", view.Sight);
        Mark("SOUND_NODE", Top);
        OfferMiniGameSounds(GetLevel());
        OfferEffect(GetLevel(), "FX_MASTERLY", { Gold.Burst(GetLevel()) });
    }

    Level& GetLevel() const { return In.GetLevel(); }
    // `place` is seen from the table's foot, and `heading` from the way the table is turned.
    Spot Mark(const std::string& name, const Vec3f& place, float heading = 0) const { return Mission.Mark(name, Origin + place, heading); }
    Spot Put(const std::string& object, const Vec3f& place, float heading = 0) const
    {
        return Mission.Put(object, Origin + place, heading);
    }

    /// The table, and what always stands on it.
    void Furnish(const Vec3f& cloth, const Shape& things) const
    {
        // A station that isn't furnished gets neither table nor things from here, so its game has
        // to lay what it needs itself.
        if (!Where.Furnished)
            return;
        const Spot table = In.Build(MakeTable(cloth), Where.Table, Where.Heading);
        // The things are sons of the table but have a condition of their own, so the table stays
        // when they are cleared. An empty shape, as the punch passes, makes no node.
        if (!things.Mesh.Vertices.empty())
            Clear(table.Build(things, Top));
    }
    /// What stands on the table for this game, and makes room for others.
    Spot Clear(Spot thing) const { return Where.ClearedWhile.empty() ? thing : HideWhile(thing, Where.ClearedWhile); }
    /// For what belongs to this game alone: the mission's own sons may be its ingredients.
    Spot MarkTop() const { return In.Mark("LAID", Where.Table + Top, Where.Heading); }
    // With no condition given, the thing is there at all times, as with Clear.
    Spot Lay(Spot thing) const { return Where.LaidWhile.empty() ? thing : ShowWhile(thing, Where.LaidWhile); }

    /// It laughs at each slip, and has a surprise in the end, with a splash.
    void LetLookOn(Spot onlooker) const
    {
        const Spray drops{
            .Looks = Spray::Look::Puff, .Color = Cream, .Count = 50, .Size = 0.035f, .Speed = 1.4f, .Spread = 0.8f, .Gravity = 3.5f
        };
        // The name is the same for all games, so the cub in the cake, the one on the cask and the
        // spoon share this effect.
        OfferEffect(GetLevel(), "FX_LEAPTIN", { drops.Burst(GetLevel()), Steam.Burst(GetLevel()) });
        PutLinks(Mission, "DEF_ONLOOKER", { onlooker });
    }

    /// One of her cubs has climbed onto a cask behind her, and looks on for as long as this is played. So far to her left. Into the
    /// finished dish, which is there on the table, it leaps, if there is one for it.
    void LetCubLookOn(float aside, const Vec3f& shirt, const std::optional<Vec3f>& dish) const
    {
        constexpr float cask = 0.5f, radius = 0.14f, behind = 1.15f, upToChin = 0.3f;

        const Vec3f          stands{ aside, cask, behind };
        std::optional<Vec3f> leap;
        // The way from the cub's feet to a point 0.3 below the dish, then turned into the cub's
        // own frame, as it stands half round to the table. For the soup with `aside` = -0.75,
        // (0.75, TableTop - 0.8, -1.08) becomes (-0.75, TableTop - 0.8, 1.08). Without a dish
        // `leap` stays empty.
        if (dish)
            leap = TurnOf(K_Pi).RotateVec3(*dish + K_UpAxis * (TableTop - upToChin) - stands);
        const std::string cub = GetLevel().MakeName("CUB");
        AddFigureWithCries(GetLevel(), cub, MakeCubThatLooksOn(shirt, leap));
        // Marked on `In`, so the table's heading has to be applied by hand, which Workplace's own
        // Mark doesn't need. Half a turn more makes the cub look towards the table.
        const Spot place = In.Mark("LOOKS_ON", Where.Table + TurnOf(Where.Heading).RotateVec3({ aside, 0, behind }), Where.Heading + K_Pi);
        const std::string isPlayed = "M_RUNNING " + Mission->OwnName;
        ShowWhile(place.Build(Unsolid(MakeStandingCask(cask, radius))), isPlayed);
        LetLookOn(ShowWhile(place.Put(cub, K_UpAxis * cask), isPlayed));
    }

    /// Meanwhile something else simmers behind her, in a pot of that colour.
    void LetPotSimmer(float aside, const Vec3f& enamel, const Vec3f& stew) const
    {
        constexpr char  effect[] = "FX_SIMMER";
        constexpr float cask = 0.6f, behind = 1.1f, radius = 0.14f, height = 0.17f;

        Spray steam   = Steam;
        steam.Opacity = 0.45f;
        OfferEffect(GetLevel(), effect, { steam.Steady(GetLevel()) });
        Shape pot = MakeStandingCask(cask, 0.15f);
        // The bowl leaves the brush on top of the cask, from where the handles count. The stew
        // then gets a place of its own, 0.03 below the rim, and the beam rises from its surface to
        // 0.14 above the rim.
        AddBowl(pot.Use("PAINT").Tint(enamel, 1).At(K_UpAxis * cask), radius, height, 0.12f);
        for (const float side : { -1.0f, 1.0f })
            pot.Ball({ (radius + 0.01f) * side, height - 0.03f, 0 }, { 0.03f, 0.01f, 0.03f }, 8);
        pot.Tint(stew, 1).At(K_UpAxis * (cask + height - 0.03f)).Cylinder(radius - 0.015f, radius - 0.015f, 0.004f, Round);
        pot.Tint(Beech, 1).Beam({ 0.03f, 0, 0 }, { 0.1f, 0.17f, 0.02f }, 0.009f);
        const std::string isPlayed = "M_RUNNING " + Mission->OwnName;
        const Spot place = In.Mark("SIMMERS", Where.Table + TurnOf(Where.Heading).RotateVec3({ aside, 0, behind }), Where.Heading + K_Pi);
        ShowWhile(place.Build(Unsolid(pot)), isPlayed);
        ShowWhile(place.Put(effect, K_UpAxis * (cask + height)), isPlayed);
    }

    Spot Mission;

private:
    Spot    In;
    Station Where;
    Vec3f   Origin;  ///< the table, as the mission's sons count
};

/// Until its game brings it out.
Spot PutAway(Spot thing)
{
    thing->Flags |= static_cast<uint32_t>(NodeFlag::OutOfWorld);
    return thing;
}

constexpr char DishBone[] = "DISH";  ///< moves all of it

/// Nothing of it moves by itself, but its parts can be hidden.
Figure MakeDish()
{
    Figure dish;
    // Parts hung on SOL stay put, those hung on DISH follow the keys that Record makes. The cake
    // uses the first, the meals and the spoon the second.
    dish.Skeleton.Bones            = { { "SOL", "", {} }, { DishBone, "SOL", {} } };
    dish.Skeleton.Spheres          = { { "ALL", DishBone, { 0, 0.1f, 0, 0.25f }, 0 } };
    dish.Animations[Anim::Default] = { .Bones = { { .Name = "SOL" }, { .Name = DishBone } } };
    return dish;
}

/// Where a dish with a will of its own is for a moment, seen from its node.
struct Antic {
    Vec3f Place;
    Quat  Turn;
    float Size = 1;
};

writer::Animation Record(float duration, const std::function<Antic(float time)>& at)
{
    constexpr float step = 0.05f;

    writer::Animation::Bone body{ .Name = DishBone };
    // Rounded, as 3.25 / 0.05 may come out a hair below 65. The keys are spread evenly over the
    // whole duration with both ends included, so 65 steps make 66 keys.
    const int               steps = static_cast<int>(std::lround(duration / step));
    for (int key = 0; key <= steps; ++key) {
        const float time   = duration * static_cast<float>(key) / static_cast<float>(steps);
        const Antic moment = at(time);
        body.Position.push_back({ time, moment.Place });
        body.Rotation.push_back({ time, moment.Turn });
        body.Scale.push_back({ time, Vec3f{ 1, 1, 1 } * moment.Size });
    }
    return { .Duration = duration, .Bones = { { .Name = "SOL" }, body } };
}

// ---- Soup ------------------------------------------------------------------------------------------------------------

constexpr Vec3f PotPlace{ 0, 0, 0.07f };
constexpr float PotHeight = 0.13f;
constexpr Vec3f Broth{ 0.9f, 0.55f, 0.15f };
// From her left to her right, like the cubs; the order gives the numbers of the POS marks.
constexpr Vec3f Saucers[] = { { 0.39f, 0, -0.15f }, { 0.14f, 0, -0.21f }, { -0.14f, 0, -0.21f }, { -0.39f, 0, -0.15f } };

Shape MakeSoupThings()
{
    Shape things = Painted(Broth);
    things.At(PotPlace + K_UpAxis * (PotHeight - 0.03f)).Cylinder(0.145f, 0.145f, 0.004f, Round);
    AddBowl(things.Use("METAL").Tint({ 0.85f, 0.42f, 0.2f }, 0.85f).At(PotPlace), 0.155f, PotHeight, 0.11f);
    for (const float side : { -1.0f, 1.0f })
        things.Ball({ 0.17f * side, PotHeight - 0.02f, 0 }, { 0.03f, 0.008f, 0.035f });
    things.Use("PAINT").Tint(Beech, 1).Beam({ 0.05f, 0.08f, 0.04f }, { 0.17f, 0.24f, 0.1f }, 0.007f);
    for (const Vec3f& saucer : Saucers) {
        AddBowl(things.Tint(Delft, 1).At(saucer), 0.085f, 0.016f, 0.055f);
        things.Tint(China, 1).Cylinder(0.068f, 0.068f, 0.012f, Round);
    }
    return things;
}

/// What is thrown into a pot, and from where. The game shows a station's button at a fixed way from it, in the world.
/// `Aside` leads from the station to where its food is seen, so that the button floats above that.
struct Ingredients {
    std::string Name;
    int         Count = 0;
    Vec3f       Aside;
    Shape (*Make)(int)              = MakeFood;
    // Only a view: the array behind it has to live until SetOutIngredients returns.
    std::span<const Vec3f> Stations = Saucers;
};

Spot SetOutIngredients(const Workplace& place, const Station& station, const Ingredients& food)
{
    Level& level = place.GetLevel();

    const Quat turn = TurnOf(station.Heading);
    for (int number = 1; const Vec3f& from : food.Stations) {
        // The mark's heading cancels the mission's, so the spline counts along the world's axes.
        // That is why `way` is turned by the table's heading here, while `Aside`, which is given
        // in those axes, is turned back for the mark's place.
        const Vec3f way = turn.RotateVec3(PotPlace - from);
        // The mark is moved from the station against `Aside`, and the prop's shape is moved along
        // it, so the two cancel out: the food is seen to rise from the station itself and to come
        // down in the pot, though its node flies beside it.
        place
            .Mark("POS" + std::to_string(number++), Top + from + K_UpAxis * 0.005f - turn.Conjugate().RotateVec3(food.Aside),
                  -station.Heading)
            .PutSpline({ {}, way * 0.3f + K_UpAxis * 0.3f, way * 0.75f + K_UpAxis * 0.33f, way });
    }
    // Props are shared by name through the whole level, so a name must stand for one `Make` and
    // one `Aside`. Each table still gets its own nodes, all put away.
    for (int i = 0; i < food.Count; ++i) {
        const std::string object = food.Name + std::to_string(i);
        if (level.IsFirst(object))
            level.AddProp(object, Placed(food.Make(i), food.Aside), { .CastsShadow = false });
        PutAway(place.Put(object, Top));
    }

    const Spray splash{
        .Looks = Spray::Look::Puff, .Color = Broth, .Count = 36, .Size = 0.035f, .Speed = 1.1f, .Spread = 0.7f, .Gravity = 3.5f
    };
    const Spray ring{ .Looks = Spray::Look::Ring, .Color = Broth, .Count = 1, .Size = 0.08f, .Growth = 4, .Speed = 0, .Lifetime = 0.5f };
    OfferEffect(level, "FX_SOUPLOUF", { splash.Burst(level), ring.Burst(level), Steam.Burst(level) });
    return place.Mission;
}

// ---- Punch -----------------------------------------------------------------------------------------------------------

constexpr float CubStool    = 0.15f;  ///< lower than the table
constexpr float PunchHeight = PotHeight - 0.02f, PunchRadius = 0.16f;

/// On the table, and on casks beside it. From her left, as they are numbered.
constexpr struct {
    Vec3f Feet;
    float Heading;
    Vec3f Shirt;
} Cubs[] = { { { 0.68f, -CubStool, 0.02f }, -2.1f, { 0.85f, 0.6f, 0.15f } },
             { { 0.36f, 0, 0.1f }, -2.5f, { 0.3f, 0.6f, 0.35f } },
             { { -0.36f, 0, 0.1f }, 2.5f, { 0.8f, 0.3f, 0.25f } },
             { { -0.68f, -CubStool, 0.02f }, 2.1f, { 0.35f, 0.45f, 0.8f } } };

/// Before a cub's chest.
Vec3f InPawsOf(const Vec3f& feet, float heading)
{
    // Heading 0 looks along +z. The third cub, at (-0.36, 0, 0.1) with a heading of 2.5, holds its
    // fruit at about (-0.25, 0.25, -0.05).
    constexpr float out = 0.19f, up = 0.25f;
    return feet + Vec3f{ out * std::sin(heading), up, out * std::cos(heading) };
}

Shape MakePunchThings()
{
    constexpr Vec3f punch{ 0.92f, 0.3f, 0.22f }, glass{ 0.72f, 0.86f, 0.95f };

    Shape things = Painted(punch);
    things.At(PotPlace + K_UpAxis * PunchHeight).Cylinder(PunchRadius, PunchRadius, 0.004f, Round);
    for (const auto& [x, z, color] : { std::tuple{ 0.06f, -0.05f, Vec3f{ 1, 0.88f, 0.15f } },
                                       { -0.07f, -0.02f, { 0.98f, 0.5f, 0.08f } },
                                       { 0.02f, 0.08f, { 1, 0.88f, 0.15f } } })
        things.Tint(color, 1).Ball({ x, 0.004f, z }, { 0.035f, 0.006f, 0.035f });
    AddBowl(things.Use("METAL").Tint(glass, 0.8f).At(PotPlace), 0.18f, PotHeight, 0.07f);
    things.Use("PAINT");
    // Feet below the table's top mean a cub on a cask. The things stand on that top, so the cask
    // is lowered to the floor: -0.15 - (TableTop - 0.15) = -TableTop.
    for (const auto& cub : Cubs)
        if (cub.Feet.y < 0)
            Attach(things, MakeStandingCask(TableTop - CubStool, 0.13f), cub.Feet - K_UpAxis * (TableTop - CubStool));
    return things;
}

/// It stands on its handle, with a face on its bowl.
Shape MakeSpoonWithFace()
{
    constexpr Vec3f white{ 0.95f, 0.95f, 0.92f }, dark{ 0.08f, 0.05f, 0.04f }, face{ 0, 0.23f, 0 };

    Shape spoon = Painted(Beech * 0.75f);  // before her apron
    spoon.Beam({}, face, 0.013f).Ball(face, { 0.066f, 0.082f, 0.022f });
    for (const float side : { -1.0f, 1.0f })
        spoon.Tint(white, 1)
            .Ball(face + Vec3f{ 0.026f * side, 0.018f, -0.017f }, { 0.02f, 0.024f, 0.009f }, 8)
            .Tint(dark, 1)
            .Ball(face + Vec3f{ 0.023f * side, 0.014f, -0.025f }, { 0.009f, 0.011f, 0.004f }, 8);
    // Still in the dark colour of the pupils, which the last round of the loop left set.
    return spoon.Ball(face + Vec3f{ 0, -0.034f, -0.018f }, { 0.026f, 0.008f, 0.005f }, 8);
}

/// It stirs the punch by itself, shakes its head at each slip, and takes off when the punch is ready: so strong is that. Then it sways.
Figure MakeStirringSpoon()
{
    // Seconds: in the air from 0.25 to 1.25, head down in the punch until 1.75, then upright again
    // and swaying until 3.25.
    constexpr float round = 2.4f, shakes = 1.1f, takesOff = 0.25f, lands = 1.25f, dizzy = 1.75f, end = 3.25f;

    const auto leaning = [](float forwards, float aside) {
        return Quat::SetAxisAngle(forwards, K_SideAxis) * Quat::SetAxisAngle(aside, K_ForwardAxis);
    };
    Figure spoon = MakeDish();
    AddPart(spoon, "SPOON", MakeSpoonWithFace(), DishBone);
    spoon.Animations[Anim::Default]    = Record(round, [=](float time) {
        const float phase = time / round;
        return Antic{ { 0.05f * Swell(phase), 0, 0.05f * Wave(phase) }, leaning(0.22f * Wave(phase), -0.22f * Swell(phase)) };
    });
    spoon.Animations[Anim::StaticWait] = spoon.Animations[Anim::Default];

    writer::Animation& refuses = spoon.Animations[Anim::Refuse0] = Record(shakes, [=](float time) {
        const float wags = Wave(3 * time / shakes);
        return Antic{ {}, Quat::SetAxisAngle(0.8f * wags, K_UpAxis) * leaning(0, 0.2f * wags) };
    });
    refuses.Loops                                                = false;

    writer::Animation& flies = spoon.Animations[Anim::Won] = Record(end, [=](float time) {
        constexpr float high = 0.9f, deep = 0.09f, turns = 2.5f;  // into the punch with its head first
        constexpr Vec3f middle{ 0, 0.14f, 0 };

        // `share` runs from 0 at the start to 1 at the landing, and 4 * share * (1 - share) is a
        // parabola that brings it to its height of 0.9 halfway, at 0.75 s.
        const float share = K_Clamp((time - takesOff) / (lands - takesOff), 0, 1), dips = Bump(takesOff / 2, takesOff / 2, time);
        const float up = Ease(dizzy, dizzy + 0.3f, time), sways = up * Wave(time) + Bump((lands + dizzy) / 2, 0.3f, time) * Wave(6 * time);
        // 2.5 turns bring it down with its head first; the half turn that `up` adds from 1.75 s on
        // makes them 3, and it stands upright again.
        const Quat  turn = leaning(0, Tau * (turns * share + 0.5f * up) + 0.3f * sways);
        // It turns about a point 0.14 above its foot instead of about the foot: upside down, the
        // foot is at 0.28 and that point is where it was.
        return Antic{ K_UpAxis * (4 * high * share * (1 - share) - deep * dips) + middle - turn.RotateVec3(middle), turn };
    });
    flies.Loops                                            = false;
    flies.TimeUnit                                         = 0.1f;
    // Uses `lands` like the flight itself, so the message goes out just as `share` reaches 1.
    AddKey(flies, { lands, MsgActionTouches }, DishBone);
    AddKey(flies, SoundKey(takesOff, GetCryName(Cry::Whirr)), DishBone);
    return spoon;
}

// ---- Potatoes --------------------------------------------------------------------------------------------------------

constexpr Vec3f ChipBowl{ -0.35f, 0, -0.12f };
/// Those that she doesn't hold yet, as she takes them from the heap.
constexpr struct {
    // The order matters: PutPotatoGame makes the one at the end of the array the big one.
    Vec3f Place;
    float Heading;
} PotatoHeap[]             = { { { 0.38f, 0.083f, -0.14f }, 0.9f },
                               { { 0.38f, 0.032f, -0.195f }, 0.1f },
                               { { 0.44f, 0.032f, -0.11f }, 0.3f },
                               { { 0.39f, 0.055f, 0.07f }, K_Pi / 2 } };
constexpr float LastPotato = 1.7f;  ///< times as large as the others

Shape MakePotatoThings()
{
    Shape things = Painted(Beech);
    things.Box({ -0.16f, 0, -0.11f }, { 0.29f, 0.025f, 0.12f });
    return AddBowl(things.Tint(Delft, 1).At(ChipBowl), 0.12f, 0.06f, 0.07f);
}

/// Lumpy, and with eyes: round ones would be oranges.
Shape MakePotato(float shade)
{
    constexpr Vec3f skin{ 0.62f, 0.5f, 0.28f }, eyes{ 0.3f, 0.2f, 0.1f };

    Shape potato = Painted(skin * shade);
    potato.Ball({ 0.016f, 0, 0 }, { 0.05f, 0.034f, 0.037f }).Ball({ -0.024f, -0.003f, 0.004f }, { 0.045f, 0.029f, 0.033f });
    for (const Vec3f& eye : { Vec3f{ 0.035f, 0.02f, -0.024f }, { -0.005f, 0.026f, -0.02f }, { -0.045f, 0.01f, -0.024f } })
        potato.Tint(eyes, 1).Ball(eye, { 0.006f, 0.005f, 0.006f }, 6);
    return potato;
}

Shape MakeHelpingOfSlices()
{
    Shape slices = Painted({ 0.98f, 0.90f, 0.58f });
    // Each slice lies 0.005 higher and 0.7 further round than the one before, so the three fan out
    // around the helping's own middle.
    for (int slice = 0; slice < 3; ++slice)
        slices.At(K_UpAxis * (0.005f * static_cast<float>(slice)), 0.7f * static_cast<float>(slice))
            .Ball({ 0, 0, 0.045f }, { 0.036f, 0.008f, 0.032f });
    return slices;
}

// ---- Plates ----------------------------------------------------------------------------------------------------------

constexpr Vec3f PlatePlace{ 0, 0, -0.06f }, PlatePile{ -0.37f, 0, 0.1f };

Shape MakePlateThings()
{
    Shape things = Painted(Delft);
    // The pile is 4 * 0.014 + 0.012 = 0.068 high. PLATES_FROM in PutPlateGame lies just above
    // that, at 0.07, and has to follow if the number of plates changes.
    for (int plate = 0; plate < 5; ++plate)
        things.Tint(plate % 2 ? Delft : China, 1)
            .At(PlatePile + K_UpAxis * (0.014f * static_cast<float>(plate)))
            .Cylinder(0.07f, 0.11f, 0.012f, Round);
    return things.At({})
        .Tint({ 0.8f, 0.82f, 0.86f }, 1)
        .Beam({ 0.27f, 0.005f, -0.2f }, { 0.27f, 0.005f, 0 }, 0.005f)
        .Ball({ 0.27f, 0.008f, 0.03f }, { 0.022f, 0.007f, 0.035f });
}

/// Food by food, a face: its eyes, and a wide smile. Its nose lies there from the beginning.
struct Recipe {
    // Numbers of foods as MakeFood takes them. `Steps[0]` gives the eyes and `Steps[1]` the mouth,
    // by way of `Step` in Face.
    int Nose, Steps[2];
};
constexpr Recipe Recipes[] = { { 1, { 5, 7 } }, { 5, { 4, 0 } }, { 6, { 2, 8 } }, { 1, { 3, 9 } } };
constexpr Vec3f  NosePlace{ 0, 0, 0.005f };
constexpr float  NoseScale = 0.6f, MouthCorner = 0.8f;
constexpr struct {
    int   Step;
    Vec3f Place;
    float Heading, Scale;
} Face[] = {
    { 0, { -0.06f, 0, 0.07f }, 0, 0.7f },
    { 0, { 0.06f, 0, 0.07f }, 0, 0.7f },
    { 1, { -0.075f, 0, -0.07f }, K_Pi + MouthCorner, 0.75f },
    { 1, { 0, 0, -0.1f }, K_Pi, 0.75f },
    { 1, { 0.075f, 0, -0.07f }, K_Pi - MouthCorner, 0.75f },
};

Shape MakeNose(const Recipe& recipe)
{
    return Placed(MakeFood(recipe.Nose), NosePlace, NoseScale);
}

Shape MakeHelping(const Recipe& recipe, int step)
{
    Shape helping;
    // For the first recipe, step 0 gives two pieces of food 5 as eyes, and step 1 three pieces of
    // food 7 as the mouth.
    for (const auto& part : Face)
        if (part.Step == step)
            Attach(helping, Placed(MakeFood(recipe.Steps[step]), {}, part.Scale), part.Place, TurnOf(part.Heading));
    return helping;
}

/// All four fly round the cook, who juggles them, with their faces to who looks on.
writer::Animation FlyRound(float share)
{
    constexpr float round = 1.8f, aside = 0.46f, high = 0.3f, small = 0.5f, upright = -1.1f;
    constexpr Vec3f middle{ 0.08f, 0.44f, 0.16f };

    writer::Animation flight = Record(round, [=](float time) {
        // `share` sets the dishes apart: the four begin at 0, 0.25, 0.5 and 0.75 of the round, and
        // stay a quarter of it from each other.
        const float phase = time / round + share;
        return Antic{ middle + Vec3f{ aside * Swell(phase), high * Wave(phase), 0 },
                      Quat::SetAxisAngle(0.25f * Wave(2 * phase), K_ForwardAxis) * Quat::SetAxisAngle(upright, K_SideAxis), small };
    });
    flight.TimeUnit          = 0.3f;
    return flight;
}

Figure MakeMeal(const Recipe& recipe)
{
    constexpr Vec3f onPlate{ 0, 0.016f, 0 };

    // Two digits, counted from 1: index 0 makes 101 and from that "01", index 8 makes "09". This
    // holds up to index 98.
    const auto numeral = [](int index) { return std::to_string(101 + index).substr(1); };

    Figure meal = MakeDish();
    AddPart(meal, "PLATE", Painted(Delft).Cylinder(0.15f, 0.21f, 0.014f, Round).Tint(China, 1).Cylinder(0.19f, 0.19f, 0.016f, Round),
            DishBone);
    AddPart(meal, "NOSE", Placed(MakeNose(recipe), onPlate), DishBone);
    // Each helping is a part of its own, named after its step and its food, so that it can be
    // hidden alone. The first recipe gets HIDE_01_06 and HIDE_02_08.
    for (int step = 0; step < std::ssize(recipe.Steps); ++step)
        AddPart(meal, "HIDE_" + numeral(step) + "_" + numeral(recipe.Steps[step]), Placed(MakeHelping(recipe, step), onPlate), DishBone);
    // The recipe's place in Recipes comes from its address, so `recipe` must be a reference into
    // that array and not a copy.
    meal.Animations[Anim::Won] = FlyRound(static_cast<float>(&recipe - Recipes) / std::size(Recipes));
    return meal;
}

// ---- Cake ------------------------------------------------------------------------------------------------------------

constexpr Vec3f CakePlace{ 0, 0.05f, -0.06f };

struct Tier {
    float Radius, Top;
};
// The third has no sponge: it is a spot of radius 0.03 in the middle of the second, hence the same
// top. MakeSponge takes only the first two.
constexpr Tier Tiers[] = { { 0.19f, 0.1f }, { 0.12f, 0.19f }, { 0.03f, 0.19f } };

/// So many quarters around the cake, as the game turns it.
constexpr struct {
    // MakeCake and MakeIcedCake subtract the quarters from the heading, and `Tier` is an index
    // into Tiers. In MakeCake the place in this list becomes the number in the parts' names, so
    // the order matters.
    int Quarters, Tier;
} Decorations[] = { { 0, 0 }, { 1, 0 }, { 2, 0 }, { 3, 1 }, { 3, 0 }, { 1, 2 } };

enum class Icing { Swirls, Blobs, Dab };

/// Swirls of cream along a quarter of the rim, or all around a small one, each with a berry; or flat blobs, which the swirls
/// would cover; or one swirl without a berry, the first of them or a later one.
Shape MakeDecoration(const Tier& tier, float heading, Icing icing, int dab = 0)
{
    constexpr Vec3f red{ 0.85f, 0.08f, 0.12f }, blue{ 0.25f, 0.2f, 0.6f };
    constexpr int   allAround = 10;

    // The radii come from the same constants, so comparing them exactly works. Only the second
    // tier is decorated all around, with ten swirls 36 degrees apart; the others get three, half a
    // radian apart.
    const int   swirls = tier.Radius == Tiers[1].Radius ? allAround : 3;
    const float step   = swirls == allAround ? 2 * K_Pi / allAround : 0.5f;

    Shape       piping = Painted(Cream);
    const Vec3f rim{ 0, tier.Top, tier.Radius - 0.025f };
    for (int swirl = 0; swirl < swirls; ++swirl) {
        if (icing == Icing::Dab && swirl != dab)
            continue;
        // Counting starts one step before `heading`, so three swirls lie at -0.5, 0 and 0.5 around
        // it.
        piping.At({}, heading + step * static_cast<float>(swirl - 1));
        if (icing == Icing::Blobs) {
            piping.Tint(Cream * 0.8f, 1).Ball(rim, { 0.024f, 0.007f, 0.024f }, 8);
            continue;
        }
        piping.Tint(Cream, 1).Ball(rim, { 0.03f, 0.017f, 0.03f }).Ball(rim + K_UpAxis * 0.016f, { 0.02f, 0.013f, 0.02f }, 8);
        if (icing == Icing::Dab)
            continue;
        piping.Ball(rim + Vec3f{ 0, -0.02f, 0.022f }, { 0.014f, 0.028f, 0.008f }, 8)
            .Tint(swirl % 2 ? blue : red, 1)
            .Ball(rim + K_UpAxis * 0.036f, { 0.014f, 0.014f, 0.014f }, 8);
    }
    return piping;
}

constexpr Vec3f PinkIcing{ 0.96f, 0.55f, 0.66f };

Shape MakeCakeStand()
{
    constexpr float rim = 0.02f;

    Shape stand = Painted(China).Cylinder(0.11f, 0.04f, 0.04f, Round).At(K_UpAxis * (CakePlace.y - 0.2f * rim));
    AddDish(stand, 0.22f, rim, China);
    return stand;
}

Shape MakeSponge(const Vec3f& icing)
{
    Shape sponge = Painted(icing);
    // `floor` remembers the top of the tier below, which gives heights of 0.1 and 0.09.
    for (float floor = 0; const Tier& tier : std::span(Tiers).first(2)) {
        const float height = tier.Top - std::exchange(floor, tier.Top);
        // Bare sponge fills the lower half and icing the upper 0.6, so they overlap by a tenth and
        // leave no gap: in the lowest tier from 0 to 0.05 and from 0.04 to 0.1. The sponge is
        // 0.004 narrower, so the icing hides it where they overlap.
        sponge.At(K_UpAxis * (tier.Top - height))
            .Tint({ 0.85f, 0.62f, 0.3f }, 1)
            .Cylinder(tier.Radius - 0.004f, tier.Radius - 0.004f, height / 2, Round);
        sponge.At(K_UpAxis * (tier.Top - height * 0.6f)).Tint(icing, 1).Cylinder(tier.Radius, tier.Radius, height * 0.6f, Round);
        // Under a lantern its top would be white.
        sponge.At(K_UpAxis * tier.Top).Tint(icing * 0.5f, 1).Cylinder(tier.Radius + 0.001f, tier.Radius - 0.004f, 0.003f, Round);
    }
    return sponge;
}

/// `front`: the heading in the world at which its first decoration lies while it isn't turned.
Figure MakeCake(const Vec3f& icing, float front)
{
    Figure cake = MakeDish();
    AddPart(cake, "SPONGE", MakeSponge(icing), "SOL");
    // Each of the six spots carries all its forms at once, as five parts: the swirls, the blobs
    // and three single dabs. Which of them is seen is a matter of hiding the others.
    for (int spot = 0; const auto& [quarters, tier] : Decorations) {
        // Turning the cake by as many quarters brings the spot to `front`.
        const float       heading = front - static_cast<float>(quarters) * K_Pi / 2;
        const std::string number  = std::to_string(spot++);
        AddPart(cake, "HIDE_OK_" + number, MakeDecoration(Tiers[tier], heading, Icing::Swirls), "SOL");
        AddPart(cake, "HIDE_KO_" + number, MakeDecoration(Tiers[tier], heading, Icing::Blobs), "SOL");
        for (int dab = 0; dab < 3; ++dab)
            AddPart(cake, "HIDE_DAB_" + number + "_" + std::to_string(dab), MakeDecoration(Tiers[tier], heading, Icing::Dab, dab), "SOL");
    }
    return cake;
}

Workplace LayTableForCake(Spot in, const Station& station, const Terms& terms, bool withCubs)
{
    const MissionKind kind{ MissionType::CookingCake,
                            withCubs ? "ANIMAL_MODE" : "",
                            withCubs ? MiniGameText::CubsCake : MiniGameText::Cake,
                            AddCakeIcons(in.GetLevel()),
                            { 0, TimeForNext } };
    const Workplace   place(in, station, "P_M_CAKE", "CAKE", kind, terms, { { 0.15f, 0.95f, -0.95f }, { 0, 0.88f, 0.2f } });

    Shape stand;
    // Only z is taken from CakePlace: the stand itself rests on the table, and CakePlace.y is the
    // height at which the cake lies on it.
    Attach(stand, MakeCakeStand(), { 0, 0, CakePlace.z });
    place.Furnish({ 0.9f, 0.5f, 0.6f }, stand);

    const Spray stars{ .Looks    = Spray::Look::Star,
                       .Color    = { 1, 0.85f, 0.35f },
                       .Count    = 22,
                       .Size     = 0.05f,
                       .Growth   = 0.3f,
                       .Speed    = 0.9f,
                       .Spread   = 1.6f,
                       .Lifetime = 0.9f,
                       .Gravity  = 1.2f };
    OfferEffect(place.GetLevel(), "FX_CAKEROW", { stars.Burst(place.GetLevel()) });
    Spray sugar = stars;
    sugar.Looks = Spray::Look::Puff;
    sugar.Color = Cream;
    sugar.Count = 8;
    OfferEffect(place.GetLevel(), "FX_CAKEDAB", { sugar.Burst(place.GetLevel()) });

    const std::string cake = place.GetLevel().MakeName("CAKE");
    place.GetLevel().AddFigure(cake,
                               withCubs ? MakeCake({ 0.36f, 0.19f, 0.1f }, station.Heading + K_Pi) : MakeCake(PinkIcing, station.Heading),
                               { .CastsShadow = false });
    place.Put(cake, Top + CakePlace).Named("CAKE");

    const std::string cub = place.GetLevel().MakeName("CUB");
    AddFigureWithCries(place.GetLevel(), cub, MakeCubInCake({ 0.55f, 0.35f, 0.7f }), { .CastsShadow = false });
    // The cub's own origin lies CubInCake below the cake's foot, and it is there only while the
    // game is played. LetLookOn then links it as the one that looks on.
    place.LetLookOn(ShowWhile(place.Put(cub, Top + CakePlace - K_UpAxis * CubInCake, K_Pi), "M_RUNNING " + place.Mission->OwnName));
    return place;
}

}  // namespace

Shape MakeFullPlate(int plate)
{
    // `plate` has to be an index into Recipes, 0 to 3. The shape holds the nose and both helpings,
    // but not the plate under them.
    Shape full = MakeNose(Recipes[plate]);
    for (int step = 0; step < std::ssize(Recipes[plate].Steps); ++step)
        Attach(full, MakeHelping(Recipes[plate], step), {});
    return full;
}

Shape MakeBareCake()
{
    Shape cake;
    // Raised to the height at which a cake lies on its stand, so that it can be joined with
    // MakeCakeStand at the same origin, as MakeServedCake does.
    return Attach(cake, MakeSponge(PinkIcing), K_UpAxis * CakePlace.y);
}

Shape MakeIcedCake()
{
    Shape cake = MakeBareCake();
    // The same spots as in MakeCake with `front` at 0, all with their swirls, so it looks like the
    // cake of the game.
    for (const auto& [quarters, tier] : Decorations)
        Attach(cake, MakeDecoration(Tiers[tier], -static_cast<float>(quarters) * K_Pi / 2, Icing::Swirls), K_UpAxis * CakePlace.y);
    return cake;
}

Shape MakeServedCake(bool isEaten)
{
    constexpr Vec3f berry{ 0.85f, 0.08f, 0.12f };

    Shape cake = MakeCakeStand();
    if (!isEaten)
        return Attach(cake, MakeIcedCake(), {});
    // Nine crumbs go round in a spiral, each 2.4 further, from 0.03 to 0.142 out and so inside the
    // dish of 0.22. Every third has the colour of a berry.
    for (int crumb = 0; crumb < 9; ++crumb)
        cake.Tint(crumb % 3 == 0 ? berry : PinkIcing, 1)
            .At(K_UpAxis * CakePlace.y, 2.4f * static_cast<float>(crumb))
            .Ball({ 0, 0.004f, 0.03f + 0.014f * static_cast<float>(crumb) }, { 0.011f, 0.007f, 0.009f }, 6);
    return cake;
}

Spot PutPunchGame(Spot in, const Station& station, const Terms& terms)
{
    // FruitCount has to agree in three places: here, in the layers of juice, and in the props that
    // SetOutIngredients makes.
    const std::string defines = "TIVELLE_MODE;PRAISE 3601;NB_COMPONENT " + std::to_string(FruitCount);
    const MissionKind kind{ MissionType::CookingSoup, defines, MiniGameText::Punch, AddPunchIcons(in.GetLevel()) };
    const Workplace   place(in, station, "P_SOUP01", "PUNCH", kind, terms, { { 0, 1.3f, -1.3f }, { 0, 0.85f, 0.3f } });
    // Only the table is furnished. Bowl, cubs and spoon go through Lay instead, so that they can
    // be tied to the station's condition and leave the table free for another game.
    place.Furnish({ 0.75f, 0.2f, 0.15f }, {});
    const Spot top = place.MarkTop();
    place.Lay(top.Build(MakePunchThings()));

    std::vector<Vec3f> paws;
    std::vector<Spot>  cubs;
    // Cubs and paws are filled in step, so POS1 lies before the cub that comes first in
    // DEF_ANIMALS.
    for (const auto& [feet, heading, shirt] : Cubs) {
        const std::string cub = place.GetLevel().MakeName("CUB");
        place.GetLevel().AddFigure(cub, MakeCub(shirt));
        cubs.push_back(place.Lay(top.Put(cub, feet, heading)));
        paws.push_back(InPawsOf(feet, heading));
    }
    PutLinks(place.Mission, "DEF_ANIMALS", cubs);
    const std::string spoon = place.GetLevel().MakeName("SPOON");
    AddFigureWithCries(place.GetLevel(), spoon, MakeStirringSpoon(), { .CastsShadow = false });
    place.LetLookOn(place.Lay(top.Put(spoon, PotPlace + K_UpAxis * (PunchHeight - 0.06f))));

    const Spot pot = place.Mark("DEF_JUICE", Top + PotPlace + K_UpAxis * PunchHeight);
    // All juices lie in the same place and are as wide as the punch but 0.002 thicker, so the one
    // that is brought out covers its surface.
    for (int fruit = 0; fruit < FruitCount; ++fruit)
        PutAway(pot.Build(Unsolid(Painted(GetJuiceColor(fruit)).Cylinder(PunchRadius, PunchRadius, 0.006f, Round))));
    return SetOutIngredients(
        place, station, { .Name = "FRUIT", .Count = FruitCount, .Aside = { -0.08f, -0.1f, -0.1f }, .Make = MakeFruit, .Stations = paws });
}

Spot PutSoupChoice(Spot in, const Station& station, const Terms& terms)
{
    const MissionKind kind{ MissionType::CookingSoupYesNo, "", MiniGameText::SoupChoice, AddSoupChoiceIcons(in.GetLevel()) };
    const Workplace   place(in, station, "P_SOUP01", "SOUP", kind, terms);
    place.Furnish({ 0.75f, 0.2f, 0.15f }, MakeSoupThings());
    place.LetCubLookOn(-0.75f, Cubs[0].Shirt, PotPlace);
    place.LetPotSimmer(0.75f, { 0.2f, 0.42f, 0.62f }, { 0.45f, 0.6f, 0.2f });
    // One food for each of the four saucers. `Aside` leads downwards, so the marks float 0.27
    // above them.
    return SetOutIngredients(place, station, { .Name = "CHOICE_FOOD", .Count = std::ssize(Saucers), .Aside = { 0, -0.27f, -0.02f } });
}

Spot PutPotatoGame(Spot in, const Station& station, const Terms& terms)
{
    // Four lie in the heap and she holds the first; the bowl gets a helping for each.
    constexpr int   potatoes = 5;
    constexpr float time     = 13;

    const MissionKind kind{ MissionType::CuttingPotatoes,
                            "STROKES 3;LASTPOTATO " + std::to_string(LastPotato) + " 5",
                            MiniGameText::Potatoes,
                            AddPotatoIcons(in.GetLevel()),
                            { time } };
    const Workplace   place(in, station, "P_M_POTA", "POTATOES", kind, terms, { { 0.5f, 0.95f, -0.85f }, { -0.05f, 0.8f, 0.2f } });
    place.Furnish({ 0.25f, 0.5f, 0.25f }, MakePotatoThings());
    place.LetCubLookOn(-0.75f, Cubs[1].Shirt, ChipBowl);  // on that side: it would leap through the cook
    place.LetPotSimmer(0.85f, { 0.8f, 0.25f, 0.2f }, { 0.95f, 0.85f, 0.55f });

    // The game takes away marks: what has a condition, as these potatoes may, is shown and hidden by that alone.
    std::vector<Spot> heap;
    // `heap.size()` is the number of the potato at hand, so its name, shade and size have to be
    // taken before it is added at the end.
    for (const auto& [at, heading] : PotatoHeap) {
        const std::string name  = "POTATO" + std::to_string(heap.size());
        const float       shade = 0.85f + 0.1f * static_cast<float>(heap.size() % 3);
        // Only a furnished station builds potatoes and their marks. Otherwise Find below relies on
        // marks that are there already, so the station that furnishes the table has to be put
        // first.
        if (station.Furnished) {
            const float size   = heap.size() + 1 == std::size(PotatoHeap) ? LastPotato : 1;
            const Spot  potato = place.MarkTop().Build(Placed(MakePotato(shade), {}, size), at, heading).Named("HEAPED_POTATO");
            place.Clear(HideWhile(potato, "O_HIDDEN " + in.Mark(name, {})->OwnName));
        }
        heap.push_back(place.GetLevel().Find(name));
    }
    PutLinks(place.Mission, "DEF_HEAP", heap);

    const auto flying = [&](const Vec3f& color) {
        return Spray{ .Looks = Spray::Look::Chip, .Color = color, .Count = 9, .Size = 0.03f, .Speed = 0.9f, .Spread = 0.9f, .Gravity = 3 };
    };
    OfferEffect(place.GetLevel(), "FX_PEEL", { flying({ 0.62f, 0.44f, 0.24f }).Burst(place.GetLevel()) });
    OfferEffect(place.GetLevel(), "FX_SLICE", { flying({ 0.98f, 0.90f, 0.58f }).Burst(place.GetLevel()) });

    const Spot bowl = place.Mark("DEF_POTA", Top + ChipBowl);
    // The helpings pile up from 0.03 to 0.058, still below the bowl's rim at 0.06, each turned by
    // 2.4 against the last so that the slices don't line up.
    for (int potato = 0; potato < potatoes; ++potato)
        PutAway(
            bowl.Build(MakeHelpingOfSlices(), K_UpAxis * (0.03f + 0.007f * static_cast<float>(potato)), 2.4f * static_cast<float>(potato)));
    return place.Mission;
}

Spot PutPlateGame(Spot in, const Station& station, const Terms& terms)
{
    constexpr float time = 50;

    Level&            level = in.GetLevel();
    const MissionKind kind{ MissionType::CookingPlate, "MOSTWRONG 2", MiniGameText::Plates, AddPlateIcons(level), { time, TimeForNext } };
    const Workplace   place(in, station, "P_PLAT01", "PLATE", kind, terms, { { -0.55f, 1.4f, -0.95f }, { 0.02f, 0.96f, 0.2f } });
    place.Furnish(Delft, MakePlateThings());
    place.LetCubLookOn(0.65f, Cubs[3].Shirt, {});
    place.LetPotSimmer(-0.25f, { 0.9f, 0.7f, 0.2f }, { 0.6f, 0.15f, 0.25f });
    // Furnish has built nothing in this case, so pile and cutlery are laid here, under the
    // station's own condition.
    if (!station.Furnished)
        place.Lay(place.MarkTop().Build(MakePlateThings()));
    const Spray stars{ .Looks    = Spray::Look::Star,
                       .Color    = { 1, 0.85f, 0.35f },
                       .Count    = 12,
                       .Size     = 0.04f,
                       .Speed    = 0.8f,
                       .Spread   = 1.2f,
                       .Lifetime = 0.8f,
                       .Gravity  = 1.5f };
    OfferEffect(level, "FX_SERVED", { Steam.Burst(level), stars.Burst(level) });

    constexpr Vec3f overTheEdge{ 0, 0, -0.5f };  // towards who is served

    const Spot plates = place.Mark("DEF_PLATE", Top + PlatePlace);
    place.Mark("PLATES_FROM", Top + PlatePile + K_UpAxis * 0.07f);
    place.Mark("PLATES_TO", Top + PlatePlace + overTheEdge);
    // By reference, as MakeMeal tells by the address which recipe it has. All four meals wait in
    // the same place, put away.
    for (const auto& recipe : Recipes) {
        const std::string meal = level.MakeName("MEAL");
        level.AddFigure(meal, MakeMeal(recipe), { .CastsShadow = false });
        PutAway(plates.Put(meal, {}));
    }
    return place.Mission;
}

Spot PutCakeGame(Spot in, const Station& station, const Terms& terms)
{
    const Workplace place = LayTableForCake(in, station, terms, false);
    place.LetPotSimmer(0.75f, { 0.35f, 0.6f, 0.4f }, { 0.35f, 0.18f, 0.1f });  // chocolate
    return place.Mission;
}

Spot PutCubsCake(Spot in, const Station& station, const Terms& terms)
{
    const Workplace   place = LayTableForCake(in, station, terms, true);
    std::vector<Spot> cubs;
    // Mirrored by `side`: the cubs stand 0.38 to either side of the cake, with headings of -2.2
    // and 2.2 that turn both inwards and towards the front.
    for (const auto& [side, shirt] : { std::pair(1.0f, Vec3f{ 0.85f, 0.6f, 0.15f }), std::pair(-1.0f, Vec3f{ 0.3f, 0.6f, 0.35f }) }) {
        const std::string cub = place.GetLevel().MakeName("CUB");
        place.GetLevel().AddFigure(cub, MakeCub(shirt));
        cubs.push_back(place.Put(cub, Top + Vec3f{ 0.38f * side, 0, 0.06f }, -side * 2.2f));
    }
    PutLinks(place.Mission, "DEF_ANIMALS", cubs);
    return place.Mission;
}
