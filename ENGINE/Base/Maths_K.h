#pragma once

#include <cmath>
#include <cstdint>

// Maths of the whole system: vectors, rotations, matrices and the damping of values over time.
//
// Angles are radians. Y is up, the ground plane is XZ, forward is +Z.
// Vectors are rows: p' = p * M, and in A * B the matrix A is applied first. In a * b of two
// quaternions, b is applied first.
// Results come back by value and must be used; what changes its object in place has a name that says
// so (Set, Assign, Normalize, Clamp, Limit, Remove, InPlace). Dividing by a length of zero leaves zero.

struct Vec2f;
struct Vec3f;
struct Vec4f;
struct Quat;
struct Mat4x4;

inline constexpr float K_Pi      = 3.1415927f;
inline constexpr float K_Epsilon = 1e-6f;  ///< below it a length or a squared length counts as zero

constexpr float K_DegToRad(float degrees)
{
    return static_cast<float>(double{ degrees } * K_Pi / 180.0);
}
constexpr float K_MaxFloat(float a, float b)
{
    return b < a ? a : b;
}
constexpr float K_MinFloat(float a, float b)
{
    return b > a ? a : b;
}
constexpr float K_Clamp(float value, float low, float high)
{
    return value > low ? K_MinFloat(value, high) : low;
}  ///< never NaN
constexpr float K_InverseOrZero(float value)
{
    return value != 0.0f ? 1.0f / value : 0.0f;
}
inline float K_DivSqrt(float a, float b)
{
    return a / std::sqrt(b);
}

/// Two floats: texture coordinates, screen positions, a sine with its cosine.
struct [[nodiscard]] Vec2f {
    float x = 0.0f;
    float y = 0.0f;

    constexpr Vec2f& Set(float newX, float newY) { return *this = { newX, newY }; }
    constexpr Vec2f  Mul(float s) const { return { x * s, y * s }; }
    Vec2f&           Normalize();  ///< a zero vector stays zero
    bool             IsEqual(const Vec2f& v) const { return std::abs(x - v.x) < K_Epsilon && std::abs(y - v.y) < K_Epsilon; }

    static constexpr Vec2f Min(const Vec2f& a, const Vec2f& b) { return { a.x < b.x ? a.x : b.x, a.y < b.y ? a.y : b.y }; }
    static constexpr Vec2f Max(const Vec2f& a, const Vec2f& b) { return { a.x > b.x ? a.x : b.x, a.y > b.y ? a.y : b.y }; }
};

constexpr Vec2f operator+(const Vec2f& a, const Vec2f& b)
{
    return { a.x + b.x, a.y + b.y };
}
constexpr Vec2f operator-(const Vec2f& a, const Vec2f& b)
{
    return { a.x - b.x, a.y - b.y };
}
constexpr Vec2f operator-(const Vec2f& v)
{
    return { -v.x, -v.y };
}
constexpr Vec2f operator*(const Vec2f& v, float s)
{
    return { v.x * s, v.y * s };
}
constexpr Vec2f operator*(float s, const Vec2f& v)
{
    return v * s;
}
constexpr Vec2f operator/(const Vec2f& v, float s)
{
    return v * (1.0f / s);
}
constexpr Vec2f& operator+=(Vec2f& a, const Vec2f& b)
{
    return a = a + b;
}
constexpr Vec2f& operator-=(Vec2f& a, const Vec2f& b)
{
    return a = a - b;
}
constexpr Vec2f& operator*=(Vec2f& v, float s)
{
    return v = v * s;
}
constexpr Vec2f& operator/=(Vec2f& v, float s)
{
    return v = v / s;
}

/// A position, a direction or three angles. There is no ==: ask IsEqual, which forgives rounding.
struct [[nodiscard]] Vec3f {
    float x = 0.0f;
    float y = 0.0f;
    float z = 0.0f;

