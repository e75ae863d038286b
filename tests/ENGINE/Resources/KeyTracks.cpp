/*
 * Evaluates short tracks of keys at chosen times and compares values, slopes and directions with
 * numbers worked out by hand. It covers straight, held and curved segments, rotations that share
 * one list, the rounding of stored numbers, and loading from bytes. Keys are built by two small
 * helpers, and the fixture supplies the heap that the tracks need.
 */
#include "Resources/KeyTracks.h"

#include "TestObjects.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

class KeyTracks : public testing::Test {
protected:
    TestObjects Objects;  // tracks lie in the engine's heap
};

Vec2LinearKey Key(float time, float x, float y)
{
    Vec2LinearKey key;
    key.Time  = time;
    key.Value = { x, y };
    return key;
}

ScalarKey Curve(float time, float value, float in, float out)
{
    ScalarKey key;
    key.Time  = time;
    key.Value = value;
    key.In    = in;
    key.Out   = out;
    return key;
}

}  // namespace

TEST_F(KeyTracks, FindTheSegmentThatBeginsAtAKey)
{
    struct Case {
        float Time, Linear, Held;
    };
    // Halfway from 10 to 20 is 15, while a held track stays at 10 until the next key. At the last
    // key and after it, the last value remains.
    const Case cases[] = {
        { 1, 10, 10 }, { 1.5f, 15, 10 }, { 2, 20, 20 }, { 2.5f, 10, 20 },
        { 3, 0, 0 },   { 99, 0, 0 },     { 0, 0, 0 },  // before the first key: the last value
    };
    Vec2LinearTrack track{ Key(1, 10, 1), Key(2, 20, 1), Key(3, 0, 1) };
    Vec2LinearTrack held = track;
    held.Flags |= Vec2LinearTrack::Hold;
    // The hint may be wrong, as when time jumps from 99 back to 0, and the result must still be
    // the one found without it.
    int hint = 1;
    for (const Case& c : cases) {
        EXPECT_FLOAT_EQ(track.Evaluate(c.Time).x, c.Linear) << c.Time;
        EXPECT_FLOAT_EQ(held.Evaluate(c.Time).x, c.Held) << c.Time;
        EXPECT_FLOAT_EQ(track.Evaluate(c.Time, &hint).x, c.Linear) << c.Time;
    }
    EXPECT_EQ(hint, 3);
    // The slope is (0 - 20) / (3 - 2) = -20. There is none at the last key or on a held track.
    EXPECT_FLOAT_EQ(track.GetSlope(2.5f).x, -20);
    EXPECT_FLOAT_EQ(track.GetSlope(3).x, 0);
    EXPECT_FLOAT_EQ(held.GetSlope(2.5f).x, 0);
}

TEST_F(KeyTracks, FourFloatsHaveWOneBetweenKeys)
{
    Vec4Track track;
    track.Add({ 0, { 0, 2, 4, 0.5f } });
    track.Add({ 1, { 2, 4, 8, 0.7f } });
    const Vec4f middle = track.Evaluate(0.5f);
    EXPECT_FLOAT_EQ(middle.z, 6);
    // A plain mix would give 0.6 here; the stored w comes back only at a key.
    EXPECT_FLOAT_EQ(middle.w, 1);
    EXPECT_FLOAT_EQ(track.Evaluate(1).w, 0.7f);
}

TEST_F(KeyTracks, CurvesFollowTheirTangents)
{
    // From 0 up to 1 and back down: tangents tell the change over the whole segment, two seconds here.
    ScalarTrack track{ Curve(0, 0, 0, 4), Curve(2, 0, -4, 0) };
    // In the middle the tangents add (4 - -4) / 8 = 1 to the mean of both values, 0. At the start,
    // a change of 4 over two seconds is a slope of 2.
    EXPECT_FLOAT_EQ(track.Evaluate(1), 1);
    EXPECT_FLOAT_EQ(track.GetSlope(0), 2);

    // Each call expects the opposite of what the flag held before, which shows that it was
    // written.
    bool forward = false;
    track.EvaluateWithDirection(0.5f, &forward);
    EXPECT_TRUE(forward);
    track.EvaluateWithDirection(1.5f, &forward);
    EXPECT_FALSE(forward);
    track.EvaluateWithDirection(2, &forward);
    EXPECT_TRUE(forward);
    int last = 2;
    track.EvaluateWithDirection(2, &forward, &last);
    EXPECT_FALSE(forward);
}

TEST_F(KeyTracks, ManyCurvesShareOneList)
{
    QuatKeyArray keys;
    for (const float angle : { 3.0f, 0.0f, 1.0f, 2.0f }) {
        QuatKey key;
        key.Time = angle;
        key.Set(Quat::SetAxisAngle(angle, K_UpAxis));
        keys.Add(key);
    }
    // Keys 1 to 3 have the times 0, 1 and 2. The shorter range ends at time 1, so 1.5 gives its
    // last angle. Key 0 belongs to neither range.
    EXPECT_NEAR(keys.EvaluateRange(1, 3, 1.5f).AngleTo({}), 1.5f, 0.002f);
    EXPECT_NEAR(keys.EvaluateRange(1, 2, 1.5f).AngleTo({}), 1, 0.002f);
}

TEST_F(KeyTracks, StoredNumbersAreCutOffAtTheirRange)
{
    Vec3Key key;
    key.Set({ 1.00001f, -1.00001f, 99 }, {}, {});
    // One is stored as 4096, and the small excess is lost. 99 would be 405504, so it stops at the
    // largest 16-bit number.
    EXPECT_EQ(key.Value.x.Raw, 4096);
    EXPECT_EQ(key.Value.y.Raw, -4096);
    EXPECT_EQ(key.Value.z.Raw, 32767);

    QuatKey turn;
    turn.Set({});
    EXPECT_EQ(turn.w, 2000);
    EXPECT_EQ(turn.x, 0);
    EXPECT_FLOAT_EQ(turn.Get().w, 1);
}

TEST_F(KeyTracks, LoadExactlyWhatIsThere)
{
    // Two bytes of flags, four of count and two keys of eight bytes make 22. Flag 8 is the one for
    // holding.
    std::vector<std::byte> stored(2 + 4 + 2 * 8);
    stored[0] = std::byte{ 8 };
    stored[2] = std::byte{ 2 };
    ScalarLinearTrack track;
    ReadCursor_K      whole(stored);
    EXPECT_TRUE(track.Load(whole));
    EXPECT_EQ(track.GetCount(), 2);
    EXPECT_EQ(track.GetSpare(), 0);
    EXPECT_TRUE(track.IsHeld());

    // Two bytes are missing from the second key. The load fails and also drops the keys that the
    // track had before.
    ReadCursor_K cut(std::span<const std::byte>(stored).first(20));
    EXPECT_FALSE(track.Load(cut));
    EXPECT_TRUE(track.IsEmpty());
}
