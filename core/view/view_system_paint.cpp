#include "core/view/view_system.h"

#include "core/services/exception_guard.h"
#include "core/view/view.h"
#include "kit/db/drawable.h"
#include "kit/db/subent_path.h"
#include "kit/gs/device.h"

bool OdqViewSystem::post(const OdDbDatabase* db, const std::function<void(OdqView&)>& work) {
    const QList<OdqView*> targets = workingViews(db);
    if (m_operations.empty() && !targets.isEmpty())
        QMetaObject::invokeMethod(this, &OdqViewSystem::postOperationsSlot, Qt::QueuedConnection);
    for (OdqView* view : targets)
        m_operations.push_back({view, work});
    return !targets.isEmpty();
}

void OdqViewSystem::postOperationsSlot() {
    while (!m_operations.empty()) {
        const PostOperation operation = std::move(m_operations.front());
        m_operations.pop_front();
        if (!operation.view)
            continue;
        guarded([&] { operation.work(*operation.view); });
        // Qt makes one paint of all these requests.
        operation.view->requestPaint();
    }
}

bool OdqViewSystem::updateViews(OdDbDatabase* db) {
    return post(db, [](OdqView& view) {
        if (OdGsDevice* device = view.getGsDevice())
            device->invalidate(view.rect());
    });
}

bool OdqViewSystem::postHighlight(bool highlight, const OdDbObjectId& entity, const OdDbFullSubentPath& path,
                                  OdDbDatabase* db) {
    return !entity.isNull() &&
           post(db ? db : entity.database(), [=](OdqView& view) { view.highlightPath(highlight, entity, path); });
}

bool OdqViewSystem::postAddDrawable(OdGiDrawable* drawable, OdDbDatabase* db) {
    return drawable && post(db, [drawable = OdGiDrawablePtr(drawable)](OdqView& view) {
               if (OdGsModel* model = view.getGsModel(true))
                   model->onAdded(drawable);
           });
}

bool OdqViewSystem::postAddOrEraseDrawable(bool add, OdGiDrawable* drawable, OdDbDatabase* db) {
    return drawable && post(db, [add, drawable = OdGiDrawablePtr(drawable)](OdqView& view) {
               view.addOrEraseDrawable(add, drawable);
           });
}

void OdqViewSystem::repaintViews(OdDbDatabase* db, bool currentOnly) {
    for (OdqView* view : workingViews(db).mid(0, currentOnly ? 1 : -1))
        view->repaintNow();
}

void OdqViewSystem::regenerateViews(OdDbDatabase* db) {
    if (OdqView* view = workingViews(db).value(0))
        view->regenerate();
}

/// The kit reads the switches at every paint, so nothing is vectorized anew.
void OdqViewSystem::setSwitches(OdDbDatabase* db, std::initializer_list<bool IWfVectorizerOverride::*> which,
                                bool value) {
    OdqView* view = workingViews(db).value(0);
    if (!view || std::all_of(which.begin(), which.end(), [&](auto one) { return view->switches().*one == value; }))
        return;
    for (const auto one : which)
        view->setSwitch(one, value);
    view->repaintNow();
}

void OdqViewSystem::setGrayMode(OdDbDatabase* db, bool on) {
    setSwitches(db, {&IWfVectorizerOverride::gray}, on);
}

void OdqViewSystem::setLineWeightDisplay(OdDbDatabase* db, bool on) {
    setSwitches(db, {&IWfVectorizerOverride::lineWeightsOff, &IWfVectorizerOverride::polylineWidthsOff}, !on);
}

void OdqViewSystem::setFillDisplay(OdDbDatabase* db, bool on) {
    setSwitches(db, {&IWfVectorizerOverride::fillsOff}, !on);
}

void OdqViewSystem::followDisplayOptions(OdDbDatabase* db) {
    if (OdqView* view = workingViews(db).value(0); view && view->followDisplayOptions())
        view->repaintNow();
}
