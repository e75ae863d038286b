#pragma once

#include "Base/DynArray_K.h"
#include "Base/Maths_K.h"
#include "Resources/LinkTo.h"

#include <cstdint>
#include <utility>

// Values that change over time: lists of keys, each a time and a value, in the order of time. A key's value holds
// from its own time on. At and after the last key the track answers the last value, and so it does before the first
// key. Callers ask only tracks that hold a key: what must always have a value gets one when it's loaded.
//
// Keys lie in files as they lie here, except handles.

/// A number from -8 to 7.9998 in 16 bits.
struct Fixed12 {
    static constexpr float Step = 1.0f / 4096;

    constexpr Fixed12() = default;
    constexpr Fixed12(float value) : Raw(static_cast<int16_t>(K_Clamp(value * 4096, -32768, 32767))) {}
    constexpr operator float() const { return Raw * Step; }

    int16_t Raw = 0;
};

struct FixedVec3 {
    constexpr FixedVec3() = default;
    constexpr FixedVec3(const Vec3f& v) : x(v.x), y(v.y), z(v.z) {}
    constexpr operator Vec3f() const { return { x, y, z }; }

    Fixed12 x, y, z;
};

// ---- Keys that are joined by straight lines ----------------------------------------------------

/// What keys without tangents share.
template <class Key>
struct LinearSegment {
    static auto Between(const Key& from, const Key& to, float u) { return from.GetValue() + u * (to.GetValue() - from.GetValue()); }
    static auto Slope(const Key& from, const Key& to, float) { return to.GetValue() - from.GetValue(); }
};

struct ScalarLinearKey : LinearSegment<ScalarLinearKey> {
    float GetTime() const { return Time; }
    float GetValue() const { return Value; }

    float   Time = 0;
    Fixed12 Value;
    int16_t Reserved = 0;
};

/// Its stored value counts in steps of 1/4096.
struct FloatLinearKey : LinearSegment<FloatLinearKey> {
    float GetTime() const { return Time; }
    float GetValue() const { return Value * Fixed12::Step; }

    float Time = 0, Value = 0;
};

struct Vec2LinearKey : LinearSegment<Vec2LinearKey> {
    float GetTime() const { return Time; }
    Vec2f GetValue() const { return Value; }

    float Time = 0;
    Vec2f Value;
};

struct Vec2PackedKey : LinearSegment<Vec2PackedKey> {
    float GetTime() const { return Time; }
    Vec2f GetValue() const { return { x, y }; }

    float   Time = 0;
    Fixed12 x, y;
};

struct Vec3LinearKey : LinearSegment<Vec3LinearKey> {
    float GetTime() const { return Time; }
    Vec3f GetValue() const { return Value; }

    float Time = 0;
    Vec3f Value;
};

struct Vec4Key {
    float GetTime() const { return Time; }
    Vec4f GetValue() const { return Value; }
    /// Between keys w is 1.
    static Vec4f Between(const Vec4Key& from, const Vec4Key& to, float u)
    {
        return Vec4f::FromVec3(Vec3f::Lerp(from.Value.ToVec3(), to.Value.ToVec3(), u));
    }

    float Time = 0;
    Vec4f Value;
};

struct QuantVec4Key : LinearSegment<QuantVec4Key> {
    float GetTime() const { return Time; }
    Vec4f GetValue() const { return { x, y, z, w }; }

    float   Time = 0;
    Fixed12 x, y, z, w;
};

// ---- Keys with tangents --------------------------------------------------------------------------

/// Tangents tell the change over a whole segment, however long it lasts.
template <class Key>
struct HermiteSegment {
    static auto Between(const Key& from, const Key& to, float u)
    {
        const auto p0 = from.GetValue(), t0 = from.GetOutTangent();
        return p0 + u * (t0 + u * (Square(from, to) + u * Cube(from, to)));
    }
    static auto Slope(const Key& from, const Key& to, float u)
    {
        return from.GetOutTangent() + u * (2.0f * Square(from, to) + 3.0f * u * Cube(from, to));
    }

private:
    static auto Square(const Key& from, const Key& to)
    {
        return 3.0f * to.GetValue() - 3.0f * from.GetValue() - 2.0f * from.GetOutTangent() - to.GetInTangent();
    }
    static auto Cube(const Key& from, const Key& to)
    {
        return 2.0f * from.GetValue() - 2.0f * to.GetValue() + from.GetOutTangent() + to.GetInTangent();
    }
};

struct ScalarKey : HermiteSegment<ScalarKey> {
    float GetTime() const { return Time; }
    float GetValue() const { return Value; }
    float GetInTangent() const { return In; }
    float GetOutTangent() const { return Out; }

    float   Time = 0;
    Fixed12 Value, In, Out;
    int16_t Reserved = 0;
};

struct FloatScalarKey : HermiteSegment<FloatScalarKey> {
    float GetTime() const { return Time; }
    float GetValue() const { return Value; }
    float GetInTangent() const { return In; }
    float GetOutTangent() const { return Out; }

