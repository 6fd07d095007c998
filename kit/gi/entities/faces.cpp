/*
 * Draws entities made of flat faces and their edges: filled quadrangles, single faces, grids, and
 * meshes that list their faces. The draw functions set painter.at.alongFaces to true before they
 * paint, and where edges are drawn as lines, a face goes to the painter before its own edges.
 * Corner numbers stored in meshes are compared with the count of points, and those out of range
 * are skipped.
 */
#include "kit/gi/entities/entities_p.h"

namespace {

/// The points of a mesh. A smoothed one also holds those of its frame, which aren't shown.
OdGePoint3dArray meshPoints(const VertexOwnerData& mesh, bool smoothed) {
    OdGePoint3dArray points;
    for (const OdDbObjectId id : mesh.vertices)
        if (const auto* vertex = id.data<VertexData>(); vertex && (!smoothed || vertex->flags & VertexData::SplineFit))
            points.push_back(vertex->position);
    return points;
}

void drawFace(Painter& painter, const FaceRecordData& face, const OdGePoint3dArray& points, OdGiStyle style) {
    if (!face.color.isByLayer())
        style = withColor(style, face.color);
    // Corners count from 1, a zero ends the list, and a negative one hides the edge that begins
    // there. So 1, -2, 3, 0 is a triangle with the edges 1 to 2 and 3 to 1 drawn, and 2 to 3
    // hidden.
    const auto count = size_t(std::find(face.corners.begin(), face.corners.end(), 0) - face.corners.begin());
    OdGePoint3dArray corners;
    for (size_t i = 0; i < count; ++i) {
        if (const auto corner = size_t(std::abs(face.corners[i]) - 1); corner < points.size())
            corners.push_back(points[corner]);
    }
    painter.face(corners, style);
    for (size_t i = 0; i < count; ++i) {
        const auto from = size_t(face.corners[i] - 1), to = size_t(std::abs(face.corners[(i + 1) % count]) - 1);
        if (face.corners[i] > 0 && from < points.size() && to < points.size())
            painter.line(points[from], points[to], style);
    }
}

} // namespace

void drawGrid(Painter& painter, OdSpan<const OdGePoint3d> points, size_t columns, bool closedRows, bool closedColumns,
              const OdGiStyle& style) {
    const ValueScope<bool> edges(painter.at.alongFaces, true);
    const size_t rows = columns > 0 ? points.size() / columns : 0;
    // Adding to the index, instead of subtracting from the unsigned count, keeps the loop empty
    // when there are no rows. Four rows of three points give 3 * 2 = 6 faces when open and 4 * 3 =
    // 12 when closed both ways, where the remainders lead back to the first row and column.
    for (size_t row = 0; row + !closedColumns < rows; ++row) {
        for (size_t column = 0; column + !closedRows < columns; ++column) {
            const size_t next = (row + 1) % rows * columns, across = (column + 1) % columns;
            painter.face(std::array{points[row * columns + column], points[row * columns + across],
                                    points[next + across], points[next + column]},
                         style);
        }
    }
    for (size_t row = 0; row < rows; ++row)
        painter.path(OdGiPath(points.subspan(row * columns, columns), closedRows), style);
    for (size_t column = 0; column < columns && rows > 1; ++column) {
        OdGiPath line;
        // A closed column takes one point more, which is its first again.
        for (size_t row = 0; row < rows + closedColumns; ++row)
            line.lineTo(points[row % rows * columns + column]);
        painter.path(line, style);
    }
}

void draw(Painter& painter, const QuadrangleData& solid, const OdGiStyle& style) {
    // The elevation is applied first, along the normal of the entity's own plane, and the result
    // is then turned into world coordinates.
    const OdGeMatrix3d plane =
        OdGeMatrix3d::planeToWorld(solid.normal) * OdGeMatrix3d::translation({0, 0, solid.elevation});
    const OdGiPath outline = boundaryOf(solid.outline(), plane);
    const ValueScope<bool> edges(painter.at.alongFaces, true);
    painter.solid(outline, style);
    if (solid.thickness != 0)
        painter.extrudeSolid(outline, solid.normal * solid.thickness, style);
    else
        painter.face({&outline, 1}, style);
}

