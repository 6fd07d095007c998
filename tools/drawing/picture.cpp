// The subcommands "picture" and "pick".

#include "kit/gs/picture.h"

#include "kit/base/file_search.h"
#include "kit/base/numbers.h"
#include "kit/db/accessors/symbol_tables.h"
#include "kit/db/records/record.h"
#include "kit/gs/selection.h"
#include "tools/drawing/subcommand.h"

#include <QBuffer>

namespace {

// In pixels. It bounds the sides of the picture and the aperture before they become int.
constexpr double kLargestSide = 30000;

// Raises unless the text gives exactly count finite numbers. A word that can't be parsed becomes
// NAN, so the one test below refuses it along with infinities: "800xabc" fails by its second
// number, "800x600x2" by having three.
std::vector<double> numbersOf(const QString& text, QChar separator, size_t count, const char* form) {
    std::vector<double> numbers;
    for (const QString& word : text.split(separator))
        numbers.push_back(odParseDouble(QStringView(word)).value_or(NAN));
    if (numbers.size() != count ||
        !std::all_of(numbers.begin(), numbers.end(), [](double n) { return std::isfinite(n); }))
        throw OdError(QString("\"%1\" is not of the form %2").arg(text, form));
    return numbers;
}

/// The options that say what is seen.
struct ViewArguments {
    explicit ViewArguments(Arguments& arguments) : layout(arguments.takeOption("--layout")) {
        if (const std::optional<QString> text = arguments.takeOption("--size")) {
            const std::vector<double> size = numbersOf(*text, 'x', 2, "WxH");
            // Tested before the conversion to int, which is undefined for numbers out of its
            // range. A side of 0.5 is refused, and 800.7 becomes 800.
            if (std::min(size[0], size[1]) < 1 || std::max(size[0], size[1]) > kLargestSide)
                throw OdError(QString("A side has from 1 to %1 pixels").arg(kLargestSide));
            options.size = {int(size[0]), int(size[1])};
        }
        if (const std::optional<QString> text = arguments.takeOption("--window")) {
            const std::vector<double> corners = numbersOf(*text, ',', 4, "x0,y0,x1,y1");
            // The box grows around both points, so the corners may come in either order: 10,10,0,0
            // is the same window as 0,0,10,10.
            options.window.addPoint({corners[0], corners[1]});
            options.window.addPoint({corners[2], corners[3]});
            if (options.window.diagonal().length() == 0)
                throw OdError("The window is empty");
        }
    }

    // The layout is only a name until the drawing is open, so it is looked up here and not in the
    // constructor. Without --layout, the default of the options stays.
    OdGsLayoutHelperPtr show(const QString& fileName) {
        const OdDbDatabasePtr database = openDrawing(fileName);
        if (layout) {
            options.layout = database->findLayout(*layout);
            if (options.layout.isNull())
                throw OdError("The drawing has no layout \"" + *layout + '"');
        }
        return odgsSetUpPicture(*database, options);
    }

    std::optional<QString> layout;
    OdGsPictureOptions options;
};

OdRgb colorOf(const QString& text) {
    const std::optional<uint64_t> color = odParseHex(text.toStdString());
    // FFF is hexadecimal too, so the length has to be tested besides the digits.
    if (!color || text.size() != 6)
        throw OdError('"' + text + "\" is not of the form RRGGBB");
    return OdRgb(*color);
}

QString describe(OdDbObjectId entity) {
    return dxfName(*entity.data()) + ' ' + QString::number(entity.handle(), 16).toUpper();
}

/// Prints a line for each hit: kind, handle, layer, and what holds it from the inside out.
class Lister : public OdGsSelectionReactor {
public:
    // Set by runPick() before it selects in a view. Null stands for view 0, whose hits get no
    // "through".
    OdDbObjectId viewport;

private:
    using OdGsSelectionReactor::selected;
    uint32_t selected(const OdGiPathNode& node, const OdGiViewport&) override {
        const OdDbObjectId entity = node.persistentDrawableId();
        QString line = describe(entity) + " layer \"" + symbolName(entity.data<EntityData>()->layer) + '"';
        // Stops before the node that has no parent. On the path root, insertion, line, the line is
        // listed as part of the insertion, and the root is left out.
        for (const OdGiPathNode* outer = node.parent(); outer && outer->parent(); outer = outer->parent()) {
            const OdDbObjectId id = outer->persistentDrawableId();
            // A holder that is an entity is told by kind and handle. Others have no entity data
            // and are told by their symbol name.
            line += id.data<EntityData>() ? " of " + describe(id) : " in block \"" + symbolName(id) + '"';
        }
        if (!viewport.isNull())
            line += " through " + describe(viewport);
        print(line.toUtf8() + '\n');
        // One line is enough for an entity, however many of its parts lie within reach.
        return kSkipDrawable;
    }
};

} // namespace