    constexpr Vec3f&       Set(float newX, float newY, float newZ) { return *this = { newX, newY, newZ }; }
    constexpr Vec3f        Add(const Vec3f& v) const { return { x + v.x, y + v.y, z + v.z }; }
    constexpr Vec3f        Sub(const Vec3f& v) const { return { x - v.x, y - v.y, z - v.z }; }
    constexpr Vec3f        Negate() const { return { -x, -y, -z }; }
    constexpr Vec3f        Mul(float s) const { return { x * s, y * s, z * s }; }
    constexpr Vec3f        Div(float s) const { return Mul(1.0f / s); }
    constexpr Vec3f        AddScaled(float s, const Vec3f& v) const { return { x + s * v.x, y + s * v.y, z + s * v.z }; }
    constexpr Vec3f&       AddAssign(const Vec3f& v) { return *this = Add(v); }
    constexpr Vec3f&       SubAssign(const Vec3f& v) { return *this = Sub(v); }
    constexpr Vec3f&       MulAssign(float s) { return *this = Mul(s); }
    constexpr Vec3f&       DivAssign(float s) { return *this = Div(s); }
    static constexpr Vec3f Scale(float s, const Vec3f& v) { return v.Mul(s); }

    constexpr float DotProduct(const Vec3f& v) const { return x * v.x + y * v.y + z * v.z; }
    constexpr Vec3f Cross(const Vec3f& v) const { return { y * v.z - z * v.y, z * v.x - x * v.z, x * v.y - y * v.x }; }

    constexpr float        GetNorm2() const { return x * x + y * y + z * z; }
    constexpr float        GetNorm2XZ() const { return x * x + z * z; }
    float                  GetNorm() const { return std::sqrt(GetNorm2()); }
    float                  GetNormXZ() const { return std::sqrt(GetNorm2XZ()); }
    static constexpr float DistanceSq(const Vec3f& a, const Vec3f& b) { return a.Sub(b).GetNorm2(); }
    static constexpr float GetDist2XZ(const Vec3f& a, const Vec3f& b) { return a.Sub(b).GetNorm2XZ(); }
    static float           Distance(const Vec3f& a, const Vec3f& b) { return a.Sub(b).GetNorm(); }

    /// Each component closer than 1e-6.
    bool IsEqual(const Vec3f& v) const
    {
        return std::abs(x - v.x) < K_Epsilon && std::abs(y - v.y) < K_Epsilon && std::abs(z - v.z) < K_Epsilon;
    }
    bool IsNotEqual(const Vec3f& v) const { return !IsEqual(v); }

    Vec3f& Normalize() { return MulAssign(K_InverseOrZero(GetNorm())); }
    bool   SafeNormalize();          ///< false, and unchanged, when the squared length is 1e-6 or less
    bool   SafeNormalizeXZ();        ///< in the ground plane: y becomes 0, unless the rest is too short
    bool   ClampNormMax(float max);  ///< true when it was longer
    bool   ClampNormMin(float min);  ///< true when it was shorter; a zero vector has no direction and stays
    bool   NormalizeByMax();         ///< also right for huge and tiny vectors; false for zero

    static constexpr Vec3f Lerp(const Vec3f& a, const Vec3f& b, float t) { return a.Add(b.Sub(a).Mul(t)); }
    static constexpr Vec3f Min(const Vec3f& a, const Vec3f& b)
    {
        return { K_MinFloat(a.x, b.x), K_MinFloat(a.y, b.y), K_MinFloat(a.z, b.z) };
    }
    static constexpr Vec3f Max(const Vec3f& a, const Vec3f& b)
    {
        return { K_MaxFloat(a.x, b.x), K_MaxFloat(a.y, b.y), K_MaxFloat(a.z, b.z) };
    }

    /// Two unit vectors across this unit vector and across each other.
    void MakeBasis(Vec3f* u, Vec3f* v) const;
    /// A basis like that of MakeBasis, with u also across a reference vector.
    void MakeBasisToward(const Vec3f& reference, Vec3f* u, Vec3f* v) const;
    /// This unit vector tilted by the half angle of a cone; the azimuth says to which side.
    Vec3f ConeDirection(float azimuth, float halfAngle) const;

