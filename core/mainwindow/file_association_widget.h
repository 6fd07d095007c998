#pragma once

#include "core/widgets/dialog.h"

/// Asks whether this program shall open .dwg files from now on, and sees to it.
class WfFileAssociationWidget : public WfDialog {
    Q_OBJECT

public:
    explicit WfFileAssociationWidget(QWidget* parent);
};

/// Shortly after the start: shows the question, without blocking, if the desktop opens .dwg files with something else.
void scheduleFileAssociationOffer(QWidget* window);
