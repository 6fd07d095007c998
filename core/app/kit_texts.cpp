#include "core/app/kit_texts.h"

#include <QCoreApplication>

namespace {

/// The first that fits is taken. "%1" stands for any text.
constexpr const char* kitTexts[] = {
    QT_TRANSLATE_NOOP("Kit", "Not applicable"),
    QT_TRANSLATE_NOOP("Kit", "Invalid input"),
    QT_TRANSLATE_NOOP("Kit", "Out of memory"),
    QT_TRANSLATE_NOOP("Kit", "No Database"),
    QT_TRANSLATE_NOOP("Kit", "Invalid View"),
    QT_TRANSLATE_NOOP("Kit", "Invalid name"),
    QT_TRANSLATE_NOOP("Kit", "Duplicate record name"),
    QT_TRANSLATE_NOOP("Kit", "Current layer can't be frozen"),
    QT_TRANSLATE_NOOP("Kit", "Can't save this format"),
    QT_TRANSLATE_NOOP("Kit", ".dwg file is encrypted"),
    QT_TRANSLATE_NOOP("Kit", "Unsupported version"),
    QT_TRANSLATE_NOOP("Kit", "Unexpected end of file"),
    QT_TRANSLATE_NOOP("Kit", "Not a DWG or DXF drawing"),
    QT_TRANSLATE_NOOP("Kit", "DWG files from before R13 can't be read."),
    QT_TRANSLATE_NOOP("Kit", "The DWG file is damaged: no object can be found in it."),
    QT_TRANSLATE_NOOP("Kit", "Damaged file: %1"),
    QT_TRANSLATE_NOOP("Kit", "File \"%1\" not found"),
    QT_TRANSLATE_NOOP("Kit", "Can't open file %1"),
    QT_TRANSLATE_NOOP("Kit", "Can't read file %1"),
    QT_TRANSLATE_NOOP("Kit", "Can't write file %1"),
    QT_TRANSLATE_NOOP("Kit", "object with a wrong checksum, read as it is"),
    QT_TRANSLATE_NOOP("Kit", "object map, completed by a search for objects"),
    QT_TRANSLATE_NOOP("Kit", "object that its owner didn't list"),
    QT_TRANSLATE_NOOP("Kit", "entity whose owner is missing"),
    QT_TRANSLATE_NOOP("Kit", "missing mark at the end of the file"),
    QT_TRANSLATE_NOOP("Kit", "number that can't be read"),
    QT_TRANSLATE_NOOP("Kit", "handle that is used twice"),
    QT_TRANSLATE_NOOP("Kit", "name that is defined twice"),
    QT_TRANSLATE_NOOP("Kit", "sequence without its end"),
    QT_TRANSLATE_NOOP("Kit", "block without a name"),
    QT_TRANSLATE_NOOP("Kit", "layout without its block"),
    QT_TRANSLATE_NOOP("Kit", "undefined dimension style"),
    QT_TRANSLATE_NOOP("Kit", "undefined text style"),
    QT_TRANSLATE_NOOP("Kit", "undefined layer"),
    QT_TRANSLATE_NOOP("Kit", "reference to an undefined block"),
    QT_TRANSLATE_NOOP("Kit", "undefined line type"),
    QT_TRANSLATE_NOOP("Kit", "undefined application"),
    QT_TRANSLATE_NOOP("Kit", "damaged object map"),
    QT_TRANSLATE_NOOP("Kit", "damaged object: %1"),
    QT_TRANSLATE_NOOP("Kit", "the end of the file, which is cut off"),
    QT_TRANSLATE_NOOP("Kit", "missing record of a space"),
    QT_TRANSLATE_NOOP("Kit", "The sections had to be searched for: %1"),
    QT_TRANSLATE_NOOP("Kit", "data is cut off."),
    QT_TRANSLATE_NOOP("Kit", "the section is missing"),
    QT_TRANSLATE_NOOP("Kit", "damaged classes: %1"),
    QT_TRANSLATE_NOOP("Kit", "damaged header variables: %1"),
    QT_TRANSLATE_NOOP("Kit", "damaged %1"),
    QT_TRANSLATE_NOOP("Kit", "unreadable summary information"),
    QT_TRANSLATE_NOOP("Kit", "summary information"),
    QT_TRANSLATE_NOOP("Kit", "layout"),
    QT_TRANSLATE_NOOP("Kit", "transparency"),
    QT_TRANSLATE_NOOP("Kit", "line weight"),
    QT_TRANSLATE_NOOP("Kit", "extended data"),
    QT_TRANSLATE_NOOP("Kit", "outline of a viewport"),
    QT_TRANSLATE_NOOP("Kit", "line type scale of an entity"),
    QT_TRANSLATE_NOOP("Kit", "invisibility of an entity"),
    QT_TRANSLATE_NOOP("Kit", "material of an entity"),
    QT_TRANSLATE_NOOP("Kit", "background of a multiline text"),
    QT_TRANSLATE_NOOP("Kit", "frame of a multiline text"),
    QT_TRANSLATE_NOOP("Kit", "columns of a multiline text to one"),
    QT_TRANSLATE_NOOP("Kit", "attribute with several lines to one line"),
    QT_TRANSLATE_NOOP("Kit", "later settings of a dimension style"),
    QT_TRANSLATE_NOOP("Kit", "later settings of a multileader"),
    QT_TRANSLATE_NOOP("Kit", "true colour to the nearest index"),
    QT_TRANSLATE_NOOP("Kit", "gradient to a solid fill"),
    QT_TRANSLATE_NOOP("Kit", "gradient to a plain fill"),
    QT_TRANSLATE_NOOP("Kit", "DXF groups of another program"),
    QT_TRANSLATE_NOOP("Kit", "%1 to a proxy"),
    QT_TRANSLATE_NOOP("Kit", "%1 to the form of this version"),
    QT_TRANSLATE_NOOP("Kit", "attribute with a locked position to a movable one"),
    QT_TRANSLATE_NOOP("Kit", "block with limits on exploding and scaling to a free one"),
    QT_TRANSLATE_NOOP("Kit", "details of a visual style to the default"),
    QT_TRANSLATE_NOOP("Kit", "later system variables to their defaults"),
    QT_TRANSLATE_NOOP("Kit", "layout or view to one without a preview picture"),
    QT_TRANSLATE_NOOP("Kit", "lighting and visual style of a view to the default"),
    QT_TRANSLATE_NOOP("Kit", "shading in plots to the default"),
    QT_TRANSLATE_NOOP("Kit", "unknown fields at the end of %1"),
    QT_TRANSLATE_NOOP("Kit", "data of %1, whose picture is kept"),
    QT_TRANSLATE_NOOP("Kit", "%1, whose picture is kept"),
    QT_TRANSLATE_NOOP("Kit", "%1 to simpler entities"),
    QT_TRANSLATE_NOOP("Kit", "%1 to a plain surface"),
};

} // namespace

QString translatedKitText(const QString& text) {
    for (const char* source : kitTexts) {
        const QStringList parts = QString(source).split("%1");
        if (parts.size() == 1 && text == parts[0])
            return QCoreApplication::translate("Kit", source);
        if (parts.size() == 2 && text.startsWith(parts[0]) && text.mid(parts[0].size()).endsWith(parts[1]))
            return QCoreApplication::translate("Kit", source)
                .arg(translatedKitText(text.mid(parts[0].size()).chopped(parts[1].size())));
    }
    return text;
}

QString errorLine(const QString& text) {
    return QCoreApplication::translate("Kit", "Error: %1").arg(translatedKitText(text));
}