    /// Without the part that points against the plane's normal (any length); pointing away, it stays.
    Vec3f ClipAgainstPlane(const Vec3f& normal) const;
    /// Without its part along the normal (any length).
    Vec3f ProjectOnPlane(const Vec3f& normal) const;
};

constexpr Vec3f operator+(const Vec3f& a, const Vec3f& b)
{
    return a.Add(b);
}
constexpr Vec3f operator-(const Vec3f& a, const Vec3f& b)
{
    return a.Sub(b);
}
constexpr Vec3f operator-(const Vec3f& v)
{
    return v.Negate();
}
constexpr Vec3f operator*(const Vec3f& v, float s)
{
    return v.Mul(s);
}
constexpr Vec3f operator*(float s, const Vec3f& v)
{
    return v.Mul(s);
}
constexpr Vec3f operator/(const Vec3f& v, float s)
{
    return v.Div(s);
}
constexpr Vec3f& operator+=(Vec3f& a, const Vec3f& b)
{
    return a.AddAssign(b);
}
constexpr Vec3f& operator-=(Vec3f& a, const Vec3f& b)
{
    return a.SubAssign(b);
}
constexpr Vec3f& operator*=(Vec3f& v, float s)
{
    return v.MulAssign(s);
}
constexpr Vec3f& operator/=(Vec3f& v, float s)
{
    return v.DivAssign(s);
}

inline constexpr Vec3f K_ZeroVector{ 0.0f, 0.0f, 0.0f };
inline constexpr Vec3f K_SideAxis{ 1.0f, 0.0f, 0.0f };  ///< to the left of who looks along the forward axis
inline constexpr Vec3f K_UpAxis{ 0.0f, 1.0f, 0.0f };
inline constexpr Vec3f K_ForwardAxis{ 0.0f, 0.0f, 1.0f };

/// Four floats: a point with w = 1, a colour, or a bounding sphere with the radius in w.
/// The operators work on all four; Dot, Cross and the lengths on x, y, z.
struct [[nodiscard]] Vec4f {
    float x = 0.0f;
    float y = 0.0f;
    float z = 0.0f;
    float w = 0.0f;

    constexpr Vec4f&       Set(float newX, float newY, float newZ, float newW) { return *this = { newX, newY, newZ, newW }; }
    static constexpr Vec4f FromVec3(const Vec3f& v) { return { v.x, v.y, v.z, 1.0f }; }
    constexpr Vec3f        ToVec3() const { return { x, y, z }; }

    constexpr Vec4f Sub(const Vec4f& v) const { return { x - v.x, y - v.y, z - v.z, 1.0f }; }  ///< w becomes 1
    constexpr Vec4f AddTo(const Vec4f& v) const { return { x + v.x, y + v.y, z + v.z, w + v.w }; }
    constexpr Vec4f SubTo(const Vec4f& v) const { return { x - v.x, y - v.y, z - v.z, w - v.w }; }
    constexpr Vec4f MulScalar(float s) const { return { x * s, y * s, z * s, w * s }; }
    constexpr Vec4f SubScaled(float s, const Vec4f& v) const { return { x - s * v.x, y - s * v.y, z - s * v.z, w }; }  ///< keeps w

    constexpr float Dot(const Vec4f& v) const { return x * v.x + y * v.y + z * v.z; }
    constexpr Vec4f Cross(const Vec4f& v) const { return FromVec3(ToVec3().Cross(v.ToVec3())); }  ///< w is 1
    constexpr float LengthSq() const { return x * x + y * y + z * z; }
    float           Length() const { return std::sqrt(LengthSq()); }

    Vec4f& Normalize();             ///< x, y, z to length 1; w stays
    bool   NormalizeSafe();         ///< all four by 1 / length; false, and unchanged, when the squared length is 1e-6 or less
    bool   NormalizeByMax();        ///< as Vec3f::NormalizeByMax; w is scaled along
    bool   ClampLength(float max);  ///< all four by max / length when longer; true when it was

