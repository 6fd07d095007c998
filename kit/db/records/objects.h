#pragma once

// The objects that live in dictionaries.

#include "kit/db/records/dimensions.h"
#include "kit/db/records/shapes.h"
#include "kit/db/records/views.h"

struct DictionaryData : RecordOf<ObjectData, OdDbKind::Dictionary, OdDbKind::DictionaryWithDefault> {
    struct Entry {
        OdString name;
        OdDbObjectId object;
        OD_FIELDS(name, object)
    };
    bool hardOwner = false;
    int16_t cloning = 1;
    std::vector<Entry> entries; ///< In stored order. Those of erased objects stay in the list.

    /// Without regard to case; null when there is no valid object of that name.
    OdDbObjectId find(const OdString& name) const;
    OD_FIELDS(hardOwner, cloning, entries)
};

struct DictionaryWithDefaultData : RecordOf<DictionaryData, OdDbKind::DictionaryWithDefault> {
    OdDbObjectId defaultEntry;
    OD_FIELDS(defaultEntry)
};

struct DictionaryVarData : RecordOf<ObjectData, OdDbKind::DictionaryVar> {
    uint8_t schema = 0;
    OdString value;
    OD_FIELDS(schema, value)
};

struct XrecordData : RecordOf<ObjectData, OdDbKind::Xrecord> {
    int16_t cloning = 1;
    OdResBufChain items;
    OD_FIELDS(cloning, items)
};

struct PlaceholderData : RecordOf<ObjectData, OdDbKind::Placeholder> {};

struct GroupData : RecordOf<ObjectData, OdDbKind::Group> {
    OdString description;
    bool unnamed = false, selectable = true;
    OdDbObjectIdArray members;
    OD_FIELDS(description, unnamed, selectable, members)
};

struct ScaleData : RecordOf<ObjectData, OdDbKind::Scale> {
    OdString name;
    double paperUnits = 1, drawingUnits = 1;
    bool isUnitScale = false;
    OD_FIELDS(name, paperUnits, drawingUnits, isUnitScale)
};

/// A colour of a colour book.
struct ColorData : RecordOf<ObjectData, OdDbKind::Color> {
    OdCmColor color;
    OD_FIELDS(color)
};

/// In millimetres, as papers are measured.
inline constexpr double kInchOfPaper = 25.4;
enum OdPaperUnits { kPaperInches, kPaperMillimetres, kPaperPixels };
enum OdPlotType { kPlotDisplay, kPlotExtents, kPlotLimits, kPlotView, kPlotWindow, kPlotLayout };

/// A page setup. Sizes on the paper are millimetres, whatever `paperUnits` says.
struct PlotSettingsData : RecordOf<ObjectData, OdDbKind::PlotSettings, OdDbKind::Layout> {
    enum Flags {
        ViewportBorders = 1,
        ShowPlotStyles = 2,
        Centered = 4,
        Hidden = 8,
        UseStandardScale = 16,
        UsePlotStyles = 32,
        ScaleLineWeights = 64,
        PrintLineWeights = 128,
        DrawViewportsFirst = 512,
        ModelType = 1024,
    };
    OdString pageSetupName, device = "none_device", mediaName, styleSheet;
    int16_t flags = UseStandardScale | UsePlotStyles | PrintLineWeights | DrawViewportsFirst;
    double marginLeft = 0, marginBottom = 0, marginRight = 0, marginTop = 0;
    double paperWidth = 0, paperHeight = 0;
    OdGePoint2d origin, imageOrigin;
    int16_t paperUnits = kPaperInches;
    int16_t rotation = 0; ///< Quarter turns counter-clockwise.
    int16_t plotType = kPlotLayout;
    OdGePoint2d windowMin, windowMax;
    OdString viewName;
    double scaleNumerator = 1, scaleDenominator = 1;
    int16_t scaleType = 16;
    double scaleFactor = 1;
    int16_t shadeMode = 0, shadeQuality = 2, shadeDpi = 300;
    OdDbObjectId shadeStyle;

