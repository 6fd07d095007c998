#pragma once

#include "kit/db/records/record.h"

struct TextData : RecordOf<EntityData, OdDbKind::Text, OdDbKind::AttributeDefinition> {
    enum Generation { MirroredInX = 2, MirroredInY = 4 };
    enum HorizontalMode : uint8_t { Left, Center, Right, Aligned, Middle, Fit };
    enum VerticalMode : uint8_t { Baseline, Bottom, VerticalMiddle, Top };
    uint8_t generation = 0;
    HorizontalMode horizontalMode = Left;
    VerticalMode verticalMode = Baseline;
    OdString text;         ///< With %% codes.
    OdGePoint2d position;  ///< The start of the baseline, in the plane.
    OdGePoint2d alignment; ///< Counts unless the modes are Left and Baseline.
    double elevation = 0, height = 1, rotation = 0, widthFactor = 1, oblique = 0, thickness = 0;
    OdGeVector3d normal{0, 0, 1};
    OdDbObjectId style;
    OD_FIELDS(generation, horizontalMode, verticalMode, text, position, alignment, elevation, height, rotation,
              widthFactor, oblique, thickness, normal, style)
};

struct MTextData : RecordOf<EntityData, OdDbKind::MText> {
    enum BackgroundFlags { Fill = 1, UseDrawingBackground = 2, Frame = 16 };
    struct Background {
        int32_t flags = 0;
        double scale = 1.5;
        OdCmColor color;
        int32_t transparency = 0;
        OD_FIELDS(flags, scale, color, transparency)
    };
    struct Columns {
        int16_t type = 0; ///< 0 none, 1 static, 2 dynamic.
        int32_t count = 0;
        double width = 0, gutter = 0;
        bool autoHeight = false, flowReversed = false;
        std::vector<double> heights; ///< 0 and less is open.
        OD_FIELDS(type, count, width, gutter, autoHeight, flowReversed, heights)
    };
    OdString text; ///< With format codes.
    OdGePoint3d location;
    OdGeVector3d normal{0, 0, 1}, direction{1, 0, 0};
    double textHeight = 1;
    double width = 0, height = 0;             ///< As defined; a width of 0 doesn't wrap.
    double actualWidth = 0, actualHeight = 0; ///< As the program that saved it measured; may be 0.
    int16_t attachment = 1;                   ///< 1 top left, 2 top centre, to 9 bottom right.
    int16_t flowDirection = 1;                ///< 1 left to right, 3 top to bottom, 5 by style.
    int16_t lineSpacingStyle = 1;             ///< 1 at least, 2 exactly.
    double lineSpacingFactor = 1;
    OdDbObjectId style;
    Rare<Background> background;
    Rare<Columns> columns;
    OD_FIELDS(text, location, normal, direction, textHeight, width, height, actualWidth, actualHeight, attachment,
              flowDirection, lineSpacingStyle, lineSpacingFactor, style, background, columns)
};

/// What an attribute and its definition share.
struct TaggedTextData : RecordOf<TextData, OdDbKind::Attribute, OdDbKind::AttributeDefinition> {
    enum Flags { Invisible = 1, Constant = 2, Verify = 4, Preset = 8 };
    OdString tag;
    uint8_t flags = 0;
    bool lockPosition = false;
    int16_t fieldLength = 0;
    Rare<MTextData> multiline; ///< When present it holds the text and is drawn in place of the line.
    OD_FIELDS(tag, flags, lockPosition, fieldLength, multiline)
};

struct AttributeData : RecordOf<TaggedTextData, OdDbKind::Attribute> {};

struct AttributeDefinitionData : RecordOf<TaggedTextData, OdDbKind::AttributeDefinition> {
    OdString prompt;
    OD_FIELDS(prompt)
};

/// A feature control frame.
struct ToleranceData : RecordOf<EntityData, OdDbKind::Tolerance> {
    OdString text;
    OdGePoint3d location;
    OdGeVector3d direction{1, 0, 0}, normal{0, 0, 1};
    OdDbObjectId style; ///< A dimension style.
    OD_FIELDS(text, location, direction, normal, style)
};