    static constexpr Vec4f Lerp(const Vec4f& a, const Vec4f& b, float t) { return a.AddTo(b.SubTo(a).MulScalar(t)); }
    static constexpr Vec4f Min(const Vec4f& a, const Vec4f& b)
    {
        return { K_MinFloat(a.x, b.x), K_MinFloat(a.y, b.y), K_MinFloat(a.z, b.z), K_MinFloat(a.w, b.w) };
    }
    static constexpr Vec4f Max(const Vec4f& a, const Vec4f& b)
    {
        return { K_MaxFloat(a.x, b.x), K_MaxFloat(a.y, b.y), K_MaxFloat(a.z, b.z), K_MaxFloat(a.w, b.w) };
    }
    Vec4f        Abs() const { return { std::abs(x), std::abs(y), std::abs(z), std::abs(w) }; }
    static Vec4f AbsMinus(const Vec4f& a, const Vec4f& b) { return a.Abs().SubTo(b); }  ///< |a| - b
};

constexpr Vec4f operator+(const Vec4f& a, const Vec4f& b)
{
    return a.AddTo(b);
}
constexpr Vec4f operator-(const Vec4f& a, const Vec4f& b)
{
    return a.SubTo(b);
}
constexpr Vec4f operator-(const Vec4f& v)
{
    return { -v.x, -v.y, -v.z, -v.w };
}
constexpr Vec4f operator*(const Vec4f& v, float s)
{
    return v.MulScalar(s);
}
constexpr Vec4f operator*(float s, const Vec4f& v)
{
    return v.MulScalar(s);
}
constexpr Vec4f operator/(const Vec4f& v, float s)
{
    return v.MulScalar(1.0f / s);
}
constexpr Vec4f& operator+=(Vec4f& a, const Vec4f& b)
{
    return a = a + b;
}
constexpr Vec4f& operator-=(Vec4f& a, const Vec4f& b)
{
    return a = a - b;
}
constexpr Vec4f& operator*=(Vec4f& v, float s)
{
    return v = v * s;
}
constexpr Vec4f& operator/=(Vec4f& v, float s)
{
    return v = v / s;
}

/// A rotation: axis * sin(angle / 2), cos(angle / 2). Starts as "no rotation".
struct [[nodiscard]] Quat {
    float x = 0.0f;
    float y = 0.0f;
    float z = 0.0f;
    float w = 1.0f;

    Quat& Set(float newW, float newX, float newY, float newZ) { return *this = { newX, newY, newZ, newW }; }  ///< w comes first

    // Rotations made from something else.

    static Quat SetAxisAngle(float angle, const Vec3f& unitAxis);
    static Quat FromRotationVector(const Vec3f& v);  ///< v is axis * angle
    static Quat FromEuler(const Vec3f& angles);      ///< about X first, then Y, then Z
    static Quat FromMatrix(const Mat4x4& m);
    static Quat FromTo(const Vec3f& from, const Vec3f& to);  ///< shortest way from one direction to another, any lengths
    /// From b to a, after turning about an axis by a's heading.
    static Quat FromToWithTwist(const Vec3f& a, const Vec3f& b, const Vec3f& axis);
    /// Turns the forward axis onto a unit direction: heading about up, then pitch. No rotation for a vertical one.
    static Quat FromDirection(const Vec3f& dir, const Vec3f& up);
    static Quat Unpack(uint32_t code);

    /// Rotation as one stored word: x, y, z of the rotation vector in 10, 12 and 10 bits.
    uint32_t Pack() const;
    Vec3f    ToRotationVector() const;
    Vec3f    ToEuler() const;
    void     ToRotation3(Mat4x4* out) const;  ///< writes the 3x3 part only
    Mat4x4   ToMat4x4() const;

    /// The same four floats read as unit axis (x, y, z) and angle (w), and back.
    Quat ToAxisAngle() const;
    Quat AxisAngleToQuat() const;

