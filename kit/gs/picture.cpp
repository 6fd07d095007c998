#include "kit/gs/picture.h"

#include "kit/db/database.h"
#include "kit/db/records/symbols.h"
#include "kit/gs/module.h"

OdGsLayoutHelperPtr odgsSetUpPicture(OdDbDatabase& database, const OdGsPictureOptions& options) {
    const OdGsDevicePtr device = OdGsBaseModule().createBitmapDevice();
    device->onSize(options.size);
    device->setBackgroundColor(options.background);
    device->setProperty("UseOpenGL", options.useOpenGL);
    const OdDbObjectId layout =
        options.layout.isNull() ? database.getModelSpaceId().data<BlockRecordData>()->layout : options.layout;
    const OdGsLayoutHelperPtr helper =
        OdGsLayoutHelper::setupLayoutViews(layout, device, OdGiContextForDbDatabase::createObject(&database));

    // Of the tiles of model space, one is enough.
    while (!options.savedView && helper->isKindOf(OdGsModelLayoutHelper::desc()) && helper->numViews() > 1)
        helper->eraseView(helper->viewAt(1));
    for (int i = 0; i < helper->numViews(); ++i) {
        auto hook = std::make_unique<OdGiSwitchOverride>();
        hook->gray = options.gray;
        hook->fillsOff = !options.fills;
        hook->lineWeightsOff = !options.lineWeights.value_or(database.header().vars.lwdisplay);
        hook->polylineWidthsOff = options.lineWeights == false;
        helper->viewAt(i)->setVectorizerOverride(std::move(hook));
    }

    if (options.savedView)
        return helper;
    OdGsView& view = *helper->viewAt(0);
    view.setViewport({0, 0}, {1, 1});
    OdGsCamera camera;
    if (options.window.isValidExtents())
        camera.frame({OdGePoint3d(options.window.minPoint()), OdGePoint3d(options.window.maxPoint())}, 1);
    view.setCamera(camera);
    if (!options.window.isValidExtents())
        view.zoomExtents();
    return helper;
}
