#include "tests/support/sketch.h"

#include "kit/db/xdata.h"
#include "kit/runtime/runtime.h"

Sketch::Sketch() {
    static OdStaticRxObject<OdDbHostAppServices> services;
    odInitialize();
    database = services.createDatabase(true, OdDbHostAppServices::kMetric);
    database->setSysVar("LWDISPLAY", {OdResBuf::kDxfBool, int64_t(1)});
    endBlock();
}

OdDbObjectId Sketch::beginBlock(const QString& name) {
    BlockRecordData block;
    block.name = name;
    return m_block = database->addSymbol(std::move(block));
}

OdDbObjectId Sketch::layer(const QString& name, int color) {
    LayerData layer;
    layer.name = name;
    layer.color = OdCmEntityColor::fromIndex(color);
    return database->addSymbol(std::move(layer));
}

OdDbObjectId Sketch::linetype(const QString& name, const std::vector<double>& dashes) {
    LinetypeData linetype;
    linetype.name = name;
    for (const double length : dashes) {
        linetype.dashes.push_back({length});
        linetype.patternLength += std::abs(length);
    }
    return database->addSymbol(std::move(linetype));
}

OdDbObjectId Sketch::annotationScale(const QString& name) {
    ScaleData scale;
    scale.name = name;
    return database->addToDictionary(ensureDictionary(database->getNamedObjectsDictionaryId(), "ACAD_SCALELIST"), name,
                                     std::move(scale));
}

OdDbObjectId Sketch::representIn(const OdDbObjectIdArray& scales, OdDbObjectId entity) {
    const auto* reference = entity.data<BlockReferenceData>();
    setXData(*database->edit<ObjectData>(reference ? reference->block : entity),
             registerApplication(*database, "AcadAnnotative"), {{1070, int64_t(1)}, {1070, int64_t(1)}});
    for (const OdDbObjectId scale : scales) {
        ProxyObjectData context;
        context.contents.groups = {{340, scale}};
        database->addToDictionary(ensureExtension(entity, {"AcDbContextDataManager", "ACDB_ANNOTATIONSCALES"}),
                                  QString::number(scale.handle()), std::move(context));
    }
    return entity;
}

void Sketch::setAnnotationScale(OdDbObjectId viewport, OdDbObjectId scale) {
    XrecordData info;
    info.items = {{90, int64_t(1)}, {340, scale}};
    database->addToDictionary(ensureExtension(viewport), "ASDK_XREC_ANNOTATION_SCALE_INFO", std::move(info));
}

OdDbObjectId Sketch::beginSheet() {
    const OdDbObjectId id = database->layouts().at(1);
    database->setCurrentLayout(id);
    const OdDbEdit<LayoutData> layout = database->edit<LayoutData>(id);
    layout->paperWidth = 297;
    layout->paperHeight = 210;
    layout->paperUnits = 1;
    layout->rotation = 0;
    layout->marginLeft = layout->marginBottom = layout->marginRight = layout->marginTop = 10;
    layout->limitsMin = {-10, -10};
    layout->limitsMax = {287, 200};
    m_block = layout->block;
    return id;
}

OdGsLayoutHelperPtr Sketch::show(bool useOpenGL) {
    OdGsPictureOptions options{{200, 200}, {}, {{0, 0}, {200, 200}}};
    options.useOpenGL = useOpenGL;
    return odgsSetUpPicture(*database, options);
}

LineData line(OdGePoint2d from, OdGePoint2d to) {
    LineData result;
    result.start = OdGePoint3d(from);
    result.end = OdGePoint3d(to);
    return result;
}

CircleData circle(OdGePoint2d center, double radius) {
    CircleData result;
    result.center = OdGePoint3d(center);
    result.radius = radius;
    return result;
}

PolylineData polyline(std::vector<OdGePoint2d> points, std::vector<double> bulges, bool closed) {
    PolylineData result;
    result.points = std::move(points);
    result.bulges = std::move(bulges);
    result.closed = closed;
    return result;
}

std::vector<OdGePoint2d> rectangle(double x, double y, double width, double height) {
    return {{x, y}, {x + width, y}, {x + width, y + height}, {x, y + height}};
}

HatchData solidHatch(const std::vector<std::vector<OdGePoint2d>>& loops) {
    HatchData result;
    result.solidFill = true;
    result.patternName = "SOLID";
    for (const std::vector<OdGePoint2d>& points : loops)
        result.loops.push_back({HatchLoopData::Polyline, true, points});
    return result;
}

TextData text(const QString& string, OdGePoint2d position, double height) {
    TextData result;
    result.text = string;
    result.position = result.alignment = position;
    result.height = height;
    return result;
}

BlockReferenceData reference(OdDbObjectId block, OdGePoint2d position, OdGeScale3d scale, double rotation) {
    BlockReferenceData result;
    result.block = block;
    result.position = OdGePoint3d(position);
    result.scale = scale;
    result.rotation = rotation;
    return result;
}

ViewportData viewport(OdGePoint2d center, OdGeVector2d size, OdGePoint2d looksAt, double fieldHeight) {
    ViewportData result;
    result.center = OdGePoint3d(center);
    result.width = size.x;
    result.height = size.y;
    result.camera.center = looksAt;
    result.camera.height = fieldHeight;
    return result;
}

OdRgb colorAt(OdGsDevice& device, double x, double y) {
    device.update();
    const OdGePoint3d point = device.viewAt(0)->worldToDeviceMatrix() * OdGePoint3d(x, y, 0);
    return device.frame().pixel(int(point.x), int(point.y)) & 0xFFFFFF;
}

std::vector<Picked> pick(OdGsView& view, const std::vector<OdGePoint2d>& points, OdGsView::SelectionMode mode,
                         uint32_t answer) {
    struct Recorder : OdGsSelectionReactor {
        using OdGsSelectionReactor::selected;
        uint32_t selected(const OdGiPathNode& node, const OdGiViewport&) override {
            Picked hit{{},
                       node.persistentDrawableId().isNull() ? node.transientDrawable() : nullptr,
                       node.selectionMarker(),
                       node.modelToWorld() ? *node.modelToWorld() : OdGeMatrix3d()};
            for (const OdGiPathNode* step = &node; step; step = step->parent())
                hit.path.push_back(step->persistentDrawableId());
            picked.push_back(hit);
            return answer;
        }
        std::vector<Picked> picked;
        uint32_t answer = 0;
    } recorder;
    recorder.answer = answer;

    std::vector<OdGsDCPoint> pixels;
    for (const OdGePoint2d& point : points) {
        const OdGePoint3d at = view.worldToDeviceMatrix() * OdGePoint3d(point);
        pixels.emplace_back(qRound(at.x), qRound(at.y));
    }
    view.select(pixels, &recorder, mode);
    return recorder.picked;
}

OdDbObjectIdArray entitiesOf(const std::vector<Picked>& picked) {
    OdDbObjectIdArray ids;
    for (const Picked& hit : picked)
        ids.push_back(hit.path.front());
    return ids;
}
