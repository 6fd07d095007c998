/*
 * Turns the kit's English messages into the user's language and builds the lines that report
 * errors and unwritten files. Two tables list the texts; at the first request known() makes a set
 * of both for exact lookup, and a list of split forms from the first table alone.
 * translatedKitText() tries the set, then the forms in table order, and translates what stood for
 * the placeholders by calling itself. The other functions go through it and add or remove words
 * around a reason. Translations aren't stored, so the translator installed at the time of the call
 * decides.
 */
#include "core/services/kit_texts.h"

#include <QCoreApplication>
#include <QRegularExpression>
#include <QSet>

#include <optional>

namespace {

/// An equal one is taken, else the first that fits: "%1" and "%2" stand for any text.
constexpr const char* kKitTexts[] = {
    QT_TRANSLATE_NOOP("Kit", "Not applicable"),
    QT_TRANSLATE_NOOP("Kit", "Invalid input"),
    QT_TRANSLATE_NOOP("Kit", "Out of memory"),
    QT_TRANSLATE_NOOP("Kit", "No Database"),
    QT_TRANSLATE_NOOP("Kit", "Invalid View"),
    QT_TRANSLATE_NOOP("Kit", "%1 only valid in Model Space."),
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
    QT_TRANSLATE_NOOP("Kit", "The plot area is empty."),
    QT_TRANSLATE_NOOP("Kit", "The plot scale is not a number above 0."),
    QT_TRANSLATE_NOOP("Kit", "The margins leave no room on the paper."),
    QT_TRANSLATE_NOOP("Kit", "The view to plot doesn't exist."),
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
    QT_TRANSLATE_NOOP("Kit", "hidden entity"),
    QT_TRANSLATE_NOOP("Kit", "view of a model to a block that model space shows, too"),
    QT_TRANSLATE_NOOP("Kit", "material of an entity"),
    QT_TRANSLATE_NOOP("Kit", "material of an entity to that of its layer"),
    QT_TRANSLATE_NOOP("Kit", "background of a multiline text"),
    QT_TRANSLATE_NOOP("Kit", "frame of a multiline text"),
    QT_TRANSLATE_NOOP("Kit", "columns of a multiline text to texts of their own"),
    QT_TRANSLATE_NOOP("Kit", "hidden block to its attributes"),
    QT_TRANSLATE_NOOP("Kit", "solid to one without what its program put behind the body"),
    QT_TRANSLATE_NOOP("Kit", "attribute with several lines to one line"),
    QT_TRANSLATE_NOOP("Kit", "leader arrow of a dimension style"),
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
    QT_TRANSLATE_NOOP("Kit", "system variables that only DWG files hold to their defaults"),
    QT_TRANSLATE_NOOP("Kit", "layout or view to one without a preview picture"),
    QT_TRANSLATE_NOOP("Kit", "lighting and visual style of a view to the default"),
    QT_TRANSLATE_NOOP("Kit", "shading in plots to the default"),
    QT_TRANSLATE_NOOP("Kit", "plot style"),
    QT_TRANSLATE_NOOP("Kit", "mark of a layer that isn't plotted"),
    QT_TRANSLATE_NOOP("Kit", "description of a block"),
    QT_TRANSLATE_NOOP("Kit", "block to one without a preview picture"),
    QT_TRANSLATE_NOOP("Kit", "view to one without a coordinate system of its own"),
    QT_TRANSLATE_NOOP("Kit", "unknown fields at the end of %1"),
    QT_TRANSLATE_NOOP("Kit", "data of %1, whose picture is kept"),
    QT_TRANSLATE_NOOP("Kit", "%1, whose picture is kept"),
    QT_TRANSLATE_NOOP("Kit", "%1 to simpler entities"),
    QT_TRANSLATE_NOOP("Kit", "%1 to a plain surface"),
    QT_TRANSLATE_NOOP("Kit", "Not implemented yet"),
    QT_TRANSLATE_NOOP("Kit", "Invalid array length"),
    QT_TRANSLATE_NOOP("Kit", "Invalid index"),
    QT_TRANSLATE_NOOP("Kit", "Not initialized yet"),
    QT_TRANSLATE_NOOP("Kit", "HostApp cannot decrypt data"),
    QT_TRANSLATE_NOOP("Kit", "Not that kind of class"),
    QT_TRANSLATE_NOOP("Kit", "Damaged file"),
    QT_TRANSLATE_NOOP("Kit", "No error"),
    QT_TRANSLATE_NOOP("Kit", "Extended error"),
    QT_TRANSLATE_NOOP("Kit", "No sub-entity at this marker"),
    QT_TRANSLATE_NOOP("Kit", "Not open for write"),
    QT_TRANSLATE_NOOP("Kit", "The file was cut short while it was read"),
    QT_TRANSLATE_NOOP("Kit", "Null object id"),
    QT_TRANSLATE_NOOP("Kit", "Object was erased"),
    QT_TRANSLATE_NOOP("Kit", "Key not found"),
    QT_TRANSLATE_NOOP("Kit", "Invalid extents"),
    QT_TRANSLATE_NOOP("Kit", "Can't scale non-uniformly"),
    QT_TRANSLATE_NOOP("Kit", "Degenerate geometry"),
    QT_TRANSLATE_NOOP("Kit", "Can't open file"),
    QT_TRANSLATE_NOOP("Kit", "Can't read file"),
    QT_TRANSLATE_NOOP("Kit", "Can't write file"),
    QT_TRANSLATE_NOOP("Kit", "\"%1\": %2"), // the file of an error, and the reason
    QT_TRANSLATE_NOOP("Kit", "Not a regular file"),
    QT_TRANSLATE_NOOP("Kit", "Permission denied"),
    QT_TRANSLATE_NOOP("Kit", "Operation not permitted"),
    QT_TRANSLATE_NOOP("Kit", "No such file or directory"),
    QT_TRANSLATE_NOOP("Kit", "Not a directory"),
    QT_TRANSLATE_NOOP("Kit", "Is a directory"),
    QT_TRANSLATE_NOOP("Kit", "File name too long"),
    QT_TRANSLATE_NOOP("Kit", "File too large"),
    QT_TRANSLATE_NOOP("Kit", "No space left on device"),
    QT_TRANSLATE_NOOP("Kit", "Disk quota exceeded"),
    QT_TRANSLATE_NOOP("Kit", "Read-only file system"),
    QT_TRANSLATE_NOOP("Kit", "Input/output error"),
    QT_TRANSLATE_NOOP("Kit", "Too many open files"),
    QT_TRANSLATE_NOOP("Kit", "Device or resource busy"),
    QT_TRANSLATE_NOOP("Kit", "Stale file handle"),
    QT_TRANSLATE_NOOP("Kit", "The drawing has more classes than a DWG file can list."),
    QT_TRANSLATE_NOOP("Kit", "The drawing is too large for a DWG file."),
    QT_TRANSLATE_NOOP("Kit", "DWG files of this version can't be written."),
    QT_TRANSLATE_NOOP("Kit", "The beginning of a block belongs to no block."),
    QT_TRANSLATE_NOOP("Kit", "OpenGL 3.3 is not available"),
    QT_TRANSLATE_NOOP("Kit", "The picture is too large for the graphics card"),
    QT_TRANSLATE_NOOP("Kit", "The sections of the file can't be found: %1."),
    QT_TRANSLATE_NOOP("Kit", "Damaged pages in %1."),
    QT_TRANSLATE_NOOP("Kit", "The file header has a wrong checksum."),
    QT_TRANSLATE_NOOP("Kit", "A file header has a wrong checksum."),
    QT_TRANSLATE_NOOP("Kit", "A header or map of the file is damaged; its copy was used."),
    QT_TRANSLATE_NOOP("Kit", "classes with a wrong checksum, read as they are"),
    QT_TRANSLATE_NOOP("Kit", "damaged data store: %1"),
    QT_TRANSLATE_NOOP("Kit", "a size is larger than the data"),
    QT_TRANSLATE_NOOP("Kit", "a count is larger than the data"),
    QT_TRANSLATE_NOOP("Kit", "a section is larger than the file allows"),
    QT_TRANSLATE_NOOP("Kit", "invalid bit code"),
    QT_TRANSLATE_NOOP("Kit", "data is cut off"),
    QT_TRANSLATE_NOOP("Kit", "they are cut off"),
    QT_TRANSLATE_NOOP("Kit", "a page is cut off"),
    QT_TRANSLATE_NOOP("Kit", "a map is cut off"),
    QT_TRANSLATE_NOOP("Kit", "an entry is cut off"),
    QT_TRANSLATE_NOOP("Kit", "a map is damaged"),
    QT_TRANSLATE_NOOP("Kit", "the file header is damaged"),
    QT_TRANSLATE_NOOP("Kit", "both file headers are damaged"),
    QT_TRANSLATE_NOOP("Kit", "compressed data refers to bytes before its start"),
    QT_TRANSLATE_NOOP("Kit", "the texts lie outside of the object"),
    QT_TRANSLATE_NOOP("Kit", "the references lie outside of the object"),
    QT_TRANSLATE_NOOP("Kit", "records overlap"),
    QT_TRANSLATE_NOOP("Kit", "the checksum is wrong"),
    QT_TRANSLATE_NOOP("Kit", "its checksum is wrong"),
    QT_TRANSLATE_NOOP("Kit", "it lies outside of the file"),
    QT_TRANSLATE_NOOP("Kit", "its handle is in use"),
    QT_TRANSLATE_NOOP("Kit", "its fields run past its end"),
    QT_TRANSLATE_NOOP("Kit", "another object stands in its place"),
    QT_TRANSLATE_NOOP("Kit", "its class is not listed"),
    QT_TRANSLATE_NOOP("Kit", "its type is unknown"),
    QT_TRANSLATE_NOOP("Kit", "a hatch has an unknown kind of edge"),
    QT_TRANSLATE_NOOP("Kit", "the body of a solid has no end"),
    QT_TRANSLATE_NOOP("Kit", "a group has an unknown code"),
    QT_TRANSLATE_NOOP("Kit", "a value has an unknown type"),
    QT_TRANSLATE_NOOP("Kit", "an expression has an unknown kind of value"),
    QT_TRANSLATE_NOOP("Kit", "a material has a procedural texture"),
    QT_TRANSLATE_NOOP("Kit", "geographic data in its first form"),
    QT_TRANSLATE_NOOP("Kit", "a table overrides the borders of its style"),
    QT_TRANSLATE_NOOP("Kit", "a row of a table has a wrong number of cells"),
    QT_TRANSLATE_NOOP("Kit", "merged cells lie outside their table"),
    QT_TRANSLATE_NOOP("Kit", "merged cells overlap"),
    QT_TRANSLATE_NOOP("Kit", "unknown tag"),
    QT_TRANSLATE_NOOP("Kit", "line weight that isn't in the list"),
    QT_TRANSLATE_NOOP("Kit", "table that comes twice"),
    QT_TRANSLATE_NOOP("Kit", "end of a block without its beginning"),
    QT_TRANSLATE_NOOP("Kit", "vertex or attribute that belongs to nothing"),
    QT_TRANSLATE_NOOP("Kit", "end of a sequence without its beginning"),
    QT_TRANSLATE_NOOP("Kit", "record that is no object"),
    QT_TRANSLATE_NOOP("Kit", "bytes that are no groups"),
    QT_TRANSLATE_NOOP("Kit", "ellipse whose minor axis is the longer one"),
    QT_TRANSLATE_NOOP("Kit", "shadows of an entity to the default"),
    QT_TRANSLATE_NOOP("Kit", "visual style of an entity to the default"),
    QT_TRANSLATE_NOOP("Kit", "behaviour of the grid to the default"),
    QT_TRANSLATE_NOOP("Kit", "later settings of a dimension style to the default"),
    QT_TRANSLATE_NOOP("Kit", "details of a material to the default"),
    QT_TRANSLATE_NOOP("Kit", "lighting of a named view to the default"),
    QT_TRANSLATE_NOOP("Kit", "leader that extends to its text to a plain one"),
    QT_TRANSLATE_NOOP("Kit", "leader to one that takes the size of its text from the text"),
    QT_TRANSLATE_NOOP("Kit", "spline with fit points to its control points"),
    QT_TRANSLATE_NOOP("Kit", "edge of a hatch with fit points to its control points"),
    QT_TRANSLATE_NOOP("Kit", "polyline to one without the numbers of its vertices"),
    QT_TRANSLATE_NOOP("Kit", "placing and line spacing of a dimension's text to the default"),
    QT_TRANSLATE_NOOP("Kit", "flipped arrow of a dimension"),
    QT_TRANSLATE_NOOP("Kit", "mark of a viewport that is off"),
    QT_TRANSLATE_NOOP("Kit", "material of a layer"),
    QT_TRANSLATE_NOOP("Kit", "spline to one without a fit tolerance"),
    QT_TRANSLATE_NOOP("Kit", "embedded object with locked proportions to a free one"),
    QT_TRANSLATE_NOOP("Kit", "block or style without a name to a named one"),
    QT_TRANSLATE_NOOP("Kit", "plot style of an entity to that of its layer"),
    QT_TRANSLATE_NOOP("Kit", "unloaded external reference to a loaded one"),
    QT_TRANSLATE_NOOP("Kit", "locked viewport to a free one"),
    QT_TRANSLATE_NOOP("Kit", "plot settings to ones without the name of a missing view"),
    QT_TRANSLATE_NOOP("Kit", "solid to one without its history"),
    QT_TRANSLATE_NOOP("Kit", "solid to one without the mark of its revision"),
    QT_TRANSLATE_NOOP("Kit", "solid to one whose display lines are made anew"),
    QT_TRANSLATE_NOOP("Kit", "colour of a book to a plain colour"),
    QT_TRANSLATE_NOOP("Kit", "text with a null character to one without"),
    QT_TRANSLATE_NOOP("Kit", "stray coordinate among groups to an empty point"),
    QT_TRANSLATE_NOOP("Kit", "groups of an XRECORD to extended data"),
    QT_TRANSLATE_NOOP("Kit", "frames of clipped blocks that are only shown to plotted ones"),
    QT_TRANSLATE_NOOP("Kit", "name to the letters and length of old versions"),
    QT_TRANSLATE_NOOP("Kit", "the end of a list that is too long for DWG"),
    QT_TRANSLATE_NOOP("Kit", "the end of a text of more than 65,535 characters"),
    QT_TRANSLATE_NOOP("Kit", "text of a line type, beyond 256 characters"),
    QT_TRANSLATE_NOOP("Kit", "procedural texture of a material"),
    QT_TRANSLATE_NOOP("Kit", "name of a shape whose shape file is missing"),
    QT_TRANSLATE_NOOP("Kit", "number of a shape whose shape file is missing"),
    QT_TRANSLATE_NOOP("Kit", "inverted clipping of an image"),
    QT_TRANSLATE_NOOP("Kit", "properties of single faces of a mesh"),
    QT_TRANSLATE_NOOP("Kit", "group with a code that DWG doesn't have"),
    QT_TRANSLATE_NOOP("Kit", "value with a code that DXF doesn't have"),
    QT_TRANSLATE_NOOP("Kit", "extended data that is too long or has no application"),
    QT_TRANSLATE_NOOP("Kit", "cells of ACAD_TABLE, which is kept as a block"),
    QT_TRANSLATE_NOOP("Kit", "VBA project"),
    QT_TRANSLATE_NOOP("Kit", "a solid"),
    QT_TRANSLATE_NOOP("Kit", "a solid or of an unknown entity"),
    QT_TRANSLATE_NOOP("Kit", "new position of %1"),
    QT_TRANSLATE_NOOP("Kit", "body of %1"),
    QT_TRANSLATE_NOOP("Kit", "leader to one without the offset of its annotation"),
    QT_TRANSLATE_NOOP("Kit", "%1 (needs %2 or later)"),
    QT_TRANSLATE_NOOP("Kit", "%1 (needs %2 or earlier)"),
    // The columns of an audit.
    QT_TRANSLATE_NOOP("Kit", "%1 objects audited"),
    QT_TRANSLATE_NOOP("Kit", "Total errors found %1 fixed %2"),
    QT_TRANSLATE_NOOP("Kit", "%1 time(s)"),
    QT_TRANSLATE_NOOP("Kit", "File"),
    QT_TRANSLATE_NOOP("Kit", "skipped"),
    QT_TRANSLATE_NOOP("Kit", "repaired"),
    QT_TRANSLATE_NOOP("Kit", "Name \"%1\""),
    QT_TRANSLATE_NOOP("Kit", "Entry \"%1\""),
    QT_TRANSLATE_NOOP("Kit", "Block \"%1\""),
    QT_TRANSLATE_NOOP("Kit", "Entity %1"),
    QT_TRANSLATE_NOOP("Kit", "Height %1"),
    QT_TRANSLATE_NOOP("Kit", "Layer"),
    QT_TRANSLATE_NOOP("Kit", "Line type"),
    QT_TRANSLATE_NOOP("Kit", "Text style"),
    QT_TRANSLATE_NOOP("Kit", "Dimension style"),
    QT_TRANSLATE_NOOP("Kit", "Normal"),
    QT_TRANSLATE_NOOP("Kit", "Block"),
    QT_TRANSLATE_NOOP("Kit", "Centre or radius"),
    QT_TRANSLATE_NOOP("Kit", "End point"),
    QT_TRANSLATE_NOOP("Kit", "Points"),
    QT_TRANSLATE_NOOP("Kit", "Owner"),
    QT_TRANSLATE_NOOP("Kit", "Extension dictionary"),
    QT_TRANSLATE_NOOP("Kit", "Missing"),
    QT_TRANSLATE_NOOP("Kit", "Repeated"),
    QT_TRANSLATE_NOOP("Kit", "Empty"),
    QT_TRANSLATE_NOOP("Kit", "Missing, repeated or of another block"),
    QT_TRANSLATE_NOOP("Kit", "Above 0"),
    QT_TRANSLATE_NOOP("Kit", "Has a direction"),
    QT_TRANSLATE_NOOP("Kit", "A number"),
    QT_TRANSLATE_NOOP("Kit", "At least one"),
    QT_TRANSLATE_NOOP("Kit", "Lists the entity"),
    QT_TRANSLATE_NOOP("Kit", "Holds itself"),
    QT_TRANSLATE_NOOP("Kit", "Owns itself in a ring"),
    QT_TRANSLATE_NOOP("Kit", "Erased"),
    QT_TRANSLATE_NOOP("Kit", "Removed"),
    QT_TRANSLATE_NOOP("Kit", "Appended"),
};

/// These come as they stand here, and are filled in afterwards.
constexpr const char* kKitPrompts[] = {
    QT_TRANSLATE_NOOP("Kit", "Enter an option"),
    QT_TRANSLATE_NOOP("Kit", "Invalid option keyword."),
    QT_TRANSLATE_NOOP("Kit", "Enter an integer value"),
    QT_TRANSLATE_NOOP("Kit", "Enter a real value"),
    QT_TRANSLATE_NOOP("Kit", "Requires numeric value."),
    QT_TRANSLATE_NOOP("Kit", "Enter a color"),
    QT_TRANSLATE_NOOP("Kit", "Requires a color name, an index from 1 to 255, or red,green,blue."),
    QT_TRANSLATE_NOOP("Kit", "Enter a string"),
    QT_TRANSLATE_NOOP("Kit", "Enter a file name"),
    QT_TRANSLATE_NOOP("Kit", "Enter a point"),
    QT_TRANSLATE_NOOP("Kit", "Error: Out of limits"),
    QT_TRANSLATE_NOOP("Kit", "Invalid point."),
    QT_TRANSLATE_NOOP("Kit", "Point or option keyword required."),
    QT_TRANSLATE_NOOP("Kit", "Enter an angle"),
    QT_TRANSLATE_NOOP("Kit", "Requires a valid angle or a point."),
    QT_TRANSLATE_NOOP("Kit", "Enter a distance"),
    QT_TRANSLATE_NOOP("Kit", "Requires a numeric distance or a point."),
    QT_TRANSLATE_NOOP("Kit", "Specify second point"),
    QT_TRANSLATE_NOOP("Kit", "Select objects:"),
    QT_TRANSLATE_NOOP("Kit", "*Invalid selection*"),
    QT_TRANSLATE_NOOP("Kit", "%1 found"),
    QT_TRANSLATE_NOOP("Kit", ", %1 removed"),
    QT_TRANSLATE_NOOP("Kit", " (%1 duplicate)"),
    QT_TRANSLATE_NOOP("Kit", ", %1 total"),
};

/// A text with placeholders, ready to be compared: an audit has thousands of lines.
struct Form {
    // The whole text with its placeholders, which is the key for the translator. It points to a
    // literal of the table, so nobody has to free it.
    const char* source;
    // One more than there are placeholders, and empty at an end where a placeholder stands: "%1 to
    // a proxy" gives "" and " to a proxy"; "%1 (needs %2 or later)" gives "", " (needs " and " or
    // later)".
    QStringList parts; ///< around the placeholders

