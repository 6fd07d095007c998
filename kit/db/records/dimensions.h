/*
 * Holds the data of dimensions, leaders and multileaders as plain records without behaviour. The
 * dimension kinds share DimensionData and add the points that they measure, while a multileader is
 * a tree: its context holds roots, and these hold lines. OD_FIELDS is what the generic code sees
 * of a type, so a field missing there is not compared, swapped or searched for ids. Ids inside the
 * tree are found as well, because the search goes down through lists and nested groups.
 */
#pragma once

// Dimensions and leaders. What they override of their style is extended data: see kit/db/dim_vars.h.

#include "kit/db/records/record.h"

// The two kinds are the ends of a range, and code written for this base takes the kinds between
// them. A new kind of dimension must therefore be placed inside the range.
struct DimensionData : RecordOf<EntityData, OdDbKind::RotatedDimension, OdDbKind::OrdinateDimension> {
    OdDbObjectId style;
    OdDbObjectId block; ///< Holds the picture; may be null.
    OdGeVector3d normal{0, 0, 1};
    // Height of the plane along `normal`. The points kept in two coordinates, such as textPosition
    // and blockPosition, take their third from it.
    double elevation = 0;
    OdGePoint2d textPosition; ///< In the plane.
    bool textMoved = false;
    // detachedCopy() changes neither this nor `block`, so the copy names the same block as the
    // original.
    bool ownsBlock = true;
    bool flipArrow1 = false, flipArrow2 = false;
    OdString text; ///< Empty or "<>" is the measurement, one blank is none.
    double textRotation = 0, horizontalDirection = 0;
    int16_t attachment = 5, lineSpacingStyle = 1;
    double lineSpacingFactor = 1;
    // Stays 0 when nothing sets it, so 0 need not be a measured value.
    double measurement = 0;    ///< As stored; old files have none.
    OdGePoint2d blockPosition; ///< In the plane.
    OdGeScale3d blockScale;
    double blockRotation = 0;
    OD_FIELDS(style, block, normal, elevation, textPosition, textMoved, ownsBlock, flipArrow1, flipArrow2, text,
              textRotation, horizontalDirection, attachment, lineSpacingStyle, lineSpacingFactor, measurement,
              blockPosition, blockScale, blockRotation)
};

// Only a common base: it is not in AllRecords, so records are made as one of the two derived
// kinds.
struct LinearDimensionData : RecordOf<DimensionData, OdDbKind::RotatedDimension, OdDbKind::AlignedDimension> {
    OdGePoint3d extension1, extension2, dimensionLine;
    double oblique = 0;
    OD_FIELDS(extension1, extension2, dimensionLine, oblique)
};

// Measures along the direction given by `rotation`, not from point to point. With extension points
// (0,0) and (3,4) and rotation 0 the distance is 3, where an aligned dimension gives 5.
struct RotatedDimensionData : RecordOf<LinearDimensionData, OdDbKind::RotatedDimension> {
    double rotation = 0;
    OD_FIELDS(rotation)
};

// Needs no angle, as its direction follows from the two extension points. The type exists to have
// a kind of its own.
struct AlignedDimensionData : RecordOf<LinearDimensionData, OdDbKind::AlignedDimension> {};

struct Angular2LineDimensionData : RecordOf<DimensionData, OdDbKind::Angular2LineDimension> {
    OdGePoint3d line1Start, line1End, line2Start, line2End;
    // Unlike the ends of the lines, this has two coordinates and depends on `normal` and
    // `elevation` of the base.
    OdGePoint2d arcPoint; ///< In the plane.
    OD_FIELDS(line1Start, line1End, line2Start, line2End, arcPoint)
};

struct Angular3PointDimensionData : RecordOf<DimensionData, OdDbKind::Angular3PointDimension> {
    OdGePoint3d arcPoint, extension1, extension2, center;
    OD_FIELDS(arcPoint, extension1, extension2, center)
};

// Has the same four points as the three-point angular dimension but does not derive from it, so
// code for that type does not take this one.
struct ArcDimensionData : RecordOf<DimensionData, OdDbKind::ArcDimension> {
    OdGePoint3d arcPoint, extension1, extension2, center;
    bool partial = false, hasLeader = false;
    double startAngle = 0, endAngle = 0;
    OdGePoint3d leader1, leader2;
    OD_FIELDS(arcPoint, extension1, extension2, center, partial, hasLeader, startAngle, endAngle, leader1, leader2)
};

// The radius is the distance between the two points: center (0,0) and chordPoint (3,4) give 5.
struct RadialDimensionData : RecordOf<DimensionData, OdDbKind::RadialDimension> {
    OdGePoint3d center, chordPoint;
    double leaderLength = 0;
    OD_FIELDS(center, chordPoint, leaderLength)
};

// Stores no centre: it lies midway between the two points, which are opposite ends of a diameter.
// (0,0) and (6,0) give a diameter of 6 about (3,0).
struct DiametricDimensionData : RecordOf<DimensionData, OdDbKind::DiametricDimension> {
    OdGePoint3d chordPoint, farChordPoint;
    double leaderLength = 0;
    OD_FIELDS(chordPoint, farChordPoint, leaderLength)
};

