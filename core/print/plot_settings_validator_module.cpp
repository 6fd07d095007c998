#include "core/print/plot_settings_validator_module.h"

#include "core/host/file_search.h"
#include "core/print/printers.h"
#include "kit/db/plot_settings_validator.h"

#include <QCoreApplication>
#include <QDir>

namespace {

constexpr int kMillimetres = 1;

struct PaperRow {
    const char* label;
    int width, height; ///< Tenths of a millimetre; 0 for the size that the user gives.
};

/// In the order of QPageSize::PageSizeId.
constexpr PaperRow kPapers[] = {
    {QT_TRANSLATE_NOOP("QObject", "ISO A4 (210 x 297 mm)"), 2100, 2970},
    {QT_TRANSLATE_NOOP("QObject", "ISO B5 (176 x 250 mm)"), 1760, 2500},
    {QT_TRANSLATE_NOOP("QObject", "Letter (8.5 x 11 inches, 216 x 279 mm)"), 2160, 2790},
    {QT_TRANSLATE_NOOP("QObject", "Legal (8.5 x 14 inches, 216 x 356 mm)"), 2160, 3560},
    {QT_TRANSLATE_NOOP("QObject", "Executive (7.5 x 10 inches, 191 x 254 mm)"), 1910, 2540},
    {QT_TRANSLATE_NOOP("QObject", "ISO A0 (841 x 1189 mm)"), 8410, 11890},
    {QT_TRANSLATE_NOOP("QObject", "ISO A1 (594 x 841 mm)"), 5940, 8410},
    {QT_TRANSLATE_NOOP("QObject", "ISO A2 (420 x 594 mm)"), 4200, 5940},
    {QT_TRANSLATE_NOOP("QObject", "ISO A3 (297 x 420 mm)"), 2970, 4200},
    {QT_TRANSLATE_NOOP("QObject", "ISO A5 (148 x 210 mm)"), 1480, 2100},
    {QT_TRANSLATE_NOOP("QObject", "ISO A6 (105 x 148 mm)"), 1050, 1480},
    {QT_TRANSLATE_NOOP("QObject", "ISO A7 (74 x 105 mm)"), 740, 1050},
    {QT_TRANSLATE_NOOP("QObject", "ISO A8 (52 x 74 mm)"), 520, 740},
    {QT_TRANSLATE_NOOP("QObject", "ISO A9 (37 x 52 mm)"), 370, 520},
    {QT_TRANSLATE_NOOP("QObject", "ISO B0 (1000 x 1414 mm)"), 10000, 14140},
    {QT_TRANSLATE_NOOP("QObject", "ISO B1 (707 x 1000 mm)"), 7070, 10000},
    {QT_TRANSLATE_NOOP("QObject", "ISO B10 (31 x 44 mm)"), 310, 440},
    {QT_TRANSLATE_NOOP("QObject", "ISO B2 (500 x 707 mm)"), 5000, 7070},
    {QT_TRANSLATE_NOOP("QObject", "ISO B3 (353 x 500 mm)"), 3530, 5000},
    {QT_TRANSLATE_NOOP("QObject", "ISO B4 (250 x 353 mm)"), 2500, 3530},
    {QT_TRANSLATE_NOOP("QObject", "ISO B6 (125 x 176 mm)"), 1250, 1760},
    {QT_TRANSLATE_NOOP("QObject", "ISO B7 (88 x 125 mm)"), 880, 1250},
    {QT_TRANSLATE_NOOP("QObject", "ISO B8 (62 x 88 mm)"), 620, 880},
    {QT_TRANSLATE_NOOP("QObject", "ISO B9 (44 x 62 mm)"), 440, 620},
    {QT_TRANSLATE_NOOP("QObject", "C5E (163 x 229 mm)"), 1630, 2290},
    {QT_TRANSLATE_NOOP("QObject", "US Common #10 Envelope (105 x 241 mm)"), 1050, 2410},
    {QT_TRANSLATE_NOOP("QObject", "DLE (110 x 220 mm)"), 1100, 2200},
    {QT_TRANSLATE_NOOP("QObject", "Folio (210 x 330 mm)"), 2100, 3300},
    {QT_TRANSLATE_NOOP("QObject", "Ledger (432 x 279 mm)"), 4320, 2790},
    {QT_TRANSLATE_NOOP("QObject", "Tabloid (279 x 432 mm)"), 2790, 4320},
    {QT_TRANSLATE_NOOP("QObject", "User defined size"), 0, 0},
};

/// For a printer that doesn't say what it takes.
constexpr int kUsualPapers[] = {2,  3,  4,  5, 6,  7,  8,  0,  9,  10, 11, 12, 13, 14, 15,
                                17, 18, 19, 1, 20, 21, 22, 23, 16, 24, 25, 26, 27, 28, 29};

const PaperRow* rowOf(int paper) {
    return paper >= 0 && paper < int(std::size(kPapers)) ? &kPapers[paper] : nullptr;
}

QList<QPageSize> usualPapers() {
    QList<QPageSize> papers;
    for (const int id : kUsualPapers)
        papers << QPageSize(QPageSize::PageSizeId(id));
    return papers;
}

/// What a sheet in the drawing names its paper: never translated, or it would name none in another language.
QString canonicalName(const QPageSize& paper, const QSizeF& size) {
    QString name = rowOf(paper.id())->label;
    if (paper.id() == QPageSize::Custom)
        name += QString(" (%1 x %2 mm)").arg(size.width(), 0, 'f', 0).arg(size.height(), 0, 'f', 0);
    return name.replace(u' ', u'_');
}

QString localeName(const QPageSize& paper, const QSizeF& size) {
    const QString name = paperSizeField(paper.id(), 0);
    return paper.id() == QPageSize::Custom ? name + paperSizeText(size) : name;
}

bool appendMatchingFileNames(const QString& folder, const QString& filter, QStringList& names) {
    const QStringList found = QDir(folder).entryList({filter}, QDir::Files | QDir::Readable | QDir::NoSymLinks,
                                                     QDir::Name | QDir::IgnoreCase);
    names << found;
    return !found.isEmpty();
}

class OdqPlotSettingsValidatorPEImpl : public OdDbPlotSettingsValidatorPE {
public:
    OdResult getDeviceList(QStringList& devices) override {
        devices = QStringList{"None", kPdfDevice};
        for (const QString& name : printers().names()) {
            if (name != kPdfDevice)
                devices << name;
        }
        return eOk;
    }

