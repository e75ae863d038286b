/*
 * Finds real roots by reduction: a quartic goes through a cubic to two quadratics, and
 * K_SphereTorusTimes turns its question into a quartic. The cubic and the quartic divide by the
 * leading coefficient, shift the variable so that the second highest power drops out, and shift
 * the roots back at the end. All of it runs in double, and only the finished times are narrowed to
 * float.
 */
#include "Collision/Polynomial.h"

#include <algorithm>
#include <array>
#include <numbers>

namespace {

// The bound is absolute, so it doesn't grow with the coefficients.
bool IsZero(double value)
{
    return std::abs(value) < 1e-9;
}

}  // namespace

int K_SolveQuadratic(std::span<const double, 3> c, std::span<double, 2> roots)
{
    const double p = c[1] / (2.0 * c[2]), q = c[0] / c[2];
    // The square of half the distance between the roots: 0 and 0.00001 give 2.5e-11, which counts
    // as zero, and one root in the middle is written.
    const double discriminant = p * p - q;
    if (IsZero(discriminant)) {
        roots[0] = -p;
        return 1;
    }
    if (!(discriminant > 0.0))
        return 0;
    // The larger root comes first: x^2 - 5 x + 6 has p = -2.5 and a discriminant of 0.25, which
    // gives 3 and then 2.
    roots[0] = std::sqrt(discriminant) - p;
    roots[1] = -std::sqrt(discriminant) - p;
    return 2;
}

int K_SolveCubic(std::span<const double, 4> c, std::span<double, 3> roots)
{
    // Cardano: x = y - a / 3 leaves y^3 + 3 p y + 2 q = 0.
    const double a = c[2] / c[3], b = c[1] / c[3], d = c[0] / c[3];
    const double p            = (b - a * a / 3.0) / 3.0;
    const double q            = (a * a * a * 2.0 / 27.0 - a * b / 3.0 + d) / 2.0;
    const double discriminant = q * q + p * p * p;

    int count;
    if (IsZero(discriminant)) {
        // Roots fall together here: y^3 - 3 y + 2 has p = -1 and q = 1, so u is -1 and the roots
        // are -2 and the double 1. If q is zero as well, all three are one.
        const double u = IsZero(q) ? 0.0 : std::cbrt(-q);
        roots[0]       = 2.0 * u;
        roots[1]       = -u;
        count          = IsZero(q) ? 1 : 2;
    } else if (discriminant < 0.0) {
        // A negative discriminant needs a negative p, so both square roots are real. The clamp
        // catches rounding beyond 1, for which acos would give NaN. For x^3 - 6 x^2 + 11 x - 6, p
        // is -1/3 and q is 0: the angle is 30 degrees, y becomes 1, 0 and -1, and the shift makes
        // that 3, 2 and 1.
        const double angle = std::acos(std::clamp(-q / std::sqrt(-p * p * p), -1.0, 1.0)) / 3.0, size = 2.0 * std::sqrt(-p);
        roots[0] = size * std::cos(angle);
        roots[1] = -size * std::cos(angle + std::numbers::pi / 3.0);
        roots[2] = -size * std::cos(angle - std::numbers::pi / 3.0);
        count    = 3;
    } else {
        const double root = std::sqrt(discriminant);
        // std::cbrt takes negative numbers, which std::pow would answer with NaN.
        roots[0]          = std::cbrt(root - q) - std::cbrt(root + q);
        count             = 1;
    }
    for (double& root : roots.first(count))
        root -= a / 3.0;
    return count;
}

