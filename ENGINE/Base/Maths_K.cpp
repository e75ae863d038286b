/*
 * Computes with vectors, quaternions, matrices and segments, and adds helpers for damping,
 * reflection and ballistics. Vectors are rows that stand left of a matrix, so translation sits in
 * row 3. In a product of quaternions the right factor acts first. SetAxisAngle and FromTo build
 * rotations, ToRotationVector and ToMat4x4 read them out, and the Limit methods apply a FromTo
 * turn that KeepWithin has shortened. Many functions compare a length or its square with K_Epsilon
 * and answer a default or the unchanged input below it. Nothing is kept between calls; the one
 * running value, in DampFloatSpeedCapped, belongs to the caller.
 */
#include "Base/Maths_K.h"

#include <algorithm>

namespace {

/// Scales three components to length 1 through their largest, so that no square overflows or vanishes.
/// Answers the factor that a fourth component needs, 0 when all three are 0.
float NormalizeThreeByMax(float& x, float& y, float& z)
{
    const float ax = std::abs(x), ay = std::abs(y), az = std::abs(z);
    float*      largest = &z;
    if (ax > ay && ax > az)
        largest = &x;
    else if (ay >= ax && ay > az)
        largest = &y;

    const float magnitude = std::abs(*largest);
    if (magnitude == 0.0f)
        return 0.0f;
    // Sign and magnitude are taken before the divisions, which overwrite the component that
    // largest points to. For (3, 4, 0) the divisions give (0.75, 1, 0) of length 1.25, and the
    // last step gives (0.6, 0.8, 0).
    const float sign = *largest < 0.0f ? -1.0f : 1.0f;
    x /= magnitude;
    y /= magnitude;
    z /= magnitude;
    *largest           = sign;
    const float factor = 1.0f / std::sqrt(x * x + y * y + z * z);
    x *= factor;
    y *= factor;
    z *= factor;
    return factor;
}

/// Turns a correction back until no more than max is left of it. Answers false when none is needed.
bool KeepWithin(Quat* correction, float max)
{
    // The conjugate is the way back from the full correction. Clamped to max and applied after the
    // correction, it leaves exactly that much undone: of a 50 degree correction with max at 20, 30
    // degrees remain.
    Quat left = correction->Conjugate();
    if (!left.ClampAngle(max))
        return false;
    *correction = left * *correction;
    return true;
}

/// Inverse of the 3x3 part: nine cofactors by the inverse of the determinant.
void WriteInverse3x3(const float (&s)[4][4], float inverseDeterminant, float (&d)[4][4])
{
    const float r            = inverseDeterminant;
    // All nine values are computed before the first is written, so source and destination may be
    // the same matrix. Row 3 and column 3 of the destination aren't touched.
    const float result[3][3] = {
        { (s[1][1] * s[2][2] - s[2][1] * s[1][2]) * r, -(s[0][1] * s[2][2] - s[0][2] * s[2][1]) * r,
          (s[0][1] * s[1][2] - s[0][2] * s[1][1]) * r },
        { -(s[1][0] * s[2][2] - s[2][0] * s[1][2]) * r, (s[0][0] * s[2][2] - s[2][0] * s[0][2]) * r,
          -(s[0][0] * s[1][2] - s[0][2] * s[1][0]) * r },
        { (s[2][1] * s[1][0] - s[2][0] * s[1][1]) * r, -(s[2][1] * s[0][0] - s[2][0] * s[0][1]) * r,
          (s[0][0] * s[1][1] - s[0][1] * s[1][0]) * r },
    };
    for (int row = 0; row < 3; ++row)
        std::copy_n(result[row], 3, d[row]);
}

float Determinant3x3(const float (&s)[4][4])
{
    return s[0][0] * s[1][1] * s[2][2] + s[2][1] * s[1][0] * s[0][2] + s[2][0] * s[0][1] * s[1][2] - s[0][2] * s[1][1] * s[2][0]
         - s[2][2] * s[1][0] * s[0][1] - s[1][2] * s[2][1] * s[0][0];
}

/// Share of the gap that closes in a frame.
float DampingFactor(float k, float dt)
{
    // What remains of the gap is k to the power of -dt/0.033, so the outcome doesn't depend on how
    // time is cut into frames. With k = 2, a step of 0.033 s closes half, and one of 0.066 s
    // closes 0.75, the same as two short ones.
    return static_cast<float>(1.0 - 1.0 / std::pow(double{ k }, double{ dt } / double{ 0.033f }));
}

/// A straight line is close for a short way only: a long one, of slow frames, is cut into pieces.
float LinearDampingFactor(float k, float dt)
{
    const float way    = (1.0f - 1.0f / k) * (k / 0.033f) * dt;
    // Each piece is at most 1 long, where x - x²/2 has its peak; further on, the share would fall
    // again and turn negative. With k = 2 and dt = 0.0495 the way is 1.5, cut into two pieces of
    // 0.75. Each closes 0.469, together about 0.718.
    const float pieces = K_MaxFloat(std::ceil(way), 1.0f);
    const float each   = way / pieces;
    const float share  = each * (1.0f - each / 2.0f);
    return pieces > 1.0f ? 1.0f - std::pow(1.0f - share, pieces) : share;
}

}  // namespace

// Vectors

Vec2f& Vec2f::Normalize()
{
    return *this *= K_InverseOrZero(std::sqrt(x * x + y * y));
}

bool Vec3f::SafeNormalize()
{
    // Written as a negated comparison so that NaN is refused too. A refused vector keeps its
    // value.
    if (!(GetNorm2() > K_Epsilon))
        return false;
    Normalize();
    return true;
}

