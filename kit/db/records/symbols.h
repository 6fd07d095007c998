/*
 * Holds the plain data of the symbol tables and of the records in them. SymbolTableData lists its
 * records by id, and the record types build on SymbolData, which carries the name. A record type's
 * kTable ties it to its table at compile time, so templates can get from the type to the table
 * without a lookup. OD_FIELDS repeats a type's members in the order of their declaration, so a new
 * member has to be entered in both places.
 */
#pragma once

// The symbol tables and their records.

#include "kit/db/records/views.h"

enum class OdDbTableType : uint8_t { Block, Layer, TextStyle, Linetype, View, Ucs, Viewport, RegApp, DimStyle };
// One more than the last enumerator: Block is 0 and DimStyle is 8. A table added to the
// enumeration has to raise this too.
constexpr size_t kSymbolTableCount = 9;

struct SymbolTableData : RecordOf<ObjectData, OdDbKind::SymbolTable> {
    OdDbTableType type = OdDbTableType::Block;
    OdDbObjectIdArray records; ///< All of them, the spaces and ByLayer too. Erased ones stay in the list.
    OD_FIELDS(type, records)
};

// The shared base of the records below, which is why it is given two kinds where a concrete record
// gives one. Code that needs just the name can ask an id for SymbolData without knowing the table,
// as bufferOf() in the system variables does.
struct SymbolData : RecordOf<ObjectData, OdDbKind::BlockRecord, OdDbKind::RegApp> {
    OdString name;          ///< In full, also for anonymous blocks.
    bool dependent = false; ///< Came with an external reference, and is named "reference|name".
    OdDbObjectId xrefBlock;
    OD_FIELDS(name, dependent, xrefBlock)
};

struct BlockRecordData : RecordOf<SymbolData, OdDbKind::BlockRecord> {
    static constexpr OdDbTableType kTable = OdDbTableType::Block;
    OdDbObjectIdArray entities; ///< In storage order. Erased ones stay in the list.
    OdDbObjectId begin, end;
    OdDbObjectId layout;
    OdGePoint3d basePoint;
    bool anonymous = false;
    bool isXref = false, isOverlay = false, xrefUnloaded = false;
    OdString xrefPath, description;
    QByteArray preview;
    int16_t units = 0;
    bool explodable = true, scaleUniformly = false;
    OD_FIELDS(entities, begin, end, layout, basePoint, anonymous, isXref, isOverlay, xrefUnloaded, xrefPath,
              description, preview, units, explodable, scaleUniformly)
};

/// Transparency and description are extended data: see kit/db/accessors/symbol_tables.h.
struct LayerData : RecordOf<SymbolData, OdDbKind::Layer> {
    static constexpr OdDbTableType kTable = OdDbTableType::Layer;
    // Frozen and off are separate states. Setting CLAYER refuses a frozen layer but takes one that
    // is merely off.
    bool off = false, frozen = false, frozenInNewViewports = false, locked = false, plottable = true;
    OdLineWeight lineWeight = kLnWtByLwDefault;
    // Index 7 is the colour that shows as white or black, whichever stands out from the
    // background.
    OdCmColor color = OdCmEntityColor::fromIndex(7);
    OdDbObjectId linetype, plotStyle, material;
    OD_FIELDS(off, frozen, frozenInNewViewports, locked, plottable, lineWeight, color, linetype, plotStyle, material)
};

struct LinetypeData : RecordOf<SymbolData, OdDbKind::Linetype> {
    static constexpr OdDbTableType kTable = OdDbTableType::Linetype;
    // Bits that add up: 10 is HasText together with Upright.
    enum DashFlags { AbsoluteRotation = 1, HasText = 2, HasShape = 4, Upright = 8 };
    struct Dash {
        double length = 0; ///< Above 0 a dash, 0 a dot, below 0 a gap.
        int16_t flags = 0;
        int16_t shapeNumber = 0;
        OdString text;
        OdDbObjectId style;
        OdGeVector2d offset;
        double scale = 1, rotation = 0;
        OD_FIELDS(length, flags, shapeNumber, text, style, offset, scale, rotation)
    };
    OdString description;
    uint8_t alignment = 'A';
    // The length of one repeat, with gaps counted by their absolute length: the dashes 0.5, -0.25,
    // 0, -0.25 come to 1. It is stored apart from the dashes, so a change to them has to bring it
    // along.
    double patternLength = 0;
    std::vector<Dash> dashes;
    OD_FIELDS(description, alignment, patternLength, dashes)
};

/// The TrueType face is extended data: see kit/db/accessors/symbol_tables.h.
struct TextStyleData : RecordOf<SymbolData, OdDbKind::TextStyle> {
    static constexpr OdDbTableType kTable = OdDbTableType::TextStyle;
    bool isShapeFile = false, vertical = false;
    uint8_t generation = 0;
    // A height of 0 leaves the height to each text, and lastHeight is then the one to offer for
    // the next.
    double height = 0, widthFactor = 1, oblique = 0, lastHeight = 0.2;
    OdString font, bigFont;
    OD_FIELDS(isShapeFile, vertical, generation, height, widthFactor, oblique, lastHeight, font, bigFont)
};