    OdResult getMediaList(const OdString& device, std::vector<OdDbPaperInfo>& papers) override {
        const bool isFile = device == kPdfDevice;
        const std::unique_ptr<QPrinter> printer = isFile ? nullptr : printers().create(device);
        if (!isFile && !(printer && printer->isValid()))
            return eInvalidInput;
        papers.clear();
        QList<int> seen;
        for (const QPageSize& paper : papersOf(device)) {
            if (seen.contains(paper.id()))
                continue;
            seen << paper.id();
            const QSizeF size = paper.size(QPageSize::Millimeter);
            const QMarginsF margins = isFile ? QMarginsF() : leastMargins(*printer, paper);
            papers.push_back({canonicalName(paper, size), localeName(paper, size), size.width(), size.height(),
                              margins.left(), margins.top(), margins.right(), margins.bottom()});
        }
        return eOk;
    }

    OdResult getPlotStyleSheetList(QStringList& names, OdDbBaseHostAppServices*) override {
        for (const QString& folder : plotStyleFolders()) {
            const bool hasColorTables = appendMatchingFileNames(folder, "*.ctb", names);
            if (appendMatchingFileNames(folder, "*.stb", names) || hasColorTables)
                break;
        }
        return eOk;
    }

private:
    /// The margins that a printer reports only ever grow when its paper changes; the least ones are the paper's own.
    static QMarginsF leastMargins(QPrinter& printer, const QPageSize& paper) {
        printer.setPageSize(paper);
        return leastMarginsOf(printer);
    }
};

class OdqPlotSettingsValidatorModule : public OdRxModule {
public:
    void initApp() override {
        OdDbPlotSettingsValidator::desc()->addX(OdDbPlotSettingsValidatorPE::desc(), &m_extension);
    }
    void uninitApp() override { OdDbPlotSettingsValidator::desc()->delX(OdDbPlotSettingsValidatorPE::desc()); }

private:
    OdStaticRxObject<OdqPlotSettingsValidatorPEImpl> m_extension;
};

} // namespace

QList<QPageSize> papersOf(const QString& device) {
    QList<QPageSize> papers = device == kPdfDevice ? QList<QPageSize>() : printers().papers(device);
    if (papers.isEmpty())
        papers = usualPapers();
    papers.erase(
        std::remove_if(papers.begin(), papers.end(), [](const QPageSize& paper) { return !rowOf(paper.id()); }),
        papers.end());
    return papers;
}

QString paperSizeText(const QSizeF& size) {
    return QCoreApplication::translate("QObject", " (%1 x %2 %3)")
        .arg(size.width(), 0, 'f', 0)
        .arg(size.height(), 0, 'f', 0)
        .arg("mm");
}

QString paperSizeField(int paper, int field) {
    const PaperRow* row = rowOf(paper);
    if (!row || field < 0 || field > (row->width > 0 ? 3 : 0))
        return {};
    const int numbers[] = {kMillimetres, row->width, row->height};
    return field == 0 ? QCoreApplication::translate("QObject", row->label) : QString::number(numbers[field - 1]);
}

std::unique_ptr<OdRxModule> createPlotSettingsValidatorModule() {
    return std::make_unique<OdqPlotSettingsValidatorModule>();
}
