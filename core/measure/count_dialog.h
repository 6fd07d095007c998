#pragma once

#include "core/widgets/dialog.h"

class QLineEdit;
class WfIconGroupWidget;

/// Asks how the things are called that will be counted, and for the picture that marks them. The picture is remembered
/// until the program ends.
class WfMeasureCountDialog : public WfDialog {
    Q_OBJECT

public:
    /// Whether the user is about to click at each thing, or the places are known already.
    enum Purpose { StartMeasuring, CreateItem };

    /// Proposes `category`, which is what new items get, or a name of its own where that is empty.
    WfMeasureCountDialog(Purpose purpose, const QString& category, QWidget* parent = callingWindow());
    ~WfMeasureCountDialog() override;

    /// Never empty once the dialog was accepted.
    QString name() const;
    /// Empty for none.
    QString imagePath() const;

private:
    void confirm();

    QLineEdit* m_name;
    WfIconGroupWidget* m_pictures;
};
