#pragma once

#include <QImage>
#include <QRectF>
#include <vector>

/// Ink along a straight line on paper, in millimetres from its start.
struct InkRun {
    double from, to;
    QRgb color; ///< In its middle.

    double middle() const { return (from + to) / 2; }
    double width() const { return to - from; }
};

/// The only page of a PDF file, measured as with a ruler: poppler-utils make the pictures.
class PrintedPage {
public:
    /// The test fails when the file has another number of pages.
    explicit PrintedPage(const QString& path);

    QSizeF size() const { return m_size; }
    /// A part of the page, from its upper left corner, in millimetres.
    QImage picture(const QRectF& part, int dpi = 1016) const;
    std::vector<InkRun> inkAcross(double y, double from, double to) const;
    std::vector<InkRun> inkDown(double x, double from, double to) const;
    /// Whether the file has any pictures in place of strokes.
    bool hasImages() const;

private:
    QString m_path;
    QSizeF m_size;
};
