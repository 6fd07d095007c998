#include "core/console/clipboard_drawing.h"

#include "kit/base/error.h"

#include <QFile>
#include <QMimeData>
#include <cstring>

namespace {

/// The names that Qt gives to the formats. Where there are several, the last one is the newest.
QStringList formats() {
    QStringList names;
    for (const char* version : {"r15", "r16", "r17", "r18"})
        names << QString("application/x-qt-windows-mime;value=\"AutoCAD.%1\"").arg(version);
    return names;
}

/// The record begins with a file name that ends with a zero, in one of two widths.
struct Form {
    int size, pointOffset;
    bool wide;
};
constexpr Form kForms[] = {{592, 528, false}, {1120, 1056, true}};
constexpr int kMostLetters = 260;

QString fileName(const QByteArray& record, const Form& form) {
    if (!form.wide)
        return QFile::decodeName(record.left(int(qstrnlen(record.constData(), kMostLetters))));
    char16_t letters[kMostLetters + 1] = {};
    std::memcpy(letters, record.constData(), kMostLetters * sizeof(char16_t));
    return QString::fromUtf16(letters);
}

ClipboardDrawing read(const QByteArray& record, const Form& form) {
    ClipboardDrawing drawing{fileName(record, form), {}};
    double point[3];
    std::memcpy(point, record.constData() + form.pointOffset, sizeof(point));
    drawing.insertionPoint = {point[0], point[1], point[2]};
    if (drawing.file.isEmpty() || !drawing.insertionPoint.isFinite())
        throw OdError(eInvalidInput);
    return drawing;
}

} // namespace

bool hasClipboardDrawing(const QMimeData* data) {
    const QStringList names = formats();
    return data && std::any_of(names.begin(), names.end(), [&](const QString& name) { return data->hasFormat(name); });
}

QMimeData* copyClipboardDrawing(const QMimeData& data) {
    auto* copy = new QMimeData;
    for (const QString& name : formats()) {
        if (data.hasFormat(name))
            copy->setData(name, data.data(name));
    }
    return copy;
}

std::optional<ClipboardDrawing> readClipboardDrawing(const QMimeData* data) {
    QByteArray record;
    for (const QString& name : formats()) {
        if (data && data->hasFormat(name))
            record = data->data(name);
    }
    for (const Form& form : kForms) {
        if (record.size() == form.size)
            return read(record, form);
    }
    return {};
}
