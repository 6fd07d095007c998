// Whatever the readers let through is drawn and picked. Small text DXF files make good seeds.

#include "kit/db/audit.h"
#include "kit/db/host_services.h"
#include "kit/gs/picture.h"
#include "kit/gs/selection.h"
#include "kit/runtime/runtime.h"

#include <QCoreApplication>

namespace {

// Answers every hit with kSkipDrawable. The using declaration keeps the base's other overloads of
// selected() visible, which the override would otherwise hide.
class IgnoreHits : public OdGsSelectionReactor {
    using OdGsSelectionReactor::selected;
    uint32_t selected(const OdGiPathNode&, const OdGiViewport&) override { return kSkipDrawable; }
};

void drawAndPick(OdDbDatabase& drawing, OdDbObjectId layout) {
    OdGsPictureOptions options;
    options.size = {96, 64};
    options.layout = layout;
    const OdGsLayoutHelperPtr device = odgsSetUpPicture(drawing, options);
    device->update();

    // A box of 40 by 40 pixels around (48, 32), the middle of the 96 by 64 picture.
    const QPoint corners[] = {{28, 12}, {68, 52}};
    IgnoreHits hits;
    for (int i = 0; i < device->numViews(); ++i)
        device->viewAt(i)->select(corners, &hits, OdGsView::kPoint);

    // The second update draws the same device after a zoom by 1000, so it also covers a change of
    // view on views that were drawn before.
    device->viewAt(0)->zoom(1000);
    device->update();
}

} // namespace

extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv) {
    static const QCoreApplication application(*argc, *argv); // tells where the fonts are
    odInitialize();
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static OdStaticRxObject<OdDbHostAppServices> services;
    const OdDbDatabasePtr drawing = services.createDatabase(false);
    try {
        OdDbAuditInfo audit;
        drawing->readFile(odMemoryStream({data, size}).get(), &audit);
    } catch (const OdError&) {
        // Tells libFuzzer not to keep this input in its corpus. Drawing lies outside the try
        // block, so an exception from there ends the run as a finding.
        return -1;
    }
    for (const OdDbObjectId layout : drawing->layouts())
        drawAndPick(*drawing, layout);
    return 0;
}