    float Time = 0, Value = 0, In = 0, Out = 0;
};

struct Vec2HermiteKey : HermiteSegment<Vec2HermiteKey> {
    float GetTime() const { return Time; }
    Vec2f GetValue() const { return Value; }
    Vec2f GetInTangent() const { return In; }
    Vec2f GetOutTangent() const { return Out; }

    float Time = 0;
    Vec2f Value, In, Out;
};

/// Values beyond the range of Fixed12 are cut off at its ends.
struct Vec3Key : HermiteSegment<Vec3Key> {
    float GetTime() const { return Time; }
    Vec3f GetValue() const { return Value; }
    Vec3f GetInTangent() const { return In; }
    Vec3f GetOutTangent() const { return Out; }
    void  Set(const Vec3f& value, const Vec3f& in, const Vec3f& out) { Value = value, In = in, Out = out; }

    float     Time = 0;
    FixedVec3 Value, In, Out;
    int16_t   Reserved = 0;
};

struct Vec3FloatKey : HermiteSegment<Vec3FloatKey> {
    float GetTime() const { return Time; }
    Vec3f GetValue() const { return Value; }
    Vec3f GetInTangent() const { return In; }
    Vec3f GetOutTangent() const { return Out; }

    float Time = 0;
    Vec3f Value, In, Out;
};

/// Its time is a frame number; each key tells for itself whether its value holds.
struct Vec3FrameKey : HermiteSegment<Vec3FrameKey> {
    static constexpr uint16_t Hold = 0x80;

    float GetTime() const { return Frame * 0.016666668f; }
    Vec3f GetValue() const { return Value; }
    Vec3f GetInTangent() const { return In; }
    Vec3f GetOutTangent() const { return Out; }
    bool  IsHeld() const { return Flags & Hold; }

    int16_t  Frame = 0;
    uint16_t Flags = 0;
    Vec3f    Value, In, Out;
};

// ---- Rotations ---------------------------------------------------------------------------------

struct QuatKey {
    static constexpr float Step = 0.0005f;

    float GetTime() const { return Time; }
    Quat  GetValue() const { return Get(); }
    Quat  Get() const { return { x * Step, y * Step, z * Step, w * Step }; }
    void  Set(const Quat& q)
    {
        const auto store = [](float v) { return static_cast<int16_t>(std::lrint(K_Clamp(v * 2000 + 0.5f, -32768, 32767))); };
        x = store(q.x), y = store(q.y), z = store(q.z), w = store(q.w);
    }
    static Quat Between(const QuatKey& from, const QuatKey& to, float u) { return Quat::Slerp(from.Get(), to.Get(), u); }

    float   Time = 0;
    int16_t x = 0, y = 0, z = 0, w = 0;
};

/// A curve of three angles, answered as the rotation that they make.
struct EulerKey {
    float       GetTime() const { return Angles.Time; }
    Quat        GetValue() const { return Quat::FromEuler(Angles.Value); }
    static Quat Between(const EulerKey& from, const EulerKey& to, float u)
    {
        return Quat::FromEuler(Vec3FloatKey::Between(from.Angles, to.Angles, u));
    }

    Vec3FloatKey Angles;
};

// ---- Keys whose value stays until the next one ---------------------------------------------------

struct WordKey {
    float           GetTime() const { return Time; }
    uint32_t        GetValue() const { return Value; }
    static uint32_t Between(const WordKey& from, const WordKey&, float) { return from.Value; }

    float    Time  = 0;
    uint32_t Value = 0;
};

static_assert(sizeof(ScalarLinearKey) == 8 && sizeof(FloatLinearKey) == 8 && sizeof(Vec2PackedKey) == 8 && sizeof(WordKey) == 8);
static_assert(sizeof(Vec2LinearKey) == 12 && sizeof(QuantVec4Key) == 12 && sizeof(ScalarKey) == 12 && sizeof(QuatKey) == 12);
static_assert(sizeof(Vec3LinearKey) == 16 && sizeof(FloatScalarKey) == 16 && sizeof(Vec4Key) == 20 && sizeof(Vec3Key) == 24);
static_assert(sizeof(Vec2HermiteKey) == 28 && sizeof(Vec3FloatKey) == 40 && sizeof(Vec3FrameKey) == 40 && sizeof(EulerKey) == 40);

// ---- Lists of keys -------------------------------------------------------------------------------

/// Number of the key that ends the segment in which the time lies; the count of keys when there is none.
/// The search begins at a number from 1 on and never goes back.
template <class Key>
int K_FindSegment(std::span<const Key> keys, float time, int from = 1)
{
    const int count = static_cast<int>(keys.size());
    while (from < count && !(keys[from - 1].GetTime() <= time && time < keys[from].GetTime()))
        ++from;
    return from;
}

