// Times what a user waits for on a large drawing: the first picture, frames, switches, picks, marks and plots.
// use: picture_benchmark [--opengl] FILE...

#include "benchmarks/measuring.h"
#include "kit/db/accessors/object.h"
#include "kit/db/host_services.h"
#include "kit/db/records/symbols.h"
#include "kit/gs/picture.h"
#include "kit/gs/selection.h"
#include "kit/runtime/runtime.h"

#include <QCoreApplication>
#include <QFile>
#include <cstdio>
#include <ctime>
#include <random>
#include <unistd.h>

namespace {

constexpr int kWidth = 1600, kHeight = 1000;

void measure(const QString& name, int rounds, const std::function<void(int round)>& work) {
    const std::clock_t start = std::clock();
    int round = 0;
    const std::vector<double> times = sortedTimes([&] { work(round++); }, rounds);
    // The time of all processors together tells more than the others on a machine that is busy.
    std::printf("  %-36s median %8.2f ms   worst %8.2f   processors %8.2f\n", qPrintable(name), times[times.size() / 2],
                times.back(), 1e3 * double(std::clock() - start) / CLOCKS_PER_SEC / rounds);
}

double residentMegabytes() {
    QFile file("/proc/self/statm");
    file.open(QIODevice::ReadOnly);
    return file.readAll().split(' ').value(1).toDouble() * double(sysconf(_SC_PAGESIZE)) / 1e6;
}

struct Counter : OdGsSelectionReactor {
    using OdGsSelectionReactor::selected;
    uint32_t selected(const OdGiPathNode&, const OdGiViewport&) override { return ++count < limit ? kContinue : kStop; }
    size_t count = 0, limit = 10;
};

struct Mark : OdGiDrawable {
    bool worldDraw(OdGiWorldDraw* context) const override {
        context->subEntityTraits().setColor(color);
        context->subEntityTraits().setLineWeight(kOdGiFirstPixelWeight + 1);
        context->geometry().polyline(points);
        return true;
    }
    std::vector<OdGePoint3d> points;
    int color = 1;
};

void measureZooms(OdGsDevice& device, OdGsView& view) {
    std::mt19937 random(1);
    for (const int zoom : {1, 3, 10, 100}) {
        view.zoomExtents();
        view.zoom(zoom);
        measure(QString("frame while panning, zoom %1").arg(zoom), 11, [&](int) {
            view.dolly({view.fieldWidth() / 500, 0, 0});
            device.update();
        });
        measure(QString("pick under the cursor, zoom %1").arg(zoom), 300, [&](int) {
            // Near the middle, where there is something to hit.
            const QPoint at(kWidth / 2 - 350 + int(random() % 700), kHeight / 2 - 350 + int(random() % 700));
            const QPoint corners[] = {at - QPoint(10, 10), at + QPoint(10, 10)};
            Counter counter;
            view.select(corners, &counter);
        });
    }
    measure("zoom to extents", 11, [&](int) { view.zoomExtents(); });
    device.update();
    measure("first picture of a zoom step", 5, [&](int) {
        view.zoom(1.05);
        if (!device.updateFromLastFrame())
            device.update();
    });
    view.zoomExtents();
}

void measureShading(OdGsDevice& device, OdGsView& view) {
    for (const OdGsView::RenderMode mode : {OdGsView::kHiddenLine, OdGsView::kGouraudShaded}) {
        (void)view.setMode(mode);
        device.update();
        measure(mode == OdGsView::kHiddenLine ? "frame with hidden lines" : "frame with shaded faces", 11, [&](int) {
            view.dolly({view.fieldWidth() / 500, 0, 0});
            device.update();
        });
    }
    (void)view.setMode(OdGsView::k2DOptimized);
}

void measureSwitches(OdGsLayoutHelper& device, OdGsView& view, OdDbDatabase& database) {
    const size_t built = device.gsModel()->batchesBuilt();
    measure("grey on or off", 6, [&](int round) {
        view.vectorizerOverride()->gray = round % 2 == 0;
        device.update();
    });
    measure("a layer off or on", 6, [&](int round) {
        database.edit<LayerData>(database.symbols(OdDbTableType::Layer).back())->off = round % 2 == 0;
        device.update();
    });
    const OdDbObjectIdArray& entities = database.getModelSpaceId().data<BlockRecordData>()->entities;
    measure("highlight on or off", 20, [&](int round) {
        device.gsModel()->highlight({entities.at(entities.size() / 2)}, round % 2 == 0);
        device.update();
    });
    std::printf("  batches made for all that: %zu\n", device.gsModel()->batchesBuilt() - built);
    measure("an entity erased or back", 6, [&](int round) {
        (void)database.erase(entities.at(entities.size() / 2), round % 2 == 0);
        device.update();
    });
}

void measureMarks(OdGsDevice& device, OdGsView& view) {
    const OdGsModelPtr model = device.createModel();
    const OdGeMatrix3d toWorld = view.worldToDeviceMatrix().inverse();
    std::vector<OdSmartPtr<Mark>> marks;
    for (int i = 0; i < 2000; ++i) {
        const OdGePoint3d at(i % 50 * 32, i / 50 * 25, 0);
        marks.push_back(odCreate<Mark>());
        marks.back()->points = {toWorld * at, toWorld * (at + OdGeVector3d(25, 3, 0)),
                                toWorld * (at + OdGeVector3d(20, 20, 0))};
        view.add(marks.back(), model);
    }
    for (const size_t count : {marks.size(), size_t(1)}) {
        measure(QString("%1 of 2000 marks change").arg(count), 11, [&](int round) {
            for (size_t i = 0; i < count; ++i) {
                marks[i]->color = 1 + round;
                model->onModified(marks[i]);
            }
            device.update();
        });
    }
    for (const OdSmartPtr<Mark>& mark : marks)
        view.erase(mark);
}

/// As in a comparison: a second drawing over the first, each entity of it coloured by its path.
void measureTwoDrawings(OdGsLayoutHelper& device, OdGsView& view, OdDbDatabase& other) {
    struct ByHandle : OdGiSwitchOverride {
        bool colorsByPath() const override { return true; }
        void overridePathColor(const OdGiEntityPath& path, OdCmEntityColor& color) override {
            color = OdCmEntityColor::fromIndex(1 + int(path.entity.handle() % 6));
        }
    };
    const OdGsViewPtr second = device.createView();
    device.addView(second);
    second->setVectorizerOverride(std::make_unique<ByHandle>());
    second->add(other.getModelSpaceId().openObject(), device.gsModel());
    measure("frame with two drawings", 11, [&](int) {
        view.dolly({view.fieldWidth() / 500, 0, 0});
        second->setCamera(view.camera());
        device.update();
    });
    device.eraseView(second);
}

void measurePlots(OdGsDevice& device, OdGsView& view) {
    device.userGiContext()->setPlotGeneration(true);
    const auto plot = [&](const char* name, const QSize& millimetres, int dpi) {
        device.onSize(millimetres * (dpi / 25.4));
        view.setLineweightToDcScale(dpi / 2540.0);
        const double before = residentMegabytes();
        measure(name, 1, [&](int) {
            for (int top = 0; top < device.size().height(); top += 512)
                device.renderTile({0, top, device.size().width(), 512});
        });
        return residentMegabytes() - before;
    };
    plot("A3 at 300 dpi", {420, 297}, 300);
    std::printf("  memory for that: %.0f MB\n", plot("A0 at 600 dpi, in strips", {1189, 841}, 600));
}

void measureFile(OdDbHostAppServices& services, const QString& file, bool useOpenGL) {
    std::printf("%s\n", qPrintable(file));
    OdDbDatabasePtr database;
    measure("reading", 1, [&](int) { database = services.readFile(file); });
    const double before = residentMegabytes();
    OdGsLayoutHelperPtr device;
    measure("from database to first picture", 1, [&](int) {
        OdGsPictureOptions options{{kWidth, kHeight}};
        options.useOpenGL = useOpenGL;
        device = odgsSetUpPicture(*database, options);
        device->update();
    });
    std::printf("  memory for that: %.0f MB\n", residentMegabytes() - before);

    OdGsView& view = *device->viewAt(0);
    measureZooms(*device, view);
    Counter counter;
    counter.limit = 500'000;
    const QPoint everything[] = {{0, 0}, {kWidth, kHeight}};
    measure("window around everything", 1, [&](int) { view.select(everything, &counter, OdGsView::kWindow); });
    std::printf("  reports for that: %zu\n", counter.count);
    measureSwitches(*device, view, *database);
    measureMarks(*device, view);
    measureShading(*device, view);
    measureTwoDrawings(*device, view, *services.readFile(file));
    if (!useOpenGL)
        measurePlots(*device, view);
}

} // namespace

int main(int argc, char** argv) {
    const QCoreApplication application(argc, argv);
    QStringList files = application.arguments().mid(1);
    const bool useOpenGL = files.removeAll("--opengl") > 0;
    odInitialize();
    OdStaticRxObject<OdDbHostAppServices> services;
    try {
        for (const QString& file : files)
            measureFile(services, file, useOpenGL);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    return 0;
}
