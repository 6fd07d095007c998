#pragma once

#include "core/compare/engine/options.h"
#include "core/compare/engine/property_rows_p.h"

namespace WfDiffTr {

/// How entities of one kind are compared.
struct ComparedKind {
    OdDbKind kind;
    const char* family; ///< Of its options; null for none.
    PropertyRows rows;  ///< In the order in which they are shown.
    /// A point that equal entities have at most 0.1 apart, whatever the options.
    OdGePoint2d (*anchor)(const Subject&);
    /// Whether entities of two blocks that share no handle may be the same one.
    bool (*matches)(const Subject&, const Subject&);
    bool isDrawn = false; ///< It is one of drawnKinds(), whose rows and anchor take long.
};

/// Null for a kind without properties to look at.
const ComparedKind* comparedKind(OdDbKind kind);
/// All 27.
const std::vector<ComparedKind>& comparedKinds();
/// All others.
std::vector<ComparedKind> drawnKinds();

// The tables, each in the file of that name.
std::vector<ComparedKind> curveKinds();
std::vector<ComparedKind> textKinds();
std::vector<ComparedKind> dimensionKinds();
std::vector<ComparedKind> leaderKinds();
std::vector<ComparedKind> fillKinds();
ComparedKind referenceKind();

/// The common rows, then those of the kind, groups together.
PropertyRows allRows(PropertyRows common, PropertyRows own);

/// What the options select of one kind.
struct Selection {
    Selection(const ComparedKind& kind, const WfDiffOptions& options);

    const ComparedKind& kind;
    bool isOn; ///< Its master flag.
    std::vector<const PropertyRow*> rows;
};

// Of a paragraph, also that of a multileader.
WfDiffDirection paragraphRotation(const OdGeVector3d& normal, const OdGeVector3d& direction);
double lineDistance(double factor, double textHeight);

/// Points closer than this are one for `matches`.
constexpr OdGeTol kNearTolerance(0.001);
bool areNear(const std::vector<OdGePoint3d>& a, const std::vector<OdGePoint3d>& b);

} // namespace WfDiffTr
