/*
 * Makes worse players out of the pilot's pad. One kind is a filter set as the pad's habit: it
 * takes the grip that was meant and gives back the one that is felt, with key changes queued by
 * time and the stick turned or delayed. Its errors come from a seeded generator, so the same seed
 * and input repeat them. The other kind looks at nothing but the clock and sets the pad anew for
 * the next frame.
 */
#include "game/Pilot/Habits.h"

#include "Base/Maths_K.h"
#include "game/Pilot/Menus.h"

#include <deque>

namespace {

constexpr float TooLate = 0.5f;  // seconds
constexpr int   Every   = 3;

/// Of the two groups that keys are mistaken in.
constexpr Key Buttons[] = { Key::A, Key::B, Key::X, Key::Y, Key::RB }, Arrows[] = { Key::Up, Key::Down, Key::Left, Key::Right };

class Clumsiness {
public:
    Clumsiness(const Pilot& pilot, int seed) : Player(&pilot), Dice(static_cast<unsigned>(seed)) {}

    Grip operator()(const Grip& meant)
    {
        // Under a dialog the hands do as meant. What was still queued is dropped, and Last follows
        // along, so that a key held now doesn't count as a fresh press afterwards.
        if (GetDialog()) {
            Pending.clear();
            Felt = Last = meant;
            return meant;
        }
        const float now = Player->GetTime();
        for (size_t key = 0; key < meant.Keys.size(); ++key)
            if (meant.Keys[key] != Last.Keys[key])
                Move(static_cast<Key>(key), meant.Keys[key], now);
        Last = meant;
        // The queue is sorted by time, so the first change that lies ahead ends the loop. A change
        // without delay was queued with the present time and is felt in this same call.
        while (!Pending.empty() && Pending.front().Time <= now) {
            Felt[Pending.front().Which] = Pending.front().IsDown;
            Pending.pop_front();
        }
        Steer(meant, now);
        return Felt;
    }

private:
    struct Change {
        float Time;
        Key   Which;
        bool  IsDown;
    };

    bool Errs() { return Dice() % Every == 0; }

    /// It comes up as it went down.
    void Move(Key key, bool isDown, float now)
    {
        // Kept under the key that was meant, so that the release finds the delay and the key of
        // its press. A late press at 10.0 is felt at 10.5, and its release at 10.05 is felt at
        // 10.55.
        Change& press = Presses[static_cast<size_t>(key)];
        if (isDown) {
            press           = { 0, key, true };
            const bool errs = Errs(), isLate = Dice() % 2 == 0;
            if (errs && isLate)
                press.Time = TooLate;
            else if (errs)
                press.Which = Mistake(key);
        }
        const Change change{ now + press.Time, press.Which, isDown };
        Pending.insert(std::ranges::upper_bound(Pending, change.Time, {}, &Change::Time), change);
    }

    Key Mistake(Key key)
    {
        // The step round the group is 1 to size - 1, so it can't end on the key itself: Right, at
        // 3 among the four arrows, becomes 0, 1 or 2. A key of neither group stays as it is.
        const std::span<const Key> group = std::ranges::find(Arrows, key) != std::end(Arrows) ? std::span<const Key>(Arrows) : Buttons;
        const auto                 own   = std::ranges::find(group, key);
        return own == group.end() ? key
                                  : group[(static_cast<size_t>(own - group.begin()) + 1 + Dice() % (group.size() - 1)) % group.size()];
    }

    void Steer(const Grip& meant, float now)
    {
        constexpr float nearest = K_DegToRad(40), farthest = K_DegToRad(85);

        // One draw holds for half a second. An error is either a lag or a turn, not both; a share
        // of 0.5 turns by 62.5 degrees.
        if (now >= NextStretch) {
            NextStretch = now + TooLate;
            Turn        = 0;
            LagsBehind  = false;
            if (Errs()) {
                LagsBehind        = Dice() % 2 == 0;
                const float share = static_cast<float>(Dice() % 1000) / 1000;
                Turn              = LagsBehind ? 0 : std::lerp(nearest, farthest, share) * (Dice() % 2 == 0 ? 1 : -1);
            }
        }
        Sticks.push_back({ now, meant.X, meant.Y });
        // Leaves the youngest sample that is at least half a second old in front. At 10.0, of 9.4,
        // 9.45 and 9.6 the first goes.
        while (Sticks.size() > 1 && Sticks[1][0] <= now - TooLate)
            Sticks.pop_front();
        const auto& [time, x, y] = LagsBehind ? Sticks.front() : Sticks.back();
        Felt.X                   = x * std::cos(Turn) - y * std::sin(Turn);
        Felt.Y                   = x * std::sin(Turn) + y * std::cos(Turn);
    }

    const Pilot*                                        Player;
    std::mt19937                                        Dice;
    Grip                                                Last, Felt;
    std::array<Change, static_cast<size_t>(Key::Count)> Presses{};  ///< as each went down last
    std::deque<Change>                                  Pending;
    std::deque<std::array<float, 3>>                    Sticks;  ///< of the last half second
    float                                               NextStretch = 0, Turn = 0;
    bool                                                LagsBehind = false;
};

}  // namespace

ClumsyHands::ClumsyHands(Pilot& pilot, int seed) : Player(pilot)
{
    Player.GetPad().SetHabit(Clumsiness(pilot, seed));
}

ClumsyHands::~ClumsyHands()
{
    // The habit keeps a pointer to the pilot, so it has to go before he does.
    Player.GetPad().SetHabit({});
    Player.GetPad().Rest();
}

void BlindHands::Step(Pilot& pilot) const
{
    constexpr float turnsASecond = 3;

    Pad&        pad = pilot.GetPad();
    const float now = pilot.GetTime(), angle = 2 * K_Pi * turnsASecond * now;
    // Down for the first half of a beat. With 0.2 a beat, at 0.45 it is down, and InTurn is at 2,
    // which for two keys is the first again. Beat has to be above 0, as it divides.
    const bool  isDown = std::fmod(now, Beat) < Beat / 2;
    pad.Rest();
    Circles ? pad.SetStick(std::sin(angle), std::cos(angle)) : pad.SetStick(0, Ahead);
    for (const Key key : Held)
        pad.Hold(key);
    for (const Key key : Tapped)
        pad.Hold(key, isDown);
    if (!InTurn.empty())
        pad.Hold(InTurn[static_cast<size_t>(now / Beat) % InTurn.size()], isDown);
}
