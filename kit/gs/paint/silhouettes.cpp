#include "kit/gs/paint/silhouettes.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>
#include <utility>

namespace gs {
namespace {

/// How far the front of a surface is turned towards the eye; below 0 its back is.
class Facing {
public:
    explicit Facing(const OdGeMatrix3d& toDevice)
        : m_x(rowOf(toDevice, 0)), m_y(rowOf(toDevice, 1)), m_w(rowOf(toDevice, 3)), m_toDevice(toDevice),
          m_towardsEye(m_x.crossProduct(m_y).normalOr({})) {}

    double operator()(const OdGePoint3d& point, const OdGeVector3d& normal) const {
        if (!m_toDevice.isPerspective())
            return normal.dotProduct(m_towardsEye);
        // Along this line, all points lie on the same one of the device.
        const OdGePoint3d seen = m_toDevice * point;
        return normal.dotProduct((m_x - m_w * seen.x).crossProduct(m_y - m_w * seen.y).normalOr({}));
    }

private:
    static OdGeVector3d rowOf(const OdGeMatrix3d& matrix, int row) {
        return {matrix[row][0], matrix[row][1], matrix[row][2]};
    }

    OdGeVector3d m_x, m_y, m_w;
    OdGeMatrix3d m_toDevice;
    OdGeVector3d m_towardsEye;
};

/// From where a silhouette comes into a triangle to where it leaves it, which is where it comes into the next one.
struct Passage {
    uint64_t entry, exit; ///< The sides of the triangle, by their points.
    OdGePoint3d entryPoint, exitPoint;
    bool isTaken = false;
};

} // namespace

std::vector<std::vector<OdGePoint3d>> silhouettesOf(const OdGiMesh& mesh, const OdGiMesh::Face& face,
                                                    const OdGeMatrix3d& toDevice) {
    constexpr double kFlat = 1e-6; // Less is rounding, as on a pipe that is seen from its end.
    const Facing facing(toDevice);
    std::vector<double> turns;
    for (uint32_t i = face.firstPoint; i < face.endOfPoints; ++i)
        turns.push_back(facing(mesh.points[i], mesh.normals[i]));
    const auto [least, most] = std::minmax_element(turns.begin(), turns.end());
    if (turns.empty() || !(*least<-kFlat&& * most> kFlat))
        return {};

    std::vector<Passage> passages;
    std::unordered_map<uint64_t, size_t> byEntry;
    for (uint32_t first = face.firstCorner; first < face.endOfCorners; first += 3) {
        Passage passage{};
        for (int i = 0; i < 3; ++i) {
            const uint32_t from = mesh.corners[first + i], to = mesh.corners[first + (i + 1) % 3];
            const double a = turns[from - face.firstPoint], b = turns[to - face.firstPoint];
            if ((a >= 0) == (b >= 0))
                continue;
            const uint64_t side = uint64_t(std::min(from, to)) << 32 | std::max(from, to);
            (a >= 0 ? passage.entry : passage.exit) = side;
            (a >= 0 ? passage.entryPoint : passage.exitPoint) = odLerp(mesh.points[from], mesh.points[to], a / (a - b));
        }
        if (passage.entry == passage.exit)
            continue;
        byEntry.emplace(passage.entry, passages.size());
        passages.push_back(passage);
    }

    std::vector<std::vector<OdGePoint3d>> lines;
    const auto follow = [&](size_t start) {
        if (passages[start].isTaken)
            return;
        std::vector<OdGePoint3d>& line = lines.emplace_back(1, passages[start].entryPoint);
        for (auto next = byEntry.find(passages[start].entry); next != byEntry.end();) {
            Passage& passage = passages[next->second];
            if (std::exchange(passage.isTaken, true))
                break;
            line.push_back(passage.exitPoint);
            next = byEntry.find(passage.exit);
        }
    };
    // Those that begin at a rim come first, then rings.
    std::unordered_set<uint64_t> exits;
    for (const Passage& passage : passages)
        exits.insert(passage.exit);
    for (size_t i = 0; i < passages.size(); ++i)
        if (exits.count(passages[i].entry) == 0)
            follow(i);
    for (size_t i = 0; i < passages.size(); ++i)
        follow(i);
    return lines;
}

} // namespace gs
