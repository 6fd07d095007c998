// Plots one layout as its author set it up, or all that it holds on A0, into a PDF file with one page, and tells what
// that took.
// use: plot_benchmark DRAWING LAYOUT OUT.pdf [--on-a0]

#include "benchmarks/measuring.h"
#include "kit/db/accessors/layout.h"
#include "kit/db/host_services.h"
#include "kit/plot/pdf_file.h"
#include "kit/runtime/runtime.h"

#include <QFileInfo>
#include <QGuiApplication>
#include <cstdio>
#include <ctime>

namespace {

OdDbObjectId layoutNamed(const OdDbDatabase& database, const OdString& name) {
    for (const OdDbObjectId id : database.layouts()) {
        if (id.data<LayoutData>()->name.iEquals(name))
            return id;
    }
    throw OdError("There is no layout named " + name);
}

/// One model layout in six was never given a paper.
PlotSettingsData setUpOf(OdDbObjectId layout) {
    PlotSettingsData settings = *layout.data<LayoutData>();
    if (settings.paperWidth > 0 && settings.paperHeight > 0)
        return settings;
    settings.paperWidth = 210;
    settings.paperHeight = 297;
    settings.marginLeft = settings.marginBottom = settings.marginRight = settings.marginTop = 0;
    return settings;
}

PlotSettingsData allOnA0() {
    constexpr int16_t kExtents = 1, kFitToPaper = 0, kMillimetres = 1;
    PlotSettingsData settings;
    settings.paperWidth = 1189;
    settings.paperHeight = 841;
    settings.paperUnits = kMillimetres;
    settings.plotType = kExtents;
    settings.scaleType = kFitToPaper;
    return settings;
}

void plot(const QString& drawing, const QString& layoutName, const QString& target, bool onA0) {
    OdStaticRxObject<OdDbHostAppServices> services;
    services.setVariable("LWDEFAULT", {OdResBuf::kRtInt32, int64_t(0)}); // As in the program.
    const OdDbDatabasePtr database = services.readFile(drawing);
    const OdDbObjectId layout = layoutNamed(*database, layoutName);
    odplotWritePdf(OdPlot(layout, onA0 ? allOnA0() : setUpOf(layout)), target);
}

} // namespace

int main(int argc, char** argv) {
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(argc, argv);
    QStringList arguments = application.arguments();
    const bool onA0 = arguments.removeAll("--on-a0") > 0;
    if (arguments.size() != 4) {
        std::fprintf(stderr, "use: plot_benchmark DRAWING LAYOUT OUT.pdf [--on-a0]\n");
        return 1;
    }
    odInitialize();
    try {
        const double seconds = timeOnce([&] { plot(arguments[1], arguments[2], arguments[3], onA0); }) / 1000;
        std::printf("%.2f s, %.2f s of processors, %lld bytes, peak %.0f MB\n", seconds,
                    double(std::clock()) / CLOCKS_PER_SEC, QFileInfo(arguments[3]).size(), peakBytes() / 1e6);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    return 0;
}