    constexpr Quat Conjugate() const { return { -x, -y, -z, w }; }
    constexpr Quat Multiply(const Quat& q) const  ///< this * q
    {
        return { w * q.x + q.w * x + (y * q.z - z * q.y), w * q.y + q.w * y + (z * q.x - x * q.z), w * q.z + q.w * z + (x * q.y - y * q.x),
                 w * q.w - (x * q.x + y * q.y + z * q.z) };
    }
    constexpr Quat& MultiplyInPlace(const Quat& q) { return *this = Multiply(q); }
    constexpr Quat  MulConjugate(const Quat& q) const { return Multiply(q.Conjugate()); }
    constexpr Quat& Scale(float s) { return *this = { x * s, y * s, z * s, w * s }; }

    constexpr Vec3f RotateVec3(const Vec3f& v) const
    {
        const Quat turned = Multiply({ v.x, v.y, v.z, 0.0f }).MulConjugate(*this);
        return { turned.x, turned.y, turned.z };
    }
    constexpr Vec4f RotateVector(const Vec4f& v) const { return Vec4f::FromVec3(RotateVec3(v.ToVec3())); }  ///< w is 1

    float DotClamped(const Quat& q) const { return K_Clamp(x * q.x + y * q.y + z * q.z + w * q.w, -1.0f, 1.0f); }
    float AngleTo(const Quat& q) const { return 2.0f * std::acos(std::abs(DotClamped(q))); }
    Quat& Normalize();  ///< no rotation when all four are nearly 0

    Quat  Pow(float t) const;  ///< the same axis, t times the angle
    Quat& PowInPlace(float t) { return *this = Pow(t); }
    /// Both by the shorter arc; t = 0 is a.
    static Quat Slerp(const Quat& a, const Quat& b, float t);

    bool ClampAngle(float max);                       ///< true when the angle was larger
    void RemoveRoll();                                ///< keeps heading and pitch
    void LimitCone(const Vec3f& dir, float max);      ///< forward at most max away from a direction
    void LimitPlane(const Vec3f& normal, float max);  ///< forward at most max out of a plane
    void LimitTowards(const Vec3f& dir, float max);   ///< as LimitCone, turning the heading first

    /// Rotation vectors from q0 to q1, from q0 to q3 and from q1 to q2.
    static void RelativeRotationVectors(const Quat& q0, const Quat& q1, const Quat& q2, const Quat& q3, Vec3f* from0To1, Vec3f* from0To3,
                                        Vec3f* from1To2);
    /// q followed by a blend of the rotation vector v * t and the rotation vector p + w * t.
    static Quat BlendRotationVectors(const Quat& q, const Vec3f& p, const Vec3f& v, const Vec3f& w, float t);
};

constexpr Quat operator*(const Quat& a, const Quat& b)
{
    return a.Multiply(b);
}

/// Rows 0 to 2 are the axes, row 3 is the translation; the fourth column is 0 0 0 1. Starts as identity.
struct [[nodiscard]] Mat4x4 {
    float m[4][4] = { { 1, 0, 0, 0 }, { 0, 1, 0, 0 }, { 0, 0, 1, 0 }, { 0, 0, 0, 1 } };

    constexpr Vec3f GetRow(int row) const { return { m[row][0], m[row][1], m[row][2] }; }
    constexpr Vec3f GetTranslation() const { return GetRow(3); }
    constexpr void  SetRow(int row, const Vec3f& v)  ///< leaves the fourth column
    {
        m[row][0] = v.x;
        m[row][1] = v.y;
        m[row][2] = v.z;
    }
    constexpr void SetTranslation(const Vec3f& v) { SetRow(3, v); }