    /// How many millimetres the scale means by a unit of paper.
    double paperUnit() const { return paperUnits == kPaperInches ? kInchOfPaper : 1; }
    /// Pixels are for pictures.
    bool hasPaper() const { return paperWidth > 0 && paperHeight > 0 && paperUnits != kPaperPixels; }
    OD_FIELDS(pageSetupName, device, mediaName, styleSheet, flags, marginLeft, marginBottom, marginRight, marginTop,
              paperWidth, paperHeight, origin, imageOrigin, paperUnits, rotation, plotType, windowMin, windowMax,
              viewName, scaleNumerator, scaleDenominator, scaleType, scaleFactor, shadeMode, shadeQuality, shadeDpi,
              shadeStyle)
};

/// Its viewports are the viewport entities of its block, in storage order.
struct LayoutData : RecordOf<PlotSettingsData, OdDbKind::Layout> {
    OdString name;
    int32_t tabOrder = 0;
    int16_t layoutFlags = 1; ///< 1 PSLTSCALE, 2 LIMCHECK.
    OdDbObjectId block;
    OdDbObjectId activeViewport;
    OdGePoint2d limitsMin, limitsMax{12, 9};
    OdGePoint3d insertionBase;
    OdGePoint3d extentsMin{1e20, 1e20, 1e20}, extentsMax{-1e20, -1e20, -1e20};
    CoordinateSystemData ucs;
    OD_FIELDS(name, tabOrder, layoutFlags, block, activeViewport, limitsMin, limitsMax, insertionBase, extentsMin,
              extentsMax, ucs)
};

struct MlineStyleData : RecordOf<ObjectData, OdDbKind::MlineStyle> {
    enum Flags {
        Fill = 1,
        ShowJoints = 2,
        StartSquare = 16,
        StartInnerArcs = 32,
        StartRound = 64,
        EndSquare = 256,
        EndInnerArcs = 512,
        EndRound = 1024,
    };
    struct Element {
        double offset = 0;
        OdCmColor color;
        OdDbObjectId linetype; ///< Null is ByLayer.
        OD_FIELDS(offset, color, linetype)
    };
    OdString name, description;
    int16_t flags = 0;
    OdCmColor fillColor;
    double startAngle = OdPI / 2, endAngle = OdPI / 2;
    std::vector<Element> elements;
    OD_FIELDS(name, description, flags, fillColor, startAngle, endAngle, elements)
};

struct MLeaderStyleData : RecordOf<ObjectData, OdDbKind::MLeaderStyle> {
    OdString description, defaultText;
    MLeaderLookData look;
    int16_t drawOrder = 1, leaderOrder = 0;
    int32_t maxPoints = 2;
    double firstAngle = 0, secondAngle = 0;
    double landingGap = 0.09, textHeight = 0.18, alignSpace = 0.18, breakSize = 0.125;
    bool alwaysLeft = false, useBlockScale = true, useBlockRotation = true, changed = false;
    OD_FIELDS(description, defaultText, look, drawOrder, leaderOrder, maxPoints, firstAngle, secondAngle, landingGap,
              textHeight, alignSpace, breakSize, alwaysLeft, useBlockScale, useBlockRotation, changed)
};

struct VisualStyleData : RecordOf<ObjectData, OdDbKind::VisualStyle> {
    OdString name;
    int32_t type = 4;
    bool internal = false;
    int32_t lightingModel = 2, lightingQuality = 2, faceColorMode = 1, faceModifiers = 0;
    double opacity = 0.6, specular = 30;
    OdCmColor monoColor = OdCmEntityColor::fromRgb(0xFFFFFF);
    int32_t edgeModel = 1, edgeStyle = 4;
    OdCmColor intersectionColor = OdCmEntityColor::fromIndex(7), obscuredColor = OdCmColor::kNone;
    int32_t obscuredLinetype = 1, intersectionLinetype = 1;
    double creaseAngle = 1;
    int32_t edgeModifiers = 8;
    OdCmColor edgeColor = OdCmEntityColor::fromIndex(7);
    double edgeOpacity = 1;
    int32_t edgeWidth = 1, overhang = 6, jitter = 2;
    OdCmColor silhouetteColor = OdCmEntityColor::fromIndex(7);
    int32_t silhouetteWidth = 5, haloGap = 0, isolines = 0;
    bool hidePrecision = false;
    enum DisplaySettings { ShowsBackground = 1, ShowsMaterials = 4 };
    int32_t displaySettings = ShowsBackground;
    double brightness = 0;
    int32_t shadowType = 0;
    /// The 30 properties since 2013, colours as their word; empty when all have their default.
    OdResBufChain laterProperties;
    /// For each property from lightingModel on: 0 not set, 1 set, 2 an operation. Those beyond the end are set.
    std::vector<int16_t> operations;
    OD_FIELDS(name, type, internal, lightingModel, lightingQuality, faceColorMode, faceModifiers, opacity, specular,
              monoColor, edgeModel, edgeStyle, intersectionColor, obscuredColor, obscuredLinetype, intersectionLinetype,
              creaseAngle, edgeModifiers, edgeColor, edgeOpacity, edgeWidth, overhang, jitter, silhouetteColor,
              silhouetteWidth, haloGap, isolines, hidePrecision, displaySettings, brightness, shadowType,
              laterProperties, operations)
};

