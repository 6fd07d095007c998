#pragma once

#include "core/widgets/dialog.h"

#include <QCoreApplication>

class OdDbDatabase;

/// The version of a drawing's file and the properties that its author gave it, to read.
class WfFileSummaryDialog : public WfDialog {
    Q_DECLARE_TR_FUNCTIONS(WfFileSummaryDialog)

public:
    WfFileSummaryDialog(const OdDbDatabase& database, QWidget* parent = callingWindow());
};
