/*
 * Fills a drawing's named objects dictionary with standard dictionaries and entries, driven by
 * addStandardObjects(). The helpers look for what is there before they add, so the drawing's own
 * entries stay as they are. Some lists are filled entry by entry, others only while they are
 * wholly empty. The multileader style refers to the "Standard" text style and to the header's
 * ByBlock linetype, so these should be in place before the call.
 */
#include "kit/db/standard_objects_p.h"

#include "kit/db/database_p.h"
#include "kit/db/records/objects.h"
#include "kit/db/xdata.h"

namespace {

void addIfMissing(OdDbObjectId dictionary, const OdString& name, ObjectData&& record) {
    if (findInDictionary(dictionary, {name}).isNull())
        dictionary.database()->addToDictionary(dictionary, name, std::move(record));
}

// Entries that lead to no valid object don't count, so a dictionary with only such leftovers is
// filled as if new. The id must lead to a dictionary.
bool isEmpty(OdDbObjectId dictionary) {
    const auto& entries = dictionary.data<DictionaryData>()->entries;
    return std::none_of(entries.begin(), entries.end(), [](auto& entry) { return entry.object.isValid(); });
}

void addPlotStyleNames(OdDbDatabase& database) {
    if (database.getPlotStyleNameDictionaryId().data<DictionaryData>())
        return;
    const OdDbObjectId names = database.addToDictionary(database.getNamedObjectsDictionaryId(), "ACAD_PLOTSTYLENAME",
                                                        DictionaryWithDefaultData());
    // "Normal" can be added only once the dictionary exists, hence the second step. The right side
    // of an assignment runs first, so the record is fetched after addToDictionary() has worked on
    // it.
    rawRecord<DictionaryWithDefaultData>(names)->defaultEntry =
        database.addToDictionary(names, "Normal", PlaceholderData());
}

MlineStyleData standardMlineStyle() {
    MlineStyleData style;
    style.name = "STANDARD";
    // Two lines, half a unit to either side of the path and so 1 apart at a scale of 1.
    style.elements = {{0.5}, {-0.5}};
    return style;
}

MLeaderStyleData standardMLeaderStyle(const OdDbDatabase& database) {
    MLeaderStyleData style;
    style.description = "Standard";
    style.look.linetype = database.header().linetypeByBlock;
    style.look.textStyle = database.findSymbol(OdDbTableType::TextStyle, "Standard");
    // Set for metric drawings, which get sizes in millimetres. Otherwise the defaults of the
    // record stand.
    if (database.header().vars.measurement) {
        style.landingGap = 2;
        style.look.landingDistance = 8;
        style.look.arrowSize = style.textHeight = style.alignSpace = 4;
        style.breakSize = 3.75;
    }
    return style;
}

void addVisualStyles(OdDbObjectId dictionary) {
    struct Row {
        const char* name;
        int type, lightingModel, faceColorMode, faceModifiers, edgeModel, edgeStyle, edgeModifiers, displaySettings;
    };
    constexpr Row kStyles[] = {
        {"2dWireframe", 4, 0, 1, 0, 1, 4, 0, 1}, {"Wireframe", 5, 0, 0, 0, 1, 4, 0, 1},
        {"Hidden", 6, 1, 2, 0, 2, 2, 0, 1},      {"Realistic", 8, 2, 0, 2, 0, 0, 8, 13},
        {"Conceptual", 9, 3, 1, 0, 2, 2, 8, 1},
    };
    // All or nothing: a drawing with even one visual style gets none of these.
    if (!isEmpty(dictionary))
        return;
    for (const Row& row : kStyles) {
        VisualStyleData style;
        style.name = row.name;
        style.type = row.type;
        style.lightingModel = row.lightingModel;
        style.faceColorMode = row.faceColorMode;
        style.faceModifiers = row.faceModifiers;
        style.edgeModel = row.edgeModel;
        style.edgeStyle = row.edgeStyle;
        style.edgeModifiers = row.edgeModifiers;
        style.displaySettings = row.displaySettings;
        // Comes to 40 for "Hidden" and "Conceptual", the two rows with edge model 2, and to 1 for
        // the others.
        style.creaseAngle = row.edgeModel == 2 ? 40 : 1;
        addIfMissing(dictionary, row.name, std::move(style));
    }
}

void addScales(OdDbObjectId dictionary) {
    constexpr std::pair<int, int> kScales[] = {{1, 1},  {1, 2},  {1, 4},  {1, 5},  {1, 8},  {1, 10},
                                               {1, 16}, {1, 20}, {1, 30}, {1, 40}, {1, 50}, {1, 100},
                                               {2, 1},  {4, 1},  {8, 1},  {10, 1}, {100, 1}};
    if (!isEmpty(dictionary))
        return;
    int index = 0;
    for (const auto& [paper, drawing] : kScales) {
        ScaleData scale;
        scale.name = QString("%1:%2").arg(paper).arg(drawing);
        scale.paperUnits = paper;
        scale.drawingUnits = drawing;
        scale.isUnitScale = paper == drawing;
        // The key is a letter for the tens and a digit for the ones: index 0 gives A0, 9 gives A9,
        // 10 gives B0, and the last of the 17 scales gets B6. The readable name, such as "1:50",
        // is in the record.
        addIfMissing(dictionary, QChar('A' + index / 10) + QString::number(index % 10), std::move(scale));
        ++index;
    }
}

} // namespace

void addStandardObjects(OdDbDatabase& database) {
    const auto dictionary = [&](const char* name) {
        return ensureDictionary(database.getNamedObjectsDictionaryId(), name);
    };
    dictionary("ACAD_GROUP");
    dictionary("ACAD_PLOTSETTINGS");
    dictionary("ACAD_COLOR");
    addPlotStyleNames(database);
    addIfMissing(dictionary("ACAD_MLINESTYLE"), "Standard", standardMlineStyle());
    // Tested as a whole, so a drawing that has other multileader styles but no "Standard" doesn't
    // get one.
    if (const OdDbObjectId styles = dictionary("ACAD_MLEADERSTYLE"); isEmpty(styles))
        addIfMissing(styles, "Standard", standardMLeaderStyle(database));
    // Tested one by one, unlike the styles: a drawing with materials of its own still gets those
    // of the three that it lacks.
    for (const char* name : {"ByBlock", "ByLayer", "Global"}) {
        MaterialData material;
        material.name = name;
        addIfMissing(dictionary("ACAD_MATERIAL"), name, std::move(material));
    }
    addVisualStyles(dictionary("ACAD_VISUALSTYLE"));
    addScales(dictionary("ACAD_SCALELIST"));
}
