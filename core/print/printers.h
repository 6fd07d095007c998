#pragma once

#include <QPageSize>
#include <QPrinter>

#include <functional>
#include <memory>

class OdDbDatabase;
struct PlotSettingsData;

/// What a printer offers, its usual way first. Empty where it doesn't say.
struct WfPrinterModes {
    QList<QPrinter::DuplexMode> sides;
    QList<QPrinter::ColorMode> colors;
};

/// The installed printers, as far as we ask for them. Everything that reaches the system's printing goes through here,
/// and only when the user wants to print: asking takes a while where there is a slow server.
class WfPrinters {
public:
    virtual ~WfPrinters() = default;

    virtual QStringList names() const;
    /// Empty when there is none.
    virtual QString defaultName() const;
    /// Letter case doesn't count. Null when no installed printer has that name.
    virtual std::unique_ptr<QPrinter> create(const QString& name) const;
    /// What a printer says that it takes. Only these go through a queue at their true size.
    virtual QList<QPageSize> papers(const QString& name) const;
    virtual WfPrinterModes modes(const QString& name) const;
};

/// A device that the plot dialog offers beside the installed printers: a file, for which the user is asked. A queue of
/// that name gives way to it.
constexpr char kPdfDevice[] = "PDF";

WfPrinters& printers();
/// The caller keeps owning `other`, and sets null before it dies.
void setPrinters(WfPrinters* other);

/// Two sizes in millimetres. They may differ by one, since papers are measured in inches and points, too.
bool isSamePaper(const QSizeF& a, const QSizeF& b);
/// Also where the printer doesn't say what it takes.
bool takesPaper(const QString& printer, const QPageSize& paper);
/// The printer's own paper of that size in millimetres, where it has one.
QPageSize paperOfSize(const QPrinter& printer, const QSizeF& millimetres);

/// What the printer leaves of its paper at least, in millimetres.
QMarginsF leastMarginsOf(const QPrinter& printer);

/// That of a sheet's set-up, upright as printers have it.
QPageSize paperOfSheet(const PlotSettingsData& settings);
/// Gives the printer the page of a sheet's set-up, as it is read. One that lacks the paper keeps its own, turned to how
/// the sheet lies.
void useSheetPaper(QPrinter& printer, const PlotSettingsData& settings);

/// Paper, orientation and margins, as far as the printer has them.
void usePage(QPrinter& printer, const QPageLayout& page);
/// Changes nothing, and answers false, where the printer says what it takes, and the paper isn't among that.
bool useOfferedPage(QPrinter& printer, const QPageLayout& page);

/// What the printing of a drawing is called in the queue.
QString documentNameOf(OdDbDatabase& drawing);
/// What is proposed for a PDF file of the current layout: beside the drawing, with a name for each sheet.
QString pdfPathFor(OdDbDatabase& drawing);

/// False without any printer, until the user names a file: Qt then makes one that needs it.
bool isReady(const QPrinter& printer);

/// One page at the resolution of recorded pictures, with (0, 0) in the corner of the paper. A file is replaced only
/// when the new one is whole, and a printer gets nothing when `paint` throws. Raises OdEdCancel when the printer can't
/// be painted on.
void printPage(QPrinter& printer, const std::function<void(QPainter&)>& paint);
