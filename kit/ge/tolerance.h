#pragma once

/// How far apart two points, or two unit vectors, may be and still count as equal.
class OdGeTol {
public:
    constexpr OdGeTol(double both = 1e-10) : OdGeTol(both, both) {}
    constexpr OdGeTol(double point, double vector) : m_point(point), m_vector(vector) {}

    constexpr double equalPoint() const { return m_point; }
    constexpr double equalVector() const { return m_vector; }
    /// equalPoint(), but no less than what rounding does to a computed point that far from the origin.
    constexpr double equalPointAt(double distance) const {
        return m_point > distance * 4e-15 ? m_point : distance * 4e-15;
    }

private:
    double m_point;
    double m_vector;
};

struct OdGeContext {
    /// Belongs to the application, which makes it coarse, and is the default of the comparisons that it calls.
    /// Code of the kit always passes a tolerance of its own, such as `OdGeTol()`.
    static inline OdGeTol gTol;
};
