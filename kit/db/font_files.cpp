/*
 * Finds the font files of a drawing and the shapes in them. fontFinderOf wraps the host's search
 * into callbacks, findShape tries text styles of shape files with such a finder, and
 * completedShape uses both to fill in a copy of a shape, leaving the record itself untouched.
 */
#include "kit/db/font_files.h"

#include "kit/db/database.h"
#include "kit/db/host_services.h"
#include "kit/db/records/shapes.h"
#include "kit/db/records/symbols.h"

OdFontFinder fontFinderOf(const OdDbDatabase* database) {
    OdDbHostAppServices* host = database ? database->appServices() : nullptr;
    if (!host)
        return {};
    const OdCodePageId codePage = database->fileInfo().codePage;
    // The callbacks hold host and database as plain pointers, so the finder must not outlive them.
    return {database->getFilename(), codePage,
            [=](const OdString& name) {
                const bool hasSuffix = name.endsWith(".shx", Qt::CaseInsensitive);
                return host->findFile(hasSuffix ? name : OdString(name + ".shx"), database, host->kFontFile);
            },
            [=](const OdString& name) { return host->getSubstituteFont(name, host->kFontFile, codePage); }};
}

FoundShape findShape(const ShapeData& shape, const OdDbDatabase* database, const OdFontFinder& finder) {
    // A valid style is asked alone, with no fallback to others. Only a shape without one goes
    // through the whole table, where the first font that has the glyph wins.
    const bool searches = !shape.style.isValid() && database;
    for (const OdDbObjectId id :
         searches ? database->symbols(OdDbTableType::TextStyle) : OdDbObjectIdArray{shape.style}) {
        const auto* style = id.data<TextStyleData>();
        const OdShxFont* font = style && style->isShapeFile ? OdTextFont::findShapes(style->font, finder) : nullptr;
        if (!font)
            continue;
        // Number 0 means unknown and is looked up by name. The cast turns -56 into 65480, and
        // completedShape casts it back.
        if (const auto number = shape.number ? uint16_t(shape.number) : font->shapeNumber(shape.name);
            font->glyph(number))
            return {font, id, number};
    }
    return {};
}

RecordPtr completedShape(const ObjectData& record, const OdDbDatabase& database) {
    const auto* shape = record.as<ShapeData>();
    const FoundShape found = shape ? findShape(*shape, &database, fontFinderOf(&database)) : FoundShape();
    if (!found.font)
        return {};
    ShapeData complete = *shape;
    complete.style = found.style;
    complete.number = int16_t(found.number);
    if (complete.name.isEmpty())
        complete.name = found.font->shapeName(found.number);
    return makeRecord(std::move(complete));
}