bool Vec3f::SafeNormalizeXZ()
{
    // Tested before y is cleared, so a vector that points straight up or down comes back whole.
    if (!(GetNorm2XZ() > K_Epsilon))
        return false;
    y = 0.0f;
    MulAssign(1.0f / GetNormXZ());
    return true;
}

bool Vec3f::ClampNormMax(float max)
{
    const float squared = GetNorm2();
    if (!(squared > max * max))
        return false;
    MulAssign(K_DivSqrt(max, squared));
    return true;
}

bool Vec3f::ClampNormMin(float min)
{
    const float squared = GetNorm2();
    // A vector of almost no length has no direction to stretch along, so it is left short and the
    // answer is false.
    if (!(squared > K_Epsilon && squared < min * min))
        return false;
    MulAssign(K_DivSqrt(min, squared));
    return true;
}

bool Vec3f::NormalizeByMax()
{
    return NormalizeThreeByMax(x, y, z) != 0.0f;
}

// Expects a unit vector. Crossing with Y would vanish near the Y axis, so beyond 0.99 the X axis
// serves instead: (0, 1, 0) gives u = (0, 0, -1) and v = (1, 0, 0). The copy in self lets u or v
// be this very vector.
void Vec3f::MakeBasis(Vec3f* u, Vec3f* v) const
{
    const Vec3f self = *this;
    *u               = y > 0.99f || y < -0.99f ? Vec3f{ 0.0f, z, -y } : Vec3f{ z, 0.0f, -x };
    u->Normalize();
    *v = u->Cross(self).Normalize();
}

// u stands across both directions, and v is the part of reference at right angles to this vector,
// so it leans towards reference. When the two are parallel, or one is zero, there is no such plane
// and MakeBasis picks one.
void Vec3f::MakeBasisToward(const Vec3f& reference, Vec3f* u, Vec3f* v) const
{
    const Vec3f self         = *this;
    Vec3f       across       = self.Cross(reference);
    const float acrossLength = across.GetNorm();
    across *= K_InverseOrZero(acrossLength);
    const Vec3f third       = across.Cross(self);
    const float thirdLength = third.GetNorm();
    if (acrossLength < K_Epsilon || thirdLength < K_Epsilon) {
        self.MakeBasis(u, v);
        return;
    }
    *u = across;
    *v = third / thirdLength;
}

Vec3f Vec3f::ConeDirection(float azimuth, float halfAngle) const
{
    Vec3f u, v;
    MakeBasis(&u, &v);
    const Vec2f around = K_SinCos(azimuth), tilt = K_SinCos(halfAngle);
    // K_SinCos puts the sine in x and the cosine in y. So halfAngle 0 gives the vector itself, and
    // azimuth 0 tilts it towards u.
    return tilt.y * *this + tilt.x * (around.y * u + around.x * v);
}

// Takes away only motion into the plane: with normal (0, 1, 0), (1, -1, 0) becomes (1, 0, 0) while
// (1, 1, 0) stays.
Vec3f Vec3f::ClipAgainstPlane(const Vec3f& normal) const
{
    return DotProduct(normal) < 0.0f ? ProjectOnPlane(normal) : *this;
}

// The normal may have any length, as a copy is normalized first. One too short for that leaves the
// vector unchanged.
Vec3f Vec3f::ProjectOnPlane(const Vec3f& normal) const
{
    Vec3f unit = normal;
    return unit.SafeNormalize() ? AddScaled(-DotProduct(unit), unit) : *this;
}

// Only x, y and z are scaled; w passes through.
Vec4f& Vec4f::Normalize()
{
    const float inverse = K_InverseOrZero(Length());
    return *this        = { x * inverse, y * inverse, z * inverse, w };
}

bool Vec4f::NormalizeSafe()
{
    if (!(LengthSq() > K_Epsilon))
        return false;
    *this *= 1.0f / Length();
    return true;
}

bool Vec4f::NormalizeByMax()
{
    const float factor = NormalizeThreeByMax(x, y, z);
    if (factor == 0.0f)
        return false;
    w *= factor;
    return true;
}

bool Vec4f::ClampLength(float max)
{
    const float length = Length();
    if (!(length > max))
        return false;
    *this *= max / length;
    return true;
}

// Rotations

Quat Quat::SetAxisAngle(float angle, const Vec3f& unitAxis)
{
    const Vec2f half = K_SinCos(angle * 0.5f);
    return { unitAxis.x * half.x, unitAxis.y * half.x, unitAxis.z * half.x, half.y };
}

// Here the four numbers are not a rotation yet: x, y, z hold a unit axis and w the angle in
// radians, the form that ToAxisAngle answers.
Quat Quat::AxisAngleToQuat() const
{
    return SetAxisAngle(w, { x, y, z });
}

Quat Quat::ToAxisAngle() const
{
    // Rounding can push w slightly past 1, where acos has no answer.
    const float half  = std::acos(K_Clamp(w, -1.0f, 1.0f));
    const float sine  = std::sin(half);
    const float scale = sine > K_Epsilon ? 1.0f / sine : 1.0f;
    return { x * scale, y * scale, z * scale, 2.0f * half };
}

Quat Quat::FromRotationVector(const Vec3f& v)
{
    const float angle = v.GetNorm();
    return angle < K_Epsilon ? Quat{} : SetAxisAngle(angle, v / angle);
}

