#pragma once

#include "Vocabulary/States.h"
#include "game/Pilot/Pad.h"
#include "game/Pilot/Session.h"

#include <array>
#include <iosfwd>
#include <random>

class CreaturesMove_G;
class Node_K;
class Player_G;

/// Where to go: a place, or wherever the node of that name is at the moment.
struct Goal {
    Goal(float x, float y, float z) : Place{ x, y, z } {}
    Goal(const Vec3f& place) : Place(place) {}
    Goal(const char* name) : Name(name) {}
    Goal(std::string name) : Name(std::move(name)) {}

    Vec3f       Place;
    std::string Name;
};

/// Plays the game as a person does: looks at it to decide, and does everything with the pad.
/// What he can't do in time ends the test, with where the hero stood, in which state, and what was being tried.
class Pilot : public Session {
public:
    using Condition = std::function<bool()>;

    /// On a course, or in the sample game. Ends when the hero stands, unless the game starts at its title.
    explicit Pilot(Course& course, const Setup& setup = {});
    explicit Pilot(const Setup& setup = {});

    // ---- Looking ----

    bool             HasHero() const;
    Player_G&        GetHero() const;
    CreaturesMove_G& GetMover() const;
    Vec3f            GetPosition() const;
    State            GetState() const;
    bool             IsOnGround() const;
    Vec3f            GetEye() const;

    Node_K* Find(const std::string& name) const;  ///< null: the level has no such node
    Vec3f   Locate(const Goal& goal) const;
    float   GetDistanceTo(const Goal& goal) const;  ///< seen from above

    /// The hero's states, one after the other, and the life that he lost, since the start or the last Forget.
    const std::vector<State>& GetStates() const { return States; }
    bool                      WasIn(State state) const;
    int                       GetLifeLost() const { return LifeLost; }
    void                      Forget();

    // ---- Hands ----

    /// From now on he holds that player's pad and looks at his view.
    void TakePad(int player);
    Pad& GetPad() { return Pads[static_cast<size_t>(Player)]; }
    void Hold(Key key) { GetPad().Hold(key); }
    void Release(Key key) { GetPad().Release(key); }
    /// Down, and up again after so long.
    void Press(Key key, float seconds = 0.05f);
    /// The stick, as the camera stands now, for a direction of the world. Length 1 is full speed.
    void Steer(const Vec3f& direction);
    void SteerTo(const Goal& goal, float speed = 1);

    // ---- Time ----

    void Wait(float seconds);
    /// Frame after frame; `doing` is called before each.
    void Until(const std::string& what, const Condition& done, float patience = 10, const std::function<void()>& doing = {});
    void WaitFor(State state, float patience = 10);
    /// Until a level is there, the console is free, and the hero stands.
    void WaitForHero(float patience = 30);

    // ---- On foot. Each goes in a straight line. ----

    /// Arrives, and stands.
    void WalkTo(const Goal& goal, float within = 0.06f);
    /// Passes it at full speed, and keeps the stick.
    void RunThrough(const Goal& goal, float within = 0.15f);
    /// Takes off at once, steers in the air, and lands.
    void JumpTo(const Goal& goal);
    void DoubleJumpTo(const Goal& goal);

    /// Sticks and buttons at random. `check` is called before each frame.
    void Fumble(float seconds, std::mt19937& dice, const std::function<void()>& check = {}, bool mayPause = false);

    [[noreturn]] void GiveUp(const std::string& what) const;

protected:
    void BeforeFrame() override;
    void AfterFrame() override;

private:
    void Begin(bool awaitsHero);
    void FlyTo(const Goal& goal, bool jumpsAgain);

    std::array<Pad, 2> Pads;
    int                Player = 0;
    std::vector<State> States;
    int                Life = 0, LifeLost = 0;
};

void PrintTo(State state, std::ostream* stream);
