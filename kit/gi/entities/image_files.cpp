#include "kit/gi/entities/image_files_p.h"

#include "kit/base/signal_stack.h"
#include "kit/gi/entities/compound_file_p.h"

#include <QCache>
#include <QCoreApplication>
#include <QFileInfo>
#include <QImageReader>
#include <QThreadPool>

#include <cmath>
#include <map>
#include <mutex>

namespace {

constexpr int kCacheKilobytes = 1 << 20;
constexpr double kMostPixels = 64e6;

struct Cache {
    std::mutex mutex;
    QCache<QString, QImage> images{kCacheKilobytes};
    std::map<QString, OdGiImageInWork::weak_type> inWork;
};

Cache& cache() {
    static Cache instance;
    return instance;
}

std::optional<QImage> findCached(const QString& key) {
    const std::lock_guard lock(cache().mutex);
    const QImage* known = cache().images.object(key);
    return known ? std::optional(*known) : std::nullopt;
}

template <class Make> QImage cached(const QString& key, Make make) {
    if (const std::optional<QImage> known = findCached(key))
        return *known;
    const QImage image = make();
    const std::lock_guard lock(cache().mutex);
    cache().images.insert(key, new QImage(image), int(image.sizeInBytes() / 1024) + 1);
    return image;
}

/// What is drawn of a scan in black and white, or the image itself.
QImage inkOf(QImage image, QImage::Format storedAs) {
    if ((storedAs != QImage::Format_Mono && storedAs != QImage::Format_MonoLSB) || !image.allGray())
        return image;
    image = image.convertToFormat(QImage::Format_Grayscale8);
    image.invertPixels();
    image.reinterpretAsFormat(QImage::Format_Alpha8);
    return image;
}

QImage readImage(const QString& path) {
    QImageReader reader(path);
    reader.setDecideFormatFromContent(true);
    const QSizeF size = reader.size();
    const double excess = size.width() * size.height() / kMostPixels;
    if (excess > 8)
        return {};
    if (excess > 1)
        reader.setScaledSize((size / std::sqrt(excess)).toSize());
    const QImage::Format format = reader.imageFormat();
    return inkOf(reader.read(), format);
}

/// The work is done by the first thread that waits for it; one of the pool is asked to.
OdGiImageInWork decode(const QString& key, const QString& path) {
    const std::lock_guard lock(cache().mutex);
    OdGiImageInWork::weak_type& known = cache().inWork[key];
    if (OdGiImageInWork image = known.lock())
        return image;
    const auto image = std::make_shared<std::shared_future<QImage>>(std::async(std::launch::deferred, readImage, path));
    known = image;
    odgiImageDecoders().start([known] {
        const OdSignalStack forCrashReports;
        if (const OdGiImageInWork wanted = known.lock())
            wanted->wait();
    });
    return image;
}

dwg::ByteSpan compoundFileIn(const QByteArray& contents) {
    const int start = contents.indexOf("\xD0\xCF\x11\xE0");
    return start < 0 ? dwg::ByteSpan() : dwg::bytesOf({contents.constData() + start, size_t(contents.size() - start)});
}

/// The picture that the object's program left of it: a metafile behind ten numbers.
dwg::Bytes metafileOf(const CompoundFile& file) {
    constexpr size_t kNumbers = 40;
    const dwg::Bytes stream = file.stream("\2OlePres000");
    return stream.size() > kNumbers ? dwg::Bytes(stream.begin() + kNumbers, stream.end()) : dwg::Bytes();
}

QImage bitmapOf(const CompoundFile& file) {
    for (const char* name : {"CONTENTS", "\1Ole10Native"}) {
        if (const dwg::Bytes stream = file.stream(name); !stream.empty())
            return largestBitmapIn(stream);
    }
    return metafileOf(file).empty() ? largestBitmapIn(file.largeStreams()) : QImage();
}

} // namespace

QThreadPool& odgiImageDecoders() {
    static QThreadPool* const pool = [] {
        // The plug-in of an image format must outlive its work.
        qAddPostRoutine([] { odgiImageDecoders().waitForDone(); });
        return new QThreadPool;
    }();
    return *pool;
}