// The direction is the axis and the length the angle. A turn of more than half a circle is told
// the short way round: 270 degrees about an axis become 90 about its opposite, so the length stays
// within pi.
Vec3f Quat::ToRotationVector() const
{
    const float cosine = K_Clamp(w, -1.0f, 1.0f);
    const float sine   = std::sqrt(1.0f - cosine * cosine);
    if (!(sine > K_Epsilon))
        return {};
    const Vec3f axis  = Vec3f{ x, y, z } / sine;
    const float angle = 2.0f * std::acos(cosine);
    return angle > 3.141592f ? -axis * (6.283184f - angle) : axis * angle;
}

Quat Quat::FromEuler(const Vec3f& angles)
{
    // The rightmost factor acts first: X, then Y, then Z. Mat4x4::ToEuler takes the same order
    // apart.
    return SetAxisAngle(angles.z, { 0, 0, 1 }) * SetAxisAngle(angles.y, { 0, 1, 0 }) * SetAxisAngle(angles.x, { 1, 0, 0 });
}

Vec3f Quat::ToEuler() const
{
    return ToMat4x4().ToEuler();
}

Quat Quat::FromMatrix(const Mat4x4& matrix)
{
    const auto& m     = matrix.m;
    const float trace = m[0][0] + m[1][1] + m[2][2];
    Quat        result;
    // A positive trace means a w above 0.5, large enough to divide by. The identity has trace 3,
    // root 2 and w = 1.
    if (trace > 0.0f) {
        const float root = std::sqrt(trace + 1.0f);
        const float r    = 0.5f / root;
        result           = { (m[1][2] - m[2][1]) * r, (m[2][0] - m[0][2]) * r, (m[0][1] - m[1][0]) * r, root * 0.5f };
    } else {
        // Half turns have no usable w: begin with the largest axis.
        int i = m[0][0] < m[1][1] ? 1 : 0;
        if (m[i][i] < m[2][2])
            i = 2;
        const int   j = (i + 1) % 3, k = (j + 1) % 3;
        // Starting from the largest diagonal entry keeps the root away from 0. Half a turn about X
        // has the diagonal (1, -1, -1), so root is 2, the axis (1, 0, 0) and w 0.
        const float root = std::sqrt(m[i][i] - m[j][j] - m[k][k] + 1.0f);
        const float r    = 0.5f * K_InverseOrZero(root);
        float       axis[3];
        axis[i] = root * 0.5f;
        axis[j] = (m[j][i] + m[i][j]) * r;
        axis[k] = (m[k][i] + m[i][k]) * r;
        result  = { axis[0], axis[1], axis[2], (m[j][k] - m[k][j]) * r };
    }
    return result.Normalize();
}

// Each row is the image of one axis, as row vectors need. The formula holds for a quaternion of
// length 1.
void Quat::ToRotation3(Mat4x4* out) const
{
    out->SetRow(0, { 1.0f - 2.0f * y * y - 2.0f * z * z, 2.0f * x * y + 2.0f * w * z, 2.0f * x * z - 2.0f * w * y });
    out->SetRow(1, { 2.0f * x * y - 2.0f * w * z, 1.0f - 2.0f * x * x - 2.0f * z * z, 2.0f * y * z + 2.0f * w * x });
    out->SetRow(2, { 2.0f * x * z + 2.0f * w * y, 2.0f * y * z - 2.0f * w * x, 1.0f - 2.0f * x * x - 2.0f * y * y });
}

Mat4x4 Quat::ToMat4x4() const
{
    Mat4x4 result;
    ToRotation3(&result);
    return result;
}

// Too short a quaternion has no direction to keep and becomes the default one, which
// FromRotationVector also answers for no turn.
Quat& Quat::Normalize()
{
    const float length = std::sqrt(x * x + y * y + z * z + w * w);
    return length < K_Epsilon ? *this = {} : Scale(1.0f / length);
}

Quat Quat::FromTo(const Vec3f& from, const Vec3f& to)
{
    const float fromLength = from.GetNorm(), toLength = to.GetNorm();
    if (!(fromLength >= K_Epsilon && toLength >= K_Epsilon))
        return {};
    const Vec3f a = from / fromLength, b = to / toLength;

    // The cross product with the direction half way gives sin(angle / 2) times the axis. Beyond a right
    // angle, the direction half way to -b is the more exact one and gives the cosine.
    if (a.DotProduct(b) >= 0.0f) {
        // For X to Y, the direction half way is (0.707, 0.707, 0) and the cross product (0, 0,
        // 0.707): the sine of 45 degrees along Z. The cosine then follows from sine2.
        const Vec3f axis  = a.Cross((a + b).Normalize());
        const float sine2 = axis.GetNorm2();
        if (sine2 < K_Epsilon)
            return {};
        return { axis.x, axis.y, axis.z, std::sqrt(K_Clamp(1.0f - sine2, 0.0f, 1.0f)) };
    }
    Vec3f       axis    = a.Cross((b - a).Normalize());
    const float cosine2 = axis.GetNorm2();
    if (cosine2 >= K_Epsilon) {
        const float cosine = std::sqrt(cosine2);
        // The axis has length cos(angle / 2) here and needs sin(angle / 2). At 120 degrees the
        // cosine is 0.5, the factor 1.732 and the new length 0.866.
        axis *= std::sqrt(K_MaxFloat(1.0f - cosine2, 0.0f)) / cosine;
        return { axis.x, axis.y, axis.z, cosine };
    }

    // Opposite directions: half a turn about any axis across them.
    const bool swapEnds = std::abs(a.x) > std::abs(a.y) && std::abs(a.y) < std::abs(a.z);
    axis                = a.Cross(swapEnds ? Vec3f{ a.z, a.y, a.x } : Vec3f{ a.z, a.x, a.y });
    // Shuffling the components may give back the same direction, as it does for three equal ones;
    // the cross product is then zero and MakeBasis supplies an axis.
    if (!axis.SafeNormalize()) {
        Vec3f unused;
        a.MakeBasis(&axis, &unused);
    }
    return { axis.x, axis.y, axis.z, 0.0f };
}

