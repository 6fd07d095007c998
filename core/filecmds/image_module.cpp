#include "core/filecmds/image_module.h"

#include "core/drawing/view_queries.h"
#include "core/filecmds/ext_db_module.h"
#include "core/services/command_tr.h"
#include "core/services/iq_view.h"
#include "core/services/iq_view_system.h"
#include "kit/base/stream.h"
#include "kit/db/database.h"
#include "kit/db/records/objects.h"
#include "kit/db/records/shapes.h"
#include "kit/db/xdata.h"
#include "kit/gs/picture.h"

#include <QBuffer>
#include <QFileInfo>
#include <QImageReader>

namespace {

struct ImageFormat {
    const char* extension;
    const char* filter; ///< Null for a second extension of the format before.
};

constexpr ImageFormat kFormats[] = {
    {"png", "PNG (*.png)|*.png|"},
    {"bmp", "BMP (*.bmp)|*.bmp|"},
    {"jpg", "JPEG (*.jpg *.jpeg)|*.jpg;*.jpeg|"},
    {"jpeg", nullptr},
};

/// At the view's size and from its camera.
QImage pictureOf(const IqView& view, OdRgb background) {
    const OdGsView& shown = *layoutGsView(view);
    OdGsPictureOptions options;
    options.layout = view.getDatabase()->currentLayoutId();
    options.size = shown.deviceRect().size().toSize();
    options.background = background;
    const OdGsLayoutHelperPtr device = odgsSetUpPicture(*view.getDatabase(), options);
    device->viewAt(0)->setCamera(shown.camera());
    device->update();
    return device->frame();
}

OdString freeKey(OdDbObjectId dictionary, const QString& name) {
    const auto& entries = *dictionary.data<DictionaryData>();
    QString key = name;
    for (int number = 1; !entries.find(key).isNull(); ++number)
        key = name + '_' + QString::number(number);
    return key;
}

class ImageModule : public OdExtDbModule {
public:
    QStringList extensions(const OdDbDatabase&, Direction) const override {
        QStringList names;
        for (const ImageFormat& format : kFormats)
            names << format.extension;
        return names;
    }

    QString filter(const QString& extension, int number, Direction) const override {
        for (const ImageFormat& format : kFormats)
            if (number == 0 && extension == format.extension)
                return format.filter;
        return {};
    }

    void exportDrawing(OdDbDatabase& drawing, const QString& path, const QString& extension, int,
                       OdRgb background) override {
        const IqView* view = viewOf(&drawing);
        if (!view || !view->getGsDevice())
            throw OdError(eNotApplicable);
        QByteArray bytes;
        QBuffer buffer(&bytes);
        if (!pictureOf(*view, background).save(&buffer, extension.toLatin1()))
            throw OdError(eFileWriteError);
        odReplaceFile(path, bytes);
    }

    void importFile(OdDbDatabase& drawing, const QString& path, OdRgb) override {
        QImageReader reader(path);
        const QImage image = reader.read();
        if (image.isNull())
            throw OdError(eInvalidInput, WfCommandTr::tr("无法导入文件\"%1\"：%2").arg(path, reader.errorString()));
        ImageDefinitionData definition;
        definition.path = QFileInfo(path).absoluteFilePath();
        definition.size = {double(image.width()), double(image.height())};
        const OdDbObjectId dictionary = ensureDictionary(drawing.getNamedObjectsDictionaryId(), "ACAD_IMAGE_DICT");
        const OdString key = freeKey(dictionary, QFileInfo(path).completeBaseName());

        RasterImageData entity;
        entity.size = definition.size;
        entity.clipPoints = {{-0.5, -0.5}, {image.width() - 0.5, image.height() - 0.5}};
        entity.definition = drawing.addToDictionary(dictionary, key, std::move(definition));
        drawing.appendEntity(drawing.getActiveLayoutBTRId(), std::move(entity));
    }
};

} // namespace

std::unique_ptr<OdRxModule> createImageModule() {
    return std::make_unique<ImageModule>();
}