/// The dimension variables, with the values of the imperial standard style.
struct DimVars {
    // A dimscale of 0 is a valid setting, not a missing one: it asks for a scale that follows the
    // viewport. Sizes such as dimasz and dimtxt are given before that scale, so 0.18 at a dimscale
    // of 2 is drawn as 0.36.
    double dimscale = 1, dimasz = 0.18, dimexo = 0.0625, dimdli = 0.38, dimexe = 0.18, dimrnd = 0, dimdle = 0;
    double dimtp = 0, dimtm = 0, dimfxl = 1, dimjogang = OdPI / 4, dimtxt = 0.18, dimcen = 0.09, dimtsz = 0;
    // dimaltf turns inches into millimetres: with dimaltd at 2 decimals, a measured 1.5 has the
    // alternate value 38.10.
    double dimaltf = 25.4, dimlfac = 1, dimtvp = 0, dimtfac = 1, dimgap = 0.09, dimaltrnd = 0;
    double dimaltmzf = 100, dimmzf = 100;
    bool dimtol = false, dimlim = false, dimtih = true, dimtoh = true, dimse1 = false, dimse2 = false, dimalt = false;
    bool dimtofl = false, dimsah = false, dimtix = false, dimsoxd = false, dimsd1 = false, dimsd2 = false;
    bool dimupt = false, dimfxlon = false, dimtxtdirection = false;
    int16_t dimtfill = 0, dimtad = 0, dimzin = 0, dimazin = 0, dimarcsym = 0, dimaltd = 2, dimadec = 0, dimdec = 4;
    // dimdsep is a character held as its code, so the default '.' is stored as 46.
    int16_t dimtdec = 4, dimaltu = 2, dimalttd = 2, dimaunit = 0, dimfrac = 0, dimlunit = 2, dimdsep = '.';
    int16_t dimtmove = 0, dimjust = 0, dimtolj = 1, dimtzin = 0, dimaltz = 0, dimalttz = 0, dimatfit = 3;
    OdLineWeight dimlwd = kLnWtByBlock, dimlwe = kLnWtByBlock;
    OdCmColor dimclrd = OdCmColor::kByBlock, dimclre = OdCmColor::kByBlock;
    OdCmColor dimclrt = OdCmColor::kByBlock, dimtfillclr = OdCmColor::kByBlock;
    OdString dimpost, dimapost, dimaltmzs, dimmzs;
    // Null stands for the default: the filled arrowhead for the blocks. dimblk1 and dimblk2 take
    // the place of dimblk while dimsah is on. Through the system variables dimtxsty must name a
    // record, while an empty name clears the other seven.
    OdDbObjectId dimtxsty, dimldrblk, dimblk, dimblk1, dimblk2, dimltype, dimltex1, dimltex2;
    OD_FIELDS(dimscale, dimasz, dimexo, dimdli, dimexe, dimrnd, dimdle, dimtp, dimtm, dimfxl, dimjogang, dimtxt, dimcen,
              dimtsz, dimaltf, dimlfac, dimtvp, dimtfac, dimgap, dimaltrnd, dimaltmzf, dimmzf, dimtol, dimlim, dimtih,
              dimtoh, dimse1, dimse2, dimalt, dimtofl, dimsah, dimtix, dimsoxd, dimsd1, dimsd2, dimupt, dimfxlon,
              dimtxtdirection, dimtfill, dimtad, dimzin, dimazin, dimarcsym, dimaltd, dimadec, dimdec, dimtdec, dimaltu,
              dimalttd, dimaunit, dimfrac, dimlunit, dimdsep, dimtmove, dimjust, dimtolj, dimtzin, dimaltz, dimalttz,
              dimatfit, dimlwd, dimlwe, dimclrd, dimclre, dimclrt, dimtfillclr, dimpost, dimapost, dimaltmzs, dimmzs,
              dimtxsty, dimldrblk, dimblk, dimblk1, dimblk2, dimltype, dimltex1, dimltex2)
};

struct DimStyleData : RecordOf<SymbolData, OdDbKind::DimStyle> {
    static constexpr OdDbTableType kTable = OdDbTableType::DimStyle;
    // Kept as one member, so that the whole set can be copied without touching the record's name.
    DimVars vars;
    OD_FIELDS(vars)
};

/// A named view. Its category and layer state are kept in its extension dictionary.
struct ViewData : RecordOf<SymbolData, OdDbKind::View> {
    static constexpr OdDbTableType kTable = OdDbTableType::View;
    CameraData camera;
    ShadingData shading;
    bool isPaperSpace = false, hasUcs = false, cameraPlottable = false;
    // Counts when hasUcs is set. The default values are the world axes, so the data alone can't
    // tell that there is none.
    CoordinateSystemData ucs;
    OdDbObjectId liveSection;
    OD_FIELDS(camera, shading, isPaperSpace, hasUcs, cameraPlottable, ucs, liveSection)
};

/// A tile of model space. Those on the screen are all named "*Active", and the first of them is the current one.
struct ViewportRecordData : RecordOf<SymbolData, OdDbKind::ViewportRecord> {
    static constexpr OdDbTableType kTable = OdDbTableType::Viewport;
    // Fractions of the drawing window. The default from (0, 0) to (1, 1) fills it; two tiles side
    // by side would be (0, 0) to (0.5, 1) and (0.5, 0) to (1, 1).
    OdGePoint2d lowerLeft, upperRight{1, 1};
    CameraData camera;
    CoordinateSystemData ucs;
    ShadingData shading;
    DrawingAidsData aids;
    OD_FIELDS(lowerLeft, upperRight, camera, ucs, shading, aids)
};

struct UcsData : RecordOf<SymbolData, OdDbKind::Ucs> {
    static constexpr OdDbTableType kTable = OdDbTableType::Ucs;
    CoordinateSystemData ucs;
    OD_FIELDS(ucs)
};

// The name is all there is to it: extended data is filed under the name of a registered
// application.
struct RegAppData : RecordOf<SymbolData, OdDbKind::RegApp> {
    static constexpr OdDbTableType kTable = OdDbTableType::RegApp;
};