    /// What stands in `text` for the placeholders; nothing when it has another form.
    std::optional<QStringList> filledIn(const QString& text) const;
};

// Compares the fixed parts only: the first must begin the text, the last must end it, and a middle
// one is searched for between them. Case counts. The answers come in the order of the text, which
// is that of the numbers only as long as %1 stands before %2 in a source.
std::optional<QStringList> Form::filledIn(const QString& text) const {
    // The placeholders have the room from `first` up to, but not including, `end`. "Damaged pages
    // in header." has 24 characters; the parts "Damaged pages in " and "." take 17 and 1, which
    // leaves 17 to 22, "header".
    const int first = parts.first().size(), end = text.size() - parts.last().size();
    // The lengths are compared as well, because beginning and end could share characters. `File "
    // not found` begins with `File "` and ends with `" not found`, but has one quotation mark for
    // both: `end` is 16 - 11 = 5, less than `first`, which is 6.
    if (end < first || !text.startsWith(parts.first()) || !text.endsWith(parts.last()))
        return {};
    // A single placeholder takes the whole room, even when there is none: "Damaged file: " gives
    // an empty text, not a mismatch.
    if (parts.size() == 2)
        return QStringList{text.mid(first, end - first)};
    // The last place where the middle part can begin and still end before the last part. In
    // `"a.dwg": Permission denied`, 26 characters long, with the parts `"`, `": ` and nothing, it
    // is 26 - 3 = 23.
    const int latest = end - parts[1].size();
    // Searches backwards, so of several middle parts the last one divides, and %1 gets as much as
    // it can: `"a": "b": c` gives `a": "b` and `c`. A `latest` below `first` is sorted out
    // beforehand, since lastIndexOf() counts a negative start from the end of the text: for `"a`
    // it is 2 - 3 = -1, which would mean the last character.
    const int middle = latest < first ? -1 : text.lastIndexOf(parts[1], latest);
    // Covers no hit at all, -1, and a hit that uses characters of the beginning. `": abc` starts
    // with the part `"`, but its `": ` lies at 0, and `first` is 1.
    if (middle < first)
        return {};
    const int second = middle + parts[1].size();
    // In `"a.dwg": Permission denied` `middle` is 6 and `second` is 9, so %1 stands for the
    // characters 1 to 5, `a.dwg`, and %2 for 9 to 25, `Permission denied`.
    return QStringList{text.mid(first, middle - first), text.mid(second, end - second)};
}

struct Known {
    // The sources of both tables, those with placeholders too. A text that comes with its "%1"
    // unfilled is found here and translated without arg(), so that the caller can still fill it.
    QSet<QString> texts;
    // In table order, which decides between forms that both fit: "damaged object: x" fits "damaged
    // object: %1" and "damaged %1", and takes the one that is listed earlier.
    std::vector<Form> forms;
};

const Known& known() {
    // Made at the first call and kept until the program ends. C++ initialises a local static once,
    // even when several threads get here together, and from then on it is only read.
    static const Known all = [] {
        // Only these two are recognised. A source with a third placeholder would need changes
        // here, in filledIn() and where translatedKitText() puts the parts back.
        static const QRegularExpression placeholder("%[12]");
        Known result;
        for (const char* source : kKitTexts) {
            result.texts << source;
            // split() keeps empty pieces, so a placeholder at either end still has a piece on both
            // sides, and more than one piece means that there is a placeholder. "Can't open file
            // %1" gives "Can't open file " and ""; "Invalid index" stays in one piece and makes no
            // form.
            if (const QStringList parts = QString(source).split(placeholder); parts.size() > 1)
                result.forms.push_back({source, parts});
        }
        // These get no form, so only the unfilled text is known: "%1 found" is translated, while
        // "3 found" would come back unchanged.
        for (const char* source : kKitPrompts)
            result.texts << source;
        return result;
    }();
    return all;
}

/// Some failures leave none.
QString reasonNotToWrite(const QString& path, const QString& reason) {
    // The text for an empty reason is one of the table, so it is translated like any other. The
    // path is taken out because both callers print it themselves.
    return translatedKitReason(reason.isEmpty() ? "Can't write file" : reason, path);
}

} // namespace