void draw(Painter& painter, const FaceData& face, const OdGiStyle& style) {
    const ValueScope<bool> edges(painter.at.alongFaces, true);
    painter.face(face.corners, style);
    if (face.invisibleEdges == 0)
        return painter.polyline(OdGiPath(face.corners, true).points(), style);
    // Bit i hides the edge from corner i to the next. With 5, bits 0 and 2 are set, so only the
    // edges 1 to 2 and 3 to 0 remain. Edges without length, as in a triangle that repeats a
    // corner, are left out.
    for (size_t i = 0; i < 4; ++i)
        if (!(face.invisibleEdges >> i & 1) && face.corners[i] != face.corners[(i + 1) % 4])
            painter.line(face.corners[i], face.corners[(i + 1) % 4], style);
}

void draw(Painter& painter, const PolygonMeshData& mesh, const OdGiStyle& style) {
    // Without any smoothed points the mesh is drawn from all its points with nCount columns, even
    // if the flag is set. A negative column count becomes 0, as it would turn into a huge size_t.
    const bool smoothed = mesh.flags & VertexOwnerData::SplineFit && !meshPoints(mesh, true).empty();
    drawGrid(painter, meshPoints(mesh, smoothed), size_t(std::max<int>(0, smoothed ? mesh.nDensity : mesh.nCount)),
             mesh.flags & VertexOwnerData::ClosedInN, mesh.flags & VertexOwnerData::Closed, style);
}

void draw(Painter& painter, const PolyFaceMeshData& mesh, const OdGiStyle& style) {
    const ValueScope<bool> alongFaces(painter.at.alongFaces, true);
    // Points and face records stand in the same list, so the points are gathered first and the
    // records then refer to them by number.
    const OdGePoint3dArray points = meshPoints(mesh, false);
    for (const OdDbObjectId id : mesh.vertices)
        if (const auto* face = id.data<FaceRecordData>())
            drawFace(painter, *face, points, style);
}

void draw(Painter& painter, const SubDMeshData& mesh, const OdGiStyle& style) {
    const ValueScope<bool> alongFaces(painter.at.alongFaces, true);
    std::vector<std::pair<size_t, size_t>> edges;
    OdGePoint3dArray corners;
    // Each face is a count followed by that many vertex indices, which begin at 0. In 3, 0, 1, 2,
    // 3, 2, 1, 3 the faces start at 1 and 5. A count that goes beyond the end of the list stops
    // the reading.
    for (size_t first = 1; first < mesh.faces.size();) {
        const auto count = size_t(mesh.faces[first - 1]);
        if (count > mesh.faces.size() - first)
            break;
        corners.clear();
        for (size_t i = first; i < first + count; ++i) {
            if (size_t(mesh.faces[i]) < mesh.vertices.size())
                corners.push_back(mesh.vertices[size_t(mesh.faces[i])]);
        }
        painter.face(corners, style);
        // The smaller index goes first, so that an edge shared by two faces gives equal pairs and
        // is drawn once after sorting. The two triangles above give six pairs but five lines.
        for (size_t i = 0; i < count; ++i)
            edges.emplace_back(std::minmax(mesh.faces[first + i], mesh.faces[first + (i + 1) % count]));
        first += count + 1;
    }
    std::sort(edges.begin(), edges.end());
    edges.erase(std::unique(edges.begin(), edges.end()), edges.end());
    for (const auto& [from, to] : edges)
        if (from < mesh.vertices.size() && to < mesh.vertices.size())
            painter.line(mesh.vertices[from], mesh.vertices[to], style);
}