// The turn leads from b to a, against the order of the parameters. Before it comes a twist about
// axis by the heading of a in the XZ plane.
Quat Quat::FromToWithTwist(const Vec3f& a, const Vec3f& b, const Vec3f& axis)
{
    return FromTo(b, a) * SetAxisAngle(std::atan2(a.x, a.z), axis);
}

// First yaw about up, then pitch about the axis across the heading. dir has to be of unit length,
// since its dot product with the heading is read as the cosine of the pitch. A vertical dir has no
// heading and gives the default quaternion.
Quat Quat::FromDirection(const Vec3f& dir, const Vec3f& up)
{
    if (dir.GetNorm2XZ() < K_Epsilon)
        return {};
    Vec3f heading = dir;
    if (!heading.SafeNormalizeXZ())
        heading = K_ForwardAxis;
    float yaw = std::acos(K_Clamp(heading.z, -1.0f, 1.0f));
    // acos answers only 0 to pi, so the side has to come from a cross product; the pitch below
    // gets its sign in the same way.
    if (up.DotProduct(K_ForwardAxis.Cross(heading)) < 0.0f)
        yaw = -yaw;

    float pitch = std::acos(K_Clamp(heading.DotProduct(dir), -1.0f, 1.0f));
    Vec3f axis  = heading.Cross(up);
    if (axis.GetNorm2() > 0.0f) {
        axis.Normalize();
        if (heading.Cross(dir).DotProduct(axis) < 0.0f)
            pitch = -pitch;
    } else {
        axis = up;
    }
    return SetAxisAngle(pitch, axis) * SetAxisAngle(yaw, up);
}

// Stores the rotation vector in 10, 12 and 10 bits for x, y and z, from the top down. The scales
// map pi to 511 and 2047, and the cast drops the fraction. A quarter turn about Y gives 1.5708 *
// 651.58 = 1023.5, stored as 1023, which Unpack reads as about 1.5700.
uint32_t Quat::Pack() const
{
    const Vec3f r    = ToRotationVector();
    const auto  code = [](float value, double scale, int limit) {
        return static_cast<uint32_t>(std::clamp(static_cast<int>(value * scale), -limit, limit));
    };
    return code(r.x, 162.65634731359182, 511) << 22 | (code(r.y, 651.5803188863453, 2047) & 0xFFF) << 10
         | (code(r.z, 162.65634731359182, 511) & 0x3FF);
}

Quat Quat::Unpack(uint32_t code)
{
    // Each field is moved to the top of the word and back down as a signed number, which spreads
    // its sign bit. The factors are the inverses of those in Pack.
    const auto x = static_cast<int32_t>(code) >> 22;
    const auto y = static_cast<int32_t>(code << 10) >> 20;
    const auto z = static_cast<int32_t>(code << 22) >> 22;
    return FromRotationVector({ static_cast<float>(x) * 0.006147931000024605f, static_cast<float>(y) * 0.0015347302105581696f,
                                static_cast<float>(z) * 0.006147931000024605f });
}

Quat Quat::Pow(float t) const
{
    // A turn below about 0.002 radians comes back whole, whatever t is, because the division by
    // the sine would lose its precision. DampQuat thereby lands on its target at the end.
    if (!(w * w < 0.999999f))
        return *this;
    const float half  = std::acos(w);
    const float scale = std::sin(half * t) / std::sqrt(1.0f - w * w);
    return { x * scale, y * scale, z * scale, std::cos(half * t) };
}

Quat Quat::Slerp(const Quat& a, const Quat& b, float t)
{
    if (t == 0.0f)
        return a;
    float       cosine = a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
    // q and -q are the same rotation. Flipping the share of b when the dot product is negative
    // takes the shorter way.
    const float side   = cosine < 0.0f ? -1.0f : 1.0f;
    cosine *= side;

    float       shareA = 1.0f - t, shareB = t;
    const float angle    = std::acos(K_MinFloat(cosine, 1.0f));
    // With no angle between them the sine is 0 and can't divide, so the plain linear shares stay
    // and the result is normalized instead.
    const bool  straight = angle == 0.0f;
    if (!straight) {
        const float sine = std::sin(angle);
        shareA           = std::sin(shareA * angle) / sine;
        shareB           = std::sin(shareB * angle) / sine;
    }
    shareB *= side;
    Quat result{ shareA * a.x + shareB * b.x, shareA * a.y + shareB * b.y, shareA * a.z + shareB * b.z, shareA * a.w + shareB * b.w };
    return straight ? result.Normalize() : result;
}

// Keeps the axis and shortens the turn, answering whether it did. For 90 degrees and max at 60,
// the half angle goes from 45 to 30 degrees: x, y, z are scaled by 0.5 / 0.707 and w becomes
// 0.866. A sine near 0 leaves no usable axis, so nothing is shortened.
bool Quat::ClampAngle(float max)
{
    w                = K_Clamp(w, -1.0f, 1.0f);
    const float sine = std::sqrt(1.0f - w * w);
    if (!(sine > K_Epsilon))
        return false;
    const float half = std::acos(w);
    float       wanted;
    if (-max * 0.5f > half)
        wanted = -max * 0.5f;
    else if (max * 0.5f < half)
        wanted = max * 0.5f;
    else
        return false;
    const float scale = std::sin(wanted) / sine;
    *this             = { x * scale, y * scale, z * scale, std::cos(wanted) };
    return true;
}