// Looks at the mark "##" first, then for an equal text, then for a form. What isn't recognised
// comes back as it is, so a caller may pass any text, an empty one included. For a known text that
// the translator doesn't have, Qt answers with the source, and the user sees the English.
QString translatedKitText(const QString& text) {
    // The mark is cut off and the rest isn't looked up: "##Layer" gives "Layer" in every language,
    // although the table has that word. This works inside a form as well, since its parts come
    // through here.
    if (text.startsWith("##"))
        return text.mid(2);
    // An equal text goes first, since a form may fit it as well: "damaged object map" has an entry
    // of its own, while "damaged %1" would put the message together around "object map".
    if (known().texts.contains(text))
        return QCoreApplication::translate("Kit", text.toUtf8());
    for (const Form& form : known().forms) {
        if (const std::optional<QStringList> parts = form.filledIn(text)) {
            // The key is the source with its placeholders; the translator has no entry for the
            // filled text.
            const QString translated = QCoreApplication::translate("Kit", form.source);
            // What stood for a placeholder may be a text of the kit itself. In "Damaged file:
            // Damaged pages in header." the form "Damaged file: %1" leaves "Damaged pages in
            // header."; there "Damaged pages in %1." leaves "header", which is unknown and stays.
            // This ends because each form has fixed characters, so that what is left gets shorter
            // every time; a source of "%1" alone would call itself for ever.
            const QString first = translatedKitText(parts->first());
            // One call of arg() fills in both, as it doesn't search the inserted texts again. With
            // two calls in a row, the reason would also be put into a file name such as "a%2.dwg".
            return parts->size() == 1 ? translated.arg(first) : translated.arg(first, translatedKitText(parts->last()));
        }
    }
    return text;
}