// The radius is measured from `center`. overrideCenter only replaces it as the place where the
// drawn line starts, which lets a distant centre stay out of the picture.
struct RadialLargeDimensionData : RecordOf<DimensionData, OdDbKind::RadialLargeDimension> {
    OdGePoint3d center, chordPoint, overrideCenter, jogPoint;
    double jogAngle = 0;
    OD_FIELDS(center, chordPoint, overrideCenter, jogPoint, jogAngle)
};

// measuresX selects the coordinate in which `feature` is compared with `origin`. For origin (1,1)
// and feature (4,6) it gives 3 when true and 5 when false, if the axes are not turned.
struct OrdinateDimensionData : RecordOf<DimensionData, OdDbKind::OrdinateDimension> {
    OdGePoint3d origin, feature, leaderEnd;
    bool measuresX = false;
    OD_FIELDS(origin, feature, leaderEnd, measuresX)
};

// Has a dimension style but is no DimensionData, so code for dimensions does not reach it.
struct LeaderData : RecordOf<EntityData, OdDbKind::Leader> {
    std::vector<OdGePoint3d> points; ///< Without the hook line.
    bool splined = false, arrowhead = true, hookOnDirection = false;
    int16_t annotationType = 3; ///< 0 multiline text, 1 tolerance, 2 block reference, 3 none.
    // detachedCopy() leaves this id alone, so the copy of a leader goes on naming the original's
    // annotation.
    OdDbObjectId annotation;
    OdDbObjectId style;
    OdGeVector3d normal{0, 0, 1}, direction{1, 0, 0};
    OdGeVector3d blockOffset, annotationOffset;
    double textHeight = 0, textWidth = 0;
    OD_FIELDS(points, splined, arrowhead, hookOnDirection, annotationType, annotation, style, normal, direction,
              blockOffset, annotationOffset, textHeight, textWidth)
};

struct MLeaderBreakData {
    int32_t segment = 0;
    OdGePoint3d start, end;
    OD_FIELDS(segment, start, end)
};

struct MLeaderLineData {
    // Bits that are added up: 18 is Color (2) and ArrowSize (16), so `color` and `arrowSize` count
    // and the other values are ignored.
    enum Overrides { Type = 1, Color = 2, Linetype = 4, Weight = 8, ArrowSize = 16, Arrow = 32 };
    // The last point is common to the lines of a root and stored once there. Points A and B under
    // a root that ends in C draw A, B, C.
    std::vector<OdGePoint3d> points; ///< From the arrow on, without the last point of its root.
    std::vector<MLeaderBreakData> breaks;
    int32_t index = 0;
    int32_t overrides = 0; ///< Which of the following count.
    int16_t leaderType = 1;
    OdCmColor color = OdCmColor::kByBlock;
    OdDbObjectId linetype;
    OdLineWeight lineWeight = kLnWtByBlock;
    double arrowSize = 0;
    OdDbObjectId arrow;
    OD_FIELDS(points, breaks, index, overrides, leaderType, color, linetype, lineWeight, arrowSize, arrow)
};

/// The leader lines on one side of the content.
struct MLeaderRootData {
    bool hasLastPoint = true, hasDogleg = true;
    OdGePoint3d lastPoint;
    // Direction of the short landing that follows lastPoint; landingDistance is its length. From
    // (0,0) with direction (1,0,0) and length 0.36 it ends at (0.36,0).
    OdGeVector3d dogleg{1, 0, 0};
    std::vector<MLeaderBreakData> breaks;
    int32_t index = 0;
    double landingDistance = 0;
    std::vector<MLeaderLineData> lines;
    int16_t attachmentDirection = 0;
    OD_FIELDS(hasLastPoint, hasDogleg, lastPoint, dogleg, breaks, index, landingDistance, lines, attachmentDirection)
};

struct MLeaderTextData {
    OdString text;
    OdGeVector3d normal{0, 0, 1};
    OdDbObjectId style;
    OdGePoint3d location;
    OdGeVector3d direction{1, 0, 0};
    double rotation = 0, width = 0, height = 0, lineSpacingFactor = 1;
    int16_t lineSpacingStyle = 1;
    OdCmColor color;
    int16_t attachment = 1; ///< 1 left, 2 centre, 3 right.
    int16_t flowDirection = 1;
    OdCmColor backgroundColor;
    double backgroundScale = 1.5;
    int32_t backgroundTransparency = 0;
    bool backgroundFill = false, backgroundIsDrawing = false;
    int16_t columnType = 0;
    bool autoHeight = false;
    double columnWidth = 0, columnGutter = 0;
    bool columnFlowReversed = false;
    std::vector<double> columnHeights;
    bool wordBreak = false;
    OD_FIELDS(text, normal, style, location, direction, rotation, width, height, lineSpacingFactor, lineSpacingStyle,
              color, attachment, flowDirection, backgroundColor, backgroundScale, backgroundTransparency,
              backgroundFill, backgroundIsDrawing, columnType, autoHeight, columnWidth, columnGutter,
              columnFlowReversed, columnHeights, wordBreak)
};

