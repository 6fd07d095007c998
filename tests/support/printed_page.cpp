#include "tests/support/printed_page.h"

#include <QProcess>
#include <QRegularExpression>
#include <gtest/gtest.h>

namespace {

QByteArray outputOf(const QString& program, const QStringList& arguments) {
    QProcess process;
    process.start(program, arguments);
    EXPECT_TRUE(process.waitForFinished(60000) && process.exitCode() == 0)
        << qPrintable(program) << ": " << process.readAllStandardError().constData();
    return process.readAllStandardOutput();
}

/// Along the middle row.
std::vector<InkRun> runsIn(const QImage& strip, double perMillimetre) {
    constexpr int kDark = 128;
    std::vector<InkRun> runs;
    const int y = strip.height() / 2;
    for (int x = 0, start = -1; x <= strip.width(); ++x) {
        const QRgb pixel = x < strip.width() ? strip.pixel(x, y) : qRgb(255, 255, 255);
        const bool isInk = std::min({qRed(pixel), qGreen(pixel), qBlue(pixel)}) < kDark;
        if (isInk && start < 0)
            start = x;
        if (!isInk && start >= 0) {
            runs.push_back({start / perMillimetre, x / perMillimetre, strip.pixel((start + x) / 2, y)});
            start = -1;
        }
    }
    return runs;
}

} // namespace

PrintedPage::PrintedPage(const QString& path) : m_path(path) {
    const QString info = outputOf("pdfinfo", {path});
    EXPECT_TRUE(info.contains(QRegularExpression("Pages: +1\n"))) << qPrintable(info);
    const auto size = QRegularExpression("Page size: +([0-9.]+) x ([0-9.]+) pts").match(info);
    m_size = QSizeF(size.captured(1).toDouble(), size.captured(2).toDouble()) * 25.4 / 72;
}

QImage PrintedPage::picture(const QRectF& part, int dpi) const {
    const auto dots = [&](double millimetres) { return QString::number(qRound(millimetres * dpi / 25.4)); };
    return QImage::fromData(
        outputOf("pdftoppm", {"-r", QString::number(dpi), "-x", dots(part.x()), "-y", dots(part.y()), "-W",
                              dots(part.width()), "-H", dots(part.height()), m_path}));
}

std::vector<InkRun> PrintedPage::inkAcross(double y, double from, double to) const {
    return runsIn(picture({from, y - 0.1, to - from, 0.2}), 40);
}

std::vector<InkRun> PrintedPage::inkDown(double x, double from, double to) const {
    return runsIn(picture({x - 0.1, from, 0.2, to - from}).transformed(QTransform(0, 1, 1, 0, 0, 0)), 40);
}

bool PrintedPage::hasImages() const {
    return outputOf("pdfimages", {"-list", m_path}).trimmed().split('\n').size() > 2;
}