// For messages that name the file themselves. The path has to be spelled as in the text, letter
// for letter, and must not be empty: the last step would then take out every ": ".
QString translatedKitReason(const QString& text, const QString& path) {
    // Translating comes first, since the form `File "%1" not found` fits only while the path is in
    // the text. The quoted path then goes together with the blank before it, or `File "a.dwg" not
    // found` would keep two blanks in a row; next without a blank, as at the start of a text. Last
    // goes the unquoted path with its colon: `a.dwg: Permission denied` becomes `Permission
    // denied`.
    return translatedKitText(text).remove(" \"" + path + '"').remove('"' + path + '"').remove(path + ": ");
}

QString unwrittenFileText(const QString& path, const QString& reason) {
    // The path stands in the message once, as reasonNotToWrite() takes it out of the reason. Both
    // are filled in by one arg(), so a "%2" in a file name stays as it is.
    return QCoreApplication::translate("WfCommandTr", "保存文件\"%1\"失败(%2)。")
        .arg(path, reasonNotToWrite(path, reason));
}

// Begins with a line break and ends without one, so that several of them can follow a heading
// directly. For "a.dwg" and an empty reason it is a break, "a.dwg", another break and the
// translation of "Can't write file".
QString unwrittenFileLine(const QString& path, const QString& reason) {
    return '\n' + path + '\n' + reasonNotToWrite(path, reason);
}

// The word and the text are translated apart, so one that has no translation stays English beside
// the other. It takes the bare text, not a finished line: given "Error: Invalid index", it would
// put the word in front a second time.
QString errorLine(const QString& text) {
    return QCoreApplication::translate("Kit", "Error: %1").arg(translatedKitText(text));
}