// Rebuilds the rotation from its forward direction alone: a turn about the up axis to the same
// heading, then the shortest turn up or down to it. Neither of them rolls.
void Quat::RemoveRoll()
{
    const Vec3f forward = RotateVec3(K_ForwardAxis);
    const Quat  heading = SetAxisAngle(std::atan2(forward.x, forward.z), K_UpAxis);
    *this               = FromTo(heading.RotateVec3(K_ForwardAxis), forward) * heading;
}

void Quat::LimitCone(const Vec3f& dir, float max)
{
    // Turns forward just far enough towards dir that max is left between them; inside the cone
    // nothing changes.
    Quat correction = FromTo(RotateVec3(K_ForwardAxis), dir);
    if (KeepWithin(&correction, max))
        *this = correction * *this;
}

void Quat::LimitPlane(const Vec3f& normal, float max)
{
    const Vec3f forward = RotateVec3(K_ForwardAxis);
    const Vec3f inPlane = forward.AddScaled(-normal.DotProduct(forward), normal);
    // A forward direction along the normal has no projection to turn towards, so the rotation
    // stays. The normal has to be of unit length.
    if (inPlane.GetNorm() >= 0.00001f)
        LimitCone(inPlane, max);
}

void Quat::LimitTowards(const Vec3f& dir, float max)
{
    const Vec3f forward = RotateVec3(K_ForwardAxis);
    Quat        heading = FromTo({ forward.x, 0.0f, forward.z }, { dir.x, 0.0f, dir.z });
    // KeepWithin leaves the full correction in place when none is needed, so it must be reset
    // here, or the heading would jump all the way to dir.
    if (!KeepWithin(&heading, max))
        heading = {};
    // The heading turn is applied last, so the target is first turned back by it. The cone then
    // holds around dir itself once both are combined.
    LimitCone(heading.Conjugate().RotateVec3(dir), max);
    *this = heading * *this;
}

// Each vector is the turn that, multiplied from the left, leads from the first rotation to the
// second.
void Quat::RelativeRotationVectors(const Quat& q0, const Quat& q1, const Quat& q2, const Quat& q3, Vec3f* from0To1, Vec3f* from0To3,
                                   Vec3f* from1To2)
{
    *from0To1 = q1.MulConjugate(q0).ToRotationVector();
    *from0To3 = q3.MulConjugate(q0).ToRotationVector();
    *from1To2 = q2.MulConjugate(q1).ToRotationVector();
}

Quat Quat::BlendRotationVectors(const Quat& q, const Vec3f& p, const Vec3f& v, const Vec3f& w, float t)
{
    // 0 at both ends and 0.5 in the middle, so the curve starts at q and ends at q turned by v,
    // whatever p and w are; those only bend the way between.
    const float share = 2.0f * t * (1.0f - t);
    return q * FromRotationVector((1.0f - share) * (v * t) + share * (p + w * t));
}

// Matrices

Vec4f Mat4x4::TransformCoord(const Vec3f& p) const
{
    // The fourth column gives the w of a projected point, and dividing by it makes the
    // perspective.
    const float w = p.x * m[0][3] + p.y * m[1][3] + p.z * m[2][3] + m[3][3];
    return Vec4f::FromVec3(TransformPoint(p) * K_InverseOrZero(w));
}

// The result is first * this, so for row vectors the argument's transform happens first.
Mat4x4 Mat4x4::Multiply(const Mat4x4& first) const
{
    Mat4x4 result;
    for (int row = 0; row < 4; ++row) {
        const auto& f = first.m[row];
        for (int column = 0; column < 4; ++column)
            result.m[row][column] = f[0] * m[0][column] + f[1] * m[1][column] + f[2] * m[2][column] + f[3] * m[3][column];
    }
    return result;
}

void Mat4x4::Multiply3x3(const Mat4x4& first, Mat4x4* out) const
{
    // All rows are computed before any is written, as PreMultiply3x3 passes this matrix as the
    // output.
    const Vec3f rows[3] = { TransformVector(first.GetRow(0)), TransformVector(first.GetRow(1)), TransformVector(first.GetRow(2)) };
    for (int row = 0; row < 3; ++row)
        out->SetRow(row, rows[row]);
}

void Mat4x4::PreMultiply3x3(const Mat4x4& first)
{
    Multiply3x3(first, this);
    m[0][3] = m[1][3] = m[2][3] = 0.0f;
}

Mat4x4 Mat4x4::Transpose() const
{
    Mat4x4 result;
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            result.m[row][column] = m[column][row];
    return result;
}

void Mat4x4::Transpose3x3(Mat4x4* out) const
{
    const Mat4x4 transposed = Transpose();
    for (int row = 0; row < 3; ++row)
        out->SetRow(row, transposed.GetRow(row));
}

void Mat4x4::SetRotationPart(const Mat4x4& source)
{
    // Copied before the reset, since source may be this matrix. The reset puts all that isn't
    // rotation back to its default.
    const Vec3f rows[3] = { source.GetRow(0), source.GetRow(1), source.GetRow(2) };
    *this               = {};
    for (int row = 0; row < 3; ++row)
        SetRow(row, rows[row]);
}