int runPicture(Arguments& arguments) {
    // Qt takes the quality of a PNG as the degree of compression: a higher number makes a larger
    // file in less time, with the same pixels.
    constexpr int kQuickCompression = 80;
    ViewArguments view(arguments);
    view.options.background = colorOf(arguments.takeOption("--background").value_or("FFFFFF"));
    view.options.gray = arguments.takeFlag("--gray");
    view.options.fills = !arguments.takeFlag("--no-fills");
    // Unlike the fills, line weights keep the default of the options when the flag is missing.
    if (arguments.takeFlag("--no-weights"))
        view.options.lineWeights = false;
    view.options.useOpenGL = arguments.takeFlag("--opengl");
    view.options.savedView = arguments.takeFlag("--saved-view");
    if (view.options.savedView && view.options.window.isValidExtents())
        throw OdError("A window is seen from above, not in the saved view");
    const QStringList files = arguments.takeFiles(2);
    // Keeps swapped names from replacing a drawing with a picture, and stops before anything is
    // opened.
    if (odIsDrawingName(files[1]))
        throw OdError(eInvalidInput, "A picture isn't written under the name of a drawing: " + files[1]);

    const OdGsLayoutHelperPtr device = view.show(files[0]);
    device->update();
    // The PNG is made in memory first, so that a failure to encode it leaves an existing file as
    // it was.
    QBuffer png;
    if (!device->frame().save(&png, "PNG", kQuickCompression))
        throw OdError(eOutOfMemory);
    odReplaceFile(files[1], png.data());
    return 0;
}

int runPick(Arguments& arguments) {
    ViewArguments view(arguments);
    const double aperture = numbersOf(arguments.takeOption("--aperture").value_or("10"), ',', 1, "N")[0];
    if (aperture < 0 || aperture > kLargestSide)
        throw OdError(QString("The aperture has from 0 to %1 pixels").arg(kLargestSide));
    // The point is taken as if it were a file. One such as -5,3 passes, as only words that begin
    // with two hyphens count as options.
    const QStringList words = arguments.takeFiles(2);
    const std::vector<double> point = numbersOf(words[1], ',', 2, "x,y");
    const OdGsLayoutHelperPtr device = view.show(words[0]);

    // The point is brought onto a whole pixel, so that nothing is lost by rounding.
    OdGsView& top = *device->viewAt(0);
    const QPoint pixel(device->size().width() / 2, device->size().height() / 2);
    // The inverse matrix tells which point of the drawing lies at the middle pixel, and the view
    // moves by the difference. If the middle shows 50,20 and the point is 53,24, it moves by 3 and
    // 4.
    top.dolly(OdGePoint3d(point[0], point[1], top.target().z) -
              top.worldToDeviceMatrix().inverse() * OdGePoint3d(pixel.x(), pixel.y(), 0));
    // The aperture reaches to both sides: in a picture of 800 by 600, 10 pixels give the corners
    // 390,290 and 410,310.
    const QPoint reach(qRound(aperture), qRound(aperture));
    const QPoint corners[] = {pixel - reach, pixel + reach};
    Lister lister;
    for (int i = 0; i < device->numViews(); ++i) {
        lister.viewport = i == 0 ? OdDbObjectId() : device->viewAt(i)->clientViewInfo().viewportObjectId;
        device->viewAt(i)->select(corners, &lister, OdGsView::kPoint);
    }
    return 0;
}