/// What an empty `laterProperties` stands for.
const OdResBufChain& defaultLaterProperties();

struct MaterialData : RecordOf<ObjectData, OdDbKind::Material> {
    struct Color {
        enum Method : uint8_t { OfEntity, Own };
        uint8_t method = OfEntity; ///< Own is `value`.
        double factor = 1;
        uint32_t value = 0;
        OD_FIELDS(method, factor, value)
    };
    struct Map {
        double blend = 1;
        uint8_t projection = 1, tiling = 1, autoTransform = 1;
        std::array<double, 16> matrix{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
        uint8_t source = 1; ///< 0 the scene, 1 `file`, 2 procedural.
        OdString file;
        OD_FIELDS(blend, projection, tiling, autoTransform, matrix, source, file)
    };
    OdString name, description;
    Color ambient, diffuse, specular;
    Map diffuseMap, specularMap, reflectionMap, opacityMap, bumpMap, refractionMap;
    double gloss = 0.5, opacity = 1, refractionIndex = 1;
    double translucence = 0, selfIllumination = 0, reflectivity = 0;
    int32_t illuminationModel = 0, channelFlags = 63, mode = 0;
    OD_FIELDS(name, description, ambient, diffuse, specular, diffuseMap, specularMap, reflectionMap, opacityMap,
              bumpMap, refractionMap, gloss, opacity, refractionIndex, translucence, selfIllumination, reflectivity,
              illuminationModel, channelFlags, mode)
};

struct ImageDefinitionData : RecordOf<ObjectData, OdDbKind::ImageDefinition> {
    OdString path;
    OdGeVector2d size, pixelSize{1, 1};
    bool loaded = true;
    uint8_t units = 0;
    OD_FIELDS(path, size, pixelSize, loaded, units)
};

struct UnderlayDefinitionData : RecordOf<ObjectData, OdDbKind::UnderlayDefinition> {
    UnderlayType type = UnderlayType::Pdf;
    OdString path, item;
    OD_FIELDS(type, path, item)
};

/// The draw order of a block: by ascending sort handle, which is an entity's own handle unless it is listed.
struct SortentsTableData : RecordOf<ObjectData, OdDbKind::SortentsTable> {
    struct Entry {
        OdDbObjectId entity;
        OdDbHandle sortHandle = 0;
        OD_FIELDS(entity, sortHandle)
    };
    OdDbObjectId block;
    std::vector<Entry> entries;
    OD_FIELDS(block, entries)
};

/// The clip boundary of a block reference. The matrices are three rows of four.
struct SpatialFilterData : RecordOf<ObjectData, OdDbKind::SpatialFilter> {
    std::vector<OdGePoint2d> points; ///< Two corners, or a polygon.
    OdGeVector3d normal{0, 0, 1};
    OdGePoint3d origin;
    bool enabled = true, frontClipOn = false, backClipOn = false;
    double frontClip = 0, backClip = 0;
    std::array<double, 12> inverseInsert{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0};
    std::array<double, 12> toBoundary{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0};
    OD_FIELDS(points, normal, origin, enabled, frontClipOn, backClipOn, frontClip, backClip, inverseInsert, toBoundary)
};

/// An object of a class that has no record of its own: fields, table styles, the parts of dynamic blocks, annotation
/// scale data, associations, and the objects of other programs.
struct ProxyObjectData : RecordOf<ObjectData, OdDbKind::ProxyObject> {
    ClassData originalClass;
    CarriedData contents;
    OD_FIELDS(originalClass, contents)
};