// The transpose is the inverse only for a pure rotation without scale. The translation is turned
// by the finished inverse and negated, so the order of the two steps matters.
Mat4x4 Mat4x4::InvertOrthonormal() const
{
    Mat4x4 result;
    Transpose3x3(&result);
    result.SetTranslation(-result.TransformVector(GetTranslation()));
    return result;
}

Mat4x4 Mat4x4::InvertAffine() const
{
    const float inverse = 1.0f / Determinant3x3(m);
    Mat4x4      result;
    // A determinant of 0 makes the inverse infinite. Then 0 is used, which gives a zero 3x3 part
    // and no translation instead of infinities; Invert3x3 answers false in that case and leaves
    // out untouched.
    WriteInverse3x3(m, std::isfinite(inverse) ? inverse : 0.0f, result.m);
    result.SetTranslation(-result.TransformVector(GetTranslation()));
    return result;
}

bool Mat4x4::Invert3x3(Mat4x4* out) const
{
    const float determinant = Determinant3x3(m);
    if (determinant == 0.0f)
        return false;
    WriteInverse3x3(m, 1.0f / determinant, out->m);
    return true;
}

bool Mat4x4::IsEqual3x3(const Mat4x4& other) const
{
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            if (!(std::abs(m[row][column] - other.m[row][column]) <= K_Epsilon))
                return false;
    return true;
}

Vec3f Mat4x4::ToEuler() const
{
    const float sine   = -m[0][2];
    const float angle  = sine >= 1.0f ? 1.5707964f : sine <= -1.0f ? -1.5707964f : std::asin(sine);
    const float cosine = std::cos(angle);
    if (cosine > K_Epsilon)
        return { std::atan2(m[1][2] / cosine, m[2][2] / cosine), angle, std::atan2(m[0][1] / cosine, m[0][0] / cosine) };
    // Straight up or down, the turns about X and Z are one and the same: X takes it all.
    return { std::atan2(angle > 0.0f ? m[1][0] : -m[1][0], m[1][1]), angle, 0.0f };
}

void Mat4x4::SetRotationFromDirUp(const Vec3f& dir, const Vec3f& up)
{
    const Vec3f forward = dir;
    Vec3f       right   = forward.Cross(up);
    // dir and up in one line give no cross product, so the X axis stands in. dir goes into row 2
    // as it is, so its length should be 1.
    if (right.IsEqual(K_ZeroVector))
        right = { 1.0f, 0.0f, 0.0f };
    else
        right.Normalize();
    SetRow(0, right);
    SetRow(1, right.Cross(forward));
    SetRow(2, forward);
}

Mat4x4 Mat4x4::FromDirUp(const Vec3f& dir, const Vec3f& up)
{
    Mat4x4 result;
    result.SetRotationFromDirUp(dir, up);
    return result;
}

// Scaling the rows of the rotation means scale first, then rotation, then translation.
Mat4x4 Mat4x4::FromTRS(const Vec3f& translation, const Quat& rotation, const Vec3f& scale)
{
    Mat4x4 result = rotation.ToMat4x4();
    result.SetRow(0, result.GetRow(0) * scale.x);
    result.SetRow(1, result.GetRow(1) * scale.y);
    result.SetRow(2, result.GetRow(2) * scale.z);
    result.SetTranslation(translation);
    return result;
}

Mat4x4 Mat4x4::FromTRUniform(const Vec3f& translation, const Quat& rotation, float scale)
{
    return FromTRS(translation, rotation, { scale, scale, scale });
}

// Moves the world into the view, so the axes stand in columns and the eye goes to the origin. With
// the eye at (0, 0, -5) looking at the origin, the last row holds z = 5, the distance of the
// origin ahead.
Mat4x4 Mat4x4::LookAtLH(const Vec3f& eye, const Vec3f& at, const Vec3f& up)
{
    const Vec3f zAxis = (at - eye).Normalize();
    const Vec3f xAxis = up.Cross(zAxis).Normalize();
    const Vec3f yAxis = zAxis.Cross(xAxis);
    return { { { xAxis.x, yAxis.x, zAxis.x, 0.0f },
               { xAxis.y, yAxis.y, zAxis.y, 0.0f },
               { xAxis.z, yAxis.z, zAxis.z, 0.0f },
               { -xAxis.DotProduct(eye), -yAxis.DotProduct(eye), -zAxis.DotProduct(eye), 1.0f } } };
}

Mat3x3 Mat3x3::Multiply(const Mat3x3& a, const Mat3x3& b)
{
    Mat3x3 result;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            result.m[row][column] = a.GetRow(row).DotProduct(b.GetColumn(column));
    return result;
}

// Gives a times the transpose of b: the rows of b serve as columns, so no transposed copy is
// needed.
Mat3x3 Mat3x3::MultiplyTransposed(const Mat3x3& a, const Mat3x3& b)
{
    Mat3x3 result;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            result.m[row][column] = a.GetRow(row).DotProduct(b.GetRow(column));
    return result;
}

// Segments

void Segment::Set(const Vec3f& from, const Vec3f& to)
{
    Origin    = from;
    Direction = to - from;
    Length    = Direction.GetNorm();
    // A segment of almost no length keeps its tiny, undivided direction. Radius isn't touched by
    // Set.
    if (Length > K_Epsilon)
        Direction /= Length;
}

Vec4f Segment::GetBoundingSphere() const
{
    const Vec3f centre = Origin.AddScaled(Length * 0.5f, Direction);
    // The sphere has to reach past both rounded ends: length 4 and radius 1 give 3.
    return { centre.x, centre.y, centre.z, Length * 0.5f + Radius };
}