bool odgiIsDecoded(const OdGiImageInWork& image) {
    return image->wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

std::optional<QImage> imageOfFile(const QString& path, std::vector<OdGiImageInWork>* inWork) {
    const QFileInfo file(path);
    if (!file.isFile())
        return QImage();
    const QString key = QString("file %1 %2").arg(file.lastModified().toMSecsSinceEpoch()).arg(path);
    if (const std::optional<QImage> known = findCached(key))
        return known;
    const OdGiImageInWork image = decode(key, path);
    if (!inWork || odgiIsDecoded(image))
        return cached(key, [&] { return image->get(); });
    inWork->push_back(image);
    return std::nullopt;
}

QImage adjustedImage(const QImage& image, int brightness, int contrast, int fade) {
    if (brightness == 50 && contrast == 50 && fade <= 0)
        return image;
    return cached(QString("adjusted %1 %2 %3 %4").arg(image.cacheKey()).arg(brightness).arg(contrast).arg(fade), [&] {
        std::array<int, 256> level;
        for (int i = 0; i < 256; ++i)
            level[size_t(i)] = std::clamp((i - 128) * contrast / 50 + 128 + (brightness - 50) * 255 / 50, 0, 255);
        QImage result = image.convertToFormat(QImage::Format_ARGB32);
        auto* pixels = reinterpret_cast<QRgb*>(result.bits());
        for (QRgb& pixel : OdSpan<QRgb>(pixels, size_t(result.sizeInBytes()) / sizeof(QRgb)))
            pixel = qRgba(level[size_t(qRed(pixel))], level[size_t(qGreen(pixel))], level[size_t(qBlue(pixel))],
                          qAlpha(pixel) * (100 - std::clamp(fade, 0, 100)) / 100);
        return result;
    });
}

QImage largestBitmapIn(dwg::ByteSpan bytes) {
    const auto data = QByteArray::fromRawData(reinterpret_cast<const char*>(bytes.data()), int(bytes.size()));
    const QByteArray headerSize("\x28\0\0\0", 4);
    int best = -1;
    double bestPixels = 0;
    for (int at = data.indexOf(headerSize); at >= 0 && at + 40 <= data.size(); at = data.indexOf(headerSize, at + 1)) {
        const char* header = data.constData() + at;
        const double pixels = std::abs(double(dwg::load<int32_t>(header + 4)) * dwg::load<int32_t>(header + 8));
        const int planes = dwg::load<uint16_t>(header + 12), depth = dwg::load<uint16_t>(header + 14);
        if (planes == 1 && depth > 0 && depth <= 32 && pixels * depth / 8 <= data.size() - at && pixels > bestPixels) {
            best = at;
            bestPixels = pixels;
        }
    }
    // A file header that names no offset for the pixels: they follow the palette.
    return best < 0 ? QImage() : QImage::fromData(QByteArray("BM").leftJustified(14, '\0') + data.mid(best), "BMP");
}

QImage imageOfBitmap(const MetafilePicture::Bitmap& bitmap) {
    const auto bytes =
        QByteArray::fromRawData(reinterpret_cast<const char*>(bitmap.bytes.data()), int(bitmap.bytes.size()));
    const QString key = QString("bitmap %1 %2 %3").arg(bytes.size()).arg(qHash(bytes)).arg(bitmap.clear.value_or(1));
    return cached(key, [&] {
        QImage image = largestBitmapIn(bitmap.bytes).convertToFormat(QImage::Format_ARGB32);
        auto* pixels = reinterpret_cast<QRgb*>(image.bits());
        for (QRgb& pixel : OdSpan<QRgb>(pixels, bitmap.clear ? size_t(image.sizeInBytes()) / sizeof(QRgb) : 0))
            if ((pixel & 0xFFFFFF) == *bitmap.clear)
                pixel = 0;
        return image;
    });
}

QImage previewOfEmbeddedObject(const QByteArray& contents) {
    const dwg::ByteSpan file = compoundFileIn(contents);
    if (file.empty())
        return {};
    return cached(QString("embedded %1 %2").arg(contents.size()).arg(qHash(contents)), [&] {
        try {
            return bitmapOf(CompoundFile(file));
        } catch (const dwg::Damage&) {
            return QImage();
        }
    });
}

MetafilePicture drawingOfEmbeddedObject(const QByteArray& contents) {
    const dwg::ByteSpan file = compoundFileIn(contents);
    try {
        const dwg::Bytes metafile = file.empty() ? dwg::Bytes() : metafileOf(CompoundFile(file));
        return metafile.empty() ? MetafilePicture() : readMetafile(metafile);
    } catch (const dwg::Damage&) {
        return {};
    }
}
