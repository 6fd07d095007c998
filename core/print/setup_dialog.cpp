#include "core/print/setup_dialog.h"

#include "core/host/host_dialogs.h"
#include "core/print/plot_settings_validator_module.h"
#include "core/print/printers.h"
#include "core/services/command_tr.h"
#include "core/services/exception_guard.h"
#include "core/widgets/button_group.h"
#include "core/widgets/dialog.h"
#include "core/widgets/named.h"
#include "kit/base/error.h"
#include "kit/base/span.h"

#include <QComboBox>
#include <QDialogButtonBox>
#include <QFormLayout>
#include <QPrintDialog>
#include <QPushButton>
#include <QRadioButton>

namespace {

struct ModeText {
    int mode;
    const char* text;
};
constexpr ModeText kSides[] = {
    {QPrinter::DuplexNone, QT_TRANSLATE_NOOP("WfPrintSetupDialog", "单面")},
    {QPrinter::DuplexLongSide, QT_TRANSLATE_NOOP("WfPrintSetupDialog", "双面，沿长边翻页")},
    {QPrinter::DuplexShortSide, QT_TRANSLATE_NOOP("WfPrintSetupDialog", "双面，沿短边翻页")},
};
constexpr ModeText kColors[] = {
    {QPrinter::Color, QT_TRANSLATE_NOOP("WfPrintSetupDialog", "彩色")},
    {QPrinter::GrayScale, QT_TRANSLATE_NOOP("WfPrintSetupDialog", "黑白")},
};

/// Margins and copies have inputs of their own elsewhere.
class WfPrintSetupDialog : public WfDialog {
    Q_DECLARE_TR_FUNCTIONS(WfPrintSetupDialog)

public:
    WfPrintSetupDialog(std::unique_ptr<QPrinter>& printer, const QString& pdf);

private:
    bool isFile() const { return m_devices->currentText() == kPdfDevice; }
    void fillPapers(const QPageSize& chosen);
    void fillModes();
    template <class Mode>
    static void fillModes(QComboBox& list, OdSpan<const ModeText> texts, const QList<Mode>& offered);
    void showProperties();
    void confirm();