int K_SolveQuartic(std::span<const double, 5> c, std::span<double, 4> roots)
{
    // Ferrari: x = y - a / 4 leaves y^4 + p y^2 + q y + r = 0, which a root of the cubic splits in two.
    const double a = c[3] / c[4], b = c[2] / c[4], d = c[1] / c[4], e = c[0] / c[4];
    const double a2 = a * a;
    const double p  = b - 0.375 * a2;
    const double q  = a2 * a / 8.0 - a * b / 2.0 + d;
    const double r  = a2 * b / 16.0 - 0.01171875 * a2 * a2 - a * d / 4.0 + e;

    int                   count;
    std::array<double, 3> cubic;
    if (IsZero(r)) {
        // Without r, y can be taken out: one root is 0 and a cubic holds the rest. Zero may then
        // be written twice.
        count = K_SolveCubic(std::array{ q, p, 0.0, 1.0 }, cubic);
        std::copy_n(cubic.begin(), count, roots.begin());
        roots[count++] = 0.0;
    } else {
        const int    found = K_SolveCubic(std::array{ p * r / 2.0 - q * q / 8.0, -r, -p / 2.0, 1.0 }, cubic);
        const double z     = *std::max_element(cubic.begin(), cubic.begin() + found);  // the one that leaves real factors
        // Both are still squares here. Rounding can push one that should be 0 slightly below it,
        // and without the snap its roots would be lost.
        double       u = z * z - r, v = 2.0 * z - p;
        u = IsZero(u) ? 0.0 : u;
        v = IsZero(v) ? 0.0 : v;
        if (!(u >= 0.0 && v >= 0.0))
            return 0;
        // 2 u v = |q|: the smaller of the two is a difference of nearly equal numbers, so take it from the larger.
        u = std::sqrt(u);
        v = std::sqrt(v);
        // If both are 0 neither branch runs, which avoids 0 / 0.
        if (v > u)
            u = std::abs(q) / (2.0 * v);
        else if (u > 0.0)
            v = std::abs(q) / (2.0 * u);
        // The factors are y^2 + v y + z - u and y^2 - v y + z + u. Their product has 2 u v as its
        // linear term, so v must carry the sign of q. For y^4 - 5 y^2 + 4, z is 2, u is 0 and v is
        // 3, which gives -1, -2, 2 and 1.
        v = q < 0.0 ? -v : v;
        std::array<double, 2> pair;
        count = K_SolveQuadratic(std::array{ z - u, v, 1.0 }, pair);
        std::copy_n(pair.begin(), count, roots.begin());
        const int second = K_SolveQuadratic(std::array{ z + u, -v, 1.0 }, pair);
        std::copy_n(pair.begin(), second, roots.begin() + count);
        count += second;
    }
    // Nearly equal roots lose digits on the way here: Newton's steps bring them back.
    const auto value = [&](double x) { return (((x + a) * x + b) * x + d) * x + e; };
    for (double& root : roots.first(count)) {
        root -= a / 4.0;
        for (int step = 0; step < 3; ++step) {
            const double slope = ((4.0 * root + 3.0 * a) * root + 2.0 * b) * root + d;
            const double next  = root - value(root) / slope;
            // A step counts only if it brings the value nearer to 0. A slope of 0 leads to
            // infinity or NaN, fails here and leaves the root as it was.
            if (!(std::abs(value(next)) < std::abs(value(root))))
                break;
            root = next;
        }
    }
    return count;
}

int K_SphereTorusTimes(const Vec3f& o, const Vec3f& d, float circle, float tube, std::span<float, 4> times)
{
    // (|P|^2 + R^2 - r^2)^2 = 4 R^2 (x^2 + z^2) with P = o + t d
    const double     ox = o.x, oy = o.y, oz = o.z, dx = d.x, dy = d.y, dz = d.z, R = circle, r = tube;
    const double     half  = ox * dx + oy * dy + oz * dz;
    const double     start = ox * ox + oy * oy + oz * oz + R * R - r * r;
    const double     k     = 4.0 * R * R;
    // The leading 1 holds only for a unit direction. With R = 2 and r = 0.5, a start at x = 5
    // towards the centre gives 2.5, 3.5, 6.5 and 7.5; times before the start come out negative and
    // are kept.
    const std::array coefficients{
        start * start - k * (ox * ox + oz * oz),
        4.0 * half * start - 2.0 * k * (dx * ox + dz * oz),
        4.0 * half * half + 2.0 * start - k * (dx * dx + dz * dz),
        4.0 * half,
        1.0,
    };
    std::array<double, 4> roots;
    const int             count = K_SolveQuartic(coefficients, roots);
    std::transform(roots.begin(), roots.begin() + count, times.begin(), [](double root) { return static_cast<float>(root); });
    return count;
}
