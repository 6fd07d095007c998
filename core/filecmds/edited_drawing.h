#pragma once

#include "core/services/iq_edited_drawings.h"

/// Saving what an adjustment has changed. It is registered for as long as it lives.
class WfEditedDrawings : public QObject, public IqEditedDrawings {
    Q_OBJECT
    Q_INTERFACES(IqEditedDrawings)

public:
    WfEditedDrawings();
    ~WfEditedDrawings() override;

    bool isCopyOwed(OdDbDatabase* database) const override;
    bool offerCopy(OdDbDatabase* database) override;
};

/// For adjustments, after they have changed the drawing: offers to save a copy. Only the first one asks; what is still
/// unsaved is offered again at the close.
void saveEditedDrawingAs(OdDbDatabase* database);