    constexpr Vec3f TransformVector(const Vec3f& v) const  ///< a direction: no translation
    {
        return { v.x * m[0][0] + v.y * m[1][0] + v.z * m[2][0], v.x * m[0][1] + v.y * m[1][1] + v.z * m[2][1],
                 v.x * m[0][2] + v.y * m[1][2] + v.z * m[2][2] };
    }
    constexpr Vec3f TransformPoint(const Vec3f& p) const
    {
        return { p.x * m[0][0] + p.y * m[1][0] + p.z * m[2][0] + m[3][0], p.x * m[0][1] + p.y * m[1][1] + p.z * m[2][1] + m[3][1],
                 p.x * m[0][2] + p.y * m[1][2] + p.z * m[2][2] + m[3][2] };
    }
    constexpr Vec4f RotateVector(const Vec4f& v) const { return Vec4f::FromVec3(TransformVector(v.ToVec3())); }  ///< w is 1
    Vec4f           TransformCoord(const Vec3f& p) const;  ///< through a projection: divided by the resulting w; w is 1

    Mat4x4  Multiply(const Mat4x4& first) const;  ///< first * this: the argument is applied first
    Mat4x4& MultiplyInPlace(const Mat4x4& first) { return *this = Multiply(first); }
    void    Multiply3x3(const Mat4x4& first, Mat4x4* out) const;  ///< writes the 3x3 part only
    void    PreMultiply3x3(const Mat4x4& first);                  ///< in place; the translation stays

    Mat4x4 Transpose() const;
    void   Transpose3x3(Mat4x4* out) const;        ///< writes the 3x3 part only
    void   SetRotationPart(const Mat4x4& source);  ///< the axes of the source, no translation

    Mat4x4 InvertOrthonormal() const;     ///< rotation and translation only
    Mat4x4 InvertAffine() const;          ///< any scale; a matrix flattened to nothing gives zeros
    bool   Invert3x3(Mat4x4* out) const;  ///< writes the 3x3 part only; false, and nothing written, without an inverse

    /// Each of the nine elements at most 1e-6 apart; the translation is not compared.
    bool IsEqual3x3(const Mat4x4& other) const;
    bool IsNotEqual3x3(const Mat4x4& other) const { return !IsEqual3x3(other); }

    Vec3f ToEuler() const;  ///< the angles that Quat::FromEuler takes

    /// Axes from a direction (row 2) and up; row 0 points to dir x up.
    static Mat4x4 FromDirUp(const Vec3f& dir, const Vec3f& up);
    void          SetRotationFromDirUp(const Vec3f& dir, const Vec3f& up);  ///< the 3x3 part only
    static Mat4x4 FromTRS(const Vec3f& translation, const Quat& rotation, const Vec3f& scale);
    static Mat4x4 FromTRUniform(const Vec3f& translation, const Quat& rotation, float scale);
    static Mat4x4 LookAtLH(const Vec3f& eye, const Vec3f& at, const Vec3f& up);  ///< view matrix, left-handed
};

inline Mat4x4 operator*(const Mat4x4& a, const Mat4x4& b)
{
    return b.Multiply(a);
}  ///< a is applied first

/// Three rows of four floats, the fourth unused: inertia and its inverse. Vectors are columns here.
struct [[nodiscard]] Mat3x3 {
    float m[3][4] = { { 1, 0, 0, 0 }, { 0, 1, 0, 0 }, { 0, 0, 1, 0 } };

    constexpr Vec3f GetRow(int row) const { return { m[row][0], m[row][1], m[row][2] }; }
    constexpr Vec3f GetColumn(int column) const { return { m[0][column], m[1][column], m[2][column] }; }
    constexpr Vec3f Transform(const Vec3f& v) const
    {
        return { GetRow(0).DotProduct(v), GetRow(1).DotProduct(v), GetRow(2).DotProduct(v) };
    }
    static Mat3x3 Multiply(const Mat3x3& a, const Mat3x3& b);
    static Mat3x3 MultiplyTransposed(const Mat3x3& a, const Mat3x3& b);  ///< a times b transposed
};

/// A ray, or with a radius above 0 the way of a moving sphere.
struct [[nodiscard]] Segment {
    Vec3f Origin;
    float Length = 0.0f;
    Vec3f Direction;  ///< unit; zero when both ends are the same
    float Radius = 0.0f;

