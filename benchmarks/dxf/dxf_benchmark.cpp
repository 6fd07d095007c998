// Times reading and writing DXF beside the library dime. Without arguments it makes its drawings itself.
//     dxf_benchmark [FILE...]

#include "benchmarks/measuring.h"
#include "benchmarks/null_stream.h"
#include "kit/db/host_services.h"
#include "kit/db/records/curves.h"
#include "kit/runtime/runtime.h"

#include <QFileInfo>
#include <QProcess>
#include <QTemporaryDir>

#include <cstdio>
#include <dime/Input.h>
#include <dime/Model.h>
#include <random>

namespace {

OdStaticRxObject<OdDbHostAppServices> g_services;

OdDbWriteOptions asText(OdDb::DwgVersion version) {
    return {OdDb::kDxf, version};
}

/// Short lines on a dozen layers, with all digits that a double has.
void makeDrawing(const QString& fileName, int lines) {
    const OdDbDatabasePtr drawing = g_services.createDatabase();
    const OdDbChangeScope quiet(*drawing, OdDbChangeMode::Quiet);
    OdDbObjectIdArray layers;
    for (int i = 0; i < 12; ++i) {
        LayerData layer;
        layer.name = "LAYER-" + QString::number(i);
        layers.push_back(drawing->addSymbol(std::move(layer)));
    }
    std::mt19937 random;
    std::uniform_real_distribution<double> place(0, 10000), step(-50, 50);
    for (int i = 0; i < lines; ++i) {
        LineData line;
        line.layer = layers[random() % layers.size()];
        line.start = {place(random), place(random), 0};
        line.end = line.start + OdGeVector3d(step(random), step(random), 0);
        drawing->appendEntity(drawing->getModelSpaceId(), std::move(line));
    }
    drawing->writeCopy(odCreateFile(fileName).get(), asText(OdDb::kDHL_CURRENT));
}

std::unique_ptr<dimeModel> readWithDime(const QString& fileName) {
    dimeInput input;
    auto model = std::make_unique<dimeModel>();
    if (!input.setFile(qPrintable(fileName)) || !model->read(&input))
        return nullptr;
    return model;
}

void measure(const QString& fileName) {
    const auto size = double(QFileInfo(fileName).size());
    const double before = peakBytes();
    OdDbDatabasePtr drawing = g_services.readFile(fileName);
    const double memory = peakBytes() - before;
    const OdDbWriteOptions options = asText(drawing->originalFileVersion());
    const QTemporaryDir folder;
    const double format = milliseconds([&] { return drawing->writeCopy(odCreate<NullStream>().get(), options); });
    const double save =
        milliseconds([&] { return drawing->writeCopy(odCreateFile(folder.filePath("copy.dxf")).get(), options); });
    drawing = nullptr;
    const double read = milliseconds([&] { return g_services.readFile(fileName); });
    const double dime = readWithDime(fileName) ? milliseconds([&] { return readWithDime(fileName); }) : NAN;
    std::printf("%s, %.1f MB\n    read %.1f ms, %.1f times as fast as dime; peak memory %.1f times the file\n"
                "    write %.2f times the time of reading, %.2f with the disk\n",
                qPrintable(QFileInfo(fileName).fileName()), size / 1e6, read, dime / read, memory / size, format / read,
                save / read);
}

} // namespace

int main(int argc, char** argv) {
    odInitialize();
    if (argc == 2) {
        measure(argv[1]);
        return 0;
    }
    // A process for each step, so that the peak of memory is that of reading one file.
    if (argc == 4 && argv[1] == std::string_view("--make")) {
        makeDrawing(argv[2], std::atoi(argv[3]));
        return 0;
    }
    const QTemporaryDir folder;
    QStringList files(argv + 1, argv + argc);
    for (const char* lines : {"500", "1000000"}) {
        if (argc > 1)
            break;
        files << folder.filePath(lines + QString("-lines.dxf"));
        QProcess::execute(argv[0], {"--make", files.last(), lines});
    }
    for (const QString& file : files)
        QProcess::execute(argv[0], {file});
}