Segment Segment::Transform(const Mat4x4& matrix) const
{
    const Vec3f way   = matrix.TransformVector(Direction);
    // Direction has length 1, so its new length is the stretch along the segment. Radius grows by
    // the same factor, which is exact only for equal scale on all axes.
    const float scale = way.GetNorm();
    return { matrix.TransformPoint(Origin), Length * scale, way * K_InverseOrZero(scale), Radius * scale };
}

// Free functions

Vec2f K_SinCos(float angle)
{
    return { std::sin(angle), std::cos(angle) };
}

float K_AngleBetween(const Vec3f& a, const Vec3f& b)
{
    const float lengthA = a.GetNorm(), lengthB = b.GetNorm();
    if (lengthA < K_Epsilon || lengthB < K_Epsilon)
        return 0.0f;
    return std::acos(K_Clamp(a.DotProduct(b) / (lengthA * lengthB), -1.0f, 1.0f));
}

void K_RotateBasisPair(float angle, Vec3f* a, Vec3f* b)
{
    const Vec2f turn = K_SinCos(angle);
    // Kept aside because the new b still needs the old a. A quarter turn gives a = -b and b = a.
    const Vec3f newA = turn.y * *a - turn.x * *b;
    *b               = turn.x * *a + turn.y * *b;
    *a               = newA;
}

// Squared distance from p0 to the foot of q on the line. For p0 at the origin, p1 = (2, 0, 0) and
// q = (3, 4, 0), along is -6 and the result 36 / 4 = 9.
float K_ProjectedDist2(const Vec3f& p0, const Vec3f& p1, const Vec3f& q)
{
    const Vec3f line  = p1 - p0;
    const float along = line.DotProduct(p0 - q);
    return along * along * K_InverseOrZero(line.GetNorm2());
}

Vec3f K_ClosestPointOnLineXZ(const Vec3f& origin, const Vec3f& dir, const Vec3f& point)
{
    Vec3f       heading{ dir.x, 0.0f, dir.z };
    const float length = heading.GetNorm();
    heading.SafeNormalize();
    // The distance along the flat heading is divided by the flat length to count in steps of dir,
    // so the height follows the line. With dir (2, 1, 0) from the origin and the point (4, 9, 0),
    // that is 4 / 2 = 2 steps, to (4, 2, 0).
    return origin.AddScaled(heading.DotProduct(point - origin) * K_InverseOrZero(length), dir);
}

// Removes the normal's share from the tangent. w tells whether the bitangent runs with normal x
// tangent or against it, so that it can be rebuilt from the other two.
Vec4f K_OrthoTangent(const Vec3f& normal, const Vec3f& tangent, const Vec3f& bitangent)
{
    const Vec3f across = tangent.AddScaled(-normal.DotProduct(tangent), normal).Normalize();
    return { across.x, across.y, across.z, bitangent.DotProduct(normal.Cross(tangent)) < 0.0f ? -1.0f : 1.0f };
}

// The plane holds a unit normal and w with normal · p + w = 0. For y = 3 that is (0, 1, 0, -3):
// the height is negated and 6 added, so 5 goes to 1.
Mat4x4 K_PlaneReflectionMatrix(const Vec4f& plane)
{
    const Vec3f normal = plane.ToVec3();
    Mat4x4      mirror;
    mirror.SetRow(0, Vec3f{ 1, 0, 0 } - 2 * normal.x * normal);
    mirror.SetRow(1, Vec3f{ 0, 1, 0 } - 2 * normal.y * normal);
    mirror.SetRow(2, Vec3f{ 0, 0, 1 } - 2 * normal.z * normal);
    mirror.SetTranslation(-2 * plane.w * normal);
    return mirror;
}

// The furthest reach of a box along the axis: a negative component is reached by the opposite
// corner, so signs don't count. absoluteAxis may be null.
float K_AbsDot(const Vec3f& halfExtents, const Vec4f& axis, Vec4f* absoluteAxis)
{
    const Vec4f absolute = axis.Abs();
    if (absoluteAxis)
        *absoluteAxis = absolute;
    return absolute.ToVec3().DotProduct(halfExtents);
}

Vec3f K_ReflectVector(const Vec3f& unitNormal, const Vec3f& v)
{
    const float towards = v.DotProduct(unitNormal);
    // Only a vector heading into the surface bounces; one that already leaves it stays, so a
    // second call changes nothing.
    return towards < 0.0f ? v.AddScaled(-2.0f * towards, unitNormal) : v;
}

Vec4f K_Vec4Transform(const Mat4x4& matrix, const Vec4f& v)
{
    const auto column = [&](int i) { return v.x * matrix.m[0][i] + v.y * matrix.m[1][i] + v.z * matrix.m[2][i] + v.w * matrix.m[3][i]; };
    return { column(0), column(1), column(2), column(3) };
}

Vec4f PointVelocity(const Vec4f& centre, const Vec4f& point, const Vec4f& angularVelocity, const Vec4f& velocity)
{
    // The spin adds angular velocity x arm, with the arm running from the centre to the point. w
    // comes from velocity alone.
    const Vec4f turn = angularVelocity.Cross(point.Sub(centre));
    return { velocity.x + turn.x, velocity.y + turn.y, velocity.z + turn.z, velocity.w };
}

float WaterWave(const Vec3f& place, float density, float speed, float time)
{
    // fmod keeps the angle small, since a float loses precision as time grows.
    return std::cos(std::fmod((place.x + place.z) * density + speed * time, 2.0f * K_Pi));
}

