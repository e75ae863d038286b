#pragma once

#include "Craft/Level.h"
#include "CutScenes/RtcCompiler.h"
#include "Writer/Rtc.h"

/// Tells a scripted cut-scene, from its beginning to its end. All that is told happens at once and goes on by itself;
/// only Wait, Say and the fades let time pass. The player sees it between black bands, and may skip it.
///
///     Scene       scene(level, "WISP");
///     const Actor hero = scene.CastHero(), wisp = scene.Bring("WISP", { 0, 1, 2 });
///     scene.Place(hero, {}).Shot({ eye, aim }, { nearer, aim }, 4).Move(wisp, { 0, 0.3f, 0.5f }, 2).Wait(2);
///     scene.Face(hero, { 0, 0, 1 }).Say(WispGreets, 3).Finish();
///
/// Places are the level's, or count from the node that the game plays the scene at ("RTCSTART WISP NODE").
class Scene {
public:
    struct Actor {
        size_t Index;
    };
    /// A camera sees 78 degrees across: half a unit away the hero fills half of the picture.
    struct View {
        Vec3f Eye, Aim;
    };
    enum class Mode {
        Watched,
        PlayedThrough,  ///< the player keeps his pad and his camera: no bands, no shots, no skipping
    };

    Scene(Level& level, std::string name, Mode mode = Mode::Watched);
    /// One that several levels share: each declares it.
    Scene(Bundle& file, std::string name);
    /// Writes its file, and declares it to the game.
    void Finish();

    // ---- Who takes part ----

    /// The player, by his class.
    Actor CastHero(const std::string& character = "P_PAKO");
    /// A creature of the level, by its class or its node's name; or a node that is only hidden, shown or set in motion.
    /// Those of the level stay as the scene leaves them.
    Actor Cast(const std::string& name);
    /// A thing right below the level, whose name no other has: it can be placed, moved and turned, too.
    Actor Cast(Spot thing);
    /// A prop or figure of the level, the kit or GetBundle() that is there for this scene only. A figure plays one animation
    /// all the while: a resource, such as "GANDER_ANIM7" for number 7 of the figure "GANDER".
    Actor   Bring(const std::string& object, const Vec3f& place, float heading = 0, const std::string& animation = "");
    Bundle& GetBundle() const { return Own; }

    // ---- What they do ----

    /// At once. Creatures are put on the ground below.
    Scene& Place(Actor who, const Vec3f& place, float heading = 0);
    /// For creatures, on their own feet, from where they were placed; full speed is 1. Give them the time: whom Place or Play is told
    /// of next arrives first.
    Scene& Walk(Actor who, const Vec3f& to, float speed = 0.5f);
    /// For those that were brought, and things: in a straight line, or in a leap so high.
    Scene& Move(Actor who, const Vec3f& to, float seconds, float leap = 0);
    Scene& Face(Actor who, const Vec3f& place);
    /// For those of the level: an animation that is made for the scene, or a resource, such as "P_PAKO_ANIM28".
    Scene& Play(Actor who, const writer::Animation& animation);
    Scene& Play(Actor who, const std::string& animation);
    Scene& Hide(Actor who);
    Scene& Show(Actor who);
    /// Starts what Spot::Animate gave the node.
    Scene& StartMotion(Actor node);

    // ---- What is seen and heard ----

    /// A cut. A scene without shots is seen through the player's camera; else the first one belongs at its beginning.
    Scene& Shot(const View& view) { return Shot(view, view, 1); }
    /// A cut to a camera that travels.
    Scene& Shot(const View& from, const View& to, float seconds) { return Shot(std::vector{ from, to }, seconds); }
    /// The same past several views, in a smooth curve.
    Scene& Shot(const std::vector<View>& way, float seconds);
    Scene& Sound(const writer::Sound& sound, float loudness = 1);
    /// Any line of the script language: "STARTRTCFX SHAKEPAD 1". Actors go by the names that they were cast with.
    Scene& Script(const std::string& line);

    // ---- Time ----

    Scene& Wait(float seconds);
    /// Since its beginning. Then all those that were brought have begun their animations.
    float GetTime() const { return Now; }
    /// A subtitle, by its number in TRTEXT. Two lines of 45 letters fit.
    Scene& Say(int text, float seconds = 3);
    /// The same, over what is told next.
    Scene& SayOver(int text, float seconds);
    /// A scene that ends in the dark leaves it to the game to bring the picture back.
    Scene& FadeOut();
    /// At the beginning: for a scene that follows a dark screen.
    Scene& FadeIn();

private:
    /// One of the actors. The script directs creatures; tracks move all others.
    struct Role {
        struct Step {
            float Begin, End;
            Vec3f To;
            float Leap;
        };
        struct Turn {
            float Begin, End;
            float To;
        };
        Vec3f GetPlace(float time) const;
        float GetHeading(float time) const;

        writer::Rtc::Actor Track;
        bool               IsTracked = false;
        bool               IsPlaced  = false;  ///< the scene knows where he is
        bool               IsWalking = false;  ///< the game moves him, until the script waits for him
        std::string        Idle{};             ///< the animation that he begins with
        Vec3f              Start{};
        float              StartHeading = 0;
        std::vector<Step>  Steps{};
        std::vector<Turn>  Turns{};
    };
    struct Line {
        float       Time;
        std::string Text;
        int         About = -1;  ///< the role that it places: dropped when a track moves that
    };

    Actor AddRole(const Role& role);
    /// Answers its name, by which the next line may name it.
    std::string AddMark(const Vec3f& place, float heading = 0);
    void        TellPlace(Actor who, const Vec3f& place, float heading);
    void        EndWalk(Actor who);
    void        Turn(Role& role, const Vec3f& way);
    void        AddKey(float time, int id, uint32_t argument = 0);
    void        Compile(const std::string& line, float time = 0);
    void        CompileScript();
    void        AddTracks(const Role& role);
    std::string MakeName(const std::string& kind) { return Name + "_" + kind + std::to_string(++NameCount); }

    Level*            Stage = nullptr;
    Bundle&           Own;
    const std::string Name;
    const Mode        Kind = Mode::Watched;

    float             Now = 0;
    std::vector<Role> Roles;
    std::vector<Line> Lines;
    writer::Rtc       Film;
    RtcCompiler       Compiler;
    int               NameCount = 0;
};

using Actor = Scene::Actor;