/// Keys alone.
template <class Key>
class KeyArray : public DynArray_K<Key> {
public:
    using Value = decltype(std::declval<const Key&>().GetValue());
    using DynArray_K<Key>::DynArray_K;

    /// With a hint, which starts at 1, the search goes on where the last one ended: for times that only grow.
    Value Evaluate(float time, int* hint = nullptr) const { return Evaluate(*this, false, time, hint); }
    /// Of some of the keys, where many curves share one list. The hint counts from the first of them.
    Value EvaluateRange(int first, int count, float time, int* hint = nullptr) const
    {
        return Evaluate({ this->Data() + first, static_cast<size_t>(count) }, false, time, hint);
    }

    /// Change in a second; nothing outside the keys.
    Value GetSlope(float time) const
    {
        const int end = K_FindSegment<Key>(*this, time);
        if (end >= this->GetCount())
            return {};
        const Key&  from = (*this)[end - 1];
        const Key&  to   = (*this)[end];
        const float span = to.GetTime() - from.GetTime();
        return Key::Slope(from, to, (time - from.GetTime()) / span) / span;
    }

protected:
    static Value Evaluate(std::span<const Key> keys, bool holds, float time, int* hint)
    {
        const int end = K_FindSegment(keys, time, hint ? *hint : 1);
        if (hint)
            *hint = end;
        const Key& from = keys[end - 1];
        if (holds || end == static_cast<int>(keys.size()))
            return from.GetValue();
        if constexpr (requires { from.IsHeld(); })
            if (from.IsHeld())
                return from.GetValue();
        const Key& to = keys[end];
        return Key::Between(from, to, (time - from.GetTime()) / (to.GetTime() - from.GetTime()));
    }
};

/// Keys behind a word of flags.
template <class Key>
class KeyTrack : public KeyArray<Key> {
public:
    using Value = typename KeyArray<Key>::Value;
    using KeyArray<Key>::KeyArray;

    static constexpr uint16_t Hold = 0x8;  ///< no values between keys

    bool  IsHeld() const { return Flags & Hold; }
    Value Evaluate(float time, int* hint = nullptr) const { return KeyArray<Key>::Evaluate(*this, IsHeld(), time, hint); }
    Value EvaluateRange(int first, int count, float time, int* hint = nullptr) const
    {
        return KeyArray<Key>::Evaluate({ this->Data() + first, static_cast<size_t>(count) }, IsHeld(), time, hint);
    }
    Value GetSlope(float time) const { return IsHeld() ? Value{} : KeyArray<Key>::GetSlope(time); }

    /// Tells, too, whether the curve rises there or stands: an animation that it drives then runs forward.
    Value EvaluateWithDirection(float time, bool* runsForward, int* hint = nullptr) const
    {
        const int start = hint ? *hint : 1;
        const int count = this->GetCount();
        const int end   = K_FindSegment<Key>(*this, time, start);
        *runsForward    = true;
        if (start == count)
            *runsForward = (*this)[count - 1].GetInTangent() >= 0;
        else if (end < count && !IsHeld())
            *runsForward = Key::Slope((*this)[end - 1], (*this)[end], Share(end, time)) >= 0;
        return Evaluate(time, hint);
    }

    bool Load(ReadCursor_K& cursor)
    {
        Flags = cursor.Read<uint16_t>();
        return KeyArray<Key>::Load(cursor);
    }

    uint16_t Flags = 2;

private:
    float Share(int end, float time) const
    {
        const float from = (*this)[end - 1].GetTime();
        return (time - from) / ((*this)[end].GetTime() - from);
    }
};

using ScalarLinearTrack = KeyTrack<ScalarLinearKey>;
using FloatLinearTrack  = KeyTrack<FloatLinearKey>;
using Vec2LinearTrack   = KeyTrack<Vec2LinearKey>;
using Vec2PackedTrack   = KeyTrack<Vec2PackedKey>;
using Vec3LinearTrack   = KeyTrack<Vec3LinearKey>;
using Vec4Track         = KeyTrack<Vec4Key>;
using QuantVec4Track    = KeyTrack<QuantVec4Key>;

using ScalarTrack      = KeyTrack<ScalarKey>;
using FloatScalarTrack = KeyTrack<FloatScalarKey>;
using Vec2HermiteTrack = KeyArray<Vec2HermiteKey>;
using Vec3Track        = KeyTrack<Vec3Key>;
using Vec3FloatTrack   = KeyTrack<Vec3FloatKey>;
using Vec3FrameTrack   = KeyTrack<Vec3FrameKey>;

using QuatKeyArray  = KeyArray<QuatKey>;
using EulerKeyArray = KeyArray<EulerKey>;

/// Words in steps: flags that change over time.
class StepTrack : public KeyArray<WordKey> {
public:
    using KeyArray::KeyArray;
    uint32_t Find(float time, int* hint = nullptr) const { return Evaluate(time, hint); }
};