// speed is the speed over the ground, not the whole launch speed, and gravity counts positive
// downwards. Without drag, 10 units at speed 5 take 2 seconds; at equal height and gravity 10 the
// rise is 10 * 4 * 0.5 / 2 = 10. On false, out isn't written.
bool ComputeBallisticVelocity(const Vec3f& from, const Vec3f& to, float gravity, float drag, float speed, Vec3f* out)
{
    const Vec3f way    = to - from;
    const float ground = way.GetNormXZ();
    if (!(ground >= K_Epsilon && speed > 0.0f))
        return false;

    float rise;
    if (drag != 0.0f) {
        const float reach = speed / drag;  // the drag stops the flight there
        if (!(ground < reach))
            return false;
        // The way over the ground approaches reach exponentially, and solving for the time needs a
        // logarithm. The check above keeps its argument positive.
        const float time = -std::log(1.0f - ground / reach) / drag;
        rise             = speed * (way.y + time * gravity / drag) / ground - gravity / drag;
    } else {
        const float time = ground / speed;
        rise             = (way.y + gravity * time * time * 0.5f) / time;
    }
    *out = { way.x * speed / ground, rise, way.z * speed / ground };
    return true;
}

// Damping

float DampFloat(float current, float target, float k, float dt)
{
    // Damping alone would only approach the target, so the last small gap is closed at once.
    return std::abs(target - current) < K_Epsilon ? target : current + (target - current) * DampingFactor(k, dt);
}

Vec3f DampVec3(const Vec3f& current, const Vec3f& target, float k, float dt)
{
    return Vec3f::DistanceSq(current, target) < K_Epsilon ? target : Vec3f::Lerp(current, target, DampingFactor(k, dt));
}

Quat DampQuat(const Quat& current, const Quat& target, float k, float dt)
{
    Quat nearer = target;
    // The opposite sign is the same rotation but the shorter way to it.
    if (current.DotClamped(target) < 0.0f)
        nearer.Scale(-1.0f);
    return nearer.MulConjugate(current).Pow(DampingFactor(k, dt)) * current;
}

float DampFloatLinear(float current, float target, float k, float dt)
{
    return current + (target - current) * LinearDampingFactor(k, dt);
}

Vec3f DampVec3Linear(const Vec3f& current, const Vec3f& target, float k, float dt)
{
    return Vec3f::Lerp(current, target, LinearDampingFactor(k, dt));
}

float DampFloatSpeedCapped(float current, float target, float k, float dt, float* accumulator, float speed, float maxAbove, float maxBelow)
{
    *accumulator += K_Clamp(target - *accumulator, -speed * dt, speed * dt);
    // The value follows the accumulator, which itself moves to the target by at most speed * dt a
    // call, so the caller has to keep it between calls. Too far off, the value is put on the limit
    // and the accumulator jumps to the target: with target 10, maxBelow 2 and damped 5, the answer
    // is 8.
    const float damped = DampFloat(current, *accumulator, k, dt);
    if (damped - target <= maxAbove && damped - target >= -maxBelow)
        return damped;
    *accumulator = target;
    return damped > target ? target + maxAbove : target - maxBelow;
}

// Twelve bits of fraction: 1.5 becomes 6144. The clamp comes before the cast, so 9.0 ends at 32767
// instead of wrapping round.
int16_t K_FloatToFixed(float value)
{
    return static_cast<int16_t>(K_Clamp(value * 4096.0f, -32768.0f, 32767.0f));
}

// Runs fixed numbers through cross products, matrix products and lengths, and answers the
// deviation in percent, near 0 for right results. Each of the four sums should give a share of 1;
// one that is 1% too large makes 25 * 4.01 = 100.25 and the answer 0.25.
float K_FpuSelfTest()
{
    const Vec4f a{ 1.13f, 0.78f, 0.35f, 0.87f }, b{ 0.66f, 0.31f, 0.95f, 0.47f };
    const Vec4f c{ 0.55f, 0.84f, 0.17f, 0.61f }, d{ 5.81f, 4.64f, 3.29f, 4.77f };
    const Vec4f first = d + c.Cross(b - a) - Vec4f{ 0, 0, 0, 1 };

    const auto rows = [](const Vec4f& r0, const Vec4f& r1, const Vec4f& r2, const Vec4f& r3) {
        return Mat4x4{ { { r0.x, r0.y, r0.z, r0.w }, { r1.x, r1.y, r1.z, r1.w }, { r2.x, r2.y, r2.z, r2.w }, { r3.x, r3.y, r3.z, r3.w } } };
    };
    const Mat4x4 product  = rows(first, Vec4f::AbsMinus(first, { 5.81f, 3.29f, 4.77f, 0 }), c, d) * rows(b, d, a, first);
    const Vec4f  turned   = K_Vec4Transform(product, first);
    const Vec4f  offset   = Vec4f::AbsMinus(turned, { 0.66f, 0.31f, 0.95f, 0 });
    const float  distance = Vec3f::Distance(turned.ToVec3(), { 0.55f, 0.84f, 0.17f });

    // Each sum is brought to the size at which a right result is exactly the expected number.
    const float sums[4]     = { turned.x + turned.y, offset.Dot(first), turned.Cross(d).Length(), distance + turned.w };
    const float gains[4]    = { 51994.8137f, 6571.48384f, 115652.808f, 17668.9011f };
    const float expected[4] = { 79069208.0f, 66710628.0f, 72642080.0f, 33569748.0f };
    float       share       = 0.0f;
    for (int i = 0; i < 4; ++i)
        share += std::abs(sums[i] * gains[i] / expected[i]);
    return std::abs(100.0f - 25.0f * share);
}