struct MLeaderBlockData {
    OdDbObjectId block;
    OdGeVector3d normal{0, 0, 1};
    OdGePoint3d location;
    OdGeScale3d scale;
    double rotation = 0;
    OdCmColor color;
    // Zeros by default, which is not the identity: it has to be filled before it can place
    // anything.
    std::array<double, 16> matrix{};
    OD_FIELDS(block, normal, location, scale, rotation, color, matrix)
};

/// The geometry of a multileader at one annotation scale.
struct MLeaderContextData {
    // One field to the comparison of records. Moving a single point of one line marks the whole
    // tree, and undoing that swaps all roots together.
    std::vector<MLeaderRootData> roots;
    double scale = 1;
    OdGePoint3d contentBase;
    double textHeight = 0, arrowSize = 0, landingGap = 0;
    int16_t leftAttachment = 1, rightAttachment = 1, topAttachment = 9, bottomAttachment = 9;
    int16_t textAlignment = 0, blockConnection = 0;
    // Text and block may each be absent and must be tested before use. Each counts as one field,
    // so a change of the text height alone swaps the whole text.
    Rare<MLeaderTextData> text;
    Rare<MLeaderBlockData> block;
    OdGePoint3d basePoint;
    OdGeVector3d baseDirection{1, 0, 0}, baseVertical{0, 1, 0};
    bool normalReversed = false;
    OD_FIELDS(roots, scale, contentBase, textHeight, arrowSize, landingGap, leftAttachment, rightAttachment,
              topAttachment, bottomAttachment, textAlignment, blockConnection, text, block, basePoint, baseDirection,
              baseVertical, normalReversed)
};

/// What a multileader and its style share.
struct MLeaderLookData {
    // Inside MLeaderData these values are compared one by one, since a nested group is entered:
    // undoing a change of the line colour leaves the arrow size as it is.
    int16_t leaderType = 1; ///< 0 invisible, 1 straight, 2 spline.
    OdCmColor lineColor = OdCmColor::kByBlock;
    OdDbObjectId linetype;
    OdLineWeight lineWeight = kLnWtByBlock;
    bool landing = true, dogleg = true;
    double landingDistance = 0.36;
    // The search for ids skips null, so the default arrow stays null when ids are replaced.
    OdDbObjectId arrow; ///< Null is the filled arrow.
    double arrowSize = 0.18;
    int16_t contentType = 2; ///< 0 none, 1 block, 2 multiline text, 3 tolerance.
    OdDbObjectId textStyle;
    int16_t leftAttachment = 1, rightAttachment = 1, topAttachment = 9, bottomAttachment = 9;
    int16_t attachmentDirection = 0; ///< 0 horizontal, 1 vertical.
    int16_t textAngleType = 1, textAlignment = 0;
    OdCmColor textColor = OdCmColor::kByBlock;
    bool textFrame = false;
    OdDbObjectId block;
    OdCmColor blockColor = OdCmColor::kByBlock;
    OdGeScale3d blockScale;
    double blockRotation = 0;
    int16_t blockConnection = 0; ///< 0 extents, 1 base point.
    double scale = 1;
    bool annotative = false, extendToText = false;
    OD_FIELDS(leaderType, lineColor, linetype, lineWeight, landing, dogleg, landingDistance, arrow, arrowSize,
              contentType, textStyle, leftAttachment, rightAttachment, topAttachment, bottomAttachment,
              attachmentDirection, textAngleType, textAlignment, textColor, textFrame, block, blockColor, blockScale,
              blockRotation, blockConnection, scale, annotative, extendToText)
};

// Some settings stand here more than once, for instance arrowSize in `context`, in `look` and in
// each line, so a change has to consider which of them counts. A detached copy gets its text
// through labelTextOf() from the original if the context has a text.
struct MLeaderData : RecordOf<EntityData, OdDbKind::MLeader> {
    struct Arrow {
        bool isDefault = false;
        OdDbObjectId block;
        OD_FIELDS(isDefault, block)
    };
    struct Label {
        // Names the attribute definition that `text` belongs to. The id is reached through the
        // list, like those in `arrows`.
        OdDbObjectId definition;
        OdString text;
        int16_t index = 0;
        double width = 0;
        OD_FIELDS(definition, text, index, width)
    };
    MLeaderContextData context;
    OdDbObjectId style;
    int32_t overrides = 0; ///< Which values of `look` differ from the style.
    MLeaderLookData look;
    std::vector<Arrow> arrows; ///< Per line, in files up to 2007.
    std::vector<Label> labels; ///< The attributes of the content block.
    bool textDirectionNegative = false;
    int16_t editorAlignment = 0, justification = 1;
    OD_FIELDS(context, style, overrides, look, arrows, labels, textDirectionNegative, editorAlignment, justification)
};