    std::unique_ptr<QPrinter>& m_printer;
    std::unique_ptr<QPrinter> m_other; ///< With the properties that were chosen for it.
    QString m_pdf;
    QPageLayout m_page;
    QComboBox *m_devices, *m_papers, *m_sides, *m_colors;
    QRadioButton* m_landscape;
    QPushButton* m_properties;
};

WfPrintSetupDialog::WfPrintSetupDialog(std::unique_ptr<QPrinter>& printer, const QString& pdf)
    : m_printer(printer), m_pdf(printer->outputFileName().isEmpty() ? pdf : printer->outputFileName()),
      m_page(printer->pageLayout()), m_devices(named("printers", new QComboBox)),
      m_papers(named("papers", new QComboBox)), m_sides(named("sides", new QComboBox)),
      m_colors(named("colors", new QComboBox)), m_landscape(named("landscape", new QRadioButton(tr("横向")))),
      m_properties(named("properties", new QPushButton(tr("属性...")))) {
    setWindowTitle(tr("打印机设置"));
    QStringList devices = printers().names();
    devices.removeAll(kPdfDevice);
    m_devices->addItems(devices << kPdfDevice);
    const int current = m_devices->findText(printer->printerName(), Qt::MatchFixedString);
    const bool printsToFile = printer->outputFormat() == QPrinter::PdfFormat || current < 0;
    m_devices->setCurrentIndex(printsToFile ? devices.size() - 1 : current);
    fillPapers(m_page.pageSize());
    fillModes();
    m_sides->setCurrentIndex(qMax(0, m_sides->findData(printer->duplex())));
    m_colors->setCurrentIndex(qMax(0, m_colors->findData(printer->colorMode())));

    auto* portrait = new QRadioButton(tr("纵向"));
    (m_page.orientation() == QPageLayout::Landscape ? m_landscape : portrait)->setChecked(true);
    auto* device = new QHBoxLayout;
    device->addWidget(m_devices, 1);
    device->addWidget(m_properties);
    auto* orientations = new QHBoxLayout;
    for (QRadioButton* orientation : {portrait, m_landscape})
        orientations->addWidget(orientation);
    auto* form = new QFormLayout;
    form->addRow(tr("打印机："), device);
    form->addRow(tr("纸张："), m_papers);
    form->addRow(tr("方向："), orientations);
    form->addRow(tr("双面打印："), m_sides);
    form->addRow(tr("颜色："), m_colors);
    auto* column = new QVBoxLayout(this);
    column->addLayout(form);
    column->addStretch();
    column->addWidget(new WfButtonGroup(*this, [this] { confirm(); }));
    connect(m_devices, qOverload<int>(&QComboBox::currentIndexChanged), this, [this] {
        fillPapers(m_papers->currentData().value<QPageSize>());
        fillModes();
    });
    connect(m_properties, &QPushButton::clicked, this, [this] { guarded([this] { showProperties(); }); });
}

/// The paper that is set stays, also where a printer doesn't list it.
void WfPrintSetupDialog::fillPapers(const QPageSize& chosen) {
    m_papers->clear();
    int current = -1;
    for (const QPageSize& paper : papersOf(m_devices->currentText())) {
        m_papers->addItem(paperSizeField(paper.id(), 0), QVariant::fromValue(paper));
        // Of papers of one size, the usual one comes first: "A4" before "A4 Small".
        if (paper == chosen || (current < 0 && paper.isEquivalentTo(chosen)))
            current = m_papers->count() - 1;
    }
    if (current < 0)
        m_papers->insertItem(0, chosen.name(), QVariant::fromValue(chosen));
    m_papers->setCurrentIndex(qMax(current, 0));
}

void WfPrintSetupDialog::fillModes() {
    const WfPrinterModes modes = isFile() ? WfPrinterModes() : printers().modes(m_devices->currentText());
    fillModes(*m_sides, kSides, modes.sides);
    fillModes(*m_colors, kColors, modes.colors);
    m_properties->setEnabled(!isFile());
}

/// The choice stays where the printer has it, too.
template <class Mode>
void WfPrintSetupDialog::fillModes(QComboBox& list, OdSpan<const ModeText> texts, const QList<Mode>& offered) {
    const QVariant chosen = list.currentData();
    list.clear();
    for (const ModeText& text : texts) {
        if (offered.contains(Mode(text.mode)))
            list.addItem(tr(text.text), text.mode);
    }
    const int kept = list.findData(chosen);
    list.setCurrentIndex(kept >= 0 || offered.isEmpty() ? kept : list.findData(offered.front()));
    list.setEnabled(list.count() > 1);
}

/// All that only this printer has, such as its trays, by Qt's dialog. That begins with what is usual there, so only
/// what differs has been chosen.
void WfPrintSetupDialog::showProperties() {
    std::unique_ptr<QPrinter> printer = printers().create(m_devices->currentText());
    if (!printer)
        return;
    QPrintDialog dialog(printer.get(), this);
    dialog.setOptions(QAbstractPrintDialog::PrintShowPageSize);
    // Nothing is printed yet.
    if (const auto* buttons = dialog.findChild<QDialogButtonBox*>(); buttons && buttons->button(QDialogButtonBox::Ok))
        buttons->button(QDialogButtonBox::Ok)->setText(tr("确定"));
    if (execDialog(dialog) != Accepted)
        return;
    m_other = std::move(printer);
    m_devices->setCurrentText(m_other->printerName());
    const std::unique_ptr<QPrinter> usual = printers().create(m_other->printerName());
    if (!usual)
        return;
    if (m_other->duplex() != usual->duplex())
        m_sides->setCurrentIndex(m_sides->findData(m_other->duplex()));
    if (m_other->colorMode() != usual->colorMode())
        m_colors->setCurrentIndex(m_colors->findData(m_other->colorMode()));
    const QPageLayout page = m_other->pageLayout(), usualPage = usual->pageLayout();
    if (page.orientation() != usualPage.orientation())
        m_landscape->setChecked(true);
    if (page.pageSize() != usualPage.pageSize())
        fillPapers(page.pageSize());
}

void WfPrintSetupDialog::confirm() {
    QString file;
    if (isFile()) {
        file = askForPdf(m_pdf);
        if (file.isEmpty())
            return;
    }
    if (m_other && m_other->printerName() == m_devices->currentText()) {
        m_other->setDocName(m_printer->docName());
        if (m_other->copyCount() == 1) // As Qt's dialog begins.
            m_other->setCopyCount(m_printer->copyCount());
        m_printer = std::move(m_other);
    }
    m_printer->setOutputFormat(isFile() ? QPrinter::PdfFormat : QPrinter::NativeFormat);
    if (!isFile())
        m_printer->setPrinterName(m_devices->currentText());
    m_printer->setOutputFileName(file);
    m_printer->setDuplex(QPrinter::DuplexMode(m_sides->currentData().toInt()));
    const QVariant color = m_colors->currentData();
    m_printer->setColorMode(color.isValid() ? QPrinter::ColorMode(color.toInt()) : QPrinter::Color);
    m_page.setPageSize(m_papers->currentData().value<QPageSize>());
    m_page.setOrientation(m_landscape->isChecked() ? QPageLayout::Landscape : QPageLayout::Portrait);
    usePage(*m_printer, m_page);
    accept();
}

} // namespace

bool askForPrinter(std::unique_ptr<QPrinter>& printer, const QString& pdf) {
    WfPrintSetupDialog dialog(printer, pdf);
    return execDialog(dialog) == QDialog::Accepted;
}

QString askForPdf(const QString& proposal) {
    try {
        return askFileToSave(WfCommandTr::tr("打印到 PDF 文件"), proposal, "PDF (*.pdf)|*.pdf||", "pdf").paths.front();
    } catch (const OdEdCancel&) {
        return {};
    }
}