    void            Set(const Vec3f& from, const Vec3f& to);  ///< leaves the radius
    constexpr Vec3f GetEnd() const { return Origin.AddScaled(Length, Direction); }
    Vec4f           GetBoundingSphere() const;              ///< radius in w
    Segment         Transform(const Mat4x4& matrix) const;  ///< length and radius take the scale along the way
};

Vec2f K_SinCos(float angle);                               ///< x: sine, y: cosine
float K_AngleBetween(const Vec3f& a, const Vec3f& b);      ///< 0 when one of them has no length
void  K_RotateBasisPair(float angle, Vec3f* a, Vec3f* b);  ///< turns both axes in their plane
/// Squared length of q - p0 along the line from p0 to p1.
float K_ProjectedDist2(const Vec3f& p0, const Vec3f& p1, const Vec3f& q);
/// The point of a line that is nearest to another point, both seen from above.
Vec3f K_ClosestPointOnLineXZ(const Vec3f& origin, const Vec3f& dir, const Vec3f& point);
/// Tangent of a surface, made perpendicular to its normal; w is the side of the third axis, -1 or 1.
Vec4f K_OrthoTangent(const Vec3f& normal, const Vec3f& tangent, const Vec3f& bitangent);
/// Half the size of a box, measured along an axis given in the box's own axes.
float K_AbsDot(const Vec3f& halfExtents, const Vec4f& axis, Vec4f* absoluteAxis = nullptr);
/// Turns space over at a plane: its unit normal, and in w what makes the sum 0 for its points.
Mat4x4 K_PlaneReflectionMatrix(const Vec4f& plane);
/// v bounced off a surface; v itself when it already leaves it.
Vec3f K_ReflectVector(const Vec3f& unitNormal, const Vec3f& v);
Vec4f K_Vec4Transform(const Mat4x4& matrix, const Vec4f& v);  ///< all four components
/// Velocity of a point of a turning body; w comes from the body's velocity.
Vec4f PointVelocity(const Vec4f& centre, const Vec4f& point, const Vec4f& angularVelocity, const Vec4f& velocity);
/// Height (-1 to 1) of the waves at a place: density per unit, speed per second.
float WaterWave(const Vec3f& place, float density, float speed, float time);

/// Speed to throw with from one point to another under gravity and air drag (0: none), so that the flight
/// covers the ground at the given speed. False when it is out of reach or straight above.
bool ComputeBallisticVelocity(const Vec3f& from, const Vec3f& to, float gravity, float drag, float speed, Vec3f* out);

// Damping: the gap to the target shrinks by the factor k (above 1) every 0.033 seconds, whatever the
// frame rate. dt is the frame's time in seconds. Nearly there is there.

float DampFloat(float current, float target, float k, float dt);
Vec3f DampVec3(const Vec3f& current, const Vec3f& target, float k, float dt);
Quat  DampQuat(const Quat& current, const Quat& target, float k, float dt);
/// The cheaper, straight-line form: close to the others for short frames.
float DampFloatLinear(float current, float target, float k, float dt);
Vec3f DampVec3Linear(const Vec3f& current, const Vec3f& target, float k, float dt);
/// Follows a target that jumps: the accumulator runs after it with a limited speed, and the result stays
/// between maxBelow under and maxAbove over the target.
float DampFloatSpeedCapped(float current, float target, float k, float dt, float* accumulator, float speed, float maxAbove, float maxBelow);
/// 0 inside the width, else the value moved towards 0 by the width.
constexpr float K_DeadZone(float value, float width)
{
    return value > -width && value < width ? 0.0f : value > 0.0f ? value - width : value + width;
}

/// Runs a chain of vector and matrix operations whose results are known. Answers the error in percent:
/// anything but nearly 0 means that this machine's floats can't be trusted.
float K_FpuSelfTest();

// Stored fixed-point numbers: a signed 16-bit integer counts 1 / 4096.

constexpr float K_FixedToFloat(int16_t value)
{
    return value * 0.000244140625f;
}
int16_t K_FloatToFixed(float value);  ///< cut towards zero; what doesn't fit becomes the nearest that does
