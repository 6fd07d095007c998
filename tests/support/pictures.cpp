#include "tests/support/pictures.h"

#include "tests/support/paths.h"

#include <QDir>
#include <QFileInfo>

namespace {

/// Compilers round differently, which changes shades at edges and tips a few pixels over.
constexpr int kShadeTolerance = 24;
constexpr int kPixelTolerance = 12;

bool differ(QRgb a, QRgb b) {
    return std::max({std::abs(qRed(a) - qRed(b)), std::abs(qGreen(a) - qGreen(b)), std::abs(qBlue(a) - qBlue(b))}) >
           kShadeTolerance;
}

QImage differenceImage(const QImage& picture, const QImage& stored) {
    QImage image(picture.size(), QImage::Format_RGB32);
    for (int y = 0; y < image.height(); ++y) {
        for (int x = 0; x < image.width(); ++x) {
            const int pale = 192 + qGray(picture.pixel(x, y)) / 4;
            const bool same = stored.valid(x, y) && !differ(picture.pixel(x, y), stored.pixel(x, y));
            image.setPixel(x, y, same ? qRgb(pale, pale, pale) : qRgb(255, 0, 0));
        }
    }
    return image;
}

} // namespace

int differingPixels(const QImage& a, const QImage& b) {
    if (a.size() != b.size())
        return -1;
    int count = 0;
    for (int y = 0; y < a.height(); ++y) {
        for (int x = 0; x < a.width(); ++x)
            count += differ(a.pixel(x, y), b.pixel(x, y));
    }
    return count;
}

testing::AssertionResult matchesGolden(const QImage& picture, const QString& golden) {
    const QImage stored(sourcePath(golden));
    const int count = differingPixels(picture, stored);
    if (!stored.isNull() && count >= 0 && count <= kPixelTolerance)
        return testing::AssertionSuccess();

    const QString output = buildPath("pictures/" + golden);
    QDir().mkpath(QFileInfo(output).path());
    picture.save(output);
    differenceImage(picture, stored).save(output.chopped(4) + ".difference.png");
    return testing::AssertionFailure()
           << golden.toStdString() << ": "
           << (count < 0 ? "missing or of another size" : std::to_string(count) + " pixels differ") << ". Look at "
           << output.toStdString() << " and the difference image beside it; if it is right, run tools/accept_pictures.";
}
